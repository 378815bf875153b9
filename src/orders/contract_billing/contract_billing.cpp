#include "orders/contract_billing/contract_billing.h"

#include "billing_tables/billing_parameters.h"
#include "billing_tables/payment_conditions.h"
#include "billing_tables/services/billing_services.h"
#include "company/tax_data.h"
#include "framework/codes/dates.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "framework/ui/ranges.h"
#include "orders/calculation/amounts.h"
#include "orders/calculation/billing_data.h"
#include "orders/contract_billing/bill_remarks.h"
#include "orders/contract_billing/grouped_orders.h"
#include "orders/contract_billing/service_items.h"
#include "orders/contract_billing/work_in_bill.h"
#include "orders/integration/fiscal_book.h"
#include "orders/integration/order_locks.h"
#include "orders/integration/order_stock.h"
#include "orders/integration/receivables.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/order_store.h"
#include "orders/saving/order_fields.h"
#include "orders/saving/order_save.h"
#include "orders/saving/proposals.h"
#include "orders/saving/waiting_orders.h"
#include "parties/collaborators.h"
#include "parties/customers.h"
#include "parties/places/municipalities.h"

namespace {

Table& customer = DMCONTAS.TBCONTACLI;
Table& service = DMCONTAS.TBCONTASER;
constexpr int kNumberInPreview = 9'000'000;

}  // namespace

// All that a customer is billed for.
struct ContractBilling::Bill {
    TmanFATURPED header;  // as his orders begin
    BilledMonths billed;  // before this run
    QList<BillDraft> drafts = {};
    QStringList notes = {};
};

Tables tablesOfContractBilling() {
    return tablesOfOrderChanges() << &DMCONTAS.TBCONTACON << &DMCONTAS.TBCONTADSC << &DMCONTAS.TBCONTAETC;
}

ContractBilling::ContractBilling(const ContractRun& run, const TmanFATURPED& defaults)
    : m_run(run),
      m_wasMonthBeforeRun(wasRunAtAll(firstDayOf(run.services.month).addMonths(-1))),
      m_model(defaults) {
    FATURPED_PREPVAR(m_model, fmINCLUSAO);
    TinsFISCAIS taxes;
    if (taxes.LE_DADOSFISCAIS()) m_model.campCODSERPED = taxes.RECISSINS;
    m_model.campREGITRIPED = currentRegime();
    m_model.campORIGEMPED = "T";
    m_model.campGRANFEPED = "N";
    m_model.campMESREFFAT = run.services.month;
    m_model.campDATCONTPED = m_model.campDBASFATPED = run.issueDate;
    m_model.campNUMEROPED = kNumberInPreview;
    m_model.campTIPOSERPED = run.services.kind;
    m_model.campNOMENATPED = run.services.kind == "L" ? "RECIBO DE LOCAÇÃO" : "PRESTAÇÃO DE SERVIÇO";
}

// Who is billed

bool ContractBilling::isSelected() const {
    return SELECIONA_STRINGnoINTERVALO(customer.text("CODIGOCLI"), m_run.firstCustomer, m_run.lastCustomer);
}

bool ContractBilling::isForOneCustomer() const {
    return !m_run.firstCustomer.isEmpty() && m_run.firstCustomer == m_run.lastCustomer;
}

// `isMeant`: a single customer would be named for nothing else. A range may as well be a run that was interrupted.
bool ContractBilling::billsAgain(bool isMeant) {
    if (m_run.firstCustomer.isEmpty()) return false;
    if (isMeant) return true;
    if (!m_billsAgain)
        m_billsAgain = SIM_NAO(
            "Entre os serviços selecionados há os que já foram faturados neste mês.\r\n"
            "Eles deverão ser faturados NOVAMENTE, além dos que faltam ?\r\nPrimeiro cliente: " +
                customer.text("CODIGOCLI"),
            "N_Fatura novamente ?");
    return *m_billsAgain;
}

