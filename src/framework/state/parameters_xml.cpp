#include "framework/state/parameters_xml.h"

#include <future>

#include "framework/net/mail_settings.h"
#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/ui/main_window.h"
#include "framework/ui/messages.h"
#include "platform/net/http.h"

// Nobody waits longer than this for the message of the day.
static constexpr int KSEGUNDOSdeESPERA = 10;

static std::future<HttpResponse> requestedEarly;

static HttpResponse fetch(const QString& address) {
    HttpRequest request;
    request.address = address;
    request.timeoutSeconds = KSEGUNDOSdeESPERA;
    request.sizeLimit = 1 << 20;
    return httpGet(request);
}

// The document says where mails and logins go: it has to come from the maker.
static bool isTrusted(const QString& address) {
    return address.startsWith("https://", Qt::CaseInsensitive);
}

void PEDE_XMLdeINICIALIZACAO() {
    const QString address = LEITURA_PARAMETRO("SITE", "PARAMETROS");
    if (isTrusted(address)) requestedEarly = std::async(std::launch::async, fetch, address);
}

static HttpResponse answer(const QString& address) {
    if (!requestedEarly.valid()) return fetch(address);
    while (requestedEarly.wait_for(std::chrono::milliseconds(20)) != std::future_status::ready)
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
    return requestedEarly.get();
}

std::optional<XmlDocument> LEITURA_XMLdeINICIALIZACAO() {
    const QString address = LEITURA_PARAMETRO("SITE", "PARAMETROS");
    REGISTRA("LEITURA_XMLdeINICIALIZACAO: " + address);
    {
        const CURSORESPERA wait;
        if (isTrusted(address)) {
            const HttpResponse response = answer(address);
            if (response) {
                if (auto document = XmlDocument::read(response.body)) return document;
            }
        }
    }
    TznOBRVCL::MENSAGEM("O sistema não conseguiu acessar o arquivo XML solicitado.\r\nArquivo: " + address +
                            "\r\nVerifique se a sua conexão com a INTERNET está disponível.",
                        somERRO);
    return {};
}

// "dd/mm/yyyy a dd/mm/yyyy", both days included.
static bool isDaylightSaving(const QString& period) {
    const QDate begin = QDate::fromString(period.left(10), "dd/MM/yyyy");
    const QDate end = QDate::fromString(period.mid(11, 10), "dd/MM/yyyy");
    return begin.isValid() && begin <= znGERAL.DATADIA && znGERAL.DATADIA <= end;
}

static void tellAboutNewVersion() {
    const bool isFirstStartOfDay = znGERAL.DATADIA > znGERAL.KDATAanteriorDIA;
    if (!isFirstStartOfDay || znGERAL.KVERSAOatualSITE_7.left(4) <= znGERAL.KVERSAOemUSOdoEXECUTAVEL_4())
        return;
    TznOBRVCL::MENSAGEM(
        "   Já está disponível em nosso site para atualização uma nova versão desse módulo do Sistema.\r\n"
        "   Para fazer a baixa da nova versão acesse o menu \"Ajuda\" e em seguida \"Atualização de Versão\".\r\n"
        "\r\nVersão em uso pela empresa: " +
            znGERAL.KVERSAOemUSOdoEXECUTAVEL_7 +
            "\r\nVersão atual disponível no site: " + znGERAL.KVERSAOatualSITE_7,
        somERRO, "Atenção: Versão Desatualizada");
}

// The password is not among them: it stays in this installation's settings.
static TtrataEMAIL supportMailbox(const XmlElement& server) {
    TtrataEMAIL account;
    account.vtEMAILdaEMPRESA = account.vtUSERNAMEdoEMAIL = server.text("EMAILdaZUNO");
    account.vtHOSTdoSMTP = server.text("HOSTdoSMTP");
    account.vtPORTAdoSMTP = server.text("PORTAdoSMTP").toInt();
    account.vtPPROTOCOLOportaSEGURA = server.text("PROTPTSEGURA");
    account.vtISSMTPAUTENTICA = server.text("AUTENTICASMTP") == "S";
    account.vtISSMTPPORTASEGURA = server.text("PORTASEGURA") == "S";
    return account;
}

bool VERIFICA_VERSAO_EM_USOdoSISTEMA() {
    REGISTRA("=1=>VERIFICA_VERSAO_EM_USOdoSISTEMA");
    const bool isPublished = !LEITURA_PARAMETRO("SITE", "PARAMETROS").isEmpty();
    const auto document = isPublished ? LEITURA_XMLdeINICIALIZACAO() : std::nullopt;
    QString message = isPublished ? "Não conseguiu acessar o XML de inicialização do Sistema Zuno" : "";
    if (document) {
        const XmlElement root = document->find("VALIDACAO");
        message = root.text("PARAMETROS/MENSAGEM");
        znGERAL.KURL_CONSULTAdosNCMS = root.text("URLsDIVERSOS/CONSULTAdosNCMs");
        znGERAL.KURL_PMSP_ACESSOaoSITE = root.text("URLsDIVERSOS/PMSPACESSOaoSITE");
        znGERAL.KURL_NFSE_ACESSOaoSITE = root.text("URLsDIVERSOS/SITENFSE");
        // A name, never a way into another folder.
        znGERAL.KNOMEdoARQUIVO_IBPT =
            root.text("PARAMETROS/ALIQUOTASIBPT").replace('/', '\\').section('\\', -1);
        znGERAL.KVERSAOatualSITE_7 = root.text("VERSAOATUAL/" + OBR_TRznSISTEMAS(trznsTIPOtoTEXTOREDUZIDO));
        znGERAL.KISHORARIOdeVERAO = isDaylightSaving(root.text("PARAMETROS/HORARIOVERAO"));
        vtEMAILdaZUNO_PUBLICADO = supportMailbox(root.find("SERVIDOREMAIL"));
        tellAboutNewVersion();
    } else {
        znGERAL.KNOMEdoARQUIVO_IBPT = "ARQIBPT_012015";
        znGERAL.KISHORARIOdeVERAO = false;
        znGERAL.KVERSAOatualSITE_7.clear();
    }
    if (MDIENTRADA) {
        MDIENTRADA->STBSECUNDARIO.setText(0, message);
        MDIENTRADA->STBSECUNDARIO.setText(
            2, znGERAL.KISHORARIOdeVERAO ? "Horário de verão: SIM" : "Horário de verão: NÃO");
    }
    return document.has_value();
}
