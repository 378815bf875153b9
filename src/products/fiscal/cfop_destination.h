// Where the goods of an operation go, as the NF-e tells it.
#pragma once

#include <QMap>
#include <QString>

// "1" within the state, "2" to another one, "3" abroad; "X" for what is no CFOP.
inline QString destinationOfCfop(const QString& cfop) {
    static const QMap<QString, QString> byFirstDigit = {{"1", "1"}, {"5", "1"}, {"2", "2"},
                                                        {"6", "2"}, {"3", "3"}, {"7", "3"}};
    return byFirstDigit.value(cfop.left(1), "X");
}
