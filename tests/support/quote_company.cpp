#include "support/quote_company.h"

#include "orders/quotes/quote_lines.h"
#include "orders/quotes/quote_save.h"
#include "orders/quotes/quote_store.h"
#include "products/catalogue/products.h"

QuoteCompany::QuoteCompany() {
    company.create({"ESTOQCRE"});
    company.open({"ESTOQCRE"});
}

TmanFATURCTV QuoteCompany::emptyQuote() {
    TmanFATURCTV quote = newQuote();
    quote.NUMCOTCTV = DocumentNumbers(NumberSeries::Quotes).draw();
    quote.CODCLICTV = "C1";
    quote.NOMSOLCTV = "MARIA";
    quote.CODTCPCTV = "3X";
    quote.DBASFATCTV = quote.DATSOLCTV;
    quote.OBSPAGCTV = "A PRAZO";
    quote.OBSPRACTV = "IMEDIATO";
    quote.CODFISCTV = "5.102";
    quote.campCODTRANCTV = "T1";
    quote.campCODFRETCTV = "1";
    quote.CODSERCTV = "1401";
    quote.MUNPRECTV = "SPAUL";
    quote.ALIQISSCTV = 2;
    quote.ALIQIRFCTV = 1.5;
    return quote;
}

TTKTBPEMSERePRO& QuoteCompany::quoteProduct(TmanFATURCTV& quote, const QString& code, double quantity,
                                            double price) {
    EXPECT_TRUE(ESTOQMAT.seek({code}));
    TTKTBPEMSERePRO line = proposeProduct(quote).line;
    line.PEM_QTDITEPEM = quantity;
    line.PEM_CUSDIGPEM = price;
    EXPECT_TRUE(PRODUTOS_MANUT_KMENS(quote, line));
    return *PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(quote.KTBCTVPRODUTOS, code);
}

void QuoteCompany::quoteService(StoredQuote& quote, int number, double value,
                                const QStringList& description) {
    TTKTBPEMSERePRO line;
    line.PEM_QTDITEPEM = 1;
    line.PEM_CUSDIGPEM = value;
    line.CTV_TBDESCRMATSER = description;
    line.PEM_ISCODBASISS = true;
    EXPECT_TRUE(SERVICOS_MANUT_KMENS(quote, number, line));
}

TmanFATURCTV QuoteCompany::stored(TmanFATURCTV quote) {
    EXPECT_TRUE(FATURCTV_MANUT_KMENS(quote, DocumentNumbers(NumberSeries::Quotes)));
    return quote;
}

TmanFATURCTV QuoteCompany::mixedQuote() {
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 3);
    quoteService(quote, 1, 200);
    return quote;
}
