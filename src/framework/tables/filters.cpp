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
    const QString typed = Table::quoted(text) + " $ " + column;
    const QString capitals = Table::quoted(text.toUpper()) + " $ " + column;
    return typed == capitals ? typed : "( " + typed + " OR " + capitals + " )";
}

QString TtrataFILTER::LIMPEZAdoFILTRO(QString value) {
    return value.remove('\'').remove('"');
}
