// The window that shows all that is stored of one order or note.
#pragma once

class Table;

// Of the current record of the orders or of their history. It opens the other tables that it reads.
void FATURPED_MOSTRA(const Table& orders);
