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
    // Asks for the logged user's password for the function named; whether it was right.
    std::function<bool(const QString& function)> askPassword;
    // Fetches a file of the maker's site by its address or name into the target, a stored path.
    std::function<bool(const QString& source, const QString& target)> download;
    // Ends the process. Tests put a throwing function here.
    std::function<void(int exitCode)> endProcess;
};

inline FrameworkHooks hooks;
