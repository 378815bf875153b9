// Values, taxes and totals of an order: functions of the order and of the rates handed to them, without
// window or table. They run in this order, any number of times; what was typed survives them.
//
//   const OrderRates rates = ratesOf(order);
//   CALCULA_VALORES_E_IMPOSTOSdosSERVICOS(order, rates);
//   KMENS_CALCULA_VALORES_E_IMPOSTOSdosPRODUTOS(order, rates);
//   CALCULA_VALOR_TOTAL_E_VALOR_LIQUIDOdaNOTA_FISCAL(order, rates);
//
// A total is the sum of its lines as they are stored and printed, each in whole cents.
#pragma once

#include "orders/calculation/order_rates.h"

// The values of PIS, COFINS and CSLL withheld are left to the instalments.
void CALCULA_VALORES_E_IMPOSTOSdosSERVICOS(TmanFATURPED& order, const OrderRates& rates);
void KMENS_CALCULA_VALORES_E_IMPOSTOSdosPRODUTOS(TmanFATURPED& order, const OrderRates& rates);
// With the total of each product line and the approximate tax burden.
void CALCULA_VALOR_TOTAL_E_VALOR_LIQUIDOdaNOTA_FISCAL(TmanFATURPED& order, const OrderRates& rates);

// The credit that a company in the Simples Nacional gives the buyer, of an order that has been computed.
void renewSimplesCredit(TmanFATURPED& order, double rate);

// Whether a line with that own rate is sold to a final consumer of another state who pays no ICMS himself.
bool owesIcmsToDestination(const TmanFATURPED& order, bool customerIsNoTaxpayer, double ownRate);

// What customs charge for an import beside its duty. The note's total holds it, as other expenses: the layout has
// no place of its own for it there.
double chargedAtCustoms(const TmanFATURPED& order);
double chargedAtCustoms(const TmanFATURPED& order, const TTKTBPEMSERePRO& line);

// Whether the substitution that a line names was withheld by an earlier seller: the note tells of it, and
// does not charge it.
bool wasWithheldEarlier(const StoredOrder& order, const TTKTBPEMSERePRO& line);
// `regime` is the order's, as in REGITRIPED.
bool wasWithheldEarlier(const QString& regime, const QString& icmsSituation, const QString& simplesSituation);

// "S", "D" or "F", as the prices of the computed products say; what was approved stays "A".
QString discountCodeOf(const TmanFATURPED& order);
// The same of any products, by the fields that have their list price and the limit of their discount.
QString discountCodeOf(const TKTBPEMSERePRO& products, double TTKTBPEMSERePRO::*listPrice,
                       double TTKTBPEMSERePRO::*limit);
// An order or a quote as it was loaded, when its discount was approved since: nobody loses what he has typed
// because of that.
template <class Stored>
void takeApproval(std::shared_ptr<const Stored>& loaded, QString Stored::*code, const QString& current) {
    if (!loaded || (*loaded).*code != "F" || current != "A") return;
    Stored approved = *loaded;
    approved.*code = current;
    loaded = std::make_shared<const Stored>(std::move(approved));
}
