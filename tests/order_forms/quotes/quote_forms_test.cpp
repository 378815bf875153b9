#include <QCheckBox>
#include <QListWidget>
#include <QTabWidget>

#include "billing_tables/billing_parameters.h"
#include "billing_tables/default_cfops.h"
#include "einvoice/events/event_recording.h"
#include "framework/codes/dates.h"
#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "framework/tables/records.h"
#include "order_forms/quotes/quote_grid.h"
#include "order_forms/quotes/quote_query.h"
#include "order_forms/typing/order_entry.h"
#include "orders/integration/cancellation.h"
#include "orders/integration/quote_link.h"
#include "orders/integration/quoted_terms.h"
#include "orders/quotes/quote_lines.h"
#include "orders/quotes/quote_save.h"
#include "orders/quotes/quote_situation.h"
#include "orders/quotes/quote_store.h"
#include "orders/record/order_store.h"
#include "orders/saving/order_fields.h"
#include "orders/saving/proposals.h"
#include "orders/saving/waiting_orders.h"
#include "platform/ui/controls.h"
#include "platform/ui/line_grid.h"
#include "support/quote_company.h"
#include "support/ui/test_user.h"

namespace {

struct QuoteFormsTest : testing::Test, QuoteCompany {
    TestUser user;

    void inGrid(const std::function<void()>& work) {
        user.inForm("TFRMFATURCTVMANUT", [&] {
            work();
            user.press("BTNSAIDA");
        });
        FATURCTV_MANUT();
    }
    void inQuote(const char* button, const std::function<void()>& work) {
        user.inForm("TFRMFATURCTVINCALT", work);
        user.press(button);
    }
    void giveTo(const QString& customer) {
        inGrid([&] {
            inQuote("BTNALTERA", [&] {
                user.type("TXTCODCLICTV", customer);
                user.press("BTNOK");
            });
        });
    }
    // As it is stored.
    void bill(TmanFATURCTV& quote) {
        user.answer("Confirma o faturamento", "Sim");
        quote = loadQuote(DMFATURA.TBFATURCTV);
        EXPECT_TRUE(CTV_ATUALIZA_MANUT_KMENS(quote, "F", {}));
    }
    void enter(const QString& text) {
        user.typeHere(text);
        user.key(Qt::Key_Return);
    }
    void typeFour(const QString& product) {
        user.type("TXTCODMATPEM", product);
        user.type("TXTQTDITEPEM", "4");
        user.press("BTNMATOK");
    }
    void typePriced(const char* product, const char* quantity, const char* price) {
        user.showTab("Produtos");
        user.type("TXTCODMATPEM", product);
        user.type("TXTQTDITEPEM", quantity);
        user.type("TXTCUSDIGPEM", price);
    }
    void typeMain(const char* cfop) {
        user.showTab("Faturamento");
        user.type("TXTCODFISCTV", cfop);
        user.key(Qt::Key_Tab);
    }
    void pictureTabs(const QString& name) {
        auto* tabs = user.findWidget("LBXPRODUTOS").window()->findChild<QTabWidget*>();
        for (int page = 0; page < tabs->count(); ++page) {
            tabs->setCurrentIndex(page);
            user.picture(name + QString::number(page));
        }
    }
};

TEST_F(QuoteFormsTest, AQuoteIsTypedAndBecomesOrdersWithoutRetyping) {
    company.logIn("ANA");
    change("CONTACLI", {"C1"},
           {{"NOMECONCLI", "MARIA"}, {"CODTCPCLI", "2X"}, {"CODTRACLI", "T1"}, {"CODFISCLI", "5.102"}});
    ASSERT_TRUE(GRAVAFLAG(flg19DESTMERINS, "S") && GRAVAFLAG(flg05ABREDESCR, "S"));
    company.add("CONTAMOE", {{"CODMOE", "USD"}});
    company.add("CONTACCC", {{"CODIGOCCC", "237-1"}});
    inGrid([&] {
        inQuote("BTNNOVA", [&] {
            user.focus("TXTCODCLICTV");
            enter("C1");
            EXPECT_FALSE(user.findWidget("RADDESTMERCTV").isEnabled());
            user.showTab("Produtos");
            user.focus("TXTCODMATPEM");
            for (const char* text : {"a7", "3", "100"}) enter(text);
            EXPECT_EQ(user.focused(), "TXTCODMATPEM");
            user.type("TXTCODMATPEM", "A7");
            enter("");
            user.focus("GRDDESCRMAT");
            for (int i = 0; i < 2; ++i) enter("");
            EXPECT_EQ(user.focused(), "TXTCODMATPEM");
            enter("");
            EXPECT_EQ(user.focused(), "BTNOK");
            user.showTab("Serviços");
            user.type("TXTCODSERCTV", "1401");
            user.type("TXTQTDITESER", "2");
            user.type("TXTCUSTODIGSER", "100");
            user.focus("GRDDESCRSER");
            enter("REVISAO");
            enter("");
            EXPECT_EQ(user.focused(), "TXTITEMSERCTV");
            for (int i = 0; i < 4; ++i) enter("");
            EXPECT_EQ(user.focused(), "BTNOK");
            user.showTab("Faturamento");
            user.type("TXTPERDESCTV", "10");
            user.press("BTNCALCULADESCONTO");
            EXPECT_EQ(user.text("LBLTOTALCTV"), "450,00");
            for (const QString& currency : {QString("USD"), QString()}) {
                user.type("TXTCODMOECTV", currency);
                const QString name = currency.isEmpty() ? "R$" : currency;
                user.answer("E VALEM AGORA EM " + name);
                user.focus("TXTNUMPCOCTV");
                EXPECT_EQ(user.text("LBLCUSTODIGSER"), "Custo Unitário (" + name + ")");
            }
            pictureTabs("quote_form");

            user.answer("DATA BASE PARA CÁLCULO");
            user.press("BTNOK");
            EXPECT_EQ(user.focused(), "TXTDBASFATCTV");
            user.typeHere("05032026");
            user.type("TXTOBSPRACTV", "IMEDIATO");
            company.change("FATURINS", {{"CODCCCINSF", "237-1"}});  // by another station
            user.press("BTNOK");
        });
        EXPECT_EQ(rows("FATURCTV", "NUMCOTCTV NOMSOLCTV OBSPAGCTV CONTEUDCTV"), "1|MARIA|A PRAZO|A");
        EXPECT_EQ(rows("FATURINS", "CODCCCINSF"), "237-1");

        user.inForm("TFRMFATURCTVATUALIZA", [&] {
            user.choose("CMBSITUACTV", "Em Faturamento");
            user.type("MEMCOMENTCTV", "APROVADA POR TELEFONE");
            user.answer("Confirma o faturamento", "Sim");
            user.answer("gerado pela cotação 1: No. 1 e 2");
            user.press("BTNOK");
        });
        user.press("BTNATUALIZA");
        user.answer("NÃO PODE MAIS SER ATUALIZADA");
        user.press("BTNALTERA");
        user.answer("PRECISA SER CANCELADA");
        user.press("BTNEXCLUI");
        user.picture("quote_grid");
    });
    EXPECT_EQ(rows("FATURPED", "VALMATPED VALSERPED"), "270|0;0|180");
    EXPECT_EQ(ABREFLAG(flg04a13SITMANTCTV), "");

    user.inForm("TFRMFATURCTVMOSTRA", [&] {
        EXPECT_EQ(user.text("LBLCOMENTCTV"), "APROVADA POR TELEFONE");
        EXPECT_TRUE(user.find<QListWidget>("LBXPRODUTOS").item(2)->text().endsWith("<== Não Faturado"));
        pictureTabs("quote_view");
        user.press("BTNSAIDA");
    });
    FATURCTV_MOSTRA(DMFATURA.TBFATURCTV);
}

TEST_F(QuoteFormsTest, ItemsOfAPurchaseOrderAreTypedOneAfterTheOther) {
    change("CONTACLI", {"C1"}, {{"NOMECONCLI", "MARIA"}, {"CODTCPCLI", "2X"}, {"CODFISCLI", "5.102"}});
    inGrid([&] {
        inQuote("BTNNOVA", [&] {
            user.type("TXTCODCLICTV", "C1");
            user.showTab("Condições");
            user.type("TXTDBASFATCTV", "05032026");
            user.type("TXTOBSPRACTV", "SEMANAL");
            user.showTab("Faturamento");
            user.type("TXTNUMPCOCTV", "PREGAO 12");
            user.showTab("Produtos");
            user.focus("TXTCODMATPEM");
            for (const char* text : {"A7", "3", "90", "17", "M3", "5", "80", "4", ""}) enter(text);
            EXPECT_EQ(user.focused(), "BTNOK");
            user.press("BTNOK");
        });
    });
    EXPECT_EQ(rows("FATURPEM", "CODMATPEM QTDITEPEM CUSUNIPEM NUMPCOPEM ITEMPCOPEM"),
              "A7|3|90|PREGAO 12|17;M3|5|80|PREGAO 12|4");

    // One of them is sold by the box now.
    company.add("ESTOQUNI", {{"CODIGOUNI", "CX"}});
    change("ESTOQMAT", {"M3"}, {{"CODUNIMAT", "CX"}});
    inGrid([&] {
        user.inForm("TFRMFATURCTVATUALIZA", [&] {
            user.choose("CMBSITUACTV", "Em Faturamento");
            user.answer("Confirma o faturamento", "Sim");
            user.answer("CONTINUAM OS DE ANTES. CONFIRA-OS.\nProduto M3: UN, agora CX");
            user.answer("gerado pela cotação 1: No. 1");
            user.press("BTNOK");
        });
        user.press("BTNATUALIZA");
    });
}

TEST_F(QuoteFormsTest, GoodsForAConsumerAreForResaleAgainWhenAShopGetsTheQuote) {
    change("CONTACLI", {"C2"}, {{"INSCRCLI", "ISENTO"}, {"FLAG_CLI", QString(15, ' ') + 'N'}});
    TmanFATURCTV quote = mixedQuote();
    quote.CODCLICTV = "C2";
    quote.DESTMERCTV = "S";
    stored(quote);
    inGrid([&] {
        inQuote("BTNALTERA", [&] {
            user.type("TXTCODCLICTV", "C1");
            user.showTab("Faturamento");
            user.press("BTNOK");
        });
    });
    EXPECT_EQ(ABREFLAG(DMFATURA.TBFATURCTV, flg03DESTMERCTV), "N");
}

TEST_F(QuoteFormsTest, WhatAWrongCustomerHasOfHisOwnGoesWithHim) {
    change("FATURTCP", {"3X"}, {{"NOMETCP", "TRES VEZES"}});
    change("CONTACLI", {"C1"},
           {{"NOMECONCLI", "MARIA"},
            {"EMAILCLI", "maria@c1.example"},
            {"CODTCPCLI", "3X"},
            {"CODFISCLI", "5.102"}});
    ASSERT_TRUE(ATUALIZA_CFOP_ARQUIVO(KCODFISPEDF, "6.102"));
    change("CONTACLI", {"C2"}, {{"NOMECONCLI", "RUI"}, {"EMAILCLI", "rui@c2.example"}, {"CODTCPCLI", "1X"}});
    TmanFATURCTV quote = mixedQuote();
    quote.NOMSOLCTV = "MARIA";
    quote.EMAILCTV = "maria@c1.example";
    quote.CODTCPCTV = "3X";
    quote.OBSPAGCTV = "TRES VEZES";
    stored(quote);
    inGrid([&] {
        inQuote("BTNALTERA", [&] {
            user.type("TXTCODCLICTV", "C2");
            user.showTab("Faturamento");
            user.press("BTNOK");
        });
    });
    EXPECT_EQ(rows("FATURCTV", "CODCLICTV NOMSOLCTV EMAILCTV CODTCPCTV OBSPAGCTV CODFISCTV"),
              "C2|RUI|rui@c2.example|1X|A PRAZO|6.102");
}

TEST_F(QuoteFormsTest, TheCompanysOwnLorryTakesTheGoodsToWhoeverGetsTheQuote) {
    company.add("FATURTRA", {{"CODTRANS", "T2"}, {"PLACATRA", "ABC1234"}, {"ESTPLACTRA", "SP"}});
    company.add("FATURTRA", {{"CODTRANS", "T3"}, {"PLACATRA", "DEF5678"}, {"ESTPLACTRA", "SP"}});
    for (const auto& [mode, usual] : {std::pair{"4", "T1"}, {"5", "T1"}, {"4", "T3"}}) {
        change("CONTACLI", {"C1"}, {{"CODTRACLI", "T2"}});
        change("CONTACLI", {"C2"}, {{"CODTRACLI", usual}});
        TmanFATURCTV quote = emptyQuote();
        quoteProduct(quote, "A7", 3);
        quote.campCODFRETCTV = mode;
        quote.campCODTRANCTV = "T2";
        quote.campPLACACTV = "ABC1234";
        quote.campESTPLACCTV = "SP";
        stored(quote);
        giveTo("C2");
    }
    EXPECT_EQ(rows("FATURCTV", "CODCLICTV CODTRANCTV PLACACTV"), "C2|T2|ABC1234;C2|T1|;C2|T3|DEF5678");
}

// Otherwise nobody could bill his quote.
TEST_F(QuoteFormsTest, WhoHasHadNoCarrierYetGetsTheLastOneUnlessHeFetchesTheGoods) {
    company.add("FATURTRA", {{"CODTRANS", "T2"}});
    change("FATURTRA", {"T1"}, {{"PLACATRA", "ABC-1234"}, {"ESTPLACTRA", "SP"}});
    for (const char* mode : {"1", "9"}) {
        change("CONTACLI", {"C1"}, {{"CODTRACLI", "T2"}});
        change("CONTACLI", {"C2"}, {{"CODTRACLI", ""}});
        TmanFATURCTV quote = emptyQuote();
        quoteProduct(quote, "A7", 3);
        quote.campCODFRETCTV = mode;
        quote.campCODTRANCTV = "T2";
        stored(quote);
        company.change("FATURINS", {{"CODTRANS", "T1"}});
        giveTo("C2");
        bill(quote);
    }
    EXPECT_EQ(rows("FATURPED", "CODCLIPED CODTRANPED PLACAPED"), "C2|T1|ABC-1234;C2||");
}

TEST_F(QuoteFormsTest, TheLastCarrierIsProposedOnceSomebodyPaysTheFreight) {
    company.change("FATURINS", {{"CODTRANS", "T1"}});
    change("FATURTRA", {"T1"}, {{"PLACATRA", "ABC-1234"}, {"ESTPLACTRA", "SP"}});
    change("CONTACLI", {"C2"}, {{"NOMECONCLI", "MARIA"}, {"CODTCPCLI", "2X"}});
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 3);
    quote.campCODTRANCTV.clear();
    stored(quote);
    const auto chooseMode = [&] {
        user.showTab("Volumes");
        EXPECT_EQ(user.text("TXTCODTRANCTV"), "");
        user.choose("CMBCODFRETCTV", "1-Destinatário(FOB)");
        user.press("BTNOK");
    };
    inGrid([&] {
        inQuote("BTNALTERA", chooseMode);
        inQuote("BTNNOVA", [&] {
            user.type("TXTCODCLICTV", "C2");
            user.showTab("Condições");
            user.type("TXTDBASFATCTV", "05032026");
            user.type("TXTOBSPRACTV", "IMEDIATO");
            user.showTab("Produtos");
            typeFour("A7");
            chooseMode();
        });
    });
    EXPECT_EQ(rows("FATURCTV", "CODTRANCTV PLACACTV"), "T1|ABC-1234;T1|ABC-1234");

