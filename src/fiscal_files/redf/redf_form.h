#pragma once

#include "fiscal_files/documents/fiscal_document.h"

struct RedfOptions {
    QString month, species;
    QString firstDay = {}, lastDay = {};  // of the month; empty: its first, its last

    FiscalPeriod period() const;  // a day that the month does not have gives no date
};

// The caller proposes month and species; the days are kept from run to run.
[[nodiscard]] bool askRedfOptions(RedfOptions& options);
