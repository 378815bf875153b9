// The sheet of an order, production orders, shipping documents and the reports by product.

#include <gmock/gmock.h>

#include <QRegularExpression>

#include "framework/state/folders.h"
#include "framework/state/state.h"
#include "orders/quotes/quote.h"
#include "orders/record/order_flags.h"
#include "reports_commercial/order_sheet/order_sheet.h"
#include "reports_commercial/orders/order_listings.h"
#include "reports_commercial/production/production_orders.h"
#include "reports_commercial/products/product_reports.h"
#include "reports_commercial/shipping/shipping_reports.h"
#include "support/lines.h"
#include "support/listings.h"
#include "support/pdf_files.h"
#include "support/quote_company.h"
#include "support/ui/test_user.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using Quantities = QList<std::pair<QString, double>>;
using Typed = QList<std::pair<const char*, const char*>>;  // without a text: pressed

struct OrderReports : testing::Test, QuoteCompany {
    TestUser user;
    QStringList lines;

    OrderReports() { company.create({"ESTOQGRU"}); }

    std::function<void()> filling(const char* form, const Typed& typed) {
        return [=, this] {
            user.inForm(form, [=, this] {
                for (const auto& [control, text] : typed)
                    if (!text)
                        user.press(control);
                    else if (QString(control).startsWith("RAD"))
                        user.choose(control, text);
                    else
                        user.type(control, text);
                user.press("BTNOK");
            });
        };
    }

    // As from the menu: a report has only the tables that it opens itself.
    void closed(const std::function<void()>& work) {
        DBCLOSEGERAL();
        work();
        company.open();
    }
    void print(void (*report)(), const char* form, const Typed& typed = {}) {
        closed([&] { lines = printed(user, report, form, filling(form, typed)); });
    }
    void printOnce(void (*report)(), const char* form, const Typed& typed = {}) {
        closed([&] { lines = printedOnce(user, report, filling(form, typed)); });
    }
    void printNothing(void (*report)(), const char* form, const QStringList& messages) {
        user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] { user.press("BTNVIDEO"); });
        filling(form, {})();
        for (const QString& message : messages) user.answer(message);
        closed(report);
    }

    QStringList with(const QString& text) const { return having(lines, text); }

    static int note(int number, const char* customer, const Quantities& quantities) {
        TmanFATURPED order = goodsOrder(quantities);
        order.campCODCLIPED = customer;
        if (order.campCODCLIPED == "C2") order.campCODFISPED1 = "6.102";
        return issued(saved(order), number).campNUMEROPED;
    }

    // Stored as it is, for the forms take a product only once.
    static void quote(int number, const char* situation, const Quantities& quantities) {
        Installation::add("FATURCTV", {{"NUMCOTCTV", number},
                                       {"SITUACTV", situation},
                                       {"CODCLICTV", "C1"},
                                       {"NOMSOLCTV", "MARIA"},
                                       {"CODTCPCTV", "3X"},
                                       {"CODTRANCTV", "T1"},
                                       {"DATSOLCTV", QDate(2026, 3, 1)},
                                       {"DATAPRCTV", QDate(2026, 3, 2)}});
        for (const auto& [product, quantity] : quantities) item(number, "C", product, quantity);
    }
    static void item(int document, const char* kind, const QString& product, double quantity,
                     double price = 100) {
        Installation::add("FATURPEM", {{"NUMPEDPEM", document},
                                       {"TIPODOCPEM", kind},
                                       {"CODMATPEM", product},
                                       {"QTDITEPEM", quantity},
                                       {"CUSUNIPEM", price},
                                       {"VALITEPEM", quantity * price}});
    }
    static void component(const char* product, const char* code, double quantity) {
        Installation::add("ESTOQEXP", {{"CODMATEXP", product}, {"COMPMAT", code}, {"QTDECOMP", quantity}});
    }
};

}  // namespace

