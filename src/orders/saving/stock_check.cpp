#include "orders/saving/stock_check.h"

#include "billing_tables/billing_parameters.h"
#include "framework/state/state.h"
#include "framework/tables/module_periods.h"
#include "framework/text/numbers.h"
#include "framework/ui/messages.h"
#include "products/stock/deposits.h"

bool acceptsStockLeft(const StockPosition& position, const TTKTBPEMSERePRO& line, const QString& balanceLabel,
                      const QString& question) {
    const QString rule = ABREFLAG(flg13QTDNAODIS);
    if ((rule != "B" && rule != "S") || isAfterStockYear(znGERAL.DATADIA)) return true;
    const double held = znGERAL.IS_I_ESTOQUE ? line.PEM_QTDITEPEMANT : 0;
    const bool isQuoted = line.PEM_TIPODOCPEM == "C";
    const StockAvailability stock = availabilityOf(position, isQuoted ? 0 : held, isQuoted ? held : 0);
    const double available = stock.quantity + held;
    const double left = FLOAT_ROUND(available - line.PEM_QTDITEPEM, 4);
    if (left >= 0) return true;
    const QString text = stock.shortage + "\r\nProduto: " + position.product +
                         "\r\nSaldo Total do Produto: " + TRANSF(available, "@E 99,999,999.9999") + "\r\n";
    const QString balance = TRANSF(left, "@E 99,999,999.999");
    if (rule == "B") return APRESENTA_KMENS(text + balanceLabel + balance);
    return SIM_NAO(text + "Saldo se for confirmado: " + balance, question);
}

bool hasStockFor(const TmanFATURPED& order, const TTKTBPEMSERePRO& line) {
    if (order.campTIPONFPED != "S" || !line.PEM_ISMOVESTPEM) return true;
    const StockPosition position{line.PEM_CODMATPEM, line.PEM_CODTDEPEM,
                                 possessionOfDeposit(line.PEM_CODTDEPEM), "C", order.campCODCLIPED};
    // What the stored line holds is in its own deposit.
    TTKTBPEMSERePRO wanted = line;
    const auto* stored = order.asLoaded ? PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(
                                              order.asLoaded->KTBPEDPRODUTOS, line.PEM_CODMATPEM)
                                        : nullptr;
    if (stored && stored->PEM_CODTDEPEM != line.PEM_CODTDEPEM) wanted.PEM_QTDITEPEMANT = 0;
    return acceptsStockLeft(position, wanted, "Saldo após faturamento: ", "Confirma Reserva do produto ?");
}
