#include "platform/ui/table_grid.h"

#include <QAbstractButton>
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

namespace {

constexpr int ScrollSteps =
    10000;  // the scroll bar's length: it shows a share of the order, not a row number
constexpr int CellMargin = 5;
constexpr int PictureSize = 16;

}  // namespace

struct TableGrid::State {
    Table* table = nullptr;
    TablePage page;
    TablePage::Doubt doubt = TablePage::Doubt::Order;
    QStandardItemModel titles;
    QHeaderView* header = nullptr;
    QPointer<QLineEdit> searchEdit;
    quint32 record = 0;  // the last one that currentChanged() told of
    int lines = 0;

    // No title is cut.
    int widthOf(int column) const {
        const GridColumn& wanted = page.columns[column];
        return qMax(wanted.width, header->fontMetrics().horizontalAdvance(wanted.title) + 2 * CellMargin + 2);
    }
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
    d->page.setTable(table);
    viewport()->update();
}

void TableGrid::setColumns(const QList<GridColumn>& columns) {
    d->page.columns = columns;
    d->titles.clear();
    d->titles.setColumnCount(int(columns.size()));
    for (int i = 0; i < columns.size(); ++i) {
        d->titles.setHeaderData(i, Qt::Horizontal, columns[i].title);
        d->header->resizeSection(i, d->widthOf(i));
    }
    setViewportMargins(0, d->header->sizeHint().height(), 0, 0);
    updateGeometry();
    reload();
}

void TableGrid::setRowStyle(std::function<void(GridCell& cell)> style) {
    d->page.rowStyle = std::move(style);
    reload();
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

QStringList TableGrid::rowTexts(int row) const {
    QStringList texts;
    if (row >= 0 && row < int(d->page.rows().size()))
        for (const GridCell& cell : d->page.rows()[row].cells) texts << cell.text;
    return texts;
}

int TableGrid::currentRow() const {
    return d->page.current();
}

void TableGrid::reload() {
    d->page.setTable(d->table);  // whatever was deleted here is no longer marked
    d->doubt = TablePage::Doubt::Order;
    follow();
}

void TableGrid::follow() {
    // Below another window the table belongs to that one's work.
    const QWidget* modal = QApplication::activeModalWidget();
    if (!isVisible() || (modal && modal != window())) return;
    showPage(d->page.update(std::exchange(d->doubt, TablePage::Doubt::None)));
}

// Brings the screen into line with the page.
void TableGrid::showPage(bool changed) {
    if (!changed) return;
    const QSignalBlocker quiet(verticalScrollBar());
    verticalScrollBar()->setRange(0, d->page.isWhole() ? 0 : ScrollSteps);
    verticalScrollBar()->setPageStep(ScrollSteps / 20);
    verticalScrollBar()->setValue(int(d->page.position() * ScrollSteps));
    viewport()->update();
    // Titles stand on the side of their values.
    if (!d->page.rows().empty())
        for (int i = 0; i < d->page.columns.size(); ++i)
            d->titles.setHeaderData(i, Qt::Horizontal,
                                    int(d->page.rows()[0].cells[i].alignment | Qt::AlignVCenter),
                                    Qt::TextAlignmentRole);
    if (std::exchange(d->record, d->page.currentRecord()) != d->record) emit currentChanged();
}

void TableGrid::moveBy(int rows) {
    d->page.moveBy(rows);
    showPage(true);
}

void TableGrid::moveTo(double position) {
    d->page.moveTo(position);
    showPage(true);
}

void TableGrid::scroll(int action) {
    const int page = visibleRows() - 1;
    if (action == QAbstractSlider::SliderSingleStepAdd)
        moveBy(1);
    else if (action == QAbstractSlider::SliderSingleStepSub)
        moveBy(-1);
    else if (action == QAbstractSlider::SliderPageStepAdd)
        moveBy(page);
    else if (action == QAbstractSlider::SliderPageStepSub)
        moveBy(-page);
    else {
        // The thumb stays below the mouse, wherever the record found stands exactly.
        const int wanted = verticalScrollBar()->sliderPosition();
        moveTo(double(wanted) / ScrollSteps);
        verticalScrollBar()->setSliderPosition(wanted);
        return;
    }
    verticalScrollBar()->setSliderPosition(verticalScrollBar()->value());
}

void TableGrid::keyPressEvent(QKeyEvent* event) {
    follow();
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
            if (currentRow() < 0 || !isSignalConnected(QMetaMethod::fromSignal(&TableGrid::chosen))) break;
            emit chosen();
            return;
        default:
            break;
    }
    const bool typed = !event->text().isEmpty() && event->text().at(0).isPrint() &&
                       !(event->modifiers() & (Qt::ControlModifier | Qt::AltModifier));
    if (typed && d->searchEdit && d->searchEdit->isEnabled()) {
        // It takes the key itself, since it may have a mask.
        d->searchEdit->setFocus();
        d->searchEdit->selectAll();
        QApplication::sendEvent(d->searchEdit, event);
        return;
    }
    QAbstractScrollArea::keyPressEvent(event);
}

