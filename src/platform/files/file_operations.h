// What the suite does with files and folders, all named by stored paths (see "platform/files/stored_path.h").
// Nothing here shows a message or throws: the result tells, and the caller knows what to say.
#pragma once

#include <QByteArray>
#include <QDateTime>
#include <QString>
#include <QStringList>
#include <functional>
#include <optional>

namespace files {

// Called with the host path of what is about to be moved, removed or replaced: file servers refuse that while
// the program has it open, be it only to save the next opening.
inline std::function<void(const QString& hostPath)> beforeMoving;

bool fileExists(const QString& path);
bool folderExists(const QString& path);

// Size in bytes; -1 when there is no such file or it is a folder.
qint64 fileSize(const QString& path);
// When the file or folder was last changed; a null date-time when there is none.
QDateTime fileTime(const QString& path);

// True when no file of that name is left, also when there never was one. Folders stay.
bool removeFile(const QString& path);
// Into the user's recycle bin.
bool moveToRecycleBin(const QString& path);

// Renames a file or folder, also into another folder or drive. Never replaces what is there.
[[nodiscard]] bool renameFile(const QString& from, const QString& to);
// The same for a file, replacing a file that is there.
[[nodiscard]] bool moveFile(const QString& from, const QString& to);
// Copies a file with its time, replacing a file that is there: whole, or not at all.
[[nodiscard]] bool copyFile(const QString& from, const QString& to);

// Names of the files and folders that match, without their folder, in the order of their letters:
// "C:\EMPRESA\*.DBF", "NOTA??.*". "*" and "*.*" give everything, "*." the names without a dot. Each is a name and
// nothing else: whoever puts it behind a folder stays in that folder.
enum class Entries { FilesAndFolders, Files, Folders };
QStringList list(const QString& pattern, Entries wanted = Entries::FilesAndFolders);

// Creates the folder with all that is missing above it; true when it is there afterwards.
bool makeFolder(const QString& path);
// Removes an empty folder; true when none is left.
bool removeFolder(const QString& path);
// The same with all that is in it and below it. Only for work folders that the caller has made himself.
bool removeTree(const QString& path);

// A path in the folder that no file has and no other program will think of, here or on another station:
// stem + a word of this process + a number + extension (".DBF"). Nothing is created.
QString temporaryPath(const QString& folder, const QString& stem, const QString& extension);

// The whole file; nothing when it can't be read.
std::optional<QByteArray> readFile(const QString& path);
// The whole file, new or replaced: readers see the old or the new content, never a part. False, with the old
// content kept, when it can't be written, be it for a full disk.
[[nodiscard]] bool writeFile(const QString& path, const QByteArray& content);

}  // namespace files
