#include "platform/tables/engine/expression_code.h"

#include <algorithm>
#include <bit>
#include <charconv>
#include <cmath>
#include <cstdint>
#include <cstring>

#include "platform/tables/engine/characters.h"

namespace {

constexpr double powersOfTen[] = {1e0,  1e1,  1e2,  1e3,  1e4,  1e5,  1e6,  1e7,  1e8,  1e9, 1e10,
                                  1e11, 1e12, 1e13, 1e14, 1e15, 1e16, 1e17, 1e18, 1e19, 1e20};

template <class Number>
Number stored(const unsigned char* bytes) {
    Number number;
    std::memcpy(&number, bytes, sizeof number);
    return number;
}

// Columns that hold nothing are marked by the lowest value.
template <class Number>
double storedInteger(const unsigned char* bytes) {
    auto number = stored<Number>(bytes);
    return number == std::numeric_limits<Number>::min() ? 0 : number;
}

double storedDouble(const unsigned char* bytes) {
    auto number = stored<double>(bytes);
    return std::isfinite(number) ? number : 0;
}

int lengthWithoutBlanks(const unsigned char* text, int length) {
    while (length > 0 && text[length - 1] == ' ') --length;
    return length;
}

bool contains(const ExpressionValue& part, const ExpressionValue& whole, bool trimmed) {
    int length = lengthWithoutBlanks(part.text, part.length);
    if (length == 0) return true;
    return memmem(whole.text, whole.length, part.text, trimmed ? length : part.length) != nullptr;
}

int daysInMonth(int year, int month) {
    constexpr int days[] = {31, 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31};
    bool leap = year % 4 == 0 && (year % 100 != 0 || year % 400 == 0);
    return month == 2 && leap ? 29 : days[month - 1];
}

int julianDay(int year, int month, int day) {
    if (year < 1 || month < 1 || month > 12 || day < 1 || day > daysInMonth(year, month)) return 0;
    int a = (14 - month) / 12, y = year + 4800 - a, m = month + 12 * a - 3;
    return day + (153 * m + 2) / 5 + 365 * y + y / 4 - y / 100 + y / 400 - 32045;
}

int digits(const char* text, int count) {
    int number = 0;
    for (int i = 0; i < count; ++i) {
        if (text[i] < '0' || text[i] > '9') return -1;
        number = number * 10 + text[i] - '0';
    }
    return number;
}

}  // namespace

int compareTexts(const ExpressionValue& a, const ExpressionValue& b) {
    int common = std::min(a.length, b.length);
    if (int order = common ? std::memcmp(a.text, b.text, common) : 0) return order;
    for (int i = common; i < a.length; ++i)
        if (a.text[i] != ' ') return a.text[i] < ' ' ? -1 : 1;
    for (int i = common; i < b.length; ++i)
        if (b.text[i] != ' ') return b.text[i] < ' ' ? 1 : -1;
    return 0;
}

