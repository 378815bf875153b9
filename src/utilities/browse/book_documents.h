// Looking at the documents of the fiscal books, month by month. Nothing is written.
#pragma once

void LIVRODOC_CONSULTA();
// The document on which DMLIVROS.TBLIVRODOC stands.
void LIVRODOC_MOSTRA();
