#include "nfe_model/xml_text.h"

#include <QStringDecoder>
#include <QStringList>
#include <algorithm>

#include "framework/text/texts.h"
#include "platform/files/ansi_text.h"

namespace {

QString escaped(QString text) {
    return text.replace('&', "&amp;")
        .replace('<', "&lt;")
        .replace('>', "&gt;")
        .replace('"', "&quot;")
        .replace('\'', "&#39;");
}

struct Entity {
    QStringView name;
    char16_t character;
};
constexpr Entity entities[] = {
    {u"lt", u'<'},     {u"gt", u'>'},     {u"quot", u'"'},   {u"apos", u'\''},  {u"aacute", u'á'},
    {u"Aacute", u'Á'}, {u"acirc", u'â'},  {u"Acirc", u'Â'},  {u"atilde", u'ã'}, {u"Atilde", u'Ã'},
    {u"agrave", u'à'}, {u"Agrave", u'À'}, {u"eacute", u'é'}, {u"Eacute", u'É'}, {u"ecirc", u'ê'},
    {u"Ecirc", u'Ê'},  {u"iacute", u'í'}, {u"Iacute", u'Í'}, {u"oacute", u'ó'}, {u"Oacute", u'Ó'},
    {u"otilde", u'õ'}, {u"Otilde", u'Õ'}, {u"ocirc", u'ô'},  {u"Ocirc", u'Ô'},  {u"uacute", u'ú'},
    {u"Uacute", u'Ú'}, {u"uuml", u'ü'},   {u"Uuml", u'Ü'},   {u"ccedil", u'ç'}, {u"Ccedil", u'Ç'}};

// Of "lt", "#39" or "#xE7"; 0 when there is none.
char32_t characterNamed(QStringView name) {
    if (name.startsWith(u'#')) {
        const bool hexadecimal = name.startsWith(u"#x");
        const char32_t code = name.mid(hexadecimal ? 2 : 1).toUInt(nullptr, hexadecimal ? 16 : 10);
        return code <= QChar::LastValidCodePoint ? code : 0;
    }
    const auto entity = std::ranges::find(entities, name, &Entity::name);
    return entity == std::end(entities) ? 0 : entity->character;
}

// An ampersand that was escaped itself counts as one.
QString unescaped(const QString& text) {
    constexpr qsizetype longestName = 8;
    QString result;
    qsizetype copied = 0;
    for (qsizetype at = text.indexOf('&'); at >= 0; at = text.indexOf('&', copied)) {
        result += QStringView(text).mid(copied, at - copied);
        copied = at + (QStringView(text).mid(at).startsWith(u"&amp;") ? 5 : 1);
        const QStringView name = QStringView(text).mid(copied, longestName + 1);
        const qsizetype length = name.indexOf(';');
        const char32_t character = length > 0 ? characterNamed(name.left(length)) : 0;
        result += character ? QString::fromUcs4(&character, 1) : QString('&');
        if (character) copied += length + 1;
    }
    return result += QStringView(text).mid(copied);
}

// Of the bytes that were taken for page 1252; the text itself when they are no UTF-8.
QString readAsUtf8(const QString& text) {
    QStringDecoder decoder(QStringConverter::Utf8);
    const QString result = decoder(files::toAnsi(text));
    return decoder.hasError() ? text : result;
}

}  // namespace

QString FiltraTextoXML(bool removeSpaces, const QString& text, bool removeAccents) {
    const QString plain = files::withPlainSigns(text);
    QString result = removeAccents ? withoutAccents(plain) : plain;
    const auto fits = [&](QChar c) {
        return removeAccents ? c >= ' ' && c <= '~' : c >= ' ' || c == '\t' || c == '\n' || c == '\r';
    };
    for (QChar& c : result) {
        if (!fits(c)) c = ' ';
    }
    result = escaped(result);
    return removeSpaces ? result.split(' ', Qt::SkipEmptyParts).join(' ').trimmed() : result.trimmed();
}

QString DesfazFiltroTextoXML(const QString& text) {
    return unescaped(text).trimmed();
}

QString ConverterEntidadesXML(const QString& text, bool decode, bool isUtf8) {
    const QString content = isUtf8 ? readAsUtf8(text) : text;
    return decode ? unescaped(content) : escaped(content);
}

QString ConteudoDaTag(const QString& text, const QString& name, bool ignoreCase) {
    const Qt::CaseSensitivity letters = ignoreCase ? Qt::CaseInsensitive : Qt::CaseSensitive;
    const qsizetype tag = text.indexOf('<' + name + '>', 0, letters);
    if (tag < 0) return {};
    const qsizetype start = tag + name.size() + 2;
    const qsizetype end = text.indexOf("</" + name + '>', start, letters);
    return text.mid(start, end < 0 ? -1 : end - start);
}

QString ExtrairConteudoTag(const QString& text, const QString& name, bool keepTags) {
    for (const QString& tag : {name, "ns2:" + name}) {
        const qsizetype opening = text.indexOf('<' + tag, 0, Qt::CaseInsensitive);
        const qsizetype start = opening < 0 ? -1 : text.indexOf('>', opening) + 1;
        const qsizetype closing = start <= 0 ? -1 : text.indexOf("</" + tag, start, Qt::CaseInsensitive);
        const qsizetype end = closing < 0 ? -1 : text.indexOf('>', closing) + 1;
        if (end > 0) return keepTags ? text.mid(opening, end - opening) : text.mid(start, closing - start);
    }
    return {};
}

QString TextoEntre(const QString& text, const QString& start, const QString& end) {
    const qsizetype found = text.indexOf(start);
    if (found < 0) return {};
    const qsizetype from = found + start.size();
    const qsizetype to = text.indexOf(end, from);
    return to < 0 ? QString() : text.mid(from, to - from);
}
