// Asks to whom a report is mailed.
#pragma once

#include <QString>

// One or more valid addresses, or empty when the user gives up.
QString askRecipient();
