// PDF files as other programs read them.
#pragma once

#include <QFile>
#include <QProcess>
#include <QRectF>
#include <QRegularExpression>

#include "platform/files/stored_path.h"
#include "support/paths.h"

inline QString outputOf(const QString& command, const QStringList& arguments) {
    QProcess process;
    process.start(command, arguments);
    EXPECT_TRUE(process.waitForFinished()) << command.toStdString();
    return QString::fromUtf8(process.readAllStandardOutput());
}

// With single blanks between the words. The file stays in the test output folder, for a person to look at.
inline QString textOfPdf(const QString& storedPath, const QString& name) {
    const QString kept = testOutputFolder() + '/' + name + ".pdf";
    QFile::remove(kept);
    EXPECT_TRUE(QFile::copy(files::hostPath(storedPath), kept)) << storedPath.toStdString();
    return outputOf("pdftotext", {"-raw", kept, "-"}).simplified();
}

// Words that lie over each other or beside the paper, as "word over word".
inline QStringList collisionsInPdf(const QString& storedPath) {
    static const QRegularExpression line(
        R"re((?:<page width="(\S+)" height="(\S+)">)|(?:<word xMin="(\S+)" yMin="(\S+)" xMax="(\S+)" yMax="(\S+)">(.*)</word>))re");
    QStringList collisions;
    QRectF paper;
    QList<std::pair<QRectF, QString>> words;
    const QString boxes = outputOf("pdftotext", {"-bbox", files::hostPath(storedPath), "-"});
    for (auto match = line.globalMatch(boxes); match.hasNext();) {
        const QRegularExpressionMatch found = match.next();
        const auto number = [&](int group) { return found.captured(group).toDouble(); };
        if (found.hasCaptured(1)) {
            paper = {0, 0, number(1), number(2)};
            words.clear();
            continue;
        }
        // The letters fill less than their line.
        const double height = number(6) - number(4);
        const QRectF place(number(3) + 0.5, number(4) + height * 0.2, number(5) - number(3) - 1,
                           height * 0.6);
        const QString word = found.captured(7);
        if (!paper.contains(place)) collisions << word + " over the edge";
        for (const auto& [other, text] : std::as_const(words))
            if (other.intersects(place)) collisions << word + " over " + text;
        words.emplaceBack(place, word);
    }
    return collisions;
}

MATCHER_P(Says, text, "") {
    return arg.contains(QString(text));
}
