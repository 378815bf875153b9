#include "orders/saving/order_save.h"

#include "billing_tables/billing_parameters.h"
#include "billing_tables/services/municipal_services.h"
#include "finance/registers/bank_accounts.h"
#include "fiscal_books/accounting/registers/events.h"
#include "framework/codes/code_tables.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/messages.h"
#include "orders/calculation/amounts.h"
#include "orders/calculation/billing_data.h"
#include "orders/calculation/instalment_values.h"
#include "orders/calculation/order_values.h"
#include "orders/contract_billing/billed_months.h"
#include "orders/contract_billing/grouped_orders.h"
#include "orders/integration/fiscal_book.h"
#include "orders/integration/monthly_billing.h"
#include "orders/integration/order_locks.h"
#include "orders/integration/order_stock.h"
#include "orders/integration/quote_link.h"
#include "orders/integration/quoted_expenses.h"
#include "orders/integration/quoted_terms.h"
#include "orders/integration/receivables.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_store.h"
#include "orders/saving/main_cfop.h"
#include "orders/saving/order_checks.h"
#include "orders/saving/order_fields.h"
#include "orders/saving/proposals.h"
#include "orders/saving/returned_goods.h"
#include "orders/saving/stock_check.h"
#include "orders/saving/waiting_orders.h"
#include "parties/customers.h"
#include "parties/own_codes.h"
#include "products/fiscal/cfop.h"

