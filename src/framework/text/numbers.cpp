#include "framework/text/numbers.h"

#include <charconv>
#include <limits>

#include "framework/text/conversions.h"
#include "framework/text/decimal.h"

namespace {

double toNumber(const std::string& text) {
    double value = 0;
    std::from_chars(text.data(), text.data() + text.size(), value);
    return value;
}

// Lays the integer part into its mask from the right. Empty when it does not fit.
QString fillIntegerMask(QString mask, const QString& digits) {
    const QChar fill = mask.startsWith('9') ? QChar(' ') : mask.isEmpty() ? QChar(' ') : mask[0];
    qsizetype left = digits.size();
    for (qsizetype i = mask.size() - 1; i >= 0; --i) {
        const bool isDigitPlace = mask[i] == '9' || mask[i] == '*';
        if (left == 0)
            mask[i] = fill;
        else if (isDigitPlace || (left == 1 && digits[0] == '-'))  // a minus takes a separator's place
            mask[i] = digits[--left];
    }
    return left == 0 ? mask : QString();
}

QString exchangePointAndComma(QString text) {
    for (QChar& c : text) c = c == '.' ? QChar(',') : c == ',' ? QChar('.') : c;
    return text;
}

}  // namespace

double FLOAT_ROUND(double value, int decimals) {
    return toNumber(decimalText(value, decimals, Places::Round));
}

double FLOAT_TRUNCA(double value, int decimals) {
    return toNumber(decimalText(value, decimals, Places::Cut));
}

int INTEIRO_TRUNCA(int number) {
    return static_cast<int>(FLOAT_ROUND(number / 10.0, 0));
}

QString TRANSF(double value, const QString& picture) {
    const qsizetype blank = picture.indexOf(' ');
    const QString function = picture.left(qMax<qsizetype>(blank, 0));
    const QString places = picture.mid(blank + 1);
    const qsizetype point = places.indexOf('.');
    const int decimals = point < 0 ? 0 : static_cast<int>(places.size() - point - 1);

    QString mask = point < 0 ? places : places.left(point + 1);
    if (function == "@E" || function == "@T") mask = exchangePointAndComma(mask);

    const QString number = QString::fromStdString(decimalText(value, decimals, Places::Round));
    QString text = fillIntegerMask(mask, number.section('.', 0, 0));
    if (text.isEmpty()) return QString(places.size(), '*');
    text += number.section('.', 1);
    if (function == "@L" || function == "@T")
        while (text.startsWith(' ')) text.remove(0, 1);
    return text;
}

QString TRANSFGERAL(const QString& text, const QString& mask) {
    const QString characters = text.trimmed();
    if (characters.isEmpty()) return QStringLiteral("-----");
    QString result;
    qsizetype left = characters.size();
    for (qsizetype i = mask.size() - 1; i >= 0; --i) {
        if (left == 0) {
            if (mask.startsWith('0')) result.prepend(mask.left(i + 1));
            break;
        }
        const bool isPlace = mask[i] == '0' || mask[i] == '#';
        result.prepend(isPlace ? characters[--left] : mask[i]);
    }
    return result;
}

TcompFUNCAO COMPARACAO_DOIS_DOUBLES(double first, double second) {
    // Sums leave residues such as 1e-13 that are no amount.
    first = FLOAT_ROUND(first, 6);
    second = FLOAT_ROUND(second, 6);
    if (first != 0 && second != 0) {
        first = FLOAT_ROUND(first, 2);
        second = FLOAT_ROUND(second, 2);
    }
    return first == second  ? compPRIMEIRO_IGUAL_SEGUNDO
           : first > second ? compPRIMEIRO_MAIOR_QUE_SEGUNDO
                            : compPRIMEIRO_MENOR_QUE_SEGUNDO;
}

double OBR_SUBTRACAO(double first, double second) {
    return qMax(first - second, 0.0);
}

double CALCULA_PERCENTUAL(double dividend, double divisor, TperTIPOCALCULO kind) {
    if (dividend == 0 || divisor == 0) return 0;
    const double quotient = dividend / divisor;
    return qBound(-999.0, (kind == perNORMAL ? quotient : quotient - 1) * 100, 9999.0);
}

double CALCULA_MEDIA(double dividend, int divisor) {
    return divisor == 0 ? 0 : dividend / divisor;
}

int OBR_ACHAQTDE(int count, int size) {
    return count / size + (count % size != 0);
}

void SIS_TBSOMA(QList<double>& items, QList<double>& totals) {
    for (qsizetype i = 0; i < items.size(); ++i) totals[i] += items[i];
    items.fill(0);
}
