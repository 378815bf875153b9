// The settings of the company in use that hold for every module of the suite.
#pragma once

void INS_daEMPRESA();
