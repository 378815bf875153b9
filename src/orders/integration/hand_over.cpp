#include "orders/integration/hand_over.h"

#include "billing_tables/billing_parameters.h"
#include "fiscal_books/accounting/chart/chart.h"
#include "fiscal_books/accounting/entries/entries.h"
#include "fiscal_books/accounting/registers/events.h"
#include "fiscal_books/accounting/writing.h"
#include "framework/errors/engine_error.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/table_groups.h"
#include "framework/ui/messages.h"
#include "orders/contract_billing/grouped_orders.h"
#include "orders/integration/fiscal_book.h"
#include "orders/integration/issue_dates.h"
#include "orders/integration/order_locks.h"
#include "orders/integration/order_stock.h"
#include "orders/integration/quote_link.h"
#include "orders/integration/receivables.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_stages.h"
#include "orders/record/order_store.h"
#include "orders/saving/order_save.h"
#include "products/stock/movements.h"

namespace {

Table& orders = DMFATURA.TBFATURPED;

constexpr const char* kAllButAccounting = "C";

// As long as accounting can't be reached there is nothing to be done about it.
bool lacksAccounting(const Cursor& order) {
    return CONTABILIDADEehLOCAL() && ABREFLAG(order, flg21INTEGRACAO) == kAllButAccounting;
}

void tellOutstanding(const TmanFATURPED& note, const QString& where) {
    tellAfterwards(
        QString(
            "A NOTA FISCAL AINDA NÃO FOI LANÇADA %1.\r\nO lançamento ficou pendente e será tentado novamente na próxima emissão.\r\n  Número Pedido: %2\r\nNota fiscal No.: %3")
            .arg(where)
            .arg(note.campNUMEROPED)
            .arg(note.campNUMNFPED));
}

// What an authority has stays as it was sent. The company may have got other rates of PIS and COFINS since.
bool settleAmounts(TmanFATURPED& note) {
    if (note.campDATCONTPED.isValid()) {
        dateNote(note, note.campDATCONTPED);
        const bool wasSent = note.mayBeWithCity() || !note.campIDENFEPED.isEmpty();
        if (!wasSent && !renewWithholding(note)) return false;
    }
    noteContributions(note);
    return writeAmountsOfIssue(note);
}

bool markIssued(const TmanFATURPED& order, TmanFATURPED& note, const std::function<bool()>& alongWith) {
    if (!lockAndReload(order, note)) return false;
    // Marked first: without that, other stations would take its goods for delivered while it is written.
    const bool wasPosted = isPosted(orders);
    if ((!wasPosted && !GRAVAFLAG(flg21INTEGRACAO, "P")) || (alongWith && !alongWith()) ||
        !lockAndReload(order, note))
        return false;
    if (wasPosted) return true;
    const bool isForBooks = znGERAL.keepsBooks() && (note.campCONTEUDPED == "M" || note.campNUMNFEPED != 0);
    return (!isForBooks || GRAVAFLAG(flg22FALTALIVRO, "S")) && issueGroupedOrders(note) &&
           settleAmounts(note);
}

// Entries that nobody has to confirm are missing only where the order was saved without accounting.
bool lacksEntries(const TmanFATURPED& note) {
    const QuietlyOpenTables events({&DMCTGERAL.TBCONTBDET});
    return events &&
           std::ranges::none_of(CONTBDET_LEITEM(note.campCODEVEPED), &TKTBDETEVENTOS::EVE_ISCONFDET) &&
           LMAX_CONTBLOG_LEITEM(lanFATURAMENTO, CHAVEdoPEDIDO(note.campNUMEROPED)).isEmpty();
}

// Its CFOP may have got an event, or the company its accounting, only since the order was saved. One that was
// altered while accounting couldn't be reached has entries of its former values.
bool takeAccountingEvent(TmanFATURPED& note) {
    if (!CONTABILIDADEehLOCAL()) return true;
    if (!note.campCODEVEPED.isEmpty())
        return (areAccountingEntriesCurrent(note) && !lacksEntries(note)) || logAccountingEntries(note);
    note.campCODEVEPED = accountingEventFor(note);
    return note.campCODEVEPED.isEmpty() ||
           (writeOrderColumns(note, {"CODEVEPED"}) && logAccountingEntries(note));
}

// Its title would name the account of a bank that the office has left while the order waited.
bool takeOpenAccount(TmanFATURPED& note) {
    const QString former = note.campCODCCCPED;
    leaveClosedAccount(note);
    return note.campCODCCCPED == former || writeOrderColumns(note, {"CODCCCPED"});
}

bool book(const TmanFATURPED& note) {
    return CONTABILIZA_NOTA_EMITIDA(note.campNUMEROPED, note.campDATCONTPED,
                                    QString::number(note.campNUMNFPED), msgSEM_MENSAGEM);
}

bool post(TmanFATURPED& note) {
    if (!lockAndReload(note, note)) return false;
    if (ABREFLAG(flg21INTEGRACAO) != "P") return true;  // another station was quicker
    const auto mark = [&] { return seekOrder(orders, note.campNUMEROPED) && markPosted(orders); };
    return lockAllOf({&note}) && deliverGroupedOrders(note) && changeWithQuote(note, mark) &&
           ATUALIZA_CLIENTEcomULTIMO_FATURAMENTO(note, note.campNUMNFPED) && takeAccountingEvent(note) &&
           takeOpenAccount(note) && FATURPED_TRATA_INTEGRACAOcomCONTASaRECEBER(note) && book(note) &&
           moveProducts(note);
}

// What was issued or cancelled while accounting couldn't be reached.
bool catchUpWithAccounting(TmanFATURPED& note) {
    if (!lockAndReload(note, note)) return false;
    if (ABREFLAG(flg21INTEGRACAO) != kAllButAccounting) return true;  // another station was quicker
    return (note.isCancelled() ? bool(LGER_CONTBLOG_EXCLUSAO(
                                     lanFATURAMENTO, CHAVEdoPEDIDO(note.campNUMEROPED), msgSEM_MENSAGEM))
                               : takeAccountingEvent(note) && book(note)) &&
           seekOrder(orders, note.campNUMEROPED) && markPosted(orders);
}

// The note is issued whatever happens here. One that does not fit into a narrower column of another module, or
// that meets a failing disk, stays outstanding, and must not end this run or each later one with an error.
bool attempt(const std::function<bool()>& work) {
    try {
        return work();
    } catch (const TableError& error) {
        tellAfterwards(error.code() == TableError::ValueTooWide
                           ? "NOTA FISCAL COM VALOR MAIOR QUE O PERMITIDO (" + error.column() + ")."
                           : ERRO_ARQUIVO_ADS(error));
        return false;
    }
}

bool postToBooks(const TmanFATURPED& order) {
    const auto post = [&] {
        TmanFATURPED note;
        return lockAndReload(order, note) &&
               GRAVAFLAG(tableOfOrders(order.KQUALARQLENDO), flg22FALTALIVRO, " ") && writeBookDocument(note);
    };
    const bool isPosted = attempt([&] { return allOrNothing(post); });
    if (!isPosted) tellOutstanding(order, "NOS LIVROS FISCAIS");
    return isPosted;
}

void postOutstanding(TmanFATURPED& note) {
    const int number = note.campNUMEROPED;
    if (seekOrder(orders, number) && ABREFLAG(flg21INTEGRACAO) == "P") {
        const bool isPosted = attempt([&] {
            return (productsOf(note).isEmpty() || ESTOQMOV_PREPARA_GRAVACAO(note.campDATCONTPED)) &&
                   allOrNothing([&] { return post(note); });
        });
        isPosted ? tellOfAdvanceBesideDebt(note)
                 : tellOutstanding(note, "NO CONTAS A RECEBER, NA CONTABILIDADE E NO ESTOQUE");
    }
    if (seekOrder(orders, number) && lacksAccounting(orders) &&
        !attempt([&] { return allOrNothing([&] { return catchUpWithAccounting(note); }); }))
        tellOutstanding(note, "NA CONTABILIDADE");
    if (znGERAL.keepsBooks() && seekOrder(orders, number) && ABREFLAG(flg22FALTALIVRO) == "S")
        postToBooks(note);
    (void)loadOrder(note, number);
}

}  // namespace