namespace {

// Shows a fault, and keeps its text for callers who report it themselves.
bool passes(const OrderFault& fault) {
    if (APRESENTA_KMENS(fault.text)) return true;
    refusedSave = fault;
    return refuse(fault.text);
}

// What the authority has before it must stay as it was sent, until it has answered.
QString objectionToAltering(const StoredOrder& stored) {
    if (stored.isIssuedOrCancelled())
        return "NOTA FISCAL JÁ FOI EMITIDA OU CANCELADA. O PEDIDO NÃO PODE SER ALTERADO.";
    if (stored.campNUMNFEPED != 0)
        return "NOTA FISCAL ELETRÔNICA DE SERVIÇOS JÁ FOI APROVADA PELA PREFEITURA. O PEDIDO NÃO PODE SER ALTERADO.\r\n"
               "Para corrigi-lo, cancele-a e duplique o pedido.";
    if (stored.campCONTEUDPED == "S" || stored.campRECNFEPED.isEmpty() || !stored.campPROTNFEPED.isEmpty())
        return {};
    return "NOTA FISCAL ELETRÔNICA ESTÁ AGUARDANDO APROVAÇÃO. O PEDIDO NÃO PODE SER ALTERADO.\r\n"
           "DEVERÁ PRIMEIRO EFETUAR A CONSULTA DA SITUAÇÃO/RETORNO DO PROCESSAMENTO.";
}

// Refused or still waiting: nothing here tells which, and a refused RPS has to be corrected.
bool confirmsAlteringRps(const StoredOrder& stored) {
    return stored.campCONTEUDPED != "S" || stored.campGRANFEPED != "S" ||
           SIM_NAO(
               "O RPS DESTE PEDIDO JÁ FOI ENVIADO E A NOTA FISCAL DA PREFEITURA AINDA NÃO FOI RECEBIDA.\r\n"
               "SE ELA FOR EMITIDA, TERÁ OS DADOS ENVIADOS E NÃO OS ALTERADOS.\r\n"
               "Consulte primeiro o retorno. Só altere o pedido se o RPS foi recusado, e depois envie-o novamente.\r\nNúmero Pedido: " +
                   QString::number(stored.campNUMEROPED),
               "N_Confirma a ALTERAÇÃO do Pedido já enviado para Aprovação ?");
}

// Completing

void takeCompanyAndCfop(TmanFATURPED& order) {
    // Services can have a goods' one from a file, or from goods that were taken out of their order.
    const bool hasOnlyServices =
        order.PED_RETORNA_QTDE_PRODUTOS() == 0 && order.PED_RETORNA_QTDE_SERVICOS() > 0;
    if (!znGERAL.KISTEMNFdePRODUTO || (hasOnlyServices && !IDENTIFICAseCFOPdeSERVICO(order.campCODFISPED1)))
        order.campCODFISPED1.clear();
    order.campREGITRIPED = currentRegime();
    const bool wasTotal = order.KISINFVALTOT;
    takeMainCfop(order);
    if (order.KISINFVALTOT != wasTotal)
        for (auto& line : order.KTBPEDPRODUTOS) restateTypedValue(line, order.KISINFVALTOT);
    const bool isEntry = !order.campCODFISPED1.isEmpty() &&
                         TznADM::ADM_TRCODFISxxx(trcodfisCODFIStoENTRADAouSAIDA, order.campCODFISPED1) == "E";
    order.campTIPONFPED = isEntry ? "E" : "S";
}

void takeModelAndSeries(TmanFATURPED& order) {
    const bool isService = order.campCONTEUDPED == "S";
    const QString kind = isService                           ? (order.campTIPOSERPED == "L" ? "LOC" : "RPS")
                         : znGERAL.KNFEmMODOdeEMISSAO == "1" ? "NFN"
                                                             : "CON";
    order.campESPECIEPED = DMARQUIVOS.TBEMPREINS.text("MOD" + kind + "EMP");
    order.campSERIEPED = DMARQUIVOS.TBEMPREINS.text("SER" + kind + "EMP");
    if (!isService && order.campSERIEPED == "U") order.campSERIEPED = "0";
}

// One lent piece among goods that are sold has to come back.
bool hasGoodsToReturn(const TmanFATURPED& order) {
    return std::ranges::any_of(liveLines(order.KTBPEDPRODUTOS), [](const auto& line) {
        return LIVROFIS.seek({line.PEM_CODFISPEM}) && ABREFLAG(flg09NFDEMOFIS) == "S";
    });
}

// Its codes have been checked.
void takeRegisters(TmanFATURPED& order) {
    leaveClosedAccount(order);
    const PaymentCondition terms = readPaymentCondition(order.campCODTCPPED).value_or(PaymentCondition());
    order.campLIT_NFTCP = terms.LIT_NFTCP;
    order.campINFOPAGPED = terms.INFOPAGTCP;

    const QString cfop = billedCfop(order);
    const bool hasCfop = !cfop.isEmpty() && LIVROFIS.seek({cfop});
    const QString wantsTradeBill = hasCfop ? ABREFLAG(flg01EMITDUPFIS) : ABREFLAG(flg31SEREMIDUP);
    order.campEMITDUPPED =
        order.campTIPONFPED == "E" ? "N" : IDENTIFICA_EMISSAO_DUPLICATA(wantsTradeBill, order.campCODCCCPED);
    order.campNFDEMOPED = hasGoodsToReturn(order) ? "S" : "N";
    renewAccountingEvent(order);
}

// Where nobody is asked, they are listed.
void warn(const QString& warning, QStringList* warnings) {
    if (!warnings)
        APRESENTA_KMENS(warning);
    else if (!warning.isEmpty())
        *warnings << warning;
}

// It proves to their supplier that they were exported.
QString warningOfMissingOrigin(const TmanFATURPED& order) {
    return order.purposeNumber() == 1 && order.campIDEREFEPED.isEmpty() &&
                   IDENTIFICAseCFOPdeEXPORTACAO_INDIRETA(order.campCODFISPED1)
               ? "FALTA A CHAVE DA NOTA COM QUE OS PRODUTOS VIERAM PARA EXPORTAÇÃO. SEM ELA O FORNECEDOR NÃO PROVA QUE SAÍRAM DO PAÍS."
               : "";
}

// Copies have told it already.
QString warningOfQuotedUnits(const TmanFATURPED& order) {
    if (order.asLoaded || order.campNUMCOTPED == 0 || order.campORIGEMPED == "P") return {};
    TKTBPEMSERePRO quoted = FATURPEM_LEITEMdeCOTACAOVENDA(order.campNUMCOTPED, "C");
    quoted.removeIf([&](const auto& line) {
        const auto* ordered = PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(order.KTBPEDPRODUTOS, line.PEM_CODMATPEM);
        return !ordered || !ordered->isLive();
    });
    return warningOfOtherUnits(quoted);
}

// Leaves the note whose goods come back with the order.
bool check(TmanFATURPED& order, TfmINCALT mode, QStringList* warnings,
           std::optional<ReferencedNote>& returned) {
    takeCompanyAndCfop(order);
    // It was the month of the contracts with which the order was to be billed.
    if (order.asLoaded && order.asLoaded->campEMITENFPED == "M" && order.campEMITENFPED != "M")
        order.campMESREFFAT.clear();
    if (!FATURPED_COMPLEMENTA_KMENS(order) || !passes(checkHeader(order, mode))) return false;
    followFreeTerms(order);
    followCustomersState(order, order.asLoaded ? *order.asLoaded : order);
    const ProductCheck products = checkProducts(order);
    if (!passes({products.fault, kItemsField}) || !passes({objectionToAlteredGoods(order), kItemsField}))
        return false;
    takeRegisters(order);
    returned = products.returned;
    const QString excess = returned ? warningOfExcess(order, *returned) : QString(),
                  expenses = returned ? warningOfWholeExpenses(order, *returned) : QString(),
                  lent = returned ? warningOfLentGoods(order, *returned) : QString();
    for (const QString& warning :
         {products.warning, excess, expenses, lent, warningOfProposedPrices(order, returned),
          warningOfMissingSubstitution(order), warningOfGoodsComingHome(order),
          warningOfSoldGoodsGoingBack(order), warningOfUnbilledGoods(order), warningOfQuotedUnits(order),
          warningOfForgottenTaxes(order), warningOfMissingOrigin(order), warningOfMissingEvent(order)})
        warn(warning, warnings);
    return true;
}

// Computing

// In a contract's order they have the freight and taxes of the orders that they were typed in, until
// something is altered or has other rates.
bool hasGoodsAsBilled(const TmanFATURPED& order, const TmanFATURPED& today, const OrderRates& rates) {
    using Line = TTKTBPEMSERePRO;
    const auto isAsStored = [&](const auto... value) {
        return ((order.*value == (*order.asLoaded).*value) && ...);
    };
    const auto hasSameRates = [](const Line& one, const Line& other) {
        return std::ranges::all_of(
            std::initializer_list<double Line::*>{&Line::PEM_ALIQIPIPEM, &Line::PEM_PREDIPIPEM,
                                                  &Line::PEM_PREDICMPEM, &Line::PEM_STRPERPEM_IVAdoST,
                                                  &Line::PEM_ALIPISCPEM, &Line::PEM_ALIFINCPEM,
                                                  &Line::PEM_VALZICMPEM, &Line::PEM_VALZIPIPEM},
            [&](const auto rate) { return one.*rate == other.*rate; });
    };
    // Their CFOP says whether expenses are part of it.
    const auto hasSameIpiBase = [](const Line& line, const ProductRates& of) {
        const double price = reducedBy(cents(line.PEM_VALITEPEM - line.PEM_VALDCOMPEM), line.PEM_PREDIPIPEM);
        return line.PEM_INCIPIPEM == 0 || line.PEM_ISIPIINFORMADO || line.PEM_TOTALdeACESSORIAS() == 0 ||
               (line.PEM_INCIPIPEM != price) == of.expensesEnterIpiBase;
    };
    // Products may have got another unit or code since, which changes no amount.
    const auto costsAsMuch = [](Line line, const Line& stored) {
        for (const auto code :
             {&Line::PEM_CODNCMPEM, &Line::PEM_CODCESTPEM, &Line::PEM_CODUNIPEM, &Line::PEM_CODBARPEM})
            line.*code = stored.*code;
        return line == stored;
    };
    return order.campORIGEMPED == "T" && order.asLoaded &&
           isAsStored(&StoredOrder::campVALFREPED, &StoredOrder::campVALOUTPED, &StoredOrder::campVALSEGPED,
                      &StoredOrder::campDESTMERPED) &&
           std::ranges::equal(order.KTBPEDPRODUTOS, order.asLoaded->KTBPEDPRODUTOS, costsAsMuch) &&
           std::ranges::equal(order.KTBPEDPRODUTOS, today.KTBPEDPRODUTOS, hasSameRates) &&
           std::ranges::equal(order.KTBPEDPRODUTOS, rates.products, hasSameIpiBase);
}

void computeTotals(TmanFATURPED& order, const OrderRates& rates) {
    CALCULA_VALORES_E_IMPOSTOSdosSERVICOS(order, rates);
    TmanFATURPED today = order;
    KMENS_CALCULA_VALORES_E_IMPOSTOSdosPRODUTOS(today, rates);
    // They were given the rates of the ICMS table, and are compared with what is stored: those at which it owes.
    for (qsizetype i = 0; i < order.KTBPEDPRODUTOS.size(); ++i)
        for (const auto rate :
             {&TTKTBPEMSERePRO::PEM_ALIQICMPEM_AliquotaPropria,
              &TTKTBPEMSERePRO::PEM_AICMUFDPEM_AliquotaInterna, &TTKTBPEMSERePRO::PEM_PICMFCPPEM})
            order.KTBPEDPRODUTOS[i].*rate = today.KTBPEDPRODUTOS[i].*rate;
    if (!hasGoodsAsBilled(order, today, rates)) order = today;
    CALCULA_PESO_LIQUIDO_BRUTO(order);
    CALCULA_VALOR_TOTAL_E_VALOR_LIQUIDOdaNOTA_FISCAL(order, rates);
}

// What is withheld from services depends on the months in which they fall due.
TmanFATURPED withContributions(TmanFATURPED order) {
    const auto terms = readPaymentCondition(order.campCODTCPPED);
    if (!terms || order.campVALSERPED == 0 || order.campDBASFATPED.isNull()) return order;
    order.KTBFATURA.clear();
    planInstalments(order, *terms);
    spreadOverInstalments(order);
    withholdByMonthlyBilling(order);
    return order;
}

// What the customer will owe besides his open receivables, which may have some of these orders already.
// Those that are saved together are for one quote, whose advance pays for all of them once.
class AddedDebt {
  public:
    void add(const TmanFATURPED& order) {
        m_net += isOwed(order) ? order.campVALLIQPED : 0;
        if (!znGERAL.IS_I_CONTAS) return;
        const auto stored = order.asLoaded;
        const bool isKnown = stored && stored->campCODCLIPED == order.campCODCLIPED && isCharged(*stored);
        m_paid = qMax(m_paid, Advance(order).covered(isKnown ? receivablesOf(*stored) : QStringList()));
        if (isKnown)
            for (const TKTBFATURA& instalment : stored->KTBFATURA) m_known += owedOf(instalment);
    }
    double value() const { return m_net - qMin(m_net, m_paid) - m_known; }

