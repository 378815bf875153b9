// The two production orders of the menu.
#pragma once

void REL_ORDEMPRODUCAOINDIVIDUAL();
void REL_ORDEMPRODUCAOPERIODO();
