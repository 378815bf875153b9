#include "order_forms/typing/salesman_and_carrier.h"

#include "billing_tables/carriers.h"
#include "billing_tables/default_cfops.h"
#include "billing_tables/payment_conditions.h"
#include "billing_tables/services/municipal_services.h"
#include "framework/tables/records.h"
#include "orders/saving/order_fields.h"
#include "parties/collaborators.h"
#include "parties/customers.h"

void BroughtValues::Value::propose(Brought value, const QString& own) {
    isOwn = !own.isEmpty();
    proposal = isOwn ? own : value == Brought::Cfop ? IDENTIFICACAOdoCFOPdoCLIENTE(usual) : usual;
}

BroughtValues::BroughtValues(const QMap<Brought, QString*>& values, const QString& code,
                             const QString& origins, const QMap<Brought, QString>& own,
                             const QMap<Brought, QString>& quoted)
    : m_isNew(origins.isEmpty()), m_stored(code) {
    for (const auto& [value, text] : values.asKeyValueRange()) {
        const Origin origin = m_isNew || text->isEmpty() ? Origin::Usual : originOf(origins, value);
        Value& known = m_values[value] = {.text = text};
        if (origin == Origin::Typed || (origin == Origin::Quote && value == Brought::Cfop)) {
            known.propose(value, own[value]);
            if (origin == Origin::Quote)
                known.last = *text;
            else if (known.proposal == *text)
                known.proposal.clear();  // the registers have come to agree with it
            continue;
        }
        // Earlier versions haven't noted it. What he has of his own beside a quote was typed.
        const QString ofQuote = quoted[value];
        if (origin == Origin::Quote || (origin == Origin::Register && !ofQuote.isEmpty())) {
            known.propose(value, own[value]);
            known.last = known.agreed = origin == Origin::Register && *text == own[value] ? ofQuote : *text;
            continue;
        }
        known.isOwn = origin != Origin::Usual;
        if (!known.isOwn) known.usual = *text;
        known.last = known.proposal = *text;
    }
}

void BroughtValues::follow(const QString& code, const QMap<Brought, QString>& own) {
    if (code == m_code) return;
    for (Value& known : m_values)  // what was put back is his again
        if (!(known.last && m_isNew) && *known.text == known.proposal) known.last = known.proposal;
    if (m_code == m_stored) {
        for (Value& known : m_values) known.shown = *known.text;
        m_withStored = m_values;
    }
    const QString former = std::exchange(m_code, code);
    if (code == m_stored) {
        const QMap<Brought, Value> ofOther = std::exchange(m_values, m_withStored);
        for (const auto& [value, known] : std::as_const(m_values).asKeyValueRange()) {
            // But for another kind of operation that was typed meanwhile.
            if (value != Brought::Cfop || known.text->isEmpty() || *known.text == ofOther[value].shown)
                *known.text = known.shown;
        }
        return;
    }
    for (const auto& [value, known] : m_values.asKeyValueRange()) {
        bool staysTyped = !m_isNew && value != Brought::Cfop && isTyped(value);
        known.propose(value, own[value]);
        // In a new document what was typed for him is there again, and what he has of his own goes before
        // what was typed for others, but for the kind of operation. That is there again for the next one who
        // has nothing.
        if (m_isNew && value < Brought::Cfop) {
            known.typedFor.remove(former);
            if (*known.text != known.last) known.typed = known.typedFor[former] = *known.text;
            QString typed = known.typedFor.value(code);
            if (typed.isEmpty() && !known.isOwn) typed = known.typed;
            staysTyped = !typed.isEmpty();
            if (staysTyped) {
                known.typed.clear();  // it may be taken back here
                known.last = known.proposal;
                *known.text = typed;
            } else if (known.isOwn) {
                known.last = *known.text;
            }
        }
        if (staysTyped && known.proposal == *known.text) keepTyped(value);  // for the one after him, too
        agree(value, {});
    }
}

void BroughtValues::agree(Brought value, const QString& agreed) {
    const auto known = m_values.find(value);
    if (known == m_values.end() || !known->last) return;
    // What he is quoted goes with him, too, but for the kind of operation.
    if (value < Brought::Cfop) known->agreed = agreed;
    QString& text = *known->text;
    if (text.isEmpty() || text == *known->last)
        known->last = known->shown = text = agreed.isEmpty() ? known->proposal : agreed;
}

void BroughtValues::noteOrigins(QString& origins, const QString& quotedCfop) const {
    // The usual CFOP of this customer may have been typed in place of that of a quote.
    for (const auto& [value, known] : m_values.asKeyValueRange()) {
        const bool isForOther = !quotedCfop.isEmpty() && *known.text != quotedCfop;
        origins = withOrigin(origins, value,
                             value == Brought::Cfop && isForOther && known.last != *known.text ? Origin::Typed
                             : !known.agreed.isEmpty() && *known.text == known.agreed
                                 ? (value < Brought::Carrier ? Origin::Quote : Origin::Register)
                             : *known.text == known.proposal && known.isOwn        ? Origin::Register
                             : *known.text == known.proposal                       ? Origin::Usual
                             : value == Brought::Cfop && known.last == *known.text ? Origin::Quote
                                                                                   : Origin::Typed);
    }
}

bool BroughtValues::isTyped(Brought value) const {
    const Value& known = m_values[value];
    return known.text && known.last != *known.text;
}

void BroughtValues::replace(Brought value, const QString& text) {
    Value& known = m_values[value];
    if (!isTyped(value)) known.last = text;
    *known.text = text;
}

