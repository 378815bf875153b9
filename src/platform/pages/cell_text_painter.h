// Draws texts in character cells.
#pragma once

#include <QPen>

#include "platform/pages/page_document.h"

class QPainter;

void drawCellTexts(QPainter& painter, const PageLayout& layout, const std::vector<Page::CellText>& texts);

// The width of frames, rules and underlines in cells, in millimetres.
constexpr double kCellPenWidth = 0.25;

// A pen for painters in millimetres. On a screen a thin line is one pixel wide everywhere, not one here and
// two there.
QPen thinPen(const QPainter& painter, double width, const QColor& colour = Qt::black);
