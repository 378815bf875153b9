// The rows of a table that a grid has on the screen.
#pragma once

#include <QColor>
#include <QIcon>
#include <QList>
#include <functional>
#include <vector>

#include "platform/tables/table.h"

// What a cell shows. It comes filled from the column; whoever draws cells changes what he likes.
struct GridCell {
    QString text;
    QColor color = {};       // of the text; unset: the usual one
    QColor background = {};  // unset: the usual one
    Qt::Alignment alignment = Qt::AlignLeft;
    bool bold = false;
    QIcon picture = {};  // in front of the text
};

// A column's value as people read it: 31/12/2026, 1.234,50. Place -1: an empty cell.
GridCell plainCell(const Cursor& record, int place);

struct GridColumn {
    QString title;
    QString field;  // a column of the table; empty when draw() gives the text
    int width = 100;
    // Called while the table itself stands on the row.
    std::function<void(GridCell& cell)> draw = {};
};

// Keeps a page of rows in step with the table and its current record. It reads them again only as far as
// needed: finding neighbours can mean a long way where a filter shows few records.
class TablePage {
  public:
    struct Row {
        quint32 record = 0;
        std::vector<GridCell> cells;
    };
    enum class Doubt {
        None,     // look whether the table has moved
        Records,  // records may have changed, their order hardly
        Order,    // read everything again
    };

    QList<GridColumn> columns;
    std::function<void(GridCell& cell)> rowStyle;

    void setTable(Table* table);
    void setLines(int lines);
    // True when the rows or the current one are others than before. While the table's record is being changed
    // everything stays as it is.
    bool update(Doubt doubt);
    void moveBy(int rows);         // the table with the current row
    void moveTo(double position);  // 0: first record, 1: last one
    void moveToRow(int row);

    const std::vector<Row>& rows() const { return m_rows; }
    int current() const { return m_current; }  // -1: none
    quint32 currentRecord() const { return m_record; }
    const QString& problem() const { return m_problem; }           // why nothing can be read
    bool isWhole() const { return int(m_rows.size()) < m_lines; }  // all records fit
    double position() const { return m_position; }

  private:
    bool canRead() const;
    Row readRow() const;
    void readPage(int currentRow);
    void readRowsAgain();
    bool standOnRecord();
    template <class Work>
    void reading(Work work);

    Table* m_table = nullptr;
    int m_lines = 1;
    std::vector<Row> m_rows;
    int m_current = -1;
    QString m_tag, m_filter, m_problem;
    quint32 m_record = 0, m_count = 0;
    double m_position = 0;
    bool m_new = true, m_busy = false;
};