ContractBilling::Result ContractBilling::PREP_CONTACLIparaEMISSAOdosCONTRATOS(TmanFATURPED& header) const {
    const QString code = customer.text("CODIGOCLI");
    REGISTRA("PREP_CONTACLIparaEMISSAOdosCONTRATOS - Cliente: " + code);
    // Who has left is told once, in the first month that he isn't billed for: it may be his last one. What he
    // pays on a later day of the month he owes, too.
    const bool isInactive = customer.text("SITUATICLI") == "N";
    const QDate latest = isInactive ? BilledMonths(m_run.services.kind).latestHere() : QDate(),
                month = firstDayOf(m_run.services.month);
    ServiceSelection before = m_run.services;
    before.month = month.addMonths(-1).toString("MM/yyyy");
    const bool isTold =
        !isInactive || (latest == month    ? hasServicesToBill(m_run.services)
                        : latest.isValid() ? latest.addMonths(monthsOfBillingPeriod()) == month
                                           : !hasServiceInMonth(before));
    const auto whyNotBilled = [&](const char* entry) {
        return isSelected() && isTold && hasServiceInMonth(m_run.services)
                   ? QString("TEM SERVIÇOS NESTE MÊS, MAS %1. NÃO FOI FATURADO.").arg(entry)
                   : QString();
    };
    if (ABREFLAG(flg12TIPEMICLI) == "R")
        return Refusal{Exclusion::ReceiptsOnly,
                       whyNotBilled("O SEU CADASTRO DIZ QUE EMITE \"RECIBO DE SERVIÇO\"")};
    if (!CONTAMUN.seek({customer.text("CIDADECLI"), customer.text("ESTADOCLI")}))
        return Refusal{Exclusion::NoMunicipality,
                       "MUNICÍPIO DO ENDEREÇO PRINCIPAL INEXISTENTE NA TABELA DE MUNICÍPIOS."};
    if (CONTAMUN.table.isEmpty("CODIBGEMUN"))
        return Refusal{Exclusion::NoMunicipality,
                       "AINDA NÃO FOI INFORMADO O CÓDIGO DO IBGE PARA O MUNICÍPIO DO CLIENTE: " +
                           CONTAMUN.table.text("CIDADEMUN")};
    if (isInactive) return Refusal{Exclusion::Inactive, whyNotBilled("ESTÁ INATIVO")};
    if (ABREFLAG(flg06PERCONCLI) == "N")
        return Refusal{Exclusion::NoContract,
                       whyNotBilled("A COBRANÇA POR CONTRATO DO SEU CADASTRO É \"NÃO TEM\"")};
    if (!isSelected()) return Refusal{Exclusion::NotSelected};

    header.campCODCLIPED = code;
    followCustomersState(header, header);
    header.campMUNPREPED = CONTAMUN.table.text("CODZUNOMUN");
    header.campCODTCPPED = customer.text("CODTCPCLI");
    PED_DEFAULTparaPADROESdoCADASTROdeCLIENTES(header);
    if (FATURVEN.seek({header.campCODVENPED})) header.campCOMIVENPED = FATURVEN.table.number("COMISVEN");
    return {};
}

// His services

bool ContractBilling::takesOverdueService() {
    if (m_overdue == Overdue::TakeAll || m_overdue == Overdue::LeaveAll) return m_overdue == Overdue::TakeAll;
    const bool takes = SIM_NAO(
        "   A data do próximo reajuste do Serviço/cliente já esta vencida.\r\n"
        "O clientes poderá Não ser selecionado para esta emissão. \r\nCliente: " +
            customer.text("CODIGOCLI") + "\r\nServiço: " + service.text("CODSERCON") +
            "\r\nPróximo reajuste: " + service.text("DATPRXREA"),
        "N_Considera este cliente ?");
    if (m_overdue == Overdue::Unasked) {
        const bool isForAll = SIM_NAO(QString("   Para os próximos Clientes que tenham serviços vencidos\r\n"
                                              "também %1 deverão ser considerados para o faturamento sem\r\n"
                                              "esta confirmação individual ? ")
                                          .arg(takes ? "JÁ" : "NÃO"),
                                      takes ? "N_SIM para todos ?" : "N_NAO para todos ?");
        m_overdue = !isForAll ? Overdue::AskEach : takes ? Overdue::TakeAll : Overdue::LeaveAll;
    }
    return takes;
}

// A city taxes a note as a whole.
TaxOfCity ContractBilling::takeServiceTax(TmanFATURPED& order) const {
    takeServicePlace(order);
    return m_run.services.kind == "L" ? TaxOfCity() : taxOfService(order);
}

// With whose services it is billed. A discount that is more than those of its own day goes with the services
// that cost the most.
QString ContractBilling::payDayOfService(const Bill& bill) const {
    const auto price = [] {
        return service.number("QTDITESER") *
               unitCostOf(service.text("CODSERCON"), service.number("CUSUNICON"));
    };
    const auto tax = [&] {
        FATURTSE.seekOrNone({service.text("CODSERCON")});
        TmanFATURPED order = bill.header;
        return takeServiceTax(order);
    };
    const QString own = service.text("DIAVECTO"), code = service.text("CODCLICON");
    const double discount = -price();
    if (discount <= 0) return own;
    const TaxOfCity ofDiscount = tax();
    QMap<QString, double> billed;  // by day
    const Position position(service);
    for (bool found = CONTASER.seek({code}); found && service.text("CODCLICON") == code;
         found = service.next())
        if (SELECIONA_SERVICOparaFATURAMENTO({.month = m_run.services.month, .kind = m_run.services.kind}) &&
            price() > 0 && tax() == ofDiscount)
            billed[service.text("DIAVECTO")] += price();
    const auto most = std::ranges::max_element(billed);
    const bool isBorneElsewhere = billed.value(own) < discount && most != billed.end() && *most >= discount;
    return isBorneElsewhere ? most.key() : own;
}