TEST_F(OrderReports, EachSheetHasTheBlocksAndTotalsOfItsOwnOrder) {
    note(57, "C2", {{"A7", 10}});
    note(58, "C1", {{"A7", 1}, {"M3", 2}});
    TmanFATURPED services = serviceOrder(24000);
    services.campCODTCPPED = "3X";
    services.KTBPEDSERVICOS[0].PEM_QTDITEPEM = 1.25;
    saved(services);
    print(REL_PLANILHADOPEDIDO, "TFRMRELPLANILHADOPEDIDO");
    EXPECT_THAT(
        with("Número do Pedido de Venda").replaceInStrings(QRegularExpression("^.*Venda: | - Tipo.*"), ""),
        ElementsAre("2 - Pedido de: Produto", "3 - Pedido de: Serviço", "1 - Pedido de: Produto"));
    EXPECT_THAT(with("I.C.M.S.").replaceInStrings(QRegularExpression(" I.C.M.S.*"), ""),
                ElementsAre("5.102 Soma 330,00", "6.102 Soma 1.100,00"));
    EXPECT_THAT(with("PIS retido"), ElementsAre("PIS retido 0,65 30.000,00 195,00"));
    EXPECT_EQ(with("***** Produtos do Pedido").size(), 2);
    EXPECT_EQ(with("B.C./Retenções").size(), 1);
    EXPECT_EQ(with("65,00      300,00      100,00").size(), 3);
    EXPECT_THAT(with("REVISÃO"),
                ElementsAre("001) REVISÃO DAS MÁQUINAS 1,2500 24.000,000000 30.000,00 N S N N"));

    printOnce(REL_PLANILHADOPEDIDO, "TFRMRELPLANILHADOPEDIDO", {{"RADSITUAPED", "Não emitido"}});
    EXPECT_EQ(with("Número do Pedido de Venda").size(), 1);
    EXPECT_THAT(with("Cálculo do Imposto"), IsEmpty());
}

TEST_F(OrderReports, TheSheetOfAnImportTellsWhatWasTypedApartFromWhatItsNoteCharges) {
    addCfop("3.102");
    change("FATURPED", {note(57, "C1", {{"A7", 1}})},
           {{"CODFISPED1", "3.102"}, {"VALPISIMPP", 7.5}, {"INCPISCPED", 100}, {"VALPISCPED", 8}});
    printOnce(REL_PLANILHADOPEDIDO, "TFRMRELPLANILHADOPEDIDO");
    EXPECT_THAT(with("7,50 "), ElementsAre("7,50 0,00 0,00 Sim D.I. / /"));
    EXPECT_THAT(with("PIS operac"), ElementsAre("PIS operac 100,00 8,00"));
}

TEST_F(OrderReports, SimilarQuotesHaveEveryProductOfTheModelAndNoMoreLines) {
    change("ESTOQMAT", {"A7"}, {{"ALIQIPIMAT", 3.25}});
    quote(1, "A", {{"A7", 1}, {"M3", 5}});
    quote(2, "A", {{"A7", 1}, {"A7", 1}});
    quote(3, "N", {{"A7", 2}, {"Z1", 1}});
    quote(4, "A", {{"A7", 1}, {"M3", 5}, {"Z1", 1}});
    const auto listed = [&] {
        return with("MARIA").replaceInStrings(QRegularExpression(" .*"), "").join(' ');
    };
    print(REL_COTPADRAO, "TFRMRELCOTPADRAO", {{"TXTNUMCOTCTV", "2"}});
    EXPECT_EQ(listed(), "2 1");
    printOnce(REL_COTPADRAO, "TFRMRELCOTPADRAO", {{"TXTNUMCOTCTV", "2"}, {"CHKQTDEIGUAL", nullptr}});
    EXPECT_EQ(listed(), "2 1 3");
    printOnce(REL_COTPADRAO, "TFRMRELCOTPADRAO", {{"TXTNUMCOTCTV", "4"}});
    EXPECT_EQ(with("Não foi localizada nenhuma outra").size(), 1);
    EXPECT_EQ(with("1,0000  3,25 ").size(), 1);
}

