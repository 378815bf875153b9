// What the fiscal reports read and print alike of a note: the current record of the orders or their history.
#pragma once

#include "fiscal_books/books/month_book.h"
#include "framework/reports/amount_columns.h"
#include "framework/reports/report.h"
#include "orders/billed_notes.h"
#include "parties/fiscal_history.h"

namespace fiscalReports {

QList<double> amountsOf(const Cursor& note, const QList<const char*>& columns);
// What was taken off the note's total besides the tax in this column.
double otherDeductions(const Cursor& note, const char* withheld);
// For sorting by a code and then by the number of the note.
QString keyByNumber(const Cursor& note, const QString& first = {});

// The customers of a report's notes, each as he was when his note was issued: taxes were withheld, and are paid, with
// the CNPJ that he had then.
class CustomersOfNotes {
  public:
    TmanCONTAAFI of(const Cursor& note);

  private:
    struct Registered {
        TmanCONTAAFI data;
        QDate altered;
    };
    QHash<QString, std::optional<Registered>> m_registered;
    QHash<int, TmanCONTAAFI> m_former;  // by order, of who was altered since
    int m_month = 0;
    std::optional<TabrfecLIVRODOC> m_book;  // that of the month: notes mostly follow each other
};
// "Cliente: C1 - PADARIA - SANTOS - SP".
QString customerWithCity(const TmanCONTAAFI& customer);
// Code, name and CNPJ in columns of their own.
void printCustomerAndCnpj(TznPRINT& oPRINT, const TmanCONTAAFI& customer);
inline constexpr const char* kNumber = "999999";  // of a note
QString numberOfNote(double number);
// "NFeS: 88 - Emissão: ...", when the city has issued one.
void printServiceNote(TznPRINT& oPRINT, int gap, const Cursor& note);

}  // namespace fiscalReports
