// Handing the accounting entries of issued notes over again, when the accounting module has lost them.
#pragma once

// Those of a period, under the keys that they had.
void PFAT_GERALACTOCONTABIL();
