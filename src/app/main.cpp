#include "framework/errors/error_report.h"
#include "platform/ui/long_waits.h"
#include "platform/ui/style.h"
#include "startup/entry/program.h"
#include "startup/entry/splash.h"
#include "startup/mainwindow/menu_window.h"
#include "startup/menu_functions.h"

int main(int argc, char** argv) {
    Application application(argc, argv);
    Application::setApplicationName("Faturamento e Emissão de Notas Fiscais");
    applyStyle();
    askAboutLongWaits();
    Application::setWindowIcon(QIcon(":/resources/pictures/faturamento.svg"));
    const StartOptions options = readStartOptions();
    try {
        enterInstallation(options);
        auto splash = std::make_unique<TFORMSPLASH>();
        enterCompanyFolder(options);
        TMDIENTRADA window(allFunctions());
        openMainWindow(window, options);
        splash.reset();
        return Application::exec();
    } catch (...) {
        ERR_TRATAERROS(std::current_exception());
    }
}
