// The ways out of a document that need no window: PDF, text file, printer.
// Paths are stored paths.
#pragma once

#include <QString>
#include <QStringList>
#include <functional>

class PageDocument;
class QPainter;
class QPrinter;

// Draws one page with the painter's present transformation, one unit a millimetre.
void drawPage(QPainter& painter, const PageDocument& document, int page);

// Called before each page with how many are out, and of how many. False stops the output, which then fails.
using PageWatch = std::function<bool(int done, int pages)>;

// PDF with selectable text and embedded fonts. The file appears only when it is complete: on false (no right
// to write there, disk full) an older file of that name is still as it was.
[[nodiscard]] bool writePdf(const PageDocument& document, const QString& path, const PageWatch& watch = {});

// What stands in cells, as plain text in code page 1252 with CR LF, pages one after the other without a gap;
// boxes and rules become "+", "-" and "|". Texts in a narrow pitch that pass their columns push the rest of
// the line to the right.
[[nodiscard]] bool writeTextFile(const PageDocument& document, const QString& path);
QString plainText(const PageDocument& document);

// The names of the installed printers in the system's order; empty on a machine without printers.
QStringList installedPrinters();
// Where jobs go that name no printer: what was chosen in this run, or else the system's default; may be
// empty.
QString defaultPrinter();
void setDefaultPrinter(const QString& name);

// Prints all pages on the named printer, or on the default one. False when there is no such printer or it
// refuses the document. After a stop, a print system that cannot take a job back prints the pages it has.
[[nodiscard]] bool printDocument(const PageDocument& document, const QString& printerName = {},
                                 const PageWatch& watch = {});

// For printers that the user sets up himself: first gives the printer the document's paper and name, then,
// after the print dialog, prints the pages chosen in it. A page larger than the chosen paper is made smaller.
void preparePrinter(QPrinter& printer, const PageDocument& document);
[[nodiscard]] bool printDocument(const PageDocument& document, QPrinter& printer,
                                 const PageWatch& watch = {});
