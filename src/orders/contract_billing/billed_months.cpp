#include "orders/contract_billing/billed_months.h"

#include "billing_tables/services/contracted_services.h"
#include "billing_tables/services/contracts.h"
#include "framework/codes/dates.h"
#include "framework/state/state.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/tables/table_groups.h"
#include "framework/ui/messages.h"
#include "orders/calculation/amounts.h"
#include "orders/contract_billing/service_items.h"
#include "orders/record/item_scan.h"
#include "orders/record/order_store.h"
#include "orders/saving/order_fields.h"
#include "parties/customers.h"

static Table& customer = DMCONTAS.TBCONTACLI;
static Table& services = DMCONTAS.TBCONTASER;

static int monthsBetween(const QDate& first, const QDate& last) {
    return 12 * (last.year() - first.year()) + last.month() - first.month();
}

// The customer's record, or another company, may tell of a month that has no order here.
static const QDate kFirstNoted(2000, 1, 1);
static QDate billedByOthers() {
    const int months = ABREFLAG(flg28a30MESOUTSER).toInt();
    return months > 0 ? kFirstNoted.addMonths(months) : QDate();
}

// An earlier version has noted 0 months where a bill was made again for another period: the bills tell.
static BilledMonths::Latest latestBillOf(const Cursor& service) {
    const QDate month = firstDayOf(ABREFLAG(service, flg02a08ULTMESSER));
    const QString months = ABREFLAG(service, flg16a17MESPAGSER);
    if (months != "0" || !wasBilledByThisCompany(service)) return {month, months.toInt()};
    const OpenTables orders(FATURPED_ARQUIVOS());  // a forecast has none of them
    return {month, orders ? billsSince(month, service).value(month) : 0};
}

// Since the period before that month's: it had no earlier bill.
static bool hasBegunSince(const QDate& month, const Cursor& service) {
    const QDate start = service.date("DATINISER");
    return month.isValid() && start.isValid() && monthsBetween(start, month) < monthsOfBillingPeriod();
}

BilledMonths::BilledMonths(const QString& kind)
    : m_column(columnOfLatestMonth(kind)), m_ofCustomer(customer.text(m_column)) {
    QDate noted;
    QList<QDate> next;
    QMap<QDate, bool> isOfCycle;  // whether a month has more than first bills
    forEachServiceOf(customer.text("CODIGOCLI"), [&](const Cursor& service) {
        if (service.text("TIPOSERSER") != kind) return;
        noted = qMax(noted, firstDayOf(ABREFLAG(service, flg02a08ULTMESSER)));
        const Latest& latest = m_ofServices[service.recordNumber()] = latestBillOf(service);
        if (isBilledElsewhere(service)) return;
        m_latestHere = qMax(m_latestHere, latest.month);
        isOfCycle[latest.month] |= !hasBegunSince(latest.month, service);
        QDate& latestOfDay = m_latestOfDays[service.text("DIAVECTO")];
        latestOfDay = qMax(latestOfDay, latest.month);
        next << latest.month.addMonths(latest.months);
    });
    if (noted != firstDayOf(m_ofCustomer)) {
        for (Latest& latest : m_ofServices) latest = {firstDayOf(m_ofCustomer)};
        m_latestHere = m_latestOfCycle = firstDayOf(m_ofCustomer);
        return;
    }
    if (!isOfCycle.isEmpty() && !isOfCycle.last()) isOfCycle.remove(m_latestHere);
    if (!isOfCycle.isEmpty()) m_latestOfCycle = isOfCycle.lastKey();
    // What was not due again by then is billed no more.
    next.removeIf([&](const QDate& month) { return month <= m_latestHere; });
    if (!next.isEmpty()) m_nextHere = std::ranges::min(next);
}

