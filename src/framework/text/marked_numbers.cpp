#include "framework/text/marked_numbers.h"

#include <QRegularExpression>

#include "framework/text/numbers.h"

bool storesDigitsOnly(const QString& column) {
    static const QRegularExpression names("^(CGC|CNPJ|CPF|CODCEST|ATIECON|IDENFE|IDEREFE)");
    return column.contains(names);
}

QString asStoredIn(const QString& column, const QString& typed) {
    static const QRegularExpression number("^\\d[\\d./\\s-]*$"), marks("\\D"), cfops("^COD(IGO|ENT)?FIS");
    if (!typed.contains(number)) return typed;
    const QString digits = QString(typed).remove(marks);
    if (storesDigitsOnly(column)) return digits;
    if (digits.size() == 8 && column.startsWith("CEP")) return TRANSFGERAL(digits, "00000-000");
    if (digits.size() == 8 && column.startsWith("CODNCM")) return TRANSFGERAL(digits, "0000.00.00");
    if (digits.size() == 4 && column.contains(cfops)) return TRANSFGERAL(digits, "0.000");
    return typed;
}
