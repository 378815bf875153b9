// Products and their small registers as their users work with them.
#include <QLineEdit>

#include "catalogue_fixture.h"
#include "platform/ui/controls.h"
#include "products/catalogue/manufacturers.h"
#include "products/catalogue/related_code_record.h"
#include "products/product_forms/product_forms.h"
#include "products/stock/positions.h"
#include "support/listings.h"

namespace {

class ProductForms : public Catalogue {
  protected:
    void inList(
        const std::function<void()>& work, const std::function<void()>& open = [] { ESTOQMAT.MANUT(); }) {
        user.inForm("TFRMZNMANUT", [&] {
            work();
            user.press("BTNSAIDA");
        });
        open();
    }
    void through(const char* button, const char* form, const std::function<void()>& work) {
        user.inForm(form, work);
        user.press(button);
    }
    void escapeRefused() {
        user.answer("Deseja abandonar o que foi digitado ?", "Não");
        user.key(Qt::Key_Escape);
    }
    void addManufacturer(const QString& barCode) {
        through("BTNFABRICANTES", "TFRMESTOQBARINCALT", [&] {
            user.type("TXTCODFABBAR", "F1");
            user.type("TXTCODBARBAR", barCode);
            user.press("BTNFABOK");
            EXPECT_EQ(user.find<ListBox>("LBXFABRICANTES").lines(), QStringList{"F1"});
            user.picture("product_manufacturers");
            user.press("BTNSAIDA");
        });
    }
};

TEST_F(ProductForms, ANewProductWithANewUnitAndATablePrice) {
    company.change("EMPREINS", {{"CODEANINS", "789123400000"}});
    company.change("ESTOQCLF", {{"CODNCMCLF", "7318.15.00"}});
    inList([&] {
        through("BTNNOVO", "TFRMESTOQMATINCALT", [&] {
            user.type("TXTCODIGOMAT", "P2");
            user.type("TXTNOMEMAT", "ARAME");
            user.type("TXTDESCRMAT1", "GALVANIZADO");
            user.focus("TXTCODUNIMAT");
            user.inForm("TFRMZNMANUT", [&] {
                through("BTNNOVO", "TFRMESTOQUNIINCALT", [&] {
                    user.type("TXTCODIGOUNI", "KG");
                    user.type("TXTNOMEUNI", "KG");
                    user.answer("NÃO PODE SER IQUAL AO CAMPO DESCRIÇÃO");
                    user.press("BTNOK");
                    user.type("TXTNOMEUNI", "QUILOGRAMA");
                    user.press("BTNOK");
                });
                user.press("BTNESCOLHA");
            });
            user.key(Qt::Key_F8);
            user.type("TXTCODTMAMAT", "01");
            user.press("BTNGERACODIGO");
            addManufacturer("7891234000026");
            user.picture("product_general");
            user.showTab("Estoque");
            user.picture("product_stock");
            user.showTab("Faturamento");
            user.focus("TXTPVENREAMAT");
            user.inForm("TFRMESTOQMPRINCALT", [&] {
                user.type("TXTCODPREALT", "v");
                user.press("BTNESCOLHA");
                user.type("TXTPREVENMPR", "19,99");
                for (const char* gross : {"50", "0,5"})
                    user.type("TXTPESBRUMPR", gross), user.key(Qt::Key_Return);
                user.picture("product_prices");
                user.press("BTNMATOK");
                user.press("BTNSAIDA");
            });
            user.key(Qt::Key_F2);
            user.picture("product_billing");
            user.answer("CLASSIFICAÇÃO FISCAL NÃO FOI INFORMADO");
            user.press("BTNOK");
            EXPECT_EQ(user.focused(), "TXTCLASFISMAT");
            user.typeHere("73181500");
            EXPECT_EQ(user.text("TXTCLASFISMAT"), "01");
            // Screws for cars have another margin.
            company.add("ESTOQCLF", {{"CODIGOCLF", "02"}, {"NOMECLF", "AUTO"}, {"CODNCMCLF", "7318.15.00"}});
            user.answer("INFORME O CÓDIGO DA QUE É DO PRODUTO:\n01 - ");
            user.type("TXTCLASFISMAT", "73181500");
            user.typeHere("01");
            user.picture("product_taxes");
            user.press("BTNOK");
        });
        user.picture("product_list");
    });
    company.open();
    ASSERT_TRUE(ESTOQMAT.seek({"P2"}));
    EXPECT_EQ(products.text("CODUNIMAT") + products.text("CODBARMAT"), "KG7891234000019");
    EXPECT_EQ(products.rawText("DESCRMAT"), QString("GALVANIZADO").leftJustified(80));
    EXPECT_EQ(products.text("FLAG_MAT") + products.text("SITUATIMAT") + products.text("SITSOLCMAT"),
              "   UNN     N   EAN");
    const PriceRows rows = ESTOQMPR_LEITEM("P2");
    EXPECT_FALSE(PESQUISA_PRECOnaTABELA(rows, "ATACADO"));
    EXPECT_EQ(rows[1].PRE_PREVENMPR, 19.99);
    EXPECT_EQ(rows[1].PRE_PESLIQMPR, 0.5);
    EXPECT_EQ(manufacturersOf("P2"), QStringList{"F1"});
    EXPECT_EQ(PESQUISA_CODIGO_FABRICANTE("P2") + PESQUISA_CODIGO_FABRICANTE("P3"), "F1");
}

TEST_F(ProductForms, AProductThatIsGivenUpLeavesNoManufacturers) {
    inList([&] {
        through("BTNNOVO", "TFRMESTOQMATINCALT", [&] {
            user.type("TXTCODIGOMAT", "P2");
            addManufacturer("");
            user.press("BTNCANCELA");
        });
    });
    EXPECT_EQ(company.count("ESTOQBAR"), 0);
}

TEST_F(ProductForms, AManufacturersBarCodeIsHisAlone) {
    company.add("ESTOQBAR", {{"CODMATBAR", "P1"}, {"CODFABBAR", "F1"}, {"CODBARBAR", "7891234000026"}});
    company.add("ESTOQBAR", {{"CODMATBAR", "P9"}, {"CODFABBAR", "F2"}, {"CODBARBAR", "7891234000019"}});
    user.inForm("TFRMESTOQBARINCALT", [&] {
        user.type("TXTCODFABBAR", "F1");
        user.type("TXTDESCRBAR", "CAIXA COM 100");
        user.key(Qt::Key_Return);
        EXPECT_EQ(user.focused(), "BTNFABOK");
        user.key(Qt::Key_Return);
        user.type("TXTCODFABBAR", "F1");
        user.type("TXTCODBARBAR", "7891234000019");
        EXPECT_EQ(user.text("TXTDESCRBAR"), "CAIXA COM 100");
        user.answer("já tem o código informado: P9\nFabricante que já tem o código informado: F2");
        user.press("BTNFABOK");
        user.answer("", "Sim");
        user.press("BTNEXCLUI");
        user.press("BTNSAIDA");
    });
    ESTOQBAR_INCALT("P1", "PARAFUSO");
    EXPECT_EQ(company.count("ESTOQBAR"), 1);
}

TEST_F(ProductForms, ChangingAPriceKeepsItsWeightsAndZerosDeleteARow) {
    company.add("ESTOQMPR", {{"CODMATMPR", "P1"},
                             {"CODPREMPR", "ATACADO"},
                             {"PREVENMPR", 1},
                             {"PESBRUMPR", 0.00125},
                             {"PESLIQMPR", 0.00125}});
    company.add("ESTOQMPR", {{"CODMATMPR", "P1"}, {"CODPREMPR", "VAREJO"}, {"PREVENMPR", 2}});
    inList([&] {
        through("BTNALTERA", "TFRMESTOQMATINCALT", [&] {
            user.showTab("Faturamento");
            through("BTNPRECOS", "TFRMESTOQMPRINCALT", [&] {
                user.type("TXTCODPREALT", "A");
                user.press("BTNESCOLHA");
                user.type("TXTPREVENMPR", "7");
                escapeRefused();
                EXPECT_EQ(user.text("TXTPREVENMPR").trimmed(), "7");
                user.press("BTNMATCANCELA");
                user.key(Qt::Key_Return);  // on the chosen row
                user.typeHere("1,5");
                EXPECT_EQ(user.text("TXTPREVENMPR"), "1,5");
                for (int field = 0; field < 4; ++field) user.key(Qt::Key_Return);
                EXPECT_EQ(user.focused(), "BTNMATOK");
                user.key(Qt::Key_Return);
                user.type("TXTCODPREALT", "V");
                user.key(Qt::Key_E, Qt::AltModifier);
                user.typeHere("0");
                user.press("BTNMATOK");
                user.press("BTNSAIDA");
            });
            escapeRefused();
            user.press("BTNOK");
        });
    });
    EXPECT_EQ(company.count("ESTOQMPR"), 1);
    const TKTBMATPRECOS row = ESTOQMPR_LEITEM("P1")[0];
    EXPECT_EQ(row.PRE_PREVENMPR, 1.5);
    EXPECT_EQ(row.PRE_PESBRUMPR, 0.00125);
}

TEST_F(ProductForms, PricesInTablesNeedTheRightToPricesToo) {
    company.logIn("MARIA", {138});
    const auto changeRow = [&](const char* field) {
        user.inForm("TFRMESTOQMATINCALT", [=, this] {
            user.showTab("Faturamento");
            through("BTNPRECOS", "TFRMESTOQMPRINCALT", [&] {
                user.press("BTNESCOLHA");
                user.type(field, "7");
                user.press("BTNMATOK");
                user.press("BTNSAIDA");
            });
            if (field == QString("TXTPREVENMPR")) {
                user.answer("TABELA DE PREÇOS POR USUÁRIO SEM PERFIL PARA ISSO");
                user.press("BTNOK");
                user.press("BTNCANCELA");
            } else {
                user.press("BTNOK");
            }
        });
        user.press("BTNALTERA");
    };
    inList([&] {
        changeRow("TXTPREVENMPR");
        changeRow("TXTPESBRUMPR");
    });
    EXPECT_EQ(ESTOQMPR_LEITEM("P1")[0].price(), 0);
    EXPECT_EQ(ESTOQMPR_LEITEM("P1")[0].PRE_PESBRUMPR, 7);
}

TEST_F(ProductForms, WhatAPriceIsForNeedsTheRightToPricesTooAndHoldsForAllPrices) {
    company.create({"CONTATPR"});
    company.add("CONTATPR", {{"CODCLITPR", "C7"}, {"CODMATTPR", "P1"}, {"PREVENTPR", 4.5}});
    company.change("ESTOQMAT", {{"PRECOVEN", 5}});
    const auto changeUnit = [&](const char* message, const char* next) {
        inList([&] {
            user.inForm("TFRMESTOQMATINCALT", [&] {
                user.showTab("Faturamento");
                user.choose("RADUNIVALMAT", "Milhar");
                user.answer(message);
                user.press("BTNOK");
                if (next) user.press(next);
            });
            user.press("BTNALTERA");
        });
    };
    changeUnit("E VALEM AGORA POR MILHAR. CONFIRA-OS.\nCliente: C7", nullptr);
    company.change("ESTOQMAT", {{"FLAG_MAT", ""}});
    company.logIn("MARIA", {138});
    changeUnit("UNIDADE DO PREÇO DE VENDA DO PRODUTO POR USUÁRIO SEM PERFIL PARA ISSO", "BTNCANCELA");
}

TEST_F(ProductForms, ItemsAreOfferedReleasedProductsByAPartOfTheirName) {
    addProduct("B1", {{"NOMEMAT", "PORCA 1/4\""}, {"FLAG_MAT", "           B"}});
    addProduct("B2", {{"NOMEMAT", "PORCA 1/2\""}});
    addProduct("B3", {{"NOMEMAT", "ARRUELA DA PORCA 1/4\""}, {"FLAG_MAT", "           S"}});
    QLineEdit field("=porca 1/4\"");
    user.inForm("TFRMZNMANUT", [&] { user.press("BTNESCOLHA"); });
    ESTOQMAT_MANUT(&field, true);
    EXPECT_EQ(field.text(), "B3");
}

TEST_F(ProductForms, ACopyHasTheCompositionButNeitherBarCodeNorStock) {
    company.create({"ESTOQEXP"});
    company.change("ESTOQMAT", {{"CODBARMAT", "7891234000019"},
                                {"SITUATIMAT", "N"},
                                {"QTDEATU", 8},
                                {"PRECOVEN", 3},
                                {"FLAG_MAT", "S"},
                                {"SITTRI1MAT", "300"}});
    addProduct("P5");
    company.add("ESTOQEXP", {{"CODMATEXP", "P1"}, {"COMPMAT", "P5"}, {"QTDECOMP", 2}});
    inList([&] {
        user.type("TXTNOVCODIGOMAT", "P5");
        user.answer("NOVO CÓDIGO INFORMADO JÁ EXISTE");
        user.press("BTNDUPLICA");
        user.type("TXTNOVCODIGOMAT", "P3");
        user.answer("Produto de modelo: P1 - PARAFUSO\nNovo Produto: P3", "Sim");
        user.press("BTNDUPLICA");
        EXPECT_EQ(products.text("CODIGOMAT") + products.text("CODBARMAT"), "P3");
        EXPECT_EQ(products.text("SITUATIMAT"), "A");
        EXPECT_EQ(products.number("PRECOVEN") + products.number("QTDEATU"), 3);
        EXPECT_EQ(products.text("SITTRI1MAT"), "300");  // where it comes from decides its ICMS
        user.answer("PRODUTO É COMPOSTO POR OUTROS PRODUTOS");
        user.press("BTNEXCLUI");
    });
    EXPECT_EQ(company.count("ESTOQEXP"), 2);
}

TEST_F(ProductForms, DeletionTakesOnlyTheProductsOwnRows) {
    company.create({"ESTOQMOV", "ESTOQDEP", "CONTATPR", "FATURPEM"});
    addProduct("A'B", {{"NOMEMAT", "LUVA {G}"}});
    for (const char* code : {"A'B", "A'BC", "P1"}) {
        company.add("ESTOQMOV", {{"CODMATMOV", code}, {"NUMNOTA", "1"}});
        company.add("ESTOQDEP", {{"CODMATDEP", code}, {"CODTDEDEP", "01"}});
        company.add("ESTOQMPR", {{"CODMATMPR", code}, {"CODPREMPR", "VAREJO"}});
    }
    company.add("CONTATPR", {{"CODCLITPR", "C7"}, {"CODMATTPR", "P1"}});
    company.add("FATURPEM", {{"NUMPEDPEM", "123"}, {"CODMATPEM", "P1"}});
    inList([&] {
        user.answer("AINDA TEM MOVIMENTO", "Não");
        user.press("BTNEXCLUI");
        user.answer("AINDA TEM MOVIMENTO", "Sim");
        user.answer("Já verificadas as tabelas", "Sim");
        user.press("BTNEXCLUI");
        user.type("TXTCHAVEPESQ", "P1");
        user.answer("Cliente: C7");
        user.answer("No. da Cotação/Pedido: 123");
        user.press("BTNEXCLUI");
    });
    EXPECT_EQ(company.count("ESTOQMAT"), 1);
    for (const char* table : {"ESTOQMOV", "ESTOQDEP", "ESTOQMPR"})
        EXPECT_EQ(company.count(table), 2) << table;
}

TEST_F(ProductForms, ADeletionThatCannotEndTakesNothing) {
    company.create({"ESTOQMOV"});
    company.add("ESTOQMOV", {{"CODMATMOV", "P1"}, {"NUMNOTA", "1"}});
    company.add("ESTOQMPR", {{"CODMATMPR", "P1"}, {"CODPREMPR", "VAREJO"}});
    Installation::Station other([](Installation::Station& station) {
        Table prices(Installation::folder() + "ESTOQMPR.ADT");
        EXPECT_TRUE(prices.open() && prices.edit());
        station.ready();
        station.stay();
    });
    inList([&] {
        user.answer("AINDA TEM MOVIMENTO", "Sim");
        user.answer("Já verificadas as tabelas", "Sim");
        user.answer("DELETE FROM ESTOQMPR");
        user.press("BTNEXCLUI");
    });
    EXPECT_EQ(company.count("ESTOQMAT") + company.count("ESTOQMOV") + company.count("ESTOQMPR"), 3);
}

TEST_F(ProductForms, TheDisplayLeadsToTheMonthsOfAPosition) {
    company.create({"ESTOQDEP", "ESTOQSAL", "ESTOQINS"});
    znGERAL.IS_I_ESTOQUE = true;
    company.change("ESTOQMAT", {{"QTDEATU", 10}, {"QTDEPED", -4}, {"QTDEJACOT", -1}, {"QTDEJACOM", 2}});
    company.add("ESTOQMPR",
                {{"CODMATMPR", "P1"}, {"CODPREMPR", "VAREJO"}, {"PREVENMPR", 2}, {"PESBRUMPR", 0.00125}});
    company.add(
        "ESTOQDEP",
        {{"CODMATDEP", "P1"}, {"CODTDEDEP", "01"}, {"CODPOSDEP", "E"}, {"QTDEANT", 10}, {"VALESTATU", 1500}});
    company.add(
        "ESTOQDEP",
        {{"CODMATDEP", "P1"}, {"CODTDEDEP", "02"}, {"CODPOSDEP", "P"}, {"CLIFORDEP", "C7"}, {"QTDEANT", 1}});
    company.add("ESTOQSAL", {{"CODMATSAL", "P1"}, {"CODTDESAL", "01"}, {"CODPOSSAL", "E"}, {"QTDEENT03", 5}});
    company.open({"ESTOQMAT"});
    user.inForm("TFRMESTOQMATMOSTRA", [&] {
        EXPECT_EQ(user.find<ListBox>("LBXDEPOSITOS").lines(), QStringList({"01", "02/C7"}));
        EXPECT_EQ(user.text("LBLSALDOTOTAL"), "7,000");
        for (const char* tab : {"Geral", "Faturamento", "Fiscal", "Compras", "Saldos", "Depósitos"}) {
            user.showTab(tab);
            user.picture(QString("product_shown_") + tab);
        }
        through("BTNSALDOSMENSAIS", "TFRMESTOQMATCSMENSAL", [&] {
            EXPECT_EQ(user.text("LBLSALDOATU2") + " " + user.text("LBLSALDOATU3"), "10,000 15,000");
            user.picture("product_months");
            user.press("BTNSAIDA");
        });
        ListBox& positions = user.find<ListBox>("LBXSALDOporDEPOSITO");
        EXPECT_EQ(positions.lines()[4].left(28), "              =       11,000");
        positions.setCurrentRow(4);
        user.answer("PARA A LINHA DE TOTAL");
        user.press("BTNSALDOSMENSAIS");
        user.press("BTNSAIDA");
    });
    ESTOQMAT.MOSTRA();
}

TEST_F(ProductForms, TheMonthsOfAPositionFollowTheStocksYear) {
    company.create({"ESTOQDEP", "ESTOQSAL", "ESTOQINS"});
    company.change("ESTOQINS", {{"PRIMESATUE", "10/2026"}});
    company.change("ESTOQMAT", {{"CUSMEDENT", 6}});
    company.add("ESTOQDEP", {{"CODMATDEP", "P1"}, {"CODTDEDEP", "01"}, {"CODPOSDEP", "E"}, {"QTDEANT", 100}});
    company.add(
        "ESTOQSAL",
        {{"CODMATSAL", "P1"}, {"CODTDESAL", "01"}, {"CODPOSSAL", "E"}, {"QTDESAI11", 10}, {"QTDEENT01", 20}});
    user.inForm("TFRMESTOQMATCSMENSAL", [&] {
        EXPECT_EQ(user.text("LBLSALDOATU11") + " " + user.text("LBLSALDOATU1"), "90,000 110,000");
        EXPECT_EQ(user.text("LBLCUSMED12") + " " + user.text("LBLVALEST12"), "6,0000 540,00")
            << "nothing has moved";
        user.press("BTNSAIDA");
    });
    company.open({"ESTOQMAT"});
    ASSERT_TRUE(ESTOQMAT.seek({"P1"}));
    ESTOQMAT_CSMENSAL({"P1"}, "01 E");
}

TEST_F(ProductForms, CorrectingARelatedCodeRewritesItsRow) {
    company.create({"ESTOQCRE", "CONTACLI", "CONTAFOR"});
    company.add("CONTACLI",
                {{"CODIGOCLI", "C7"}, {"RAZSOCCLI", "OFICINA BOA VISTA"}, {"CIDADECLI", "SANTOS"}});
    inList(
        [&] {
            through("BTNNOVO", "TFRMESTOQCREINCALT", [&] {
                user.type("TXTCODMATCRE", "P1");
                user.type("TXTCODMATREL", "X-1");
                user.type("TXTCLIFORCRE", "C7");
                EXPECT_EQ(user.text("LBLNOMECLIFOR"), "OFICINA BOA VISTA - SANTOS");
                user.type("TXTFATCORCRE", "12");
                user.answer("FATOR DE CORREÇÃO SEM O RESPECTIVO");
                user.press("BTNOK");
                user.type("TXTCODUNICRE", "UN");
                user.type("TXTCODRELACRE", "DZ");
                user.picture("related_code");
                user.press("BTNOK");
            });
            through("BTNALTERA", "TFRMESTOQCREINCALT", [&] {
                user.type("TXTCODMATREL", "X-2");
                user.press("BTNOK");
            });
        },
        ESTOQCRE_MANUT);
    EXPECT_EQ(company.count("ESTOQCRE"), 1);
    EXPECT_EQ(PESQ_CODIGO_RELACIONADO("P1", "C", "C7", tpinfOBRIGATORIO), "X-2");
    EXPECT_EQ(PESQ_CODIGO_RELACIONADO("P1", "F", "C7", tpinfOBRIGATORIO), "P1");
    EXPECT_EQ(PESQ_CODIGO_RELACIONADO("P1", "C", "C8", tpinfOPCIONAL, contCOMPLEMENTO_PADRAO), "-----");

    const QStringList lines = printed(user, ESTOQCRE_LISTA, "related_codes",
                                      [&] { user.inForm("TFRMZNGETGERAL", [&] { user.press("BTNOK"); }); });
    EXPECT_TRUE(lines.contains("Produto: P1 - PARAFUSO (UN)"));
    EXPECT_TRUE(lines.contains("X-2                  Cli   C7 - OFICINA BOA VISTA"));

    company.open();
    TmanESTOQCRE another;
    another.PREPVAR(fmINCLUSAO);
    another.campCODMATCRE = "P1", another.campCLIFORCRE = "C7", another.campCODMATREL = "X-3";
    user.answer("Código do produto JÁ relacionado: X-2", "Não");
    EXPECT_FALSE(another.CONSISTE_RELACIONAMENTO(fmINCLUSAO));
}

TEST_F(ProductForms, SmallRegistersListTheirRecordsAndKeepThoseInUse) {
    company.create({"ESTOQLOC", "ESTOQDEP"});
    company.add("ESTOQGRU",
                {{"CODMATGRU", "G1"}, {"NOMEGRU", "FIXAÇÃO"}, {"DESCRGRU", "PARAFUSOS E PORCAS"}});
    company.add("ESTOQLOC", {{"CODLOC", "A1"}, {"NOMELOC", "PRATELEIRA"}});
    company.change("ESTOQMAT", {{"GRUPOMAT", "G1"}});
    company.change("ESTOQUNI", {{"CODRELAUNI", QString("CAIXA COM CEM, ").repeated(6)}});
    company.add("ESTOQDEP", {{"CODMATDEP", "P1"}, {"CODTDEDEP", "01"}, {"CODLOCDEP", "A1"}});
    company.add("ESTOQBAR", {{"CODMATBAR", "P1"}, {"CODFABBAR", "F1"}});
    company.add("ESTOQMPR", {{"CODMATMPR", "P1"}, {"CODPREMPR", "ATACADO"}});
    for (const Register* codes : {&ESTOQUNI, &ESTOQGRU, &ESTOQTMA, &ESTOQLOC, &ESTOQFAB, &ESTOQPRE}) {
        QString name;
        inList(
            [&] {
                name = codes->table.text(codes->nameColumn);
                user.inForm("TFRM" + codes->name() + "INCALT", [&] { user.press("BTNOK"); });
                user.press("BTNALTERA");
                user.answer("Código do Produto: P1");
                user.press("BTNEXCLUI");
            },
            [&] { codes->MANUT(); });
        const QStringList lines = printed(
            user, [&] { codes->LISTA(); }, codes->name());
        EXPECT_EQ(lines.filter("  " + name).size(), 1) << name.toStdString();
        for (const QString& line : lines) EXPECT_LE(line.size(), codes->listing.width) << line.toStdString();
    }
}

}  // namespace
