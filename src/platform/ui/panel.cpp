#include "platform/ui/panel.h"

#include <QComboBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QTabBar>
#include <QTabWidget>

namespace {

constexpr int RowSpacing = 4;
constexpr int ItemSpacing = 6;
constexpr int PageMargin = 8;

bool growsDown(const QWidget& widget) {
    return widget.sizePolicy().verticalPolicy() & QSizePolicy::ExpandFlag;
}

bool holds(QLayoutItem* item, const QWidget* widget) {
    if (item->widget()) return item->widget() == widget;
    for (int i = 0; item->layout() && i < item->layout()->count(); ++i)
        if (holds(item->layout()->itemAt(i), widget)) return true;
    return false;
}

// Gives the height that is left to the rows around a panel too, up to its page.
void growAround(QWidget* panel) {
    for (QWidget* outer = panel->parentWidget(); outer; panel = outer, outer = outer->parentWidget()) {
        auto* grid = qobject_cast<QGridLayout*>(outer->layout());
        if (!grid) return;
        for (int i = 0; i < grid->count(); ++i) {
            if (!holds(grid->itemAt(i), panel)) continue;
            int row, column, rows, columns;
            grid->getItemPosition(i, &row, &column, &rows, &columns);
            grid->setRowStretch(row, 1000);
        }
    }
}

// A value without a frame would read as the end of its caption. One with a colour of its own keeps it.
void setOffFromCaption(QLabel& value) {
    if (value.testAttribute(Qt::WA_SetPalette) || value.alignment().testFlag(Qt::AlignRight)) return;
    QPalette palette = value.palette();
    for (const auto group : {QPalette::Active, QPalette::Inactive})
        palette.setColor(group, QPalette::WindowText, QColor(0x17, 0x4a, 0x85));
    value.setPalette(palette);
}

}  // namespace

Panel::Panel(QWidget& widget) : m_widget(&widget), m_layout(new QGridLayout(&widget)) {
    m_layout->setContentsMargins(0, 0, 0, 0);
    m_layout->setHorizontalSpacing(0);  // the labels bring their distance, so that none is left without them
    m_layout->setVerticalSpacing(RowSpacing);
    m_layout->setColumnStretch(1, 1);
    m_layout->setRowStretch(0, 1);
}

int Panel::nextRow(bool grows) {
    // The last row is always an empty one that takes the height left over.
    const int row = m_layout->rowCount() - 1;
    m_layout->setRowStretch(row, grows ? 1000 : 0);
    m_layout->setRowStretch(row + 1, 1);
    if (grows) growAround(m_widget);
    return row;
}

QWidget* Panel::widgetOf(const Item& item, QWidget* next) {
    if (item.control) {
        item.control->setVisible(!item.control->testAttribute(Qt::WA_WState_ExplicitShowHide) ||
                                 !item.control->isHidden());
        return item.control;
    }
    auto* label = new QLabel(item.text);
    label->setTextFormat(Qt::PlainText);
    if (next) label->setBuddy(next);
    return label;
}

void Panel::addRow(const QList<Item>& items) {
    const int row = nextRow(false);
    auto* line = new QHBoxLayout;
    line->setSpacing(ItemSpacing);
    bool fills = false;
    for (int i = 0; i < items.size(); ++i) {
        QWidget* next = i + 1 < items.size() ? items[i + 1].control : nullptr;
        QWidget* widget = widgetOf(items[i], next);
        auto* label = qobject_cast<QLabel*>(widget);
        if (i == 0 && label && items.size() > 1) {
            label->setContentsMargins(0, 0, ItemSpacing, 0);
            m_layout->addWidget(label, row, 0, Qt::AlignRight | Qt::AlignVCenter);
            continue;
        }
        if (!items[i].control && i > 1 && next) line->addSpacing(ItemSpacing);
        // A name that a look-up fills in takes what the row has left, and does not widen the form later.
        const bool isName = items[i].control && label;
        if (isName) {
            label->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
            label->setMinimumWidth(qMax(150, label->sizeHint().width()));
            if (i > 0 && !items[i - 1].control) setOffFromCaption(*label);
            fills = true;
        }
        line->addWidget(widget, isName ? 1 : 0);
    }
    if (!fills) line->addStretch(1);  // fields keep their width
    m_layout->addLayout(line, row, 1);
}

