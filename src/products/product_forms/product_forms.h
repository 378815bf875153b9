// The windows of a product, which its register opens.
#pragma once

#include "framework/state/options.h"

class TmanESTOQMAT;
struct StockPosition;

// Includes or alters a product; whether it was written.
bool ESTOQMAT_INCALT(TfmINCALT mode);
// All about the current product.
void ESTOQMAT_MOSTRA();

// Lets the user type the product's prices in the price tables. They are written with the product.
void PROCESSA_DIGITACAO_PRECOS(TmanESTOQMAT& product);

// What went into and out of a position in each month; `title` is what the position is called.
void ESTOQMAT_CSMENSAL(const StockPosition& position, const QString& title);
