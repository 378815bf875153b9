// Correcting and duplicating orders that are stored.
#include "clerk.h"
#include "framework/tables/records.h"
#include "orders/integration/cancellation.h"
#include "orders/integration/quoted_expenses.h"
#include "orders/quotes/quote.h"
#include "orders/record/order_flags.h"
#include "orders/saving/order_fields.h"
#include "orders/saving/proposals.h"
#include "orders/saving/stock_check.h"
#include "orders/texts/text_lines.h"
#include "parties/customers.h"

namespace {

struct StoredOrders : Clerk {
    bool duplicate(int number, int newNumber) {
        EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, number));
        return OrderEntry().FATURPED_DUPLICACAO(newNumber);
    }
    // Some of quote 9, in a new order for C1.
    void deliverQuoted(const QString& items) {
        EXPECT_TRUE(include("TFRMPEDINCALTPRODUTOS", [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTNUMCOTPED", "9");
            user.inForm("TFRMPEDDIGPRODUTO", [&] {
                keys(items);
                user.press("BTNSAIDA");
            });
            user.press("BTNPRODUTOS");
            user.press("BTNOK");
        }));
    }
};

TEST_F(StoredOrders, IssuedOneTakesOnlyCorrections) {
    TmanFATURPED order = goodsOrder();
    order.campVALFREPED = 10;
    issued(saved(order), 77);
    EXPECT_TRUE(alter(1, "TFRMPEDINCALTEMITIDOS", [&] {
        EXPECT_EQ(user.text("LBLNUMNFPED"), "77");
        keys("040326");
        refused("BTNOK", "DATA DA SAÍDA ANTERIOR", "TXTDSAIMERPED");
        keys("050326");
        user.press("Devolvido");
        refused("BTNOK", "NÃO FOI INFORMADA PARA PRODUTO DEVOLVIDO", "TXTDTDEMDEV");
        keys("100326");
        user.showTab("Volumes");
        user.picture("issued volumes");
        user.focus("CMBCODFRETPED");
        user.key(Qt::Key_End);
        refused("BTNOK", "MODALIDADE DO FRETE", "CMBCODFRETPED");
        user.key(Qt::Key_Home);
        user.showTab("Observações");
        user.type("MEMOBSPEDEMPRESA", QString(39, 'A') + " B");
        user.press("BTNOK");
    }));
    order = loaded(1);
    EXPECT_EQ(order.campSITUAPED + order.campNFDEMOPED, "SD");
    EXPECT_EQ(order.campDTDEMDEV, QDate(2026, 3, 10));
    EXPECT_EQ(order.KTBOBSPEDEMPRESA.join("").trimmed(), QString(39, 'A') + " B");

    company.add("FATURVEN", {{"CODIGOVEN", "V2"}, {"COMISVEN", 10}});
    set(flg16EMPTEMVEN, "S");
    EXPECT_TRUE(alter(1, "TFRMPEDINCALTEMITIDOS", [&] {
        user.type("TXTCODVENPED", "V2");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPED", "COMIVENPED VALCOMIPED"), "10|100");
    EXPECT_EQ(rows("FATURPAR", "VALCOMIPAR"), "100");

    // A trade bill that another station has printed meanwhile does not become due again.
    EXPECT_FALSE(alter(1, "TFRMPEDINCALTEMITIDOS", [&] {
        change("FATURPED", {1}, {{"EMITDUPPED", "J"}});
        user.answer("POR OUTRA ESTAÇÃO");
        user.press("BTNOK");
        user.press("BTNCANCELA");
    }));
}

// Who is paid for it, and where it is paid, is read from there.
TEST_F(StoredOrders, TheReceivablesOfACorrectedNoteFollowIt) {
    for (const char* code : {"V1", "V2"}) company.add("FATURVEN", {{"CODIGOVEN", code}});
    for (const char* code : {"CC1", "CC2"}) company.add("CONTACCC", {{"CODIGOCCC", code}});
    for (const char* code : {"P1", "P2"}) company.add("CONTAPRJ", {{"CODIGOPRJ", code}});
    set(flg16EMPTEMVEN, "S");
    TmanFATURPED order = goodsOrder();
    order.campCODTCPPED = "3X";
    order.campCODVENPED = "V1";
    order.campCODCCCPED = "CC1";
    order.campCODPRJPED = "P1";
    issued(saved(order), 77);
    const auto title = [](int number) { return QString("M55000077-03/0%1").arg(number); };
    change("CONTACOM", {"C1", title(2)}, {{"SITUACOM", "T"}});
    change("CONTACOM", {"C1", title(3)}, {{"CODPRJCOM", "OWN"}});
    const auto correct = [&] {
        user.type("TXTCODCCCPED", "CC2");
        user.type("TXTCODPRJPED", "P2");
        user.type("TXTCODVENPED", "V2");
        user.press("BTNOK");
    };
    EXPECT_TRUE(alter(1, "TFRMPEDINCALTEMITIDOS", correct));
    EXPECT_EQ(rows("CONTACOM", "CODVENCOM CODCCCCOM CODPRJCOM"), "V2|CC2|P2;V2|CC1|P2;V2|CC2|OWN");
}

TEST_F(StoredOrders, HistoryNeedsTheCarrierOfGoodsAndPaysTheSalesmanWhoSoldThem) {
    for (const auto& [code, rate] : {std::pair{"V1", 5}, {"V2", 10}})
        company.add("FATURVEN", {{"CODIGOVEN", code}, {"COMISVEN", rate}});
    TmanFATURPED order = goodsOrder();
    order.campCODVENPED = "V1";
    order.campCOMIVENPED = 5;
    issued(saved(order), 77);
    moveToHistory(1);
    change("FATURVEN", {"V1"}, {{"COMISVEN", 6}});
    company.add("FATURTRA", {{"CODTRANS", "T2"}, {"PLACATRA", "ABC-1234"}, {"ESTPLACTRA", "PR"}});
    user.inForm("TFRMFATURHPEINCALT", [&] {
        user.type("TXTCODTRANPED", "");
        refused("BTNOK", "CÓDIGO DA TRANSPORTADORA NÃO FOI INFORMADO.", "TXTCODTRANPED");
        keys("T2");
        user.type("TXTCODVENPED", "V2");
        user.press("BTNOK");
    });
    EXPECT_TRUE(FATURHPE_INCALT());
    EXPECT_EQ(rows("FATURHPE", "CODVENPED COMIVENPED VALCOMIPED"), "V2|10|100");
    EXPECT_EQ(rows("FATURPAR", "VALCOMIPAR"), "100");
    EXPECT_EQ(rows("FATURHPE", "CODTRANPED PLACAPED ESTPLACPED VALCONTPED"), "T2|ABC-1234|PR|1100");
}

TEST_F(StoredOrders, CopiesOfOrdersFromBeforeThereWereSalesmenPayTheirCustomers) {
    saved(goodsOrder());
    saved(serviceOrder(1000));
    company.add("FATURVEN", {{"CODIGOVEN", "V1"}, {"COMISVEN", 5}});
    change("CONTACLI", {"C1"}, {{"CODVENCLI", "V1"}});
    set(flg16EMPTEMVEN, "S");
    for (const int number : {1, 2}) {
        user.answer("Confirma Duplicação", "Sim");
        EXPECT_TRUE(duplicate(number, 0));
    }
    EXPECT_EQ(rows("FATURPED", "CODVENPED VALCOMIPED"), "|0;|0;V1|50;V1|50");
}

TEST_F(StoredOrders, ACopyPaysTheSalesmanHisOwnRateOfTodayUnlessAnotherWasAgreed) {
    company.add("FATURVEN", {{"CODIGOVEN", "V1"}, {"COMISVEN", 5}});
    set(flg16EMPTEMVEN, "S");
    company.add("FATURCTV", {{"NUMCOTCTV", 9},
                             {"CODCLICTV", "C1"},
                             {"CODVENCTV", "V1"},
                             {"COMIVENCTV", 4},
                             {"FLAG_CTV", QString(18, ' ') + "S"}});
    company.add("FATURCTV", {{"NUMCOTCTV", 10},
                             {"CODCLICTV", "C1"},
                             {"CODVENCTV", "V1"},
                             {"COMIVENCTV", 5},
                             {"FLAG_CTV", QString(18, ' ') + "N"}});
    company.add("FATURPEM", {{"NUMPEDPEM", 10},
                             {"TIPODOCPEM", "R"},
                             {"CODMATPEM", "         1"},
                             {"QTDITEPEM", 1},
                             {"CUSUNIPEM", 2500}});
    const auto sell = [](double commission, int quote, TmanFATURPED order = goodsOrder()) {
        order.campCODVENPED = "V1";
        order.campCOMIVENPED = commission;
        order.campNUMCOTPED = quote;
        return saved(order).campNUMEROPED;
    };
    const auto work = [](double quantity, double price, double prints = 0) {
        TmanFATURPED order = serviceOrder(price);
        order.KTBPEDSERVICOS[0].PEM_QTDITEPEM = quantity;
        if (prints == 0) return order;
        order.KTBPEDSERVICOS << order.KTBPEDSERVICOS[0];
        order.KTBPEDSERVICOS[1].PEM_CODMATPEM = QString("2").rightJustified(10);
        order.KTBPEDSERVICOS[1].PEM_QTDITEPEM = prints;
        order.KTBPEDSERVICOS[1].PEM_CUSDIGPEM = 10;
        return order;
    };
    const int own = sell(5, 0), typed = sell(3, 0), quoted = sell(4, 9), wrong = sell(5, 0),
              gone = sell(5, 11), stage = sell(5, 10, work(0.4, 2500)),
              atItsPrice = sell(5, 10, work(1, 1000)), withPrints = sell(5, 10, work(0.4, 2500, 20)),
              allOfIt = sell(5, 10, work(1, 2500));
    TmanFATURPED note = issued(loaded(wrong), 77);
    EXPECT_TRUE(cancelIssuedOrder(note));
    change("FATURVEN", {"V1"}, {{"COMISVEN", 6}});
    const auto commissionOfCopy = [this](int number) {
        user.answer("Confirma Duplicação", "Sim");
        EXPECT_TRUE(duplicate(number, 0));
        return loaded(DMFATURA.TBFATURPED.integer("NUMEROPED")).campVALCOMIPED;
    };
    EXPECT_EQ(commissionOfCopy(own), 60);
    EXPECT_EQ(commissionOfCopy(gone), 60) << "its quote was deleted, or went to the history";
    EXPECT_EQ(commissionOfCopy(allOfIt), 150);
    EXPECT_EQ(commissionOfCopy(typed), 30);
    EXPECT_EQ(commissionOfCopy(quoted), 40);
    EXPECT_EQ(commissionOfCopy(DMFATURA.TBFATURPED.integer("NUMEROPED")), 40);
    EXPECT_TRUE(seekByKey(DMFATURA.TBFATURCTV, {9}) && removeRecord(DMFATURA.TBFATURCTV));
    EXPECT_EQ(commissionOfCopy(quoted), 40) << "it was agreed on, though the quote is deleted";
    EXPECT_EQ(commissionOfCopy(withPrints), 60);  // 5 % of 1200
    for (const int sameSale : {wrong, atItsPrice, stage}) EXPECT_EQ(commissionOfCopy(sameSale), 50);
    EXPECT_EQ(commissionOfCopy(DMFATURA.TBFATURPED.integer("NUMEROPED")), 50);  // the last stage

    // Another salesman finishes the work. He has agreed on nothing.
    company.add("FATURVEN", {{"CODIGOVEN", "V2"}, {"COMISVEN", 3}});
    const int last = DMFATURA.TBFATURPED.integer("NUMEROPED");
    EXPECT_TRUE(alter(last, "TFRMPEDINCALTSERVICOS", [&] {
        user.type("TXTCODVENPED", "V2");
        user.press("BTNOK");
    }));
    EXPECT_EQ(loaded(last).campVALCOMIPED, 30);
}

TEST_F(StoredOrders, OrderOfAQuoteWaitsForItsProduction) {
    TmanFATURPED order = goodsOrder();
    order.campORIGEMPED = "C";
    order.campNUMCOTPED = 9;
    saved(order);
    company.add("FATURCTV", {{"NUMCOTCTV", 9}});
    for (const char* inProduction : {"P", "D"}) {
        change("FATURCTV", {9}, {{"SITUACTV", inProduction}});
        user.answer("AINDA ESTÁ EM PRODUÇÃO");
        EXPECT_FALSE(OrderEntry().FATURPED_INCALT(fmALTERACAO));
    }
    change("FATURCTV", {9}, {{"SITUACTV", "F"}});
    const auto look = [&] {
        user.answer("gerado a partir de uma Cotação", "Sim");
        alter(1, "TFRMPEDINCALTPRODUTOS", [&] {
            EXPECT_FALSE(isEnabled("TXTNUMCOTPED"));
            user.press("BTNCANCELA");
        });
    };
    look();
    // The clean-up moves billed quotes to the history.
    EXPECT_TRUE(removeRecord(DMFATURA.TBFATURCTV));
    company.add("FATURHCT", {{"NUMCOTCTV", 9}});
    look();
}

TEST_F(StoredOrders, DuplicateIsANewOrderOfThisMonth) {
    TmanFATURPED order = serviceOrder(100);
    order.KTBPEDSERVICOS[0].PEM_TBDESCRMATSER = {"ALUGUEL 03/2026"};
    order.campPREREFEPED = "2026/03";
    order.campMESREFFAT = "03/2026";  // from a contract run
    issued(saved(order), 77);
    change("FATURPED", {1},
           {{"RECNFEPED", "123"}, {"NUMNFEPED", 5}, {"NFFAZREFE", 80}, {"DTFAZREFE", QDate(2026, 3, 9)}});
    znGERAL.DATADIA = QDate(2026, 4, 2);

    user.answer("Novo No. do Pedido: 1", "Sim");
    user.answer("JÁ EXISTENTE");
    EXPECT_FALSE(duplicate(1, 1));
    user.answer("Novo No. do Pedido: Sequencial", "Sim");
    EXPECT_TRUE(duplicate(1, 0));
    EXPECT_EQ(DMFATURA.TBFATURPED.integer("NUMEROPED"), 2);
    EXPECT_EQ(rows("FATURPED", "ORIGEMPED SITUAPED NUMNFPED RECNFEPED PREREFEPED"),
              "D|S|77|123|2026/03;P|N|0||2026/04");
    EXPECT_EQ(loaded(2).KTBPEDSERVICOS[0].PEM_TBDESCRMATSER, QStringList{"ALUGUEL 04/2026"});
    EXPECT_EQ(loaded(2).campMESREFFAT, "04/2026");
    EXPECT_EQ(loaded(2).campNFFAZREFE, 0);
    EXPECT_EQ(loaded(2).campVECTOPED, QDate(2026, 5, 2));
    EXPECT_EQ(Installation::count("CONTACOM"), 2);
}

// The customer wants another text, and early in April still another one.
TEST_F(StoredOrders, DuplicateOfACancelledOrderIsForTheSameMonth) {
    TmanFATURPED order = serviceOrder(100);
    order.KTBPEDSERVICOS[0].PEM_TBDESCRMATSER = {"VIGILÂNCIA 03/2026"};
    order.campPREREFEPED = "2026/03";
    order.campMESREFFAT = "03/2026";
    order.campDBASFATPED = QDate(2026, 4, 1);
    order = issued(saved(order), 77);
    ASSERT_TRUE(cancelIssuedOrder(order));
    for (const QDate today : {znGERAL.DATADIA, QDate(2026, 4, 2)}) {
        znGERAL.DATADIA = today;
        user.answer("Confirma Duplicação", "Sim");
        EXPECT_TRUE(duplicate(1, 0));
    }
    EXPECT_EQ(loaded(3).KTBPEDSERVICOS[0].PEM_TBDESCRMATSER, QStringList{"VIGILÂNCIA 03/2026"});
    // By then the first copy is owed under the reference.
    EXPECT_EQ(rows("FATURPED", "MESREFFAT PREREFEPED DATAPED DBASFATPED"),
              "03/2026|2026/03|05/03/2026|01/04/2026;03/2026|2026/03|05/03/2026|01/04/2026;"
              "03/2026||02/04/2026|02/04/2026");
}

// Until that day is over. Goods are paid with the month in which they are delivered again.
TEST_F(StoredOrders, DuplicateOfCancelledWorkIsPaidWithItsMonth) {
    company.add("FATURTCP",
                {{"CODIGOTCP", "MES"}, {"TIPOTCP", "M"}, {"TOTPARCTCP", 1}, {"CONDTCP", packDays({10})}});
    for (const bool isWork : {true, false}) {
        znGERAL.DATADIA = QDate(2026, 3, 31);
        TmanFATURPED order = isWork ? serviceOrder(100) : goodsOrder();
        order.campCODTCPPED = "MES";
        order.campDBASFATPED = znGERAL.DATADIA;
        order = issued(saved(order), isWork ? 77 : 78);
        ASSERT_TRUE(cancelIssuedOrder(order));
        for (const QDate today : {QDate(2026, 4, 2), QDate(2026, 4, 11)}) {
            znGERAL.DATADIA = today;
            user.answer("Confirma Duplicação", "Sim");
            EXPECT_TRUE(duplicate(order.campNUMEROPED, 0));
        }
    }
    EXPECT_EQ(rows("FATURPED", "VECTOPED"),
              "10/04/2026;10/04/2026;10/05/2026;10/04/2026;10/05/2026;10/05/2026");
}

// Its customer may have been a wrong one. Days count from the new note, and so do instalments of which one is
// over.
TEST_F(StoredOrders, CancelledWorkThatPassesOnIsDueByTheTermsOfWhoeverHasIt) {
    const auto addTerms = [this](const char* code, const char* kind, const InstalmentDays& days) {
        company.add("FATURTCP", {{"CODIGOTCP", code},
                                 {"TIPOTCP", kind},
                                 {"TOTPARCTCP", days[1] != 0 ? 2 : 1},
                                 {"CONDTCP", packDays(days)}});
    };
    addTerms("MES", "M", {10});
    addTerms("2M", "M", {1, 40});
    addTerms("28", "D", {28});
    const auto copyOfCancelled = [this](const char* terms, int note, int quote = 0) {
        znGERAL.DATADIA = QDate(2026, 3, 5);
        TmanFATURPED order = serviceOrder(100);
        order.campCODTCPPED = terms;
        order.campNUMCOTPED = quote;
        order.campDBASFATPED = znGERAL.DATADIA;
        order = issued(saved(order), note);
        EXPECT_TRUE(cancelIssuedOrder(order));
        znGERAL.DATADIA = QDate(2026, 4, 2);
        user.answer("Confirma Duplicação", "Sim");
        EXPECT_TRUE(duplicate(order.campNUMEROPED, 0));
        return DMFATURA.TBFATURPED.integer("NUMEROPED");
    };
    const auto dueFor = [this](int copy, const char* terms) {
        change("CONTACLI", {"C2"}, {{"CODTCPCLI", terms}});
        EXPECT_TRUE(alter(copy, "TFRMPEDINCALTSERVICOS", [&] {
            user.type("TXTCODCLIPED", "C2");
            if (loaded(copy).campNUMCOTPED == 0) user.type("TXTCODTCPPED", terms);
            user.press("BTNOK");
        }));
        return loaded(copy).campVECTOPED;
    };
    for (const int copy : {copyOfCancelled("MES", 77), copyOfCancelled("28", 78)}) {
        EXPECT_EQ(dueFor(copy, "28"), QDate(2026, 4, 30)) << copy;
        EXPECT_EQ(dueFor(copy, "MES"), QDate(2026, 4, 10)) << copy;
        EXPECT_EQ(dueFor(copy, "2M"), QDate(2026, 6, 9)) << copy;
    }
    company.add(
        "FATURCTV",
        {{"NUMCOTCTV", 7}, {"SITUACTV", "A"}, {"CODCLICTV", "C2"}, {"CODTCPCTV", "28"}, {"CONTEUDCTV", "S"}});
    change("CONTACLI", {"C1"}, {{"CODTCPCLI", "MES"}});
    EXPECT_EQ(dueFor(copyOfCancelled("MES", 79, 7), "MES"), QDate(2026, 4, 30));
}

// Or its note would prove the export of the last plates once more, and that of the next ones to nobody.
TEST_F(StoredOrders, DuplicateOfAnExportNamesTheNoteOfTheReceivedGoodsOnlyInPlaceOfACancelledOne) {
    addCfop("7.501");
    change("CONTACLI", {"C1"}, {{"ESTADOCLI", "EX"}});
    const QString key = "35240511222333000181550010000012341070012342";
    TmanFATURPED order = goodsOrder();
    order.campCODFISPED1 = order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "7.501";
    order.campLOCEXTPED = "SANTOS";
    order.campESTEXTPED = "SP";
    order.campDATEXTPED = znGERAL.DATADIA;
    order.campDESTMERPED = "S";
    order.campIDEREFEPED = key;
    order = issued(saved(order), 77);
    user.answer("a nota com que os produtos vieram para exportação.", "Sim");
    user.answer("FALTA A CHAVE DA NOTA COM QUE OS PRODUTOS VIERAM");
    EXPECT_TRUE(duplicate(1, 0));
    ASSERT_TRUE(cancelIssuedOrder(order));
    user.answer("Confirma Duplicação", "Sim");
    EXPECT_TRUE(duplicate(1, 0));
    EXPECT_EQ(loaded(2).campIDEREFEPED, "");
    EXPECT_EQ(loaded(3).campIDEREFEPED, key);
}

// It takes the place of the cancelled one, for which he has paid a part.
TEST_F(StoredOrders, DuplicateOfACancelledOrderIsPaidWithTheSameAdvance) {
    company.add("CONTACOM", {{"CLIFORCOM", "C1"},
                             {"REFECOM", "SINAL"},
                             {"TIPOCOMCOM", "R"},
                             {"SITUACOM", "T"},
                             {"VALTITCZ", 1200},
                             {"VALLIQCZ", 1200}});
    company.add("FATURCTV", {{"NUMCOTCTV", 9}, {"PREREFECTV", "SINAL"}, {"SITUACTV", "F"}});
    TmanFATURPED goods = goodsOrder(), services = serviceOrder(500);  // 1100.00
    goods.campPREREFEPED = "SINAL";
    services.campPREREFEPED = "SINAL-S";
    for (TmanFATURPED* order : {&goods, &services}) {
        order->campORIGEMPED = "C";
        order->campNUMCOTPED = 9;
        issued(saved(*order), 77);
    }
    const QString owed = rows("CONTACOM", "VALTITCZ");
    EXPECT_EQ(owed, "1200;400");
    for (const char* left : {"1.100,00", "1.200,00"}) user.answer(QString("Saldo (R$): ") + left);
    for (const int number : {1, 2}) {
        TmanFATURPED order = loaded(number);
        ASSERT_TRUE(cancelIssuedOrder(order));
    }
    for (const int number : {1, 2}) {
        user.answer("Referência Compromisso: SINAL", "Sim");
        EXPECT_TRUE(duplicate(number, 0));
    }
    EXPECT_EQ(rows("CONTACOM", "VALTITCZ"), owed);
}

// Also under the name of its titles, where nobody has typed a reference.
TEST_F(StoredOrders, DuplicateOfAnOrderThatWasPaidWhileItWasCancelledIsPaid) {
    const struct {
        const char *typed, *terms, *paid, *reference;
        double owed;
    } cases[] = {{"PED", "1X", "PED", "PED", 0},
                 {"", "1X", "M55-000077", "M55-000077", 0},
                 {"", "2X", "M55000077-02/01", "M55000077-02", 550}};
    for (const auto& [typed, terms, paid, reference, owed] : cases) {
        SCOPED_TRACE(paid);
        TmanFATURPED order = goodsOrder();
        order.campPREREFEPED = typed;
        order.campCODTCPPED = terms;
        order = issued(saved(order), 77);
        change("CONTACOM", {"C1", paid}, {{"SITUACOM", "T"}});
        user.answer(QString("próximo pedido com a referência %1.").arg(reference));
        ASSERT_TRUE(cancelIssuedOrder(order));
        user.answer(QString("Referência Compromisso: ") + reference, "Sim");
        EXPECT_TRUE(duplicate(order.campNUMEROPED, 0));
        order = issued(loaded(order.campNUMEROPED + 1), 78);
        double open = 0;
        for (const QString& title : rows("CONTACOM", "SITUACOM VALTITCZ").split(';'))
            if (title.startsWith("A|")) open += title.mid(2).toDouble();
        EXPECT_EQ(open, owed);
    }
}

// The list has risen since, or the discount was approved. Any further copy is another sale.
TEST_F(StoredOrders, DuplicateOfACancelledOrderNeedsNoApprovalForItsPrices) {
    company.change("FATURINS", {{"DESMAXINS", 10}});
    for (const auto& [price, list, code] : {std::tuple(100, 120, "S"), {80, 100, "A"}}) {
        TmanFATURPED order = goodsOrder({});
        addProduct(order, "A7", 10, price);
        const int number = saved(order).campNUMEROPED;
        change("FATURPED", {number}, {{"CODDESPED", code}});
        change("ESTOQMAT", {"A7"}, {{"PRECOVEN", list}});
        order = issued(loaded(number), 77);
        ASSERT_TRUE(cancelIssuedOrder(order));
        for (const char* ofCopy : {code, "F"}) {
            user.answer("Confirma Duplicação", "Sim");
            EXPECT_TRUE(duplicate(number, 0));
            EXPECT_EQ(DMFATURA.TBFATURPED.text("CODDESPED"), ofCopy) << price;
        }
        change("ESTOQMAT", {"A7"}, {{"PRECOVEN", 100}});
    }
}

TEST_F(StoredOrders, DuplicateOfACancelledDeliveryIsOneOfTheSameQuote) {
    ASSERT_TRUE(GRAVAFLAG(flg13QTDNAODIS, "B"));
    company.add("FATURCTV", {{"NUMCOTCTV", 9}, {"SITUACTV", "A"}, {"FLAG_CTV", " S"}});
    company.add("FATURPEM", {{"NUMPEDPEM", 9}, {"TIPODOCPEM", "C"}, {"CODMATPEM", "A7"}, {"QTDITEPEM", 10}});
    change("ESTOQMAT", {"A7"}, {{"QTDEANT", 10}, {"QTDEATU", 10}, {"QTDEJACOT", -10}});
    TmanFATURPED order = goodsOrder();
    order.campNUMCOTPED = 9;
    order = issued(saved(order), 77);
    ASSERT_TRUE(cancelIssuedOrder(order));
    // The customer has refused it, as his purchase order was missing.
    change("FATURPEM", {9, "C", "A7"}, {{"CUSUNIPEM", 95}, {"NUMPCOPEM", "4711"}, {"ITEMPCOPEM", 1}});
    for (const auto& [model, situation] : {std::pair{1, "A"}, {2, "P"}}) {
        if (*situation == 'P') {  // what is being made for it is held by nobody, and was never in stock
            change("FATURCTV", {9}, {{"SITUACTV", situation}});
            change("ESTOQMAT", {"A7"}, {{"QTDEJACOT", 0}});
            ASSERT_TRUE(GRAVAFLAG(flg13QTDNAODIS, "N"));
        }
        user.answer(QString("Pedido selecionado: %1").arg(model), "Sim");
        if (model == 1) user.answer("A CÓPIA TEM O PEDIDO DE COMPRA QUE A COTAÇÃO TEM AGORA: 4711");
        EXPECT_TRUE(duplicate(model, 0));
        change("FATURPEM", {9, "C", "A7"}, {{"NUMPCOPEM", "4712"}});  // for what is ordered from now on
        order = issued(loaded(model + 1), 77 + model);
        EXPECT_EQ(order.KTBPEDPRODUTOS[0].PEM_NUMPCOPEM, "4711");
        EXPECT_EQ(order.campVALMATPED, 1000);
        EXPECT_EQ(figure("FATURPEM", {9, "C", "A7"}, "QTDENTPEM"), 10) << situation;
        EXPECT_EQ(figure("ESTOQMAT", {"A7"}, "QTDEJACOT"), 0) << situation;
        ASSERT_TRUE(cancelIssuedOrder(order));
    }
}

TEST_F(StoredOrders, DuplicateOfACancelledDeliveryHasTheFreightThatNoLaterOneHasCharged) {
    int quote = 10, note = 0;
    const auto deliver = [&](double freight) {
        TmanFATURPED order = goodsOrder();
        order.campNUMCOTPED = quote;
        order.campVALFREPED = freight;
        return issued(saved(order), ++note);
    };
    for (const auto& [cancelled, before, since, copied] :
         {std::tuple{50, 0, 50, 0}, {80, 0, 50, 30}, {20, 30, 0, 20}, {70, 60, 0, 70}, {20, 0, 30, 20}}) {
        company.add("FATURCTV",
                    {{"NUMCOTCTV", ++quote}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}, {"VALFRECTV", 50}});
        TmanFATURPED order = deliver(cancelled);
        deliver(before);
        znGERAL.DATADIA = znGERAL.DATADIA.addDays(1);
        ASSERT_TRUE(cancelIssuedOrder(order));
        deliver(since);
        user.answer("Confirma Duplicação", "Sim");
        if (copied != cancelled) user.answer(QString("Na cópia: %1,00").arg(copied));
        EXPECT_TRUE(duplicate(order.campNUMEROPED, 0));
        EXPECT_EQ(DMFATURA.TBFATURPED.number("VALFREPED"), copied) << cancelled << " " << before;
    }
    // The order that had the freight was deleted, or only cancelled, and may be copied, too.
    for (const auto& [isDeleted, copied] : {std::pair{true, 50}, {false, 0}}) {
        company.add("FATURCTV",
                    {{"NUMCOTCTV", ++quote}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}, {"VALFRECTV", 50}});
        TmanFATURPED charged = goodsOrder();
        charged.campNUMCOTPED = quote;
        charged.campVALFREPED = 50;
        charged = saved(charged);
        TmanFATURPED other = deliver(0);
        if (!isDeleted) charged = issued(charged, ++note);
        ASSERT_TRUE((isDeleted ? deleteOpenOrder(charged) : cancelIssuedOrder(charged)) &&
                    cancelIssuedOrder(other));
        user.answer("Confirma Duplicação", "Sim");
        EXPECT_TRUE(duplicate(other.campNUMEROPED, 0));
        EXPECT_EQ(DMFATURA.TBFATURPED.number("VALFREPED"), copied);
    }
    // The quote was altered to its rest, which has a freight of its own, and billed on the same day. Both
    // notes have to be made anew, and the last copy is one too many.
    company.add("FATURCTV",
                {{"NUMCOTCTV", ++quote}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}, {"VALFRECTV", 50}});
    TmanFATURPED first = deliver(50);
    change("FATURPED", {first.campNUMEROPED}, {{"DATAALT", znGERAL.DATADIA}});
    change("FATURCTV", {quote},
           {{"SITUACTV", "F"},
            {"VALFRECTV", 30},
            {"NUMPEDCTV", first.campNUMEROPED + 1},
            {"DATAALT", znGERAL.DATADIA.addDays(1)}});
    TmanFATURPED rest = deliver(30);
    ASSERT_TRUE(cancelIssuedOrder(rest));
    const auto copy = [&](int number, double expected) {
        user.answer("Confirma Duplicação", "Sim");
        if (expected == 0) user.answer("Na cópia: 0,00");
        EXPECT_TRUE(duplicate(number, 0));
        EXPECT_EQ(DMFATURA.TBFATURPED.number("VALFREPED"), expected) << number;
        return issued(loaded(DMFATURA.TBFATURPED.integer("NUMEROPED")), ++note);
    };
    TmanFATURPED again = copy(rest.campNUMEROPED, 30);
    ASSERT_TRUE(cancelIssuedOrder(first) && cancelIssuedOrder(again));
    copy(first.campNUMEROPED, 50);
    copy(again.campNUMEROPED, 30);
    copy(rest.campNUMEROPED, 0);

    // A later lorry had taken over the freight of a cancelled one, and was made anew itself.
    company.add("FATURCTV",
                {{"NUMCOTCTV", ++quote}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}, {"VALFRECTV", 50}});
    TmanFATURPED refused = deliver(50);
    ASSERT_TRUE(cancelIssuedOrder(refused));
    TmanFATURPED later = deliver(50);
    ASSERT_TRUE(cancelIssuedOrder(later));
    copy(later.campNUMEROPED, 50);
    copy(refused.campNUMEROPED, 0);

    // One more lorry than quoted went on the day on which the first one's note was made anew.
    company.add("FATURCTV",
                {{"NUMCOTCTV", ++quote}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}, {"VALFRECTV", 50}});
    TmanFATURPED wrong = deliver(50), oneMore = goodsOrder();
    oneMore.campNUMCOTPED = quote;
    oneMore.campVALFREPED = 50;
    oneMore.campORIGENSPED = withQuoted(oneMore.campORIGENSPED, {Quoted::FreightMode});
    issued(saved(oneMore), ++note);
    ASSERT_TRUE(cancelIssuedOrder(wrong));
    copy(wrong.campNUMEROPED, 50);

    // Of two lorries with goods that were billed in advance, each has its own IPI here, for the base of the ICMS.
    addCfop("5.117", {{"MATBASFFIS", "N"}});
    company.add("FATURCTV", {{"NUMCOTCTV", ++quote}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}});
    const auto fetch = [&](double ipi) {
        TmanFATURPED order = goodsOrder();
        order.campNUMCOTPED = quote;
        order.campCODFISPED1 = order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "5.117";
        order.campVALFREPED = ipi;
        return issued(saved(order), ++note);
    };
    TmanFATURPED lorry = fetch(70);
    fetch(20);
    ASSERT_TRUE(cancelIssuedOrder(lorry));
    copy(lorry.campNUMEROPED, 70);
}

