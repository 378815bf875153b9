#include "orders/contract_billing/grouped_orders.h"

#include "billing_tables/services/municipal_services.h"
#include "framework/codes/dates.h"
#include "framework/state/state.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "orders/calculation/amounts.h"
#include "orders/calculation/order_rates.h"
#include "orders/contract_billing/billed_months.h"
#include "orders/integration/monthly_billing.h"
#include "orders/integration/order_locks.h"
#include "orders/integration/order_stock.h"
#include "orders/integration/quote_link.h"
#include "orders/integration/receivable_plan.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_store.h"
#include "orders/saving/order_save.h"
#include "orders/saving/proposals.h"
#include "orders/saving/waiting_orders.h"
#include "orders/texts/text_lines.h"
#include "products/fiscal/cfop.h"

namespace {

using Line = TTKTBPEMSERePRO;
using Order = StoredOrder;
Table& orders = DMFATURA.TBFATURPED;

constexpr double Order::*kTotalsOfGoods[] = {
    &Order::campVALMATPED,  &Order::campVALDESCPED, &Order::campDESPACEPED, &Order::campVALFREPED,
    &Order::campVALSEGPED,  &Order::campVALOUTPED,  &Order::campVALZICMPED, &Order::campVALZIPIPED,
    &Order::campINCICMPED,  &Order::campISEICMPED,  &Order::campOUTICMPED,  &Order::campVALICMPED,
    &Order::campVICMFCPPED, &Order::campVICMUFDPED, &Order::campVICMUFRPED, &Order::campINCSTRPED,
    &Order::campVALSTRPED,  &Order::campVALCREICMP, &Order::INCIPIPED,      &Order::ISEIPIPED,
    &Order::OUTIPIPED,      &Order::VALIPIPED,      &Order::VDEVIPIPED,     &Order::INCPISCPED,
    &Order::VALPISCPED,     &Order::INCFINCPED,     &Order::VALFINCPED};

constexpr double Line::*kAmountsOfLine[] = {
    &Line::PEM_QTDITEPEM,  &Line::PEM_VALITEPEM,  &Line::PEM_PESOLIQPEM, &Line::PEM_PESOBRUPEM,
    &Line::PEM_VALFRETPEM, &Line::PEM_VALOUTRPEM, &Line::PEM_VALSEGUPEM, &Line::PEM_VALDCOMPEM,
    &Line::PEM_VALDESCPEM, &Line::PEM_VALZICMPEM, &Line::PEM_VALZIPIPEM, &Line::PEM_VALCREICMM,
    &Line::PEM_INCICMPEM,  &Line::PEM_ISEICMPEM,  &Line::PEM_OUTICMPEM,  &Line::PEM_VALICMPEM,
    &Line::PEM_VICMUFDPEM, &Line::PEM_VICMUFRPEM, &Line::PEM_BICMUFDPEM, &Line::PEM_VICMFCPPEM,
    &Line::PEM_INCSTRPEM,  &Line::PEM_VALSTRPEM,  &Line::PEM_VDEDSTRPEM, &Line::PEM_INCIPIPEM,
    &Line::PEM_ISEIPIPEM,  &Line::PEM_OUTIPIPEM,  &Line::PEM_VALIPIPEM,  &Line::PEM_VDEVIPIPEM,
    &Line::PEM_INCPISCPEM, &Line::PEM_VALPISCPEM, &Line::PEM_INCFINCPEM, &Line::PEM_VALFINCPEM};

// Nobody collects freight and substitution of what is given or lent.
void leaveOutWhatNobodyPays(TmanFATURPED& gift) {
    for (const auto total : {&Order::campDESPACEPED, &Order::campVALFREPED, &Order::campVALSEGPED,
                             &Order::campVALOUTPED, &Order::campINCSTRPED, &Order::campVALSTRPED})
        gift.*total = 0;
    for (Line& line : gift.KTBPEDPRODUTOS)
        for (const auto amount : {&Line::PEM_VALFRETPEM, &Line::PEM_VALSEGUPEM, &Line::PEM_VALOUTRPEM,
                                  &Line::PEM_INCSTRPEM, &Line::PEM_VALSTRPEM, &Line::PEM_VDEDSTRPEM})
            line.*amount = 0;
}

// A document has one line for each product: it gets the mean price.
void merge(Line& line, const Line& other) {
    const double share = ratio(other.PEM_QTDITEPEM, line.PEM_QTDITEPEM + other.PEM_QTDITEPEM);
    for (const auto price : {&Line::PEM_CUSDIGPEM, &Line::PEM_CUSUNIPEM}) {
        const double added = priceFor(line.PEM_UNIVALPEM, other.*price, other.PEM_UNIVALPEM);
        line.*price = FLOAT_ROUND(line.*price + (added - line.*price) * share, 6);
    }
    for (const auto amount : kAmountsOfLine) line.*amount = FLOAT_ROUND(line.*amount + other.*amount, 6);
}

// 0 when it has none that still stands. One that is found nowhere has aged out of the history.
int contractOrderOf(const Cursor& grouped) {
    const int number = ABREFLAG(grouped, flg23a29PEDCONTRATO).toInt();
    if (number == 0) return 0;
    for (const TcadARQUIVO table : {cadFATURPED, cadFATURHPE}) {
        const auto contractOrder = cursorByKey(tableOfOrders(table));
        if (contractOrder->seek(number)) return isCancelledOrder(*contractOrder) ? 0 : number;
    }
    return number;
}

bool isDue(const Cursor& order, const QString& month) {
    const QDate own = firstDayOf(order.text("MESREFFAT"));
    if (own.isNull() || isCancelledOrder(order) || contractOrderOf(order) != 0) return false;
    return order.text("SITUAPED") == "S" ? own == firstDayOf(month) : own <= firstDayOf(month);
}

// Those of the customer's orders for contract billing that meet a condition.
QList<int> numbersOf(const QString& customer, const std::function<bool(const Cursor&)>& isWanted,
                     TcadARQUIVO table = cadFATURPED) {
    const auto order = cursorByCustomer(table);
    QList<int> numbers;
    for (bool found = order->seek(customer, "M");
         found && order->text("CODCLIPED") == customer && order->text("EMITENFPED") == "M";
         found = order->next())
        if (isWanted(*order)) numbers << order->integer("NUMEROPED");
    return numbers;
}

// Orders of former versions name none, but have the number and month of its note. So has a contract order
// that was postponed to it, and isn't within itself.
bool isWithin(const Cursor& grouped, const StoredOrder& contractOrder) {
    if (const int number = ABREFLAG(grouped, flg23a29PEDCONTRATO).toInt())
        return number == contractOrder.campNUMEROPED;
    return contractOrder.campEMITENFPED != "M" && contractOrder.isIssuedOrCancelled() &&
           contractOrder.campNUMNFPED != 0 && grouped.integer("NUMNFPED") == contractOrder.campNUMNFPED &&
           grouped.text("MESREFFAT") == contractOrder.campMESREFFAT;
}

QList<TmanFATURPED> takenBy(const StoredOrder& contractOrder) {
    QList<TmanFATURPED> grouped;
    if (contractOrder.campORIGEMPED != "T") return grouped;
    for (const TcadARQUIVO table : {cadFATURPED, cadFATURHPE}) {
        const Position position(tableOfOrders(table));
        const auto isOfIt = [&](const Cursor& order) { return isWithin(order, contractOrder); };
        for (const int number : numbersOf(contractOrder.campCODCLIPED, isOfIt, table))
            if (TmanFATURPED order; loadOrder(order, number, table)) grouped << order;
    }
    return grouped;
}

bool issueWithin(const StoredOrder& note, TmanFATURPED& grouped) {
    if (!lockAndReload(grouped, grouped)) return false;
    if (grouped.isCancelled()) return true;
    grouped.campSITUAPED = note.campSITUAPED;
    grouped.campNUMNFPED = note.campNUMNFPED;
    grouped.campDATCONTPED = note.campDATCONTPED;
    grouped.campGRANFEPED = "A";  // no RPS of its own is pending
    return ATUALIZA_PEDIDO_COM_DADOSdaEMISSAO(grouped) && writeOrderColumns(grouped, {"GRANFEPED"});
}

bool noteContractOrder(const TmanFATURPED& grouped, int contractOrder) {
    Table& table = tableOfOrders(grouped.KQUALARQLENDO);
    return seekOrder(table, grouped.campNUMEROPED) &&
           GRAVAFLAG(table, flg23a29PEDCONTRATO, QString::number(contractOrder));
}

bool deliver(QList<TmanFATURPED> grouped) {
    grouped.removeIf(
        [](const TmanFATURPED& order) { return order.campNUMCOTPED == 0 || order.campSITUAPED != "S"; });
    return changeGroupedOrders(grouped, [](TmanFATURPED& order) {
        Table& table = tableOfOrders(order.KQUALARQLENDO);
        return seekOrder(table, order.campNUMEROPED) && GRAVAFLAG(table, flg21INTEGRACAO, "S");
    });
}

// A pending order holds its goods again, and counts in its customer's months, which may have another
// withholding for it now. Writing it forgets the contract order.
bool release(TmanFATURPED& order) {
    if (order.isIssuedOrCancelled()) return noteContractOrder(order, 0);
    return takeFromContractOrder(order) && CONTAATL_SOMA_PARCELASdoPEDIDO(order) &&
           FATURPED_ATUALIZA1PARTE(order) && logAccountingEntries(order);
}

}  // namespace

