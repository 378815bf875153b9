#include "orders/quotes/quote_store.h"

#include <QTime>

#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/state/usage_log.h"
#include "framework/tables/column_map.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/text_lists.h"
#include "orders/integration/open_orders.h"
#include "orders/integration/order_locks.h"
#include "orders/integration/quote_link.h"
#include "orders/quotes/quote_lines.h"
#include "orders/record/all_or_nothing.h"
#include "orders/saving/order_fault.h"
#include "orders/texts/text_lines.h"
#include "parties/customers.h"
#include "products/stock/positions.h"
#include "products/stock/reservations.h"

namespace {

using Quote = StoredQuote;
Table& quotes = DMFATURA.TBFATURCTV;

const ColumnMap<Quote> kColumns = {
    {"NUMCOTCTV", &Quote::NUMCOTCTV},
    {"SITUACTV", &Quote::SITUACTV},
    {"ORIGEMCTV", &Quote::ORIGEMCTV},
    {"CONTEUDCTV", &Quote::CONTEUDCTV},
    {"DATSOLCTV", &Quote::DATSOLCTV},
    {"HORSOLCTV", &Quote::HORSOLCTV},
    {"TURNOPRCTV", &Quote::TURNOPRCTV},
    {"CODCLICTV", &Quote::CODCLICTV},
    {"NOMSOLCTV", &Quote::NOMSOLCTV},
    {"TELEFOCTV", &Quote::TELEFOCTV},
    {"FAXCTV", &Quote::FAXCTV},
    {"EMAILCTV", &Quote::EMAILCTV},
    {"CODVENCTV", &Quote::CODVENCTV},
    {"COMIVENCTV", &Quote::COMIVENCTV},
    {"DATVALCTV", &Quote::DATVALCTV},
    {"DSAIMERCTV", &Quote::DSAIMERCTV},
    {"DBASFATCTV", &Quote::DBASFATCTV},
    {"DATPRACTV", &Quote::DATPRACTV},
    {"CODTCPCTV", &Quote::CODTCPCTV},
    {"INFPAGCTV", &Quote::MEIOPAGCTV},
    {"FORMAPGCTV", &Quote::FORMAPGCTV},
    {"OBSPAGCTV", &Quote::OBSPAGCTV},
    {"OBSPRACTV", &Quote::OBSPRACTV},
    {"TOTPARCCTV", &Quote::TOTPARCCTV},
    {"NUMPCOCTV", &Quote::NUMPCOCTV},
    {"CODFISCTV", &Quote::CODFISCTV},
    {"MATBASFATC", &Quote::MATBASFATC},
    {"CODMOECTV", &Quote::CODMOECTV},
    {"DATCOTCTV", &Quote::DATCOTCTV},
    {"VALCOTCTV", &Quote::VALCOTCTV},
    {"LOCEXTCTV", &Quote::LOCEXTCTV},
    {"ESTEXTCTV", &Quote::ESTEXTCTV},
    {"DATEXTCTV", &Quote::DATEXTCTV},
    {"NUMPEDCTV", &Quote::NUMPEDCTV},
    {"NUMNFSCTV", &Quote::NUMNFSCTV},
    {"VALMATCTV", &Quote::VALMATCTV},
    {"VALSERCTV", &Quote::VALSERCTV},
    {"TOTALCTV", &Quote::TOTALCTV},
    {"VALFRECTV", &Quote::campVALFRECTV},
    {"VALSEGCTV", &Quote::campVALSEGCTV},
    {"VALOUTCTV", &Quote::campVALOUTCTV},
    {"PERDESCTV", &Quote::campPERDESCTV},
    {"VALDESCCTV", &Quote::campVALDESCCTV},
    {"CODDESCTV", &Quote::campCODDESCTV},
    {"CODFRETCTV", &Quote::campCODFRETCTV},
    {"TPTRANSCTV", &Quote::campTPTRANSCTV},
    {"CODTRANCTV", &Quote::campCODTRANCTV},
    {"OBFRETECTV", &Quote::campOBFRETECTV},
    {"PLACACTV", &Quote::campPLACACTV},
    {"ESTPLACCTV", &Quote::campESTPLACCTV},
    {"PACESPECTV", &Quote::campPACESPECTV},
    {"PACMARCCTV", &Quote::campPACMARCCTV},
    {"PACNUMECTV", &Quote::campPACNUMECTV},
    {"PACQTDECTV", &Quote::campPACQTDECTV},
    {"CODSERCTV", &Quote::CODSERCTV},
    {"MUNPRECTV", &Quote::MUNPRECTV},
    {"TIPOSERCTV", &Quote::TIPOSERCTV},
    {"ALIQISSCTV", &Quote::ALIQISSCTV},
    {"ALIQIRFCTV", &Quote::ALIQIRFCTV},
    {"CODCCCCTV", &Quote::CODCCCCTV},
    {"CODTCOCTV", &Quote::CODTCOCTV},
    {"CODPRJCTV", &Quote::CODPRJCTV},
    {"CODTCCCTV", &Quote::CODTCCCTV},
    {"PREREFECTV", &Quote::PREREFECTV},
};

struct Stamp {
    const char *day, *time, *user;
};
constexpr Stamp kInclusion{"DATAINC", "HORAINCCTV", "QUEMINC"},
    kAlteration{"DATAALT", "HORAALTCTV", "QUEMALT"};
// In the order of QuoteEvent.
constexpr Stamp kEvents[] = {{"DATAPRCTV", "HORAAPRCTV", "QUEMAPR"},
                             {"DATPROCTV", "HORASITCTV", "QUEMPRO"},
                             {"DATEMICTV", "HORAEMICTV", "QUEMEMICTV"},
                             {"EMIPROCTV", "HORAPROEMI", "QUEMPROEMI"}};

QString thisMinute() {
    return QTime::currentTime().toString("HH:mm");
}

void setStamp(const Stamp& stamp) {
    quotes.set(stamp.day, znGERAL.DATADIA);
    quotes.set(stamp.time, thisMinute());
    quotes.set(stamp.user, znGERAL.CODIGOUSU);
}

Quote readQuote(const Cursor& record) {
    Quote quote = loadHeader(record);
    const int number = quote.NUMCOTCTV;
    quote.KTBCTVPRODUTOS = FATURPEM_LEITEMdeCOTACAOVENDA(number, "C");
    const bool holds = holdsProducts(quote);
    const auto waiting = holds ? waitingForQuote(number) : WaitingProducts();
    for (auto& line : quote.KTBCTVPRODUTOS)
        line.PEM_QTDITEPEMANT = holds ? leftToOrder(line, waiting[line.PEM_CODMATPEM]) : 0;
    quote.KTBCTVSERVICOS = FATURPEM_LEITEMdeCOTACAOVENDA(number, "R");
    quote.KTBOBSCTVEMPRESA =
        FATUROPE_LEITEM({number, opeCTV_OBSERVACAOdaEMPRESA}, record.integer("TOTOBSCTV"));
    quote.KTBOBSCTVFISCO = FATUROPE_LEITEM({number, opeCTV_OBSERVACAOdoFISCO});
    quote.KTBHISTCOMCTV = FATUROPE_LEITEM({number, opeCTV_HISTORICOdoCOMPROMISSO});
    return quote;
}

bool editQuote(int number) {
    if (seekQuote(number)) return LOCK_REG(quotes);
    return refuse(
        QString("A COTAÇÃO DE VENDA FOI EXCLUÍDA OU TRANSFERIDA PARA O HISTÓRICO POR OUTRA ESTAÇÃO.\r\n"
                "No. da Cotação: %1")
            .arg(number));
}

// It holds the counters, so that no other station adds a quote with this number meanwhile.
bool appendQuote(const Quote& quote, const DocumentNumbers& numbers) {
    if (!lockCounters()) return false;
    if (const QString objection = objectionToNewQuoteNumber(quote.NUMCOTCTV); !objection.isEmpty())
        return refuse(objection);
    if (!numbers.continueFrom(quote.NUMCOTCTV) || !APPEND_REG(quotes)) return false;
    quotes.set("JAEMITCTV", "N");
    setStamp(kInclusion);
    return true;
}

void takeDeliveries(Quote& quote, const Quote& stored) {
    quote.NUMNFSCTV = stored.NUMNFSCTV;
    for (auto& line : quote.KTBCTVPRODUTOS)
        if (const auto* known =
                PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(stored.KTBCTVPRODUTOS, line.PEM_CODMATPEM))
            takeDelivered(line, *known);
        else
            takeDeliveredBefore(quote.NUMCOTCTV, line);
}

// Orders for the quote are typed and issued at other stations while somebody works on it.
bool lockWithDeliveries(TmanFATURCTV& quote) {
    if (!editQuote(quote.NUMCOTCTV)) return false;
    quotes.post();
    const Quote stored = readQuote(quotes);
    Quote loaded = *quote.asLoaded;
    for (Quote* version : {&loaded, static_cast<Quote*>(&quote)}) takeDeliveries(*version, stored);
    quote.asLoaded = std::make_shared<const Quote>(loaded);
    return lockUnchanged(quote);
}

bool writeRecord(TmanFATURCTV& quote, const DocumentNumbers& numbers) {
    if (!(quote.asLoaded ? lockWithDeliveries(quote) && LOCK_REG(quotes) : appendQuote(quote, numbers)))
        return false;
    if (quote.asLoaded) setStamp(kAlteration);
    writeColumns(kColumns, quotes, quote);
    QString flags = withFlag(quotes.text("FLAG_CTV"), flg02FAZRESCTV, quote.ISFAZRESCTV ? "S" : "N");
    flags = withFlag(flags, flg14a17INFORMADOS, quote.INFORMADOSCTV);
    flags = withFlag(flags, flg18CONTICMCTV, quote.CONTICMCTV);
    flags = withFlag(flags, flg19COMINFORMADA, quote.COMINFORMADACTV);
    flags = withFlag(flags, flg20a25ORIGENS, quote.ORIGENSCTV);
    flags = withFlag(flags, flg26ESTCLICTV, quote.ESTCLICTV);
    setFlags(quotes, "FLAG_CTV", withFlag(flags, flg03DESTMERCTV, quote.DESTMERCTV));
    quotes.set("TOTOBSCTV", countOfLines(quote.KTBOBSCTVEMPRESA));
    quotes.post();
    return true;
}

bool writeLinesAndTexts(const Quote& quote) {
    const int number = quote.NUMCOTCTV;
    return FATURPEM_GRAVAITEMdeCOTACAOVENDA(number, "C", quote.KTBCTVPRODUTOS) &&
           FATURPEM_GRAVAITEMdeCOTACAOVENDA(number, "R", quote.KTBCTVSERVICOS) &&
           FATUROPE_GRAVAITEM({number, opeCTV_OBSERVACAOdaEMPRESA}, quote.KTBOBSCTVEMPRESA) &&
           FATUROPE_GRAVAITEM({number, opeCTV_OBSERVACAOdoFISCO}, quote.KTBOBSCTVFISCO) &&
           FATUROPE_GRAVAITEM({number, opeCTV_HISTORICOdoCOMPROMISSO}, quote.KTBHISTCOMCTV);
}

bool ATUALIZA_POSICAO_VENDASdoCLIENTE(const Quote& quote, TfmINCALT mode) {
    REGISTRA("ATUALIZA_POSICAO_VENDASdoCLIENTE");
    if (!CONTACLI.seek({quote.CODCLICTV})) return true;
    Table& customers = CONTACLI.table;
    if (!LOCK_REG(customers)) return false;
    if (mode == fmINCLUSAO) {
        customers.set("ULTCOTCLI", quote.NUMCOTCTV);
        customers.set("DATCOTCLI", quote.DATSOLCTV);
    }
    customers.set("QTDCOTCLI", qMax(0, customers.integer("QTDCOTCLI") + (mode == fmINCLUSAO ? 1 : -1)));
    customers.post();
    return true;
}

// A quote that is given to another customer counts for him from then on.
bool updateCustomers(const Quote& quote, const Quote* former) {
    const bool isHisOwn = former && former->CODCLICTV == quote.CODCLICTV;
    if (!isHisOwn) {
        if (former && !ATUALIZA_POSICAO_VENDASdoCLIENTE(*former, fmEXCLUSAO)) return false;
        if (!ATUALIZA_POSICAO_VENDASdoCLIENTE(quote, fmINCLUSAO)) return false;
    }
    if (CONTACLI.seek({quote.CODCLICTV}))
        GRAVA_CAMPOS_DEFAULT_FATURAMENTO(quote.campCODTRANCTV, isHisOwn ? former->campCODTRANCTV : QString());
    return true;
}

}  // namespace

