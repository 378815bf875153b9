// What the main window says about the stock when the day begins.
#pragma once

// Counts the active products that are short or have pending documents, into the lines 8 to 13.
void APURA_SALDO_NEGATIVOdoESTOQUE();
