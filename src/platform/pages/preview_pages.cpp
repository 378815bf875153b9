#include "platform/pages/preview_pages.h"

#include <QKeyEvent>
#include <QPainter>
#include <QScrollBar>

#include "platform/pages/page_document.h"
#include "platform/pages/page_output.h"

namespace {

constexpr int kSpace = 12;  // pixels around and between sheets
constexpr int kMinimumZoom = 25;
constexpr int kMaximumZoom = 400;

constexpr double kStripWidth = 12.7;  // millimetres; half an inch, as the holes are apart
constexpr double kHole = 4;

const QColor kDesk(150, 155, 162);
const QColor kStripe(238, 246, 240);
const QColor kEdge(110, 115, 120);
const QColor kPerforation(185, 190, 195);

}  // namespace

PreviewPages::PreviewPages(const PageDocument& document, bool striped, bool pinFeedStrips)
    : m_document(document), m_striped(striped), m_pinFeedStrips(pinFeedStrips) {
    setObjectName("pages");
    setFocusPolicy(Qt::StrongFocus);
    viewport()->setAutoFillBackground(false);
    verticalScrollBar()->setSingleStep(40);
    horizontalScrollBar()->setSingleStep(40);
}

double PreviewPages::pixelsPerMillimetre() const {
    return m_zoom / 100.0 * logicalDpiX() / 25.4;
}

QSize PreviewPages::pagePixels() const {
    QSizeF page = m_document.layout().pageSize();
    if (m_pinFeedStrips) page.rwidth() += 2 * kStripWidth;
    return (page * pixelsPerMillimetre()).toSize();
}

int PreviewPages::step() const {
    return pagePixels().height() + (m_pinFeedStrips ? 0 : kSpace);
}

int PreviewPages::pageTop(int page) const {
    return kSpace + page * step();
}

void PreviewPages::setZoom(int percent) {
    const double place = (verticalScrollBar()->value() - kSpace) / double(step());
    m_zoom = std::clamp(percent, kMinimumZoom, kMaximumZoom);
    updateScrollBars();
    verticalScrollBar()->setValue(qRound(kSpace + place * step()));
    viewport()->update();
    emit viewChanged();
}

void PreviewPages::setFit(Fit fit) {
    const int page = currentPage();
    const QSizeF natural = QSizeF(pagePixels()) * 100 / m_zoom;
    const double byWidth = (viewport()->width() - 2 * kSpace) / natural.width();
    const double byHeight = (viewport()->height() - 2 * kSpace) / natural.height();
    setZoom(int(100 * (fit == Fit::Width ? byWidth : std::min(byWidth, byHeight))));
    if (fit == Fit::Page) showPage(page);
}

int PreviewPages::currentPage() const {
    const int look = verticalScrollBar()->value() + std::min(viewport()->height(), step()) / 2;
    return std::clamp(look / step(), 0, m_document.pageCount() - 1);
}

void PreviewPages::showPage(int page) {
    verticalScrollBar()->setValue(pageTop(std::clamp(page, 0, m_document.pageCount() - 1)) - kSpace);
}

void PreviewPages::updateScrollBars() {
    const QSize visible = viewport()->size();
    const int bottom = pageTop(m_document.pageCount() - 1) + pagePixels().height() + kSpace;
    // The last page can come to the top like every other one.
    verticalScrollBar()->setRange(
        0, std::max(bottom - visible.height(), pageTop(m_document.pageCount() - 1) - kSpace));
    verticalScrollBar()->setPageStep(visible.height());
    horizontalScrollBar()->setRange(0, std::max(pagePixels().width() + 2 * kSpace - visible.width(), 0));
    horizontalScrollBar()->setPageStep(visible.width());
}

void PreviewPages::resizeEvent(QResizeEvent*) {
    updateScrollBars();
    emit viewChanged();
}

void PreviewPages::scrollContentsBy(int, int) {
    viewport()->update();
    emit viewChanged();
}

// A windowful on or back, but never past the top of a page: each page begins at the top of the window.
void PreviewPages::scrollOn(int direction) {
    QScrollBar& bar = *verticalScrollBar();
    const int from = bar.value();
    int to = from + direction * (viewport()->height() - kSpace);
    const int page = direction > 0 ? from / step() + 1 : (from - 1) / step();
    const int top = pageTop(page) - kSpace;
    if (direction > 0 ? to > top : to < top) to = top;
    bar.setValue(to);
}

void PreviewPages::keyPressEvent(QKeyEvent* event) {
    switch (event->key()) {
        case Qt::Key_PageDown:
            return scrollOn(1);
        case Qt::Key_PageUp:
            return scrollOn(-1);
        case Qt::Key_Home:
            return showPage(0);
        case Qt::Key_End:
            return showPage(m_document.pageCount() - 1);
        default:
            QAbstractScrollArea::keyPressEvent(event);
    }
}

void PreviewPages::wheelEvent(QWheelEvent* event) {
    if (event->modifiers() & Qt::ControlModifier)
        setZoom(m_zoom + (event->angleDelta().y() > 0 ? 10 : -10));
    else
        QAbstractScrollArea::wheelEvent(event);
}

void PreviewPages::paintEvent(QPaintEvent*) {
    QPainter painter(viewport());
    painter.fillRect(viewport()->rect(), kDesk);
    const int from = verticalScrollBar()->value();
    const QSize size = pagePixels();
    const int left =
        std::max((viewport()->width() - size.width()) / 2, kSpace) - horizontalScrollBar()->value();
    const int first = std::max((from - kSpace) / step(), 0);
    for (int page = first; page < m_document.pageCount() && pageTop(page) - from < viewport()->height();
         ++page) {
        const QRect sheet(QPoint(left, pageTop(page) - from), size);
        painter.save();
        painter.setClipRect(sheet.adjusted(0, 0, 1, 1));
        painter.translate(sheet.topLeft());
        painter.scale(pixelsPerMillimetre(), pixelsPerMillimetre());
        paintPaper(painter, sheet);
        drawPage(painter, m_document, page);
        painter.restore();
        painter.setPen(m_pinFeedStrips ? QPen(kPerforation, 1, Qt::DashLine) : QPen(kEdge));
        painter.drawRect(sheet);
    }
}

// Paints the empty sheet and leaves the painter at the corner of the page itself.
void PreviewPages::paintPaper(QPainter& painter, const QRect& sheet) const {
    const PageLayout& layout = m_document.layout();
    const QSizeF page = layout.pageSize();
    painter.fillRect(QRectF(QPointF(0, 0), QSizeF(sheet.size()) / pixelsPerMillimetre()), Qt::white);
    if (m_pinFeedStrips) {
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(QPen(kPerforation, 0));
        painter.setBrush(kDesk);
        for (double y = kStripWidth / 2; y < page.height(); y += kStripWidth)
            for (const double x : {kStripWidth / 2, page.width() + 1.5 * kStripWidth})
                painter.drawEllipse(QPointF(x, y), kHole / 2, kHole / 2);
        painter.setBrush(Qt::NoBrush);
        painter.setPen(QPen(kPerforation, 0, Qt::DashLine));
        for (const double x : {kStripWidth, page.width() + kStripWidth})
            painter.drawLine(QPointF(x, 0), QPointF(x, page.height()));
        painter.translate(kStripWidth, 0);
    }
    if (!m_striped) return;
    const QRectF grid = layout.gridArea();
    const double line = layout.cellSize().height();
    for (int i = 1; i < layout.lines; i += 2)
        painter.fillRect(QRectF(0, grid.top() + i * line, page.width(), line), kStripe);
}
