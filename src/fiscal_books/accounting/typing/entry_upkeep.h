// Checks and repairs for entries that come from the keyboard or from a file.
#pragma once

#include "fiscal_books/accounting/entries/history_store.h"

// Each line gets the supplier's name in the place of its placeholder, or else the complement for its symbol.
void HISTORICO_COMPLEMENTA_TEXTO(QStringList& history, const QString& complement, const QString& supplier);
// Whether an entry may have this history; the reason is in KMENS_GERAL.
bool PL1_TBHISTdoLANCAMENTO_IS_TEM_HISTORICO(const QStringList& history);

// Makes the type and the accounts agree in the current entry of the batches (cadCONTBDIG) or of the month.
[[nodiscard]] bool VALIDACAOdoTIPOdeLANCAMENTO(TcadCTGERAL kind);
// Notes in an account whether it is apportioned among cost centres. The chart and CONTBRAT are open.
[[nodiscard]] bool CONTBPLA_ATUALIZA_FLAGdoRATEIO(const QString& account);
