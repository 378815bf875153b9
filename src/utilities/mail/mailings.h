// E-mails to many customers at once, each run with a report of what was sent and what was not.
#pragma once

// A standard text to the customers that the user selects.
void ZUNOPtxt_GERACAOdeEMAIL();

// The PDF files of a folder, each to the customer in its name: BOLETO-_-000123-_-4567--1.PDF. Those that were
// sent get another extension, so the next run takes only the rest.
void REMETE_EMAILS();