QList<TmanFATURPED> ordersToGroup(const QString& customer, const QString& month) {
    QList<TmanFATURPED> due;
    for (const int number : numbersOf(customer, [&](const Cursor& order) { return isDue(order, month); }))
        if (TmanFATURPED order; loadOrder(order, number)) due << order;
    return due;
}

// Whether a copy that stands, for whoever pays it, charges all that the cancelled contract order did.
static bool isCopied(int contractOrder, const QString& customer, const QString& month) {
    const auto linesOf = [](int number) {
        QSet<QString> lines;
        for (const char* kind : {"S", "M"})
            for (const Line& line : FATURPEM_LEITEMdePEDIDOVENDA(number, kind))
                lines << line.PEM_CODMATPEM + QString(line.PEM_CODMATVIN).replace('-', '/');
        return lines;
    };
    const QSet<QString> cancelled = linesOf(contractOrder);
    bool isFound = false;
    forEachContractOrder(customer, firstDayOf(month), [&](const Cursor& order) {
        isFound |= order.text("ORIGEMPED") == "P" && !isCancelledOrder(order) &&
                   linesOf(order.integer("NUMEROPED")).contains(cancelled);
    });
    return isFound;
}

static QDate monthOfOrder(int number) {
    for (const TcadARQUIVO table : {cadFATURPED, cadFATURHPE})
        if (const auto order = cursorByKey(tableOfOrders(table)); order->seek(number))
            return firstDayOf(order->text("MESREFFAT"));
    return {};
}

