#include "framework/ui/record_view.h"

#include "framework/codes/suite_codes.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "platform/ui/text_color.h"

RecordView::RecordView(const Table& record) : Form(Close), m_record(record) {
    setEnterButton(BTNCANCELA);
}

QWidget& RecordView::value(const char* column, const char* name) {
    if (!name) name = column;
    const QVariant held = m_record.value(column);
    const Column& layout = m_record.columns()[m_record.columnIndex(column)];
    if (layout.type == ColumnType::Date) return shown(name, TznOBRVCL::DtoBRANCO(held.toDate()), 10);
    if (layout.type == ColumnType::Text) return shown(name, held.toString(), qMin(layout.length, 20));
    if (layout.decimals == 0) return shown(name, QString::number(held.toDouble(), 'f', 0), layout.length);
    return amount(name, held.toDouble(), layout.length <= 6 ? "@E 999.99" : "@E 9999,999,999.99");
}

QWidget& RecordView::amount(const char* column, const char* picture) {
    return amount(column, m_record.number(column), picture);
}

QWidget& RecordView::stamp(const char* day, const char* user) {
    return shown(day, OBR_DATAALT(m_record.date(day), m_record.text(user), deftamTAMANHO_VARIAVEL), 20);
}

QWidget& RecordView::recordPlace() {
    return label("REGISTRO", ARQ_REGISTROS(m_record));
}

QWidget& RecordView::amount(const char* name, double value, const char* picture) {
    const QString digits = TRANSF(value, picture);
    auto& edit = static_cast<LineEdit&>(shown(name, digits.trimmed(), qMin(int(digits.size()), 12)));
    edit.setAlignment(Qt::AlignRight);
    return edit;
}

QWidget& RecordView::shown(const char* name, const QString& text, int length) {
    LineEdit& edit = adopt(*new LineEdit(qMax(length, int(text.size()))), QByteArray("LBL").append(name));
    edit.setText(text);
    edit.setCursorPosition(0);
    edit.setReadOnly(true);
    return edit;
}

QWidget& RecordView::lines(const char* name, const QStringList& lines) {
    MemoEdit& memo = adopt(*new MemoEdit(3), QByteArray("LBL").append(name));
    memo.setText(lines.join('\n'));
    memo.setReadOnly(true);
    return memo;
}

QWidget& RecordView::label(const char* name, const QString& text, const QColor& color) {
    QLabel& label = adopt(*new QLabel, QByteArray("LBL").append(name));
    label.setTextFormat(Qt::PlainText);
    label.setText(text);
    label.setTextInteractionFlags(Qt::TextSelectableByMouse);
    if (color.isValid()) setTextColor(label, color);
    return label;
}
