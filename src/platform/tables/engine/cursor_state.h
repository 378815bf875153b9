// What stands behind Cursor and Table.
#pragma once

#include <map>
#include <memory>
#include <vector>

#include "platform/tables/engine/column_values.h"
#include "platform/tables/engine/record_cursor.h"
#include "platform/tables/table.h"

// One opening of a table; its closing ends all cursors that were made from it.
struct TableSession {
    explicit TableSession(std::shared_ptr<OpenTable> opened)
        : table(std::move(opened)), values(table->records().layout()) {}

    std::shared_ptr<IndexTag> tag(const QString& name) const;  // throws NoSuchTag

    std::shared_ptr<OpenTable> table;  // null once closed
    ColumnValues values;
    std::vector<std::shared_ptr<IndexTag>> temporaryTags;
    std::map<QString, KeyExpression> expressions;  // that evaluate() has compiled
};

struct CursorState {
    static CursorState& of(const Cursor& cursor) { return *cursor.d; }

    std::shared_ptr<TableSession> session;
    std::unique_ptr<RecordCursor> cursor;
    QString filter;
    bool atBegin = false;
    int steadyRecords = 0;  // how many of them live

    // The record that is being changed or appended.
    enum class Edit { None, Change, Append } edit = Edit::None;
    std::vector<unsigned char> edited;
    bool modified = false;
    uint64_t editNumber = 0;  // edits are numbered as they begin
    // All that are between edit() or append() and post() or cancel(), the oldest first.
    static const std::vector<CursorState*>& editing();
    void beginEdit(Edit kind);
    void editLocked(const unsigned char* record);
    void endEdit();

    void begin(std::shared_ptr<TableSession> opened);
    void end();
    bool isOpen() const { return session && session->table; }
    const unsigned char* record();            // as the callers see it; null at the end
    const unsigned char* record(int column);  // at least this one of it
    int place(const ColumnRef& column) const;
    void requireTag() const;
    std::optional<std::string> keyOf(const QVariantList& values) const;  // what the keys of a seek begin with
    std::vector<std::string> keysOf(const QList<QVariantList>& keys) const;
    bool isRemote() const { return session->table->records().file().isRemote(); }
    bool moved(bool found);
    bool isReadyToMove();  // writes a change that is pending; false when closed
    void post();
    void cancel();
};
