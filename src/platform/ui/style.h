// The look of the whole program: one style, one palette, one set of icons.
#pragma once

#include <QColor>
#include <QIcon>
#include <QSize>
#include <QString>

class QWidget;

// Called once, after the application object exists and before the first window opens. Further calls do
// nothing.
void applyStyle();

// An icon of the theme by its name, such as "document-new"; the names stand in /usr/share/icons/breeze.
QIcon icon(const QString& name);

// The colours that forms use beside the palette. Texts in them are readable on white and on a selected row.
namespace colors {
inline const QColor Mandatory{255, 247, 214};  // background of a field that must be filled
inline const QColor Green{0, 128, 0};
inline const QColor Blue{0, 0, 255};
inline const QColor Red{255, 0, 0};
inline const QColor Purple{128, 0, 128};
}  // namespace colors

// Tints the background of a field that must be filled, or takes the tint away.
void setMandatory(QWidget& field, bool mandatory = true);

// The size of an entry field for so many characters, with room for the buttons inside it.
QSize fieldSize(const QWidget& field, int characters);
