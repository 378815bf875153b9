#include "orders/saving/waiting_orders.h"

#include <span>

#include "billing_tables/services/municipal_services.h"
#include "framework/codes/code_tables.h"
#include "framework/state/state.h"
#include "framework/tables/opening.h"
#include "framework/text/numbers.h"
#include "framework/text/texts.h"
#include "orders/calculation/amounts.h"
#include "orders/calculation/instalment_values.h"
#include "orders/calculation/order_rates.h"
#include "orders/calculation/order_values.h"
#include "orders/contract_billing/grouped_orders.h"
#include "orders/integration/monthly_billing.h"
#include "orders/integration/quoted_expenses.h"
#include "orders/integration/quoted_terms.h"
#include "orders/integration/receivable_plan.h"
#include "orders/record/order_store.h"
#include "orders/saving/main_cfop.h"
#include "orders/saving/order_checks.h"
#include "orders/saving/order_fields.h"
#include "orders/saving/order_save.h"
#include "orders/saving/proposals.h"
#include "orders/saving/referenced_note.h"
#include "orders/saving/returned_goods.h"
#include "parties/customers.h"
#include "products/catalogue/products.h"
#include "products/fiscal/cfop.h"
#include "products/fiscal/cfop_destination.h"

namespace {

// Earlier versions have computed the relief of a free trade zone otherwise, and the net value depends on the
// customer's other orders: of these it only counts whether there is any.
enum class Compared { Amount, Presence };
struct Tax {
    const char* name;
    double StoredOrder::*value;
    Compared compared = Compared::Amount;
};
constexpr Tax kTaxesOfGoods[] = {{"PIS", &StoredOrder::VALPISCPED},
                                 {"COFINS", &StoredOrder::VALFINCPED},
                                 {"DESCONTO DO ICMS", &StoredOrder::campVALZICMPED, Compared::Presence},
                                 {"DESCONTO DO IPI", &StoredOrder::campVALZIPIPED, Compared::Presence},
                                 {"IPI", &StoredOrder::VALIPIPED},
                                 {"ICMS", &StoredOrder::campVALICMPED},
                                 {"ICMS S.T.", &StoredOrder::campVALSTRPED},
                                 {"DIFAL", &StoredOrder::campVICMUFDPED},
                                 {"FCP", &StoredOrder::campVICMFCPPED},
                                 {"% DO DESCONTO DO ICMS", &StoredOrder::campPERZICMPED},
                                 {"VALOR LÍQUIDO", &StoredOrder::campVALLIQPED, Compared::Presence}};
// Of orders that an earlier version has computed, those that don't depend on how it did so.
constexpr std::span kTaxesOfEarlierGoods = std::span(kTaxesOfGoods).first(4);
constexpr Tax kTaxesOfServices[] = {{"ISS", &StoredOrder::VALISSCPED},
                                    {"ISS RETIDO", &StoredOrder::VRETISSPED},
                                    {"IRRF", &StoredOrder::VRETIRFPED},
                                    {"INSS", &StoredOrder::VRETINSPED},
                                    {"PIS", &StoredOrder::VRETPISPED},
                                    {"COFINS", &StoredOrder::VRETFINPED},
                                    {"CSLL", &StoredOrder::VRETCSOPED},
                                    {"DESCONTO RETIDO", &StoredOrder::campDESRETPED},
                                    {"VALOR LÍQUIDO", &StoredOrder::campVALLIQPED}};

// In words: which of them have changed, and by how much. Empty where it is a matter of rounding.
QStringList differencesOf(std::span<const Tax> taxes, const StoredOrder& order, const StoredOrder& today) {
    constexpr double kMostByRounding = 0.05;
    QStringList differences;
    for (const auto& [name, value, compared] : taxes) {
        const double former = order.*value, current = today.*value;
        if (compared == Compared::Amount ? qAbs(cents(former - current)) > kMostByRounding
                                         : (former != 0) != (current != 0))
            differences << QString("%1: DE %2 PARA %3").arg(name, moneyText(former), moneyText(current));
    }
    return differences;
}

// What the note says of each product and its taxes, and whether it is charged and leaves the stock. The
// authority refuses a wrong code, or one that is no longer in force, and under another situation the base of
// the ICMS may be a reduced one. A new CFOP charges nothing until its register says so.
QStringList differentCodes(const TKTBPEMSERePRO& former, const TKTBPEMSERePRO& today) {
    using Line = TTKTBPEMSERePRO;
    QStringList differences;
    const auto compare = [&](const char* name, const auto& textOf) {
        for (qsizetype i = 0; i < former.size(); ++i)
            if (const QString was = textOf(former[i]), is = textOf(today[i]); today[i].isLive() && was != is)
                differences << QString("%1: DE %2 PARA %3").arg(name, was, is);
    };
    static constexpr std::pair<const char*, QString Line::*> kCodes[] = {
        {"NCM", &Line::PEM_CODNCMPEM},
        {"CST DO ICMS", &Line::PEM_CSTICMPEM},
        {"CSO DO SIMPLES", &Line::PEM_CSOSNPEM},
        {"CST DO IPI", &Line::PEM_CSTIPIPEM},
        {"ENQUADRAMENTO DO IPI", &Line::PEM_CENQIPIPEM},
        {"CST DO PIS", &Line::PEM_CSTPISPEM},
        {"CST DA COFINS", &Line::PEM_CSTFINPEM}};
    for (const auto& code : kCodes) compare(code.first, [&](const Line& line) { return line.*code.second; });
    compare("COBRADO", [](const Line& line) { return BOLtoSTR(!line.PEM_ISSEMCOBRANCA); });
    if (znGERAL.IS_I_ESTOQUE)
        compare("SAI DO ESTOQUE", [](const Line& line) { return BOLtoSTR(line.PEM_ISMOVESTPEM); });
    differences.removeDuplicates();
    return differences;
}

}  // namespace

