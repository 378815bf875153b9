// How much of a product there was, and what it was worth, in a month of the stock's fiscal year.
#pragma once

#include <QList>
#include <QString>

// Besides the calendar months 1 to 12.
constexpr int KPERIODO_ATUAL = -4, KPERIODO_ABERTURA = -5;
inline const QString KTODOS_OS_DEPOSITOS = "ZZ";

struct TmatCALCMES {
    double vtQTDEdoSALDO_ANTERIOR = 0, vtQTDEdasENTRADAS = 0, vtQTDEdasSAIDAS = 0, vtQTDEdoSALDO_ATUAL = 0;
    double vtCUSTO_MEDIO = 0, vtVALORdoSALDO_ANTERIOR = 0, vtVALORdoSALDO_ATUAL = 0;
};

// Of the current product; ESTOQDEP and ESTOQSAL are open. Writes nothing.
TmatCALCMES APURA_POSICAOdoPERIODO(int period, const QString& deposit = KTODOS_OS_DEPOSITOS);
// Of what lies in the current position of that product alone.
TmatCALCMES APURA_POSICAOdoPOSSUIDOR(int period);
QList<TmatCALCMES> monthsOfPosition();  // all twelve of the year

// The period of an inventory month, "mm/yyyy": the last months of the previous and of this fiscal year are
// its opening and the current position.
int IDENTIFICAoMESdoINVENTARIO(const QString& month);
