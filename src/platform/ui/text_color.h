// Labels that tell something by their colour too.
#pragma once

#include <QLabel>

inline void setTextColor(QLabel& label, const QColor& color) {
    QPalette palette = label.palette();
    palette.setColor(QPalette::WindowText, color);
    label.setPalette(palette);
}