bool isPosted(const Cursor& order) {
    const QString postings = ABREFLAG(order, flg21INTEGRACAO);
    return postings == "S" || postings == kAllButAccounting;
}

bool markPosted(Table& table) {
    const bool isAccountingAway =
        znGERAL.STR_I_CONTABIL == defintSEM_INTEGRACAO && ABREFLAG(flg36PFAT_I_CONTABIL) == "S";
    return GRAVAFLAG(table, flg21INTEGRACAO, isAccountingAway ? kAllButAccounting : "S");
}

bool handOverIssuedOrder(TmanFATURPED& order, const std::function<bool()>& alongWith,
                         const std::function<bool()>& takeNumber) {
    REGISTRA(QString("handOverIssuedOrder - Pedido: %1").arg(order.campNUMEROPED));
    const OpenTables ofOrder(FATURPED_ARQUIVOS() + Tables{&DMFATURA.TBFATURPAR});
    TmanFATURPED note = order;
    const auto issue = [&] { return (!takeNumber || takeNumber()) && markIssued(order, note, alongWith); };
    if (!ofOrder || !allOrNothing(issue)) return false;
    order = note;
    const auto post = [&] {
        const OpenTables tables(tablesOfOrderChanges());
        if (tables) postOutstanding(order);
        return bool(tables);
    };
    if (!attempt(post)) tellOutstanding(order, "NOS DEMAIS MÓDULOS");
    return true;
}

bool GRAVA_ESCRITA_FISCAL_EMISSAOdaNOTA(const TmanFATURPED& order) {
    REGISTRA("GRAVA_ESCRITA_FISCAL_EMISSAOdaNOTA");
    if (!znGERAL.keepsBooks()) return true;
    const OpenTables tables(tablesOfOrderChanges());
    Table& table = tableOfOrders(order.KQUALARQLENDO);
    return tables && seekOrder(table, order.campNUMEROPED) && GRAVAFLAG(table, flg22FALTALIVRO, "S") &&
           postToBooks(order);
}

bool hasOutstandingPostings(const Cursor& order) {
    return ABREFLAG(order, flg21INTEGRACAO) == "P" || lacksAccounting(order) ||
           ABREFLAG(order, flg22FALTALIVRO) == "S";
}

void postOutstandingNotes() {
    const OpenTables tables(tablesOfOrderChanges());
    if (!tables) return;
    const Position position(orders);
    const auto order = orders.newCursor();
    for (const quint32 record : ordersAt(&OrderStage::hasOutstandingPostings))
        if (TmanFATURPED note; order->goTo(record) && hasOutstandingPostings(*order) &&
                               loadOrder(note, order->integer("NUMEROPED")))
            postOutstanding(note);
}
