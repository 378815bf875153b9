// PDF files as other programs read them.
#pragma once

#include <QFile>
#include <QProcess>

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

MATCHER_P(Says, text, "") {
    return arg.contains(QString(text));
}