QDate BilledMonths::lastOfService(const QDate& month) const {
    const QDate own = m_ofServices.value(services.recordNumber()).month, begun = services.date("DATINISER");
    // The months of one that an earlier version has billed are those of its customer.
    if (own.isValid())
        return begun >= own.addMonths(1) && ABREFLAG(flg16a17MESPAGSER).isEmpty() ? QDate() : own;
    // One that has begun within their period was billed alone.
    const QDate latest = month == m_latestHere ? m_latestOfCycle : m_latestHere;
    if (latest.isNull() || month == latest || isBilledElsewhere(services)) return {};
    // What began long before the others' last bill was rather typed anew.
    if (begun >= latest.addMonths(-2)) return {};
    // A rent may be paid in advance, and what was measured afterwards, on another day.
    const bool isOfLaterRun = month < latest && month > m_latestOfDays.value(services.text("DIAVECTO")) &&
                              (begun.isValid() || services.date("DATAINC") <= lastDayOfMonth(month));
    return isOfLaterRun ? QDate() : latest;
}

bool BilledMonths::isNew() const {
    return m_ofServices.value(services.recordNumber()).month.isNull();
}

QDate BilledMonths::nextAfter(const QDate& last) const {
    const QDate next = last.addMonths(monthsOfBillingPeriod());
    const auto [own, covered] = m_ofServices.value(services.recordNumber());
    if (last != own) return m_nextHere.isValid() ? qMin(m_nextHere, next) : next;
    return covered != 0 ? last.addMonths(covered) : next;
}

Due BilledMonths::dueIn(const QDate& month) const {
    const QDate last = lastOfService(month);
    if (last.isNull() || month >= nextAfter(last)) return Due::Now;
    const int since = monthsBetween(month, last);
    return since >= 0 && since % monthsOfBillingPeriod() == 0 ? Due::Again : Due::Later;
}

bool BilledMonths::note(const QString& month, const QMap<quint32, int>& billed) const {
    const QDate first = firstDayOf(month);
    QMap<quint32, Latest> ofServices = m_ofServices;
    for (const auto& [record, months] : billed.asKeyValueRange())
        if (Latest& latest = ofServices[record]; first >= latest.month)
            latest = {first, first == latest.month ? qMax(latest.months, months) : months};
    const QDate latestOfAll = std::ranges::max(ofServices, {}, &Latest::month).month;
    if (!writeColumn(customer, m_column, latestOfAll.toString("MM/yyyy"))) return false;
    const Position position(services);
    for (const auto& [record, latest] : ofServices.asKeyValueRange()) {
        const QString last = latest.month.toString("MM/yyyy"),
                      months = latest.months != 0 ? QString::number(latest.months) : QString();
        const bool isBilled = billed.contains(record);
        if (!services.goTo(record)) return false;
        if (!isBilled && !hasLostBill(services) && ABREFLAG(flg02a08ULTMESSER) == last) continue;
        const QDate former = m_ofServices[record].month;
        const bool isOwn =
            former == firstDayOf(ABREFLAG(flg02a08ULTMESSER)) && wasBilledByThisCompany(services);
        const QString ofOthers = isOwn || former.isNull() || billsSince(former, services).contains(former)
                                     ? QString()
                                     : QString::number(monthsBetween(kFirstNoted, former));
        if (!LOCK_REG(services)) return false;
        // What was noted as the first one may have been for a wrong month.
        const QDate before = firstDayOf(ABREFLAG(flg20a26PRIMESSER));
        const bool isFirst =
            isBilled && (before.isValid() ? latest.month < before : ABREFLAG(flg02a08ULTMESSER).isEmpty());
        // Within an edit the flags are posted with it.
        const bool isSet =
            GRAVAFLAG(flg02a08ULTMESSER, last) && GRAVAFLAG(flg16a17MESPAGSER, months) &&
            GRAVAFLAG(flg27DESFATSER, "") &&
            (!isBilled || GRAVAFLAG(flg18a19EMPPEDSER, znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO)) &&
            (!isFirst || GRAVAFLAG(flg20a26PRIMESSER, last)) &&
            (isOwn || GRAVAFLAG(flg28a30MESOUTSER, ofOthers));
        services.post();
        if (!isSet) return false;
    }
    return true;
}

