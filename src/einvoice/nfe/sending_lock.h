// Only one station at a time sends NF-e of products to the tax authority.
#pragma once

// Whether this station may send now; when another one is sending, the user is told who. The module's
// installation table must be open. The right to send ends with the call below, or with the program, however
// that ends.
[[nodiscard]] bool NFeM_VERIFICAseLIBERADOparaREMESSA();
void NFeM_LIBERACAOparaREMESSAdeNOTAS_FISCAIS();
// Whether some station is sending at this moment.
bool NFeM_REMESSAemANDAMENTO();

// From the menu: takes the mark of a sending away that was interrupted.
void NFeM_SOLICITA_LIBERACAOparaREMESSAdeNOTAS_FISCAIS();
