#include "framework/text/decimal.h"

#include <algorithm>
#include <charconv>
#include <cmath>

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

}  // namespace

std::string decimalText(double value, int decimals, Places places) {
    Digits number(std::isfinite(value) ? std::abs(value) : 0);
    if (places == Places::Round) number.round(decimals);

    std::string text;
    for (int i = std::min(number.point - 1, 0); i < number.point; ++i) text += number.at(i);
    if (decimals > 0) text += '.';
    for (int i = 0; i < decimals; ++i) text += number.at(number.point + i);

    const bool isZero = text.find_first_not_of("0.") == std::string::npos;
    return value < 0 && !isZero ? '-' + text : text;
}
