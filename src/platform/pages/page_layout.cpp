#include "platform/pages/page_layout.h"

#include <algorithm>

namespace {

constexpr double kInch = 25.4;

// What printers leave white at the edges of a sheet.
constexpr double kSideMargin = 5;
constexpr double kTopMargin = 8;

QSizeF naturalGrid(const PageLayout& layout) {
    return {layout.columns * kInch / int(layout.pitch), layout.lines * kInch / layout.linesPerInch};
}

}  // namespace

QSizeF PageLayout::pageSize() const {
    if (continuous) return naturalGrid(*this);
    return landscape ? paper.transposed() : paper;
}

QRectF PageLayout::gridArea() const {
    const QSizeF natural = naturalGrid(*this);
    if (continuous) return {QPointF(0, 0), natural};
    const QSizeF page = pageSize();
    const double width = std::min(natural.width(), page.width() - 2 * kSideMargin);
    const double height = std::min(natural.height(), page.height() - 2 * kTopMargin);
    return {(page.width() - width) / 2, kTopMargin, width, height};
}

QSizeF PageLayout::cellSize() const {
    const QRectF grid = gridArea();
    return {grid.width() / columns, grid.height() / lines};
}
