// What a city's provider has answered. Its elements are found in the text, by their names without prefix:
// the providers' prefixes vary, and an answer that was unescaped out of its envelope need not be XML any
// more. The text is read once, in time that grows with its length, whatever a stranger has put into it.
#pragma once

#include <QStringList>
#include <optional>

#include "einvoice/nfse/nfse_result.h"

struct ProviderError {
    QString code, message, correction;

    QString text() const { return code.isEmpty() ? message : code + " - " + message; }
};

class ProviderAnswer {
  public:
    ProviderAnswer() = default;
    explicit ProviderAnswer(const QString& text);
    // None has come, though the request may have arrived.
    static ProviderAnswer lost();

    bool isEmpty() const { return m_text.isEmpty(); }
    // Whether the provider may have done what it was asked all the same: neither "yes" nor "no" has come back.
    bool leavesOpen() const;
    // The content of the first element of that name; empty when there is none.
    QString value(const QString& name) const;
    // Of an element that holds "2024-05-17T14:03:59"; the working day and the clock when it does not.
    std::pair<QDate, QString> moment(const QString& name) const;

    // Only with its number and its verification code.
    std::optional<IssuedNfse> nfse(const QString& numberElement, const QString& dateElement) const;

    // Why the request was refused. Never empty: an answer that lists no error speaks for itself.
    QList<ProviderError> errors() const;
    // The same in lines: each error after the caption, and below it how to correct it.
    QStringList LISTA_ERROS_doRETORNO(const QString& caption) const;
    // Whether it refuses an RPS because it has one with that number already.
    bool knowsRps() const;
    // Whether it refuses to cancel a note because that is cancelled already.
    bool knowsCancellation() const;

  private:
    struct Element {
        QString name;
        qsizetype start, end;  // of its content
    };
    QStringList contents(const QString& names) const;
    QList<ProviderError> listedErrors() const;
    bool tells(const QString& code, const QString& words) const;

    QString m_text;
    QList<Element> m_elements;  // as they begin
    bool m_mayHaveArrived = false;
};
