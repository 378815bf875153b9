// The ways out of a document that need no window: PDF, text file, printer.
// Paths are stored paths.
#pragma once

#include <QString>
#include <QStringList>

class PageDocument;
class QIODevice;
class QPainter;
class QPrinter;

// Draws one page with the painter's present transformation, one unit a millimetre.
void drawPage(QPainter& painter, const PageDocument& document, int page);

// PDF with selectable text and embedded fonts. The file appears only when it is complete: on false (no right
// to write there, disk full) an older file of that name is still as it was.
[[nodiscard]] bool writePdf(const PageDocument& document, const QString& path);

// What stands in cells, as plain text in code page 1252 with CR LF, pages one after the other without a gap;
// boxes and rules become "+", "-" and "|". Texts in a narrow pitch that pass their columns push the rest of
// the line to the right.
[[nodiscard]] bool writeTextFile(const PageDocument& document, const QString& path);
QString plainText(const PageDocument& document);

// The names of the installed printers, the default one first; empty on a machine without printers.
QStringList installedPrinters();

// Prints on the named printer, or on the default one. Pages count from 1; lastPage 0 means the last one.
struct PrintJob {
    QString printer;
    int firstPage = 1;
    int lastPage = 0;
    int copies = 1;
};
// False when there is no such printer or it refuses the document.
[[nodiscard]] bool printDocument(const PageDocument& document, const PrintJob& job = {});
