#include "platform/tables/change_group.h"

#include "platform/tables/table_error.h"
#include "platform/tables/undo_log.h"

// The outermost group has the log; those within put back only what came after their beginning.
ChangeGroup::ChangeGroup() {
    if (!UndoLog::current()) m_log = std::make_unique<UndoLog>();
    m_begin = UndoLog::current()->size();
}

ChangeGroup::~ChangeGroup() {
    try {
        if (!m_committed) UndoLog::current()->putBackTo(m_begin);
    } catch (const TableError&) {
        // What is left of the log knows what to do.
    }
}

void ChangeGroup::commit() {
    if (m_committed) return;
    if (m_log) m_log->commit();
    m_log.reset();
    m_committed = true;
}
