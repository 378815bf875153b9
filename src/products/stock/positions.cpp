#include "products/stock/positions.h"

#include "framework/state/trace.h"
#include "framework/state/usage_log.h"
#include "framework/tables/records.h"
#include "framework/text/numbers.h"
#include "framework/ui/messages.h"
#include "products/catalogue/products.h"
#include "products/stock/average_cost.h"
#include "products/stock/deposits.h"
#include "products/stock/stock_changes.h"

static Table& products = DMESTOQUE.TBESTOQmat;
static Table& positions = DMESTOQUE.TBESTOQdep;

StockPosition StockPosition::of(const Cursor& position) {
    return {position.text("CODMATDEP"), position.text("CODTDEDEP"), position.text("CODPOSDEP"),
            position.text("TIPCODDEP"), position.text("CLIFORDEP")};
}

bool ESTOQDEP_LESALDOS(const StockPosition& position) {
    return ESTOQDEP.seek(position.key());
}

QString TRADUZ_LITERALdaPOSSE() {
    const StockPosition position = StockPosition::of(positions);
    if (position.isOwn()) return "Da empresa em seu poder";
    return (position.possession == "P" ? "Em: " : "De: ") + position.possessorKind + "-" + position.possessor;
}

QList<StockPosition> positionsOf(const QString& product) {
    QList<StockPosition> all;
    const auto position = cursorBy(positions, "ESTOQDEP");
    for (bool found = position->seek(product); found && position->text("CODMATDEP") == product;
         found = position->next())
        all << StockPosition::of(*position);
    return all;
}

double APURA_SALDO_TOTALdaQTDEdoDEPOSITO() {
    return FLOAT_ROUND(positions.number("QTDEATU") + positions.number("QTDEPED") +
                           positions.number("QTDEJACOT") + positions.number("QTDEJACOM"),
                       3);
}

double valueOfPosition() {
    const double average = products.number("CUSMEDENT");
    return average == 0 ? positions.number("VALESTATU")
                        : FLOAT_ROUND(std::max(positions.number("QTDEATU"), 0.0) * average, 2);
}

StockAvailability availabilityOf(const StockPosition& position, double inOrder, double inQuote) {
    const bool exists = ESTOQDEP_LESALDOS(position);
    const auto line = [&](const char* caption, const char* column, double more = 0) {
        const double quantity = (exists ? positions.number(column) : 0) + more;
        return QString("\r\n") + caption + TRANSF(quantity, "@E 99,999,999.999");
    };
    return {exists ? APURA_SALDO_TOTALdaQTDEdoDEPOSITO() : 0,
            "QUANTIDADE DE PRODUTO NÃO DISPONÍVEL NO DEPÓSITO: " + position.deposit +
                line("Saldo atual do estoque: ", "QTDEATU") +
                line("-Já em Pedidos de Vendas: ", "QTDEPED", inOrder) +
                line("-Já em Cotações de Vendas: ", "QTDEJACOT", inQuote) +
                line("+Já em Pedidos de Compras: ", "QTDEJACOM")};
}

bool lockProducts(QStringList codes) {
    codes.sort();
    codes.removeDuplicates();
    // A record that is written in a group of changes keeps its lock, even when it is written as it was.
    QList<QVariantList> keys;
    for (const QString& code : std::as_const(codes)) keys << QVariantList{code};
    return changeStock([&] {
        ESTOQMAT.lockAhead(keys);
        return std::ranges::all_of(codes, [](const QString& code) {
            const Sought sought = ESTOQMAT.seekAndLock({code});
            products.post();
            return sought != Sought::Refused;
        });
    });
}

// The last cost of a product that has no other; none without an opening balance, so that the next to be typed counts.
static void takeLastCostOfOpening(double average, double costOfOpening) {
    const double last = products.number("ULTCUSENT");
    if (average == costOfOpening && (last == 0 || last == FLOAT_ROUND(products.number("CUSMEDENT"), 4)))
        products.set("ULTCUSENT", FLOAT_ROUND(average, 4));
}

static bool changeBalance(const StockPosition& position, const std::function<bool()>& change) {
    return changeStock([&] {
        StockBatch batch;
        if (!lockProducts({position.product}) || !ESTOQMAT.DBSEEK(position.product, msgSEM_MENSAGEM) ||
            !batch.change(position, change))
            return false;
        batch.write();
        return true;
    });
}

bool CALCULA_SALDO_ATUALdoPRODUTO(const StockPosition& position, const QString& kind) {
    return changeBalance(position, [&] {
        const double quantity = products.number("QTDEANT");
        CALCULA_SALDO_ATUALdoPRODUTO(kind == "R" && quantity > 0 ? products.number("VALESTANT") / quantity
                                                                 : products.number("CUSMEDENT"));
        return true;
    });
}

bool ATUALIZA_POSICAOdoESTOQUEdoDEPOSITO(const StockPosition& position, OpeningBalance opening,
                                         const std::optional<OpeningBalance>& loaded) {
    REGISTRA("ATUALIZA_POSICAOdoESTOQUEdoDEPOSITO");
    return changeBalance(position, [&] {
        if (loaded && opening.location == loaded->location) opening.location = positions.text("CODLOCDEP");
        if (loaded && opening.quantity == loaded->quantity && opening.value == loaded->value) {
            opening.quantity = positions.number("QTDEANT");
            opening.value = positions.number("VALESTANT");
        }
        const double value = FLOAT_ROUND(opening.value, 2),
                     more = opening.quantity - positions.number("QTDEANT"),
                     quantity = FLOAT_ROUND(products.number("QTDEANT") + more, 3),
                     total =
                         FLOAT_ROUND(products.number("VALESTANT") - positions.number("VALESTANT") + value, 2);
        const double average = averageAfterOpening(quantity, total);
        takeLastCostOfOpening(average, quantity > 0 ? total / quantity : 0);
        addQuantity("QTDEANT", more);
        products.set("VALESTANT", total);
        positions.set("VALESTANT", value);
        positions.set("CODLOCDEP", opening.location);
        CALCULA_SALDO_ATUALdoPRODUTO(average);
        return true;
    });
}

QString whyPositionMustStay(const StockPosition& position) {
    if (const QString central = whyDepositMustStay(position.deposit); !central.isEmpty()) return central;
    if (!ESTOQDEP_LESALDOS(position)) return {};
    const auto holds = [](const char* column) { return positions.number(column) != 0; };
    const auto shown = [](const char* column) { return TRANSF(positions.number(column), "@E 999,999.99"); };
    if (holds("QTDEANT") || holds("QTDEATU"))
        return "DEPÓSITO TEM INFORMAÇÃO DE SALDO DISPONÍVEL. NÃO PODE SER EXCLUÍDO.\r\nSaldo anterior: " +
               shown("QTDEANT") + "\r\nSaldo Atual: " + shown("QTDEATU");
    if (holds("QTDEPED") || holds("QTDEJACOT") || holds("QTDEJACOM"))
        return "DEPÓSITO TEM QUANTIDADES EM PEDIDOS OU COTAÇÕES PENDENTES. NÃO PODE SER EXCLUÍDO.";
    return {};
}

bool ESTOQDEP_EXCLUSAO(const StockPosition& position) {
    return changeStock([&] {
        if (!lockProducts({position.product}) || !MENS_DBSEEK(whyPositionMustStay(position), msgSEM_MENSAGEM))
            return false;
        if (!ESTOQDEP_LESALDOS(position)) return true;
        GRAVALOG(eventoEXCLUSAO,
                 "Dep: " + position.product + "|" + position.deposit + "|" + position.possessor);
        return removeRecord(positions);
    });
}
