// The two menus that open from the main one. Each comes again until the user leaves it.
#pragma once

void ESP_EXCLUSIVO_ZUNO();       // the tools of the maker's support
void ACESSA_SITESdeINTERESSE();  // public pages of the authorities