QList<int> cancelledWithTheirNote(const QString& customer, const QString& month) {
    const QDate billed = firstDayOf(month);
    // The note may have been made for a wrong later month.
    const auto wasCancelled = [&](const Cursor& order) {
        const int contractOrder = ABREFLAG(order, flg23a29PEDCONTRATO).toInt();
        return order.text("SITUAPED") == "C" && contractOrder != 0 &&
               firstDayOf(order.text("MESREFFAT")) <= billed && monthOfOrder(contractOrder) >= billed &&
               !wasGrouped(contractOrder) && !isCopied(contractOrder, customer, month);
    };
    return numbersOf(customer, wasCancelled) + numbersOf(customer, wasCancelled, cadFATURHPE);
}

QList<TmanFATURPED> ordersGroupedIn(const StoredOrder& contractOrder) {
    QList<TmanFATURPED> grouped;
    for (const TmanFATURPED& order : takenBy(contractOrder)) grouped << ordersGroupedIn(order) << order;
    return grouped;
}

static bool hasCopyThatStands(const StoredOrder& cancelled) {
    const auto order = cursorByCustomer(cadFATURPED);
    const QString& customer = cancelled.campCODCLIPED;
    for (bool found = order->seek(customer); found && order->text("CODCLIPED") == customer;
         found = order->next())
        if (!isCancelledOrder(*order) && markOfCopies(*order) == cancelled.markOfCopies()) return true;
    return false;
}

QString remarkOnOtherCopy(const TmanFATURPED& cancelled) {
    const auto record = cursorByKey(tableOfOrders(cancelled.KQUALARQLENDO));
    const int note =
        record->seek(cancelled.campNUMEROPED) ? ABREFLAG(*record, flg23a29PEDCONTRATO).toInt() : 0;
    if (note != 0 && isCopied(note, cancelled.campCODCLIPED, cancelled.campMESREFFAT))
        return "A cópia da nota do contrato já cobra este pedido.";
    if (note != 0 && hasCopyThatStands(cancelled)) return "Este pedido já foi duplicado.";
    // The copy of a copy has the lines of the first one.
    TmanFATURPED first;
    const int number = StoredOrder::modelOf(cancelled.markOfCopies());
    if (!loadOrder(first, number) && !loadOrder(first, number, cadFATURHPE)) return {};
    QStringList copied;
    for (const TmanFATURPED& grouped : ordersGroupedIn(first))
        if (hasCopyThatStands(grouped)) copied << QString::number(grouped.campNUMEROPED);
    return copied.isEmpty() ? QString()
                            : "Já foi duplicado o que a cópia também cobraria. Pedidos: " + copied.join(", ");
}