BillDraft& ContractBilling::draftForService(Bill& bill) const {
    TmanFATURPED order = bill.header;
    const TaxOfCity tax = takeServiceTax(order);
    const auto same = std::ranges::find_if(bill.drafts, [&](const BillDraft& each) {
        return each.tax == tax && each.order.KTBPEDSERVICOS.size() < KMAXIMOdeITENS;
    });
    BillDraft& draft = same != bill.drafts.end() ? *same : bill.drafts.emplaceBack(order, tax);
    if (SELECIONA_SERVICOparaFATURAMENTO(m_run.services)) {
        draft.dueDay = service.text("DIAVECTO").toInt();
        draft.isDueInMonth = service.text("MESVECTO") == "S";
        if (!service.isEmpty("CODTCPSER")) draft.order.campCODTCPPED = service.text("CODTCPSER");
    }
    return draft;
}

// How many months a bill is for: that of an earlier month has those of the cancelled one, and ends where the
// next one begins, or has begun, unless the service has had no other.
static int monthsOfBill(const QDate& month, const QDate& last, bool isOnlyOne) {
    if (month >= last) return monthsOfBillingPeriod();
    const BillsOfService bills = billsSince(month, service);
    const int period = billsSince(month, service, true).value(month, monthsOfBillingPeriod());
    if (isOnlyOne) return period;
    int months = 1;
    while (months < period && month.addMonths(months) < last && !bills.contains(month.addMonths(months)))
        ++months;
    return months;
}

ContractBilling::Result ContractBilling::addService(Bill& bill) {
    const QString &month = m_run.services.month, code = service.text("CODSERCON");
    const QDate first = firstDayOf(month), last = bill.billed.lastOfService(first);
    const int months = monthsOfBill(first, last, hasLostOnlyBill(bill));
    const std::optional<ChargedTime> time = chargedTime(month, months);
    if (!time) return {};
    const QDate readjustment = firstDayOf(service.text("DATPRXREA"));
    if (readjustment.isValid() && readjustment <= first && !takesOverdueService())
        return Refusal{Exclusion::Overdue, QString("REAJUSTE VENCIDO EM %1, CLIENTE NÃO FOI FATURADO: %2")
                                               .arg(service.text("DATPRXREA"), code)};
    if (!FATURTSE.seek({code}))
        return Refusal{Exclusion::Other,
                       "SERVIÇO DO CLIENTE INEXISTENTE NA TABELA DE SERVIÇOS PARA FATURAMENTO: " + code};
    // An earlier month is billed again at its own price, which must not become that of the months to come.
    if (first >= last && !CORRECAO_PARCELADAdoSERVICO(month))
        return Refusal{Exclusion::Other, "SERVIÇO DO CLIENTE EM USO POR OUTRA ESTAÇÃO: " + code};
    const ServicePrice price = priceOfService(month);
    if (!price.unitCost)
        return Refusal{Exclusion::NoQuotation,
                       "SERVIÇO INFORMADO EM MOEDA SEM A COTAÇÃO CORRESPONDENTE: " + price.quotation};
    const double unitCost = FLOAT_ROUND(*price.unitCost * time->months, 6);
    if (cents(serviceTotal(service.number("QTDITESER"), unitCost, time->days, service.number("HORASCON"))) ==
        0) {
        // Who has counted none of what he charges has said so.
        if (service.number("QTDITESER") == 0 || unitCostOf(code, ownCostIn(month)) == 0)
            bill.notes << "SERVIÇO SEM VALOR, NÃO FOI FATURADO: " + code;
        return {};
    }

    BillDraft& draft = draftForService(bill);
    addServiceItem(draft.order, unitCost, time->days, months);
    proposeWithholdings(draft.order, draft.order.KTBPEDSERVICOS.last());
    draft.services[service.recordNumber()] = months;
    bill.notes += remarksOnMonthBilledAgain(first, months, last, isForOneCustomer());
    return {};
}

