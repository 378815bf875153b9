#include "framework/state/parameters_xml.h"

#include "framework/net/internet.h"
#include "framework/net/mail_settings.h"
#include "framework/net/web_database.h"
#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "framework/ui/main_window.h"
#include "platform/files/file_operations.h"
#include "platform/files/ini_file.h"
#include "platform/net/test_server.h"
#include "support/ui/test_user.h"

namespace {

class StartUpParameters : public NetworkTest {
  protected:
    StartUpParameters() {
        znGERAL = {};
        znGERAL.KDIR_RAIZCOMDRIVE = "C:\\DADOS";
        znGERAL.DATADIA = QDate(2026, 11, 1);
        files::makeFolder("C:\\DADOS");
        useSite("https");
    }
    ~StartUpParameters() override {
        znGERAL = {};
        vtEMAILdaZUNO_PUBLICADO.reset();
    }
    void useSite(const QString& scheme) {
        const QString address = QString("%1://127.0.0.1:%2/infogeral.xml").arg(scheme).arg(server.port());
        ASSERT_TRUE(IniFile("C:\\DADOS\\ZUNOINST.INI").setValue("SITE", "PARAMETROS", address));
    }
    void publish(const QByteArray& content) {
        QFile file(server.folder() + "/infogeral.xml");
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        file.write("<VALIDACAO>" + content + "</VALIDACAO>");
    }

    TestServer server{"http", &certificates()};
    TestUser user;
    MainWindow window;
};

TEST_F(StartUpParameters, MayBeAskedForBeforehand) {
    publish("<PARAMETROS><MENSAGEM>Cedo</MENSAGEM></PARAMETROS>");
    PEDE_XMLdeINICIALIZACAO();
    EXPECT_TRUE(VERIFICA_VERSAO_EM_USOdoSISTEMA());
    EXPECT_EQ(window.STBSECUNDARIO.text(0), "Cedo");
}

TEST_F(StartUpParameters, ReachTheStateOfTheProgram) {
    publish(R"(<PARAMETROS><MENSAGEM>Bom dia</MENSAGEM><ALIQUOTASIBPT>..\IBPT_26</ALIQUOTASIBPT>
               <HORARIOVERAO>01/11/2026 28/02/2027</HORARIOVERAO></PARAMETROS>
               <VERSAOATUAL><FATURA>6.90.01</FATURA></VERSAOATUAL>
               <URLsDIVERSOS><CONSULTAdosNCMs>https://ncm/</CONSULTAdosNCMs></URLsDIVERSOS>
               <SERVIDOREMAIL><EMAILdaZUNO>novo@zuno</EMAILdaZUNO><SENHAdaZUNO>publica</SENHAdaZUNO>
               <HOSTdoSMTP>smtp</HOSTdoSMTP><PORTAdoSMTP>x</PORTAdoSMTP></SERVIDOREMAIL>)");
    user.answer("Versão atual disponível no site: 6.90.01");
    EXPECT_TRUE(VERIFICA_VERSAO_EM_USOdoSISTEMA());
    EXPECT_EQ(window.STBSECUNDARIO.text(0), "Bom dia");
    EXPECT_EQ(window.STBSECUNDARIO.text(2), "Horário de verão: SIM");
    EXPECT_EQ(znGERAL.KNOMEdoARQUIVO_IBPT, "IBPT_26");
    EXPECT_EQ(znGERAL.KURL_CONSULTAdosNCMS, "https://ncm/");
    TtrataEMAIL support;
    support.IDENTIFICA_EMAILdaZUNO();
    EXPECT_EQ(support.vtUSERNAMEdoEMAIL, "novo@zuno");
    EXPECT_EQ(support.vtPORTAdoSMTP, 0);
    EXPECT_EQ(support.vtSENHAdoEMAIL, LEITURA_PARAMETRO("SUPORTE", "SENHA"));

    // The second start of the same day says nothing about the version.
    znGERAL.KDATAanteriorDIA = znGERAL.DATADIA;
    EXPECT_TRUE(VERIFICA_VERSAO_EM_USOdoSISTEMA());
}

TEST_F(StartUpParameters, SayWhatIsMissingForADatabaseOnTheWeb) {
    publish("<OUTRA><PASSWORD>publicada</PASSWORD><HOSTNAME>mysql</HOSTNAME></OUTRA>");
    user.answer("Passe para a Zuno essa informação: , DATABASE, PASSWORD, USER_NAME");
    EXPECT_FALSE(TMySqlCONEXAO().MYSQL_INICIALIZA_CONEXAO("OUTRA"));
}

TEST_F(StartUpParameters, TellWhetherThereIsAnInternet) {
    IniFile settings("C:\\DADOS\\ZUNOINST.INI");
    ASSERT_TRUE(
        settings.setValue("SITE", "ENDERECO", QString("https://127.0.0.1:%1/missing").arg(server.port())));
    EXPECT_EQ(TR_STATUS_INTERNET_TEXTO(), "Internet ATIVA");
    ASSERT_TRUE(settings.setValue("SITE", "ENDERECO", "https://127.0.0.1:1/"));
    EXPECT_EQ(TR_STATUS_INTERNET_TEXTO(), "Internet INATIVA");
    EXPECT_EQ(KMENS_GERAL, "Uma conexão com o servidor não pode ser estabelecida.");
}

TEST_F(StartUpParameters, HaveDefaultsWhenTheSiteCannotBeTrustedOrRead) {
    publish("<PARAMETROS><MENSAGEM>Falso</MENSAGEM></PARAMETROS><MENSAGEM>");
    for (const char* scheme : {"https", "http"}) {
        useSite(scheme);
        user.answer("O sistema não conseguiu acessar o arquivo XML solicitado.");
        EXPECT_FALSE(VERIFICA_VERSAO_EM_USOdoSISTEMA());
        EXPECT_EQ(window.STBSECUNDARIO.text(0),
                  "Não conseguiu acessar o XML de inicialização do Sistema Zuno");
        EXPECT_EQ(znGERAL.KNOMEdoARQUIVO_IBPT, "ARQIBPT_012015");
    }
    useSite("https");
    setTrustedIssuers({});
    publish("<PARAMETROS><MENSAGEM>Falso</MENSAGEM></PARAMETROS>");
    user.answer("O sistema não conseguiu acessar o arquivo XML solicitado.");
    EXPECT_FALSE(VERIFICA_VERSAO_EM_USOdoSISTEMA());
}

}  // namespace