// The customer wants no more of it. Of what he has, one note is cancelled, and the other takes its freight
// over.
TEST_F(StoredOrders, DeliveriesOfAQuoteThatWasCalledOffStayItsOwn) {
    company.add("FATURCTV", {{"NUMCOTCTV", 9}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}, {"VALFRECTV", 50}});
    company.add("FATURPEM", {{"NUMPEDPEM", 9}, {"TIPODOCPEM", "C"}, {"CODMATPEM", "A7"}, {"QTDITEPEM", 90}});
    const auto deliver = [](double freight) {
        TmanFATURPED order = goodsOrder();
        order.campNUMCOTPED = 9;
        order.campVALFREPED = freight;
        return saved(order);
    };
    TmanFATURPED first = issued(deliver(50), 1);
    const int second = deliver(0).campNUMEROPED;
    change("FATURCTV", {9}, {{"SITUACTV", "B"}});
    ASSERT_TRUE(cancelIssuedOrder(first));
    EXPECT_TRUE(alter(second, "TFRMPEDINCALTPRODUTOS", [&] { user.press("BTNOK"); }));
    EXPECT_EQ(loaded(second).campVALFREPED, 50);
    user.answer("Confirma Duplicação", "Sim");
    user.answer("Na cópia: 0,00");
    EXPECT_TRUE(duplicate(first.campNUMEROPED, 0));
    EXPECT_EQ(rows("FATURPED", "NUMCOTPED VALFREPED"), "9|50;9|50;9|0");
}

