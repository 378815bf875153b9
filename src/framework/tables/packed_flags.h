// Switches and short texts that stand at fixed positions of one text column: FLAG_CLI, FLAG_INS, FLAG_EMP...
//
// An enumeration lists them, its members know their place, and one line says whose they are. So no flag can
// be asked of another table:
//
//   enum class TflgFLAGCLI {
//       flg01BLOQCLI = flagAt(1),
//       flg02a04PRAZOCLI = flagAt(2, 3),
//       flg05PCLISEMUSO = flagNotUsed(5),
//   };
//   using enum TflgFLAGCLI;
//   inline FlagColumn columnOfFlags(TflgFLAGCLI) { return {DMCONTAS.TBCONTACLI, "FLAG_CLI"}; }
//
//   if (ABREFLAG(flg01BLOQCLI) == "S") ...
#pragma once

#include <concepts>

#include "framework/tables/data_modules.h"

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

struct FlagColumn {
    Table& table;
    const char* name;
};
template <class Flag>
concept PackedFlag = std::is_enum_v<Flag> && requires(Flag flag) {
    { columnOfFlags(flag) } -> std::same_as<FlagColumn>;
};

// For texts that are not in a table (yet): the flag's characters without trailing blanks, and the text with
// the flag in its place, cut or filled to its width.
QString flagOf(const QString& packed, int place);
QString withFlag(const QString& packed, int place, const QString& value);
QString flagOf(const Cursor& record, const char* column, int place);
template <PackedFlag Flag>
QString flagOf(const QString& packed, Flag flag) {
    return flagOf(packed, int(flag));
}
template <PackedFlag Flag>
QString withFlag(const QString& packed, Flag flag, const QString& value) {
    return withFlag(packed, int(flag), value);
}

// Puts the packed text into a record that is being edited. Throws ValueTooWide when a flag has no room in the
// column: in a company whose table is narrower than it should be it would be lost without a sign.
void setFlags(Table& record, const char* column, const QString& packed);

// Of the current record of the flag's table, or of another cursor on such records: the history of orders.
template <PackedFlag Flag>
QString ABREFLAG(const Cursor& record, Flag flag) {
    return flagOf(record, columnOfFlags(flag).name, int(flag));
}
template <PackedFlag Flag>
QString ABREFLAG(Flag flag) {
    return ABREFLAG(columnOfFlags(flag).table, flag);
}

// Writes into the current record under its lock, at once; a record that is being edited already takes the
// flag along with its other changes, and its editor posts it. False: another station has the record, or the
// flag has no place, which is shown.
[[nodiscard]] bool writeFlag(const FlagColumn& column, int place, const QString& value);
template <PackedFlag Flag>
[[nodiscard]] bool GRAVAFLAG(Table& record, Flag flag, const QString& value) {
    return writeFlag({record, columnOfFlags(flag).name}, int(flag), value);
}
template <PackedFlag Flag>
[[nodiscard]] bool GRAVAFLAG(Flag flag, const QString& value) {
    return GRAVAFLAG(columnOfFlags(flag).table, flag, value);
}
