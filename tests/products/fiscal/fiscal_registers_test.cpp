#include <QLineEdit>
#include <QRegularExpression>

#include "framework/reports/text_report.h"
#include "framework/state/state.h"
#include "framework/tables/delivered_records.h"
#include "products/fiscal/cfop.h"
#include "products/fiscal/icms_rates.h"
#include "products/fiscal/icms_situations.h"
#include "products/fiscal/ncm.h"
#include "products/fiscal/tax_situation_listings.h"
#include "support/installation.h"
#include "support/listings.h"
#include "support/ui/test_user.h"

namespace {

// The registers of fiscal codes as their users work with them, on the tables that come with the program.
class FiscalRegisters : public testing::Test {
  protected:
    FiscalRegisters() {
        znGERAL.KRAZAOSOCIAL = "PADARIA SÃO JOÃO LTDA";
        znGERAL.DATADIA = QDate(2026, 2, 3);
        fillDeliveredTables(Installation::folder());
        company.open({"EMPREINS"});
        company.change("EMPREINS", {{"ESTADOINS", "SP"}});
        company.add("ESTOQCLF", {{"CODIGOCLF", "01"},
                                 {"CODNCMCLF", "8471.30.12"},
                                 {"NOMECLF", "COMPUTADORES PORTÁTEIS"},
                                 {"ALIIPICLF", 9.75},
                                 {"CODCESTCLF", "2106300"},
                                 {"FLAG_CLF", "P"}});
    }

