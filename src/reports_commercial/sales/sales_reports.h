// What was billed, by salesman, customer, product and day; and the commissions on it.
#pragma once

void REL_VENDASVENDEDOR();
void REL_VENDASCLIENTE();
void REL_VENDASMATERIAL();
void RES_FATURAMENTO();
void REL_COMISSAOVENDEDOR();
