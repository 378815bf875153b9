#include "platform/tables/key_counts.h"

#include "platform/files/ansi_text.h"
#include "platform/tables/engine/cursor_state.h"

QMap<int, quint32> countKeys(const Cursor& cursor, const std::function<int(const QString& key)>& classOf) {
    const CursorState& state = CursorState::of(cursor);
    if (!state.isOpen()) return {};
    state.requireTag();
    return QMap<int, quint32>(
        state.cursor->countKeys([&](std::string_view key) { return classOf(files::fromAnsi(key)); }));
}

QList<quint32> recordsOfKeys(const Cursor& cursor, const std::function<bool(const QString& key)>& isWanted) {
    const CursorState& state = CursorState::of(cursor);
    if (!state.isOpen()) return {};
    state.requireTag();
    const auto records =
        state.cursor->recordsOfKeys([&](std::string_view key) { return isWanted(files::fromAnsi(key)); });
    return {records.begin(), records.end()};
}
