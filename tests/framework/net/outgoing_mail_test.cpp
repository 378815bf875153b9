#include "framework/net/outgoing_mail.h"

#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "platform/files/file_operations.h"
#include "platform/files/ini_file.h"
#include "platform/net/test_server.h"
#include "support/ui/test_user.h"

namespace {

// A company with its settings in the installation of the test's certificates.
class SuiteMail : public NetworkTest {
  protected:
    SuiteMail() {
        znGERAL = {};
        znGERAL.KDIR_RAIZCOMDRIVE = "C:\\DADOS";
        znGERAL.KDIR_EMPRESAATUAL = "C:\\DADOS\\EMP01";
        znGERAL.KNOMEdeFANTASIAdaEMPRESA = "Loja São João";
        files::makeFolder(znGERAL.KDIR_EMPRESAATUAL);
        files::removeFile("C:\\DADOS\\ZUNOINST.INI");
        files::removeFile("C:\\DADOS\\EMP01\\EMPREINI.INI");
    }
    ~SuiteMail() override { znGERAL = {}; }

    static void configure(const QString& file, const QMap<QString, QString>& values) {
        for (auto value = values.begin(); value != values.end(); ++value)
            ASSERT_TRUE(IniFile(file).setValue("SERVIDOREMAIL", value.key(), value.value()));
    }
    static void configureCompany(const TestServer& server, const QString& password = "senha") {
        configure("C:\\DADOS\\EMP01\\EMPREINI.INI", {{"EMAILEMPRESA", "loja@empresa.br"},
                                                     {"HOST", "127.0.0.1"},
                                                     {"PORTASMTP", QString::number(server.port())},
                                                     {"USERNAME", "maria"},
                                                     {"PASSWORD", password}});
    }
};

TEST_F(SuiteMail, GoesOnceToEveryAddressOverTlsWhereverTheServerHasIt) {
    const TestServer server("smtp", &certificates());
    configureCompany(server);
    TestUser user;
    TsmtpENVIAEMAIL mail(origemSERVIDORdaPROPRIA_EMPRESA);
    mail.KEMAILdoDESTINATARIO = "a@b.br;c@d.br";
    mail.KEMAIL_1a_COPIA_COM = "c@d.br";
    mail.AADD_MENSAGEM("Olá");
    user.answer("Destinatário: a@b.br;c@d.br");
    EXPECT_TRUE(mail.REMESSAdoEMAIL());
    EXPECT_EQ(server.log(), "login maria tls\nto a@b.br c@d.br loja@empresa.br tls\n");
    EXPECT_TRUE(mail.oSTR_CORPOdaMENSAGEM.isEmpty());
}

TEST_F(SuiteMail, LogsInInClearOnlyWhereTheSettingsNameTheServer) {
    const TestServer server("smtp");
    configureCompany(server);
    TsmtpENVIAEMAIL mail(origemSERVIDORdaPROPRIA_EMPRESA);
    TestUser user;
    user.answer("na seção [SEM_CONEXAO_SEGURA], a linha: 127.0.0.1=S");
    EXPECT_FALSE(mail.REMESSAdoEMAIL());
    EXPECT_EQ(server.log(), "");
    ASSERT_TRUE(IniFile("C:\\DADOS\\ZUNOINST.INI").setValue("SEM_CONEXAO_SEGURA", "127.0.0.1", "S"));
    EXPECT_TRUE(mail.REMESSAdoEMAIL(msgSEM_MENSAGEM, msgSEM_MENSAGEM));
    EXPECT_EQ(server.log(), "login maria clear\nto loja@empresa.br clear\n");

    configure("C:\\DADOS\\EMP01\\EMPREINI.INI", {{"SMTPAPTSEGURA", "S"}});
    EXPECT_FALSE(TsmtpENVIAEMAIL(origemSERVIDORdaPROPRIA_EMPRESA).REMESSAdoEMAIL(msgSEM_MENSAGEM));
}

TEST_F(SuiteMail, TellsNoPasswordToAServerThatIsNotTrusted) {
    const TestServer server("smtp", &certificates());
    configureCompany(server);
    setTrustedIssuers({});
    TestUser user;
    user.answer("O certificado do servidor não é confiável. Use o nome");
    EXPECT_FALSE(TsmtpENVIAEMAIL(origemSERVIDORdaPROPRIA_EMPRESA).REMESSAdoEMAIL());
    EXPECT_EQ(server.log(), "");
}

TEST_F(SuiteMail, IsNotSentWithoutItsFilesOrAnAccount) {
    const TestServer server("smtp");
    configureCompany(server);
    TestUser user;
    TsmtpENVIAEMAIL mail(origemSERVIDORdaPROPRIA_EMPRESA);
    mail.AADD_ANEXO("C:\\NOTA.PDF");
    user.answer("Nome do arquivo: C:\\NOTA.PDF");
    EXPECT_FALSE(mail.REMESSAdoEMAIL());

    configureCompany(server, "");
    TsmtpENVIAEMAIL noPassword(origemSERVIDORdaPROPRIA_EMPRESA);
    user.answer("NÃO FOI DEFINIDO AINDA O E-MAIL DO REMETENTE");
    EXPECT_FALSE(noPassword.REMESSAdoEMAIL());
    EXPECT_EQ(server.log(), "");
    configure("C:\\DADOS\\EMP01\\EMPREINI.INI", {{"SMTPAUTENTICA", "N"}});
    EXPECT_TRUE(
        TsmtpENVIAEMAIL(origemSERVIDORdaPROPRIA_EMPRESA).REMESSAdoEMAIL(msgSEM_MENSAGEM, msgSEM_MENSAGEM));
    EXPECT_EQ(server.log(), "to loja@empresa.br clear\n") << "this server asks for none";

    EXPECT_EQ(TsmtpENVIAEMAIL(origemSERVIDORdaEMPRESAouZUNO).KEMAILdoREMETENTE,
              LEITURA_PARAMETRO("SUPORTE", "EMAIL"));
}

TEST_F(SuiteMail, UsesTheInstallationsSettingsWhenTheCompanyHasNone) {
    configure("C:\\DADOS\\ZUNOINST.INI",
              {{"EMAILEMPRESA", "geral@grupo.br"}, {"PORTASMTP", "x"}, {"SMTPPTSEGURA", "S"}});
    configure("C:\\DADOS\\EMP01\\EMPREINI.INI", {{"EMAILSUPORTE", "ti@empresa.br"}});
    TtrataEMAIL settings;
    EXPECT_TRUE(settings.IDENTIFICA_EMAILdaEMPRESA());
    EXPECT_EQ(settings.vtEMAILdaEMPRESA, "geral@grupo.br");
    EXPECT_EQ(settings.vtPORTAdoSMTP, 0);
    EXPECT_TRUE(settings.vtISSMTPPORTASEGURA);
    EXPECT_EQ(settings.vtEMAILdoSUPORTE, "ti@empresa.br");
}

TEST(MailAddresses, AreCheckedOneByOne) {
    const struct {
        const char *field, *fault;
    } cases[] = {{"a@b.br", ""},
                 {"a-b@c.br;d_e@f.br", ""},
                 {"nao_tem_email", ""},
                 {" a@b.br", "COMEÇAR COM ESPAÇO"},
                 {"a@b.br; c@d.br", "CONTER ESPAÇOS"},
                 {"ab.br", "DEVE CONTER O CARACTER"},
                 {"a@b.br;@d.br", "DESTINATÁRIO DO E-MAIL"},
                 {"a@", "A EMPRESA DO ENDEREÇO"},
                 {"a+b@c.br", "\"_\": +"},
                 {"a@b@c", "APENAS UM"}};
    for (const auto& [field, fault] : cases) {
        EXPECT_EQ(VALIDA_CAMPOdeEMAIL(field, tpinfOPCIONAL), !*fault) << field;
        EXPECT_TRUE(KMENS_GERAL.contains(fault)) << field << KMENS_GERAL.toStdString();
    }
    EXPECT_FALSE(VALIDA_CAMPOdeEMAIL("NAO_TEM_EMAIL", tpinfOBRIGATORIO));
}

}  // namespace