  private:
    double m_net = 0, m_paid = 0, m_known = 0;
};

void computeWithRates(TmanFATURPED& order, const std::optional<ReferencedNote>& returned, ListPrices prices) {
    OrderRates rates = ratesOf(order, prices);
    if (returned) takeTaxesOfReturnedNote(order, *returned, rates);
    computeTotals(order, rates);
}

// The user is asked about the credit once, with the last of the orders.
bool compute(TmanFATURPED& order, const std::optional<ReferencedNote>& returned, AddedDebt& debt,
             bool isLast) {
    computeWithRates(order, returned, ListPrices::Read);
    noteContributions(order);
    takeAdvanceOfQuote(order);
    order.campCODDESPED = discountCodeBesideQuote(order);
    showTotalsInTestMode(order);
    if (!passes({checkBasesOfProducts(order), kItemsField})) return false;
    debt.add(withContributions(order));
    if (isLast && !TEM_CREDITOparaFATURAMENTO(debt.value())) return false;
    if (!order.campCODTCPPED.isEmpty()) order.KTBFATURA.clear();  // else the due day stays
    return PED_CALCULA_FATURAMENTO(ftMANUTENCAO, order) && passes({checkTotals(order), kItemsField});
}

// What was billed before, or sold at the till, was sold all the same.
bool wasGiven(const QString& cfopOfSale) {
    return RECUPERA_BASEdeFATURAMENTOdoPRODUTO(cfopOfSale) == "N" && !isDeliveredLater(cfopOfSale) &&
           !IDENTIFICAseCFOPdeCUPOM_FISCAL(cfopOfSale);
}

// Total and goods, less what is no part of the deal.
void takeDeal(const TmanFATURPED& order, TznlogCONTABIL& entries,
              const std::function<bool(const TTKTBPEMSERePRO&)>& isPart) {
    double total = order.campVALCONTPED, goods = order.valueOfGoods();
    for (const auto& line : liveLines(order.KTBPEDPRODUTOS)) {
        if (isPart(line)) continue;
        total -= line.PEM_VALITEPEM + line.PEM_VALIPIPEM + line.PEM_VDEVIPIPEM - line.PEM_VALDESCPEM;
        goods -= line.PEM_VALITEPEM;
    }
    entries.INF_VALORLAN(valOPERA) = FLOAT_ROUND(total, 2);
    entries.INF_VALORLAN(valTOTMT) = FLOAT_ROUND(goods, 2);
}

// What was given or lent beside a sale wasn't booked with it, and nobody is paid for gifts or consigned goods
// beside a purchase, or for the drums in which it comes.
void takeEntry(const TmanFATURPED& order, const QString& cfop, TznlogCONTABIL& entries) {
    if (takesSaleBack(cfop)) {
        const auto sale = returnedNote(order);
        takeDeal(order, entries, [&](const auto& line) {
            return takesSaleBack(order.cfopOf(line)) &&
                   !wasGiven(lineOf(sale, line.PEM_CODMATPEM).PEM_CODFISPEM);
        });
    } else if (RECUPERA_TIPO_OPERACAO(cfop) == "C") {
        takeDeal(order, entries, [&](const auto& line) {
            const QString& own = order.cfopOf(line);
            return !IDENTIFICAseCFOPcomRETORNO(own) && !IDENTIFICAseCFOPdeBONIFICACAO(own) &&
                   !IDENTIFICAseCFOPdeREMESSAdeCONSIGNACAO(own);
        });
    }
}

// They wait in the log until the note is issued.
TznlogCONTABIL accountingEntriesOf(const TmanFATURPED& order) {
    TznlogCONTABIL entries(lanFATURAMENTO);
    entries.CHAVESIST = CHAVEdoPEDIDO(order.campNUMEROPED);
    entries.TITCHAVEORIGEM = "Pedido: " + TznOBRVCL::INTtoSTR_ESPACOS(order.campNUMEROPED, 7) + " / " +
                             TznOBRVCL::DTOC(order.campDATAPED);
    entries.CODIGOdoEVENTO_CONTABIL = order.campCODEVEPED;
    if (order.isBeingRead()) entries.ORIGEMLACTO = orilctLEITURA_ARQUIVO;
    // Logged lines keep their accounts, which must not be those of another customer or event.
    if (const auto stored = order.asLoaded)
        entries.ISSUBSTITUI_ANTERIORES =
            stored->campCODCLIPED != order.campCODCLIPED ||
            (!stored->campCODEVEPED.isEmpty() && stored->campCODEVEPED != order.campCODEVEPED);
    if (CONTACLI.seek({order.campCODCLIPED})) entries.takeCustomer(CONTACLI.table);
    const ContributionsOfNote contributions = contributionsOf(order);
    const std::pair<TvalorCONTABIL, double> values[] = {
        {valOPERA, order.campVALCONTPED}, {valIPIOP, order.VALIPIPED},      {valICMOP, order.campVALICMPED},
        {valIRFRT, order.VRETIRFPED},     {valINSRT, order.VRETINSPED},     {valISSRT, order.VRETISSPED},
        {valPISRT, order.VRETPISPED},     {valFINRT, order.VRETFINPED},     {valCSORT, order.VRETCSOPED},
        {valTOTMT, order.valueOfGoods()}, {valTOTSR, order.campVALSERPED},  {valICMBC, order.campINCICMPED},
        {valICMST, order.campVALSTRPED},  {valPISNC, contributions.PIS},    {valFINNC, contributions.COFINS},
        {valISSOP, order.issOwed()},      {valABATI, order.campVALDESCPED}, {valLIQUI, order.campVALLIQPED}};
    for (const auto& [kind, value] : values) entries.INF_VALORLAN(kind) = value;
    const OpenTables cfops(LIVROFIS.table);
    const QString cfop = cfops ? billedCfop(order) : QString();
    if (cfops && !isFree(cfop)) {
        entries.INF_VALORLAN(valOPERA) = soldTotalOf(order);
        entries.INF_VALORLAN(valTOTMT) = order.valueOfBilledGoods();
    } else if (cfops) {
        takeEntry(order, cfop, entries);
    }
    return entries;
}

// Writing

// New orders hold the counters, so that no other station adds one with their numbers meanwhile.
bool lock(const QList<TmanFATURPED>& orders) {
    const auto isNew = [](const TmanFATURPED& order) { return !order.asLoaded; };
    if (std::ranges::any_of(orders, isNew) && !lockCounters()) return false;
    QList<const StoredOrder*> versions;
    for (const TmanFATURPED& order : orders) {
        versions << &order;
        if (isNew(order)) continue;
        if (!lockUnchanged(order) || !isFreeOfContractOrder(order.campNUMEROPED)) return false;
        versions << order.asLoaded.get();
    }
    return lockAllOf(versions);
}

// Some see only by the city's refusal that they rent something. A receipt has a number of its own, and isn't sent.
bool isRpsOfRental(const StoredOrder& stored, const TmanFATURPED& order) {
    return stored.campCONTEUDPED == "S" && stored.campTIPOSERPED != "L" && order.campTIPOSERPED == "L" &&
           stored.campNUMNFPED != 0;
}

bool forgetRps(TmanFATURPED& order) {
    order.campNUMNFPED = order.campNUMLOTEPED = 0;
    order.campGRANFEPED = "A";
    order.campRECNFEPED.clear();
    return writeOrderColumns(order, {"NUMNFPED", "NUMLOTEPED", "GRANFEPED", "RECNFEPED"});
}

// A run may have billed what the cancelled order had charged before that was copied.
void tellOfMonthsOfCopy(const TmanFATURPED& copy) {
    const QStringList remarks = remarksOnMonthsOfCopy(copy);
    if (!remarks.isEmpty())
        tellAfterwards(remarks.join("\r\n").toUpper() + "\r\nExclua um deles, ou acerte o valor da cópia.");
}

// `isOvertaken`: another station has billed the customer since the withholding was computed, and changed it.
bool write(TmanFATURPED& order, const TznlogCONTABIL& entries, bool& isOvertaken) {
    const auto stored = order.asLoaded;
    if (!areStillRegistered(order.campCODCLIPED, order.KTBPEDPRODUTOS)) return false;
    if (stored && !CONTAATL_SUBTRAI_PARCELA_ANTERIOR(*stored)) return false;
    const double net = order.campVALLIQPED;
    if (!reserveProducts(order, stored.get()) || !CONTAATL_SOMA_PARCELASdoPEDIDO(order)) return false;
    isOvertaken = order.campVALLIQPED != net;
    if (isOvertaken) return refuse({});

    if (!prepareReceivables(order, stored.get()) ||
        !(stored ? notePayerOfContract(order, *stored) : noteCopyForPayer(order)))
        return false;
    const bool isHisOwn = stored && stored->campCODCLIPED == order.campCODCLIPED;
    if (CONTACLI.seek({order.campCODCLIPED}))
        GRAVA_CAMPOS_DEFAULT_FATURAMENTO(order.campCODTRANPED, isHisOwn ? stored->campCODTRANPED : QString());
    if (!stored && order.replaced) tellOfMonthsOfCopy(order);
    return changeWithQuote(order, [&] { return FATURPED_ATUALIZA1PARTE(order); }) &&
           (stored || !order.replaced || BilledMonths::recount(order)) &&
           (!stored || !isRpsOfRental(*stored, order) || forgetRps(order)) &&
           (order.campPREREFEPED.isEmpty() || writeReceivables(order, stored.get())) &&
           (!entries.ISSUBSTITUI_ANTERIORES ||
            LGER_CONTBLOG_EXCLUSAO(lanFATURAMENTO, entries.CHAVESIST, msgSEM_MENSAGEM)) &&
           entries.LLAN_CONTBLOG_GRAVA(msgSEM_MENSAGEM) && lockAndReload(order, order);
}

// What has been paid of a quote pays for what falls due first, goods or services.
double paidOfServices(const TmanFATURPED& services, const TmanFATURPED& goods) {
    const double advance = Advance(goods, nullptr).covered({});
    double paid = 0;
    for (const TKTBFATURA& service : services.KTBFATURA) {
        double before = paid;
        for (const TKTBFATURA& each : goods.KTBFATURA)
            before += each.PAR_VECTOPAR <= service.PAR_VECTOPAR ? each.PAR_VALLIQPAR : 0;
        paid += qBound(0.0, advance - before, qMax(0.0, service.PAR_VALLIQPAR));
    }
    return paid;
}

bool save(QList<TmanFATURPED>& orders, const std::function<bool()>& alongWith) {
    for (;;) {
        std::vector<TznlogCONTABIL> entries;
        for (const TmanFATURPED& order : std::as_const(orders))
            if (!entries.emplace_back(accountingEntriesOf(order))
                     .LLAN_PREPARA_LANCAMENTOSparaLOG_INTEGRACAO())
                return false;
        // The user may have taken his time over the questions until here.
        const OpenTables tables(tablesOfOrderChanges());
        if (!tables) return false;
        QList<TmanFATURPED> written = orders;
        if (written.size() == 2 && !written[0].asLoaded)
            written[0].takenBeside = paidOfServices(written[1], written[0]);
        qsizetype next = 0;
        bool isOvertaken = false;
        const bool isWritten = allOrNothing([&] {
            if (!lock(orders) || !alongWith()) return false;
            while (next < written.size() && write(written[next], entries[size_t(next)], isOvertaken)) ++next;
            return next == written.size();
        });
        if (isWritten) orders = written;
        if (!isOvertaken) return isWritten;
        // The totals are checked again, and the accounting entries made for the values as they are now.
        orders[next] = written[next];
        if (!passes(checkTotals(orders[next]))) return false;
    }
}

}  // namespace

