// Emptying the tables of the company in use. Tables that other companies work with too stay as they are, and
// so do those that stand in another company's folder; the user is told which.
#pragma once

#include "framework/state/state.h"

// Orders, commitments, stock movements and other entries, but no register. A company that was just made from
// a model asks for it with oriMUDANCAdeEMPRESA, and needs neither right nor password.
void INICIALIZA_SOMENTE_MOVTOS(ToriORIGEMdaCHAMADA origin);

// Everything, registers too, asking table by table.
void INICIALIZA_GERAL();
