// Putting a set of files in place of another one, so that whatever fails one of both is whole.
#pragma once

#include <QStringList>

// The new files gather in a subfolder, whose name tells how far the swap has got. Up to commit() the old
// files are untouched; from then on finish() completes what a dead station has left. Subfolders stay.
class FolderSwap {
  public:
    enum Replaced {
        AllFiles,
        SameTables,  // the files with the names of new ones, and the indexes of such tables
    };
    FolderSwap(const QString& folder, Replaced replaced) : m_folder(folder), m_replaced(replaced) {}

    // Makes an empty folder for the new files.
    [[nodiscard]] bool begin() const;
    QString newFolder() const { return m_folder + "\\TROCA.NOV"; }
    void discard() const;

    // False: the old files are in their place, or the swap is still pending.
    [[nodiscard]] bool commit() const;
    bool isPending() const;
    // True when nothing is pending any more.
    [[nodiscard]] bool finish() const;

    // Where the old files are afterwards, until the next swap.
    QString oldFolder() const { return m_folder + "\\TROCA.ANT"; }

  private:
    QString readyFolder() const { return m_folder + "\\TROCA.PRO"; }   // the old files are leaving
    QString movingFolder() const { return m_folder + "\\TROCA.MOV"; }  // the new ones are coming
    QStringList replacedFiles() const;
    bool retireOldFiles() const;
    bool noteLostTables() const;

    QString m_folder;
    Replaced m_replaced;
};

// Names in capitals, sorted.
QStringList filesIn(const QString& folder, const QString& extension = "*");
