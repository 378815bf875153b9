// For tools that need a table for themselves.
#pragma once

#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "platform/files/file_operations.h"
#include "platform/tables/table_files.h"

// Keeps a table open for this station alone, with its index when it has one, until the end of a scope.
class ExclusiveTable {
  public:
    explicit ExclusiveTable(Table& table, TmsgOPCAO refusal = msgCOM_MENSAGEM) : m_table(table) {
        const auto open = files::fileExists(indexPath(table.path())) ? ABRE_COM_INDICE : ABRE_SEM_INDICE;
        m_wasOpened = open(table, OpenMode::Exclusive, refusal);
    }
    ~ExclusiveTable() {
        notingErrors("ExclusiveTable", [this] { m_table.close(); });
    }
    ExclusiveTable(const ExclusiveTable&) = delete;
    ExclusiveTable& operator=(const ExclusiveTable&) = delete;

    explicit operator bool() const { return m_wasOpened; }

  private:
    Table& m_table;
    bool m_wasOpened;
};
