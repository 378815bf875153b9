#include "framework/net/ftp_client.h"

#include <QTime>
#include <QUrl>
#include <functional>

#include "framework/net/clear_logins.h"
#include "framework/state/ini.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "platform/net/ftp.h"

static const QString whereToSetUp =
    "\r\nInforme na \"Instalação da Empresa\", \"FTP\" os dados para a configuração do Servidor (Host, Porta, Username e Senha).";

bool TftpCLIENTE::IDENTIFICA_SERVIDOR_FTPdaEMPRESA(TorigemSERVIDOR origin) {
    REGISTRA("IDENTIFICA_SERVIDOR_FTPdaEMPRESA");
    if (origin == origemSERVIDORdaZUNO) {
        vtHOMEPGFTP.clear();
        vtPASTAFTP.clear();
        vtHOSTFTP = LEITURA_PARAMETRO("FTP", "HOST");
        vtPORTAFTP = LEITURA_PARAMETRO("FTP", "PORTA").toInt();
        vtUSERNAMEFTP = LEITURA_PARAMETRO("FTP", "USERNAME");
        vtSENHAFTP = LEITURA_PARAMETRO("FTP", "PASSWORD");
        return true;
    }
    TiniTRATA company(iniCONFIG_EMPRESA);
    const auto setting = [&](const char* key) { return company.LEITURA_INI("SERVIDORFTP", key).trimmed(); };
    vtHOMEPGFTP = setting("HOMEPGFTP");
    vtHOSTFTP = setting("HOSTFTP");
    vtPASTAFTP = setting("PASTAFTP");
    bool isNumber = false;
    vtPORTAFTP = setting("PORTAFTP").toInt(&isNumber);
    if (!isNumber) vtPORTAFTP = 21;
    vtUSERNAMEFTP = setting("USERNAMEFTP");
    vtSENHAFTP = company.LEITURA_INI("SERVIDORFTP", "PASSWORDFTP");
    const std::pair<bool, const char*> needed[] = {
        {!vtHOMEPGFTP.isEmpty(),
         "NÃO FOI INFORMADO A HOME PAGE PARA APRESENTAÇÃO AO USUÁRIO DO SERVIDOR FTP."},
        {!vtHOSTFTP.isEmpty(), "NÃO FOI INFORMADO O HOST - ENDEREÇO DO SERVIDOR FTP."},
        {!vtPASTAFTP.isEmpty(), "NÃO FOI INFORMADA A PASTA A SER UTILIZADA NO SERVIDOR FTP."},
        {vtPORTAFTP != 0, "NÃO FOI INFORMADA PORTA DO SERVIDOR FTP."},
        {!vtUSERNAMEFTP.isEmpty(), "NÃO FOI INFORMADO O USER NAME PARA LOGIN NO SERVIDOR FTP."},
        {!vtSENHAFTP.isEmpty(), "NÃO FOI INFORMADA A SENHA PARA LOGIN NO SERVIDOR FTP."}};
    for (const auto& [isGiven, message] : needed)
        if (!isGiven) return APRESENTA_KMENS(message + whereToSetUp);
    return true;
}

static NetworkResult transfer(const TftpCLIENTE& client,
                              const std::function<NetworkResult(const FtpServer&)>& work) {
    FtpServer server;
    server.host = client.vtHOSTFTP;
    server.port = client.vtPORTAFTP;
    server.security = FtpServer::StartTls;
    server.user = client.vtUSERNAMEFTP;
    server.password = client.vtSENHAFTP;
    const NetworkResult result = work(server);
    if (result.fault != NetworkFault::TlsMissing || !mayLogInInClear(server.host)) return result;
    server.security = FtpServer::None;
    return work(server);
}