bool buys(const QString& cfop) {
    return !cfop.isEmpty() && cfop < "5";
}

bool holdsProducts(const StoredQuote& quote) {
    return quote.SITUACTV == "A" && quote.ISFAZRESCTV && !buys(quote.CODFISCTV);
}

bool holdsProducts(const Cursor& quote) {
    return quote.text("SITUACTV") == "A" && ABREFLAG(quote, flg02FAZRESCTV) == "S" &&
           !buys(quote.text("CODFISCTV"));
}

Tables COTACAOdeVENDA_ARQUIVOS() {
    return tablesOfOrderChanges() + Tables{&DMFATURA.TBFATURHCT, &DMESTOQUE.TBESTOQcre};
}

StoredQuote loadHeader(const Cursor& record) {
    Quote quote;
    readColumns(kColumns, record, quote);
    if (quote.MEIOPAGCTV.isEmpty()) quote.MEIOPAGCTV = "99";  // of a time when notes had none
    quote.ISFAZRESCTV = ABREFLAG(record, flg02FAZRESCTV) == "S";
    quote.DESTMERCTV = ABREFLAG(record, flg03DESTMERCTV);
    quote.INFORMADOSCTV = ABREFLAG(record, flg14a17INFORMADOS);
    quote.CONTICMCTV = ABREFLAG(record, flg18CONTICMCTV);
    quote.COMINFORMADACTV = ABREFLAG(record, flg19COMINFORMADA);
    quote.ORIGENSCTV = ABREFLAG(record, flg20a25ORIGENS);
    quote.ESTCLICTV = ABREFLAG(record, flg26ESTCLICTV).trimmed();
    return quote;
}