bool wasGrouped(int number) {
    const auto order = cursorByKey(orders);
    return order->seek(number) && !ABREFLAG(*order, flg23a29PEDCONTRATO).isEmpty();
}

// Neither state nor city takes a note with both, nor can an NFS-e made elsewhere be typed for it.
bool leavesOutGoods(const StoredOrder& contractOrder) {
    return contractOrder.campTIPOSERPED == "S" &&
           (znGERAL.KNFEsAMBIENTE != "N" || znGERAL.KNFEmAMBIENTE != "N");
}

QString objectionToFolding(const TmanFATURPED& contractOrder, const TmanFATURPED& grouped) {
    const auto isCharged = [&](const Line& line) { return !isFree(grouped.cfopOf(line)); };
    if (grouped.campCODDESPED == "F") return "DESCONTO FORA DO LIMITE DEPENDE DE APROVAÇÃO";
    if (grouped.campMEIOPAGPED == "90" &&
        (!grouped.KTBPEDSERVICOS.isEmpty() || std::ranges::any_of(grouped.KTBPEDPRODUTOS, isCharged)))
        return "SEM PAGAMENTO";
    if (grouped.campTIPONFPED == "E") return "É DE ENTRADA";
    if (grouped.purposeNumber() != 1) return "REFERE-SE A OUTRA NOTA FISCAL";
    // An issued one has the taxes of its own note.
    if (const QString fault = grouped.isIssuedOrCancelled() ? QString() : faultOfWaitingContent(grouped);
        !fault.isEmpty())
        return fault.section('.', 0, 0);
    if (!grouped.KTBPEDPRODUTOS.isEmpty() && leavesOutGoods(contractOrder))
        return "PRODUTOS PRECISAM DE NOTA FISCAL PRÓPRIA";
    // Where nobody has typed one, it has that of the note.
    const bool isUsual = wasProposed(grouped.campINFORMADOS, Proposed::IrrfRate);
    const double typedRate = grouped.VALBASIRFP == 0 || isUsual ? 0 : grouped.ALIQIRFPEDINF;
    if (typedRate != 0 &&
        typedRate != PESQUISA_ALIQUOTA_IRRF({contractOrder.campCODSERPED, contractOrder.campMUNPREPED,
                                             billingServiceOf(contractOrder)}))
        return "OUTRA ALÍQUOTA DO IRRF";
    // The contract's terms would have it paid earlier. Who has none of his own gets those of the last order,
    // which nobody has agreed on.
    const bool areAgreed = originOf(grouped.campORIGENSPED, Brought::Terms) != Origin::Usual;
    if (areAgreed && grouped.campTOTPARCPED > 1 && grouped.campCODTCPPED != contractOrder.campCODTCPPED &&
        isOwed(grouped))
        return "COMBINADO EM PARCELAS";
    for (const Line& line : grouped.KTBPEDPRODUTOS) {
        const Line* same =
            PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(contractOrder.KTBPEDPRODUTOS, line.PEM_CODMATPEM);
        if (!same) continue;
        const QString product = "PRODUTO " + line.PEM_CODMATPEM;
        if (contractOrder.cfopOf(*same) != grouped.cfopOf(line)) return product + " COM OUTRO CÓDIGO FISCAL";
        if (same->PEM_UNIVALPEM != line.PEM_UNIVALPEM) return product + " COM OUTRA UNIDADE DE PREÇO";
        if (same->PEM_CODTDEPEM != line.PEM_CODTDEPEM) return product + " DE OUTRO DEPÓSITO";
        if (same->PEM_ISMOVESTPEM != line.PEM_ISMOVESTPEM)
            return product + " COM OUTRA MOVIMENTAÇÃO DO ESTOQUE";
    }
    TmanFATURPED whole = contractOrder;
    foldInto(whole, grouped);
    return hasRoomForAll(whole) ? QString() : "A NOTA TERIA MAIS DE 100 ITENS OU DE 99 LINHAS DE OBSERVAÇÕES";
}

