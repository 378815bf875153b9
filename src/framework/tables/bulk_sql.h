// SQL on the tables of a folder, as routines that work on many records at once use it.
#pragma once

#include "platform/tables/table.h"

// How many records the last statement has touched; 0 after a failure.
inline int vtSQL_REGISTROS_AFETADOS = 0;

// Runs a statement on the folder of the table, one value for each "?" in it. A failure is shown:
//
//   ARQ_EXECSQLLIBERA(DMCONTAS.TBCONTAEND, "DELETE FROM CONTAEND WHERE CLIFOREND = ?", {code});
[[nodiscard]] bool ARQ_EXECSQLLIBERA(const Table& table, const QString& statement,
                                     const QVariantList& values = {});

// A text that is to stand between apostrophes in a statement, and a whole item of a list of values. Better
// give it as a value.
QString TRATA_CAMPOparaSQL(QString value);
QString INCLUSAO_CAMPOparaSQL(const QString& value);