TmanFATURCTV loadQuote(const Cursor& record) {
    REGISTRA("FATURCTV_PREPVAR - " + OBR_TRTfmINCALT(fmALTERACAO));
    const auto stored = std::make_shared<const Quote>(readQuote(record));
    return {*stored, stored,
            FATUROPE_LEITEM({stored->NUMCOTCTV, opeCTV_COMENTARIOdoSTATUS}, record.integer("TOTHISCTV"))};
}

TmanFATURCTV newQuote() {
    REGISTRA("FATURCTV_PREPVAR - " + OBR_TRTfmINCALT(fmINCLUSAO));
    TmanFATURCTV quote;
    quote.DATSOLCTV = znGERAL.DATADIA;
    quote.HORSOLCTV = thisMinute();
    if (znGERAL.issuesOnlyRentReceipts()) quote.TIPOSERCTV = "L";
    return quote;
}

QString objectionToNewQuoteNumber(int number) {
    const QString text =
        "NÚMERO DA COTAÇÃO DE VENDA INFORMADA JÁ EXISTENTE NO CADASTRO %1DE COTAÇÕES DE VENDAS - No.: %2";
    if (cursorByKey(quotes)->seek(number)) return text.arg("").arg(number);
    if (cursorByKey(DMFATURA.TBFATURHCT)->seek(number)) return text.arg("HISTÓRICO ").arg(number);
    return {};
}

