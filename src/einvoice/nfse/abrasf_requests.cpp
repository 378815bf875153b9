// The providers that follow the national layout: GINFES and Rio de Janeiro its version 1, Fiorilli 2.01.
#include "einvoice/nfse/nfse_result.h"
#include "einvoice/nfse/request_writer.h"
#include "einvoice/nfse/requests.h"
#include "framework/text/texts.h"

namespace {

const QString kGinfes = "http://www.ginfes.com.br/";
const QString kVersion1 = "http://www.abrasf.org.br/ABRASF/arquivos/nfse.xsd";
const QString kVersion2 = "http://www.abrasf.org.br/nfse.xsd";

constexpr int kYes = 1, kNo = 2;
constexpr int KSTATUSdaRPS = 1;         // not cancelled
constexpr int kServiceNotRendered = 2;  // why a note is cancelled

RequestWriter ginfesRequest(const QString& root, const QString& schema) {
    return {root, xmlns("ns3", kGinfes + schema) + xmlns("ns4", kGinfes + "tipos_v03.xsd"), "ns4:"};
}

// --- What both versions have ---

QString idOfRps(const StoredOrder& order) {
    QString series = order.campSERIEPED;
    series.removeIf([](QChar character) { return character > 'z' || !character.isLetterOrNumber(); });
    return attribute("Id", "rps" + QString::number(order.campNUMNFPED) + series);
}

void writeIdentification(RequestWriter& xml, const StoredOrder& order) {
    xml.group("IdentificacaoRps", [&] {
        xml.required("Numero", order.campNUMNFPED);
        xml.required("Serie", order.campSERIEPED);
        xml.required("Tipo", 1);
    });
}

void writeValueAndWithholdings(RequestWriter& xml, const StoredOrder& order) {
    xml.required("ValorServicos", decimal(order.campVALSERPED));
    xml.unlessZero("ValorPis", order.VRETPISPED);
    xml.unlessZero("ValorCofins", order.VRETFINPED);
    xml.unlessZero("ValorInss", order.VRETINSPED);
    xml.unlessZero("ValorIr", order.VRETIRFPED);
    xml.unlessZero("ValorCsll", order.VRETCSOPED);
}

// The schemas take no empty element in place of a document or a registration.
void writeCustomer(RequestWriter& xml, const RpsCustomer& customer, const QString& registration) {
    xml.group("IdentificacaoTomador", [&] {
        if (customer.hasCnpj() || customer.hasCpf())
            xml.group("CpfCnpj", [&] { xml.required(customer.hasCnpj() ? "Cnpj" : "Cpf", customer.CGCCLI); });
        xml.unlessEmpty("InscricaoMunicipal", registration);
    });
    xml.required("RazaoSocial", customer.RAZSOCCLI, 115);
    xml.group("Endereco", [&] {
        xml.unlessEmpty("Endereco", customer.ENDERECLI, 125);
        xml.unlessEmpty("Numero", customer.NUMENDCLI, 10);
        xml.unlessEmpty("Complemento", customer.COMPENDCLI, 60);
        xml.unlessEmpty("Bairro", customer.BAIRROCLI, 60);
        xml.unlessEmpty("CodigoMunicipio", customer.municipality.ibgeCode);
        xml.unlessEmpty("Uf", customer.ESTADOCLI);
        xml.unlessEmpty("Cep", customer.cep);
    });
    xml.group("Contato", [&] {
        xml.unlessEmpty("Telefone",
                        customer.telephone.vtDDDdoTELEFONE + customer.telephone.vtNUMEROdoTELEFONE);
        xml.unlessEmpty("Email", customer.emailOfAtMost(80));
    });
}

// --- Version 1 ---

// As GINFES wants the registration, and Rio de Janeiro in its cancellations.
RpsIssuer withoutCheckDigit(RpsIssuer issuer) {
    issuer.KINSCRICAO_MUNICIPALdoPRESTADOR.chop(1);
    return issuer;
}

void writeIssuer1(RequestWriter& xml, const RpsIssuer& issuer) {
    xml.required("Cnpj", issuer.CGCINS);
    xml.required("InscricaoMunicipal", issuer.KINSCRICAO_MUNICIPALdoPRESTADOR);
}

// A service without a tax counts as exempt, unless its register says why.
int KginfesNATUREZAOPERACAO(const Rps& rps) {
    const int nature = rps.natureOfOperation();
    return nature < 3 && !rps.isTaxed() ? 3 : nature;
}

void writeService1(RequestWriter& xml, const Rps& rps) {
    const StoredOrder& order = rps.order;
    xml.group("Valores", [&] {
        writeValueAndWithholdings(xml, order);
        xml.required("IssRetido", rps.withholdsIss() ? kYes : kNo);
        xml.unlessZero("ValorIss", order.VALISSCPED);
        xml.unlessZero("ValorIssRetido", order.VRETISSPED);
        xml.required("BaseCalculo", decimal(order.campVALSERPED));  // there are no deductions
        xml.unlessZero("Aliquota", order.ALIQISSPED / 100, 4);
        // The city knows nothing of a discount that the customer retains, nor of a note without payment.
        xml.unlessZero("ValorLiquidoNfse", order.campVALSERPED - order.VRETPISPED - order.VRETFINPED -
                                               order.VRETCSOPED - order.VRETINSPED - order.VRETIRFPED -
                                               order.VRETISSPED);
    });
    const bool hasBothCodes = rps.CODATIVSMU.contains('/');
    xml.required("ItemListaServico",
                 hasBothCodes ? EXTRAE_NUMEROS(rps.KITEMLISTASERVICO) : rps.KITEMLISTASERVICO);
    xml.unlessEmpty("CodigoTributacaoMunicipio", rps.KCODIGOTRIBUTACAOMUNICIPIO, 20);
    xml.required("Discriminacao", rps.KDESCRICAOdosSERVICOS);
    xml.required("CodigoMunicipio", rps.taxingPlace().ibgeCode);
}

void writeRps1(RequestWriter& xml, const Rps& rps) {
    writeIdentification(xml, rps.order);
    xml.required("DataEmissao", rps.day() + "T00:00:00");
    xml.required("NaturezaOperacao", KginfesNATUREZAOPERACAO(rps));
    xml.required("RegimeEspecialTributacao", 2);
    xml.required("OptanteSimplesNacional", rps.isInSimples() ? "1" : "2");
    xml.required("IncentivadorCultural", kNo);
    xml.required("Status", KSTATUSdaRPS);
    xml.group("Servico", [&] { writeService1(xml, rps); });
    xml.group("Prestador", [&] { writeIssuer1(xml, rps.issuer); });
    xml.group("Tomador",
              [&] { writeCustomer(xml, rps.customer, rps.customer.KINSCRICAO_MUNICIPALdoCLIENTE); });
}

QString batch1(RequestWriter xml, const QString& batchElement, const Rps& rps) {
    xml.group(batchElement, attribute("Id", QString::number(rps.order.campNUMLOTEPED)), [&] {
        xml.required("NumeroLote", rps.order.campNUMLOTEPED);
        writeIssuer1(xml, rps.issuer);
        xml.required("QuantidadeRps", 1);
        xml.group("ListaRps", [&] {
            xml.group("Rps", [&] { xml.group("InfRps", idOfRps(rps.order), [&] { writeRps1(xml, rps); }); });
        });
    });
    return xml.text();
}

// --- Version 2.01 ---

void writeIssuer2(RequestWriter& xml, const RpsIssuer& issuer) {
    xml.group("CpfCnpj", [&] { xml.required("Cnpj", issuer.CGCINS); });
    xml.required("InscricaoMunicipal", issuer.KINSCRICAO_MUNICIPALdoPRESTADOR);
}

// 1 the tax is due, 3 exempt, 4 exported, 5 immune, 7 suspended.
int exigibilityOf(const Rps& rps) {
    static const QHash<QString, int> special{{"N", 3}, {"M", 5}, {"S", 7}};
    return rps.isExport ? 4 : special.value(rps.taxation(), rps.isTaxed() ? 1 : 3);
}

void writeService2(RequestWriter& xml, const Rps& rps) {
    constexpr int byTheCustomer = 1;
    xml.group("Valores", [&] {
        writeValueAndWithholdings(xml, rps.order);
        xml.unlessZero("Aliquota", rps.order.ALIQISSPED);
    });
    xml.required("IssRetido", rps.withholdsIss() ? kYes : kNo);
    if (rps.withholdsIss()) xml.required("ResponsavelRetencao", byTheCustomer);
    xml.required("ItemListaServico", rps.KITEMLISTASERVICO);
    xml.required("Discriminacao", rps.KDESCRICAOdosSERVICOS);
    xml.required("CodigoMunicipio", rps.placeOrSeat().ibgeCode);
    xml.required("ExigibilidadeISS", exigibilityOf(rps));
    xml.required("MunicipioIncidencia", rps.taxingPlace().ibgeCode);
}

void writeDeclaration(RequestWriter& xml, const Rps& rps) {
    xml.group("Rps", [&] {
        writeIdentification(xml, rps.order);
        xml.required("DataEmissao", rps.day());
        xml.required("Status", KSTATUSdaRPS);
    });
    xml.required("Competencia", rps.day());
    xml.group("Servico", [&] { writeService2(xml, rps); });
    xml.group("Prestador", [&] { writeIssuer2(xml, rps.issuer); });
    xml.group("Tomador", [&] { writeCustomer(xml, rps.customer, {}); });
    xml.required("OptanteSimplesNacional", rps.isInSimples() ? "1" : "2");
    xml.required("IncentivoFiscal", kNo);
}

void writeCancelledNote(RequestWriter& xml, const StoredOrder& order, const RpsIssuer& issuer,
                        decltype(writeIssuer1)* writeIssuer) {
    xml.group("IdentificacaoNfse", [&] {
        xml.required("Numero", numberAtCity(order));
        writeIssuer(xml, issuer);
        xml.required("CodigoMunicipio", issuer.municipality.ibgeCode);
    });
    xml.required("CodigoCancelamento", kServiceNotRendered);
}

}  // namespace

