// Several changes that are made all or not at all, whatever happens to the program or the machine meanwhile.
#pragma once

#include <cstddef>
#include <memory>

class UndoLog;

// While one lives, every record that this station changes, appends or deletes keeps its former image in an
// undo file, and its lock. commit() makes the changes final; leaving the scope without it puts everything
// back, and so does the next station that opens one of the tables after this one has died. A group inside a
// group belongs to the outer one: left without commit() it puts its own changes back, and with it they become
// final when the outer one does.
class ChangeGroup {
  public:
    ChangeGroup();
    ~ChangeGroup();
    void commit();
    ChangeGroup(const ChangeGroup&) = delete;
    ChangeGroup& operator=(const ChangeGroup&) = delete;

  private:
    std::unique_ptr<UndoLog> m_log;  // of the outermost group
    size_t m_begin = 0;
    bool m_committed = false;
};
