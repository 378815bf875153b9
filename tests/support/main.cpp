// The main() of every test program: an application without a screen.
#include <gtest/gtest.h>

#include <QApplication>
#include <QTemporaryDir>

#include "framework/state/hooks.h"
#include "support/paths.h"

// The invisible screen complains at every window about something that nobody misses.
QtMessageHandler usualHandler = nullptr;
void handleMessage(QtMsgType type, const QMessageLogContext& context, const QString& text) {
    if (!text.contains("propagateSizeHints")) usualHandler(type, context, text);
}

// No test finds the hooks of the one before, and none passes by ending the process.
struct FreshHooks : testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override {
        hooks = {};
        hooks.stampLogout = [] {};
        hooks.expandHistory = [](QString&, bool) {};
        hooks.foldersOfSharers = [](const Table&) { return [](const QString&) { return QStringList(); }; };
        hooks.isCodeOfAnotherCompany = [](const Table&, const QString&) { return false; };
        hooks.followSettings = [] {};
        hooks.companiesWithOurTables = [] { return QStringList(); };
        hooks.endProcess = [] { throw std::logic_error("the program has ended itself"); };
    }
};

int main(int argc, char** argv) {
    // The screen that nobody sees is as small as the smallest one that people work with.
    if (qgetenv("QT_QPA_PLATFORM") == "offscreen")
        qputenv("QT_QPA_PLATFORM",
                "offscreen:configfile=" + testDataFolder().toLocal8Bit() + "/support/screen.json");
    // File dialogs write down what they showed last, and wait for each other to do so.
    const QTemporaryDir settings;
    qputenv("XDG_CONFIG_HOME", settings.path().toLocal8Bit());
    usualHandler = qInstallMessageHandler(handleMessage);
    QApplication application(argc, argv);
    testing::InitGoogleTest(&argc, argv);
    testing::UnitTest::GetInstance()->listeners().Append(new FreshHooks);
    return RUN_ALL_TESTS();
}
