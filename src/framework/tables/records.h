// Taking and adding records of tables that other stations use too.
#pragma once

#include "platform/tables/table.h"

// Between two attempts to lock a record, in milliseconds; tests shorten it.
inline int KPAUSAdoLOCK_REG = 1000;

// Puts the current record into edit mode. While another station has it, tries for twenty seconds, then asks
// whether to go on trying. False: not locked, nothing may be written; the caller reports failure and keeps
// what was typed.
[[nodiscard]] bool LOCK_REG(Table& table);

// A new empty record in edit mode; a failure is shown.
[[nodiscard]] bool APPEND_REG(Table& table);

// "15 de 230": the record's number and how many there are.
QString ARQ_REGISTROS(const Table& table);
