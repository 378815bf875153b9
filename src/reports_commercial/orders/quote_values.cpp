#include "reports_commercial/orders/quote_values.h"

#include "framework/reports/text_report.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "platform/tables/table.h"

void QuoteValues::add(const Cursor& quote) {
    const QString currency = quote.text("CODMOECTV");
    double& sum = currency.isEmpty() ? inReais : inOthers[currency];
    sum = FLOAT_ROUND(sum + quote.number("TOTALCTV"), 2);
    ++count;
}

void QuoteValues::printOtherCurrencies(TznPRINT& print, const char* picture, int end) const {
    for (const auto& [currency, sum] : inOthers) {
        const QString text = currency + " " + TRANSF(sum, picture);
        print.LINHA(1).CHARSAY(end - int(text.size()), text);
    }
}