// The state that the order was taxed for; empty while the customer is still there. Where it isn't known, its CFOP
// still tells the company's own state from all others.
static QString formerState(const StoredOrder& order, const QString& state) {
    const QString own = DMARQUIVOS.TBEMPREINS.text("ESTADOINS");
    if (!order.campESTCLIPED.isEmpty()) return order.campESTCLIPED == state ? QString() : order.campESTCLIPED;
    const QString destination = destinationOfCfop(order.campCODFISPED1);
    if (destination == "1" && state != own) return own;
    return destination == "2" && state == own ? "outro estado" : QString();
}

static QString withholdingOfCustomer() {
    return withholdsTaxes() ? "S" : "N";
}

void followCustomersState(TmanFATURPED& order, const StoredOrder& former) {
    if (!CONTACLI.seek({order.campCODCLIPED})) return;
    const QString state = CONTACLI.table.text("ESTADOCLI");
    if (!formerState(former, state).isEmpty())
        for (auto& line : order.KTBPEDPRODUTOS) takeIcmsRates(order, line);
    order.campESTCLIPED = state;
    order.campCONTICMPED = kindOfTaxpayer();
    order.campCLIRETPED = withholdingOfCustomer();
}

void takeSimplesCredit(TmanFATURPED& order, double rate) {
    TmanFATURPED renewed = order;
    renewSimplesCredit(renewed, rate);
    if (renewed.campALISIMCPED != order.campALISIMCPED) order = renewed;
}

void takeCodesOfToday(TmanFATURPED& order) {
    const auto returned = returnedNote(order);
    for (auto& line : order.KTBPEDPRODUTOS) {
        if (ESTOQMAT.seek({line.PEM_CODMATPEM})) renewCodes(line);
        if (returned) takeImportedPart(*returned, line);
        if (line.PEM_CENQIPIPEM.isEmpty()) line.PEM_CENQIPIPEM = ipiFramingOf(line);  // earlier versions
    }
}

