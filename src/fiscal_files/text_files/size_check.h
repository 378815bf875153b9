// A tool of the support: checks a text file of fixed records for their size, and their counts against its
// trailer.
#pragma once

void AEX_VALIDAARQTXT();