bool FATURPED_MANUT_KMENS(TmanFATURPED& order, TfmINCALT mode, const DocumentNumbers& numbers) {
    REGISTRA("FATURPED_MANUT_KMENS - " + OBR_TRTfmINCALT(mode));
    QList<TmanFATURPED> alone{order};
    if (mode != fmALTERACAO) alone.first().asLoaded.reset();
    const bool isNew = !alone.first().asLoaded;
    // Another station may have sold the goods while the user was asked something, or charged the quote's
    // freight.
    const auto isInStock = [&] {
        return isStillInStock(alone.constFirst(), msgSEM_MENSAGEM) || refuseItems();
    };
    const double expenses = quotedExpensesOf(alone.first());
    const auto areStillToCharge = [&] {
        return quotedExpensesOf(alone.constFirst()) >= expenses ||
               refuse(
                   QString("O FRETE OU OUTRA DESPESA DA COTAÇÃO %1 ACABA DE SER COBRADO EM OUTRO PEDIDO.\r\n"
                           "Verifique os valores e confirme o pedido novamente.")
                       .arg(alone.constFirst().campNUMCOTPED));
    };
    try {
        if (!saveOrdersTogether(alone, [&] {
                return (!isNew || numbers.continueFrom(order.campNUMEROPED)) && isInStock() &&
                       areStillToCharge();
            }))
            return false;
    } catch (const TableError& error) {
        if (error.code() != TableError::ValueTooWide) throw;
        return passes({"PEDIDO COM VALOR MAIOR QUE O PERMITIDO (" + error.column() +
                           "). VERIFIQUE AS QUANTIDADES E OS VALORES DOS ITENS.",
                       kItemsField});
    }
    order = alone.first();
    if (const auto quote = isNew ? recordOfQuote(order.campNUMCOTPED) : nullptr)
        tellWhoseAdvanceItIs(quote->text("CODCLICTV"), quote->text("PREREFECTV"), order.campCODCLIPED);
    return true;
}

