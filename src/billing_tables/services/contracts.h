// Contracts of customers and the services that they are billed for every month, as far as customers need
// them.
#pragma once

#include "framework/registers/register.h"

extern const Register CONTACON;
extern const Register CONTASER;

// The latest contract of a customer that has begun already; no dates without one.
struct ULTIMO_CONTRATO {
    QDate vtULTIMO_CONTRATO_INICIO, vtULTIMO_CONTRATO_VECTOouRESCISAO;
};
ULTIMO_CONTRATO PESQUISAdosCONTRATOSdoCLIENTE(const QString& customer);
