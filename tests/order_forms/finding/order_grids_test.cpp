#include "order_forms/finding/order_grids.h"

#include "platform/ui/table_grid.h"
#include "support/order_company.h"
#include "support/ui/test_user.h"

// Other stations go on working while he reads a question.
struct SlowUser : TestUser {
    using TestUser::answer;
    int answer(QDialog& dialog) override {
        if (meanwhile) std::exchange(meanwhile, {})();
        return TestUser::answer(dialog);
    }
    std::function<void()> meanwhile;
};

struct OrderGridsTest : testing::Test, OrderCompany {
    void inGrid(const std::function<void()>& work, TcadARQUIVO table = cadFATURPED) {
        user.inForm(table == cadFATURPED ? "TFRMFATURPEDMANUT" : "TFRMFATURHPEMANUT", [&] {
            work();
            user.press("BTNSAIDA");
        });
        table == cadFATURPED ? FATURPED_MANUT() : FATURHPE_MANUT();
    }
    QStringList chosenRow() {
        const auto& grid = user.find<TableGrid>("DBGrid1");
        return grid.rowTexts(grid.currentRow());
    }
    // Changes the first order step by step; the button is answered with each step's message.
    using Steps = QList<std::pair<Installation::Values, QString>>;
    void expectRefusals(const char* button, const Steps& steps) {
        for (const auto& [values, message] : steps) {
            change("FATURPED", {1}, values);
            user.answer(message);
            user.press(button);
        }
    }
    SlowUser user;
};

TEST_F(OrderGridsTest, DoesNothingWithoutTheRightOrAnOrder) {
    inGrid([&] {
        for (const char* button : {"BTNALTERA", "BTNEXCLUI", "BTNLIBERA", "BTNDUPLICA", "BTNNFCANCELA",
                                   "BTNCCELETRONICA", "BTNINUTILIZACAO"}) {
            user.answer("NÃO EXISTEM PEDIDOS DISPONÍVEIS");
            user.press(button);
        }
    });
    company.logIn("MARIA", {16});
    user.answer("NÃO ESTÁ AUTORIZADO");
    FATURPED_MANUT();
}

TEST_F(OrderGridsTest, FindsTheTypedNumberAndNeverTakesAnotherForIt) {
    for (int number = 1; number <= 200; ++number)
        company.add("FATURPED", {{"NUMEROPED", number},
                                 {"CODCLIPED", "C1"},
                                 {"SITUAPED", QString("NSC")[number % 3]},
                                 {"VALCONTPED", 1234567.8},
                                 {"NUMNFPED", 1000 + number},
                                 {"VECTOPED", QDate(2026, 4, 4)}});
    inGrid([&] {
        user.focus("DBGrid1");
        user.typeHere("123");
        EXPECT_EQ(chosenRow(), QStringList({"123", "C1", "1.234.567,80", "1.123", "0", "", "04/04/2026"}));
        user.typeHere("4");
        user.picture("order_grid");
        user.answer("NÃO EXISTE PEDIDO COM O NÚMERO INFORMADO: 1234");
        user.key(Qt::Key_Return);
        user.key(Qt::Key_Down);
        EXPECT_EQ(chosenRow().value(0) + user.text("TXTNUMEROPEDALT") + user.text("LBLINEXISTENTE"), "124");
    });
}

