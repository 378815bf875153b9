// Which of the suite's tables the billing module uses.
#pragma once

// Forgets those of the module before and notes this one's; the ones of accounting only come with its
// integration.
void MARCA_TABELASdoMODULO();
void MARCA_TABELASdaCONTABILIDADE();
