#include "platform/ui/table_grid.h"

#include <QAbstractEventDispatcher>
#include <QApplication>
#include <QHeaderView>
#include <QKeyEvent>
#include <QLineEdit>
#include <QMetaMethod>
#include <QPainter>
#include <QPointer>
#include <QScrollBar>
#include <QStandardItemModel>

#include "platform/ui/style.h"

namespace {

constexpr int ScrollSteps =
    10000;  // the scroll bar's length: it shows a share of the order, not a row number
constexpr int CellMargin = 5;

// A column's value as people read it: 31/12/2026, 1.234,50.
GridCell plainCell(const Cursor& record, const QString& field) {
    GridCell cell;
    const int place = record.columnIndex(field);
    if (place < 0) return cell;
    const Column& column = record.columns()[place];
    switch (column.type) {
        case ColumnType::Date:
            cell.text = record.date(place).toString("dd/MM/yyyy");
            break;
        case ColumnType::DateTime:
            cell.text = record.value(place).toDateTime().toString("dd/MM/yyyy HH:mm");
            break;
        case ColumnType::Logical:
            cell.text = record.logical(place) ? "Sim" : "Não";
            break;
        case ColumnType::Numeric:
        case ColumnType::Float:
        case ColumnType::Double:
        case ColumnType::Integer:
        case ColumnType::Short:
        case ColumnType::AutoNumber:
            cell.alignment = Qt::AlignRight;
            cell.text = column.decimals > 0 && !record.isEmpty(place)
                            ? QLocale(QLocale::Portuguese, QLocale::Brazil)
                                  .toString(record.number(place), 'f', column.decimals)
                            : record.text(place);
            break;
        case ColumnType::Text:
        case ColumnType::Memo:
            cell.text = record.text(place);
            break;
    }
    return cell;
}

// Leaves a record that was deleted, and the end of the table, for the nearest one that can be shown.
bool standOnRecord(Table& table) {
    if (!table.atEnd() && table.isDeleted() && !Table::showsDeleted()) table.next();
    return !table.atEnd() || table.last();
}

}  // namespace

struct TableGrid::State {
    Table* table = nullptr;
    QList<GridColumn> columns;
    std::function<void(GridCell&)> rowStyle;
    QStandardItemModel titles;
    QHeaderView* header = nullptr;
    QPointer<QLineEdit> searchEdit;

    std::vector<Row> rows;
    int current = -1;
    QString problem;  // shown in place of rows that cannot be read
    QString tag, filter;
    quint32 record = 0, count = 0;
    int lines;
    bool stale = true, reading = false;
};

TableGrid::TableGrid(int lines) : d(std::make_unique<State>()) {
    d->lines = lines;
    setFocusPolicy(Qt::StrongFocus);
    viewport()->setBackgroundRole(QPalette::Base);
    d->header = new QHeaderView(Qt::Horizontal, this);
    d->header->setModel(&d->titles);
    d->header->setStretchLastSection(true);
    d->header->setHighlightSections(false);
    d->header->setMinimumSectionSize(30);
    d->header->setDefaultAlignment(Qt::AlignLeft | Qt::AlignVCenter);
    setViewportMargins(0, d->header->sizeHint().height(), 0, 0);
    connect(d->header, &QHeaderView::sectionResized, viewport(), qOverload<>(&QWidget::update));
    connect(horizontalScrollBar(), &QScrollBar::valueChanged, this, [this](int value) {
        d->header->setOffset(value);
        viewport()->update();
    });
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn);
    verticalScrollBar()->setRange(0, ScrollSteps);
    connect(verticalScrollBar(), &QScrollBar::actionTriggered, this, &TableGrid::scroll);

    // Just before the program waits for the user again, everything that moved or changed the table is done.
    if (auto* dispatcher = QAbstractEventDispatcher::instance())
        connect(dispatcher, &QAbstractEventDispatcher::aboutToBlock, this, &TableGrid::follow);
    qApp->installEventFilter(this);
}

TableGrid::~TableGrid() {
    qApp->removeEventFilter(this);
}

void TableGrid::setTable(Table* table) {
    d->table = table;
    d->stale = true;
    viewport()->update();
}

