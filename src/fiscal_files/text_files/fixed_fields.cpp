#include "fiscal_files/text_files/fixed_fields.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/text/texts.h"

QString inOneLine(QString text) {
    if (std::ranges::none_of(std::as_const(text), [](QChar character) { return character < u' '; }))
        return text;
    text.replace("\r\n", " ");
    for (QChar& character : text)
        if (character < ' ') character = ' ';
    return text;
}

namespace fixed {

Field text(const char* name, int width, const QString& value) {
    return {name, inOneLine(value).leftJustified(width, ' ', true)};
}

Field blanks(int width) {
    return {"Brancos", SPACE(width)};
}

Field number(const char* name, int width, qint64 value) {
    return {name, TznOBRVCL::INTtoSTR_ZEROS(value, width)};
}

Field digits(const char* name, int width, const QString& value) {
    return {name, EXTRAE_NUMEROS(value).right(width).rightJustified(width, '0')};
}

Field amount(const char* name, int width, int decimals, double value) {
    const double rounded = FLOAT_ROUND(value, decimals);
    const QString sign = rounded < 0 ? "-" : "";
    return {name, sign + TznOBRVCL::FLOATtoSTR_ZEROS(std::abs(rounded), width - int(sign.size()), decimals)};
}

Field date(const char* name, const QDate& day, const QString& format) {
    return {name, day.isValid() ? day.toString(format) : QString(format.size(), '0')};
}

QString joined(const Record& fields) {
    QString record;
    record.reserve(std::transform_reduce(fields.begin(), fields.end(), qsizetype(), std::plus(),
                                         [](const Field& field) { return field.text.size(); }));
    for (const Field& field : fields) record += field.text;
    return record;
}

}  // namespace fixed
