// Listings of what customers have contracted, and of the work orders.
#pragma once

void REL_SERVICOSCLIENTES();
void REL_CONTRATOSCLIENTES();
void REL_CONTRATOSPENDENTES();
void REL_VENCIMENTOCONTRATO();
void REL_CLIENTEPORADM();
void REL_PREVISAOARECEBER();
void REL_POSICAOdasORDENSSERVICOS();
void REL_OSBAIXADAS();
