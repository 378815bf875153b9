// The purpose of an NF-e, and what it asks for. Checks leave their reason in KMENS_GERAL.
#pragma once

#include "orders/record/order.h"
#include "orders/saving/order_fault.h"

// What a complementary or adjusting note is about. It is kept in totals that such a note does not compute.
struct ComplementaryValues {
    double vtNFCBASECALCULO = 0, vtNFCVALORIMP = 0, vtNFCVALORUNITARIO = 0, vtNFCQUANTIDADE = 0;
    double vtNFCVALORAJUSTE = 0;
};
ComplementaryValues NOTA_COMPLEMENTAR_ABRE_VALORES(const TmanFATURPED& order);
void NOTA_COMPLEMENTAR_FECHA_VALORES(TmanFATURPED& order, const ComplementaryValues& values);

// What is wrong with the purpose and the references, for the current customer; empty when nothing is.
OrderFault CONSISTE_FINALIDADEdaEMISSAO(const TmanFATURPED& order);

bool CONSISTENCIAdosTRIBUTOS_DEVOLVIDOS(const QString& purpose, int returnedPercent, double returnedIpi);