bool TableGrid::eventFilter(QObject* watched, QEvent* event) {
    switch (event->type()) {
        case QEvent::KeyPress: {
            const int key = static_cast<QKeyEvent*>(event)->key();
            // In an empty field Home and End have nothing else to do.
            const bool isEmpty = d->searchEdit && d->searchEdit->text().isEmpty();
            const bool moves = key == Qt::Key_Up || key == Qt::Key_Down || key == Qt::Key_PageUp ||
                               key == Qt::Key_PageDown ||
                               (isEmpty && (key == Qt::Key_Home || key == Qt::Key_End));
            if (moves && watched == d->searchEdit) {
                keyPressEvent(static_cast<QKeyEvent*>(event));
                return true;
            }
            d->doubt = qMax(d->doubt, TablePage::Doubt::Records);
            break;
        }
        // Whatever the user does may end in a changed record, and another window in many.
        case QEvent::MouseButtonRelease:
            d->doubt = qMax(d->doubt, TablePage::Doubt::Records);
            break;
        case QEvent::WindowActivate:
            d->doubt = TablePage::Doubt::Order;
            break;
        // A button's shortcut presses it at once and clicks it a moment later.
        case QEvent::Timer:
            if (qobject_cast<QAbstractButton*>(watched)) d->doubt = qMax(d->doubt, TablePage::Doubt::Records);
            break;
        default:
            break;
    }
    return QAbstractScrollArea::eventFilter(watched, event);
}

void TableGrid::mousePressEvent(QMouseEvent* event) {
    d->page.moveToRow(int(event->position().y()) / rowHeight());
    showPage(true);
}

void TableGrid::mouseDoubleClickEvent(QMouseEvent* event) {
    mousePressEvent(event);
    if (int(event->position().y()) / rowHeight() == currentRow()) emit chosen();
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
    const bool active = hasFocus() || (d->searchEdit && d->searchEdit->hasFocus());
    const QColor chosen =
        palette().color(active ? QPalette::Active : QPalette::Disabled, QPalette::Highlight);
    if (!d->page.problem().isEmpty())
        painter.drawText(viewport()->rect().adjusted(8, 8, -8, -8), Qt::TextWordWrap, d->page.problem());
    int top = 0;
    for (const TablePage::Row& row : d->page.rows()) {
        const QRect band(0, top, width, height);
        const bool selected = top == currentRow() * height;
        if (selected) painter.fillRect(band, chosen);
        for (int column = 0; column < d->page.columns.size(); ++column) {
            const QRect box(left + d->header->sectionPosition(column), top, d->header->sectionSize(column),
                            height);
            paintCell(painter, box, row.cells[column], selected, active);
            painter.setPen(lines);
            painter.drawLine(box.topRight(), box.bottomRight());
        }
        painter.setPen(lines);
        painter.drawLine(band.bottomLeft(), band.bottomRight());
        top += height;
    }
}

void TableGrid::paintCell(QPainter& painter, const QRect& box, const GridCell& cell, bool selected,
                          bool active) const {
    if (cell.background.isValid() && !selected) painter.fillRect(box, cell.background);
    QFont font = this->font();
    font.setBold(cell.bold);
    painter.setFont(font);
    const QColor usual = palette().color(selected && active ? QPalette::HighlightedText : QPalette::Text);
    painter.setPen(cell.color.isValid() && !selected ? cell.color : usual);
    QRect inner = box.adjusted(CellMargin, 0, -CellMargin, 0);
    if (!cell.picture.isNull()) {
        cell.picture.paint(&painter, QRect(inner.left(), inner.center().y() - PictureSize / 2 + 1,
                                           PictureSize, PictureSize));
        inner.setLeft(inner.left() + PictureSize + CellMargin);
    }
    const QString text = painter.fontMetrics().elidedText(cell.text, Qt::ElideRight, inner.width());
    painter.drawText(inner, int(cell.alignment) | Qt::AlignVCenter | Qt::TextSingleLine, text);
}

void TableGrid::resizeEvent(QResizeEvent*) {
    const QRect inner = viewport()->geometry();
    d->header->setGeometry(inner.left(), inner.top() - d->header->sizeHint().height(), inner.width(),
                           d->header->sizeHint().height());
    horizontalScrollBar()->setRange(0, qMax(0, d->header->length() - inner.width()));
    horizontalScrollBar()->setPageStep(inner.width());
    d->page.setLines(visibleRows());
}

QSize TableGrid::sizeHint() const {
    int width = verticalScrollBar()->sizeHint().width() + 2 * frameWidth();
    for (int i = 0; i < d->page.columns.size(); ++i) width += d->widthOf(i);
    return {width, d->header->sizeHint().height() + d->lines * rowHeight() + 2 * frameWidth()};
}

void TableGrid::focusInEvent(QFocusEvent*) {
    viewport()->update();
}
void TableGrid::focusOutEvent(QFocusEvent*) {
    viewport()->update();
}
