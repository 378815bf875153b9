// The window in which every register is maintained, and from which other forms pick its codes (F8).
//
//   void CONTAARE_MANUT(QLineEdit* field) {
//       REGISTRA("=1=>CONTAARE_MANUT");
//       MNTEXECUTA({.table = DMCONTAS.TBCONTAARE,
//                   .columns = {{"Código", "CODIGOARE", 100}, {"Nome da Área", "NOMEARE", 350}},
//                   .searchedColumn = "NOMEARE",
//                   .chosenColumn = "CODIGOARE",
//                   .PROC_INCALT = CONTAARE_INCALT,
//                   .PROC_CONSULTA = CONTAARE_CONSULTA,
//                   .FLAGUSUEXC = 57},
//                  field);
//   }
//
// Colours by record: {"Cliente", "CODIGOCLI", 100, [](GridCell& cell) { cell.color = ...; }}
#pragma once

#include <functional>

#include "framework/state/options.h"
#include "platform/ui/table_grid.h"

class QLineEdit;

struct PickList {
    Table& table;
    QList<GridColumn> columns;
    QString searchedColumn = {};  // "=MAR" in the calling field shows only records with MAR in this one
    QString chosenColumn = {};    // its value goes into the calling field
    std::function<void(TfmINCALT mode)> PROC_INCALT = {};  // fmINCLUSAO, fmALTERACAO or fmDUPLICACAO
    std::function<void()> PROC_EXCLUI = {};  // unset: asks and deletes the record, for registers without ties
    std::function<void()> PROC_CONSULTA = {};
    int FLAGUSUEXC = -1;               // the right needed to delete without PROC_EXCLUI; -1: none
    bool isDuplicable = false;         // offers "Duplica"
    bool isDeletable = true;           // offers "Exclui"
    QList<Table*> relatedTables = {};  // that these routines need; opened as far as this module has them
    QString title = {};                // of the window; empty: what the table is
    // For a part of the table: the condition that its records meet, what their keys begin with, and the
    // column of the key that is typed to find one.
    QString condition = {}, keyPrefix = {}, keyColumn = {};
    QString whenEmpty = {};  // in place of the usual words that there is nothing to alter or delete
    QString legend = {};     // below the records; rich text
    // For records that are duplicated without a form: the new code is typed in a field of the list.
    struct {
        bool (*write)(const QString& newCode) = nullptr;  // leaves the table on the copy
        const char* fieldName = nullptr;
        int length = 0;
        QString hint = {};
    } duplicateAs = {};
};

// Opens the tables that are closed, shows the window and closes them again. With a calling field the user can
// choose a record: true when he did. The table then stands where the caller had it, since he may be in the
// middle of a record of his own.
bool MNTEXECUTA(const PickList& list, QLineEdit* field = nullptr);
