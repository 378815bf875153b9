#include "orders/integration/quote_link.h"

#include "framework/codes/registration_numbers.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/tables/upkeep/quote_cancellation.h"
#include "framework/text/numbers.h"
#include "framework/ui/messages.h"
#include "orders/integration/open_orders.h"
#include "orders/integration/order_locks.h"
#include "orders/integration/order_stock.h"
#include "orders/quotes/quote_store.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_store.h"
#include "products/fiscal/cfop.h"
#include "products/stock/reservations.h"

bool seekQuote(int quote) {
    Table& quotes = DMFATURA.TBFATURCTV;
    return quote != 0 && quotes.isOpen() && seekByKey(quotes, {quote});
}

std::unique_ptr<Cursor> recordOfQuote(int quote) {
    if (quote == 0 || !DMFATURA.TBFATURCTV.isOpen()) return nullptr;
    auto record = cursorByKey(DMFATURA.TBFATURCTV);
    return record->seek(quote) ? std::move(record) : nullptr;
}

bool FATURCTV_DBSEEK(int quote, TmsgOPCAO option, TtpinfOBRIG mandatory) {
    if (quote == 0)
        return mandatory == tpinfOPCIONAL ||
               MENS_DBSEEK("NÚMERO DA COTAÇÃO DE VENDA NÃO FOI INFORMADA.", option);
    return seekQuote(quote) ||
           MENS_DBSEEK(
               QString("NÚMERO DA COTAÇÃO INEXISTENTE NO CADASTRO DE COTAÇÕES DE VENDAS: %1").arg(quote),
               option);
}

// A town hall has a code for each of its schools, where goods are delivered, and one CNPJ.
static bool isSameCustomer(const QString& code, const QString& other) {
    if (code == other) return true;
    const auto customer = cursorByKey(DMCONTAS.TBCONTACLI);
    const auto documentOf = [&](const QString& each) {
        return customer->seek(each) ? TzncnpjieTRATA::CGC_SEM_EDICAO(customer->text("CGCCLI")) : QString();
    };
    const QString document = documentOf(code);
    return !document.isEmpty() && document == documentOf(other);
}

std::unique_ptr<Cursor> quoteOfCustomer(int quote, const QString& customer) {
    auto record = recordOfQuote(quote);
    if (record && !isSameCustomer(record->text("CODCLICTV"), customer)) record.reset();
    return record;
}

std::unique_ptr<Cursor> quoteOfCustomer(const StoredOrder& order) {
    return quoteOfCustomer(order.campNUMCOTPED, order.campCODCLIPED);
}

// The customers and products of both are locked at once, in the order in which every station does.
static bool lockWithQuote(const StoredOrder& order, const StoredQuote& quote) {
    QStringList products = productsOf(order);
    for (const auto& line : liveLines(quote.KTBCTVPRODUTOS)) products << line.PEM_CODMATPEM;
    return lockCustomersAndProducts({order.campCODCLIPED, quote.CODCLICTV}, products);
}

// Also one that holds nothing: another station may just be changing that.
bool holdQuote(int quote) {
    const Position position(DMFATURA.TBFATURCTV);
    return !seekQuote(quote) || holdRecord(DMFATURA.TBFATURCTV);
}

// Goods that are bought for a quote are still to be delivered.
static bool isPurchase(const QString& direction, const QString& cfop) {
    return direction == "E" && RECUPERA_TIPO_OPERACAO(cfop) == "C";
}

