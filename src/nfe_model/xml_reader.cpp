#include "nfe_model/xml_reader.h"

#include <QStringDecoder>
#include <algorithm>
#include <charconv>
#include <cmath>

#include "nfe_model/errors.h"
#include "nfe_model/xml_text.h"
#include "platform/files/ansi_text.h"
#include "platform/files/file_operations.h"

namespace {

bool endsName(QChar c) {
    return c == '>' || c == '/' || c == ' ' || c == '<' || c == '\r' || c == '\n' || c == '\t';
}

bool sameName(QStringView a, QStringView b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](QChar x, QChar y) {
        return XmlName::upper(x.unicode()) == XmlName::upper(y.unicode());
    });
}

// Documents nest about ten deep; in a broken text nobody looks further up for what a closing tag closes.
constexpr size_t maximumDepth = 32;

// Invoices have at most a few megabytes.
constexpr qint64 largestFile = 100'000'000;

QDate dateAt(QStringView text, int year, int month, int day) {
    const QDate date(text.mid(year, 4).toInt(), text.mid(month, 2).toInt(), text.mid(day, 2).toInt());
    if (!date.isValid()) throw ENFeException(QString("Data inválida no XML: %1").arg(text));
    return date;
}

QTime timeAt(QStringView text, int hour, int minute, int second) {
    const auto part = [&](int position) {
        bool ok = false;
        const int value = text.mid(position, 2).toInt(&ok);
        return ok ? value : -1;
    };
    const QTime time(part(hour), part(minute), part(second));
    if (!time.isValid()) throw ENFeException(QString("Horário inválido no XML: %1").arg(text));
    return time;
}

QString decoded(const QByteArray& content) {
    const auto encoding = QStringConverter::encodingForData(content);
    QStringDecoder decoder(encoding.value_or(QStringConverter::Utf8));
    const QString text = decoder(content);
    return decoder.hasError() ? files::fromAnsi(content) : text;
}

template <class T>
T valueOf(QStringView content) {
    T value{};
    readXmlValue(content, value);
    return value;
}

}  // namespace

XmlElements::XmlElements(const QString& document) : source(document) {
    const QStringView text = source;
    elements.reserve(static_cast<size_t>(text.size() / 40));
    std::vector<int> open;
    qsizetype tagEnd = -1;
    for (qsizetype at = text.indexOf('<'); at >= 0; at = text.indexOf('<', at + 1)) {
        const bool closes = at + 1 < text.size() && text[at + 1] == '/';
        const qsizetype nameStart = at + (closes ? 2 : 1);
        qsizetype nameEnd = nameStart;
        while (nameEnd < text.size() && !endsName(text[nameEnd])) ++nameEnd;
        if (tagEnd < nameEnd) tagEnd = text.indexOf('>', nameEnd);
        if (tagEnd < 0) break;
        const XmlName name(text.mid(nameStart, nameEnd - nameStart));
        if (!closes) {
            const bool isElement = !name.text.isEmpty() && name.text[0] != '!' && name.text[0] != '?';
            if (!isElement || text[tagEnd - 1] == '/') continue;
            hasPrefixes = hasPrefixes || name.text.contains(u':');
            open.push_back(count());
            keys.push_back(name.key);
            const bool hasAttributes = !text.mid(nameEnd, tagEnd - nameEnd).trimmed().isEmpty();
            elements.push_back({int(at), int(tagEnd) + 1, 0, 0, 0, hasAttributes});
            continue;
        }
        for (size_t depth = open.size(); depth > 0 && open.size() - depth < maximumDepth; --depth) {
            const auto index = static_cast<size_t>(open[depth - 1]);
            Element& element = elements[index];
            if (keys[index] != name.key || text.mid(element.begin + 1, name.text.size()) != name.text)
                continue;
            element.contentEnd = int(at);
            element.end = int(tagEnd) + 1;
            element.next = count();
            open.resize(depth - 1);
            break;
        }
    }
}

