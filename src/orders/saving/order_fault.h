// Why an order or a quote cannot be saved, and where that can be put right.
#pragma once

#include "framework/state/options.h"

struct OrderFault {
    OrderFault(const QString& text = {}, const char* field = nullptr, int tab = 0)
        : text(text), field(field), tab(tab) {}
    OrderFault(const char* text, const char* field = nullptr) : text(text), field(field) {}
    explicit operator bool() const { return !text.isEmpty(); }

    QString text;
    // A value of the document without its "camp", or one of the two below. Null: none in particular.
    const char* field;
    int tab = 0;  // of the form for products, counted from 0
};
inline constexpr const char *kItemsField = "ITENS", *kReceivablesField = "RECEBER";

// Why the last document was not saved; empty when it was, or when the user has given up.
inline OrderFault refusedSave;

// For a group of changes: false, for the reason in KMENS_GERAL, which lies in the items.
inline bool refuseItems() {
    refusedSave = {KMENS_GERAL, kItemsField};
    return false;
}