TEST_F(OrderReports, AProductionOrderIsPrintedOnceUnlessItIsSelected) {
    const char* const form = "TFRMRELORDEMPRODUCAOINDIVIDUAL";
    quote(1, "P", {{"A7", 3}});
    quote(2, "A", {{"A7", 1}});
    quote(3, "D", Quantities(35, {"M3", 1}));
    printOnce(REL_ORDEMPRODUCAOINDIVIDUAL, form);
    // The long one fills its page, and the footer gets the next.
    EXPECT_THAT(with("PRODUÇÃO No.").replaceInStrings(QRegularExpression("^.*: |/.*"), ""),
                ElementsAre("000001", "000003", "000003"));
    EXPECT_EQ(with(") M3").size(), 35);
    EXPECT_EQ(with("Assinatura:").size(), 2);
    printNothing(REL_ORDEMPRODUCAOINDIVIDUAL, form, {"NÃO EXISTEM COTAÇÕES DE VENDAS"});

    print(REL_ORDEMPRODUCAOINDIVIDUAL, form, {{"TXTNUMCOTCTVFIN", "1"}, {"TXTNUMVIAS", "2"}});
    EXPECT_EQ(with(") A7").size(), 2);
    EXPECT_THAT(with("Continua"), IsEmpty());
}

TEST_F(OrderReports, LongRemarksLieOverNothingInAProductionOrder) {
    const char* const form = "TFRMRELORDEMPRODUCAOINDIVIDUAL";
    for (const int remarks : {3, 20, 40, 99}) {
        TmanFATURCTV quote = mixedQuote();
        for (int line = 1; line <= remarks; ++line)
            quote.KTBOBSCTVEMPRESA << QString("OBS%1.").arg(line).leftJustified(110, 'x') + " ";
        const int number = stored(quote).NUMCOTCTV;
        change("FATURCTV", {number}, {{"SITUACTV", "P"}});
        print(REL_ORDEMPRODUCAOINDIVIDUAL, form,
              {{"TXTNUMCOTCTVINI", QByteArray::number(number)}, {"TXTNUMVIAS", "1"}});
        SCOPED_TRACE(remarks);
        EXPECT_EQ(collisionsInPdf(QString("C:\\DADOS\\%1.PDF").arg(form)).join("; ").toStdString(), "");
        for (int line = 1; line <= remarks; ++line)
            EXPECT_FALSE(with(QString("OBS%1.").arg(line)).isEmpty()) << line;
        EXPECT_EQ(with(") A7").size(), 1);
        EXPECT_EQ(with("Assinatura:").size(), 1);
    }
}

TEST_F(OrderReports, TheConsolidatedOrderStampsNoQuoteUnlessItIsPrinted) {
    const char* const form = "TFRMRELORDEMPRODUCAOPERIODO";
    quote(1, "P", {{"A7", 3}, {"M3", 1}});
    quote(2, "A", {{"A7", 100}});
    quote(3, "D", {{"A7", 4}});
    quote(4, "A", {{"A7", 100}});
    change("FATURCTV", {4}, {{"CODCLICTV", "C2"}});
    change("FATURCTV", {3}, {{"FLAG_CTV", withFlag({}, flg04a13SITMANTCTV, "JOSE")}});
    printNothing(REL_ORDEMPRODUCAOPERIODO, form, {"JOSE", "NÃO PODERÁ SER GERADA"});
    EXPECT_EQ(rows("FATURCTV", "HORAPROEMI").remove(';'), "");

    change("FATURCTV", {3}, {{"FLAG_CTV", ""}});
    print(REL_ORDEMPRODUCAOPERIODO, form, {{"TXTCODCLICTVINI", "C1"}});
    EXPECT_EQ(lines.filter(QRegularExpression("1\\) A7 +PARAFUSO A7 +UN +7,0000 +2")).size(), 1);
    EXPECT_EQ(with("consolidadas(2): 1,3").size(), 1);
    EXPECT_EQ(with("não consideradas(1): 2").size(), 1);
    printNothing(REL_ORDEMPRODUCAOPERIODO, form, {"NENHUM REGISTRO DISPONÍVEL"});
}

