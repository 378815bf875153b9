#include "einvoice/nfse/provider_answer.h"

#include <QRegularExpression>

#include "framework/state/state.h"
#include "nfe_model/xml_text.h"

static bool isBracket(QChar character) {
    return character == u'<' || character == u'>';
}

// Of a start tag without its brackets; with its prefix.
static QStringView nameOf(QStringView tag) {
    return tag.first(std::ranges::find_if(tag, [](QChar c) { return c.isSpace(); }) - tag.begin());
}

ProviderAnswer::ProviderAnswer(const QString& text) : m_text(text) {
    constexpr qsizetype kOpen = -1;
    const QStringView all(m_text);
    QHash<QStringView, QList<qsizetype>> open;  // by their names with prefix
    qsizetype next = 0;
    for (qsizetype start = all.indexOf(u'<'); start >= 0; start = next) {
        const qsizetype end = std::find_if(all.begin() + start + 1, all.end(), isBracket) - all.begin();
        if (end == all.size()) break;
        next = all[end] == u'<' ? end : all.indexOf(u'<', end + 1);
        const QStringView tag = all.sliced(start + 1, end - start - 1);
        if (all[end] == u'<' || tag.isEmpty() || tag.endsWith(u'/')) continue;
        if (!tag.startsWith(u'/')) {
            const QStringView name = nameOf(tag);
            open[name] << m_elements.size();
            m_elements.append({name.sliced(name.lastIndexOf(u':') + 1).toString(), end + 1, kOpen});
        } else if (QList<qsizetype>& begun = open[tag.sliced(1).trimmed()]; !begun.isEmpty()) {
            m_elements[begun.takeLast()].end = start;
        }
    }
    m_elements.removeIf([](const Element& element) { return element.end == kOpen; });
}

ProviderAnswer ProviderAnswer::lost() {
    ProviderAnswer none;
    none.m_mayHaveArrived = true;
    return none;
}

bool ProviderAnswer::leavesOpen() const {
    return isEmpty() ? m_mayHaveArrived : listedErrors().isEmpty() && value("Sucesso") != "false";
}

// `names` may be several, with "|" between them. What lies within one that was found is part of it.
QStringList ProviderAnswer::contents(const QString& names) const {
    const QStringList wanted = names.split('|');
    QStringList found;
    qsizetype end = 0;
    for (const Element& element : m_elements) {
        if (element.start < end || !wanted.contains(element.name)) continue;
        found << m_text.sliced(element.start, element.end - element.start);
        end = element.end;
    }
    return found;
}

QString ProviderAnswer::value(const QString& name) const {
    return ConverterEntidadesXML(contents(name).value(0), true).trimmed();
}

std::pair<QDate, QString> ProviderAnswer::moment(const QString& name) const {
    const QString text = value(name);
    const QDate date = QDate::fromString(text.left(10), Qt::ISODate);
    if (date.isValid()) return {date, text.mid(11, 8)};
    return {znGERAL.DATADIA, QTime::currentTime().toString("HH:mm:ss")};
}

std::optional<IssuedNfse> ProviderAnswer::nfse(const QString& numberElement,
                                               const QString& dateElement) const {
    const auto [date, time] = moment(dateElement);
    IssuedNfse note{0, value("CodigoVerificacao"), date, time};
    note.takeNumber(value(numberElement));
    return note.number > 0 && !note.verificationCode.isEmpty() ? std::optional(note) : std::nullopt;
}

QList<ProviderError> ProviderAnswer::listedErrors() const {
    QStringList entries = contents("MensagemRetorno|Erro");
    if (entries.isEmpty()) entries << m_text;
    QList<ProviderError> found;
    for (const QString& text : std::as_const(entries)) {
        const ProviderAnswer entry(text);
        const ProviderError error{entry.value("Codigo"), entry.value("Mensagem|Descricao|faultstring"),
                                  entry.value("Correcao")};
        if (!error.text().isEmpty()) found << error;
    }
    return found;
}

QList<ProviderError> ProviderAnswer::errors() const {
    if (const QList<ProviderError> listed = listedErrors(); !listed.isEmpty()) return listed;

    constexpr int longest = 1000;  // it may be a whole page; the file has all of it
    const qsizetype start = m_text.indexOf("ERRO");
    const QString words = start < 0 ? m_text : m_text.mid(start).section("</", 0, 0);
    return {{{}, words.simplified().left(longest), {}}};
}

// The national layout has codes; who has others says it in words.
bool ProviderAnswer::tells(const QString& code, const QString& words) const {
    const QRegularExpression known(
        words, QRegularExpression::CaseInsensitiveOption | QRegularExpression::UseUnicodePropertiesOption);
    return std::ranges::any_of(listedErrors(), [&](const ProviderError& error) {
        return error.code == code || error.message.contains(known);
    });
}

bool ProviderAnswer::knowsRps() const {
    return tells("E10", R"(\bRPS\b.*\bjá\b|\bjá\b.*\bRPS\b)");
}

bool ProviderAnswer::knowsCancellation() const {
    return tells("E79", R"(\bjá\s+(está\s+|foi\s+|estava\s+|se encontra\s+)?cancelad[ao]\b)");
}

QStringList ProviderAnswer::LISTA_ERROS_doRETORNO(const QString& caption) const {
    QStringList lines;
    for (const ProviderError& error : errors()) {
        lines << caption + error.text();
        if (!error.correction.isEmpty()) lines << error.correction;
    }
    return lines;
}