// Whoever runs the month again after that may want what the cancelled note had, though it is due no more.
bool ContractBilling::hasCancelledOrder(const QString& code) const {
    bool isFound = false;
    forEachContractOrder(code, firstDayOf(m_run.services.month), [&](const Cursor& order) {
        isFound |= isCancelledOrder(order) && order.text("MESREFFAT") == m_run.services.month &&
                   order.text("TIPOSERPED") == m_run.services.kind;
    });
    return isFound;
}

static bool hadCancelledBill(const QDate& month) {
    return billsSince(month, service, true).contains(month);
}

// Of a service of somebody who is named. Those of his other services tell nothing about it then.
bool ContractBilling::hasLostOnlyBill(const Bill& bill) const {
    if (m_run.firstCustomer.isEmpty() || !bill.billed.isNew()) return false;
    const QDate month = firstDayOf(m_run.services.month);
    return hadCancelledBill(month) || firstDayOf(ABREFLAG(flg20a26PRIMESSER)) == month ||
           (hasLostBill(service) && bill.billed.dueIn(month) == Due::Again);
}

// For customers who are named the orders tell: one may have been deleted or cancelled since, and they may have
// had another period. They know nothing of a service that was typed again since, or of a month that was
// corrected by hand.
Due ContractBilling::dueOfService(const Bill& bill) const {
    const QDate month = firstDayOf(m_run.services.month),
                latest = qMin(bill.billed.lastOfService(month), firstDayOf(ABREFLAG(flg02a08ULTMESSER)));
    const bool wasBilled = !ABREFLAG(flg16a17MESPAGSER).isEmpty() && wasBilledByThisCompany(service);
    if (m_run.firstCustomer.isEmpty() || month > latest || !wasBilled)
        return hasLostOnlyBill(bill) ? Due::Now : bill.billed.dueIn(month);
    const BillsOfService bills = billsSince(month.addMonths(-11), service);
    if (bills.contains(month)) return Due::Again;
    const auto includesMonth = [&](const auto& each) {
        return each.first < month && month < each.first.addMonths(each.second);
    };
    return !hadCancelledBill(month) && std::ranges::any_of(bills.asKeyValueRange(), includesMonth)
               ? Due::Later
               : Due::Now;
}

// What it had may have ended, or been suspended since, and be due no more.
static bool hasDeletedBill(const ServiceSelection& run, const QString& code) {
    bool isFound = false;
    forEachServiceOf(code, [&](const Cursor& each) {
        isFound |= each.text("TIPOSERSER") == run.kind && hasLostBill(each);
    });
    return isFound;
}

// Without a first day a service has begun with its first bill, as long as that stands: it may have been for
// a wrong month.
static bool hasBegunWithLaterBill(const QDate& month) {
    const QDate first = firstDayOf(ABREFLAG(flg20a26PRIMESSER));
    return month < first && service.isEmpty("DATINISER") && wasBilledByThisCompany(service) &&
           billsSince(first, service).contains(first);
}

// Told in the month of the bill that he gets no more: those who have left only grow in number.
static bool isRescissionTold(const QDate& month, const BilledMonths& billed) {
    const QDate last = billed.isNew() ? QDate() : billed.lastOfService(month),
                next = last.isValid() ? billed.nextAfter(last)
                                      : lastDayOfMonth(rescissionOfContract()).addDays(1);
    return lastDayOfMonth(qMax(next, service.date("DATINISER"))) == lastDayOfMonth(month);
}

// A new service that waits for the others.
static QStringList remarksOnLaterBill(const ContractRun& run, const BilledMonths& billed) {
    const QDate month = firstDayOf(run.services.month), last = billed.lastOfService(month),
                typed = service.date("DATAINC");
    // What waits for next year would be told each month.
    const bool wasToldBefore = typed.isValid() && typed < run.issueDate.addMonths(-1);
    if (!billed.isNew() || last >= month || wasToldBefore) return {};
    const QString next = billed.nextAfter(last).toString("MM/yyyy");
    return {
        QString(
            isChargedIn(next)
                ? "O SERVIÇO %1 SERÁ FATURADO EM %2, COM OS OUTROS DO CLIENTE. PARA COBRÁ-LO JÁ, INFORME 01/%3 COMO INÍCIO DA COBRANÇA."
                : "O SERVIÇO %1 TERMINA ANTES DA PRÓXIMA NOTA DO CLIENTE, DE %2. PARA COBRÁ-LO, INFORME 01/%3 COMO INÍCIO DA COBRANÇA.")
            .arg(service.text("CODSERCON"), next, run.services.month)};
}

