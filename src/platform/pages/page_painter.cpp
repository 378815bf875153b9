// Draws the pages of a document; preview, printer and PDF all come through here.
#include <QGlyphRun>
#include <QPainter>
#include <QRawFont>
#include <QtMath>

#include "platform/pages/page_document.h"
#include "platform/pages/page_output.h"

namespace {

constexpr double kCellPenWidth = 0.25;

// Letters stand this wide for their height in Liberation Mono.
constexpr double kLetterWidth = 1229.0 / 2048;

// How far letters may be squeezed or widened to fill their cells before they get lower or stand apart.
constexpr double kNarrowest = 0.8;
constexpr double kWidest = 1.1;

// On a screen a thin line is one pixel wide everywhere, not one here and two there.
QPen linePen(const QPainter& painter, double width, const QColor& colour = Qt::black) {
    const double pixels =
        width * std::hypot(painter.deviceTransform().m11(), painter.deviceTransform().m12());
    return {colour, pixels < 1.5 ? 0 : width, Qt::SolidLine, Qt::FlatCap, Qt::MiterJoin};
}

// The look of the letters of one style set: where a letter goes follows from its column alone, so columns
// line up whatever the pitch.
struct Letters {
    double advance;   // from letter to letter, millimetres
    double height;    // em, millimetres
    double width;     // horizontal stretch of the letters
    double baseLine;  // below the top of the line
};

Letters lettersFor(CellStyles styles, const PageLayout& layout) {
    const QSizeF cell = layout.cellSize();
    Letters letters;
    letters.advance = cell.width() * cellsPerLetter(styles, layout.pitch);
    const double expansion = styles & CellStyle::Expanded ? 2 : 1;
    const double fitting =
        letters.advance / expansion / kLetterWidth;  // em whose letters fill the cell unstretched
    letters.height = std::min(cell.height(), fitting / kNarrowest);
    letters.width = std::min(fitting / letters.height, kWidest) * expansion;
    letters.baseLine = cell.height() / 2 + 0.31 * letters.height;
    return letters;
}

QRawFont cellFont(CellStyles styles) {
    const PageFont font{.family = PageFont::Family::Mono,
                        .bold = styles.testFlag(CellStyle::Bold),
                        .italic = styles.testFlag(CellStyle::Italic)};
    return QRawFont::fromFont(unscaledFont(font));
}

// Draws the cell texts of a page in runs: neighbours of one style are one run.
class CellTextPainter {
  public:
    CellTextPainter(QPainter& painter, const PageLayout& layout)
        : m_painter(painter), m_layout(layout), m_grid(layout.gridArea()), m_cell(layout.cellSize()) {}

    void draw(const std::vector<Page::CellText>& texts) {
        for (const Page::CellText& text : texts) {
            if (text.styles != m_styles || m_font.familyName().isEmpty()) start(text.styles);
            add(text);
        }
        flush();
    }

  private:
    void start(CellStyles styles) {
        flush();
        m_styles = styles;
        m_letters = lettersFor(styles, m_layout);
        m_font = cellFont(styles);
        m_scale = m_letters.height / kUnscaledFontPixels;
        m_unknown = m_font.glyphIndexesForString("?").value(0);
    }

    void add(const Page::CellText& text) {
        const QList<quint32> glyphs = m_font.glyphIndexesForString(text.text);
        const double x = m_grid.left() + (text.column - 1) * m_cell.width();
        const double y = m_grid.top() + (text.line - 1) * m_cell.height() + m_letters.baseLine;
        // Letters that are narrower than their cell stand in its middle.
        const double inset = (m_letters.advance - kLetterWidth * m_letters.height * m_letters.width) / 2;
        for (int i = 0; i < glyphs.size(); ++i) {
            if (text.text[i] == ' ') continue;
            m_glyphs += glyphs[i] ? glyphs[i] : m_unknown;
            m_positions +=
                QPointF((x + inset + i * m_letters.advance) / (m_scale * m_letters.width), y / m_scale);
        }
        if (text.styles & CellStyle::Underline) {
            const double below = y + 0.12 * m_letters.height;
            m_underlines += QLineF(x, below, x + glyphs.size() * m_letters.advance, below);
        }
    }

    void flush() {
        if (!m_glyphs.isEmpty()) {
            QGlyphRun run;
            run.setRawFont(m_font);
            run.setGlyphIndexes(m_glyphs);
            run.setPositions(m_positions);
            m_painter.save();
            m_painter.setPen(Qt::black);
            m_painter.scale(m_scale * m_letters.width, m_scale);
            m_painter.drawGlyphRun({}, run);
            m_painter.restore();
        }
        if (!m_underlines.isEmpty()) {
            m_painter.setPen(linePen(m_painter, kCellPenWidth));
            m_painter.drawLines(m_underlines);
        }
        m_glyphs.clear();
        m_positions.clear();
        m_underlines.clear();
    }

    QPainter& m_painter;
    const PageLayout& m_layout;
    QRectF m_grid;
    QSizeF m_cell;

    CellStyles m_styles;
    Letters m_letters{};
    QRawFont m_font;
    double m_scale = 1;
    quint32 m_unknown = 0;
    QList<quint32> m_glyphs;
    QList<QPointF> m_positions;
    QList<QLineF> m_underlines;
};

// Draws each kind of drawing in millimetres.
class DrawingPainter {
  public:
    DrawingPainter(QPainter& painter, const PageLayout& layout, const Page& page)
        : m_painter(painter),
          m_layout(layout),
          m_page(page),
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
        m_painter.setBrush(box.fill);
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
        m_painter.setPen(linePen(m_painter, kCellPenWidth));
        if (frame.lastLine == frame.line) {
            const QRectF letters(corner(frame.line, frame.column),
                                 corner(frame.line + 1, frame.lastColumn + 1));
            const double side = m_cell.width() * 0.4;
            m_painter.drawRect(letters.adjusted(-side, 0, side, 0));
            return;
        }
        border(frame.line, frame);
        if (frame.lastLine == 0) return;
        border(frame.lastLine, frame);
        for (const int column : {frame.column, frame.lastColumn})
            m_painter.drawLine(middle(frame.line, column), middle(frame.lastLine, column));
    }

  private:
    QPen qtPen(const PagePen& pen) const {
        if (pen.width <= 0) return Qt::NoPen;
        QPen result = linePen(m_painter, pen.width, pen.colour);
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
        for (const Page::CellText& text : m_page.cellTexts()) {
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
    const Page& m_page;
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
    DrawingPainter drawings(painter, layout, page);
    if (!page.watermarkText().isEmpty()) drawings(watermark(page.watermarkText(), layout.pageSize()));
    for (const Page::Drawing& drawing : page.drawings()) std::visit(drawings, drawing);
    CellTextPainter(painter, layout).draw(page.cellTexts());
    painter.restore();
}
