// The city of São Paulo, which has a layout of its own and takes one RPS without a batch around it.
#include "einvoice/nfse/key_fields.h"
#include "einvoice/nfse/request_writer.h"
#include "einvoice/nfse/requests.h"
#include "framework/text/texts.h"

namespace {

constexpr int kDigitsOfRegistration = 8;

QString registrationOf(const RpsIssuer& issuer) {
    return digitsIn(issuer.KINSCRICAO_MUNICIPALdoPRESTADOR, kDigitsOfRegistration);
}

void writeValues(RequestWriter& xml, const Rps& rps) {
    const StoredOrder& order = rps.order;
    xml.required("ValorServicos", decimal(order.campVALSERPED));
    xml.required("ValorDeducoes", decimal(0));
    xml.unlessZero("ValorPIS", order.VRETPISPED);
    xml.unlessZero("ValorCOFINS", order.VRETFINPED);
    xml.unlessZero("ValorINSS", order.VRETINSPED);
    xml.unlessZero("ValorIR", order.VRETIRFPED);
    xml.unlessZero("ValorCSLL", order.VRETCSOPED);
    xml.required("CodigoServico", EXTRAE_NUMEROS(rps.CODATIVSMU).rightJustified(4, '0'));
    xml.required("AliquotaServicos", decimal(order.ALIQISSPED / 100, 4));
    xml.required("ISSRetido", rps.withholdsIss() ? "true" : "false");
}

void writeCustomer(RequestWriter& xml, const RpsCustomer& customer) {
    if (customer.hasCnpj() || customer.hasCpf())
        xml.group("CPFCNPJTomador",
                  [&] { xml.required(customer.hasCnpj() ? "CNPJ" : "CPF", customer.CGCCLI); });
    // The city goes by the registration in place of the document: only a whole one is sent.
    if (const QString digits = EXTRAE_NUMEROS(customer.KINSCRICAO_MUNICIPALdoCLIENTE);
        digits.size() == kDigitsOfRegistration)
        xml.required("InscricaoMunicipalTomador", digits);
    xml.unlessEmpty("InscricaoEstadualTomador", EXTRAE_NUMEROS(customer.INSCRCLI));
    xml.unlessEmpty("RazaoSocialTomador", customer.RAZSOCCLI, 75);
    xml.group("EnderecoTomador", [&] {
        xml.unlessEmpty("TipoLogradouro", customer.street.vtTIPOdeLOGRADOURO, 3);
        xml.unlessEmpty("Logradouro", customer.street.vtNOMEdoLOGRADOURO, 50);
        xml.unlessEmpty("NumeroEndereco", customer.NUMENDCLI, 10);
        xml.unlessEmpty("ComplementoEndereco", customer.COMPENDCLI, 30);
        xml.unlessEmpty("Bairro", customer.BAIRROCLI, 30);
        xml.unlessEmpty("Cidade", customer.municipality.ibgeCode);
        xml.unlessEmpty("UF", customer.ESTADOCLI);
        xml.unlessEmpty("CEP", customer.cep);
    });
    xml.required("EmailTomador", customer.emailOfAtMost(75));
}

}  // namespace

QString MONTA_ASSINATURA_SAO_PAULO(const Rps& rps) {
    const RpsCustomer& customer = rps.customer;
    const QString kindAndDocument = customer.hasCnpj()  ? '2' + customer.CGCCLI
                                    : customer.hasCpf() ? "1000" + customer.CGCCLI
                                                        : '3' + QString(14, '0');
    return keyLine(rps, {.registration = registrationOf(rps.issuer),
                         .series = rps.order.campSERIEPED,
                         .taxation = rps.taxationInSaoPaulo(),
                         .activity = digitsIn(rps.CODATIVSMU, 5),
                         .customer = kindAndDocument});
}

QString MONTA_RPS_SAO_PAULO(const Rps& rps, const QByteArray& signatureOfKeyFields) {
    const QString noNamespace = xmlns({}, {});
    RequestWriter xml("PedidoEnvioRPS", ' ' + kDeclaresXsi + kDeclaresXsd + xmlns({}, kNamespaceOfSaoPaulo));
    xml.group("Cabecalho", noNamespace + attribute("Versao", "1"),
              [&] { xml.group("CPFCNPJRemetente", [&] { xml.required("CNPJ", rps.issuer.CGCINS); }); });
    xml.group("RPS", noNamespace, [&] {
        xml.required("Assinatura", QString(signatureOfKeyFields.toBase64()));
        xml.group("ChaveRPS", [&] {
            xml.required("InscricaoPrestador", registrationOf(rps.issuer));
            xml.unlessEmpty("SerieRPS", rps.order.campSERIEPED);
            xml.required("NumeroRPS", rps.order.campNUMNFPED);
        });
        xml.required("TipoRPS", "RPS");
        xml.required("DataEmissao", rps.day());
        xml.required("StatusRPS", KSITUACAOdoRPS);
        xml.required("TributacaoRPS", rps.taxationInSaoPaulo());
        writeValues(xml, rps);
        writeCustomer(xml, rps.customer);
        xml.required("Discriminacao", rps.KDESCRICAOdosSERVICOS);
        if (rps.isTaxedOutsideSaoPaulo()) xml.unlessEmpty("MunicipioPrestacao", rps.placeOfService.ibgeCode);
    });
    return xml.text();
}