bool ATUALIZA_POSICAO_ENTREQUE_COTACAOdeVENDA(const StoredOrder& note, Delivery delivery) {
    REGISTRA("ATUALIZA_POSICAO_ENTREQUE_COTACAOdeVENDA");
    if (isPurchase(note.campTIPONFPED, note.campCODFISPED1) || !seekQuote(note.campNUMCOTPED)) return true;
    // What comes back with a note of its own is to be delivered again.
    const bool isReturn = note.campTIPONFPED == "E", isNewest = delivery == Delivery::Add && !isReturn;
    if (!holdRecord(DMFATURA.TBFATURCTV) ||
        (isNewest && !writeColumn(DMFATURA.TBFATURCTV, "NUMNFSCTV", note.campNUMNFPED)))
        return false;
    Table& items = DMFATURA.TBFATURPEM;
    const int quote = note.campNUMCOTPED, sign = (delivery == Delivery::Add) != isReturn ? 1 : -1;
    // Until now the order that is delivered has held its goods itself.
    const WaitingProducts others = waitingForQuote(quote, note.campNUMEROPED),
                          own = reservedForQuote(quote, delivery == Delivery::Add ? &note : nullptr);
    // The quote may have got the line, or got it back, after the delivery that is taken back.
    const auto add = [&](const char* column, double delivered, int decimals) {
        items.set(column, std::max(0.0, FLOAT_ROUND(items.number(column) + sign * delivered, decimals)));
    };
    QList<Reservation> released;
    for (const auto& line : liveLines(note.KTBPEDPRODUTOS)) {
        const Sought sought = seekAndLock(items, {quote, "C", line.PEM_CODMATPEM});
        if (sought == Sought::Refused) return false;
        if (sought == Sought::Missing) continue;
        const double waiting = others[line.PEM_CODMATPEM],
                     held = leftToOrder(items, waiting + own[line.PEM_CODMATPEM]);
        if (!znGERAL.IS_I_ESTOQUE || isDelivered(line.PEM_CODFISPEM, line.PEM_ISMOVESTPEM))
            add("QTDENTPEM", line.PEM_QTDITEPEM, 4);
        add("VITEENTPEM", line.PEM_VALITEPEM, 2);
        if (isNewest) items.set("VUNIENTPEM", line.PEM_CUSUNIPEM);
        released.append({line.PEM_CODMATPEM, KDEPOSITO_CENTRAL, held - leftToOrder(items, waiting)});
        items.post();
    }
    return !znGERAL.IS_I_ESTOQUE || !holdsProducts(DMFATURA.TBFATURCTV) ||
           (lockWithQuote(note, loadQuote(DMFATURA.TBFATURCTV)) &&
            ESTOQMOV_ATUALIZA_JAEMCOTACAOdeVENDA(fmEXCLUSAO, released));
}

namespace {

// Earlier versions counted whatever came in as delivered, too.
struct Moved {
    double delivered = 0, cameIn = 0, returned = 0, valueTooMuch = 0;
};

void forEachPostedNote(TcadARQUIVO table, int quote, const std::function<void(const Cursor& note)>& visit) {
    const auto note = cursorByQuote(table);
    for (bool found = quote == 0 ? note->first() : note->seek(quote);
         found && (quote == 0 || note->integer("NUMCOTPED") == quote); found = note->next())
        if (note->text("SITUAPED") == "S" && ABREFLAG(*note, flg21INTEGRACAO) != "P") visit(*note);
}

bool comesIn(const Cursor& note) {
    return ABREFLAG(note, flg07TIPONFPED) == "E";
}

QMap<QString, Moved> movedFor(int quote) {
    QMap<QString, Moved> products;
    const auto item = cursorByKey(DMFATURA.TBFATURPEM);
    const auto add = [&](const Cursor& note) {
        const int number = note.integer("NUMEROPED");
        const bool isEntry = comesIn(note), isReturn = isEntry && !isPurchase("E", note.text("CODFISPED1"));
        for (bool found = item->seek(number, "M");
             found && item->integer("NUMPEDPEM") == number && item->text("TIPODOCPEM") == "M";
             found = item->next()) {
            Moved& product = products[item->text("CODMATPEM")];
            const double quantity = ABREFLAG(*item, flg03MOVESTPEM) != "N" ? item->number("QTDITEPEM") : 0;
            (isEntry ? product.cameIn : product.delivered) += quantity;
            if (isReturn) product.returned += quantity;
            if (isEntry) product.valueTooMuch += item->number("VALITEPEM") * (isReturn ? 2 : 1);
        }
    };
    for (const TcadARQUIVO table : {cadFATURPED, cadFATURHPE}) forEachPostedNote(table, quote, add);
    return products;
}

bool takeOffReturns(int quote) {
    Table& items = DMFATURA.TBFATURPEM;
    for (const auto& [product, moved] : movedFor(quote).asKeyValueRange()) {
        const QVariantList key{quote, "C", product};
        const auto line = cursorByKey(items);
        // Otherwise they have been taken off already.
        if (moved.cameIn == 0 || !line->seek(key) ||
            line->number("QTDENTPEM") != FLOAT_ROUND(moved.delivered + moved.cameIn, 4))
            continue;
        if (seekAndLock(items, key) != Sought::Locked) return false;
        items.set("QTDENTPEM", std::max(0.0, FLOAT_ROUND(moved.delivered - moved.returned, 4)));
        items.set("VITEENTPEM",
                  std::max(0.0, FLOAT_ROUND(items.number("VITEENTPEM") - moved.valueTooMuch, 2)));
        items.post();
    }
    return true;
}

}  // namespace

