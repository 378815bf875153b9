#include "finance/windows/record_view.h"

#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "platform/tables/table.h"
#include "platform/ui/text_color.h"

QWidget& RecordView::value(const char* column) {
    const QVariant held = m_record.value(column);
    const Column& layout = m_record.columns()[m_record.columnIndex(column)];
    if (layout.type == ColumnType::Date) return shown(column, TznOBRVCL::DtoBRANCO(held.toDate()), 10);
    if (layout.type == ColumnType::Text) return shown(column, held.toString(), qMin(layout.length, 20));
    if (layout.decimals == 0) return shown(column, m_record.text(column).trimmed(), layout.length);
    return amount(column, held.toDouble(), layout.length <= 6 ? "@E 999.99" : "@E 9999,999,999.99");
}

QWidget& RecordView::amount(const char* name, double value, const char* picture) {
    const QString digits = TRANSF(value, picture);
    auto& edit = static_cast<LineEdit&>(shown(name, digits.trimmed(), qMin(int(digits.size()), 12)));
    edit.setAlignment(Qt::AlignRight);
    return edit;
}

QWidget& RecordView::shown(const char* name, const QString& text, int length) {
    LineEdit& edit = adopt(*new LineEdit(qMax(length, int(text.size()))), QByteArray("TXT").append(name));
    edit.setText(text);
    edit.setCursorPosition(0);
    edit.setReadOnly(true);
    return edit;
}

QWidget& RecordView::lines(const char* name, const QStringList& lines) {
    MemoEdit& memo = adopt(*new MemoEdit(3), QByteArray("TXT").append(name));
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
