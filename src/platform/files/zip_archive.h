// Zip archives.
#pragma once

#include <QString>
#include <QStringList>

namespace files {

// Writes a new archive with the files, by their names without folders, replacing one that is there. False,
// with nothing changed, when a file can't be read, two have one name, the disk is full or there are no files
// at all.
[[nodiscard]] bool writeZip(const QString& archive, const QStringList& paths);

}  // namespace files
