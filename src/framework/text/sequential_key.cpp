#include "framework/text/sequential_key.h"

#include "framework/text/texts.h"

QString APURA_PROXIMA_CHAVE_SEQUENCIAL(const QString& prefix, int number, int maximum,
                                       TsaidaTRUNCANDO whenTooLong) {
    const QString key = JUNCAOdeSTRINGS(prefix, QString::number(number), QStringLiteral("-"));
    if (key.size() <= maximum) return key;
    return whenTooLong == saidaCOM_TRUNCAMENTO ? key.right(maximum) : prefix;
}
