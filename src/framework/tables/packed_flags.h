// Switches and short texts that stand at fixed positions of one text column: FLAG_CLI, FLAG_INS, FLAG_EMP...
//
// A register lists them in an enumeration, whose members know their place, and gives its two routines names:
//
//   enum class TflgFLAGCLI {
//       flg01BLOQCLI = flagAt(1),
//       flg02a04PRAZOCLI = flagAt(2, 3),
//       flg05PCLISEMUSO = flagNotUsed(5),
//   };
//   using enum TflgFLAGCLI;
//
//   QString CONTACLI_ABREFLAGCLI(TflgFLAGCLI flag) {
//       return readFlag(DMCONTAS.TBCONTACLI, "FLAG_CLI", flag);
//   }
//   bool CONTACLI_GRAVAFLAGCLI(TflgFLAGCLI flag, const QString& value) {
//       return writeFlag(DMCONTAS.TBCONTACLI, "FLAG_CLI", flag, value, "CONTACLI_GRAVAFLAGCLI");
//   }
#pragma once

#include <concepts>

#include "platform/tables/table.h"

// The place of a flag in its column, positions counted from 1.
constexpr int flagAt(int position, int width = 1) {
    return position * 1000 + width;
}
// A position that the suite has given up or keeps for others: reads as empty, is never written.
constexpr int flagNotUsed(int position) {
    return flagAt(position, 0);
}
constexpr int flagWidth(int place) {
    return place % 1000;
}

template <class Flag>
concept PackedFlag = std::is_enum_v<Flag>;

// For texts that are not in a table (yet): the flag's characters without trailing blanks, and the text with
// the flag in its place, cut or filled to its width.
QString flagOf(const QString& packed, int place);
QString withFlag(const QString& packed, int place, const QString& value);
template <PackedFlag Flag>
QString flagOf(const QString& packed, Flag flag) {
    return flagOf(packed, int(flag));
}
template <PackedFlag Flag>
QString withFlag(const QString& packed, Flag flag, const QString& value) {
    return withFlag(packed, int(flag), value);
}

// Of the current record.
template <PackedFlag Flag>
QString readFlag(const Cursor& table, const char* column, Flag flag) {
    return flagOf(table.text(column), int(flag));
}

// Writes into the current record under its lock, at once; a record that is being edited already takes the
// flag along with its other changes, and its editor posts it. False: another station has the record, or the
// flag has no place, which is shown in the name of the routine.
[[nodiscard]] bool writeFlag(Table& table, const char* column, int place, const QString& value,
                             const char* routine);
template <PackedFlag Flag>
[[nodiscard]] bool writeFlag(Table& table, const char* column, Flag flag, const QString& value,
                             const char* routine) {
    return writeFlag(table, column, int(flag), value, routine);
}
