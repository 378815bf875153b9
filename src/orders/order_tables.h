// The tables that sales orders and the issue of product invoices work with, for OpenTables.
#pragma once

#include "framework/tables/opening.h"

constexpr int KFUNCAO_PEDIDOdeVENDAS = 16;  // the right to maintain orders

Tables PEDIDOdeVENDAS_ARQUIVOS();
Tables EMISSAOnfePRODUTOS_ARQUIVOS();
