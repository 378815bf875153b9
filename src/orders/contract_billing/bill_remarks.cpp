#include "orders/contract_billing/bill_remarks.h"

#include "billing_tables/services/billing_services.h"
#include "billing_tables/services/contracts.h"
#include "framework/codes/dates.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "orders/calculation/amounts.h"
#include "orders/contract_billing/billed_months.h"
#include "orders/contract_billing/service_items.h"
#include "orders/record/numbering.h"
#include "orders/record/order_store.h"
#include "orders/saving/order_fields.h"
#include "parties/customers.h"

static const Table& customer = DMCONTAS.TBCONTACLI;
static Table& service = DMCONTAS.TBCONTASER;

bool wasRunAtAll(const QDate& month) {
    return firstDayOf(DMARQUIVOS.TBARQINS.text("MESREFFAT")) == month || hasContractOrderOf(month);
}

// What was billed before the first contract order is in no table.
static bool hasBilledBefore(const QDate& month) {
    return std::ranges::any_of(std::array{cadFATURPED, cadFATURHPE}, [&](TcadARQUIVO table) {
        const auto order = cursorByKey(tableOfOrders(table));
        return order->seekNearest({kFirstContractOrder}) && firstDayOf(order->text("MESREFFAT")) < month;
    });
}

// What has ended since its bill was made, as one machine does that another replaces, was charged for days of
// the new one. It wasn't where its bill knew the end already, and charged day by day.
static QString remarkOnReplaced(const QDate& first) {
    QString remark;
    forEachServiceOf(service.text("CODCLICON"), [&](const Cursor& other) {
        const QDate latest = firstDayOf(ABREFLAG(other, flg02a08ULTMESSER)), end = other.date("DATFINSER");
        const int months = qMax(1, ABREFLAG(other, flg16a17MESPAGSER).toInt());
        if (latest.isValid() && end.isValid() && end < lastDayOfMonth(latest.addMonths(months - 1)) &&
            first < latest.addMonths(months) && other.text("TIPOSERSER") == service.text("TIPOSERSER"))
            remark += QString(" DESCONTE O QUE %1 JÁ TIVER COBRADO DEPOIS DE %2.")
                          .arg(other.text("CODSERCON"), TznOBRVCL::DTOC(end));
    });
    return remark;
}

// Who leaves a month out has to take the service up again, and may forget it. Others have ended in this way:
// it is told once.
static QStringList remarkOnSuspended(const ServiceSelection& run, const BilledMonths& billed) {
    const QDate last = firstDayOf(ABREFLAG(flg02a08ULTMESSER)), first = billed.nextAfter(last);
    if (last.isNull() || first.addMonths(1) != firstDayOf(run.month) || !isChargedIn(run.month) ||
        service.text("TIPOSERSER") != run.kind || isBilledElsewhere(service))
        return {};
    return {QString("O SERVIÇO %1 NÃO É COBRADO DESDE %2: TEM 99 COMO DIA. INFORME O DIA, SE JÁ VOLTOU.")
                .arg(service.text("CODSERCON"), first.toString("MM/yyyy"))};
}

// Under a former contract, which the service has left since.
static bool hadDaysBefore(const QDate& start, const QDate& month) {
    const QString code = service.text("CODCLICON");
    const auto contract = cursorByKey(CONTACON.table);
    for (bool found = contract->seek(code); found && contract->text("CODCLICON") == code;
         found = contract->next())
        if (const QDate end = contract->date("DATRESCON"); end >= month && end < start) return true;
    return false;
}

// Who pauses begins again later. Whether the first month without a bill was still worked in, nobody knows:
// the pause may have been typed before that month was billed, or its bill deleted and made again. What has an
// end is charged in some months only. Of a part of the month only another contract tells.
static QStringList remarkOnPutOff(ServiceSelection run, const BilledMonths& billed) {
    const QDate last = firstDayOf(ABREFLAG(flg02a08ULTMESSER)), start = service.date("DATINISER");
    const QString month = std::exchange(run.month, start.toString("MM/yyyy"));
    if (last.isNull() || billed.nextAfter(last) != firstDayOf(month) ||
        (service.date("DATFINSER").isValid() && !hasLostBill(service)) ||
        !SELECIONA_SERVICOparaFATURAMENTO(run))
        return {};
    const std::optional<ChargedTime> time = chargedTime(month);
    const bool isWhole = time && time->months == 1 && time->days == service.number("DIASCON");
    if (month == run.month && (isWhole || !hadDaysBefore(start, firstDayOf(month)))) return {};
    return {
        QString(
            "O SERVIÇO %1 SÓ VOLTA EM %2, E ATÉ LÁ FICA SEM COBRANÇA. GERE O PEDIDO SEM ESSE INÍCIO, SE FOI PRESTADO.")
            .arg(service.text("CODSERCON"), TznOBRVCL::DTOC(start))};
}

