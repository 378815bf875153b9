// A diagram as a value, and its picture. Window, printer and file all show the same drawing.
#pragma once

#include <QColor>
#include <QImage>
#include <QStringList>

class QPainter;

struct DiagramSeries {
    QString title;
    QColor colour;
    QList<double> values;  // one for each label
};

struct Diagram {
    enum Kind { Bars, Lines, Points, Area };

    QStringList labels;
    QList<DiagramSeries> series;

    Kind kind = Bars;
    bool is3D = true;
    int depth = 15, zoom = 98;  // percentages; they count only in 3D
    bool hasGrid = true;
    int gridLines = 12;  // 0: as many as give round numbers
    bool hasLeftAxis = true, hasBottomAxis = true;
    QColor KCOREMBAIXO{166, 202, 240}, KCOREMCIMA = Qt::white;  // the background, from its foot to its top
};

// The left axis goes from 0 to `top`, with a mark at every `step`. Both are above 0.
struct ValueAxis {
    double top, step;
};
ValueAxis valueAxisOf(const Diagram& diagram);

void paintDiagram(QPainter& painter, QSizeF size, const Diagram& diagram);
// As it looks in a view of this size, with `sharpness` dots to each of the view's.
QImage pictureOf(const Diagram& diagram, QSize size, int sharpness);
