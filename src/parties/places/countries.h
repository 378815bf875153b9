// Countries with the codes of the central bank, by which fiscal documents know them.
#pragma once

#include "framework/state/options.h"

class QLineEdit;

// Whether the code exists, the reason in KMENS_GERAL; an empty one will do unless it is mandatory.
[[nodiscard]] bool PAIS_DBSEEK(const QString& code, TmsgOPCAO option, TtpinfOBRIG mandatory);

// "1058" is "Brasil", and the other way round; empty for an unknown one.
QString TRPAISES(const QString& code);
QString codeOfCountry(const QString& name);

// The country of a municipality, by its record in the municipalities table; empty when that has none.
QString NOMEdoPAIS(const QString& city, const QString& state);

// Offers the countries below the field that takes the code.
void SELECIONA_PAIS(QLineEdit& field);