void TableGrid::setColumns(const QList<GridColumn>& columns) {
    d->columns = columns;
    d->titles.clear();
    d->titles.setColumnCount(int(columns.size()));
    for (int i = 0; i < columns.size(); ++i) {
        d->titles.setHeaderData(i, Qt::Horizontal, columns[i].title);
        d->header->resizeSection(i, columns[i].width);
    }
    d->stale = true;
    updateGeometry();
    viewport()->update();
}

void TableGrid::setRowStyle(std::function<void(GridCell& cell)> style) {
    d->rowStyle = std::move(style);
    d->stale = true;
}

void TableGrid::setSearchEdit(QLineEdit& edit) {
    d->searchEdit = &edit;
}

int TableGrid::rowHeight() const {
    return fontMetrics().height() + 6;
}

int TableGrid::visibleRows() const {
    return qMax(1, viewport()->height() / rowHeight());
}

TableGrid::Row TableGrid::readRow() const {
    Row row{d->table->recordNumber(), {}};
    for (const GridColumn& column : d->columns) {
        GridCell cell = plainCell(*d->table, column.field);
        if (column.draw) column.draw(cell);
        if (d->rowStyle) d->rowStyle(cell);
        row.cells.push_back(std::move(cell));
    }
    return row;
}

// Reads the page in which the table's record stands in the given row, or as near to it as the ends allow.
void TableGrid::readPage(int currentRow) {
    Table& table = *d->table;
    d->rows.clear();
    d->current = -1;
    if (!standOnRecord(table)) return;
    const quint32 record = table.recordNumber();
    const int lines = visibleRows();
    std::vector<Row> above;
    auto readAbove = [&](int count) {
        while (int(above.size()) < count && table.prior() && !table.atBegin()) above.push_back(readRow());
    };
    readAbove(qBound(0, currentRow, lines - 1));
    table.goTo(record);
    std::vector<Row> below;
    do below.push_back(readRow());
    while (int(above.size() + below.size()) < lines && table.next());
    if (int(above.size() + below.size()) < lines && !above.empty()) {
        table.goTo(above.back().record);
        readAbove(lines - int(below.size()));
    }
    table.goTo(record);
    d->current = int(above.size());
    d->rows.assign(std::make_move_iterator(above.rbegin()), std::make_move_iterator(above.rend()));
    d->rows.insert(d->rows.end(), std::make_move_iterator(below.begin()),
                   std::make_move_iterator(below.end()));
}

void TableGrid::reload() {
    if (d->reading) return;
    // A record that is being changed stays current until it is written; its grid waits.
    if (d->table && d->table->isOpen() && d->table->isEditing()) return;
    d->reading = true;
    d->stale = false;
    d->problem.clear();
    const quint32 before = d->record;
    try {
        if (d->table && d->table->isOpen()) {
            int wanted = d->current < 0 ? 0 : d->current;
            for (size_t i = 0; i < d->rows.size(); ++i)
                if (d->rows[i].record == d->table->recordNumber()) wanted = int(i);
            readPage(wanted);
            d->tag = d->table->tag();
            d->filter = d->table->filter();
            d->record = d->table->recordNumber();
            d->count = d->table->recordCount();
            const QSignalBlocker quiet(verticalScrollBar());
            const bool whole = int(d->rows.size()) < visibleRows();
            verticalScrollBar()->setRange(0, whole ? 0 : ScrollSteps);
            verticalScrollBar()->setPageStep(ScrollSteps / 20);
            verticalScrollBar()->setValue(whole ? 0 : int(d->table->relativePosition() * ScrollSteps));
        } else {
            d->rows.clear();
            d->current = -1;
            d->record = 0;
        }
    } catch (const TableError& error) {
        d->rows.clear();
        d->current = -1;
        d->problem = error.text();
    }
    d->reading = false;
    viewport()->update();
    if (d->record != before) emit currentChanged();
}

void TableGrid::follow() {
    // Below another window the table belongs to that one's work.
    const QWidget* modal = QApplication::activeModalWidget();
    if (!isVisible() || d->reading || (modal && modal != window())) return;
    bool moved = d->stale;
    if (!moved && d->table && d->table->isOpen()) {
        try {
            moved = d->table->recordNumber() != d->record || d->table->tag() != d->tag ||
                    d->table->filter() != d->filter || d->table->recordCount() != d->count;
        } catch (const TableError&) {
            moved = true;
        }
    }
    if (moved) reload();
}

