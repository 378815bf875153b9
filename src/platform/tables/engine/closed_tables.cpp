#include "platform/tables/engine/closed_tables.h"

#include <QCoreApplication>
#include <QTimer>
#include <algorithm>
#include <deque>

#include "platform/files/file_operations.h"
#include "platform/tables/engine/open_table.h"

namespace {

using Clock = std::chrono::steady_clock;

struct ClosedTable {
    std::shared_ptr<OpenTable> table;
    Clock::time_point since;
};
using ClosedTables = std::deque<ClosedTable>;  // the oldest first

// A process that has split off leaves them alone: their files are not its own to close.
ClosedTables& closedTables() {
    struct Place {
        ClosedTables* tables = new ClosedTables;
    };
    return *ofThisProcess<Place>().tables;
}

constexpr std::chrono::milliseconds pause(50);  // for what the user types

void closeNext() {
    closeOneOverdue();
    const ClosedTables& tables = closedTables();
    if (tables.empty()) return;
    const auto left = tables.front().since + momentAfterClosing - Clock::now();
    QTimer::singleShot(std::max(pause, std::chrono::ceil<std::chrono::milliseconds>(left)),
                       QCoreApplication::instance(), closeNext);
}

// Of one that the file belongs to, or lies in the folder; at times another one that begins so.
void closeNow(const QString& hostPath) {
    const qsizetype dot = hostPath.indexOf('.', hostPath.lastIndexOf('/') + 1);
    const std::string beginning = hostPath.left(dot < 0 ? hostPath.size() : dot).toStdString();
    std::erase_if(closedTables(),
                  [&](const ClosedTable& closed) { return closed.table->path().starts_with(beginning); });
}

}  // namespace

void closeSoon(std::shared_ptr<OpenTable> table) {
    if (!QCoreApplication::instance() || !table->records().file().isRemote() || table->isExclusive()) return;
    [[maybe_unused]] static const bool isReady = (qAddPostRoutine(closeAllNow), true);
    files::beforeMoving = [](const QString& hostPath) { closeNow(hostPath); };
    ClosedTables& tables = closedTables();
    if (tables.empty()) QTimer::singleShot(momentAfterClosing, QCoreApplication::instance(), closeNext);
    std::erase_if(tables, [&](const ClosedTable& closed) { return closed.table == table; });
    tables.push_back({std::move(table), Clock::now()});
}

void closeOneOverdue() {
    ClosedTables& tables = closedTables();
    if (!tables.empty() && Clock::now() - tables.front().since >= momentAfterClosing) tables.pop_front();
}

void closeNow(const HostFile::Identity& table) {
    std::erase_if(closedTables(),
                  [&](const ClosedTable& closed) { return closed.table->identity() == table; });
}

void closeAllNow() {
    closedTables().clear();
}
