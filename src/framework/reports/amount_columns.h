// Amounts side by side, as lines and their totals share them.
#pragma once

#include <span>
#include <string_view>

#include "framework/reports/report_totals.h"
#include "framework/reports/text_report.h"

inline constexpr const char* kCountPicture = "@E 9999,999";
inline constexpr const char* kMoneyPicture = "@E 999,999,999.99";

struct AmountColumn {
    int gap;  // after what stands before it
    const char* picture = kMoneyPicture;

    int width() const {
        const std::string_view text(picture);
        return int(text.size() - (text.find(' ') + 1));
    }
};
using AmountColumns = QList<AmountColumn>;

// On the current line: `amounts` is a list or Totals, with one for each column.
template <class Amounts = QList<double>>
void printColumns(TznPRINT& print, std::span<const AmountColumn> columns, const Amounts& amounts) {
    int place = 0;
    for (const AmountColumn& column : columns)
        print.COLUNA_NUMERO(column.gap, lettersInColumn(amounts[place++], column.picture), column.width());
}
template <class Amounts = QList<double>>
void printColumns(TznPRINT& print, std::initializer_list<AmountColumn> columns, const Amounts& amounts) {
    printColumns(print, std::span(columns), amounts);
}
