#include "framework/codes/holidays.h"

#include <span>

namespace {

struct Holiday {
    int day;  // month and day for fixed dates, days from Easter Sunday for moveable ones
    const char* name;
    int since = 0;
};

const Holiday FIXED[] = {
    {101, "Confraternização universal"},
    {421, "Tiradentes"},
    {501, "Dia do Trabalho"},
    {907, "Independência do Brasil"},
    {1012, "Nossa Senhora da Aparecida"},
    {1102, "Dia de Finados"},
    {1115, "Proclamação da República"},
    {1120, "Dia da Consciência Negra", 2024},
    {1225, "Natal"},
    {1231, "31/12 - Feriado Bancário"},
};

const Holiday MOVEABLE[] = {
    {-47, "3a. feira Carnaval"},
    {-2, "6a. feira da Paixão"},
    {0, "Domingo de Páscoa"},
    {60, "Corpus Christi"},
};

// Month and day of the Easter Sundays from 2005 to 2044.
constexpr int FIRST_EASTER_YEAR = 2005;
constexpr std::array EASTER_SUNDAYS = {327, 416, 408, 323, 412, 404, 424, 408, 331, 420, 405, 327, 416, 401,
                                       421, 412, 404, 417, 409, 331, 420, 405, 328, 416, 401, 421, 413, 328,
                                       417, 409, 325, 413, 405, 425, 410, 401, 421, 406, 329, 417};

const char* nameOf(int day, int year, std::span<const Holiday> holidays) {
    for (const Holiday& holiday : holidays)
        if (holiday.day == day && year >= holiday.since) return holiday.name;
    return nullptr;
}

}  // namespace

QString IDENTIFICA_FERIADO(const QDate& date) {
    if (date.isNull()) return {};
    const int year = date.year();
    if (const char* name = nameOf(date.month() * 100 + date.day(), year, FIXED)) return name;
    const int index = year - FIRST_EASTER_YEAR;
    if (index < 0 || index >= static_cast<int>(EASTER_SUNDAYS.size())) return {};
    const QDate easter(year, EASTER_SUNDAYS[index] / 100, EASTER_SUNDAYS[index] % 100);
    return nameOf(static_cast<int>(easter.daysTo(date)), year, MOVEABLE);
}
