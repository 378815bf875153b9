#include "framework/text/decimal.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>
#include <optional>

namespace {

// A positive number: 0.DIGITS times ten to the power of `point`.
struct Digits {
    std::string digits;
    int point = 0;

    explicit Digits(double value) {
        char text[32];
        char* const end =
            std::to_chars(text, text + sizeof text, value, std::chars_format::scientific, 14).ptr;
        char* const exponent = std::find(text, end, 'e');
        digits.assign(1, text[0]).append(text + 2, exponent);
        const bool hasPlus = exponent[1] == '+';
        std::from_chars(exponent + 1 + hasPlus, end, point);
        ++point;
    }

    void round(int decimals) {
        const int kept = point + decimals;
        if (kept < 0 || kept >= static_cast<int>(digits.size())) return;
        const bool up = digits[kept] >= '5';
        digits.resize(kept);
        if (!up) return;
        const size_t lastOther = digits.find_last_not_of('9');
        if (lastOther == std::string::npos) {
            digits.assign(1, '1').append(kept, '0');
            ++point;
        } else {
            ++digits[lastOther];
            std::fill(digits.begin() + lastOther + 1, digits.end(), '0');
        }
    }

    char at(int position) const {
        return position >= 0 && position < static_cast<int>(digits.size()) ? digits[position] : '0';
    }
};

constexpr double kPowersOfTen[] = {1, 1e1, 1e2, 1e3, 1e4, 1e5, 1e6, 1e7, 1e8};

// The number in units of its last decimal, where arithmetic gives what its digits would: for all but very
// large ones and those so near a turning point that the 15th digit decides.
std::optional<int64_t> unitsOf(double value, int decimals, Places places) {
    if (decimals < 0 || decimals >= int(std::size(kPowersOfTen))) return {};
    const double scaled = std::abs(value) * kPowersOfTen[decimals];
    if (!(scaled < 1e13)) return {};
    const auto units = int64_t(scaled + 0.5);
    const bool isExact = double(units) / kPowersOfTen[decimals] == std::abs(value);
    const bool isNearHalf = 0.5 - std::abs(scaled - double(units)) <= scaled * 2e-14;
    if (!isExact && (places == Places::Cut || isNearHalf)) return {};
    return value < 0 ? -units : units;
}

std::string textOf(int64_t units, int decimals) {
    char text[24];
    char* first = std::end(text);
    for (int64_t rest = std::abs(units), place = 0; rest > 0 || place <= decimals; rest /= 10, ++place) {
        if (place == decimals && decimals > 0) *--first = '.';
        *--first = char('0' + rest % 10);
    }
    if (units < 0) *--first = '-';
    return {first, std::end(text)};
}

}  // namespace

double decimalValue(double value, int decimals, Places places) {
    if (const auto units = unitsOf(value, decimals, places)) return double(*units) / kPowersOfTen[decimals];
    const std::string text = decimalText(value, decimals, places);
    std::from_chars(text.data(), text.data() + text.size(), value);
    return value;
}

int64_t decimalUnits(double value, int decimals) {
    if (const auto units = unitsOf(value, decimals, Places::Round)) return *units;
    std::string text = decimalText(value, decimals, Places::Round);
    std::erase(text, '.');
    int64_t units = std::numeric_limits<int64_t>::max();
    std::from_chars(text.data(), text.data() + text.size(), units);
    return units;
}

std::string decimalText(double value, int decimals, Places places) {
    if (const auto units = unitsOf(value, decimals, places)) return textOf(*units, decimals);
    Digits number(std::isfinite(value) ? std::abs(value) : 0);
    if (places == Places::Round) number.round(decimals);

    std::string text;
    for (int i = std::min(number.point - 1, 0); i < number.point; ++i) text += number.at(i);
    if (decimals > 0) text += '.';
    for (int i = 0; i < decimals; ++i) text += number.at(number.point + i);

    const bool isZero = text.find_first_not_of("0.") == std::string::npos;
    return value < 0 && !isZero ? '-' + text : text;
}
