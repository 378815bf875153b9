// Where a company's documents wait to be mailed.
#pragma once

#include <QString>

// A folder of its own, for files are named by the codes of customers, which other companies give to others. It is made
// when missing.
QString prDIR_REMESSA();

// Where those of all companies were until each got its own; some may still lie there.
inline const QString KDIR_REMESSA_COMUM = "C:\\REMESSA";
