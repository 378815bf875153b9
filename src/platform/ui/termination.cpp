#include "platform/ui/termination.h"

#include <fcntl.h>
#include <unistd.h>

#include <QCoreApplication>
#include <QSocketNotifier>
#include <csignal>

static int wishes[2];

// A signal may interrupt anything: it only leaves a note for the event loop.
static void noteWish(int) {
    (void)!write(wishes[1], "", 1);
}

void whenAskedToEnd(std::function<void()> handler) {
    if (pipe2(wishes, O_CLOEXEC | O_NONBLOCK)) return;
    auto* notifier = new QSocketNotifier(wishes[0], QSocketNotifier::Read, QCoreApplication::instance());
    QObject::connect(notifier, &QSocketNotifier::activated, notifier, [notifier, handler] {
        notifier->setEnabled(false);
        handler();
    });
    struct sigaction action = {};
    action.sa_handler = noteWish;
    action.sa_flags = SA_RESTART;
    for (const int signal : {SIGTERM, SIGHUP, SIGINT}) sigaction(signal, &action, nullptr);
}
