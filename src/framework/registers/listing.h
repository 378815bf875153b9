// A listing of a table: what it says before, between and after the records.
//
//   const Listing listing{.title = "TABELA DE ÁREAS DE ATUAÇÃO",
//                         .width = 130,
//                         .explanation = {"   Esta função irá emitir uma listagem ..."},
//                         .headings = {"Código      Nome da Área", "------      ------------"},
//                         .record = printArea,
//                         .total = "Total de Áreas listadas: "};
//
// Register::LISTA() prints the records of a register. Lists that are fixed in the program go through theirs
// between begin() and finish().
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

    // Explains the listing and asks where it shall go. False: the user has given up. Without a number of
    // records it has no progress of its own.
    [[nodiscard]] bool begin(TznPRINT& print, int records = -1, const QString& progressTitle = {}) const;
    // Prints the total of KREGLISTADOS records and what follows it.
    void finish(TznPRINT& print) const;
};
