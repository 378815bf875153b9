// What is agreed on with a customer: his prices, contracts and services. Each has a register of its own,
// under his code.
#pragma once

#include <QString>

[[nodiscard]] bool deleteAgreements(const QString& customer);
// False, after the user was told: everything stays. To be called in the ChangeGroup of the customer's record.
[[nodiscard]] bool moveAgreements(const QString& from, const QString& to);

// Under which they wait while a new customer is typed, whose code may still change, or be taken by another
// station. No customer has it.
QString codeForNewAgreements();
// What titles of windows call a customer: who waits under such a code has the one that is typed for him.
QString customerInTitles(const QString& code);
void setCustomerInTitles(const QString& waiting, const QString& typed);
