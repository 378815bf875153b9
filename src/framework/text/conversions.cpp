#include "framework/text/conversions.h"

#include <QRegularExpression>

#include "framework/text/decimal.h"

namespace TznOBRVCL {

namespace {

// Text of a number in a width: filled on the left, asterisks when it does not fit.
QString fitNumber(const QString& text, int width) {
    return text.size() > width ? QString(width, '*') : text.rightJustified(width);
}

bool isBlankDate(const QDate& date) {
    return date.isNull() || date == KDATAINICIALdoSECULO || date == KDATAFINALdoSECULO;
}

QString dateOr(const QDate& date, const QString& blank) {
    if (isBlankDate(date)) return blank;
    int year, month, day;
    date.getDate(&year, &month, &day);
    if (year < 1 || year > 9999) return date.toString(QStringLiteral("dd/MM/yyyy"));
    // A tenth of the time of toString(), and reports write a date in each line.
    const auto digit = [](int number) { return QChar(u'0' + number % 10); };
    const QChar text[] = {digit(day / 10),    digit(day),        u'/',
                          digit(month / 10),  digit(month),      u'/',
                          digit(year / 1000), digit(year / 100), digit(year / 10),
                          digit(year)};
    return QString(text, std::size(text));
}

QString withComma(const std::string& number) {
    return QString::fromStdString(number).replace('.', ',');
}

}  // namespace

QString COPY_RIGHT(const QString& text, int count) {
    return count >= text.size() ? text : text.right(qMax(count, 0));
}

QString REPL(const QString& item, int count) {
    return item.repeated(qMax(count, 0));
}

QString INTtoSTR_ZEROS(qint64 number, int width) {
    if (number < 0 || width <= 0) return STRtoSTR_ZEROS(QString::number(number), width);
    QString text(width, u'0');
    for (auto place = text.rbegin(); number > 0 && place != text.rend(); number /= 10)
        *place++ = QChar(u'0' + char16_t(number % 10));
    return text;
}

QString INTtoSTR_ESPACOS(qint64 number, int width) {
    return fitNumber(QString::number(number), width);
}

QString STRtoSTR_ZEROS(const QString& text, int width) {
    return COPY_RIGHT(text.trimmed(), width).rightJustified(width, '0');
}

QString STRtoSTRING_VAZIO(const QString& text, int width) {
    return text.isEmpty() ? REPL("-", width) : text;
}

QString FLOATtoSTR_ESPACOS(double value, int width, int decimals) {
    const QString text = withComma(decimalText(value, decimals, Places::Round));
    return width == 0 ? text : fitNumber(text, width);
}

QString FLOATtoSTR_ZEROS(double value, int width, int decimals) {
    if (value == 0 && width == 0) return {};
    std::string number = decimalText(value, decimals, Places::Cut);
    std::erase(number, '.');
    const size_t first = number[0] == '-';
    number.erase(first, std::min(number.find_first_not_of('0', first), number.size() - 1) - first);
    if (width == 0) return QString::fromLatin1(number.data(), qsizetype(number.size()));
    if (std::ssize(number) > width) return QString(width, '*');
    QString text(width, u'0');
    std::ranges::copy(number, text.end() - std::ssize(number));
    return text;
}

bool VERIFICAseEhCARACTERNUMERICO(const QString& character) {
    return !character.isEmpty() && QStringLiteral("0123456789-,").contains(character[0]);
}

// A point is no comma where it parts thousands: beside a comma or another point, or in front of three digits
// of which the field has room for fewer.
QString semPONTOS(const QString& typed, int decimals) {
    static const QRegularExpression thousands(QStringLiteral("^-?[1-9]\\d{0,2}\\.\\d{3}$"));
    const bool isComma = !typed.contains(',') && typed.count('.') == 1 &&
                         (decimals >= 3 || !thousands.match(typed).hasMatch());
    return isComma ? QString(typed).replace('.', ',') : QString(typed).remove('.');
}

int STR_INT(const QString& text) {
    QString number;
    for (const QChar c : text)
        if (VERIFICAseEhCARACTERNUMERICO(c)) number += c;
    return number.toInt();
}

double STR_FLOAT_GERAL(const QString& text) {
    if (ISSTREMPTY(text)) return 0;
    QString number;
    for (const QChar c : text) {
        // A minus sign may stand behind filling zeros.
        if (c == ' ' || c == '.' || (c == '0' && number.isEmpty())) continue;
        const bool isNumber =
            (c >= '0' && c <= '9') || (c == '-' && number.isEmpty()) || (c == ',' && !number.contains(','));
        if (!isNumber) break;
        number += c;
    }
    return number.replace(',', '.').toDouble();
}

double STR_FLOAT_SWAP_PONTO(const QString& text) {
    return STR_FLOAT_GERAL(QString(text).replace('.', ','));
}

double STR_FLOAT_CALCULANDO(const QString& text) {
    const QString formula = QString(text).remove('=');
    const double dividend = STR_FLOAT_GERAL(formula.section('/', 0, 0));
    const double divisor = STR_FLOAT_GERAL(formula.section('/', 1, 1));
    return divisor == 0 ? dividend : dividend / divisor;
}

bool ISSTRSPACE(const QString& text) {
    return std::all_of(text.begin(), text.end(), [](QChar c) { return c <= ' '; });
}

bool ISSTREMPTY(const QString& text) {
    return std::all_of(text.begin(), text.end(),
                       [](QChar c) { return c <= ' ' || c == '.' || c == '/' || c == '-' || c == ':'; });
}

QString DTOC(const QDate& date) {
    return dateOr(date, QStringLiteral("  /  /    "));
}
QString DtoEDICAO(const QDate& date) {
    return dateOr(date, QStringLiteral("   ----   "));
}
QString DtoBRANCO(const QDate& date) {
    return dateOr(date, {});
}

QString DTOS(const QDate& date) {
    return isBlankDate(date) ? QString(8, ' ') : date.toString(QStringLiteral("yyyyMMdd"));
}

QDate CTOD(const QString& text) {
    static const QRegularExpression form(QStringLiteral("^\\s*(\\d{1,2})/(\\d{1,2})/(\\d{1,4})\\s*$"));
    const auto parts = form.match(text);
    if (!parts.hasMatch()) return {};
    int year = parts.capturedView(3).toInt();
    if (parts.capturedLength(3) <= 2) {
        const int firstYear = QDate::currentDate().year() - 95;
        year += firstYear / 100 * 100;
        if (year < firstYear) year += 100;
    }
    const QDate date(year, parts.capturedView(2).toInt(), parts.capturedView(1).toInt());
    return date >= KDATAINICIALdoSECULO && date <= KDATAFINALdoSECULO ? date : QDate();
}

}  // namespace TznOBRVCL
