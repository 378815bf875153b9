// The form with the settings of the company in use that hold for every module of the suite. Its tabs are in
// settings/.
#pragma once

void INS_daEMPRESA();
