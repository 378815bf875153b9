// The window of the monthly billing of contracts, with its report.
#pragma once

void GERACAOdasNFeS();
