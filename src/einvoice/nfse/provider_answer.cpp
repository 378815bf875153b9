#include "einvoice/nfse/provider_answer.h"

#include <QRegularExpression>

#include "framework/state/state.h"
#include "nfe_model/xml_text.h"

// `names` may be several, with "|" between them.
QStringList ProviderAnswer::contents(const QString& names) const {
    const QRegularExpression pattern(R"(<((?:\w+:)?(?:)" + names + R"())(?:\s[^>]*)?(?<!/)>(.*?)</\1\s*>)",
                                     QRegularExpression::DotMatchesEverythingOption);
    QStringList found;
    for (const QRegularExpressionMatch& match : pattern.globalMatch(m_text)) found << match.captured(2);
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

QList<ProviderError> ProviderAnswer::errors() const {
    QStringList entries = contents("MensagemRetorno|Erro");
    if (entries.isEmpty()) entries << m_text;
    QList<ProviderError> found;
    for (const QString& text : std::as_const(entries)) {
        const ProviderAnswer entry(text);
        const ProviderError error{entry.value("Codigo"), entry.value("Mensagem|Descricao|faultstring"),
                                  entry.value("Correcao")};
        if (!error.text().isEmpty()) found << error;
    }
    if (!found.isEmpty()) return found;

    constexpr int longest = 1000;  // it may be a whole page; the file has all of it
    const qsizetype start = m_text.indexOf("ERRO");
    const QString words = start < 0 ? m_text : m_text.mid(start).section("</", 0, 0);
    return {{{}, words.simplified().left(longest), {}}};
}

QStringList ProviderAnswer::LISTA_ERROS_doRETORNO(const QString& caption) const {
    QStringList lines;
    for (const ProviderError& error : errors()) {
        lines << caption + error.text();
        if (!error.correction.isEmpty()) lines << error.correction;
    }
    return lines;
}
