// Registers of another folder, in which a company's codes may mean something else.
#pragma once

#include <QStringList>

// What the documents in the company's folder name, and another one has that code there: a line for each. The column is
// that of the registers in its installation record; they are in the folder `former`, and will be in `next`.
QStringList otherMeanings(const QString& column, const QString& companyFolder, const QString& former,
                          const QString& next);
