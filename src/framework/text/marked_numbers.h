// Numbers that people know with dots, dashes and slashes: CNPJ, CPF, CEST, CNAE, NCM, CFOP, CEP, access keys.
// They may be typed or pasted with or without them, however their column stores them.
#pragma once

#include <QString>

// Whether the column holds such a number as digits alone.
bool storesDigitsOnly(const QString& column);

// What was typed, as the column would have it; any other text stays as it is.
QString asStoredIn(const QString& column, const QString& typed);