QStringList TableGrid::rowTexts(int row) const {
    QStringList texts;
    if (row >= 0 && row < int(d->rows.size()))
        for (const GridCell& cell : d->rows[row].cells) texts << cell.text;
    return texts;
}

int TableGrid::currentRow() const {
    return d->current;
}

// Moves the table by so many rows; the current row moves on the screen until it reaches an edge.
void TableGrid::moveBy(int rows) {
    follow();
    if (d->current < 0 || !d->table->isOpen() || d->table->isEditing()) return;
    try {
        for (int i = 0; i < qAbs(rows); ++i) {
            if (rows > 0 && !d->table->next()) {
                d->table->last();
                break;
            }
            if (rows < 0 && (!d->table->prior() || d->table->atBegin())) break;
        }
        d->current = qBound(0, d->current + rows, visibleRows() - 1);
        d->rows.clear();
    } catch (const TableError&) {
        // reload() meets it again and shows it.
    }
    reload();
}

void TableGrid::moveTo(double position) {
    if (!d->table || !d->table->isOpen() || d->table->isEditing()) return;
    try {
        if (position <= 0)
            d->table->first();
        else if (position >= 1)
            d->table->last();
        else
            d->table->goToRelativePosition(position);
        d->current = int(position * (visibleRows() - 1));
        d->rows.clear();
    } catch (const TableError&) {
    }
    reload();
}

void TableGrid::scroll(int action) {
    switch (action) {
        case QAbstractSlider::SliderSingleStepAdd:
            moveBy(1);
            break;
        case QAbstractSlider::SliderSingleStepSub:
            moveBy(-1);
            break;
        case QAbstractSlider::SliderPageStepAdd:
            moveBy(visibleRows() - 1);
            break;
        case QAbstractSlider::SliderPageStepSub:
            moveBy(1 - visibleRows());
            break;
        default: {
            const int wanted = verticalScrollBar()->sliderPosition();
            moveTo(double(wanted) / ScrollSteps);
            verticalScrollBar()->setSliderPosition(wanted);  // the thumb stays below the mouse
            return;
        }
    }
    verticalScrollBar()->setSliderPosition(verticalScrollBar()->value());
}

void TableGrid::keyPressEvent(QKeyEvent* event) {
    switch (event->key()) {
        case Qt::Key_Down:
            return moveBy(1);
        case Qt::Key_Up:
            return moveBy(-1);
        case Qt::Key_PageDown:
            return moveBy(visibleRows() - 1);
        case Qt::Key_PageUp:
            return moveBy(1 - visibleRows());
        case Qt::Key_Home:
            return moveTo(0);
        case Qt::Key_End:
            return moveTo(1);
        case Qt::Key_Left:
        case Qt::Key_Right:
            horizontalScrollBar()->triggerAction(event->key() == Qt::Key_Left
                                                     ? QAbstractSlider::SliderSingleStepSub
                                                     : QAbstractSlider::SliderSingleStepAdd);
            return;
        case Qt::Key_Return:
        case Qt::Key_Enter:
            if (d->current < 0 || !isSignalConnected(QMetaMethod::fromSignal(&TableGrid::chosen))) break;
            emit chosen();
            return;
        default:
            break;
    }
    const bool typed = !event->text().isEmpty() && event->text().at(0).isPrint() &&
                       !(event->modifiers() & (Qt::ControlModifier | Qt::AltModifier));
    if (typed && d->searchEdit && d->searchEdit->isEnabled()) {
        d->searchEdit->setFocus();
        d->searchEdit->setText(event->text());
        emit d->searchEdit->textEdited(event->text());
        return;
    }
    QAbstractScrollArea::keyPressEvent(event);
}

bool TableGrid::eventFilter(QObject* watched, QEvent* event) {
    switch (event->type()) {
        case QEvent::KeyPress: {
            const int key = static_cast<QKeyEvent*>(event)->key();
            const bool moves =
                key == Qt::Key_Up || key == Qt::Key_Down || key == Qt::Key_PageUp || key == Qt::Key_PageDown;
            if (moves && watched == d->searchEdit) {
                keyPressEvent(static_cast<QKeyEvent*>(event));
                return true;
            }
            d->stale = true;
            break;
        }
        // Whatever the user does may end in a changed record.
        case QEvent::MouseButtonRelease:
        case QEvent::WindowActivate:
            d->stale = true;
            break;
        default:
            break;
    }
    return QAbstractScrollArea::eventFilter(watched, event);
}

