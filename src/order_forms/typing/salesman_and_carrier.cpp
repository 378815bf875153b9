#include "order_forms/typing/salesman_and_carrier.h"

#include "billing_tables/carriers.h"
#include "billing_tables/default_cfops.h"
#include "billing_tables/payment_conditions.h"
#include "billing_tables/services/municipal_services.h"
#include "framework/tables/records.h"
#include "orders/saving/order_fields.h"
#include "parties/collaborators.h"
#include "parties/customers.h"
#include "parties/own_codes.h"

void ValuesWithCustomer::agree(QString& value, const QString& agreed) {
    QString& last = values.try_emplace(&value, value, value).first->second.last;
    if (value.isEmpty() || value == last) value = last = agreed;
}

CustomersOwn::CustomersOwn(const QString& former, ValuesWithCustomer& kept)
    : m_former(cursorByKey(CONTACLI.table)), m_kept(kept) {
    if (former.isEmpty() || !m_former->seek({former})) m_former.reset();
}

void CustomersOwn::offer(QString& value, const char* column, const QString& otherwise) const {
    offer(value, ownCodeOf(CONTACLI.table, column), m_former ? ownCodeOf(*m_former, column) : QString(),
          otherwise);
}

void CustomersOwn::offerCarrier(QString& value, const QString& otherwise) const {
    offer(value, lastCarrierOf(CONTACLI.table), m_former ? lastCarrierOf(*m_former) : QString(), otherwise);
}

void CustomersOwn::offerCfop(QString& value, const QString& otherwise) const {
    offer(value, ownCfopOf(CONTACLI.table), m_former ? ownCfopOf(*m_former) : QString(), otherwise);
}

void CustomersOwn::offer(QString& value, const QString& own, const QString& formers,
                         const QString& otherwise) const {
    const bool isNew = m_kept.customer.isEmpty(),
               wasHis = m_former && m_former->text("CODIGOCLI") == m_kept.customer;
    auto& [withHim, last] = m_kept.values.try_emplace(&value, value, isNew ? otherwise : value).first->second;
    if (wasHis && value != last) withHim = value;  // typed
    const bool wasFormers = !formers.isEmpty() && value == formers;
    if (CONTACLI.table.text("CODIGOCLI") == m_kept.customer)
        value = last = withHim;
    else if (wasFormers || (isNew && !own.isEmpty()))
        value = last = own.isEmpty() ? otherwise : own;
}

TmanFATURPED withReceivablesCodesOf(const QString& customer, TmanFATURPED order) {
    const Position position(CONTACLI.table);
    if (CONTACLI.seek({customer})) PED_DEFAULTparaPADROESdoCADASTROdeCLIENTES(order);
    return order;
}

SalesmanTerms::SalesmanTerms(const QString& salesman, double commission, const QString& wasTyped)
    : m_salesman(salesman) {
    if (wasTyped == "N")
        m_commission = Proposal(commission);
    else if (wasTyped.isEmpty() && FATURVEN.seek({salesman}))  // by an earlier version
        m_commission = Proposal(FATURVEN.table.number("COMISVEN"));
}

bool SalesmanTerms::follow(const QString& salesman, double& commission) {
    double proposed = 0;
    if (!PED_VENNALINHA(salesman, proposed)) return false;
    if (std::exchange(m_salesman, salesman) != salesman) m_commission.offer(commission, proposed);
    return true;
}

CarrierVehicle::CarrierVehicle(const QString& carrier) : m_carrier(carrier) {
    if (!FATURTRA.seek({carrier})) return;
    m_plate = Proposal(FATURTRA.table.text("PLACATRA"));
    m_plateState = Proposal(FATURTRA.table.text("ESTPLACTRA"));
}

bool CarrierVehicle::follow(const QString& carrier, QString& plate, QString& plateState) {
    QString proposedPlate, proposedState;
    if (!PED_FATURTRAnaLINHA(carrier, proposedPlate, proposedState)) return false;
    if (std::exchange(m_carrier, carrier) == carrier) return true;
    m_plate.offer(plate, proposedPlate);
    m_plateState.offer(plateState, proposedState);
    return true;
}

MeansOfPayment::MeansOfPayment(const QString& terms, const QString& means) : m_terms(terms) {
    const auto known = readPaymentCondition(terms);
    m_means = Proposal(known ? known->MEIOPAGTCP : means);
}

void MeansOfPayment::follow(const QString& terms, QString& means) {
    if (std::exchange(m_terms, terms) == terms) return;
    const auto known = readPaymentCondition(terms);
    if (!known) return;
    if (known->MEIOPAGTCP == "90") means.clear();  // nothing is paid, by whatever means
    m_means.offer(means, known->MEIOPAGTCP);
}

void MeansOfPayment::agree(QString& means, const QString& agreed) {
    const auto known = readPaymentCondition(m_terms);
    if (known) m_means.offer(means, agreed.isEmpty() ? known->MEIOPAGTCP : agreed);
}

void ServiceTerms::start() {
    const QString& letters = m_header.letters;
    if (!wasTyped(letters, Proposed::Municipality))
        m_municipality = Proposal(m_header.renewedMunicipality());
    if (!wasTyped(letters, Proposed::IssRate)) m_iss = Proposal(m_header.proposedIss());
    if (!wasTyped(letters, Proposed::IrrfRate)) m_irrf = Proposal(m_header.proposedIrrf());
}

void ServiceTerms::followCustomer() {
    if (LIVROSMU_DBSEEK_VALIDANDO_SITUACAO(m_header.service, msgSEM_MENSAGEM, tpinfOBRIGATORIO))
        followService();
}

bool ServiceTerms::followService() {
    if (m_header.service.isEmpty() || !CONTACLI.seek({m_header.customer})) return true;
    QString municipality;
    if (!MUNICIPIOdaPRESTACAO_PREPARA(m_header.service, municipality)) return false;
    m_municipality.offer(m_header.municipality, municipality);
    followMunicipality();
    return true;
}

void ServiceTerms::followMunicipality() {
    if (m_header.service.isEmpty()) return;
    m_iss.offer(m_header.iss, m_header.proposedIss());
    m_irrf.offer(m_header.irrf, m_header.proposedIrrf());
}
