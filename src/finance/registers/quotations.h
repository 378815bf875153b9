// What currencies are worth in reais, by day or by month.
#pragma once

#include "framework/registers/register.h"

extern const Register CONTACOT;

void CONTACOT_MANUT();

// These are about the currency on which CONTAMOE stands.

// Lets the user add the quotation of a date, "dd/mm/yy" or "mm/yy", or alter the current one.
void CONTACOT_INCALT(TfmINCALT mode, const QString& date);
// The date of the quotation that holds on a day, in that form; empty for no day.
QString DATAdaCOTACAO(const QDate& day);
// The same for a day that the user confirms or changes; empty when he gives up.
QString INFORMA_DATAdaCOTACAO(const QDate& proposed);