    // Beside the company's own lorry he couldn't be billed.
    change("FATURTRA", {"T1"}, {{"CGCTRANS", "60746948000112"}});
    inGrid([&] {
        inQuote("BTNALTERA", [&] {
            user.showTab("Volumes");
            user.choose("CMBCODFRETCTV", "3-Próprio do Remetente");
            user.press("BTNOK");
        });
    });
    EXPECT_EQ(rows("FATURCTV", "CODTRANCTV PLACACTV"), "T1|ABC-1234;|");
}

TEST_F(QuoteFormsTest, WhatAWrongCustomerHadOfHisOwnAlsoLeavesTheOrderOfHisQuoteAndItsCopy) {
    company.add("FATURTRA", {{"CODTRANS", "T2"}});
    change("CONTACLI", {"C1"}, {{"CODTCPCLI", "3X"}, {"CODTRACLI", "T1"}, {"CODFISCLI", "5.102"}});
    change("CONTACLI", {"C2"}, {{"CODTCPCLI", "2X"}, {"CODTRACLI", "T2"}, {"CODFISCLI", "6.102"}});
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 3);
    quote = stored(quote);
    user.answer("Confirma o faturamento", "Sim");
    EXPECT_TRUE(CTV_ATUALIZA_MANUT_KMENS(quote, "F", {}));
    change("CONTACLI", {"C1"}, {{"CODTCPCLI", "1X"}, {"CODTRACLI", ""}, {"CODFISCLI", ""}});
    user.answer("Confirma Duplicação", "Sim");
    EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_DUPLICACAO(0));
    for (const int number : {1, 2}) {
        if (number == 1) user.answer("gerado a partir de uma Cotação", "Sim");
        user.inForm("TFRMPEDINCALTPRODUTOS", [&] {
            user.type("TXTCODCLIPED", "C2");
            user.press("BTNOK");
        });
        EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, number) && OrderEntry().FATURPED_INCALT(fmALTERACAO));
    }
    EXPECT_EQ(rows("FATURPED", "CODCLIPED CODTCPPED CODTRANPED CODFISPED1"), "C2|2X|T2|6.102;C2|2X|T2|6.102");
}

TEST_F(QuoteFormsTest, AQuoteIsSoldUnderTheCfopThatTheCustomersRegisterHasByNow) {
    addCfop("5.405");
    for (const bool wasBilledBefore : {true, false}) {
        change("CONTACLI", {"C1"}, {{"CODFISCLI", "5.102"}});
        TmanFATURCTV quote = emptyQuote();
        quoteProduct(quote, "A7", 3);
        quote = stored(quote);
        if (!wasBilledBefore) change("CONTACLI", {"C1"}, {{"CODFISCLI", "5.405"}});
        user.answer("Confirma o faturamento", "Sim");
        EXPECT_TRUE(CTV_ATUALIZA_MANUT_KMENS(quote, "F", {}));
        change("CONTACLI", {"C1"}, {{"CODFISCLI", "5.405"}});
        EXPECT_EQ(faultOfWaitingOrder(loaded(quote.NUMPEDCTV)).contains("DE 5.102 PARA 5.405"),
                  wasBilledBefore);
        user.answer("gerado a partir de uma Cotação", "Sim");
        user.inForm("TFRMPEDINCALTPRODUTOS", [&] { user.press("BTNOK"); });
        EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, quote.NUMPEDCTV) &&
                    OrderEntry().FATURPED_INCALT(fmALTERACAO));
        EXPECT_EQ(faultOfWaitingOrder(loaded(quote.NUMPEDCTV)).toStdString(), "");
    }
    EXPECT_EQ(rows("FATURPED", "CODFISPED1"), "5.405;5.405");

    // His exemption in Manaus has ended.
    addCfop("6.110");
    company.add("LIVROEST", {{"ESTADO", "AM"}, {"NOMEEST", "AMAZONAS"}, {"ALIQICM", 7}});
    change("CONTACLI", {"C1"},
           {{"CIDADECLI", "MANAUS"}, {"ESTADOCLI", "AM"}, {"CODFISCLI", ""}, {"FLAG_CLI", "   C"}});
    TmanFATURCTV quote = emptyQuote();
    quote.CODFISCTV = "6.110";
    quoteProduct(quote, "A7", 3);
    quote = stored(quote);
    change("CONTACLI", {"C1"}, {{"FLAG_CLI", "   N"}});
    user.answer("Confirma o faturamento", "Sim");
    EXPECT_TRUE(CTV_ATUALIZA_MANUT_KMENS(quote, "F", {}));
    EXPECT_EQ(loaded(quote.NUMPEDCTV).campCODFISPED1, "6.102");
}

// PR has a margin for what the factory makes, and SP has none. The copy was sold as if the goods had been
// bought.
TEST_F(QuoteFormsTest, TheCopyOfAQuotedDeliveryStaysOwnMakeWhereNoneOfItHadTheMainCfop) {
    company.add("ESTOQTRI", {{"CODIGOTRI", "010"}});
    company.add("ESTOQRED",
                {{"CLASFISRED", "01"}, {"ESTADORED", "PR"}, {"AICMINTRED", 18}, {"STRPERRED", 40}});
    for (const char* code : {"5.101", "6.101"}) addCfop(code);
    for (const char* code : {"5.401", "6.401", "6.403"}) addCfop(code, {{"CSTICMFIS", "010"}});
    change("CONTACLI", {"C1"}, {{"CODFISCLI", "5.401"}, {"CODTRACLI", "T1"}});
    TmanFATURCTV quote = emptyQuote();
    quote.CODCLICTV = "C2";
    quote.CODFISCTV = "6.101";
    quoteProduct(quote, "A7", 3);
    stored(quote);
    giveTo("C1");
    bill(quote);
    user.answer("Confirma Duplicação", "Sim");
    EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_DUPLICACAO(0));
    change("CONTACLI", {"C2"}, {{"CODFISCLI", "6.403"}});
    user.inForm("TFRMPEDINCALTPRODUTOS", [&] {
        user.type("TXTCODCLIPED", "C2");
        user.press("BTNOK");
    });
    EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 2) && OrderEntry().FATURPED_INCALT(fmALTERACAO));
    EXPECT_EQ(loaded(2).campCODFISPED1, "6.401");
}

