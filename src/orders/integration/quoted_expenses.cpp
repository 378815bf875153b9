#include "orders/integration/quoted_expenses.h"

#include "framework/codes/currency_quotation.h"
#include "framework/codes/dates.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "orders/calculation/amounts.h"
#include "orders/integration/open_orders.h"
#include "orders/integration/quote_link.h"
#include "orders/integration/quoted_terms.h"
#include "orders/quotes/quote.h"
#include "orders/record/item_scan.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_store.h"
#include "orders/saving/main_cfop.h"
#include "orders/texts/text_lines.h"
#include "products/fiscal/cfop.h"

// Of the days from the first one to the last, or of any.
static bool isOfSomeDay(double rate, const QString& currency, const QDate& first = {},
                        const QDate& last = {}) {
    const auto keyOf = [](const QDate& day) {
        return day.isNull() ? QString() : TznDATAS::DATA_TO_STRING(dtDATAtoJULIANA, day);
    };
    const OpenTables opened(DMCONTAS.TBCONTACOT);
    if (!opened) return false;
    const auto quotation = cursorByKey(DMCONTAS.TBCONTACOT);
    for (quotation->seekNearest({currency, keyOf(first)});
         !quotation->atEnd() && quotation->text("CODMOE") == currency &&
         (last.isNull() || quotation->text("DATACLA") <= keyOf(last));
         quotation->next())
        if (quotation->number("VALORCOT") == rate) return true;
    return false;
}

// Whether an order has noted a rate of that currency, and not that its quote was in reais. An index may begin
// with 1, too.
constexpr double kInReais = 1;
static bool isRateOf(const QString& currency, double noted) {
    return noted != 0 && !currency.isEmpty() && (noted != kInReais || isOfSomeDay(noted, currency));
}

// As the quote is billed: at the rate of its day, which it keeps from then on, or at the one that an order
// has noted. 0 when nobody knows that.
static double rateOf(const Cursor& quote, double noted = 0) {
    const QString currency = quote.text("CODMOECTV");
    if (currency.isEmpty()) return kInReais;
    if (isRateOf(currency, noted)) return noted;
    const double billed = quote.number("VALCOTCTV");
    return billed != 0 ? billed : quotationOf({currency, quote.date("DATCOTCTV")});
}
double quotedInReais(double price, const Cursor& quote) {
    return FLOAT_ROUND(price * rateOf(quote), 6);
}

struct ExpenseColumns {
    const char *ofQuote, *ofOrder;
    Quoted value;
};
static ExpenseColumns columnsOf(double StoredOrder::*expense) {
    if (expense == &StoredOrder::campVALFREPED) return {"VALFRECTV", "VALFREPED", Quoted::Freight};
    if (expense == &StoredOrder::campVALSEGPED) return {"VALSEGCTV", "VALSEGPED", Quoted::Insurance};
    return {"VALOUTCTV", "VALOUTPED", Quoted::OtherExpenses};
}

// What an order charges, had its quote had that rate already.
static double atRate(double rate, double value, double former, const QString& currency) {
    const bool hasChanged = former != rate && isRateOf(currency, former) && isRateOf(currency, rate);
    return hasChanged ? cents(value / former) * rate : value;
}

static QDate savedOn(const Cursor& order) {
    return std::max(order.date("DATAINC"), order.date("DATAALT"));
}

namespace {

// What an order charges of an expense, or pays back with returned goods.
struct Charge {
    std::pair<QDate, int> saved;  // the day, with its number
    QDate typed = {}, cancelled = {};
    double value = 0;
    bool isPaid = false, isDelivery = false, isSale = false, hasLeft = false;
    bool isQuoted = false, isOneMore = false;
    bool isEarlier = false, isOfRest = false;  // of a billed quote; neither: cancelled before
    QString mark = {};                         // of its copies
    QList<Charge> returns = {};

    // Nobody knows the hour at which one was cancelled: on the same day it had made room for the other order,
    // unless somebody typed what one more lorry costs.
    bool hadMadeRoomFor(const Charge& next) const {
        const QDate& day = next.saved.first;
        return cancelled.isValid() && (next.isOneMore ? cancelled < day : cancelled <= day);
    }
    double standingWith(const Charge& next) const {
        if (saved > next.saved || (saved < next.saved && hadMadeRoomFor(next))) return 0;
        double sum = value;
        for (const Charge& back : returns)
            if (back.saved < next.saved && (back.cancelled.isNull() || back.cancelled >= next.saved.first))
                sum -= back.value;
        return sum;
    }
};
const Charge kNext{.saved = {QDate(9999, 12, 31), 0}};

// One expense of a quote, as it counts for one of its orders or for the next one.
struct Count {
    bool isQuoted = false;  // or was once
    double quoted = 0;
    double charged = 0;  // by the others
    double most = 0;     // that was ever charged together: it was quoted then, or typed beyond that
    double beyond = 0;   // by notes that had counted on a return, which is gone

