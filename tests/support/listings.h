// Text reports in tests.
#pragma once

#include <QStringList>
#include <functional>

class TestUser;

// Runs a listing twice: as a PDF file of this name in the test output folder, for a person to look at, and
// into a text file, whose lines it returns. `answers` gives those that are asked for after the output's
// choice.
QStringList printed(
    TestUser& user, const std::function<void()>& listing, const QString& name,
    const std::function<void()>& answers = [] {});
// Only into the text file: for runs that change something.
QStringList printedOnce(TestUser& user, const std::function<void()>& listing,
                        const std::function<void()>& answers);
