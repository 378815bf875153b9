#include "orders/saving/stock_check.h"

#include <cmath>
#include <optional>
#include <tuple>

#include "billing_tables/billing_parameters.h"
#include "framework/state/state.h"
#include "framework/tables/module_periods.h"
#include "framework/tables/records.h"
#include "framework/text/numbers.h"
#include "framework/ui/messages.h"
#include "orders/contract_billing/grouped_orders.h"
#include "orders/integration/open_orders.h"
#include "orders/integration/quote_link.h"
#include "orders/quotes/quote_store.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_store.h"
#include "products/fiscal/cfop.h"
#include "products/stock/deposits.h"

static bool isCheckOn() {
    const QString rule = ABREFLAG(flg13QTDNAODIS);
    if (rule != "B" && rule != "S") return false;
    // The stock module may have closed its year since this station has looked.
    if (isAfterStockYear(znGERAL.DATADIA)) ESTOQUE_PREPARA_PERIODOemPROCESSAMENTO();
    return !isAfterStockYear(znGERAL.DATADIA);
}

// An office may keep others from selling what its customers or vans have.
static bool isBlockedForSales(const QString& deposit) {
    const auto record = cursorByKey(ESTOQTDE.table);
    return record->seek(deposit) && ABREFLAG(*record, flg01BLOQFATTDE) == "B";
}

static bool isLoadedUnder(const QString& letter) {
    const auto load = cursorByKey(LIVROFIS.table);
    return std::ranges::any_of(
        std::vector{"5.904", "5.414", "5.415", "6.904", "6.414", "6.415"},
        [&](const char* code) { return load->seek(code + letter) && !load->isEmpty("DEPCPARFIS"); });
}
// A second van has a letter of its own in the codes of its loads and sales, though perhaps not of those to
// other states. Any other letter, as exempt goods have, is of the van without one, or of all.
static bool isInOtherVan(const QString& load, const QString& sale) {
    const auto code = cursorByKey(LIVROFIS.table);
    const auto vanOf = [&](const QString& cfop) {
        const QString letter = cfop.mid(5), area = sale.left(2);
        const bool isSold = code->seek(area + "103" + letter) || code->seek(area + "104" + letter);
        return isSold && isLoadedUnder(letter) ? letter : QString();
    };
    const QString van = vanOf(sale);
    return vanOf(load) != van && isLoadedUnder(van);
}

// Where goods stand that left before they were sold, if the office keeps deposits for them. What is sold
// under one code from a van or at a fair may have left under any of four.
static QStringList depositsBeforeSale(const QString& cfop, const QString& area) {
    const bool isConsigned = IDENTIFICAseCFOPdeBAIXAdeCONSIGNACAO(cfop);
    if (!isConsigned && !IDENTIFICAseCFOPdeVENDAforaDOestabelecimento(cfop)) return {};
    const auto remittance = cursorByKey(LIVROFIS.table);
    QStringList deposits;
    for (const char* ending : isConsigned ? std::vector{"917"} : std::vector{"904", "414", "415", "914"}) {
        const QString code = area + ending;  // or one with a letter, as exempt goods have
        const bool isLoadOfVan = !isConsigned && code != area + "914";
        for (bool found = remittance->seekPrefix(code);
             found && remittance->text("CODIGOFIS").startsWith(code); found = remittance->next())
            if (!isLoadOfVan || !isInOtherVan(remittance->text("CODIGOFIS"), cfop))
                deposits << remittance->text("DEPCPARFIS");
    }
    deposits.removeIf([](const QString& deposit) { return deposit.isEmpty() || isBlockedForSales(deposit); });
    return deposits;
}

// Buyers from another state come to a fair, too: what is there may have left under the other side's code.
static QStringList allDepositsBeforeSale(const QString& cfop) {
    return depositsBeforeSale(cfop, cfop.left(2)) +
           depositsBeforeSale(cfop, cfop.startsWith('5') ? "6." : "5.");
}

// Work is charged, and not the material on which it is done: a block of its deposit keeps it off the bill.
// What leaves the stock under such a code is the company's own, like glue.
static bool isWorkAlone(const QString& cfop) {
    if (!isWorkOnMaterialOfOthers(cfop)) return false;
    const auto record = cursorByKey(LIVROFIS.table);
    return record->seek(cfop) && ABREFLAG(*record, flg11MOVESTFIS) == "N";
}

