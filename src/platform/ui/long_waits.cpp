#include "platform/ui/long_waits.h"

#include <QApplication>
#include <QScopeGuard>

#include "platform/files/stored_path.h"
#include "platform/tables/host_file.h"
#include "platform/ui/dialogs.h"

static bool waitsOn(const std::string& path) {
    static bool isAsking = false;
    const QWidgetList widgets = QApplication::allWidgets();
    const bool isPainting = std::any_of(widgets.begin(), widgets.end(), [](const QWidget* widget) {
        return widget->testAttribute(Qt::WA_WState_InPaintEvent);
    });
    // No window can open while another one is being painted.
    if (isAsking || isPainting) return true;
    // The windows behind the question may show the very table: they keep the picture that they have.
    QWidgetList stopped;
    for (QWidget* window : QApplication::topLevelWidgets()) {
        if (!window->isVisible() || !window->updatesEnabled()) continue;
        window->setUpdatesEnabled(false);
        stopped << window;
    }
    isAsking = true;
    const auto done = qScopeGuard([&] {
        isAsking = false;
        for (QWidget* window : stopped) window->setUpdatesEnabled(true);
    });
    return dialogs::ask("OUTRO EQUIPAMENTO ESTÁ USANDO ESTE ARQUIVO E NÃO RESPONDE:\r\n" +
                            files::storedPath(QString::fromStdString(path)) +
                            "\r\n\r\nVerifique se algum equipamento travou e feche o Sistema nele.\r\n"
                            "Deseja continuar aguardando ?\r\nSe responder Não, o Sistema será encerrado.",
                        "Arquivo em uso");
}

void askAboutLongWaits() {
    HostFile::onLongWait = waitsOn;
}
