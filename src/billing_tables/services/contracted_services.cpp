#include "billing_tables/services/contracted_services.h"

#include <set>

#include "billing_tables/orders_without_note.h"
#include "billing_tables/services/billing_services.h"
#include "billing_tables/services/contracts.h"
#include "billing_tables/services/descriptions.h"
#include "billing_tables/services/work_scales.h"
#include "framework/codes/currency_quotation.h"
#include "framework/codes/dates.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/messages.h"
#include "parties/customers.h"

namespace {

Table& services = DMCONTAS.TBCONTASER;

constexpr CodeForms kShifts[] = {{u"A", u"0", u"Não se aplica"},
                                 {u"D", u"1", u"Diurno"},
                                 {u"N", u"2", u"Noturno"},
                                 {u"A", u"0", u"Tipo inválido"}};

struct Period {
    QDate first, last;
    bool operator==(const Period&) const = default;
};

std::optional<Period> wholeMonth(const QString& month) {
    if (TznOBRVCL::ISSTREMPTY(month)) return {};
    const QDate first = firstDayOf(month);
    if (!first.isValid()) return {};
    return Period{first, lastDayOfMonth(first)};
}

double costAfterStepOf(const QString& month) {
    const double base = services.number("CUSINICOR"), step = services.number("PERCORSER") * base / 100;
    return FLOAT_ROUND(base + TznDATAS::DIFERENCA_MESES(services.text("INICORSER"), month, 0) * step, 6);
}

// The cost after a step of the agreed correction, and the month of that step.
struct Correction {
    QString month;
    double cost = 0;
};
// Nothing when the stored cost is that of this month already.
std::optional<Correction> correctionFor(const QString& month) {
    const QString first = services.text("INICORSER"), last = services.text("FINCORSER"),
                  stored = services.text("ULTCORSER");
    const QDate billed = firstDayOf(month);
    if (firstDayOf(first).isNull() || month == stored) return {};
    if (billed < firstDayOf(first)) {  // a preview, or a later bill, may have gone ahead
        if (stored.isEmpty()) return {};
        return Correction{{}, services.number("CUSINICOR")};
    }
    if (billed <= firstDayOf(last)) return Correction{month, costAfterStepOf(month)};
    // The last months had no bill of their own, as those of a quarter: their steps follow, unless the price has
    // been agreed anew since.
    const double before = stored.isEmpty() ? services.number("CUSINICOR") : costAfterStepOf(stored);
    if (stored == last || qAbs(services.number("CUSUNICON") - before) > 0.0001) return {};
    return Correction{last, costAfterStepOf(last)};
}

}  // namespace

constinit const CodeDecoder<TtrgerTRADUZ> CONTASER_TRTURNOSER{kShifts, {{0, 1}, {1, 0}, {0, 2}}};

QDate rescissionOfContract() {
    const auto contract = cursorByKey(CONTACON.table);
    const bool exists = contract->seek(services.text("CODCLICON"), services.text("CODCONCLI"));
    return exists ? contract->date("DATRESCON") : QDate();
}

// Its last day; null when there is none.
static QDate endOfService() {
    const QDate end = services.date("DATFINSER"), rescission = rescissionOfContract();
    return end.isNull() || (rescission.isValid() && rescission < end) ? rescission : end;
}

// The part of the month that is charged day by day; nothing when the service is due for the whole of it.
static std::optional<Period> VERIFICA_SE_TEM_COBRANCA_PROPORCIONAL(const QString& month) {
    const std::optional<Period> whole = wholeMonth(month);
    if (!whole || services.isEmpty("CODETCSER")) return {};
    const auto isInMonth = [&](const QDate& day) { return day >= whole->first && day <= whole->last; };
    const QDate start = services.date("DATINISER"), end = endOfService();
    const Period part{isInMonth(start) ? start : whole->first, isInMonth(end) ? end : whole->last};
    if (part == whole || !CONTAETC.DBSEEK(services.text("CODETCSER")) || !isProportionalScale()) return {};
    return part;
}

static bool isInChargingPeriod(const QString& month, bool evenRescinded) {
    const std::optional<Period> whole = wholeMonth(month);
    if (!whole) return true;
    const QDate start = services.date("DATINISER");
    // A contract may also be given up before its service has begun.
    const auto isOver = [&](const QDate& end) { return end.isValid() && end < qMax(whole->first, start); };
    return !(start.isValid() && start > whole->last) && !isOver(services.date("DATFINSER")) &&
           (evenRescinded || !isOver(rescissionOfContract()));
}

