#include "platform/ui/line_grid.h"

#include <QHeaderView>
#include <QKeyEvent>
#include <QMetaMethod>
#include <QScrollBar>

#include "platform/ui/controls.h"

LineGrid::LineGrid(int lines) : m_lines(lines) {
    setEditTriggers(NoEditTriggers);
    setSelectionMode(SingleSelection);
    setSelectionBehavior(SelectRows);
    setTabKeyNavigation(false);
    setWordWrap(false);
    verticalHeader()->hide();
    verticalHeader()->setMinimumSectionSize(0);
    verticalHeader()->setDefaultSectionSize(fontMetrics().height() + 6);
    horizontalHeader()->setHighlightSections(false);
    horizontalHeader()->setStretchLastSection(true);
}

void LineGrid::setColumns(const QList<LineColumn>& columns) {
    m_columns = columns;
    setColumnCount(int(columns.size()));
    for (int i = 0; i < columns.size(); ++i) {
        auto* title = new QTableWidgetItem(columns[i].title);
        title->setTextAlignment(columns[i].alignment | Qt::AlignVCenter);
        setHorizontalHeaderItem(i, title);
        setColumnWidth(i, columns[i].width);
    }
    updateGeometry();
}

static QTableWidgetItem* itemOf(const GridCell& cell, Qt::Alignment alignment, QFont font) {
    auto* item = new QTableWidgetItem(cell.picture, cell.text);
    item->setTextAlignment(alignment | Qt::AlignVCenter);
    if (cell.color.isValid()) item->setForeground(cell.color);
    if (cell.background.isValid()) item->setBackground(cell.background);
    font.setBold(cell.bold);
    item->setFont(font);
    return item;
}

void LineGrid::showLines(qsizetype count) {
    const int chosen = currentRow();
    setRowCount(int(count));
    for (int line = 0; line < count; ++line)
        for (int i = 0; i < m_columns.size(); ++i)
            setItem(line, i, itemOf(m_columns[i].cell(line), m_columns[i].alignment, font()));
    if (count > 0) setCurrentCell(qBound(0, chosen, int(count) - 1), 0);
}

QStringList LineGrid::rowTexts(int line) const {
    QStringList texts;
    for (int i = 0; i < columnCount() && item(line, i); ++i) texts << item(line, i)->text();
    return texts;
}

void LineGrid::keyPressEvent(QKeyEvent* event) {
    const bool opens = currentItem() && isSignalConnected(QMetaMethod::fromSignal(&LineGrid::itemActivated));
    QTableWidget::keyPressEvent(event);
    if (opens && isEnter(*event)) event->accept();
}

QSize LineGrid::sizeHint() const {
    int width = verticalScrollBar()->sizeHint().width();
    for (const LineColumn& column : m_columns) width += column.width;
    const int height =
        horizontalHeader()->sizeHint().height() + m_lines * verticalHeader()->defaultSectionSize();
    return {width + 2 * frameWidth(), height + 2 * frameWidth()};
}