bool ATUALIZA_COTACAOdeVENDA(TmanFATURCTV& quote, const DocumentNumbers& numbers) {
    REGISTRA("ATUALIZA_COTACAOdeVENDA");
    const bool isWritten = allOrNothing([&] {
        if (!writeRecord(quote, numbers)) return false;
        const Quote* former = quote.asLoaded.get();
        return writeLinesAndTexts(quote) && lockCustomerAndProducts(quote, former) &&
               areStillRegistered(quote.CODCLICTV, quote.KTBCTVPRODUTOS) &&
               (areReservationsStillInStock(quote) || refuseItems()) && updateCustomers(quote, former) &&
               (!former || ATUALIZA_POSICAO_JA_EM_COTACAOdeVENDA(*former, fmEXCLUSAO)) &&
               ATUALIZA_POSICAO_JA_EM_COTACAOdeVENDA(quote, fmINCLUSAO);
    });
    if (isWritten && seekQuote(quote.NUMCOTCTV)) quote = loadQuote(quotes);
    return isWritten;
}

bool writeQuoteComment(TmanFATURCTV& quote, const QString& comment) {
    if (comment.trimmed() == quote.TBCOMENTCTV.join("").trimmed()) return true;
    const QStringList lines = STRINGtoARRAY_COM_TAMANHOsemDELIMITADOR(QString(comment).replace('\n', ' '));
    const bool isWritten = allOrNothing([&] {
        if (!editQuote(quote.NUMCOTCTV)) return false;
        quotes.set("TOTHISCTV", countOfLines(lines));
        quotes.post();
        return FATUROPE_GRAVAITEM({quote.NUMCOTCTV, opeCTV_COMENTARIOdoSTATUS}, lines);
    });
    if (isWritten) quote.TBCOMENTCTV = lines;
    return isWritten;
}

