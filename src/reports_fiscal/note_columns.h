// What the fiscal reports read and print alike of a note: the current record of the orders or their history.
#pragma once

#include "framework/reports/amount_columns.h"
#include "framework/reports/report.h"
#include "orders/billed_notes.h"

namespace fiscalReports {

QList<double> amountsOf(const Cursor& note, const QList<const char*>& columns);
// What was taken off the note's total besides the tax in this column.
double otherDeductions(const Cursor& note, const char* withheld);
// For sorting by a code and then by the number of the note.
QString keyByNumber(const Cursor& note, const QString& first = {});

// "Cliente: C1 - PADARIA - SANTOS - SP"; the customers stand on him.
QString customerWithCity(const QString& code);
// Code, name and CNPJ in columns of their own.
void printCustomerAndCnpj(TznPRINT& oPRINT, const QString& code);
inline constexpr const char* kNumber = "999999";  // of a note
QString numberOfNote(double number);
// "NFeS: 88 - Emissão: ...", when the city has issued one.
void printServiceNote(TznPRINT& oPRINT, int gap, const Cursor& note);

}  // namespace fiscalReports
