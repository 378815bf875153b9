// Keeps other stations from changing the settings of a folder while this object lives.
#pragma once

#include <QString>

class FolderLock {
  public:
    // Waits for the others, ten seconds at most.
    explicit FolderLock(const QString& hostFolder);
    ~FolderLock();
    FolderLock(const FolderLock&) = delete;
    FolderLock& operator=(const FolderLock&) = delete;

    bool isHeld() const { return m_held; }

  private:
    int m_file;
    bool m_held = false;
};