bool hasAdvanceOfQuote(StoredOrder order) {
    order.campEMITENFPED = "S";
    return lacksAdvance(order);
}

bool billsInSpiteOfAdvance(const StoredOrder& contractOrder) {
    return std::ranges::any_of(ordersGroupedIn(contractOrder), hasAdvanceOfQuote);
}

bool hasRoomForAll(const StoredOrder& order) {
    return qMax(order.KTBPEDSERVICOS.size(), order.KTBPEDPRODUTOS.size()) <= KMAXIMOdeITENS &&
           order.KTBOBSPEDFISCO.size() <= kMostTextLines;
}

void foldInto(TmanFATURPED& contractOrder, TmanFATURPED grouped) {
    if (grouped.campMATBASFATP != "+") leaveOutWhatNobodyPays(grouped);
    // Without these its goods would keep it from being corrected or copied.
    if (!grouped.KTBPEDPRODUTOS.isEmpty() &&
        (contractOrder.KTBPEDPRODUTOS.isEmpty() || grouped.campVALFREPED != 0))
        for (const auto ofGoods : {&Order::campDESTMERPED, &Order::campCODFRETPED, &Order::campCODTRANPED})
            contractOrder.*ofGoods = grouped.*ofGoods;
    if (grouped.campCONTEUDPED != "S")  // services have contributions, too, which beside goods don't count
        for (const auto total : kTotalsOfGoods)
            contractOrder.*total = cents(contractOrder.*total + grouped.*total);
    for (Line line : grouped.KTBPEDSERVICOS) {
        // A copy of a contract order has such places before its codes already.
        const QString place = TznOBRVCL::INTtoSTR_ZEROS(contractOrder.KTBPEDSERVICOS.size() + 1, 3) + "-";
        const bool hasPlace = line.PEM_CODMATPEM.mid(3, 1) == "-";
        line.PEM_CODMATPEM = place + (hasPlace ? line.PEM_CODMATPEM.mid(4) : line.PEM_CODMATPEM);
        contractOrder.KTBPEDSERVICOS << line;
    }
    for (Line line : grouped.KTBPEDPRODUTOS) {
        line.PEM_CUSDIGPEM = line.PEM_CUSUNIPEM;  // its own CFOP may have asked for the total
        Line* same = PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(contractOrder.KTBPEDPRODUTOS, line.PEM_CODMATPEM);
        same ? merge(*same, line) : contractOrder.KTBPEDPRODUTOS.append(line);
    }
    if (countOfLines(grouped.KTBOBSPEDFISCO) == 0) return;
    if (countOfLines(contractOrder.KTBOBSPEDFISCO) == 0) contractOrder.KTBOBSPEDFISCO.clear();
    contractOrder.KTBOBSPEDFISCO << grouped.KTBOBSPEDFISCO;
}

bool isFreeOfContractOrder(int number) {
    const auto order = cursorByKey(orders);
    const int contractOrder = order->seek(number) ? contractOrderOf(*order) : 0;
    return contractOrder == 0 ||
           refuse(QString("O PEDIDO %1 JÁ FOI COBRADO NO PEDIDO DE CONTRATO %2. NADA FOI GRAVADO.\r\n"
                          "Para alterá-lo ou excluí-lo, exclua ou cancele primeiro o pedido de contrato.")
                      .arg(number)
                      .arg(contractOrder));
}

QString objectionToAlteredGoods(const TmanFATURPED& contractOrder) {
    const auto stored = contractOrder.asLoaded;
    if (!stored) return {};
    const auto quantityIn = [](const StoredOrder& order, const QString& product) {
        const Line* line = PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(order.KTBPEDPRODUTOS, product);
        return line && line->isLive() ? line->PEM_QTDITEPEM : 0;
    };
    for (const TmanFATURPED& grouped : ordersGroupedIn(contractOrder))
        for (const Line& line : grouped.KTBPEDPRODUTOS)
            if (const QString& product = line.PEM_CODMATPEM;
                grouped.campNUMCOTPED != 0 &&
                quantityIn(contractOrder, product) != quantityIn(*stored, product))
                return QString(
                           "A QUANTIDADE DO PRODUTO %1 É DA COTAÇÃO %2. NÃO PODE SER ALTERADA AQUI.\r\n"
                           "Exclua este pedido, altere o pedido %3 e fature o contrato novamente.")
                    .arg(product)
                    .arg(grouped.campNUMCOTPED)
                    .arg(grouped.campNUMEROPED);
    return {};
}