QString depositFor(const QString& product, const QString& cfop, const QString& customer) {
    QString deposit = KDEPOSITO_CENTRAL;
    const bool isWork = isWorkAlone(cfop), isBrought = IDENTIFICAseCFOPdeENTRADAdeTERCEIROS(cfop),
               isCustomers = isWork || isBrought || IDENTIFICAseCFOPdeRETORNOaTERCEIROS(cfop);
    const QStringList usual = depositsBeforeSale(cfop, cfop.left(2)), sentTo = allDepositsBeforeSale(cfop);
    if (!isCustomers && sentTo.isEmpty()) return deposit;
    // It may leave before its entry is typed, and in a new year balances stand still at first. But who has
    // all of it back may need more, which the company has. What is both in a van and at a fair is sold from
    // the van. Whoever brings something for the first time has it where others have theirs.
    const bool isOwn = isWork && ESTOQDEP_LESALDOS({product}) && ESTOQDEP.table.number("QTDEATU") > 0;
    std::optional<std::tuple<bool, bool, qsizetype, double>> best;
    for (const StockPosition& position : positionsOf(product)) {
        const bool isMeant = isCustomers ? position.possession == "T" : sentTo.contains(position.deposit),
                   isAnothers = !position.isOwn() && position.possessor != customer;
        if (!isMeant || (isAnothers && !isBrought) || !ESTOQDEP_LESALDOS(position)) continue;
        const double quantity = ESTOQDEP.table.number("QTDEATU");
        if (quantity <= 0 && (!isCustomers || isOwn) && !usual.contains(position.deposit)) continue;
        const std::tuple rank(!isAnothers, quantity > 0, -sentTo.indexOf(position.deposit), quantity);
        if (best && rank <= *best) continue;
        best = rank;
        deposit = position.deposit;
    }
    // What has left since a stock year that isn't closed yet may have no balance there.
    if (!best && !usual.isEmpty() && isAfterStockYear(znGERAL.DATADIA)) return usual.first();
    return deposit;
}

QString depositFor(const TmanFATURPED& order, const TTKTBPEMSERePRO& line) {
    // What is lent or given beside a sale from a van is in it, too. What the customer has is not.
    const QString &main = order.campCODFISPED1, cfop = order.cfopOf(line);
    const bool isWithCustomer =
        IDENTIFICAseCFOPdeBAIXAdeCONSIGNACAO(cfop) || IDENTIFICAseCFOPdeRETORNOaTERCEIROS(cfop);
    const QString& sale = IDENTIFICAseCFOPdeVENDAforaDOestabelecimento(main) && !isWithCustomer ? main : cfop;
    // It was in the van, though that may have sold the last one since.
    if (IDENTIFICAseCFOPdeVENDAforaDOestabelecimento(sale) &&
        allDepositsBeforeSale(sale).contains(line.PEM_CODTDEPEM))
        return line.PEM_CODTDEPEM;
    return depositFor(line.PEM_CODMATPEM, sale, order.campCODCLIPED);
}

bool liesElsewhereNow(const TmanFATURPED& order, const TTKTBPEMSERePRO& line) {
    const QString cfop = order.cfopOf(line), possession = possessionOfDeposit(line.PEM_CODTDEPEM);
    if (possession == "E")
        return IDENTIFICAseCFOPdeBAIXAdeCONSIGNACAO(cfop) && depositFor(order, line) != KDEPOSITO_CENTRAL;
    return possession == "T" ? RECUPERA_TIPO_OPERACAO(cfop) == "C" : takesSaleBack(cfop);
}

StockPosition positionFor(const TTKTBPEMSERePRO& line, const QString& customer) {
    return {line.PEM_CODMATPEM, line.PEM_CODTDEPEM, possessionOfDeposit(line.PEM_CODTDEPEM), "C", customer};
}

bool acceptsStockLeft(const StockPosition& position, const TTKTBPEMSERePRO& line, const QString& balanceLabel,
                      const QString& question, const std::function<double()>& heldByItsQuote,
                      TmsgOPCAO option) {
    if (!isCheckOn()) return true;
    const double held = znGERAL.IS_I_ESTOQUE ? line.PEM_QTDITEPEMANT : 0;
    const bool isQuoted = line.PEM_TIPODOCPEM == "C";
    // Balances have a decimal less than documents: the last 0.3333 of a product are 0.333 there. What came as
    // five times 3.1424 is 15.710, and leaves as 15.712. Pieces are counted.
    const double quantity = FLOAT_ROUND(line.PEM_QTDITEPEM, 3);
    const bool isMeasured = line.PEM_QTDITEPEM != std::floor(line.PEM_QTDITEPEM);
    const auto leftOf = [&](double available) {
        return FLOAT_ROUND(available - quantity, isMeasured ? 2 : 3);
    };
    if (leftOf(availabilityOf(position).quantity + held) >= 0) return true;
    const double ofItsQuote = heldByItsQuote ? heldByItsQuote() : 0;  // which takes a look at all open orders
    // Others may have been promised more than there is. What the quote holds and lies there leaves all the
    // same, unless other orders have it already.
    if (quantity <= held + ofItsQuote && ESTOQDEP_LESALDOS(position) &&
        leftOf(ESTOQDEP.table.number("QTDEATU") + std::min(0.0, ESTOQDEP.table.number("QTDEPED") + held)) >=
            0)
        return true;
    const StockAvailability stock =
        availabilityOf(position, isQuoted ? 0 : held, isQuoted ? held : ofItsQuote);
    const double available = stock.quantity + held + ofItsQuote, left = leftOf(available);
    if (left >= 0) return true;
    const QString text = stock.shortage + "\r\nProduto: " + position.product +
                         "\r\nSaldo Total do Produto: " + TRANSF(available, "@E 99,999,999.9999") + "\r\n";
    const QString balance = TRANSF(left, "@E 99,999,999.999");
    if (ABREFLAG(flg13QTDNAODIS) == "B") return MENS_DBSEEK(text + balanceLabel + balance, option);
    const QString ifConfirmed = text + "Saldo se for confirmado: " + balance;
    if (option == msgSEM_MENSAGEM) {
        KMENS_GERAL = ifConfirmed;
        return true;
    }
    return SIM_NAO(ifConfirmed, question) || refuse(ifConfirmed);
}

