// The records that come with the program, in resources/tables.
#pragma once

#include <QStringList>

class Table;

QStringList deliveredTables();  // their names, without extension
void appendDeliveredRecords(Table& table, const QString& name);
