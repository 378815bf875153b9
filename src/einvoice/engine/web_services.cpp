// Posting, signing and filing: what the NF-e and the NFS-e services have in common.
#include "einvoice/engine/web_services.h"

#include <QElapsedTimer>
#include <QRegularExpression>

#include "einvoice/engine/service_addresses.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "framework/ui/progress.h"
#include "nfe_model/xml_store.h"
#include "nfe_model/xml_text.h"
#include "platform/files/file_operations.h"
#include "platform/net/http.h"
#include "platform/xml/xml_document.h"
#include "platform/xml/xml_schema.h"
#include "platform/xml/xml_signature.h"

using TznOBRVCL::MENSAGEM;

QString TznNFEMeNFES::XML_INICIALIZA_COPRPOdaMENSAGEM() {
    return KDECLARACAO_XML + R"(<soap12:Envelope xmlns:xsi="http://www.w3.org/2001/XMLSchema-instance")"
                             R"( xmlns:xsd="http://www.w3.org/2001/XMLSchema")"
                             R"( xmlns:soap12="http://www.w3.org/2003/05/soap-envelope">)";
}

// Why there is no answer, and what the user can do about it.
static QString explanation(const QString& address, const HttpResponse& response) {
    if (address.isEmpty())
        return "O endereço deste serviço deverá ser informado no arquivo " + ARQUIVOdeENDERECOS();
    if (response.fault == NetworkFault::UntrustedServer)
        return faultText(response.fault) +
               "\r\nOs certificados das autoridades certificadoras da ICP-Brasil deverão ser copiados para a pasta " +
               DIRETORIOdasCERTIFICADORAS();
    return (faultText(response.fault) + ' ' + (response.status ? response.answer : QString())).trimmed();
}

// A post is never broken off: its answer may be the only word of an authorisation.
static HttpResponse postShowingTheWait(HttpRequest request, const QByteArray& body, TznBARRA& bar) {
    QElapsedTimer waiting;
    waiting.start();
    qint64 shown = 1;
    request.progress = [&](qint64, qint64) {
        if (const qint64 seconds = waiting.elapsed() / 1000; seconds > shown) {
            shown = seconds;
            bar.ATUALIZA_TITULO_BARRA(
                QString("Aguarde. O Web Service está demorando a responder (%1 s)...").arg(seconds));
        }
        return true;
    };
    return httpPost(request, body);
}

QString TznNFEMeNFES::post(const Post& what) {
    m_mayHaveArrived = false;
    HttpRequest request;
    if (what.showsCertificate) {
        request.certificate = oznCERTIFICADO.CERTIFICADOparaUSO();
        if (!request.certificate) return {};
    }
    request.address = what.address;
    request.proxy = KProxy_Parametros;
    request.proxyUser = KProxy_Usuario;
    request.proxyPassword = KProxy_Senha;
    request.sizeLimit = what.longestAnswer;
    request.trustedIssuers = issuersIn(DIRETORIOdasCERTIFICADORAS());
    const QByteArray type = what.soapVersion == "1.2" ? "application/soap+xml" : "text/xml";
    request.headers = {
        "Content-Type: " + type + "; charset=utf-8",
        "SOAPAction: " + (what.soapAction.isEmpty() ? QByteArray() : '"' + what.soapAction.toUtf8() + '"')};

    std::optional<TznBARRA> ownBar;
    if (!oBARRA) ownBar.emplace().INICIALIZA(0, "Aguarde. Acessando o Web Service...");
    TznBARRA& bar = oBARRA ? *oBARRA : *ownBar;
    HttpResponse response;
    for (int attempt = 1;; ++attempt) {
        response = postShowingTheWait(request, what.envelope.toUtf8(), bar);
        m_mayHaveArrived |= response.wasSent;
        if (response && !response.body.isEmpty()) return QString::fromUtf8(response.body);
        const bool isHopeless = what.address.isEmpty() || response.fault == NetworkFault::UntrustedServer;
        if (attempt == what.attempts || isHopeless || bar.RECUPERA_FLAGINTERROMPE()) break;
        TznOBRVCL::SIS_CONTADORdeTEMPO(KPAUSAentreTENTATIVAS);
        bar.ATUALIZA_TITULO_BARRA(QString("Aguarde. O Web Service não respondeu. Tentativa %1 de %2...")
                                      .arg(attempt + 1)
                                      .arg(what.attempts));
        if (bar.RECUPERA_FLAGINTERROMPE()) break;
    }
    ownBar.reset();
    KMENS_GERAL = explanation(what.address, response);
    MENSAGEM("WEB SERVICE NÃO RESPONDEU A SOLICITAÇÃO EFETUADA.\r\nWebService: " + what.address + "\r\n" +
                 KMENS_GERAL,
             somERRO);
    return {};
}

