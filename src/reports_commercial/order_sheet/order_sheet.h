// Everything that an order says, typed or computed, on paper for checking.
#pragma once

void REL_PLANILHADOPEDIDO();
