#include "framework/net/outgoing_mail.h"

#include <QTime>

#include "framework/net/clear_logins.h"
#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/ui/main_window.h"
#include "framework/ui/messages.h"
#include "platform/files/file_operations.h"
#include "platform/net/mail.h"

static const QString whereToSetUp =
    "Informe na \"Instalação da Empresa\", \"E-mail da Empresa\" os dados para a configuração do E-Mail (Endereço, Servidor SMTP, senha, etc...).";

TsmtpENVIAEMAIL::TsmtpENVIAEMAIL(TorigemSERVIDOR origin)
    : KNOMEdoREMETENTE(znGERAL.KNOMEdeFANTASIAdaEMPRESA) {
    REGISTRA("TsmtpENVIAEMAIL.CREATE");
    if (origin != origemSERVIDORdaZUNO) m_account.IDENTIFICA_EMAILdaEMPRESA();
    if (origin == origemSERVIDORdaZUNO ||
        (origin == origemSERVIDORdaEMPRESAouZUNO && m_account.vtSENHAdoEMAIL.isEmpty()))
        m_account.IDENTIFICA_EMAILdaZUNO();
    KEMAILdoREMETENTE = KEMAILdaPROPRIA_EMPRESA = m_account.vtEMAILdaEMPRESA;
}

void TsmtpENVIAEMAIL::AADD_MENSAGEM(const QString& line) {
    oSTR_CORPOdaMENSAGEM.append(line);
}
void TsmtpENVIAEMAIL::AADD_OCORRENCIA(const QString& line) {
    oSTR_CORPOdaOCORRENCIA.append(line);
}
void TsmtpENVIAEMAIL::AADD_ANEXO(const QString& file) {
    if (!file.isEmpty()) oSTR_NOMEdoARQUIVOdeANEXO.append(file);
}

void TsmtpENVIAEMAIL::INICIALIZA_REMESSAdeEMAIL() {
    oSTR_NOMEdoARQUIVOdeANEXO.clear();
    KEMAIL_1a_COPIA_COM.clear();
    KEMAIL_2a_COPIA_COM.clear();
    if (KLIMPA_CORPO_MENSAGEM_APOS_ENVIO == limpemailLIMPA_MENSAGEM) oSTR_CORPOdaMENSAGEM.clear();
}

// The panel of the main window that shows that a mail is on its way.
class MailPanel {
  public:
    MailPanel() {
        if (MDIENTRADA) m_before = MDIENTRADA->STBPRINCIPAL.text(KPAINEL);
        show("Remessa de E-mail");
    }
    ~MailPanel() { show(m_before); }
    MailPanel(const MailPanel&) = delete;
    MailPanel& operator=(const MailPanel&) = delete;

    static void show(const QString& text) {
        if (MDIENTRADA) MDIENTRADA->STBPRINCIPAL.setText(KPAINEL, text);
    }

  private:
    static constexpr int KPAINEL = 3;
    QString m_before;
};

// A company may have switched TLS off years ago for a server that speaks it today.
static NetworkResult sendFrom(const TtrataEMAIL& account, const MailMessage& message) {
    MailServer server;
    server.host = account.vtHOSTdoSMTP;
    server.port = account.vtPORTAdoSMTP;
    if (account.vtISSMTPAUTENTICA) {
        server.user = account.vtUSERNAMEdoEMAIL;
        server.password = account.vtSENHAdoEMAIL;
    }
    const bool mustBeSecure = account.vtISSMTPPORTASEGURA && account.vtPPROTOCOLOportaSEGURA == "0";
    const bool hasSecret = !server.user.isEmpty();
    server.security = mustBeSecure || hasSecret ? MailServer::StartTls : MailServer::StartTlsIfOffered;
    const Progress showConnection = [](qint64 sentBytes, qint64) {
        if (sentBytes > 0) MailPanel::show("Servidor SMTP conectado");
        return true;
    };
    const NetworkResult result = sendMail(server, message, showConnection);
    if (account.vtISSMTPPORTASEGURA || result.fault != NetworkFault::TlsMissing ||
        (hasSecret && !mayLogInInClear(server.host)))
        return result;
    server.security = MailServer::None;
    return sendMail(server, message, showConnection);
}

