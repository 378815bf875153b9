#include "orders/contract_billing/service_items.h"

#include "billing_tables/services/billing_services.h"
#include "billing_tables/services/contracted_services.h"
#include "billing_tables/services/descriptions.h"
#include "billing_tables/services/municipal_services.h"
#include "framework/codes/currency_quotation.h"
#include "framework/state/state.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/text/text_lists.h"
#include "framework/text/texts.h"
#include "orders/calculation/order_rates.h"
#include "orders/contract_billing/billed_months.h"
#include "orders/saving/order_fields.h"
#include "orders/texts/text_lines.h"
#include "parties/customers.h"

namespace {

const Table& customer = DMCONTAS.TBCONTACLI;
const Table& billingService = DMFATURA.TBFATURTSE;
Table& service = DMCONTAS.TBCONTASER;

// The texts of services are wider than the lines of an order.
QStringList inLinesOfOrder(const QStringList& texts) {
    QStringList lines;
    for (const QString& text : texts)
        lines << (text.size() > kTextLineLength
                      ? STRINGtoARRAY_COM_TAMANHOeDELIMITADOR(text, " ", kTextLineLength)
                      : QStringList{text});
    return lines;
}

QStringList descriptionOfItem(const QString& month, int months, bool isFirst) {
    QStringList texts =
        CONTADSC_LEITEM(service.isEmpty("DESCRSER") ? dscSERVICOdoFATURAMENTO : dscSERVICOdoCLIENTE);
    for (QString& text : texts)
        text = withoutTrailingBlanks(withMonth(text, month).left(2 * kDescriptionLineLength));
    if (const QString period = ABREFLAG(flg06PERCONCLI); period != "M" && months == monthsOfBillingPeriod())
        texts.first() += " " + CONTACLI_TRPERCONCLI(trcbCODIGOtoTXTASPAS, period).toString().trimmed();
    if (isFirst && !customer.isEmpty("HISTMANCLI") && ABREFLAG(flg11DETFATCLI) != "N")
        texts << withMonth(customer.text("HISTMANCLI"), month);
    return inLinesOfOrder(texts);
}

}  // namespace

QString withMonth(const QString& text, const QString& month) {
    const QString& symbol = znGERAL.KSIMBOLOdeCOMPLEMENTACAO;
    qsizetype at = text.indexOf(symbol);
    while (symbol == "%" && at > 0 && text[at - 1].isDigit()) at = text.indexOf(symbol, at + 1);
    return at < 0 ? text : text.left(at) + month + text.mid(at + symbol.size());
}

ServicePrice priceOfService(const QString& month, TmsgOPCAO option) {
    const double ownCost = ownCostIn(month);
    const bool hasOwnCost = ownCost != 0;
    double cost = hasOwnCost ? ownCost : billingService.number("CUSUNITSE");
    const CostCurrency currency = currencyOfCost(service, hasOwnCost, month);
    if (!currency.code.isEmpty()) {
        if (!TznADM::ACHA_COTACAO(currency.code, currency.month, option))
            return {{}, currency.code + " - " + currency.month};
        cost = FLOAT_ROUND(cost * TznADM::znVALORdaCOTACAO, 6);
    }
    return {cost};
}

void addServiceItem(TmanFATURPED& order, double unitCost, double days, int months) {
    auto& item = FATURPEM_PREPITEM(order.KTBPEDSERVICOS, "S");
    const qsizetype position = order.KTBPEDSERVICOS.size();
    item.PEM_CODMATPEM = TznOBRVCL::INTtoSTR_ZEROS(position, 3) + "-" + service.text("CODSERCON");
    item.PEM_TBDESCRMATSER = descriptionOfItem(order.campMESREFFAT, months, position == 1);
    item.PEM_CODMATVIN = noteOfBilledService(order.campMESREFFAT, months);
    item.PEM_QTDITEPEM = service.number("QTDITESER");
    item.PEM_DIASCONPEM = days;
    item.PEM_HORASERPEM = service.number("HORASCON");
    item.PEM_CUSDIGPEM = unitCost;
    item.PEM_ISCRIPARSER = ABREFLAG(flg01CRIPARSER) == "S";
}

void takeServicePlace(TmanFATURPED& order) {
    if (!billingService.isEmpty("CODSERTSE")) order.campCODSERPED = billingService.text("CODSERTSE");
    if (!service.isEmpty("MUNPRESER")) order.campMUNPREPED = service.text("MUNPRESER");
    order.campMUNPREPED = placeOfService(order.campCODSERPED, order.campMUNPREPED);
}

TaxOfCity taxOfService(TmanFATURPED order) {
    const QString code = service.text("CODSERCON");
    TTKTBPEMSERePRO item;
    item.PEM_CODMATPEM = "001-" + code;
    proposeWithholdings(order, item);
    order.KTBPEDSERVICOS = {item};
    order.ALIQISSPED =
        owesIss(order) ? PESQUISA_ALIQUOTA_ISS({order.campCODSERPED, order.campMUNPREPED, code}) : 0;
    return taxOfOrder(order);
}

TaxOfCity taxOfOrder(const StoredOrder& order) {
    const QString &code = order.campCODSERPED, work = billingServiceOf(order);
    // Whoever keeps back the tax may be marked so where there is none.
    const bool isWithheld =
        order.ALIQISSPED != 0 && std::ranges::any_of(order.KTBPEDSERVICOS, &TTKTBPEMSERePRO::PEM_ISCODBASISS);
    return {code,
            order.campMUNPREPED,
            order.ALIQISSPED,
            isWithheld,
            activityOf({code, znGERAL.vtCODIGO_ZUNOdaEMPRESA, work}),
            withholdsFederalTaxes() ? PESQUISA_ALIQUOTA_IRRF({code, order.campMUNPREPED, work}) : 0};
}