void Panel::add(QWidget& control) {
    const int row = nextRow(growsDown(control));
    if (m_isColumn && qobject_cast<QGroupBox*>(&control)) m_layout->setRowStretch(row, 1000);
    m_layout->addWidget(widgetOf(control, nullptr), row, 0, 1, 2);
}

Panel Panel::group(const QString& title) {
    auto* box = new QGroupBox(title);
    add(*box);
    Panel panel(*box);
    panel.m_layout->setContentsMargins(PageMargin, 4, PageMargin, 6);
    return panel;
}

// Cells below an empty first heading begin with their labels.
static bool hasLabels(const QGridLayout& cells) {
    const auto* corner = qobject_cast<QLabel*>(cells.itemAtPosition(0, 0)->widget());
    return corner && corner->text().isEmpty();
}

// The widest label in front of a row (column 0), or the widest fields behind one; -1 when no row has a label.
static int widestIn(const QGridLayout& rows, int column) {
    int widest = -1;
    for (int row = 0; row < rows.rowCount(); ++row) {
        const QLayoutItem* label = rows.itemAtPosition(row, 0);
        if (label && label != rows.itemAtPosition(row, 1))
            widest = qMax(widest, rows.itemAtPosition(row, column)->sizeHint().width());
    }
    return widest;
}

// Rows with labels, in the panel and its groups, with the place where the labels begin.
static void collectRows(QGridLayout& rows, int left, QList<std::pair<QGridLayout*, int>>& found) {
    if (widestIn(rows, 0) >= 0) found.append({&rows, left});
    for (int i = 0; i < rows.count(); ++i) {
        auto* cells = qobject_cast<QGridLayout*>(rows.itemAt(i)->layout());
        if (cells && hasLabels(*cells)) found.append({cells, left});
        auto* group = qobject_cast<QGroupBox*>(rows.itemAt(i)->widget());
        if (auto* inner = group ? qobject_cast<QGridLayout*>(group->layout()) : nullptr)
            collectRows(*inner, left + group->contentsMargins().left() + inner->contentsMargins().left(),
                        found);
    }
}

// The controls of a row behind its label; null where something else stands.
static QHBoxLayout* lineOf(const QGridLayout& rows, int row) {
    QLayoutItem* item = rows.itemAtPosition(row, 1);
    return item && item != rows.itemAtPosition(row, 0) ? qobject_cast<QHBoxLayout*>(item->layout()) : nullptr;
}

static int widthOf(const QWidget& widget) {
    return qBound(widget.minimumWidth(), widget.sizeHint().width(), widget.maximumWidth());
}

namespace {

// Controls of several rows that look best when they are equally wide.
class Alike {
  public:
    void add(QHBoxLayout& line, QWidget& control) { m_members.append({&line, &control}); }

    // All become as wide as the widest, but for those whose row has no room for it.
    void even(int room) const {
        int widest = 0;
        for (const auto& [line, control] : m_members) widest = qMax(widest, widthOf(*control));
        for (const auto& [line, control] : m_members) {
            const int more = widest - widthOf(*control);
            if (more == 0 || widest > control->maximumWidth() || line->sizeHint().width() + more > room)
                continue;
            control->setMinimumWidth(widest);
            line->invalidate();
        }
    }

  private:
    QList<std::pair<QHBoxLayout*, QWidget*>> m_members;
};

}  // namespace

