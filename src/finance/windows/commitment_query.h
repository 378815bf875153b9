// Looking at commitments: what was billed, sent to the bank, paid, and how late.
#pragma once

class Table;

// Of DMCONTAS.TBCONTACOM, TBCONTAHCO or TBCONTASUS.
void CONTACOM_CONSULTA(Table& commitments);
// Everything about the one on which the table stands.
void CONTACOM_MOSTRA(const Table& commitments);
