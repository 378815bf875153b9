// All registers of receivables and payables, whose codes customers, suppliers, orders and products refer to.
#pragma once

#include "billing_tables/projects.h"
#include "finance/registers/apportionment_codes.h"
#include "finance/registers/bank_accounts.h"
#include "finance/registers/currencies.h"
#include "finance/registers/entry_codes.h"
#include "finance/registers/withholding_codes.h"
