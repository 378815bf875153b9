// What the record of a customer or supplier proposes for his documents.
#pragma once

#include <QString>

class Cursor;

// His bank account, kind of bank entry, project, apportionment, salesman or carrier. Companies may have their parties in
// common, and these registers of their own: what this one lacks is none.
QString ownCodeOf(const Cursor& party, const char* column);
