// Several changes that are made all or not at all, whatever happens to the program or the machine meanwhile.
#pragma once

#include <QString>
#include <memory>

// While one lives, every record that this station changes, appends or deletes keeps its former image in an
// undo file, and its lock. commit() makes the changes final; leaving the scope without it puts everything
// back, and so does the next station that opens one of the tables after this one has died. Groups inside a
// group belong to the outer one.
class ChangeGroup {
  public:
    ChangeGroup();
    ~ChangeGroup();
    void commit();
    ChangeGroup(const ChangeGroup&) = delete;
    ChangeGroup& operator=(const ChangeGroup&) = delete;

  private:
    bool m_committed = false;
};
