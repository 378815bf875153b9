// Lines that are in memory, on the screen: the items of an order, its instalments.
#pragma once

#include <QTableWidget>

#include "platform/ui/table_page.h"

struct LineColumn {
    QString title;
    int width;
    std::function<GridCell(int line)> cell;
    Qt::Alignment alignment = Qt::AlignLeft;
};

// One line is the chosen one; none can be typed into. Enter or a double click gives itemActivated().
// Where nobody listens to it, Enter leads on to the next field.
//
//   CONTROL(LineGrid, GRDITENS);
//   GRDITENS.setColumns({{"Produto", 120, [this](int line) { return GridCell{m_items[line].code}; }}});
//   GRDITENS.showLines(m_items.size());  // again whenever they have changed
class LineGrid : public QTableWidget {
  public:
    explicit LineGrid(int lines = 8);

    void setColumns(const QList<LineColumn>& columns);
    void showLines(qsizetype count);  // the chosen line stays, or the last one takes its place
    QStringList rowTexts(int line) const;
    QSize sizeHint() const override;

  protected:
    void keyPressEvent(QKeyEvent* event) override;

  private:
    QList<LineColumn> m_columns;
    int m_lines;
};
