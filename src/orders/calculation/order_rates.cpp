#include "orders/calculation/order_rates.h"

#include "billing_tables/billing_parameters.h"
#include "billing_tables/services/billing_services.h"
#include "billing_tables/services/municipal_services.h"
#include "company/tax_data.h"
#include "framework/codes/fiscal/state_rules.h"
#include "framework/codes/fiscal/tax_situations.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "orders/calculation/amounts.h"
#include "orders/calculation/order_values.h"
#include "orders/integration/quoted_expenses.h"
#include "orders/saving/proposals.h"
#include "parties/customers.h"
#include "parties/places/municipalities.h"
#include "products/catalogue/products.h"
#include "products/fiscal/cfop.h"
#include "products/fiscal/cfop_parts.h"
#include "products/fiscal/icms_rates.h"
#include "products/fiscal/icms_situations.h"
#include "products/fiscal/ncm.h"
#include "products/fiscal/simples_situations.h"
#include "products/stock/movements.h"

using namespace TzncnpjieTRATA;

namespace {

using Line = TTKTBPEMSERePRO;
const Table& company = DMARQUIVOS.TBEMPREINS;
const Table& customer = DMCONTAS.TBCONTACLI;
const Table& product = DMESTOQUE.TBESTOQmat;

// Products

// Only sales within the country tell their burden.
BurdenRates burdenOfProduct(const Line& line) {
    if (!ESTOQCLF.seek({line.PEM_CLASFISPEM}) || RECUPERA_TIPO_OPERACAO(line.PEM_CODFISPEM) != "V" ||
        ABREFLAG(flg15CALCARTRIB) == "N" || IDENTIFICAseCFOPdeEXPORTACAO(line.PEM_CODFISPEM))
        return {};
    const Table& ncm = ESTOQCLF.table;
    const bool isNational = QStringList{"0", "3", "4", "5"}.contains(line.PEM_CSTICM_TAB_A());
    // State and town take the same from imported goods.
    return {.state = ncm.number("ALIESTNCLF"),
            .federal = ncm.number(isNational ? "ALIFEDNCLF" : "ALIFEDICLF"),
            .municipal = ncm.number("ALIMUNNCLF"),
            .isCompanysOwn = ABREFLAG(flgORIGALICLF) == "P",
            .tableKey = ncm.text("CHVIBPTCLF")};
}

void takeProduct(ProductRates& rates, const Line& line) {
    if (!ESTOQMAT.seek({line.PEM_CODMATPEM})) return;
    rates.maximumDiscount = APURA_PERC_DESCONTO_MAXIMO();
    rates.ipiReduction = product.number("PERREDIPI");
    if (rates.hasSubstitution)
        if (const auto margin = IDENTIFICA_IVAdoPRODUTO(customer.text("ESTADOCLI"))) {
            rates.margin = margin->vtredSTRPERPEM_IVAdoST;
            rates.marginKind = margin->vtredTIPSTRCPEM;
        }
    rates.ipiRate = IDENTIFICA_ALIQUOTAdoIPI(line.PEM_CODMATPEM);
}

void takeCfop(ProductRates& rates, const Line& line) {
    rates.isCfopKnown = LIVROFIS.seek({line.PEM_CODFISPEM});
    rates.countsAsBilling = rates.isCfopKnown && LIVROFIS.table.text("MATBASFFIS") == "+";
    rates.wasBilledBefore =
        rates.isCfopKnown && !rates.countsAsBilling && LIVROFIS.table.text("OPERAFIS") == "V";
    rates.bearsNoIcmsAnywhere =
        IDENTIFICAseCFOPcomRETORNO(line.PEM_CODFISPEM) || operationOf(line.PEM_CODFISPEM) == kSaleForExport;
    rates.expensesEnterIpiBase = ABREFLAG(flg14SOMACESIPI) != "N";
    rates.icmsEntersItsOwnBase = ABREFLAG(flg13BASICMDENT) != "N";
    // Goods that nobody is billed for, or that go back, have no discount: their price is another deal's.
    if (!rates.countsAsBilling) rates.maximumDiscount = 0;
}

// Of what goes to the current customer.
double rateByOrigin(double rate, const Line& line) {
    const QString there = customer.text("ESTADOCLI");
    const bool isElsewhere = there != company.text("ESTADOINS") && there != "EX";
    return isElsewhere && isImportedOrigin(line.PEM_CSTICM_TAB_A()) ? std::min(rate, kInterstateRateOfImports)
                                                                    : rate;
}

// Elsewhere in the country, where they are no exempt sale.
bool areSoldWithReducedBase(const QString& cfop) {
    const auto goods = goodsOf(cfop);
    const auto record = cursorByKey(LIVROFIS.table);
    return goods && record->seek(cfop.left(1) + codeOf(kSale, *goods) + cfop.mid(5)) &&
           VERIFICAseICMS_COM_REDUCAO_BASE(record->text("CSTICMFIS"));
}

void takeIcms(ProductRates& rates, const TmanFATURPED& order, const Line& line, bool isFreeZone) {
    const QString state = customer.text("ESTADOCLI");
    if (line.PEM_ALIQICMPEM_AliquotaPropria == 0) rates.icmsRate = icmsRatesFor(order, line).own;
    if (isFreeZone)
        rates.freeZoneIcmsRate = rateByOrigin(
            IDENTIFICA_ALIQUOTASdoICMS(state, customer.text("INSCRCLI"), line.PEM_CLASFISPEM, {}).own, line);
    rates.icmsTaxation = CST_ICMS_TIPOdaTRIBUTACAO(line.PEM_CSTICMPEM);
    if (!LOCALIZA_TABELAdeALIQUOTASdoICMS(line.PEM_CLASFISPEM, state)) return;
    const double reduction = ESTOQRED.table.number("PERICMCRED");
    rates.fcpRate = ESTOQRED.table.number("PICMFCPRED");
    if (VERIFICAseICMS_COM_REDUCAO_BASE(line.PEM_CSTICMPEM)) rates.icmsReduction = reduction;
    // The relief is what would be due without it.
    if (isFreeZone && reduction != 0 && areSoldWithReducedBase(line.PEM_CODFISPEM))
        rates.freeZoneIcmsRate *= 1 - reduction / 100;
}

ProductRates ratesOfProduct(const TmanFATURPED& order, const Line& line, bool isFreeZoneForIcms) {
    ProductRates rates;
    if (!line.isLive()) return rates;
    const QString& regime = order.campREGITRIPED;
    rates.sharedNoIcms = isPurchaseElsewhere(order.campCODFISPED1);
    rates.hasSubstitution = regime == "3"   ? VERIFICAseICMS_COM_ST(line.PEM_CSTICMPEM)
                            : regime == "1" ? VERIFICAseCSOSN_COM_ST(line.PEM_CSOSNPEM)
                                            : true;
    rates.allowsSimplesCredit = VERIFICAseCSOSN_PERMITE_CREDITO(line.PEM_CSOSNPEM);
    rates.ipiTaxation = TmanCST_IPI().CST_IPI_TRADUZ_CODIGO(line.PEM_CSTIPIPEM, 4);
    takeProduct(rates, line);
    takeCfop(rates, line);
    takeIcms(rates, order, line, isFreeZoneForIcms);
    // In the Simples Nacional only the code 900 has a place for an own ICMS, whatever the CST says. Its sales
    // have charged none: what comes back bears that of its note, if one is found there.
    const bool comesBack = order.campTIPONFPED == "E" && order.campFINANFEPED == "D";
    if (regime == "1" && (comesBack || line.PEM_CSOSNPEM != "900") && rates.icmsTaxation == "Tributado")
        rates.icmsTaxation = "Outras";
    rates.burden = burdenOfProduct(line);
    return rates;
}

// Services

// That of the city, or else the general one.
BurdenRates burdenOfService(const TmanFATURPED& order) {
    const Table& service = LIVROSMU.table;
    BurdenRates rates;
    for (const QString& city : {order.campMUNPREPED, QString()}) {
        if (!PESQUISA_SERVICO_MUNICIPAL({order.campCODSERPED, city})) return {};
        const bool isAbroad = customer.text("ESTADOCLI") == "EX" && service.number("ALIFEDISMU") != 0;
        rates = {service.number("ALIESTNSMU"), service.number(isAbroad ? "ALIFEDISMU" : "ALIFEDNSMU"),
                 service.number("ALIMUNNSMU"), ABREFLAG(flg02ORIGALISMU) == "P", service.text("CHVIBPTSMU")};
        if (rates.state + rates.federal + rates.municipal != 0) break;
    }
    return rates;
}

void takeFederalRates(ServiceRates& rates) {
    TinsFISCAIS taxes;
    if (!withholdsTaxes() || !taxes.LE_DADOSFISCAIS()) return;
    rates.inss = taxes.PERCINSRET;
    rates.leastGuide = taxes.LIMIDARF;
    if (!withholdsFederalTaxes()) return;
    const auto unlessExempt = [](double rate, TflgFLAGCLI ofCustomer, const char* ofCompany) {
        return ABREFLAG(ofCustomer) == "S" || company.text(ofCompany) == "S" ? 0 : rate;
    };
    rates.customerWithholdsIrrf = ABREFLAG(flg07PCLIISERECIRF) != "S";
    rates.pis = unlessExempt(taxes.ALIQPISRET, flg01PCLIISERECPIS, "EMPISEPIS");
    rates.cofins = unlessExempt(taxes.ALIQFINRET, flg02PCLIISERECFIN, "EMPISEFIN");
    rates.csll = unlessExempt(taxes.ALIQCSORET, flg05PCLIISERECCSO, "EMPISECSO");
}

ServiceRates ratesOfServices(const TmanFATURPED& order) {
    const bool isPaid = order.campMEIOPAGPED != "90";  // else there is nothing to withhold from
    ServiceRates rates{.retainedDiscount = isPaid ? customer.number("PERDESCLI") : 0};
    if (order.PED_RETORNA_QTDE_SERVICOS() == 0) return rates;
    if (isPaid) takeFederalRates(rates);
    rates.customerWithholdsIss = isPaid && withholdsTaxes();
    const MunicipalService service{order.campCODSERPED, order.campMUNPREPED, billingServiceOf(order)};
    rates.irrf = PESQUISA_ALIQUOTA_IRRF(service);
    rates.iss = PESQUISA_ALIQUOTA_ISS(service);
    rates.owesIss = owesIss(order);
    // São Paulo cuts the cents of its tax; the notes of Morungaba's companies round them all the same.
    rates.issIsTruncated = MUNICIPIO_PRESTACAO_SERVICO_IS_SAO_PAULO(
                               municipalityTaxing(order.campCODSERPED, order.campMUNPREPED)) &&
                           znGERAL.vtCODIGOdoIBGEdaEMPRESA != "3532009";
    rates.burden = burdenOfService(order);
    return rates;
}

}  // namespace

