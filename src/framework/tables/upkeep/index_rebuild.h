// Rebuilding tables: deleted records are taken out for good and the indexes made anew.
#pragma once

#include "framework/state/state.h"

// All tables of the module, or those that had records deleted since their last rebuild. Tables in use are
// left out and named at the end.
void ARQ_INDEXA_GERAL(TopcCONFIRMA confirmation, TidxPARAM which);

// What clean-ups and bulk deletions call at their end, without any question.
void REORGANIZACAOdeARQUIVOS_MARCADOS();
