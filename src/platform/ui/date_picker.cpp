#include "platform/ui/date_picker.h"

#include <QCalendarWidget>
#include <QDialog>
#include <QVBoxLayout>
#include <QWheelEvent>

#include "platform/ui/dialogs.h"

namespace {

// The calendar as Brazilians read it: the week begins on Sunday.
void prepare(QCalendarWidget& calendar) {
    calendar.setLocale(QLocale(QLocale::Portuguese, QLocale::Brazil));
    calendar.setFirstDayOfWeek(Qt::Sunday);
    calendar.setVerticalHeaderFormat(QCalendarWidget::NoVerticalHeader);
    calendar.setGridVisible(true);
}

}  // namespace

DatePicker::DatePicker() : QDateEdit(QDate::currentDate()) {
    setDisplayFormat("dd/MM/yyyy");
    setCalendarPopup(true);
    prepare(*calendarWidget());
}

void DatePicker::wheelEvent(QWheelEvent* event) {
    event->ignore();
}

std::optional<QDate> pickDate(const QWidget& field, const QDate& proposed) {
    QDialog window;
    window.setObjectName("calendar");
    window.setWindowTitle("Escolha a data");
    auto* layout = new QVBoxLayout(&window);
    layout->setContentsMargins(2, 2, 2, 2);
    auto* calendar = new QCalendarWidget;
    calendar->setObjectName("days");
    prepare(*calendar);
    calendar->setSelectedDate(proposed.isValid() ? proposed : QDate::currentDate());
    layout->addWidget(calendar);
    QObject::connect(calendar, &QCalendarWidget::activated, &window, &QDialog::accept);
    QObject::connect(calendar, &QCalendarWidget::clicked, &window, &QDialog::accept);

    if (!dialogs::runBelow(window, field)) return {};
    return calendar->selectedDate();
}
