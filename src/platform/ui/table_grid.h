// A table on the screen, whatever its size.
#pragma once

#include <QAbstractScrollArea>
#include <memory>

#include "platform/ui/table_page.h"

class QLineEdit;

// Shows the records of a table in its order and filter. The chosen row is the table's current record: a seek
// elsewhere moves the grid, a key in the grid moves the table. Only the rows on the screen are read. Nobody
// needs to tell the grid that the table has moved, or that a form has changed a record. Whoever sets a filter
// also goes to its first record.
class TableGrid : public QAbstractScrollArea {
    Q_OBJECT
  public:
    explicit TableGrid(int lines = 15);
    ~TableGrid() override;

    void setTable(Table* table);  // it may close and open again meanwhile; null: shows nothing
    void setColumns(const QList<GridColumn>& columns);  // the last one takes the width that is left
    // Changes the cells of a row after their own columns have filled them, for colours by record.
    void setRowStyle(std::function<void(GridCell& cell)> style);

    // What is typed while the grid has the focus goes to this edit, and its arrow keys come here.
    void setSearchEdit(QLineEdit& edit);

    void reload();  // reads the shown rows again at once
    int visibleRows() const;
    QStringList rowTexts(int row) const;  // of a row on the screen, counted from 0
    int currentRow() const;               // -1: none
    QSize sizeHint() const override;

  signals:
    void chosen();          // double click or Enter
    void currentChanged();  // the table stands on another record than the grid has last shown

  protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;
    void scrollContentsBy(int, int) override {}

  private:
    int rowHeight() const;
    void follow();
    void showPage(bool changed);
    void moveBy(int rows);
    void moveTo(double position);
    void scroll(int action);
    void paintCell(QPainter& painter, const QRect& box, const GridCell& cell, bool selected,
                   bool active) const;

    struct State;
    std::unique_ptr<State> d;
};
