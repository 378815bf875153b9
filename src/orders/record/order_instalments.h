// The instalments of an order, in memory and in their table.
#pragma once

#include <QDate>
#include <QList>
#include <QString>

struct TKTBFATURA {
    QDate PAR_VECTOPAR;
    QString PAR_VECPARTXT;  // the due date as printed; the first may be the payment terms' own words
    QString PAR_REFEPAR;    // of its receivable
    double PAR_VALTOTPAR = 0, PAR_VALLIQPAR = 0;  // gross and net
    double PAR_VALADIPAR = 0;                     // of the net value, what was paid in advance
    double PAR_VALABAPAR = 0;                     // rebate on receivables that its own replaces; not stored
    double PAR_VALCOMIPAR = 0, PAR_DESRETPAR = 0;

    // Withholdings: base, value, and for those under the monthly limit the services' value
    double PAR_VALBASPIS = 0, PAR_VRETPISPAR = 0, PAR_VALSERPIS = 0;
    double PAR_VALBASFIN = 0, PAR_VRETFINPAR = 0, PAR_VALSERFIN = 0;
    double PAR_VALBASCSO = 0, PAR_VRETCSOPAR = 0, PAR_VALSERCSO = 0;
    double PAR_INCISSPAR = 0, PAR_VRETISSPAR = 0;
    double PAR_VALBASIRF = 0, PAR_VRETIRFPAR = 0;
    double PAR_VALBASINS = 0, PAR_VRETINSPAR = 0;
    bool PAR_ISJAGRAVOUCONTAATL = false;  // counts in the customer's monthly billing
    QString PAR_CHAVETOT = {};            // under this CNPJ, or whatever he was known by then
    QString PAR_CGCEMPTOT = {};           // and for this CNPJ of the company

    bool operator==(const TKTBFATURA&) const = default;
};

// Always `count` instalments: those that are not stored are empty. `literal` is printed in place of the first
// due date.
QList<TKTBFATURA> FATURPAR_LEITEM(int order, int count, const QString& literal = {});
// Makes these the stored ones; those beyond go. Inside the caller's ChangeGroup. False: another station has a
// record.
[[nodiscard]] bool FATURPAR_GRAVAITEM(int order, const QList<TKTBFATURA>& instalments);
// Only the references and what was paid in advance, of the instalments that are stored.
[[nodiscard]] bool FATURPAR_ATUALIZA_REFEPAR(int order, const QList<TKTBFATURA>& instalments);
