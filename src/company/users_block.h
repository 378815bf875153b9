// Keeping all users but this one out of the suite, for work that needs the tables alone.
#pragma once

#include "framework/state/options.h"

enum class TusuopcOPCAO { usuopcBLOQUEIO, usuopcLIBERACAO };
using enum TusuopcOPCAO;

// Blocks everybody else, or ends such a block; users who were blocked one by one stay so. When somebody is
// still logged in, his name is shown and nobody stays blocked: false.
[[nodiscard]] bool ZUNOPUSU_BLOQ_LIB_GERAL(TusuopcOPCAO option, TopcCONFIRMA confirmation);