double simplesCreditRate(const StoredOrder& order) {
    const bool isWithoutCredit = order.campFINANFEPED == "U" &&
                                 !VERIFICAseCSOSN_PERMITE_CREDITO(RECUPERA_CSOdoSN(order.campCODFISPED1));
    return customerIsNoTaxpayer() || isWithoutCredit ? 0 : company.number("ALIQSIMCAL");
}

OrderRates ratesOf(const TmanFATURPED& order, ListPrices prices) {
    CONTACLI.seekOrNone({order.campCODCLIPED});
    const QString freeZone = ABREFLAG(flg04ISENTOZFCLI);
    OrderRates rates{.isFreeZoneForIpi = freeZone == "A" || freeZone == "P",
                     .isFreeZoneForIcms = (freeZone == "A" || freeZone == "C") && !isInZoneOfCompany(),
                     .customerIsNoTaxpayer = customerIsNoTaxpayer(),
                     .mainCfopCountsAsBilling = !isFree(order.campCODFISPED1),
                     .simplesCredit = simplesCreditRate(order),
                     .expensesBilledBefore = expensesBilledBefore(order),
                     .services = ratesOfServices(order)};
    for (const Line& line : order.KTBPEDPRODUTOS) {
        rates.products << ratesOfProduct(order, line, rates.isFreeZoneForIcms);
        if (prices != ListPrices::Read || !line.isLive() || !ESTOQMAT.seek({line.PEM_CODMATPEM})) continue;
        Line priced = line;
        // A customer's own price isn't off the table that was chosen for another one. In a quote it may be.
        if (proposerOf(priced, ProposedOfProduct::Price) == kOfCustomer) priced.PEM_CODPREPEM.clear();
        rates.products.last().listPrice = listPriceOf(priced, order.campCODCLIPED, {}, Quotations::OrTheLast);
    }
    return rates;
}

