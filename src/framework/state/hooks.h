// What the framework needs done by the folders above it. The program's start fills them in; unset ones do
// nothing.
#pragma once

#include <QString>
#include <functional>

struct FrameworkHooks {
    // Notes in the users table that the logged user has left.
    std::function<void()> stampLogout;
    // Runs the backup without questions about its settings.
    std::function<void()> runBackup;
    // Asks for the password of the function named, under a title that may be empty; whether it was right.
    std::function<bool(const QString& function, const QString& title)> askPassword;
    // Lets the user choose a standard history and returns its text; empty when none was chosen.
    std::function<QString()> chooseHistory;
    // Puts the text of a standard history in place of a line that is only its code, and asks for the line's
    // complements if wanted. Tells the user about a code that does not exist.
    std::function<void(QString& line, bool withComplement)> expandHistory;
    // Brings the company's record into znGERAL again after something has changed that it refers to.
    std::function<void()> reloadCompany;
    // Takes the current folder's company into work, as at the start of the program but without a login.
    std::function<void()> enterCompany;
    // Opens the form for a new quotation, at that date, of the currency on which its table stands.
    std::function<void(const QString& date)> addQuotation;
    // Ends the process. Tests put a throwing function here.
    std::function<void(int exitCode)> endProcess;
};

inline FrameworkHooks hooks;
