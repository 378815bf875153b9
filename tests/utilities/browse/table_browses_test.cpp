#include "utilities/browse/table_browses.h"

#include <gtest/gtest.h>

#include "platform/ui/controls.h"
#include "platform/ui/table_grid.h"
#include "support/accounting.h"
#include "support/ui/test_user.h"

struct TableBrowsesTest : testing::Test {
    using Texts = QList<std::pair<QString, QString>>;
    // Opens the record on which the query stands after the search.
    void expectShown(
        void (*query)(), const QString& form, const Texts& texts, const QStringList& pages = {},
        const std::function<void()>& search = [] {}) {
        user.inForm("TFRMZNCONSULTA", [&] {
            search();
            user.inForm(form, [&] {
                for (const auto& [name, text] : texts) EXPECT_EQ(user.text(name), text) << qPrintable(name);
                for (const QString& page : pages) {
                    user.showTab(page);
                    user.picture(form + "_" + page);
                }
                user.press("BTNSAIDA");
            });
            user.press("BTNABRECONSULTA");
            user.press("BTNSAIDA");
        });
        query();
    }

    Installation company{{"CONTAEND", "FATURPAR", "FATUROPE", "FATURPEM"}};
    TestUser user;
};

TEST_F(TableBrowsesTest, ShowAddressesInstalmentsAndTexts) {
    user.answer("NÃO EXISTEM REGISTROS DISPONÍVEIS");
    FATURPAR_CONSULTA();
    company.add("CONTAEND", {{"CLIFOREND", "C1"}, {"CGCEND", "11222333000181"}});
    company.add("FATURPAR", {{"NUMPEDPAR", 12}, {"NUMPARCPAR", 1}, {"VALSERCSO", 1234.5}});
    company.add("FATUROPE", {{"NUMPEDOPE", 12}, {"TIPHISTOPE", "O"}, {"HISTOPE", "ISENTO"}});
    expectShown(CONTAEND_CONSULTA, "TFRMCONTAENDMOSTRA",
                {{"LBLTIPOEND", "Não identificado"}, {"LBLCGCEND", "11.222.333/0001-81"}});
    expectShown(FATURPAR_CONSULTA, "TFRMFATURPARMOSTRA",
                {{"LBLVALSERCSO", "1.234,50"}, {"LBLREGISTRO", "1 de 1"}});
    expectShown(FATUROPE_CONSULTA, "TFRMFATUROPEMOSTRA", {{"LBLTIPHISTOPE", "PV: Observação do fisco"}});
    EXPECT_FALSE(DMFATURA.TBFATURPAR.isOpen());
}

TEST_F(TableBrowsesTest, ShowAnItemWithoutSwitches) {
    company.add("FATURPEM", {{"NUMPEDPEM", 12}, {"TIPODOCPEM", "R"}, {"VDEDSTRPEM", 18}});
    expectShown(FATURPEM_CONSULTA, "TFRMFATURPEMMOSTRA",
                {{"LBLTIPODOCPEM", "Cotação Venda - Serviço"},
                 {"LBLMOVESTPEM", "S"},
                 {"LBLCODBASISS", " - ***"},
                 {"LBLVDEDSTRPEM", "18,00"}},
                {"Geral", "Impostos"});
}

TEST_F(TableBrowsesTest, FindAccountingEntriesByTheirLine) {
    const Accounting accounting{company};
    company.add("CONTBLOG",
                {{"CODSISTEMA", "FT"}, {"CHAGERLAN", "  27 12"}, {"CONTADEB", Accounting::sales}});
    company.add("CONTBINT", {{"CHAVELAN", "  12 27"}, {"DATALAN", "260304"}});
    company.add("CONTBINT", {{"CHAVELAN", "  27 12"}, {"DATALAN", "260305"}, {"HISTLAN", "VENDA"}});
    expectShown(CONTBLOG_CONSULTA, "TFRMCONTBLOGMOSTRA",
                {{"LBLCHAGERLAN", "  27- 12"}, {"LBLCONTACRE", "<== Não informada"}});
    expectShown(CONTBLXX_CONSULTA, "TFRMCONTBLXXMOSTRA", {{"LBLLOTE", "27"}, {"LBLDATALAN", "05/03/2026"}},
                {}, [&] {
                    user.choose("CMBCONSULTA", "Número da Linha");
                    user.type("TXTSTRCONSULTA", "12");
                    user.press("BTNCONSULTAINDIVIDUAL");
                    EXPECT_EQ(user.find<TableGrid>("DBGGRIDINICIAL").rowTexts(0).mid(0, 2),
                              QStringList({"  27- 12", "05/03/2026"}));
                });
}