TEST_F(OrderReports, ProductionOrdersAskForNothingThatWasDelivered) {
    int noteNumber = 57;
    for (const auto& delivered : {Quantities{{"A7", 6}, {"M3", 2}}, {{"A7", 10}, {"M3", 2}}}) {
        TmanFATURCTV quote = emptyQuote();
        quoteProduct(quote, "A7", 10);
        quoteProduct(quote, "M3", 2);
        const int number = stored(quote).NUMCOTCTV;
        change("FATURCTV", {number}, {{"SITUACTV", "P"}});
        TmanFATURPED order = goodsOrder(delivered);
        order.campNUMCOTPED = number;
        issued(saved(order), noteNumber++);
    }
    // Lowered to what was left of ten, and then billed by an order of its own.
    quote(3, "D", {{"Z1", 4}});
    change("FATURPEM", {3, "C", "Z1"}, {{"QTDENTPEM", 6}});
    print(REL_ORDEMPRODUCAOPERIODO, "TFRMRELORDEMPRODUCAOPERIODO", {{"TXTCODCLICTVINI", "C1"}});
    EXPECT_THAT(with("PARAFUSO"),
                ElementsAre("| 1) A7 PARAFUSO A7 UN 4,0000 1 |", "| 2) Z1 PARAFUSO Z1 UN 4,0000 1 |"));
    EXPECT_EQ(with("consolidadas(2): 1,3").size(), 1);

    print(REL_ORDEMPRODUCAOINDIVIDUAL, "TFRMRELORDEMPRODUCAOINDIVIDUAL", {{"TXTCODCLICTVINI", "C1"}});
    EXPECT_THAT(with(" UN "),
                ElementsAre("| 1) A7 ----- PARAFUSO A7 UN 4,0000 |", "| 1) Z1 ----- UN 4,0000 |"));
}

TEST_F(OrderReports, ShippingDocumentsLoseNoProductOfALongOrder) {
    component("A7", "Z1", 2.5);
    const int order = saved(goodsOrder({{"A7", 4}})).campNUMEROPED;
    for (int i = 0; i < 40; ++i) item(order, "M", "M3", 1);
    saved(goodsOrder());
    change("FATURPED", {order}, {{"NUMNFPED", 57}});

    printOnce(REL_FICHAEMBALAGEM, "TFRMRELFICHAEMBALAGEM");
    EXPECT_THAT(with("(+)"),
                ElementsAre("(+) Z1 10,000 PARAFUSO Z1", "(+) Componentes utilizados no produto"));
    EXPECT_EQ(with("M3").size(), 40);
    EXPECT_EQ(with("USO DA EXPEDIÇÃO").size(), 1);
    printNothing(REL_FICHAEMBALAGEM, "TFRMRELFICHAEMBALAGEM", {"NENHUM REGISTRO DISPONÍVEL PARA LISTAGEM."});
    print(REL_FICHAEMBALAGEM, "TFRMRELFICHAEMBALAGEM", {{"TXTNUMEROPEDINI", "1"}, {"TXTNUMEROPEDFIN", "2"}});
    EXPECT_EQ(with("Nota Fiscal No.: ________").size(), 1);
    EXPECT_EQ(with("USO DA EXPEDIÇÃO").size(), 2);

    print(REL_MINUTADESPACHO, "TFRMRELMINUTADESPACHO", {{"TXTNUMNFPEDINI", "57"}});
    EXPECT_EQ(with("M3").size(), 40);
    EXPECT_EQ(with("Nota Fiscal No.: 000057").size(), 2);
    EXPECT_EQ(with("Recebemos a mercadoria").size(), 1);
    change("FATURPED", {order}, {{"NUMNFPED", 1'234'567}});
    print(REL_MINUTADESPACHO, "TFRMRELMINUTADESPACHO", {{"TXTNUMNFPEDINI", "1234567"}});
    EXPECT_EQ(with("Nota Fiscal No.: 1234567").size(), 2);
}

