#include "products/stock/average_cost.h"

#include <algorithm>

#include "framework/text/numbers.h"
#include "platform/tables/steady_records.h"
#include "products/stock/movement_origins.h"
#include "products/stock/movements.h"
#include "products/stock/numbered_movements.h"

static const Table& products = DMESTOQUE.TBESTOQmat;

static bool comesFromOtherDeposit(const TmanESTOQMOV& movement) {
    return movement.ORIGEMMOV == KORIGEM_ENTRADA_TRANSFERENCIA && !movement.SGCODTDEMV.isEmpty();
}

bool hasSayInAverage(const TmanESTOQMOV& movement) {
    const bool isOfStock = comesFromOtherDeposit(movement) ||
                           (movement.ORIGDOMOV == "F" && movement.ORIGEMMOV != KORIGEM_COMPRA);
    // Transfers are typed with four decimals.
    const bool hasCostOfStock =
        isOfStock && FLOAT_ROUND(movement.CUSUNITMOV, 4) == FLOAT_ROUND(movement.averageBefore, 4);
    return movement.isEntry() && MOVTOdeveCALCULAR_CUSTO_MEDIO(movement.ORIGEMMOV) && !hasCostOfStock;
}

// Goods without a value, such as those that were counted before the first purchase, are worth what it cost. Earlier
// versions took them for worthless.
enum class Unpriced { AsBought, Worthless };

// Less than half a cent in all has a cost, too.
static double costOf(const TmanESTOQMOV& entry) {
    return entry.TOTALMOV() != 0 ? entry.TOTALMOV() : entry.CUSUNITMOV * entry.QTDEMOV;
}

static double averageWith(double before, double value, double entered, double cost,
                          Unpriced rule = Unpriced::AsBought) {
    const bool isFirst = before <= 0 || (value == 0 && rule == Unpriced::AsBought);
    return isFirst ? cost / entered : (value + cost) / (before + entered);
}

double averageWith(const TmanESTOQMOV& entry) {
    return averageWith(products.number("QTDEATU"), products.number("VALESTATU"), entry.QTDEMOV,
                       costOf(entry));
}

// Corrections

namespace {

// What counts of a movement.
struct Share {
    explicit Share(const TmanESTOQMOV& movement)
        : isEntry(movement.isEntry()),
          hasSay(hasSayInAverage(movement) && movement.QTDEMOV != 0),
          quantity(movement.QTDEMOV),
          cost(hasSay ? costOf(movement) : 0),
          averageBefore(movement.averageBefore),
          day(movement.DATCONTMOV) {}

    bool isEntry, hasSay;
    double quantity, cost, averageBefore;
    QDate day;
};
using Shares = QMap<quint32, Share>;  // by the records in which one was written after the other

struct Opening {
    double quantity = products.number("QTDEANT"), value = products.number("VALESTANT");
    double cost() const { return quantity > 0 ? FLOAT_ROUND(value / quantity, 6) : 0; }
    // The year's closing has rounded the value, an opening balance that was typed the average.
    bool agreesWith(double average) const {
        return average == cost() || value == FLOAT_ROUND(quantity * average, 2);
    }
};

}  // namespace

// Only what a share needs: a product may have tens of thousands of movements.
static TmanESTOQMOV costsOf(const Cursor& stored) {
    TmanESTOQMOV movement;
    movement.TIPONFMOV = stored.text("TIPONFMOV");
    movement.ORIGEMMOV = stored.text("ORIGEMMOV");
    movement.QTDEMOV = stored.number("QTDEMOV");
    movement.DATCONTMOV = stored.date("DATACONT");
    if (!movement.isEntry()) return movement;
    movement.ORIGDOMOV = stored.text("ORIGDOMOV");
    movement.SGCODTDEMV = stored.text("SGCODTDEMV");
    movement.CUSUNITMOV = stored.number("CUSUNIT");
    movement.averageBefore = stored.number("CUSMEDENT");
    return movement;
}