bool isChargedIn(const QString& month) {
    return isInChargingPeriod(month, false);
}

bool SELECIONA_SERVICOparaFATURAMENTO(const ServiceSelection& selection) {
    if (selection.kind != "N" && services.text("TIPOSERSER") != selection.kind) return false;
    const QString day = services.text("DIAVECTO");
    if (day == "99" || day < selection.firstDay || day > selection.lastDay ||
        !isInChargingPeriod(selection.month, selection.evenRescinded))
        return false;
    return !isBilledElsewhere(services);
}

// Of the price of a month. A part never costs more than the whole.
static double chargedShareOf(const QString& month) {
    const std::optional<Period> part = VERIFICA_SE_TEM_COBRANCA_PROPORCIONAL(month);
    if (!part) return 1;
    const double agreed = services.number("DIASCON"), days = chargeableDays(part->first, part->last);
    if (days == 0) return 0;
    const Period whole = *wholeMonth(month);
    return agreed != 0 ? qMin(days / agreed, 1.0) : days / chargeableDays(whole.first, whole.last);
}

std::optional<ChargedTime> chargedTime(const QString& month, int months) {
    double charged = chargedShareOf(month);
    for (int following = 1; following < months; ++following) {
        const QString next = firstDayOf(month).addMonths(following).toString("MM/yyyy");
        if (isChargedIn(next)) charged += chargedShareOf(next);
    }
    if (charged == 0) return {};
    const double agreed = services.number("DIASCON");
    if (agreed != 0 && charged < 1) return ChargedTime{FLOAT_ROUND(agreed * charged, 3)};
    return ChargedTime{agreed, charged};
}

double correctionBaseAt(double unitCost, double formerCost, double formerBase) {
    return unitCost == 0 || formerCost == 0 ? formerBase : FLOAT_ROUND(formerBase * unitCost / formerCost, 6);
}

void setUnitCost(double unitCost) {
    services.set("CUSINICOR",
                 correctionBaseAt(unitCost, services.number("CUSUNICON"), services.number("CUSINICOR")));
    services.set("CUSUNICON", unitCost);
}

bool CORRECAO_PARCELADAdoSERVICO(const QString& month) {
    const std::optional<Correction> correction = correctionFor(month);
    if (!correction) return true;
    REGISTRA("CORRECAO_PARCELADAdoSERVICO");
    if (!LOCK_REG(services)) return false;
    services.set("CUSUNICON", correction->cost);
    services.set("ULTCORSER", correction->month);
    services.post();
    return true;
}

double ownCostIn(const QString& month) {
    const std::optional<Correction> correction = correctionFor(month);
    return correction ? correction->cost : services.number("CUSUNICON");
}

double unitCostOf(const QString& billingService, double own) {
    return own == 0 && FATURTSE.seek({billingService}) ? FATURTSE.table.number("CUSUNITSE") : own;
}

double serviceTotal(double quantity, double unitCost, double days, double hours) {
    return quantity * unitCost * (days != 0 ? days : 1) * (hours != 0 ? hours : 1);
}

CostCurrency currencyOfCost(const Cursor& service, bool isOwnCost, const QString& month) {
    const QString quoted = service.text("DTMOEDA");
    return {isOwnCost ? service.text("CODMOESER") : FATURTSE.table.text("CODMOETSE"),
            TznOBRVCL::ISSTREMPTY(quoted) || quoted == kBilledMonth ? month : quoted};
}

// What the current service costs in a bill of that month, and the currency in which that is for want of a quotation.
static std::pair<double, QString> costIn(const QString& month, double ownCost, int months = 1) {
    TznADM::znVALORdaCOTACAO = 0;
    const std::optional<ChargedTime> time = chargedTime(month, months);
    if (!time) return {};
    const double unitCost = unitCostOf(services.text("CODSERCON"), ownCost);
    const auto totalAt = [&](double price) {  // as its bill has it
        return serviceTotal(services.number("QTDITESER"), FLOAT_ROUND(time->months * price, 6), time->days,
                            services.number("HORASCON"));
    };

    if (totalAt(unitCost) == 0) return {};
    const CostCurrency currency = currencyOfCost(services, ownCost != 0, month);
    if (currency.code.isEmpty() ||
        !TznADM::ACHA_COTACAO(currency.code, currency.month, TznADM::QuotedRun::untilDeclined()))
        return {totalAt(unitCost), currency.code};
    return {totalAt(FLOAT_ROUND(unitCost * TznADM::znVALORdaCOTACAO, 6)), {}};
}