ContractBilling::Result ContractBilling::PREPARA_SERVICOSdoCLIENTE(Bill& bill) {
    const QString code = bill.header.campCODCLIPED;
    const ServiceSelection &run = m_run.services,
                           ofAnyDay{.month = run.month, .kind = run.kind, .evenRescinded = true};
    QList<std::pair<quint32, Due>> due, begunLater;
    QMap<QDate, QStringList> rescinded;
    bool isClear = true;
    for (bool found = CONTASER.seek({code}); found && service.text("CODCLICON") == code;
         found = service.next()) {
        if (m_wasMonthBeforeRun || !wasBilledByThisCompany(service))
            bill.notes += remarksOnUnbilledDays(run, bill.billed, m_run.isPreview);
        if (!SELECIONA_SERVICOparaFATURAMENTO(ofAnyDay) ||
            !SELECIONA_STRINGnoINTERVALO(payDayOfService(bill), run.firstDay, run.lastDay))
            continue;
        if (!isChargedIn(m_run.services.month)) {
            if (isRescissionTold(firstDayOf(run.month), bill.billed))
                rescinded[rescissionOfContract()] << service.text("CODSERCON");
        } else if (const Due when = dueOfService(bill); when != Due::Later) {
            isClear &= when == Due::Now || wasBilledByThisCompany(service);
            (hasBegunWithLaterBill(firstDayOf(run.month)) ? begunLater : due)
                .emplaceBack(service.recordNumber(), when);
        } else {
            bill.notes += remarksOnLaterBill(m_run, bill.billed);
        }
    }
    for (const auto& [end, services] : rescinded.asKeyValueRange())
        bill.notes << QString("SERVIÇO DE CONTRATO RESCINDIDO EM %1, NÃO FOI FATURADO: %2")
                          .arg(TznOBRVCL::DTOC(end), services.join(", "));
    // Who has nothing else in that month is billed for them.
    if (due.isEmpty()) due.swap(begunLater);
    for (const auto& [record, when] : std::as_const(begunLater))
        if (service.goTo(record))
            bill.notes
                << QString(
                       "O SERVIÇO %1 É FATURADO DESDE %2. INFORME O INÍCIO DA COBRANÇA, SE FOI PRESTADO EM %3.")
                       .arg(service.text("CODSERCON"), ABREFLAG(flg20a26PRIMESSER), run.month);
    const auto again = std::ranges::count(due, Due::Again, &std::pair<quint32, Due>::second);
    // Who is named may as well have extra work that came after his bill.
    const bool isMeant = isForOneCustomer() && isClear && again == due.size() && !hasCancelledOrder(code) &&
                         !hasDeletedBill(m_run.services, code) && waitingOrders(m_run.services).isEmpty();
    if (again > 0 && !billsAgain(isMeant)) {
        // The note beside theirs may have been deleted alone.
        if (again == due.size() && isForOneCustomer()) {
            for (const auto& [record, when] : std::as_const(due)) {
                if (!service.goTo(record)) continue;
                FATURTSE.seekOrNone({service.text("CODSERCON")});
                draftForService(bill).isBilled = true;
            }
            if (!bill.drafts.isEmpty()) return {};
        }
        due.removeIf([](const auto& found) { return found.second == Due::Again; });
        if (due.isEmpty()) return Refusal{Exclusion::AlreadyBilled};
    }
    for (const auto& [record, when] : std::as_const(due))
        if (service.goTo(record))
            if (Result refusal = addService(bill)) return refusal;
    if (bill.drafts.isEmpty()) return Refusal{Exclusion::NoService};
    TKTBPEMSERePRO items;
    for (const BillDraft& draft : std::as_const(bill.drafts)) items += draft.order.KTBPEDSERVICOS;
    const QDate month = firstDayOf(run.month);
    const bool isLate = std::ranges::any_of(due, [&](const auto& found) {
        return service.goTo(found.first) && bill.billed.lastOfService(month) > month;
    });
    bill.notes += remarksOnOtherBills(run, items, isLate);
    return {};
}

// His orders

QDate ContractBilling::firstDueDate(const BillDraft& draft) const {
    const QDate month = firstDayOf(m_run.services.month);
    // From there the terms count their fixed days.
    if (!draft.order.campCODTCPPED.isEmpty()) return qMax(month, m_run.issueDate.addDays(-1));
    for (QDate in = draft.isDueInMonth ? month : month.addMonths(1);; in = in.addMonths(1))
        if (const QDate due = dayInMonth(in, qMax(1, draft.dueDay)); due >= m_run.issueDate) return due;
}

static bool isOfSameContract(const TTKTBPEMSERePRO& item, const TTKTBPEMSERePRO& cancelled) {
    const auto contracted = [](const auto& each) { return each.PEM_CODMATVIN.section('/', 0, 0); };
    return !contracted(item).isEmpty() && contracted(item) == contracted(cancelled);
}
static bool isForSameService(const TTKTBPEMSERePRO& item, const TTKTBPEMSERePRO& cancelled) {
    return serviceOfItem(item.PEM_CODMATPEM) == serviceOfItem(cancelled.PEM_CODMATPEM);
}

