#include "nfe_model/xml_text.h"

#include <QStringList>
#include <utility>

namespace {

QString escaped(QString text) {
    return text.replace('&', "&amp;")
        .replace('<', "&lt;")
        .replace('>', "&gt;")
        .replace('"', "&quot;")
        .replace('\'', "&#39;");
}

// "&amp;" comes first, so that what was escaped twice is resolved too.
QString unescaped(QString text) {
    return text.replace("&amp;", "&")
        .replace("&lt;", "<")
        .replace("&gt;", ">")
        .replace("&quot;", "\"")
        .replace("&#39;", "'");
}

// Resolves references by code, "&#xE7;". What is no such reference stays as it is.
QString withCodesResolved(const QString& text) {
    constexpr qsizetype longestCode = 8;
    QString result;
    qsizetype copied = 0;
    for (qsizetype start = text.indexOf("&#x"); start >= 0; start = text.indexOf("&#x", start + 1)) {
        const QStringView rest = QStringView(text).mid(start + 3, longestCode + 1);
        const qsizetype length = rest.indexOf(';');
        if (length < 0) continue;
        bool ok = false;
        const char32_t code = rest.left(length).toUInt(&ok, 16);
        if (!ok || code == 0 || code > QChar::LastValidCodePoint) continue;
        result += QStringView(text).mid(copied, start - copied);
        result += QString::fromUcs4(&code, 1);
        copied = start + 3 + length + 1;
    }
    return result + text.mid(copied);
}

}  // namespace

QString withoutAccents(QString text) {
    for (QChar& c : text) {
        if (c.unicode() >= 0xC0 && c.decompositionTag() == QChar::Canonical) c = c.decomposition().at(0);
    }
    return text;
}

QString FiltraTextoXML(bool removeSpaces, const QString& text, bool removeAccents) {
    QString result = text;
    if (removeAccents) {
        result = withoutAccents(result);
        for (QChar& c : result) {
            if (c < QChar(32) || c > QChar(126)) c = ' ';
        }
    }
    result = escaped(result);
    return removeSpaces ? result.split(' ', Qt::SkipEmptyParts).join(' ').trimmed() : result.trimmed();
}

QString DesfazFiltroTextoXML(const QString& text) {
    if (!text.contains('&')) return text.trimmed();
    return withCodesResolved(unescaped(text)).trimmed();
}

QString ConverterEntidadesXML(const QString& text, bool decode) {
    if (!decode) return escaped(text);
    static constexpr std::pair<const char*, char16_t> letters[] = {
        {"aacute", u'á'}, {"acirc", u'â'},  {"atilde", u'ã'}, {"agrave", u'à'}, {"eacute", u'é'},
        {"ecirc", u'ê'},  {"iacute", u'í'}, {"oacute", u'ó'}, {"otilde", u'õ'}, {"ocirc", u'ô'},
        {"uacute", u'ú'}, {"uuml", u'ü'},   {"ccedil", u'ç'}};
    QString result = unescaped(text);
    for (const auto& [name, letter] : letters) {
        QString entity = '&' + QString(name) + ';';
        result.replace(entity, QChar(letter));
        entity[1] = entity[1].toUpper();
        result.replace(entity, QChar(letter).toUpper());
    }
    return result.replace("&apos;", "'");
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
