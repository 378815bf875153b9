// Accounting entries in front of the user.
#pragma once

#include "fiscal_books/accounting/entries/entries.h"

class TznPRINT;

// Lets the user type or correct what the line allows; `document` says whose it is. False after Cancel, which
// leaves it as it was. To ask for one account, pass a new line in which only that one may be typed.
bool LGER_DIGITACAOdoLACTO_CONTABIL(TKTBLACTOCONTABIL& line, const QString& document);

// Shows the logged entries of the document on which the table stands.
void LMAX_CONTBLOG_APRESENTA_LANCAMENTOS(TlanORIGEM origin, const Cursor& document);
// Prints them, when there are any, `lines` below the current line of a report.
void LMAX_CONTBLOG_LISTA_LANCAMENTOS(TznPRINT& print, int lines, TlanORIGEM origin, const Cursor& document);