QString noteOfBilledService(const QString& month, int months) {
    return QString("%1/%2/%3")
        .arg(services.integer("NUMSEQSER"))
        .arg(firstDayOf(month).toString("yyyyMM"))
        .arg(months);
}

constexpr QChar kHisOwn = '/', kAnothers = '-';

constexpr TcadARQUIVO kTablesOfOrders[] = {cadFATURPED, cadFATURHPE};

// In which another customer pays for the service; 0: none here. Another company that shares the customers may
// have an order of that number.
static int numberOfPayersOrder(const Cursor& service) {
    return wasBilledByThisCompany(service) ? ABREFLAG(service, flg09a15PEDOUTRO).toInt() : 0;
}

// None when it was deleted.
static std::unique_ptr<Cursor> payersOrder(const Cursor& service) {
    const int number = numberOfPayersOrder(service);
    if (number == 0) return {};
    for (const TcadARQUIVO table : kTablesOfOrders)
        if (auto order = cursorByKey(tableOfOrders(table)); order->seek(number)) return order;
    return {};
}

// That order, or a copy of it.
static bool isNotedBy(const Cursor& service, const StoredOrder& order) {
    if (numberOfPayersOrder(service) == order.campNUMEROPED) return true;
    const auto noted = payersOrder(service);
    return noted && markOfCopies(*noted) == order.markOfCopies();
}

// When it is gone: one that was copied from it before that.
static int payersOrderAfter(const StoredOrder& order) {
    const auto other = cursorByKey(tableOfOrders(cadFATURPED));
    int copy = order.campNUMEROPED;
    for (bool found = other->first(); found; found = other->next()) {
        if (isCancelledOrder(*other) || markOfCopies(*other) != order.markOfCopies()) continue;
        copy = other->integer("NUMEROPED");
        if (copy == order.campNUMEROPED) break;
    }
    return copy;
}

bool notePayerOfContract(TmanFATURPED& order, const StoredOrder& stored) {
    if (order.campCODCLIPED == stored.campCODCLIPED) return true;
    const QString number = QString::number(order.campNUMEROPED);
    const Position position(services);
    for (TTKTBPEMSERePRO& line : order.KTBPEDSERVICOS) {
        QString& note = line.PEM_CODMATVIN;
        const bool wasHisOwn = note.contains(kHisOwn);
        const int sequence = note.section(wasHisOwn ? kHisOwn : kAnothers, 0, 0).toInt();
        quint32 record = 0;
        forEachServiceOf(wasHisOwn ? stored.campCODCLIPED : order.campCODCLIPED, [&](const Cursor& service) {
            if (service.integer("NUMSEQSER") == sequence && (wasHisOwn || isNotedBy(service, order)))
                record = service.recordNumber();
        });
        if (wasHisOwn) note.replace(kHisOwn, kAnothers);
        if (record == 0) continue;
        if (!wasHisOwn)
            note.replace(kAnothers, kHisOwn);
        else if (!services.goTo(record) || !GRAVAFLAG(flg09a15PEDOUTRO, number))
            return false;
    }
    return true;
}

bool billsAnothersContract(const StoredOrder& order) {
    return std::ranges::any_of(order.KTBPEDSERVICOS,
                               [](const auto& line) { return line.PEM_CODMATVIN.contains(kAnothers); });
}

bool noteCopyForPayer(const TmanFATURPED& copy) {
    if (!copy.replaced || !billsAnothersContract(copy)) return true;
    const QString number = QString::number(copy.campNUMEROPED);
    const Position position(services);
    for (bool found = services.first(); found; found = services.next())
        if (numberOfPayersOrder(services) == copy.replaced->campNUMEROPED &&
            !GRAVAFLAG(flg09a15PEDOUTRO, number))
            return false;
    return true;
}

QString noteFor(const QString& contracted, const QString& payer, const QString& noted) {
    if (contracted == payer) return noted;
    return noted.contains(kAnothers) ? QString(noted).replace(kAnothers, kHisOwn) : QString(kAnothers);
}

