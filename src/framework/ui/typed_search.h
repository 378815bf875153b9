// A field in which a record of a list is sought by typing. When the search finds nothing the list stays where
// it was, and what the user does next must not meet the record that happens to be there.
#pragma once

#include "platform/tables/table.h"

class QLineEdit;

class TypedSearch {
  public:
    TypedSearch(const Table& table, QLineEdit& field,
                const char* message = "SOLICITAÇÃO DE CONSULTA INEXISTENTE NO ARQUIVO: ")
        : m_table(table), m_field(field), m_message(message) {}

    void setFound(bool found) { m_stoppedAt = found ? 0 : m_table.recordNumber(); }

    // Before something is done with the list's record. False, after the user was told: he has typed one that
    // doesn't exist.
    [[nodiscard]] bool acceptsRecord() const;

  private:
    const Table& m_table;
    QLineEdit& m_field;
    const char* const m_message;  // what was typed follows it
    quint32 m_stoppedAt = 0;
};
