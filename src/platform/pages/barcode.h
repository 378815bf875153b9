// The bars of a bar code, without a place or size.
#pragma once

#include <QPainterPath>
#include <QString>

enum class BarcodeKind;

// The dark modules, each one unit wide; one unit high for bar codes, square for QR codes. Starts at (0, 0).
// Empty when the text cannot be written in this kind of code.
QPainterPath barcodeModules(BarcodeKind kind, const QString& text);
