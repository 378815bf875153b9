#include "products/stock/positions.h"

#include "framework/state/trace.h"
#include "framework/text/numbers.h"
#include "products/catalogue/products.h"
#include "products/stock/balances.h"

static Table& products = DMESTOQUE.TBESTOQmat;
static Table& positions = DMESTOQUE.TBESTOQdep;

StockPosition StockPosition::of(const Cursor& position) {
    return {position.text("CODMATDEP"), position.text("CODTDEDEP"), position.text("CODPOSDEP"),
            position.text("TIPCODDEP"), position.text("CLIFORDEP")};
}

bool ESTOQDEP_LESALDOS(const StockPosition& position) {
    return ESTOQDEP.seek(position.key());
}

double APURA_SALDO_TOTALdaQTDEdoDEPOSITO() {
    return FLOAT_ROUND(positions.number("QTDEATU") + positions.number("QTDEPED") +
                           positions.number("QTDEJACOT") + positions.number("QTDEJACOM"),
                       3);
}

StockAvailability availabilityOf(const StockPosition& position, double held) {
    const bool exists = ESTOQDEP_LESALDOS(position);
    const auto line = [&](const char* caption, const char* column, double more = 0) {
        const double quantity = (exists ? positions.number(column) : 0) + more;
        return QString("\r\n") + caption + TRANSF(quantity, "@E 99,999,999.999");
    };
    return {exists ? APURA_SALDO_TOTALdaQTDEdoDEPOSITO() : 0,
            "QUANTIDADE DE PRODUTO NÃO DISPONÍVEL NO DEPÓSITO: " + position.deposit +
                line("Saldo atual do estoque: ", "QTDEATU") +
                line("-Já em Pedidos de Vendas: ", "QTDEPED", held) +
                line("-Já em Cotações de Vendas: ", "QTDEJACOT") +
                line("+Já em Pedidos de Compras: ", "QTDEJACOM")};
}

bool lockProducts(QStringList codes) {
    codes.sort();
    codes.removeDuplicates();
    // A record that is written in a group of changes keeps its lock, even when it is written as it was.
    return changeStock([&] {
        return std::ranges::all_of(
            codes, [](const QString& code) { return !ESTOQMAT.seek({code}) || writeColumns(products, {}); });
    });
}

// A product that has no cost yet gets that of its opening balance.
static bool revalueAfterOpening() {
    double average = products.number("CUSMEDENT");
    if (average == 0) {
        if (products.number("QTDEANT") > 0) average = products.number("VALESTANT") / products.number("QTDEANT");
        if (products.number("ULTCUSENT") == 0 &&
            !writeColumns(products, {{"ULTCUSENT", FLOAT_ROUND(average, 4)}}))
            return false;
    }
    return CALCULA_SALDO_ATUALdoPRODUTO(average);
}

bool ATUALIZA_POSICAOdoESTOQUEdoDEPOSITO(const StockPosition& position, const OpeningBalance& opening) {
    REGISTRA("ATUALIZA_POSICAOdoESTOQUEdoDEPOSITO");
    return changeStock([&] {
        if (!lockProducts({position.product}) || !ESTOQMAT.DBSEEK(position.product, msgSEM_MENSAGEM) ||
            !seekOrCreatePosition(position))
            return false;
        const double value = FLOAT_ROUND(opening.value, 2);
        const double total = products.number("VALESTANT") - positions.number("VALESTANT") + value;
        return addQuantity("QTDEANT", opening.quantity - positions.number("QTDEANT")) &&
               writeColumns(products, {{"VALESTANT", FLOAT_ROUND(total, 2)}}) &&
               writeColumns(positions, {{"VALESTANT", value}, {"CODLOCDEP", opening.location}}) &&
               revalueAfterOpening();
    });
}