TEST_F(OrderReports, OnlyGoodsThatLeaveTheHouseAreShipped) {
    note(57, "C1", {{"A7", 1}});
    change("FATURPED", {note(58, "C1", {{"A7", 2}})}, {{"SITUAPED", "C"}});
    addCfop("1.202", {{"OPERAFIS", "D"}, {"MATBASFFIS", "N"}});
    TmanFATURPED order = goodsOrder({{"A7", 1}});
    makeReturn(order, "1.202", 57);
    issued(saved(order), 59);
    issued(saved(serviceOrder(100)), 60);
    // Sold of a consignment that the customer has, alone and beside new goods; billed before the delivery;
    // and sold from a van, with a gift.
    for (const char* cfop : {"5.114", "5.922", "5.103"}) addCfop(cfop);
    for (const auto& [number, cfop, others] : {std::tuple{61, "5.114", Quantities{}},
                                               {62, "5.114", {{"M3", 1}}},
                                               {63, "5.922", {}},
                                               {64, "5.103", {{"M3", 1}}}}) {
        order = goodsOrder(Quantities{{"Z1", 6}} + others);
        order.campCODFISPED1 = order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = cfop;
        for (const auto& other : others)
            PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(order.KTBPEDPRODUTOS, other.first)->PEM_CODFISPEM = "5.102";
        issued(saved(order), number);
    }
    for (const auto& [report, form] : {std::pair(&REL_FICHAEMBALAGEM, "TFRMRELFICHAEMBALAGEM"),
                                       {&REL_MINUTADESPACHO, "TFRMRELMINUTADESPACHO"}}) {
        printOnce(report, form);
        EXPECT_EQ(with("Nota Fiscal No.: ").size(), 2) << form;
        EXPECT_EQ(with("PARAFUSO Z1").size(), 0) << form;
    }
    print(REL_MINUTADESPACHO, "TFRMRELMINUTADESPACHO", {{"TXTNUMNFPEDINI", "59"}});
    EXPECT_EQ(with("Nota Fiscal No.: 000059").size(), 1) << "for the carrier who fetches them";
    print(REL_FICHAEMBALAGEM, "TFRMRELFICHAEMBALAGEM", {{"TXTNUMEROPEDINI", "7"}});
    EXPECT_EQ(with("PARAFUSO Z1").size(), 1) << "for who packs them before their delivery is typed";
}

