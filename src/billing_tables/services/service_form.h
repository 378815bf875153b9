// What the forms of services, contracts and work scales have in common.
#pragma once

#include "framework/codes/weekdays.h"
#include "framework/registers/register_form.h"

class ServiceForm : public RegisterForm {
  protected:
    using RegisterForm::RegisterForm;

    // The lines of a description.
    QWidget& description(QStringList& lines, const char* name);

    // A box for each day of the week, CHKDIASEM1 for Sunday; below it may stand its hour, TXTHORARIO1.
    enum Hours { WithoutHours, WithHours };
    void addWeekdays(Panel group, TTRATAdiadaSEMANA& week, Hours hours);
};

// Offers the contracts or services of a customer by their codes, and shows those chosen until the user
// leaves.
struct RecordsMenu {
    const char* column;
    QString title, whenNone;
};
void showRecordsOfCustomer(const Register& records, const QString& customer, const RecordsMenu& texts);
