// What the user does to a note at the tax authority, from the grids of the orders. The tables of
// PEDIDOdeVENDAS_ARQUIVOS() are open. Each shows its own form and messages; true when the order has changed.
#pragma once

struct TmanFATURPED;

// Cancels an issued order of either table, as VALIDACAOdoCANCELAMENTO has loaded and accepted it: an NF-e at
// the authority first, any other document only here.
bool FATURPED_CANCELANFeM(TmanFATURPED& order);
// The same for a service note that was sent to the city: there first, and here also when the user insists.
bool FATURPED_CANCELANFeS(TmanFATURPED& order);

// These work on the current record of the orders.
bool FATURPED_CARTACORRECAO();
// Takes the number that the city has given to the note of an RPS, when its answer was lost.
bool FATURPED_INFORMANFeS();
bool FATURPED_INUTILIZANFeM();  // after the grid's own checks and question
