#include "framework/errors/secrets.h"

#include <QRegularExpression>

QString semDADOS_SIGILOSOS(QString text) {
    using Pattern = QRegularExpression;
    static const Pattern password(
        R"re(((?:senha|password|passwd|pwd|token)\w*["']?\s*(?:[:=]|\s-\s)\s*)[^\r\n]+)re",
        Pattern::CaseInsensitiveOption);
    static const Pattern login(R"re(://[^/\s]+@)re");
    text.replace(password, R"(\1***)").replace(login, "://***@");

    static const Pattern statement(
        R"re(\b(?:select\s.*\sfrom|insert\s+into|update\s.*\sset|delete\s+from|where)\b|expressão:)re",
        Pattern::CaseInsensitiveOption | Pattern::DotMatchesEverythingOption);
    const QRegularExpressionMatch found = statement.match(text);
    if (!found.hasMatch()) return text;
    // A text that was cut off, or that holds a quote of its own, has no end.
    static const Pattern value(R"re('(?:[^']|'')*(?:'|$)|"(?:[^"]|"")*(?:"|$)|\b\d[\d.,/]*\b)re");
    const qsizetype start = found.capturedStart();
    return text.left(start) + text.mid(start).replace(value, "?");
}
