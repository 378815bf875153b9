// Listings of orders and quotes.
#pragma once

void REL_LISTAPEDIDOS();
void REL_COTBAIXADAS();
void REL_POSICAOdasCOTACOESVENDAS();
void REL_COTPADRAO();

class TznPRINT;
// The remarks and comments of the current quote, each cut to 120 characters.
void printQuoteRemarks(TznPRINT& print);