bool writeWhatNoteHas(const TmanFATURPED& order) {
    const StoredOrder& stored = *order.asLoaded;
    const auto codesOf = [](const TTKTBPEMSERePRO& line) {
        return std::tie(line.PEM_CODBARPEM, line.PEM_CODCESTPEM, line.PEM_NUMFCIPEM, line.PEM_PERCFCIPEM,
                        line.PEM_CENQIPIPEM);
    };
    const bool hasSameCredit = order.campALISIMCPED == stored.campALISIMCPED;
    return (hasSameCredit &&
            std::ranges::equal(order.KTBPEDPRODUTOS, stored.KTBPEDPRODUTOS, {}, codesOf, codesOf)) ||
           ((hasSameCredit || writeOrderColumns(order, {"ALISIMCPED", "VALCREICMP"})) &&
            FATURPEM_GRAVAITEMdePEDIDOVENDA(order.campNUMEROPED, "M", order.KTBPEDPRODUTOS));
}

// Who is no taxpayer has the IPI in his base and pays no substitution, and between states the destination has its share
// from him alone. Tests take all for such.
static QString faultOfTaxpayer(const TmanFATURPED& order) {
    const bool isNoTaxpayer = customerIsNoTaxpayer(),
               isElsewhere = destinationOfCfop(order.campCODFISPED1) == "2";
    const bool wasForResale = isElsewhere && order.purposeNumber() == 4
                                  ? !faultOfDestination(order.campDESTMERPED).isEmpty()
                                  : !faultOfDestination(order).isEmpty() &&
                                        (isElsewhere || order.VALIPIPED != 0 || order.campVALSTRPED != 0);
    const auto isTaxedOtherwise = [&](const auto& line) {
        return line.PEM_AICMUFDPEM_AliquotaInterna != 0 &&
               (line.PEM_PICMPRVPEM != 0) !=
                   owesIcmsToDestination(order, isNoTaxpayer, line.PEM_ALIQICMPEM_PropriaOriginal);
    };
    const bool wasNone = order.campCONTICMPED == "N" && !isNoTaxpayer;
    if (!wasForResale && !wasNone && std::ranges::none_of(liveLines(order.KTBPEDPRODUTOS), isTaxedOtherwise))
        return {};
    return isNoTaxpayer ? "O CLIENTE NÃO É CONTRIBUINTE DO ICMS, E O PEDIDO FOI CALCULADO PARA QUEM É."
                        : "O CLIENTE É CONTRIBUINTE DO ICMS, E O PEDIDO FOI CALCULADO PARA QUEM NÃO É.";
}

static QString faultOfMainCfop(const TmanFATURPED& order) {
    const QString &former = order.campCODFISPED1, origins = originsBeforeQuote(order);
    QString today = former;
    TKTBPEMSERePRO products = order.KTBPEDPRODUTOS;
    if (isOfRegister(origins))
        followRegisters(today, origins, products, order.campCODCLIPED, order.campESTCLIPED,
                        order.campCONTICMPED);
    return today == former
               ? QString()
               : QString("O CFOP PRINCIPAL DO CLIENTE MUDOU DEPOIS QUE O PEDIDO FOI GRAVADO: DE %1 PARA %2.")
                     .arg(former, today);
}

// It can't be altered either, until it gets another CFOP.
static QString faultOfIpi(const TmanFATURPED& order) {
    return order.purposeNumber() == 1 && order.VALIPIPED != 0 && ABREFLAG(flg15PCLIISEIPI) == "S"
               ? "O CLIENTE PASSOU A SER ISENTO/SUSPENSO DE IPI DEPOIS QUE O PEDIDO FOI GRAVADO."
               : "";
}