// The order of a quote goes to a shop elsewhere, whose register has the code of what is bought.
TEST_F(QuoteFormsTest, QuotedOwnMakeStaysSoForWhoMostlyBuysWhatOthersMake) {
    company.add("ESTOQTRI", {{"CODIGOTRI", "010"}});
    for (const char* state : {"SP", "PR"})
        company.add("ESTOQRED",
                    {{"CLASFISRED", "01"}, {"ESTADORED", state}, {"AICMINTRED", 18}, {"STRPERRED", 40}});
    for (const char* code : {"5.401", "6.401"}) addCfop(code, {{"CSTICMFIS", "010"}});
    addCfop("6.403", {{"CSTICMFIS", "010"}, {"CSTIPIFIS", "53"}});
    change("CONTACLI", {"C1"}, {{"CODFISCLI", "5.401"}, {"CODTRACLI", "T1"}});
    change("CONTACLI", {"C2"}, {{"CODFISCLI", "6.403"}, {"CODTRACLI", "T1"}});
    TmanFATURCTV quote = emptyQuote();
    quote.CODFISCTV = "5.401";
    quoteProduct(quote, "A7", 3);
    quote = stored(quote);
    bill(quote);
    user.answer("gerado a partir de uma Cotação", "Sim");
    user.inForm("TFRMPEDINCALTPRODUTOS", [&] {
        user.type("TXTCODCLIPED", "C2");
        user.press("BTNOK");
    });
    EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_INCALT(fmALTERACAO));
    EXPECT_EQ(loaded(1).campCODFISPED1, "6.401");
    EXPECT_EQ(faultOfWaitingOrder(loaded(1)).toStdString(), "");
}

// The wrong customer has by himself what was typed for the right one, who got his own terms back.
TEST_F(QuoteFormsTest, WhatWasAgreedOnForServicesIsThereAgainWithTheRightCustomer) {
    ASSERT_TRUE(GRAVAFLAG(flg16EMPTEMVEN, "S"));
    company.add("FATURVEN", {{"CODIGOVEN", "V1"}, {"COMISVEN", 1.5}});
    company.add("FATURVEN", {{"CODIGOVEN", "V2"}, {"COMISVEN", 3}});
    change("CONTACLI", {"C1"}, {{"CODTCPCLI", "2X"}, {"CODVENCLI", "V1"}});
    change("CONTACLI", {"C2"}, {{"CODTCPCLI", "3X"}, {"CODVENCLI", "V2"}});
    TmanFATURCTV quote = emptyQuote();  // to C1, under "3X"
    quote.CODVENCTV = "V2";
    quote.COMIVENCTV = 3;
    quoteService(quote, 1, 200);
    quote = stored(quote);
    user.answer("Confirma o faturamento", "Sim");
    EXPECT_TRUE(CTV_ATUALIZA_MANUT_KMENS(quote, "F", {}));
    for (const QString customer : {"C2", "C1"}) {
        user.answer("gerado a partir de uma Cotação", "Sim");
        user.inForm("TFRMPEDINCALTSERVICOS", [&] {
            user.type("TXTCODCLIPED", customer);
            user.press("BTNOK");
        });
        EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_INCALT(fmALTERACAO));
        EXPECT_EQ(rows("FATURPED", "CODCLIPED CODTCPPED CODVENPED COMIVENPED"), customer + "|3X|V2|3");
    }
}

// The wife has bought, and the note is to be her husband's.
TEST_F(QuoteFormsTest, ACancelledNoteOfAQuoteIsCopiedForTheRightCustomerAtTheQuotedPrices) {
    change("CONTACLI", {"C2"},
           {{"CIDADECLI", "SÃO PAULO"}, {"ESTADOCLI", "SP"}, {"INSCRCLI", "110042490114"}});
    for (const bool isVoided : {false, true}) {
        TmanFATURCTV quote = emptyQuote();
        quoteProduct(quote, "A7", 3, 80);
        quote = stored(quote);
        user.answer("Confirma o faturamento", "Sim");
        EXPECT_TRUE(CTV_ATUALIZA_MANUT_KMENS(quote, "F", {}));
        const int number = quote.NUMPEDCTV;
        TmanFATURPED note = isVoided ? loaded(number) : issued(loaded(number), 101);
        EXPECT_TRUE(isVoided ? recordVoiding(note, {}) : cancelIssuedOrder(note));
        user.answer("Confirma Duplicação", "Sim");
        EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, number) && OrderEntry().FATURPED_DUPLICACAO(0));
        user.inForm("TFRMPEDINCALTPRODUTOS", [&] {
            user.type("TXTCODCLIPED", "C2");
            user.press("BTNOK");
        });
        EXPECT_TRUE(OrderEntry().FATURPED_INCALT(fmALTERACAO));
    }
    EXPECT_EQ(rows("FATURPED", "CODCLIPED NUMCOTPED VALMATPED"), "C1|1|240;C2|1|240;C1|2|240;C2|2|240");
}

// Its note was corrected before the event was called off.
TEST_F(QuoteFormsTest, AQuoteIsCancelledWithTheCopyOfItsCancelledNote) {
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 3);
    quote = stored(quote);
    const auto move = [&](const char* situation) {
        EXPECT_TRUE(DMFATURA.TBFATURCTV.first());
        quote = loadQuote(DMFATURA.TBFATURCTV);
        user.answer("Confirma", "Sim");
        return CTV_ATUALIZA_MANUT_KMENS(quote, situation, {});
    };
    EXPECT_TRUE(move("F"));
    TmanFATURPED note = issued(loaded(1), 101);
    EXPECT_TRUE(cancelIssuedOrder(note));
    user.answer("Confirma Duplicação", "Sim");
    EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_DUPLICACAO(0));
    note = issued(loaded(2), 102);
    user.answer("NOTA FISCAL JÁ FOI EMITIDA");
    EXPECT_FALSE(CTV_ATUALIZA_MANUT_KMENS(quote, "N", {}));
    EXPECT_TRUE(cancelIssuedOrder(note));
    user.answer("Confirma Duplicação", "Sim");
    EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 2) && OrderEntry().FATURPED_DUPLICACAO(0));
    EXPECT_TRUE(move("N"));
    EXPECT_EQ(rows("FATURPED", "NUMEROPED SITUAPED"), "1|C;2|C");
}

// Fitted furniture has no list price, and its copy was refused, also where what was typed is in a price
// table. A table from the showroom cost the neighbour 100.00 in place of 80.00.
TEST_F(QuoteFormsTest, ANeighbourWhoWantsTheSameHasItAtThePriceAndWithTheTextThatWereQuoted) {
    change("ESTOQMAT", {"M3"}, {{"PRECOVEN", 0}});
    company.add("ESTOQPRE", {{"CODIGOPRE", "ATACADO"}});
    company.add("ESTOQMPR", {{"CODMATMPR", "M3"}, {"CODPREMPR", "ATACADO"}, {"PREVENMPR", 9000}});
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 1, 80);
    quoteProduct(quote, "M3", 1, 9000).CTV_TBDESCRMATSER = {"COZINHA, PROJETO 12"};
    quoteProduct(quote, "Z1", 1);
    quote = stored(quote);
    user.answer("Confirma o faturamento", "Sim");
    EXPECT_TRUE(CTV_ATUALIZA_MANUT_KMENS(quote, "F", {}));
    change("ESTOQMAT", {"Z1"}, {{"PRECOVEN", 110}});
    const auto duplicate = [this](int number) {
        user.answer("Confirma Duplicação", "Sim");
        EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, number) && OrderEntry().FATURPED_DUPLICACAO(0));
    };
    for (const int number : {1, 2}) duplicate(number);
    // Its items stay when it goes to the history.
    EXPECT_TRUE(seekQuote(1) && removeRecord(DMFATURA.TBFATURCTV));
    duplicate(1);
    for (const int number : {2, 3, 4}) {
        user.inForm("TFRMPEDINCALTPRODUTOS", [&] {
            user.type("TXTCODCLIPED", "C2");
            user.press("BTNOK");
        });
        EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, number) && OrderEntry().FATURPED_INCALT(fmALTERACAO));
        QStringList lines;
        for (const TmanFATURPED copy = loaded(number); const auto& line : copy.KTBPEDPRODUTOS)
            lines << line.PEM_TBDESCRMATSER[0] + " " + QString::number(line.PEM_CUSUNIPEM);
        EXPECT_EQ(lines.join("; "), "PARAFUSO A7 80; COZINHA, PROJETO 12 9000; PARAFUSO Z1 110") << number;
    }
}

// Saved for a wrong customer, the copy had lost the discount of its quote when the right one was typed.
TEST_F(QuoteFormsTest, TheCopyOfAReducedQuoteStaysReducedForWhoeverHasIt) {
    company.add("ESTOQMPR", {{"CODMATMPR", "Z1"}, {"CODPREMPR", "ATACADO"}, {"PREVENMPR", 50}});
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 1);
    TTKTBPEMSERePRO ofTable = quoteProduct(quote, "Z1", 1, 50);
    ofTable.PEM_CODPREPEM = "ATACADO";
    ASSERT_TRUE(PRODUTOS_MANUT_KMENS(quote, ofTable));
    quote.campPERDESCTV = 5;
    applyDiscount(quote, DiscountBase::TypedPrice);
    quote = stored(quote);
    user.answer("Confirma o faturamento", "Sim");
    EXPECT_TRUE(CTV_ATUALIZA_MANUT_KMENS(quote, "F", {}));
    user.answer("Confirma Duplicação", "Sim");
    EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_DUPLICACAO(0));
    for (const char* customer : {"C2", "C1"}) {
        user.inForm("TFRMPEDINCALTPRODUTOS", [&] {
            user.type("TXTCODCLIPED", customer);
            user.press("BTNOK");
        });
        EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 2) && OrderEntry().FATURPED_INCALT(fmALTERACAO));
        const auto products = loaded(2).KTBPEDPRODUTOS;
        EXPECT_EQ(products[0].PEM_CUSUNIPEM, 95) << customer;
        EXPECT_EQ(products[1].PEM_CUSUNIPEM, 47.5) << customer;
    }
}

TEST_F(QuoteFormsTest, TheNextSalesmanHasHisOwnCommissionThoughThatOfTheFormerWasRaised) {
    for (const auto& [code, rate] : {std::pair{"V1", 5}, {"V2", 10}})
        company.add("FATURVEN", {{"CODIGOVEN", code}, {"COMISVEN", rate}});
    EXPECT_TRUE(GRAVAFLAG(flg16EMPTEMVEN, "S"));
    TmanFATURCTV quote = mixedQuote();
    quote.CODVENCTV = "V1";
    quote.COMIVENCTV = 5;
    quote = stored(quote);
    change("FATURVEN", {"V1"}, {{"COMISVEN", 6}});
    EXPECT_EQ(duplicateOf(quote).COMIVENCTV, 6);
    const auto hand = [&](const char* field, const char* value) {
        inGrid([&] {
            inQuote("BTNALTERA", [&] {
                user.type(field, value);
                user.press("BTNOK");
            });
        });
        return rows("FATURCTV", "CODVENCTV COMIVENCTV");
    };
    EXPECT_EQ(hand("TXTCODVENCTV", "V2"), "V2|10");
    EXPECT_EQ(hand("TXTCOMIVENCTV", "3"), "V2|3");
    EXPECT_EQ(hand("TXTCODVENCTV", "V1"), "V1|3");

    TmanFATURCTV copy = duplicateOf(quote);
    copy.NUMCOTCTV = 2;
    stored(copy);
    EXPECT_EQ(hand("TXTCODVENCTV", "V2"), "V1|3;V2|10");
}

