#include "products/stock/stock_survey.h"

#include "framework/state/pending_work.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/ui/progress.h"

void APURA_SALDO_NEGATIVOdoESTOQUE() {
    REGISTRA("APURA_SALDO_NEGATIVOdoESTOQUE");
    const OpenTables tables(DMESTOQUE.TBESTOQmat);
    if (!tables) return;
    const auto product = DMESTOQUE.TBESTOQmat.newCursor();
    product->setTag({});  // as they lie in the file
    int negative = 0, critical = 0, zero = 0, purchases = 0, orders = 0, quotes = 0;
    TznBARRA bar;
    bar.INICIALIZA(int(product->recordCount()),
                   "Aguarde. Apurando produtos com saldo negativo no estoque...");
    for (bool found = product->first(); found; found = product->next()) {
        bar.SO_CONTA();
        if (product->text("SITUATIMAT") == "N") continue;
        const double quantity = product->number("QTDEATU"), minimum = product->number("ESTMINMAT");
        if (quantity < 0)
            ++negative;
        else if (minimum != 0 && minimum >= quantity)
            ++critical;
        else if (quantity == 0)
            ++zero;
        purchases += product->number("QTDEJACOM") != 0;
        orders += product->number("QTDEPED") != 0;
        quotes += product->number("QTDEJACOT") != 0;
    }
    TznADM::KTBMENSPRINCIPAL(8) = QString("Produtos com Pedidos Compras Pendentes: %1").arg(purchases);
    TznADM::KTBMENSPRINCIPAL(9) = QString("Produtos com Pedidos Vendas Pendentes.: %1").arg(orders);
    TznADM::KTBMENSPRINCIPAL(10) = QString("Produtos com Cotações Vendas Pendentes: %1").arg(quotes);
    TznADM::KTBMENSPRINCIPAL(11) = QString("Produtos com saldo Negativo: %1").arg(negative);
    TznADM::KTBMENSPRINCIPAL(12) = QString("Produtos com saldo Zerado..: %1").arg(zero);
    TznADM::KTBMENSPRINCIPAL(13) = QString("Produtos com Itens Críticos: %1").arg(critical);
}
