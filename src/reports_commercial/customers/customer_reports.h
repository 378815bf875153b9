// What is printed about one customer, or for him.
#pragma once

void REL_FICHACLIENTE();
void REL_ETIQUETAEMBALAGEM();
