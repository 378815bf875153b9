// Whether there is enough of a product for a line of an order or of a quote.
#pragma once

#include <functional>

#include "framework/state/options.h"
#include "orders/record/order.h"
#include "products/stock/positions.h"

// The proposed deposit: what is the customer's own comes and goes where most of it lies, and what he has in
// consignment, or what stands on a van or at a fair, is sold from there.
QString depositFor(const QString& product, const QString& cfop, const QString& customer);
QString depositFor(const TmanFATURPED& order, const TTKTBPEMSERePRO& line);
// Whether goods lie elsewhere than in their typed deposit, now that they have another CFOP: what a customer
// has in consignment is no longer where it left from, what was stored for its owner is the company's own once
// it buys that, and what a customer has paid as lost is no longer with him when it comes back.
bool liesElsewhereNow(const TmanFATURPED& order, const TTKTBPEMSERePRO& line);
// From where a line of an order or quote takes its goods.
StockPosition positionFor(const TTKTBPEMSERePRO& line, const QString& customer);

// As the installation says, it lets a shortage pass, asks about it, or refuses it and tells the balance that
// would be left. What the line held when it was loaded is its own, and so is what the quote holds that it delivers.
// The reason of a refusal is in KMENS_GERAL, and was shown unless silence was asked for. With silence nobody is asked
// either: such a shortage passes, and is told there.
bool acceptsStockLeft(const StockPosition& position, const TTKTBPEMSERePRO& line, const QString& balanceLabel,
                      const QString& question, const std::function<double()>& heldByItsQuote = {},
                      TmsgOPCAO option = msgCOM_MENSAGEM);
// The same for a line of an order, where it takes goods from the stock. It may have as many as it holds
// already, also when others were promised more than there is.
bool hasStockFor(const TmanFATURPED& order, const TTKTBPEMSERePRO& line, TmsgOPCAO option = msgCOM_MENSAGEM);
// Of a typed order, where a shortage is refused: since its items were typed their CFOP may have changed, or another
// station has taken what there was. What it holds already is its own.
bool isStillInStock(const TmanFATURPED& order, TmsgOPCAO option = msgCOM_MENSAGEM);
