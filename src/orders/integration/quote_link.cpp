#include "orders/integration/quote_link.h"

#include <set>

#include "framework/codes/registration_numbers.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/tables/upkeep/quote_cancellation.h"
#include "framework/text/numbers.h"
#include "framework/ui/messages.h"
#include "nfe_model/key_reading.h"
#include "orders/integration/open_orders.h"
#include "orders/integration/order_locks.h"
#include "orders/integration/order_stock.h"
#include "orders/quotes/quote_store.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/item_scan.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_store.h"
#include "orders/record/orders_of_note.h"
#include "orders/texts/text_lines.h"
#include "products/fiscal/cfop.h"
#include "products/stock/reservations.h"

bool seekQuote(int quote) {
    Table& quotes = DMFATURA.TBFATURCTV;
    return quote != 0 && quotes.isOpen() && seekByKey(quotes, {quote});
}

static QString situationOf(int quote) {
    return seekQuote(quote) ? DMFATURA.TBFATURCTV.text("SITUACTV") : QString();
}
bool isDeliveredByTypedOrders(int quote) {
    const QString situation = situationOf(quote);
    return situation == "A" || situation == "P";
}
bool isBilledByOwnOrders(int quote) {
    const QString situation = situationOf(quote);
    return situation == "D" || situation == "F";
}
bool isCalledOff(int quote) {
    return situationOf(quote) == "B";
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

// A town hall has a code for each of its schools, where goods are delivered, and one CNPJ. A chain's hotels
// have that of a branch each, with the root of their firm.
static bool isSameCustomer(const QString& code, const QString& other) {
    if (code == other) return true;
    const auto customer = cursorByKey(DMCONTAS.TBCONTACLI);
    const auto rootOf = [&](const QString& each) {
        return customer->seek(each)
                   ? TzncnpjieTRATA::CGC_EXTRACAOdeCAMPOS(customer->text("CGCCLI"), {}).vtCNPJouCPF_RAIZ
                   : QString();
    };
    const QString root = rootOf(code);
    return !root.isEmpty() && root == rootOf(other);
}

std::unique_ptr<Cursor> quoteOfCustomer(const StoredOrder& order) {
    auto record = recordOfQuote(order.campNUMCOTPED);
    if (record && !isSameCustomer(record->text("CODCLICTV"), order.campCODCLIPED)) record.reset();
    return record;
}

namespace {

// What an order has of a product of its quote: on the way, or with the customer.
struct Goods {
    double waiting = 0, delivered = 0, value = 0, price = 0;
    double noted = 0;    // delivered, or billed in advance
    double toFetch = 0;  // billed in advance, less what was delivered
};

struct Share {
    int quote = 0, note = 0;
    QMap<QString, Goods> products = {};
};

bool comesIn(const Cursor& order) {
    return ABREFLAG(order, flg07TIPONFPED) == "E";
}

// What the customer sends back is to be delivered again, but not his empty kegs. What is bought for the quote
// still is, and so is what he sends of his own, as to be repaired.
int directionOf(const Cursor& order) {
    if (!comesIn(order)) return leavesForCustomer(order) ? 1 : 0;
    const QString cfop = order.text("CODFISPED1");
    return RECUPERA_TIPO_OPERACAO(cfop) == "C" || IDENTIFICAseCFOPdeENTRADAdeTERCEIROS(cfop) ||
                   IDENTIFICAseCFOPdeVOLTAdeEMBALAGEM(cfop)
               ? 0
               : -1;
}

Share shareOf(const Cursor& order, int direction, SentGoods& sent);

// What came back, as it had left. What was billed before, or given away, has no value there: its bill stands.
QMap<QString, Goods> goodsOfReturnedSale(const Cursor& back, SentGoods& sent) {
    const ReturnedSale returned(back);
    if (returned.note == 0) return {};
    for (const TcadARQUIVO table : {cadFATURPED, cadFATURHPE}) {
        const OpenTables opened(tableOfOrders(table));
        const auto numbers = ordersOfNote(table, returned.note, [&](const Cursor& sale) {
            return returned.is(sale) && sale.integer("NUMCOTPED") == back.integer("NUMCOTPED") &&
                   !comesIn(sale) && !isCancelledOrder(sale) && !isWaiting(sale);
        });
        const auto sale = cursorByKey(tableOfOrders(table));
        if (!numbers.isEmpty() && sale->seek(numbers.last())) return shareOf(*sale, 1, sent).products;
    }
    return {};
}

Share shareOf(const Cursor& order, int direction, SentGoods& sent) {
    Share share{order.integer("NUMCOTPED")};
    const bool waits = isWaiting(order);
    if (share.quote == 0 || direction == 0 || (waits ? direction < 0 : order.text("SITUAPED") != "S"))
        return share;
    if (!waits && direction > 0) share.note = order.integer("NUMNFPED");
    const QMap<QString, Goods> returned =
        direction < 0 ? goodsOfReturnedSale(order, sent) : QMap<QString, Goods>();
    const auto item = cursorByKey(DMFATURA.TBFATURPEM);
    forEachItem(*item, order.integer("NUMEROPED"), "M", [&](const Cursor& line) {
        if (sent.include(line)) return;
        const QString product = line.text("CODMATPEM");
        Goods& goods = share.products[product];
        const double quantity = direction * line.number("QTDITEPEM");
        const bool leaves = leavesStock(line);
        if (waits) {
            goods.waiting = leaves ? quantity : 0;
            return;
        }
        const QString cfop = line.text("CODFISPEM");
        const bool reaches = isDelivered(cfop, leaves);
        // What was billed in advance, or to who has ordered it for another one, has its value there.
        const bool isCharged = ABREFLAG(line, flg16SEMCOBRANCA) != "S",
                   hasValue = direction < 0 ? !returned.contains(product) || returned[product].value != 0
                                            : isCharged || (reaches && RECUPERA_TIPO_OPERACAO(cfop) != "V");
        goods = {0, reaches ? quantity : 0, hasValue ? direction * line.number("VALITEPEM") : 0,
                 line.number("CUSUNIPEM"), quantity};
        // Who gives up what was billed to him has no more to fetch than who has fetched it, or taken it along
        // with its bill.
        const bool isBilledInAdvance = IDENTIFICAseCFOPdeFATURAMENTO_ANTECIPADO(cfop);
        if (!leaves && (isBilledInAdvance || direction < 0))
            goods.toFetch = quantity;
        else if (reaches && !isBilledInAdvance)
            goods.toFetch = -quantity;
    });
    return share;
}

Share shareOf(const TmanFATURPED& order) {
    const auto record = cursorByKey(tableOfOrders(order.KQUALARQLENDO));
    if (!record->seek(order.campNUMEROPED)) return {};
    SentGoods sent(record->integer("NUMCOTPED"));
    return shareOf(*record, directionOf(*record), sent);
}

// Of the current product. Less than nothing, when more has come back than was delivered, as by mistake.
void changeDelivered(const Goods& former, const Goods& now) {
    Table& items = DMFATURA.TBFATURPEM;
    items.set("QTDENTPEM", FLOAT_ROUND(items.number("QTDENTPEM") + now.delivered - former.delivered, 4));
    items.set("VITEENTPEM", FLOAT_ROUND(items.number("VITEENTPEM") + now.value - former.value, 2));
}

// The items of a quote stay where they are when it goes to the history, which shows what was delivered. Its
// other orders may hold less than before: consigned goods that they sell were sent with this one.
bool settle(int quote, int order, const Share& before, const Share& after,
            const WaitingProducts& othersBefore) {
    if (quote == 0) return true;
    const bool isCurrent = seekQuote(quote);
    const bool isNewest = isCurrent && after.note != 0 && before.note == 0;
    if (isNewest && !writeColumn(DMFATURA.TBFATURCTV, "NUMNFSCTV", after.note)) return false;
    Table& items = DMFATURA.TBFATURPEM;
    const WaitingProducts others = waitingForQuote(quote, order);
    QMap<QString, Goods> ofBoth = before.products;
    ofBoth.insert(after.products);
    QList<Reservation> released;
    for (const QString& product : ofBoth.keys()) {
        const Sought sought = seekAndLock(items, {quote, "C", product});
        if (sought == Sought::Refused) return false;
        if (sought == Sought::Missing) continue;
        const Goods former = before.products.value(product), now = after.products.value(product);
        const double held = leftToOrder(items, othersBefore[product] + former.waiting);
        changeDelivered(former, now);
        if (isNewest) items.set("VUNIENTPEM", now.price);
        released.append(
            {product, KDEPOSITO_CENTRAL, held - leftToOrder(items, others[product] + now.waiting)});
        items.post();
    }
    return !isCurrent || !znGERAL.IS_I_ESTOQUE || !holdsProducts(DMFATURA.TBFATURCTV) ||
           ESTOQMOV_ATUALIZA_JAEMCOTACAOdeVENDA(fmEXCLUSAO, released);
}

QMap<QString, Goods> deliveredFor(int quote, int (*direction)(const Cursor&)) {
    QMap<QString, Goods> products;
    SentGoods sent(quote);
    forEachNoteOf(quote, [&](const Cursor& order) {
        const Share share = shareOf(order, direction(order), sent);
        for (const auto& [product, goods] : share.products.asKeyValueRange()) {
            products[product].delivered += goods.delivered;
            products[product].value += goods.value;
            products[product].noted += goods.noted;
            products[product].toFetch += goods.toFetch;
            if (goods.price != 0) products[product].price = goods.price;
        }
    });
    return products;
}

// The first versions counted whatever came in as delivered, and a later one took all of that off. None of
// them counted what had left before the product was quoted. Without the stock module they counted what was
// billed in advance, too. Old notes leave the history: so a quote may count more than these tell, but never
// less. Whoever changes the quote's orders has its lock, too.
bool correctDeliveries(int quote) {
    if (!seekQuote(quote)) return true;
    if (!holdRecord(DMFATURA.TBFATURCTV)) return false;
    const auto first = deliveredFor(quote, [](const Cursor&) { return 1; });
    const auto last = deliveredFor(quote, [](const Cursor& note) { return comesIn(note) ? -1 : 1; });
    const auto now = deliveredFor(quote, directionOf);
    Table& items = DMFATURA.TBFATURPEM;
    for (const QString& product : first.keys()) {
        // More has come back than left: the note with which it had left is gone.
        if (now[product].delivered < 0) continue;
        const Sought sought = seekAndLock(items, {quote, "C", product});
        if (sought == Sought::Refused) return false;
        if (sought == Sought::Missing) continue;
        const double counted = items.number("QTDENTPEM");
        const bool hasAdvance = !znGERAL.IS_I_ESTOQUE && counted == FLOAT_ROUND(now[product].noted, 4);
        if (hasAdvance || counted == FLOAT_ROUND(first[product].delivered, 4) ||
            counted == std::max(0.0, FLOAT_ROUND(last[product].delivered, 4)) ||
            counted < FLOAT_ROUND(now[product].delivered, 4))
            changeDelivered({0, counted, items.number("VITEENTPEM")}, now[product]);
        if (items.number("VUNIENTPEM") == 0 && items.number("QTDENTPEM") > 0)
            items.set("VUNIENTPEM", now[product].price);
        items.post();
    }
    return true;
}

}  // namespace

bool changeWithQuote(const TmanFATURPED& order, const std::function<bool()>& change) {
    REGISTRA("ATUALIZA_POSICAO_ENTREQUE_COTACAOdeVENDA");
    const int number = order.campNUMEROPED;
    if (order.campNUMCOTPED == 0 && (!order.asLoaded || order.asLoaded->campNUMCOTPED == 0)) return change();
    const Share before = shareOf(order);
    const WaitingProducts ofFormer = waitingForQuote(before.quote, number),
                          others = waitingForQuote(order.campNUMCOTPED, number);
    if (!change()) return false;
    const Share after = shareOf(order);
    return before.quote == after.quote ? settle(after.quote, number, before, after, ofFormer)
                                       : settle(before.quote, number, before, {}, ofFormer) &&
                                             settle(after.quote, number, {}, after, others);
}

void takeDeliveredBefore(int quote, TTKTBPEMSERePRO& product) {
    const Goods goods = deliveredFor(quote, directionOf).value(product.PEM_CODMATPEM);
    product.CTV_QTDENTPEM = FLOAT_ROUND(goods.delivered, 4);
    product.CTV_VITEENTPEM = FLOAT_ROUND(goods.value, 2);
    product.CTV_VUNIENTPEM = goods.price;
}

static QString minuteOf(const Cursor& record, const char* time, const char* day) {
    return record.date(day).toString("yyyyMMdd") + record.text(time).left(5);
}

EarlierDeliveries::EarlierDeliveries(int quote) {
    const auto record = recordOfQuote(quote);
    if (!record || !QStringList{"D", "F"}.contains(record->text("SITUACTV"))) return;
    m_billedWith = record->integer("NUMPEDCTV");
    const QString altered = minuteOf(*record, "HORAALTCTV", "DATAALT");
    const auto bill = cursorByKey(DMFATURA.TBFATURPED);
    const QDate billed = bill->seek(m_billedWith) ? bill->date("DATAINC") : QDate();
    bool isOfRest = true;
    forEachDeliveryOf(quote, false, [&](const Cursor& order) {
        if (!wasTypedBefore(order)) return;
        isOfRest &= minuteOf(order, "HORAINC", "DATAINC") <= altered;
        if (isCancelledOrder(order) && order.date("DATACAN") >= billed)
            m_cancelledSince << markOfCopies(order);
    });
    if (!isOfRest) *this = EarlierDeliveries();
}

bool EarlierDeliveries::wasTypedBefore(const Cursor& order) const {
    return order.integer("NUMEROPED") < m_billedWith && order.text("ORIGEMPED") != "C";
}

bool EarlierDeliveries::include(const Cursor& order) const {
    return (wasTypedBefore(order) && !isCancelledOrder(order)) ||
           m_cancelledSince.contains(markOfCopies(order));
}

WaitingProducts orderedOfQuoted(int quote, int exceptOrder) {
    WaitingProducts ordered = orderedForQuote(quote, exceptOrder);
    const EarlierDeliveries earlier(quote);
    SentGoods sent(quote);
    forEachNoteOf(quote, [&](const Cursor& order) {
        if (!earlier.include(order)) return;
        const Share share = shareOf(order, directionOf(order), sent);
        const bool isExcepted = order.integer("NUMEROPED") == exceptOrder;
        for (const auto& [product, goods] : share.products.asKeyValueRange())
            ordered[product] -= goods.delivered + (isExcepted ? 0 : goods.waiting);
    });
    // A refused load is often typed anew before the note of its return has left.
    const auto item = cursorByKey(DMFATURA.TBFATURPEM);
    forEachNoteOf(quote, [&](const Cursor& back) {
        const int number = back.integer("NUMEROPED");
        if (number == exceptOrder || !isWaiting(back) || directionOf(back) != -1 || earlier.include(back))
            return;
        forEachItem(*item, number, "M", [&](const Cursor& line) {
            if (!sent.include(line) && isDelivered(line.text("CODFISPEM"), leavesStock(line)))
                ordered[line.text("CODMATPEM")] -= line.number("QTDITEPEM");
        });
    });
    return ordered;
}

bool hasGoodsToFetch(int quote) {
    return std::ranges::any_of(deliveredFor(quote, directionOf),
                               [](const Goods& goods) { return FLOAT_ROUND(goods.toFetch, 4) > 0; });
}

bool billsWhatOthersDeliver(const TmanFATURPED& order) {
    const Share share = shareOf(order);
    const auto item = cursorByKey(DMFATURA.TBFATURPEM);
    return std::ranges::any_of(share.products.asKeyValueRange(), [&](const auto& product) {
        const auto& [code, goods] = product;
        return goods.value > 0 && item->seek({share.quote, "C", code}) &&
               FLOAT_ROUND(item->number("QTDENTPEM") - goods.delivered, 4) > 0 &&
               FLOAT_ROUND(item->number("VITEENTPEM") - goods.value, 2) <= 0;
    });
}

bool correctFormerDeliveries() {
    const OpenTables tables({&DMFATURA.TBFATURCTV, &DMFATURA.TBFATURPED, &DMFATURA.TBFATURHPE,
                             &DMFATURA.TBFATURPEM, &LIVROFIS.table});
    if (!tables) return false;
    std::set<int> quotes;
    for (const TcadARQUIVO table : {cadFATURPED, cadFATURHPE}) {
        const auto order = cursorByQuote(table);
        for (bool found = order->first(); found; found = order->next())
            if (const int quote = order->integer("NUMCOTPED");
                comesIn(*order) || isDeliveredByTypedOrders(quote) || !znGERAL.IS_I_ESTOQUE)
                quotes.insert(quote);
    }
    return std::ranges::all_of(
        quotes, [](int quote) { return allOrNothing([&] { return correctDeliveries(quote); }); });
}

bool CANCELAMENTOdaCOTACAOdeVENDA(int quote) {
    REGISTRA("CANCELAMENTOdaCOTACAOdeVENDA");
    return !seekQuote(quote) || TznADM::ADM_CANCELAMENTOMESMOdaCOTACAOdeVENDA("N");
}

// Under the quote's lock, or two stations that each take one of its last two orders would both leave it.
bool cancelQuoteWithLastOrder(const StoredOrder& order) {
    if (!seekQuote(order.campNUMCOTPED)) return true;
    const OpenTables tables(tablesOfOrderChanges());
    if (!tables || !lockAllOf({&order})) return false;
    if (!isLastOrderOfQuote(order)) return true;
    const StoredQuote quote = loadQuote(DMFATURA.TBFATURCTV);
    if (quote.SITUACTV == "C") {  // what left with it, and is owed for that, would stay without it
        tellAfterwards(QString("A COTAÇÃO DE VENDA %1 NÃO FOI CANCELADA, POIS JÁ FOI BAIXADA.\r\n"
                               "Cancele-a na própria cotação, com seus produtos e recebimentos.")
                           .arg(order.campNUMCOTPED));
        return true;
    }
    // One that is delivered in several notes may still be open.
    return ATUALIZA_POSICAO_JA_EM_COTACAOdeVENDA(quote, fmEXCLUSAO) &&
           CANCELAMENTOdaCOTACAOdeVENDA(order.campNUMCOTPED);
}

bool cancelQuoteMadeInto(const StoredOrder& order) {
    return order.campORIGEMPED != "C" || cancelQuoteWithLastOrder(order);
}

bool isLastOrderOfQuote(const StoredOrder& order) {
    return !hasOrders(order.campNUMCOTPED, order.campNUMEROPED);
}

bool isToBuy(int quote) {
    const auto record = recordOfQuote(quote);
    return record && buys(record->text("CODFISCTV"));
}

void forEachOrderOf(int quote, int exceptOrder, const std::function<void(const Cursor& order)>& work) {
    const bool isBought = isToBuy(quote);
    forEachNoteOf(quote, [&](const Cursor& order) {
        if (order.integer("NUMEROPED") != exceptOrder && !isCancelledOrder(order) &&
            comesIn(order) == isBought)
            work(order);
    });
}

ReturnedSale::ReturnedSale(const Cursor& back)
    : key(readOrderReference(back.integer("NUMEROPED"))),
      note(key.isEmpty() ? back.integer("NFREFEPED") : TchaveNfeTRATA::NUMEROdaCHAVE(key)),
      day(back.date("DTREFEPED")) {}

bool ReturnedSale::is(const Cursor& sale) const {
    return key.isEmpty() ? note != 0 && note == sale.integer("NUMNFPED") && day == sale.date("DATCONTPED")
                         : key == sale.text("IDENFEPED");
}

void forEachDeliveryOf(int quote, bool isReturned, const std::function<void(const Cursor& order)>& work) {
    const bool isBought = isToBuy(quote);
    forEachNoteOf(quote, [&](const Cursor& order) {
        if (isBought ? comesIn(order) != isReturned : directionOf(order) == (isReturned ? -1 : 1))
            work(order);
    });
}

void forEachReturnOf(int quote, const std::function<void(const Cursor& order)>& work) {
    forEachDeliveryOf(quote, true, [&work](const Cursor& order) {
        if (!isCancelledOrder(order)) work(order);
    });
}

bool hasOrders(int quote, int exceptOrder) {
    bool isAny = false;
    forEachOrderOf(quote, exceptOrder, [&](const Cursor&) { isAny = true; });
    return isAny;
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