TEST_F(QuoteFormsTest, WhoHasNothingOfHisOwnDoesNotGetTheTermsOfAWrongCustomer) {
    change("CONTACLI", {"C1"}, {{"CODTCPCLI", "3X"}, {"CODTRACLI", "T1"}});
    change("FATURTRA", {"T1"}, {{"PLACATRA", "ABC-1234"}, {"ESTPLACTRA", "PR"}});
    TmanFATURCTV quote = mixedQuote();
    quote.campPLACACTV = "ABC-1234";
    quote.campESTPLACCTV = "PR";
    stored(quote);
    inGrid([&] {
        inQuote("BTNALTERA", [&] {
            user.type("TXTCODCLICTV", "C2");
            user.key(Qt::Key_Return);
            user.answer("SEM A RESPECTIVA CONDIÇÃO DE PAGAMENTO");
            user.press("BTNOK");
            user.type("TXTCODTCPCTV", "1X");
            user.press("BTNOK");
        });
    });
    EXPECT_EQ(rows("FATURCTV", "CODCLICTV CODTCPCTV CODTRANCTV PLACACTV"), "C2|1X||");
}

TEST_F(QuoteFormsTest, WhatWasChosenWrongAndThenRightAgainLeavesNoTrace) {
    change("CONTACLI", {"C1"}, {{"CODTCPCLI", "3X"}, {"CODTRACLI", "T1"}});
    change("CONTACLI", {"C2"}, {{"INSCRCLI", "ISENTO"}, {"FLAG_CLI", QString(15, ' ') + "N  S"}});
    change("CONTAMUN", {"SÃO PAULO", "SP"}, {{"RETISSMUN", "S"}});  // not for C2, nor for this service
    change("LIVROSER", {"1401"}, {{"CODSERFED", "07.10"}});
    TmanFATURCTV quote = mixedQuote();
    quote.KTBCTVSERVICOS[0].PEM_ISCODBASINS = true;
    quote.KTBCTVSERVICOS[0].PEM_ISCODBASISS = false;
    stored(quote);
    Installation::change(DMARQUIVOS.TBARQINS, {{"CODTCPINS", "2X"}});  // of a later one
    inGrid([&] {
        inQuote("BTNALTERA", [&] {
            for (const char* customer : {"C2", "C1"}) {
                user.showTab("Geral");
                user.type("TXTCODCLICTV", customer);
                enter("");
                user.showTab("Faturamento");
                user.focus("RADDESTMERCTV");  // is only passed through
                enter("");
            }
            user.showTab("Serviços");
            for (const char* kind : {"Recibo de Locação", "Prestação de Serviço"}) {
                user.choose("RADTIPOSERCTV", kind);
                enter("");
            }
            user.press("BTNOK");
        });
    });
    EXPECT_EQ(rows("FATURCTV", "CODCLICTV CODTCPCTV CODTRANCTV"), "C1|3X|T1");
    EXPECT_EQ(rows("FATURINS", "CODTCPINS"), "2X");
    EXPECT_EQ(ABREFLAG(DMFATURA.TBFATURCTV, flg03DESTMERCTV), "N");
    ASSERT_TRUE(DMFATURA.TBFATURCTV.first());
    const auto service = loadQuote(DMFATURA.TBFATURCTV).KTBCTVSERVICOS[0];
    EXPECT_TRUE(service.PEM_ISCODBASINS && !service.PEM_ISCODBASISS);
}

TEST_F(QuoteFormsTest, LinesAreChangedAndDeletedFromTheirLists) {
    TmanFATURCTV quote = mixedQuote();
    quoteProduct(quote, "M3", 1);
    stored(quote);
    inGrid([&] {
        inQuote("BTNALTERA", [&] {
            user.showTab("Produtos");
            user.focus("LBXPRODUTOS");
            user.find<LineGrid>("LBXPRODUTOS").setCurrentCell(1, 0);
            user.answer("EXCLUSÃO do Produto", "Sim");
            user.key(Qt::Key_Delete);
            user.focus("LBXPRODUTOS");
            user.find<LineGrid>("LBXPRODUTOS").setCurrentCell(0, 0);
            user.key(Qt::Key_Return);
            user.typeHere("5");
            user.answer("não foi confirmado", "Não");
            user.press("BTNOK");
            user.press("BTNMATOK");
            user.press("BTNOK");
        });
    });
    EXPECT_EQ(rows("FATURPEM", "TIPODOCPEM VALITEPEM"), "C|500;R|200");
}

TEST_F(QuoteFormsTest, ADiscountThatWasTypedButNotCalculatedIsOffered) {
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 1, 100);
    stored(quote);
    const auto confirm = [&](const char* percent, const char* answer) {
        inGrid([&] {
            inQuote("BTNALTERA", [&] {
                user.showTab("Faturamento");
                user.type("TXTPERDESCTV", percent);
                if (answer)
                    user.answer(*percent == '0' ? "apagado ainda está nos preços"
                                                : "desconto informado ainda não está",
                                answer);
                user.press("BTNOK");
            });
        });
        return rows("FATURPEM", "CUSDIGPEM CUSUNIPEM");
    };
    EXPECT_EQ(confirm("10", "Sim"), "100|90");
    EXPECT_EQ(confirm("10", nullptr), "100|90");
    EXPECT_EQ(confirm("15", "Não"), "100|90");
    EXPECT_EQ(confirm("0", "Não"), "100|90");
    EXPECT_EQ(confirm("0", nullptr), "100|90");
    confirm("10", "Sim");
    EXPECT_EQ(confirm("0", "Sim"), "100|100");
}

TEST_F(QuoteFormsTest, ALineThatIsAlteredOrAddedAfterTheDiscountIsOfferedItToo) {
    change("ESTOQMAT", {"M3"}, {{"PRECOVEN", 1000}});
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 3);
    quoteService(quote, 1, 41.99);
    quote.campPERDESCTV = 10;
    applyDiscount(quote, DiscountBase::TypedPrice);
    quote.campPERDESCTV = 5;
    applyDiscount(quote, DiscountBase::CurrentPrice);
    stored(quote);
    const auto prices = [&](const QStringList& products, const char* answer) {
        inGrid([&] {
            inQuote("BTNALTERA", [&] {
                user.showTab("Produtos");
                for (const QString& product : products) typeFour(product);
                if (answer) user.answer("ainda não está nos itens digitados agora", answer);
                user.press("BTNOK");
            });
        });
        return rows("FATURPEM", "CUSUNIPEM VALITEPEM");
    };
    EXPECT_EQ(prices({"A7", "M3"}, "Sim"), "85.5|342;855|3420;35.9|35.9");
    EXPECT_EQ(prices({"A7"}, "Não"), "100|400;855|3420;35.9|35.9");
    EXPECT_EQ(prices({"A7", "M3"}, "Sim"), "100|400;855|3420;35.9|35.9");  // A7 was agreed on without
    EXPECT_EQ(prices({"A7"}, nullptr), "100|400;855|3420;35.9|35.9");
}

// The customer has bargained for another price in the place of the discount.
TEST_F(QuoteFormsTest, AQuoteThatWasAgreedOnWithoutItsDiscountIsNotOfferedItAgain) {
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 3);
    quote.campPERDESCTV = 10;
    stored(quote);
    const auto prices = [&](const QStringList& products) {
        inGrid([&] {
            inQuote("BTNALTERA", [&] {
                user.showTab("Produtos");
                for (const QString& product : products) typeFour(product);
                if (products.contains("M3")) user.answer("ainda não está nos itens digitados agora", "Sim");
                user.press("BTNOK");
            });
        });
        return rows("FATURPEM", "CODMATPEM CUSUNIPEM");
    };
    EXPECT_EQ(prices({}), "A7|100");
    EXPECT_EQ(prices({"A7"}), "A7|100");
    EXPECT_EQ(prices({"M3"}), "A7|100;M3|90");
}

TEST_F(QuoteFormsTest, WhatIsTypedAnewAfterTheFirstDiscountOfAStoredQuoteIsOfferedItToo) {
    TmanFATURCTV quote = emptyQuote();
    for (const char* product : {"A7", "M3"}) quoteProduct(quote, product, 4);
    stored(quote);
    inGrid([&] {
        inQuote("BTNALTERA", [&] {
            user.showTab("Faturamento");
            user.type("TXTPERDESCTV", "10");
            user.press("BTNCALCULADESCONTO");
            user.showTab("Produtos");
            user.type("TXTCODMATPEM", "A7");
            user.answer("Confirma EXCLUSÃO do Produto", "Sim");
            user.press("BTNMATEXCLUI");
            typeFour("A7");
            user.answer("ainda não está nos itens digitados agora", "Sim");
            user.press("BTNOK");
        });
    });
    EXPECT_EQ(rows("FATURPEM", "CUSUNIPEM"), "90;90");
}

TEST_F(QuoteFormsTest, AnItemThatIsTypedAndDeletedAgainLacksNoDiscount) {
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 3);
    quoteService(quote, 1, 50);
    quote.campPERDESCTV = 10;
    applyDiscount(quote, DiscountBase::TypedPrice);
    stored(quote);
    inGrid([&] {
        inQuote("BTNALTERA", [&] {
            user.showTab("Produtos");
            typeFour("M3");
            user.type("TXTCODMATPEM", "M3");
            user.answer("Confirma EXCLUSÃO do Produto", "Sim");
            user.press("BTNMATEXCLUI");
            user.press("BTNOK");
        });
    });
    EXPECT_EQ(rows("FATURPEM", "CUSUNIPEM"), "90;45");
}

TEST_F(QuoteFormsTest, MoreOfTheOnlyProductHasBothOfItsDiscountsAndSoHasWhatIsAdded) {
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 3);
    for (const double percent : {10, 5}) {
        quote.campPERDESCTV = percent;
        applyDiscount(quote, DiscountBase::CurrentPrice);
    }
    stored(quote);
    inGrid([&] {
        inQuote("BTNALTERA", [&] {
            user.showTab("Produtos");
            typeFour("A7");
            typeFour("M3");
            user.answer("ainda não está nos itens digitados agora", "Sim");
            user.press("BTNOK");
        });
    });
    EXPECT_EQ(rows("FATURPEM", "CUSUNIPEM VALITEPEM"), "85.5|342;85.5|342");
}

TEST_F(QuoteFormsTest, ALineFollowsItsProductWhenThatIsCorrectedMeanwhile) {
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 3);
    stored(quote);
    inGrid([&] {
        inQuote("BTNALTERA", [&] {
            user.showTab("Produtos");
            user.type("TXTCODMATPEM", "M3");
            user.type("TXTQTDITEPEM", "4");
            user.focus("TXTCODMATPEM");
            user.inForm("TFRMZNMANUT", [&] {
                change("ESTOQMAT", {"M3"}, {{"PRECOVEN", 80}});
                user.press("BTNSAIDA");
            });
            user.key(Qt::Key_F8);
            user.press("BTNMATOK");
            user.press("BTNOK");
        });
    });
    EXPECT_EQ(rows("FATURPEM", "CUSUNIPEM VALITEPEM"), "100|300;80|320");
}

// Of small parts, whose prices are by the thousand.
TEST_F(QuoteFormsTest, AQuoteTakesAsManyPiecesAsAnOrder) {
    change("ESTOQMAT", {"M3"}, {{"PRECOVEN", 38.4725}, {"FLAG_MAT", "   M"}});
    stored(mixedQuote());
    inGrid([&] {
        inQuote("BTNALTERA", [&] {
            user.showTab("Produtos");
            user.type("TXTCODMATPEM", "M3");
            user.type("TXTQTDITEPEM", "654321");
            user.press("BTNMATOK");
            user.press("BTNOK");
        });
    });
    EXPECT_EQ(rows("FATURPEM", "CODMATPEM QTDITEPEM VALITEPEM").section(';', 1, 1), "M3|654321|25173.36");
}

