// The readjustment of contracted services: by percentages, or by another month of their currency's quotation.
#pragma once

#include <QString>

// Months are "mm/yyyy".
struct Readjustment {
    // Of the services that are taken, and what they get
    QString currencyMonth = {}, newCurrencyMonth = {};
    QString nextMonth = {}, newNextMonth = {};  // of the next readjustment
    // With shares each percentage applies to its part of the cost.
    double firstPercent = 0, firstShare = 0, secondPercent = 0, secondShare = 0;
    bool isByHand = false;  // the user alters each service himself

    // What is wrong with these values; empty when nothing is.
    QString objection() const;
    // Writes into the current service. False: another station has it. The customer is to be told when his
    // price may have risen.
    [[nodiscard]] bool applyToService(bool& needsNotice) const;
};