QString MONTA_LOTE_GINFES(const Rps& rps) {
    Rps asWanted = rps;
    asWanted.issuer = withoutCheckDigit(rps.issuer);
    QString& registration = asWanted.customer.KINSCRICAO_MUNICIPALdoCLIENTE;
    if (registration.isEmpty()) registration = "0";
    return batch1(ginfesRequest("ns3:EnviarLoteRpsEnvio", "servico_enviar_lote_rps_envio_v03.xsd"),
                  "ns3:LoteRps", asWanted);
}

QString MONTA_LOTE_RIOdeJANEIRO(const Rps& rps) {
    Rps withCode = rps;  // Rio's schema demands one
    if (rps.KCODIGOTRIBUTACAOMUNICIPIO.isEmpty()) withCode.KCODIGOTRIBUTACAOMUNICIPIO = rps.CODATIVSMU;
    return batch1({"EnviarLoteRpsEnvio", xmlns({}, kVersion1)}, "LoteRps", withCode);
}

QString MONTA_LOTE_FIORILLI(const Rps& rps) {
    const int batch = rps.order.campNUMLOTEPED;
    RequestWriter xml("EnviarLoteRpsSincronoEnvio", xmlns({}, kVersion2));
    xml.group("LoteRps", attribute("Id", "lote" + QString::number(batch)) + attribute("versao", "2.01"), [&] {
        xml.required("NumeroLote", batch);
        writeIssuer2(xml, rps.issuer);
        xml.required("QuantidadeRps", 1);
        xml.group("ListaRps", [&] {
            xml.group("Rps", xmlns({}, kVersion2), [&] {
                xml.group("InfDeclaracaoPrestacaoServico", idOfRps(rps.order),
                          [&] { writeDeclaration(xml, rps); });
            });
        });
    });
    return xml.text();
}

