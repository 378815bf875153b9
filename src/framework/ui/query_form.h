// The query window of every table: browse it, narrow it by one column or by several, look at a record, print.
//
//   void LIVROEST_CONSULTA() {
//       REGISTRA("=1=>LIVROEST_CONSULTA");
//       CSEXECUTA({.table = DMLIVROS.TBLIVROEST,
//                  .criteria = {{"Sigla", "ESTADO"}, {"Inclusão", "DATAINC"}},
//                  .columns = {{"Sigla", "ESTADO", 55}, {"Nome do Estado", "NOMEEST", 220}},
//                  .PROC_ONCLICK = LIVROEST_MOSTRA});
//   }
#pragma once

#include <functional>
#include <optional>

#include "platform/ui/table_grid.h"

// How the value of a criterion is typed and compared.
enum class TcsTIPOSCP {
    csTEXTO,       // records that contain the text; "VZ": empty, "QQ": anything but empty
    csDATA,        // 99/99/9999: any date
    csNUMERO,      // "QQ": anything but 0
    csINTEIRO,     // the same
    csTROCA_MES,   // no value: PROC_TROCA_MES switches to another month's file
    csSEQUENCIAL,  // no value: the whole table; the window adds it itself
};
using enum TcsTIPOSCP;

struct TKTBCONSULTAPOR {
    QString CSTITULOdoCAMPO;
    QString CSFIELDNAME;            // a column, or "SUBSTR( FLAG_CLI, 10, 1 )"
    TcsTIPOSCP CSTIPOCP = csTEXTO;  // may be left out for dates and numbers too: the column tells
    QString CSPICTURE = {};         // the mask in which a text is typed
    // For what no column says: the condition that the typed value stands for, if it stands for one.
    std::function<std::optional<QString>(const QString& value)> condition = {};
};

struct TableQuery {
    Table& table;
    QList<TKTBCONSULTAPOR> criteria;          // in the order in which they are offered
    QList<GridColumn> columns;                // draw() gives texts and colours
    std::function<void()> PROC_ONCLICK = {};  // shows the current record in its own window
    // Points the table at another month's file; returns the window's new title, empty when nothing changed.
    std::function<QString()> PROC_TROCA_MES = {};
    QList<Table*> relatedTables = {};  // that these routines need; opened as far as this module has them
};

// Opens the tables that are closed, shows the window and closes them again. A filter that the table has is
// never lifted; the table ends on the record that the user has seen last.
void CSEXECUTA(const TableQuery& query);

// The table in the query window, for the routines that it calls; null: no query runs.
inline Table* oARQCONS = nullptr;

// "Consulta Cadastro de Clientes: 000123", the caption of the window that PROC_ONCLICK opens.
QString APRESENTAaCHAVEdoREGISTRO_CONSULTADO(const QString& key);

// Asks for the month of a table with a file for each, "01" to "12"; nothing after Cancel.
std::optional<QString> INFORMA_QUAL_MESemCONSULTA();