// Under which the customer has paid the cancelled note that it replaces. That may have been cancelled because
// of its contract, which was typed anew. But his other site has a note of its own, with the same service:
// `notes` are all that are billed together, and the first ones have their references already.
static QString referenceOfPaid(const TmanFATURPED& order, const QList<const TmanFATURPED*>& notes) {
    QString ofSame, ofAlike;
    forEachContractOrder(order.campCODCLIPED, firstDayOf(order.campMESREFFAT), [&](const Cursor& other) {
        TmanFATURPED cancelled;
        if (!isCancelledOrder(other) || other.text("MESREFFAT") != order.campMESREFFAT ||
            !loadOrder(cancelled, other.integer("NUMEROPED")) ||
            cancelled.campCODCLIPED != order.campCODCLIPED)
            return;
        const QString paid = referenceOfPayments(cancelled);
        const auto shares = [&](const TmanFATURPED& note, auto isAlike) {
            return std::ranges::find_first_of(note.KTBPEDSERVICOS, cancelled.KTBPEDSERVICOS, isAlike) !=
                   note.KTBPEDSERVICOS.end();
        };
        const auto paysAnother = [&](const TmanFATURPED* note) {
            const QString& city = note->campMUNPREPED;
            return note != &order && (note->campPREREFEPED == paid ||
                                      (city == cancelled.campMUNPREPED && city != order.campMUNPREPED &&
                                       shares(*note, isForSameService)));
        };
        const bool isSame = shares(order, isOfSameContract);
        const bool isAlike =
            ofAlike.isEmpty() && shares(order, isForSameService) && std::ranges::none_of(notes, paysAnother);
        if ((isSame || isAlike) && Advance(order.campCODCLIPED, paid).received() != 0)
            (isSame ? ofSame : ofAlike) = paid;
    });
    return ofSame.isEmpty() ? ofAlike : ofSame;
}

ContractBilling::Result ContractBilling::complete(BillDraft& draft, const Bill& bill) const {
    TmanFATURPED& order = draft.order;
    order.campEMITDUPPED = IDENTIFICA_EMISSAO_DUPLICATA(ABREFLAG(flg31SEREMIDUP), order.campCODCCCPED);
    if (!hasRoomForAll(order))
        return Refusal{Exclusion::Other,
                       "O PEDIDO TERIA MAIS DE 100 ITENS OU DE 99 LINHAS DE OBSERVAÇÕES. NÃO FOI GERADO."};

    if (!FATURPED_COMPLEMENTA_KMENS(order)) return Refusal{Exclusion::NoService};
    const auto terms = readPaymentCondition(order.campCODTCPPED);
    if (terms) order.campINFOPAGPED = terms->INFOPAGTCP;
    renewAccountingEvent(order);
    computeBill(order);
    // What they reduce has a bill for these months already, or none yet.
    const auto isCharged = [](const auto& line) { return line.PEM_VALITEPEM > 0; };
    if (order.campVALLIQPED < 0 && bill.drafts.size() == 1 &&
        std::ranges::none_of(order.KTBPEDSERVICOS, isCharged))
        return Refusal{
            Exclusion::Other,
            QString(
                "SÓ HÁ DESCONTOS PARA FATURAR. O PEDIDO NÃO FOI GERADO. SE AINDA VALEM, DÊ OS DE %1 COM UM PEDIDO \"CONTRATO\" DE VALOR NEGATIVO, QUE VAI COM A PRÓXIMA NOTA.")
                .arg(m_run.services.month)};
    if (order.campVALLIQPED < 0) {
        QStringList discounts;
        for (const auto& line : std::as_const(order.KTBPEDSERVICOS))
            if (line.PEM_VALITEPEM < 0 && !line.PEM_CODMATVIN.isEmpty())
                discounts << serviceOfItem(line.PEM_CODMATPEM);
        return Refusal{
            Exclusion::Other,
            QString(
                "O VALOR LÍQUIDO DA NOTA SERIA NEGATIVO. O PEDIDO NÃO FOI GERADO. UM DESCONTO PRECISA DO MESMO \"CÓDIGO DO SERVIÇO NO MUNICÍPIO\" QUE O SERVIÇO QUE ELE REDUZ: %1.")
                .arg(discounts.join(", "))};
    }
    if (znGERAL.IS_I_CONTAS) {
        QList<const TmanFATURPED*> notes;
        for (const BillDraft& each : bill.drafts) notes << &each.order;
        order.campPREREFEPED = referenceOfPaid(order, notes);
    }
    noteContributions(order);
    // Extra work stays where somebody has said that it was done, also in the copy of a cancelled note.
    const bool hasTypedPlace = wasTyped(order.campINFORMADOS, Proposed::Municipality);
    noteWhatWasTyped(order);
    if (hasTypedPlace) order.campINFORMADOS[int(Proposed::Municipality)] = kTyped;
    showTotalsInTestMode(order);
    const QDate due = firstDueDate(draft);
    // A copy, or other terms, find the pay day of the month there.
    if (terms && terms->TIPOTCP == "F") order.campDBASFATPED = due.addDays(1);
    order.KTBFATURA = {{.PAR_VECTOPAR = due, .PAR_VECPARTXT = {}, .PAR_REFEPAR = {}}};
    if (!PED_CALCULA_FATURAMENTO(ftEMISSAO, order))
        return Refusal{Exclusion::Other,
                       "VENCIMENTO DA 1a. PARCELA NÃO FOI CONFIRMADO. O PEDIDO NÃO FOI GERADO."};
    return {};
}

