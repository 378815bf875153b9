// Stored paths: the form in which the suite keeps every path, on whatever machine it runs.
//
//   C:\EMPRESA\CONTACLI.DBF      a drive; "C:" is a folder of the installation, "Z:" the root of the host
//   \\SERVIDOR\DADOS\NOTA.XML    a share of the network
//   CONTACLI.DBF                 below the program's current folder
//   \EMPRESA                     below the root of the current folder's drive or share
//
// Names are found without regard to case; a new name keeps the case in which it is given. "/" counts as "\",
// blanks and dots at the end of a name count for nothing, and ".." never leaves the drive or share.
// What can be done with the files themselves stands in "platform/files/file_operations.h".
#pragma once

#include <QMap>
#include <QString>

namespace files {

// Drives ("C:") and shares ("\\SERVIDOR\DADOS") with the host folders that they stand for.
using Roots = QMap<QString, QString>;

// Starts to work in an installation, a host folder: "C:" becomes its folder "drive_c" (created when missing),
// "Z:" the host's root, and its text file "drives.conf" may name further drives and shares, one a line:
//   \\SERVIDOR\DADOS = /mnt/dados
// The current folder becomes "C:\". Tests call this with a temporary folder.
void useInstallation(const QString& hostFolder);

// The roots in use, and other ones in their place.
const Roots& roots();
void setRoots(const Roots& newRoots);

// The program's current folder, "C:\" at the start; changing it fails when there is no such folder.
QString currentFolder();
bool setCurrentFolder(const QString& path);

// The whole path, with its drive or share and without "." and "..": "C:\EMPRESA\CONTACLI.DBF".
// Empty for a path that can't be one, such as "\\SERVIDOR".
QString absolutePath(const QString& path);

// Where the path lies on the host, whether or not something is there. Empty when its drive or share is
// unknown. Only for the other layers of platform/, which hand files to libraries.
QString hostPath(const QString& path);
// The same without a look at the disk: good only for what has been found there before, in the case given.
QString likelyHostPath(const QString& path);

// The way back, for paths that a dialog of the host returns. Empty when no root reaches the file.
QString storedPath(const QString& hostPath);

}  // namespace files