TEST_F(QuoteFormsTest, ALineKeepsTheCfopThatIsTypedForItAfterTheQuotesWasCorrected) {
    addCfop("5.405");
    TmanFATURCTV quote = emptyQuote();
    quote.CODFISCTV = "5.405";
    for (const char* product : {"A7", "M3"}) quoteProduct(quote, product, 1).PEM_CODFISPEM = "5.405";
    stored(quote);
    inGrid([&] {
        inQuote("BTNALTERA", [&] {
            user.showTab("Faturamento");
            user.type("TXTCODFISCTV", "5.102");
            user.showTab("Produtos");
            user.type("TXTCODMATPEM", "A7");
            user.type("TXTCODFISPEM", "5.405");
            user.press("BTNMATOK");
            user.press("BTNOK");
        });
    });
    EXPECT_EQ(rows("FATURPEM", "CODFISPEM"), "5.405;5.102");
}

TEST_F(QuoteFormsTest, ALineWithACfopOfItsOwnFollowsWhatTheNewCustomerIs) {
    for (const char* code : {"6.404", "6.108"}) addCfop(code);
    change("CONTACLI", {"C1"},
           {{"CIDADECLI", "CURITIBA"},
            {"ESTADOCLI", "PR"},
            {"INSCRCLI", "ISENTO"},
            {"FLAG_CLI", QString(15, ' ') + "N"}});
    TmanFATURCTV quote = emptyQuote();
    quote.CODCLICTV = "C2";
    quote.CODFISCTV = "6.404";
    quoteProduct(quote, "A7", 1);
    quoteProduct(quote, "M3", 1).PEM_CODFISPEM = "6.102";
    stored(quote);
    for (const auto& [customer, cfop] : {std::pair{"C1", "6.108"}, {"C2", "6.102"}}) {
        inGrid([&, code = customer] {
            inQuote("BTNALTERA", [&] {
                user.type("TXTCODCLICTV", code);
                user.press("BTNOK");
            });
        });
        EXPECT_EQ(rows("FATURPEM", "CODFISPEM"), QString(";") + cfop);
    }
}

// Paint, which has a CEST, was quoted for a wrong customer, and paid the ICMS again for the right one.
TEST_F(QuoteFormsTest, WhatHasACestGetsTheUsualCfopAfterAWrongCustomer) {
    addCfop("5.405");
    change("LIVROFIS", {"5.405"}, {{"CSTICMFIS", "060"}});
    ASSERT_TRUE(ATUALIZA_CFOP_ARQUIVO(KCODFISPEDD, "5.405"));
    change("ESTOQMAT", {"A7"}, {{"CODCESTMAT", "2400100"}});
    change("CONTACLI", {"C2"}, {{"CODFISCLI", "6.102"}});
    TmanFATURCTV quote = emptyQuote();
    quote.CODCLICTV = "C2";
    quote.CODFISCTV = "6.102";
    for (const char* product : {"A7", "M3"}) quoteProduct(quote, product, 1);
    stored(quote);
    giveTo("C1");
    EXPECT_EQ(rows("FATURCTV", "CODFISCTV") + " " + rows("FATURPEM", "CODMATPEM CODFISPEM"),
              "5.405 A7|;M3|5.102");
}

TEST_F(QuoteFormsTest, TheCfopThatWasTypedFollowsANewCustomerToHisState) {
    for (const char* code : {"5.405", "6.404", "6.108"}) addCfop(code);
    TmanFATURCTV quote = emptyQuote();
    quote.CODFISCTV = "5.405";
    quoteProduct(quote, "A7", 1);
    stored(quote);
    const auto cfopFor = [&](const char* customer) {
        giveTo(customer);
        return rows("FATURCTV", "CODFISCTV");
    };
    EXPECT_EQ(cfopFor("C2"), "6.404");
    EXPECT_EQ(cfopFor("C1"), "5.405");
    const auto isTaxpayer = [](const char* registration, const char* taxpayer) {
        change("CONTACLI", {"C2"}, {{"INSCRCLI", registration}, {"FLAG_CLI", QString(15, ' ') + taxpayer}});
    };
    isTaxpayer("ISENTO", "N");
    EXPECT_EQ(cfopFor("C2"), "6.108");
    EXPECT_EQ(cfopFor("C1"), "5.405");
    isTaxpayer("1234567850", "S");
    change("CONTACLI", {"C1"}, {{"CIDADECLI", "CURITIBA"}, {"ESTADOCLI", "PR"}});
    EXPECT_EQ(cfopFor("C1"), "6.404") << "he has moved";

    addCfop("6.110");
    change("CONTACLI", {"C1"}, {{"CIDADECLI", "MANAUS"}, {"ESTADOCLI", "AM"}});
    inGrid([&] {
        inQuote("BTNALTERA", [&] {
            user.showTab("Faturamento");
            user.type("TXTCODFISCTV", "6110");
            user.press("BTNOK");
        });
    });
    EXPECT_EQ(cfopFor("C1"), "6.110");
    change("CONTACLI", {"C1"}, {{"CIDADECLI", "CURITIBA"}, {"ESTADOCLI", "PR"}});
    TmanFATURPED delivery = goodsOrder();
    delivery.campNUMCOTPED = 1;
    EXPECT_EQ(proposedMainCfop(delivery, "6.102"), "6.102") << "he has left the free trade zone";
    EXPECT_EQ(cfopFor("C1"), "6.102");
}

// An imported machine and a part: what is the part's own was typed before.
TEST_F(QuoteFormsTest, ACfopThatWasMistypedLeavesNoTraceInTheLines) {
    for (const char* code : {"5.405", "5.102A"}) addCfop(code);
    TmanFATURCTV quote = emptyQuote();
    quote.CODFISCTV = "5.102A";
    quoteProduct(quote, "A7", 1).PEM_CODFISPEM = "5.102A";  // as earlier versions stored it
    quoteProduct(quote, "M3", 1).PEM_CODFISPEM = "5.102";
    stored(quote);
    inGrid([&] {
        inQuote("BTNALTERA", [&] {
            for (const char* cfop : {"5.405", "5.102A"}) {
                user.showTab("Faturamento");
                user.type("TXTCODFISCTV", cfop);
                user.showTab("Produtos");
                user.type("TXTCODMATPEM", "A7");
                user.focus("TXTQTDITEPEM");
            }
            user.press("BTNMATOK");
            user.press("BTNOK");
        });
    });
    EXPECT_EQ(rows("FATURPEM", "CODFISPEM"), "5.102A;5.102");
}

// The quote had no other one first, so the part's was its own, too.
TEST_F(QuoteFormsTest, ALineKeepsTheCfopThatWasTypedForItWhileTheQuoteHadTheSame) {
    addCfop("5.405");
    stored(mixedQuote());  // of A7
    for (const auto& [product, ofLine, ofQuote] :
         {std::tuple{"A7", "5.405", "5.405"}, {"M3", "", "5.102"}, {"", "", "5.102"}})
        inGrid([&] {
            inQuote("BTNALTERA", [&] {
                user.showTab("Produtos");
                if (*product) {
                    user.type("TXTCODMATPEM", product);
                    user.type("TXTQTDITEPEM", "1");
                    user.type("TXTCODFISPEM", ofLine);
                    user.press("BTNMATOK");
                }
                user.showTab("Faturamento");
                user.type("TXTCODFISCTV", ofQuote);
                user.press("BTNOK");
            });
        });
    EXPECT_EQ(rows("FATURPEM", "CODMATPEM CODFISPEM").section(';', 0, 1), "A7|5.405;M3|");
}

TEST_F(QuoteFormsTest, AStoredQuoteGetsThePlateOfItsNewCarrier) {
    change("FATURTRA", {"T1"}, {{"PLACATRA", "ABC-1234"}, {"ESTPLACTRA", "SP"}});
    company.add("FATURTRA", {{"CODTRANS", "T2"}, {"PLACATRA", "XYZ-9876"}, {"ESTPLACTRA", "SP"}});
    TmanFATURCTV quote = mixedQuote();
    quote.campPLACACTV = "ABC-1234";
    quote.campESTPLACCTV = "SP";
    stored(quote);
    inGrid([&] {
        inQuote("BTNALTERA", [&] {
            user.showTab("Volumes");
            user.type("TXTCODTRANCTV", "T2");
            user.press("BTNOK");
        });
    });
    EXPECT_EQ(rows("FATURCTV", "PLACACTV ESTPLACCTV"), "XYZ-9876|SP");
    // He has another lorry when it is copied.
    change("FATURTRA", {"T2"}, {{"PLACATRA", "DEF-5678"}});
    ASSERT_TRUE(DMFATURA.TBFATURCTV.first());
    EXPECT_EQ(duplicateOf(loadQuote(DMFATURA.TBFATURCTV)).campPLACACTV, "DEF-5678");
}

TEST_F(QuoteFormsTest, ACustomerWhoWasTypedByMistakeLeavesThePricesAsTheyWereAgreedOn) {
    company.add("CONTATPR", {{"CODCLITPR", "C2"}, {"CODMATTPR", "M3"}, {"PREVENTPR", 80}});
    company.add("CONTACLI",
                {{"CODIGOCLI", "C3"}, {"RAZSOCCLI", "OFICINA"}, {"SITUATICLI", "A"}, {"ESTADOCLI", "SP"}});
    TmanFATURCTV quote = emptyQuote();
    for (const char* product : {"A7", "M3"}) quoteProduct(quote, product, 1);
    quote.campPERDESCTV = 10;
    applyDiscount(quote, DiscountBase::TypedPrice);
    stored(quote);
    for (const char* product : {"A7", "M3"}) change("ESTOQMAT", {product}, {{"PRECOVEN", 120}});
    const QString agreed = rows("FATURPEM", "CODMATPEM CUSDIGPEM CUSUNIPEM VALITEPEM FLAG_PEM");
    inGrid([&] {
        inQuote("BTNALTERA", [&] {
            user.showTab("Produtos");
            user.type("TXTCODMATPEM", "A7");
            enter("");
            user.showTab("Geral");
            for (const char* customer : {"C2", "C3", "C1"}) {
                user.type("TXTCODCLICTV", customer);
                enter("");
            }
            EXPECT_EQ(user.text("LBLVALMATCTV"), "180,00");
            EXPECT_EQ(user.text("TXTCUSDIGPEM"), "100,0000");
            user.press("BTNOK");
        });
    });
    EXPECT_EQ(rows("FATURPEM", "CODMATPEM CUSDIGPEM CUSUNIPEM VALITEPEM FLAG_PEM"), agreed);
}

