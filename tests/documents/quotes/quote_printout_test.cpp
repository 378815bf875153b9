#include "documents/quotes/quote_printout.h"

#include "billing_tables/payment_conditions.h"
#include "framework/state/state.h"
#include "orders/quotes/quote_lines.h"
#include "orders/quotes/quote_situation.h"
#include "support/pdf_files.h"
#include "support/quote_company.h"
#include "support/ui/test_user.h"

namespace {

struct QuotePrintoutTest : testing::Test, QuoteCompany {
    TestUser user;
    const QString pdf = "C:\\DADOS\\COTACAO.PDF";

    QuotePrintoutTest() {
        Installation::change("EMPREINS", {{"RAZAOSOC", "INDÚSTRIA PAULISTA DE FIXADORES LTDA"},
                                          {"ENDEREINS", "AV. DO ESTADO"},
                                          {"NUMEROINS", "1200"},
                                          {"TELEMPINS", "(11)-3333-4444"},
                                          {"INSCRINS", "110042490114"}});
    }

    void select(const QString& form, const QList<std::pair<QString, QString>>& fields,
                bool listsNcm = false) {
        user.inForm("TFRMIMPTESTAIMPRAVE", [this] { user.press("BTNPDF"); });
        user.inForm(form, [=, this] {
            for (const auto& [name, text] : fields) user.type(name, text);
            if (listsNcm) user.press("CHKLISTAoNCM");
            user.press("BTNOK");
        });
    }