// Of the product's movements that count.
static Shares countedShares() {
    Shares counted;
    const QString product = products.text("CODIGOMAT");
    const auto movement = movementsByKey();
    const SteadyRecords steady(*movement);
    for (bool found = movement->seek(product); found && movement->text("CODMATMOV") == product;
         found = movement->next())
        if (isInStockPeriod(movement->date("DATACONT")))
            counted.insert(movement->recordNumber(), Share(costsOf(*movement)));
    return counted;
}

// What has left or come back weighs in the average of the next purchase.
static bool costsTheSame(const TmanESTOQMOV& stored, const TmanESTOQMOV& corrected) {
    const bool hasSameQuantity = stored.QTDEMOV == FLOAT_ROUND(corrected.QTDEMOV, 4);
    return hasSameQuantity && hasSayInAverage(stored) == hasSayInAverage(corrected) &&
           (!hasSayInAverage(stored) || stored.CUSUNITMOV == FLOAT_ROUND(corrected.CUSUNITMOV, 6));
}

// What the product was worth before the first purchase. Without an opening balance, former years may tell.
static double averageBeforeAll(const Shares& shares) {
    const auto first = std::ranges::find_if(shares, &Share::hasSay);
    return first == shares.end() ? products.number("CUSMEDENT") : first->averageBefore;
}

// When movements have been cleaned up: the balances know what they had left, and the first purchase after
// them what that was worth.
static Opening openingBefore(const Shares& all) {
    double quantity = products.number("QTDEATU");
    for (const Share& share : all) quantity += FLOAT_ROUND(share.quantity, 3) * (share.isEntry ? -1 : 1);
    quantity = FLOAT_ROUND(quantity, 3);
    const Opening opening;
    return quantity == opening.quantity
               ? opening
               : Opening{quantity, FLOAT_ROUND(std::max(quantity, 0.0) * averageBeforeAll(all), 2)};
}

// From the opening balance on, rounded as the balances are.
static double averageAfter(const Shares& shares, const Opening& opening, double beforeAll,
                           Unpriced rule = Unpriced::AsBought) {
    double quantity = opening.quantity,
           average = opening.cost() == 0 || opening.agreesWith(beforeAll) ? beforeAll : opening.cost();
    for (const Share& share : shares) {
        if (share.hasSay)
            average = FLOAT_ROUND(averageWith(quantity, FLOAT_ROUND(std::max(quantity, 0.0) * average, 2),
                                              share.quantity, share.cost, rule),
                                  6);
        const double moved = FLOAT_ROUND(share.quantity, 3);
        quantity = FLOAT_ROUND(quantity + (share.isEntry ? moved : -moved), 3);
    }
    return average;
}

// The rule with which the current average has come about.
static Unpriced ruleOf(const Shares& all) {
    const Opening opening = openingBefore(all);
    const auto isOff = [&](Unpriced rule) {
        return std::abs(products.number("CUSMEDENT") -
                        averageAfter(all, opening, averageBeforeAll(all), rule));
    };
    return isOff(Unpriced::Worthless) < isOff(Unpriced::AsBought) ? Unpriced::Worthless : Unpriced::AsBought;
}

// What a correction makes of the current average, which has other parts as well: purchases that an earlier version has
// deleted have left theirs in it. What they had no part in changes.
static double shifted(double current, double former, double renewed) {
    return renewed < former ? std::max(current + renewed - former, current * renewed / former)
                            : current + renewed - former;
}

