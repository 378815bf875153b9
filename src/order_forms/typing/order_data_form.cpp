#include "order_forms/typing/order_data_form.h"

#include "billing_tables/billing_parameters.h"
#include "billing_tables/carriers.h"
#include "orders/saving/order_fields.h"
#include "parties/collaborators.h"

bool hasSalesmen() {
    return ABREFLAG(flg16EMPTEMVEN) == "S";
}

OrderDataForm::OrderDataForm(const TmanFATURPED& order, TfmINCALT mode)
    : TypingForm("FATURPED", mode), m_order(order) {
    if (mode == fmINCLUSAO) return;
    // What a stored order has from its salesman and its carrier goes with them.
    m_salesman = order.campCODVENPED;
    m_carrier = order.campCODTRANPED;
    if (FATURVEN.seek({m_salesman})) m_commission = Proposal(FATURVEN.table.number("COMISVEN"));
    if (FATURTRA.seek({m_carrier})) {
        m_plate = Proposal(FATURTRA.table.text("PLACATRA"));
        m_plateState = Proposal(FATURTRA.table.text("ESTPLACTRA"));
    }
}

void OrderDataForm::addSalesman(Panel page) {
    LineEdit& salesman = field(m_order.campCODVENPED, "TXTCODVENPED");
    auto& commission = field(m_order.campCOMIVENPED, "TXTCOMIVENPED");
    page.row("Vendedor", salesman, nameOf(m_order.campCODVENPED, FATURVEN));
    page.row("Comissão (%)", commission);
    offerCodes(salesman, FATURVEN);
    whenChanged(salesman, [this] { return followSalesman(); });
    setApplies(salesman, hasSalesmen());
    setApplies(commission, hasSalesmen());
}

bool OrderDataForm::followSalesman() {
    double commission = 0;
    if (!PED_VENNALINHA(m_order.campCODVENPED, commission)) return false;
    if (std::exchange(m_salesman, m_order.campCODVENPED) != m_order.campCODVENPED)
        m_commission.offer(m_order.campCOMIVENPED, commission);
    return true;
}

void OrderDataForm::addCarrier(Panel page) {
    LineEdit& carrier = code(m_order.campCODTRANPED, FATURTRA, "TXTCODTRANPED");
    page.row("Transportadora", carrier, nameOf(m_order.campCODTRANPED));
    page.row("Placa do Veículo", field(m_order.campPLACAPED, "TXTPLACAPED"), "Estado da Placa",
             field(m_order.campESTPLACPED, "TXTESTPLACPED"));
    whenChanged(carrier, [this] { return followCarrier(); });
}

bool OrderDataForm::followCarrier() {
    QString plate, state;
    if (!PED_FATURTRAnaLINHA(m_order.campCODTRANPED, plate, state)) return false;
    if (std::exchange(m_carrier, m_order.campCODTRANPED) == m_order.campCODTRANPED) return true;
    m_plate.offer(m_order.campPLACAPED, plate);
    m_plateState.offer(m_order.campESTPLACPED, state);
    return true;
}

void OrderDataForm::addFreightMode(Panel page) {
    page.row("Modalidade do Frete", freightMode(m_order.campCODFRETPED, "CMBCODFRETPED"));
}

void OrderDataForm::addPackages(Panel page) {
    page.row("Qtde volumes", field(m_order.campPACQTDEPED, 5, "TXTPACQTDEPED"), "Espécie",
             field(m_order.campPACESPEPED, "TXTPACESPEPED"));
    page.row("Marca", field(m_order.campPACMARCPED, "TXTPACMARCPED"), "Número",
             field(m_order.campPACNUMEPED, "TXTPACNUMEPED"));
    page.row("Peso Total (Em Kg): Bruto", field(m_order.campPESOBRUPED, 5, 3, "TXTPESOBRUPED"), "Líquido",
             field(m_order.campPESOLIQPED, 5, 3, "TXTPESOLIQPED"));
}

void OrderDataForm::addCompanyRemarks(Panel page) {
    page.group("Observações de interesse da Empresa (Não emite na nota)")
        .add(runningText(m_order.KTBOBSPEDEMPRESA, 400, "MEMOBSPEDEMPRESA"));
}
