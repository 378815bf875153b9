// Labels that tell something by their colour too.
#pragma once

#include <QWidget>

inline void setTextColor(QWidget& label, const QColor& color) {
    QPalette palette = label.palette();
    palette.setColor(QPalette::WindowText, color);
    label.setPalette(palette);
}
