// The tables that come with the program, in resources/tables, since nobody can be asked to type them:
// municipalities, banks, fiscal operation codes, states, tax situations.
#pragma once

#include <QStringList>

class Table;

QStringList deliveredTables();  // their names, without extension
void appendDeliveredRecords(Table& table, const QString& name);
void fillDeliveredTables(const QString& folder);  // all of them, which are there and empty
