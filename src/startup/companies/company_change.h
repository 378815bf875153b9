// Going on in another company.
#pragma once

#include <functional>

#include "framework/state/state.h"

// To the company that is chosen in the main window's box; after a refusal the box shows the company in use.
void MUDANCAdeEMPRESA();

// Takes the current folder's company into work, as at the start of the program but without a login.
inline std::function<void(ToriORIGEMdaCHAMADA)> enterCompany;