bool saveOrdersTogether(QList<TmanFATURPED>& orders, const std::function<bool()>& alongWith,
                        QStringList* warnings) {
    refusedSave = OrderFault();
    const OpenTables tables(tablesOfOrderChanges());
    if (!tables) return false;
    // What was typed stays as it is until all is written.
    QList<TmanFATURPED> computed = orders;
    AddedDebt debt;
    for (TmanFATURPED& order : computed) {
        if (const auto record = cursorByKey(DMFATURA.TBFATURPED); record->seek(order.campNUMEROPED))
            takeApproval(order.asLoaded, &StoredOrder::campCODDESPED, record->text("CODDESPED"));
        if (order.asLoaded &&
            !(passes(objectionToAltering(*order.asLoaded)) && confirmsAlteringRps(*order.asLoaded)))
            return false;
        std::optional<ReferencedNote> returned;
        if (!check(order, order.asLoaded ? fmALTERACAO : fmINCLUSAO, warnings, returned) ||
            !compute(order, returned, debt, &order == &computed.last()) || !mayChangeReceivables(order))
            return false;
        if (returned) warn(warningOfMissingTaxes(order, *returned), warnings);
        warn(warningOfListedPrices(order), warnings);
        noteWhatWasTyped(order);
        const Origin salesman = originOf(order.campORIGENSPED, Brought::Salesman);
        order.antISCODVENPED = salesman == Origin::Register || salesman == Origin::Quote;
    }
    if (!save(computed, alongWith)) return false;
    orders.swap(computed);
    for (qsizetype i = 0; i < orders.size(); ++i)
        if (const auto& before = computed[i].asLoaded) {
            passOnAdvance(orders[i], *before);
            tellWhoseAdvanceItIs(before->campCODCLIPED, referenceOfAdvance(*before), orders[i].campCODCLIPED);
        }
    return true;
}