void forEachContractOrder(const QString& code, const QDate& from,
                          const std::function<void(const Cursor& order)>& visit) {
    // Whoever pays for him may have copied that order for the months after it.
    QMap<QString, QSet<QString>> marksOf{{code, {}}};  // by customer
    forEachServiceOf(code, [&](const Cursor& service) {
        if (const auto paid = payersOrder(service)) marksOf[paid->text("CODCLIPED")] << markOfCopies(*paid);
    });
    for (const TcadARQUIVO table : kTablesOfOrders)
        for (const auto& [payer, marks] : marksOf.asKeyValueRange()) {
            const auto order = cursorByCustomer(table);
            for (bool found = order->seek(payer); found && order->text("CODCLIPED") == payer;
                 found = order->next()) {
                const QString origin = order->text("ORIGEMPED");
                const QDate month = firstDayOf(order->text("MESREFFAT"));
                if ((origin == "T" || origin == "P") && month.isValid() && month >= from &&
                    (payer == code || marks.contains(markOfCopies(*order))))
                    visit(*order);
            }
        }
}

// An earlier version has noted nothing. What was due again by the service's latest month was for no longer,
// whatever period its customer has now.
static int monthsOfFormerBill(const QDate& month, const Cursor& service) {
    const QDate latest = firstDayOf(ABREFLAG(service, flg02a08ULTMESSER));
    const int period = monthsOfBillingPeriod(), ofLatest = ABREFLAG(service, flg16a17MESPAGSER).toInt();
    if (month < latest) return qMin(period, monthsBetween(month, latest));
    return month == latest && ofLatest != 0 ? ofLatest : period;
}

struct BilledLine {
    QString noted, item;
};
struct BillHeader {
    QString month, kind, type;  // MESREFFAT, TIPOSERPED, EMITENFPED
};

// An earlier version has noted nothing in its bills. Nor has extra work, which goes with them.
static void addBills(BillsOfService& bills, const QList<BilledLine>& lines, const BillHeader& order,
                     const Cursor& service) {
    const bool isUnnoted =
        order.type != "M" && order.kind == service.text("TIPOSERSER") &&
        std::ranges::all_of(lines, [](const BilledLine& line) { return line.noted.isEmpty(); });
    const auto add = [&](const QDate& first, int months) { bills[first] = qMax(bills[first], months); };
    for (const auto& [noted, item] : lines) {
        const QStringList parts = noted.split('/');
        if (parts.size() == 3 && parts[0].toInt() == service.integer("NUMSEQSER"))
            add(QDate::fromString(parts[1] + "01", "yyyyMMdd"), parts[2].toInt());
        else if (isUnnoted && serviceOfItem(item) == service.text("CODSERCON"))
            add(firstDayOf(order.month), monthsOfFormerBill(firstDayOf(order.month), service));
    }
}

BillsOfService billsIn(const StoredOrder& order, const Cursor& service) {
    BillsOfService bills;
    QList<BilledLine> lines;
    for (const auto& line : liveLines(order.KTBPEDSERVICOS))
        lines.emplaceBack(noteFor(service.text("CODCLICON"), order.campCODCLIPED, line.PEM_CODMATVIN),
                          line.PEM_CODMATPEM);
    addBills(bills, lines, {order.campMESREFFAT, order.campTIPOSERPED, order.campEMITENFPED}, service);
    return bills;
}

BillsOfService billsSince(const QDate& month, const Cursor& service, bool areCancelled) {
    BillsOfService bills;
    const auto item = cursorByKey(DMFATURA.TBFATURPEM);  // loading the orders would take most of a run's time
    const QString code = service.text("CODCLICON");
    forEachContractOrder(code, month, [&](const Cursor& order) {
        if (isCancelledOrder(order) != areCancelled) return;
        QList<BilledLine> lines;
        forEachItem(*item, order.integer("NUMEROPED"), "S", [&](const Cursor& line) {
            lines.emplaceBack(noteFor(code, order.text("CODCLIPED"), line.text("CODMATVIN")),
                              line.text("CODMATPEM"));
        });
        addBills(bills, lines, {order.text("MESREFFAT"), order.text("TIPOSERPED"), order.text("EMITENFPED")},
                 service);
    });
    return bills;
}