    double left() const { return std::clamp(cents(quoted - charged), 0.0, cents(quoted)); }
    // Of what the order itself has, or had until it was cancelled.
    double leftOf(double own) const { return std::clamp(cents(std::max(most, quoted) - charged), 0.0, own); }
};

// Of all orders of a quote that have any, had it had that rate already.
QList<Charge> chargesOf(int quote, const ExpenseColumns& columns, double rate, const QString& currency,
                        const EarlierDeliveries& earlier) {
    // Thousands of orders may deliver a year's tender, and most quotes have no such expense.
    bool isAny = false;
    forEachNoteOf(quote, [&](const Cursor& each) { isAny |= each.number(columns.ofOrder) != 0; });
    if (!isAny) return {};
    const Position position(LIVROFIS.table);
    const bool isBought = isToBuy(quote);
    const auto chargeOf = [&](const Cursor& each) {
        const QString cfop = each.text("CODFISPED1");
        return Charge{.saved = {savedOn(each), each.integer("NUMEROPED")},
                      .typed = each.date("DATAINC"),
                      .cancelled = isCancelledOrder(each) ? each.date("DATACAN") : QDate(),
                      .value = each.number(columns.ofOrder),
                      .isPaid = isBought || each.text("MATBASFATP") == "+",  // nobody pays that of a gift
                      .isDelivery = isDeliveredLater(cfop),
                      .isSale = RECUPERA_TIPO_OPERACAO(cfop) == "V",
                      .hasLeft = each.text("SITUAPED") == "S"};
    };
    QList<std::pair<ReturnedSale, Charge>> returns;
    forEachDeliveryOf(quote, true, [&](const Cursor& back) {
        const bool neverCame = QStringList{"D", "I"}.contains(back.text("SITUAPED"));
        if (!neverCame && back.number(columns.ofOrder) != 0 && !earlier.include(back))
            returns.append({ReturnedSale(back), chargeOf(back)});
    });
    QList<Charge> charges;
    forEachDeliveryOf(quote, false, [&](const Cursor& each) {
        QList<Charge> ofThis;
        for (const auto& [sale, back] : returns)
            if (sale.is(each)) ofThis << back;
        if (each.number(columns.ofOrder) == 0 && ofThis.isEmpty()) return;
        Charge charge = chargeOf(each);
        charge.isQuoted = charge.value != 0 && isFromQuote(originsOf(each), columns.value);
        charge.isEarlier = earlier.include(each);
        charge.isOfRest = !charge.isEarlier && !earlier.wasTypedBefore(each);
        charge.mark = markOfCopies(each);
        // The copy of a cancelled one has what was typed there.
        charge.isOneMore = isTypedBesideQuote(originsOf(each), columns.value) &&
                           charge.mark == StoredOrder::kCopyOf + QString::number(charge.saved.second);
        const double noted = quotedRateOf(each);
        charge.value = atRate(rate, charge.value, noted, currency);
        for (Charge& back : ofThis) back.value = atRate(rate, back.value, noted, currency);
        charge.returns = ofThis;
        charges << charge;
    });
    return charges;
}

// What the customer pays; or what the ICMS is due on, for what was billed in advance with its deliveries.
double chargedWith(const Charge& next, const QList<Charge>& charges, bool isTaxed) {
    double paid = 0, paidWithDeliveries = 0, taxed = 0;
    for (const Charge& each : charges) {
        const double value = each.standingWith(next);
        if (each.isPaid) (each.isDelivery ? paidWithDeliveries : paid) += value;
        if (each.isSale) taxed += value;
    }
    // Where something is sold beside a delivery, he pays what wasn't billed in advance.
    return isTaxed ? taxed : std::max(paid, paidWithDeliveries);
}

}  // namespace

