#include "fiscal_books/accounting/entries/month_files.h"

#include "fiscal_books/accounting/chart/balances.h"
#include "fiscal_books/accounting/entries/history_store.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"

static int monthOf(const Cursor& entry) {
    const int month = entry.text("DATALAN").mid(2, 2).toInt();
    return month >= 1 && month <= 12 ? month : 1;
}

QString CONTBLXX_ARQUIVO(int month) {
    return ARQUIVOSdaTABELA(DMCTGERAL.TBCONTBLXX).at(month - 1);
}

bool CONTBLXX_ABRE_ARQUIVO(int month, OpenMode mode) {
    REGISTRA("CONTBLXX_ABRE_ARQUIVO: " + QString::number(month));
    PREPENDENTRADA(DMCTGERAL.TBCONTBLXX, CONTBLXX_ARQUIVO(month));
    return ABRE_COM_INDICE(DMCTGERAL.TBCONTBLXX, mode);
}

bool postToAccounts(const Cursor& entry, int sign) {
    const Posting result = ATUALIZA_PLANOdeCONTAScomLACTO(
        monthOf(entry), entry.text("CONTAD"), entry.text("CONTAC"), sign * entry.number("VALORLAN"));
    if (result == Posting::AccountMissing) KMENS_GERAL.clear();  // it has no balance to correct
    return result != Posting::Failed;
}

bool CONTBLXX_EXCLUSAO(Table& entry) {
    return CONTBH00_EXCLUI_LACTO(entry);
}
