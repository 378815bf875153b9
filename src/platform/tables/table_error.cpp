#include "platform/tables/table_error.h"

TableError::TableError(int code, const QString& text, const QString& table, const QString& column)
    : std::runtime_error(text.toStdString()), m_code(code), m_text(text), m_table(table), m_column(column) {}
