#include "orders/contract_billing/work_in_bill.h"

#include "billing_tables/services/municipal_services.h"
#include "framework/state/state.h"
#include "orders/calculation/order_rates.h"
#include "orders/calculation/order_values.h"
#include "orders/contract_billing/grouped_orders.h"
#include "orders/integration/quoted_terms.h"
#include "orders/integration/receivables.h"
#include "orders/saving/order_fields.h"
#include "orders/saving/order_save.h"
#include "orders/saving/proposals.h"
#include "orders/saving/waiting_orders.h"

namespace {

Table& customer = DMCONTAS.TBCONTACLI;
Table& service = DMCONTAS.TBCONTASER;

bool isOfOtherKind(const ServiceSelection& run, const TmanFATURPED& order) {
    return order.PED_RETORNA_QTDE_SERVICOS() > 0 && order.campTIPOSERPED != run.kind;
}

// Whether the services of an order have the tax of that note.
bool isTaxedAs(const TaxOfCity& ofNote, const TmanFATURPED& order) {
    TaxOfCity tax = taxOfOrder(order);
    if (billingServiceOf(order).isEmpty()) {  // typed work goes with any other
        tax.activity = ofNote.activity;
        tax.irrf = ofNote.irrf;
    }
    // Who types his notes on the city's own site leaves out there what was taken off the tax, as a fine.
    const auto isUntaxed = [](const auto& line) { return isTakenOff(line, 0); };
    if (znGERAL.KNFEsAMBIENTE == "N" && std::ranges::all_of(order.KTBPEDSERVICOS, isUntaxed))
        tax.isWithheld = ofNote.isWithheld;
    // The customer may have moved since, which changes nothing where the seat's city has the tax.
    const auto isTaxedAtSeat = [](const TaxOfCity& each) {
        return !isTaxedElsewhere(each.service, each.municipality);
    };
    if (isTaxedAtSeat(tax) && isTaxedAtSeat(ofNote)) tax.municipality = ofNote.municipality;
    return tax == ofNote;
}

// A note has one salesman and one rate. 0% may be agreed, too.
bool earnsSameCommission(const StoredOrder& note, const StoredOrder& order) {
    if (order.campCODVENPED.isEmpty() || (order.campCOMIVENPED == 0 && note.campCOMIVENPED == 0)) return true;
    return order.campCODVENPED == note.campCODVENPED && order.campCOMIVENPED == note.campCOMIVENPED;
}

// The bill computes the taxes of all its services anew, so those of an order that waits follow the registers,
// too, and so does the salesman's own commission. Goods bring their taxes, and an order whose place of
// service has changed has to be altered.
TmanFATURPED asBilledToday(TmanFATURPED waiting) {
    if (waiting.isIssuedOrCancelled()) return waiting;
    if (!hasCommissionOfQuote(waiting))
        renewCommission(waiting.campCODVENPED, waiting.campCOMIVENPED, waiting.campCOMINFORMADA);
    if (waiting.KTBPEDSERVICOS.isEmpty()) return waiting;
    TmanFATURPED order = withServicesOfToday(waiting);
    order.campMUNPREPED = waiting.campMUNPREPED;
    if (waiting.KTBPEDPRODUTOS.isEmpty()) return order;
    TmanFATURPED mixed = waiting;
    mixed.KTBPEDSERVICOS = order.KTBPEDSERVICOS;
    return mixed;
}

// A credit that is more than the bill would be lost with it: no city takes such a note, and no title has it.
bool isMoreThanBill(const TmanFATURPED& credit, TmanFATURPED bill) {
    foldInto(bill, credit);
    if (FATURPED_COMPLEMENTA_KMENS(bill)) computeBill(bill);
    return bill.campVALLIQPED < 0;
}

// What it makes of the bill: 1 adds to it, -1 is a credit, 0 a gift.
int signOf(const TmanFATURPED& order) {
    return (order.campVALLIQPED > 0) - (order.campVALLIQPED < 0);
}

class Grouping {
  public:
    Grouping(const ServiceSelection& run, const TmanFATURPED& header, QList<BillDraft>& drafts,
             QStringList& notes)
        : m_run(run), m_header(header), m_drafts(drafts), m_notes(notes) {}

    void take(const TmanFATURPED& stored);

