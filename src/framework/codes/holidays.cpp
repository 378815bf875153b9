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

// On Carnival Monday it is only the banks that are closed.
const Holiday MOVEABLE[] = {
    {-48, "2a. feira Carnaval"}, {-47, "3a. feira Carnaval"}, {-2, "6a. feira da Paixão"},
    {0, "Domingo de Páscoa"},    {60, "Corpus Christi"},
};

const char* nameOf(int day, int year, std::span<const Holiday> holidays) {
    for (const Holiday& holiday : holidays)
        if (holiday.day == day && year >= holiday.since) return holiday.name;
    return nullptr;
}

}  // namespace

QDate easterSunday(int year) {
    const int moon = (19 * (year % 19) + 24) % 30;
    const int days = moon + (2 * (year % 4) + 4 * (year % 7) + 6 * moon + 5) % 7;
    // In a few years, such as 1981 and 2049, the Church keeps it a week earlier.
    const bool isTooLate = days == 35 || (days == 34 && moon == 28 && year % 19 > 10);
    return QDate(year, 3, 22).addDays(isTooLate ? days - 7 : days);
}

QString IDENTIFICA_FERIADO(const QDate& date) {
    if (date.isNull()) return {};
    const int year = date.year();
    if (const char* name = nameOf(date.month() * 100 + date.day(), year, FIXED)) return name;
    return nameOf(static_cast<int>(easterSunday(year).daysTo(date)), year, MOVEABLE);
}