double numberOfText(const char* begin, const char* end) {
    // Most columns are much wider than their numbers.
    constexpr std::uint64_t blanks = 0x2020202020202020;
    for (std::uint64_t next; end - begin >= 8; begin += 8) {
        std::memcpy(&next, begin, 8);
        if (next == blanks) continue;
        begin += std::countr_zero(next ^ blanks) / 8;
        break;
    }
    while (begin < end && *begin == ' ') ++begin;
    const char* at = begin;
    const bool negative = at < end && *at == '-';
    if (at < end && (*at == '-' || *at == '+')) begin = ++at;
    const char* const last = end - at > 19 ? at + 19 : end;  // what surely fits into the mantissa
    const char* point = nullptr;
    std::uint64_t mantissa = 0;
    for (; at < last; ++at) {
        const unsigned digit = static_cast<unsigned char>(*at) - unsigned('0');
        if (digit <= 9)
            mantissa = mantissa * 10 + digit;
        else if (*at == '.' && !point)
            point = at;
        else
            break;
    }
    double number = 0;
    // Up to 15 digits the quotient of two whole numbers is the nearest double.
    if (mantissa < 1'000'000'000'000'000 && (at < last || last == end))
        number = double(mantissa) / powersOfTen[point ? at - point - 1 : 0];
    else
        std::from_chars(begin, end, number, std::chars_format::fixed);
    return negative ? -number : number;
}

// Rounds what the number is in 15 digits, half away from zero: 1.005, which as a double is a little less,
// gives 1.01.
static double roundedInDecimals(double number, int decimals) {
    double scaled = std::abs(number) * powersOfTen[decimals];
    if (!(scaled < 1e15)) return number;
    double whole = std::floor(scaled), rest = scaled - whole;
    if (std::abs(rest - 0.5) < 1e-3) {
        char digits[40];
        auto end =
            std::to_chars(digits, digits + sizeof digits, scaled, std::chars_format::scientific, 14).ptr;
        std::from_chars(digits, end, scaled);
        rest = scaled - whole;
    }
    return std::copysign((whole + (rest >= 0.5 ? 1 : 0)) / powersOfTen[decimals], number);
}

void writeNumber(double number, int decimals, char* text, int width) {
    std::fill_n(text, width, ' ');
    decimals = std::clamp(decimals, 0, 15);
    char digits[400];
    number = roundedInDecimals(number, decimals);
    auto end =
        std::to_chars(digits, digits + sizeof digits, number + 0.0, std::chars_format::fixed, decimals).ptr;
    auto length = end - digits;
    if (length > width)
        std::fill_n(text, width, '*');
    else
        std::copy(digits, end, text + width - length);
}

int julianOfStoredDate(const unsigned char* bytes) {
    auto text = reinterpret_cast<const char*>(bytes);
    return julianDay(digits(text, 4), digits(text + 4, 2), digits(text + 6, 2));
}

int julianOfTypedDate(std::string_view text) {
    if (text.size() != 10 || text[2] != '/' || text[5] != '/') return 0;
    return julianDay(digits(&text[6], 4), digits(&text[3], 2), digits(&text[0], 2));
}

void writeStoredDate(double julianDay, char* text) {
    std::fill_n(text, 8, ' ');
    constexpr int firstDay = 1721426, lastDay = 5373484;  // 1 January 1 to 31 December 9999
    if (!(julianDay >= firstDay && julianDay < lastDay + 1)) return;
    int julian = int(julianDay);
    int a = julian + 32044, b = (4 * a + 3) / 146097, c = a - 146097 * b / 4;
    int d = (4 * c + 3) / 1461, e = c - 1461 * d / 4, m = (5 * e + 2) / 153;
    int number =
        (100 * b + d - 4800 + m / 10) * 10000 + (m + 3 - 12 * (m / 10)) * 100 + e - (153 * m + 2) / 5 + 1;
    for (int i = 7; i >= 0; --i, number /= 10) text[i] = char('0' + number % 10);
}

void writeSortable(double number, unsigned char* bytes) {
    auto bits = std::bit_cast<std::uint64_t>(number + 0.0);  // no negative zero
    bits = bits >> 63 ? ~bits : bits | std::uint64_t(1) << 63;
    for (int i = 7; i >= 0; --i, bits >>= 8) bytes[i] = static_cast<unsigned char>(bits);
}

RecordPart ExpressionCode::partOfRecord(const RecordLayout& layout) const {
    std::optional<RecordPart> part;
    const auto add = [&part](RecordPart more) { part = part ? part->with(more) : more; };
    for (const Instruction& code : instructions) {
        if (code.op == Op::MarkIs) add({0, 1});
        if (code.op > Op::LogicalColumn) continue;
        for (const StoredColumn& column : layout.columns)
            if (column.offset <= code.offset && code.offset < column.offset + column.length)
                add({column.offset, column.offset + column.length});
    }
    return part.value_or(RecordPart{0, 1});
}

ExpressionValue ExpressionCode::run(const unsigned char* record, int begin, int end) {
    ExpressionValue* top = stack.data();  // one past the last value
    auto pushNumber = [&](double number) { *top++ = {nullptr, 0, number}; };
    // Takes the last value off and leaves the result in the place of the one before.
    auto replaceTwo = [&](double number) { *(--top - 1) = {nullptr, 0, number}; };
    for (int i = begin; i < end; ++i) {
        const Instruction& code = instructions[i];
        const unsigned char* column = record + code.offset;
        unsigned char* built = scratch.data() + code.scratch;
        switch (code.op) {
            case Op::TextColumn:
                *top++ = {column, code.length};
                break;
            case Op::OemTextColumn:
                for (int k = 0; k < code.length; ++k) built[k] = ansiOfOem[column[k]];
                *top++ = {built, code.length};
                break;
            case Op::AdtTextColumn:
                if (std::all_of(column, column + code.length, [](auto byte) { return byte == 0; })) {
                    std::fill_n(built, code.length, ' ');
                    column = built;
                }
                *top++ = {column, code.length};
                break;
            case Op::DecimalColumn: {
                auto text = reinterpret_cast<const char*>(column);
                pushNumber(numberOfText(text, text + code.length));
                break;
            }
            case Op::DoubleColumn:
                pushNumber(storedDouble(column));
                break;
            case Op::IntegerColumn:
                pushNumber(storedInteger<std::int32_t>(column));
                break;
            case Op::ShortColumn:
                pushNumber(storedInteger<std::int16_t>(column));
                break;
            case Op::DateTextColumn:
                pushNumber(julianOfStoredDate(column));
                break;
            case Op::JulianColumn:
                pushNumber(storedInteger<std::int32_t>(column));
                break;
            case Op::MomentColumn:
                pushNumber(storedInteger<std::int32_t>(column) +
                           storedInteger<std::int32_t>(column + 4) / 86'400'000);
                break;
            case Op::LogicalColumn:
                pushNumber(std::strchr("TtYy", *column) && *column);
                break;
            case Op::MarkIs:
                pushNumber(*record == code.offset);
                break;
            case Op::TextLiteral:
                *top++ = {reinterpret_cast<const unsigned char*>(literals.data()) + code.offset, code.length};
                break;
            case Op::NumberLiteral:
                pushNumber(code.number);
                break;
            case Op::Join: {
                ExpressionValue right = *--top, left = *--top;
                std::copy_n(left.text, left.length, built);
                std::copy_n(right.text, right.length, built + left.length);
                *top++ = {built, left.length + right.length};
                break;
            }
            case Op::Slice:
                top[-1] = {top[-1].text + code.offset, code.length};
                break;
            case Op::Plain:
                for (int k = 0; k < top[-1].length; ++k) built[k] = plainOfAnsi[top[-1].text[k]];
                top[-1].text = built;
                break;
            case Op::NumberToText:
                writeNumber(top[-1].number, code.decimals, reinterpret_cast<char*>(built), code.length);
                top[-1] = {built, code.length};
                break;
            case Op::DateToText:
                writeStoredDate(top[-1].number, reinterpret_cast<char*>(built));
                top[-1] = {built, 8};
                break;
            case Op::LogicalToText:
                *built = top[-1].number ? 'T' : 'F';
                top[-1] = {built, 1};
                break;
            case Op::Choose:
                top -= 2;
                top[-1] = top[-1].number ? top[0] : top[1];
                break;
            case Op::Add:
                replaceTwo(top[-2].number + top[-1].number);
                break;
            case Op::Subtract:
                replaceTwo(top[-2].number - top[-1].number);
                break;
            case Op::TextLess:
                replaceTwo(compareTexts(top[-2], top[-1]) < 0);
                break;
            case Op::TextEqual:
                replaceTwo(compareTexts(top[-2], top[-1]) == 0);
                break;
            case Op::NumberLess:
                replaceTwo(top[-2].number < top[-1].number);
                break;
            case Op::NumberEqual:
                replaceTwo(top[-2].number == top[-1].number);
                break;
            case Op::Contains:
                replaceTwo(contains(top[-2], top[-1], false));
                break;
            case Op::ContainsTrimmed:
                replaceTwo(contains(top[-2], top[-1], true));
                break;
            case Op::Swap:
                std::swap(top[-2], top[-1]);
                break;
            case Op::Not:
                top[-1].number = !top[-1].number;
                break;
            case Op::SkipIfFalse:
            case Op::SkipIfTrue:
                if ((top[-1].number != 0) == (code.op == Op::SkipIfTrue))
                    i = code.offset - 1;
                else
                    --top;
                break;
        }
    }
    return top[-1];
}
