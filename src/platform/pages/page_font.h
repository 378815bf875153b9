// Fonts of texts that are placed in millimetres, and what such texts measure.
#pragma once

#include <QColor>
#include <QFont>
#include <QStringList>

struct PageFont {
    enum class Family { Sans, Serif, Mono };  // metric twins of Arial, Times New Roman and Courier New

    double points = 10;
    Family family = Family::Sans;
    bool bold = false;
    bool italic = false;
    bool underline = false;
    QColor colour = Qt::black;
};

// Width in millimetres; the same on every output.
double textWidth(const QString& text, const PageFont& font);

// From one base line to the next, in millimetres.
double lineHeight(const PageFont& font);

// Breaks a text at blanks and line ends into lines no wider than `width` millimetres; a longer word is cut.
QStringList wrapText(const QString& text, const PageFont& font, double width);

// For those who paint texts: the font at a fixed size, exact in its widths, and the factor that makes its
// pixels millimetres.
constexpr int kUnscaledFontPixels = 100;
QFont unscaledFont(const PageFont& font);
double fontScale(const PageFont& font);
