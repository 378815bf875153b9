#include "orders/integration/monthly_billing.h"

#include "billing_tables/billing_parameters.h"
#include "company/tax_data.h"
#include "finance/commitments/monthly_totals.h"
#include "framework/codes/dates.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "orders/calculation/amounts.h"
#include "orders/calculation/instalment_values.h"
#include "orders/integration/receivable_plan.h"
#include "orders/record/order_store.h"
#include "parties/customers.h"
#include "platform/tables/steady_records.h"

namespace {

Table& totals = DMCONTAS.TBCONTAATL;
constexpr double kMostOfAMonth = 999'999'999.99;

double limitOfInstallation() {
    TinsFISCAIS taxes;
    return taxes.LE_DADOSFISCAIS() ? taxes.LIMRETPCC : 0;
}

// An instalment counts in the month in which it will be paid.
QDate payDayOf(const TKTBFATURA& instalment) {
    return TznDATAS::VALIDA_APURA_DIA_UTIL(dtDATA_SEGUINTE, instalment.PAR_VECTOPAR);
}
QDate monthOf(const TKTBFATURA& instalment) {
    return TznDATAS::DATA_TO_DATA(dtPRIMEIRAdatadoMES, payDayOf(instalment));
}

// The branches of a company may count together.
QString keyOf(const QString& code) {
    const auto customer = cursorByKey(CONTACLI.table);
    if (!customer->seek(code)) return code;
    const QString key = MONTA_CHAVE_CLIFOR(code, customer->text("CGCCLI"));
    const bool byRoot =
        ABREFLAG(*customer, flg21UTIRAIZCNPJ) == "S" && TzncnpjieTRATA::CGC_QUAL_CONTEUDO(key) == cnpjcpfCNPJ;
    return byRoot ? key.left(kRootOfCnpj) : key;
}

// What was counted before the company had another CNPJ stays with the former one: pass that.
MonthRecord findMonth(const QString& key, const QString& customer, const TKTBFATURA& instalment,
                      TtpinfOBRIG needed, const QString& company = {}) {
    return POSICIONAnoCLIENTEePERIODO({key, "C", customer, payDayOf(instalment), company}, needed);
}

// Under which key an instalment counts, whose customer has this one now. With another CNPJ his months have
// gone along, but for those that others still have under the former one. He may count by the root only since.
QString countedUnder(const QString& key, const QString& customer, const TKTBFATURA& instalment) {
    const QString& noted = instalment.PAR_CHAVETOT;
    if (noted.isEmpty() || noted == key) return key;
    const auto party = cursorByKey(CONTACLI.table);
    const QString document = party->seek(customer) ? party->text("CGCCLI") : QString();
    const QString moved = keyAfterCorrection(noted, customer, MONTA_CHAVE_CLIFOR(customer, document));
    for (const QString& former : {noted, moved})
        if (findMonth(former, customer, instalment, tpinfOPCIONAL, instalment.PAR_CGCEMPTOT) ==
            MonthRecord::Found)
            return former;
    return key;
}

// 0 for an order that is not counted.
double limitOf(const TmanFATURPED& order) {
    if (order.ALIQPISPED + order.ALIQFINPED + order.ALIQCSOPED == 0) return 0;
    const auto customer = cursorByKey(CONTACLI.table);
    const bool alwaysWithholds =
        customer->seek(order.campCODCLIPED) && ABREFLAG(*customer, flg20UTILIMCLI) == "M";
    return alwaysWithholds ? 0 : limitOfInstallation();
}

// Of an order that the customer is paying already, and whose services cost the same in the same months:
// neither other orders of the month nor another limit change it any more.
QList<double> agreedBases(const TmanFATURPED& order) {
    const StoredOrder* stored = order.asLoaded.get();
    const auto isSame = [](const TKTBFATURA& one, const TKTBFATURA& other) {
        return one.PAR_VALSERCSO == other.PAR_VALSERCSO && monthOf(one) == monthOf(other);
    };
    if (!stored || stored->campCODCLIPED != order.campCODCLIPED || stored->ALIQPISPED != order.ALIQPISPED ||
        stored->ALIQFINPED != order.ALIQFINPED || stored->ALIQCSOPED != order.ALIQCSOPED ||
        !std::ranges::equal(order.KTBFATURA, stored->KTBFATURA, isSame) || !isBeingPaid(*stored))
        return {};
    QList<double> bases;
    for (const TKTBFATURA& instalment : stored->KTBFATURA) bases << instalment.PAR_VALBASCSO;
    return bases;
}

WithholdingLimit::Month without(const WithholdingLimit::Month& month, const TKTBFATURA& instalment) {
    return {qMax(0.0, cents(month.billed - instalment.PAR_VALSERCSO)),
            qMax(0.0, cents(month.withheldFrom - instalment.PAR_VALBASCSO))};
}

QString companysCnpj() {
    const OpenTables company(DMARQUIVOS.TBEMPREINS);
    return company ? DMARQUIVOS.TBEMPREINS.text("CGCINS") : QString();
}
bool isCountedFor(const QString& company, const TKTBFATURA& instalment) {
    const QString& noted = instalment.PAR_CGCEMPTOT;
    return instalment.PAR_ISJAGRAVOUCONTAATL && (noted.isEmpty() || noted == company);
}

// Of a customer with that key.
void leaveOut(const StoredOrder& order, WithholdingLimit& limit, const QString& key) {
    const QString company = companysCnpj();
    for (const TKTBFATURA& instalment : order.KTBFATURA)
        if (isCountedFor(company, instalment) && countedUnder(key, order.campCODCLIPED, instalment) == key)
            limit.before[monthOf(instalment)] = without(limit.before[monthOf(instalment)], instalment);
}

// Orders of the customer, and of those who count together with him, that nobody owes yet, and may never owe.
void leaveOutWaiting(const TmanFATURPED& order, WithholdingLimit& limit) {
    const QString key = keyOf(order.campCODCLIPED);
    const auto record = cursorByCustomer(cadFATURPED);
    const SteadyRecords steady(*record);
    for (const QString& customer : partiesUnder(key, "C")) {
        if (keyOf(customer) != key) continue;
        for (bool found = record->seek(customer); found && record->text("CODCLIPED") == customer;
             found = record->next()) {
            if (record->text("SITUAPED") != "N" || record->number("VALSERPED") == 0 ||
                record->integer("NUMEROPED") == order.campNUMEROPED)
                continue;
            StoredOrder other;  // hundreds may wait: to read it whole would take most of the time
            other.campCODCLIPED = customer;
            other.KTBFATURA = instalmentsOf(*record);
            other.campGRANFEPED = record->text("GRANFEPED");
            other.campRECNFEPED = record->text("RECNFEPED");
            other.campNUMNFEPED = record->integer("NUMNFEPED");
            if (other.mayBeWithCity() || (!record->isEmpty("PREREFEPED") && isCharged(other))) continue;
            leaveOut(other, limit, key);
        }
    }
}

// What he owes from now on counts with what he owes already. Under a typed reference that is so as soon as
// the order is saved, and else when its note leaves.
WithholdingLimit readMonths(const TmanFATURPED& order, bool leavesNow = false) {
    WithholdingLimit limit{.limit = limitOf(order), .agreed = agreedBases(order)};
    if (limit.limit <= 0) return limit;
    const QString key = keyOf(order.campCODCLIPED);
    for (const TKTBFATURA& instalment : order.KTBFATURA) {
        limit.monthOf << monthOf(instalment);
        if (findMonth(key, order.campCODCLIPED, instalment, tpinfOPCIONAL) == MonthRecord::Found)
            limit.before[monthOf(instalment)] = {totals.number("FATACUMES"), totals.number("FATBASMES")};
    }
    const auto mayPass = [&](const auto& month) { return month.billed + order.campVALSERPED > limit.limit; };
    if ((leavesNow || (znGERAL.IS_I_CONTAS && !order.campPREREFEPED.isEmpty())) &&
        std::ranges::any_of(limit.before, mayPass))
        leaveOutWaiting(order, limit);
    return limit;
}

void complete(TmanFATURPED& order, const WithholdingLimit& limit) {
    completeInstalments(order, limit, ABREFLAG(flg12BASCALVEN) == "B");
    const QString key = keyOf(order.campCODCLIPED), company = companysCnpj();
    for (TKTBFATURA& instalment : order.KTBFATURA) {
        instalment.PAR_CHAVETOT = instalment.PAR_ISJAGRAVOUCONTAATL ? key : QString();
        instalment.PAR_CGCEMPTOT = instalment.PAR_ISJAGRAVOUCONTAATL ? company : QString();
    }
}

void addTo(const char* column, double value) {
    const double sum = cents(totals.number(column) + value);
    if (sum < kMostOfAMonth) totals.set(column, sum);
}

bool addToMonths(const StoredOrder& order) {
    const QString key = keyOf(order.campCODCLIPED);
    for (const TKTBFATURA& instalment : order.KTBFATURA) {
        if (!instalment.PAR_ISJAGRAVOUCONTAATL) continue;
        if (findMonth(countedUnder(key, order.campCODCLIPED, instalment), order.campCODCLIPED, instalment,
                      tpinfOBRIGATORIO, instalment.PAR_CGCEMPTOT) == MonthRecord::Missing ||
            !LOCK_REG(totals))
            return false;
        addTo("FATACUMES", instalment.PAR_VALSERCSO);
        addTo("FATBASMES", instalment.PAR_VALBASCSO);
        if (payDayOf(instalment) > totals.date("DATULTFAT")) totals.set("DATULTFAT", payDayOf(instalment));
        totals.post();
    }
    return true;
}

}  // namespace