    Installation company{deliveredTables() +
                         QStringList{"EMPREINS", "ESTOQCLF", "ESTOQRED", "ESTOQMAT", "ZUNOPLOG"}};
    TestUser user;
};

TEST_F(FiscalRegisters, NewClassificationNeedsAnNcmOfItsOwn) {
    company.add("ESTOQMAT", {{"CODIGOMAT", "P1"}, {"CLASFISMAT", "01"}});
    user.inForm("TFRMZNMANUT", [&] {
        user.inForm("TFRMESTOQCLFINCALT", [&] {
            user.type("TXTCODIGOCLF", "02");
            user.type("TXTNOMECLF", "TECLADOS");
            user.answer("O CAPÍTULO DO CÓDIGO NCM (CCCC.xx.xx) NÃO CONTER SOMENTE ZEROS: 0000.12.34");
            user.type("TXTCODNCMCLF", "00001234");
            user.press("BTNOK");
            EXPECT_EQ(user.focused(), "TXTCODNCMCLF");
            user.type("TXTCODNCMCLF", "84713012");
            user.answer("Classificação fiscal que já contém o NCM informado: \n01");
            user.press("BTNOK");
            EXPECT_EQ(user.focused(), "TXTCODNCMCLF");
            user.type("TXTCODNCMCLF", "84716052");
            user.picture("ncm");
            user.showTab("Carga Tributária");
            user.type("TXTALIFEDNCLF", "13,45");
            user.picture("ncm_burden");
            user.showTab("Geral");
            user.type("TXTCODCESTCLF", "100100");
            user.answer("(CEST) QUANDO INFORMADO DEVERÁ TER 7 DÍGITOS.");
            user.press("BTNOK");
            EXPECT_EQ(user.focused(), "TXTCODCESTCLF");
            user.type("TXTCODCESTCLF", "01.001.00");
            user.press("BTNOK");
        });
        user.press("BTNNOVO");
        user.type("TXTCHAVEPESQ", "01");
        user.answer("Código do Produto: P1");
        user.press("BTNEXCLUI");
        user.picture("ncm_list");
        user.press("BTNSAIDA");
    });
    ESTOQCLF.MANUT();
    company.open({"ESTOQCLF"});
    ASSERT_TRUE(ESTOQCLF.seek({"02"}));
    EXPECT_EQ(ESTOQCLF.table.text("CODNCMCLF"), "8471.60.52");
    EXPECT_EQ(ESTOQCLF.table.text("CODCESTCLF"), "0100100");
    EXPECT_EQ(ESTOQCLF.table.number("ALIFEDNCLF"), 13.45);
    EXPECT_EQ(ABREFLAG(flgORIGALICLF), "I");
    user.inForm("TFRMESTOQCLFINCALT", [&] {
        user.picture("ncm_shown");
        user.press("BTNSAIDA");
    });
    ESTOQCLF.MOSTRA();
}

// Each state has one margin for a classification: beer in bottles and in kegs needs two.
TEST_F(FiscalRegisters, GoodsOfOneNcmHaveClassificationsByTheirCests) {
    user.inForm("TFRMZNMANUT", [&] {
        user.inForm("TFRMESTOQCLFINCALT", [&] {
            user.type("TXTCODIGOCLF", "02");
            user.type("TXTNOMECLF", "CHOPE");
            user.type("TXTCODNCMCLF", "84713012");
            user.type("TXTCODCESTCLF", "21.063.00");
            user.answer("Classificação fiscal que já contém o NCM informado: \n01");
            user.press("BTNOK");
            user.type("TXTCODCESTCLF", "03.023.00");
            user.press("BTNOK");
        });
        user.press("BTNNOVO");
        user.press("BTNSAIDA");
    });
    ESTOQCLF.MANUT();
    company.open({"ESTOQCLF"});
    ASSERT_TRUE(ESTOQCLF.seek({"02"}));
    EXPECT_EQ(ESTOQCLF.table.text("CODNCMCLF") + ESTOQCLF.table.text("CODCESTCLF"), "8471.30.120302300");
}

TEST_F(FiscalRegisters, AClassificationGoesWithItsIcmsRates) {
    company.add("ESTOQRED", {{"CLASFISRED", "01"}, {"ESTADORED", "SP"}, {"STRPERRED", 40}});
    company.add("ESTOQRED", {{"CLASFISRED", "02"}, {"ESTADORED", "SP"}, {"STRPERRED", 35}});
    company.open({"ESTOQCLF", "ESTOQMAT"});
    ASSERT_TRUE(ESTOQCLF.seek({"01"}));
    user.answer("Confirma EXCLUSÃO da Classificação Fiscal ?", "Sim");
    ESTOQCLF.EXCLUSAO();
    company.open({"ESTOQCLF", "ESTOQRED"});
    EXPECT_FALSE(ESTOQCLF.seek({"01"}));
    EXPECT_FALSE(ESTOQRED.seek({"01", "SP"}));
    EXPECT_TRUE(ESTOQRED.seek({"02", "SP"}));
}

TEST_F(FiscalRegisters, IcmsSituationIsChosenFromItsTwoTables) {
    company.open({"ESTOQTRI"});
    ASSERT_TRUE(ESTOQTRI.seek({"210"}));
    ASSERT_TRUE(ESTOQTRI.table.remove());
    user.inForm("TFRMZNMANUT", [&] {
        user.answer("ESTA TABELA NÃO TEM OPÇÃO DE ALTERAÇÃO.");
        user.press("BTNALTERA");
        user.inForm("TFRMESTOQTRIINCALT", [&] {
            user.answer("INCLUSÃO DE CST DO ICMS JÁ EXISTENTE");
            user.press("BTNOK");
            user.choose("RADCODIGOTRI_A",
                        "2 - Estrangeira - adquirida no mercado interno, exceto a indicada no código 7");
            user.choose("CMBCODIGOTRI_B", "10 - Tributada com cobrança por S.T.");
            user.picture("icms_situation");
            user.press("BTNOK");
        });
        user.press("BTNNOVO");
        user.press("BTNSAIDA");
    });
    ESTOQTRI.MANUT();
    ASSERT_TRUE(ESTOQTRI.seek({"210"}));
    EXPECT_EQ(ESTOQTRI.table.text("DESCR_BTRI"), "Tributada com cobrança por S.T.");
    user.inForm("TFRMESTOQTRIINCALT", [&] {
        EXPECT_EQ(user.text("TXTTRIBUTACAO"), "Tributado");
        user.picture("icms_situation_shown");
        user.press("BTNSAIDA");
    });
    ESTOQTRI.MOSTRA();
}

TEST_F(FiscalRegisters, CfopIsFoundWithoutItsPoint) {
    QLineEdit cfop;
    user.inForm("TFRMZNMANUT", [&] {
        user.type("TXTCHAVEPESQ", "5102");
        user.press("BTNESCOLHA");
    });
    LIVROFIS.MANUT(&cfop);
    EXPECT_EQ(cfop.text(), "5.102");
}

TEST_F(FiscalRegisters, RatesOfADestinationAreNotForTheOwnState) {
    user.inForm("TFRMZNMANUT", [&] {
        EXPECT_TRUE(user.findWidget("BTNEXCLUI").isHidden());
        user.inForm("TFRMESTOQREDINCALT", [&] {
            user.focus("TXTCLASFISRED");
            user.inForm("TFRMZNMANUT", [&] { user.press("BTNESCOLHA"); });
            user.key(Qt::Key_F8);
            EXPECT_EQ(user.text("LBLCODIGOCLF"), "8471.30.12 - COMPUTADORES PORTÁTEIS");
            user.type("TXTESTADORED", "SP");
            EXPECT_EQ(user.text("LBLNOMEEST"), "SÃO PAULO");
            user.type("TXTAICMINTRED", "18");
            user.answer("ALÍQUOTA INTERNA NO DESTINO INFORMADA PARA ESTADO SEDE DA EMPRESA. NÃO PRECISA.");
            user.press("BTNOK");
            EXPECT_EQ(user.focused(), "TXTAICMINTRED");
            user.type("TXTAICMINTRED", "0");
            user.answer("ALÍQUOTA INTERESTADUAL PRÓPRIA NÃO FOI INFORMADA.");
            user.press("BTNOK");
            user.type("TXTAICMPRORED", "18");
            user.type("TXTSTRPERRED", "38,125");
            user.picture("icms_rates");
            user.press("BTNOK");
        });
        user.press("BTNNOVO");
        user.picture("icms_rates_list");
        user.press("BTNSAIDA");
    });
    ESTOQRED.MANUT();
    company.open({"ESTOQRED"});
    ASSERT_TRUE(LOCALIZA_TABELAdeALIQUOTASdoICMS("01", "SP"));
    EXPECT_EQ(ESTOQRED.table.number("STRPERRED"), 38.125);
    EXPECT_FALSE(LOCALIZA_TABELAdeALIQUOTASdoICMS("01", "MG"));
    user.inForm("TFRMESTOQREDINCALT", [&] {
        EXPECT_EQ(user.text("LBLCODIGOCLF"), "8471.30.12 - COMPUTADORES PORTÁTEIS");
        user.picture("icms_rates_shown");
        user.press("BTNSAIDA");
    });
    ESTOQRED.MOSTRA();

    const QStringList listing = printed(user, ESTOQRED_ALIQUOTASporESTADO, "rates_by_state");
    EXPECT_TRUE(listing.join('\n').contains("SP - SÃO PAULO"));
    printed(
        user, [] { ESTOQRED.LISTA(); }, "rates_by_ncm");
}

TEST_F(FiscalRegisters, ListingOfCfopsFindsMissingFrameworksOfTheIpi) {
    company.add("LIVROFIS", {{"CODIGOFIS", "1.000"}, {"NOMEFIS", "ENTRADAS"}});
    company.open({"LIVROFIS"});
    ASSERT_TRUE(LIVROFIS.seek({"1.101"}));
    Table& codes = LIVROFIS.table;
    ASSERT_TRUE(codes.edit());
    for (const auto& [column, value] :
         {std::pair{"CSTIPIFIS", "02"}, {"DEPCPARFIS", "01"}, {"CSOSNFIS", "102"}})
        codes.set(column, value);
    codes.post();
    const quint32 count = codes.count();
    codes.close();

    const QStringList listing = printed(user, LIVROFIS_LISTA, "cfops");
    const qsizetype first = listing.indexOf(QRegularExpression("^CFOP: 1\\.101 .*"));
    ASSERT_GT(first, 0);
    EXPECT_EQ(listing[first - 4].trimmed(), "1 - ENTRADAS DENTRO DO ESTADO");
    EXPECT_TRUE(listing[first + 2].contains("Depósito de contra-partida: 01 - DEPÓSITO CENTRAL"));
    EXPECT_TRUE(listing[first + 4].contains("DIVERGENTE"));
    EXPECT_TRUE(listing.join('\n').contains(QString("Total de CFOPs listados....: %1\n").arg(count - 1)));
    EXPECT_TRUE(listing.join('\n').contains("Códigos COM divergências...: 1 "));
    printed(user, LISTA_NATUREZA_OPERACAO, "natures");
}

TEST_F(FiscalRegisters, OtherListings) {
    EXPECT_TRUE(printed(
                    user, [] { ESTOQCLF.LISTA(); }, "ncms")
                    .join('\n')
                    .contains("origem: Própria"));
    EXPECT_TRUE(printed(
                    user, [] { ESTOQTRI.LISTA(); }, "icms_situations")
                    .join('\n')
                    .contains("Total de CSTs: 99"));
    EXPECT_TRUE(printed(user, TBCSTIPI_LISTA, "ipi").join('\n').contains("Total de CSTs: 14"));
    EXPECT_TRUE(printed(user, TBCSTPISCOFINS_LISTA, "pis_cofins").join('\n').contains("Total de CSTs: 34"));
    EXPECT_TRUE(
        printed(user, TBBCPISCOFINS_LISTA, "credit_bases").join('\n').contains("Total de códigos: 18"));
    EXPECT_TRUE(printed(user, TBCSOSN_LISTA, "csosn").join('\n').contains("Total de CSTs: 10"));
}

}  // namespace