TEST_F(QuoteFormsTest, AnotherCustomerIsQuotedHisOwnPricesAndThoseThatWereTyped) {
    for (const char* product : {"A7", "M3"})
        company.add("CONTATPR", {{"CODCLITPR", "C2"}, {"CODMATTPR", product}, {"PREVENTPR", 80}});
    company.add("CONTATPR", {{"CODCLITPR", "C2"}, {"CODMATTPR", "Z1"}, {"PERCPRETPR", 20}});
    company.add("ESTOQMPR", {{"CODMATMPR", "Z1"}, {"CODPREMPR", "ATACADO"}, {"PREVENMPR", 50}});
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 1);
    quoteProduct(quote, "M3", 1, 95);
    TTKTBPEMSERePRO ofTable = quoteProduct(quote, "Z1", 1, 50);
    ofTable.PEM_CODPREPEM = "ATACADO";
    ASSERT_TRUE(PRODUTOS_MANUT_KMENS(quote, ofTable));
    quote.campPERDESCTV = 10;
    applyDiscount(quote, DiscountBase::TypedPrice);
    stored(quote);
    change("ESTOQMAT", {"A7"}, {{"PRECOVEN", 120}});
    inGrid([&] {
        inQuote("BTNALTERA", [&] {
            for (const auto& [customer, total] : {std::pair{"C1", "220,50"}, {"C2", "229,50"}}) {
                user.type("TXTCODCLICTV", customer);
                enter("");
                EXPECT_EQ(user.text("LBLVALMATCTV"), total);
            }
            user.press("BTNOK");
        });
    });
    EXPECT_EQ(rows("FATURPEM", "CODMATPEM CUSDIGPEM CUSUNIPEM"), "A7|80|72;M3|95|85.5;Z1|80|72");
}

TEST_F(QuoteFormsTest, ATypedPriceIsBackOnceACustomerWithHisOwnWasCorrected) {
    company.add("CONTATPR", {{"CODCLITPR", "C2"}, {"CODMATTPR", "A7"}, {"PREVENTPR", 80}});
    inGrid([&] {
        inQuote("BTNNOVA", [&] {
            user.type("TXTCODCLICTV", "C1");
            user.showTab("Produtos");
            user.focus("TXTCODMATPEM");
            for (const char* text : {"A7", "3", "90"}) enter(text);
            user.showTab("Geral");
            for (const auto& [customer, total] : {std::pair{"C2", "240,00"}, {"C1", "270,00"}}) {
                user.type("TXTCODCLICTV", customer);
                enter("");
                EXPECT_EQ(user.text("LBLVALMATCTV"), total);
            }
            user.answer("foi digitado ?", "Sim");
            user.key(Qt::Key_Escape);
        });
    });
}

// C2's own price can't be typed over.
TEST_F(QuoteFormsTest, TheProductThatIsBeingTypedHasThePriceOfTheNextCustomer) {
    company.add("CONTATPR", {{"CODCLITPR", "C2"}, {"CODMATTPR", "A7"}, {"PREVENTPR", 80}});
    inGrid([&] {
        inQuote("BTNNOVA", [&] {
            for (const auto& [customer, price] : {std::pair{"C2", "80,0000"}, {"C1", "100,0000"}}) {
                user.showTab("Geral");
                user.type("TXTCODCLICTV", customer);
                user.showTab("Produtos");
                user.type("TXTCODMATPEM", "A7");
                user.focus("TXTQTDITEPEM");
                EXPECT_EQ(user.text("TXTCUSDIGPEM"), price);
                EXPECT_EQ(user.findWidget("TXTCUSDIGPEM").isEnabled(), customer == QString("C1"));
            }
            user.answer("foi digitado ?", "Sim");
            user.key(Qt::Key_Escape);
        });
    });
}

TEST_F(QuoteFormsTest, ADiscountIsApprovedForItsCustomerAndJudgedInItsCurrency) {
    company.change("FATURINS", {{"DESMAXINS", 10}});
    company.add("CONTAMOE", {{"CODMOE", "USD"}});
    company.add("CONTACOT", {{"CODMOE", "USD"},
                             {"DATACLA", TznDATAS::DATA_TO_STRING(dtDATAtoJULIANA, znGERAL.DATADIA)},
                             {"VALORCOT", 5}});
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 10, 50);
    stored(quote);
    change("FATURCTV", {1}, {{"CODDESCTV", "A"}});
    const auto alter = [&](const std::function<void()>& work) {
        inGrid([&] {
            inQuote("BTNALTERA", [&] {
                work();
                user.press("BTNOK");
            });
        });
        return rows("FATURCTV", "CODCLICTV CODMOECTV CODDESCTV");
    };
    EXPECT_EQ(alter([&] { user.type("TXTNOMSOLCTV", "ANA"); }), "C1||A");
    const auto tryCurrency = [&] {
        user.showTab("Faturamento");
        user.type("TXTCODMOECTV", "USD");
        user.answer("NÃO FORAM CONVERTIDOS");
        user.answer("A DATA DA COTAÇÃO É OBRIGATORIA");
        user.press("BTNOK");
        user.type("TXTCODMOECTV", "");
        user.answer("NÃO FORAM CONVERTIDOS");
    };
    EXPECT_EQ(alter(tryCurrency), "C1||A");
    EXPECT_EQ(alter([&] { user.type("TXTCODCLICTV", "C2"); }), "C2||F");
    const auto quoteIn = [&](const QString& currency, const QString& day) {
        return alter([&] {
            user.showTab("Faturamento");
            user.type("TXTCODMOECTV", currency);
            user.answer("NÃO FORAM CONVERTIDOS");
            user.type("TXTDATCOTCTV", day);
        });
    };
    EXPECT_EQ(quoteIn("USD", "05032026"), "C2|USD|S") << "US$ 50 for what costs R$ 100";
    EXPECT_EQ(quoteIn(" ", ""), "C2||F") << "a blank is no currency";

    // What is typed while dollars are tried is judged in reais, too.
    change("FATURCTV", {1}, {{"CODDESCTV", "A"}});
    const auto typeInDollars = [&] {
        user.showTab("Faturamento");
        user.type("TXTCODMOECTV", "USD");
        user.answer("NÃO FORAM CONVERTIDOS");
        typePriced("M3", "1", "50");
        user.press("BTNMATOK");
        user.showTab("Faturamento");
        user.type("TXTCODMOECTV", "");
        user.answer("NÃO FORAM CONVERTIDOS");
    };
    EXPECT_EQ(alter(typeInDollars), "C2||F");
}

// Who is told to check the prices after another currency can type them.
TEST_F(QuoteFormsTest, ACustomersOwnPriceCanBeCorrectedForAnotherCurrency) {
    company.add("CONTATPR", {{"CODCLITPR", "C1"}, {"CODMATTPR", "A7"}, {"PREVENTPR", 50}});
    company.add("CONTAMOE", {{"CODMOE", "USD"}});
    company.add("CONTACOT", {{"CODMOE", "USD"},
                             {"DATACLA", TznDATAS::DATA_TO_STRING(dtDATAtoJULIANA, znGERAL.DATADIA)},
                             {"VALORCOT", 5}});
    inGrid([&] {
        inQuote("BTNNOVA", [&] {
            user.type("TXTCODCLICTV", "C1");
            user.showTab("Produtos");
            typeFour("A7");
            user.showTab("Faturamento");
            user.type("TXTCODMOECTV", "USD");
            user.answer("E VALEM AGORA EM USD");
            user.showTab("Produtos");
            user.type("TXTCODMATPEM", "A7");
            user.focus("TXTQTDITEPEM");
            user.type("TXTCUSDIGPEM", "10");
            user.press("BTNMATOK");
            EXPECT_EQ(user.text("LBLVALMATCTV"), "40,00");
            user.answer("foi digitado ?", "Sim");
            user.key(Qt::Key_Escape);
        });
    });
}

// The next code would be typed over the price, which can be reached with Tab.
TEST_F(QuoteFormsTest, AProductWithACustomersOwnPriceIsCompleteWithItsQuantityInStoredQuotesToo) {
    company.add("CONTATPR", {{"CODCLITPR", "C1"}, {"CODMATTPR", "A7"}, {"PREVENTPR", 100}});
    stored(mixedQuote());
    inGrid([&] {
        inQuote("BTNALTERA", [&] {
            user.showTab("Produtos");
            user.focus("TXTCODMATPEM");
            for (const char* text : {"A7", "5", "M3", "2", "90"}) enter(text);
            user.press("BTNOK");
        });
    });
    EXPECT_EQ(rows("FATURPEM", "CODMATPEM QTDITEPEM CUSDIGPEM"), "A7|5|100;M3|2|90;         1|1|200");
}

// As in an order: he gets that for what he buys.
TEST_F(QuoteFormsTest, WhatIsBoughtFromACustomerCostsWhatHeAsksWhateverDiscountHeHas) {
    company.add("CONTATPR", {{"CODCLITPR", "C1"}, {"CODMATTPR", "A7"}, {"PERCPRETPR", 10}});
    inGrid([&] {
        for (const auto& [cfop, mayBeTyped] : {std::pair{"5102", false}, {"1102", true}})
            inQuote("BTNNOVA", [&, code = cfop, expected = mayBeTyped] {
                user.type("TXTCODCLICTV", "C1");
                user.showTab("Faturamento");
                user.type("TXTCODFISCTV", code);
                user.showTab("Produtos");
                user.type("TXTCODMATPEM", "A7");
                enter("");
                EXPECT_EQ(user.findWidget("TXTCUSDIGPEM").isEnabled(), expected) << code;
                user.answer("o que foi digitado ?", "Sim");
                user.press("BTNCANCELA");
            });
    });
}

TEST_F(QuoteFormsTest, ACfopThatWasTypedOutlivesAWrongCustomer) {
    addCfop("5.917", {{"MATBASFFIS", "N"}});
    for (const char* customer : {"C1", "C2"}) change("CONTACLI", {customer}, {{"CODFISCLI", "5.102"}});
    inGrid([&] {
        inQuote("BTNNOVA", [&] {
            for (const auto& [customer, cfop] : {std::pair{"C1", "5.102"}, {"C2", "5.917"}}) {
                user.showTab("Geral");
                user.type("TXTCODCLICTV", customer);
                enter("");
                user.showTab("Faturamento");
                EXPECT_EQ(user.text("TXTCODFISCTV").trimmed(), cfop);
                user.type("TXTCODFISCTV", "5917");
            }
            user.answer("o que foi digitado ?", "Sim");
            user.press("BTNCANCELA");
        });
    });
}

// The next customer would have it for nothing.
TEST_F(QuoteFormsTest, ASaleThatWasTypedAsALoanFirstIsSoldToTheNextCustomerToo) {
    addCfop("5.908", {{"MATBASFFIS", "N"}, {"OPERAFIS", "O"}});
    for (const char* customer : {"C1", "C2"})
        change("CONTACLI", {customer},
               {{"NOMECONCLI", "MARIA"}, {"CODTCPCLI", "2X"}, {"CODFISCLI", "5.102"}});
    inGrid([&] {
        inQuote("BTNNOVA", [&] {
            user.type("TXTCODCLICTV", "C1");
            user.showTab("Condições");
            user.type("TXTDBASFATCTV", "05032026");
            user.type("TXTOBSPRACTV", "SEMANAL");
            typeMain("5908");
            typePriced("A7", "1", "100");
            user.press("BTNMATOK");
            typeMain("5102");
            user.press("BTNOK");
        });
        inQuote("BTNALTERA", [&] {
            user.showTab("Geral");
            user.type("TXTCODCLICTV", "C2");
            user.press("BTNOK");
        });
    });
    EXPECT_EQ(rows("FATURCTV", "CODCLICTV CODFISCTV"), "C2|6.102");  // elsewhere
}

