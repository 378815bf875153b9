// Payables that are taxes or utility bills, which banks pay from the data of their forms.
#pragma once

#include <QString>

struct TmanCONTACOM;

// The parts of the column IPVADPVATC.
struct VehicleTax {
    QString IPVA_ANOBASE, IPVA_RENAVAM, IPVA_UF, IPVA_MUNICIPIO, IPVA_PLACA, IPVA_OPCAOPG;
};
VehicleTax MONTA_CAMPOS_IPVA_DPVAT(const QString& packed);
QString MONTA_CAMPOS_IPVA_DPVAT(const VehicleTax& parts);

// The first thing that is wrong with a payment through this bank; empty for one that is no tax.
QString INT_CONSISTE_CAMPOSdosTRIBUTOS(const TmanCONTACOM& payment, const QString& bank);
