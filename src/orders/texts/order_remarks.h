// The remarks that every note gets from its own values. The customer is the current one.
#pragma once

#include "orders/record/order.h"

enum class TrotoriFATURAMENTO { rotoriGRAVACAO_RPS, rotoriFORMATAxmlPRODUTO, rotoriNAO_DEFINIDO };
using enum TrotoriFATURAMENTO;

QStringList PREPARA_OBSERVACOES_AUTOMATICAS(const TmanFATURPED& order, TrotoriFATURAMENTO origin);

// One RPS tells the customer of the yearly correction of his contract. In a file that is the first written;
// over the web service the first that the city takes, and whoever sends it says so.
void noteCorrectionAsTold();

// "Trib.Aprox.(R$) Federal: ..."; empty without a burden.
QString MONTAGEMdoLITERALparaCARGA_TRIBUTARIA(const TmanFATURPED& order);