IcmsRates IDENTIFICA_ALIQUOTASdoICMS(const QString& state, const QString& registration,
                                     const QString& classification, const QString& taxpayer) {
    REGISTRA("IDENTIFICA_ALIQUOTASdoICMS");
    if (!LOCALIZA_TABELAdeALIQUOTASdoICMS(classification, state)) return {};
    const Table& row = ESTOQRED.table;
    const QString ownState = company.text("ESTADOINS");
    IcmsRates rates{row.number("AICMPRORED")};
    // A row for all states has them for the others alone: at home there is no destination beside the own rate.
    if (state != ownState) {
        rates.vtALIQUOTA_INTERNAdoDESTINO = row.number("AICMINTRED");
        rates.vtALIQUTAdoFCP = row.number("PICMFCPRED");
    }
    const bool isTaxpayer = VERIFICAseCONTRIBUINTEdeICMS(ctrFISCAL, registration, taxpayer) == "S";
    if (rates.own == 0 && state != ownState && !isTaxpayer) rates.own = row.number("AICMFNCRED");
    // Between states their common rate counts for consumers too; foreign trade has that of the own state.
    if (rates.own == 0 && LIVROEST.DBSEEK(state == "EX" ? ownState : state))
        rates.own = LIVROEST.table.number("ALIQICM");
    if (standsForZero(rates.own)) rates.own = 0;
    return rates;
}

