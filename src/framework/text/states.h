// The 27 units of the federation with the codes by which registers, documents and services know them.
#pragma once

#include <QStringView>
#include <algorithm>
#include <array>

struct State {
    QStringView code;  // initials
    QStringView description;
    // Own numbering of the suite, which some state registrations carry in their first two digits.
    QStringView registrationCode;
    QStringView ibgeCode;
    // State whose service answers for this one, in the numbering of registrationCode.
    QStringView authoriserCode;
    int hoursBehindUtc = 3;
};

inline constexpr std::array<State, 27> kStates{{
    {u"AC", u"ACRE", u"01", u"12", u"01", 5},
    {u"AL", u"ALAGOAS", u"02", u"27", u"01"},
    {u"AP", u"AMAPÁ", u"03", u"16", u"01"},
    {u"AM", u"AMAZONAS", u"04", u"13", u"04", 4},
    {u"BA", u"BAHIA", u"05", u"29", u"05"},
    {u"CE", u"CEARÁ", u"06", u"23", u"06"},
    {u"DF", u"DISTRITO FEDERAL", u"07", u"53", u"01"},
    {u"ES", u"ESPÍRITO SANTO", u"08", u"32", u"08"},
    {u"GO", u"GOIÁS", u"10", u"52", u"10"},
    {u"MA", u"MARANHÃO", u"12", u"21", u"08"},
    {u"MG", u"MINAS GERAIS", u"14", u"31", u"14"},
    {u"MS", u"MATO GROSSO DO SUL", u"28", u"50", u"01", 4},
    {u"MT", u"MATO GROSSO", u"13", u"51", u"13", 4},
    {u"PA", u"PARÁ", u"15", u"15", u"08"},
    {u"PB", u"PARAÍBA", u"16", u"25", u"01"},
    {u"PE", u"PERNAMBUCO", u"18", u"26", u"18"},
    {u"PI", u"PIAUÍ", u"19", u"22", u"08"},
    {u"PR", u"PARANÁ", u"17", u"41", u"17"},
    {u"RJ", u"RIO DE JANEIRO", u"22", u"33", u"01"},
    {u"RN", u"RIO GRANDE DO NORTE", u"20", u"24", u"08"},
    {u"RO", u"RONDÔNIA", u"23", u"11", u"01", 4},
    {u"RR", u"RORAIMA", u"24", u"14", u"01", 4},
    {u"RS", u"RIO GRANDE DO SUL", u"21", u"43", u"21"},
    {u"SC", u"SANTA CATARINA", u"25", u"42", u"01"},
    {u"SE", u"SERGIPE", u"27", u"28", u"01"},
    {u"SP", u"SÃO PAULO", u"26", u"35", u"26"},
    {u"TO", u"TOCANTINS", u"29", u"17", u"01"},
}};

// Null when no state has these initials.
inline const State* stateOf(QStringView initials) {
    const auto* const row = std::ranges::find(kStates, initials, &State::code);
    return row == kStates.end() ? nullptr : row;
}
