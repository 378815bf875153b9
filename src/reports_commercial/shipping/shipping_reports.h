// What goes with the goods, and what follows their transport and their return.
#pragma once

void REL_FICHAEMBALAGEM();
void REL_MINUTADESPACHO();
void REL_CONFERENCIAdeTRANSPORTE();
void REL_DEVOLUCAOMATERIAL();