bool isPurchaseElsewhere(const QString& mainCfop) {
    const QString kind = mainCfop.left(1) + RECUPERA_TIPO_OPERACAO(mainCfop);
    const bool isFromOthers = IDENTIFICAseCFOPdeBONIFICACAO(mainCfop) ||
                              IDENTIFICAseCFOPdeREMESSAdeCONSIGNACAO(mainCfop) ||
                              IDENTIFICAseCFOPdeENTRADAdeTERCEIROS(mainCfop);
    return kind == "2C" || kind == "6D" || (mainCfop.startsWith('2') && isFromOthers);
}

IcmsRates icmsRatesFor(const StoredOrder& order, const Line& line) {
    const QString here = company.text("ESTADOINS"), there = customer.text("ESTADOCLI");
    IcmsRates rates = IDENTIFICA_ALIQUOTASdoICMS(there, customer.text("INSCRCLI"), line.PEM_CLASFISPEM,
                                                 ABREFLAG(flg16CONTICMCLI));
    if (isPurchaseElsewhere(order.campCODFISPED1) && rates.own == interstateIcmsRate(here, there))
        rates.own = interstateIcmsRate(there, here);
    rates.own = rateByOrigin(rates.own, line);
    return rates;
}

SalePrice proposedPrice(const QString& customerCode) {
    SalePrice price = IDENTIFICA_PRECOdeVENDA({}, customerCode);
    if (price.value == 0 && ABREFLAG(flg52UTIULTCUS) == "S") {
        const double units = unitsOfPrice(ABREFLAG(flg04UNIVALMAT));
        price.value = units == 1 || product.number("CUSTABMAT") != 0
                          ? IDENTIFICA_ULTIMO_CUSTOdoPRODUTO() * units
                          : FLOAT_ROUND(lastEntryCost(units), 6);
    }
    return price;
}

double listPriceOf(const Line& line, const QString& customerCode, const DocumentCurrency& currency,
                   Quotations quotations) {
    return priceFor(line.PEM_UNIVALPEM,
                    priceForDiscounts(line.PEM_CODPREPEM, customerCode, currency, quotations),
                    ABREFLAG(flg04UNIVALMAT));
}

double APURA_PERC_DESCONTO_MAXIMO() {
    const double general = DMARQUIVOS.TBARQINS.number("DESMAXINS"), own = product.number("DESMAXMAT");
    return general == 99 ? 0 : own != 0 ? own : general;
}

bool owesIss(const StoredOrder& order) {
    const QString &service = order.campCODSERPED, &place = order.campMUNPREPED;
    const bool isExport = customer.text("ESTADOCLI") == "EX" && isExported(service, place);
    return order.campTIPOSERPED != "L" && !isExport &&
           PESQUISA_CODIGOdeTRIBUTACAO({service, place, billingServiceOf(order)}) == "T";
}

QString billingServiceOf(const StoredOrder& order) {
    QString last;
    for (const Line& line : liveLines(order.KTBPEDSERVICOS))
        if (const QString code = serviceOfItem(line.PEM_CODMATPEM); FATURTSE.seek({code})) last = code;
    return last;
}

bool withholdsTaxes() {
    return CGC_QUAL_CONTEUDO(customer.text("CGCCLI")) == cnpjcpfCNPJ && customer.text("ESTADOCLI") != "EX";
}
bool withholdsFederalTaxes() {
    return withholdsTaxes() && !znGERAL.isInSimples();
}

bool APURA_FLAGdaRETENCAOdoISS(const QString& municipality) {
    REGISTRA("APURA_FLAGdaRETENCAOdoISS");
    if (company.text("EMPISEISS") == "S" || ABREFLAG(flg19PCLIISERECISS) == "S" || municipality.isEmpty() ||
        !withholdsTaxes())
        return false;
    const auto municipalities = cursorByKey(CONTAMUN.table);
    return municipalities->locate({"CODZUNOMUN"}, {municipality}) && municipalities->text("RETISSMUN") == "S";
}

bool VERIFICAseOPERACAO_INTERESTADUAL(const TmanFATURPED& order, double ownRate) {
    return owesIcmsToDestination(order, customerIsNoTaxpayer(), ownRate);
}

void CALCULA_PESO_LIQUIDO_BRUTO(TmanFATURPED& order) {
    REGISTRA("CALCULA_PESO_LIQUIDO_BRUTO");
    double gross = 0, net = 0;
    for (Line& line : liveLines(order.KTBPEDPRODUTOS)) {
        const double quantity = ESTOQMAT.seek({line.PEM_CODMATPEM}) ? line.PEM_QTDITEPEM : 0;
        gross += line.PEM_PESOBRUPEM = product.number("PESOBRUMAT") * quantity;
        net += line.PEM_PESOLIQPEM = product.number("PESOLIQMAT") * quantity;
    }
    if (!order.hasTypedGrossWeight) order.campPESOBRUPED = gross;
    if (!order.hasTypedNetWeight) order.campPESOLIQPED = net;
}