double averageAfterCorrection(const Cursor& record, TmanESTOQMOV corrected) {
    TmanESTOQMOV stored = TmanESTOQMOV::of(record);
    corrected.averageBefore = stored.averageBefore;
    const double current = products.number("CUSMEDENT");
    if (!isInStockPeriod(corrected.DATCONTMOV)) return averageWithout(record);
    if (!isInStockPeriod(stored.DATCONTMOV)) stored.QTDEMOV = 0;
    if (costsTheSame(stored, corrected)) return current;
    // Most that leaves has seen no purchase since, and needs no look at all movements.
    if (!hasSayInAverage(stored) && !hasSayInAverage(corrected) && stored.averageBefore == current &&
        products.date("DTULTENT") < stored.DATCONTMOV)
        return current;

    const Shares all = countedShares();
    Shares shares = all;
    shares.insert(record.recordNumber(), Share(corrected));
    const Unpriced rule = ruleOf(all);
    const Opening opening = openingBefore(all);
    const double beforeAll = averageBeforeAll(all), former = averageAfter(all, opening, beforeAll, rule),
                 renewed = averageAfter(shares, opening, beforeAll, rule);
    if (hasSayInAverage(stored) && opening.cost() == 0 && std::ranges::none_of(shares, &Share::hasSay))
        return renewed;
    const double average = shifted(current, former, renewed);
    // Goods that came back at a wrong average have their part in its correction. But where deleted movements have left
    // theirs in it, nobody knows what they were worth: a cost then counts for the purchase alone, and what has left or
    // come back for nothing.
    constexpr double rounding = 0.00001;
    if (std::abs(current - former) <= rounding) return average;
    if (!hasSayInAverage(stored) && !hasSayInAverage(corrected)) return current;
    const double quantity = products.number("QTDEATU");
    const bool isOnlyItsCost = stored.averageBefore != 0 && hasSayInAverage(stored) &&
                               hasSayInAverage(corrected) &&
                               stored.QTDEMOV == FLOAT_ROUND(corrected.QTDEMOV, 4);
    if (quantity <= 0 || !isOnlyItsCost) return average;
    const double limit =
        (stored.QTDEMOV * std::abs(corrected.CUSUNITMOV - stored.CUSUNITMOV) + 0.01) / quantity;
    return std::clamp(average, current - limit, current + limit);
}

double averageWithout(const Cursor& record) {
    TmanESTOQMOV movement = TmanESTOQMOV::of(record);
    movement.QTDEMOV = 0;
    return averageAfterCorrection(record, movement);
}

quint32 firstPurchase() {
    const Shares shares = countedShares();
    const auto first = std::ranges::find_if(shares, &Share::hasSay);
    return first == shares.end() ? 0 : first.key();
}

// The opening balance

double averageAfterOpening(double quantity, double value) {
    const double current = products.number("CUSMEDENT");
    const Opening former, opening{quantity, value};
    if (quantity == former.quantity && value == former.value)
        return current;  // only the shelf is another one
    const Shares shares = countedShares();
    if (current != 0 && std::ranges::any_of(shares, &Share::hasSay)) {
        const double beforeAll = averageBeforeAll(shares);
        return shifted(current, averageAfter(shares, former, beforeAll, ruleOf(shares)),
                       averageAfter(shares, opening, beforeAll));
    }
    // Without an opening balance, the average is that of purchases that have been deleted.
    const bool isOfOpening = current == 0 || former.quantity <= 0 || former.agreesWith(current);
    return !isOfOpening ? current : quantity > 0 ? value / quantity : 0;
}

// Months that are past

std::optional<QList<double>> averagesUntil(const QList<QDate>& days) {
    const Shares all = countedShares();
    double entered = 0, left = 0;
    for (const Share& share : all) (share.isEntry ? entered : left) += FLOAT_ROUND(share.quantity, 3);
    if (FLOAT_ROUND(entered, 3) != products.number("QTDEENT") ||
        FLOAT_ROUND(left, 3) != products.number("QTDESAI"))
        return {};
    const double beforeAll = averageBeforeAll(all);
    const Unpriced rule = ruleOf(all);
    QList<double> averages;
    for (const QDate& day : days) {
        Shares shares = all;
        const auto later = shares.removeIf([&](const auto& share) { return share.value().day > day; });
        averages << (later == 0 ? products.number("CUSMEDENT") : averageAfter(shares, {}, beforeAll, rule));
    }
    return averages;
}
