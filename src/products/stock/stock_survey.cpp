#include "products/stock/stock_survey.h"

#include "framework/state/pending_work.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "platform/tables/key_counts.h"

void APURA_SALDO_NEGATIVOdoESTOQUE() {
    REGISTRA("APURA_SALDO_NEGATIVOdoESTOQUE");
    const OpenTables tables(DMESTOQUE.TBESTOQmat);
    if (!tables) return;
    const auto product = DMESTOQUE.TBESTOQmat.newCursor();
    product->setTag("ESTOQMAT4");
    // The key has a letter for each thing that is true of the product.
    const auto with = [&](QChar letter) {
        return countKeys(*product, [&](const QString& key) { return key[0] != '*' && key.contains(letter); })
            .value(true);
    };
    TznADM::KTBMENSPRINCIPAL(8) = QString("Produtos com Pedidos Compras Pendentes: %1").arg(with('B'));
    TznADM::KTBMENSPRINCIPAL(9) = QString("Produtos com Pedidos Vendas Pendentes.: %1").arg(with('O'));
    TznADM::KTBMENSPRINCIPAL(10) = QString("Produtos com Cotações Vendas Pendentes: %1").arg(with('Q'));
    TznADM::KTBMENSPRINCIPAL(11) = QString("Produtos com saldo Negativo: %1").arg(with('N'));
    TznADM::KTBMENSPRINCIPAL(12) = QString("Produtos com saldo Zerado..: %1").arg(with('Z'));
    TznADM::KTBMENSPRINCIPAL(13) = QString("Produtos com Itens Críticos: %1").arg(with('C'));
}
