// A picture in a form, as large as its place allows.
#pragma once

#include <QFrame>
#include <QImage>

class PictureBox : public QFrame {
    Q_OBJECT
  public:
    explicit PictureBox(QSize proposed = {180, 135});

    const QImage& image() const { return m_image; }
    void setImage(const QImage& image);

    QSize sizeHint() const override { return m_proposed; }

  signals:
    void doubleClicked();
    void rightPressed();

  protected:
    void paintEvent(QPaintEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;

  private:
    QImage m_image;
    QSize m_proposed;
};
