#include "products/stock/average_cost.h"

#include <algorithm>

#include "framework/text/numbers.h"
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

bool bringsItsCost(const TmanESTOQMOV& movement) {
    return hasSayInAverage(movement) && !comesFromOtherDeposit(movement);
}

// Goods without a value, such as those that were counted before the first purchase, are worth what it cost. Earlier
// versions took them for worthless.
enum class Unpriced { AsBought, Worthless };

static double averageWith(double before, double value, const TmanESTOQMOV& entry,
                          Unpriced rule = Unpriced::AsBought) {
    // Less than half a cent in all has a cost, too.
    const double total = entry.TOTALMOV() != 0 ? entry.TOTALMOV() : entry.CUSUNITMOV * entry.QTDEMOV;
    const bool isFirst = before <= 0 || (value == 0 && rule == Unpriced::AsBought);
    return isFirst ? total / entry.QTDEMOV : (value + total) / (before + entry.QTDEMOV);
}

double averageWith(const TmanESTOQMOV& entry) {
    return averageWith(products.number("QTDEATU"), products.number("VALESTATU"), entry);
}

// Corrections

// The product's movements that count, by the records in which one was written after the other.
static QMap<quint32, TmanESTOQMOV> countedMovements() {
    QMap<quint32, TmanESTOQMOV> counted;
    const QString product = products.text("CODIGOMAT");
    const auto movement = movementsByKey();
    for (bool found = movement->seek(product); found && movement->text("CODMATMOV") == product;
         found = movement->next())
        if (isInStockPeriod(movement->date("DATACONT")))
            counted.insert(movement->recordNumber(), TmanESTOQMOV::of(*movement));
    return counted;
}

// What has left or come back weighs in the average of the next purchase. A transfer leaves as much as it brings.
static bool costsTheSame(const TmanESTOQMOV& stored, const TmanESTOQMOV& corrected) {
    const bool hasSameQuantity = stored.QTDEMOV == FLOAT_ROUND(corrected.QTDEMOV, 4);
    if (!bringsItsCost(stored) && !bringsItsCost(corrected))
        return hasSameQuantity || !stored.SGCODTDEMV.isEmpty();
    return bringsItsCost(stored) == bringsItsCost(corrected) && hasSameQuantity &&
           stored.CUSUNITMOV == FLOAT_ROUND(corrected.CUSUNITMOV, 6);
}

// From the opening balance on, rounded as the balances are.
static double averageAfter(const QMap<quint32, TmanESTOQMOV>& movements, double quantity, double value,
                           Unpriced rule = Unpriced::AsBought) {
    double average = quantity > 0 ? FLOAT_ROUND(value / quantity, 6) : 0;
    for (const TmanESTOQMOV& movement : movements) {
        if (bringsItsCost(movement) && movement.QTDEMOV != 0)
            average =
                FLOAT_ROUND(averageWith(quantity, FLOAT_ROUND(quantity * average, 2), movement, rule), 6);
        const double moved = FLOAT_ROUND(movement.QTDEMOV, 3);
        quantity = FLOAT_ROUND(quantity + (movement.isEntry() ? moved : -moved), 3);
    }
    return average;
}

// From the stored opening balance on, by the rule with which the current average has come about.
static double storedAverageAfter(const QMap<quint32, TmanESTOQMOV>& movements,
                                 const QMap<quint32, TmanESTOQMOV>& all) {
    const auto after = [](const auto& some, Unpriced rule) {
        return averageAfter(some, products.number("QTDEANT"), products.number("VALESTANT"), rule);
    };
    const auto isOff = [&](Unpriced rule) {
        return std::abs(products.number("CUSMEDENT") - after(all, rule));
    };
    const bool isOld = isOff(Unpriced::Worthless) < isOff(Unpriced::AsBought);
    return after(movements, isOld ? Unpriced::Worthless : Unpriced::AsBought);
}

// What a correction makes of the current average, which has other parts as well: purchases that an earlier version has
// deleted have left theirs in it. What they had no part in changes.
static double shifted(double current, double former, double renewed) {
    return renewed < former ? std::max(current + renewed - former, current * renewed / former)
                            : current + renewed - former;
}