// As what a meter counts, or what is only charged from a number on.
static bool wasWorthNothing(const QDate& first, const QDate& end) {
    FATURTSE.seekOrNone({service.text("CODSERCON")});
    for (QDate month = first; month < end; month = month.addMonths(1)) {
        const auto unitCost = priceOfService(month.toString("MM/yyyy"), msgSEM_MENSAGEM).unitCost;
        if (!unitCost || cents(serviceTotal(service.number("QTDITESER"), *unitCost, service.number("DIASCON"),
                                            service.number("HORASCON"))) != 0)
            return false;
    }
    return true;
}

// What begins after its month was billed, or is typed late, has days that no later bill charges. So has a
// customer who was left out of a run, as until his readjustment. What is new since then was not.
QStringList remarksOnUnbilledDays(const ServiceSelection& run, const BilledMonths& billed, bool isPreview) {
    if (service.text("DIAVECTO") == "99") return remarkOnSuspended(run, billed);
    const QDate month = firstDayOf(run.month), firstBilled = firstDayOf(ABREFLAG(flg20a26PRIMESSER));
    if (service.date("DATINISER") > month) return remarkOnPutOff(run, billed);
    const bool hasLostAll = billed.isNew() && firstBilled.isValid();
    const QDate last = hasLostAll ? QDate() : billed.lastOfService(month);
    ServiceSelection before = run;
    before.month = month.addMonths(-1).toString("MM/yyyy");
    const bool wasBilled = last.isValid() || firstBilled.isValid(),
               isNew = last.isValid() && ABREFLAG(flg16a17MESPAGSER).isEmpty();
    if (isNew || last >= month || !SELECIONA_SERVICOparaFATURAMENTO(before)) return {};
    const QDate first = last.isValid() ? billed.nextAfter(last)
                        : wasBilled    ? firstBilled
                                       : service.date("DATINISER");
    if (first.isNull() || first >= month || (last.isNull() && !hasBilledBefore(month)) ||
        wasWorthNothing(first, month))
        return {};
    // He may also have suspended it.
    return {QString("SERVIÇO %1 %2 NÃO FOI FATURADO ATÉ %3: %4. %5%6.")
                .arg(wasBilled ? "PREVISTO PARA" : "INICIADO EM", TznOBRVCL::DTOC(first), before.month,
                     service.text("CODSERCON"),
                     isPreview ? "GERE ANTES AQUELE MÊS NOVAMENTE" : "COBRE-O COM UM PEDIDO",
                     wasBilled ? ", SE FOI PRESTADO" : "") +
            (wasBilled ? QString() : remarkOnReplaced(first))};
}

// Whether this company has billed the month on the service's day.
static bool wasRunFor(const QDate& month) {
    const Table& installation = DMARQUIVOS.TBARQINS;
    const QDate latest = firstDayOf(installation.text("MESREFFAT"));
    return month < latest ||
           (month == latest && service.text("DIAVECTO") <= installation.text("DIAMENINS").mid(2));
}

