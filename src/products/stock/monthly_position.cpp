#include "products/stock/monthly_position.h"

#include "framework/codes/dates.h"
#include "framework/state/trace.h"
#include "framework/tables/module_periods.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "products/stock/average_cost.h"
#include "products/stock/movements.h"
#include "products/stock/numbered_movements.h"
#include "products/stock/stock_changes.h"

static Table& products = DMESTOQUE.TBESTOQmat;

// The suffixes of the columns, from the first month of the fiscal year up to this one.
static QStringList monthsUpTo(int month) {
    const int first = std::max(1, prEST_PRIMEIROmesATUALIZADO().left(2).toInt());
    QStringList months;
    for (int k = 0; k <= (month - first + 12) % 12; ++k)
        months << TznOBRVCL::INTtoSTR_ZEROS((first + k + 11) % 12 + 1, 2);
    return months;
}

// At the end, where all numbers are zero, when the position has had no movement.
static std::unique_ptr<Cursor> monthsOf(const StockPosition& position) {
    auto months = cursorBy(DMESTOQUE.TBESTOQsal, "ESTOQSAL");
    if (!months->seek(position.key()) && months->last()) months->next();
    return months;
}

static QList<StockPosition> positionsIn(const QString& deposit) {
    QList<StockPosition> positions = positionsOf(products.text("CODIGOMAT"));
    if (deposit != KTODOS_OS_DEPOSITOS)
        positions.removeIf([&](const StockPosition& position) { return position.deposit != deposit; });
    return positions;
}

// With those that have been deleted since, as nothing was left in them.
static QList<StockPosition> positionsOfYear(const QString& deposit) {
    QList<StockPosition> positions = positionsIn(deposit);
    const QString product = products.text("CODIGOMAT");
    const auto record = movementsByKey();
    for (bool found = record->seek(product); found && record->text("CODMATMOV") == product;
         found = record->next()) {
        const StockPosition moved = TmanESTOQMOV::of(*record).position();
        const auto isSame = [&](const StockPosition& known) { return known.key() == moved.key(); };
        if (isInStockPeriod(record->date("DATACONT")) &&
            (deposit == KTODOS_OS_DEPOSITOS || deposit == moved.deposit) &&
            std::ranges::none_of(positions, isSame))
            positions << moved;
    }
    return positions;
}

// Shows the visitor the record of each position.
static void visitRecords(const QList<StockPosition>& positions,
                         const std::function<void(const Cursor&)>& visit) {
    const auto record = cursorBy(DMESTOQUE.TBESTOQdep, "ESTOQDEP");
    for (const StockPosition& position : positions)
        if (record->seek(position.key())) visit(*record);
}

static double openingCost(const Cursor& balance) {
    return balance.number("QTDEANT") > 0 ? balance.number("VALESTANT") / balance.number("QTDEANT") : 0;
}

static double valueOf(double quantity, double cost) {
    return quantity > 0 ? FLOAT_ROUND(quantity * cost, 2) : 0;
}

// Of the product, or of a position.
static void addStored(TmatCALCMES& result, int period, const Cursor& balance) {
    result.vtQTDEdoSALDO_ATUAL += balance.number(period == KPERIODO_ATUAL ? "QTDEATU" : "QTDEANT");
    result.vtVALORdoSALDO_ATUAL += balance.number(period == KPERIODO_ATUAL ? "VALESTATU" : "VALESTANT");
    if (period == KPERIODO_ABERTURA) return;
    result.vtQTDEdoSALDO_ANTERIOR += balance.number("QTDEANT");
    result.vtQTDEdasENTRADAS += balance.number("QTDEENT");
    result.vtQTDEdasSAIDAS += balance.number("QTDESAI");
    result.vtVALORdoSALDO_ANTERIOR += balance.number("VALESTANT");
}

// At the end of each month. Its last known cost carries over months without a movement.
static QList<double> costsOfMonths(const QStringList& months) {
    QList<QDate> days;
    for (qsizetype count = 1; count <= months.size(); ++count)
        days << prEST_DIAINICIALdoEXERCICIO().addMonths(int(count)).addDays(-1);
    // What was typed late has left the cost of its own day in its month.
    if (const auto costs = averagesUntil(days)) return *costs;
    const auto central = monthsOf({products.text("CODIGOMAT")});
    QList<double> costs;
    double cost = openingCost(products);
    for (const QString& suffix : months) {
        if (const double ofMonth = central->number("CUSMEDEN" + suffix); ofMonth > 0) cost = ofMonth;
        costs << cost;
    }
    return costs;
}

