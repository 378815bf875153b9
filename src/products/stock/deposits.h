// Deposits: the places in which products are held.
#pragma once

#include "framework/registers/register.h"

extern const Register ESTOQTDE;

enum class TflgFLAGTDE {
    flg01BLOQFATTDE = flagAt(1),    // "B": nothing is billed from it
    flg02CONBLOCOHTDE = flagAt(2),  // "N": left out of the inventory record
};
using enum TflgFLAGTDE;
inline FlagColumn columnOfFlags(TflgFLAGTDE) {
    return {DMESTOQUE.TBESTOQtde, "FLAG_TDE"};
}

// Of the current deposit. False, the reason in KMENS_GERAL, when it is blocked for billing.
bool TDE_VERIFICAseLIBERADOparaFATURAMENTO();

// Whose goods the deposit holds: "E", "P" or "T". Those of an unknown one are the company's own.
QString possessionOfDeposit(const QString& deposit);
// Not empty for the central deposit, which can neither be deleted nor taken from a product.
QString whyDepositMustStay(const QString& deposit);