TEST_F(OrderReports, LongTextsAndLargeAmountsStayOnThePage) {
    const int order = note(57, "C1", {{"A7", 1}});
    company.add("FATURPEM", {{"NUMPEDPEM", order},
                             {"TIPODOCPEM", "M"},
                             {"CODMATPEM", "PARAFUSO-00109"},
                             {"CODTDEPEM", "01"},
                             {"QTDITEPEM", 1'234'567.0},
                             {"VALIPIPEM", 1'234'567.5},
                             {"VALITEPEM", 500.0}});
    change("CONTACLI", {"C1"}, {{"RAZSOCCLI", QString(56, 'A') + "LTDA"}});
    const auto width = [](const QStringList& found) {
        return std::ranges::max(found, {}, &QString::size).size();
    };
    printOnce(REL_FICHAEMBALAGEM, "TFRMRELFICHAEMBALAGEM");
    EXPECT_EQ(width(lines), 80);
    EXPECT_THAT(lines.join("").remove(' ').toStdString(), testing::HasSubstr("ALTDAEndereço"));

    printOnce(REL_PRODUTOporMUNICIPIO, "TFRMRELPRODUTOporMUNICIPIO");
    EXPECT_EQ(width(lines.filter("Total do Produto PARAFUSO-00109:") << ""),
              width(lines.filter("Total do Produto A7") << ""));

    change("FATURPED", {order}, {{"VALCONTPED", 1'234'567'890.5}, {"INCIPIPED", 1'234'567'890.25}});
    printOnce(REL_MINUTADESPACHO, "TFRMRELMINUTADESPACHO");
    EXPECT_THAT(with("da nota: R$ 1234567890,50"), testing::Not(IsEmpty()));
    printOnce(REL_PLANILHADOPEDIDO, "TFRMRELPLANILHADOPEDIDO");
    EXPECT_THAT(with("  IPI "), testing::Contains("IPI 0,00 1234567890,25 10,00 0,00 0,00"));
    EXPECT_THAT(with("PARAFUSO-00109 01 1234567,0000 "), testing::Not(IsEmpty()));
    change("CONTACLI", {"C1"}, {{"ENDERECLI", QString(40, 'B')}, {"CIDADECLI", QString(25, 'C')}});
    printOnce(REL_LISTAPEDIDOS, "TFRMRELLISTAPEDIDOS",
              {{"RADORDEMEMISSAO", "Código Cliente"}, {"CHKLISTAPRODUTOS", nullptr}});
    EXPECT_LE(width(lines), 130);
    EXPECT_THAT(with("1234567,50"), testing::Not(IsEmpty()));
}

// At 23.50 a thousand, two thousand cost 47.00: "23,50" stood beside them, and of 0.0235 there was "0,02".
TEST_F(OrderReports, PricesAreThoseOfOnePieceWithAllDecimals) {
    for (const auto& [number, price, unit] : {std::tuple{57, 23.5, "M"}, {58, 0.0235, "U"}}) {
        const int order = note(number, "C1", {{"A7", 2000}});
        change("FATURPEM", {order, "M", "A7"},
               {{"CUSUNIPEM", price}, {"UNIVALPEM", unit}, {"VALITEPEM", 47}});
    }
    const auto expectPrices = [&](void (*report)(), const char* form, const char* withProducts) {
        printOnce(report, form, {{withProducts, nullptr}});
        EXPECT_EQ(with("  0,0235  ").size(), 2) << form;
    };
    expectPrices(REL_LISTAPEDIDOS, "TFRMRELLISTAPEDIDOS", "CHKLISTAPRODUTOS");
    expectPrices(REL_PRODUTOporMUNICIPIO, "TFRMRELPRODUTOporMUNICIPIO", "CHKLISTANOTA");
    printOnce(REL_PLANILHADOPEDIDO, "TFRMRELPLANILHADOPEDIDO");
    EXPECT_EQ(with("  0,023500  ").size(), 2);
}