  private:
    using Place = QList<BillDraft>::iterator;

    void tell(const QString& text, const TmanFATURPED& order) { m_notes << text.arg(order.campNUMEROPED); }
    void leaveOut(const TmanFATURPED& order, const QString& why) {
        m_notes << QString("O PEDIDO %1 NÃO FOI FATURADO COM O CONTRATO: %2. EMITA-O À PARTE.")
                       .arg(order.campNUMEROPED)
                       .arg(why);
    }
    QString whyApart(const TmanFATURPED& stored) const;
    bool accepts(const BillDraft& draft, const TmanFATURPED& order) const;
    Place placeFor(const TmanFATURPED& order) const;
    BillDraft noteBeside(const TmanFATURPED& order) const;
    void tellOfGoods(const TmanFATURPED& order);

    const ServiceSelection& m_run;
    const TmanFATURPED& m_header;
    QList<BillDraft>& m_drafts;
    QStringList& m_notes;
};

// Whether it has to be a note of its own, whatever the bill has.
QString Grouping::whyApart(const TmanFATURPED& stored) const {
    if (isOfOtherKind(m_run, stored)) return stored.campTIPOSERPED == "L" ? "É DE LOCAÇÃO" : "É DE SERVIÇO";
    // Under a typed reference an order is owed, or even paid, from the day it was saved.
    if (!stored.campPREREFEPED.isEmpty() && isCharged(stored)) return "JÁ ESTÁ NO CONTAS A RECEBER";
    return hasAdvanceOfQuote(stored) ? "A SUA COTAÇÃO TEM UM ADIANTAMENTO" : QString();
}

bool Grouping::accepts(const BillDraft& draft, const TmanFATURPED& order) const {
    const bool isTaxedAlike =
        order.PED_RETORNA_QTDE_SERVICOS() == 0 || m_run.kind == "L" || isTaxedAs(draft.tax, order);
    if (!isTaxedAlike || !earnsSameCommission(draft.order, order)) return false;
    TmanFATURPED note = draft.order;
    foldInto(note, order);
    return hasRoomForAll(note);
}

Grouping::Place Grouping::placeFor(const TmanFATURPED& order) const {
    const auto first = [&](const TmanFATURPED& wanted, bool isInSameCity) {
        return std::ranges::find_if(m_drafts, [&](const BillDraft& each) {
            return (!isInSameCity || each.order.campMUNPREPED == wanted.campMUNPREPED) &&
                   accepts(each, wanted);
        });
    };
    Place place = first(order, true);
    if (place == m_drafts.end()) place = first(order, false);
    if (place != m_drafts.end() || signOf(order) >= 0) return place;
    // A credit has no note of its own, and its salesman may have given the customer to another one.
    TmanFATURPED ofNobody = order;
    ofNobody.campCODVENPED.clear();
    return first(ofNobody, false);
}

// What the city taxes otherwise than the contract, another salesman has sold, or has no room there, is one
// more note, not one for each order.
BillDraft Grouping::noteBeside(const TmanFATURPED& order) const {
    const BillDraft& contract = m_drafts.first();
    BillDraft note{.order = m_header,
                   .tax = taxOfOrder(order),
                   .dueDay = contract.dueDay,
                   .isDueInMonth = contract.isDueInMonth};
    note.order.campCODTCPPED = contract.order.campCODTCPPED;
    note.order.campCODSERPED = order.campCODSERPED;
    note.order.campMUNPREPED = order.campMUNPREPED;
    note.order.campINFORMADOS = order.campINFORMADOS.left(1);
    note.order.ALIQISSPED = order.ALIQISSPED;
    if (!earnsSameCommission(note.order, order)) {
        note.order.campCODVENPED = order.campCODVENPED;
        note.order.campCOMIVENPED = order.campCOMIVENPED;
    }
    return note;
}

// The only document that still takes them is the receipt of a rental.
void Grouping::tellOfGoods(const TmanFATURPED& order) {
    const bool hasOwnNote = order.isIssuedOrCancelled();
    if (!order.KTBPEDPRODUTOS.isEmpty() && !hasOwnNote && znGERAL.KNFEmAMBIENTE != "N")
        tell(
            "OS PRODUTOS DO PEDIDO %1 SAEM SEM NF-e, COM O RECIBO DE LOCAÇÃO. SE PRECISAREM DELA, EMITA-O À PARTE.",
            order);
}

void Grouping::take(const TmanFATURPED& stored) {
    if (const QString why = whyApart(stored); !why.isEmpty()) return leaveOut(stored, why);
    const TmanFATURPED order = asBilledToday(stored);
    const bool isCredit = signOf(order) < 0;
    Place draft = placeFor(order);
    const bool isBeside = draft == m_drafts.end();
    if (!isBeside && draft->isBilled) {
        draft->grouped << stored;
        return;
    }
    // It can't be issued apart either, and what it reduces may have another pay day.
    if (isBeside && isCredit)
        return tell(
            "O PEDIDO %1 NÃO FOI DESCONTADO: NENHUMA DESTAS NOTAS TEM O MESMO ISS E ESPAÇO PARA ELE. ELE ESPERA POR OUTRA.",
            order);
    const BillDraft note = isBeside ? noteBeside(order) : *draft;
    QString objection = objectionToFolding(note.order, order);
    if (objection.isEmpty() && isBeside && (!order.KTBPEDPRODUTOS.isEmpty() || signOf(order) == 0))
        objection = "NENHUMA NOTA TEM O MESMO ISS, O MESMO VENDEDOR E ESPAÇO PARA ELE";
    if (!objection.isEmpty()) return leaveOut(order, objection);
    if (isCredit && isMoreThanBill(order, note.order))
        return tell("O PEDIDO %1 NÃO FOI DESCONTADO: É MAIOR QUE A NOTA. DIVIDA-O, OU ELE ESPERA.", order);
    if (isBeside) draft = m_drafts.insert(m_drafts.end(), note);
    tellOfGoods(order);
    if (!earnsSameCommission(draft->order, order))
        m_notes
            << QString(
                   "O PEDIDO %1, DO VENDEDOR %2, FOI DESCONTADO DE UMA NOTA COM OUTRO VENDEDOR OU OUTRA COMISSÃO. ACERTE AS COMISSÕES.")
                   .arg(order.campNUMEROPED)
                   .arg(order.campCODVENPED);
    foldInto(draft->order, order);
    draft->grouped << stored;
}

}  // namespace

