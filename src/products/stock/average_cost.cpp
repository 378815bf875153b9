#include "products/stock/average_cost.h"

#include <ranges>

#include "framework/text/numbers.h"
#include "products/stock/movement_origins.h"
#include "products/stock/movements.h"
#include "products/stock/numbered_movements.h"

static const Table& products = DMESTOQUE.TBESTOQmat;

static bool comesFromOtherDeposit(const TmanESTOQMOV& movement) {
    return movement.ORIGEMMOV == KORIGEM_ENTRADA_TRANSFERENCIA && !movement.SGCODTDEMV.isEmpty();
}

bool bringsItsCost(const TmanESTOQMOV& movement) {
    return movement.isEntry() && MOVTOdeveCALCULAR_CUSTO_MEDIO(movement.ORIGEMMOV) &&
           !comesFromOtherDeposit(movement);
}

double averageWith(const Cursor& entry) {
    const double before = products.number("QTDEATU"), quantity = entry.number("QTDEMOV");
    // Less than half a cent in all has a cost, too.
    const double total =
        entry.number("VALORTOT") != 0 ? entry.number("VALORTOT") : entry.number("CUSUNIT") * quantity;
    if (before <= 0) return total / quantity;
    return (products.number("VALESTATU") + total) / (before + quantity);
}

// Corrections

static double change(const TmanESTOQMOV& movement) {
    return movement.isEntry() ? movement.QTDEMOV : -movement.QTDEMOV;
}

// The product's movements that count, and were written after the record of that number: the latest first.
static QList<TmanESTOQMOV> movementsAfter(quint32 recordNumber) {
    QMap<quint32, TmanESTOQMOV> later;
    const QString product = products.text("CODIGOMAT");
    const auto movement = movementsByKey();
    for (bool found = movement->seek(product); found && movement->text("CODMATMOV") == product;
         found = movement->next())
        if (movement->recordNumber() > recordNumber && isInStockPeriod(movement->date("DATACONT")))
            later.insert(movement->recordNumber(), TmanESTOQMOV::of(*movement));
    QList<TmanESTOQMOV> latestFirst = later.values();
    std::ranges::reverse(latestFirst);
    return latestFirst;
}

static bool costsTheSame(const TmanESTOQMOV& stored, const TmanESTOQMOV& corrected) {
    if (!bringsItsCost(stored) && !bringsItsCost(corrected)) return true;
    return bringsItsCost(stored) == bringsItsCost(corrected) &&
           stored.QTDEMOV == FLOAT_ROUND(corrected.QTDEMOV, 4) &&
           stored.CUSUNITMOV == FLOAT_ROUND(corrected.CUSUNITMOV, 6);
}

// Whether the product has ever cost that much, and that little.
static bool isPossibleAverage(double average, const Cursor& corrected, double correctedCost) {
    QList<double> costs{products.number("CUSMEDENT"), corrected.number("CUSMEDENT"), correctedCost};
    for (const TmanESTOQMOV& movement : movementsAfter(0))
        if (bringsItsCost(movement)) costs << movement.CUSUNITMOV;
    const auto isReached = [average](double cost) { return FLOAT_ROUND(cost, 6) >= average; };
    const auto isExceeded = [average](double cost) { return cost != 0 && FLOAT_ROUND(cost, 6) <= average; };
    return std::ranges::any_of(costs, isReached) && std::ranges::any_of(costs, isExceeded);
}

double averageAfterCorrection(const Cursor& record, const TmanESTOQMOV& corrected) {
    const TmanESTOQMOV stored = TmanESTOQMOV::of(record);
    const double current = products.number("CUSMEDENT");
    // One that no longer counts leaves the average as a deleted one does.
    if (costsTheSame(stored, corrected) || !isInStockPeriod(corrected.DATCONTMOV)) return current;

    // Back to the moment after the movement: what there was, at which average.
    const QList<TmanESTOQMOV> latestFirst = movementsAfter(record.recordNumber());
    double quantity = products.number("QTDEATU"), average = current;
    for (const TmanESTOQMOV& later : latestFirst) {
        const double before = quantity - change(later);
        if (bringsItsCost(later)) {
            if (before <= 0) return current;
            average = (quantity * average - later.QTDEMOV * later.CUSUNITMOV) / before;
        }
        quantity = before;
    }

    const auto weight = [average](const TmanESTOQMOV& movement) {
        return bringsItsCost(movement) ? movement.QTDEMOV * (movement.CUSUNITMOV - average) : 0;
    };
    const double others = std::max(quantity - change(stored), 0.0),
                 valued = others + (bringsItsCost(corrected) ? corrected.QTDEMOV : 0),
                 difference = weight(corrected) - weight(stored);
    if (valued <= 0) return current;
    average += difference / valued;
    quantity += change(corrected) - change(stored);

    // And forth again: what was bought later has its part beside the corrected quantity.
    for (const TmanESTOQMOV& later : latestFirst | std::views::reverse) {
        if (bringsItsCost(later))
            average = quantity <= 0 ? later.CUSUNITMOV
                                    : (quantity * average + later.QTDEMOV * later.CUSUNITMOV) /
                                          (quantity + later.QTDEMOV);
        quantity += change(later);
    }
    // A deleted purchase has left its part in the average: another quantity could take out more than is in it.
    if (FLOAT_ROUND(change(corrected), 4) != change(stored)) {
        average = FLOAT_ROUND(average, 6);
        return isPossibleAverage(average, record, corrected.CUSUNITMOV) ? average : current;
    }
    // Returned goods share in the correction of a cost, which doesn't become larger by that.
    if (quantity <= 0) return average;
    const double limit = std::abs(difference) / quantity;
    return std::clamp(average, current - limit, current + limit);
}

// The opening balance

bool isAverageOfOpening() {
    const double quantity = products.number("QTDEANT"), value = products.number("VALESTANT"),
                 average = products.number("CUSMEDENT");
    // The year's closing has rounded the value, an opening balance that was typed the average.
    return quantity > 0 &&
           (average == FLOAT_ROUND(value / quantity, 6) || value == FLOAT_ROUND(quantity * average, 2)) &&
           std::ranges::none_of(movementsAfter(0), bringsItsCost);
}