QStringList remarksOnMonthBilledAgain(const QDate& month, int months, const QDate& last, bool isNamed) {
    QStringList remarks;
    const QString code = service.text("CODSERCON");
    // Nobody knows whether the deleted bill of that month had it already.
    const QDate typed = service.date("DATAINC");
    if (isNamed && wasRunFor(month) && service.isEmpty("DATINISER") && typed > lastDayOfMonth(month))
        remarks
            << QString(
                   "O SERVIÇO %1 FOI CADASTRADO EM %2 SEM INÍCIO DA COBRANÇA. INFORME-O E REFAÇA ESTE PEDIDO, SE NÃO FOI PRESTADO EM %3.")
                   .arg(code, TznOBRVCL::DTOC(typed), month.toString("MM/yyyy"));

    // Nor has it left a price, as a cancelled one does. By law a year lies before each readjustment.
    const QDate readjusted = firstDayOf(service.text("DATPRXREA")).addMonths(-12);
    const bool isInFirstYear = service.date("DATINISER").addMonths(11) >= readjusted;
    if (month < readjusted && readjusted <= last && !isInFirstYear &&
        !billsSince(month, service, true).contains(month))
        remarks << QString("O SERVIÇO %1 FOI REAJUSTADO EM %2. ACERTE NESTE PEDIDO O VALOR DE %3.")
                       .arg(code, readjusted.toString("MM/yyyy"), month.toString("MM/yyyy"));

    // Of a deleted bill nobody knows for how many months it was, and a cancelled one may have been for more.
    const QDate next = month.addMonths(months);
    const QString nextMonth = next.toString("MM/yyyy");
    if ((next < last ||
         (isNamed && wasRunFor(next) && hasContractOrderSince(next, service.text("TIPOSERSER")))) &&
        isChargedIn(nextMonth) && wasBilledByThisCompany(service) &&
        !billsSince(next, service).contains(next))
        remarks << QString("O SERVIÇO %1 TAMBÉM NÃO FOI FATURADO EM %2. GERE AQUELE MÊS, SE FOI PRESTADO.")
                       .arg(code, nextMonth);
    return remarks;
}

static double costOf(const TTKTBPEMSERePRO& item) {
    return cents(
        serviceTotal(item.PEM_QTDITEPEM, item.PEM_CUSDIGPEM, item.PEM_DIASCONPEM, item.PEM_HORASERPEM));
}

QString typedInBill(const TKTBPEMSERePRO& services) {
    QStringList typed;
    for (const auto& item : services)
        if (serviceOfItem(item.PEM_CODMATPEM) == item.PEM_CODMATPEM)
            typed << item.PEM_TBDESCRMATSER.value(0) + " (" + moneyText(costOf(item)) + ")";
    const auto isContracted = [](const auto& item) { return !item.PEM_CODMATVIN.isEmpty(); };
    return std::ranges::any_of(services, isContracted) ? typed.join(", ") : QString();
}

QString changedInBill(const StoredOrder& order) {
    const OpenTables opened(service, CONTASER.relatedTables);
    const Position ofCustomers(CONTACLI.table), ofServices(service);
    const QString code = order.campCODCLIPED;
    if (!opened || !CONTACLI.seek({code})) return {};
    QStringList changed;
    for (bool found = CONTASER.seek({code}); found && service.text("CODCLICON") == code;
         found = service.next())
        for (const auto& item : liveLines(order.KTBPEDSERVICOS)) {
            const QStringList noted = item.PEM_CODMATVIN.split('/');
            if (noted.size() != 3 || noted[0].toInt() != service.integer("NUMSEQSER")) continue;
            const QString month = QDate::fromString(noted[1] + "01", "yyyyMMdd").toString("MM/yyyy");
            const double cost = cents(costInReais(month, noted[2].toInt(), ownCostIn(month)));
            if (cost != 0 && cost != costOf(item))
                changed << QString("%1 (%2 EM VEZ DE %3)")
                               .arg(service.text("CODSERCON"), moneyText(cost), moneyText(costOf(item)));
        }
    return changed.join(", ");
}