// The next delivery is often a copy of the last one.
TEST_F(StoredOrders, DuplicateOfADeliveryIsDeliveredAsItsQuoteSaysByNow) {
    company.add("FATURTRA", {{"CODTRANS", "T2"}});
    company.add("FATURCTV", {{"NUMCOTCTV", 9}, {"CODCLICTV", "C1"}, {"SITUACTV", "A"}});
    company.add("FATURPEM", {{"NUMPEDPEM", 9}, {"TIPODOCPEM", "C"}, {"CODMATPEM", "A7"}, {"QTDITEPEM", 90}});
    const auto review = [](const char* mode, const char* carrier, const char* destination,
                           const char* remark) {
        const QString flags = withFlag(withFlag({}, flg03DESTMERCTV, destination), flg20a25ORIGENS,
                                       withOrigin({}, Brought::Carrier, Origin::Typed));
        change("FATURCTV", {9}, {{"CODFRETCTV", mode}, {"CODTRANCTV", carrier}, {"FLAG_CTV", flags}});
        ASSERT_TRUE(FATUROPE_GRAVAITEM({9, opeCTV_OBSERVACAOdoFISCO}, {remark}));
    };
    for (const auto& [number, mode, carrier, remark, copied] :
         {std::tuple{1, "1", "T1", "LOTE 1", "2 T2 S LOTE 2"}, {3, "4", "", "DOCA 5", "2 T2 S DOCA 5"}}) {
        review(mode, carrier, "N", "LOTE 1");
        TmanFATURPED order = goodsOrder();
        order.campNUMCOTPED = 9;
        order.campCODFRETPED = mode;
        order.campCODTRANPED = carrier;
        order.campDESTMERPED = "N";
        order.KTBOBSPEDFISCO = {remark};
        saved(order);
        review("2", "T2", "S", "LOTE 2");
        user.answer("Confirma Duplicação", "Sim");
        user.answer("A cópia é mais uma entrega da cotação ?", "Sim");
        EXPECT_TRUE(duplicate(number, 0));
        const TmanFATURPED copy = loaded(number + 1);
        EXPECT_EQ(
            (QStringList{copy.campCODFRETPED, copy.campCODTRANPED, copy.campDESTMERPED} + copy.KTBOBSPEDFISCO)
                .join(' '),
            copied);
    }
}

