#include "platform/ui/picture_box.h"

#include <QMouseEvent>
#include <QPainter>

PictureBox::PictureBox(QSize proposed) : m_proposed(proposed) {
    setFrameStyle(QFrame::StyledPanel | QFrame::Sunken);
    setMinimumSize(proposed / 2);
}

void PictureBox::setImage(const QImage& image) {
    m_image = image;
    update();
}

void PictureBox::paintEvent(QPaintEvent* event) {
    QFrame::paintEvent(event);
    if (m_image.isNull()) return;
    // Small pictures keep their size.
    QRect place({}, m_image.size());
    if (!contentsRect().size().isEmpty() &&
        (place.width() > contentsRect().width() || place.height() > contentsRect().height()))
        place.setSize(m_image.size().scaled(contentsRect().size(), Qt::KeepAspectRatio));
    place.moveCenter(contentsRect().center());
    QPainter painter(this);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawImage(place, m_image);
}

void PictureBox::mouseDoubleClickEvent(QMouseEvent* event) {
    if (event->button() == Qt::LeftButton) emit doubleClicked();
}
void PictureBox::mousePressEvent(QMouseEvent* event) {
    if (event->button() == Qt::RightButton) emit rightPressed();
}
