#include "order_forms/typing/order_data_form.h"

#include "billing_tables/carriers.h"
#include "orders/integration/quoted_terms.h"
#include "orders/saving/order_fields.h"
#include "parties/collaborators.h"

OrderDataForm::OrderDataForm(const TmanFATURPED& order, TfmINCALT mode)
    : TypingForm("FATURPED", mode),
      m_order(withOrigins(order)),
      m_withCustomer(broughtByCustomer(m_order), order.campCODCLIPED, m_order.campORIGENSPED,
                     ownOfCustomer(order.campCODCLIPED, m_order, order.campCONTEUDPED != "S"),
                     mode == fmINCLUSAO ? QMap<Brought, QString>() : quotedTerms(order)),
      m_withCarrier(broughtByCarrier(m_order), mode == fmINCLUSAO ? QString() : order.campCODTRANPED,
                    m_order.campORIGENSPED, ownOfCarrier(order.campCODTRANPED)) {
    if (mode == fmINCLUSAO) return;
    m_salesman = SalesmanTerms(order.campCODVENPED, order.campCOMIVENPED, order.campCOMINFORMADA);
}

void OrderDataForm::noteOrigins() {
    const QString cfop = proposedMainCfop(m_order, m_withCustomer.proposed(Brought::Cfop));
    m_withCustomer.noteOrigins(m_order.campORIGENSPED, cfop);
    m_withCarrier.noteOrigins(m_order.campORIGENSPED);
}

LineEdit& OrderDataForm::addSalesman(Panel page) {
    LineEdit& salesman = field(m_order.campCODVENPED, "TXTCODVENPED");
    auto& commission = field(m_order.campCOMIVENPED, "TXTCOMIVENPED");
    page.row("Vendedor", salesman, nameOf(m_order.campCODVENPED, FATURVEN));
    page.row("Comissão (%)", commission);
    offerCodes(salesman, FATURVEN);
    whenChanged(salesman, [this] { return followSalesman(); });
    setApplies(salesman, hasSalesmen());
    setApplies(commission, hasSalesmen());
    return salesman;
}

bool OrderDataForm::followSalesman() {
    return m_salesman.follow(m_order.campCODVENPED, m_order.campCOMIVENPED, quotedCommission(m_order));
}

void OrderDataForm::addCarrier(Panel page) {
    LineEdit& carrier = code(m_order.campCODTRANPED, FATURTRA, "TXTCODTRANPED");
    page.row("Transportadora", carrier, nameOf(m_order.campCODTRANPED));
    page.row("Placa do Veículo", field(m_order.campPLACAPED, "TXTPLACAPED"), "Estado da Placa",
             field(m_order.campESTPLACPED, "TXTESTPLACPED"));
    whenChanged(carrier, [this] { return followCarrier(); });
}

bool OrderDataForm::followCarrier() {
    return ::followCarrier(m_withCarrier, m_order.campCODTRANPED);
}

void OrderDataForm::addFreightMode(Panel page) {
    page.row("Modalidade do Frete", freightMode(m_order.campCODFRETPED, "CMBCODFRETPED"));
}

void OrderDataForm::addPackages(Panel page) {
    page.row("Qtde volumes", field(m_order.campPACQTDEPED, 5, "TXTPACQTDEPED"), "Espécie",
             field(m_order.campPACESPEPED, "TXTPACESPEPED"));
    page.row("Marca", field(m_order.campPACMARCPED, "TXTPACMARCPED"), "Número",
             field(m_order.campPACNUMEPED, "TXTPACNUMEPED"));
    page.row("Peso Total (Em Kg): Bruto", field(m_order.campPESOBRUPED, 8, 3, "TXTPESOBRUPED"), "Líquido",
             field(m_order.campPESOLIQPED, 8, 3, "TXTPESOLIQPED"));
}

void OrderDataForm::addCompanyRemarks(Panel page) {
    page.group("Observações de interesse da Empresa (Não emite na nota)")
        .add(runningText(m_order.KTBOBSPEDEMPRESA, 400, "MEMOBSPEDEMPRESA"));
}
