#include "platform/pages/cell_text_painter.h"

#include <QGlyphRun>
#include <QPainter>
#include <QRawFont>

namespace {

// Letters stand this wide for their height in Liberation Mono.
constexpr double kLetterWidth = 1229.0 / 2048;

// How far letters may be squeezed or widened to fill their cells before they get lower or stand apart.
constexpr double kNarrowest = 0.8;
constexpr double kWidest = 1.1;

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
            if (text.styles != m_styles) start(text.styles);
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
            m_painter.setPen(thinPen(m_painter, kCellPenWidth));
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

    std::optional<CellStyles> m_styles;
    Letters m_letters{};
    QRawFont m_font;
    double m_scale = 1;
    quint32 m_unknown = 0;
    QList<quint32> m_glyphs;
    QList<QPointF> m_positions;
    QList<QLineF> m_underlines;
};

}  // namespace

void drawCellTexts(QPainter& painter, const PageLayout& layout, const std::vector<Page::CellText>& texts) {
    CellTextPainter(painter, layout).draw(texts);
}

QPen thinPen(const QPainter& painter, double width, const QColor& colour) {
    const double pixels =
        width * std::hypot(painter.deviceTransform().m11(), painter.deviceTransform().m12());
    return {colour, pixels < 1.5 ? 0 : width, Qt::SolidLine, Qt::FlatCap, Qt::MiterJoin};
}
