// Printing quotes for the customers. Those that have got out are marked as printed.
#pragma once

struct StoredQuote;

// For the menu: quotes by their numbers; and orders, laid out as quotes.
void REL_rvCOTACAOVENDA();
void REL_rvCOTACAOdoPEDIDOVENDA();

// One that has just been saved, unless its discount has yet to be approved.
void REL_rvCOTACAOVENDA_AGORA(const StoredQuote& quote);
