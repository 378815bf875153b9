// The registers that hold what the documents of their companies say: what is reserved, and what is open. A
// restore, or a change of folders, gives them other documents.
#pragma once

#include <QStringList>

class Table;

// The paths of a company's, by its installation record: all, or those that change with that column.
QStringList registersOf(const Table& module, const QString& companyFolder, const QString& column = {});

// What a company's customers add up to in a month decides what they withhold. It stands beside their
// register, and goes with the company from one to another.
void carryMonthlyTotals(const QString& companyFolder, const QString& former, const QString& current);

// Counts anew what they hold. The user is told of those that are in use.
void recountRegisters(QStringList paths);
