// What a customer has bought, owes and asked for, at a glance while his order or quote is typed.
#pragma once

#include <QString>

// Opens the tables that it needs and leaves the orders where they stand.
void PFAT_HISTORICOdoFATURAMENTO(const QString& customer);
