#include "startup/installation/state_rates.h"

#include <QMap>

#include "framework/codes/fiscal/state_rules.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/records.h"
#include "products/catalogue/products.h"
#include "products/fiscal/icms_rates.h"

// Internal rates, percent.
static const QMap<QString, double> internalRates = {
    {"AC", 19}, {"AL", 19},   {"AP", 18},   {"AM", 20},   {"BA", 20.5}, {"CE", 20}, {"DF", 20},
    {"ES", 17}, {"GO", 19},   {"MA", 23},   {"MG", 18},   {"MS", 17},   {"MT", 17}, {"PA", 19},
    {"PB", 20}, {"PE", 20.5}, {"PI", 22.5}, {"PR", 19.5}, {"RJ", 20},   {"RN", 20}, {"RO", 19.5},
    {"RR", 20}, {"RS", 17},   {"SC", 17},   {"SE", 19},   {"SP", 18},   {"TO", 20}};

static double rateFrom(const QString& companyState, const QString& state) {
    if (state == companyState) return internalRates.value(state);
    return internalRates.contains(state) ? interstateIcmsRate(companyState, state) : 0;
}

bool PREPARA_ALIQUOTASdosESTADOS(const QString& companyState, const QString& formerState) {
    REGISTRA("PREPARA_ALIQUOTASdosESTADOS");
    if (!internalRates.contains(companyState)) return true;
    Table& states = DMLIVROS.TBLIVROEST;
    const Position position(states);
    states.setTag("");
    bool hasRates = false;
    for (bool found = states.first(); found; found = states.next())
        hasRates = hasRates || states.number("ALIQICM") != 0;
    const bool hasMoved = internalRates.contains(formerState) && formerState != companyState;
    if (hasRates && !hasMoved) return true;
    for (bool found = states.first(); found; found = states.next()) {
        const QString state = states.text("ESTADO");
        const bool isTyped = hasRates && states.number("ALIQICM") != rateFrom(formerState, state);
        if (!isTyped && !writeColumn(states, "ALIQICM", rateFrom(companyState, state))) return false;
    }
    return true;
}

namespace {

constexpr double kImportedRate = 4;  // of imported goods, between any two states

struct ProductRates {
    double AICMPRORED = 0, AICMINTRED = 0, AICMFNCRED = 0, PICMFCPRED = 0;
    bool operator==(const ProductRates&) const = default;
};
using RatesByState = QMap<QString, ProductRates>;  // of one fiscal classification

QMap<QString, RatesByState> storedProductRates() {
    QMap<QString, RatesByState> stored;
    const auto row = cursorByKey(ESTOQRED.table);
    for (bool found = row->first(); found; found = row->next())
        stored[row->text("CLASFISRED")][row->text("ESTADORED")] = {
            row->number("AICMPRORED"), row->number("AICMINTRED"), row->number("AICMFNCRED"),
            row->number("PICMFCPRED")};
    return stored;
}

// What was the rate of a destination is the company's own now, and the other way round.
RatesByState movedRates(const RatesByState& rates, const QString& from, const QString& to) {
    const bool isImported = std::ranges::count(rates, kImportedRate, &ProductRates::AICMPRORED) > 0;
    const auto usualRate = [&](const QString& here, const QString& there) {
        return isImported ? kImportedRate : interstateIcmsRate(here, there);
    };
    RatesByState moved = rates;
    for (const auto& [state, before] : rates.asKeyValueRange()) {
        if (state == from || state == to || before.AICMPRORED != usualRate(from, state)) continue;
        // The row for all other states holds for some with the higher rate: what is too high is refused, what is too
        // low would never be noticed.
        const double rate = usualRate(to, state);
        moved[state].AICMPRORED = state == "TD" ? std::max(rate, before.AICMPRORED) : rate;
    }
    const auto home = rates.find(from);
    if (home != rates.end() && home->AICMINTRED == 0 && !standsForZero(home->AICMPRORED)) {
        moved[from] = {usualRate(to, from), home->AICMPRORED};
        // Without a row of its own it would have the rate for all other states.
        if (rates.contains("TD") && !rates.contains(to)) moved[to] = {internalRates.value(to)};
    }
    if (const auto there = rates.find(to); there != rates.end()) {
        const bool wasUsual = there->AICMPRORED == usualRate(from, to);
        moved[to] = {there->AICMINTRED != 0 ? there->AICMINTRED
                     : wasUsual             ? internalRates.value(to)
                                            : there->AICMPRORED};
    }
    return moved;
}

bool writeProductRates(const QString& classification, const QString& state, const ProductRates& rates) {
    Table& table = ESTOQRED.table;
    const bool isStored = ESTOQRED.seek({classification, state});
    if (!editStamped(table, isStored)) return false;
    table.set("CLASFISRED", classification);
    table.set("ESTADORED", state);
    table.set("AICMPRORED", rates.AICMPRORED);
    table.set("AICMINTRED", rates.AICMINTRED);
    table.set("AICMFNCRED", rates.AICMFNCRED);
    table.set("PICMFCPRED", rates.PICMFCPRED);
    table.post();
    return true;
}

}  // namespace

bool PREPARA_ALIQUOTASdosPRODUTOS(const QString& companyState, const QString& formerState) {
    REGISTRA("PREPARA_ALIQUOTASdosPRODUTOS");
    if (companyState == formerState || !internalRates.contains(companyState) ||
        !internalRates.contains(formerState))
        return true;
    for (const auto& [classification, rates] : storedProductRates().asKeyValueRange())
        for (const auto& [state, moved] : movedRates(rates, formerState, companyState).asKeyValueRange())
            if ((!rates.contains(state) || rates[state] != moved) &&
                !writeProductRates(classification, state, moved))
                return false;
    return true;
}
