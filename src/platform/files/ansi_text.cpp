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

// 0 where the page has no place for the character.
char byteOf(char32_t character) {
    if (character < 0x80 || (character >= 0xA0 && character <= 0xFF)) return char(character);
    const auto* found = std::find(from80to9F.begin(), from80to9F.end(), character);
    return found == from80to9F.end() ? char(0) : char(0x80 + (found - from80to9F.begin()));
}

bool isStorable(char32_t character) {
    return character == 0 || byteOf(character) != 0;
}

// What the keyboard has for it; null where that is no question of typography.
const char* plainSign(char32_t character) {
    const auto liesIn = [character](char32_t first, char32_t last) {
        return character >= first && character <= last;
    };
    if (liesIn(0x2018, 0x201B) || character == 0x2032) return "'";
    if (liesIn(0x201C, 0x201F) || character == 0x2033) return "\"";
    if (liesIn(0x2010, 0x2015) || character == 0x2212) return "-";
    if (character == 0x2026) return "...";
    if (character == 0xA0 || liesIn(0x2000, 0x200A) || character == 0x202F || character == 0x205F ||
        character == 0x3000)
        return " ";
    // Marks that nobody sees: soft hyphens, joiners, directions, kinds of emojis.
    if (character == 0xAD || liesIn(0x200B, 0x200F) || character == 0x2060 || character == 0xFEFF ||
        liesIn(0xFE00, 0xFE0F))
        return "";
    return nullptr;
}

// The character in letters of the page; itself when there are none.
QString equivalentOf(char32_t character) {
    if (const char* plain = plainSign(character)) return QString::fromLatin1(plain);
    const QString itself = QString::fromUcs4(&character, 1);
    QString letters;
    for (const char32_t part : itself.normalized(QString::NormalizationForm_KD).toUcs4()) {
        if (QChar::category(part) == QChar::Mark_NonSpacing) continue;  // its accent
        if (!isStorable(part)) return itself;
        letters += QChar(char16_t(part));
    }
    return letters;
}

bool isPlain(const QString& text) {
    return std::all_of(text.begin(), text.end(), [](QChar c) { return c.unicode() < 0x80; });
}

// An accent that stands behind its letter joins it first.
QList<uint> charactersOf(const QString& text) {
    return text.normalized(QString::NormalizationForm_C).toUcs4();
}

// Of the characters of a text those that the page can hold, or the others.
QString partOf(const QString& text, bool storable) {
    QString part;
    for (const char32_t character : charactersOf(text))
        if (isStorable(character) == storable) part += QString::fromUcs4(&character, 1);
    return part;
}

}  // namespace

QByteArray toAnsi(const QString& text) {
    if (isPlain(text)) return text.toLatin1();
    const QString composed = text.normalized(QString::NormalizationForm_C);
    QByteArray bytes;
    bytes.reserve(composed.size());
    for (qsizetype i = 0; i < composed.size(); ++i) {
        const char16_t character = composed[i].unicode();
        if (isStorable(character)) {
            bytes.append(byteOf(character));
        } else {
            const bool isPair = composed[i].isHighSurrogate();
            for (const char32_t letter : equivalentOf(composed.mid(i, isPair ? 2 : 1).toUcs4()[0]).toUcs4())
                bytes.append(isStorable(letter) ? byteOf(letter) : '?');
            i += isPair;
        }
    }
    return bytes;
}

QString withPlainSigns(const QString& text) {
    if (isPlain(text)) return text;
    QString plain;
    for (const char32_t character : charactersOf(text)) {
        const bool stays = isStorable(character) && !plainSign(character);
        plain += stays ? QString(QChar(char16_t(character))) : equivalentOf(character);
    }
    return plain;
}

QString unstorableIn(const QString& text) {
    return isPlain(text) ? QString() : partOf(text, false);
}

QString withoutUnstorable(const QString& text) {
    return isPlain(text) ? text : partOf(text, true);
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
