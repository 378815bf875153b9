// A small table of texts that the user types into.
#pragma once

#include <QTableWidget>

struct TextColumn {
    QString title;
    int width = 100;
    int length = 0;  // characters that may be typed; 0: no limit
    bool editable = true;
    Qt::Alignment alignment = Qt::AlignLeft;
};

// Typing replaces a cell, F2 or a double click changes it, Enter and Tab go on to the next one that can be
// typed into. Down on the last filled row adds one as long as there may be more.
class TextGrid : public QTableWidget {
    Q_OBJECT
  public:
    explicit TextGrid(const QList<TextColumn>& columns, int lines = 8);

    void setRows(const QList<QStringList>& rows);
    QList<QStringList> rows() const;  // what is being typed included
    void setMostRows(int rows);       // 0, as at first: the rows stay as they were set

    QString text(int row, int column) const;
    void setText(int row, int column, const QString& text);
    QSize sizeHint() const override;

  signals:
    void edited(int row, int column);

  protected:
    void keyPressEvent(QKeyEvent* event) override;

  private:
    bool addRow();             // only below a filled one
    bool step(int direction);  // to the next cell that can be typed into; false: there is none

    QList<TextColumn> m_columns;
    int m_lines;
    int m_mostRows = 0;
};
