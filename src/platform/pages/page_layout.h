// The paper of a document and the grid of character cells on it.
#pragma once

#include <QRectF>

// Characters to an inch.
enum class Pitch { Cpi10 = 10, Cpi12 = 12, Cpi15 = 15, Cpi17 = 17, Cpi20 = 20 };

// Set before the first page; one document has one layout.
//
// The grid keeps its natural size (columns / pitch by lines / linesPerInch inches) and stands centred across
// the sheet, from the top. A grid that is too wide or too long for the sheet is drawn smaller until it fits,
// in each direction by itself, so no line or column is ever lost.
struct PageLayout {
    int columns = 80;
    int lines = 66;
    Pitch pitch = Pitch::Cpi10;
    int linesPerInch = 6;  // 6 or 8

    QSizeF paper{210, 297};  // millimetres, upright; A4
    bool landscape = false;  // turns the paper
    bool continuous =
        false;            // fan-fold paper: the page is exactly as large as its grid, `paper` does not count
    bool accents = true;  // false: cell texts are written without accents, for printers that have none

    // The page as it is read, in millimetres.
    QSizeF pageSize() const;
    // The place of the whole grid on it.
    QRectF gridArea() const;
    // One cell of the base pitch, after fitting.
    QSizeF cellSize() const;
};