// He has fetched the first part himself.
TEST_F(StoredOrders, DuplicateOfADeliveryWithoutTransportLeavesWithTheQuotedFreight) {
    company.add("FATURCTV", {{"NUMCOTCTV", 9},
                             {"CODCLICTV", "C1"},
                             {"SITUACTV", "A"},
                             {"CODFRETCTV", "1"},
                             {"CODTRANCTV", "T1"},
                             {"VALFRECTV", 50}});
    company.add("FATURPEM", {{"NUMPEDPEM", 9}, {"TIPODOCPEM", "C"}, {"CODMATPEM", "A7"}, {"QTDITEPEM", 90}});
    TmanFATURPED order = goodsOrder();
    order.campNUMCOTPED = 9;
    order.campCODFRETPED = "9";
    order.campCODTRANPED = "";
    saved(order);
    user.answer("Confirma Duplicação", "Sim");
    user.answer("A cópia é mais uma entrega da cotação ?", "Sim");
    user.answer("A CÓPIA COBRA TUDO O QUE FALTA DAS DESPESAS ACESSÓRIAS");
    EXPECT_TRUE(duplicate(1, 0));
    EXPECT_EQ(rows("FATURPED", "CODTRANPED VALFREPED"), "|0;T1|50");
    EXPECT_EQ(loaded(2).campCODFRETPED, "1");
}

// The customer has had a forwarder since.
TEST_F(StoredOrders, WhatWasQuotedWithTheCompanysOwnLorryLeavesWithIt) {
    company.add("FATURTRA", {{"CODTRANS", "T2"}, {"PLACATRA", "ABC1234"}, {"ESTPLACTRA", "SP"}});
    change("CONTACLI", {"C1"}, {{"CODTRACLI", "T1"}});
    const QString flags = withFlag({}, flg20a25ORIGENS, withOrigin({}, Brought::Carrier, Origin::Register));
    company.add("FATURCTV", {{"NUMCOTCTV", 9},
                             {"CODCLICTV", "C1"},
                             {"SITUACTV", "A"},
                             {"CODFISCTV", "5.102"},
                             {"CODTRANCTV", "T2"},
                             {"FLAG_CTV", flags}});
    company.add(
        "FATURPEM",
        {{"NUMPEDPEM", 9}, {"TIPODOCPEM", "C"}, {"CODMATPEM", "A7"}, {"QTDITEPEM", 90}, {"CUSUNIPEM", 100}});
    for (const char* mode : {"4", "1"}) {
        change("FATURCTV", {9}, {{"CODFRETCTV", mode}});
        deliverQuoted("A7||1||");
        change("CONTACLI", {"C1"}, {{"CODTRACLI", "T1"}});
    }
    EXPECT_EQ(rows("FATURPED", "CODTRANPED PLACAPED"), "T2|ABC1234;T1|");
}

// From then on he pays in two instalments, by another means.
TEST_F(StoredOrders, DuplicateOfADeliveryIsPaidAsItsQuoteSaysByNow) {
    company.add("FATURCTV",
                {{"NUMCOTCTV", 9}, {"CODCLICTV", "C1"}, {"SITUACTV", "A"}, {"CODFISCTV", "5.102"}});
    company.add(
        "FATURPEM",
        {{"NUMPEDPEM", 9}, {"TIPODOCPEM", "C"}, {"CODMATPEM", "A7"}, {"QTDITEPEM", 90}, {"CUSUNIPEM", 100}});
    change("FATURCTV", {9}, {{"CODTCPCTV", "1X"}, {"INFPAGCTV", "15"}});
    deliverQuoted("A7||10||");
    change("FATURCTV", {9}, {{"CODTCPCTV", "2X"}, {"INFPAGCTV", "17"}});
    user.answer("Confirma Duplicação", "Sim");
    user.answer("A cópia é mais uma entrega da cotação ?", "Sim");
    EXPECT_TRUE(duplicate(1, 0));
    EXPECT_EQ(rows("FATURPED", "CODTCPPED INFPAGPED TOTPARCPED"), "1X|15|1;2X|17|2");
}

// A quote waits for two weeks, and then the next car gets the same tyres.
TEST_F(StoredOrders, WhoCopiesWhatWasQuotedReadsWhichListPricesHaveChangedSince) {
    company.add("FATURCTV",
                {{"NUMCOTCTV", 9}, {"CODCLICTV", "C1"}, {"SITUACTV", "A"}, {"CODFISCTV", "5.102"}});
    for (const auto& [product, by, price] :
         {std::tuple{"A7", kUsual, 100}, {"M3", kTyped, 100}, {"Z1", kUsual, 90}})
        company.add("FATURPEM", {{"NUMPEDPEM", 9},
                                 {"TIPODOCPEM", "C"},
                                 {"CODMATPEM", product},
                                 {"QTDITEPEM", 10},
                                 {"CUSDIGPEM", 100},
                                 {"CUSUNIPEM", price},
                                 {"FLAG_PEM", withFlag({}, flg13a15INFORMADOS, QString(by))}});
    deliverQuoted("A7||10||M3||10||Z1||10||");
    user.answer("Confirma Duplicação", "Não");
    EXPECT_FALSE(duplicate(1, 0));
    EXPECT_FALSE(user.messages().last().contains("mudaram")) << "a discount is no change";
    for (const char* product : {"A7", "M3", "Z1"}) change("ESTOQMAT", {product}, {{"PRECOVEN", 105}});
    user.answer("mudaram desde então: A7, Z1.\nPelos de hoje custaria 95,00 a mais.", "Não");
    EXPECT_FALSE(duplicate(1, 0));
    change("FATURPEM", {9, "C", "A7"}, {{"QTDITEPEM", 20}});
    user.answer("Confirma Duplicação", "Não");
    EXPECT_FALSE(duplicate(1, 0));
    EXPECT_FALSE(user.messages().last().contains("mudaram")) << "the rest is delivered as quoted";
}

TEST_F(StoredOrders, SecondDuplicateOfACancelledDeliveryIsAnotherSaleIfTheClerkSaysSo) {
    company.add("FATURCTV", {{"NUMCOTCTV", 9}, {"CODCLICTV", "C1"}, {"SITUACTV", "A"}, {"VALFRECTV", 50}});
    company.add("FATURPEM", {{"NUMPEDPEM", 9}, {"TIPODOCPEM", "C"}, {"CODMATPEM", "A7"}, {"QTDITEPEM", 10}});
    TmanFATURPED order = goodsOrder({{"A7", 10.3333}});  // more than was quoted
    order.campNUMCOTPED = 9;
    order.campVALFREPED = 50;
    order = issued(saved(order), 77);
    ASSERT_TRUE(cancelIssuedOrder(order));
    for (const char* answer : {"", "Não", "Sim"}) {
        user.answer("Confirma Duplicação", "Sim");
        if (*answer) user.answer("A7: 0,000 (a cópia leva 10,333)", answer);
        if (*answer == 'S') user.answer("Na cópia: 0,00");
        EXPECT_TRUE(duplicate(1, 0));
    }
    EXPECT_EQ(rows("FATURPED", "NUMCOTPED VALFREPED"), "9|50;9|50;0|50;9|0");
}

// One that billed it in advance, and a return.
TEST_F(StoredOrders, DuplicateOfACancelledNoteThatDeliveredNothingIsForItsQuoteUnasked) {
    addCfop("1.202", {{"OPERAFIS", "D"}, {"MATBASFFIS", "-"}, {"CSTPISFIS", "98"}, {"CSTFINFIS", "98"}});
    addCfop("5.922", {{"OPERAFIS", "O"}, {"FLAGTBFIS", QString(10, ' ') + "N"}});
    company.add("FATURCTV", {{"NUMCOTCTV", 9}, {"CODCLICTV", "C1"}, {"SITUACTV", "A"}});
    company.add("FATURPEM", {{"NUMPEDPEM", 9}, {"TIPODOCPEM", "C"}, {"CODMATPEM", "A7"}, {"QTDITEPEM", 10}});
    for (const char* cfop : {"5.922", "5.102", "1.202"}) {
        TmanFATURPED order = goodsOrder();
        order.campNUMCOTPED = 9;
        order.campCODFISPED1 = order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = cfop;
        order.KTBPEDPRODUTOS[0].PEM_ISMOVESTPEM = order.campCODFISPED1 != "5.922";
        if (*cfop == '1') makeReturn(order, cfop, 2);
        order.campTIPONFPED = *cfop == '1' ? "E" : "S";
        order = saved(order);
        issued(order, order.campNUMEROPED);
    }
    for (const int note : {3, 1}) {
        TmanFATURPED order = loaded(note);
        ASSERT_TRUE(cancelIssuedOrder(order));
        user.answer("Confirma Duplicação", "Sim");
        EXPECT_TRUE(duplicate(note, 0));
        EXPECT_EQ(DMFATURA.TBFATURPED.integer("NUMCOTPED"), 9) << note;
    }
}

