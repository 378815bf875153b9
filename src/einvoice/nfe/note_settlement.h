// Brings an order into the state that its note has at the authority.
#pragma once

#include "einvoice/nfe/note_outcome.h"

struct TmanFATURPED;

// Authorised: stores the note's file, marks the order as issued and posts it; a posting that fails stays
// outstanding (orders/integration/hand_over.h). Denied or voided: cancels the order so. Refused or not
// received: frees it for another attempt, with another number when its own was taken. The order is loaded
// anew. False: it is as it was, for something could not be written, which was shown, or another station has
// done something with it since it was loaded.
[[nodiscard]] bool GRAVA_PEDIDOcomRESULTADO(TznTRATANFeM& invoices, TmanFATURPED& order,
                                            const NoteOutcome& outcome);
