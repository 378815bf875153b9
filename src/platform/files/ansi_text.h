// Text in page 1252 (ANSI), in which the suite writes its settings and text files.
#pragma once

#include <QByteArray>
#include <QByteArrayView>
#include <QString>
#include <string>

namespace files {

// Characters that the page lacks become "?".
QByteArray toAnsi(const QString& text);
std::string toAnsiString(const QString& text);
// Every byte has its character, so that any content comes back as it was.
QString fromAnsi(QByteArrayView bytes);

}  // namespace files