    // The text of each page.
    QStringList pages(void (*print)(), const QString& name) {
        user.choosePath(pdf);
        print();
        return textOfPdf(pdf, name).split("Data/hora da Emissão:").mid(1);
    }
};

TEST_F(QuotePrintoutTest, AQuoteIsMarkedOnlyOnceItHasGotOut) {
    TmanFATURCTV quote = mixedQuote();
    quoteProduct(quote, "M3", 1000, 100.125);
    quote.campPERDESCTV = 10;
    quote.DATVALCTV = quote.DATSOLCTV.addDays(15);
    quote.KTBOBSCTVEMPRESA = {"PREÇOS VÁLIDOS PARA RETIRADA NA FÁBRICA."};
    applyDiscount(quote, DiscountBase::TypedPrice);
    stored(quote);
    stored(mixedQuote());
    change("FATURCTV", {2}, {{"CODDESCTV", "F"}});

    select("TFRMRELrvCOTACAOVENDA", {});
    user.choosePath("");
    REL_rvCOTACAOVENDA();
    EXPECT_EQ(rows("FATURCTV", "JAEMITCTV"), "N;N");

    user.inForm("preview", [this] { user.key(Qt::Key_Escape); });
    user.answer("Deve ser considerado como já emitido ?", "Não");
    REL_rvCOTACAOVENDA_AGORA(quote);
    EXPECT_EQ(rows("FATURCTV", "JAEMITCTV"), "N;N");

    select("TFRMRELrvCOTACAOVENDA", {{"TXTMENSAGEMdeFUNDO", "PROPOSTA COMERCIAL"}});
    const QStringList printed = pages(REL_rvCOTACAOVENDA, "quote");
    ASSERT_EQ(printed.size(), 1);
    for (const char* text :
         {"000001/2026", "MERCADO CENTRAL", "PARAFUSO M3", "REVISÃO", "90.562,50", "30.187,50"})
        EXPECT_TRUE(printed[0].contains(text)) << text;
    EXPECT_EQ(rows("FATURCTV", "JAEMITCTV"), "S;N");

    select("TFRMRELrvCOTACAOVENDA", {});
    user.answer("NÃO EXISTEM COTAÇÕES DISPONÍVEIS");
    REL_rvCOTACAOVENDA();
}

TEST_F(QuotePrintoutTest, ADiscountIsInTheCurrencyOfItsQuote) {
    company.add("CONTAMOE", {{"CODMOE", "USD"}});
    TmanFATURCTV quote = mixedQuote();
    quote.CODMOECTV = "USD";
    quote.DATCOTCTV = quote.DATSOLCTV;
    quote.campPERDESCTV = 10;
    applyDiscount(quote, DiscountBase::TypedPrice);
    stored(quote);
    select("TFRMRELrvCOTACAOVENDA", {});
    const QString printed = pages(REL_rvCOTACAOVENDA, "quote_in_currency").join("");
    EXPECT_TRUE(printed.contains("Valor do Desconto(USD): 50,00") && !printed.contains("R$"));
}

TEST_F(QuotePrintoutTest, DiscountsThatWereGivenOneAfterTheOtherAreToldAsOne) {
    TmanFATURCTV quote = mixedQuote();
    for (const double percent : {10, 5}) {
        quote.campPERDESCTV = percent;
        applyDiscount(quote, DiscountBase::CurrentPrice);
    }
    stored(quote);
    select("TFRMRELrvCOTACAOVENDA", {});
    const QString printed = pages(REL_rvCOTACAOVENDA, "quote_with_discounts").join("");
    EXPECT_TRUE(printed.contains("concedido: 14,5000% - Valor do Desconto(R$): 72,50"))
        << printed.mid(printed.indexOf("concedido"), 70).toStdString();
}

TEST_F(QuotePrintoutTest, WhatIsGivenAwayIsNotAskedFor) {
    addCfop("5.910", {{"MATBASFFIS", "N"}});
    TmanFATURCTV quote = emptyQuote();
    quote.CODTCPCTV = "1X";
    quoteProduct(quote, "A7", 3);
    quoteProduct(quote, "M3", 2, 10).PEM_CODFISPEM = "5.910";
    stored(quote);
    select("TFRMRELrvCOTACAOVENDA", {});
    const QString page = pages(REL_rvCOTACAOVENDA, "quote_with_gift").value(0);
    EXPECT_TRUE(page.contains("Valor: 300,00") && page.contains("320,00 - A pagar: 300,00"));
}

// A factory buys frames of the classification that its own doors have.
TEST_F(QuotePrintoutTest, OnlyWhatBearsIpiHasARate) {
    company.change("ESTOQCLF", {{"ALIIPICLF", 9.75}});
    addCfop("5.101");
    change("LIVROFIS", {"5.102"}, {{"CSTIPIFIS", "53"}});
    TmanFATURCTV quote = emptyQuote();
    quote.CODFISCTV = "5.101";
    quoteProduct(quote, "A7", 3);
    quoteProduct(quote, "M3", 2).PEM_CODFISPEM = "5.102";
    stored(quote);
    select("TFRMRELrvCOTACAOVENDA", {});
    const QString page = pages(REL_rvCOTACAOVENDA, "quote_with_bought_goods").value(0);
    EXPECT_TRUE(page.contains("3,0000 9,75 100,00") && page.contains("2,0000 0 100,00"))
        << page.toStdString();

    quote.NUMCOTCTV++;
    stored(quote);
    znGERAL.TIPOEMPSIM = "S";
    select("TFRMRELrvCOTACAOVENDA", {});
    EXPECT_TRUE(pages(REL_rvCOTACAOVENDA, "quote_of_simples").value(0).contains("3,0000 0 100,00"));
}

TEST_F(QuotePrintoutTest, WhatIsLentIsNotAskedFor) {
    addCfop("5.908", {{"MATBASFFIS", "N"}});
    TmanFATURCTV quote = mixedQuote();  // with goods of 300
    quoteService(quote, 1, 204);
    quote.CODTCPCTV = "2X";
    for (const auto& [cfop, instalment] :
         {std::pair{"5.102", "252,00"}, {"", "252,00"}, {"5.908", "102,00"}}) {
        quote.CODFISCTV = cfop;
        user.inForm("preview", [this] {
            user.choosePath(pdf);
            user.press("savePdf");
            user.key(Qt::Key_Escape);
        });
        REL_rvCOTACAOVENDA_AGORA(stored(quote));
        quote.NUMCOTCTV++;
        const QString page = textOfPdf(pdf, "quote_lent");
        EXPECT_EQ(page.count(instalment), 2) << cfop;
        EXPECT_EQ(page.contains("A pagar"), cfop == QString("5.908"));
    }
}

TEST_F(QuotePrintoutTest, ManyLinesGoOnUntilTheFooterHasRoom) {
    company.add(
        "FATURTCP",
        {{"CODIGOTCP", "12X"}, {"TIPOTCP", "D"}, {"TOTPARCTCP", 12}, {"CONDTCP", packDays({30, 60})}});
    company.change("ESTOQCLF", {{"ALIIPICLF", 9.75}});
    TmanFATURCTV quote = mixedQuote();
    quote.CODTCPCTV = "12X";
    change("ESTOQMAT", {"M3"}, {{"FLAG_MAT", "   C"}});
    quoteProduct(quote, "M3", 250, 12.5);  // for a hundred
    for (int number = 1; number <= 26; ++number)
        quoteService(quote, number, 50, {QString("SERVIÇO-%1-").arg(number), "COM MATERIAL"});
    stored(quote);
    select("TFRMRELrvCOTACAOVENDA", {{"TXTNUMCOTCTVINI", "1"}}, true);
    const QStringList printed = pages(REL_rvCOTACAOVENDA, "quote_long");
    ASSERT_EQ(printed.size(), 2);
    for (const char* text : {"7318.15.00", "9,75", "0,1250", "31,25", "Continua na página seguinte"})
        EXPECT_TRUE(printed[0].contains(text)) << text;
    EXPECT_EQ(printed.join("").count("SERVIÇO-"), 26);
    EXPECT_TRUE(!printed[0].contains("Aceite do Cliente") && printed[1].contains("Aceite do Cliente"));
}

TEST_F(QuotePrintoutTest, MillionsAtAPriceByTheThousandCanBeWorkedOut) {
    for (const char* product : {"A7", "M3"}) change("ESTOQMAT", {product}, {{"FLAG_MAT", "   M"}});
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 400000, 21.8725);
    quoteProduct(quote, "M3", 2600000, 12.35);
    stored(quote);
    select("TFRMRELrvCOTACAOVENDA", {});
    const QString page = pages(REL_rvCOTACAOVENDA, "quote_millions").value(0);
    for (const char* text : {"400.000,0000 10 0,0218725 8.749,00", "2600000,0000 10 0,012350 32.110,00"})
        EXPECT_TRUE(page.contains(text)) << page.toStdString();
}

