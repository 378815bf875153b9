#include "platform/pages/output_progress.h"

#include <QApplication>
#include <QProgressDialog>
#include <QScopeGuard>
#include <memory>

#include "platform/pages/page_output.h"
#include "platform/ui/dialogs.h"

namespace {

// Fewer are out before anybody could read the window.
constexpr int kFewestPagesWithWindow = 50;

struct Texts {
    const char *caption, *stopped;
};
constexpr Texts kSaving{"Salvar como PDF", "Gravação interrompida. O arquivo PDF não foi gravado."};
constexpr Texts kPrinting{"Impressão",
                          "Impressão interrompida.\r\n"
                          "As páginas já preparadas podem ter seguido para a impressora.\r\n"
                          "Se não as quiser, cancele o documento na fila de impressão."};

// It is modal: while it lets the windows be painted, no other one takes input.
std::unique_ptr<QProgressDialog> openWindow(const QString& caption, int pages) {
    auto window =
        std::make_unique<QProgressDialog>(QString(), "&Interromper", 0, pages, QApplication::activeWindow());
    window->setObjectName("outputProgress");
    window->setWindowTitle(caption);
    window->setWindowModality(Qt::ApplicationModal);
    window->setMinimumWidth(360);
    window->show();
    return window;
}

OutputResult withProgress(const Texts& texts, const std::function<bool(const PageWatch&)>& output) {
    std::unique_ptr<QProgressDialog> window;
    bool isStopped = false;
    QApplication::setOverrideCursor(Qt::BusyCursor);
    const auto cursor = qScopeGuard(QApplication::restoreOverrideCursor);
    const bool isDone = output([&](int done, int pages) {
        if (pages < kFewestPagesWithWindow) return true;
        if (!window) window = openWindow(texts.caption, pages);
        window->setLabelText(QString("Página %1 de %2").arg(done + 1).arg(pages));
        window->setValue(done);
        QApplication::processEvents();
        // The button, Esc and the frame's cross all close the window.
        isStopped = window->wasCanceled() || !window->isVisible();
        return !isStopped;
    });
    window.reset();
    if (!isStopped) return isDone ? OutputResult::Done : OutputResult::Failed;
    dialogs::message(texts.stopped, texts.caption, dialogs::Kind::Warning);
    return OutputResult::Stopped;
}

}  // namespace

OutputResult writePdfWithProgress(const PageDocument& document, const QString& path) {
    return withProgress(kSaving, [&](const PageWatch& watch) { return writePdf(document, path, watch); });
}

OutputResult printWithProgress(const PageDocument& document) {
    return withProgress(kPrinting,
                        [&](const PageWatch& watch) { return printDocument(document, QString(), watch); });
}

OutputResult printWithProgress(const PageDocument& document, QPrinter& printer) {
    return withProgress(kPrinting,
                        [&](const PageWatch& watch) { return printDocument(document, printer, watch); });
}
