#include "platform/files/ansi_text.h"

#include <algorithm>
#include <array>

namespace files {
namespace {

// Where the page differs from the first 256 characters of Unicode; the five bytes without a letter keep their
// code.
constexpr std::array<char16_t, 32> from80to9F{
    u'€', 0x81, u'‚', u'ƒ', u'„', u'…', u'†', u'‡', u'ˆ', u'‰', u'Š', u'‹', u'Œ', 0x8D, u'Ž', 0x8F,
    0x90, u'‘', u'’', u'“', u'”', u'•', u'–', u'—', u'˜', u'™', u'š', u'›', u'œ', 0x9D, u'ž', u'Ÿ'};

char byteOf(char16_t character) {
    if (character < 0x80 || (character >= 0xA0 && character <= 0xFF)) return char(character);
    const auto* found = std::find(from80to9F.begin(), from80to9F.end(), character);
    return found == from80to9F.end() ? '?' : char(0x80 + (found - from80to9F.begin()));
}

}  // namespace

QByteArray toAnsi(const QString& text) {
    const bool plain = std::all_of(text.begin(), text.end(), [](QChar c) { return c.unicode() < 0x80; });
    if (plain) return text.toLatin1();

    // An accent that stands behind its letter joins it first.
    const QString composed = text.normalized(QString::NormalizationForm_C);
    QByteArray bytes;
    bytes.reserve(composed.size());
    for (qsizetype i = 0; i < composed.size(); ++i) {
        bytes.append(byteOf(composed[i].unicode()));
        if (composed[i].isHighSurrogate()) ++i;
    }
    return bytes;
}

// Most are short and plain: they need no memory of their own.
std::string toAnsiString(const QString& text) {
    std::string bytes;
    bytes.reserve(size_t(text.size()));
    for (const QChar character : text) {
        if (character.unicode() >= 0x80) return toAnsi(text).toStdString();
        bytes += char(character.unicode());
    }
    return bytes;
}

QString fromAnsi(QByteArrayView bytes) {
    QString text = QString::fromLatin1(bytes);
    for (QChar& character : text)
        if (character.unicode() >= 0x80 && character.unicode() <= 0x9F)
            character = QChar(from80to9F[character.unicode() - 0x80]);
    return text;
}

}  // namespace files