// Whatever is typed, no text lies over another, and none is lost.
TEST_F(QuotePrintoutTest, TextsOfAnyLengthFindTheirRoom) {
    const QString wide(40, 'W');
    company.add(
        "FATURTCP",
        {{"CODIGOTCP", "24X"}, {"TIPOTCP", "D"}, {"TOTPARCTCP", 24}, {"CONDTCP", packDays({30, 60})}});
    TmanFATURCTV sample = mixedQuote();
    sample.CODTCPCTV = "24X";
    sample = stored(sample);
    company.change("CONTACLI",
                   {{"NOMEFANCLI", wide}, {"ENDERECLI", wide}, {"BAIRROCLI", wide}, {"CIDADECLI", wide}});
    company.change("EMPREINS", {{"RAZAOSOC", wide + wide}, {"ENDEREINS", wide}, {"CIDADEINS", wide}});
    struct Case {
        int remarks, products, linesOfProduct, services, linesOfService;
    };
    for (const auto& [remarks, products, linesOfProduct, services, linesOfService] :
         {Case{0, 1, 1, 0, 0}, Case{8, 3, 1, 0, 0}, Case{15, 2, 2, 1, 1}, Case{25, 1, 1, 0, 0},
          Case{40, 30, 2, 10, 3}, Case{200, 2, 90, 2, 90}, Case{70, 0, 0, 1, 1}}) {
        TmanFATURCTV quote = sample;
        quote.KTBCTVPRODUTOS.clear();
        quote.KTBCTVSERVICOS.clear();
        quote.OBSPAGCTV = quote.OBSPRACTV = quote.campOBFRETECTV = quote.NOMSOLCTV = wide;
        quote.NUMPCOCTV = wide.left(15);
        for (int line = 1; line <= remarks; ++line)
            quote.KTBOBSCTVEMPRESA << QString("OBS%1FIM ").arg(line).leftJustified(60, 'x') + " ";
        const auto description = [](const char* mark, int lines) {
            QStringList texts;
            for (int line = 1; line <= lines; ++line) texts << QString("%1%2FIM").arg(mark).arg(line);
            return texts;
        };
        quoteProduct(quote, "A7", 1).CTV_TBDESCRMATSER = description("PRO", linesOfProduct);
        quote.KTBCTVPRODUTOS = TKTBPEMSERePRO(products, quote.KTBCTVPRODUTOS[0]);
        for (int number = 1; number <= services; ++number)
            quoteService(quote, number, 50, description("SER", linesOfService));
        SCOPED_TRACE(QString("%1 remarks, %2 products").arg(remarks).arg(products).toStdString());
        user.inForm("preview", [this] {
            user.choosePath(pdf);
            user.press("savePdf");
            user.key(Qt::Key_Escape);
        });
        REL_rvCOTACAOVENDA_AGORA(quote);
        const QString text = textOfPdf(pdf, QString("quote_remarks_%1").arg(remarks));
        EXPECT_EQ(collisionsInPdf(pdf).join("; ").toStdString(), "");
        EXPECT_EQ(text.count("PRO"), products * linesOfProduct);
        EXPECT_EQ(text.count("SER"), services * linesOfService);
        for (int line = 1; line <= remarks; ++line)
            EXPECT_TRUE(text.contains(QString("OBS%1FIM").arg(line))) << line;
        EXPECT_EQ(text.count("Aceite do Cliente"), 1);
        EXPECT_TRUE(text.contains("24) 23/02/2028")) << text.toStdString();
    }
}

