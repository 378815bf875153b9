// Listings of orders and quotes.
#pragma once

void REL_LISTAPEDIDOS();
void REL_COTBAIXADAS();
void REL_POSICAOdasCOTACOESVENDAS();
void REL_COTPADRAO();

class TznPRINT;
// The currency of the current quote unless that is the real, and its remarks and comments, each cut to 120
// characters.
void printQuoteRemarks(TznPRINT& print);