// Returns have the taxes of their notes.
static QString faultOfGoods(const TmanFATURPED& order) {
    if (order.purposeNumber() != 1 || order.KIS_NFdeIMPORTACAO) return {};
    const bool isOfEarlierVersion = order.campINFORMADOS.isEmpty();
    TmanFATURPED today = order;
    if (!isOfEarlierVersion) renewProposals(today);
    today = withTotals(today);
    // Earlier versions have saved orders of companies that have no rates.
    const auto isSameRate = [&](double former, double current) {
        return former == current || (isOfEarlierVersion && current == 0);
    };
    const auto hasSameContributions = [&](const auto& former, const auto& line) {
        return isSameRate(former.PEM_ALIPISCPEM, line.PEM_ALIPISCPEM) &&
               isSameRate(former.PEM_ALIFINCPEM, line.PEM_ALIFINCPEM);
    };
    // In a free trade zone their bases follow the ICMS table, too.
    if (std::ranges::equal(order.KTBPEDPRODUTOS, today.KTBPEDPRODUTOS, hasSameContributions)) {
        today.VALPISCPED = order.VALPISCPED;
        today.VALFINCPED = order.VALFINCPED;
    }
    QStringList differences =
        differencesOf(isOfEarlierVersion ? kTaxesOfEarlierGoods : std::span(kTaxesOfGoods), order, today);
    if (!isOfEarlierVersion) differences += differentCodes(order.KTBPEDPRODUTOS, today.KTBPEDPRODUTOS);
    if (differences.isEmpty()) return {};
    const auto isRelievedAsToday = [&](double StoredOrder::*relief) {
        return (order.*relief != 0) == (today.*relief != 0);
    };
    const bool isSameRelief =
        isRelievedAsToday(&StoredOrder::campVALZICMPED) && isRelievedAsToday(&StoredOrder::campVALZIPIPED);
    return QString("%1 DEPOIS QUE O PEDIDO FOI GRAVADO.\r\n%2.")
        .arg(isSameRelief ? "O CADASTRO DO PRODUTO, DO CFOP OU DA EMPRESA OU A TABELA DO ICMS MUDOU"
                          : "A ISENÇÃO DE ZONA FRANCA DO CLIENTE MUDOU",
             differences.join("; "));
}

// What goes back to its supplier has the price that was paid.
static QString faultOfPrices(const TmanFATURPED& order) {
    TmanFATURPED today = order;
    takeCorrectedPurchase(today);
    if (today.KTBPEDPRODUTOS != order.KTBPEDPRODUTOS)
        return "O PREÇO DA COMPRA FOI CORRIGIDO DEPOIS QUE A DEVOLUÇÃO FOI GRAVADA.";
    takeCorrectedRate(today);
    return today.KTBPEDPRODUTOS == order.KTBPEDPRODUTOS
               ? ""
               : "A COTAÇÃO DA MOEDA FOI CORRIGIDA DEPOIS QUE O PEDIDO FOI GRAVADO.";
}

// Its CFOP may since name the deposit that the goods are in: they would enter it in place of leaving it.
static QString faultOfDeposits(const TKTBPEMSERePRO& lines) {
    for (const auto& line : liveLines(lines))
        if (const QString fault = LIVROFIS.seek({line.PEM_CODFISPEM}) ? faultOfCounterpart(line) : "";
            !fault.isEmpty())
            return fault;
    return {};
}

static QString faultOfAdvance(const StoredOrder& order) {
    if (hasLostAdvance(order))
        return "O ADIANTAMENTO DO CLIENTE FOI EXCLUÍDO DO CONTAS A RECEBER DEPOIS QUE O PEDIDO FOI GRAVADO, E NÃO SERIA COBRADO.";
    if (!lacksAdvance(order)) return {};
    return (order.campPREREFEPED.isEmpty() ? QString("A COTAÇÃO %1").arg(order.campNUMCOTPED)
                                           : "A REFERÊNCIA " + order.campPREREFEPED) +
           " TEM UM ADIANTAMENTO QUE O PEDIDO AINDA NÃO DESCONTA.";
}

static QString tellMove(const QString& former, const QString& state) {
    return QString("O CLIENTE MUDOU DE ESTADO DEPOIS QUE O PEDIDO FOI GRAVADO: DE %1 PARA %2.")
        .arg(former, state);
}

QString currentRegime() {
    return TznADM::ADM_TRTIPOEMPSIM(simnacCODIGOZUNOtoRGIMETRIBUTARIO, znGERAL.TIPOEMPSIM).toString();
}

bool isOfFormerRegime(const StoredOrder& order) {
    return (order.campREGITRIPED == "1") != znGERAL.isInSimples();
}

