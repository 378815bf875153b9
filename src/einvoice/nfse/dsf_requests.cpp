// The provider DSF, which has a layout of its own. It names municipalities by their SIAF codes.
#include "einvoice/nfse/key_fields.h"
#include "einvoice/nfse/nfse_result.h"
#include "einvoice/nfse/request_writer.h"
#include "einvoice/nfse/requests.h"
#include "framework/text/texts.h"
#include "orders/texts/text_lines.h"

namespace {

const QString kSeries = "NF";
constexpr int kMostItems = 25;

RequestWriter request(const QString& root) {
    const QString base = "http://localhost:8080/WsNFe2/";  // only a name, as the provider's schemas have it
    return {"ns1:" + root,
            xmlns("ns1", base + "lote") + xmlns("tipos", base + "tp") + kDeclaresXsi +
                attribute("xsi:schemaLocation", base + "lote " + base + "xsd/" + root + ".xsd")};
}

// "T" taxed, "H" taxed in the Simples, "N" taxed elsewhere, "C" exempt, "F" immune, "K" suspended, "E" no
// incidence in the municipality.
QString KTRIBUTACAOdoRPS(const Rps& rps) {
    static const QHash<QString, QString> special{{"N", "C"}, {"M", "F"}, {"S", "K"}};
    if (rps.isExport) return "C";
    if (special.contains(rps.taxation())) return special[rps.taxation()];
    if (rps.isRenderedElsewhere && !rps.withholdsIss()) return "N";
    if (!rps.isTaxed()) return "E";
    return rps.isInSimples() ? "H" : "T";
}

// Of six digits at least; empty for none.
QString registration(const QString& asStored) {
    const QString digits = EXTRAE_NUMEROS(asStored);
    return digits.isEmpty() ? digits : digits.rightJustified(6, '0');
}

// The layout demands a number also of those who have none.
QString documentOf(const RpsCustomer& customer) {
    return customer.hasCnpj() || customer.hasCpf() ? customer.CGCCLI : QString(11, '7');
}

// It has no room for a ninth digit.
TELEFONE fitting(const TELEFONE& telephone) {
    return telephone.vtNUMEROdoTELEFONE.size() > 8 ? TELEFONE() : telephone;
}

void writeHeader(RequestWriter& xml, const Rps& rps, const QString& sender) {
    xml.required("CodCidade", rps.issuer.municipality.siafCode);
    xml.required("CPFCNPJRemetente", sender);
    xml.required("RazaoSocialRemetente", rps.issuer.KRAZAOSOCIAL, 120);
    xml.required("transacao", "true");
    xml.required("dtInicio", rps.day());
    xml.required("dtFim", rps.day());
    xml.required("QtdRPS", 1);
    xml.required("ValorTotalServicos", decimal(rps.order.campVALSERPED));
    xml.required("ValorTotalDeducoes", decimal(0));
    xml.required("Versao", 1);
    xml.required("MetodoEnvio", "WS");
}

void writeIdentification(RequestWriter& xml, const Rps& rps) {
    xml.required("Assinatura", CALCULA_HASHdoTEXTO(MONTA_ASSINATURA_DSF(rps), true));
    xml.required("InscricaoMunicipalPrestador", registration(rps.issuer.KINSCRICAO_MUNICIPALdoPRESTADOR));
    xml.required("RazaoSocialPrestador", rps.issuer.KRAZAOSOCIAL, 120);
    xml.required("TipoRPS", "RPS");
    xml.required("SerieRPS", kSeries);
    xml.required("NumeroRPS", rps.order.campNUMNFPED);
    xml.required("DataEmissaoRPS", rps.day() + 'T' + QTime::currentTime().toString("HH:mm:ss"));
    xml.required("SituacaoRPS", KSITUACAOdoRPS);
    xml.required("SeriePrestacao", 99);
}

void writeCustomer(RequestWriter& xml, const RpsCustomer& customer) {
    xml.required("InscricaoMunicipalTomador", registration(customer.KINSCRICAO_MUNICIPALdoCLIENTE));
    xml.required("CPFCNPJTomador", documentOf(customer));
    xml.required("RazaoSocialTomador", customer.RAZSOCCLI, 120);
    xml.required("TipoLogradouroTomador", customer.street.vtTIPOdeLOGRADOURO, 10);
    xml.required("LogradouroTomador", customer.street.vtNOMEdoLOGRADOURO, 50);
    xml.required("NumeroEnderecoTomador", customer.NUMENDCLI, 9);
    xml.unlessEmpty("ComplementoEnderecoTomador", customer.COMPENDCLI, 30);
    xml.required("TipoBairroTomador", "Bairro");
    xml.required("BairroTomador", customer.BAIRROCLI, 50);
    xml.required("CidadeTomador", customer.municipality.siafCode);
    xml.required("CidadeTomadorDescricao", customer.municipality.name, 50);
    xml.required("CEPTomador", customer.cep);
    xml.required("EmailTomador", customer.emailOfAtMost(60));
}

void writeTaxes(RequestWriter& xml, const Rps& rps) {
    const StoredOrder& order = rps.order;
    xml.required("CodigoAtividade", digitsIn(rps.CODATIVSMU, 9));
    xml.required("AliquotaAtividade", decimal(order.ALIQISSPED));
    xml.required("TipoRecolhimento", rps.withholdsIss() ? "R" : "A");
    xml.required("MunicipioPrestacao", rps.placeOrSeat().siafCode);
    xml.required("MunicipioPrestacaoDescricao", rps.placeOrSeat().name, 30);
    xml.required("Operacao", "A");
    xml.required("Tributacao", KTRIBUTACAOdoRPS(rps));
    const struct {
        QString name;
        double value, rate;
    } withheld[] = {{"PIS", order.VRETPISPED, order.ALIQPISPED},
                    {"COFINS", order.VRETFINPED, order.ALIQFINPED},
                    {"INSS", order.VRETINSPED, order.ALIQINSPED},
                    {"IR", order.VRETIRFPED, order.ALIQIRFPED},
                    {"CSLL", order.VRETCSOPED, order.ALIQCSOPED}};
    for (const auto& tax : withheld) xml.required("Valor" + tax.name, decimal(tax.value));
    for (const auto& tax : withheld) xml.required("Aliquota" + tax.name, decimal(tax.rate));
}

// The city multiplies quantity and price again, so that a fraction of either must not be lost.
void writeItem(RequestWriter& xml, const TTKTBPEMSERePRO& line) {
    const auto exactly = [](double value, int usual) {
        return decimal(value, decimal(value, usual).toDouble() == decimal(value, 4).toDouble() ? usual : 4);
    };
    xml.required("DiscriminacaoServico", asRunningText(line.PEM_TBDESCRMATSER), 80);
    xml.required("Quantidade", exactly(line.PEM_QTDITEPEM, 0));
    xml.required("ValorUnitario", exactly(line.PEM_CUSUNIPEM, 2));
    xml.required("ValorTotal", decimal(line.PEM_VALITEPEM));
    xml.required("Tributavel", "S");
}

void writeRps(RequestWriter& xml, const Rps& rps) {
    writeIdentification(xml, rps);
    writeCustomer(xml, rps.customer);
    writeTaxes(xml, rps);
    xml.required("DescricaoRPS", rps.KDESCRICAOdosSERVICOS, kLongestDescriptionOfDsf);
    for (const auto& [whose, telephone] : {std::pair("Prestador", fitting(rps.issuer.telephone)),
                                           std::pair("Tomador", fitting(rps.customer.telephone))}) {
        xml.required(QString("DDD") + whose, telephone.vtDDDdoTELEFONE);
        xml.required(QString("Telefone") + whose, telephone.vtNUMEROdoTELEFONE);
    }
    xml.group("Itens", [&] {
        for (const auto& line : rps.items(kMostItems)) xml.group("Item", [&] { writeItem(xml, line); });
    });
}

QString id(const QString& kind, int number) {
    return attribute("Id", kind + ':' + QString::number(number));
}

}  // namespace

