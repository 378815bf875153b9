#include "platform/tables/table_sync.h"

#include <QCoreApplication>
#include <QScopeGuard>
#include <QTimer>
#include <algorithm>
#include <deque>
#include <filesystem>

#include "platform/tables/engine/record_file.h"
#include "platform/tables/engine/table_locks.h"
#include "platform/tables/engine/undo_file.h"
#include "platform/tables/table_error.h"

namespace {

constexpr int delay = 1500, pause = 50;  // milliseconds; the pause is for what the user types

struct Waiting {
    std::deque<std::string> written;
};

// False when somebody is writing.
bool syncOne(const std::string& path) {
    HostFile file;
    if (!file.open(path, HostFile::Access::ReadWrite)) return true;
    if (!file.tryLock(headerByte, HostFile::Lock::Shared)) return false;
    syncTable(file);
    return true;
}

void syncNext() {
    std::deque<std::string>& written = ofThisProcess<Waiting>().written;
    if (written.empty()) return;
    const std::string path = written.front();
    written.pop_front();
    const auto goOn = qScopeGuard([&] {
        if (!written.empty()) QTimer::singleShot(pause, QCoreApplication::instance(), syncNext);
    });
    if (!syncOne(path)) written.push_back(path);
}

void finish(const std::string& path, const std::string& indexPath) {
    RecordFile records;
    if (!records.open(path) || records.isReadOnly()) return;
    HostFile& file = records.file();
    if (!file.tryLock(headerByte, HostFile::Lock::Exclusive) || file.isLockedByOthers(holdByte)) return;
    RecordFile::State state = records.readState();
    if (state.changing || !state.machineStart) return;
    syncTable(file);
    HostFile index;
    if (index.open(indexPath, HostFile::Access::ReadWrite))
        index.sync();
    else
        state.indexVersion += 2;  // who has written it may have died before it was on the disk
    state.machineStart = 0;
    records.writeState(state);
}

Waiting& waitingForExit() {
    [[maybe_unused]] static const bool isReady = (qAddPostRoutine(finishTables), true);
    return ofThisProcess<Waiting>();
}

}  // namespace

void syncTable(HostFile& table) {
    UndoFile::syncGroups(std::filesystem::path(table.path()).parent_path().string());
    table.sync();
}

void syncSoon(const std::string& path) {
    std::deque<std::string>& written = waitingForExit().written;
    if (!QCoreApplication::instance() || std::find(written.begin(), written.end(), path) != written.end())
        return;
    if (written.empty()) QTimer::singleShot(delay, QCoreApplication::instance(), syncNext);
    written.push_back(path);
}

void finishTable(const std::string& path, const std::string& indexPath) {
    try {
        finish(path, indexPath);
    } catch (const TableError&) {
        // The mark stays, and the next one to open the table looks through it.
    }
}

void finishTables() {
    const Waiting waiting = std::exchange(ofThisProcess<Waiting>(), {});
    for (const std::string& path : waiting.written) {
        try {
            syncOne(path);
        } catch (const TableError&) {
            // Nobody is there any more to be told.
        }
    }
}