// Orders reserve among the company's own goods, also those that lie with their customer or are his. So what his others
// hold of these is counted.
static double heldByOtherOrders(const StockPosition& position, int exceptOrder) {
    double held = 0;
    const auto order = cursorByCustomer(cadFATURPED);
    for (bool found = order->seek(position.possessor);
         found && order->text("CODCLIPED") == position.possessor; found = order->next()) {
        const int number = order->integer("NUMEROPED");
        if (number == exceptOrder || order->text("SITUAPED") != "N" ||
            ABREFLAG(*order, flg07TIPONFPED) != "S" || wasGrouped(number))
            continue;
        for (const TTKTBPEMSERePRO& line : FATURPEM_LEITEMdePEDIDOVENDA(number, "M"))
            if (line.PEM_CODMATPEM == position.product && line.PEM_CODTDEPEM == position.deposit &&
                line.PEM_ISMOVESTPEM)
                held += line.PEM_QTDITEPEM;
    }
    return held;
}

// A quote holds what no order that was typed for it has taken over yet.
static double heldByQuote(int number, const QString& product, int exceptOrder = 0) {
    const auto quote = znGERAL.IS_I_ESTOQUE ? recordOfQuote(number) : nullptr;
    if (!quote || !holdsProducts(*quote)) return 0;
    const auto item = cursorByKey(DMFATURA.TBFATURPEM);
    return item->seek({number, "C", product})
               ? leftToOrder(*item, waitingForQuote(number, exceptOrder)[product])
               : 0;
}

// What an order that is no longer for its quote leaves to it.
static double heldAgainByQuote(const StoredOrder& former, const QString& product) {
    return heldByQuote(former.campNUMCOTPED, product, former.campNUMEROPED) -
           heldByQuote(former.campNUMCOTPED, product);
}

// What the order holds where the line takes its goods from. What it was to bring there, before it became an
// exit, is counted on and won't come. Whatever it leaves to a quote is held in the central deposit, wherever
// it came from.
static double heldFor(const TmanFATURPED& order, const TTKTBPEMSERePRO& line) {
    const StoredOrder* former = order.asLoaded.get();
    const auto* stored =
        former ? PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(former->KTBPEDPRODUTOS, line.PEM_CODMATPEM) : nullptr;
    if (!stored || !stored->PEM_ISMOVESTPEM) return 0;
    const bool isThere =
        stored->PEM_CODTDEPEM == line.PEM_CODTDEPEM &&
        (former->campCODCLIPED == order.campCODCLIPED || possessionOfDeposit(line.PEM_CODTDEPEM) == "E");
    const double held = isThere ? stored->PEM_QTDITEPEM : 0;
    if (former->campTIPONFPED != order.campTIPONFPED) return -held;
    const bool leavesQuote =
        former->campNUMCOTPED != order.campNUMCOTPED && line.PEM_CODTDEPEM == KDEPOSITO_CENTRAL;
    return held - (leavesQuote ? heldAgainByQuote(*former, line.PEM_CODMATPEM) : 0);
}

bool hasStockFor(const TmanFATURPED& order, const TTKTBPEMSERePRO& line, TmsgOPCAO option) {
    if (order.campTIPONFPED != "S" || !line.PEM_ISMOVESTPEM || !isCheckOn()) return true;
    const double held = heldFor(order, line);
    if (line.PEM_QTDITEPEM <= held) return true;
    const StockPosition position = positionFor(line, order.campCODCLIPED);
    TTKTBPEMSERePRO wanted = line;
    wanted.PEM_QTDITEPEMANT =
        position.isOwn() ? held : -heldByOtherOrders(position, order.asLoaded ? order.campNUMEROPED : 0);
    const auto ofQuote = [&] {
        return position.deposit == KDEPOSITO_CENTRAL ? heldByQuote(order.campNUMCOTPED, line.PEM_CODMATPEM)
                                                     : 0;
    };
    return acceptsStockLeft(position, wanted, "Saldo após faturamento: ", "Confirma Reserva do produto ?",
                            ofQuote, option);
}

bool isStillInStock(const TmanFATURPED& order, TmsgOPCAO option) {
    return ABREFLAG(flg13QTDNAODIS) != "B" ||
           std::ranges::all_of(liveLines(order.KTBPEDPRODUTOS),
                               [&](const TTKTBPEMSERePRO& line) { return hasStockFor(order, line, option); });
}