bool markAsGrouped(const TmanFATURPED& grouped, const StoredOrder& contractOrder) {
    return (grouped.isIssuedOrCancelled() || passToContractOrder(grouped)) &&
           CONTAATL_SUBTRAI_PARCELA_ANTERIOR(grouped) &&
           noteContractOrder(grouped, contractOrder.campNUMEROPED) && writeColumn(orders, "GRANFEPED", "N");
}

bool issueGroupedOrders(const StoredOrder& note) {
    QList<TmanFATURPED> grouped = ordersGroupedIn(note);
    return std::ranges::all_of(grouped, [&](TmanFATURPED& order) { return issueWithin(note, order); });
}

bool changeGroupedOrders(QList<TmanFATURPED> grouped, const std::function<bool(TmanFATURPED&)>& change) {
    return std::ranges::all_of(
        grouped, [&](TmanFATURPED& order) { return changeWithQuote(order, [&] { return change(order); }); });
}

bool deliverGroupedOrders(const StoredOrder& note) {
    return deliver(ordersGroupedIn(note));
}

// Earlier versions have only given it the month of its bill, and marked it as waiting for an RPS.
static bool isChargedIn(const StoredOrder& bill, const StoredOrder& grouped) {
    const auto isCharged = [&](const Line& line) {
        return std::ranges::any_of(bill.KTBPEDSERVICOS, [&](const Line& other) {
            return other.PEM_VALITEPEM == line.PEM_VALITEPEM &&
                   other.PEM_TBDESCRMATSER == line.PEM_TBDESCRMATSER;
        });
    };
    return std::ranges::all_of(grouped.KTBPEDSERVICOS, isCharged) &&
           std::ranges::all_of(grouped.KTBPEDPRODUTOS, [&](const Line& line) {
               return PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(bill.KTBPEDPRODUTOS, line.PEM_CODMATPEM);
           });
}

static bool findFormerContractOrder(int number) {
    TmanFATURPED grouped, bill;
    if (!loadOrder(grouped, number)) return true;
    QList<int> bills;
    forEachContractOrder(grouped.campCODCLIPED, firstDayOf(grouped.campMESREFFAT), [&](const Cursor& order) {
        const bool isBill = order.text("EMITENFPED") != "M";  // and not the copy of extra work
        if (isBill && order.text("MESREFFAT") == grouped.campMESREFFAT && order.text("SITUAPED") == "N")
            bills << order.integer("NUMEROPED");
    });
    for (const int each : std::as_const(bills))
        if (loadOrder(bill, each) && isChargedIn(bill, grouped))
            return allOrNothing([&] {
                return lockAndReload(grouped, grouped) && lockAllOf({&grouped}) &&
                       markAsGrouped(grouped, bill);
            });
    return true;
}

// The same of all customers, whether for contract billing or not.
static QList<int> numbersOfAll(const std::function<bool(const Cursor& order)>& isSought) {
    QList<int> numbers;
    const auto order = cursorByKey(orders);
    for (bool found = order->first(); found; found = order->next())
        if (isSought(*order)) numbers << order->integer("NUMEROPED");
    return numbers;
}

bool findFormerContractOrders() {
    const OpenTables tables(tablesOfOrderChanges());
    const auto isOfFormerBill = [](const Cursor& order) {
        return order.text("EMITENFPED") == "M" && order.text("SITUAPED") == "N" &&
               order.text("GRANFEPED") == "N" && ABREFLAG(order, flg23a29PEDCONTRATO).isEmpty();
    };
    return tables && std::ranges::all_of(numbersOfAll(isOfFormerBill), findFormerContractOrder);
}

bool deliverFormerGroupedOrders() {
    const OpenTables tables(tablesOfOrderChanges());
    const auto isOfQuote = [](const Cursor& order) {
        return order.integer("NUMCOTPED") != 0 && !ABREFLAG(order, flg23a29PEDCONTRATO).isEmpty();
    };
    return tables && std::ranges::all_of(numbersOfAll(isOfQuote), [](int number) {
               TmanFATURPED grouped;
               return !loadOrder(grouped, number) || allOrNothing([&] {
                   return lockAndReload(grouped, grouped) && lockAllOf({&grouped}) && deliver({grouped});
               });
           });
}

bool releaseGroupedOrders(const StoredOrder& contractOrder) {
    QList<TmanFATURPED> grouped = takenBy(contractOrder);
    return std::ranges::all_of(grouped, release);
}