// The first fields of rows end below each other: codes, dates and amounts at one place, long texts at
// another. One for a few characters keeps its width, which tells how little it takes, unless it only shows.
static void evenFirstFields(const QGridLayout& rows, int room) {
    constexpr int WidestTiny = 64, WidestShort = 224;
    Alike tinyOnes, shortOnes, longOnes;
    for (int row = 0; row < rows.rowCount(); ++row) {
        QHBoxLayout* line = lineOf(rows, row);
        QWidget* field = line ? line->itemAt(0)->widget() : nullptr;
        if (!qobject_cast<QLineEdit*>(field) && !qobject_cast<QComboBox*>(field)) continue;
        const bool onlyShows =
            field->property("readOnly").toBool() && line->count() == 2 && line->itemAt(1)->spacerItem();
        const int width = field->sizeHint().width();
        Alike& kind = width > WidestShort ? longOnes : width > WidestTiny || onlyShows ? shortOnes : tinyOnes;
        kind.add(*line, *field);
        // Its like in the same row, gross and net weight, stays its like.
        for (int i = 1; i < line->count(); ++i) {
            QWidget* other = line->itemAt(i)->widget();
            if (other && other->metaObject() == field->metaObject() && other->sizeHint().width() == width)
                kind.add(*line, *other);
        }
    }
    for (const Alike& fields : {tinyOnes, shortOnes, longOnes}) fields.even(room);
}

// Behind first fields of one width, the second ones begin below each other.
static void evenSecondLabels(const QGridLayout& rows, int room) {
    constexpr int SecondLabel = 2;  // after the field and a space
    QMap<int, Alike> byFirstField;
    for (int row = 0; row < rows.rowCount(); ++row) {
        QHBoxLayout* line = lineOf(rows, row);
        if (!line || line->count() <= SecondLabel || !line->itemAt(0)->widget()) continue;
        auto* label = qobject_cast<QLabel*>(line->itemAt(SecondLabel)->widget());
        if (!label || !label->buddy() || !line->itemAt(1)->spacerItem()) continue;
        label->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
        byFirstField[widthOf(*line->itemAt(0)->widget())].add(*line, *label);
    }
    for (const Alike& labels : byFirstField) labels.even(room);
}

// The two ends of ranges are equally wide, whatever else stands below the first ones.
static void evenPairs(QGridLayout& cells) {
    if (cells.itemAtPosition(0, 3) || !cells.itemAtPosition(0, 2)) return;
    int widths[2] = {};
    for (int row = 1; row < cells.rowCount(); ++row)
        for (const int end : {0, 1})
            if (const QLayoutItem* cell = cells.itemAtPosition(row, 1 + end))
                if (qobject_cast<QLineEdit*>(cell->widget()))
                    widths[end] = qMax(widths[end], widthOf(*cell->widget()));
    if (widths[0] <= 2 * widths[1]) cells.setColumnMinimumWidth(2, widths[0]);
}

static void align(QGridLayout& panel) {
    // A panel may grow for it by a little, or up to the width of a small screen's half.
    const int room = qMax(panel.sizeHint().width() + 60, 640);
    QList<std::pair<QGridLayout*, int>> all;
    collectRows(panel, 0, all);
    int start = 0;
    for (const auto& [rows, left] : all)
        start = qMax(start, left + widestIn(*rows, 0) + rows->horizontalSpacing());
    for (const auto& [rows, left] : all) {
        const bool isCells = rows->parentWidget()->layout() != rows;
        const int fields = isCells ? rows->sizeHint().width() - widestIn(*rows, 0) : widestIn(*rows, 1);
        if (start + fields <= room) rows->setColumnMinimumWidth(0, start - left - rows->horizontalSpacing());
        if (isCells) {
            evenPairs(*rows);
        } else {
            evenFirstFields(*rows, qMax(fields, room - start));
            evenSecondLabels(*rows, qMax(fields, room - start));
        }
    }
}