double averageAfterCorrection(const Cursor& record, const TmanESTOQMOV& corrected) {
    const TmanESTOQMOV stored = TmanESTOQMOV::of(record);
    const double current = products.number("CUSMEDENT");
    if (!isInStockPeriod(corrected.DATCONTMOV)) return averageWithout(record);
    if (costsTheSame(stored, corrected)) return current;

    const QMap<quint32, TmanESTOQMOV> all = countedMovements();
    QMap<quint32, TmanESTOQMOV> movements = all;
    movements[record.recordNumber()] = corrected;
    const double former = storedAverageAfter(all, all);
    const double average = shifted(current, former, storedAverageAfter(movements, all));
    // Goods that came back at a wrong average have their part in its correction. But where deleted movements have left
    // theirs in it, nobody knows what they were worth: a cost then counts for the purchase alone, and what has left or
    // come back for nothing.
    constexpr double rounding = 0.00001;
    if (std::abs(current - former) <= rounding) return average;
    if (!bringsItsCost(stored) && !bringsItsCost(corrected)) return current;
    const double quantity = products.number("QTDEATU");
    const bool isOnlyItsCost = stored.averageBefore != 0 && bringsItsCost(stored) &&
                               bringsItsCost(corrected) &&
                               stored.QTDEMOV == FLOAT_ROUND(corrected.QTDEMOV, 4);
    if (quantity <= 0 || !isOnlyItsCost) return average;
    const double limit =
        (stored.QTDEMOV * std::abs(corrected.CUSUNITMOV - stored.CUSUNITMOV) + 0.01) / quantity;
    return std::clamp(average, current - limit, current + limit);
}

double averageWithout(const Cursor& record) {
    TmanESTOQMOV movement = TmanESTOQMOV::of(record);
    const double current = products.number("CUSMEDENT");
    // Most have seen no purchase since, and need no look at all movements.
    if (!bringsItsCost(movement) && movement.averageBefore == current) return current;
    movement.QTDEMOV = 0;
    const double average = averageAfterCorrection(record, movement);
    if (average > 0) return average;
    // What is left has no cost of its own. Former years may have had one.
    return movement.averageBefore > 0 ? movement.averageBefore : current;
}

// The opening balance

double averageAfterOpening(double quantity, double value) {
    const double current = products.number("CUSMEDENT"), opening = quantity > 0 ? value / quantity : 0;
    const double formerQuantity = products.number("QTDEANT"), formerValue = products.number("VALESTANT");
    const QMap<quint32, TmanESTOQMOV> movements = countedMovements();
    if (current != 0 && std::ranges::any_of(movements, bringsItsCost))
        return shifted(current, storedAverageAfter(movements, movements),
                       averageAfter(movements, quantity, value));
    // The year's closing has rounded the value, an opening balance that was typed the average. Without one, the average
    // is that of purchases that have been deleted.
    const bool isOfOpening = current == 0 || formerQuantity <= 0 ||
                             current == FLOAT_ROUND(formerValue / formerQuantity, 6) ||
                             formerValue == FLOAT_ROUND(formerQuantity * current, 2);
    return isOfOpening ? opening : current;
}

// Months that are past

std::optional<double> averageUntil(const QDate& day) {
    const QMap<quint32, TmanESTOQMOV> all = countedMovements();
    QMap<quint32, TmanESTOQMOV> movements = all;
    double entered = 0, left = 0;
    for (const TmanESTOQMOV& movement : all)
        (movement.isEntry() ? entered : left) += FLOAT_ROUND(movement.QTDEMOV, 3);
    const bool areAllThere = FLOAT_ROUND(entered, 3) == products.number("QTDEENT") &&
                             FLOAT_ROUND(left, 3) == products.number("QTDESAI");
    const auto later =
        movements.removeIf([&](const auto& movement) { return movement.value().DATCONTMOV > day; });
    if (!areAllThere) return {};
    if (later == 0) return products.number("CUSMEDENT");
    return storedAverageAfter(movements, all);
}