// Why it was not sent; empty when it was.
QString TsmtpENVIAEMAIL::send() {
    const bool canLogIn = !m_account.vtISSMTPAUTENTICA ||
                          (!m_account.vtUSERNAMEdoEMAIL.isEmpty() && !m_account.vtSENHAdoEMAIL.isEmpty());
    if (m_account.vtHOSTdoSMTP.isEmpty() || !canLogIn)
        return "NÃO FOI DEFINIDO AINDA O E-MAIL DO REMETENTE PARA ESTA EMPRESA.\r\n" + whereToSetUp;
    for (const QString& file : oSTR_NOMEdoARQUIVOdeANEXO) {
        if (!files::fileExists(file))
            return "O ARQUIVO A SER ANEXADO AO E-MAIL NÃO FOI LOCALIZADO. O E-MAIL NÃO FOI ENVIADO.\r\nNome do arquivo: " +
                   file;
    }

    QStringList addresses = ENDERECOSdeEMAIL(
        KEMAILdoDESTINATARIO.trimmed().isEmpty() ? KEMAILdaPROPRIA_EMPRESA : KEMAILdoDESTINATARIO);
    addresses += ENDERECOSdeEMAIL(KEMAIL_1a_COPIA_COM) + ENDERECOSdeEMAIL(KEMAIL_2a_COPIA_COM);
    if (KISENVIA_COPIAparaPROPRIA_EMPRESA) addresses += ENDERECOSdeEMAIL(KEMAILdaPROPRIA_EMPRESA);
    if (KISBACKUPZUNO) addresses += ENDERECOSdeEMAIL(LEITURA_PARAMETRO("SUPORTE", "EMAILBACKUP"));
    addresses.removeDuplicates();

    const NetworkResult result = sendFrom(
        m_account, {KEMAILdoREMETENTE, KNOMEdoREMETENTE, addresses.mid(0, 1), addresses.mid(1),
                    KEMAIL_ASSUNTO, oSTR_CORPOdaMENSAGEM.join('\n') + '\n', oSTR_NOMEdoARQUIVOdeANEXO, true});
    switch (result.fault) {
        case NetworkFault::None:
            return {};
        case NetworkFault::TlsMissing:
            return "NÃO CONSEGUIU SE CONECTAR AO SERVIDOR SMTP DE E-MAIL .\r\n" + faultText(result.fault) +
                   howToLogInInClear(m_account.vtHOSTdoSMTP);
        case NetworkFault::CannotConnect:
        case NetworkFault::UntrustedServer:
            return "NÃO CONSEGUIU SE CONECTAR AO SERVIDOR SMTP DE E-MAIL .\r\n"
                   "Verifique se sua conexão com a internet esta ativada ou;\r\n"
                   "Verifique os dados da Instalação do E-Mail da empresa (Endereço Servidor SMTP).\r\n" +
                   faultText(result.fault);
        case NetworkFault::LoginRefused:
            return "NÃO CONSEGUIU FAZER A AUTENTICAÇÃO NO SERVIDOR SMTP DE E-MAIL.\r\n"
                   "Verifique os dados da Instalação do E-Mail da empresa e tente novamente.";
        default:
            return "Não foi possível o envio do E-mail solicitado.\r\nErro do Servidor SMTP: " +
                   faultText(result.fault) + " " + result.answer + "   - Remetente: " + KEMAILdoREMETENTE +
                   "   - Destinatário: " + addresses.value(0) +
                   "\r\nVerifique se o endereço do mesmo está correto ou se houve algum problema no servidor SMPT de e-mail.";
    }
}

bool TsmtpENVIAEMAIL::REMESSAdoEMAIL(TmsgOPCAO failure, TmsgOPCAO success) {
    REGISTRA("REMESSAdoEMAIL: " + QTime::currentTime().toString("HH:mm:ss"));
    {
        const CURSORESPERA wait;
        const MailPanel panel;
        vtMENSAGEMdeERROdeENVIOdeEMAIL = send();
        INICIALIZA_REMESSAdeEMAIL();
    }
    const bool sent = vtMENSAGEMdeERROdeENVIOdeEMAIL.isEmpty();
    if (!sent && failure == msgCOM_MENSAGEM) TznOBRVCL::MENSAGEM(vtMENSAGEMdeERROdeENVIOdeEMAIL, somERRO);
    if (sent && success == msgCOM_MENSAGEM) {
        const QString recipient =
            KEMAILdoDESTINATARIO.isEmpty() ? KEMAILdaPROPRIA_EMPRESA : KEMAILdoDESTINATARIO;
        TznOBRVCL::MENSAGEM("Remetente: " + KEMAILdoREMETENTE + "\r\nDestinatário: " + recipient, somSUCESSO,
                            "E-Mail enviado com Sucesso.");
    }
    return sent;
}
