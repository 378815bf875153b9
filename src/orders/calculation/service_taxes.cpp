// Values of the service lines, and what the customer withholds from them.
#include "framework/state/trace.h"
#include "orders/calculation/amounts.h"
#include "orders/calculation/order_values.h"

namespace {

using Line = TTKTBPEMSERePRO;

void valueLine(Line& line) {
    line.PEM_CUSUNIPEM = line.PEM_CUSDIGPEM;
    if (line.PEM_DIASCONPEM != 0) line.PEM_CUSUNIPEM *= line.PEM_DIASCONPEM;
    if (line.PEM_HORASERPEM != 0) line.PEM_CUSUNIPEM *= line.PEM_HORASERPEM;
    line.PEM_VALITEPEM = cents(line.PEM_CUSUNIPEM * line.PEM_QTDITEPEM);
}

// Where only what comes off the bill enters it, there is nothing to withhold from.
double baseOf(const TmanFATURPED& order, bool Line::*entersBase) {
    double base = 0;
    for (const Line& line : liveLines(order.KTBPEDSERVICOS))
        if (line.*entersBase) base += line.PEM_VALITEPEM;
    return qMax(0.0, cents(base));
}

void computeIrrf(TmanFATURPED& order, const ServiceRates& rates) {
    order.VALBASIRFP = rates.customerWithholdsIrrf ? baseOf(order, &Line::PEM_ISCODBASIRF) : 0;
    if (order.VALBASIRFP == 0) order.ALIQIRFPEDINF = 0;  // nobody finds it again
    order.ALIQIRFPED = order.VALBASIRFP == 0      ? 0
                       : order.ALIQIRFPEDINF != 0 ? order.ALIQIRFPEDINF
                                                  : rates.irrf;
    order.VRETIRFPED = percentOf(order.VALBASIRFP, order.ALIQIRFPED);
    if (order.VRETIRFPED <= rates.leastGuide) order.VRETIRFPED = 0;
}

void prepareContributions(TmanFATURPED& order, const ServiceRates& rates) {
    const bool areWithheld = rates.pis + rates.cofins + rates.csll != 0;
    const double base = areWithheld ? baseOf(order, &Line::PEM_ISCODBASPCC) : 0;
    order.VALBASPISP = order.VALBASFINP = order.VALBASCSOP = base;
    order.ALIQPISPED = base != 0 ? rates.pis : 0;
    order.ALIQFINPED = base != 0 ? rates.cofins : 0;
    order.ALIQCSOPED = base != 0 ? rates.csll : 0;
    order.VRETPISPED = order.VRETFINPED = order.VRETCSOPED = 0;
}

void computeInss(TmanFATURPED& order, const ServiceRates& rates) {
    order.VALBASINSP = baseOf(order, &Line::PEM_ISCODBASINS);
    order.ALIQINSPED = order.VALBASINSP != 0 ? rates.inss : 0;
    order.VRETINSPED = percentOf(order.VALBASINSP, order.ALIQINSPED);
    if (order.VRETINSPED < rates.leastGuide) order.VRETINSPED = 0;
}

void computeIss(TmanFATURPED& order, const ServiceRates& rates) {
    order.INCISSPED = rates.owesIss && rates.customerWithholdsIss ? baseOf(order, &Line::PEM_ISCODBASISS) : 0;
    if (!rates.owesIss)
        order.ALIQISSPED = 0;
    else if (order.ALIQISSPED == 0)
        order.ALIQISSPED = rates.iss;
    const double withheld = order.INCISSPED * order.ALIQISSPED / 100;
    order.VRETISSPED = rates.issIsTruncated ? FLOAT_TRUNCA(withheld, 2) : cents(withheld);
    // A note whose tax is withheld has no other.
    order.VALISSCPED = order.INCISSPED == order.campVALSERPED
                           ? order.VRETISSPED
                           : percentOf(order.campVALSERPED, order.ALIQISSPED);
}

}  // namespace

void CALCULA_VALORES_E_IMPOSTOSdosSERVICOS(TmanFATURPED& order, const OrderRates& rates) {
    REGISTRA("CALCULA_VALORES_E_IMPOSTOSdosSERVICOS");
    for (Line& line : liveLines(order.KTBPEDSERVICOS)) valueLine(line);
    order.campVALSERPED = sumOf(order.KTBPEDSERVICOS, &Line::PEM_VALITEPEM);
    computeIrrf(order, rates.services);
    prepareContributions(order, rates.services);
    computeInss(order, rates.services);
    computeIss(order, rates.services);
    order.campPERRETPED = rates.services.retainedDiscount;
    order.campDESRETPED = percentOf(order.campVALSERPED, order.campPERRETPED);
}
