#include "platform/ui/date_picker.h"

#include <QCalendarWidget>
#include <QWheelEvent>

DatePicker::DatePicker() : QDateEdit(QDate::currentDate()) {
    setDisplayFormat("dd/MM/yyyy");
    setCalendarPopup(true);
    // The calendar as Brazilians read it: the week begins on Sunday.
    QCalendarWidget& calendar = *calendarWidget();
    calendar.setLocale(QLocale(QLocale::Portuguese, QLocale::Brazil));
    calendar.setFirstDayOfWeek(Qt::Sunday);
    calendar.setVerticalHeaderFormat(QCalendarWidget::NoVerticalHeader);
    calendar.setGridVisible(true);
}

void DatePicker::wheelEvent(QWheelEvent* event) {
    event->ignore();
}
