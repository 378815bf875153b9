// Leaving the company in use for another one.
#pragma once

// To the company that is chosen in the main window's box; after a refusal the box shows the company in use.
void MUDANCAdeEMPRESA();
