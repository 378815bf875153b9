#include "einvoice/nfse/provider_operations.h"

#include "einvoice/engine/web_services.h"
#include "einvoice/nfse/request_writer.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"

struct ProviderOperation::Call {
    QString element, request;
    const TznNFEMeNFES& services;
    const CityLogin& login;
};

namespace {

using Call = ProviderOperation::Call;

const QString kSoap11 = "http://schemas.xmlsoap.org/soap/envelope/";
const QString kSoap12 = "http://www.w3.org/2003/05/soap-envelope";
const QString kRio = "http://notacarioca.rio.gov.br/";
const QString kCapitalDeclaration = R"(<?xml version="1.0" encoding="UTF-8"?>)";

QString envelope(const QString& prefix, const QString& declarations, const QString& body) {
    return element(prefix + ":Envelope", element(prefix + ":Body", body), declarations);
}

QString ginfesEnvelope(const Call& call, const QString& arguments) {
    return KDECLARACAO_XML +
           envelope("s", xmlns("s", kSoap11),
                    element(call.element, arguments,
                            xmlns("ns1", call.services.KNFeS_URL_WEB_SERVICE_COMPLEMENTAR)));
}

QString ginfes(const Call& call) {
    return ginfesEnvelope(
        call, element("arg0", call.services.KNFeS_CABECALHOdaMENSAGEM) + element("arg1", call.request));
}

QString ginfesWithoutHeader(const Call& call) {
    return ginfesEnvelope(call, element("arg0", call.request));
}

QString fiorilli(const Call& call) {
    const QString login = element("username", call.login.user.toHtmlEscaped()) +
                          element("password", call.login.password.toHtmlEscaped());
    return KDECLARACAO_XML +
           element(
               "soapenv:Envelope",
               " <soapenv:Header/>" + element("soapenv:Body", element(call.element, call.request + login)),
               xmlns("soapenv", kSoap11) + xmlns("ws", "http://ws.issweb.fiorilli.com.br/") +
                   xmlns("xd", "http://www.w3.org/2000/09/xmldsig#"));
}

QString dsfEnvelope(const Call& call, const QString& operation) {
    const QString message =
        element("mensagemXml", "<![CDATA[" + call.request + "]]>", attribute("xsi:type", "xsd:string"));
    return kCapitalDeclaration +
           envelope(
               "soapenv",
               xmlns("dsf", "http://dsfnet.com.br") + xmlns("soapenv", kSoap11) + kDeclaresXsd + kDeclaresXsi,
               element(operation, message,
                       attribute("soapenv:encodingStyle", "http://schemas.xmlsoap.org/soap/encoding/")));
}

QString dsf(const Call& call) {
    return dsfEnvelope(call, call.element);
}

// DSF has one address for both environments, and an operation of its own for tests.
QString dsfBatch(const Call& call) {
    return dsfEnvelope(call, znGERAL.KNFEsAMBIENTE == "H" ? "dsf:testeEnviar" : call.element);
}

QString saoPaulo(const Call& call) {
    return KDECLARACAO_XML +
           envelope("soap", xmlns("soap", kSoap12) + kDeclaresXsd + kDeclaresXsi,
                    element(call.element, element("VersaoSchema", "1") + element("MensagemXML", call.request),
                            xmlns({}, kNamespaceOfSaoPaulo)));
}

QString rioBody(const Call& call) {
    return element(call.element, element("inputXML", call.request), xmlns({}, kRio));
}

QString rioBatch(const Call& call) {
    return kCapitalDeclaration +
           envelope("soap", ' ' + kDeclaresXsi + kDeclaresXsd + xmlns("soap", kSoap11), rioBody(call));
}

QString rioCancellation(const Call& call) {
    return KDECLARACAO_XML +
           envelope("s", xmlns("s", kSoap11) + ' ' + kDeclaresXsi + kDeclaresXsd, rioBody(call));
}

QString withoutContentOf(const QString& element, const QString& text) {
    const QString opening = '<' + element + '>', closing = "</" + element + '>';
    QString kept;
    for (qsizetype copied = 0;;) {
        const qsizetype start = text.indexOf(opening, copied);
        const qsizetype end = start < 0 ? -1 : text.indexOf(closing, start);
        if (end < 0) return kept + text.mid(copied);
        kept += text.mid(copied, start + opening.size() - copied);
        copied = end;
    }
}

// The files lie in the shared folder and are mailed to the support. A fault may quote the request.
QString withoutLogin(const QString& text) {
    return withoutContentOf("username", withoutContentOf("password", text));
}

}  // namespace