QString MONTA_ASSINATURA_DSF(const Rps& rps) {
    return keyLine(rps, {.registration = digitsIn(rps.issuer.KINSCRICAO_MUNICIPALdoPRESTADOR, 11),
                         .series = kSeries,
                         .taxation = KTRIBUTACAOdoRPS(rps) + ' ',
                         .activity = digitsIn(rps.CODATIVSMU, 10),
                         .customer = documentOf(rps.customer).rightJustified(14, '0')});
}

QString MONTA_LOTE_DSF(const Rps& rps, const QString& sender) {
    RequestWriter xml = request("ReqEnvioLoteRPS");
    xml.group("Cabecalho", [&] { writeHeader(xml, rps, sender); });
    xml.group("Lote", id("lote", rps.order.campNUMLOTEPED),
              [&] { xml.group("RPS", id("rps", rps.order.campNUMNFPED), [&] { writeRps(xml, rps); }); });
    return xml.text();
}

QString dsfCancellation(const NfseCancellation& cancellation) {
    const RpsIssuer& issuer = cancellation.issuer;
    const StoredOrder& order = cancellation.order;
    RequestWriter xml = request("ReqCancelamentoNFSe");
    xml.group("Cabecalho", [&] {
        xml.required("CodCidade", issuer.municipality.siafCode);
        xml.required("CPFCNPJRemetente", issuer.CGCINS);
        xml.required("transacao", "true");
        xml.required("Versao", 1);
    });
    xml.group("Lote", id("lote", order.campNUMLOTEPED), [&] {
        xml.group("Nota", attribute("Id", "nota:" + numberAtCity(order)), [&] {
            xml.required("InscricaoMunicipalPrestador", registration(issuer.KINSCRICAO_MUNICIPALdoPRESTADOR));
            xml.required("NumeroNota", numberAtCity(order));
            xml.required("CodigoVerificacao", order.campCODVERNFEP);
            xml.required("MotivoCancelamento", cancellation.reason, 80);
        });
    });
    return xml.text();
}