void Panel::alignGroups() {
    align(*m_layout);
    for (QGridLayout* inner : m_widget->findChildren<QGridLayout*>()) {
        const QWidget* owner = inner->parentWidget();
        if (inner != m_layout && owner->layout() == inner && !qobject_cast<const QGroupBox*>(owner))
            align(*inner);
    }
    // Columns share the width equally, and would take it from the fields of the fuller one.
    for (QLineEdit* edit : m_widget->findChildren<QLineEdit*>())
        if (edit->parentWidget()->layout()) edit->setMinimumWidth(widthOf(*edit));
    // Layouts that are not yet on the screen would keep their former sizes, and squeeze the fields.
    for (QWidget* widget : m_widget->window()->findChildren<QWidget*>()) widget->updateGeometry();
    for (QLayout* layout : m_widget->window()->findChildren<QLayout*>()) layout->invalidate();
}

QList<Panel> Panel::addColumns(int count) {
    auto* line = new QHBoxLayout;
    line->setSpacing(2 * ItemSpacing);
    m_layout->addLayout(line, nextRow(false), 0, 1, 2);
    QList<Panel> panels;
    for (int i = 0; i < count; ++i) {
        panels << Panel(*new QWidget);
        panels.last().m_isColumn = true;
        line->addWidget(panels.last().m_widget, 1);
    }
    return panels;
}

QList<Panel> Panel::columnsAsNeeded(int count) {
    const QList<Panel> panels = addColumns(count);
    auto* line = static_cast<QHBoxLayout*>(m_layout->itemAt(m_layout->count() - 1)->layout());
    for (int i = 0; i < count; ++i) line->setStretch(i, 0);
    return panels;
}

Panel Panel::tab(const QString& title) {
    auto* tabs = m_widget->findChild<QTabWidget*>(QString(), Qt::FindDirectChildrenOnly);
    if (!tabs) {
        tabs = new QTabWidget;
        tabs->tabBar()->setFocusPolicy(Qt::NoFocus);
        tabs->setFocusPolicy(Qt::NoFocus);
        tabs->setUsesScrollButtons(true);
        m_layout->addWidget(tabs, nextRow(true), 0, 1, 2);
    }
    auto* content = new QWidget;
    Panel panel(*content);
    panel.m_layout->setContentsMargins(PageMargin, PageMargin, PageMargin, PageMargin);
    tabs->addTab(new ScrollingPage(content), title);
    return panel;
}

void Panel::addCells(const QList<Item>& items, bool headings) {
    // Rows with the same headings are one grid, so that their columns align.
    QGridLayout* grid = nullptr;
    if (!headings && m_layout->rowCount() > 1)
        if (QLayoutItem* last = m_layout->itemAtPosition(m_layout->rowCount() - 2, 0))
            grid = qobject_cast<QGridLayout*>(last->layout());
    if (!grid) {
        grid = new QGridLayout;
        grid->setHorizontalSpacing(2 * ItemSpacing);
        grid->setVerticalSpacing(RowSpacing);
        m_layout->addLayout(grid, nextRow(false), 0, 1, 2);
        grid->setColumnStretch(int(items.size()), 1);
    }
    const int row = grid->count() ? grid->rowCount() : 0;
    for (int i = 0; i < items.size(); ++i) {
        // The fields of a column end below each other.
        const bool fills = qobject_cast<QLineEdit*>(items[i].control);
        if (fills) items[i].control->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
        const bool isLabel = i == 0 && row > 0 && !items[i].control && hasLabels(*grid);
        const Qt::Alignment side = fills ? Qt::Alignment() : isLabel ? Qt::AlignRight : Qt::AlignLeft;
        grid->addWidget(widgetOf(items[i], nullptr), row, i, side | Qt::AlignVCenter);
    }
}

ScrollingPage::ScrollingPage(QWidget* content) {
    setFrameShape(NoFrame);
    setWidgetResizable(true);
    setFocusPolicy(Qt::NoFocus);
    setWidget(content);
    // The page of a tab has a background of its own.
    viewport()->setAutoFillBackground(false);
    content->setAutoFillBackground(false);
}

QSize ScrollingPage::sizeHint() const {
    return widget()->sizeHint().expandedTo(widget()->minimumSizeHint());
}

QSize ScrollingPage::minimumSizeHint() const {
    return {qMin(sizeHint().width(), 300), qMin(sizeHint().height(), 120)};
}
