// Conditions for tables, put together piece by piece.
#pragma once

#include "platform/tables/table.h"

class TtrataFILTER {
  public:
    // Adds a condition that must hold too; an empty one starts anew.
    void AADD_FILTER(const QString& condition);
    QString KFILTER_AUXILIAR;

    // The table shows only records that meet the condition, and stands on the first one. Values that a user
    // typed go into conditions through Table::quoted().
    static void FILTER_ATIVA(Table& table, const QString& condition);
    static void FILTER_DESATIVA(Table& table);
    // The condition that the column contains the text, whatever its capitals and accents.
    static QString CONTEM(const QString& column, const QString& text);
    // Without quotation marks, for a search that is to find nothing rather than be refused.
    static QString LIMPEZAdoFILTRO(QString value);
};
