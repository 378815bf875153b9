// A document of pages, built once and shown anywhere: preview, printer, PDF and text file draw the same
// model.
//
//     PageDocument document("Tabela de Estados", layout);
//     Page& page = document.addPage();
//     page.write(1, 1, "SP", CellStyle::Bold);               // character cells: line and column, both from 1
//     page.text({4, 21}, "São Paulo", PageFont{.points = 8});  // drawn: millimetres from the top left corner
//
// Nothing here needs a printer, a window or a file. See page_output.h and preview_window.h for the ways out.
#pragma once

#include <QFlags>
#include <QImage>
#include <QPainterPath>
#include <QPointF>
#include <QRectF>
#include <QString>
#include <deque>
#include <memory>
#include <string>
#include <variant>
#include <vector>

#include "platform/pages/page_font.h"
#include "platform/pages/page_layout.h"

// How a text in cells looks. A text with a pitch of its own (Normal is 10 to the inch) starts at its column
// and runs on in that pitch; without one it keeps to the columns of the page. Expanded letters are twice as
// wide.
enum class CellStyle {
    Bold = 0x01,
    Italic = 0x02,
    Underline = 0x04,
    Expanded = 0x08,
    Normal = 0x10,
    Cpi12 = 0x20,
    Cpi15 = 0x40,
    Cpi17 = 0x80,
    Cpi20 = 0x100,
};
Q_DECLARE_FLAGS(CellStyles, CellStyle)
Q_DECLARE_OPERATORS_FOR_FLAGS(CellStyles)

// The width of one letter in columns of the page.
double cellsPerLetter(CellStyles styles, Pitch pagePitch);

// The line of boxes and rules. Width in millimetres.
struct PagePen {
    double width = 0.2;
    QColor colour = Qt::black;
    bool dashed = false;
};

class PageStore;
enum class BarcodeKind { Code128, Interleaved2of5, Ean, QrCode };

class Page {
  public:
    explicit Page(bool accents) : m_accents(accents) {}

    // --- Character cells: lines and columns count from 1 and are those of the layout ---

    // Later texts stand over earlier ones, none is cut. Control characters become blanks.
    void write(int line, int column, const QString& text, CellStyles styles = {});
    void writeAscii(int line, int column, std::string_view letters,
                    CellStyles styles = {});  // such as numbers

    // A frame whose borders run through the middle of the named lines and columns; text that stands on a
    // border interrupts it.
    void cellBox(int line, int column, int lastLine, int lastColumn);

    // A horizontal rule through the middle of a line, interrupted by text like the border of a box.
    void cellRule(int line, int column, int lastColumn);

    // One row of a ruled form, a sign for each cell: "abcd" are the corners of a frame from the top left one
    // clockwise, "tv<>" where a rule meets its upper, lower, left and right border, "+" where two rules
    // cross, "-" and "i" the rules themselves. Rows below each other join; other signs leave their cell
    // blank.
    void cellRules(int line, int column, const QString& signs);

    // A picture whose top left corner is that of a cell, within `size` millimetres; it keeps its proportions.
    void cellPicture(int line, int column, const QImage& picture, QSizeF size);

    // --- Drawn: millimetres from the top left corner of the page ---

    // `position` is on the base line. The text starts there (Qt::AlignLeft), ends there (Qt::AlignRight) or
    // has its middle there (Qt::AlignHCenter). `rotation` turns it around that point, in degrees against the
    // clock.
    void text(QPointF position, const QString& text, const PageFont& font = {},
              Qt::Alignment alignment = Qt::AlignLeft, double rotation = 0);

    // Wrapped text inside an area, aligned both ways. Lines that would pass the bottom are left out; returns
    // how many of the text's lines were placed (compare with wrapText() to continue elsewhere).
    int textBlock(const QRectF& area, const QString& text, const PageFont& font = {},
                  Qt::Alignment alignment = Qt::AlignLeft | Qt::AlignTop);

    void line(QPointF from, QPointF to, const PagePen& pen = {});
    void box(const QRectF& area, const PagePen& pen = {}, const QColor& fill = Qt::transparent);

    // Centred in the area with its own proportions, or stretched over all of it (Qt::IgnoreAspectRatio).
    // Read JPEG, PNG and BMP files with QImage; a null picture draws nothing.
    void picture(const QRectF& area, const QImage& picture, Qt::AspectRatioMode mode = Qt::KeepAspectRatio);

    // Bars fill the area (a QR code stays square, centred); leave white space around it. The digits below a
    // bar code are the caller's text. False when the text cannot be written in this kind of code: then
    // nothing is drawn.
    [[nodiscard]] bool barcode(const QRectF& area, BarcodeKind kind, const QString& text);

    // Large pale letters across the page, behind everything else.
    void watermark(const QString& text);

    // --- What the outputs read ---

    struct CellText {
        int line;
        int column;
        CellStyles styles;
        QString text;
    };
    struct CellFrame {  // a rule has lastLine 0
        int line;
        int column;
        int lastLine;
        int lastColumn;
    };
    struct CellRules {
        int line;
        int column;
        QString signs;
    };
    struct CellPicture {
        int line;
        int column;
        QSizeF size;
        QImage picture;
    };
    struct Text {
        QPointF position;
        QString text;
        PageFont font;
        Qt::Alignment alignment;
        double rotation;
    };
    struct Line {
        QPointF from;
        QPointF to;
        PagePen pen;
    };
    struct Box {
        QRectF area;
        PagePen pen;
        QColor fill;
    };
    struct Picture {
        QRectF area;
        QImage picture;
    };
    struct Bars {
        QRectF area;
        QPainterPath modules;
    };
    using Drawing = std::variant<Text, Line, Box, Picture, Bars, CellFrame, CellRules, CellPicture>;

    // As they were written; unpacked by each call.
    std::vector<CellText> cellTexts() const;
    std::vector<Drawing> drawings() const;
    const QString& watermarkText() const { return m_watermark; }

  private:
    friend class PageDocument;
    void putInto(PageStore& store);
    void add(int line, int column, std::string_view utf8, int letters, CellStyles styles);

    bool m_accents;
    // A long listing has millions of cell texts: they are packed.
    std::string m_cells;
    struct {
        size_t head = 0;  // of the last text's line in m_cells
        int line = 0, column = 0;
        CellStyles styles;
    } m_end;  // where the last text has ended
    std::vector<Drawing> m_drawings;
    QString m_watermark;
    // Has what stood on the page when the next one was begun; null: all is here.
    const PageStore* m_store = nullptr;
    qint64 m_placeInStore = 0;
};

class PageDocument {
  public:
    // The title names the document in windows, print queues and PDF properties, and proposes its file name.
    explicit PageDocument(const QString& title = {}, const PageLayout& layout = {});

    const QString& title() const { return m_title; }
    const PageLayout& layout() const { return m_layout; }

    // Pages stay where they are: a reference holds as long as the document.
    Page& addPage();
    Page& page(int index) { return m_pages.at(index); }
    const Page& page(int index) const { return m_pages.at(index); }
    int pageCount() const { return int(m_pages.size()); }

  private:
    QString m_title;
    PageLayout m_layout;
    std::shared_ptr<PageStore> m_store;
    std::deque<Page> m_pages;
};