QString ginfesQuery(const GinfesQuery& query, const RpsIssuer& issuer, const QString& protocol) {
    RequestWriter xml = ginfesRequest(query.root, query.schema);
    xml.group("ns3:Prestador", [&] { writeIssuer1(xml, withoutCheckDigit(issuer)); });
    xml.required("ns3:Protocolo", protocol);
    return xml.text();
}

QString fiorilliQuery(const RpsIssuer& issuer, const QString& protocol) {
    RequestWriter xml("ConsultarLoteRpsEnvio", xmlns({}, kVersion2));
    xml.group("Prestador", [&] { writeIssuer2(xml, issuer); });
    xml.required("Protocolo", protocol);
    return xml.text();
}

QString ginfesCancellation(const NfseCancellation& cancellation) {
    RequestWriter xml("ns1:CancelarNfseEnvio",
                      xmlns("ns4", kGinfes + "tipos") + xmlns("ns1", kGinfes + "servico_cancelar_nfse_envio"),
                      "ns4:");
    xml.group("ns1:Prestador", [&] { writeIssuer1(xml, withoutCheckDigit(cancellation.issuer)); });
    xml.required("ns1:NumeroNfse", numberAtCity(cancellation.order));
    return xml.text();
}

QString rioCancellation(const NfseCancellation& cancellation) {
    const StoredOrder& order = cancellation.order;
    const RpsIssuer issuer = withoutCheckDigit(cancellation.issuer);
    RequestWriter xml("CancelarNfseEnvio", xmlns({}, kVersion1));
    xml.group("Pedido", xmlns({}, kVersion1), [&] {
        xml.group("InfPedidoCancelamento", attribute("Id", "Cancelamento_NF" + numberAtCity(order)),
                  [&] { writeCancelledNote(xml, order, issuer, writeIssuer1); });
    });
    return xml.text();
}

QString fiorilliCancellation(const NfseCancellation& cancellation) {
    RequestWriter xml("CancelarNfseEnvio", xmlns({}, kVersion2));
    xml.group("Pedido", [&] {
        xml.group("InfPedidoCancelamento", attribute("Id", "Cancelamento" + cancellation.issuer.CGCINS),
                  [&] { writeCancelledNote(xml, cancellation.order, cancellation.issuer, writeIssuer2); });
    });
    return xml.text();
}