// Whether its ISS would be another city's if it was altered today.
static bool hasMovedToAnotherCity(const StoredOrder& order, const StoredOrder& today) {
    const auto isTaxedIn = [&](const QString& place) { return isTaxedElsewhere(order.campCODSERPED, place); };
    return today.campMUNPREPED != order.campMUNPREPED && owesIss(order) &&
           (isTaxedIn(today.campMUNPREPED) || isTaxedIn(order.campMUNPREPED));
}

static double keptBack(const StoredOrder& order) {
    return order.VRETISSPED + order.VRETIRFPED + order.VRETINSPED + order.campDESRETPED;
}

TmanFATURPED withServicesOfToday(TmanFATURPED order) {
    const StoredOrder& stored = *order.asLoaded;
    renewProposals(order);
    CALCULA_VALORES_E_IMPOSTOSdosSERVICOS(order, ratesOf(order, ListPrices::LeaveOut));
    order.campVALLIQPED = cents(stored.campVALLIQPED + stored.VRETPISPED + stored.VRETFINPED +
                                stored.VRETCSOPED + keptBack(stored) - keptBack(order));
    if (order.KTBFATURA.isEmpty()) return order;
    for (TKTBFATURA& instalment : order.KTBFATURA)
        instalment = {.PAR_VECTOPAR = instalment.PAR_VECTOPAR,
                      .PAR_VECPARTXT = {},
                      .PAR_REFEPAR = {},
                      .PAR_VALTOTPAR = instalment.PAR_VALTOTPAR};
    spreadOverInstalments(order);
    return order;
}

// These go by the sum of the customer's months, for which all of his orders are read: only where it matters.
static void withholdContributions(TmanFATURPED& order, TmanFATURPED& today) {
    const auto isSame = [&](const auto... value) { return ((order.*value == today.*value) && ...); };
    if (isSame(&StoredOrder::ALIQPISPED, &StoredOrder::ALIQFINPED, &StoredOrder::ALIQCSOPED) &&
        std::ranges::equal(order.KTBFATURA, today.KTBFATURA, {}, &TKTBFATURA::PAR_VALSERCSO,
                           &TKTBFATURA::PAR_VALSERCSO)) {
        for (const auto value :
             {&StoredOrder::VRETPISPED, &StoredOrder::VRETFINPED, &StoredOrder::VRETCSOPED}) {
            today.*value = order.*value;
            today.campVALLIQPED = cents(today.campVALLIQPED - order.*value);
        }
        return;
    }
    if (!today.KTBFATURA.isEmpty()) withholdByMonthlyBilling(today, true);
    if (!isBeingPaid(*order.asLoaded)) withholdByMonthlyBilling(order, true);
}

// Under a monthly limit a note counts for those after it, though nothing is withheld from itself.
static bool countsOnlyToday(const StoredOrder& order, const StoredOrder& today) {
    return order.campEMITENFPED == "S" && order.ALIQPISPED + order.ALIQFINPED + order.ALIQCSOPED == 0 &&
           std::ranges::any_of(today.KTBFATURA, &TKTBFATURA::PAR_ISJAGRAVOUCONTAATL);
}

static void takeIssOfSimples(TmanFATURPED& order, const TmanFATURPED& today) {
    if (!znGERAL.isInSimples() || isOfFormerRegime(order) || order.VRETISSPED != 0) return;
    if (today.VRETISSPED != 0 || order.ALIQISSPED == 0 || today.ALIQISSPED == 0) return;
    order.ALIQISSPED = today.ALIQISSPED;
    order.VALISSCPED = today.VALISSCPED;
}

void takeIssOfSimples(TmanFATURPED& order) {
    if (znGERAL.isInSimples()) takeIssOfSimples(order, withServicesOfToday(order));
}

