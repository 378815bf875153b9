// Where the NF-e services of single states go their own ways, and what their goods are taxed at between them.
#pragma once

#include <QString>

enum class StateRule {
    NoExemptTaxpayers,  // who has no registration there is no taxpayer, and his note says so
    BenefitCode,        // issuers name the legal ground of a relief (cBenef)
    TechnicalContact,   // issuers name who made their program
    MakersCode,         // and prove it with the code that this authority has given him (CSRT)
    NoVoiding,          // a number that no note has used needs no voiding, and can't be voided
};

bool hasRule(const QString& state, StateRule rule);

// The usual ICMS rate of goods that go from one state to another one, percent.
double interstateIcmsRate(const QString& from, const QString& to);