void leaveClosedAccount(TmanFATURPED& order) {
    if (!znGERAL.IS_I_CONTAS || !isClosedAccount(order.campCODCCCPED)) return;
    const bool isKnown = CONTACLI.seek({order.campCODCLIPED});
    const QString own = isKnown ? ownCodeOf(CONTACLI.table, "CODCONTACL") : QString();
    TmanFATURPED contracts, office;
    // They may be paid into an account of their own, which the next run is the first to name.
    if (order.isOfContract()) DEFAULTparaCONTASaRECEBERdeCONTRATOS(contracts, arqgerLEITURA);
    DEFAULTparaCONTASaRECEBERdePEDIDOS(office, arqgerLEITURA);
    for (const QString& today : {own, contracts.defcliCODCCCINSF, office.defcliCODCCCINSF}) {
        if (!CONTACCC.seek({today}) || isClosedAccount(today)) continue;
        order.campCODCCCPED = today;
        // Nobody has typed this one: the copy for another customer goes into his.
        QString& origins = order.campORIGENSPED;
        if (!origins.isEmpty() && originOf(origins, Brought::Account) == Origin::Typed)
            origins = withOrigin(origins, Brought::Account, Origin::Register);
        return;
    }
}

static QString eventOfRegister(const StoredOrder& order) {
    const bool hasCfop = !order.campCODFISPED1.isEmpty();
    const OpenTables opened(hasCfop ? LIVROFIS.table : LIVROSMU.table);
    if (!opened) return {};
    return hasCfop ? RECUPERA_EVENTO_CONTABILdoCFOP(billedCfop(order))
                   : RECUPERA_EVENTO_CONTABILdoSERVICO(order.campCODSERPED);
}

