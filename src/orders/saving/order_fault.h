// Why an order or a quote cannot be saved, and where that can be put right.
#pragma once

#include <QString>

struct OrderFault {
    OrderFault(const QString& text = {}, const char* field = nullptr) : text(text), field(field) {}
    OrderFault(const char* text, const char* field = nullptr) : text(text), field(field) {}
    explicit operator bool() const { return !text.isEmpty(); }

    QString text;
    // A value of the document without its "camp", or one of the two below. Null: none in particular.
    const char* field;
};
inline constexpr const char *kItemsField = "ITENS", *kReceivablesField = "RECEBER";

// Beside vtFOLDERdoERRO and KMENS_GERAL: the field for which saving has refused a document, if any.
inline const char* vtCAMPOdoERRO = nullptr;
