// Opening and closing tables: every table of the program is opened here, so that a refusal always reads the
// same.
#pragma once

#include <functional>
#include <list>

#include "framework/state/options.h"
#include "platform/tables/table.h"

// Each closes the table first when it is open, and sets znGERAL.ARQUIVOSOK when the opening fails.
// False: another station holds the table, and the user was told unless silence was asked for.
bool ABRE_COM_INDICE(Table& table, OpenMode mode, TmsgOPCAO option = msgCOM_MENSAGEM);
// Without its index, to rebuild or to copy.
bool ABRE_SEM_INDICE(Table& table, OpenMode mode, TmsgOPCAO option = msgCOM_MENSAGEM);
// For tables that have none.
bool ABRE_NAO_TEM_INDICE(Table& table, OpenMode mode, TmsgOPCAO option = msgCOM_MENSAGEM);

// Opens a table for a scope, in one of the ways above, unless it is open already:
//
//   const OpenedForAWhile opened(DMCONTAS.TBCONTACLI);
//   if (!opened) return false;
class OpenedForAWhile {
  public:
    explicit OpenedForAWhile(Table& table, decltype(ABRE_COM_INDICE)* open = ABRE_COM_INDICE)
        : m_table(table), m_wasOpen(table.isOpen()) {
        if (!m_wasOpen) open(table, OpenMode::Shared, msgCOM_MENSAGEM);
    }
    ~OpenedForAWhile() {
        if (!m_wasOpen) m_table.close();
    }
    OpenedForAWhile(const OpenedForAWhile&) = delete;
    OpenedForAWhile& operator=(const OpenedForAWhile&) = delete;
    explicit operator bool() const { return m_table.isOpen(); }

  private:
    Table& m_table;
    bool m_wasOpen;
};

// Opens a table and those that the work on it needs besides, as far as this module has them.
class TablesOpenedForAWhile {
  public:
    explicit TablesOpenedForAWhile(Table& table, const QList<Table*>& relatedTables = {});
    bool areOpen() const { return m_areOpen; }

  private:
    std::list<OpenedForAWhile> m_tables;
    bool m_areOpen;
};

// Does something that the user can work without. A damaged or missing table is shown to him and he goes on:
// he may have come to restore it.
void showingTableErrors(const std::function<void()>& work);

// Points a table at a file: ".DBF" is added to a name without ".ADT" or ".DBF". Closes it first.
void PREPENDENTRADA(Table& table, const QString& path);
// Gives a table the folder of a path; the file's name stays.
void PREPDATABASENAME(Table& table, const QString& folderOrPath);

// The files that hold the table's records: one, or one for each month, January first.
QStringList ARQUIVOSdaTABELA(const Table& table);

// What the user is told that the table is.
QString OBTENCAOdoNOMEdoARQUIVO(const Table& table);

// The table engine in words, for the status pages.
QString IDENTIFICA_VERSAOdoADS();
