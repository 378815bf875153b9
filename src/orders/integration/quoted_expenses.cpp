#include "orders/integration/quoted_expenses.h"

#include "framework/codes/currency_quotation.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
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

// As the quote is billed: at the rate of its day, which it keeps from then on, or at the one that an order
// has noted. 0 when nobody knows that.
constexpr double kInReais = 1;
static double rateOf(const Cursor& quote, double noted = 0) {
    const QString currency = quote.text("CODMOECTV");
    if (currency.isEmpty()) return kInReais;
    if (noted != 0 && noted != kInReais) return noted;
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

// Of an expense, with a quote's orders: what the customer pays, and what stands on notes of sales. What was
// paid back with returned goods is owed again when they are delivered.
struct ExpenseOfOrders {
    double billed = 0, sold = 0;
    double paidBack = 0;  // of earlier deliveries, since the rest was billed
};

// Whether an order may have one of a cancelled order: it was typed since, or stands in the place of one that
// was, or was corrected for an open quote.
static bool mayHaveTaken(const Cursor& order, Quoted expense, const StoredOrder& cancelled) {
    const QDate& since = cancelled.campDATACANPED;
    const auto isTypedSince = [&](const Cursor& each) {
        return each.integer("NUMEROPED") > cancelled.campNUMEROPED && each.date("DATAPED") >= since;
    };
    const QString mark = ABREFLAG(order, flg31a40PEDIDOARQ);
    const bool isAnothers = mark.startsWith(StoredOrder::kCopyOf) && mark != cancelled.markOfCopies();
    const auto replaced = isAnothers ? cursorByKey(DMFATURA.TBFATURPED) : nullptr;
    return (replaced ? replaced->seek(mark.mid(1).toInt()) && isTypedSince(*replaced)
                     : isTypedSince(order)) ||
           (isFromQuote(originsOf(order), expense) && order.date("DATAALT") >= since &&
            isForOpenQuote(cancelled));
}

// What an order charges, had its quote had that rate already.
static double atRate(double rate, double value, double former) {
    const auto isOfCurrency = [](double each) { return each != 0 && each != kInReais; };
    const bool hasChanged = isOfCurrency(former) && isOfCurrency(rate) && former != rate;
    return hasChanged ? cents(value / former) * rate : value;
}

// Of a quote's orders.
struct WhichOrders {
    int except = 0;
    double rate = kInReais;
    const StoredOrder* cancelled = nullptr;  // only those that may have taken its own
    QDate asOn = {};                         // before the returns that were cancelled since then
    bool isUnpaid = false;                   // also those that nobody pays: it stands on one of their notes
    bool isOfRest = false;                   // a billed quote has only what earlier deliveries had left
};
static ExpenseOfOrders ofOrders(int quote, double StoredOrder::*expense, const WhichOrders& which) {
    const Position position(LIVROFIS.table);
    const ExpenseColumns columns = columnsOf(expense);
    QList<std::pair<ReturnedSale, double>> returned;
    const EarlierDeliveries earlier(which.isOfRest ? quote : 0);
    const auto payBack = [&](const Cursor& back) {
        if (!earlier.include(back)) returned.append({ReturnedSale(back), back.number(columns.ofOrder)});
    };
    forEachReturnOf(quote, payBack);
    if (which.asOn.isValid())
        forEachCancelledOf(quote, true, [&](const Cursor& back) {
            if (back.text("SITUAPED") == "C" && back.date("DATACAN") >= which.asOn) payBack(back);
        });
    ExpenseOfOrders sum;
    double paidWithDeliveries = 0;
    forEachOrderOf(quote, which.except, [&](const Cursor& order) {
        if (which.cancelled && !mayHaveTaken(order, columns.value, *which.cancelled)) return;
        const bool isEarlier = earlier.include(order);
        double value = isEarlier ? 0 : order.number(columns.ofOrder);
        for (const auto& [sale, paidBack] : returned)
            if (sale.is(order)) value -= paidBack;
        value = atRate(which.rate, value, quotedRateOf(order));
        const QString cfop = order.text("CODFISPED1");
        const bool isPaid = which.isUnpaid || order.text("MATBASFATP") == "+";  // nobody pays that of a gift
        if (isEarlier) {
            if (isPaid) sum.paidBack -= value;
            return;
        }
        // Where something is sold beside a delivery, the customer pays what wasn't billed in advance.
        if (isPaid) (isDeliveredLater(cfop) ? paidWithDeliveries : sum.billed) += value;
        if (RECUPERA_TIPO_OPERACAO(cfop) == "V") sum.sold += value;
    });
    sum.billed = std::max(sum.billed, paidWithDeliveries);
    return sum;
}

// Nothing where there was none.
static std::optional<double> expenseLeft(const Cursor& quote, double StoredOrder::*expense,
                                         WhichOrders which = {.rate = 0}) {
    const double quoted = quote.number(columnsOf(expense).ofQuote);
    if (quoted == 0 && quote.integer("NUMPEDCTV") == 0) return {};
    which.rate = rateOf(quote, which.rate);
    which.isOfRest = true;
    const ExpenseOfOrders sum = ofOrders(quote.integer("NUMCOTCTV"), expense, which);
    const double whole = cents(quoted * which.rate + sum.paidBack);
    if (whole == 0) return {};
    return std::clamp(cents(whole - sum.billed), 0.0, whole);
}

std::optional<double> quotedExpense(const StoredOrder& order, double StoredOrder::*expense, int exceptOrder,
                                    double rate) {
    const auto quote = recordOfQuote(order.campNUMCOTPED);
    if (!quote) return {};
    const WhichOrders others{.except = exceptOrder, .rate = rate, .isUnpaid = order.campMEIOPAGPED == "90"};
    if (!isDeliveredLater(order.campCODFISPED1))
        return isFree(billedCfop(order)) ? std::nullopt : expenseLeft(*quote, expense, others);
    const ExpenseOfOrders sum = ofOrders(order.campNUMCOTPED, expense, {exceptOrder});
    return std::max(0.0, cents(sum.billed - sum.sold));
}

double expensesBilledBefore(const StoredOrder& order) {
    double sum = 0;
    if (isDeliveredLater(order.campCODFISPED1))
        for (const auto expense : kExpenses)
            if (order.*expense != 0)
                sum += qMin(order.*expense, quotedExpense(order, expense, order.campNUMEROPED).value_or(0));
    return sum;
}

// What the orders of its quote have of one, as it counts for this order.
static double charged(const StoredOrder& order, double StoredOrder::*expense, WhichOrders which) {
    const bool isLater = isDeliveredLater(order.campCODFISPED1);
    if (isLater) which.rate = kInReais;
    const ExpenseOfOrders sum = ofOrders(order.campNUMCOTPED, expense, which);
    return isLater ? sum.sold : sum.billed;
}

// Of other cancelled orders, which may be copied, too.
static double toRepeatBeside(const StoredOrder& cancelled, double StoredOrder::*expense) {
    const Position position(LIVROFIS.table);
    double sum = 0;
    forEachCancelledOf(cancelled.campNUMCOTPED, false, [&](const Cursor& other) {
        if (other.integer("NUMEROPED") != cancelled.campNUMEROPED)
            sum += atRate(cancelled.campVALCOTPED, other.number(columnsOf(expense).ofOrder),
                          quotedRateOf(other));
    });
    return sum;
}

// Whether an order has it from the quote, which may have none any more.
static bool hasBeenQuoted(int quote, const ExpenseColumns& expense) {
    bool isQuoted = false;
    forEachOrderOf(quote, 0, [&](const Cursor& order) {
        isQuoted |= order.number(expense.ofOrder) != 0 && isFromQuote(originsOf(order), expense.value);
    });
    return isQuoted;
}

double expenseOfNextDelivery(const StoredOrder& former, double StoredOrder::*expense) {
    if (const auto left = quotedExpense(former, expense)) return *left;
    return hasBeenQuoted(former.campNUMCOTPED, columnsOf(expense)) ? 0 : former.*expense;
}

double expenseToRepeat(const StoredOrder& cancelled, double StoredOrder::*expense) {
    const double own = cancelled.*expense;
    // The rest that was billed has no part in it.
    const auto record = cursorByKey(DMFATURA.TBFATURPED);
    if (record->seek(cancelled.campNUMEROPED) &&
        EarlierDeliveries(cancelled.campNUMCOTPED).include(*record)) {
        double repeated = 0;
        forEachOrderOf(cancelled.campNUMCOTPED, 0, [&](const Cursor& order) {
            if (markOfCopies(order) == cancelled.markOfCopies())
                repeated += order.number(columnsOf(expense).ofOrder);
        });
        return std::max(0.0, cents(own - repeated));
    }
    const auto left = quotedExpense(cancelled, expense, 0, cancelled.campVALCOTPED);
    // The order that had charged it was deleted since.
    if (left && own == 0 && followsQuote(cancelled, columnsOf(expense).value))
        return std::max(0.0, cents(*left - toRepeatBeside(cancelled, expense)));
    if (!left || *left >= own) return own;
    double taken = charged(cancelled, expense, {.rate = cancelled.campVALCOTPED, .cancelled = &cancelled});
    // Deliveries share what was billed in advance. What was typed beyond it, as the IPI for the base of the ICMS,
    // is each one's own.
    if (isDeliveredLater(cancelled.campCODFISPED1))
        taken = std::min(taken, ofOrders(cancelled.campNUMCOTPED, expense, {}).billed);
    return std::max(*left, cents(own - taken));
}

double expensesLeft(int quote) {
    double left = 0;
    if (const auto record = recordOfQuote(quote))
        for (const auto expense : kExpenses) left += expenseLeft(*record, expense).value_or(0);
    return left;
}

static QDate savedOn(const StoredOrder& order) {
    const auto record = cursorByKey(DMFATURA.TBFATURPED);
    return record->seek(order.campNUMEROPED) ? std::max(record->date("DATAINC"), record->date("DATAALT"))
                                             : QDate();
}

// A rate that was typed wrong counts as it was corrected since, unless the quote was billed with it.
static double correctedRate(const StoredOrder& order) {
    const double noted = order.campVALCOTPED;
    const auto quote = noted == 0 || noted == kInReais ? nullptr : recordOfQuote(order.campNUMCOTPED);
    if (!quote || quote->number("VALCOTCTV") != 0) return noted;
    Table& quotations = DMCONTAS.TBCONTACOT;
    const OpenTables opened(DMCONTAS.TBCONTAMOE, {&quotations});
    const bool isCorrected =
        opened &&
        TznADM::ACHA_COTACAO(quote->text("CODMOECTV"), TznOBRVCL::DTOC(quote->date("DATCOTCTV")),
                             msgSEM_MENSAGEM) &&
        quotations.date("DATAALT") >= savedOn(order);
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
    const bool isCharged = stored && (*stored).*expense != 0 && stored->campMATBASFATP == "+" &&
                           !isFree(billedCfop(order)) && stored->campNUMCOTPED == order.campNUMCOTPED &&
                           followsQuote(*stored, columnsOf(expense).value);
    const double rate = notedRate(order);
    const auto left = quotedExpense(order, expense, stored ? order.campNUMEROPED : 0, rate);
    if (!isCharged) return left.value_or(0);
    const double own = atRate(rate, (*stored).*expense, stored->campVALCOTPED);
    if (!left) return own;
    const double again = charged(order, expense, {.rate = rate}) -
                         charged(order, expense, {.rate = rate, .asOn = savedOn(order)});
    return std::max(*left, cents(own - again));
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
