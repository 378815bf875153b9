// The program's own start, up to the main window.
#pragma once

#include <QString>

class MainWindow;

struct StartOptions {
    QString installation;  // host folder
    QString company;       // by its name in the register of companies; empty: the first one
};
// From the command line; ends the program after --help and for options that do not exist.
StartOptions readStartOptions();

// Starts to work in the installation. Ends the program when another copy works there on this computer, or
// when nothing can be written there.
void enterInstallation(const StartOptions& options);
// Makes the folder of the company to begin with the current one; makes the company, too, when there is none.
void enterCompanyFolder(const StartOptions& options);

// Shows the window and lets the user in as soon as it is there.
void openMainWindow(MainWindow& window, const StartOptions& options);
