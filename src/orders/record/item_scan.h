// For those who need a few columns of documents' items, and none of their texts.
#pragma once

#include "framework/tables/data_modules.h"
#include "framework/text/numbers.h"
#include "orders/record/order_flags.h"
#include "platform/tables/steady_records.h"

// Calls `use` with the items on each one of this kind (see PEM_TIPODOCPEM).
template <class Items, class Use>
void forEachItem(Items& items, int document, const QString& kind, Use use) {
    for (bool found = items.seek(document, kind);
         found && items.integer("NUMPEDPEM") == document && items.text("TIPODOCPEM") == kind;
         found = items.next())
        use(std::as_const(items));
}
// The same with their table, which is open.
template <class Use>
void forEachItem(int document, const QString& kind, Use use) {
    const SteadyRecords steady(DMFATURA.TBFATURPEM);
    forEachItem(DMFATURA.TBFATURPEM, document, kind, use);
}

// What is given away beside goods that are sold is no sale, as it is none in a note of its own.
inline bool isSold(const Table& item) {
    return ABREFLAG(item, flg16SEMCOBRANCA) != "S";
}
// What an item was sold for: nobody pays the discount that was typed for it. Only the products of orders have it beside
// their prices, those of quotes have it in them.
inline double soldValueOf(const Table& item) {
    const double discount = item.text("TIPODOCPEM") == "M" ? item.number("VALDCOMPEM") : 0;
    return FLOAT_ROUND(item.number("VALITEPEM") - discount, 2);
}
// What a customer owes for the note before anything is withheld.
inline double grossDebtOf(const Cursor& note) {
    double debt = 0;
    for (const char* column : {"VALLIQPED", "DESRETPED", "VRETIRFPED", "VRETINSPED", "VALISSRPED",
                               "VALRETPIS", "VALRETFIN", "VALRETCSO"})
        debt += note.number(column);
    return FLOAT_ROUND(debt, 2);
}
// What he has bought with it. Its total also has the price of a machine that is lent beside the coffee, and
// freight that was billed in advance.
inline double soldTotalOf(const Table& note) {
    const double total = note.number("VALCONTPED");
    if (note.number("VALLIQPED") == total) return total;
    bool isAllSold = true;
    forEachItem(note.integer("NUMEROPED"), "M", [&](const Table& item) { isAllSold &= isSold(item); });
    return isAllSold ? total : grossDebtOf(note);
}
// Earlier versions have left it empty where it was the main one.
inline QString cfopOf(const Cursor& note, const Cursor& item) {
    return item.isEmpty("CODFISPEM") ? note.text("CODFISPED1") : item.text("CODFISPEM");
}
