#include <QFileInfo>
#include <QLibrary>
#include <QPageSize>
#include <QPainter>
#include <QPrinter>
#include <QPrinterInfo>

#include "platform/pages/page_document.h"
#include "platform/pages/page_output.h"

namespace {

QString& chosenPrinter() {
    static QString name;
    return name;
}

void abandonJob(QPrinter& printer, QPainter& painter) {
    printer.abort();
    painter.end();
    // The print dialog also offers to print into a file.
    if (const QString file = printer.outputFileName(); QFileInfo(file).isFile()) QFile::remove(file);
}

// QPainter::end() is true even when the print system has refused the job.
bool wasTaken(const QPrinter& printer) {
    if (printer.outputFormat() != QPrinter::NativeFormat || !printer.outputFileName().isEmpty()) return true;
    using LastError = int (*)();
    static const auto lastError = reinterpret_cast<LastError>(QLibrary::resolve("cups", 2, "cupsLastError"));
    constexpr int lastGoodOne = 0xff;  // the codes up to there are remarks about jobs that are printed
    return !lastError || lastError() <= lastGoodOne;
}

}  // namespace

QStringList installedPrinters() {
    return QPrinterInfo::availablePrinterNames();
}

QString defaultPrinter() {
    return installedPrinters().contains(chosenPrinter()) ? chosenPrinter()
                                                         : QPrinterInfo::defaultPrinterName();
}

void setDefaultPrinter(const QString& name) {
    chosenPrinter() = name;
}

bool printDocument(const PageDocument& document, const QString& printerName, const PageWatch& watch) {
    const QPrinterInfo info =
        QPrinterInfo::printerInfo(printerName.isEmpty() ? defaultPrinter() : printerName);
    if (info.isNull()) return false;
    QPrinter printer(info, QPrinter::HighResolution);
    preparePrinter(printer, document);
    return printDocument(document, printer, watch);
}

void preparePrinter(QPrinter& printer, const PageDocument& document) {
    const PageLayout& layout = document.layout();
    const QSizeF paper = layout.continuous ? layout.pageSize() : layout.paper;
    printer.setDocName(document.title());
    printer.setPageSize(QPageSize(paper, QPageSize::Millimeter));
    printer.setPageOrientation(layout.landscape && !layout.continuous ? QPageLayout::Landscape
                                                                      : QPageLayout::Portrait);
}

bool printDocument(const PageDocument& document, QPrinter& printer, const PageWatch& watch) {
    QList<int> pages;
    for (int page = 1; page <= document.pageCount(); ++page)
        if (printer.pageRanges().isEmpty() || printer.pageRanges().contains(page)) pages += page;
    printer.setFullPage(
        true);  // positions count from the corner of the paper, not from where the printer can begin
    QPainter painter;
    if (pages.isEmpty() || !painter.begin(&printer)) return false;
    const QSizeF paper = printer.pageLayout().fullRect(QPageLayout::Millimeter).size();
    const QSizeF page = document.layout().pageSize();
    const double fit = std::min({1.0, paper.width() / page.width(), paper.height() / page.height()});
    painter.scale(fit * printer.resolution() / 25.4, fit * printer.resolution() / 25.4);
    for (int done = 0; done < pages.size(); ++done) {
        if ((watch && !watch(done, int(pages.size()))) || (done > 0 && !printer.newPage())) {
            abandonJob(printer, painter);
            return false;
        }
        drawPage(painter, document, pages[done] - 1);
    }
    return painter.end() && wasTaken(printer);
}
