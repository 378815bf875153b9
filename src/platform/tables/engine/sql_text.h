// The words of an SQL statement.
#pragma once

#include <QList>
#include <QString>

struct SqlToken {
    enum Kind { Word, Name, Text, Number, Sign, End };  // Name: between double quotes or brackets
    Kind kind = End;
    QString value;  // without quotes
    qsizetype begin = 0, end = 0;

    bool isWord(const char* word) const;
    bool isSign(char sign) const { return kind == Sign && value == QLatin1Char(sign); }
    bool isName() const { return kind == Word || kind == Name; }
};

// Without comments, and with an End token after the last one. Open quotes throw TableError.
QList<SqlToken> sqlTokens(const QString& statement);

[[noreturn]] void failStatement(const QString& sentence);
