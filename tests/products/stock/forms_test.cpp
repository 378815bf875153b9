#include "finance/commitments/commitment_tables.h"
#include "finance/commitments/document_payables.h"
#include "framework/state/hooks.h"
#include "framework/state/ini.h"
#include "framework/tables/opening.h"
#include "framework/ui/edit_grid.h"
#include "platform/ui/table_grid.h"
#include "products/catalogue/products.h"
#include "products/stock/compositions.h"
#include "products/stock/deposits.h"
#include "products/stock/movement_check_up.h"
#include "products/stock/windows/movement_windows.h"
#include "stock_fixture.h"
#include "support/accounting.h"
#include "support/listings.h"

namespace {

struct StockForms : StockTest {
    StockForms() {
        company.create({"CONTAPRJ", "CONTATCC", "FATURVEN", "CONTAMUN", "LIVROEST"});
        company.open();
    }

    void fill(const QList<std::pair<const char*, const char*>>& fields) {
        for (const auto& [control, text] : fields) user.type(control, text);
    }
    void refused(const QString& message, const char* button = "BTNOK") {
        user.answer(message);
        user.press(button);
    }
    // Works in the form that a button of the list of movements opens.
    void through(const char* button, const char* form, const std::function<void()>& work) {
        user.inForm(form, work);
        user.press(button);
    }
    void inList(const std::function<void()>& work) {
        user.inForm("TFRMESTOQMOVMANUT", [&] {
            work();
            user.press("BTNSAIDA");
        });
        ESTOQMOV_MANUT();
    }
    void select(const char* code, const char* document) {
        fill({{"TXTCODMATMOV", code}, {"TXTNUMNOTA", document}});
    }
};

TEST_F(StockForms, DepositsAreKeptAndListed) {
    user.inForm("TFRMESTOQTDEINCALT", [&] {
        fill({{"TXTCODTDE", "4"}, {"TXTNOMETDE", "AVARIADOS"}});
        refused("TEM QUE TER 2 CARACTERES");
        user.type("TXTCODTDE", "04");
        user.choose("RADBLOQFATTDE", "Sim");
        user.press("BTNOK");
    });
    ESTOQTDE.INCALT(fmINCLUSAO);
    EXPECT_EQ(ESTOQTDE.table.text("FLAG_TDE"), "BS");
    EXPECT_FALSE(TDE_VERIFICAseLIBERADOparaFATURAMENTO());
    EXPECT_TRUE(printed(
                    user, [] { ESTOQTDE.LISTA(); }, "deposits")
                    .join(' ')
                    .simplified()
                    .contains("04 AVARIADOS E-Da empresa e em seu poder / Sim Sim"));

    ASSERT_TRUE(ESTOQTDE.seek({"01"}));
    user.inForm("TFRMESTOQTDEINCALT", [&] {
        user.choose("RADCODPOSTDE", "T - Produto de Terceiros em poder da Empresa");
        refused("O CÓDIGO DE POSSE DO DEPÓSITO CENTRAL");
        user.press("BTNCANCELA");
    });
    ESTOQTDE.INCALT(fmALTERACAO);
    user.answer("DEPÓSITO CENTRAL NÃO PODE SER EXCLUÍDO");
    ESTOQTDE.EXCLUSAO();
    ASSERT_TRUE(ATUALIZA_POSICAOdoESTOQUEdoDEPOSITO({"B", "02"}, {}) && ESTOQTDE.seek({"02"}));
    user.answer("Código do Depósito: B");
    ESTOQTDE.EXCLUSAO();
    EXPECT_EQ(company.count("ESTOQTDE"), 4);
}

// Twenty casings of a customer came into a deposit that was said to hold the company's own goods.
TEST_F(StockForms, ADepositWithGoodsKeepsItsPossession) {
    TmanESTOQMOV casings = movement("A", "1", "59", 20);
    casings.CODTDEMOV = "02";
    write(casings);
    const auto correct = [&](const std::function<void()>& confirm) {
        ASSERT_TRUE(ESTOQTDE.seek({"02"}));
        user.inForm("TFRMESTOQTDEINCALT", [&] {
            user.choose("RADCODPOSTDE", "T - Produto de Terceiros em poder da Empresa");
            confirm();
        });
        ESTOQTDE.INCALT(fmALTERACAO);
    };
    correct([&] {
        refused("Código do Produto: A");
        user.press("BTNCANCELA");
    });
    EXPECT_EQ(possessionOfDeposit("02"), "E");
    EXPECT_TRUE(ESTOQMOV_EXCLUSAO("A", "1", "02"));
    correct([&] { user.press("BTNOK"); });
    EXPECT_EQ(possessionOfDeposit("02"), "T");
}

TEST_F(StockForms, OpeningBalancesCorrectTheProductByTheStoredPosition) {
    ASSERT_TRUE(ATUALIZA_POSICAOdoESTOQUEdoDEPOSITO({"A"}, {{}, 10, 100}));
    user.inForm("TFRMESTOQDEPINCALT", [&] {
        EXPECT_EQ(user.text("TXTQTDEANT").trimmed(), "10,000");
        fill({{"TXTCODTDEDEP", "03"}, {"TXTQTDEANT", "4"}});
        refused("DEVE SER INFORMADO O CÓDIGO DO POSSUIDOR");
        user.type("TXTCLIFOR", "C1");
        refused("NÃO FOI INFORMADO O TIPO DO POSSUIDOR");
        user.choose("RADTIPCOD", "Cliente");
        refused("QUANTIDADE DO PRODUTO INFORMADA SEM O RESPECTIVO VALOR TOTAL.");
        user.type("TXTCUSTOUNITARIO", "2,5");
        user.press("BTNOK");
        fill({{"TXTCODTDEDEP", "01"}, {"TXTQTDEANT", "6"}, {"TXTVALESTANT", "60"}});
        user.press("BTNOK");
        user.choose("LBXDEPOSITOS", "03|C|C1|CONSIGNADO");
        user.key(Qt::Key_Return);
        fill({{"TXTCODTDEDEP", "03"}, {"TXTCLIFOR", "C1"}});
        user.focus("TXTQTDEANT");
        refused("DEPÓSITO TEM INFORMAÇÃO DE SALDO DISPONÍVEL", "BTNEXCLUI");
        user.picture("opening_balances");
        user.press("BTNCANCELA");
    });
    ESTOQDEP_INCALT("A", "PRODUTO A");
    EXPECT_EQ((QList{product("A", "QTDEANT"), product("A", "VALESTANT"), product("A", "QTDEATU")}),
              (QList{10.0, 70.0, 10.0}));

    write(movement("A", "1", "50", 10, 21));  // to another deposit
    ASSERT_TRUE(ESTOQDEP_LESALDOS({"A", "03", "P", "C", "C1"}));
    user.inForm("TFRMESTOQDEPMOSTRA", [&] {
        EXPECT_EQ(user.text("LBLCLIFORDEP") + " " + user.text("LBLSALDOTOTAL"), "C1 - LOJA DO PORTO 4,000");
        EXPECT_EQ(user.text("LBLVALESTATU"), "56,00") << "at 14 on average";
        user.press("BTNSAIDA");
    });
    ESTOQDEP.MOSTRA();
    user.answer("PRODUTO AINDA NÃO FOI GRAVADO");
    ESTOQDEP_INCALT("NOVO", {});
}

// A company that begins with the program has its stock counted while it buys.
TEST_F(StockForms, AnOpeningBalanceMayBeTypedAfterTheFirstPurchases) {
    const struct {
        const char* product;
        bool isDeleted;
        QList<double> worth;
    } cases[] = {{"A", false, {110, 10.909091, 1200, 20}}, {"B", true, {100, 10, 1000, 10}}};
    for (const auto& [code, isDeleted, worth] : cases) {
        ASSERT_TRUE(ESTOQMOV_ATUALIZA_MOVIMENTACAO(movement(code, "1", "50", 10, 20)));
        ASSERT_TRUE(!isDeleted || ESTOQMOV_EXCLUSAO(code, "1", "01"));
        DMESTOQUE.TBESTOQmov.close();
        user.inForm("TFRMESTOQDEPINCALT", [&] {
            fill({{"TXTCODTDEDEP", "01"}, {"TXTQTDEANT", "100"}, {"TXTVALESTANT", "1000"}});
            user.press("BTNOK");
            user.press("BTNCANCELA");
        });
        ESTOQDEP_INCALT(code, {});
        company.open({"ESTOQMOV"});
        EXPECT_EQ((QList{product(code, "QTDEATU"), product(code, "CUSMEDENT"), product(code, "VALESTATU"),
                         product(code, "ULTCUSENT")}),
                  worth);
    }
}

TEST_F(StockForms, WhoTypesALocationKeepsTheOpeningBalanceOfAnotherStation) {
    company.add("ESTOQLOC", {{"CODLOC", "P3"}});
    ASSERT_TRUE(ATUALIZA_POSICAOdoESTOQUEdoDEPOSITO({"A"}, {}));
    user.inForm("TFRMESTOQDEPINCALT", [&] {
        fill({{"TXTCODTDEDEP", "01"}, {"TXTCODLOCDEP", "P3"}});
        {
            const Installation::Station other([&](Installation::Station&) {
                company.open();
                EXPECT_TRUE(ATUALIZA_POSICAOdoESTOQUEdoDEPOSITO({"A"}, {{}, 10, 600}));
            });
        }
        user.press("BTNOK");
        user.press("BTNCANCELA");
    });
    ESTOQDEP_INCALT("A", "PRODUTO A");
    EXPECT_EQ((QList{product("A", "QTDEANT"), product("A", "VALESTANT")}), (QList{10.0, 600.0}));
    EXPECT_TRUE(ESTOQDEP_LESALDOS({"A"}) && ESTOQDEP.table.text("CODLOCDEP") == "P3");
}

TEST_F(StockForms, CompositionsKeepTheFlagsOfTheirProducts) {
    const auto flags = [](const char* code) {
        return ESTOQMAT.seek({code}) ? ESTOQMAT.table.text("FLAG_MAT").simplified() : "";
    };
    ASSERT_TRUE(ESTOQEXP_ATUALIZA_MANUT("B", {{"KIT", 1}}));
    user.inForm("TFRMESTOQEXPMANUT", [&] {
        user.type("TXTCODIGOMATALT", "KI");
        through("BTNCOMPOSICAO", "TFRMESTOQEXPINCALT", [&] {
            fill({{"TXTCOMPMAT", "B"}, {"TXTQTDECOMP", "2"}});
            refused("PRODUTO B FAZ PARTE DA COMPOSIÇÃO DO PRODUTO KIT.");
            for (const char* quantity : {"9", "2,5"}) {
                fill({{"TXTCOMPMAT", "A"}, {"TXTQTDECOMP", quantity}});
                for (int times = 0; times < 2; ++times) user.key(Qt::Key_Return);
            }
            user.choose("RADSITCOMPMAT", "Inativa");
            user.picture("composition");
            user.key(Qt::Key_Escape);
        });
        user.type("TXTCODIGOMATALT", "A");
        user.type("TXTNOVCODIGOMAT", "KIT");
        refused("NÃO PODE SER IGUAL AO DO COMPONENTE", "BTNREPLICA");
        user.type("TXTCODIGOMATALT", "C");
        user.press("BTNREPLICA");
        EXPECT_EQ(ESTOQMAT.table.text("CODIGOMAT"), "C");
        user.type("TXTCODIGOMATALT", "KITS");
        refused("INEXISTENTE NO ARQUIVO: KITS", "BTNEXCLUI");
        user.type("TXTCODIGOMATALT", "B");
        user.answer("todos os componentes", "Sim");
        user.press("BTNEXCLUI");
        user.press("BTNSAIDA");
    });
    ESTOQEXP_MANUT();
    EXPECT_EQ((QStringList{flags("A"), flags("B"), flags("C"), flags("KIT")}),
              (QStringList{"S", "N", "S", "SN N"}));
    EXPECT_EQ(ESTOQEXP_LEITEM("C").value(0).EXP_QTDCOMPEXP, 2.5);
    EXPECT_TRUE(ESTOQEXP_DBSEEK_CODMAT_CODCOMP("C", "A") && ESTOQEXP_DBSEEK_CODCOMP_CODMAT("A", "C"));
    EXPECT_FALSE(ESTOQEXP_DBSEEK_CODCOMP_CODMAT("C", "A", msgSEM_MENSAGEM));
    EXPECT_TRUE(KMENS_GERAL.endsWith("COMPOSIÇÃO DOS PRODUTOS: C/A"));
}

// The box for the components is there for this product alone, and comes last: the keys are those of any other.
TEST_F(StockForms, AProductionTypedByKeyboardTakesItsComponents) {
    ASSERT_TRUE(ESTOQEXP_ATUALIZA_MANUT("KIT", {{"A", 2}}));
    inList([&] {
        through("BTNMOVENTRADA", "TFRMESTOQMOVENTRADA", [&] {
            user.type("TXTNUMNOTA", "78");
            user.choose("CMBORIGEMMOV", "Produção (C.M.)");
            user.focus("TXTCODMATMOV");
            for (const char* typed : {"KIT", "02", "3", "4", ""}) {
                user.typeHere(typed);
                user.key(Qt::Key_Return);
            }
            EXPECT_EQ(user.focused(), "CHKBAIXACOMPONENTES");
            user.key(Qt::Key_Space);
            user.press("BTNOK");
            user.key(Qt::Key_Escape);
        });
    });
    EXPECT_EQ(movements(), (QStringList{"A 78-1 02 S 6", "KIT 78 02 E 3"}));

    // So does the next day's, without a word. One that a customer sends back takes none.
    inList([&] {
        through("BTNMOVENTRADA", "TFRMESTOQMOVENTRADA", [&] {
            fill({{"TXTNUMNOTA", "79"}, {"TXTCODMATMOV", "KIT"}, {"TXTQTDEMOV", "5"}, {"TXTVALUNIMOV", "4"}});
            user.press("BTNNOVODOCUMENTO");
            user.choose("CMBORIGEMMOV", "Devolução");
            fill({{"TXTNUMNOTA", "80"}, {"TXTCODMATMOV", "KIT"}, {"TXTQTDEMOV", "1"}, {"TXTVALUNIMOV", "4"}});
            user.press("BTNOK");
            user.key(Qt::Key_Escape);
        });
    });
    EXPECT_EQ(movements().filter(QRegularExpression(" (79|80)")),
              (QStringList{"A 79-1 01 S 10", "KIT 79 01 E 5", "KIT 80 01 E 1"}));
}

TEST_F(StockForms, WhatIsTypedAfterMidnightIsOfTheNewDay) {
    hooks.beginDay = [](const QDate& day) { znGERAL.DATADIA = day; };
    znGERAL.followsComputer = true;
    inList([&] {
        user.answer("O dia mudou", "Sim");
        through("BTNMOVENTRADA", "TFRMESTOQMOVENTRADA", [&] {
            EXPECT_EQ(user.text("TXTDATACONT"), QDate::currentDate().toString("dd/MM/yyyy"));
            user.key(Qt::Key_Escape);
        });
    });
}

TEST_F(StockForms, WhatWasTypedOverAProposalOutlivesACorrectedQuantity) {
    const auto correctQuantity = [&](const char* control, const char* quantity, int further) {
        user.type(control, quantity);
        for (int i = 0; i < further; ++i) user.key(Qt::Key_Return);
        user.press("BTNOK");
        user.key(Qt::Key_Escape);
    };
    inList([&] {
        through("BTNMOVENTRADA", "TFRMESTOQMOVENTRADA", [&] {
            fill({{"TXTNUMNOTA", "80"}, {"TXTCODMATMOV", "A"}, {"TXTQTDEMOV", "1"}, {"TXTVALUNIMOV", "100"}});
            user.type("TXTCUSUNIT", "82");
            correctQuantity("TXTQTDEMOV", "2", 3);
        });
    });
    EXPECT_EQ(product("A", "VALESTATU"), 164);
    for (const auto& [code, further] : {std::pair{"B", 0}, {"C", 2}}) {
        user.inForm("TFRMESTOQDEPINCALT", [&] {
            fill({{"TXTCODTDEDEP", "01"}, {"TXTQTDEANT", "100"}, {"TXTCUSTOUNITARIO", "2,5"}});
            correctQuantity("TXTQTDEANT", "120", further);
        });
        ESTOQDEP_INCALT(code, {});
        EXPECT_EQ(product(code, "VALESTANT"), 300);
    }
}

TEST_F(StockForms, PackagesOfSmallPartsKeepTheirValue) {
    inList([&] {
        through("BTNMOVENTRADA", "TFRMESTOQMOVENTRADA", [&] {
            fill({{"TXTNUMNOTA", "79"}, {"TXTCODMATMOV", "A"}});
            user.focus("TXTQTDEMOV");
            user.inForm("TFRMESTOQMOVCRIAQTD", [&] {
                fill({{"TXTQTDENOTA", "10"}, {"TXTVALORNOTA", "4,5"}, {"TXTQTDEEMBALAGEM", "10000"}});
                user.press("BTNOK");
            });
            user.key(Qt::Key_F8);
            EXPECT_EQ(user.text("LBLTOTALMOV"), "45,00");
            user.press("BTNOK");
            user.key(Qt::Key_Escape);
        });
        EXPECT_EQ(product("A", "CUSMEDENT"), 0.00045);
        select("A", "79");
        through("BTNALTERA", "TFRMESTOQMOVALTENTRADA", [&] {
            fill({{"TXTCUSUNIT", "0,00054"}, {"TXTVALUNIMOV", "0,00054"}});
            user.press("BTNOK");
        });
    });
    EXPECT_EQ(product("A", "VALESTATU"), 54);
}

TEST_F(StockForms, ACorrectedPriceIsTheCostWhereItWasBefore) {
    write(movement("A", "1", "50", 10, 40));
    // Then the cost alone, and a price that is not the cost.
    for (const auto& [control, value, worth] :
         {std::tuple{"TXTVALUNIMOV", "44", 440}, {"TXTCUSUNIT", "41", 410}, {"TXTVALUNIMOV", "45", 410}}) {
        inList([&] {
            select("A", "1");
            through("BTNALTERA", "TFRMESTOQMOVALTENTRADA", [&] {
                user.type(control, value);
                user.press("BTNOK");
            });
        });
        EXPECT_EQ(product("A", "VALESTATU"), worth);
    }
}

TEST_F(StockForms, GlassComesInAndLeavesWithTheFourDecimalsOfItsInvoice) {
    inList([&] {
        through("BTNMOVENTRADA", "TFRMESTOQMOVENTRADA", [&] {
            fill({{"TXTNUMNOTA", "81"}, {"TXTCODMATMOV", "A"}, {"TXTQTDEMOV", "3,1427"}});
            user.type("TXTVALUNIMOV", "130");
            user.press("BTNOK");
            user.type("TXTCODMATMOV", "B");
            user.focus("TXTQTDEMOV");
            user.inForm("TFRMESTOQMOVCRIAQTD", [&] {
                fill({{"TXTQTDENOTA", "2"}, {"TXTVALORNOTA", "450"}, {"TXTQTDEEMBALAGEM", "7,0422"}});
                user.press("BTNOK");
            });
            user.key(Qt::Key_F8);
            user.press("BTNOK");
            user.key(Qt::Key_Escape);
        });
        through("BTNMOVSAIDA", "TFRMESTOQMOVSAIDA", [&] {
            fill({{"TXTNUMNOTA", "R1"}, {"TXTCODMATMOV", "A"}, {"TXTQTDEMOV", "3,1427"}});
            user.press("BTNOK");
            user.key(Qt::Key_Escape);
        });
    });
    EXPECT_EQ(movements(), (QStringList{"A 81 01 E 3.1427", "A R1 01 S 3.1427", "B 81 01 E 14.0844"}));
    EXPECT_EQ(product("A", "QTDEATU"), 0);
}

TEST_F(StockForms, AMillionLabelsCostWhatTheirPaperHasCost) {
    ASSERT_TRUE(ESTOQEXP_ATUALIZA_MANUT("KIT", {{"A", 0.001}}));
    write(movement("A", "1", "50", 2000, 23.4567));
    inList([&] {
        through("BTNMOVENTRADA", "TFRMESTOQMOVENTRADA", [&] {
            fill({{"TXTNUMNOTA", "77"}, {"TXTCODMATMOV", "KIT"}, {"TXTQTDEMOV", "500000"}});
            user.choose("CMBORIGEMMOV", "Produção (C.M.)");
            user.press("CHKBAIXACOMPONENTES");
            user.focus("TXTVALUNIMOV");
            user.key(Qt::Key_F8);
            user.press("BTNNOVODOCUMENTO");
            user.key(Qt::Key_Escape);
        });
    });
    EXPECT_EQ(product("A", "VALESTATU"), 35185.05);
    EXPECT_EQ(product("KIT", "VALESTATU"), 11728.5);  // not 11750
}

TEST_F(StockForms, CapsulesCostWhatTheirMilligramsHaveCost) {
    ASSERT_TRUE(ESTOQEXP_ATUALIZA_MANUT("KIT", {{"A", 1500}, {"B", 3000}, {"C", 2}}));
    write(movement("A", "1", "50", 500'000, 0.00052));
    write(movement("A", "2", "50", 500'000, 0.00045));
    write(movement("B", "1", "50", 500'000, 0.00004));
    write(movement("C", "1", "50", 100, 0.25));
    EXPECT_EQ(costOfComponents("KIT"), 1.295);  // not 1.25, without asking about B
}

TEST_F(StockForms, EntriesAreTypedLineByLine) {
    ASSERT_TRUE(ESTOQEXP_ATUALIZA_MANUT("KIT", {{"A", 2}, {"C", 1}}));
    inList([&] {
        through("BTNMOVENTRADA", "TFRMESTOQMOVENTRADA", [&] {
            fill({{"TXTNUMNOTA", "77"}, {"TXTCODMATMOV", "A"}});
            user.focus("TXTQTDEMOV");
            user.inForm("TFRMESTOQMOVCRIAQTD", [&] {
                fill({{"TXTQTDENOTA", "5"}, {"TXTVALORNOTA", "120"}, {"TXTQTDEEMBALAGEM", "12"}});
                user.press("BTNOK");
            });
            user.key(Qt::Key_F8);
            user.press("BTNOK");
            EXPECT_EQ(user.focused(), "TXTCODMATMOV");
            fill({{"TXTCODMATMOV", "A"}, {"TXTQTDEMOV", "1"}, {"TXTVALUNIMOV", "3"}});
            refused("INCLUSÃO DE MOVIMENTAÇÃO DE ESTOQUE JÁ EXISTENTE");
            user.type("TXTCODMATMOV", "KIT");
            user.focus("TXTQTDEMOV");
            user.press("CHKBAIXACOMPONENTES");
            refused("PRODUTO TEM COMPONENTES E ORIGEM DIFERENTE DE PRODUÇÃO");
            EXPECT_EQ(user.text("LBLDIGITADO"), "603,00");
            user.choose("CMBORIGEMMOV", "Produção (C.M.)");
            user.focus("TXTVALUNIMOV");
            user.answer("COMPONENTE COM ÚLTIMO CUSTO IGUAL A ZERO: C", "Sim");
            user.key(Qt::Key_F8);
            user.picture("entry");
            user.press("BTNNOVODOCUMENTO");
            EXPECT_EQ(user.focused() + user.text("TXTNUMNOTA") + user.text("LBLDIGITADO"), "TXTNUMNOTA0,00");
            user.key(Qt::Key_Escape);  // all is recorded: no question
        });
    });
    EXPECT_EQ(movements(), (QStringList{"A 77 01 E 60", "A 77-1 01 S 2", "C 77-2 01 S 1", "KIT 77 01 E 1"}));
    EXPECT_EQ(product("KIT", "CUSMEDENT"), 20);
    EXPECT_EQ(TiniTRATA(iniESTOQUEINI).LEITURA_INI("MOVIMENTACAO", "ENTORIGEMMOV"), "52");
}

TEST_F(StockForms, TabSelectsTheNextFieldSoThatTypingReplacesIt) {
    inList([&] {
        through("BTNMOVSAIDA", "TFRMESTOQMOVSAIDA", [&] {
            user.type("TXTCODMATMOV", "A");
            user.key(Qt::Key_Tab);
            user.typeHere("02");
            user.key(Qt::Key_Tab);
            user.typeHere("3");
            user.key(Qt::Key_Tab);
            EXPECT_EQ(user.text("TXTCODTDEMOV") + " " + user.text("TXTQTDEMOV").trimmed(), "02 3,0000");
            user.answer("Deseja abandonar o que foi digitado", "Sim");
            user.press("BTNCANCELA");
        });
    });
}

TEST_F(StockForms, ExitsAskAboutWhatIsMissingAndCountThemselvesOnce) {
    write(movement("A", "1", "50", 10, 4));
    company.change("ESTOQINS", {{"BLOMESINS", "LLBLLLLLLLLL"}});
    inList([&] {
        through("BTNMOVSAIDA", "TFRMESTOQMOVSAIDA", [&] {
            fill({{"TXTNUMNOTA", "R1"}, {"TXTCODMATMOV", "A"}, {"TXTQTDEMOV", "250010"}});
            user.answer("Saldo final do Produto:   -250.000,000", "Não");
            user.press("BTNOK");
            user.picture("exit");
            user.type("TXTQTDEMOV", "8");
            user.press("BTNOK");
            user.press("BTNCANCELA");
        });
        select("A", "R1");
        through("BTNALTERA", "TFRMESTOQMOVALTSAIDA", [&] {
            user.type("TXTDATACONT", "10032026");
            refused("BLOQUEADO PARA MANUTENÇÃO");
            fill({{"TXTDATACONT", "10022026"}, {"TXTQTDEMOV", "10"}});
            user.press("BTNOK");
        });
        through("BTNALTERA", "TFRMESTOQMOVALTSAIDA", [&] {
            write(movement("A", "R1", "60", 9, 4, {2026, 2, 10}));
            user.type("TXTQTDEMOV", "8");
            refused("ALTERADO OU EXCLUÍDO EM OUTRO EQUIPAMENTO");
            user.press("BTNCANCELA");
        });
        user.inForm("TFRMZNCONSULTA", [&] {
            user.inForm("TFRMESTOQMOVMOSTRA", [&] {
                EXPECT_EQ(user.text("LBLCODMATMOV"), "A - PRODUTO A");
                user.press("BTNSAIDA");
            });
            emit user.find<TableGrid>("DBGGRIDINICIAL").chosen();
            user.key(Qt::Key_Escape);
        });
        user.press("BTNCONSULTA");
    });
    EXPECT_EQ((QList{month({"A"}, "QTDESAI01"), month({"A"}, "QTDESAI02"), product("A", "VALESTATU")}),
              (QList{0.0, 9.0, 4.0}));
}

TEST_F(StockForms, AlteringAnEntryKeepsWhatItDidToComponents) {
    ASSERT_TRUE(ESTOQEXP_ATUALIZA_MANUT("KIT", {{"A", 2}}));
    TmanESTOQMOV bare = movement("KIT", "P1", "52", 1), invoiced = movement("KIT", "P4", "54", 1);
    bare.ISBAIXAosCOMPONENTES = false;
    invoiced.ORIGDOMOV = "F";
    for (const TmanESTOQMOV& entry :
         {bare, movement("KIT", "P2", "52", 1), movement("KIT", "P3", "50", 1), invoiced})
        write(entry);
    company.logIn("ANA", {147});
    inList([&] {
        for (const char* document : {"P1", "P2", "P3"}) {
            select("KIT", document);
            through("BTNALTERA", "TFRMESTOQMOVALTENTRADA", [&] {
                user.type("TXTQTDEMOV", "3");
                user.press("BTNOK");
            });
        }
        select("KIT", "P4");
        refused("USUÁRIO NÃO AUTORIZADO A TRATAR ESSE TIPO DE MOVIMENTAÇÃO", "BTNEXCLUI");
    });
    EXPECT_EQ(movements(), (QStringList{"A P2-1 01 S 6", "KIT P1 01 E 3", "KIT P2 01 E 3", "KIT P3 01 E 3",
                                        "KIT P4 01 E 1"}));

    // Who only looks at it takes nothing more, unless he says so.
    ASSERT_TRUE(ESTOQEXP_ATUALIZA_MANUT("KIT", {{"A", 5}}));
    for (const auto& [answer, taken] : {std::pair{"Não", 6}, {"Sim", 15}}) {
        inList([&] {
            select("KIT", "P2");
            through("BTNALTERA", "TFRMESTOQMOVALTENTRADA", [&] {
                user.answer("A composição do produto mudou", answer);
                user.press("BTNOK");
            });
        });
        EXPECT_EQ(movements().first(), QString("A P2-1 01 S %1").arg(taken));
    }
}

TEST_F(StockForms, ComponentsFollowAnOriginThatIsCorrected) {
    ASSERT_TRUE(ESTOQEXP_ATUALIZA_MANUT("KIT", {{"A", 2}}));
    TmanESTOQMOV entry = movement("KIT", "P1", "50", 3);
    entry.ISBAIXAosCOMPONENTES = false;
    write(entry);
    for (const auto& [origin, moved] :
         {std::pair{"Produção (C.M.)", QStringList{"A P1-1 01 S 6", "KIT P1 01 E 3"}},
          {"Compra (C.M.)", QStringList{"KIT P1 01 E 3"}}}) {
        inList([&] {
            select("KIT", "P1");
            through("BTNALTERA", "TFRMESTOQMOVALTENTRADA", [&] {
                user.choose("CMBORIGEMMOV", origin);
                user.press("BTNOK");
            });
        });
        EXPECT_EQ(movements(), moved);
    }
}

TEST_F(StockForms, ATransferComesAndGoesWithBothItsSides) {
    write(movement("A", "1", "50", 10, 4));
    inList([&] {
        through("BTNTRANSFERENCIA", "TFRMESTOQMOVTRANSFERENCIA", [&] {
            fill({{"TXTDATACONT", "20012026"},
                  {"TXTCODMATMOV", "A"},
                  {"TXTQTDEMOV", "3"},
                  {"TXTCODTDEMOV", "01"},
                  {"TXTSGCODTDEMV", "03"}});
            refused("TRANSFERÊNCIA SOMENTE ENTRE DEPÓSITOS");
            user.type("TXTSGCODTDEMV", "02");
            refused("NÚMERO DO DOCUMENTO NÃO FOI INFORMADO.");
            user.type("TXTNUMNOTA", "1234567890123");
            user.picture("transfer");
            user.press("BTNOK");
            user.key(Qt::Key_Escape);
        });
        EXPECT_EQ(movements(),
                  (QStringList{"A 1 01 E 10", "A 1234567890123-E 02 E 3", "A 1234567890123-S 01 S 3"}));
        EXPECT_EQ((QList{position({"A"}, "VALESTATU"), position({"A", "02"}, "VALESTATU")}),
                  (QList{28.0, 12.0}));
        user.picture("movements");
        write(movement("A", "2", "50", 10, 7));
        select("A", "1234567890123-E");
        // Transfers bring nothing new, unless a piece gets lost on the way.
        for (const auto& [quantity, answer, average] :
             {std::tuple{"5", "Sim", 5.5}, {"4", "Não", (9 * 4 + 10 * 7) / 19.0}}) {
            through("BTNALTERA", "TFRMESTOQMOVALTENTRADA", [&] {
                user.type("TXTQTDEMOV", quantity);
                user.answer("A outra parte da transferência, no depósito 01,", answer);
                user.press("BTNOK");
            });
            EXPECT_NEAR(product("A", "CUSMEDENT"), average, 1e-6);
        }
        EXPECT_EQ(movements().mid(1),
                  (QStringList{"A 1234567890123-E 02 E 4", "A 1234567890123-S 01 S 5", "A 2 01 E 10"}));
        user.answer("Confirma EXCLUSÃO do Movimento ?", "Sim");
        user.press("BTNEXCLUI");
    });
    EXPECT_EQ(movements(), (QStringList{"A 1 01 E 10", "A 2 01 E 10"}));
    EXPECT_EQ(position({"A"}, "QTDEATU"), 20);
    // Who had some of them galvanised outside adds what that has cost.
    inList([&] {
        through("BTNTRANSFERENCIA", "TFRMESTOQMOVTRANSFERENCIA", [&] {
            fill({{"TXTDATACONT", "20012026"},
                  {"TXTCODMATMOV", "A"},
                  {"TXTQTDEMOV", "5"},
                  {"TXTCODTDEMOV", "01"},
                  {"TXTSGCODTDEMV", "02"},
                  {"TXTCUSUNIT", "7,5"},
                  {"TXTNUMNOTA", "3"}});
            user.press("BTNOK");
            user.key(Qt::Key_Escape);
        });
    });
    EXPECT_EQ(product("A", "CUSMEDENT"), (15 * 5.5 + 5 * 7.5) / 20);
}

// Who has typed a movement wrong types the right one, and then deletes what he had sought.
TEST_F(StockForms, WhatWasSoughtIsDeletedWhateverWasTypedSince) {
    write(movement("A", "1", "50", 10));
    inList([&] {
        select("A", "1");
        through("BTNMOVENTRADA", "TFRMESTOQMOVENTRADA", [&] {
            fill({{"TXTNUMNOTA", "2"}, {"TXTCODMATMOV", "B"}, {"TXTQTDEMOV", "10"}, {"TXTVALUNIMOV", "10"}});
            user.press("BTNOK");
            user.key(Qt::Key_Escape);
        });
        user.answer("Produto: A", "Sim");
        user.press("BTNEXCLUI");
        refused("INEXISTENTE NO ARQUIVO: A", "BTNEXCLUI");
    });
    EXPECT_EQ(movements(), QStringList{"B 2 01 E 10"});

    // The query finds another one.
    write(movement("C", "3", "50", 10));
    inList([&] {
        select("B", "2");
        user.inForm("TFRMZNCONSULTA", [&] {
            user.focus("DBGGRIDINICIAL");
            user.key(Qt::Key_Down);
            user.key(Qt::Key_Escape);
        });
        user.press("BTNCONSULTA");
        user.answer("Produto: C", "Não");
        user.press("BTNEXCLUI");
    });
}

TEST_F(StockForms, AnEntryTakesTheAccountOfItsSupplier) {
    const Accounting accounting(company);
    company.change("CONTAFOR", {{"CONTACTB", Accounting::taxesDue}});
    TmanESTOQMOV entry = movement("A", "1", "50", 1);
    entry.TIPCODMOV = "F", entry.CLIFORMOV = "F1";
    ASSERT_TRUE(includeMovement(entry));
    EXPECT_EQ(ESTOQMOV.table.text("CONTAMOV"), Accounting::taxesDue);
}

TEST_F(StockForms, AnEntryHasASupplierThatExists) {
    TmanESTOQMOV entry = movement("A", "1", "50", 1);
    entry.TIPCODMOV = "F", entry.CLIFORMOV = "F0";
    user.answer("INEXISTENTE");
    EXPECT_FALSE(includeMovement(entry));
}

TEST_F(StockForms, ASecondSuppliersNoteOfTheSameNumberIsToldHowToEnter) {
    write(movement("A", "15", "50", 10, 4));
    TmanESTOQMOV entry = movement("A", "15", "50", 5, 5);
    entry.TIPCODMOV = "F", entry.CLIFORMOV = "F1";
    user.answer("acrescente algo ao número: 15-A.");
    EXPECT_FALSE(includeMovement(entry));
    entry.NUMNOTAMOV = "15-A";
    EXPECT_TRUE(includeMovement(entry));
    EXPECT_EQ(movements(), (QStringList{"A 15 01 E 10", "A 15-A 01 E 5"}));
}

TEST_F(StockForms, AnEntryAsksForNoAccountWhereThereAreNone) {
    const Accounting accounting(company);
    const OpenTables opened(DMCTGERAL.TBCONTBPLA);
    while (DMCTGERAL.TBCONTBPLA.first()) ASSERT_TRUE(DMCTGERAL.TBCONTBPLA.remove());
    TmanESTOQMOV entry = movement("A", "1", "50", 1);
    EXPECT_TRUE(includeMovement(entry));
}

struct StockPurchases : StockForms {
    StockPurchases() {
        znGERAL.IS_I_CONTAS = true;
        company.create({"CONTACOM", "CONTAHCO", "CONTASUS", "CONTAACO", "CONTARFI", "CONTATOT", "CONTAINS",
                        "CONTACCC", "CONTATCO", "ZUNOPINS"});
        company.add("CONTATCO", {{"CODIGOTCO", "BOL"}, {"NOMECOMTCO", "BOLETO"}, {"TIPOLANTCO", "D"}});
        company.open();
    }
    void inPurchase(const std::function<void()>& instalments, const std::function<void()>& then) {
        inList([&] {
            through("BTNMOVENTRADA", "TFRMESTOQMOVENTRADA", [&] {
                fill({{"TXTNUMNOTA", "123456789012"},
                      {"TXTCODMATMOV", "a"},
                      {"TXTQTDEMOV", "3"},
                      {"TXTVALUNIMOV", "100"}});
                refused("NÃO FOI INFORMADO O CODIGO DO FORNECEDOR.", "BTNCONTASAPAGAR");
                user.choose("RADTIPCOD", "Fornecedor");
                user.type("TXTCLIFOR", "f1");
                through("BTNCONTASAPAGAR", "TFRMPCONINTEGRACAOAPAGAR", [&] {
                    fill({{"TXTCODTCOCOM", "BOL"}, {"TXTVECTOCOM", "10022026"}, {"TXTVALTITCZ", "100"}});
                    user.focus("GRDHISTORICO");
                    user.typeHere("COMPRA DE PARAFUSOS");
                    user.focus("TXTNUMPARCELA");
                    instalments();
                    user.press("BTNOK");
                });
                then();
                user.press("BTNCANCELA");
            });
        });
    }
    // Of a purchase, once the user has said yes to the questions.
    void typeInstalments(int count, const char* value, const char* lastDue,
                         const QStringList& questions = {}) {
        user.inForm("TFRMPCONINTEGRACAOAPAGAR", [&] {
            fill({{"TXTCODTCOCOM", "BOL"}, {"TXTVECTOCOM", "10022026"}, {"TXTVALTITCZ", value}});
            user.focus("GRDHISTORICO");
            user.typeHere("COMPRA DE PARAFUSOS");
            for (const QString& question : questions) user.answer(question, "Sim");
            for (int number = 1; number <= count; ++number) {
                if (number == count) user.type("TXTVECTOCOM", lastDue);
                user.press("BTNPARCELA");
            }
            user.press("BTNOK");
        });
        const auto instalments = GRID_INTEGRACAO_CONTASaPAGAR("F1", "ENT-1", QDate(2026, 1, 10), 300);
        TmanESTOQMOV entry = movement("A", QString::number(count), "50", 1, 300);
        entry.TIPCODMOV = "F", entry.CLIFORMOV = "F1";
        ASSERT_TRUE(instalments && includeMovement(entry, instalments)) << KMENS_GERAL.toStdString();
    }
};

TEST_F(StockPurchases, InstalmentsAreWrittenWithTheEntryOrNotAtAll) {
    inPurchase(
        [&] {
            for (int i = 0; i < 3; ++i) user.press("BTNPARCELA");
            user.type("TXTNUMPARCELA", "2");
            user.answer("Confirma EXCLUSÃO da Parcela", "Sim");
            user.press("BTNEXCLUI");
            fill({{"TXTNUMPARCELA", "3"}, {"TXTVALTITCZ", "200"}});
            user.answer("AINDA NÃO FOI CONFIRMADA", "Não");
            user.press("BTNOK");
            user.press("BTNPARCELA");
            EXPECT_EQ(user.text("LBLTOTALPARCELAS"), "300,00");
            EXPECT_EQ(user.text("LBLVALORCONTABIL"), "300,00");
            user.picture("payables");
        },
        [&] {
            fill({{"TXTQTDEMOV", "999999"}, {"TXTVALUNIMOV", "999999999"}});
            refused("VALOR MAIOR QUE O SUPORTADO");
            EXPECT_EQ(company.count("CONTACOM"), 0);
            fill({{"TXTQTDEMOV", "3"}, {"TXTVALUNIMOV", "100"}});
            user.press("BTNOK");
            fill({{"TXTCODMATMOV", "B"}, {"TXTQTDEMOV", "1"}, {"TXTVALUNIMOV", "1"}});
            user.press("BTNOK");
        });
    EXPECT_EQ(Accounting::rows("CONTACOM", {"CLIFORCOM", "REFECOM", "VECTOCOM", "VALTITCZ"}),
              (QStringList{"F1|ENT-45678901201|10/02/2026|100", "F1|ENT-45678901203|10/04/2026|200"}));
    EXPECT_EQ(Accounting::rows("ESTOQMOV", {"REFEMOV", "TOTPARMOV"}), (QStringList{"ENT-456789012|2", "|0"}));
    // Whoever weighs the goods anew, or sends some back, learns that the supplier would be paid for all of
    // them. Earlier versions left the reference out.
    ASSERT_TRUE(ESTOQMOV.seek({"A", "123456789012", "01"}));
    company.change(ESTOQMOV.table, {{"REFEMOV", ""}});
    inList([&] {
        for (const char* product : {"A", "B"}) {
            select(product, "123456789012");
            user.answer("ENT-456789012, não serão excluídas", "Não");
            user.press("BTNEXCLUI");
            through("BTNALTERA", "TFRMESTOQMOVALTENTRADA", [&] {
                user.type("TXTQTDEMOV", "2");
                user.answer("ENT-456789012, não foram alteradas");
                user.press("BTNOK");
            });
        }
    });
}

TEST_F(StockPurchases, InstalmentsThatAreTypedAfterTheLastProductAreWrittenAtOnce) {
    inList([&] {
        through("BTNMOVENTRADA", "TFRMESTOQMOVENTRADA", [&] {
            user.choose("RADTIPCOD", "Fornecedor");
            fill({{"TXTCLIFOR", "f1"},
                  {"TXTNUMNOTA", "4711"},
                  {"TXTCODMATMOV", "a"},
                  {"TXTQTDEMOV", "3"},
                  {"TXTVALUNIMOV", "100"}});
            user.press("BTNOK");
            through("BTNCONTASAPAGAR", "TFRMPCONINTEGRACAOAPAGAR", [&] {
                fill({{"TXTCODTCOCOM", "BOL"}, {"TXTVECTOCOM", "10022026"}, {"TXTVALTITCZ", "300"}});
                user.focus("GRDHISTORICO");
                user.typeHere("COMPRA DE PARAFUSOS");
                user.press("BTNPARCELA");
                user.press("BTNOK");
            });
            user.press("BTNCANCELA");
        });
    });
    EXPECT_EQ(Accounting::rows("CONTACOM", {"CLIFORCOM", "REFECOM", "VALTITCZ"}),
              QStringList{"F1|ENT-471101|300"});
    EXPECT_EQ(Accounting::rows("ESTOQMOV", {"REFEMOV", "TOTPARMOV"}), QStringList{"ENT-4711|1"});
}

TEST_F(StockPurchases, InstalmentsMayBeLookedAtAgainAndCompleted) {
    for (const char* document : {"1", "2"}) {
        const bool isRecorded = *document == '2';
        inList([&] {
            through("BTNMOVENTRADA", "TFRMESTOQMOVENTRADA", [&] {
                user.choose("RADTIPCOD", "Fornecedor");
                fill({{"TXTCLIFOR", "F1"}, {"TXTNUMNOTA", document}, {"TXTCODMATMOV", "A"}});
                fill({{"TXTQTDEMOV", "5"}, {"TXTVALUNIMOV", "100"}});
                if (isRecorded) user.press("BTNOK");
                for (const char* total : {"0,00", "250,00", "500,00"})
                    through("BTNCONTASAPAGAR", "TFRMPCONINTEGRACAOAPAGAR", [&] {
                        EXPECT_EQ(user.text("LBLTOTALPARCELAS"), total);
                        if (*total == '0') {
                            fill({{"TXTCODTCOCOM", "BOL"},
                                  {"TXTVECTOCOM", "10022026"},
                                  {"TXTVALTITCZ", "250"}});
                            user.focus("GRDHISTORICO");
                            user.typeHere("COMPRA DE PARAFUSOS");
                        }
                        if (*total != '5') user.press("BTNPARCELA");
                        user.press("BTNOK");
                    });
                if (!isRecorded) user.press("BTNOK");
                user.press("BTNCANCELA");
            });
        });
    }
    EXPECT_EQ(Accounting::rows("CONTACOM", {"REFECOM", "VECTOCOM", "VALTITCZ"}),
              (QStringList{"ENT-101|10/02/2026|250", "ENT-102|10/03/2026|250", "ENT-201|10/02/2026|250",
                           "ENT-202|10/03/2026|250"}));
}

TEST_F(StockPurchases, InstalmentsThatAreTypedAgainHaveNothingOfTheFormerOnes) {
    typeInstalments(3, "100", "10/04/2026");
    typeInstalments(2, "150", "12/03/2026",
                    {"Substitui o Compromisso", "Substitui o Compromisso", "ENT-103"});
    EXPECT_EQ(Accounting::rows("CONTACOM", {"REFECOM", "VALTITCZ", "VECTOCOM", "PRELIQCOM"}),
              (QStringList{"ENT-101|150|10/02/2026|10/02/2026", "ENT-102|150|12/03/2026|12/03/2026"}));
}

// One of an earlier document, which is only to be deleted, is no model for the next.
TEST_F(StockPurchases, TheNextInstalmentIsLikeTheLastOneThatWasTyped) {
    TmanTBPARCELAS typed;
    for (const double value : {100, 0}) {
        auto& instalment = typed.KTBPARCELASdePAGTOS(typed.PARCELA_PREPITEM());
        instalment.P01_VALTITCZ = value;
        if (value == 0)
            instalment.P01_FLAGALT = fmEXCLUSAO;
        else
            instalment.P01_CODTCOCOM = "BOL";
    }
    user.inForm("TFRMPCONINTEGRACAOAPAGAR", [&] {
        EXPECT_EQ(user.text("TXTCODTCOCOM") + " " + user.text("TXTVALTITCZ"), "BOL 100,00");
        user.press("BTNOK");
    });
    EXPECT_TRUE(GRID_INTEGRACAO_CONTASaPAGAR("F1", "ENT-1", QDate(2026, 1, 10), 300, typed));
}

TEST_F(StockPurchases, AnInstalmentWithoutHistoryLeadsTheUserThere) {
    user.inForm("TFRMPCONINTEGRACAOAPAGAR", [this] {
        fill({{"TXTCODTCOCOM", "BOL"}, {"TXTVECTOCOM", "10022026"}, {"TXTVALTITCZ", "100"}});
        refused("HISTÓRICO DO COMPROMISSO NÃO FOI INFORMADO.", "BTNPARCELA");
        user.typeHere("COMPRA DE PARAFUSOS");
        user.press("BTNPARCELA");
        EXPECT_EQ(user.text("LBLTOTALPARCELAS"), "100,00");
        user.press("BTNOK");
    });
    EXPECT_TRUE(GRID_INTEGRACAO_CONTASaPAGAR("F1", "ENT-1", QDate(2026, 1, 10), 100));
}

TEST_F(StockPurchases, AccountingGetsTheValueOfEachInstalment) {
    const Accounting accounting(company);
    znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO = "01";
    Accounting::addEventLine("COMPRA", "OPERA", Accounting::taxes, Accounting::taxesDue, "COMPRA %");
    company.change("CONTAFOR", {{"CONTACTB", Accounting::taxesDue}});
    TmanTBPARCELAS instalments;
    for (const double value : {100, 250}) {
        const int number = instalments.PARCELA_PREPITEM();
        auto& instalment = instalments.KTBPARCELASdePAGTOS(number);
        instalment.P01_REFECOM = REFERENCIAdaPARCELA("ENT-1", number);
        instalment.P01_CODEVECOM = "COMPRA";
        instalment.P01_VALTITCZ = value;
        instalment.P01_VECTOCOM = znGERAL.DATADIA;
    }
    TmanESTOQMOV entry = movement("A", "1", "50", 1, 350);
    entry.TIPCODMOV = "F", entry.CLIFORMOV = "F1", entry.REFEMOV = "ENT-1";
    ASSERT_TRUE(includeMovement(entry, instalments)) << KMENS_GERAL.toStdString();
    EXPECT_EQ(Accounting::rows("CONTBLOG", {"VALLANLOG"}), (QStringList{"100", "250"}));

    // It belongs to the next month, one instalment is paid already, and another branch corrects it.
    ASSERT_TRUE(CONTACOM.seek({"F1", "ENT-101"}));
    company.change(CONTACOM.table, {{"SITUACOM", "T"}});
    znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO = "02";
    inList([&] {
        select("A", "1");
        through("BTNALTERA", "TFRMESTOQMOVALTENTRADA", [&] {
            fill({{"TXTDATACONT", "02022026"}});
            user.inForm("TFRMITCENTRACTB", [&] { user.press("BTNOK"); });
            user.press("BTNOK");
        });
    });
    EXPECT_EQ(Accounting::rows("CONTACOM", {"DATCONTCOM"}), (QStringList{"15/01/2026", "02/02/2026"}));
    EXPECT_EQ(Accounting::rows("CONTBINT", {"DATALAN", "VALORLAN"}),
              (QStringList{"260115|100", "260202|250"}));
}

TEST_F(StockPurchases, ADebtThatStandsUnderTheSameReferenceIsReplacedOnlyWhenTheUserSaysSo) {
    company.add("CONTACOM", {{"CLIFORCOM", "F1"},
                             {"REFECOM", "ENT-45678901201"},
                             {"TIPOCOMCOM", "P"},
                             {"SITUACOM", "A"},
                             {"VALTITCZ", 1000}});
    inPurchase(
        [&] {
            user.answer("Valor (R$): 1.000,00", "Não");
            user.press("BTNPARCELA");
            EXPECT_EQ(user.text("LBLTOTALPARCELAS"), "0,00");
            user.answer("AINDA NÃO FOI CONFIRMADA", "Sim");
        },
        [&] { user.answer("Deseja abandonar o que foi digitado", "Sim"); });
}

TEST_F(StockPurchases, AnInstalmentHasNothingOfOnesThatWereLookedAtOrOfMistypedCodes) {
    company.create({"CONTBHIS"});
    for (const char* centre : {"1.01.001", "1.01.002"})
        company.add("CONTATCC", {{"CODIGOTCC", centre}, {"DESCRTCC", "DESPESA"}});
    for (const auto& [code, history] : {std::pair{1, "ALUGUEL"}, {2, "COMPRA DE MATERIAL"}}) {
        company.add("CONTBHIS", {{"CODIGOHIS", code}, {"DESCPADHIS", history}});
        company.add("CONTATCO",
                    {{"CODIGOTCO", QString::number(code)}, {"TIPOLANTCO", "D"}, {"CODHCOMTCO", code}});
    }
    company.open();
    user.inForm("TFRMPCONINTEGRACAOAPAGAR", [&] {
        const auto history = [&] { return user.find<TZNEDITGRID>("GRDHISTORICO").rows()[0][0]; };
        const auto typed = [&](const char* control, const char* text) {
            user.type(control, text);
            user.key(Qt::Key_Return);
        };
        for (const char* code : {"1", "2"}) typed("TXTCODTCOCOM", code);
        EXPECT_EQ(history(), "COMPRA DE MATERIAL");

        typed("TXTVECTOCOM", "10022026");
        typed("TXTVALTITCZ", "100");
        user.inForm("TFRMCONTARFIRATEIO", [&] {
            user.type("TXTCODIGO", "101001");
            user.type("TXTPERRATRFI", "40");
            user.press("BTNINCLUI");
            user.type("TXTCODIGO", "101002");
            user.press("BTNOK");
        });
        user.focus("TXTCODTCCCOM");
        user.key(Qt::Key_F2);
        typed("TXTCODTCCCOM", "101002");
        user.press("BTNPARCELA");

        const auto next = [&] { return user.text("TXTVALTITCZ") + " " + user.text("TXTVECTOCOM"); };
        typed("TXTNUMPARCELA", "1");
        typed("TXTVECTOCOM", "12022026");
        user.press("BTNPARCELA");
        EXPECT_EQ(next(), "100,00 12/03/2026");
        typed("TXTVALTITCZ", "200");
        typed("TXTNUMPARCELA", "1");
        EXPECT_EQ(user.text("TXTVALTITCZ") + user.text("TXTCODTCCCOM"), "100,001.01.002");
        typed("TXTVALTITCZ", "300");
        for (const char* discards : {"Não", "Sim"}) {
            EXPECT_EQ(user.text("TXTNUMPARCELA") + " " + user.text("TXTVALTITCZ"), "1 300,00");
            user.answer("AINDA NÃO FOI CONFIRMADA", discards);
            typed("TXTNUMPARCELA", "2");
        }
        EXPECT_EQ(next(), "200,00 12/03/2026");
        typed("TXTNUMPARCELA", "1");
        user.press("BTNPARCELA");
        EXPECT_EQ(next(), "200,00 12/03/2026");
        user.answer("AINDA NÃO FOI CONFIRMADA", "Sim");
        user.press("BTNOK");
    });
    auto instalments = GRID_INTEGRACAO_CONTASaPAGAR("F1", "ENT-1", QDate(2026, 1, 10), 100);
    ASSERT_TRUE(instalments);
    EXPECT_EQ(instalments->KTBPARCELASdePAGTOS(1).P01_CODTCCCOM, "1.01.002");
    EXPECT_TRUE(instalments->KTBPARCELASdePAGTOS(1).P01_KTBRATEIOdeAPROPRIACAO.isEmpty());
}

TEST_F(StockPurchases, TheSixtyFirstInstalmentIsRefused) {
    inPurchase(
        [&] {
            for (int i = 0; i < 60; ++i) {
                user.type("TXTPRELIQCOM", "10022026");
                user.press("BTNPARCELA");
            }
            refused("NO MÁXIMO 60 PARCELAS", "BTNPARCELA");
        },
        [&] { user.answer("Deseja abandonar o que foi digitado", "Sim"); });
}

TEST_F(StockForms, CheckUpCompletesMovementsAndMakesTheirProducts) {
    company.create({"ESTOQMPR", "ESTOQPRE"});
    company.add("ESTOQMOV", {{"NUMNOTA", "1"}, {"TIPONFMOV", "X"}, {"QTDEMOV", 3}, {"CUSUNIT", 0.335}});
    company.add("ESTOQMOV",
                {{"CODMATMOV", "A"}, {"TIPONFMOV", "E"}, {"QTDEMOV", 3}, {"CUSUNIT", 1}, {"VALORTOT", 7}});
    user.answer("serão consistidos", "Sim");
    user.answer("Total de Movimentos Pesquisados:        2");
    EXPECT_EQ(MOV_CKPBATIMENTO(), 1);
    EXPECT_EQ(Accounting::rows("ESTOQMOV", {"CODMATMOV", "TIPONFMOV", "VALORTOT"}),
              (QStringList{"A|E|7", "CHECKUP|S|1.01"}));
    EXPECT_EQ(product("CHECKUP", "QTDEATU"), 0);
}

}  // namespace
