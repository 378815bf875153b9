// Listings and address labels of the master files, as the main menu offers them.
#pragma once

void CONTACLI_LISTA();
void CONTAFOR_LISTA();
void ESTOQMAT_LISTA();
void ZUNOPUSU_LISTA();
void CONTBPLA_LISTARESUMO();

void CONTACLI_ETIQUETAS();
void CONTAFOR_ETIQUETAS();
void FATURVEN_ETIQUETAS();
