// Dates by mouse.
#pragma once

#include <QDate>
#include <QDateEdit>

// A date that is never empty, with a calendar that drops down.
class DatePicker : public QDateEdit {
  public:
    DatePicker();

  protected:
    void wheelEvent(QWheelEvent* event) override;  // changes nothing
};
