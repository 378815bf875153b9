// Statements and summaries of the company's goods that are with customers: in consignment, and on loan.
#pragma once

void REL_CONSIGNACAOEXTRATO();
void REL_CONSIGNACAORESUMO();
void REL_COMODATOEXTRATO();
void REL_COMODATORESUMO();