static QString faultOfServices(TmanFATURPED order) {
    TmanFATURPED today = withServicesOfToday(order);
    takeIssOfSimples(order, today);
    withholdContributions(order, today);
    const QString difference = differencesOf(kTaxesOfServices, order, today).join("; ");
    const bool hasMoved = hasMovedToAnotherCity(order, today);
    if (difference.isEmpty() && !hasMoved && !countsOnlyToday(order, today)) return {};
    const QString &former = order.campESTCLIPED, state = CONTACLI.table.text("ESTADOCLI");
    const QString reason =
        !former.isEmpty() && (former == "EX") != (state == "EX") ? tellMove(former, state)
        : hasMoved ? "O MUNICÍPIO DA PRESTAÇÃO MUDOU NO CADASTRO DO CLIENTE DEPOIS QUE O PEDIDO FOI GRAVADO."
        : order.ALIQISSPED == 0 && today.ALIQISSPED != 0
            ? "O SERVIÇO DEVE ISS, E O PEDIDO FOI GRAVADO SEM ELE."
        : !order.campCLIRETPED.isEmpty() && order.campCLIRETPED != withholdingOfCustomer()
            ? "O CLIENTE PASSOU A TER CNPJ, OU DEIXOU DE TER, DEPOIS QUE O PEDIDO FOI GRAVADO."
        : isOfFormerRegime(order)
            ? "A EMPRESA MUDOU DE REGIME TRIBUTÁRIO DEPOIS QUE O PEDIDO FOI GRAVADO."
            : "O CADASTRO DO CLIENTE, DO SERVIÇO OU DA EMPRESA MUDOU DEPOIS QUE O PEDIDO FOI GRAVADO.";
    return reason + (difference.isEmpty() ? "" : "\r\n" + difference + ".") +
           " ALTERE-O E CONFIRA O ISS E AS RETENÇÕES.";
}

// What the city has stays as it was sent.
QString faultOfWaitingServices(const TmanFATURPED& order) {
    if (order.isIssuedOrCancelled() || order.mayBeWithCity() || !CONTACLI.seek({order.campCODCLIPED}))
        return {};
    if (const QString fault = faultOfAdvance(order); !fault.isEmpty())
        return fault + " ALTERE-O, E O VALOR A RECEBER SERÁ ACERTADO.";
    if (billsInSpiteOfAdvance(order))
        return "UM PEDIDO COBRADO COM O CONTRATO É DE UMA COTAÇÃO QUE JÁ TEM UM ADIANTAMENTO. EXCLUA ESTE E FATURE O CONTRATO NOVAMENTE.";
    return faultOfServices(order);
}

QString faultOfWaitingOrder(const TmanFATURPED& order) {
    const QString cure = "\r\nAltere o pedido, confira o CFOP e os impostos e faça uma nova remessa.";
    if (const QString fault = faultOfAdvance(order); !fault.isEmpty())
        return fault +
               "\r\nAltere o pedido, e o valor a receber será acertado. Depois faça uma nova remessa.";
    if (isOfFormerRegime(order))
        return "A EMPRESA MUDOU DE REGIME TRIBUTÁRIO DEPOIS QUE O PEDIDO FOI GRAVADO." + cure;
    if (!CONTACLI.seek({order.campCODCLIPED})) return KMENS_GERAL;
    const QString state = CONTACLI.table.text("ESTADOCLI"), former = formerState(order, state);
    if (!former.isEmpty()) return tellMove(former, state) + cure;
    // The company may have moved, too. In the Simples no tax would tell.
    if (const QString& cfop = order.campCODFISPED1; !cfop.isEmpty() && !VALIDA_CFOPxESTADO(cfop, state))
        return KMENS_GERAL + cure;
    QString fault = faultOfTaxpayer(order);
    if (fault.isEmpty()) fault = faultOfMainCfop(order);
    if (fault.isEmpty()) fault = faultOfIpi(order);
    if (fault.isEmpty()) fault = faultOfDeposits(order.KTBPEDPRODUTOS);
    if (fault.isEmpty()) fault = faultOfGoods(order);
    if (fault.isEmpty()) fault = faultOfPrices(order);
    if (fault.isEmpty()) fault = faultOfExpenses(order);
    return fault.isEmpty() ? fault : fault + cure;
}

QString faultOfWaitingContent(const TmanFATURPED& order) {
    const QString fault = order.campCONTEUDPED != "M" ? faultOfWaitingServices(order) : QString();
    return fault.isEmpty() && order.campCONTEUDPED != "S" ? faultOfWaitingOrder(order) : fault;
}