// What was readjusted or measured since a bill was cancelled costs what it does in the months to come, and
// what was suspended or taken up again since is billed as it is today. The copy of last month's note may be
// the bill of this one.
QStringList remarksOnOtherBills(const ServiceSelection& run, const TKTBPEMSERePRO& items, bool isLate) {
    QStringList remarks;
    QSet<QString> now;  // by service and month, as all of these
    for (const auto& item : items) now << item.PEM_CODMATVIN;
    QMultiMap<QString, double> cancelled;
    QMap<QString, std::pair<int, double>> standing;  // in which order, for how much
    QMap<QString, QString> missing;
    bool hasCancelledBill = false;
    const QDate month = firstDayOf(run.month);
    const QString billedCustomer = customer.text("CODIGOCLI");
    forEachContractOrder(billedCustomer, month, [&](const Cursor& order) {
        const int number = order.integer("NUMEROPED");
        TKTBPEMSERePRO others = FATURPEM_LEITEMdePEDIDOVENDA(number, "S");
        for (auto& item : others)
            item.PEM_CODMATVIN = noteFor(billedCustomer, order.text("CODCLIPED"), item.PEM_CODMATVIN);
        const bool isReplaced = isCancelledOrder(order) && std::ranges::any_of(others, [&](const auto& item) {
                                    return now.contains(item.PEM_CODMATVIN);
                                });
        hasCancelledBill |= isReplaced;
        if (const QString typed = isReplaced ? typedInBill(others) : QString(); !typed.isEmpty())
            remarks
                << QString(
                       "A NOTA CANCELADA TAMBÉM COBRAVA O QUE FOI DIGITADO NELA: %1. DUPLIQUE-A EM LUGAR DESTA, SE AINDA VALE.")
                       .arg(typed);
        for (const auto& item : others) {
            const QString& billed = item.PEM_CODMATVIN;
            if (isCancelledOrder(order))
                cancelled.insert(billed, costOf(item));
            else
                standing[billed] = {number, costOf(item)};
            if (isReplaced && billed.contains(month.toString("/yyyyMM/")) && !now.contains(billed))
                missing[billed] = serviceOfItem(item.PEM_CODMATPEM);
        }
    });
    // What has another pay day is billed with that.
    for (bool found = CONTASER.seek({billedCustomer}); found && service.text("CODCLICON") == billedCustomer;
         found = service.next())
        if (SELECIONA_SERVICOparaFATURAMENTO({.month = run.month, .kind = run.kind}))
            missing.removeIf([](const auto& each) {
                return each.key().section('/', 0, 0).toInt() == service.integer("NUMSEQSER");
            });
    for (const auto& [billed, lost] : missing.asKeyValueRange())
        if (!standing.contains(billed))
            remarks
                << QString(
                       "O SERVIÇO %1 DA NOTA CANCELADA NÃO ESTÁ NESTA. DUPLIQUE AQUELA EM LUGAR DESTA, SE FOI PRESTADO.")
                       .arg(lost);
    // A deleted bill doesn't tell which of them had been suspended.
    if (isLate && !hasCancelledBill && items.size() > 1)
        remarks << QString("SE ALGUM SERVIÇO ESTAVA SUSPENSO EM %1, TIRE-O DESTE PEDIDO.").arg(run.month);
    QMap<int, QStringList> chargedTwice;  // by the order that does so, too
    for (const auto& item : items) {
        const QString &billed = item.PEM_CODMATVIN, code = serviceOfItem(item.PEM_CODMATPEM);
        if (hasCancelledBill && isLate && !cancelled.contains(billed))
            remarks
                << QString(
                       "O SERVIÇO %1 NÃO ESTAVA NA NOTA CANCELADA. DUPLIQUE-A EM LUGAR DESTA, SE ELE NÃO FOI PRESTADO.")
                       .arg(code);
        if (cancelled.contains(billed) && !cancelled.contains(billed, costOf(item)))
            remarks
                << QString(
                       "O SERVIÇO %1 CUSTAVA %2 NA NOTA CANCELADA, E AGORA %3. DUPLIQUE-A EM LUGAR DESTA, SE VALE O PREÇO DELA.")
                       .arg(code, moneyText(cancelled.value(billed)), moneyText(costOf(item)));
        if (!standing.contains(billed)) continue;
        const auto [number, cost] = standing[billed];
        chargedTwice[number] << code + (cost == costOf(item) ? QString()
                                                             : " (POR " + moneyText(cost) + " EM VEZ DE " +
                                                                   moneyText(costOf(item)) + ")");
    }
    for (const auto& [number, services] : chargedTwice.asKeyValueRange())
        remarks << QString("O PEDIDO %1 JÁ COBRA DESTE MÊS: %2. EXCLUA UM DELES, SE FOR O MESMO.")
                       .arg(QString::number(number), services.join(", "));
    return remarks;
}
