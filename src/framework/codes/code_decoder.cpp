#include "framework/codes/code_decoder.h"

#include <algorithm>

QVariant CodeTable::decode(CodeWay way, const QString& code, int number) const {
    if (way.from < 0) return {};
    const auto isNumber = [this](int column) { return (numbers >> column & 1) != 0; };
    // A negative number stands for "none" and may occur in several rows.
    const QString wanted = isNumber(way.from) ? QString::number(number) : code;
    const bool none = isNumber(way.from) && number < 0;
    const CodeForms* last = rows + count - 1;
    const CodeForms* row = none ? last : std::find_if(rows, last, [&](const CodeForms& forms) {
        return !forms[way.from].isNull() && forms[way.from] == wanted;
    });
    const QStringView form = (*row)[way.to];
    if (form.isNull()) return {};
    if (isNumber(way.to)) return form.toInt();
    return form.toString().replace("%1", code);
}
