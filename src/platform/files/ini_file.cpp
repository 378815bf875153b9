#include "platform/files/ini_file.h"

#include "platform/files/ansi_text.h"
#include "platform/files/file_operations.h"
#include "platform/files/station_lock.h"
#include "platform/files/stored_path.h"

namespace {

bool isSame(const QString& a, const QString& b) {
    return a.trimmed().compare(b.trimmed(), Qt::CaseInsensitive) == 0;
}

// The file in lines, with the place of one key in it.
struct Lines {
    QStringList lines;
    qsizetype section = -1;     // line of the section's name
    qsizetype key = -1;         // line of the key
    qsizetype sectionsEnd = 0;  // where a new key of the section goes: behind its last line with text
};

Lines find(const QByteArray& content, const QString& section, const QString& key) {
    Lines result;
    result.lines = files::fromAnsi(content).remove('\r').split('\n');
    if (result.lines.last().isEmpty()) result.lines.removeLast();

    bool inside = false;
    for (qsizetype i = 0; i < result.lines.size() && result.key < 0; ++i) {
        const QString line = result.lines[i].trimmed();
        if (line.startsWith('[')) {
            inside = result.section < 0 && isSame(line.mid(1).section(']', 0, 0), section);
            if (inside) result.section = i;
        } else if (inside && !line.startsWith(';') && line.contains('=') &&
                   isSame(line.section('=', 0, 0), key)) {
            result.key = i;
        }
        if (inside && !line.isEmpty()) result.sectionsEnd = i + 1;
    }
    return result;
}

bool isQuoted(const QString& text) {
    return text.size() > 1 && text.front() == text.back() && (text.front() == '"' || text.front() == '\'');
}

}  // namespace

QString IniFile::value(const QString& section, const QString& key, const QString& missing) const {
    const Lines found = find(files::readFile(m_path).value_or(QByteArray()), section, key);
    if (found.key < 0) return missing;
    const QString text = found.lines[found.key].section('=', 1).trimmed();
    return isQuoted(text) ? text.mid(1, text.size() - 2) : text;
}

bool IniFile::setValue(const QString& section, const QString& key, const QString& value) {
    // The file itself is replaced, and a lock on it would go with the old one.
    const QString folder = files::absolutePath(m_path).section('\\', 0, -2);
    const StationLock lock(folder + "\\.lock", 10000);
    if (!lock.isHeld()) return false;

    const std::optional<QByteArray> content = files::readFile(m_path);
    if (!content && files::fileExists(m_path)) return false;
    Lines found = find(content.value_or(QByteArray()), section, key);

    QString text = value;
    text.replace("\r\n", " ").replace('\r', ' ').replace('\n', ' ');
    // Readers drop outer blanks and one pair of quotes.
    if (text != text.trimmed() || isQuoted(text)) text = '"' + text + '"';
    const QString line = key + '=' + text;
    if (found.key >= 0) {
        found.lines[found.key] = line;
    } else if (found.section >= 0) {
        found.lines.insert(found.sectionsEnd, line);
    } else {
        if (!found.lines.isEmpty()) found.lines.append(QString());
        found.lines << '[' + section + ']' << line;
    }
    return files::writeFile(m_path, files::toAnsi(found.lines.join("\r\n") + "\r\n"));
}
