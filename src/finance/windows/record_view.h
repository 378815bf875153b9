// A window that only shows the current record of a table.
#pragma once

#include "platform/ui/form.h"

class Table;

// Each value stands in a field that can be copied from, called "TXT" and its column or name.
class RecordView : public Form {
  protected:
    explicit RecordView(const Table& record) : Form(Close), m_record(record) {}

    // As its type is shown: texts as they are, amounts with two decimals, dates in full.
    QWidget& value(const char* column);
    QWidget& amount(const char* name, double value, const char* picture = "@E 9999,999,999.99");
    QWidget& shown(const char* name, const QString& text, int length = 0);
    QWidget& lines(const char* name, const QStringList& lines);
    // A text without a frame, called "LBL" and its name.
    QWidget& label(const char* name, const QString& text, const QColor& color = {});

    const Table& m_record;
};