QString accountingEventFor(const StoredOrder& order) {
    return ownEventOf(eventOfRegister(order));
}

QString warningOfMissingEvent(const StoredOrder& order) {
    const QString event = order.campCODEVEPED.isEmpty() ? eventOfRegister(order) : QString();
    const QString cfop = event.isEmpty() ? QString() : billedCfop(order);
    return event.isEmpty()
               ? event
               : "A NOTA FISCAL NÃO SERÁ LANÇADA NA CONTABILIDADE: ESTA EMPRESA NÃO TEM O EVENTO CONTÁBIL " +
                     event + ", INFORMADO NO " +
                     (cfop.isEmpty() ? "SERVIÇO " + order.campCODSERPED : "CFOP " + cfop) + ".";
}

void showTotalsInTestMode(const TmanFATURPED& order) {
    if (!znGERAL.KISMODOTESTE) return;
    const std::pair<const char*, double> totals[] = {
        {"campVALCONTPED", order.campVALCONTPED}, {"campVALSERPED", order.campVALSERPED},
        {"VRETINSPED", order.VRETINSPED},         {"VRETIRFPED", order.VRETIRFPED},
        {"VRETISSPED", order.VRETISSPED},         {"VALISSCPED", order.VALISSCPED},
        {"campVALLIQPED", order.campVALLIQPED}};
    QString text = "Totais do pedido: ";
    for (const auto& [name, value] : totals)
        text += QString("\r\nSELF.%1: %2").arg(name, TRANSF(value, "@E 999,999,999.9999"));
    APRESENTA_KMENS(text);
}

