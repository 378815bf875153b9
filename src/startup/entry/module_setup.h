// The start of the module, once the main window is there.
#pragma once

#include <QString>

// Finds the company's folder, takes the company into work and lets the user log in. The current folder is the
// company's, or the root folder when a company is named. Ends the program when any of that fails.
void INI_SETUP(const QString& companyName = {});
