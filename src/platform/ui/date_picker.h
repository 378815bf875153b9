// Dates by mouse.
#pragma once

#include <QDate>
#include <QDateEdit>
#include <optional>

// A date that is never empty, with a calendar that drops down.
class DatePicker : public QDateEdit {
  public:
    DatePicker();

  protected:
    void wheelEvent(QWheelEvent* event) override;  // changes nothing
};

// Opens a calendar below the field and returns the day chosen in it.
std::optional<QDate> pickDate(const QWidget& field, const QDate& proposed);