static QString noteOfWaiting(const QList<TmanFATURPED>& orders) {
    QStringList numbers;
    for (const TmanFATURPED& order : orders) numbers << QString::number(order.campNUMEROPED);
    return "PEDIDOS DO TIPO CONTRATO QUE CONTINUAM SEM FATURAR: " + numbers.join(", ") +
           ". PARA COBRÁ-LOS SEM O CONTRATO, MUDE O TIPO DO PEDIDO PARA \"EMITE NF\".";
}

ContractBilling::Result ContractBilling::NFeS_PESQUISA_PEDIDOSparaCONTRATOS(Bill& bill) {
    REGISTRA("NFeS_PESQUISA_PEDIDOSparaCONTRATOS");
    groupWaitingOrders(m_run.services, bill.header, bill.drafts, bill.notes);
    QList<TmanFATURPED> waiting;
    for (const BillDraft& draft : std::as_const(bill.drafts))
        if (draft.isBilled) waiting += draft.grouped;
    bill.drafts.removeIf([](const BillDraft& draft) { return draft.isBilled; });
    if (bill.drafts.isEmpty()) return Refusal{Exclusion::AlreadyBilled};
    if (!waiting.isEmpty()) bill.notes << noteOfWaiting(waiting);
    // Whoever needs several gets them each month, and they would hide what the run has left out.
    if (m_run.isPreview && bill.drafts.size() > 1)
        bill.notes
            << QString(
                   "SERVIÇOS COM OUTRO CÓDIGO, MUNICÍPIO, ISS OU VENDEDOR, OU QUE NÃO CABEM EM UMA NOTA: %1 NOTAS.")
                   .arg(bill.drafts.size());
    for (BillDraft& draft : bill.drafts) {
        if (Result refusal = complete(draft, bill)) return refusal;
        const QString warning = warningOfMissingEvent(draft.order);
        if (!warning.isEmpty()) bill.notes << warning;
    }
    return {};
}

// Inside a group of changes.
bool ContractBilling::write(Bill& bill) const {
    const QString& code = bill.header.campCODCLIPED;
    QList<const StoredOrder*> orders;
    if (!lockCounters()) return false;
    for (const BillDraft& draft : std::as_const(bill.drafts)) {
        orders << &draft.order;
        for (const TmanFATURPED& grouped : draft.grouped) {
            if (!lockUnchanged(grouped) || !isFreeOfContractOrder(grouped.campNUMEROPED)) return false;
            orders << &grouped;
        }
    }
    if (!lockAllOf(orders) || !CONTACLI.seek({code})) return false;
    if (BilledMonths(m_run.services.kind) != bill.billed)
        return refuse("O CLIENTE ACABA DE SER FATURADO POR OUTRA ESTAÇÃO: " + code);
    QMap<quint32, int> billed;
    for (BillDraft& draft : bill.drafts) {
        draft.order.campNUMEROPED = DocumentNumbers(NumberSeries::ContractOrders).draw();
        if (draft.order.campNUMEROPED == 0) return false;
        billed.insert(draft.services);
    }
    if (!bill.billed.note(m_run.services.month, billed) ||
        !writeColumn(customer, "ULTFATCLI", bill.drafts.last().order.campVALCONTPED))
        return false;

    return std::ranges::all_of(bill.drafts, [](BillDraft& draft) {
        TmanFATURPED& order = draft.order;
        return std::ranges::all_of(draft.grouped,
                                   [&](const auto& grouped) { return markAsGrouped(grouped, order); }) &&
               reserveProducts(order) && CONTAATL_SOMA_PARCELASdoPEDIDO(order) &&
               prepareReceivables(order, nullptr) && FATURPED_ATUALIZA1PARTE(order) &&
               (order.campPREREFEPED.isEmpty() || writeReceivables(order, nullptr)) &&
               logAccountingEntries(order);
    });
}

