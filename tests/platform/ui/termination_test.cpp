#include "platform/ui/termination.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <csignal>

TEST(Termination, ReachesTheWindowThread) {
    int wishes = 0;
    whenAskedToEnd([&] { ++wishes; });
    raise(SIGTERM);
    raise(SIGTERM);
    EXPECT_EQ(wishes, 0);
    QCoreApplication::processEvents();
    QCoreApplication::processEvents();
    EXPECT_EQ(wishes, 1);
    for (const int signal : {SIGTERM, SIGHUP, SIGINT}) std::signal(signal, SIG_DFL);
}