bool hasLostBill(const Cursor& service) {
    return ABREFLAG(service, flg27DESFATSER) == "S";
}

// What is due is billed with the next run, and not again before its period is over.
static bool isBilledIn(const QDate& month) {
    const BilledMonths billed(services.text("TIPOSERSER"));
    const Due due = billed.dueIn(month);
    const QDate nextRun = firstDayOf(nextContractMonth()), last = billed.lastOfService(month);
    if (due != Due::Now || nextRun.isNull() || month <= nextRun) return due != Due::Later;
    const QDate first = qMax(nextRun, last.isValid() ? billed.nextAfter(last) : services.date("DATINISER"));
    return first.isNull() || monthsBetween(first, month) % monthsOfBillingPeriod() == 0;
}

double billOfService(const QString& month) {
    return isBilledIn(firstDayOf(month))
               ? cents(costInReais(month, monthsOfBillingPeriod(), ownCostIn(month)))
               : 0;
}

// Of a bill that was deleted. As long as the month has another one for that pay day, it may have been made
// without them. A cancelled one still tells what it charged.
static void addWhatWasTakenOut(const StoredOrder& order, QMap<quint32, QDate>& billed) {
    const auto isIn = [&](TcadARQUIVO table) {
        return cursorByKey(tableOfOrders(table))->seek(order.campNUMEROPED);
    };
    if (std::ranges::any_of(kTablesOfOrders, isIn)) return;
    const QDate month = firstDayOf(order.campMESREFFAT);
    QSet<QString> daysWithBill;
    QMap<quint32, QString> takenOut;  // their days
    forEachServiceOf(order.campCODCLIPED, [&](const Cursor& service) {
        if (service.text("TIPOSERSER") != order.campTIPOSERPED) return;
        if (billsSince(month, service).contains(month))
            daysWithBill << service.text("DIAVECTO");
        else if (firstDayOf(ABREFLAG(service, flg02a08ULTMESSER)) == month &&
                 !ABREFLAG(service, flg16a17MESPAGSER).isEmpty() && wasBilledByThisCompany(service))
            takenOut[service.recordNumber()] = service.text("DIAVECTO");
    });
    for (const auto& [record, day] : takenOut.asKeyValueRange())
        if (!daysWithBill.contains(day)) billed[record] = month;
}

bool BilledMonths::recount(const StoredOrder& order) {
    if (!order.isOfContract()) return true;
    const OpenTables opened(Tables{&customer, &services});
    if (!opened) return false;
    QMap<quint32, QDate> billed;
    const auto add = [&](const Cursor& service) {
        const BillsOfService bills = billsIn(order, service);
        if (!bills.isEmpty() && bills.lastKey() >= firstDayOf(ABREFLAG(service, flg02a08ULTMESSER)) &&
            wasBilledByThisCompany(service))
            billed[service.recordNumber()] = bills.lastKey();
    };
    forEachServiceOf(order.campCODCLIPED, add);
    if (!billed.isEmpty()) addWhatWasTakenOut(order, billed);
    const Position ofServices(services), ofCustomers(customer);
    if (billsAnothersContract(order)) {  // nothing else tells whose
        const QString payers = QString::number(payersOrderAfter(order));
        for (bool found = services.first(); found; found = services.next()) {
            if (!isNotedBy(services, order)) continue;
            const bool isNoted = numberOfPayersOrder(services) == order.campNUMEROPED;
            if (isNoted && !GRAVAFLAG(flg09a15PEDOUTRO, payers)) return false;
            add(services);
        }
    }
    for (const auto& [record, month] : billed.asKeyValueRange()) {
        if (!services.goTo(record)) return false;
        if (!seekByKey(customer, {services.text("CODCLICON")})) continue;
        const BillsOfService left = billsSince({}, services);
        Latest latest = left.isEmpty() ? Latest() : Latest{left.lastKey(), left.last()};
        if (const QDate ofOthers = billedByOthers(); ofOthers > latest.month) {
            latest = {ofOthers};
            if (!GRAVAFLAG(flg18a19EMPPEDSER, "")) return false;
        }
        if (!setLatestMonth(latest.month) ||
            !GRAVAFLAG(flg16a17MESPAGSER, latest.months != 0 ? QString::number(latest.months) : QString()) ||
            !GRAVAFLAG(flg27DESFATSER, left.contains(month) ? "" : "S"))
            return false;
    }
    return true;
}

