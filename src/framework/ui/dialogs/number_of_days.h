// Fills a date by a number of days.
#pragma once

#include <QDate>

class TZNGETDATA;

// Asks for the days to add to the base date, or to the day of work when there is none. The field stays as it
// is when the user closes the window.
void ZUN_NUMDIAS(const QDate& baseDate, TZNGETDATA& field);