// All have reached the customer. What is sold neither from there nor from the stock is still to be billed.
TEST_F(StoredOrders, DuplicateOfASaleOfLentGoodsIsForTheQuoteThatHasLentThem) {
    addCfop("5.908", {{"DEPCPARFIS", "02"}, {"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    company.add("FATURCTV", {{"NUMCOTCTV", 9}, {"CODCLICTV", "C1"}, {"SITUACTV", "A"}, {"VALFRECTV", 50}});
    company.add("FATURPEM", {{"NUMPEDPEM", 9}, {"TIPODOCPEM", "C"}, {"CODMATPEM", "A7"}, {"QTDITEPEM", 13}});
    TmanFATURPED loan = goodsOrder(), sale = goodsOrder({{"A7", 4}}), others = goodsOrder({{"A7", 3}});
    loan.campNUMCOTPED = sale.campNUMCOTPED = others.campNUMCOTPED = 9;
    loan.campCODFISPED1 = "5.908";
    sale.campVALFREPED = 50;
    sale.KTBPEDPRODUTOS[0].PEM_CODTDEPEM = "02";
    issued(saved(loan), 77);
    sale = issued(saved(sale), 78);
    issued(saved(others), 79);
    for (const auto& [left, freight] :
         {std::pair{"A7: 6,000", ""}, {"", ""}, {"A7: 2,000 (a cópia leva 4,000)", "Na cópia: 0,00"}}) {
        if (!*left) ASSERT_TRUE(cancelIssuedOrder(sale));
        user.answer("Confirma Duplicação", "Sim");
        if (*left) user.answer(left, "Sim");
        if (*freight) user.answer(freight);
        EXPECT_TRUE(duplicate(2, 0));
    }
    EXPECT_EQ(rows("FATURPED", "NUMCOTPED VALFREPED"), "9|0;9|50;9|0;9|0;9|50;9|0");
}

// Nobody was at home. The goods go out again in the same run of notes in which their return is sent.
TEST_F(StoredOrders, DuplicateOfADeliveryThatIsComingBackIsForItsQuoteAndHasTheFreight) {
    addReturnCfop("1.202");
    company.add("FATURCTV", {{"NUMCOTCTV", 9}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}, {"VALFRECTV", 50}});
    company.add("FATURPEM", {{"NUMPEDPEM", 9}, {"TIPODOCPEM", "C"}, {"CODMATPEM", "A7"}, {"QTDITEPEM", 10}});
    TmanFATURPED order = goodsOrder();
    order.campNUMCOTPED = 9;
    order.campVALFREPED = 50;
    issued(saved(order), 77);
    TmanFATURPED back = goodsOrder();
    back.campNUMCOTPED = 9;
    back.campVALFREPED = 50;
    back.campTIPONFPED = "E";
    makeReturn(back, "1.202", 77);
    saved(back);
    user.answer("Confirma Duplicação", "Sim");
    user.answer("A7: 10,000\n", "Sim");
    EXPECT_TRUE(duplicate(1, 0));
    EXPECT_EQ(rows("FATURPED", "NUMCOTPED VALFREPED"), "9|50;9|50;9|50");
    user.answer("Confirma Duplicação", "Sim");
    EXPECT_TRUE(duplicate(1, 0));
    EXPECT_EQ(DMFATURA.TBFATURPED.integer("NUMCOTPED"), 0) << "that has all of it by now";

    // He has kept the goods after all, and has paid their freight.
    EXPECT_EQ(faultOfExpenses(loaded(3)), "");
    ASSERT_TRUE(deleteOpenOrder(loaded(2)));
    EXPECT_TRUE(faultOfExpenses(loaded(3)).contains("DE 50,00 PARA 0,00"));
}

TEST_F(StoredOrders, WhoGivesUpAReturnIsToldThatADeliveryHasLeftWithItsFreight) {
    addReturnCfop("1.202");
    constexpr int kWaits = 7, kHasLeft = 8, kReturnHasLeft = 9;
    for (const int quote : {kWaits, kHasLeft, kReturnHasLeft}) {
        company.add("FATURCTV",
                    {{"NUMCOTCTV", quote}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}, {"VALFRECTV", 50}});
        const auto withFreight = [quote] {
            TmanFATURPED order = goodsOrder();
            order.campNUMCOTPED = quote;
            order.campVALFREPED = 50;
            return order;
        };
        issued(saved(withFreight()), 10 * quote);
        TmanFATURPED back = withFreight();
        back.campTIPONFPED = "E";
        makeReturn(back, "1.202", 10 * quote);
        back = saved(back);
        if (quote == kReturnHasLeft) back = issued(back, 10 * quote + 1);
        const TmanFATURPED next = saved(withFreight());
        if (quote != kWaits) {  // or it is held back
            issued(next, 10 * quote + 2);
            user.answer(QString("COTAÇÃO %1 ESTÁ COBRADO DUAS VEZES: 50,00").arg(quote));
        }
        EXPECT_TRUE(back.campSITUAPED == "S" ? cancelIssuedOrder(back)
                                             : deleteOpenOrder(loaded(back.campNUMEROPED)));
    }
}

TEST_F(StoredOrders, DuplicateOfADeliveryIsTheNextOneOfItsQuoteIfTheClerkSaysSo) {
    company.add("FATURCTV", {{"NUMCOTCTV", 9}, {"CODCLICTV", "C1"}, {"SITUACTV", "A"}, {"FLAG_CTV", " S"}});
    for (const auto& [product, quantity] : {std::pair{"A7", 10}, {"M3", 3}, {"Z1", 3}})
        company.add("FATURPEM", {{"NUMPEDPEM", 9},
                                 {"TIPODOCPEM", "C"},
                                 {"CODMATPEM", product},
                                 {"QTDITEPEM", quantity},
                                 {"CUSUNIPEM", 100}});
    change("ESTOQMAT", {"A7"}, {{"QTDEJACOT", -10}});
    TmanFATURPED order = goodsOrder({{"A7", 4}, {"M3", 1}, {"Z1", 1}});
    order.KTBPEDPRODUTOS[0].PEM_VALDCOMPEM = 20;
    // The prices that the clerk has typed, or taken from a table, stay.
    order.KTBPEDPRODUTOS[1].PEM_CUSDIGPEM = order.KTBPEDPRODUTOS[2].PEM_CUSDIGPEM = 90;
    order.KTBPEDPRODUTOS[2].PEM_INFORMADOS = QString(kOfTable) + QString(3, kUsual);
    order.campNUMCOTPED = 9;
    order.campVALFREPED = 15;  // of its lorry, and proposed for the next one
    issued(saved(order), 77);
    const std::tuple<const char*, const char*, double, int, double> cases[] = {
        {"A7: 6,000\n", "Não", 110, 0, 560},
        {"A7: 6,000\n", "Sim", 110, 9, 620},
        {"A7: 2,000 (a cópia leva 4,000)\n", "Sim", 95, 9, 560},
        {"", "", 95, 0, 560}};
    for (const auto& [left, answer, price, quote, value] : cases) {
        // Reviewed after the first delivery, when the customer's purchase order came, and another colour.
        change("FATURPEM", {9, "C", "A7"},
               {{"CUSUNIPEM", price}, {"NUMPCOPEM", "4711"}, {"ITEMPCOPEM", 1}, {"TOTHISTPEM", 1}});
        ASSERT_TRUE(FATUROPE_GRAVAITEM({9, opeCTV_DESCRICAOdoITEM, "A7"}, {"MESA AZUL"}));
        user.answer("Pedido selecionado: 1", "Sim");
        if (*left) user.answer(QString("ainda tem produtos a entregar:\n") + left, answer);
        if (*left && quote == 0) user.answer("A cópia mantém preços que mudaram desde então: Z1");
        if (quote != 0) user.answer("A CÓPIA TEM O PEDIDO DE COMPRA QUE A COTAÇÃO TEM AGORA: 4711");
        EXPECT_TRUE(duplicate(1, 0));
        const Table& copy = DMFATURA.TBFATURPED;
        const TTKTBPEMSERePRO next = loaded(copy.integer("NUMEROPED")).KTBPEDPRODUTOS[0];
        EXPECT_EQ(next.PEM_NUMPCOPEM, quote != 0 ? "4711" : "");
        EXPECT_EQ(next.PEM_TBDESCRMATSER.contains("MESA AZUL"), quote != 0) << left << answer;
        EXPECT_EQ(copy.integer("NUMCOTPED"), quote) << left << answer;
        EXPECT_EQ(copy.number("VALMATPED") - copy.number("VALDESCPED"), value) << left << answer;
    }
    EXPECT_FALSE(user.messages().join('\n').contains("as despesas da cotação")) << "which has none";
    EXPECT_EQ(figure("ESTOQMAT", {"A7"}, "QTDEJACOT"), 0);

    // The next piece is typed into a copy of the last one's order. But whoever buys that again owes its freight.
    company.add("FATURPEM", {{"NUMPEDPEM", 9}, {"TIPODOCPEM", "C"}, {"CODMATPEM", "B2"}, {"QTDITEPEM", 5}});
    for (const auto& [answer, quote] : {std::pair{"", 0}, {"Sim", 9}}) {
        user.answer("Pedido selecionado: 1", "Sim");
        user.answer("entregar:\nB2: 5,000\nA7: 0,000 (a cópia leva 4,000)\n", answer);
        if (quote == 0) user.answer("A cópia mantém preços que mudaram desde então: Z1");
        if (quote != 0) user.answer("A CÓPIA TEM O PEDIDO DE COMPRA");
        EXPECT_TRUE(duplicate(1, 0));
        EXPECT_EQ(DMFATURA.TBFATURPED.integer("NUMCOTPED"), quote);
    }
}

// A lorry had left before, and the quote was billed for the rest. The order with which that was done was
// lowered to what the next lorry takes, and costs. Then all has left.
TEST_F(StoredOrders, DuplicateOfABilledQuotesOrderTakesTheRestOfItsGoodsAndAdvance) {
    company.add("CONTACOM", {{"CLIFORCOM", "C1"},
                             {"REFECOM", "SINAL"},
                             {"TIPOCOMCOM", "R"},
                             {"SITUACOM", "T"},
                             {"VALLIQCZ", 2966.5}});
    company.add("FATURCTV", {{"NUMCOTCTV", 9},
                             {"CODCLICTV", "C1"},
                             {"SITUACTV", "A"},
                             {"NUMPEDCTV", 2},
                             {"DATAALT", znGERAL.DATADIA.addDays(1)},
                             {"PREREFECTV", "SINAL"},
                             {"VALFRECTV", 50}});
    company.add("FATURPEM", {{"NUMPEDPEM", 9}, {"TIPODOCPEM", "C"}, {"CODMATPEM", "A7"}, {"QTDITEPEM", 20}});
    TmanFATURPED earlier = goodsOrder({{"A7", 15}});
    earlier.campNUMCOTPED = 9;
    earlier.campVALFREPED = 30;
    issued(saved(earlier), 76);
    change("FATURCTV", {9}, {{"SITUACTV", "F"}});
    TmanFATURPED order = goodsOrder();  // 1138.50 with the freight
    order.campORIGEMPED = "C";
    order.campNUMCOTPED = 9;
    order.campPREREFEPED = "SINAL";
    order.campVALFREPED = 35;
    issued(saved(order), 77);
    for (const bool isLeft : {true, false}) {
        const QString ofQuote = isLeft ? "as despesas da cotação de venda 9" : "a cotação de venda 9";
        user.answer("copiado: " + ofQuote + ", o adiantamento SINAL.\nPara substituí-lo, responda Não",
                    "Sim");
        if (isLeft) user.answer("A7: 10,000", "Sim");
        EXPECT_TRUE(duplicate(2, 0));
    }
    EXPECT_EQ(rows("FATURPED", "NUMCOTPED VALFREPED"), "9|30;9|35;9|15;0|35");
    EXPECT_EQ(rows("CONTACOM", "VALTITCZ"), "0;971.5");

    znGERAL.DATADIA = znGERAL.DATADIA.addDays(7);  // who copies it now repeats the sale
    user.answer("copiado: o adiantamento SINAL.", "Sim");
    EXPECT_TRUE(duplicate(2, 0));
    EXPECT_EQ(user.messages().filter("cancele-o primeiro").size(), 2);
}

// The first lorry's note had a mistake, and was made anew after the other 60 had been billed.
TEST_F(StoredOrders, DuplicateOfAnEarlierDeliveryTakesNothingFromTheRestOfItsBilledQuote) {
    company.add("FATURCTV", {{"NUMCOTCTV", 9}, {"CODCLICTV", "C1"}, {"SITUACTV", "A"}, {"VALFRECTV", 50}});
    company.add("FATURPEM", {{"NUMPEDPEM", 9}, {"TIPODOCPEM", "C"}, {"CODMATPEM", "A7"}, {"QTDITEPEM", 100}});
    const auto deliver = [](double quantity, double freight, const char* origin) {
        TmanFATURPED order = goodsOrder({{"A7", quantity}});
        order.campORIGEMPED = origin;
        order.campNUMCOTPED = 9;
        order.campVALFREPED = freight;
        return issued(saved(order), order.campNUMEROPED);
    };
    TmanFATURPED first = deliver(40, 50, "D");
    change("FATURPEM", {9, "C", "A7"}, {{"QTDITEPEM", 60}});
    change("FATURCTV", {9},
           {{"SITUACTV", "F"}, {"NUMPEDCTV", 2}, {"VALFRECTV", 70}, {"DATAALT", znGERAL.DATADIA.addDays(1)}});
    deliver(30, 30, "C");
    znGERAL.DATADIA = znGERAL.DATADIA.addDays(1);
    ASSERT_TRUE(cancelIssuedOrder(first));
    for (const auto& [number, left] : {std::pair{1, "A7: 30,000 (a cópia leva 40,000)"}, {2, "A7: 30,000"}}) {
        user.answer("Confirma Duplicação", "Sim");
        user.answer(left, "Sim");
        // Its lorry's share was typed: the clerk may want the same again.
        if (number == 2) user.answer("No pedido copiado: 30,00. Na cópia: 40,00.");
        EXPECT_TRUE(duplicate(number, 0));
    }
    EXPECT_EQ(rows("FATURPED", "NUMCOTPED VALFREPED"), "9|50;9|30;9|50;9|40");
}

// Nobody has lowered the quote after its last lorry, so it was billed with what they had taken. Then the
// second one has to be made anew, whose freight a third one had taken over before another quote was billed.
TEST_F(StoredOrders, DuplicateOfABilledQuotesOrderHasNoFreightThatALorryHadCharged) {
    int quote = 8;
    const auto deliver = [&](double quantity, double freight, const char* origin = "D") {
        TmanFATURPED order = goodsOrder({{"A7", quantity}});
        order.campORIGEMPED = origin;
        order.campNUMCOTPED = quote;
        order.campVALFREPED = freight;
        return issued(saved(order), order.campNUMEROPED);
    };
    for (const char* altered : {"never", "between two lorries", "to its rest"}) {
        const bool isLowered = altered == QString("to its rest");
        company.add("FATURCTV",
                    {{"NUMCOTCTV", ++quote}, {"CODCLICTV", "C1"}, {"SITUACTV", "A"}, {"VALFRECTV", 50}});
        company.add("FATURPEM",
                    {{"NUMPEDPEM", quote}, {"TIPODOCPEM", "C"}, {"CODMATPEM", "A7"}, {"QTDITEPEM", 100}});
        TmanFATURPED copied = deliver(40, 50);
        if (isLowered) {
            ASSERT_TRUE(cancelIssuedOrder(copied));
            deliver(40, 50);
            znGERAL.DATADIA = znGERAL.DATADIA.addDays(1);
            change("FATURPEM", {quote, "C", "A7"}, {{"QTDITEPEM", 60}});
            change("FATURCTV", {quote}, {{"VALFRECTV", 0}, {"DATAALT", znGERAL.DATADIA.addDays(1)}});
        } else if (altered != QString("never")) {
            znGERAL.DATADIA = znGERAL.DATADIA.addDays(2);
            change("FATURCTV", {quote}, {{"DATAALT", znGERAL.DATADIA.addDays(-1)}});
            deliver(10, 0);
        }
        const int billed = deliver(30, 0, "C").campNUMEROPED;
        change("FATURCTV", {quote}, {{"SITUACTV", "F"}, {"NUMPEDCTV", billed}});
        user.answer("Confirma Duplicação", "Sim");
        user.answer(isLowered                     ? "A7: 30,000 (a cópia leva 40,000)"
                    : altered == QString("never") ? "A7: 30,000"
                                                  : "A7: 20,000 (a cópia leva 30,000)",
                    "Sim");
        if (isLowered) user.answer("Na cópia: 0,00");
        EXPECT_TRUE(duplicate(isLowered ? copied.campNUMEROPED : billed, 0));
        EXPECT_EQ(DMFATURA.TBFATURPED.number("VALFREPED"), 0) << altered;
    }
}

// The first lorries took the freight along, so the quote was billed without it. Then one of them is made
// anew, and the other one comes back.
TEST_F(StoredOrders, DuplicateOfTheFirstDeliveryDoesntRepeatTheFreightThatItsQuoteHadThen) {
    company.add("FATURCTV", {{"NUMCOTCTV", 9}, {"CODCLICTV", "C1"}, {"SITUACTV", "A"}, {"VALFRECTV", 50}});
    company.add("FATURPEM", {{"NUMPEDPEM", 9}, {"TIPODOCPEM", "C"}, {"CODMATPEM", "A7"}, {"QTDITEPEM", 20}});
    int note = 76;
    for (const double freight : {30, 20}) {  // a typed share, and what was left
        TmanFATURPED order = goodsOrder({{"A7", 5}});
        order.campNUMCOTPED = 9;
        order.campVALFREPED = freight;
        issued(saved(order), ++note);
    }
    change("FATURPEM", {9, "C", "A7"}, {{"QTDITEPEM", 10}});
    change("FATURCTV", {9},
           {{"SITUACTV", "F"}, {"NUMPEDCTV", 3}, {"VALFRECTV", 0}, {"DATAALT", znGERAL.DATADIA.addDays(1)}});
    const auto copy = [&](int lorry, const char* left) {
        user.answer("Confirma Duplicação", "Sim");
        if (*left) user.answer(left, "Sim");
        EXPECT_TRUE(duplicate(lorry, 0));
    };
    copy(1, "A7: 10,000\n");
    TmanFATURPED first = loaded(1);
    ASSERT_TRUE(cancelIssuedOrder(first));
    copy(1, "");
    copy(2, "A7: 5,000\n");
    EXPECT_EQ(rows("FATURPED", "NUMCOTPED VALFREPED"), "9|30;9|20;9|0;9|30;9|0");
    addCfop("1.202", {{"OPERAFIS", "D"}, {"MATBASFFIS", "-"}});
    TmanFATURPED back = goodsOrder({{"A7", 5}});
    makeReturn(back, "1.202", 78);
    back.campNUMCOTPED = 9;
    back.campVALFREPED = 20;
    issued(saved(back), 79);
    copy(2, "A7: 5,000\n");
    EXPECT_EQ(DMFATURA.TBFATURPED.number("VALFREPED"), 20);
}

TEST_F(StoredOrders, WhoCopiesYesterdaysOrderReadsThatItNamesYesterdaysPurchaseOrder) {
    TmanFATURPED order = goodsOrder();
    order.campNUMPCOPED = "4711";
    order.KTBPEDPRODUTOS[0].PEM_ITEMPCOPEM = 1;
    saved(order);
    user.answer("Pedido de Compra: 4711 (também na cópia)", "Não");
    EXPECT_FALSE(duplicate(1, 0));
}

// He is another salesman's customer by now, and pays at once.
TEST_F(StoredOrders, WhoCopiesAnOrderReadsWhatItsCustomersRegisterHasNoMore) {
    for (const char* code : {"V1", "V2"}) company.add("FATURVEN", {{"CODIGOVEN", code}, {"COMISVEN", 5}});
    set(flg16EMPTEMVEN, "S");
    change("CONTACLI", {"C1"}, {{"CODTCPCLI", "2X"}, {"CODVENCLI", "V1"}});
    addCfop("5.908", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    for (const auto& [cfop, terms] : {std::pair{"5.102", "2X"}, {"5.102", "3X"}, {"5.908", "2X"}}) {
        TmanFATURPED order = goodsOrder();
        order.campCODFISPED1 = cfop;
        order.campCODTCPPED = terms;
        order.campCODVENPED = "V1";
        saved(order);
    }
    change("CONTACLI", {"C1"}, {{"CODTCPCLI", "1X"}, {"CODVENCLI", "V2"}});
    for (const int number : {1, 4}) {  // also when the copy is copied
        user.answer(
            "A cópia mantém a condição de pagamento 2X (no cadastro do cliente: 1X) e o vendedor V1 (no cadastro do cliente: V2).",
            "Sim");
        EXPECT_TRUE(duplicate(number, 0));
    }
    user.answer("A cópia mantém o vendedor V1", "Não");  // 3X was agreed on for that order
    EXPECT_FALSE(duplicate(2, 0));
    user.answer("Sequencial\n\nConfirma", "Não");  // nobody pays for what is lent
    EXPECT_FALSE(duplicate(3, 0));
}

// Who brings something back each week got last week's price for it.
TEST_F(StoredOrders, WhoCopiesAReturnReadsThatItNamesTheSameNote) {
    addReturnCfop("1.202");
    issued(saved(goodsOrder()), 77);
    TmanFATURPED back = goodsOrder({{"A7", 2}});
    makeReturn(back, "1.202", 77);
    saved(back);
    user.answer("A cópia terá o mesmo documento referenciado.", "Não");
    EXPECT_FALSE(duplicate(2, 0));
}

// A promotion's bale went again with each week's order. Its packaging has to. Nor are eggs broken each day.
TEST_F(StoredOrders, WhoCopiesASaleReadsWhatItGivesAwayOnceMore) {
    for (const char* cfop : {"5.910T", "5.920"}) addCfop(cfop, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    TmanFATURPED order = goodsOrder({{"A7", 10}, {"M3", 1}, {"Z1", 1}});
    order.KTBPEDPRODUTOS[0].PEM_VALDCOMPEM = 84.45;
    order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "5.910T";
    order.KTBPEDPRODUTOS[2].PEM_CODFISPEM = "5.920";
    order.KTBPEDPRODUTOS[2].PEM_TBINFADICPROD = QStringList{"LOTE 7"};
    saved(order);
    user.answer(
        "Vai outra vez: A7 com desconto de 84,45, M3 sem cobrança\n\nA cópia mantém as informações adicionais, como lotes e números de série: Z1\n",
        "Não");
    EXPECT_FALSE(duplicate(1, 0));
    change("FATURPED", {1}, {{"INFPAGPED", "90"}});
    user.answer("Vai outra vez: tudo sem cobrança", "Não");
    EXPECT_FALSE(duplicate(1, 0));
    // The next delivery of a quote costs what was agreed on.
    company.add("FATURCTV", {{"NUMCOTCTV", 9}, {"CODCLICTV", "C1"}, {"SITUACTV", "A"}});
    company.add(
        "FATURPEM",
        {{"NUMPEDPEM", 9}, {"TIPODOCPEM", "C"}, {"CODMATPEM", "A7"}, {"QTDITEPEM", 20}, {"CUSUNIPEM", 100}});
    order = goodsOrder();
    order.KTBPEDPRODUTOS[0].PEM_VALDCOMPEM = 84.45;
    order.campNUMCOTPED = 9;
    saved(order);
    user.answer("Sequencial\n\nConfirma", "Sim");
    user.answer("A7: 10,000\n", "Sim");
    EXPECT_TRUE(duplicate(2, 0));
    EXPECT_EQ(loaded(3).KTBPEDPRODUTOS[0].PEM_VALDCOMPEM, 0);
}

// The second order's was typed there, as an office's own is the first time.
TEST_F(StoredOrders, CopiesArePaidIntoTodaysAccountOnceTheirOwnIsClosed) {
    for (const char* code : {"OLD", "NEW", "OWN"}) company.add("CONTACCC", {{"CODIGOCCC", code}});
    change("CONTACLI", {"C1"}, {{"CODCONTACL", "OLD"}});
    for (const char* account : {"OLD", "OWN"}) {
        TmanFATURPED order = goodsOrder();
        order.campCODCCCPED = account;
        saved(order);
    }
    const auto copy = [&](int number) {
        user.answer("Confirma Duplicação", "Sim");
        EXPECT_TRUE(duplicate(number, 0));
    };
    change("CONTACLI", {"C1"}, {{"CODCONTACL", "NEW"}});
    copy(1);
    for (const char* closed : {"OLD", "OWN"}) change("CONTACCC", {closed}, {{"SITUATICCC", "N"}});
    copy(1);
    copy(2);
    change("CONTACLI", {"C1"}, {{"CODCONTACL", ""}});
    Installation::change("FATURINS", {{"CODCCCINSF", "NEW"}});  // the office's, for whoever has none
    copy(1);
    const QString flags = rows("FATURPED", "FLAG_PED").section(';', 0, 0);
    change("FATURPED", {1},
           {{"FLAG_PED", withFlag(withFlag(flags, flg48a50ORIGENS, {}), flg58a60ORIGENS, {})}});
    copy(1);  // as an earlier version has left it
    EXPECT_EQ(rows("FATURPED", "CODCCCPED"), "OLD;OWN;OLD;NEW;NEW;NEW;NEW");

    company.add("CONTACCC", {{"CODIGOCCC", "HIS"}});
    change("CONTACLI", {"C2"}, {{"CODCONTACL", "HIS"}});
    EXPECT_TRUE(alter(5, "TFRMPEDINCALTPRODUTOS", [&] {
        user.type("TXTCODCLIPED", "C2");
        user.press("BTNOK");
    }));
    EXPECT_EQ(loaded(5).campCODCCCPED, "HIS");
}

TEST_F(StoredOrders, DuplicateOfAnOrderFromAFileCostsAsMuchThoughItsQuoteWasNamedSince) {
    company.add("FATURCTV", {{"NUMCOTCTV", 9}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}});
    company.add(
        "FATURPEM",
        {{"NUMPEDPEM", 9}, {"TIPODOCPEM", "C"}, {"CODMATPEM", "A7"}, {"QTDITEPEM", 90}, {"CUSUNIPEM", 95}});
    TmanFATURPED order = goodsOrder();
    order.campORIGEMPED = "A";
    order.KTBPEDPRODUTOS[0].PEM_CUSDIGPEM = 80;
    saved(order);
    EXPECT_TRUE(alter(1, "TFRMPEDINCALTPRODUTOS", [&] {
        user.type("TXTNUMCOTPED", "9");
        user.press("BTNOK");
    }));
    user.answer("Pedido selecionado: 1", "Sim");
    user.answer("ainda tem produtos a entregar", "Sim");
    EXPECT_TRUE(duplicate(1, 0));
    EXPECT_EQ(rows("FATURPED", "NUMCOTPED VALMATPED"), "9|800;9|800");
}

TEST_F(StoredOrders, DuplicateIsForACustomerWhoMayBeBilled) {
    saved(goodsOrder());
    change("CONTACLI", {"C1"}, {{"FLAG_CLI", withFlag(QString(15, ' ') + "S", flg03BLOQFATCLI, "S")}});
    user.answer("Novo No. do Pedido", "Sim");
    user.answer("BLOQUEADO PARA FATURAMENTO", "Não");
    EXPECT_FALSE(duplicate(1, 0));
    change("CONTACLI", {"C1"}, {{"SITUATICLI", "N"}});
    user.answer("Novo No. do Pedido", "Sim");
    user.answer("CLIENTE ESTÁ INATIVO");
    EXPECT_FALSE(duplicate(1, 0));
    EXPECT_EQ(Installation::count("FATURPED"), 1);
}

TEST_F(StoredOrders, DuplicateFollowsItsCustomerToAnotherState) {
    for (const char* cfop : {"5.405", "6.404"}) addCfop(cfop);
    TmanFATURPED order = goodsOrder({{"A7", 1}, {"M3", 1}});
    order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "5.405";
    saved(order);
    change("LIVROFIS", {"5.102"}, {{"NATUREFIS", order.campNOMENATPED}});
    change("LIVROFIS", {"6.102"}, {{"NATUREFIS", "VENDA PARA OUTRO ESTADO"}});
    change("CONTACLI", {"C1"}, {{"CIDADECLI", "CURITIBA"}, {"ESTADOCLI", "PR"}});
    user.answer("Novo No. do Pedido", "Sim");
    EXPECT_TRUE(duplicate(1, 0));
    order = loaded(2);
    EXPECT_EQ(order.campCODFISPED1 + order.campNOMENATPED, "6.102VENDA PARA OUTRO ESTADO");
    EXPECT_EQ(order.cfopOf(order.KTBPEDPRODUTOS[0]) + order.cfopOf(order.KTBPEDPRODUTOS[1]), "6.1026.404");
    EXPECT_EQ(order.campVALICMPED, 24);
}

TEST_F(StoredOrders, DuplicateHasNoProductsThatMayNotBeBilled) {
    saved(goodsOrder({{"M3", 1}, {"A7", 5}}));
    change("ESTOQMAT", {"A7"}, {{"FLAG_MAT", QString(11, ' ') + "B"}});
    user.answer("Novo No. do Pedido", "Sim");
    user.answer("A CÓPIA FICA SEM O QUE NÃO PODE SER VENDIDO AGORA.\nInativo ou bloqueado para venda: A7");
    EXPECT_TRUE(duplicate(1, 0));
    EXPECT_EQ(rows("FATURPED", "VALCONTPED PESOBRUPED"), "660|9;110|1.5");
    change("ESTOQMAT", {"M3"}, {{"SITUATIMAT", "N"}});
    user.answer("Novo No. do Pedido", "Sim");
    user.answer("NENHUM PRODUTO PODE SER VENDIDO AGORA.\nInativo ou bloqueado para venda: A7, M3");
    EXPECT_FALSE(duplicate(1, 0));
    change("ESTOQMAT", {"M3"}, {{"SITUATIMAT", "A"}});

    // A coffee machine of a former model, lent beside the coffee, still comes home.
    addCfop("5.908", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    TmanFATURPED order = loaded(1);
    order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "5.908";
    saved(order);
    user.answer("Novo No. do Pedido", "Sim");
    EXPECT_TRUE(duplicate(1, 0));
    EXPECT_EQ(rows("FATURPEM", "NUMPEDPEM CODMATPEM"), "1|A7;1|M3;2|M3;3|A7;3|M3");
    // But not without the coffee, whichever has the main CFOP. What is sold beside it, whose ICMS was
    // withheld, doesn't need it.
    change("ESTOQMAT", {"M3"}, {{"SITUATIMAT", "N"}});
    for (const char* main : {"5.908", "5.102"}) {
        order = loaded(1);
        order.campCODFISPED1 = main;
        saved(order);
        user.answer("Novo No. do Pedido", "Sim");
        user.answer(
            "NENHUM PRODUTO PODE SER VENDIDO AGORA.\nInativo ou bloqueado para venda: M3\nO que ainda está fora volta num pedido novo");
        EXPECT_FALSE(duplicate(1, 0)) << main;
    }
    addCfop("5.405", {{"NATUREFIS", "VENDA DE BEBIDAS"}});
    order = loaded(1);
    addProduct(order, "Z1", 2).PEM_CODFISPEM = "5.405";
    saved(order);
    user.answer("Novo No. do Pedido", "Sim");
    user.answer("M3\nO CFOP principal da cópia é agora 5.405.\nConfira na cópia o frete");
    EXPECT_TRUE(duplicate(1, 0));
    EXPECT_EQ(loaded(4).campCODFISPED1 + loaded(4).campNOMENATPED, "5.405VENDA DE BEBIDAS");

    // Who has bought the last one gets its note anew.
    order = issued(loaded(1), 7);
    ASSERT_TRUE(cancelIssuedOrder(order));
    user.answer("Novo No. do Pedido", "Sim");
    EXPECT_TRUE(duplicate(1, 0));
    EXPECT_EQ(loaded(5).campVALCONTPED, order.campVALCONTPED);
}

TEST_F(StoredOrders, DuplicateHasNoProductsThatNeedTheCfopOfAnotherTax) {
    saved(goodsOrder({{"M3", 1}, {"A7", 5}}));
    change("ESTOQMAT", {"A7"}, {{"ALIQIPIMAT", 99}});  // none
    user.answer("Novo No. do Pedido", "Sim");
    user.answer("NÃO FOI IDENTIFICA UMA ALÍQUOTA PARA CÁLCULO DO IPI.\nProdutos: A7\nConfira");
    EXPECT_TRUE(duplicate(1, 0));
    EXPECT_EQ(rows("FATURPED", "VALCONTPED"), "660;110");
    // The notes of the Simples have none of these taxes, but the order is of the year before.
    znGERAL.TIPOEMPSIM = "S";
    user.answer("Novo No. do Pedido", "Sim");
    EXPECT_TRUE(duplicate(1, 0));
    EXPECT_EQ(rows("FATURPEM", "NUMPEDPEM CODMATPEM"), "1|A7;1|M3;2|M3;3|A7;3|M3");
    // And the other way round.
    znGERAL.TIPOEMPSIM = "N";
    change("ESTOQMAT", {"A7"}, {{"CLASFISMAT", ""}});
    user.answer("Novo No. do Pedido", "Sim");
    user.answer("NÃO INFORMADA A CLASSIFICAÇÃO FISCAL PARA O PRODUTO.");
    EXPECT_TRUE(duplicate(3, 0));
}

TEST_F(StoredOrders, DuplicateNeedsItsStockAsATypedOneDoes) {
    saved(goodsOrder({{"M3", 1}, {"A7", 5}}));
    change("ESTOQDEP", {"M3", "01"}, {{"QTDEATU", 4}});
    change("ESTOQDEP", {"A7", "01"}, {{"QTDEATU", 9}});
    for (const char* rule : {"B", "S"}) {
        set(flg13QTDNAODIS, rule);
        user.answer("Novo No. do Pedido", "Sim");
        if (rule == QString("S")) user.answer("Produto: A7\nSaldo Total do Produto:          4,0000", "Não");
        user.answer("Falta no estoque: A7");
        EXPECT_TRUE(duplicate(1, 0));
    }
    change("ESTOQDEP", {"A7", "01"}, {{"QTDEATU", 10}});
    user.answer("Novo No. do Pedido", "Sim");
    EXPECT_TRUE(duplicate(1, 0));
    EXPECT_EQ(rows("FATURPEM", "NUMPEDPEM CODMATPEM"), "1|A7;1|M3;2|M3;3|M3;4|A7;4|M3");
    // His note was wrong, and has all that there was.
    set(flg13QTDNAODIS, "B");
    issued(loaded(4), 7);
    change("ESTOQDEP", {"M3", "01"}, {{"QTDEATU", 9}});
    user.answer("Novo No. do Pedido", "Sim");
    user.answer(
        "Falta no estoque: A7\nO que uma nota errada levou só volta ao estoque quando ela é cancelada.");
    EXPECT_TRUE(duplicate(4, 0));
    // Or he tries them, or has bought them as presents for others. What was billed in advance is his.
    addCfop("5.117", {{"MATBASFFIS", "N"}});
    addCfop("5.119");
    for (const auto& [cfop, next] : {std::pair{"5.912", "O que ainda está fora volta num pedido novo"},
                                     {"5.119", "O que já foi vendido vai a quem o recebe num pedido novo"},
                                     {"5.117", "Confira"}}) {
        change("FATURPEM", {4, "M", "A7"}, {{"CODFISPEM", cfop}});
        user.answer("Novo No. do Pedido", "Sim");
        user.answer(QString("quando ela é cancelada.\n") + next);
        EXPECT_TRUE(duplicate(4, 0));
    }
}

TEST_F(StoredOrders, LessIsTakenOfGoodsThatHaveRunShort) {
    TmanFATURPED order = saved(goodsOrder({{"A7", 5}}));
    change("ESTOQDEP", {"A7", "01"}, {{"QTDEATU", 6}, {"QTDEPED", -10}});
    set(flg13QTDNAODIS, "B");
    TTKTBPEMSERePRO& line = order.KTBPEDPRODUTOS[0];
    for (const double quantity : {5, 4}) {
        line.PEM_QTDITEPEM = quantity;
        EXPECT_TRUE(hasStockFor(order, line)) << quantity;
    }
    user.answer("Saldo Total do Produto:          1,0000");
    line.PEM_QTDITEPEM = 6;
    EXPECT_FALSE(hasStockFor(order, line));
}

TEST_F(StoredOrders, GoodsWithACustomerArePromisedOnce) {
    company.add("ESTOQTDE", {{"CODTDE", "03"}, {"CODPOSTDE", "P"}});
    for (const char* customer : {"C1", "C2"})
        company.add("ESTOQDEP", {{"CODMATDEP", "A7"},
                                 {"CODTDEDEP", "03"},
                                 {"CODPOSDEP", "P"},
                                 {"TIPCODDEP", "C"},
                                 {"CLIFORDEP", customer},
                                 {"QTDEATU", 10}});
    const auto sale = [](const char* customer, double quantity) {
        TmanFATURPED order = goodsOrder({{"A7", quantity}});
        order.campCODCLIPED = customer;
        if (customer == QString("C2")) order.campCODFISPED1 = "6.102";
        order.KTBPEDPRODUTOS[0].PEM_CODTDEPEM = "03";
        return order;
    };
    saved(sale("C2", 10));
    TmanFATURPED order = saved(sale("C1", 8));
    set(flg13QTDNAODIS, "B");
    TTKTBPEMSERePRO& line = order.KTBPEDPRODUTOS[0];
    line.PEM_QTDITEPEM = 10;
    EXPECT_TRUE(hasStockFor(order, line)) << "the order's own are among them";
    user.answer("Já em Pedidos de Vendas:          0,000");
    line.PEM_QTDITEPEM = 11;
    EXPECT_FALSE(hasStockFor(order, line));
    user.answer("Novo No. do Pedido", "Sim");
    user.answer("Falta no estoque: A7");
    EXPECT_FALSE(duplicate(order.campNUMEROPED, 0));
}

TEST_F(StoredOrders, DuplicateIsForAConsumerWhoWasATaxpayerBefore) {
    saved(goodsOrder());
    change("CONTACLI", {"C1"}, {{"INSCRCLI", "ISENTO"}});
    user.answer("Novo No. do Pedido: Sequencial", "Sim");
    EXPECT_TRUE(duplicate(1, 0));
    EXPECT_EQ(rows("FATURPED", "SITUAPED"), "N;N");
    EXPECT_EQ(loaded(1).campDESTMERPED + loaded(2).campDESTMERPED, "NS");
}

TEST_F(StoredOrders, DuplicateHasTheTaxesOfTodayAndThoseThatWereTyped) {
    addCfop("5.949", {{"CSTICMFIS", "040"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "040"}});
    TmanFATURPED order = goodsOrder({{"A7", 10}, {"M3", 10}, {"Z1", 10}});
    order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "5.949";
    auto& typed = order.KTBPEDPRODUTOS[2];
    typed.PEM_ISICMSINFORMADO = true;
    typed.PEM_INCICMPEM = 500;
    typed.PEM_ALIQICMPEM_AliquotaPropria = 7;
    typed.PEM_VALICMPEM = 35;
    change("FATURTRA", {"T1"}, {{"PLACATRA", "ABC1234"}, {"ESTPLACTRA", "SP"}});
    order.campPLACAPED = "ABC1234";
    order.campESTPLACPED = "SP";
    saved(order);
    saved(serviceOrder(1000));
    order.campNUMEROPED = 3;
    order.campPLACAPED = "XYZ9999";  // of another lorry
    saved(order);
    change("FATURTRA", {"T1"}, {{"PLACATRA", "DEF5678"}});
    change("ESTOQRED", {"01", "TD"}, {{"AICMPRORED", 20}});
    change("LIVROSER", {"1401"}, {{"ALIQISSSMU", 5}});
    for (const int number : {1, 2}) {
        user.answer("Novo No. do Pedido", "Sim");
        EXPECT_TRUE(duplicate(number, number + 10));
    }
    QStringList copied;
    for (const auto& line : loaded(11).KTBPEDPRODUTOS)
        copied << QString("%1 %2").arg(line.PEM_CSTICMPEM).arg(line.PEM_VALICMPEM);
    EXPECT_EQ(copied.join(", "), "000 200, 040 0, 000 35");
    EXPECT_EQ(loaded(11).campPLACAPED, "DEF5678");
    EXPECT_EQ(loaded(12).VALISSCPED, 50);
    change("FATURTRA", {"T1"}, {{"PLACATRA", ""}, {"ESTPLACTRA", ""}});
    user.answer("Novo No. do Pedido", "Sim");
    EXPECT_TRUE(duplicate(3, 13));
    EXPECT_EQ(loaded(13).campPLACAPED + loaded(13).campESTPLACPED, "XYZ9999SP");
}

TEST_F(StoredOrders, DuplicateOfABilledMonthIsForTheNextOneThatIsBilled) {
    company.change("FATURINS", {{"MESREFFAT", "03/2026"}});
    for (const char* month : {"03/2026", "06/2026"}) {
        TmanFATURPED order = serviceOrder(100);
        order.campEMITENFPED = "M";
        order.campMESREFFAT = month;
        order = saved(order);
        user.answer("Novo No. do Pedido", "Sim");
        EXPECT_TRUE(duplicate(order.campNUMEROPED, 0));
    }
    EXPECT_EQ(rows("FATURPED", "MESREFFAT"), "03/2026;04/2026;06/2026;06/2026");
}

TEST_F(StoredOrders, AnEventPostsEachKindOfValueThatAnOrderHas) {
    TmanFATURPED order = goodsOrder();
    order.KTBPEDPRODUTOS[0].PEM_VALDCOMPEM = 100;
    order.KTBPEDSERVICOS = serviceOrder(200).KTBPEDSERVICOS;
    order.campCODSERPED = "1401";
    order.campMUNPREPED = "SPAUL";
    order.campCODEVEPED = "V";
    const QStringList kinds{"LIQUI", "PISNC", "FINNC", "ISSOP", "ABATI"};
    for (const QString& kind : kinds)
        Accounting::addEventLine("V", qPrintable(kind), Accounting::customers, Accounting::sales, "VENDA");
    order = saved(order);
    QStringList posted;
    for (const double value :
         {order.campVALDESCPED, order.VALFINCPED, order.VALISSCPED, order.campVALLIQPED, order.VALPISCPED})
        posted << QString::number(value);
    EXPECT_EQ(rows("CONTBLOG", "VALLANLOG"), posted.join(';'));
    EXPECT_FALSE(posted.contains("0"));

    // Services have no PIS and COFINS by line.
    order = serviceOrder(1000);
    order.campCODEVEPED = "V";
    saved(order);
    EXPECT_EQ(rows("CONTBLOG", "VALLANLOG").section(';', 5), "30;20;1000;6.5");
}

TEST_F(StoredOrders, DuplicateKeepsRatesThatWereTypedAndTellsWhenItCannotKnow) {
    TmanFATURPED order = serviceOrder(1000);
    order.ALIQISSPED = 3;
    saved(order);
    const auto rateOfCopy = [&](int number) {
        user.answer("Novo No. do Pedido", "Sim");
        EXPECT_TRUE(duplicate(1, number));
        return loaded(number).ALIQISSPED;
    };
    EXPECT_EQ(rateOfCopy(11), 3);
    change("FATURPED", {1}, {{"FLAG_PED", DMFATURA.TBFATURPED.text("FLAG_PED").left(50)}});
    user.answer("Novo No. do Pedido", "Sim");
    user.answer("ALÍQUOTA DO ISS DA TABELA DE SERVIÇOS: 2,00%. NO PEDIDO COPIADO: 3,00%");
    EXPECT_TRUE(duplicate(1, 12));
    EXPECT_EQ(loaded(12).ALIQISSPED, 2);
}

TEST_F(StoredOrders, EntriesFollowCustomerAndEventAndTheCfopsEventIsNoDefault) {
    Accounting::addEventLine("BRINDE", "TOTMT", Accounting::taxes, Accounting::sales, "BRINDE");
    change("CONTACLI", {"C1"}, {{"CONTACTB", Accounting::customers}});
    change("CONTACLI", {"C2"}, {{"CONTACTB", Accounting::taxesDue}});
    saved(goodsOrder());
    for (const char* cfop : {"5.102", "6.102"}) change("LIVROFIS", {cfop}, {{"CODEVEFIS", "VENDA"}});
    EXPECT_TRUE(alter(1, "TFRMPEDINCALTPRODUTOS", [&] { user.press("BTNOK"); }));
    EXPECT_EQ(rows("CONTBLOG", "CHAVESIST CONTADEB").trimmed(), "1  OPERA|1.01.02.001");
    TmanFATURPED next;
    DEFAULTparaCONTASaRECEBERdePEDIDOS(next, arqgerLEITURA);
    EXPECT_EQ(next.campCODEVEPED, "");

    TmanFATURPED order = loaded(1);
    order.campCODCLIPED = "C2";
    order.campCODFISPED1 = order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "6.102";
    order = saved(order);
    EXPECT_EQ(rows("CONTBLOG", "CHAVESIST CONTADEB").trimmed(), "1  OPERA|2.01.01.001");
    order.campCODEVEPED = "BRINDE";
    saved(order);
    EXPECT_EQ(rows("CONTBLOG", "CHAVESIST CONTADEB").trimmed(), "1  TOTMT|4.01.01.001");
}

TEST_F(StoredOrders, ATypedEventStaysAfterItsCfopHasHadTheSameForAWhile) {
    TmanFATURPED order = goodsOrder();
    order.campCODEVEPED = "VENDA";
    saved(order);
    for (const char* event : {"VENDA", ""}) {
        change("LIVROFIS", {"5.102"}, {{"CODEVEFIS", event}});
        EXPECT_TRUE(alter(1, "TFRMPEDINCALTPRODUTOS", [&] { user.press("BTNOK"); }));
    }
    EXPECT_EQ(loaded(1).campCODEVEPED, "VENDA");

    // So does that of the CFOP which somebody puts back.
    change("LIVROFIS", {"5.102"}, {{"CODEVEFIS", "VENDA"}});
    saved(goodsOrder());
    change("LIVROFIS", {"5.102"}, {{"CODEVEFIS", ""}});
    order = loaded(2);
    renewProposals(order);
    EXPECT_EQ(std::exchange(order.campCODEVEPED, "VENDA"), "");
    saved(order);
    EXPECT_TRUE(alter(2, "TFRMPEDINCALTPRODUTOS", [&] { user.press("BTNOK"); }));
    EXPECT_EQ(loaded(2).campCODEVEPED, "VENDA");
}

TEST_F(StoredOrders, TheEventOfACfopGoesWithItAndIsNotForTheOrdersToCome) {
    change("LIVROFIS", {"5.102"}, {{"CODEVEFIS", "VENDA"}});
    addCfop("5.910", {{"MATBASFFIS", "N"}});
    saved(goodsOrder());
    EXPECT_EQ(loaded(1).campCODEVEPED, "VENDA");
    EXPECT_TRUE(alter(1, "TFRMPEDINCALTPRODUTOS", [&] {
        user.type("TXTCODFISPED1", "5910");
        user.press("BTNOK");
    }));
    EXPECT_EQ(loaded(1).campCODEVEPED, "");
    EXPECT_EQ(Installation::count("CONTBLOG"), 0);
    TmanFATURPED next;
    DEFAULTparaCONTASaRECEBERdePEDIDOS(next, arqgerLEITURA);
    EXPECT_EQ(next.campCODEVEPED, "");
}

TEST_F(StoredOrders, TheChosenDestinationComesBackWithTheRegisterThatHadFixedAnother) {
    ASSERT_TRUE(GRAVAFLAG(flg19DESTMERINS, "I"));
    const QString free = QString(15, ' ') + "S", fixed = free + " ";
    int number = 0;
    for (const auto& [chosen, registration, flags] : {std::tuple("S", "ISENTO", free),
                                                      {"N", "ISENTO", free},
                                                      {"S", "110042490114", fixed + "N"},
                                                      {"N", "110042490114", fixed + "S"}}) {
        TmanFATURPED order = goodsOrder();
        order.campDESTMERPED = chosen;
        saved(order);
        ++number;
        ASSERT_TRUE(GRAVAFLAG(flg07DESTMERULT, *chosen == 'S' ? "N" : "S"));  // by another order
        const double icms = loaded(number).campVALICMPED;
        for (const bool isPutBack : {false, true}) {
            change("CONTACLI", {"C1"},
                   {{"INSCRCLI", isPutBack ? "110042490114" : registration},
                    {"FLAG_CLI", isPutBack ? free : flags}});
            EXPECT_TRUE(alter(number, "TFRMPEDINCALTPRODUTOS", [&] { user.press("BTNOK"); }));
        }
        EXPECT_EQ(loaded(number).campDESTMERPED, chosen) << registration;
        EXPECT_EQ(loaded(number).campVALICMPED, icms) << registration;
    }
}

TEST_F(StoredOrders, ARegisterThatIsCorrectedWhileTheOrderIsOpenLeavesItsDestination) {
    ASSERT_TRUE(GRAVAFLAG(flg19DESTMERINS, "I") && GRAVAFLAG(flg07DESTMERULT, "S"));
    saved(goodsOrder());
    for (const auto& [before, after, tax] : {std::tuple("ISENTO", "110042490114", 180),
                                             {"110042490114", "ISENTO", 198},
                                             {"ISENTO", "110042490114", 180}}) {
        change("CONTACLI", {"C1"}, {{"INSCRCLI", before}});
        EXPECT_TRUE(alter(1, "TFRMPEDINCALTPRODUTOS", [&] {
            change("CONTACLI", {"C1"}, {{"INSCRCLI", after}});
            user.press("BTNOK");
        }));
        EXPECT_EQ(loaded(1).campVALICMPED, tax) << after;
    }
}

// A clerk has an order open while somebody puts a register right.
TEST_F(StoredOrders, WhatARegisterProposedWhenTheOrderWasOpenedIsNotTyped) {
    saved(goodsOrder());
    saved(serviceOrder(10000));
    const auto openAgain = [this](int number, const char* form) {
        EXPECT_TRUE(alter(number, form, [&] { user.press("BTNOK"); }));
        return loaded(number);
    };
    const double net = openAgain(2, "TFRMPEDINCALTSERVICOS").campVALLIQPED;
    EXPECT_LT(net, 10000);
    change("FATURTCP", {"1X"}, {{"INFPAGTCP", "90"}});
    EXPECT_TRUE(alter(1, "TFRMPEDINCALTPRODUTOS", [&] {
        change("FATURTCP", {"1X"}, {{"INFPAGTCP", ""}});
        user.press("BTNOK");
    }));
    EXPECT_EQ(openAgain(1, "TFRMPEDINCALTPRODUTOS").campMEIOPAGPED, "99");

    change("CONTACLI", {"C1"}, {{"CGCCLI", "52998224725"}});
    EXPECT_TRUE(alter(2, "TFRMPEDINCALTSERVICOS", [&] {
        change("CONTACLI", {"C1"}, {{"CGCCLI", "45997418000153"}});
        user.press("BTNOK");
    }));
    EXPECT_EQ(openAgain(2, "TFRMPEDINCALTSERVICOS").campVALLIQPED, net);
}

// 300.00 and 700.00 were agreed on. Of typed days the first has passed when the note is replaced; others
// follow the new one, also if the first was over before the cancelled note left. A wedding's rest is due on
// its day, when the note leaves and is replaced.
TEST_F(StoredOrders, ACopyOfACancelledOrderIsPaidAsThatOneWas) {
    change("FATURTCP", {"2X"}, {{"FLAG_TCP", "S"}});
    const auto copyAt = [&](const QDate& issue, const QDate& day, const QStringList& typedDays) {
        TmanFATURPED order = serviceOrder(1000);
        order.campCODTCPPED = "2X";
        user.inForm("TFRMPEDFATURAMENTO", [&] {
            for (int i = 0; i < 2; ++i) {
                user.press("BTNCORRIGE");
                if (!typedDays.isEmpty()) user.type("TXTVECTOPAR", typedDays[i]);
                user.type("TXTVALTOTPAR", i == 0 ? "300" : "700");
                user.press("BTNOKPARC");
            }
            user.press("BTNOK");
        });
        order = saved(order);
        znGERAL.DATADIA = issue;
        order = issued(order, order.campNUMEROPED);
        ASSERT_TRUE(cancelIssuedOrder(order));
        znGERAL.DATADIA = day;
        user.answer("Confirma Duplicação", "Sim");
        user.inForm("TFRMPEDFATURAMENTO", [&] { user.press("BTNOK"); });
        EXPECT_TRUE(duplicate(order.campNUMEROPED, 0));
    };
    copyAt(znGERAL.DATADIA, QDate(2026, 3, 9), {"06032026", "20052026"});
    copyAt(QDate(2026, 4, 13), QDate(2026, 6, 10), {});
    copyAt(QDate(2026, 8, 20), QDate(2026, 8, 20), {"10062026", "20082026"});
    EXPECT_EQ(rows("FATURPAR", "NUMPEDPAR VECTOPAR VALTOTPAR"),
              "1|06/03/2026|300;1|20/05/2026|700;2|09/03/2026|300;2|20/05/2026|700;"
              "3|13/04/2026|300;3|08/05/2026|700;4|10/07/2026|300;4|09/08/2026|700;"
              "5|20/08/2026|300;5|20/08/2026|700;6|20/08/2026|300;6|20/08/2026|700");

    // Nobody can have typed the day of a single one, which was over before the note left.
    change("FATURTCP", {"1X"}, {{"FLAG_TCP", "S"}});
    TmanFATURPED order = saved(serviceOrder(1000));
    znGERAL.DATADIA = QDate(2026, 12, 1);
    order = issued(order, order.campNUMEROPED);
    ASSERT_TRUE(cancelIssuedOrder(order));
    user.answer("Confirma Duplicação", "Sim");
    EXPECT_TRUE(duplicate(order.campNUMEROPED, 0));
    EXPECT_EQ(loaded(8).campVECTOPED, QDate(2026, 12, 31));
}

}  // namespace
