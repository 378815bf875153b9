#include "fiscal_books/accounting/chart/balance_reset.h"

#include "framework/state/trace.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/ui/progress.h"
#include "platform/tables/change_group.h"

bool EMP_ZERA_PLANOdeCONTAS_CONTABEIS(TfnZERA_SALDOdoINICIOdoEXERCICIO beginOfYear,
                                      TfnZERA_SALDO_ANTERIOR former) {
    REGISTRA("EMP_ZERA_PLANOdeCONTAS_CONTABEIS");
    Table &accounts = DMCTGERAL.TBCONTBPLA, &balances = DMCTGERAL.TBCONTBCSC;
    TznBARRA bar;
    bar.INICIALIZA(int(accounts.recordCount()),
                   "Aguarde. Zerando os saldos existentes no " + OBTENCAOdoNOMEdoARQUIVO(accounts) + "...");
    ChangeGroup changes;
    for (bool found = accounts.first(); found; found = accounts.next()) {
        bar.SO_CONTA();
        if (!LOCK_REG(accounts)) return false;
        if (beginOfYear == fnZERA_SALDOdoINICIOdoEXERCICIO) accounts.set("SALINIEXE", 0);
        if (former == fnZERA_SALDO_ANTERIOR) accounts.set("SALDOANT", 0);
        if (former == fnTRANSFERE_SALDOdoINICIOdoEXERCICIO)
            accounts.set("SALDOANT", accounts.number("SALINIEXE"));
        for (const char* column : {"TOTALDEB", "TOTALCRE", "SALATUEXE"}) accounts.set(column, 0);
        // Without movement the balance is the former one, whatever the nature of the account.
        accounts.set("SALDOATU", accounts.number("SALDOANT"));
        accounts.post();
    }
    changes.commit();
    if (TBZNTABELAS(balances.number()).ISTBEXISTE) balances.zap();
    return true;
}

void EMP_CTGERAL_ZERALOTE() {
    REGISTRA("EMP_CTGERAL_ZERALOTE");
    Table& module = DMARQUIVOS.TBARQINS;
    const OpenTables opened(module, ABRE_SEM_INDICE);
    if (!opened || !LOCK_REG(module)) return;
    module.set("NUMELOTEI", 0);
    module.set("LOTEON", 2000);
    module.set("LINHAON", 0);
    module.set("BLOMESINS", QString(12, 'L'));
    module.post();
}
