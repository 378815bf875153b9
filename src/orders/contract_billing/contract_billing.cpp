#include "orders/contract_billing/contract_billing.h"

#include "billing_tables/billing_parameters.h"
#include "billing_tables/services/billing_services.h"
#include "company/tax_data.h"
#include "framework/codes/code_tables.h"
#include "framework/codes/dates.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/ui/messages.h"
#include "framework/ui/ranges.h"
#include "orders/calculation/amounts.h"
#include "orders/calculation/billing_data.h"
#include "orders/calculation/order_values.h"
#include "orders/contract_billing/grouped_orders.h"
#include "orders/contract_billing/service_items.h"
#include "orders/integration/order_locks.h"
#include "orders/integration/order_stock.h"
#include "orders/integration/receivables.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/order_store.h"
#include "orders/saving/order_fields.h"
#include "orders/saving/order_save.h"
#include "orders/texts/text_lines.h"
#include "parties/collaborators.h"
#include "parties/customers.h"
#include "parties/places/municipalities.h"

namespace {

Table& customer = DMCONTAS.TBCONTACLI;
Table& service = DMCONTAS.TBCONTASER;
constexpr int kNumberInPreview = 9'000'000;

CustomerBilling leftOut(Exclusion reason, const QString& note = {}) {
    return {{}, reason, note};
}

// The goods stay as they were computed for their own orders.
void computeTotals(TmanFATURPED& order, const QList<TmanFATURPED>& grouped) {
    const OrderRates rates = ratesOf(order);
    CALCULA_VALORES_E_IMPOSTOSdosSERVICOS(order, rates);
    CALCULA_VALOR_TOTAL_E_VALOR_LIQUIDOdaNOTA_FISCAL(order, rates);
    if (order.campCONTEUDPED == "S") return;
    // Beside goods the net value knows only the discounts of their lines.
    for (const TmanFATURPED& other : grouped)
        if (other.campCONTEUDPED == "S")
            order.campVALLIQPED = cents(order.campVALLIQPED - other.campVALDESCPED);
    order.campMATBASFATP = "+";
}

}  // namespace

// A customer's order while it is put together.
struct ContractBilling::Draft {
    TmanFATURPED order;
    QString lastMonth;  // billed before this run
    QList<TmanFATURPED> grouped = {};
    // Of the last service
    int dueDay = 1;
    bool isDueInMonth = false;
};

Tables tablesOfContractBilling() {
    return tablesOfOrderChanges() << &DMCONTAS.TBCONTADSC << &DMCONTAS.TBCONTAETC;
}

ContractBilling::ContractBilling(const ContractRun& run, const TmanFATURPED& defaults)
    : m_run(run), m_model(defaults) {
    FATURPED_PREPVAR(m_model, fmINCLUSAO);
    TinsFISCAIS taxes;
    if (taxes.LE_DADOSFISCAIS()) m_model.campCODSERPED = taxes.RECISSINS;
    m_model.campREGITRIPED =
        TznADM::ADM_TRTIPOEMPSIM(simnacCODIGOZUNOtoRGIMETRIBUTARIO, znGERAL.TIPOEMPSIM).toString();
    m_model.campORIGEMPED = "T";
    m_model.campGRANFEPED = "N";
    m_model.campMESREFFAT = run.services.month;
    m_model.campDATCONTPED = run.issueDate;
    m_model.campNUMEROPED = kNumberInPreview;
    m_model.campTIPOSERPED = run.services.kind;
    m_model.campNOMENATPED = run.services.kind == "L" ? "RECIBO DE LOCAÇÃO" : "PRESTAÇÃO DE SERVIÇO";
}

const char* ContractBilling::columnOfLastMonth() const {
    return m_run.services.kind == "L" ? "ULTMESLCLI" : "ULTMESSCLI";
}

// Who is billed

bool ContractBilling::isForOneCustomer() const {
    return !m_run.firstCustomer.isEmpty() && m_run.firstCustomer == m_run.lastCustomer;
}

