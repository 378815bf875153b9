// The months in which entries are typed. Months are "mm/yyyy".
#pragma once

#include <QString>

// Opens a month of the fiscal year in DMCTGERAL.TBCONTBLXX for typing. Its file, and those of the months that
// are passed over on the way to it, lose the entries of the year before: never call it to look something up.
[[nodiscard]] bool CONTBLXX_ABRE_NOVO_MES(const QString& month);

// Lets the user choose the month in entry; empty when he chose none.
QString ESCOLHE_NOVOmesCONTABIL(const QString& proposed);