// `own`: the number of a stored one.
static Count countOf(const StoredOrder& order, double StoredOrder::*expense, int own = 0, double rate = 0) {
    const int number = order.campNUMCOTPED;
    const auto quote = recordOfQuote(number);
    if (!quote) return {};
    const ExpenseColumns columns = columnsOf(expense);
    const bool isForDelivery = isDeliveredLater(order.campCODFISPED1),
               isUnpaid = order.campMEIOPAGPED == "90" && !isForDelivery;
    rate = isForDelivery ? kInReais : rateOf(*quote, rate);
    Count count{.isQuoted = isForDelivery, .quoted = quote->number(columns.ofQuote) * rate};
    const EarlierDeliveries earlier(isForDelivery ? 0 : number);
    const QString currency = isForDelivery ? QString() : quote->text("CODMOECTV");
    QList<Charge> charges = chargesOf(number, columns, rate, currency, earlier);
    for (Charge& each : charges) {
        each.isPaid |= isUnpaid;
        count.isQuoted |= each.isQuoted;
        // What was paid back since the rest was billed is owed again with that.
        if (each.isEarlier && each.isPaid && each.cancelled.isNull())
            count.quoted += each.value - each.standingWith(kNext);
    }
    // What had left before is counted with its own copies alone.
    const auto record = cursorByKey(DMFATURA.TBFATURPED);
    const bool isEarlier = own != 0 && record->seek(own) && earlier.include(*record);
    if (isEarlier) {
        charges.removeIf([mark = markOfCopies(*record)](const Charge& each) { return each.mark != mark; });
        for (Charge& each : charges) each.returns.clear();
    } else {
        charges.removeIf([](const Charge& each) { return !each.isOfRest; });
    }

    QList<Charge> ofQuote = charges;
    ofQuote.removeIf([](const Charge& each) { return !each.isQuoted; });
    for (const Charge& each : charges) {
        double together = chargedWith(each, charges, isForDelivery);
        // What came from the quote alone is no more than that has, unless it was lowered since. Or a typed
        // return that the order had counted on is gone.
        if (each.isQuoted && !isForDelivery && quote->date("DATAALT") < each.typed)
            together -= std::max(0.0, chargedWith(each, ofQuote, false) - count.quoted);
        count.most = std::max(count.most, together);
    }
    ofQuote.removeIf(
        [&](const Charge& each) { return !each.hasLeft || quote->date("DATAALT") >= each.typed; });
    count.beyond = std::max(0.0, chargedWith(kNext, ofQuote, false) - count.quoted);
    charges.removeIf([own](const Charge& each) { return each.saved.second == own; });
    count.charged = chargedWith(kNext, charges, isForDelivery);
    if (isForDelivery) count.quoted = chargedWith(kNext, charges, false);
    if (isEarlier) count.quoted = count.most;
    count.isQuoted |= count.quoted != 0;
    return count;
}

// Gifts, and what is sold or sent back beside a quote to buy.
static bool hasNoExpenses(const StoredOrder& order) {
    return isToBuy(order.campNUMCOTPED)
               ? order.campTIPONFPED == "S"
               : isFree(billedCfop(order)) && !isDeliveredLater(order.campCODFISPED1);
}

std::optional<double> quotedExpense(const StoredOrder& order, double StoredOrder::*expense, int exceptOrder,
                                    double rate) {
    const Count count = countOf(order, expense, exceptOrder, rate);
    if (!count.isQuoted) return {};
    return hasNoExpenses(order) ? 0 : count.left();
}

double expensesBilledBefore(const StoredOrder& order) {
    double sum = 0;
    if (isDeliveredLater(order.campCODFISPED1))
        for (const auto expense : kExpenses)
            if (order.*expense != 0)
                sum += qMin(order.*expense, quotedExpense(order, expense, order.campNUMEROPED).value_or(0));
    return sum;
}

double expenseOfNextDelivery(const StoredOrder& former, double StoredOrder::*expense) {
    return quotedExpense(former, expense).value_or(former.*expense);
}

double expenseToRepeat(const StoredOrder& cancelled, double StoredOrder::*expense) {
    const double own = cancelled.*expense;
    const Count count = countOf(cancelled, expense, cancelled.campNUMEROPED, cancelled.campVALCOTPED);
    if (!count.isQuoted || hasNoExpenses(cancelled)) return own;
    // The order that had charged it was deleted since.
    if (own == 0 && followsQuote(cancelled, columnsOf(expense).value))
        return std::max(0.0, cents(count.quoted - count.most));
    // What was typed beyond the bill in advance, as the IPI for the base of the ICMS, is each delivery's own.
    return std::max(count.leftOf(own),
                    isDeliveredLater(cancelled.campCODFISPED1) ? cents(own - count.quoted) : 0);
}

double expensesLeft(int quote) {
    double left = 0;
    StoredOrder next;
    next.campNUMCOTPED = quote;
    for (const auto expense : kExpenses) left += countOf(next, expense).left();
    return left;
}

void tellOfExpensesChargedTwice(const StoredOrder& back) {
    if (back.campTIPONFPED != "E") return;
    double twice = 0;
    StoredOrder next;
    next.campNUMCOTPED = back.campNUMCOTPED;
    for (const auto expense : kExpenses)
        if (back.*expense != 0) twice += std::min(back.*expense, countOf(next, expense).beyond);
    if (cents(twice) != 0)
        tellAfterwards(
            QString(
                "O FRETE OU OUTRA DESPESA DA COTAÇÃO %1 ESTÁ COBRADO DUAS VEZES: %2.\r\n"
                "Outra entrega já saiu com o que a devolução pagava de volta. Se ela não vem mais, acerte-o com o cliente.")
                .arg(back.campNUMCOTPED)
                .arg(moneyText(twice)));
}

