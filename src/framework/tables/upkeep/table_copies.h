// Records that go from one table to another, and whether the tables are alike.
#pragma once

#include "framework/ui/messages.h"
#include "platform/tables/table.h"

// Appends the current record of one table to another one that has no further columns; a missing column
// throws.
[[nodiscard]] bool ARQ_GRAVA_REG(const Table& source, Table& target);

// How many records the last file to be appended had.
inline int vtTOTREGANEXADOS = 0;
// Appends all records of a table file, deleted ones included (arqtipoTABELAGERAL), or the lines of a text
// file to the column DADOS1 (any other kind). A failure is shown.
[[nodiscard]] bool ARQ_APPENDFROM(Table& target, const QString& file, TarqTIPOCRIA kind);

// Whether both tables, which are open, have the same columns in the same order; differences are shown.
bool ARQ_IS_ESTRUTURAS_IGUAIS(const Table& source, const Table& target);
