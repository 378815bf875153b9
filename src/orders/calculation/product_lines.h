// The steps of the product taxes work on the live lines of an order, each beside its rates.
#pragma once

#include <vector>

#include "orders/calculation/order_rates.h"

struct ProductLine {
    TTKTBPEMSERePRO& line;
    const ProductRates& rates;
};
using ProductLines = std::vector<ProductLine>;
// By their codes, as they will be loaded and printed: the same line takes the rest of an expense each time
// that the order is saved.
ProductLines productLinesOf(TmanFATURPED& order, const OrderRates& rates);

// What the goods bring in: neither discounts nor the relief of their own ICMS. That of their freight or of an IPI takes
// off what their value never had.
double revenueOf(const ProductLine& product);
// Before its reduction, which what was taken off the price has no part in.
double icmsBase(const TmanFATURPED& order, const TTKTBPEMSERePRO& line, const ProductRates& rates,
                double discount);

// ICMS that goes to other states: the destination's share of a sale to a consumer, and the tax substitution.
// They follow the own ICMS.
void INT_CALCULA_INTERESTADUALdoPEDIDO(TmanFATURPED& order, const ProductLines& lines,
                                       bool customerIsNoTaxpayer);
void INT_CALCULA_SUBSTITUICAO_TRIBUTARIA(TmanFATURPED& order, const ProductLines& lines,
                                         bool customerIsNoTaxpayer);
