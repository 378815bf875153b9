#include "fiscal_files/text_files/fixed_fields.h"

#include <algorithm>

#include "framework/text/decimal.h"
#include "framework/text/texts.h"
#include "platform/files/ansi_text.h"

QString inOneLine(QString text) {
    if (std::ranges::none_of(std::as_const(text), [](QChar character) { return character < u' '; }))
        return text;
    text.replace("\r\n", " ");
    for (QChar& character : text)
        if (character < ' ') character = ' ';
    return text;
}

// The last digits of it, with zeros before them.
static std::string zeroFilled(const std::string& digits, int width) {
    std::string text(size_t(width), '0');
    const size_t length = std::min(digits.size(), text.size());
    std::copy_n(digits.end() - std::ptrdiff_t(length), length, text.end() - std::ptrdiff_t(length));
    return text;
}

// Writes it to the end of the zeros, and returns what has found no room.
static int64_t fillIn(std::string& zeros, int64_t number) {
    for (auto digit = zeros.rbegin(); number > 0 && digit != zeros.rend(); number /= 10)
        *digit++ = char('0' + number % 10);
    return number;
}

namespace fixed {

Field text(const char* name, int width, const QString& value) {
    std::string text(size_t(width), ' ');
    const qsizetype length = std::min<qsizetype>(width, value.size());
    const auto isPlain = [](QChar c) { return c >= ' ' && c.unicode() < 0x80; };
    if (std::all_of(value.begin(), value.begin() + length, isPlain))
        std::transform(value.begin(), value.begin() + length, text.begin(),
                       [](QChar c) { return char(c.unicode()); });
    else
        text = files::toAnsi(inOneLine(value)).leftJustified(width, ' ', true).toStdString();
    return {name, std::move(text)};
}

Field whole(const char* name, const QString& value) {
    return {name, files::toAnsiString(inOneLine(value))};
}

Field blanks(int width) {
    return {"Brancos", std::string(size_t(width), ' ')};
}

Field number(const char* name, int width, qint64 value) {
    std::string text(size_t(width), '0');
    fillIn(text, std::abs(value));
    return {name, std::move(text)};
}

Field digits(const char* name, int width, const QString& value) {
    return {name, zeroFilled(EXTRAE_NUMEROS(value).toStdString(), width)};
}

// Cut in millionths, as fine as any column is: what arithmetic has left a hair below a cent is that cent.
Field amount(const char* name, int width, int decimals, double value) {
    constexpr int finest = 6;
    int64_t units = decimalUnits(value, finest);
    for (int place = decimals; place < finest; ++place) units /= 10;
    std::string text(size_t(width), '0');
    const int64_t rest = fillIn(text, std::abs(units));
    if (rest > 0 || (units < 0 && text[0] != '0')) text.assign(text.size(), '*');
    if (units < 0) text[0] = '-';
    return {name, std::move(text)};
}

Field date(const char* name, const QDate& day, const QString& format) {
    return {name,
            day.isValid() ? day.toString(format).toStdString() : std::string(size_t(format.size()), '0')};
}

}  // namespace fixed
