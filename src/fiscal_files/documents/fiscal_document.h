// A fiscal document as the files for the state's treasury see it, whether it comes from an order or from the
// fiscal books.
#pragma once

#include <QDate>
#include <QList>
#include <functional>

#include "framework/codes/note_situation.h"
#include "framework/state/modules.h"
#include "framework/state/options.h"
#include "parties/fiscal_history.h"
#include "platform/tables/steady_records.h"

constexpr int KFUNCAO_ARQUIVOS_FISCAIS = 152;  // the right to SINTEGRA, REDF and IN 86

// From the first to the last day.
struct FiscalPeriod {
    QDate first, last;

    static FiscalPeriod ofMonths(const QString& firstMonth, const QString& lastMonth);  // "mm/yyyy"
    bool contains(const QDate& day) const { return day.isValid() && first <= day && day <= last; }
    QList<QDate> months() const;  // the first day of each
};

// "mm/yyyy": the month that this module works in.
QString monthInProcess(TznSISTEMAS module);

// Of a species such as "M55": its model in fiscal files, "55".
QString fileModelOf(const QString& species);
// "S" for a cancelled or denied document and for a voided number, else "N".
QString cancellationMark(const QString& situation);

struct FiscalItem {
    QString code, unit, ncm, cfop, cst;
    QStringList description;
    double quantity = 0, unitPrice = 0, value = 0, discount = 0;
    double total = 0;  // its part of the document's
    double icmsBase = 0, icmsRate = 0, icmsReduction = 0, icms = 0, icmsExempt = 0, icmsOther = 0;
    double substitutionBase = 0, substitution = 0, ipiRate = 0, ipi = 0, ipiExempt = 0, ipiOther = 0;
};

struct FiscalDocument {
    QString number;  // digits
    QString species, series, situation, direction;
    QDate day;
    QString cfop;       // of the whole document, as stored
    bool isOwn = true;  // issued by the company itself
    QString partyCode;
    TmanCONTAAFI party;
    QString freightMode, cancellationReason;

    double total = 0, goods = 0, discount = 0, freight = 0, insurance = 0, otherExpenses = 0, expenses = 0;
    double icmsBase = 0, icms = 0, icmsExempt = 0, icmsOther = 0, substitutionBase = 0, substitution = 0;
    double ipiBase = 0, ipi = 0, ipiExempt = 0, ipiOther = 0;
    double issBase = 0, issRate = 0, iss = 0;
    double icmsRate = 0;      // left to whoever needs one rate for all items
    QList<FiscalItem> items;  // the products

    bool isEntry() const { return direction == "E"; }
    bool isCancelled() const { return isCancelledSituation(situation); }
    QString CODFISORI() const { return cfop.isEmpty() ? "0.000" : cfop.left(5); }
};

// With what an order's total holds and these files have no other place for: what customs have charged for an import,
// and an IPI that is given back.
double otherExpensesOf(const Table& order);

// Base and value of the ISS that is due for an order's services, whoever pays it.
std::pair<double, double> issDueOf(const Table& order);

// Reads orders as fiscal documents, while their items, texts and customers are open.
class OrderDocuments {
  public:
    // For whoever needs little of many orders: no more than that is read.
    struct Needs {
        bool isWhole = true;  // else without the party's name and address
        // Whether unit, NCM and description of the product are wanted again.
        std::function<bool(const QString& code)> product = {};
    };
    explicit OrderDocuments(const Needs& needs);

    // The order on which the table of orders or their history stands.
    FiscalDocument documentOf(const Table& order);

  private:
    FiscalItem itemOf(const Table& order, const Table& item) const;

    const Needs m_needs;
    const std::unique_ptr<Cursor> m_customers;
    const SteadyRecords m_steady{*m_customers};
};
// The document on which the open month of the fiscal books stands.
FiscalDocument documentOfBooks();

// These walk with a progress bar, and call `use` with the table on each record.
// One month's file of the fiscal books; nothing when it is not available.
void forEachBookDocument(int month, TmsgOPCAO option, const QString& progressTitle,
                         const std::function<void(const Table& document)>& use);
// Any open table.
void forEachRecord(Table& table, const QString& progressTitle, const std::function<void(const Table&)>& use);