TEST_F(QuotePrintoutTest, AnotherCopyAsksForWhatWasBilled) {
    change("FATURTCP", {"2X"}, {{"TIPOTCP", "F"}, {"CONDTCP", packDays({10, 10})}});
    for (const char* situation : {"F", "C"}) {
        znGERAL.DATADIA = QDate(2026, 3, 5);
        TmanFATURCTV quote = mixedQuote();
        quote.CODTCPCTV = "2X";
        quote = stored(quote);
        user.answer("Confirma", "Sim");
        ASSERT_TRUE(CTV_ATUALIZA_MANUT_KMENS(quote, situation, {}));
        znGERAL.DATADIA = QDate(2026, 3, 20);  // the first pay day is over
        select("TFRMRELrvCOTACAOVENDA", {{"TXTNUMCOTCTVINI", QString::number(quote.NUMCOTCTV)}});
        const QString page = pages(REL_rvCOTACAOVENDA, QString("quote_again_") + situation).value(0);
        EXPECT_TRUE(page.contains("1) 10/03/2026 250,00 2) 10/04/2026 250,00")) << page.toStdString();
    }
}

TEST_F(QuotePrintoutTest, AnOrderIsShownLessItsDiscountAndWithoutTaxes) {
    TmanFATURPED order = goodsOrder();
    order.KTBPEDPRODUTOS[0].PEM_VALDCOMPEM = 50;
    order.campCODTCPPED = "2X";
    order.KTBOBSPEDFISCO = {"ENTREGAR NA OBRA"};
    order.KTBOBSPEDEMPRESA = {"PAGA SEMPRE ATRASADO"};
    order = saved(order);
    // A fifth was agreed on for the first day, and the rest for another one than usual.
    order.KTBFATURA[0].PAR_VALTOTPAR = 190;
    order.KTBFATURA[1].PAR_VALTOTPAR = 760;
    order.KTBFATURA[1].PAR_VECTOPAR = QDate(2026, 7, 1);
    ASSERT_TRUE(FATURPAR_GRAVAITEM(1, order.KTBFATURA));
    select("TFRMRELrvCOTACAOdoPEDIDOVENDA", {{"TXTNUMEROPEDINI", "1"}});
    const QString page = pages(REL_rvCOTACAOdoPEDIDOVENDA, "quote_of_order").value(0);
    for (const char* text :
         {"PARAFUSO A7", "1.000,00", "950,00", "190,00", "01/07/2026", "760,00", "ENTREGAR NA OBRA"})
        EXPECT_TRUE(page.contains(text)) << text;
    EXPECT_FALSE(page.contains("ATRASADO"));
}

}  // namespace