static QList<TmatCALCMES> positionsUpTo(int month, const QList<StockPosition>& positions) {
    const QStringList months = monthsUpTo(month);
    const QList<double> costs = costsOfMonths(months);
    TmatCALCMES last{.vtCUSTO_MEDIO = openingCost(products)};
    visitRecords(positions,
                 [&](const Cursor& position) { last.vtQTDEdoSALDO_ATUAL += position.number("QTDEANT"); });
    last.vtVALORdoSALDO_ATUAL = valueOf(last.vtQTDEdoSALDO_ATUAL, last.vtCUSTO_MEDIO);
    std::vector<std::unique_ptr<Cursor>> moved;
    for (const StockPosition& position : positions) moved.push_back(monthsOf(position));

    QList<TmatCALCMES> results;
    for (qsizetype i = 0; i < months.size(); ++i) {
        TmatCALCMES result{.vtQTDEdoSALDO_ANTERIOR = last.vtQTDEdoSALDO_ATUAL,
                           .vtCUSTO_MEDIO = costs[i],
                           .vtVALORdoSALDO_ANTERIOR = last.vtVALORdoSALDO_ATUAL};
        for (const auto& position : moved) {
            result.vtQTDEdasENTRADAS += position->number("QTDEENT" + months[i]);
            result.vtQTDEdasSAIDAS += position->number("QTDESAI" + months[i]);
        }
        result.vtQTDEdoSALDO_ATUAL =
            FLOAT_ROUND(result.vtQTDEdoSALDO_ANTERIOR + result.vtQTDEdasENTRADAS - result.vtQTDEdasSAIDAS, 3);
        result.vtVALORdoSALDO_ATUAL = valueOf(result.vtQTDEdoSALDO_ATUAL, result.vtCUSTO_MEDIO);
        results << (last = result);
    }
    return results;
}

static bool isMonth(int period) {
    return period != KPERIODO_ATUAL && period != KPERIODO_ABERTURA;
}

TmatCALCMES APURA_POSICAOdoPERIODO(int period, const QString& deposit) {
    if (isMonth(period)) {
        const QList<StockPosition> positions = positionsOfYear(deposit);
        TmatCALCMES result = positionsUpTo(period, positions).last();
        if (positions.isEmpty() && positionsOfYear(KTODOS_OS_DEPOSITOS).isEmpty())
            result.vtVALORdoSALDO_ANTERIOR = result.vtVALORdoSALDO_ATUAL = products.number("VALESTANT");
        return result;
    }
    TmatCALCMES result{.vtCUSTO_MEDIO =
                           period == KPERIODO_ATUAL ? products.number("CUSMEDENT") : openingCost(products)};
    if (deposit == KTODOS_OS_DEPOSITOS)
        addStored(result, period, products);
    else
        visitRecords(positionsIn(deposit),
                     [&](const Cursor& position) { addStored(result, period, position); });
    return result;
}

TmatCALCMES APURA_POSICAOdoPOSSUIDOR(int period) {
    const Table& position = DMESTOQUE.TBESTOQdep;
    if (isMonth(period)) return positionsUpTo(period, {StockPosition::of(position)}).last();
    TmatCALCMES result{.vtCUSTO_MEDIO =
                           period == KPERIODO_ATUAL ? products.number("CUSMEDENT") : openingCost(position)};
    addStored(result, period, position);
    return result;
}

QList<TmatCALCMES> monthsOfPosition() {
    const QDate last = prEST_DIAFINALdoEXERCICIO();
    return positionsUpTo(last.isValid() ? last.month() : 12, {StockPosition::of(DMESTOQUE.TBESTOQdep)});
}

int IDENTIFICAoMESdoINVENTARIO(const QString& month) {
    REGISTRA("IDENTIFICAoMESdoINVENTARIO");
    ESTOQUE_PREPARA_PERIODOemPROCESSAMENTO();
    const auto isMonthOf = [&](const QDate& day) {
        return month == TznDATAS::DATA_TO_STRING(dtDATAtoMMbAAAA7, day);
    };
    if (isMonthOf(prEST_DIAINICIALdoEXERCICIO().addDays(-1))) return KPERIODO_ABERTURA;
    if (isMonthOf(prEST_DIAFINALdoEXERCICIO())) return KPERIODO_ATUAL;
    return month.left(2).toInt();
}
