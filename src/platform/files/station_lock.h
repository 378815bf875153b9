// Something that only one station at a time may do, or several as long as none wants it alone, for as long as this
// object lives.
#pragma once

#include <QString>

class StationLock {
  public:
    // The path names a file that stands for the lock and for nothing else; it is made when missing. Waits for
    // the station that has it, for so many milliseconds at most.
    enum Sharing { Alone, Together };
    explicit StationLock(const QString& path, int patience = 0, Sharing sharing = Alone);
    ~StationLock();
    StationLock(const StationLock&) = delete;
    StationLock& operator=(const StationLock&) = delete;

    bool isHeld() const { return m_held; }
    bool isTaken() const { return m_file >= 0 && !m_held; }  // by another process

  private:
    int m_file;
    bool m_held = false;
};
