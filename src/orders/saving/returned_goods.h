// Goods that come back to the company, or that it sends back to their seller. Where it has the note with which they went the
// other way, they have its prices (order_forms/typing/typed_product.h) and taxes, whatever the registers say by now.
#pragma once

#include "orders/record/order.h"

struct OrderRates;
struct ReferencedNote;

// Of a stored return whose note was typed wrong: those of another sale don't stay.
void renewRatesOfReturn(TmanFATURPED& order);
// Tax situations and rates of a line that has those of its CFOP and of today, and then the rest of the computation's.
void takeTaxesOfReturnedNote(const TmanFATURPED& order, const ReferencedNote& note, TTKTBPEMSERePRO& line);
void takeTaxesOfReturnedNote(TmanFATURPED& order, OrderRates& rates);

// What speaks against the note, for the current customer.
QString warningOfReturnedNote(const TmanFATURPED& order, const ReferencedNote& note);
