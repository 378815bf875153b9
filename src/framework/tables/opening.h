// Opening and closing tables: every table of the program is opened here, so that a refusal always reads the
// same.
#pragma once

#include <functional>

#include "framework/state/options.h"
#include "platform/tables/table.h"

// Each closes the table first when it is open, and sets znGERAL.ARQUIVOSOK when the opening fails.
// False: another station holds the table, and the user was told unless silence was asked for.
bool ABRE_COM_INDICE(Table& table, OpenMode mode, TmsgOPCAO option = msgCOM_MENSAGEM);
// Without its index, to rebuild or to copy.
bool ABRE_SEM_INDICE(Table& table, OpenMode mode, TmsgOPCAO option = msgCOM_MENSAGEM);
// For tables that have none.
bool ABRE_NAO_TEM_INDICE(Table& table, OpenMode mode, TmsgOPCAO option = msgCOM_MENSAGEM);

using Tables = QList<Table*>;

// Keeps tables open for a scope, shared with other stations: all of them, or after a refusal, which is shown,
// none. Scopes nest: a table that is open already keeps its record, order and edit, and stays open.
//
//   const OpenTables tables(Tables{&DMCONTAS.TBCONTACLI} + FATURPED_ARQUIVOS());
//   if (!tables) return false;
class OpenTables {
  public:
    // Those of them that this module has.
    explicit OpenTables(const Tables& tables);
    // This one in any case, and those that the work on it needs besides as far as this module has them.
    explicit OpenTables(Table& table, const Tables& related = {});
    // In one of the ways above, where a table's own will not do.
    OpenTables(Table& table, decltype(ABRE_COM_INDICE)* opening);
    ~OpenTables();
    OpenTables(const OpenTables&) = delete;
    OpenTables& operator=(const OpenTables&) = delete;

    explicit operator bool() const { return m_areOpen; }

  private:
    OpenTables() = default;
    void open(Table& table, decltype(ABRE_COM_INDICE)* opening);
    void close();

    Tables m_opened;  // by this scope
    bool m_areOpen = true;
};

// Whether this module has the table.
bool belongsToModule(const Table& table);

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