// Those of its customer, and those of others that he pays for in it.
static void forEachServiceIn(const StoredOrder& order, const std::function<void(const Cursor&)>& visit) {
    forEachServiceOf(order.campCODCLIPED, visit);
    if (!billsAnothersContract(order)) return;
    const auto service = cursorByKey(services);
    for (bool found = service->first(); found; found = service->next())
        if (isNotedBy(*service, order)) visit(*service);
}

static QString textOfMonths(const QDate& first, int months) {
    const QString text = first.toString("MM/yyyy");
    return months == 1 ? text : text + " A " + first.addMonths(months - 1).toString("MM/yyyy");
}

// Why the current service has no bill for that month; empty: it has one. What replaces a cancelled note was
// due then, whatever has been agreed on since.
static QString reasonForNoBill(const QDate& month, bool isReplacement) {
    const QDate start = services.date("DATINISER");
    if (start > lastDayOfMonth(month))
        return isReplacement ? QString() : "mas ele só começa em " + start.toString("dd/MM/yyyy");
    if (!isChargedIn(month.toString("MM/yyyy"))) return "mas ele já terminou";
    if (isReplacement) return {};
    if (isBilledElsewhere(services)) return "mas agora é da empresa " + services.text("CODEMPSER");
    return services.text("DIAVECTO") == "99" ? "mas ele tem 99 como dia" : QString();
}

QStringList remarksOnMonthsOfCopy(const TmanFATURPED& copy) {
    const OpenTables opened(Tables{&customer, &services, &CONTACON.table});
    if (!opened) return {};
    const Position ofCustomers(customer), ofServices(services);
    QStringList remarks;
    QSet<int> contracted;
    forEachServiceIn(copy, [&](const Cursor& service) {
        contracted << service.integer("NUMSEQSER");
        if (!seekByKey(customer, {service.text("CODCLICON")})) return;
        const BillsOfService bills = billsIn(copy, service);
        if (bills.isEmpty() || !services.goTo(service.recordNumber())) return;
        const BillsOfService others = billsSince(bills.firstKey().addMonths(-11), service);
        for (const auto& [month, months] : bills.asKeyValueRange()) {
            const QString billed = QString("A cópia cobra o serviço %1 de %2, ")
                                       .arg(service.text("CODSERCON"), textOfMonths(month, months));
            if (const QString reason = reasonForNoBill(month, copy.replaced != nullptr); !reason.isEmpty())
                remarks << billed + reason + ".";
            for (const auto& [other, monthsOfOther] : others.asKeyValueRange())
                if (month < other.addMonths(monthsOfOther) && other < month.addMonths(months))
                    remarks << billed + QString("e outro pedido já o cobra de %1.")
                                            .arg(textOfMonths(other, monthsOfOther));
        }
    });
    if (copy.replaced) return remarks;
    for (const auto& line : liveLines(copy.KTBPEDSERVICOS))
        if (line.PEM_CODMATVIN.contains(kHisOwn) &&
            !contracted.contains(line.PEM_CODMATVIN.section(kHisOwn, 0, 0).toInt()))
            remarks << QString("A cópia cobra o serviço %1, que não está mais no contrato.")
                           .arg(serviceOfItem(line.PEM_CODMATPEM));
    return remarks;
}
