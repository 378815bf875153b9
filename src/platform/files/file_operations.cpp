#include "platform/files/file_operations.h"

#include <fcntl.h>
#include <stdio.h>
#include <unistd.h>

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QRandomGenerator>
#include <QRegularExpression>
#include <QSaveFile>
#include <cerrno>

#include "platform/files/long_copy.h"
#include "platform/files/stored_path.h"
#include "platform/files/whole_file.h"

namespace files {
namespace {

// Brings the new content to the disk before it takes the old one's place; a late "disk full" shows here.
bool commit(QSaveFile& file) {
    if (!file.flush() || fsync(file.handle()) != 0) {
        file.cancelWriting();
        return false;
    }
    return file.commit();
}

// Lets the disk keep pace with a long copy, so that the wait for it at the end is short. A failure that shows
// here is not reported again.
bool writeBack(QSaveFile& file) {
    return sync_file_range(file.handle(), 0, 0, SYNC_FILE_RANGE_WAIT_BEFORE | SYNC_FILE_RANGE_WRITE) == 0 ||
           errno == ENOSYS;
}

// Renames on the host without replacing anything, in one step where the file system can do that.
// errno tells why it failed.
bool renameOnHost(const QByteArray& from, const QByteArray& to) {
    if (renameat2(AT_FDCWD, from.constData(), AT_FDCWD, to.constData(), RENAME_NOREPLACE) == 0) return true;
    if (errno != EINVAL && errno != ENOSYS) return false;
    if (access(to.constData(), F_OK) == 0) {
        errno = EEXIST;
        return false;
    }
    return rename(from.constData(), to.constData()) == 0;
}

void closeBefore(const QString& host) {
    if (beforeMoving) beforeMoving(host);
}

// The host path of a new name: its folder as found, the name itself in the case that was given.
QString hostPathAsNamed(const QString& path) {
    const QString host = hostPath(path);
    const QString name = absolutePath(path).section('\\', -1);
    return host.isEmpty() ? host : host.section('/', 0, -2) + '/' + name;
}

// The program that runs, among all that share a folder over the network.
const QString& processWord() {
    static const QString word =
        QString::number(QRandomGenerator::system()->generate64() >> 24, 36).toUpper().rightJustified(8, '0');
    return word;
}

// Wildcards as the suite knows them: "*.*" is everything, and "*." what has no dot.
QRegularExpression matcher(const QString& pattern) {
    QString expression = "[\\s\\S]*";
    if (pattern.endsWith("*.")) {
        expression =
            QRegularExpression::escape(pattern.chopped(2)).replace("\\*", "[^.]*").replace("\\?", "[^.]") +
            "[^.]*";
    } else if (pattern != "*.*") {
        QString wanted = pattern;
        // "NOTA.*" means the name "NOTA" too.
        const bool anyExtension = wanted.endsWith(".*");
        if (anyExtension) wanted.chop(2);
        expression =
            QRegularExpression::escape(wanted).replace("\\*", "[\\s\\S]*").replace("\\?", "[\\s\\S]");
        if (anyExtension) expression += "(\\.[\\s\\S]*)?";
    }
    return QRegularExpression(QRegularExpression::anchoredPattern(expression),
                              QRegularExpression::CaseInsensitiveOption);
}

}  // namespace

bool fileExists(const QString& path) {
    return QFileInfo(hostPath(path)).isFile();
}

bool folderExists(const QString& path) {
    return QFileInfo(hostPath(path)).isDir();
}

qint64 fileSize(const QString& path) {
    const QFileInfo info(hostPath(path));
    return info.isFile() ? info.size() : -1;
}

QDateTime fileTime(const QString& path) {
    const QString host = hostPath(path);
    return host.isEmpty() ? QDateTime() : QFileInfo(host).lastModified();
}

bool removeFile(const QString& path) {
    const QFileInfo info(hostPath(path));
    if (info.isDir() || (!info.exists() && !info.isSymLink())) return true;
    closeBefore(info.filePath());
    return QFile::remove(info.filePath());
}

bool moveToRecycleBin(const QString& path) {
    return fileExists(path) && QFile::moveToTrash(hostPath(path));
}

bool renameFile(const QString& from, const QString& to) {
    const QString source = hostPath(from);
    QString target = hostPath(to);
    if (source.isEmpty() || target.isEmpty() || !QFileInfo::exists(source)) return false;
    if (source == target) target = hostPathAsNamed(to);  // only the case of the letters changes
    if (source == target) return true;
    closeBefore(source);
    if (renameOnHost(QFile::encodeName(source), QFile::encodeName(target))) return true;
    if (errno != EXDEV || QFileInfo::exists(target)) return false;
    return copyFile(from, to) && removeFile(from);
}

bool moveFile(const QString& from, const QString& to) {
    const QString source = hostPath(from);
    const QString target = hostPath(to);
    if (target.isEmpty() || !QFileInfo(source).isFile() || QFileInfo(target).isDir()) return false;
    closeBefore(source);
    closeBefore(target);
    if (rename(QFile::encodeName(source).constData(), QFile::encodeName(target).constData()) == 0)
        return true;
    return errno == EXDEV && copyFile(from, to) && removeFile(from);
}

bool copyFile(const QString& from, const QString& to) {
    return copyFile(from, to, [] { return true; });
}

bool copyFile(const QString& from, const QString& to, const GoOn& goOn) {
    const QString target = hostPath(to);
    QFile source(hostPath(from));
    if (target.isEmpty() || !fileExists(from) || !source.open(QIODevice::ReadOnly)) return false;
    if (QFileInfo(source) == QFileInfo(target)) return true;
    closeBefore(target);

    QSaveFile copy(target);
    if (!copy.open(QIODevice::WriteOnly)) return false;
    QByteArray block(kCopyBlock, Qt::Uninitialized);
    while (const qint64 length = source.read(block.data(), block.size())) {
        if (length < 0 || copy.write(block.constData(), length) != length || !goOn()) return false;
        if (copy.pos() % (32 * kCopyBlock) == 0 && !writeBack(copy)) return false;
    }
    copy.flush();
    copy.setFileTime(source.fileTime(QFileDevice::FileModificationTime), QFileDevice::FileModificationTime);
    return commit(copy);
}

QStringList list(const QString& pattern, Entries wanted) {
    const qsizetype folderLength = std::max(pattern.lastIndexOf('\\'), pattern.lastIndexOf('/')) + 1;
    QString folder = pattern.left(folderLength);
    QString name = pattern.mid(folderLength);
    if (folder.isEmpty() && name.indexOf(':') == 1) {
        folder = name.left(2);
        name.remove(0, 2);
    }
    const QString host = hostPath(folder.isEmpty() ? "." : folder);
    if (host.isEmpty()) return {};

    QDir::Filters filter = QDir::Hidden | QDir::System | QDir::NoDotAndDotDot;
    if (wanted != Entries::Files) filter |= QDir::Dirs;
    if (wanted != Entries::Folders) filter |= QDir::Files;
    QStringList names = QDir(host).entryList(filter, QDir::NoSort).filter(matcher(name));
    // The host may hold a name such as "..\..\X". Behind a folder it would be a way out of it.
    names.removeIf([](const QString& found) { return found.contains('\\'); });
    std::sort(names.begin(), names.end(), [](const QString& a, const QString& b) {
        return std::pair(a.toUpper(), a) < std::pair(b.toUpper(), b);
    });
    return names;
}

bool makeFolder(const QString& path) {
    const QString host = hostPath(path);
    return !host.isEmpty() && QDir().mkpath(host);
}

bool removeFolder(const QString& path) {
    const QString host = hostPath(path);
    return host.isEmpty() || !QFileInfo::exists(host) || QDir().rmdir(host);
}

bool removeTree(const QString& path) {
    for (const QString& name : list(path + "\\*", Entries::Files)) removeFile(path + '\\' + name);
    for (const QString& name : list(path + "\\*", Entries::Folders)) removeTree(path + '\\' + name);
    return removeFolder(path);
}

QString temporaryPath(const QString& folder, const QString& stem, const QString& extension) {
    static int number = 0;
    const QString start = (folder.endsWith('\\') ? folder : folder + '\\') + stem + processWord();
    QString path;
    do path = start + QString::number(++number) + extension;
    while (QFileInfo::exists(hostPath(path)));
    return path;
}

std::optional<QByteArray> readFile(const QString& path) {
    QFile file(hostPath(path));
    if (!QFileInfo(file).isFile() || !file.open(QIODevice::ReadOnly)) return std::nullopt;
    QByteArray content = file.readAll();
    if (file.error() != QFile::NoError) return std::nullopt;
    return content;
}

bool writeWholeFile(const QString& path, const std::function<bool(QIODevice& file)>& write) {
    const QString host = hostPath(path);
    if (host.isEmpty()) return false;
    QSaveFile file(host);
    return file.open(QIODevice::WriteOnly) && write(file) && commit(file);
}

bool writeFile(const QString& path, const QByteArray& content) {
    return writeWholeFile(path, [&](QIODevice& file) { return file.write(content) == content.size(); });
}

}  // namespace files
