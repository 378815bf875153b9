#include "framework/errors/error_report.h"
#include "framework/ui/main_window.h"
#include "platform/ui/style.h"
#include "startup/entry/program.h"
#include "startup/entry/splash.h"

int main(int argc, char** argv) {
    Application application(argc, argv);
    Application::setApplicationName("Faturamento e Emissão de Notas Fiscais");
    applyStyle();
    Application::setWindowIcon(QIcon(":/resources/pictures/faturamento.svg"));
    const StartOptions options = readStartOptions();
    try {
        auto splash = std::make_unique<TFORMSPLASH>();
        enterInstallation(options);
        MainWindow window;
        openMainWindow(window, options);
        splash.reset();
        return Application::exec();
    } catch (...) {
        ERR_TRATAERROS(std::current_exception());
    }
}