double CALCULA_CUSTO_TOTALdoSERVICO(const QString& month) {
    return costIn(month, services.number("CUSUNICON")).first;
}

double costInReais(const QString& month, int months, std::optional<double> ownCost) {
    const auto [cost, currency] = costIn(month, ownCost.value_or(services.number("CUSUNICON")), months);
    if (currency.isEmpty()) return cost;
    TznADM::QuotedRun::addWithoutValue(
        QString("Serviço %1 do Cliente %2").arg(services.text("CODSERCON"), services.text("CODCLICON")),
        currency);
    return 0;
}

void forEachServiceOf(const QString& customer, const std::function<void(const Cursor& service)>& visit) {
    const auto service = cursorBy(services, CONTASER.name());
    for (bool found = service->seek(customer); found && service->text("CODCLICON") == customer;
         found = service->next())
        visit(*service);
}

void tellOfBillsBefore(const std::function<bool(const Cursor& service)>& isCorrected) {
    std::set<std::tuple<QString, QString, QString, QString>> bills;
    const auto service = cursorBy(services, CONTASER.name());
    for (bool found = service->first(); found; found = service->next())
        if (isCorrected(*service))
            bills.emplace(service->text("CODCLICON"), service->text("TIPOSERSER"),
                          ABREFLAG(*service, flg02a08ULTMESSER), ABREFLAG(*service, flg18a19EMPPEDSER));
    if (bills.empty()) return;
    tellOfWaitingOrders(services, "O SERVIÇO COMO ERA ANTES. SE ESTAVA ERRADO, EXCLUA-OS E GERE-OS DE NOVO",
                        [&bills](const Cursor& order, const QString& company) {
                            const auto isBill = [&](const QString& by) {  // not noted by an earlier version
                                return bills.contains({order.text("CODCLIPED"), order.text("TIPOSERPED"),
                                                       order.text("MESREFFAT"), by});
                            };
                            return order.text("ORIGEMPED") == "T" && (isBill(company) || isBill({}));
                        });
}

bool isBilledElsewhere(const Cursor& service) {
    const QString company = service.text("CODEMPSER"), &atWork = znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO;
    return !company.isEmpty() && !atWork.isEmpty() && company != atWork;
}

bool wasBilledByThisCompany(const Cursor& service) {
    const QString company = ABREFLAG(service, flg18a19EMPPEDSER);
    return company.isEmpty() || company == znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO;
}

bool isSequenceShared() {
    const int sequence = services.integer("NUMSEQSER");
    int holders = 0;
    forEachServiceOf(services.text("CODCLICON"),
                     [&](const Cursor& service) { holders += service.integer("NUMSEQSER") == sequence; });
    return holders > 1;
}

bool deleteOwnDescription() {
    return isSequenceShared() || CONTADSC_EXCLUSAO(dscSERVICOdoCLIENTE);
}

const char* columnOfLatestMonth(const QString& kind) {
    return kind == "L" ? "ULTMESLCLI" : "ULTMESSCLI";
}

// For which the customer's other services of that kind were billed last; nothing when he has no others.
static std::optional<QString> latestMonthOfOthers(const QString& kind) {
    const quint32 own = services.recordNumber();
    std::optional<QString> latest;
    forEachServiceOf(services.text("CODCLICON"), [&](const Cursor& service) {
        if (service.recordNumber() == own || service.text("TIPOSERSER") != kind) return;
        const QString month = ABREFLAG(service, flg02a08ULTMESSER);
        if (!latest || firstDayOf(*latest) < firstDayOf(month)) latest = month;
    });
    return latest;
}

struct LatestBill {
    QDate month;  // the first one; null: the current service was never billed
    int months = 0;
};
static LatestBill latestBill() {
    const QString kind = services.text("TIPOSERSER");
    const Position position(CONTACLI.table);
    if (!CONTACLI.seek({services.text("CODCLICON")})) return {};
    const QDate own = firstDayOf(ABREFLAG(flg02a08ULTMESSER)),
                ofOthers = firstDayOf(latestMonthOfOthers(kind).value_or("")),
                ofCustomer = firstDayOf(CONTACLI.table.text(columnOfLatestMonth(kind)));
    const bool isOwn = ofCustomer == qMax(own, ofOthers);
    const QDate last = isOwn ? own : ofCustomer;
    if (last.isNull() || services.date("DATINISER") > lastDayOfMonth(last)) return {};
    const int covered = isOwn ? ABREFLAG(flg16a17MESPAGSER).toInt() : 0;
    return {last, covered != 0 ? covered : monthsOfBillingPeriod()};
}

