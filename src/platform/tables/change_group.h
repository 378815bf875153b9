// Several changes that are made all or not at all.
#pragma once

#include <functional>
#include <memory>

// While one lives, every record that this station changes, appends or deletes keeps its former image in an
// undo file, and no other station can change it. commit() makes the changes final, those still pending in a
// table included; leaving the scope without it puts everything back and discards the edits begun within it.
// When this station dies, the next one to look at one of the tables puts everything back. Other stations
// read the changes before they are final: only what is read under a record's lock is certain.
//
// A group inside a group belongs to the outer one: left without commit() it puts its own changes back, and
// with it they become final when the outer one does.
//
// When the machine that has the disk loses its power, a group whose commit() has returned is there, and an
// open one is put back. The images are forced to the disk before any station forces one of the tables there,
// before a wait for a record, and with the first write of each second, but not before every write. So an
// open group can stay half done in one case: the system has written a table's page back of its own accord
// since the last of these moments, and the power fails before the next. A single change of a few bytes needs
// no image on the disk, which has it wholly or not at all.
class ChangeGroup {
  public:
    ChangeGroup();
    ~ChangeGroup();
    void commit();
    ChangeGroup(const ChangeGroup&) = delete;
    ChangeGroup& operator=(const ChangeGroup&) = delete;

    // Whether a group is open that has written or locked something: other stations may be waiting for it.
    static bool holdsRecords();
    // For telling the user something: at once, or when the open group has ended and holds nobody up. Left
    // out when an exception ends the group, which has its own story to tell.
    static void afterwards(std::function<void()> tell);

  private:
    struct State;
    void finish();

    std::unique_ptr<State> d;  // null once committed
};
