#include "platform/files/stored_path.h"

#include <dirent.h>

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QStringList>
#include <memory>

namespace files {
namespace {

// A path taken apart: its drive or share in upper case, then the names below it.
struct Parts {
    QString root;
    QStringList names;
};

struct State {
    Roots roots{{"Z:", "/"}};
    Parts current{"C:", {}};
};

State& state() {
    static State instance;
    return instance;
}

bool isDrive(const QString& text) {
    return text.size() >= 2 && text[1] == ':' && text[0].unicode() < 128 && text[0].isLetter();
}

// Windows drops blanks and dots at the end of a name, and stored names rely on it.
QString withoutEnding(QString name) {
    if (name == "." || name == "..") return name;
    while (name.endsWith(' ') || name.endsWith('.')) name.chop(1);
    return name;
}

Parts takeApart(const QString& path) {
    QString rest = path.trimmed().replace('/', '\\');
    if (rest.isEmpty() || rest.contains(QChar::Null)) return {};

    Parts result;
    if (rest.startsWith("\\\\")) {
        const QStringList names = rest.mid(2).split('\\');
        if (names.size() < 2 || names[0].isEmpty() || names[1].isEmpty()) return {};
        result.root = ("\\\\" + names[0] + '\\' + names[1]).toUpper();
        rest = names.mid(2).join('\\');
    } else {
        const Parts& current = state().current;
        result.root = current.root;
        if (isDrive(rest)) {
            result.root = rest.left(2).toUpper();
            rest.remove(0, 2);
        }
        if (!rest.startsWith('\\') && result.root == current.root) result.names = current.names;
    }
    for (const QString& part : rest.split('\\', Qt::SkipEmptyParts)) {
        const QString name = withoutEnding(part);
        if (name == "..") {
            if (!result.names.isEmpty()) result.names.removeLast();
        } else if (!name.isEmpty() && name != ".") {
            result.names.append(name);
        }
    }
    return result;
}

QString putTogether(const Parts& parts) {
    return parts.root.isEmpty() ? QString() : parts.root + '\\' + parts.names.join('\\');
}

bool exists(const QString& host) {
    const QFileInfo info(host);
    return info.exists() || info.isSymLink();
}

QString below(const QString& folder, const QString& name) {
    return folder.endsWith('/') ? folder + name : folder + '/' + name;
}

// The entry of a host folder that a name means: the exact one, else the first that differs only in case. Each
// new file is looked for so, among the tens of thousands of a month's notes: QDir is too slow for that.
QString findEntry(const QString& folder, const QString& name) {
    if (exists(below(folder, name))) return name;
    const std::unique_ptr<DIR, int (*)(DIR*)> entries(opendir(QFile::encodeName(folder).constData()),
                                                      closedir);
    QString found;
    while (const dirent* entry = entries ? readdir(entries.get()) : nullptr) {
        if (QAnyStringView::compare(QUtf8StringView(entry->d_name, qstrlen(entry->d_name)), name,
                                    Qt::CaseInsensitive) != 0)
            continue;
        if (const QString candidate = QFile::decodeName(entry->d_name); found.isEmpty() || candidate < found)
            found = candidate;
    }
    return found;
}

}  // namespace

void useInstallation(const QString& hostFolder) {
    const QString home = QDir(hostFolder).absolutePath();
    Roots found{{"Z:", "/"}, {"C:", home + "/drive_c"}};
    QDir().mkpath(found["C:"]);

    QFile settings(home + "/drives.conf");
    if (settings.open(QIODevice::ReadOnly | QIODevice::Text)) {
        for (const QString& line : QString::fromUtf8(settings.readAll()).split('\n')) {
            const qsizetype equals = line.indexOf('=');
            if (equals < 1 || line.startsWith('#')) continue;
            found[line.left(equals).trimmed()] = QDir(home).absoluteFilePath(line.mid(equals + 1).trimmed());
        }
    }
    setRoots(found);
    state().current = {"C:", {}};
}

const Roots& roots() {
    return state().roots;
}

void setRoots(const Roots& newRoots) {
    Roots& known = state().roots;
    known.clear();
    for (auto root = newRoots.begin(); root != newRoots.end(); ++root)
        known[root.key().toUpper()] = QDir::cleanPath(root.value());
}

QString currentFolder() {
    return putTogether(state().current);
}

bool setCurrentFolder(const QString& path) {
    if (!QFileInfo(hostPath(path)).isDir()) return false;
    state().current = takeApart(path);
    return true;
}

QString absolutePath(const QString& path) {
    return putTogether(takeApart(path));
}

QString likelyHostPath(const QString& path) {
    const Parts parts = takeApart(path);
    const QString root = state().roots.value(parts.root);
    return root.isEmpty() || parts.names.isEmpty() ? root : below(root, parts.names.join('/'));
}

QString hostPath(const QString& path) {
    const Parts parts = takeApart(path);
    const QString root = state().roots.value(parts.root);
    if (root.isEmpty()) return {};

    const QString asGiven = likelyHostPath(path);
    if (exists(asGiven)) return asGiven;

    QString result = root;
    for (qsizetype i = 0; i < parts.names.size(); ++i) {
        const QString entry = findEntry(result, parts.names[i]);
        if (entry.isEmpty()) return below(result, parts.names.mid(i).join('/'));
        result = below(result, entry);
    }
    return result;
}

QString storedPath(const QString& hostPath) {
    if (hostPath.isEmpty() || hostPath.contains('\\')) return {};
    const QString host = QDir::cleanPath(QDir().absoluteFilePath(hostPath));
    QString bestRoot;
    qsizetype bestLength = 0;
    for (auto root = roots().begin(); root != roots().end(); ++root) {
        const QString& folder = root.value();
        const bool inside = host == folder || host.startsWith(below(folder, ""));
        if (inside && folder.size() > bestLength) {
            bestRoot = root.key();
            bestLength = folder.size();
        }
    }
    if (bestRoot.isEmpty()) return {};
    return putTogether({bestRoot, host.mid(bestLength).split('/', Qt::SkipEmptyParts)});
}

}  // namespace files
