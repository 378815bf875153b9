// The part of the preview that shows the paper: all pages below each other, drawn only where they are
// visible.
#pragma once

#include <QAbstractScrollArea>

class PageDocument;

class PreviewPages : public QAbstractScrollArea {
    Q_OBJECT
  public:
    enum class Fit { Width, Page };

    PreviewPages(const PageDocument& document, bool striped, bool pinFeedStrips);

    // Per cent of the size on paper; what stands at the top stays there.
    int zoom() const { return m_zoom; }
    void setZoom(int percent);
    void setFit(Fit fit);

    // Counted from 0.
    int currentPage() const;
    void showPage(int page);

  signals:
    void viewChanged();

  protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void scrollContentsBy(int dx, int dy) override;

  private:
    double pixelsPerMillimetre() const;
    QSize pagePixels() const;  // with the strips of fan-fold paper
    int step() const;          // from the top of one page to the top of the next
    int pageTop(int page) const;
    void updateScrollBars();
    void scrollOn(int direction);
    void paintPaper(QPainter& painter, const QRect& sheet) const;

    const PageDocument& m_document;
    const bool m_striped;
    const bool m_pinFeedStrips;
    int m_zoom = 100;
};
