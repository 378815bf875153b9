#include <QPageSize>
#include <QPainter>
#include <QPdfWriter>
#include <QSaveFile>

#include "platform/files/stored_path.h"
#include "platform/pages/page_document.h"
#include "platform/pages/page_output.h"

bool writePdf(const PageDocument& document, const QString& path) {
    QSaveFile file(files::hostPath(path));
    if (document.pageCount() == 0 || !file.open(QIODevice::WriteOnly)) return false;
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
        if (page > 0) writer.newPage();
        drawPage(painter, document, page);
    }
    return painter.end() && file.commit();
}