// A rate that was typed wrong counts as it was corrected since, unless the quote was billed with it. One that
// has got another day since the order was saved tells nothing about the order's.
static double correctedRate(const StoredOrder& order) {
    const double noted = order.campVALCOTPED;
    const auto quote = recordOfQuote(order.campNUMCOTPED);
    if (!quote || !isRateOf(quote->text("CODMOECTV"), noted) || quote->number("VALCOTCTV") != 0) return noted;
    const auto record = cursorByKey(DMFATURA.TBFATURPED);
    const QDate saved = record->seek(order.campNUMEROPED) ? savedOn(*record) : QDate(),
                asked = quote->date("DATSOLCTV"),
                since(asked.year(), asked.month(), 1);  // some rates are of a whole month
    Table& quotations = DMCONTAS.TBCONTACOT;
    const OpenTables opened(DMCONTAS.TBCONTAMOE, {&quotations});
    const bool isCorrected =
        opened &&
        TznADM::ACHA_COTACAO(quote->text("CODMOECTV"), TznOBRVCL::DTOC(quote->date("DATCOTCTV")),
                             msgSEM_MENSAGEM) &&
        quotations.date("DATAALT") >= saved &&
        (quote->date("DATAALT") < saved || !isOfSomeDay(noted, quote->text("CODMOECTV"), since, saved));
    return isCorrected ? TznADM::znVALORdaCOTACAO : noted;
}

// A stored order, and the copy of a cancelled one, have their prices at the rate of that day.
static double notedRate(const TmanFATURPED& order) {
    const auto former = order.asLoaded ? order.asLoaded : order.replaced;
    if (!former || former->campNUMCOTPED != order.campNUMCOTPED) return 0;
    return order.asLoaded ? correctedRate(*former) : former->campVALCOTPED;
}

bool hasCorrectedRate(const TmanFATURPED& order) {
    return order.asLoaded && order.asLoaded->campNUMCOTPED == order.campNUMCOTPED &&
           notedRate(order) != order.asLoaded->campVALCOTPED;
}

double rateOfItsQuote(const TmanFATURPED& order) {
    const auto quote = recordOfQuote(order.campNUMCOTPED);
    return quote ? rateOf(*quote, notedRate(order)) : 0;
}

// What others have left of one. A stored order keeps what it charges: others may have typed more since, and a
// quote is lowered to what is missing before its rest is billed. But what a return had paid back is charged
// by its sale again once that return is cancelled.
double expenseToCharge(const TmanFATURPED& order, double StoredOrder::*expense) {
    const auto& stored = order.asLoaded;
    const int number = stored ? order.campNUMEROPED : 0;
    const double rate = notedRate(order);
    const Count count = countOf(order, expense, number, rate);
    const double left = hasNoExpenses(order) ? 0 : count.left();
    const bool keepsOwn = stored && !isFree(billedCfop(order)) &&
                          stored->campNUMCOTPED == order.campNUMCOTPED &&
                          followsQuote(*stored, columnsOf(expense).value);
    if (!keepsOwn) return left;
    const QString currency = recordOfQuote(order.campNUMCOTPED)->text("CODMOECTV");
    const double own = cents(atRate(rate, (*stored).*expense, stored->campVALCOTPED, currency));
    return std::max(left, count.leftOf(own));
}

double quotedExpensesOf(const TmanFATURPED& order) {
    double sum = 0;
    for (const auto expense : kExpenses)
        if (order.*expense != 0 && order.*expense <= expenseToCharge(order, expense)) sum += order.*expense;
    return sum;
}

// Whether another delivery can charge what this one doesn't.
static bool isMoreToDeliver(int quote) {
    if (isCalledOff(quote)) return false;
    const WaitingProducts ordered = orderedOfQuoted(quote);
    bool isMore = false;
    forEachItem(*cursorByKey(DMFATURA.TBFATURPEM), quote, "C", [&](const Cursor& item) {
        isMore |= leftToOrder(item, ordered[item.text("CODMATPEM")]) != 0;
    });
    return isMore;
}

QString faultOfExpenses(const TmanFATURPED& order) {
    for (const auto expense : kExpenses) {
        if (!followsQuote(order, columnsOf(expense).value)) continue;
        const double own = order.*expense, today = expenseToCharge(order, expense);
        if (today < own || (today > own && !isMoreToDeliver(order.campNUMCOTPED)))
            return QString(
                       "O FRETE OU OUTRA DESPESA DA COTAÇÃO %1 MUDOU PARA ESTE PEDIDO DEPOIS QUE ELE FOI "
                       "GRAVADO: DE %2 PARA %3.")
                .arg(order.campNUMCOTPED)
                .arg(moneyText(own), moneyText(today));
    }
    return {};
}