bool takeReturnsOffDeliveries() {
    const OpenTables tables({&DMFATURA.TBFATURCTV, &DMFATURA.TBFATURPED, &DMFATURA.TBFATURHPE,
                             &DMFATURA.TBFATURPEM, &LIVROFIS.table});
    if (!tables) return false;
    QSet<int> quotes;
    for (const TcadARQUIVO table : {cadFATURPED, cadFATURHPE})
        forEachPostedNote(table, 0, [&](const Cursor& note) {
            if (comesIn(note)) quotes << note.integer("NUMCOTPED");
        });
    return quotes.isEmpty() || allOrNothing([&] { return std::ranges::all_of(quotes, takeOffReturns); });
}

bool CANCELAMENTOdaCOTACAOdeVENDA(int quote) {
    REGISTRA("CANCELAMENTOdaCOTACAOdeVENDA");
    return !seekQuote(quote) || TznADM::ADM_CANCELAMENTOMESMOdaCOTACAOdeVENDA("N");
}

// One that is delivered in several notes may still be open.
static bool releaseOpenQuote(const StoredQuote& quote, const StoredOrder& order) {
    if (!znGERAL.IS_I_ESTOQUE || !holdsProducts(quote)) return true;
    const OpenTables tables(tablesOfOrderChanges());
    return tables && lockWithQuote(order, quote) && ATUALIZA_POSICAO_JA_EM_COTACAOdeVENDA(quote, fmEXCLUSAO);
}

// Under the quote's lock, or two stations that each take one of its last two orders would both leave it.
bool cancelQuoteWithLastOrder(const StoredOrder& order) {
    if (!seekQuote(order.campNUMCOTPED)) return true;
    if (!holdRecord(DMFATURA.TBFATURCTV)) return false;
    if (!isLastOrderOfQuote(order)) return true;
    const StoredQuote quote = loadQuote(DMFATURA.TBFATURCTV);
    if (quote.SITUACTV == "C") {  // what left with it, and is owed for that, would stay without it
        tellAfterwards(QString("A COTAÇÃO DE VENDA %1 NÃO FOI CANCELADA, POIS JÁ FOI BAIXADA.\r\n"
                               "Cancele-a na própria cotação, com seus produtos e recebimentos.")
                           .arg(order.campNUMCOTPED));
        return true;
    }
    return releaseOpenQuote(quote, order) && CANCELAMENTOdaCOTACAOdeVENDA(order.campNUMCOTPED);
}

bool cancelQuoteMadeInto(const StoredOrder& order) {
    return order.campORIGEMPED != "C" || cancelQuoteWithLastOrder(order);
}

bool isLastOrderOfQuote(const StoredOrder& order) {
    return !hasOrders(order.campNUMCOTPED, order.campCODCLIPED, order.campNUMEROPED);
}

// Only those of its customers count, who may have been corrected.
bool hasOrders(int quote, const QString& customer, int exceptOrder) {
    const auto record = recordOfQuote(quote);
    const QString quoted = record ? record->text("CODCLICTV") : customer;
    for (const TcadARQUIVO table : {cadFATURPED, cadFATURHPE}) {
        const OpenTables opened(tableOfOrders(table));
        const auto other = cursorByQuote(table);
        for (bool found = other->seek(quote); found && other->integer("NUMCOTPED") == quote;
             found = other->next())
            if (other->integer("NUMEROPED") != exceptOrder && !isCancelledOrder(*other) &&
                (other->text("CODCLIPED") == customer || isSameCustomer(quoted, other->text("CODCLIPED"))))
                return true;
    }
    return false;
}

// Only quotes that are done with get there.
static bool isInHistory(int quote) {
    const OpenTables opened(DMFATURA.TBFATURHCT);
    return opened && cursorByKey(DMFATURA.TBFATURHCT)->seek(quote);
}

QString objectionOfProduction(const StoredOrder& order, const QString& consequence) {
    if (order.campORIGEMPED != "C") return {};
    if (!FATURCTV_DBSEEK(order.campNUMCOTPED, msgSEM_MENSAGEM)) {
        const QString missing = KMENS_GERAL;
        return isInHistory(order.campNUMCOTPED) ? QString() : missing;
    }
    const QString situation = DMFATURA.TBFATURCTV.text("SITUACTV");
    if (situation != "P" && situation != "D") return {};
    return "COTAÇÃO DE VENDA AINDA ESTÁ EM PRODUÇÃO. " + consequence +
           QString("\r\nNúmero da Cotação: %1").arg(order.campNUMCOTPED);
}
