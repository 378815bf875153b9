#include <QPageSize>
#include <QPainter>
#include <QPdfWriter>

#include "platform/files/whole_file.h"
#include "platform/pages/page_document.h"
#include "platform/pages/page_output.h"

static bool drawPdf(const PageDocument& document, QIODevice& file, const PageWatch& watch) {
    QPdfWriter writer(&file);
    writer.setTitle(document.title());
    writer.setPageSize(
        QPageSize(document.layout().pageSize(), QPageSize::Millimeter, {}, QPageSize::ExactMatch));
    writer.setPageMargins({});
    QPainter painter;
    if (!painter.begin(&writer)) return false;
    const double dotsPerMillimetre = writer.resolution() / 25.4;
    painter.scale(dotsPerMillimetre, dotsPerMillimetre);
    for (int page = 0; page < document.pageCount(); ++page) {
        if (watch && !watch(page, document.pageCount())) return false;
        if (page > 0) writer.newPage();
        drawPage(painter, document, page);
    }
    return painter.end();
}

bool writePdf(const PageDocument& document, const QString& path, const PageWatch& watch) {
    return document.pageCount() > 0 &&
           files::writeWholeFile(path, [&](QIODevice& file) { return drawPdf(document, file, watch); });
}
