// The records in which four cities take their RPS as a text file. Values in, records out: no window, no
// table.
#pragma once

#include <QTime>

#include "einvoice/nfse/rps_values.h"
#include "fiscal_files/text_files/fixed_fields.h"

// Their IBGE codes.
inline const QString kSaoPaulo = "3550308", kRioDeJaneiro = "3304557", kBarueri = "3505708",
                     kSantanaDeParnaiba = "3547304";

constexpr int kLongestRemittanceRecord = 1970, kLongestDescription = 1000;

struct RemittanceContent {
    QString city;     // one of the four
    QString version;  // of São Paulo's layout: "001" or "002"
    RpsIssuer issuer;
    int ARQRPSPED = 0;
    QDate from, to;
    QTime time;
    QList<Rps> receipts;  // at least one, in the order of their numbers
};

// Header, details and trailer.
QList<fixed::Record> recordsOf(const RemittanceContent& content);
