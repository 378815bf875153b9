#include "startup/companies/company_form.h"

#include <gtest/gtest.h>

#include <QTabWidget>

#include "framework/state/state.h"
#include "startup/companies/company_record.h"
#include "support/installation.h"
#include "support/ui/test_user.h"

namespace {

class CompanySettings : public testing::Test {
  protected:
    void SetUp() override {
        installation.logIn("CHEFE");
        installation.add("CONTAMUN", {{"CIDADEMUN", "SAO PAULO"}, {"ESTADOMUN", "SP"}});
        installation.add("LIVROEST", {{"ESTADO", "SP"}, {"NOMEEST", "SÃO PAULO"}});
        change({{"CODEMPINS", "01"},
                {"RAZAOSOC", "EMPRESA DE TESTE LTDA"},
                {"NOMEFANINS", "TESTE"},
                {"ENDEREINS", "RUA DAS FLORES"},
                {"NUMEROINS", "12"},
                {"BAIRROINS", "CENTRO"},
                {"CIDADEINS", "SAO PAULO"},
                {"ESTADOINS", "SP"},
                {"CEPINS", "01001-000"},
                {"CGCINS", "11222333000181"},
                {"TELEMPINS", "(11) 3333-4444"},
                {"NUMEROREG", "35123456789"},
                {"TIPOEMPICM", "M"},
                {"NOMETIT", "ANA LIMA"},
                {"QUALIFTIT1", "203"},
                {"NOMECONTAD", "RUI COSTA"},
                {"QUALIFCONT", "900"},
                {"TEMTIPEMP", "NSNN"},
                {"MODNFNEMP", "M55"},
                {"SERNFNEMP", "1"},
                {"NUMNFNEMP", 500},
                {"LOCALBACK", "C:\\BACKUP\\EMP01"},
                {"DIASBACK", 15}});
    }
    static void change(const Installation::Values& values) {
        Table record(Installation::folder() + "EMPREINS.ADT");
        ASSERT_TRUE(record.open(OpenMode::Shared, IndexUse::Ignore) && record.edit());
        for (const auto& [column, value] : values) record.set(column, value);
        record.post();
    }
    static QString read(const char* column) {
        Table record(Installation::folder() + "EMPREINS.ADT");
        return record.open(OpenMode::Shared, IndexUse::Ignore) ? record.text(column) : "-";
    }
    void inForm(const std::function<void()>& work) {
        user.inForm("TFRMINSdaEMPRESA", work);
        INS_daEMPRESA();
    }
    Installation installation{{"EMPREINS", "CONTAMUN", "LIVROEST", "ZUNOPLOG"}};
    TestUser user;
};

TEST_F(CompanySettings, EveryTabFitsTheScreen) {
    inForm([&] {
        auto& tabs = *user.findWidget("BTNOK").window()->findChild<QTabWidget*>();
        for (int tab = 0; tab < tabs.count(); ++tab) {
            tabs.setCurrentIndex(tab);
            user.picture(QString("company_tab_%1").arg(tab));
        }
        EXPECT_EQ(tabs.count(), 10);
        user.press("BTNOK");
    });
    EXPECT_EQ(read("NUMNFNEMP"), "500");
}

}  // namespace
