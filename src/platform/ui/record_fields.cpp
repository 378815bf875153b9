#include "platform/ui/record_fields.h"

#include <QAbstractButton>
#include <QLocale>
#include <QMetaProperty>

#include "platform/tables/table.h"
#include "platform/ui/controls.h"

namespace {

const QLocale brazilian(QLocale::Portuguese, QLocale::Brazil);

int indexOf(const QWidget& control) {
    if (auto* group = qobject_cast<const RadioGroup*>(&control)) return group->index();
    if (auto* list = qobject_cast<const QComboBox*>(&control)) return list->currentIndex();
    return -1;
}

void setIndex(QWidget& control, int index) {
    if (auto* group = qobject_cast<RadioGroup*>(&control)) group->setIndex(index);
    if (auto* list = qobject_cast<QComboBox*>(&control)) list->setCurrentIndex(index);
}

// What an ordinary text field shows of a value, and back.
QString textOf(const Cursor& record, int place) {
    const Column& column = record.columns()[place];
    if (column.type == ColumnType::Date) return record.date(place).toString("dd/MM/yyyy");
    if (column.decimals > 0 && !record.isEmpty(place))
        return brazilian.toString(record.number(place), 'f', column.decimals);
    return record.text(place);
}

// A text that is no date or number counts as empty or 0: forms check such fields before they store them.
void storeText(Table& table, int place, const QString& text) {
    const ColumnType type = table.columns()[place].type;
    const QString bare = text.trimmed();
    if (type == ColumnType::Text || type == ColumnType::Memo)
        table.set(place, text);
    else if (type == ColumnType::Date)
        table.set(place, QDate::fromString(QString(bare).remove(' '), "d/M/yyyy"));
    else if (bare.isEmpty())
        table.clear(place);
    else {
        bool isNumber = false;
        const double number = brazilian.toDouble(bare, &isNumber);
        table.set(place, isNumber ? number : bare.toDouble());  // also "1234.5"
    }
}

}  // namespace

void RecordFields::add(QWidget& control, const QString& column, const QStringList& codes) {
    m_fields.push_back({&control, column, codes});
}

void RecordFields::show(const Cursor& record) const {
    for (const auto& [control, column, codes] : m_fields) {
        const int place = record.columnIndex(column);
        if (place < 0)
            throw TableError(TableError::NoSuchColumn, "A coluna " + column + " não existe.", {}, column);
        if (!codes.isEmpty()) {
            setIndex(*control, int(codes.indexOf(record.text(place))));
        } else if (auto* button = qobject_cast<QAbstractButton*>(control)) {
            button->setChecked(record.text(place) == "S" || record.logical(place));
        } else {
            const QMetaProperty property = control->metaObject()->userProperty();
            property.write(control, property.typeId() == QMetaType::QString ? textOf(record, place)
                                                                            : record.value(place));
        }
    }
}

void RecordFields::store(Table& table) const {
    for (const auto& [control, column, codes] : m_fields) {
        const int place = table.columnIndex(column);
        if (!codes.isEmpty()) {
            // No choice leaves a code that the form does not know as it is.
            if (const int index = indexOf(*control); index >= 0) table.set(place, codes.value(index));
        } else if (const auto* button = qobject_cast<const QAbstractButton*>(control)) {
            if (table.columns()[place].type == ColumnType::Logical)
                table.set(place, button->isChecked());
            else
                table.set(place, button->isChecked() ? "S" : "N");
        } else {
            const QVariant value = control->metaObject()->userProperty().read(control);
            if (value.typeId() == QMetaType::QString)
                storeText(table, place, value.toString());
            else
                table.set(place, value);
        }
    }
}
