#include "utilities/support/support_tools.h"

#include "platform/ui/text_grid.h"
#include "support/company_mail.h"
#include "utilities/support/support_menu.h"
#include "utilities/tool_company.h"

namespace {

class SupportTools : public ToolTest {
  protected:
    SupportTools() {
        for (const char* name : {"SANTOS", "CAMPINAS"})
            Installation::add("CONTAMUN", {{"CIDADEMUN", name}, {"ESTADOMUN", "SP"}});
    }

    void openCities() {
        typePasswordOf("FERRAMENTAS");
        user.choosePath(kCities);
    }
    void enterNames(const QString& first, const QString& second, const QString& message) {
        user.type("TXTKARQATUAL", first);
        user.type("TXTKARQNOVO", second);
        user.answer(message);
        user.press("BTNOK");
    }
    void chooseInMenu(const QString& option) {
        user.inForm("TFRMZNOPCAOcomTREE", [this, option] {
            user.choose("TREOPCOES", option);
            user.press("BTNOK");
        });
    }

    const QString kCities = Installation::folder() + "CONTAMUN.DBF";
};

TEST_F(SupportTools, CopiesRenamesMergesAndCompares) {
    typePasswordOf("FERRAMENTAS");
    user.inForm("TFRMESPARQUIVO", [this] {
        enterNames("contamun.dbf", "copia.dbf", "sucesso:COPIA");
        user.press("BTNCANCELA");
    });
    COPIA_ARQUIVO();
    typePasswordOf("FERRAMENTAS");
    user.inForm("TFRMESPARQUIVO", [this] {
        enterNames("COPIA.DBF", "CONTAMUN.DBF", "JÁ EXISTENTE");
        enterNames("COPIA.DBF", "OUTRA.DBF", "sucesso:RENOMEIA");
        user.press("BTNCANCELA");
    });
    RENOMEIA_ARQUIVO();
    typePasswordOf("FERRAMENTAS");
    user.inForm("TFRMESPARQUIVO", [this] {
        enterNames("CONTAMUN.DBF", kCities, "NÃO PODEM SER IGUAIS");
        enterNames("EMPREINS.ADT", "OUTRA.DBF", "MESMO TIPO");
        enterNames("CONTAMUN.DBF", "OUTRA.DBF", "MERGE efetuado");
        user.press("BTNCANCELA");
    });
    MERGEdeARQUIVOS();
    EXPECT_EQ(column("CONTAMUN", "CIDADEMUN"), "CAMPINAS|CAMPINAS|SANTOS|SANTOS");
    for (const auto& [other, message] :
         {std::pair{"OUTRA.DBF", "NÃO ENCONTRADA"}, {"FATURPED.DBF", "   - Total de campos"}}) {
        typePasswordOf("FERRAMENTAS");
        user.inForm("TFRMESPARQUIVO", [&] { enterNames(kCities, other, message); });
        VALIDACAO_ESTRUTURAS();
    }
}

TEST_F(SupportTools, ADeletedRecordSurvivesTheRebuildAndCanBeRecalled) {
    openCities();
    user.inForm("TFRMESPEDITADBF", [this] {
        user.answer("excluir este registro", "Sim");
        user.press("BTNEXCLUIR");
        user.inForm("RawRecordForm", [this] {
            user.find<TextGrid>("GRDCAMPOS").setText(0, 1, "BAURU");
            user.press("BTNOK");
        });
        user.press("BTNNOVO");
        EXPECT_EQ(user.text("LBLRECNO"), "3 de 3");
        user.press("BTNSAIDA");
    });
    ESP_EDICAOARQUIVO();
    openCities();
    user.answer("Reestruturação concluída");
    ESP_REESTRUTURA();
    EXPECT_EQ(column("CONTAMUN", "CIDADEMUN"), "BAURU|CAMPINAS");
    typePasswordOf("FERRAMENTAS");
    user.answer("recuperar registros", "Sim");
    user.choosePath(kCities);
    user.answer("concluída com sucesso");
    RECUPERACAOdeREGISTROS();
    EXPECT_EQ(column("CONTAMUN", "CIDADEMUN"), "BAURU|CAMPINAS|SANTOS");
}

TEST_F(SupportTools, AddsAColumnAndFillsItByScript) {
    openCities();
    user.inForm("TFRMESPESTRUTURA", [this] {
        user.inForm("TFRMESPCAMINCALT", [this] {
            user.type("TXTNOMECAMPO", "valor");
            user.choose("RADTIPOCAM", "Numérico");
            user.type("TXTTAMANHO", "12");
            user.type("TXTDECIMAIS", "12");
            user.answer("DECIMAIS MAIOR QUE O PERMITIDO (11).");
            user.press("BTNOK");
            user.type("TXTDECIMAIS", "2");
            user.press("BTNOK");
        });
        user.press("BTNNOVO");
        user.press("BTNSAIDA");
    });
    ESP_ESTRUTURA();
    typePasswordOf("FERRAMENTAS");
    user.inForm("TFRMZNESPSCRIPTsqlADSSERVER", [this] {
        user.choosePath("C:\\DADOS\\EMP01");
        user.press("BTNOPENDIR");
        for (const auto& [script, message] :
             {std::pair{"UPDATE CONTAMUN SET NADA = 1", "NÃO FOI POSSÍVEL"},
              {"UPDATE CONTAMUN SET VALOR = 1.5 WHERE CIDADEMUN = 'SANTOS'", "considerados 1 "}}) {
            user.type("MEMSCRIPTSQL", script);
            user.answer(message);
            user.press("BTNOK");
        }
        user.press("BTNCANCELA");
    });
    ESP_SCRIPTsqlADSSERVER();
    EXPECT_THAT(column("CONTAMUN", "VALOR").toStdString(), testing::EndsWith("|1.50"));
}

TEST_F(SupportTools, TheMenuSweepsTemporaryFilesAndSwitchesTheTestMode) {
    company.create({"ZUNOEMPR"});
    Installation::add("ZUNOEMPR", {{"EMPDIRETOR", "EMP02"}});
    files::makeFolder("C:\\DADOS\\EMP02");
    for (const char* name : {"abc.txt", "DBFAUX01.DBF", "INDAUX.CDX", "X.DBF", "OLD"})
        ASSERT_TRUE(files::writeFile(QString("C:\\DADOS\\EMP02\\") + name, "x"));
    chooseInMenu("Limpeza de Arquivos Temporários");
    typePasswordOf("LIMPEZA");
    user.answer("TODOS os arquivos", "Sim");
    user.answer("Arquivos Eliminados:        4");
    chooseInMenu("Processa em Modo teste");
    typePasswordOf("MODOTESTE");
    user.answer("PASSANDO A PROCESSAR");
    user.inForm("TFRMZNOPCAOcomTREE", [this] { user.press("BTNCANCELA"); });
    ESP_EXCLUSIVO_ZUNO();
    EXPECT_EQ(files::list("C:\\DADOS\\EMP02\\*"), QStringList{"X.DBF"});
    EXPECT_TRUE(znGERAL.KISMODOTESTE);
    EXPECT_EQ(column("ZUNOPINS", "FLAG_INS").mid(8, 1), "S");
}

TEST_F(SupportTools, CalculatesWithDates) {
    user.inForm("TFRMESPCALCULOSDATA", [this] {
        const std::pair<QString, QString> typed[] = {
            {"TXTDATABASE", "15122012"},    {"TXTNUMDIAS", "2"},
            {"TXTMESBASE", "012020"},       {"TXTMESFINAL", "032020"},
            {"TXTHORAINICIAL", "23:00:00"}, {"TXTHORAFINAL", "01:00:00"}};
        for (const auto& [control, text] : typed) user.type(control, text);
        user.choose("RADTIPOPERIODO", "Dias corridos");
        for (const char* button : {"BTNCALCDATAS", "BTNCALCMESES", "BTNCALCHORA"}) user.press(button);
        EXPECT_EQ(
            user.text("TXTDATAFINAL") + " " + user.text("TXTNUMMESES") + " " + user.text("LBLTOTALHORAS"),
            "17/12/2012 2 02:00:00");
        user.press("BTNSAIDA");
    });
    ESP_CALCULOSDATA();
}

TEST_F(SupportTools, TestsFolderNetworkAndMail) {
    user.inForm("TFRMESPTESTAADS", [this] {
        user.answer("EFETUADA COM SUCESSO");
        user.press("BTNOK");
        user.type("TXTENDEREdaCONEXAO", "\\\\SERVIDOR\\DADOS");
        user.answer("NÃO CONSEGUIU");
        user.press("BTNOK");
        user.press("BTNCANCELA");
    });
    ESP_CONEXAO_COM_ADS();
    EXPECT_THAT(files::list("C:\\DADOS\\DBFAUX*"), testing::IsEmpty());

    user.inForm("TFRMESPPINGREDE", [this] {
        user.type("TXTENDEREdaREDE", "127.0.0.1");
        user.press("BTNPING");
        // Not every computer lets its users ask.
        const QString result = user.text("MEMRESULTADO");
        EXPECT_EQ(result.count("32 bytes de 127.0.0.1") + result.count("ERRO...."), 4);
        user.press("BTNSAIDA");
    });
    ESP_PINGREDE();

    const CompanyMail server;
    user.inForm("TFRMESPTESTAEMAIL", [this] {
        user.answer("");
        user.press("BTNOK");
        user.press("BTNCANCELA");
    });
    ESP_TESTEdeEMAIL();
    EXPECT_EQ(server.count(), 1);
}

}  // namespace
