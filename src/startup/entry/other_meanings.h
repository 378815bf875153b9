// Registers of another folder, in which a company's codes may mean something else.
#pragma once

#include <QStringList>

// What a company's documents name, or for "TABCLF" its products, and another one has that code there: a line for each.
// The column is that of the registers in the installation record. These are in the folder `former`, and will be in
// `next`; whatever names them is in `folder`.
QStringList otherMeanings(const QString& column, const QString& folder, const QString& former,
                          const QString& next);
