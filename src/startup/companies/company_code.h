// The two characters by which tables that companies share tell whose a record is.
#pragma once

#include <QString>

class Table;

// The first one that no company of the installation has or had: "02" after "01".
QString freeCompanyCode();
// A company with this code is deleted. Entries and settled titles in common tables stay its own.
[[nodiscard]] bool retireCompanyCode(const QString& code);

// The folder of another company that has this code, and tables with the one in use in which their records could not
// be told apart; empty: there is none.
QString companyWithSameCode(const QString& code);
// Whether records with this code in a table that is or was common are another company's, which may be deleted by now.
bool isCodeOfAnotherCompany(const Table& shared, const QString& code);
// Tells the user when there is one.
void warnOfSameCode();

// After the code of the company in use was changed, and once for companies that come from an older version: its
// records get the code that it has now. Where a company that shares the table has the former one, they stay.
void carryCompanyCode();

// For a new company with the data of another one: whose code its records still have.
[[nodiscard]] bool noteCodeOfRecords(const QString& folder, const QString& code);

// Of companies that have one accounting log, but receivables of their own: the references of this one's titles begin
// with its code from now on, for the log knows a title by its party and reference alone.
void tellTitlesApart();