int XmlElements::find(const XmlName& name, int first, int last) const {
    const auto end = keys.begin() + last;
    for (auto key = keys.begin() + first; (key = std::find(key, end, name.key)) != end; ++key) {
        const auto index = int(key - keys.begin());
        const Element& element = (*this)[index];
        if (element.end > 0 &&
            sameName(QStringView(source).mid(element.begin + 1, name.text.size()), name.text)) {
            return index;
        }
    }
    return last;
}

int XmlElements::findPrefix(QStringView prefix, int first, int last) const {
    if (!hasPrefixes) return last;
    const auto matches = [&](const Element& element) {
        const QStringView name = QStringView(source).mid(element.begin + 1);
        return element.end > 0 && name.startsWith(prefix) && name.mid(prefix.size()).startsWith(u':');
    };
    while (first < last && !matches((*this)[first])) ++first;
    return first;
}

void readXmlValue(QStringView content, QString& value) {
    if (content.startsWith(u"<![CDATA[") && content.endsWith(u"]]>")) {
        value = content.sliced(9).chopped(3).toString();
        return;
    }
    value = content.contains('&') ? DesfazFiltroTextoXML(content.toString()) : content.toString();
}

// Up to the largest one that is allowed.
static qint64 wholeNumber(QStringView content, qint64 largest) {
    qint64 number = 0;
    for (const QChar c : content) {
        if (c < '0' || c > '9') continue;
        const int digit = c.unicode() - '0';
        if (number > (largest - digit) / 10)
            throw ENFeException(QString("Número inválido no XML: %1").arg(content));
        number = number * 10 + digit;
    }
    return number;
}

void readXmlValue(QStringView content, int& value) {
    value = int(wholeNumber(content, std::numeric_limits<int>::max()));
}

void readXmlValue(QStringView content, qint64& value) {
    value = wholeNumber(content, std::numeric_limits<qint64>::max());
}

void readXmlValue(QStringView content, double& value) {
    value = 0;
    char digits[32];
    if (content.isEmpty() || content.size() > qsizetype(sizeof digits)) return;
    char* const end =
        std::transform(content.begin(), content.end(), digits, [](QChar c) { return c.toLatin1(); });
    if (std::from_chars(digits, end, value).ptr != end || !std::isfinite(value)) value = 0;
}

void readXmlValue(QStringView content, QDate& value) {
    value = content.isEmpty() ? QDate() : dateAt(content, 0, 5, 8);
}

void readXmlValue(QStringView content, QTime& value) {
    value = content.isEmpty() ? QTime() : timeAt(content, 0, 3, 6);
}

// "2014-03-05T10:20:30-03:00", of which old layouts leave out the end.
void readXmlValue(QStringView content, QDateTime& value) {
    value = QDateTime();
    if (content.isEmpty()) return;
    const QTime time = content.size() > 10 ? timeAt(content, 11, 14, 17) : QTime(0, 0);
    const QStringView zone = content.mid(19);
    int offset = 0;
    if (zone.startsWith('+') || zone.startsWith('-')) {
        offset = zone.mid(1, 2).toInt() * 3600 + zone.mid(4, 2).toInt() * 60;
        if (zone[0] == '-') offset = -offset;
    }
    value = QDateTime(dateAt(content, 0, 5, 8), time, Qt::OffsetFromUTC, offset);
}

QStringView TLeitor::Group::text() const {
    return source ? QStringView(source->text()).mid(begin, end - begin) : QStringView();
}

TLeitor::Group TLeitor::whole(const XmlElements& source) const {
    return {&source, 0, int(source.text().size()), 0, source.count()};
}

void TLeitor::setArquivo(const QString& text) {
    document = XmlElements(text);
    levels.fill({});
    levels[0] = whole(document);
    current = {};
}

bool TLeitor::CarregarArquivo(const QString& path) {
    if (files::fileSize(path) > largestFile) return false;
    const std::optional<QByteArray> content = files::readFile(path);
    if (content) setArquivo(decoded(*content));
    return content.has_value();
}

void TLeitor::CarregarArquivo(QIODevice& stream) {
    setArquivo(decoded(stream.readAll()));
}