bool deleteQuote(const TmanFATURCTV& quote) {
    REGISTRA("FATURCTV_EXCMESMO");
    const int number = quote.NUMCOTCTV;
    const bool isDeleted = allOrNothing([&] {
        return lockUnchanged(quote) && removeRecord(quotes) &&
               FATURPEM_GRAVAITEMdeCOTACAOVENDA(number, "C", {}) &&
               FATURPEM_GRAVAITEMdeCOTACAOVENDA(number, "R", {}) &&
               FATUROPE_EXCMESMO(number, eosCOTACAOdeVENDA) && lockCustomerAndProducts(quote) &&
               ATUALIZA_POSICAO_VENDASdoCLIENTE(quote, fmEXCLUSAO) &&
               ATUALIZA_POSICAO_JA_EM_COTACAOdeVENDA(quote, fmEXCLUSAO);
    });
    if (isDeleted)
        GRAVALOG(eventoEXCLUSAO, QString("C.V.: %1|").arg(number) + TznOBRVCL::DTOC(quote.DATSOLCTV));
    return isDeleted;
}

bool stampQuote(int number, QuoteEvent event) {
    return allOrNothing([&] {
        if (!editQuote(number)) return false;
        setStamp(kEvents[int(event)]);
        if (event == QuoteEvent::Printing) quotes.set("JAEMITCTV", "S");
        quotes.post();
        return true;
    });
}

bool lockUnchanged(const TmanFATURCTV& quote) {
    if (!editQuote(quote.NUMCOTCTV)) return false;
    quotes.post();
    return readQuote(quotes) == *quote.asLoaded ||
           refuse(
               QString(
                   "A COTAÇÃO DE VENDA FOI ALTERADA POR OUTRA ESTAÇÃO ENQUANTO ESTAVA ABERTA NESTA. NADA FOI GRAVADO.\r\nAbra a cotação novamente.\r\nNo. da Cotação: %1")
                   .arg(quote.NUMCOTCTV));
}

bool lockCustomerAndProducts(const StoredQuote& quote, const StoredQuote* former) {
    QStringList customers, products;
    for (const Quote* version : {&quote, former}) {
        if (!version) continue;
        customers << version->CODCLICTV;
        for (const auto& line : liveLines(version->KTBCTVPRODUTOS)) products << line.PEM_CODMATPEM;
    }
    return lockCustomersAndProducts(customers, znGERAL.IS_I_ESTOQUE ? products : QStringList());
}

bool ATUALIZA_POSICAO_JA_EM_COTACAOdeVENDA(const StoredQuote& quote, TfmINCALT mode) {
    REGISTRA("ATUALIZA_POSICAO_JA_EM_COTACAOdeVENDA");
    if (!znGERAL.IS_I_ESTOQUE || !holdsProducts(quote)) return true;
    const WaitingProducts waiting = waitingForQuote(quote.NUMCOTCTV);
    QList<Reservation> reservations;
    for (const auto& line : liveLines(quote.KTBCTVPRODUTOS))
        reservations.append(
            {line.PEM_CODMATPEM, KDEPOSITO_CENTRAL, leftToOrder(line, waiting[line.PEM_CODMATPEM])});
    return ESTOQMOV_ATUALIZA_JAEMCOTACAOdeVENDA(mode, reservations);
}