static bool runTransfer(TftpCLIENTE& client, const QString& fileName, TmsgOPCAO option,
                        const std::function<NetworkResult(const FtpServer&)>& work) {
    QString message;
    client.vtSOLUCAO.clear();
    if (client.vtHOSTFTP.isEmpty() || client.vtUSERNAMEFTP.isEmpty() || client.vtSENHAFTP.isEmpty()) {
        message = "AINDA NÃO FOI DEFINIDO O HOST/USERNAME/SENHA DO SERVIDOR FTP DA EMPRESA." + whereToSetUp;
    } else {
        const CURSORESPERA wait;
        const NetworkResult result = transfer(client, work);
        switch (result.fault) {
            case NetworkFault::None:
                return true;
            case NetworkFault::TlsMissing:
                client.vtSOLUCAO = howToLogInInClear(client.vtHOSTFTP);
                message = "NÃO CONSEGUIU SE CONECTAR AO SERVIDOR FTP.\r\n" + faultText(result.fault) +
                          client.vtSOLUCAO;
                break;
            case NetworkFault::CannotConnect:
            case NetworkFault::UntrustedServer:
            case NetworkFault::LoginRefused:
                message =
                    "NÃO CONSEGUIU SE CONECTAR AO SERVIDOR FTP.\r\nVerifique se sua conexão com a internet esta ativada (Erro de conexão).\r\n" +
                    faultText(result.fault);
                break;
            case NetworkFault::NoSuchFolder:
                message = "NAO CONSEGUIU IDENTIFICAR O DIRETÓRIO DO SITE INFORMADO.\r\nDiretório: " +
                          client.vtPASTAFTP;
                break;
            default:
                message =
                    "Não foi possível o envio do arquivo informado.\r\nNome do arquivo: " + fileName +
                    "\r\nVerifique se o endereço do mesmo está correto ou\r\nse houve algum problema no servidor FTP.\r\n" +
                    faultText(result.fault);
        }
    }
    if (option == msgCOM_MENSAGEM) TznOBRVCL::MENSAGEM(message, somERRO);
    return false;
}

// "http://servidor/pasta/a.txt" is "/pasta/a.txt" on the server.
static QString pathOnServer(const QString& addressOrPath) {
    const QUrl address(addressOrPath);
    QString path = address.host().isEmpty() ? addressOrPath : address.path(QUrl::FullyDecoded);
    if (path.startsWith("http:", Qt::CaseInsensitive)) path.remove(0, 5);
    while (path.startsWith('/')) path.remove(0, 1);
    return '/' + path;
}

bool TftpCLIENTE::GET_DOWNLOADdoARQUIVO(const QString& remote, const QString& localFile, TmsgOPCAO option) {
    REGISTRA("GET_DOWNLOADdoARQUIVO: " + QTime::currentTime().toString("HH:mm:ss"));
    const QString path = pathOnServer(remote);
    return runTransfer(*this, path, option,
                       [&](const FtpServer& server) { return ftpDownload(server, path, localFile); });
}

bool TftpCLIENTE::PUT_UPLOADdoARQUIVO(const QString& localFile, TmsgOPCAO option) {
    REGISTRA("PUT_UPLOADdoARQUIVO: " + QTime::currentTime().toString("HH:mm:ss"));
    if (localFile.isEmpty()) return true;
    const QString folder = vtPASTAFTP.isEmpty() || vtPASTAFTP.endsWith('/') ? vtPASTAFTP : vtPASTAFTP + '/';
    const QString path = folder + localFile.section('\\', -1);
    return runTransfer(*this, localFile, option,
                       [&](const FtpServer& server) { return ftpUpload(server, localFile, path); });
}

void TESTA_REMESSAdeARQUIVO() {
    REGISTRA("TESTA_REMESSAdeARQUIVO");
    TftpCLIENTE client;
    if (!SIM_NAO("Confirma o teste de remessa de um arquivo para o servidor de FTP ?",
                 "N_Confirma remessa de FTP ?") ||
        !client.IDENTIFICA_SERVIDOR_FTPdaEMPRESA(origemSERVIDORdaPROPRIA_EMPRESA))
        return;
    const QString file =
        DIALOGO_LER_ARQUIVO(arqtipoQUALQUER, "Informe o Arquivo a ser enviado ao servidor FTP...");
    if (!file.isEmpty() && client.PUT_UPLOADdoARQUIVO(file, msgCOM_MENSAGEM))
        TznOBRVCL::MENSAGEM("FTP: Arquivo enviado com sucesso.", somSUCESSO);
}