QDate firstDayWithoutBill() {
    const LatestBill bill = latestBill();
    return bill.month.addMonths(bill.months);
}

BilledPeriods::BilledPeriods(const QString& customer) : m_customer(customer) {
    const OpenTables opened(services, CONTASER.relatedTables);
    if (!opened) return;
    const Position position(services);
    for (bool found = CONTASER.seek({customer}); found && services.text("CODCLICON") == customer;
         found = services.next()) {
        const auto [month, months] = latestBill();
        const QString first = month.toString("MM/yyyy");
        const std::optional<ChargedTime> time =
            month.isValid() && isChargedIn(first) ? chargedTime(first, months) : std::nullopt;
        m_bills[services.recordNumber()] = {services.text("CODSERCON"), month.addMonths(months).addDays(-1),
                                            time ? time->months * (time->days != 0 ? time->days : 1) : 0};
    }
}

void BilledPeriods::tellOfChange() const {
    const BilledPeriods now(m_customer);
    // Who comes back after months owes nothing for the rest of that in which he left.
    const QDate oldest = znGERAL.DATADIA.addMonths(-2);
    for (const auto& [record, bill] : m_bills.asKeyValueRange())
        if (bill.end > oldest && now.m_bills.value(record).time != bill.time)
            tellAfterwards(QString("O SERVIÇO %1 JÁ FOI FATURADO ATÉ %2, COM OUTRO PERÍODO DE COBRANÇA.\r\n"
                                   "Se a nota ainda vale, acerte a diferença com o cliente.\r\nCliente: %3")
                               .arg(bill.service, TznOBRVCL::DTOC(bill.end), m_customer));
}

static bool replaceLatestMonth(const QString& kind, const QString& month,
                               const std::function<bool(const QString& stored)>& isReplaced) {
    Table& customers = CONTACLI.table;
    const char* const column = columnOfLatestMonth(kind);
    const Position position(customers);
    return !seekByKey(customers, {services.text("CODCLICON")}) || !isReplaced(customers.text(column)) ||
           writeColumn(customers, column, month);
}

// One that was corrected by hand stays, and one from before the services had their own.
static bool leaveLatestMonthTo(const QString& ofOthers) {
    const QString month = ABREFLAG(flg02a08ULTMESSER);
    return firstDayOf(ofOthers) >= firstDayOf(month) ||
           replaceLatestMonth(services.text("TIPOSERSER"), ofOthers,
                              [&](const QString& stored) { return stored == month; });
}

bool setLatestMonth(const QDate& month) {
    const QString kind = services.text("TIPOSERSER");
    const QDate ofOthers = firstDayOf(latestMonthOfOthers(kind).value_or("")),
                before = qMax(ofOthers, firstDayOf(ABREFLAG(flg02a08ULTMESSER)));
    return replaceLatestMonth(kind, qMax(ofOthers, month).toString("MM/yyyy"),
                              [&](const QString& stored) { return firstDayOf(stored) == before; }) &&
           GRAVAFLAG(flg02a08ULTMESSER, month.toString("MM/yyyy"));
}

bool takeBackLatestMonth() {
    // That of his only one stays: typed again, it has been billed.
    const QString ofOthers = latestMonthOfOthers(services.text("TIPOSERSER")).value_or("");
    return ofOthers.isEmpty() || leaveLatestMonthTo(ofOthers);
}

bool takeLatestMonthTo(const QString& kind) {
    const QString month = ABREFLAG(flg02a08ULTMESSER);
    const std::optional<QString> ofOthers = latestMonthOfOthers(kind);
    return leaveLatestMonthTo(latestMonthOfOthers(services.text("TIPOSERSER")).value_or("")) &&
           replaceLatestMonth(kind, month, [&](const QString& stored) {
               return !ofOthers || qMax(firstDayOf(*ofOthers), firstDayOf(stored)) < firstDayOf(month);
           });
}