// A single customer is named in order to bill him again. A range may as well be a run that was interrupted.
bool ContractBilling::billsAgain() {
    if (m_run.firstCustomer.isEmpty()) return false;
    if (isForOneCustomer()) return true;
    if (!m_billsAgain)
        m_billsAgain = SIM_NAO(
            "Entre os clientes selecionados há os que já foram faturados neste mês.\r\n"
            "Eles deverão ser faturados NOVAMENTE ?\r\nPrimeiro cliente: " +
                customer.text("CODIGOCLI"),
            "N_Fatura novamente ?");
    return *m_billsAgain;
}

ContractBilling::Refusal ContractBilling::PREP_CONTACLIparaEMISSAOdosCONTRATOS(Draft& draft) {
    const QString code = customer.text("CODIGOCLI");
    REGISTRA("PREP_CONTACLIparaEMISSAOdosCONTRATOS - Cliente: " + code);
    if (ABREFLAG(flg12TIPEMICLI) == "R") return leftOut(Exclusion::ReceiptsOnly);
    if (!CONTAMUN.seek({customer.text("CIDADECLI"), customer.text("ESTADOCLI")}))
        return leftOut(Exclusion::NoMunicipality,
                       "MUNICÍPIO DO ENDEREÇO PRINCIPAL INEXISTENTE NA TABELA DE MUNICÍPIOS.");
    if (CONTAMUN.table.isEmpty("CODIBGEMUN"))
        return leftOut(Exclusion::NoMunicipality,
                       "AINDA NÃO FOI INFORMADO O CÓDIGO DO IBGE PARA O MUNICÍPIO DO CLIENTE: " +
                           CONTAMUN.table.text("CIDADEMUN"));
    if (customer.text("SITUATICLI") == "N") return leftOut(Exclusion::Inactive);
    if (ABREFLAG(flg06PERCONCLI) == "N") return leftOut(Exclusion::NoContract);

    const bool isBilled = firstDayOf(draft.lastMonth) >= firstDayOf(m_run.services.month);
    if (isBilled && m_run.firstCustomer.isEmpty()) return leftOut(Exclusion::AlreadyBilled);
    if (!SELECIONA_STRINGnoINTERVALO(code, m_run.firstCustomer, m_run.lastCustomer))
        return leftOut(Exclusion::NotSelected);
    if (isBilled && !billsAgain()) return leftOut(Exclusion::AlreadyBilled);

    draft.order.campCODCLIPED = code;
    draft.order.campMUNPREPED = CONTAMUN.table.text("CODZUNOMUN");
    draft.order.campCODTCPPED = customer.text("CODTCPCLI");
    PED_DEFAULTparaPADROESdoCADASTROdeCLIENTES(draft.order);
    if (FATURVEN.seek({draft.order.campCODVENPED}))
        draft.order.campCOMIVENPED = FATURVEN.table.number("COMISVEN");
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

ContractBilling::Refusal ContractBilling::addService(Draft& draft) {
    const QString& month = m_run.services.month;
    const std::optional<ChargedTime> time = chargedTime(month, monthsOfBillingPeriod());
    if (!time) return {};
    const QDate readjustment = firstDayOf(service.text("DATPRXREA"));
    if (readjustment.isValid() && readjustment <= firstDayOf(month) && !takesOverdueService())
        return leftOut(Exclusion::Overdue);
    if (!FATURTSE.seek({service.text("CODSERCON")}))
        return leftOut(Exclusion::Other,
                       "SERVIÇO DO CLIENTE INEXISTENTE NA TABELA DE SERVIÇOS PARA FATURAMENTO: " +
                           service.text("CODSERCON"));
    // An earlier month is billed again at its own price, which must not become that of the months to come.
    const bool isPast = firstDayOf(month) < firstDayOf(draft.lastMonth);
    if (!isPast && !CORRECAO_PARCELADAdoSERVICO(month))
        return leftOut(Exclusion::Other,
                       "SERVIÇO DO CLIENTE EM USO POR OUTRA ESTAÇÃO: " + service.text("CODSERCON"));
    const ServicePrice price = priceOfService(month);
    if (!price.unitCost)
        return leftOut(Exclusion::NoQuotation,
                       "SERVIÇO INFORMADO EM MOEDA SEM A COTAÇÃO CORRESPONDENTE: " + price.quotation);

    addServiceItem(draft.order, FLOAT_ROUND(*price.unitCost * time->months, 6), time->days);
    draft.dueDay = service.text("DIAVECTO").toInt();
    draft.isDueInMonth = service.text("MESVECTO") == "S";
    if (!service.isEmpty("CODTCPSER")) draft.order.campCODTCPPED = service.text("CODTCPSER");
    return {};
}

ContractBilling::Refusal ContractBilling::PREPARA_SERVICOSdoCLIENTE(Draft& draft) {
    const QDate lastMonth = firstDayOf(draft.lastMonth);
    const QDate month = firstDayOf(m_run.services.month);
    const bool isWithinPeriod = lastMonth.addMonths(monthsOfBillingPeriod()) > month;
    // The month billed last is billed again when its order was wrong, and has been deleted.
    if (ABREFLAG(flg06PERCONCLI) != "M" && lastMonth.isValid() && isWithinPeriod && month != lastMonth)
        return leftOut(Exclusion::NoService);

    const QString code = draft.order.campCODCLIPED;
    for (bool found = CONTASER.seek({code}); found && service.text("CODCLICON") == code;
         found = service.next())
        if (SELECIONA_SERVICOparaFATURAMENTO(m_run.services))
            if (Refusal refusal = addService(draft)) return refusal;
    draft.order.campMUNPREPED = placeOfService(draft.order.campCODSERPED, draft.order.campMUNPREPED);
    for (auto& item : draft.order.KTBPEDSERVICOS) proposeWithholdings(draft.order, item);
    return draft.order.KTBPEDSERVICOS.isEmpty() ? leftOut(Exclusion::NoService) : Refusal();
}

// His order

QDate ContractBilling::firstDueDate(const Draft& draft) const {
    const QDate month = firstDayOf(m_run.services.month);
    if (!draft.order.campCODTCPPED.isEmpty()) return month;  // from which the terms count their fixed days
    const QDate inMonth = dayInMonth(month, qMax(1, draft.dueDay));
    return draft.isDueInMonth && inMonth >= m_run.issueDate
               ? inMonth
               : dayInMonth(month.addMonths(1), qMax(1, draft.dueDay));
}

ContractBilling::Refusal ContractBilling::NFeS_PESQUISA_PEDIDOSparaCONTRATOS(Draft& draft) const {
    REGISTRA("NFeS_PESQUISA_PEDIDOSparaCONTRATOS");
    TmanFATURPED& order = draft.order;
    order.campEMITDUPPED = IDENTIFICA_EMISSAO_DUPLICATA(ABREFLAG(flg31SEREMIDUP), order.campCODCCCPED);
    draft.grouped = ordersToGroup(order.campCODCLIPED, m_run.services.month);
    for (const TmanFATURPED& grouped : std::as_const(draft.grouped)) {
        // Under a typed reference an order is owed, or even paid, from the day it was saved.
        if (!grouped.campPREREFEPED.isEmpty() && !receivablesOf(grouped).isEmpty())
            return leftOut(
                Exclusion::Other,
                QString(
                    "O PEDIDO %1 JÁ ESTÁ NO CONTAS A RECEBER E SERIA COBRADO DUAS VEZES. RETIRE A SUA REFERÊNCIA OU EMITA-O À PARTE.")
                    .arg(grouped.campNUMEROPED));
        foldInto(order, grouped);
    }
    if (qMax(order.KTBPEDSERVICOS.size(), order.KTBPEDPRODUTOS.size()) > KMAXIMOdeITENS ||
        order.KTBOBSPEDFISCO.size() > kMostTextLines)
        return leftOut(Exclusion::Other,
                       "O PEDIDO TERIA MAIS DE 100 ITENS OU DE 99 LINHAS DE OBSERVAÇÕES. NÃO FOI GERADO.");

    if (!FATURPED_COMPLEMENTA_KMENS(order)) return leftOut(Exclusion::NoService);
    if (order.campCODEVEPED.isEmpty()) order.campCODEVEPED = accountingEventFor(order);
    computeTotals(order, draft.grouped);
    showTotalsInTestMode(order);
    order.KTBFATURA = {{.PAR_VECTOPAR = firstDueDate(draft), .PAR_VECPARTXT = {}, .PAR_REFEPAR = {}}};
    if (!PED_CALCULA_FATURAMENTO(ftEMISSAO, order))
        return leftOut(Exclusion::Other,
                       "VENCIMENTO DA 1a. PARCELA NÃO FOI CONFIRMADO. O PEDIDO NÃO FOI GERADO.");
    return {};
}

// Inside a group of changes.
bool ContractBilling::write(Draft& draft) const {
    TmanFATURPED& order = draft.order;
    if (!lockCounters()) return false;
    for (const TmanFATURPED& grouped : std::as_const(draft.grouped))
        if (!lockUnchanged(grouped) || !isFreeOfContractOrder(grouped.campNUMEROPED)) return false;
    if (!lockCustomersAndProducts({&order}) || !CONTACLI.seek({order.campCODCLIPED}) || !LOCK_REG(customer))
        return false;
    if (customer.text(columnOfLastMonth()) != draft.lastMonth)
        return refuse("O CLIENTE ACABA DE SER FATURADO POR OUTRA ESTAÇÃO: " + order.campCODCLIPED);
    customer.set("ULTFATCLI", order.campVALCONTPED);
    // Billing an earlier month again must not make the later ones due again.
    if (firstDayOf(order.campMESREFFAT) > firstDayOf(draft.lastMonth))
        customer.set(columnOfLastMonth(), order.campMESREFFAT);
    customer.post();

    order.campNUMEROPED = DocumentNumbers(NumberSeries::ContractOrders).draw();
    return order.campNUMEROPED != 0 &&
           std::ranges::all_of(draft.grouped,
                               [&](const auto& grouped) { return markAsGrouped(grouped, order); }) &&
           reserveProducts(order) && CONTAATL_SOMA_PARCELASdoPEDIDO(order) &&
           FATURPED_ATUALIZA1PARTE(order) && logAccountingEntries(order);
}

CustomerBilling ContractBilling::billCustomer() {
    const Position position(customer);
    Draft draft{m_model, customer.text(columnOfLastMonth())};
    if (Refusal refusal = PREP_CONTACLIparaEMISSAOdosCONTRATOS(draft)) return *refusal;
    if (Refusal refusal = PREPARA_SERVICOSdoCLIENTE(draft)) return *refusal;
    if (Refusal refusal = NFeS_PESQUISA_PEDIDOSparaCONTRATOS(draft)) return *refusal;

    if (m_run.isPreview) {
        m_previewed.withhold(draft.order, draft.grouped);
        return {draft.order};
    }
    try {
        if (!allOrNothing([&] { return write(draft); }))
            return leftOut(Exclusion::Other,
                           "O PEDIDO NÃO FOI GRAVADO: DADOS EM USO OU ALTERADOS POR OUTRA ESTAÇÃO.");
    } catch (const TableError& error) {
        // One customer's mistake must not keep the others from being billed.
        if (error.code() != TableError::ValueTooWide) throw;
        return leftOut(Exclusion::Other,
                       "O PEDIDO NÃO FOI GRAVADO: VALOR MAIOR QUE O PERMITIDO (" + error.column() + ").");
    }
    m_hasWritten = true;
    return {draft.order};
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
