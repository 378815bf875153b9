// The history of an entry has up to nine lines. The first stands in the entry, the others in CONTBH00.
#pragma once

#include <QStringList>

class Cursor;
class Table;

constexpr int KLINHASdoHISTORICO = 9, KTAMANHOdoHISTORICO = 40;

// In which table the entry stands: typed in a batch, handed over, in its month's file, logged, or in another
// one with the columns of a month, which is only read.
enum class TcadCTGERAL { cadCONTBDIG, cadCONTBINT, cadCONTBLXX, cadCONTBLOG, cadCONTBAUX };
using enum TcadCTGERAL;

// These two open CONTBH00 when it is closed.
QStringList CONTBH00_LEITEM(TcadCTGERAL kind, const Cursor& entry);
// A text that a company keeps with an entry for its own use, by the entry's CHAVELAN and DATALAN.
QString CONTBH00_LEEXCLUSIVO(const QString& key, const QString& date);

// For those that write, CONTBH00 is open. False: a record is in use.

// Gives the entry, which is being edited and has its key and date, the lines that are not blank, and posts
// it.
[[nodiscard]] bool CONTBH00_GRAVAITEM(TcadCTGERAL kind, Table& entry, const QStringList& lines);
[[nodiscard]] bool CONTBH00_GRAVAEXCLUSIVO(const Cursor& entry, const QString& text);
// Deletes the lines after the first, ...
[[nodiscard]] bool CONTBH00_EXCLUSAO(TcadCTGERAL kind, const Cursor& entry);
// ... or the entry of CONTBINT or of a month with all that it has here.
[[nodiscard]] bool CONTBH00_EXCLUI_LACTO(Table& entry);