TEST_F(OrderReports, ReportsOfBilledGoodsAgreeOverOrdersAndHistory) {
    item(note(11, "C1", {{"A7", 2}}), "M", "A7", 3, 50);
    moveToHistory(note(10, "C1", {{"A7", 1}, {"M3", 1}}));
    const int withDiscount = note(12, "C2", {{"A7", 10}});
    change("FATURPEM", {withDiscount, "M", "A7"}, {{"VALITEPEM", 1200}, {"VALDCOMPEM", 200}});
    change("FATURPED", {note(13, "C2", {{"A7", 500}})}, {{"SITUAPED", "C"}});

    print(REL_PRODUTOporMUNICIPIO, "TFRMRELPRODUTOporMUNICIPIO", {{"CHKLISTANOTA", nullptr}});
    EXPECT_THAT(with("  11  05/03"), ElementsAre("11 05/03/2026 5.102 C1 5,0000 70,00 350,00 20,00 Sim"));
    EXPECT_THAT(with("Total do Estado"), ElementsAre("Total do Estado PR: 10,0000 100,00 1.000,00 100,00",
                                                     "Total do Estado SP: 6,0000 170,00 450,00 30,00",
                                                     "Total do Estado SP: 1,0000 100,00 100,00 10,00"));
    EXPECT_THAT(with("Total Geral"), ElementsAre("Total Geral: 17,0000 370,00 1.550,00 140,00"));

    print(REL_DESTINOMATERIAIS, "TFRMRELDESTINOMATERIAIS");
    EXPECT_EQ(with("Total do CNPJ").size(), 2);
    EXPECT_THAT(with("Total geral"), ElementsAre("Total geral do período: 1.540,00 450,00 1.550,00 140,00"));

    print(REL_CONFERENCIAdeTRANSPORTE, "TFRMRELCONFERENCIAdeTRANSPORTE");
    EXPECT_THAT(with("Total de NFs"),
                ElementsAre("Total de NFs do cliente: 2 6,000", "Total de NFs do cliente: 1 15,000",
                            "Total de NFs geral do periodo: 3 21,000"));

    quote(1, "C", {{"M3", 3}});
    change("FATURPEM", {1, "C", "M3"}, {{"CUSDIGPEM", 110}, {"VALDCOMPEM", 30}});  // which is in its value
    quote(2, "F", {{"M3", 100}});
    for (const char* customer : {"C1", "C2"}) change("CONTACLI", {customer}, {{"GRUPOCLI", "REDE"}});
    print(REL_PRODUTOporCLIENTE, "TFRMRELPRODUTOporCLIENTE", {{"RADTOTALIZAPOR", "Grupo do Cliente"}});
    EXPECT_THAT(
        with("Grupo: "),
        ElementsAre("Grupo: REDE - MERCADO CENTRAL LTDA 05/03/2026 05/03/2026 4 16,0000 4,0000 1.450,00",
                    "Grupo: REDE - MERCADO CENTRAL LTDA 02/03/2026 05/03/2026 2 4,0000 2,0000 400,00"));
    EXPECT_THAT(with("Total Geral"),
                ElementsAre("Total Geral: 02/03/2026 05/03/2026 6 20,0000 3,3333 1.850,00"));

    quote(3, "C", {{"M3", 2}});
    quote(4, "C", {{"M3", 1}});
    for (const int number : {3, 4}) change("FATURCTV", {number}, {{"CODMOECTV", "USD"}});
    change("FATURCTV", {3}, {{"VALCOTCTV", 5}});
    quote(5, "C", {{"M3", 100}});
    change("FATURCTV", {5}, {{"MATBASFATC", "N"}});  // given away
    quote(6, "C", {{"A7", 100}});                    // as a gift beside services
    addCfop("5.910", {{"MATBASFFIS", "N"}});
    change("FATURPEM", {6, "C", "A7"}, {{"CODFISPEM", "5.910"}});
    print(REL_PRODUTOporCLIENTE, "TFRMRELPRODUTOporCLIENTE");
    EXPECT_THAT(with("Total Geral"),
                ElementsAre("Total Geral: 02/03/2026 05/03/2026 8 23,0000 2,8750 2.850,00"));
    EXPECT_TRUE(with("Sem a cotação").value(0).endsWith(": Cotação de Venda 4 (USD)"));

    TmanFATURPED order = goodsOrder({{"A7", 1}, {"M3", 2}});
    order.campCODFISPED1 = order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "5.910";
    order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "5.102";
    issued(saved(order), 14);
    print(REL_DESTINOMATERIAIS, "TFRMRELDESTINOMATERIAIS", {{"TXTCODFISINI", "5.102"}});
    EXPECT_THAT(with("  14  05/03"),
                ElementsAre("14 05/03/2026 04/04/2026 5.102 330,00 01 1,0000 100,00 100,00 10,00 Sim",
                            "14 05/03/2026 04/04/2026 5.102 330,00 01 2,0000 100,00 200,00 20,00 Sim"));
}