bool logAccountingEntries(const TmanFATURPED& order) {
    TznlogCONTABIL entries = accountingEntriesOf(order);
    entries.ORIGEMLACTO = orilctLEITURA_ARQUIVO;
    return entries.LLAN_PREPARA_LANCAMENTOSparaLOG_INTEGRACAO() &&
           entries.LLAN_CONTBLOG_GRAVA(msgSEM_MENSAGEM);
}

bool renewAccountingEntries(const TmanFATURPED& order) {
    return LMAX_CONTBLOG_LEITEM(lanFATURAMENTO, CHAVEdoPEDIDO(order.campNUMEROPED)).isEmpty() ||
           logAccountingEntries(order);
}

bool areAccountingEntriesCurrent(const TmanFATURPED& order) {
    TznlogCONTABIL today = accountingEntriesOf(order);
    return std::ranges::all_of(LMAX_CONTBLOG_LEITEM(lanFATURAMENTO, today.CHAVESIST), [&](const auto& line) {
        const auto kind = ITC_TRTBEVENTOS(line.PL1_CHAVESIST.right(5));
        return kind == valRT135 || line.PL1_VALORLAN == FLOAT_ROUND(today.INF_VALORLAN(kind), 2);
    });
}

QString faultOfNewOrder(TmanFATURPED order, QStringList& warnings) {
    takeCompanyAndCfop(order);
    if (!FATURPED_COMPLEMENTA_KMENS(order)) return KMENS_GERAL;
    if (const QString fault = checkHeader(order, fmINCLUSAO).text; !fault.isEmpty()) return fault;
    if (const QString fault = checkProducts(order).fault; !fault.isEmpty()) return fault;
    for (const auto& line : liveLines(order.KTBPEDPRODUTOS)) {
        KMENS_GERAL.clear();
        if (!hasStockFor(order, line, msgSEM_MENSAGEM)) return KMENS_GERAL;
        if (!KMENS_GERAL.isEmpty()) warnings << KMENS_GERAL;
    }
    return {};
}

void renewDiscountCode(int number) {
    const OpenTables tables(tablesOfOrderChanges());
    TmanFATURPED order;
    if (!tables || !loadOrder(order, number) || order.campCODDESPED != "F" || !quoteOfCustomer(order) ||
        !CONTACLI.seek({order.campCODCLIPED}))
        return;
    TmanFATURPED today = order;
    takeCompanyAndCfop(today);
    const ProductCheck products = checkProducts(today);
    if (!products.fault.isEmpty()) return;
    computeWithRates(today, products.returned, ListPrices::Read);
    order.campCODDESPED = discountCodeBesideQuote(today);
    if (order.campCODDESPED != "F")
        std::ignore =
            allOrNothing([&] { return lockUnchanged(order) && writeOrderColumns(order, {"CODDESPED"}); });
}

TmanFATURPED withTotals(TmanFATURPED order) {
    takeCompanyAndCfop(order);
    followFreeTerms(order);
    if (!CONTACLI.seek({order.campCODCLIPED})) return order;
    const ProductCheck products = checkProducts(order);  // for what it completes
    computeWithRates(order, products.returned, ListPrices::LeaveOut);
    return withContributions(order);
}

bool FATURPED_COMPLEMENTA_KMENS(TmanFATURPED& order) {
    REGISTRA("FATURPED_COMPLEMENTA_KMENS");
    const bool hasProducts = order.PED_RETORNA_QTDE_PRODUTOS() > 0,
               hasServices = order.PED_RETORNA_QTDE_SERVICOS() > 0;
    if (!hasProducts && !hasServices && order.purposeNumber() != 2 && order.purposeNumber() != 3)
        return passes({"NÃO FOI INFORMADO SERVIÇO E NEM PRODUTO PARA O PEDIDO. NÃO PODE SER INCLUÍDO ASSIM.",
                       kItemsField});
    order.campCONTEUDPED = !hasServices ? "M" : hasProducts ? "A" : "S";

    // A number that the note has got already belongs to its series.
    if (!order.asLoaded || order.asLoaded->campIDENFEPED.isEmpty()) takeModelAndSeries(order);
    order.campCODTRIBPED =
        PESQUISA_CODIGOdeTRIBUTACAO({order.campCODSERPED, order.campMUNPREPED, billingServiceOf(order)});
    return true;
}
