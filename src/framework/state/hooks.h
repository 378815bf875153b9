// What the framework, the change of version and that of codes need done by the folders above them. The
// program sets these hooks first thing in INI_SETUP, so nobody asks whether one is set: calling one that is
// not is an error.
#pragma once

#include <QDate>
#include <QStringList>
#include <functional>

class Table;

struct FrameworkHooks {
    // Notes in the users table that the logged user has left.
    std::function<void()> stampLogout;
    // Runs the backup without questions about its settings.
    std::function<void()> runBackup;
    // Asks for the password of the function named; whether it was right.
    std::function<bool(const QString& function)> askPassword;
    // Lets the user choose a standard history and returns its text; empty when none was chosen.
    std::function<QString()> chooseHistory;
    // Puts the text of a standard history in place of a line that is only its code, and asks for the line's
    // complements if wanted. Tells the user about a code that does not exist.
    std::function<void(QString& line, bool withComplement)> expandHistory;
    // Takes the current folder's company into work, as at the start of the program but without a login.
    std::function<void()> enterCompany;
    // For a table that other companies may work with too: tells in which folders those have another table,
    // by its name.
    std::function<std::function<QStringList(const QString& table)>(const Table& shared)> foldersOfSharers;
    // Whether records with this code in a table that other companies may work with are another company's.
    std::function<bool(const Table& shared, const QString& code)> isCodeOfAnotherCompany;
    // The names of the other companies that work with tables of the one in use.
    std::function<QStringList()> companiesWithOurTables;
    // Opens the form for a new quotation, at that date, of the currency on which its table stands.
    std::function<void(const QString& date)> addQuotation;

    // Takes over what another station has changed since in the company's settings and in the modules that take
    // part. Between the user's works only, and not within a group of changes.
    std::function<void()> followSettings;

    // Makes it the day that the user works in.
    std::function<void(const QDate& day)> beginDay;

    // For tests only, which throw from here: runs where the program is about to end its process.
    std::function<void()> endProcess = [] {};
};

inline FrameworkHooks hooks;