void computeBill(TmanFATURPED& order) {
    const OrderRates rates = ratesOf(order);
    CALCULA_VALORES_E_IMPOSTOSdosSERVICOS(order, rates);
    CALCULA_VALOR_TOTAL_E_VALOR_LIQUIDOdaNOTA_FISCAL(order, rates);
}

// His period goes with his last service, and does not come back with the next one.
bool hasServiceInMonth(const ServiceSelection& selection) {
    const QString code = customer.text("CODIGOCLI");
    for (bool found = CONTASER.seek({code}); found && service.text("CODCLICON") == code;
         found = service.next())
        if (SELECIONA_SERVICOparaFATURAMENTO(selection)) return true;
    return false;
}

// Services go with those of the same kind of document. Without a contract for that kind they would wait for
// ever.
QList<TmanFATURPED> waitingOrders(const ServiceSelection& run) {
    QList<TmanFATURPED> orders = ordersToGroup(customer.text("CODIGOCLI"), run.month);
    orders.removeIf([&](const TmanFATURPED& order) {
        return isOfOtherKind(run, order) && hasServiceInMonth({run.month, "01", "98", order.campTIPOSERPED});
    });
    return orders;
}

void groupWaitingOrders(const ServiceSelection& run, const TmanFATURPED& header, QList<BillDraft>& drafts,
                        QStringList& notes) {
    Grouping grouping(run, header, drafts, notes);
    // What is charged goes first: a gift of the same product would take its place, and credits come off it.
    QList<TmanFATURPED> waiting = waitingOrders(run);
    std::ranges::stable_sort(waiting, std::greater(), signOf);
    for (const TmanFATURPED& order : std::as_const(waiting)) grouping.take(order);
    for (const int number : cancelledWithTheirNote(header.campCODCLIPED, run.month))
        notes
            << QString(
                   "O PEDIDO %1 FOI CANCELADO COM A NOTA DO CONTRATO. DUPLIQUE-O PARA COBRÁ-LO, SE AINDA NÃO O FEZ.")
                   .arg(number);
}
