// For tests that open windows in a process of their own.
#pragma once

#include <sched.h>

#include <QDeadlineTimer>
#include <QDir>
#include <QThreadPool>

// A child process would wait for ever for the threads that convert pictures, or for a lock that one of them
// holds while it ends.
inline void endOtherThreads() {
    QThreadPool::globalInstance()->waitForDone();
    const QDeadlineTimer patience(2000);
    while (QDir("/proc/self/task").entryList({"[0-9]*"}).size() > 1 && !patience.hasExpired()) sched_yield();
}
