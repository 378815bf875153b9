#include "reports_commercial/analysis/diagram.h"

#include <QPainter>
#include <cmath>

#include "framework/text/numbers.h"

namespace {

constexpr double kMargin = 16, kLegendHeight = 52, kGap = 8, kTextHeight = 16;
const QColor kInk(40, 48, 60), kAxis(120, 130, 145), kGrid(208, 215, 225), kWall(238, 242, 247);

// 1, 2 or 5 times a power of ten, and at least a cent.
double roundStep(double least) {
    const double power = std::pow(10, std::floor(std::log10(std::max(least, 0.01))));
    for (double factor : {1, 2, 5})
        if (factor * power >= least) return factor * power;
    return 10 * power;
}

QColor paler(const QColor& colour, float white) {
    const auto mixed = [white](float part) { return part + (1 - part) * white; };
    return QColor::fromRgbF(mixed(colour.redF()), mixed(colour.greenF()), mixed(colour.blueF()));
}

class DiagramPainter {
  public:
    DiagramPainter(QPainter& painter, QSizeF size, const Diagram& diagram)
        : m_painter(painter), m_area({}, size), m_diagram(diagram), m_axis(valueAxisOf(diagram)) {}

    void paint() {
        m_painter.setRenderHints(QPainter::Antialiasing | QPainter::TextAntialiasing);
        paintBackground();
        paintLegend();
        setFont(12, false);
        layOut();
        zoom();
        paintWalls();
        paintValueAxis();
        if (m_diagram.hasBottomAxis) paintLabels();
        if (m_diagram.kind == Diagram::Bars) return paintBars();
        for (qsizetype series = m_diagram.series.size() - 1; series >= 0; --series) paintCurve(series);
    }

