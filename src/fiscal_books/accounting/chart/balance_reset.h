// Accounting begins anew.
#pragma once

enum class TfnZERA_SALDOdoINICIOdoEXERCICIO {
    fnZERA_SALDOdoINICIOdoEXERCICIO,
    fnNAO_ZERA_SALDOdoINICIOdoEXERCICIO
};
using enum TfnZERA_SALDOdoINICIOdoEXERCICIO;
enum class TfnZERA_SALDO_ANTERIOR {
    fnZERA_SALDO_ANTERIOR,
    fnNAO_ZERA_SALDO_ANTERIOR,
    fnTRANSFERE_SALDOdoINICIOdoEXERCICIO  // the year begins with what it began with
};
using enum TfnZERA_SALDO_ANTERIOR;

// Takes the movement out of the balances of all accounts. CONTBPLA and, where the module has it, CONTBSAL are
// open exclusively. False: nothing was changed.
[[nodiscard]] bool EMP_ZERA_PLANOdeCONTAS_CONTABEIS(TfnZERA_SALDOdoINICIOdoEXERCICIO beginOfYear,
                                                    TfnZERA_SALDO_ANTERIOR former);

// The counters of lots and lines of entries, and the blocked months, in the module's installation record.
void EMP_CTGERAL_ZERALOTE();
