#include "platform/tables/change_group.h"

#include <algorithm>

#include "platform/tables/engine/cursor_state.h"
#include "platform/tables/engine/undo_log.h"

namespace {

// An edit that was under way when a group began.
struct FormerEdit {
    uint64_t number;
    std::vector<unsigned char> bytes;
    bool modified;
};

using Messages = std::vector<std::function<void()>>;

}  // namespace

// The outermost group has the log; those within put back only what came after their beginning.
struct ChangeGroup::State {
    std::unique_ptr<UndoLog> log;
    size_t begin = 0;
    std::vector<FormerEdit> edits;
    int exceptions = std::uncaught_exceptions();

    const FormerEdit* formerEditOf(const CursorState& table) const {
        const auto former = std::ranges::find(edits, table.editNumber, &FormerEdit::number);
        return former == edits.end() ? nullptr : &*former;
    }

    // The next move of their tables would write them.
    void putEditsBack() const {
        for (CursorState* table : std::vector(CursorState::editing())) {
            if (const FormerEdit* former = formerEditOf(*table)) {
                table->edited = former->bytes;
                table->modified = former->modified;
            } else {
                table->cancel();
            }
        }
    }

    void postOwnEdits() const {
        for (CursorState* table : std::vector(CursorState::editing()))
            if (table->modified && !formerEditOf(*table)) table->post();
    }
};

ChangeGroup::ChangeGroup() : d(std::make_unique<State>()) {
    if (!UndoLog::current()) d->log = std::make_unique<UndoLog>();
    d->begin = UndoLog::current()->size();
    for (const CursorState* table : CursorState::editing())
        d->edits.push_back({table->editNumber, table->edited, table->modified});
}

ChangeGroup::~ChangeGroup() {
    if (!d) return;
    d->putEditsBack();
    try {
        UndoLog::current()->putBackTo(d->begin);
    } catch (const TableError&) {
        // An outer group can no longer be made final; the outermost leaves the rest to whoever cleans up.
    }
    finish();
}

void ChangeGroup::commit() {
    if (!d) return;
    if (d->log) {
        d->postOwnEdits();
        d->log->commit();
    }
    finish();
}

void ChangeGroup::finish() {
    const bool isOutermost = d->log != nullptr, hasFailed = std::uncaught_exceptions() > d->exceptions;
    d.reset();
    if (!isOutermost) return;
    for (const auto& tell : std::exchange(ofThisProcess<Messages>(), {}))
        if (!hasFailed) tell();
}

bool ChangeGroup::holdsRecords() {
    return UndoLog::current() && (UndoLog::current()->holdsRecords() || !CursorState::editing().empty());
}

void ChangeGroup::afterwards(std::function<void()> tell) {
    if (UndoLog::current())
        ofThisProcess<Messages>().push_back(std::move(tell));
    else
        tell();
}