void withholdByMonthlyBilling(TmanFATURPED& order, bool leavesNow) {
    WithholdingLimit limit = readMonths(order, leavesNow);
    const StoredOrder* stored = order.asLoaded.get();
    const QString key = keyOf(order.campCODCLIPED);
    if (stored && limit.limit > 0 && keyOf(stored->campCODCLIPED) == key) leaveOut(*stored, limit, key);
    complete(order, limit);
}

bool CONTAATL_SOMA_PARCELASdoPEDIDO(TmanFATURPED& order) {
    REGISTRA("CONTAATL_SOMA_PARCELASdoPEDIDO");
    if (limitOf(order) <= 0) return true;
    const QString key = keyOf(order.campCODCLIPED);
    for (const TKTBFATURA& instalment : std::as_const(order.KTBFATURA)) {
        if (findMonth(key, order.campCODCLIPED, instalment, tpinfOBRIGATORIO) == MonthRecord::Missing ||
            !LOCK_REG(totals))
            return false;
        totals.post();
    }
    complete(order, readMonths(order));
    return addToMonths(order);
}

bool CONTAATL_SUBTRAI_PARCELA_ANTERIOR(const StoredOrder& stored) {
    REGISTRA("CONTAATL_SUBTRAI_PARCELA_ANTERIOR");
    const QString key = keyOf(stored.campCODCLIPED);
    for (const TKTBFATURA& instalment : stored.KTBFATURA) {
        if (!instalment.PAR_ISJAGRAVOUCONTAATL) continue;
        if (findMonth(countedUnder(key, stored.campCODCLIPED, instalment), stored.campCODCLIPED, instalment,
                      tpinfOPCIONAL, instalment.PAR_CGCEMPTOT) == MonthRecord::Missing)
            continue;
        if (!LOCK_REG(totals)) return false;
        const auto rest = without({totals.number("FATACUMES"), totals.number("FATBASMES")}, instalment);
        totals.set("FATACUMES", rest.billed);
        totals.set("FATBASMES", rest.withheldFrom);
        totals.post();
    }
    return true;
}

bool moveBilledInstalments(const StoredOrder& former, const StoredOrder& order) {
    return CONTAATL_SUBTRAI_PARCELA_ANTERIOR(former) && addToMonths(order);
}

void PreviewedBilling::note(const StoredOrder& order, bool isAdded) {
    const QString company = companysCnpj();
    for (const TKTBFATURA& instalment : order.KTBFATURA)
        if (isCountedFor(company, instalment))
            m_changes[keyOf(order.campCODCLIPED)] << Change{instalment, isAdded};
}

void PreviewedBilling::withhold(TmanFATURPED& order, const QList<TmanFATURPED>& replaced) {
    for (const TmanFATURPED& former : replaced) note(former, false);
    WithholdingLimit limit = readMonths(order);
    for (const auto& [instalment, isAdded] : m_changes.value(keyOf(order.campCODCLIPED))) {
        WithholdingLimit::Month& month = limit.before[monthOf(instalment)];
        month = isAdded ? WithholdingLimit::Month{cents(month.billed + instalment.PAR_VALSERCSO),
                                                  cents(month.withheldFrom + instalment.PAR_VALBASCSO)}
                        : without(month, instalment);
    }
    complete(order, limit);
    note(order, true);
}
