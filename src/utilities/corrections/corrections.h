// Tools that multiply a value of many products by one factor, or only list which products that would be. A
// run corrects all of them or none.
#pragma once

// The sale price: the one in reais, or else the one in the products' currency.
void ESTOQMAT_CORRIGEPRECO();
// The value of the stock, and with it the average cost and the value in each deposit.
void ESTOQMAT_CORRIGESALDOATUAL();