  private:
    void setFont(int pixels, bool isBold) {
        QFont font = m_painter.font();
        font.setPixelSize(pixels);
        font.setBold(isBold);
        font.setHintingPreference(QFont::PreferNoHinting);  // the same widths at every scale
        m_painter.setFont(font);
    }
    double widthOf(const QString& text) const {
        return QFontMetricsF(m_painter.font()).horizontalAdvance(text);
    }
    void write(QPointF anchor, Qt::Alignment side, const QString& text) {
        m_painter.setPen(kInk);
        m_painter.drawText(QRectF(anchor, QSizeF()), int(side | Qt::AlignVCenter) | Qt::TextDontClip, text);
    }
    void fill(const QPolygonF& shape, const QBrush& brush, const QColor& outline) {
        m_painter.setPen(QPen(outline, 0.8, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
        m_painter.setBrush(brush);
        m_painter.drawPolygon(shape);
    }
    // What an edge covers on its way back.
    static QPolygonF swept(QPointF from, QPointF to, QPointF depth) {
        return {from, to, to + depth, from + depth};
    }
    QBrush shaded(const QColor& colour) const {
        QLinearGradient shade(m_plot.topLeft(), m_plot.bottomLeft());
        shade.setStops({{0, paler(colour, 0.52f)}, {1, paler(colour, 0.28f)}});
        return shade;
    }

    double slot() const { return m_plot.width() / double(m_diagram.labels.size()); }
    double xOf(qsizetype point) const { return m_plot.left() + (double(point) + 0.5) * slot(); }
    double yOf(double value) const {
        return m_plot.bottom() - std::max(value, 0.0) / m_axis.top * m_plot.height();
    }
    QString axisText(double value) const {
        return TRANSF(value, m_axis.step < 1 ? "@T 999,999.99" : "@T 999,999,999,999,999");
    }

    void layOut() {
        const double depth = m_diagram.is3D ? m_area.height() * m_diagram.depth / 350 : 0;
        m_depth = {depth, -0.7 * depth};
        const double left = m_diagram.hasLeftAxis ? widthOf(axisText(m_axis.top)) + kGap : 0;
        m_plot =
            m_area.adjusted(kMargin + left, kLegendHeight + kGap - m_depth.y(), -kMargin - depth, -kMargin);
        if (!m_diagram.hasBottomAxis) return;
        double widest = 0;
        for (const QString& label : m_diagram.labels) widest = std::max(widest, widthOf(label));
        m_areLabelsTurned = widest + kGap > slot();
        m_plot.setBottom(m_plot.bottom() - kTextHeight - (m_areLabelsTurned ? 0.71 * widest : 0));
    }

    void zoom() {
        m_painter.setClipRect(m_area.adjusted(1, kLegendHeight, -1, -1));
        if (!m_diagram.is3D) return;
        const double scale = std::max(m_diagram.zoom, 1) / 100.0;
        m_painter.translate(m_plot.center());
        m_painter.scale(scale, scale);
        m_painter.translate(-m_plot.center());
    }

    void paintBackground() {
        QLinearGradient sky(m_area.bottomLeft(), m_area.topLeft());
        sky.setStops({{0, m_diagram.KCOREMBAIXO}, {1, m_diagram.KCOREMCIMA}});
        fill(m_area.adjusted(0.5, 0.5, -0.5, -0.5), sky, kAxis);
    }

    void paintLegend() {
        constexpr double kSwatch = 12, kPadding = 14;
        setFont(14, true);
        const auto entryWidth = [this](const DiagramSeries& series) {
            return kSwatch + kGap + widthOf(series.title) + kPadding;
        };
        QRectF box(0, 0, kPadding, 30);
        for (const DiagramSeries& series : m_diagram.series) box.setWidth(box.width() + entryWidth(series));
        box.moveCenter({m_area.center().x(), kLegendHeight / 2 + 2});
        m_painter.setPen(kGrid);
        m_painter.setBrush(Qt::white);
        m_painter.drawRoundedRect(box, 5, 5);
        QPointF place(box.left() + kPadding, box.center().y());
        for (const DiagramSeries& series : m_diagram.series) {
            fill(QRectF(place.x(), place.y() - kSwatch / 2, kSwatch, kSwatch), paler(series.colour, 0.25f),
                 series.colour.darker());
            write(place + QPointF(kSwatch + kGap, 0), Qt::AlignLeft, series.title);
            place.rx() += entryWidth(series);
        }
    }

    void paintWalls() {
        fill(m_plot.translated(m_depth), Qt::white, kGrid);
        fill(swept(m_plot.topLeft(), m_plot.bottomLeft(), m_depth), kWall, kAxis);
        fill(swept(m_plot.bottomLeft(), m_plot.bottomRight(), m_depth), kWall.darker(106), kAxis);
    }

    void paintValueAxis() {
        const int marks = int(m_axis.top / m_axis.step + 1e-6);
        const int every = int(std::ceil(kTextHeight / std::max(yOf(0) - yOf(m_axis.step), 1.0)));
        for (int mark = 0; mark <= marks; ++mark) {
            const QPointF front(m_plot.left(), yOf(mark * m_axis.step));
            m_painter.setPen(QPen(kGrid, 0.8));
            if (m_diagram.hasGrid && mark > 0)
                m_painter.drawPolyline(
                    QPolygonF{front, front + m_depth, front + m_depth + QPointF(m_plot.width(), 0)});
            if (m_diagram.hasLeftAxis && mark % every == 0)
                write(front - QPointF(kGap, 0), Qt::AlignRight, axisText(mark * m_axis.step));
        }
    }

    void paintLabels() {
        const int every = m_areLabelsTurned ? int(std::ceil(1.3 * kTextHeight / std::max(slot(), 0.1))) : 1;
        for (qsizetype point = 0; point < m_diagram.labels.size(); point += every) {
            m_painter.save();
            m_painter.translate(xOf(point), m_plot.bottom() + (m_areLabelsTurned ? kGap : kTextHeight - 2));
            if (m_areLabelsTurned) m_painter.rotate(-45);
            write({}, m_areLabelsTurned ? Qt::AlignRight : Qt::AlignHCenter, m_diagram.labels[point]);
            m_painter.restore();
        }
    }

    // From left to right, so that each covers the side of its neighbour.
    void paintBars() {
        const double count = double(m_diagram.series.size()), width = std::min(0.62 * slot(), 140.0) / count;
        for (qsizetype point = 0; point < m_diagram.labels.size(); ++point) {
            double left = xOf(point) - width * count / 2;
            for (const DiagramSeries& series : m_diagram.series) {
                const QRectF bar(QPointF(left, yOf(series.values[point])), QPointF(left + width, yOf(0)));
                const QColor edge = series.colour.darker(150);
                fill(swept(bar.topRight(), bar.bottomRight(), m_depth),
                     paler(series.colour, 0.3f).darker(140), edge);
                fill(swept(bar.topLeft(), bar.topRight(), m_depth), paler(series.colour, 0.7f), edge);
                fill(bar, shaded(series.colour), edge);
                left += width;
            }
        }
    }

    // Lines, points and areas: each series has its own layer of the depth.
    void paintCurve(qsizetype place) {
        const DiagramSeries& series = m_diagram.series[place];
        const QPointF depth = m_depth / double(m_diagram.series.size()), layer = depth * double(place);
        const QColor edge = series.colour.darker(150);
        QPolygonF curve;
        for (qsizetype point = 0; point < series.values.size(); ++point)
            curve << QPointF(xOf(point), yOf(series.values[point])) + layer;
        if (m_diagram.kind == Diagram::Points || curve.size() == 1)
            return paintDots(curve.translated(depth / 2), series.colour, 6.5);

        for (qsizetype point = 1; point < curve.size(); ++point)
            fill(swept(curve[point - 1], curve[point], depth), paler(series.colour, 0.7f), edge);
        if (m_diagram.kind == Diagram::Lines) {
            m_painter.setPen(QPen(series.colour, 2.5, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
            m_painter.drawPolyline(curve);
            return paintDots(curve, series.colour, 4);
        }
        const QPointF end(curve.last().x(), yOf(0) + layer.y()), start(curve.first().x(), end.y());
        fill(swept(curve.last(), end, depth), paler(series.colour, 0.3f).darker(140), edge);
        m_painter.setOpacity(m_diagram.series.size() > 1 ? 0.75 : 1);  // the one behind shows through
        fill(curve << end << start, shaded(series.colour), edge);
        m_painter.setOpacity(1);
    }

    void paintDots(const QPolygonF& places, const QColor& colour, double radius) {
        m_painter.setPen(QPen(Qt::white, 1.5));
        m_painter.setBrush(colour);
        for (const QPointF& place : places) m_painter.drawEllipse(place, radius, radius);
    }

    QPainter& m_painter;
    const QRectF m_area;
    const Diagram& m_diagram;
    const ValueAxis m_axis;
    QRectF m_plot;    // the front of the space in which the series stand
    QPointF m_depth;  // from there to the back wall
    bool m_areLabelsTurned = false;
};

}  // namespace

ValueAxis valueAxisOf(const Diagram& diagram) {
    double largest = 0;
    for (const DiagramSeries& series : diagram.series)
        for (double value : series.values) largest = std::max(largest, value);
    if (largest == 0) return {1, 1};
    const double step = roundStep(largest / (diagram.gridLines > 0 ? diagram.gridLines : 10));
    return {std::ceil(largest / step) * step, step};
}

void paintDiagram(QPainter& painter, QSizeF size, const Diagram& diagram) {
    painter.save();
    DiagramPainter(painter, size, diagram).paint();
    painter.restore();
}

QImage pictureOf(const Diagram& diagram, QSize size, int sharpness) {
    QImage picture(size * sharpness, QImage::Format_RGB32);
    picture.fill(Qt::white);
    QPainter painter(&picture);
    painter.scale(sharpness, sharpness);
    paintDiagram(painter, size, diagram);
    painter.end();
    return picture;
}
