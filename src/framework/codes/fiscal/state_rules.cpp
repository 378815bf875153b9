#include "framework/codes/fiscal/state_rules.h"

bool hasRule(const QString& state, StateRule rule) {
    constexpr const char* states[] = {
        "AL AM BA CE DF ES GO MG MS MT PB PE RJ RN RS SE SP",
        "DF GO PR RJ RS SC SP",
        "AM MS PE PR SC TO",
        "PR",
        "AC BA SP",
    };
    return QString(states[int(rule)]).split(' ').contains(state);
}

double interstateIcmsRate(const QString& from, const QString& to) {
    // The states of the south and south-east sell to the others at the lower rate; Espírito Santo counts as
    // one of the others.
    static const QStringList rich = {"MG", "PR", "RJ", "RS", "SC", "SP"};
    return rich.contains(from) && !rich.contains(to) ? 7 : 12;
}