QString TznNFEMeNFES::ACESSA_WEBSERVICEeREDE(const QString& envelope, const QString& environment) {
    const QString address = ENDERECOdoSERVICO("REDE", environment, "transaction");
    Post transaction{address, {}, "1.1", envelope};
    transaction.showsCertificate = false;
    return ConverterEntidadesXML(post(transaction), true);
}

// Schemas have the name and version of the message's root; those of events, the event's.
static QString schemaOf(const QString& message) {
    static const QRegularExpression root(R"re(^<(\w+)[^>]* versao="([^"]+)")re");
    const QString event = TznxmlTRATA::EXTRACAOdeTAGdoXML(message, "tpEvento");
    const QRegularExpressionMatch found = root.match(message);
    const QString name = event == "110110"   ? "envCCe"
                         : event == "110111" ? "envEventoCancNFe"
                                             : found.captured(1);
    return DIRETORIOdosESQUEMAS() + '\\' + name + "_v" + found.captured(2) + ".xsd";
}

bool TznNFEMeNFES::VALIDA_XMLcomESQUEMA(const QString& message) const {
    if (!ISValidarEsquemaAntesEnvio) return true;
    const QString schema = schemaOf(message);
    if (!files::fileExists(schema))
        return APRESENTA_KMENS("ARQUIVO DE ESQUEMA NAO FOI ENCONTRADO: " + schema);
    const QStringList faults = schemaFaults(message.toUtf8(), schema);
    return faults.isEmpty() ||
           APRESENTA_KMENS("O XML NÃO ESTÁ DE ACORDO COM O ESQUEMA DA SEFAZ E NÃO FOI ENVIADO.\r\n" +
                           faults.join("\r\n"));
}

static QString firstId(const QString& xml, const QString& element = {}) {
    return QRegularExpression(QRegularExpression::escape(element) + R"re(\sId="([^"]*)")re")
        .match(xml)
        .captured(1);
}

bool TznNFEMeNFES::sign(QString xml, const QString& parent, const QString& signedId,
                        const QString& signatureId) {
    XML_ASSINADO.clear();  // it may be the text to sign, which therefore is a copy
    // The declaration stays as the caller wrote it.
    const qsizetype bodyStart = xml.startsWith("<?xml") ? xml.indexOf("?>") + 2 : 0;
    const QByteArray body = xml.mid(bodyStart).toUtf8();
    if (QString fault; !XmlDocument::read(body, &fault) || !xml.contains("</" + parent + '>')) {
        GRAVACAO_ARQUIVO_XML(xml, "ErroAssinatura", "1234567");
        MENSAGEM("Não foi possível carregar o arquivo: " + KNOMEdoULTIMOarquivoGRAVADO + "\r\n" + fault,
                 somERRO);
        return false;
    }
    const std::optional<Certificate> certificate = oznCERTIFICADO.CERTIFICADOparaUSO();
    if (!certificate) return false;
    const SignedXml result = signXml(body, {parent, signedId, signatureId}, *certificate);
    if (result.xml.isEmpty()) {
        MENSAGEM("Assinatura Falhou.\r\n" + result.fault, somERRO);
        return false;
    }
    XML_ASSINADO = xml.left(bodyStart) + QString::fromUtf8(result.xml);
    return true;
}

bool TznNFEMeNFES::ASSINAR_ZUNO(const QString& xml, const QString& parent) {
    REGISTRA("ASSINAR_ZUNO: " + parent);
    return sign(xml, parent, firstId(xml), {});
}

bool TznNFEMeNFES::ASSINAR_FIORILLI(const QString& xml, const QString& parent, const QString& signedElement) {
    REGISTRA("ASSINAR_FIORILLI: " + parent);
    if (signedElement == "LoteRps") return sign(xml, parent, firstId(xml), "AssLote");
    return sign(xml, parent, firstId(xml, signedElement), {});
}

bool TznNFEMeNFES::GRAVACAO_ARQUIVO_XML(const QString& xml, const QString& kind, const QString& complement,
                                        const QString& folder) {
    REGISTRA("GRAVACAO_ARQUIVO_XML: " + kind);
    if (!ISSISTEMAcomGRAVACAOdeLOG) return true;
    const QString file =
        TznxmlTRATA::NOMEparaGRAVACAO(folder.isEmpty() ? ZNDiretorioLog : folder, kind, complement, xml);
    KNOMEdoULTIMOarquivoGRAVADO = file;
    if (!files::writeFile(file, xml.toUtf8())) {
        MENSAGEM(
            "ERRO AO GRAVAR O ARQUIVO COM O XML INFORMADO: verifique o espaço no disco e a permissão de gravação na pasta.\r\nArquivo: " +
                file,
            somERRO);
        return false;
    }
    if (kind.endsWith("-env")) KNOMEdoULTIMOarquivoENVIADO = file;
    return true;
}
