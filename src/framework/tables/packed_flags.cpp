#include "framework/tables/packed_flags.h"

#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"

static int positionOf(int place) {
    return place / 1000;
}

QString flagOf(const QString& packed, int place) {
    return SUBSTRV(packed, positionOf(place), flagWidth(place));
}

QString flagOf(const Cursor& record, const char* column, int place) {
    return record.text(column, positionOf(place), flagWidth(place));
}

QString withFlag(const QString& packed, int place, const QString& value) {
    const int before = positionOf(place) - 1, width = flagWidth(place);
    return SIS_LEFTF(packed, before) + SIS_LEFTF(value, width) + packed.mid(before + width);
}

void setFlags(Table& record, const char* column, const QString& packed) {
    const Column& stored = record.columns()[record.columnIndex(column)];
    if (withoutTrailingBlanks(packed).size() > stored.length) {
        throw TableError(TableError::ValueTooWide,
                         QString("A coluna %1 tem só %2 posições.").arg(column).arg(stored.length),
                         record.path(), column);
    }
    record.set(column, packed);
}

bool writeFlag(const FlagColumn& column, int place, const QString& value) {
    Table& table = column.table;
    if (flagWidth(place) == 0) {
        const QString routine =
            table.fileName().section('.', 0, 0) + "_GRAVA" + QString(column.name).remove('_');
        TznOBRVCL::MENSAGEM(routine + ": CAMPO SOLICITADO NÃO DEFINIDO.", somERRO);
        return false;
    }
    const bool partOfAnEdit = table.isEditing();
    if (!partOfAnEdit && !LOCK_REG(table)) return false;
    setFlags(table, column.name, withFlag(table.text(column.name), place, value));
    if (!partOfAnEdit) table.post();
    return true;
}
