#include "orders/integration/issue_dates.h"

#include "billing_tables/services/contracted_services.h"
#include "framework/codes/dates.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "orders/calculation/due_dates.h"
#include "orders/integration/monthly_billing.h"
#include "orders/integration/order_locks.h"
#include "orders/integration/receivables.h"
#include "orders/record/order_store.h"
#include "orders/saving/order_save.h"

using TznOBRVCL::DTOC;

// The last day of February may stand for the 31st.
static int payDayOfContract(const StoredOrder& order, const QDate& agreed) {
    int day = agreed.day();
    const OpenTables opened(CONTASER.table);
    if (agreed != lastDayOfMonth(agreed) || !opened) return day;
    forEachServiceOf(order.campCODCLIPED, [&](const Cursor& service) {
        const QString number = service.text("NUMSEQSER") + "/";
        if (std::ranges::any_of(order.KTBPEDSERVICOS,
                                [&](const auto& line) { return line.PEM_CODMATVIN.startsWith(number); }))
            day = qMax(day, service.text("DIAVECTO").toInt());
    });
    return day;
}

QDate nextPayDayOfContract(const StoredOrder& order, const QDate& agreed, const QDate& from) {
    const int day = payDayOfContract(order, agreed);
    QDate due = agreed;
    for (int months = 1; due < from; ++months) due = dayInMonth(agreed.addMonths(months), day);
    return due;
}

static bool paysByPeriod(const PaymentCondition& terms) {
    return QStringList{"S", "Q", "M"}.contains(terms.TIPOTCP);
}

QDate baseOfReplacement(const StoredOrder& order, const QDate& former) {
    const QDate& today = order.campDATAPED;
    const auto terms = readPaymentCondition(order.campCODTCPPED);
    const bool isPaidWithFormer = order.campCONTEUDPED == "S" && terms && paysByPeriod(*terms) &&
                                  CALCULA_VENCIMENTOS(*terms, former).first() >= today;
    return isPaidWithFormer ? former : qMax(former, today);
}

static void postpone(TKTBFATURA& instalment, const QDate& due) {
    if (instalment.PAR_VECPARTXT == DTOC(instalment.PAR_VECTOPAR)) instalment.PAR_VECPARTXT = DTOC(due);
    instalment.PAR_VECTOPAR = due;
}

// Of terms with fixed days of the month, or that put the notes of a week, a fortnight or a month together, or
// of a contract with its own: the first ones after the issue. What is owed already stays due when it was, and
// so do dates that may have been typed.
static QList<QDate> nextPayDays(const StoredOrder& order, const QDate& issued) {
    const auto isFiled = [](const TKTBFATURA& each) { return !each.PAR_REFEPAR.isEmpty(); };
    if (std::ranges::any_of(order.KTBFATURA, isFiled)) return {};
    if (order.isOfContract() && order.campCODTCPPED.isEmpty())
        return {nextPayDayOfContract(order, order.KTBFATURA.first().PAR_VECTOPAR, issued)};
    const OpenTables opened(FATURTCP.table);
    const Position place(FATURTCP.table);
    const auto terms = opened ? readPaymentCondition(order.campCODTCPPED) : std::nullopt;
    if (!terms || terms->ISABREFATUTCP || order.campDBASFATPED.isNull()) return {};
    if (terms->TIPOTCP == "F" ? terms->KTBCONDTCP[0] == 0 : !paysByPeriod(*terms)) return {};
    QList<QDate> dates;
    for (QDate base = order.campDBASFATPED; dates.isEmpty() || dates.first() < issued; base = base.addDays(1))
        dates = CALCULA_VENCIMENTOS(*terms, base, issued);
    return dates;
}

void dateNote(StoredOrder& order, const QDate& issued) {
    order.campDATCONTPED = issued;
    QList<TKTBFATURA>& instalments = order.KTBFATURA;
    if (const QDate first = instalments.value(0).PAR_VECTOPAR; first.isValid() && first < issued)
        if (const QList<QDate> dates = nextPayDays(order, issued); dates.size() == instalments.size()) {
            for (qsizetype i = 0; i < dates.size(); ++i) postpone(instalments[i], dates[i]);
            order.campVECTOPED = dates.last();
        }
    if (order.campVECTOPED.isValid()) order.campVECTOPED = qMax(order.campVECTOPED, issued);
    for (TKTBFATURA& instalment : instalments)
        if (instalment.PAR_VECTOPAR.isValid() && instalment.PAR_VECTOPAR < issued)
            postpone(instalment, issued);
}

bool renewWithholding(TmanFATURPED& order) {
    if (order.ALIQPISPED + order.ALIQFINPED + order.ALIQCSOPED == 0 || isBeingPaid(*order.asLoaded))
        return true;
    const OpenTables tables(tablesOfOrderChanges());
    if (!tables || !lockCustomersAndProducts({order.campCODCLIPED}, {})) return false;
    withholdByMonthlyBilling(order, true);
    return true;
}

// Receivables may have put it off: the day of a title goes with its note alone.
static bool renewTitles(TmanFATURPED& order) {
    StoredOrder former = *order.asLoaded;
    if (order.campPREREFEPED.isEmpty() || order.campVALLIQPED == former.campVALLIQPED) return true;
    for (qsizetype i = 0; i < former.KTBFATURA.size(); ++i)
        former.KTBFATURA[i].PAR_VECTOPAR = order.KTBFATURA[i].PAR_VECTOPAR;
    return prepareReceivables(order, &former) && writeReceivables(order, &former);
}

bool writeInstalments(const TmanFATURPED& order) {
    return writeOrderColumns(order, {"VECTOPED", "VALLIQPED", "VALCOMIPED", "VALBASPISP", "VALRETPIS",
                                     "VALBASFINP", "VALRETFIN", "VALBASCSOP", "VALRETCSO"}) &&
           lockCustomersAndProducts({order.campCODCLIPED}, {}) &&
           moveBilledInstalments(*order.asLoaded, order) &&
           FATURPAR_GRAVAITEM(order.campNUMEROPED, order.KTBFATURA);
}

bool writeAmountsOfIssue(TmanFATURPED& order) {
    const StoredOrder& former = *order.asLoaded;
    const auto booked = [](const StoredOrder& of) {
        return std::tuple(of.campVALLIQPED, of.INCPISCPED, of.VALPISCPED, of.INCFINCPED, of.VALFINCPED);
    };
    const bool isBookedAnew = booked(order) != booked(former);
    if (order.KTBFATURA == former.KTBFATURA && !isBookedAnew) return true;
    const OpenTables tables(tablesOfOrderChanges());
    return tables && writeOrderColumns(order, {"INCPISCPED", "VALPISCPED", "INCFINCPED", "VALFINCPED"}) &&
           writeInstalments(order) && renewTitles(order) && (!isBookedAnew || renewAccountingEntries(order));
}