TEST_F(OrderReports, TheSituationOfACompositionIsThatOfItsFinishedProduct) {
    component("A7", "M3", 2);
    component("A7", "Z1", 1);
    component("M3", "Z1", 3);
    change("ESTOQMAT", {"M3"}, {{"FLAG_MAT", QString(14, ' ') + "N"}, {"GRUPOMAT", "G"}});
    print(REL_PRODUTOeCOMPONENTES, "TFRMRELPRODUTOeCOMPONENTES",
          {{"RADSITCOMPMAT", "Ativa"},
           {"TXTQTDEMAT", "2,5"},
           {"RADORDEMEMISSAO", "Código do Grupo do componente"}});
    EXPECT_THAT(with("PARAFUSO"), ElementsAre("Produto: A7 - PARAFUSO A7 UN Ativa Ativo",
                                              "Z1 PARAFUSO Z1 1,000 2,500 UN --- Ativo",
                                              "M3 PARAFUSO M3 G 2,000 5,000 UN --- Ativo"));
    print(REL_COMPONENTEePRODUTOS, "TFRMRELCOMPONENTEePRODUTOS");
    EXPECT_THAT(with("Total de"), ElementsAre("Total de composições: 1 - Qtde: 2,000 Ati:100,0% Ina: 0,0%",
                                              "Total de composições: 2 - Qtde: 4,000 Ati: 50,0% Ina: 50,0%"));
}

TEST_F(OrderReports, ReservedProductsAreThoseInOrdersOrQuotes) {
    saved(goodsOrder({{"A7", 4}}));
    change("ESTOQMAT", {"M3"}, {{"QTDEJACOM", 9}});
    print(REL_JARESERVADOS, "TFRMRELJAEMPEDIDOS", {{"CHKSALDOPORDEPOSITO", nullptr}});
    EXPECT_THAT(with("PARAFUSO"), ElementsAre("A7 PARAFUSO A7 UN 0,000 0,000 -4,000 0,000 0,000 -4,000"));
    EXPECT_THAT(with("CENTRAL"), ElementsAre("01 - CENTRAL 0,000 0,000 -4,000 0,000 0,000 -4,000"));
}

TEST_F(OrderReports, GoodsOnDemonstrationCountTheirDays) {
    user.answer("PRAZO DE DEVOLUÇÃO INEXISTENTE");
    REL_DEVOLUCAOMATERIAL();

    Installation::change("FATURINS", {{"PERDEVINS", 30}});
    int number = 0;
    for (const auto& [age, flag, situation] :
         {std::tuple{0, "S", "S"}, {30, "S", "S"}, {31, "S", "S"}, {40, "D", "S"}, {31, "S", "C"}}) {
        ++number;
        company.add("FATURPED", {{"NUMEROPED", number},
                                 {"NUMNFPED", number},
                                 {"CODCLIPED", "C1"},
                                 {"SITUAPED", situation},
                                 {"DATCONTPED", znGERAL.DATADIA.addDays(-age)},
                                 {"FLAG_PED", withFlag({}, flg06NFDEMOPED, flag)}});
    }
    print(REL_DEVOLUCAOMATERIAL, "TFRMRELDEVOLUCAOMATERIAL");
    EXPECT_THAT(with(" C1 "), ElementsAre("1 C1 1 0,00 05/03/2026 04/04/2026 30",
                                          "2 C1 2 0,00 03/02/2026 05/03/2026 0 Devolução vence hoje",
                                          "3 C1 3 0,00 02/02/2026 04/03/2026 -1 Prazo já vencido"));
    printOnce(REL_DEVOLUCAOMATERIAL, "TFRMRELDEVOLUCAOMATERIAL", {{"TXTNUMDIAS", "29"}});
    EXPECT_THAT(with("pendentes"), ElementsAre("Notas pendentes de devolução: 2"));
}
