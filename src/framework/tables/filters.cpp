#include "framework/tables/filters.h"

void TtrataFILTER::AADD_FILTER(const QString& condition) {
    if (condition.isEmpty()) {
        KFILTER_AUXILIAR.clear();
    } else {
        KFILTER_AUXILIAR += (KFILTER_AUXILIAR.isEmpty() ? "" : " AND ") + condition;
    }
}

void TtrataFILTER::FILTER_ATIVA(Table& table, const QString& condition) {
    table.setFilter(condition);
    table.first();
}

void TtrataFILTER::FILTER_DESATIVA(Table& table) {
    table.setFilter("");
}

QString TtrataFILTER::CONTEM(const QString& column, const QString& text) {
    return "PLAIN( " + Table::quoted(text) + " ) $ PLAIN( " + column + " )";
}

QString TtrataFILTER::LIMPEZAdoFILTRO(QString value) {
    return value.remove('\'').remove('"');
}
