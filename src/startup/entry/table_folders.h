// Where the company's tables are: those that several companies share stand in another company's folder or in
// one of their own. The module's installation record has a column for each group of tables; its path up to
// the last "\" is their folder, and without one they are in the company's.
#pragma once

#include <QStringList>

// Tables that are kept together.
struct TableFolder {
    QString column;      // of the module's installation record
    QStringList tables;  // without extension; the column holds the path of the first
    int leader() const;  // the number of the first in the catalogue
};
const QList<TableFolder>& tableFolders();

// Gives every table of the program its folder. Ends the program when the tables of the installation are not
// where they should be.
void ARQ_PREPARA_CAMINHO();
