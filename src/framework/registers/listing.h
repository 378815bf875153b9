// A listing of a table: what it says before, between and after the records.
//
//   const Listing listing{.title = "TABELA DE ÁREAS DE ATUAÇÃO",
//                         .width = 130,
//                         .explanation = {"   Esta função irá emitir uma listagem ..."},
//                         .headings = {"Código      Nome da Área", "------      ------------"},
//                         .record = printArea,
//                         .total = "Total de Áreas listadas: "};
//
// Register::LISTA() prints the records of a register, print() those of a list that is fixed in the program.
#pragma once

#include <QStringList>
#include <functional>

class TznPRINT;

struct Listing {
    QString title;
    int width = 80;
    QStringList explanation = {};  // empty: the title
    QStringList headings = {};
    QString leftTitle = {};
    bool showsTime = false;  // of its printing, behind the left title
    QString whose = {};  // "do Colaborador": the user chooses between the order of his code and of his name
    QString order = {};  // a key expression; empty: by the register's key
    std::function<bool()> isListed = {};               // leaves out records for which it is false
    std::function<void(TznPRINT& print)> record = {};  // prints the record on which the table stands
    int totalColumn = 25;                              // counted from the margin
    QString total = {};                                // "Total de Áreas listadas: "
    std::function<void(TznPRINT& print)> end = {};     // prints what follows the total

    // `list` prints the records and counts them in KREGLISTADOS.
    void print(int records, const QString& progressTitle,
               const std::function<void(TznPRINT& print)>& list) const;
};
