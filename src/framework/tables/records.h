// Taking and adding records of tables that other stations use too.
#pragma once

#include "platform/tables/table.h"

class RecordBatch;

// Between two attempts to lock a record, in milliseconds; tests shorten it.
inline int KPAUSAdoLOCK_REG = 1000;

// Puts the current record into edit mode. While another station has it, tries for twenty seconds, then asks
// whether to go on trying. False: not locked, nothing may be written; the caller reports failure and keeps
// what was typed. So it is, with a message, when the record has been deleted or taken back since it was
// found. In a group of changes that holds records nothing is asked: the user is told when the group has
// ended.
[[nodiscard]] bool LOCK_REG(Table& table);

// Seeks along the current tag and locks as LOCK_REG does, but seeks again when the record goes meanwhile.
enum class Sought { Locked, Missing, Refused };
[[nodiscard]] Sought seekAndLock(Table& table, const QVariantList& key);

// Changes one column of the current record, under its lock. False: as LOCK_REG.
[[nodiscard]] bool writeColumn(Table& table, const ColumnRef& column, const QVariant& value);

// Takes the lock of the current record until the open ChangeGroup ends, and changes nothing. False: as
// LOCK_REG.
[[nodiscard]] bool holdRecord(Table& table);

// Delete the current record, and all that the key finds along the current tag. False: as LOCK_REG.
[[nodiscard]] bool removeRecord(Table& table);
[[nodiscard]] bool removeRecords(Table& table, const QVariantList& key);
// Deletes the current record and marks its table for the next reorganisation.
[[nodiscard]] bool removeAndMark(Table& table);
// As part of a batch.
[[nodiscard]] bool removeRecord(Table& table, RecordBatch& batch);

// Whatever order and filter a window has given the table: a cursor of its own along a tag or along the main
// one, and a seek along the main tag which leaves the table on the record found.
std::unique_ptr<Cursor> cursorBy(const Table& table, const QString& tag);
std::unique_ptr<Cursor> cursorByKey(const Table& table);
[[nodiscard]] bool seekByKey(Table& table, const QVariantList& key);

// A new empty record in edit mode; a failure is shown.
[[nodiscard]] bool APPEND_REG(Table& table);

// One of the two, as the table stands on the record or has none, with who does it and when.
[[nodiscard]] bool editStamped(Table& table, bool isStored);

// "15 de 230": the record's number and how many there are.
QString ARQ_REGISTROS(const Table& table);

// Whether the table, which stays where it stands, shows no record; a message that is given is shown then.
bool VERIFICAseARQUIVOestaVAZIO(const Table& table, const QString& message = {});

enum class TexeexclusaoFUNCAO {
    exeexclusaoSOMENTECONSISTE,  // the user may, and there is a record
    exeexclusaoSOMENTECONFIRMA,  // also asks
    exeexclusaoFAZaEXCLUSAO      // also deletes
};
using enum TexeexclusaoFUNCAO;
// Before the current record is deleted: whether the user may (right -1: everybody) and wants to. Whatever is
// in the way is shown.
[[nodiscard]] bool VALIDA_EXCLUSAO(Table& table, int right, const QString& caption,
                                   TexeexclusaoFUNCAO function);
