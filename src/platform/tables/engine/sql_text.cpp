#include "platform/tables/engine/sql_text.h"

#include "platform/tables/table_error.h"

namespace {

bool isWordLetter(QChar letter) {
    return letter.isLetterOrNumber() || letter == '_' || letter == '$' || letter == '#';
}

// Where the blanks and comments that begin here end.
qsizetype skipBlanks(const QString& text, qsizetype at) {
    while (at < text.size()) {
        auto pair = QStringView(text).mid(at, 2);
        if (text[at].isSpace()) {
            ++at;
        } else if (pair == u"--") {
            at = text.indexOf('\n', at);
            if (at < 0) return text.size();
        } else if (pair == u"/*") {
            at = text.indexOf("*/", at + 2);
            if (at < 0) return text.size();
            at += 2;
        } else {
            break;
        }
    }
    return at;
}

}  // namespace

bool SqlToken::isWord(const char* word) const {
    return kind == Word && value.compare(QLatin1String(word), Qt::CaseInsensitive) == 0;
}

QList<SqlToken> sqlTokens(const QString& statement) {
    QList<SqlToken> tokens;
    for (qsizetype at = skipBlanks(statement, 0);; at = skipBlanks(statement, at)) {
        SqlToken token;
        token.begin = at;
        if (at == statement.size()) {
            token.end = at;
            tokens.append(token);
            return tokens;
        }
        QChar first = statement[at];
        if (first == '\'' || first == '"' || first == '[') {
            QChar close = first == '[' ? QChar(']') : first;
            token.kind = first == '\'' ? SqlToken::Text : SqlToken::Name;
            ++at;
            for (;; ++at) {
                if (at >= statement.size()) failStatement(QStringLiteral("Falta fechar as aspas"));
                bool isDoubled = at + 1 < statement.size() && statement[at + 1] == close;
                if (statement[at] == close && !isDoubled) break;
                if (statement[at] == close) ++at;
                token.value += statement[at];
            }
            ++at;
        } else if (isWordLetter(first)) {
            bool isNumber = first.isDigit();
            while (at < statement.size() &&
                   (isWordLetter(statement[at]) || (isNumber && statement[at] == '.')))
                token.value += statement[at++];
            token.kind = isNumber ? SqlToken::Number : SqlToken::Word;
        } else {
            token.kind = SqlToken::Sign;
            token.value = statement[at++];
        }
        token.end = at;
        tokens.append(token);
    }
}

void failStatement(const QString& sentence) {
    throw TableError(TableError::BadStatement, sentence);
}
