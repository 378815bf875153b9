#include "framework/text/numbers.h"

#include <algorithm>

#include "framework/text/conversions.h"
#include "framework/text/decimal.h"

std::string textInPicture(double value, std::string_view picture) {
    const size_t blank = picture.find(' ');
    const char function = blank == 2 && picture[0] == '@' ? picture[1] : ' ';
    if (blank != picture.npos) picture.remove_prefix(blank + 1);
    const size_t point = picture.find('.');
    const size_t decimals = point == picture.npos ? 0 : picture.size() - point - 1;
    const bool hasComma = function == 'E' || function == 'T';
    const auto shown = [&](char c) { return !hasComma ? c : c == '.' ? ',' : c == ',' ? '.' : c; };
    const char fill = picture.empty() || picture[0] == '9' ? ' ' : shown(picture[0]);

    const std::string number = decimalText(value, int(decimals), Places::Round);
    std::string text(picture.size(), fill);
    std::copy(number.end() - std::ptrdiff_t(decimals), number.end(), text.end() - std::ptrdiff_t(decimals));
    // From the right, until all digits have their places.
    size_t left = decimals ? number.size() - decimals - 1 : number.size();
    for (size_t i = picture.size() - decimals; left > 0; --i) {
        if (i == 0) return std::string(picture.size(), '*');
        const char place = picture[i - 1];
        const bool takesDigit = place == '9' || place == '*' || (left == 1 && number[0] == '-');
        text[i - 1] = takesDigit ? number[--left] : shown(place);
    }
    if (function == 'L' || function == 'T') text.erase(0, text.find_first_not_of(' '));
    return text;
}

double FLOAT_ROUND(double value, int decimals) {
    return decimalValue(value, decimals, Places::Round);
}

double FLOAT_TRUNCA(double value, int decimals) {
    return decimalValue(value, decimals, Places::Cut);
}

int INTEIRO_TRUNCA(int number) {
    return static_cast<int>(FLOAT_ROUND(number / 10.0, 0));
}

QString TRANSF(double value, const QString& picture) {
    return QString::fromLatin1(textInPicture(value, picture.toStdString()));
}

QString TRANSF(double value, const char* picture) {
    return QString::fromLatin1(textInPicture(value, picture));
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
