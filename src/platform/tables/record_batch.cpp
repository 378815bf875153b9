#include "platform/tables/record_batch.h"

#include "platform/tables/change_group.h"
#include "platform/tables/engine/cursor_state.h"

struct RecordBatch::Waiting {
    std::shared_ptr<OpenTable> table;
    std::vector<OpenTable::Written> records;
};

RecordBatch::RecordBatch(Table& table) : m_table(table), m_waiting(std::make_unique<Waiting>()) {}

RecordBatch::~RecordBatch() {
    putAway();
}

void RecordBatch::take() {
    CursorState& state = CursorState::of(m_table);
    if (state.edit == CursorState::Edit::None) return;
    m_waiting->table = state.session->table;
    const uint32_t record = state.edit == CursorState::Edit::Change ? state.cursor->record() : 0;
    m_waiting->records.push_back({record, std::move(state.edited)});
    state.endEdit();
}

void RecordBatch::takeRemoved() {
    CursorState& state = CursorState::of(m_table);
    if (state.edit != CursorState::Edit::Change) return;
    state.session->table->records().setDeleted(state.edited.data(), true);
    take();
}

void RecordBatch::write() {
    if (m_waiting->records.empty()) return;
    ChangeGroup group;
    m_waiting->table->write(m_waiting->records);
    putAway();
    group.commit();
}

void RecordBatch::putAway() {
    for (const auto& [record, bytes] : m_waiting->records) m_waiting->table->unlockRecord(record);
    *m_waiting = {};
}