void TLeitor::setGrupo(const QString& text) {
    const bool isDocument = text.constData() == Arquivo().constData();
    if (!isDocument) other = XmlElements(text);
    current = whole(isDocument ? document : other);
}

QStringView TLeitor::rExtrai(int level, const XmlName& tag, int item) {
    const Group& parent = levels.at(static_cast<size_t>(level) - 1);
    const Group last = levels.at(static_cast<size_t>(level));
    const qsizetype blank = tag.text.indexOf(' ');
    const XmlName name = blank < 0 ? tag : XmlName(tag.text.left(blank));
    // The group after the last one is looked for from there on.
    const bool goesOn = item > 1 && last.item == item - 1 && last.tag == tag.text;
    int skip = goesOn ? 0 : item - 1;
    int at = goesOn ? last.last : parent.first;
    std::fill(levels.begin() + level, levels.end(), Group());
    current = {};
    if (!parent.source) return {};
    const XmlElements& source = *parent.source;
    const auto findNext = [&] {
        const int found = source.find(name, at, parent.last);
        return found < parent.last ? found : source.findPrefix(name.text, at, parent.last);
    };
    for (; (at = findNext()) < parent.last; at = source[at].next) {
        const auto& element = source[at];
        const QStringView opening = QStringView(source.text()).mid(element.begin + 1, tag.text.size());
        if (opening != tag.text || skip-- > 0) continue;
        current = {&source, element.begin, element.end, at, element.next, item, opening};
        levels[static_cast<size_t>(level)] = current;
        break;
    }
    return current.text();
}

QStringView TLeitor::rConteudo(const XmlName& tag, const XmlName& stopTag) const {
    if (!current.source) return {};
    const XmlElements& source = *current.source;
    const auto plainElement = [&](const XmlName& name) {
        int at = source.find(name, current.first, current.last);
        while (at < current.last && source[at].hasAttributes) at = source.find(name, at + 1, current.last);
        return at;
    };
    const int at = plainElement(tag);
    if (at == current.last) return {};
    if (!stopTag.text.isEmpty() && at > plainElement(stopTag)) return {};
    const auto& element = source[at];
    return QStringView(source.text()).mid(element.content, element.contentEnd - element.content).trimmed();
}

QVariant TLeitor::rCampo(TcnvTipoCampo type, const XmlName& tag, const XmlName& stopTag) const {
    const QStringView content = rConteudo(tag, stopTag);
    switch (type) {
        case tcStr:
            return valueOf<QString>(content);
        case tcEsp:
            return content.toString();
        case tcInt:
            return valueOf<int>(content);
        case tcDat:
            return valueOf<QDate>(content);
        case tcDatHor:
            return valueOf<QDateTime>(content);
        case tcHor:
            return valueOf<QTime>(content);
        case tcDatCFe:
            return content.isEmpty() ? QDate() : dateAt(content, 0, 4, 6);
        case tcHorCFe:
            return content.isEmpty() ? QTime() : timeAt(content, 0, 2, 4);
        case tcDatVcto:
            return content.isEmpty() ? QDate() : dateAt(content, 6, 3, 0);
        case tcDe2:
        case tcDe3:
        case tcDe4:
        case tcDe6:
        case tcDe10:
            return valueOf<double>(content);
    }
    return {};
}

QString TLeitor::rCampoCNPJCPF(const XmlName& stopTag) const {
    const QStringView number = rConteudo(u"CNPJ", stopTag);
    return (number.isEmpty() ? rConteudo(u"CPF", stopTag) : number).toString();
}

QString TLeitor::rAtributo(QStringView name) const {
    const QStringView group = current.text();
    const qsizetype found = group.indexOf(name.trimmed());
    if (found < 0) return {};
    const QStringView rest = group.mid(found + name.trimmed().size());
    const auto quote = std::find_if(rest.begin(), rest.end(), [](QChar c) { return c == '"' || c == '\''; });
    if (quote == rest.end()) return {};
    const qsizetype start = quote - rest.begin() + 1;
    const qsizetype end = rest.indexOf(*quote, start);
    return end < 0 ? QString() : DesfazFiltroTextoXML(rest.mid(start, end - start).toString());
}
