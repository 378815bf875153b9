// Registers of another folder, in which a company's codes may mean something else.
#pragma once

#include <QStringList>
#include <functional>

class Table;

// Until told to stop. Nothing of a damaged table: it may be what the user wants to leave.
void forEachRecordIn(const QString& file, const std::function<bool(const Table&)>& goesOn);

// What a company's documents name, or for "TABCLF" its products, and another one has that code there: a line
// for each. The column is that of the registers in the installation record. These are in the folder `former`,
// and will be in `next`; whatever names them is in `folder`.
QStringList otherMeanings(const QString& column, const QString& folder, const QString& former,
                          const QString& next);