QString lorryForNext(const QString& lorry, const QString& usual) {
    const auto record = cursorByKey(FATURTRA.table);
    if (!record->seek(usual) || record->isEmpty("PLACATRA")) return lorry;
    const QString owner = record->text("CGCTRANS");
    return record->seek(lorry) && record->text("CGCTRANS") == owner ? QString() : lorry;
}

void proposeCarrier(BroughtValues& withCustomer, const QString& carrier, const QString& freightMode,
                    StoredOrder::OwnTransport own, const QString& quoted) {
    const auto isMissing = [&] { return carrier.isEmpty() && needsCarrier(freightMode); };
    if (isMissing()) withCustomer.putBack(Brought::Carrier);
    if (isMissing())
        withCustomer.agree(Brought::Carrier, quoted.isEmpty() ? lastCarrierOf(CONTACLI.table) : quoted);
    if (isMissing()) withCustomer.agree(Brought::Carrier, lastCarrier());
    if (!withCustomer.isTyped(Brought::Carrier) && !mayDrive(carrier, own))
        withCustomer.replace(Brought::Carrier, {});
}

bool followCarrier(BroughtValues& vehicle, const QString& carrier) {
    if (!carrier.trimmed().isEmpty() && !FATURTRA.DBSEEK(carrier)) return false;
    vehicle.follow(carrier, ownOfCarrier(carrier));
    return true;
}

void GoodsDestination::follow(const QString& customer, const QString& quoted) {
    if (isTyped()) m_typed = m_destination;
    const QString& chosen = !m_typed.isEmpty() ? m_typed : !quoted.isEmpty() ? quoted : m_usual;
    m_destination = m_shown = destinationFor(customer, chosen);
}

SalesmanTerms::SalesmanTerms(const QString& salesman, double commission, const QString& wasTyped)
    : m_salesman(salesman), m_stored(salesman, commission) {
    if (wasTyped == "N" || wasTyped == "A")
        m_commission = Proposal(commission);
    else if (wasTyped.isEmpty() && FATURVEN.seek({salesman}))  // by an earlier version
        m_commission = Proposal(FATURVEN.table.number("COMISVEN"));
}

bool SalesmanTerms::follow(const QString& salesman, double& commission, std::optional<double> agreed) {
    double proposed = 0;
    if (!PED_VENNALINHA(salesman, proposed)) return false;
    if (salesman == m_stored.first) proposed = m_stored.second;  // his rate may have changed since
    if (std::exchange(m_salesman, salesman) != salesman)
        m_commission.offer(commission, agreed.value_or(proposed));
    return true;
}

MeansOfPayment::MeansOfPayment(const QString& terms, const QString& means, bool isSold, const QString& agreed)
    : m_terms(terms), m_isSold(isSold), m_isPaidElsewhere(isSold && means == "90") {
    const auto known = readPaymentCondition(terms);
    m_means = Proposal(!agreed.isEmpty() ? agreed : known ? known->MEIOPAGTCP : means);
}

// Without terms nobody knows.
static QString usualMeans(const QString& terms) {
    return readPaymentCondition(terms).value_or(PaymentCondition()).MEIOPAGTCP;
}

void MeansOfPayment::follow(const QString& terms, QString& means, const QString& agreed) {
    if (std::exchange(m_terms, terms) == terms) return;
    if (usualMeans(terms) == "90") means.clear();  // nothing is paid, by whatever means
    agree(means, agreed);
}

void MeansOfPayment::agree(QString& means, const QString& agreed) {
    m_means.offer(means, agreed.isEmpty() ? usualMeans(m_terms) : agreed);
}

bool MeansOfPayment::followSale(bool isSold, QString& means, const QString& agreed) {
    const bool wasSold = std::exchange(m_isSold, isSold);
    if (wasSold || !isSold || means != "90" || m_isPaidElsewhere) return false;
    means.clear();
    agree(means, agreed);
    return means == "90" && agreed.isEmpty();
}

void ServiceTerms::start() {
    m_followed = {m_header.customer, m_header.service};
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

void ServiceTerms::chooseService(QLineEdit& field) {
    LIVROSMU.MANUT(&field);
    m_followed = {};
}

bool ServiceTerms::followService() {
    if (m_header.service.isEmpty() || !CONTACLI.seek({m_header.customer})) return true;
    if (!LIVROSMU_DBSEEK_VALIDANDO_SITUACAO(m_header.service, msgCOM_MENSAGEM, tpinfOBRIGATORIO))
        return false;
    const std::pair current(m_header.customer, m_header.service),
        previous = std::exchange(m_followed, current);
    QString& place = m_header.municipality;
    if (previous == current && !place.isEmpty()) return true;
    const QString former = place, city = m_header.cityWithIss();
    m_municipality.offer(place, m_header.proposedMunicipality());
    // A rate that was typed is that of its city.
    if (!former.isEmpty() && place != former && city != municipalityTaxing(m_header.service, place)) {
        m_issOfOthers[{previous.second, former}] = {m_header.iss, m_iss};
        m_iss = Proposal(m_header.iss);
    }
    followMunicipality();
    return true;
}

void ServiceTerms::followMunicipality() {
    if (m_header.service.isEmpty()) return;
    // The other customer was a mistake, or has the work done there, too.
    if (const auto own = m_issOfOthers.extract({m_header.service, m_header.municipality}))
        std::tie(m_header.iss, m_iss) = own.mapped();
    m_iss.offer(m_header.iss, m_header.proposedIss());
    m_irrf.offer(m_header.irrf, m_header.proposedIrrf());
}
