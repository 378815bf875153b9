#include "framework/ui/calendar.h"

#include <QCalendarWidget>

#include "framework/ui/input_controls.h"

void chooseDay(TZNGETDATA& field) {
    auto* calendar = new QCalendarWidget(&field);
    calendar->setWindowFlag(Qt::Popup);
    calendar->setAttribute(Qt::WA_DeleteOnClose);
    // As Brazilians read it: the week begins on Sunday.
    calendar->setLocale(QLocale(QLocale::Portuguese, QLocale::Brazil));
    calendar->setFirstDayOfWeek(Qt::Sunday);
    calendar->setVerticalHeaderFormat(QCalendarWidget::NoVerticalHeader);
    calendar->setGridVisible(true);
    if (const QDate day = field.ASDATETIME(); day.isValid()) calendar->setSelectedDate(day);
    const auto take = [&field, calendar](const QDate& day) {
        field.SetASDATETIME(day);
        calendar->close();
        selectWhole(field);
    };
    QObject::connect(calendar, &QCalendarWidget::clicked, &field, take);
    QObject::connect(calendar, &QCalendarWidget::activated, &field, take);
    calendar->move(field.mapToGlobal(QPoint(0, field.height())));
    calendar->show();
    calendar->setFocus();
}
