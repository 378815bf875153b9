// Countries with the codes of the central bank, by which fiscal documents know them.
#pragma once

#include "framework/state/options.h"

class QLineEdit;

// Whether the code exists, the reason in KMENS_GERAL; an empty one will do unless it is mandatory.
[[nodiscard]] bool PAIS_DBSEEK(const QString& code, TmsgOPCAO option, TtpinfOBRIG mandatory);

// From one column of the list to another, 1 the name and 2 the code: "1058" is "Brasil". Empty for an
// unknown one.
QString TRPAISES(const QString& value, int from = 2, int to = 1);

// The country of a municipality, by its record in the municipalities table; empty when that has none.
QString NOMEdoPAIS(const QString& city, const QString& state);

// Offers the countries below the field that takes the code.
void SELECIONA_PAIS(QLineEdit& field);