TEST_F(QuoteFormsTest, ServicesAndTermsFollowTheirCodesAndTaxesAreWithheldAsInAnOrder) {
    company.add("LIVROSER", {{"CODSERSMU", "1702"}, {"NOMESMU", "DIGITAÇÃO"}, {"ALIQISSSMU", 5}});
    change("CONTAMUN", {"SÃO PAULO", "SP"}, {{"RETISSMUN", "S"}});
    company.add("FATURTCP",
                {{"CODIGOTCP", "GR"}, {"NOMETCP", "BRINDE"}, {"TIPOTCP", "D"}, {"TOTPARCTCP", 1}});
    stored(mixedQuote());
    const auto isTicked = [&](const char* name) { return user.find<QCheckBox>(name).isChecked(); };
    inGrid([&] {
        inQuote("BTNALTERA", [&] {
            user.showTab("Serviços");
            EXPECT_TRUE(isTicked("CHKCODBASISS") && isTicked("CHKCODBASIRF") && isTicked("CHKCODBASPCC"));
            user.choose("RADTIPOSERCTV", "Recibo de Locação");
            enter("");
            EXPECT_FALSE(isTicked("CHKCODBASISS") || isTicked("CHKCODBASIRF") || isTicked("CHKCODBASPCC"));
            user.choose("RADTIPOSERCTV", "Prestação de Serviço");
            enter("");
            user.showTab("Geral");
            user.type("TXTCODCLICTV", "C2");
            enter("");
            user.showTab("Serviços");
            EXPECT_FALSE(isTicked("CHKCODBASISS"));
            user.type("TXTCODSERCTV", "1702");
            enter("");
            user.showTab("Condições");
            user.type("TXTCODTCPCTV", "GR");
            enter("");
            user.press("BTNOK");
        });
    });
    EXPECT_EQ(rows("FATURCTV", "MUNPRECTV ALIQISSCTV OBSPAGCTV"), "CURIT|5|BRINDE");
}

TEST_F(QuoteFormsTest, NothingIsReservedAfterwardsWithoutStock) {
    ASSERT_TRUE(GRAVAFLAG(flg13QTDNAODIS, "B"));
    stored(mixedQuote());
    inGrid([&] {
        inQuote("BTNALTERA", [&] {
            user.showTab("Produtos");
            user.focus("CHKFAZRESCTV");
            user.answer("-3,000");
            user.key(Qt::Key_Space);
            user.focus("TXTCODMATPEM");
            user.press("BTNOK");
        });
    });
    EXPECT_EQ(figure("ESTOQMAT", {"A7"}, "QTDEJACOT"), 0);
}

TEST_F(QuoteFormsTest, WhatAnotherStationSellsMeanwhileIsNotReserved) {
    limitStock(5);
    TmanFATURCTV quote = mixedQuote();
    quote.ISFAZRESCTV = true;
    stored(quote);
    const auto alter = [&](const std::function<void()>& work) {
        inGrid([&] {
            inQuote("BTNALTERA", [&] {
                user.showTab("Produtos");
                work();
                user.press("BTNOK");
            });
        });
        return figure("ESTOQMAT", {"A7"}, "QTDEJACOT");
    };
    const auto type = [&](const char* quantity) {
        user.type("TXTCODMATPEM", "A7");
        enter("");
        user.type("TXTQTDITEPEM", quantity);
        user.press("BTNMATOK");
    };
    EXPECT_EQ(alter([&] {
                  type("5");
                  saved(goodsOrder({{"A7", 1}}));
                  user.answer("Saldo após Cotação:         -1,000");
                  user.press("BTNOK");
                  EXPECT_EQ(user.focused(), "TXTCODMATPEM");
                  type("4");
              }),
              -4);
    change("ESTOQDEP", {"A7", "01"}, {{"QTDEATU", 1}});
    EXPECT_EQ(alter([] {}), -4);  // what it holds is its own
}

TEST_F(QuoteFormsTest, ACopyLeavesOutWhatIsntSoldAnyMore) {
    TmanFATURCTV quote = emptyQuote();
    for (const char* product : {"A7", "M3"}) quoteProduct(quote, product, 1);
    stored(quote);
    for (const char* ended : {"A7", "M3"}) {
        change("ESTOQMAT", {ended}, {{"SITUATIMAT", "N"}});
        inGrid([&] {
            user.answer("No. da Cotação: ", "Sim");
            user.answer("Inativo ou bloqueado para venda: " + QString(ended));
            user.press("BTNDUPLICA");
        });
    }
    EXPECT_EQ(rows("FATURPEM", "NUMPEDPEM CODMATPEM"), "1|A7;1|M3;2|M3");
}

TEST_F(QuoteFormsTest, ACopyReservesOnlyWhatIsInStock) {
    TmanFATURCTV quote = mixedQuote();
    quote.ISFAZRESCTV = true;
    stored(quote);
    ASSERT_TRUE(GRAVAFLAG(flg13QTDNAODIS, "B"));
    inGrid([&] {
        user.answer("No. da Cotação: 1", "Sim");
        user.answer("Saldo após Cotação");
        user.press("BTNDUPLICA");
    });
    EXPECT_EQ(company.count("FATURCTV"), 2);
    EXPECT_EQ(figure("ESTOQMAT", {"A7"}, "QTDEJACOT"), -3);
}

TEST_F(QuoteFormsTest, WhoCopiesLastMonthsQuoteReadsThatItNamesLastMonthsPurchaseOrder) {
    TmanFATURCTV quote = mixedQuote();
    quote.NUMPCOCTV = "4711";
    quote.KTBCTVPRODUTOS[0].PEM_ITEMPCOPEM = 1;
    stored(quote);
    inGrid([&] {
        user.answer("Pedido de Compra: 4711 (também na cópia)", "Não");
        user.press("BTNDUPLICA");
    });
}

// Half of a sofa in linen was paid. The one in leather was billed by a copy, and cost all of it.
TEST_F(QuoteFormsTest, WhoCopiesAQuoteThatIsPaidInPartReadsThatTheAdvanceStaysWithIt) {
    company.add("CONTACOM", {{"CLIFORCOM", "C1"},
                             {"REFECOM", "SINAL"},
                             {"TIPOCOMCOM", "R"},
                             {"SITUACOM", "T"},
                             {"VALLIQCZ", 300}});
    TmanFATURCTV quote = mixedQuote();
    quote.PREREFECTV = "SINAL";
    stored(quote);
    inGrid([&] {
        user.answer("Fica com a cotação copiada: o adiantamento SINAL.\nPara substituí-la, responda Não",
                    "Não");
        user.press("BTNDUPLICA");
        change("FATURCTV", {1}, {{"SITUACTV", "N"}});
        user.answer("No. da Cotação: 1", "Não");
        user.press("BTNDUPLICA");
        EXPECT_FALSE(user.messages().last().contains("adiantamento"));
    });
}

// A shop's order for the summer was that of last year, at last year's prices. What only a table has a price
// for may have been typed as it stands there.
TEST_F(QuoteFormsTest, WhoCopiesLastSeasonsQuoteReadsWhichPricesHaveChangedSince) {
    change("ESTOQMAT", {"M3"}, {{"PRECOVEN", 0}});
    company.add("ESTOQPRE", {{"CODIGOPRE", "ATACADO"}});
    company.add("ESTOQMPR", {{"CODMATMPR", "M3"}, {"CODPREMPR", "ATACADO"}, {"PREVENMPR", 100}});
    TmanFATURCTV quote = emptyQuote();
    for (const auto& [product, price] : {std::pair{"A7", 100}, {"M3", 100}, {"Z1", 95}})
        quoteProduct(quote, product, 10, price);
    change("CONTACLI", {"C1"}, {{"CODTCPCLI", "3X"}});
    stored(quote);
    const auto copy = [&](const char* question) {
        user.answer(question, "Não");
        user.press("BTNDUPLICA");
        return user.messages().last().contains("mudaram");
    };
    inGrid([&] {
        EXPECT_FALSE(copy("No. da Cotação: 1"));
        for (const char* product : {"A7", "Z1"}) change("ESTOQMAT", {product}, {{"PRECOVEN", 105}});
        copy("mudaram desde então: A7.\nPelos de hoje custaria 50,00 a mais.");
        change("ESTOQMPR", {"M3", "ATACADO"}, {{"PREVENMPR", 50}});
        copy("mudaram desde então: A7, M3.\nPelos de hoje custaria 450,00 a menos.");
        change("CONTACLI", {"C1"}, {{"CODTCPCLI", "1X"}});
        copy("A cópia mantém a condição de pagamento 3X (no cadastro do cliente: 1X).");
        change("FATURCTV", {1}, {{"SITUACTV", "N"}});
        EXPECT_FALSE(copy("No. da Cotação: 1"));
    });
}

TEST_F(QuoteFormsTest, OnlyADestinationThatTheClerkHasChosenIsProposedAgain) {
    ASSERT_TRUE(GRAVAFLAG(flg19DESTMERINS, "I") && GRAVAFLAG(flg07DESTMERULT, "N"));
    change("CONTACLI", {"C1"}, {{"INSCRCLI", "ISENTO"}});
    TmanFATURCTV ofConsumer = mixedQuote();
    ofConsumer.DESTMERCTV = "S";
    stored(ofConsumer);
    inGrid([&] {
        inQuote("BTNALTERA", [&] { user.press("BTNOK"); });
        inQuote("BTNNOVA", [&] {
            for (const auto& [customer, place] : {std::pair{"C2", 1}, {"C1", 0}, {"C2", 1}}) {
                user.type("TXTCODCLICTV", customer);
                enter("");
                EXPECT_EQ(user.find<RadioGroup>("RADDESTMERCTV").index(), place) << customer;
            }
            user.answer("o que foi digitado ?", "Sim");
            user.press("BTNCANCELA");
        });
    });
}

TEST_F(QuoteFormsTest, ADestinationThatARegisterFixesCannotBeChosenInAStoredQuoteEither) {
    ASSERT_TRUE(GRAVAFLAG(flg19DESTMERINS, "N"));
    stored(mixedQuote());
    inGrid([&] {
        inQuote("BTNALTERA", [&] {
            EXPECT_FALSE(user.findWidget("RADDESTMERCTV").isEnabled());
            user.press("BTNOK");
        });
    });
}

TEST_F(QuoteFormsTest, AQuoteFollowsACustomerWhoIsNoTaxpayerForAWhile) {
    ASSERT_TRUE(GRAVAFLAG(flg19DESTMERINS, "I") && GRAVAFLAG(flg07DESTMERULT, "S"));
    stored(mixedQuote());
    for (const auto& [registration, destination] : {std::pair{"ISENTO", "S"}, {"110042490114", "N"}}) {
        change("CONTACLI", {"C1"}, {{"INSCRCLI", registration}});
        inGrid([&] { inQuote("BTNALTERA", [&] { user.press("BTNOK"); }); });
        EXPECT_EQ(ABREFLAG(DMFATURA.TBFATURCTV, flg03DESTMERCTV), destination);
    }
}

