// Text in page 1252 (ANSI), in which the suite writes its settings and text files.
#pragma once

#include <QByteArray>
#include <QByteArrayView>
#include <QString>
#include <string>

namespace files {

// Characters that the page lacks become their plain equivalents, or "?" where there is none.
QByteArray toAnsi(const QString& text);
std::string toAnsiString(const QString& text);
// Every byte has its character, so that any content comes back as it was.
QString fromAnsi(QByteArrayView bytes);

// Typographic quotes, dashes and blanks as those of the keyboard, joined letters ("ﬁ") one by one, letters that the
// page lacks without their accents ("ș" is "s"): what comes from letters, PDFs and web pages. The rest stays as it is.
QString withPlainSigns(const QString& text);
// The characters for which the page has no place and no equivalent, such as emojis.
QString unstorableIn(const QString& text);
QString withoutUnstorable(const QString& text);

}  // namespace files
