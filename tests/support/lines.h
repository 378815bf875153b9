// Lines of reports and of files with fixed positions.
#pragma once

#include <QStringList>

// Those that contain the text, with single blanks between their columns.
inline QStringList having(const QStringList& lines, const QString& text) {
    QStringList found = lines.filter(text);
    for (QString& line : found) line = line.simplified();
    return found;
}

// Texts at their positions, which count from 1.
inline QString lineWith(const QList<std::pair<int, QString>>& fields) {
    QString line;
    for (const auto& [position, text] : fields) line = line.leftJustified(position - 1) + text;
    return line;
}
