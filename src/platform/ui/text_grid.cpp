#include "platform/ui/text_grid.h"

#include <QHeaderView>
#include <QKeyEvent>
#include <QLineEdit>
#include <QStyledItemDelegate>

#include "platform/ui/controls.h"

namespace {

// The editor in a cell, which takes no more characters than its column. The keys that end a cell are the
// grid's.
class CellEditor : public QStyledItemDelegate {
  public:
    CellEditor(const QList<TextColumn>& columns, QObject* parent)
        : QStyledItemDelegate(parent), m_columns(columns) {}

    bool eventFilter(QObject* watched, QEvent* event) override {
        static constexpr int Keys[] = {Qt::Key_Return, Qt::Key_Enter, Qt::Key_Tab, Qt::Key_Backtab,
                                       Qt::Key_Up,     Qt::Key_Down,  Qt::Key_F8};
        if (event->type() != QEvent::KeyPress) return QStyledItemDelegate::eventFilter(watched, event);
        const auto* key = static_cast<QKeyEvent*>(event);
        if (std::find(std::begin(Keys), std::end(Keys), key->key()) == std::end(Keys))
            return QStyledItemDelegate::eventFilter(watched, event);
        auto* editor = static_cast<QWidget*>(watched);
        emit commitData(editor);
        emit closeEditor(editor);
        QKeyEvent forGrid(QEvent::KeyPress, key->key(), key->modifiers());
        QCoreApplication::sendEvent(parent(), &forGrid);
        return true;
    }

    QWidget* createEditor(QWidget* parent, const QStyleOptionViewItem&,
                          const QModelIndex& index) const override {
        // A text that is already longer stays whole.
        const int length = m_columns[index.column()].length;
        auto* editor = new LineEdit(length ? qMax(length, int(index.data().toString().size())) : 0);
        editor->setParent(parent);
        editor->setFrame(false);
        return editor;
    }

  private:
    const QList<TextColumn>& m_columns;
};

}  // namespace

TextGrid::TextGrid(const QList<TextColumn>& columns, int lines)
    : QTableWidget(0, int(columns.size())), m_columns(columns), m_lines(lines) {
    setItemDelegate(new CellEditor(m_columns, this));
    setEditTriggers(AnyKeyPressed | DoubleClicked | EditKeyPressed);
    setTabKeyNavigation(true);
    setSelectionMode(SingleSelection);
    setWordWrap(false);
    verticalHeader()->hide();
    verticalHeader()->setDefaultSectionSize(fontMetrics().height() + 7);
    verticalHeader()->setMinimumSectionSize(0);
    horizontalHeader()->setHighlightSections(false);
    horizontalHeader()->setStretchLastSection(columns.last().alignment.testFlag(Qt::AlignLeft));
    bool titled = false;
    for (int i = 0; i < columns.size(); ++i) {
        auto* title = new QTableWidgetItem(columns[i].title);
        title->setTextAlignment(columns[i].alignment | Qt::AlignVCenter);
        setHorizontalHeaderItem(i, title);
        setColumnWidth(i, columns[i].width);
        titled |= !columns[i].title.isEmpty();
    }
    horizontalHeader()->setVisible(titled);
    connect(this, &QTableWidget::cellChanged, this, &TextGrid::edited);
}

void TextGrid::setRows(const QList<QStringList>& rows) {
    const QSignalBlocker quiet(this);
    setRowCount(0);
    setRowCount(qMax(int(rows.size()), m_mostRows ? 1 : 0));
    for (int row = 0; row < rowCount(); ++row)
        for (int column = 0; column < columnCount(); ++column)
            setText(row, column, row < rows.size() ? rows[row].value(column) : QString());
    setCurrentCell(rowCount() ? 0 : -1, 0);
}

QList<QStringList> TextGrid::rows() const {
    QList<QStringList> result;
    for (int row = 0; row < rowCount(); ++row) {
        QStringList texts;
        for (int column = 0; column < columnCount(); ++column) texts << text(row, column);
        result << texts;
    }
    while (m_mostRows && !result.isEmpty() && result.last().join(QString()).trimmed().isEmpty())
        result.removeLast();
    return result;
}

void TextGrid::setMostRows(int rows) {
    m_mostRows = rows;
    if (rows && !rowCount()) setRows({});
}

QString TextGrid::text(int row, int column) const {
    // The cell that is being typed into has its text in its editor.
    if (row == currentRow() && column == currentColumn() && state() == EditingState)
        if (const auto* editor = qobject_cast<QLineEdit*>(indexWidget(currentIndex()))) return editor->text();
    const QTableWidgetItem* cell = item(row, column);
    return cell ? cell->text() : QString();
}

void TextGrid::setText(int row, int column, const QString& text) {
    QTableWidgetItem* cell = item(row, column);
    if (!cell) {
        cell = new QTableWidgetItem;
        cell->setTextAlignment(m_columns[column].alignment | Qt::AlignVCenter);
        if (!m_columns[column].editable) cell->setFlags(cell->flags() & ~Qt::ItemIsEditable);
        cell->setText(text);
        setItem(row, column, cell);
    } else {
        cell->setText(text);
    }
}

void TextGrid::keyPressEvent(QKeyEvent* event) {
    switch (event->key()) {
        case Qt::Key_Return:
        case Qt::Key_Enter:
            if (!step(+1)) event->ignore();  // the form goes on to the next field
            return;
        case Qt::Key_Tab:
        case Qt::Key_Backtab: {
            const bool forward = event->key() == Qt::Key_Tab;
            if (!step(forward ? +1 : -1)) QWidget::focusNextPrevChild(forward);
            return;
        }
        case Qt::Key_Down:
            if (currentRow() == rowCount() - 1 && addRow())
                return setCurrentCell(rowCount() - 1, currentColumn());
            break;
        default:
            break;
    }
    QTableWidget::keyPressEvent(event);
}

bool TextGrid::addRow() {
    if (rowCount() >= m_mostRows) return false;
    bool filled = rowCount() == 0;
    for (int column = 0; column < columnCount(); ++column)
        filled |= rowCount() && !text(rowCount() - 1, column).trimmed().isEmpty();
    if (!filled) return false;
    const QSignalBlocker quiet(this);
    const int row = rowCount();
    // The view must hear of the row even though nothing was edited.
    model()->insertRow(row);
    for (int column = 0; column < columnCount(); ++column) setText(row, column, QString());
    return true;
}

bool TextGrid::step(int direction) {
    int place = currentRow() * columnCount() + currentColumn();
    do {
        place += direction;
        if (place < 0) return false;
        if (place >= rowCount() * columnCount() && !addRow()) return false;
    } while (!m_columns[place % columnCount()].editable);
    setCurrentCell(place / columnCount(), place % columnCount());
    return true;
}

QSize TextGrid::sizeHint() const {
    int width = 2 * frameWidth() + 18;
    for (const TextColumn& column : m_columns) width += column.width;
    const int header = horizontalHeader()->isHidden() ? 0 : horizontalHeader()->sizeHint().height();
    return {width, header + m_lines * verticalHeader()->defaultSectionSize() + 2 * frameWidth()};
}
