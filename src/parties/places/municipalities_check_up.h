// Finds the IBGE codes that municipalities lack, by the postal codes of those who live there.
#pragma once

#include "framework/registers/check_up.h"

struct TckpCONTAMUN : TckpPRINCIPAL {
    void CONSISTE_CONTAMUN();
};