TEST_F(QuoteFormsTest, WhatWasQuotedAsALoanWithoutPaymentIsPaidForOnceItIsSold) {
    addCfop("5.908", {{"MATBASFFIS", "N"}, {"OPERAFIS", "O"}});
    change("FATURTCP", {"3X"}, {{"INFPAGTCP", "15"}});
    const auto typeProduct = [&](const char* product) {
        typePriced(product, "4", "100");
        user.type("TXTCODFISPEM", "5102");
        user.press("BTNMATOK");
    };
    const std::tuple<const char*, const char*, std::function<void()>, const char*> cases[] = {
        {"5.908", "", [&] { typeMain("5102"); }, "15"},
        {"5.102", "5.908", [&] { typeProduct("A7"); }, "15"},
        {"5.908", "", [&] { typeProduct("M3"); }, "15"},  // beside it
        {"5.908", "",
         [&] {
             user.showTab("Serviços");
             user.type("TXTCODSERCTV", "1401");
             user.type("TXTQTDITESER", "1");
             user.type("TXTCUSTODIGSER", "100");
             user.focus("GRDDESCRSER");
             enter("REVISAO");
             user.press("BTNSEROK");
         },
         "15"},
        // A sale that is paid elsewhere, with a mistyped CFOP in between.
        {"5.102", "",
         [&] {
             typeMain("5908");
             typeMain("5102");
         },
         "90"}};
    for (const auto& [main, own, correct, means] : cases) {
        TmanFATURCTV quote = emptyQuote();
        quoteProduct(quote, "A7", 3).PEM_CODFISPEM = own;
        quote.CODFISCTV = main;
        quote.MEIOPAGCTV = "90";
        stored(quote);
        inGrid([&] {
            inQuote("BTNALTERA", [&] {
                correct();
                user.press("BTNOK");
            });
        });
        EXPECT_EQ(DMFATURA.TBFATURCTV.text("INFPAGCTV"), means) << main << own;
    }
}

// A quote has no place for it, and without it the margin isn't adjusted to the customer's state.
TEST_F(QuoteFormsTest, OrdersHaveTheRegistrationAsSubstituteThatWasTypedLastForTheirState) {
    znGERAL.KISTEMalgumSERVICO = false;
    company.change("FATURINS", {{"CODTCPINS", "1X"}, {"CODTRANS", "T1"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "010"}});
    for (const char* code : {"6.401", "5.910", "6.910"}) addCfop(code, {{"CSTICMFIS", "010"}});
    change("ESTOQRED", {"01", "TD"}, {{"STRPERRED", 40}});
    const auto type = [&](TfmINCALT mode, const std::function<void()>& work) {
        user.inForm("TFRMPEDINCALTPRODUTOS", [&] {
            work();
            user.press("BTNOK");
        });
        EXPECT_TRUE(OrderEntry().FATURPED_INCALT(mode));
    };
    const auto typeOrder = [&](const char* cfop) {
        user.type("TXTCODCLIPED", "C2");
        user.type("TXTCODFISPED1", cfop);
        user.inForm("TFRMPEDDIGPRODUTO", [&] {
            for (const char* text : {"A7", "", "10", ""}) enter(text);
            user.press("BTNSAIDA");
        });
        user.press("BTNPRODUTOS");
    };
    type(fmINCLUSAO, [&] {
        typeOrder("6401");
        user.showTab("outras Informações");
        user.type("TXTINSSUBTPED", "9900012354");
    });
    type(fmINCLUSAO, [&] { typeOrder("6910"); });
    TmanFATURCTV quote = emptyQuote();
    quote.CODCLICTV = "C2";
    quote.CODFISCTV = "6.401";
    quoteProduct(quote, "A7", 10);
    // Nothing is withheld for this one, whose rate in the customer's state isn't known.
    company.add("ESTOQCLF", {{"CODIGOCLF", "02"}, {"CODNCMCLF", "7318.16.00"}, {"ALIIPICLF", 10}});
    company.add("ESTOQRED", {{"CLASFISRED", "02"}, {"ESTADORED", "TD"}, {"AICMPRORED", 12}});
    change("ESTOQMAT", {"M3"}, {{"CLASFISMAT", "02"}});
    quoteProduct(quote, "M3", 1).PEM_CODFISPEM = "6.102";
    quote = stored(quote);
    user.answer("Confirma", "Sim");
    EXPECT_TRUE(CTV_ATUALIZA_MANUT_KMENS(quote, "F", {}));
    EXPECT_EQ(rows("FATURPED", "INSSUBTPED VALSTRPED"),
              "9900012354|177.48;9900012354|177.48;9900012354|177.48");

    // A new one holds for copies, too, whatever else was open or is opened.
    type(fmINCLUSAO, [&] {
        typeOrder("6401");
        TiniTRATA(iniFATURAINI).GRAVACAO_INI("INSCRICAODESUBSTITUTO", "PR", "9900012435");  // another station
    });
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, 2));
    type(fmALTERACAO, [] {});
    user.answer("Confirma Duplicação", "Sim");
    EXPECT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
    EXPECT_EQ(loaded(5).INSSUBTPED, "9900012435");

    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, 2));
    type(fmALTERACAO, [&] { user.type("TXTCODCLIPED", "C1"); });
    EXPECT_EQ(loaded(2).INSSUBTPED, "") << "it is sold within the state";
}

TEST_F(QuoteFormsTest, ALoadIsPaidByItsWeightAtTheQuotedPriceAlsoWhereTotalsAreTyped) {
    for (const char* cfop : {"5.102", "6.102"}) change("LIVROFIS", {cfop}, {{"FLAGTBFIS", "      S"}});
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 1, 5.899);
    quote = stored(quote);
    user.answer("Confirma o faturamento", "Sim");
    ASSERT_TRUE(CTV_ATUALIZA_MANUT_KMENS(quote, "F", {}));
    const auto correct = [&](int order, const std::function<void()>& work) {
        user.inForm("TFRMPEDINCALTPRODUTOS", [&] {
            work();
            user.press("BTNOK");
        });
        EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, order) && OrderEntry().FATURPED_INCALT(fmALTERACAO));
        return loaded(order).campVALMATPED;
    };
    user.answer("Confirma alteração do Pedido", "Sim");
    const auto weigh = [&] {
        user.inForm("TFRMPEDDIGPRODUTO", [&] {
            user.type("TXTCODMATPEM", "A7");
            user.type("TXTQTDITEPEM", "985,4");
            user.press("BTNOKMAT");
            user.press("BTNSAIDA");
        });
        user.press("BTNPRODUTOS");
    };
    EXPECT_EQ(correct(quote.NUMPEDCTV, weigh), 5812.87);

    // The total of a copy is that of the typed price, too.
    user.answer("Confirma Duplicação", "Sim");
    EXPECT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
    EXPECT_EQ(correct(quote.NUMPEDCTV + 1, [&] { user.type("TXTCODCLIPED", "C2"); }), 5812.87);
}

// Only the quote, which it has left, knew which item each product was.
TEST_F(QuoteFormsTest, ACopyWithAPurchaseOrderGoesToAnotherCustomerAsThatOfATypedOrderDoes) {
    TmanFATURCTV quote = emptyQuote();
    quote.NUMPCOCTV = "OC-7";
    quoteProduct(quote, "A7", 3).PEM_ITEMPCOPEM = 2;
    TTKTBPEMSERePRO& ofAnother = quoteProduct(quote, "M3", 1);
    ofAnother.PEM_NUMPCOPEM = "OBRA 5";
    ofAnother.PEM_ITEMPCOPEM = 4;
    quote = stored(quote);
    user.answer("Confirma o faturamento", "Sim");
    ASSERT_TRUE(CTV_ATUALIZA_MANUT_KMENS(quote, "F", {}));
    user.answer("Confirma Duplicação", "Sim");
    EXPECT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
    user.inForm("TFRMPEDINCALTPRODUTOS", [&] {
        user.type("TXTCODCLIPED", "C2");
        user.press("BTNOK");
    });
    EXPECT_TRUE(OrderEntry().FATURPED_INCALT(fmALTERACAO));
    EXPECT_EQ(rows("FATURPED", "CODCLIPED NUMPCOPED"), "C1|OC-7;C2|OC-7");
    const auto lines = loaded(quote.NUMPEDCTV + 1).KTBPEDPRODUTOS;
    EXPECT_EQ(purchaseOrdersOf({}, lines), "OC-7, OBRA 5");
    EXPECT_EQ(lines[0].PEM_ITEMPCOPEM + 10 * lines[1].PEM_ITEMPCOPEM, 42);
}

// PR has no margin for what C2 buys there. Its order was refused as if his register had changed.
TEST_F(QuoteFormsTest, WhatWasQuotedForAWrongCustomerIsSentWhereTheRightOnesStateHasNoMargin) {
    company.add("ESTOQTRI", {{"CODIGOTRI", "010"}});
    addCfop("6.403", {{"CSTICMFIS", "010"}});
    change("CONTACLI", {"C1"}, {{"CODFISCLI", "5.102"}});
    change("CONTACLI", {"C2"}, {{"CODFISCLI", "6.403"}, {"CODTRACLI", "T1"}});
    for (const bool isCorrectedInQuote : {true, false}) {
        TmanFATURCTV quote = emptyQuote();
        quoteProduct(quote, "A7", 3);
        stored(quote);
        if (isCorrectedInQuote) giveTo("C2");
        bill(quote);
        const auto alter = [&](const char* customer) {
            user.answer("gerado a partir de uma Cotação", "Sim");
            user.inForm("TFRMPEDINCALTPRODUTOS", [&] {
                if (*customer) user.type("TXTCODCLIPED", customer);
                user.press("BTNOK");
            });
            EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, quote.NUMPEDCTV) &&
                        OrderEntry().FATURPED_INCALT(fmALTERACAO));
        };
        if (!isCorrectedInQuote) alter("C2");
        EXPECT_EQ(faultOfWaitingOrder(loaded(quote.NUMPEDCTV)).toStdString(), "");
        alter("");
        EXPECT_EQ(loaded(quote.NUMPEDCTV).campCODFISPED1, "6.102");
    }
}

TEST_F(QuoteFormsTest, ACopyAsksOnceForAMissingQuotation) {
    znGERAL.KCODMOEMAT = "US";
    company.add("CONTAMOE", {{"CODMOE", "US"}});
    TmanFATURCTV quote = emptyQuote();
    for (const char* product : {"A7", "M3"}) {
        quoteProduct(quote, product, 1).PEM_INFORMADOS = "N";
        change("ESTOQMAT", {product}, {{"PRECOVEN", 0}, {"PREVENMOE", 20}});
    }
    stored(quote);
    inGrid([&] {
        user.answer("COTAÇÃO INEXISTENTE", "Não");
        user.answer("No. da Cotação: 1", "Sim");
        user.press("BTNDUPLICA");
    });
}

TEST_F(QuoteFormsTest, NumbersOfAbandonedQuotesAreUsedAgain) {
    stored(mixedQuote());
    inGrid([&] {
        inQuote("BTNNOVA", [&] { user.press("BTNCANCELA"); });
        inQuote("BTNALTERA", [&] { user.press("BTNCANCELA"); });
        user.answer("No. da Cotação: 1", "Sim");
        user.press("BTNDUPLICA");
        EXPECT_EQ(rows("FATURCTV", "NUMCOTCTV ORIGEMCTV"), "1|D;2|P");
        user.type("TXTNUMCOTCTVALT", "1");
        user.answer("EXCLUSÃO da Cotação", "Sim");
        user.press("BTNEXCLUI");
    });
    EXPECT_EQ(rows("FATURPEM", "NUMPEDPEM TIPODOCPEM"), "2|C;2|R");
}

}  // namespace
