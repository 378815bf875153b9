#include "startup/installation/state_rates.h"

#include <QMap>

#include "framework/codes/fiscal/state_rules.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/records.h"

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