void TableGrid::mousePressEvent(QMouseEvent* event) {
    const int row = int(event->position().y()) / rowHeight();
    if (row >= int(d->rows.size()) || d->table->isEditing()) return;
    try {
        d->table->goTo(d->rows[row].record);
    } catch (const TableError&) {
    }
    reload();
}

void TableGrid::mouseDoubleClickEvent(QMouseEvent* event) {
    mousePressEvent(event);
    if (int(event->position().y()) / rowHeight() == d->current) emit chosen();
}

void TableGrid::wheelEvent(QWheelEvent* event) {
    if (const int notches = event->angleDelta().y() / 40) moveBy(-notches);
    event->accept();
}

void TableGrid::paintEvent(QPaintEvent*) {
    follow();
    QPainter painter(viewport());
    const int height = rowHeight(), left = -horizontalScrollBar()->value();
    const int width = qMin(viewport()->width(), left + d->header->length());
    const QColor lines = palette().color(QPalette::Window).darker(104);
    if (!d->problem.isEmpty())
        painter.drawText(viewport()->rect().adjusted(8, 8, -8, -8), Qt::TextWordWrap, d->problem);
    for (int i = 0; i < int(d->rows.size()); ++i) {
        const bool selected = i == d->current;
        const QRect band(0, i * height, width, height);
        const auto group = hasFocus() || (d->searchEdit && d->searchEdit->hasFocus()) ? QPalette::Active
                                                                                      : QPalette::Disabled;
        if (selected)
            painter.fillRect(band, palette().color(group, QPalette::Highlight));
        else if (i % 2)
            painter.fillRect(band, palette().alternateBase());
        for (int column = 0; column < d->columns.size(); ++column) {
            const GridCell& cell = d->rows[i].cells[column];
            const QRect box(left + d->header->sectionPosition(column), band.top(),
                            d->header->sectionSize(column), height);
            paintCell(painter, box, cell, selected, group);
            painter.setPen(lines);
            painter.drawLine(box.topRight(), box.bottomRight());
        }
        painter.setPen(lines);
        painter.drawLine(band.bottomLeft(), band.bottomRight());
    }
}

void TableGrid::paintCell(QPainter& painter, const QRect& box, const GridCell& cell, bool selected,
                          int group) const {
    if (cell.background.isValid() && !selected) painter.fillRect(box, cell.background);
    QFont font = this->font();
    font.setBold(cell.bold);
    painter.setFont(font);
    const QColor usual =
        palette().color(group == QPalette::Active && selected ? QPalette::HighlightedText : QPalette::Text);
    painter.setPen(cell.color.isValid() && !selected ? cell.color : usual);
    const QRect inner = box.adjusted(CellMargin, 0, -CellMargin, 0);
    const QString text = painter.fontMetrics().elidedText(cell.text, Qt::ElideRight, inner.width());
    painter.drawText(inner, int(cell.alignment) | Qt::AlignVCenter | Qt::TextSingleLine, text);
}

void TableGrid::resizeEvent(QResizeEvent*) {
    const QRect inner = viewport()->geometry();
    d->header->setGeometry(inner.left(), inner.top() - d->header->sizeHint().height(), inner.width(),
                           d->header->sizeHint().height());
    horizontalScrollBar()->setRange(0, qMax(0, d->header->length() - inner.width()));
    horizontalScrollBar()->setPageStep(inner.width());
    d->stale = true;
}

QSize TableGrid::sizeHint() const {
    int width = verticalScrollBar()->sizeHint().width() + 2 * frameWidth();
    for (const GridColumn& column : d->columns) width += column.width;
    return {width, d->header->sizeHint().height() + d->lines * rowHeight() + 2 * frameWidth()};
}

void TableGrid::focusInEvent(QFocusEvent*) {
    viewport()->update();
}
void TableGrid::focusOutEvent(QFocusEvent*) {
    viewport()->update();
}
