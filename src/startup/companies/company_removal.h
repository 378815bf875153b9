// Deleting a company: the one on which the companies register, DMARQUIVOS.TBZUNOEMPR, stands.
#pragma once

#include <QString>

// Why it can't be deleted; empty when it can.
QString reasonAgainstRemoval();

// Whose contracts in common tables nobody would bill any more; empty when there are none.
QString warningOfContracts();

// Each station holds this file of the company that it works in, also while it has no table open.
QString fileOfStationsIn(const QString& folder);

// Deletes it with its files. Interrupted in between, it is still in the register and can be deleted again.
// `filesAreGone` tells whether something of the folder was left.
[[nodiscard]] bool removeCompany(bool& filesAreGone);

// Only takes it out of the register, with whatever users were allowed or refused in it. Its folder stays.
[[nodiscard]] bool ZUNOEMPR_EXCMESMO();

// All files of a company's folder, and the folder when nothing else is in it: others may keep documents there.
bool removeWithFiles(const QString& folder);