TEST_F(OrderGridsTest, ReleasesOnlyAPendingOrderThatHasNotChangedMeanwhile) {
    saved(goodsOrder());
    company.add("FATURCTV", {{"NUMCOTCTV", 5}, {"SITUACTV", "P"}});
    inGrid([&] {
        expectRefusals("BTNLIBERA",
                       {{{{"SITUAPED", "S"}}, "PEDIDO JÁ FOI EMITIDO"},
                        {{{"SITUAPED", "N"}}, "PEDIDO JÁ ESTA LIBERADO"},
                        {{{"EMITENFPED", "M"}}, "PEDIDO PARA EMISSÃO DE CONTRATO"},
                        {{{"EMITENFPED", "N"}, {"ORIGEMPED", "C"}, {"NUMCOTPED", 4}}, "INEXISTENTE"},
                        {{{"NUMCOTPED", 5}}, "AINDA ESTÁ EM PRODUÇÃO"}});
        change("FATURCTV", {5}, {{"SITUACTV", "D"}});
        user.answer("AINDA ESTÁ EM PRODUÇÃO");
        user.press("BTNLIBERA");
        change("FATURCTV", {5}, {{"SITUACTV", "F"}});
        user.meanwhile = [] { change("FATURPED", {1}, {{"EMITENFPED", "M"}}); };
        user.answer("Número Pedido: 1", "Sim");
        user.answer("ALTERADO POR OUTRA ESTAÇÃO");
        user.press("BTNLIBERA");
        EXPECT_EQ(rows("FATURPED", "EMITENFPED"), "M");

        change("FATURPED", {1}, {{"EMITENFPED", "N"}});
        user.answer("Valor Pedido(R$): 1.100,00", "Sim");
        user.press("BTNLIBERA");
    });
    EXPECT_EQ(rows("FATURPED", "EMITENFPED"), "S");
}

TEST_F(OrderGridsTest, VoidsOnlyANumberThatTheAuthorityHasNotTaken) {
    saved(goodsOrder());
    inGrid([&] {
        expectRefusals("BTNINUTILIZACAO", {{{{"SITUAPED", "D"}}, "JÁ ESTÁ CANCELADA/DENEGADA/INUTILIZADA"},
                                           {{{"SITUAPED", "S"}}, "DEVERÁ SER CANCELADA"},
                                           {{{"SITUAPED", "N"}, {"EMITENFPED", "M"}}, "EMITIDA COM CONTRATO"},
                                           {{{"EMITENFPED", "S"}}, "NÃO TEM UM NÚMERO DE NOTA FISCAL"},
                                           {{{"NUMNFPED", 7}, {"RECNFEPED", "351"}}, "PEGAR O RETORNO"},
                                           {{{"PROTNFEPED", "135"}}, "JÁ TEM PROTOCOLO DE APROVAÇÃO"}});
        change("FATURPED", {1}, {{"PROTNFEPED", "Lote_pendente"}});
        user.answer("DEVE MESMO SER INUTILIZADO", "Não");
        user.press("BTNINUTILIZACAO");
    });
}

TEST_F(OrderGridsTest, StandsOnACopyAndBesideADeletedOrder) {
    saved(goodsOrder());
    saved(goodsOrder({{"M3", 1}}));
    inGrid([&] {
        user.type("TXTNUMEROPEDDUPLICA", "50");
        user.answer("Novo No. do Pedido: 50", "Sim");
        user.key(Qt::Key_Return);
        EXPECT_EQ(chosenRow().mid(0, 3), QStringList({"50", "C1", "1.100,00"}));
        EXPECT_EQ(user.text("TXTNUMEROPEDDUPLICA").toInt(), 0);
        user.answer("", "Sim");
        user.press("BTNEXCLUI");
        EXPECT_EQ(chosenRow().value(0), "2");
    });
    EXPECT_EQ(rows("FATURPED", "NUMEROPED"), "1;2");
}

TEST_F(OrderGridsTest, TheHistoryWorksOnItsOwnOrders) {
    issued(saved(goodsOrder()), 77);
    moveToHistory(1);
    saved(goodsOrder({{"M3", 1}}));
    inGrid(
        [&] {
            user.inForm("TFRMFATURHPEINCALT", [&] { user.press("BTNCANCELA"); });
            user.key(Qt::Key_Return);
            user.answer("DEVE MESMO SER CANCELAMENTO", "Não");
            user.press("BTNNFCANCELA");
            EXPECT_EQ(chosenRow().value(3), "77");
        },
        cadFATURHPE);
}
