// The windows of work orders. All but the menu's work on the current record, with the tables open.
#pragma once

#include "framework/state/options.h"

struct TmanFATURORS;

// For the main menu: the list in which they are maintained, and the printing of many.
void FATURORS_MANUT();
void REL_ORDEMSERVICO();

void FATURORS_INCALT(TfmINCALT mode);  // fmINCLUSAO, fmALTERACAO or fmDUPLICACAO
void FATURORS_ATUALIZA_SITUACAO();
void FATURORS_BAIXA();
void FATURORS_MOSTRA();

// Asks where to, and prints its copies.
void printWorkOrder(const TmanFATURORS& order);
