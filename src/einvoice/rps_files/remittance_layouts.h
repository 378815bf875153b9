// The records in which four cities take their RPS as a text file. Values in, records out: no window, no
// table.
#pragma once

#include <QTime>

#include "fiscal_files/text_files/fixed_fields.h"
#include "orders/record/order.h"

// Their IBGE codes.
inline const QString kSaoPaulo = "3550308", kRioDeJaneiro = "3304557", kBarueri = "3505708",
                     kSantanaDeParnaiba = "3547304";

constexpr int kLongestRemittanceRecord = 1970;

struct RemittedCustomer {
    QString CODIGOCLI, RAZSOCCLI, CGCCLI, INSCRCLI, CCMCLI;
    QString ENDERECLI, NUMENDCLI, COMPENDCLI, BAIRROCLI, CIDADECLI, ESTADOCLI, CEPCLI;
    QString telephone, EMAILdeCOBRANCA;
    bool isInCompanysCity = false;
};

struct RemittedRps {
    StoredOrder order;
    RemittedCustomer customer;
    bool isRenderedElsewhere = false;
    QString CIDADEMUN, ESTADOMUN, CODIBGEMUN;  // where it was rendered; empty when that is not known
    QString federalService;                    // item and sub-item: "1401"
    QString KDESCRICAOdosSERVICOS;
};

struct Remittance {
    QString city;     // one of the four
    QString version;  // of São Paulo's layout: "001" or "002"
    QString CGCINS, CCMINS;
    bool isInSimples = false;
    int ARQRPSPED = 0;
    QDate from, to;
    QTime time;
    QList<RemittedRps> receipts;  // at least one, in the order of their numbers
};

// Header, details and trailer.
QList<fixed::Record> recordsOf(const Remittance& remittance);

// From this day on São Paulo has other codes of taxation.
inline const QDate kChangeOfTaxationCodes(2015, 2, 23);