bool isGinfes(TcodprvNFeS provider) {
    return provider == codprvGINFESdeSAO_BERNARDO || provider == codprvGINFESdeSAO_CAETANO;
}

ProviderAnswer ProviderOperation::operator()(TznNFEMeNFES& services, int order,
                                             const CityLogin& login) const {
    REGISTRA(QString("NFeS: ") + element);
    const QString request = envelope({element, services.XML_ASSINADO, services, login});
    const QString kind = fileKind, complement = TznOBRVCL::INTtoSTR_ZEROS(order, 7);
    if (!services.GRAVACAO_ARQUIVO_XML(withoutLogin(request), kind + "-env", complement)) return {};
    const QString answer = withoutLogin(services.ACESSA_WEBSERVICEdaPREFEITURA_GERAL(request, soapAction));
    if (answer.isEmpty()) return services.mayHaveArrived() ? ProviderAnswer::lost() : ProviderAnswer();
    services.GRAVACAO_ARQUIVO_XML(answer, kind + "-pro", complement);
    return ProviderAnswer(answer);
}

const ProviderOperation NFeS_3_5_1_TRANSMISSAO_LOTE_SERVICO_GINFES{ginfes, "ns1:RecepcionarLoteRpsV3",
                                                                   "loteSer"};
const ProviderOperation NFeS_3_5_2_CONSULTA_SITUACAOdoLOTEdeRPS_GINFES{
    ginfes, "ns1:ConsultarSituacaoLoteRpsV3", "ConsSitloteSer"};
const ProviderOperation NFeS_3_5_5_CONSULTAdoLOTEdeRPS_GINFES{ginfes, "ns1:ConsultarLoteRpsV3",
                                                              "ConsloteSer"};
const ProviderOperation NFeS_3_5_6_CANCELAMENTOdeNFeS_GINFES{ginfesWithoutHeader, "ns1:CancelarNfse",
                                                             "CancNFSer"};

const ProviderOperation NFeS_4_5_1_TRANSMISSAO_LOTE_SERVICO_FIORILLI{
    fiorilli, "ws:recepcionarLoteRpsSincrono", "loteSer",
    "http://ws.issweb.fiorilli.com.br/recepcionarLoteRpsSincrono"};
const ProviderOperation NFeS_4_5_4_CANCELAMENTOdeNFeS_FIORILLI{
    fiorilli, "ws:cancelarNfse", "CancNFSer", "http://ws.issweb.fiorilli.com.br/cancelarNfse"};
const ProviderOperation NFeS_4_5_6_CONSULTAdoLOTEdeRPS_FIORILLI{fiorilli, "ws:consultarLoteRps",
                                                                "ConsloteSer"};

const ProviderOperation NFeS_4_8_TRANSMISSAO_LOTE_SERVICO_DSF{dsfBatch, "dsf:enviarSincrono", "loteSer"};
const ProviderOperation NFeS_4_6_CANCELAMENTOdeNFeS_DSF{dsf, "dsf:Cancelar", "CancNFSer"};

const ProviderOperation NFeS_4_3_2_TRANSMISSAO_RPS_SAO_PAULO{
    saoPaulo, "EnvioRPSRequest", "loteSer", "http://www.prefeitura.sp.gov.br/nfe/ws/envioLoteRPS"};

const ProviderOperation NFeS_3_5_1_TRANSMISSAO_LOTE_SERVICO_RIOdeJANEIRO{
    rioBatch, "RecepcionarLoteRpsRequest", "loteSer", "http://notacarioca.rio.gov.br/RecepcionarLoteRps"};
const ProviderOperation NFeS_3_5_6_CANCELAMENTOdeNFeS_RIOdeJANEIRO{
    rioCancellation, "CancelarNfseRequest", "CancNFSer", "http://notacarioca.rio.gov.br/CancelarNfse"};
