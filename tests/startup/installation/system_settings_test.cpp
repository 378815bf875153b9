#include "startup/installation/system_settings.h"

#include <gtest/gtest.h>

#include "company/tax_data.h"
#include "framework/state/folders.h"
#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"
#include "startup/entry/module_tables.h"
#include "startup/entry/table_folders.h"
#include "startup/installation/first_installation.h"
#include "startup/installation/module_settings.h"
#include "startup/installation/tax_data_form.h"
#include "support/installation.h"
#include "support/ui/test_user.h"

class SystemSettingsTest : public testing::Test {
  protected:
    static QString setting(const char* section, const char* key) {
        return TiniTRATA(iniZUNOINST).LEITURA_INI(section, key, "not set");
    }
    void startFrom(int shortestPassword) {
        company.change("ZUNOPINS",
                       {{"NUMMINSEN", shortestPassword}, {"FLAG_INS", withFlag({}, flg19COMPLHIS, "%")}});
    }

    Installation company{{"FATURINS", "ZUNOPINS", "ZUNOEMPR", "ZUNOPLOG"}};
    TestUser user;
};

TEST_F(SystemSettingsTest, EscAsksBeforeATickOfTheMailServerIsLost) {
    user.inForm("TFRMINSdoSISTEMA", [&] {
        user.showTab("E-Mail Geral");
        user.press("CHKSMTPAUTENTICA");
        user.answer("Deseja abandonar o que foi digitado ?", "Sim");
        user.key(Qt::Key_Escape);
    });
    INS_doSISTEMA();
}

TEST_F(SystemSettingsTest, EveryPageThatWasLookedAtIsSaved) {
    startFrom(6);
    user.inForm("TFRMINSdoSISTEMA", [&] {
        user.picture("system_general");
        user.showTab("E-Mail Geral");
        user.type("TXTHOSTSMTP", "smtp.empresa.com.br");
        user.answer("NÃO FOI INFORMADO O E-MAIL DA EMPRESA (REMETENTE).");
        user.press("BTNOK");
        EXPECT_EQ(user.focused(), "TXTEMAILEMPRESA");
        user.type("TXTEMAILEMPRESA", "ana@empresa.com.br");
        user.answer("NÃO FOI INFORMADA PORTA DO SERVIDOR SMTP.");
        user.press("BTNOK");
        user.type("TXTPORTASMTP", "587");
        user.press("CHKSMTPAUTENTICA");
        user.picture("system_mail");
        user.showTab("Relatórios");
        user.type("TXTCOLESQENC", "5");
        user.picture("system_reports");
        user.showTab("Senhas");
        user.picture("system_passwords");
        user.press("BTNOK");
    });
    INS_doSISTEMA();
    EXPECT_EQ(setting("SERVIDOREMAIL", "PORTASMTP"), "587");
    EXPECT_EQ(setting("SERVIDOREMAIL", "SMTPAUTENTICA"), "N");
    EXPECT_EQ(setting("CONEXAO", "REORGAUTO"), "not set") << "nobody has looked at the page";
    EXPECT_EQ(znGERAL.KCOLESQENC, 5) << "takes effect at once";

    user.inForm("TFRMINSdoSISTEMA", [&] {
        user.showTab("Banco de Dados");
        user.press("CHKREORGAUTO");
        user.picture("system_database");
        user.showTab("E-Mail Geral");
        user.type("TXTPORTASMTP", "465");
        user.press("BTNOK");
    });
    INS_doSISTEMA();
    EXPECT_EQ(setting("CONEXAO", "REORGAUTO"), "N");
    EXPECT_EQ(setting("SERVIDOREMAIL", "PORTASMTP"), "465");
}

TEST_F(SystemSettingsTest, FoldersOfIntegrations) {
    startFrom(6);
    ASSERT_TRUE(files::makeFolder("C:\\LIDOS"));
    const struct {
        const char *folder, *done, *code, *password, *message;
    } cases[] = {
        {"D:\\ZUNOFILE\\", "", "", "", "NÃO PODE TERMINAR COM UMA BARRA."},
        {"D:", "", "", "", "TEM QUE TER ALGUM DIRECIONAMENTO DE DIRETÓRIO"},
        {"D:\\ZUNOFILE", "D:\\ZUNOFILE", "", "", "FOI INFORMADO O MESMO DIRETÓRIO"},
        {"", "C:\\LIDOS", "", "", "SEM O RESPECTIVO DIRETORIO PARA LEITURA."},
        {"C:\\NADA", "C:\\LIDOS", "", "X1", "SENHA DO USUÁRIO FOI INFORMADA SEM O RESPECTIVO CÓDIGO"},
        {"C:\\NADA", "C:\\LIDOS", "REDE", "X1",
         "DIRETÓRIO PARA LEITURA DAS INTEGRAÇÕES DE COMPROMISSOS NÃO FOI LOCALIZADO."},
    };
    user.inForm("TFRMINSdoSISTEMA", [&] {
        user.showTab("Integrações");
        for (const auto& [folder, done, code, password, message] : cases) {
            user.type("TXTDIRLEIARQ", folder);
            user.type("TXTDIRLEIBKP", done);
            user.type("TXTUSULEIARQ", code);
            user.type("TXTSENLEIARQ", password);
            user.answer(message);
            user.press("BTNOK");
        }
        user.picture("system_integrations");
        user.type("TXTUSULEIARQ", "");
        user.type("TXTSENLEIARQ", "");
        user.press("BTNOK");
    });
    INS_doSISTEMA();

    company.logIn("ANA", {51});
    user.inForm("TFRMINSdoSISTEMA", [&] {
        user.answer("USUÁRIO NÃO ESTÁ AUTORIZADO A ALTERAR ESSAS INFORMAÇÕES.");
        user.showTab("Integrações");
        EXPECT_EQ(user.text("TXTDIRLEIARQ"), "");
        user.press("BTNCANCELA");
    });
    INS_doSISTEMA();
}

TEST_F(SystemSettingsTest, PasswordRuleIsToldBeforeAllOthers) {
    startFrom(3);
    user.inForm("TFRMINSdoSISTEMA", [&] {
        user.showTab("Relatórios");
        user.type("TXTCOLESQENC", "0");
        user.answer("NÃO PODE SER INFERIOR A 4.");
        user.press("BTNOK");
        EXPECT_EQ(user.focused(), "TXTNUMMINSEN");
        user.press("BTNCANCELA");
    });
    INS_doSISTEMA();
}

// Whoever opens the forms for the first time and changes nothing is not told off.
TEST(NewInstallation, ItsSettingsPassTheirOwnChecks) {
    Installation host;
    ASSERT_TRUE(makeFirstInstallation("C:\\ZUNO"));
    ASSERT_TRUE(files::setCurrentFolder("C:\\ZUNO\\" + KDIR_PRIMEIRA_EMPRESA));
    OBR_ACHA_DIRETORIOS();
    DMARQUIVOS.TBARQINS.setFolder(".");
    MARCA_TABELASdoMODULO();
    ARQ_PREPARA_CAMINHO();
    znGERAL.IS_I_ESTOQUE = true;

    TestUser user;
    const std::pair<const char*, void (*)()> forms[] = {{"TFRMINSdoSISTEMA", INS_doSISTEMA},
                                                        {"TFRMINSdoMODULO", INS_doMODULO},
                                                        {"TFRMINSDADOSFISCAIS", INS_DADOSFISCAIS}};
    for (const auto& [form, open] : forms) {
        user.inForm(form, [&] { user.press("BTNOK"); });
        open();
    }
    EXPECT_TRUE(user.messages().isEmpty());
}