ContractBilling::Result ContractBilling::record(Bill& bill) {
    if (m_run.isPreview) {
        for (BillDraft& draft : bill.drafts) m_previewed.withhold(draft.order, draft.grouped);
        return {};
    }
    try {
        if (!allOrNothing([&] { return write(bill); }))
            return Refusal{Exclusion::Other,
                           "O PEDIDO NÃO FOI GRAVADO: DADOS EM USO OU ALTERADOS POR OUTRA ESTAÇÃO."};
    } catch (const TableError& error) {
        // One customer's mistake must not keep the others from being billed.
        if (error.code() != TableError::ValueTooWide) throw;
        return Refusal{Exclusion::Other,
                       "O PEDIDO NÃO FOI GRAVADO: VALOR MAIOR QUE O PERMITIDO (" + error.column() + ")."};
    }
    m_hasWritten = true;
    return {};
}

// Whether another run takes his waiting orders along: that of a later day, of an earlier one that is still to
// come, as after a fortnight, or of the only kind that he has.
static bool isBilledLater(const ServiceSelection& run) {
    const QString dayBefore = QString("%1").arg(run.firstDay.toInt() - 1, 2, 10, QChar('0'));
    return hasServiceInMonth({run.month, run.lastDay + ' ', "98", run.kind}) ||
           hasServicesToBill({run.month, "01", dayBefore, run.kind}) ||
           (!hasServiceInMonth({run.month, "01", "98", run.kind}) && hasServiceInMonth({run.month}));
}

CustomerBilling ContractBilling::leftOut(const Refusal& refusal, const QStringList& notes) const {
    CustomerBilling result{{}, refusal.reason, notes};
    if (!refusal.note.isEmpty()) result.notes.prepend(refusal.note);
    if (!isSelected() || refusal.reason == Exclusion::Other) return result;
    if (const auto waiting = waitingOrders(m_run.services);
        !waiting.isEmpty() && !isBilledLater(m_run.services))
        result.notes << noteOfWaiting(waiting);
    return result;
}

// Of the note that an order takes the place of he may have paid more, and no later one asks for that.
static QStringList remarksOnOverpaid(const TmanFATURPED& order) {
    const QString& reference = order.campPREREFEPED;
    const double left = reference.isEmpty() ? 0 : Advance(order.campCODCLIPED, reference).received();
    if (left == 0) return {};
    return {
        QString(
            "O CLIENTE PAGOU %1 A MAIS PELA NOTA CANCELADA. PARA DESCONTÁ-LOS DA PRÓXIMA, INFORME %2 NO PEDIDO DELA, BOTÃO \"RECEBER\".")
            .arg(moneyText(left), reference)};
}

CustomerBilling ContractBilling::billCustomer() {
    const Position position(customer);
    TmanFATURPED header = m_model;
    if (const Result refusal = PREP_CONTACLIparaEMISSAOdosCONTRATOS(header)) return leftOut(*refusal);
    Bill bill{header, BilledMonths(m_run.services.kind)};
    for (const auto step :
         {&ContractBilling::PREPARA_SERVICOSdoCLIENTE, &ContractBilling::NFeS_PESQUISA_PEDIDOSparaCONTRATOS})
        if (const Result refusal = (this->*step)(bill)) return leftOut(*refusal, bill.notes);
    // The notes are about a bill that there would be now.
    if (const Result refusal = record(bill)) return leftOut(*refusal);
    CustomerBilling result{.notes = bill.notes};
    for (const BillDraft& draft : std::as_const(bill.drafts)) {
        result.orders << draft.order;
        if (!m_run.isPreview) result.notes += remarksOnOverpaid(draft.order);
    }
    return result;
}

void ContractBilling::finish() const {
    Table& installation = DMARQUIVOS.TBARQINS;
    if (!m_hasWritten || !LOCK_REG(installation)) return;
    // What one customer still had to be billed for says nothing about the others.
    const bool isBehind = firstDayOf(m_run.services.month) < firstDayOf(installation.text("MESREFFAT"));
    if (isForOneCustomer() && isBehind) return installation.cancel();
    installation.set("MESREFFAT", m_run.services.month);
    installation.set("DIAMENINS", m_run.services.firstDay + m_run.services.lastDay);
    installation.post();
}
