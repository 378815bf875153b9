// What must not leave the company in a report.
#pragma once

#include <QString>

// The text without passwords and without the values of SQL statements and conditions.
QString semDADOS_SIGILOSOS(QString text);
