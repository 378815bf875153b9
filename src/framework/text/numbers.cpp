#include "framework/text/numbers.h"

#include <limits>
#include <span>

#include "framework/text/conversions.h"
#include "framework/text/decimal.h"

namespace {

// Lays the digits into the places of `text` from the right. False: they don't fit.
bool fillPlaces(std::span<QChar> text, std::string_view digits, bool hasComma) {
    const auto shown = [&](QChar c) { return !hasComma ? c : c == '.' ? u',' : c == ',' ? u'.' : c; };
    const QChar fill = text.empty() || text[0] == '9' ? u' ' : shown(text[0]);
    size_t left = digits.size();
    for (size_t i = text.size(); i-- > 0;) {
        QChar& place = text[i];
        if (left == 0)
            place = fill;
        else if (place == '9' || place == '*' ||
                 (left == 1 && digits[0] == '-'))  // also in a separator's place
            place = QLatin1Char(digits[--left]);
        else
            place = shown(place);
    }
    return left == 0;
}

template <class Text>
QString laidInto(const Text& picture, double value) {
    const qsizetype blank = picture.indexOf(u' ');
    const auto function = picture.first(qMax<qsizetype>(blank, 0));
    QString text = picture.sliced(blank + 1).toString();
    const qsizetype point = text.indexOf(u'.');
    const size_t decimals = point < 0 ? 0 : size_t(text.size() - point - 1);

    const std::string number = decimalText(value, int(decimals), Places::Round);
    const std::span places(text.data(), size_t(text.size()));
    if (!fillPlaces(places.first(places.size() - decimals),
                    std::string_view(number).substr(0, number.find('.')),
                    function == u"@E" || function == u"@T"))
        return text.fill('*');
    for (size_t back = 1; back <= decimals; ++back)
        places[places.size() - back] = QLatin1Char(number[number.size() - back]);
    if (function == u"@L" || function == u"@T")
        while (text.startsWith(' ')) text.remove(0, 1);
    return text;
}

}  // namespace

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
    return laidInto(QStringView(picture), value);
}

QString TRANSF(double value, QLatin1String picture) {
    return laidInto(picture, value);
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
