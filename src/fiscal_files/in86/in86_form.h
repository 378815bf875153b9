#pragma once

#include <QString>
#include <map>

struct In86Options {
    QString firstMonth, lastMonth, email;
    std::map<QString, bool> isChosen;  // by the number of the group
};

// Months and e-mail are kept from run to run. The groups that explain the codes of the chosen ones are chosen
// with them. The company's installation record is open.
[[nodiscard]] bool askIn86Options(In86Options& options);
