// Draws the pages of a document; preview, printer and PDF all come through here.
#include <QPainter>
#include <QtMath>

#include "platform/pages/cell_text_painter.h"
#include "platform/pages/page_document.h"
#include "platform/pages/page_output.h"

namespace {

// Draws each kind of drawing in millimetres.
class DrawingPainter {
  public:
    DrawingPainter(QPainter& painter, const PageLayout& layout, const std::vector<Page::CellText>& texts)
        : m_painter(painter),
          m_layout(layout),
          m_texts(texts),
          m_grid(layout.gridArea()),
          m_cell(layout.cellSize()) {}

    void operator()(const Page::Text& text) {
        const double scale = fontScale(text.font);
        const double width = textWidth(text.text, text.font) / scale;
        double start = 0;
        if (text.alignment & Qt::AlignRight) start = -width;
        if (text.alignment & Qt::AlignHCenter) start = -width / 2;
        m_painter.save();
        m_painter.setFont(unscaledFont(text.font));
        m_painter.setPen(text.font.colour);
        m_painter.translate(text.position);
        m_painter.rotate(-text.rotation);
        m_painter.scale(scale, scale);
        m_painter.drawText(QPointF(start, 0), text.text);
        m_painter.restore();
    }

    void operator()(const Page::Line& line) {
        m_painter.setPen(qtPen(line.pen));
        m_painter.drawLine(line.from, line.to);
    }

    void operator()(const Page::Box& box) {
        m_painter.setPen(qtPen(box.pen));
        // A transparent brush would cost a PDF its plain drawing.
        m_painter.setBrush(box.fill.alpha() > 0 ? QBrush(box.fill) : QBrush(Qt::NoBrush));
        m_painter.drawRect(box.area);
        m_painter.setBrush(Qt::NoBrush);
    }

    void operator()(const Page::Picture& picture) { m_painter.drawImage(picture.area, picture.picture); }

    void operator()(const Page::Bars& bars) {
        const QRectF modules = bars.modules.boundingRect();
        m_painter.save();
        m_painter.translate(bars.area.topLeft());
        m_painter.scale(bars.area.width() / modules.right(), bars.area.height() / modules.bottom());
        m_painter.fillPath(bars.modules, Qt::black);
        m_painter.restore();
    }

    void operator()(const Page::CellPicture& picture) {
        // A grid that was made smaller to fit its sheet takes its pictures along.
        const double shrink =
            std::min(m_cell.width() * int(m_layout.pitch), m_cell.height() * m_layout.linesPerInch) / 25.4;
        const QSizeF size = QSizeF(picture.picture.size()).scaled(picture.size * shrink, Qt::KeepAspectRatio);
        m_painter.drawImage(QRectF(corner(picture.line, picture.column), size), picture.picture);
    }

    void operator()(const Page::CellFrame& frame) {
        m_painter.setPen(thinPen(m_painter, kCellPenWidth));
        border(frame.line, frame);
        if (frame.lastLine == 0) return;
        border(frame.lastLine, frame);
        for (const int column : {frame.column, frame.lastColumn})
            m_painter.drawLine(middle(frame.line, column), middle(frame.lastLine, column));
    }

    void operator()(const Page::CellRules& rules) {
        // Which halves of a cell's middle lines a sign has.
        static const QString withLeft = "bctv>+-", withRight = "adtv<+-", withUpper = "cdv<>+i",
                             withLower = "abt<>+i";
        m_painter.setPen(thinPen(m_painter, kCellPenWidth));
        for (int i = 0; i < rules.signs.size(); ++i) {
            const QChar sign = rules.signs[i];
            const int column = rules.column + i;
            const QPointF centre = middle(rules.line, column), half(m_cell.width() / 2, 0),
                          down(0, m_cell.height() / 2);
            const bool left = withLeft.contains(sign), right = withRight.contains(sign);
            if (left || right)
                m_painter.drawLine(left ? centre - half : centre, right ? centre + half : centre);
            const bool upper = withUpper.contains(sign), lower = withLower.contains(sign);
            if (upper || lower)
                m_painter.drawLine(upper ? centre - down : centre, lower ? centre + down : centre);
        }
    }

  private:
    QPen qtPen(const PagePen& pen) const {
        if (pen.width <= 0) return Qt::NoPen;
        QPen result = thinPen(m_painter, pen.width, pen.colour);
        if (pen.dashed) result.setStyle(Qt::DashLine);
        return result;
    }

    QPointF corner(double line, double column) const {
        return {m_grid.left() + (column - 1) * m_cell.width(), m_grid.top() + (line - 1) * m_cell.height()};
    }
    QPointF middle(int line, int column) const { return corner(line + 0.5, column + 0.5); }

    // A horizontal border, which leaves out the texts that stand on its line.
    void border(int line, const Page::CellFrame& frame) {
        double from = middle(line, frame.column).x();
        const double to = middle(line, frame.lastColumn).x();
        const double y = middle(line, 1).y();
        for (const auto& [left, right] : textSpans(line)) {
            if (left > from) m_painter.drawLine(QPointF(from, y), QPointF(std::min(left, to), y));
            from = std::max(from, right);
            if (from >= to) return;
        }
        m_painter.drawLine(QPointF(from, y), QPointF(to, y));
    }

    // Where letters stand on a line, from left to right, with half a cell of air around them.
    std::vector<std::pair<double, double>> textSpans(int line) const {
        std::vector<std::pair<double, double>> spans;
        for (const Page::CellText& text : m_texts) {
            const QString letters = text.text.trimmed();
            if (text.line != line || letters.isEmpty()) continue;
            const double advance = cellsPerLetter(text.styles, m_layout.pitch);
            const double first = text.column + text.text.indexOf(letters) * advance;
            spans.emplace_back(corner(line, first - 0.5).x(),
                               corner(line, first + letters.size() * advance + 0.5).x());
        }
        std::sort(spans.begin(), spans.end());
        return spans;
    }

    QPainter& m_painter;
    const PageLayout& m_layout;
    const std::vector<Page::CellText>& m_texts;
    QRectF m_grid;
    QSizeF m_cell;
};

// Pale letters along the diagonal of the page, as large as it allows.
Page::Text watermark(const QString& text, QSizeF page) {
    PageFont font{.points = 100, .bold = true, .colour = QColor(225, 225, 225)};
    const double diagonal = std::hypot(page.width(), page.height());
    font.points *= std::min(1.0, 0.7 * diagonal / textWidth(text, font));
    const double angle = std::atan2(page.height(), page.width());
    // The middle of the letters, not their base line, goes through the middle of the page.
    const double below = font.points * 25.4 / 72 * 0.35;
    const QPointF middle(page.width() / 2 + below * std::sin(angle),
                         page.height() / 2 + below * std::cos(angle));
    return {middle, text, font, Qt::AlignHCenter, qRadiansToDegrees(angle)};
}

}  // namespace

void drawPage(QPainter& painter, const PageDocument& document, int index) {
    const PageLayout& layout = document.layout();
    const Page& page = document.page(index);
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing, false);  // thin lines stay crisp; letters are smooth anyway
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    const std::vector<Page::CellText> texts = page.cellTexts();
    DrawingPainter drawings(painter, layout, texts);
    if (!page.watermarkText().isEmpty()) drawings(watermark(page.watermarkText(), layout.pageSize()));
    for (const Page::Drawing& drawing : page.drawings()) std::visit(drawings, drawing);
    drawCellTexts(painter, layout, texts);
    painter.restore();
}
