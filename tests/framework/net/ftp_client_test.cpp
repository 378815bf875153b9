#include "framework/net/ftp_client.h"

#include "framework/state/state.h"
#include "framework/tables/files.h"
#include "platform/files/file_operations.h"
#include "platform/files/ini_file.h"
#include "platform/net/test_server.h"
#include "support/ui/test_user.h"

namespace {

class SuiteFtp : public NetworkTest {
  protected:
    SuiteFtp() {
        znGERAL = {};
        znGERAL.KDIR_RAIZCOMDRIVE = "C:\\DADOS";
        znGERAL.KDIR_EMPRESAATUAL = "C:\\DADOS\\EMP01";
        files::makeFolder(znGERAL.KDIR_EMPRESAATUAL);
        for (const char* settings : {"C:\\DADOS\\ZUNOINST.INI", "C:\\DADOS\\EMP01\\EMPREINI.INI"})
            files::removeFile(settings);  // of another test
    }
    ~SuiteFtp() override { znGERAL = {}; }

    static void configure(const QString& file, const QString& section, const QMap<QString, QString>& values) {
        for (auto value = values.begin(); value != values.end(); ++value)
            ASSERT_TRUE(IniFile(file).setValue(section, value.key(), value.value()));
    }
    TestUser user;
};

TEST_F(SuiteFtp, SendsTheChosenFileToTheCompanysFolder) {
    const TestServer server("ftp", &certificates());
    QDir(server.folder()).mkdir("ftp/notas");
    ASSERT_TRUE(files::writeFile("C:\\NOTA.XML", "<nota/>"));
    configure("C:\\DADOS\\EMP01\\EMPREINI.INI", "SERVIDORFTP",
              {{"HOSTFTP", "127.0.0.1"},
               {"PORTAFTP", QString::number(server.port())},
               {"PASTAFTP", "notas"},
               {"USERNAMEFTP", "maria"},
               {"PASSWORDFTP", "senha"}});
    user.answer("Confirma o teste de remessa", "Sim");
    user.answer("NÃO FOI INFORMADO A HOME PAGE");
    TESTA_REMESSAdeARQUIVO();

    configure("C:\\DADOS\\EMP01\\EMPREINI.INI", "SERVIDORFTP", {{"HOMEPGFTP", "https://empresa.br"}});
    user.answer("Confirma o teste de remessa", "Sim");
    user.choosePath("C:\\NOTA.XML");
    user.answer("FTP: Arquivo enviado com sucesso.");
    TESTA_REMESSAdeARQUIVO();
    EXPECT_EQ(server.content("ftp/notas/NOTA.XML"), "<nota/>");

    TftpCLIENTE client;
    ASSERT_TRUE(client.IDENTIFICA_SERVIDOR_FTPdaEMPRESA(origemSERVIDORdaPROPRIA_EMPRESA));
    client.vtPASTAFTP = "outra";
    user.answer("NAO CONSEGUIU IDENTIFICAR O DIRETÓRIO DO SITE INFORMADO.\nDiretório: outra");
    EXPECT_FALSE(client.PUT_UPLOADdoARQUIVO("C:\\NOTA.XML", msgCOM_MENSAGEM));

    setTrustedIssuers({});
    user.answer("O certificado do servidor não é confiável. Use o nome");
    EXPECT_FALSE(client.PUT_UPLOADdoARQUIVO("C:\\NOTA.XML", msgCOM_MENSAGEM));
}

// Whatever the site is called.
TEST_F(SuiteFtp, FetchesFilesOfTheMakersSiteByTheirWebAddress) {
    const TestServer server("ftp");
    configure("C:\\DADOS\\ZUNOINST.INI", "FTP",
              {{"HOST", "127.0.0.1"},
               {"PORTA", QString::number(server.port())},
               {"USERNAME", "maria"},
               {"PASSWORD", "senha"}});
    QDir(server.folder()).mkdir("ftp/tabelas");
    QFile file(server.folder() + "/ftp/tabelas/IBPT SP.TXT");
    ASSERT_TRUE(file.open(QIODevice::WriteOnly) && file.write("1;2") && file.flush());
    user.answer("na seção [SEM_CONEXAO_SEGURA], a linha: 127.0.0.1=S");
    EXPECT_EQ(LEITURAdoSITEtoTEMPORARIO_FTP("http:tabelas/IBPT SP.TXT", msgCOM_MENSAGEM), "");
    configure("C:\\DADOS\\ZUNOINST.INI", "SEM_CONEXAO_SEGURA", {{"127.0.0.1", "S"}});
    for (const char* address : {"http://www.zuno.example/tabelas/IBPT SP.TXT", "http:tabelas/IBPT SP.TXT"}) {
        const QString local = LEITURAdoSITEtoTEMPORARIO_FTP(address, msgCOM_MENSAGEM);
        EXPECT_EQ(files::readFile(local), "1;2") << address;
    }
    user.answer("Arquivo: http://www.zuno.example/nada.txt");
    EXPECT_EQ(LEITURAdoSITEtoTEMPORARIO_FTP("http://www.zuno.example/nada.txt", msgCOM_MENSAGEM), "");
}

}  // namespace
