#include "platform/ui/form.h"

#include <QApplication>
#include <QGridLayout>
#include <QKeyEvent>
#include <QPointer>
#include <QRadioButton>
#include <QScreen>
#include <QScrollArea>
#include <QScrollBar>
#include <QTabBar>
#include <QTabWidget>

namespace {

// Shows its content whole as long as the screen has room for it, and scrolls when it has not.
class ScrollingPage : public QScrollArea {
  public:
    explicit ScrollingPage(QWidget* content) {
        setFrameShape(NoFrame);
        setWidgetResizable(true);
        setFocusPolicy(Qt::NoFocus);
        setWidget(content);
        // The page of a tab has a background of its own.
        viewport()->setAutoFillBackground(false);
        content->setAutoFillBackground(false);
    }
    QSize sizeHint() const override { return widget()->sizeHint().expandedTo(widget()->minimumSizeHint()); }
    QSize minimumSizeHint() const override {
        return {qMin(sizeHint().width(), 300), qMin(sizeHint().height(), 120)};
    }
};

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

// All controls that take the keyboard, in the order in which the form shows them.
void collectFields(QWidget* widget, QWidgetList& fields);

void collectFields(QLayout* layout, QWidgetList& fields) {
    for (int i = 0; i < layout->count(); ++i) {
        if (QWidget* widget = layout->itemAt(i)->widget()) collectFields(widget, fields);
        if (QLayout* inner = layout->itemAt(i)->layout()) collectFields(inner, fields);
    }
}

void collectFields(QWidget* widget, QWidgetList& fields) {
    if (auto* tabs = qobject_cast<QTabWidget*>(widget)) {
        for (int i = 0; i < tabs->count(); ++i) collectFields(tabs->widget(i), fields);
    } else if (auto* page = dynamic_cast<ScrollingPage*>(widget)) {
        collectFields(page->widget(), fields);
    } else if (widget->focusPolicy() & Qt::TabFocus) {
        fields << widget;
    } else if (widget->layout()) {
        collectFields(widget->layout(), fields);
    }
}

bool isReadOnly(const QWidget& widget) {
    return widget.property("readOnly").toBool();
}

QTabWidget* tabsAround(const QWidget* widget, int* index) {
    for (const QWidget* page = widget; page && !page->isWindow(); page = page->parentWidget()) {
        auto* tabs =
            qobject_cast<QTabWidget*>(page->parentWidget() ? page->parentWidget()->parentWidget() : nullptr);
        if (tabs && (*index = tabs->indexOf(const_cast<QWidget*>(page))) >= 0) return tabs;
    }
    return nullptr;
}

// Enabled and not hidden by itself, whatever tab is in front.
bool canBeTyped(const QWidget& field) {
    for (const QWidget* widget = &field; !widget->isWindow(); widget = widget->parentWidget()) {
        int index = -1;
        if (QTabWidget* tabs = tabsAround(widget, &index); tabs && tabs->widget(index) == widget) {
            if (!tabs->isTabEnabled(index) || !tabs->isTabVisible(index)) return false;
        } else if (widget->isHidden()) {
            return false;
        }
    }
    return field.isEnabled() && !isReadOnly(field);
}

// Whether Enter stops at the control on its way from another one: at one button of each choice, and at no
// button that opens something.
bool isStop(const QWidget& field, const QWidget* from) {
    const auto* radio = qobject_cast<const QRadioButton*>(&field);
    if (!radio) return !qobject_cast<const QPushButton*>(&field);
    if (qobject_cast<const QRadioButton*>(from) && from->parent() == radio->parent()) return false;
    const auto choice = radio->parent()->findChildren<QRadioButton*>(QString(), Qt::FindDirectChildrenOnly);
    const bool undecided =
        std::none_of(choice.begin(), choice.end(), [](auto* other) { return other->isChecked(); });
    return radio->isChecked() || (undecided && radio == choice.first());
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
        // A name that a look-up fills in takes what the row has left, and never widens the form.
        const bool isName = items[i].control && label;
        if (isName) {
            label->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
            label->setMinimumWidth(150);
            fills = true;
        }
        line->addWidget(widget, isName ? 1 : 0);
    }
    if (!fills) line->addStretch();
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
    for (int i = 0; i < items.size(); ++i)
        grid->addWidget(widgetOf(items[i], nullptr), row, i, Qt::AlignLeft | Qt::AlignVCenter);
}

struct Form::State {
    struct Key {
        QWidget* field;
        int key;
        std::function<void()> handler;
    };
    QHash<const QWidget*, std::function<bool()>> checks;
    QList<Key> keys;
    QWidgetList fields;             // in the order of the form, once it has been shown
    QPointer<QWidget> current;      // the field that the cursor is in, or was before another window opened
    QList<QPointer<QWidget>> left;  // fields left, with their checks still to run
    QPushButton* enterButton = nullptr;
    QHBoxLayout* buttonRow = nullptr;
    bool checking = false, confirming = false;
};

Form::Form(Buttons buttons)
    : BTNOK(*new Button("&OK", "dialog-ok-apply")),
      BTNCANCELA(*new Button(buttons == OkCancel ? "&Cancela" : "&Saida",
                             buttons == OkCancel ? "dialog-cancel" : "window-close")),
      d(std::make_unique<State>()) {
    setWindowFlag(Qt::WindowContextHelpButtonHint, false);
    auto* content = new QWidget;
    m_body = Panel(*content);
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(PageMargin, PageMargin, PageMargin, PageMargin);
    layout->setSpacing(PageMargin);
    layout->addWidget(new ScrollingPage(content), 1);
    d->buttonRow = new QHBoxLayout;
    d->buttonRow->setSpacing(ItemSpacing);
    layout->addLayout(d->buttonRow);
    d->buttonRow->addStretch();
    adoptWidget(BTNOK, "BTNOK");
    adoptWidget(BTNCANCELA, buttons == OkCancel ? "BTNCANCELA" : "BTNSAIDA");
    for (QPushButton* button : {&BTNOK, &BTNCANCELA}) {
        button->setMinimumWidth(90);
        d->buttonRow->addWidget(button);
    }
    BTNOK.setVisible(buttons == OkCancel);
    BTNCANCELA.show();

    connect(&BTNOK, &QPushButton::clicked, this, &Form::pressOk);
    connect(&BTNCANCELA, &QPushButton::clicked, this, &Form::reject);
    connect(qApp, &QApplication::focusChanged, this, &Form::focusMoved);
    qApp->installEventFilter(this);
}

Form::~Form() {
    // What the controls report while they go must not reach a form that is half gone.
    disconnect(qApp, nullptr, this, nullptr);
    qApp->removeEventFilter(this);
}

void Form::adoptWidget(QWidget& control, const char* name) {
    control.setObjectName(name);
    control.setParent(this);
    control.hide();
    control.setAttribute(Qt::WA_WState_ExplicitShowHide, false);
    if (auto* label = qobject_cast<QLabel*>(&control)) label->setTextFormat(Qt::PlainText);
    if (auto* button = qobject_cast<QPushButton*>(&control)) button->setAutoDefault(false);
}

void Form::addAction(QPushButton& button) {
    // In front of the stretch that keeps OK on the right.
    int place = 0;
    while (!d->buttonRow->itemAt(place)->spacerItem()) ++place;
    d->buttonRow->insertWidget(place, &button);
    button.show();
}

int Form::exec() {
    prepareFields();
    const QSize room = screen()->availableGeometry().size() - QSize(16, 40);  // the window has a frame
    QSize wanted = testAttribute(Qt::WA_Resized) ? size() : sizeHint();
    if (wanted.height() > room.height()) wanted.rwidth() += style()->pixelMetric(QStyle::PM_ScrollBarExtent);
    resize(wanted.boundedTo(room));
    const int result = dialogs::run(*this);
    if (focusWidget()) focusWidget()->clearFocus();  // the next time begins in the first field again
    return result;
}

// The keyboard walks through the controls as they stand on the form, whatever order the members have.
void Form::prepareFields() {
    d->fields.clear();
    collectFields(m_body.widget().layout(), d->fields);
    QWidgetList chain = d->fields;
    collectFields(d->buttonRow, chain);
    for (int i = 1; i < chain.size(); ++i) setTabOrder(chain[i - 1], chain[i]);
    if (focusWidget()) return;
    for (QWidget* field : chain)
        if (canBeTyped(*field)) return field->setFocus();
}

void Form::showField(QWidget& field) {
    int index = -1;
    for (const QWidget* inner = &field; QTabWidget* tabs = tabsAround(inner, &index); inner = tabs)
        tabs->setCurrentIndex(index);
    field.setFocus(Qt::OtherFocusReason);
    if (auto* edit = qobject_cast<QLineEdit*>(&field)) edit->selectAll();
}

void Form::showTab(int index) {
    auto* tabs = findChild<QTabWidget*>();
    if (!tabs || index < 0 || index >= tabs->count()) return;
    tabs->setCurrentIndex(index);
    QWidgetList fields;
    collectFields(tabs->widget(index), fields);
    for (QWidget* field : fields)
        if (canBeTyped(*field)) return showField(*field);
}

void Form::whenLeft(QWidget& field, std::function<bool()> check) {
    d->checks[&field] = std::move(check);
}

void Form::onKey(QWidget& field, int key, std::function<void()> handler) {
    d->keys << State::Key{&field, key, std::move(handler)};
}

void Form::lookUp(QWidget& field, std::function<void()> open) {
    if (auto* edit = qobject_cast<QLineEdit*>(&field)) {
        QAction* action = edit->addAction(icon("edit-find"), QLineEdit::TrailingPosition);
        action->setToolTip("F8");
        connect(action, &QAction::triggered, this, open);
    }
    onKey(field, Qt::Key_F8, std::move(open));
}

void Form::setEnterButton(QPushButton& button) {
    d->enterButton = &button;
}

// fields

void Form::focusMoved(QWidget*, QWidget* to) {
    // Another window: a message or a list to choose from. The field is not left by that.
    if (!to || to->window() != this) return;
    QWidget* from = std::exchange(d->current, to);
    if (d->checking || !from || from == to) return;
    for (QWidget* field = from; field && field != this; field = field->parentWidget())
        if (d->checks.contains(field) && field != to && !field->isAncestorOf(to) && !d->left.contains(field))
            d->left << field;
    if (to == &BTNCANCELA) return;
    // A click that has only begun is waited for: a message in between would swallow it.
    if (QGuiApplication::mouseButtons() == Qt::NoButton) checkLeftFields();
}

bool Form::checkLeftFields() {
    if (d->checking) return true;
    d->checking = true;
    const auto fields = std::exchange(d->left, {});
    bool fine = true;
    for (const QPointer<QWidget>& field : fields) {
        if (!field || d->checks[field]()) continue;
        fine = false;
        if (field) showField(*field);
        break;
    }
    d->checking = false;
    d->current = focusWidget();
    return fine;
}

bool Form::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::MouseButtonRelease && !d->left.isEmpty() && watched->isWidgetType()) {
        auto* target = static_cast<QWidget*>(watched);
        if (target->window() == this && target != &BTNCANCELA && !checkLeftFields()) {
            if (auto* button = qobject_cast<QAbstractButton*>(target)) button->setDown(false);
            return true;
        }
    }
    if (event->type() == QEvent::KeyPress && watched->isWidgetType()) {
        auto* target = static_cast<QWidget*>(watched);
        const int key = static_cast<QKeyEvent*>(event)->key();
        if (target->window() == this)
            for (const State::Key& wanted : d->keys)
                if (wanted.key == key && (wanted.field == target || wanted.field->isAncestorOf(target))) {
                    const auto handler = wanted.handler;
                    handler();
                    return true;
                }
    }
    return QDialog::eventFilter(watched, event);
}

// Esc

void Form::pressOk() {
    if (d->confirming) return;
    BTNOK.setFocus();
    if (!checkLeftFields() || focusWidget() != &BTNOK) return;
    struct Confirming {
        bool& flag;
        explicit Confirming(bool& f) : flag(f) { flag = true; }
        ~Confirming() { flag = false; }
    };
    bool done = false;
    {
        const Confirming guard(d->confirming);
        done = confirm();
    }
    if (done) accept();
}

void Form::reject() {
    if (!d->confirming) QDialog::reject();
}

void Form::keyPressEvent(QKeyEvent* event) {
    if (event->key() != Qt::Key_Return && event->key() != Qt::Key_Enter) return QDialog::keyPressEvent(event);
    if (auto* button = qobject_cast<QPushButton*>(focusWidget())) return button->click();
    if (d->enterButton) {
        d->enterButton->setFocus();
        if (focusWidget() == d->enterButton) d->enterButton->click();
        return;
    }
    goToNextField();
}

void Form::goToNextField() {
    QWidget* from = focusWidget();
    qsizetype place = d->fields.indexOf(from);
    for (; place < 0 && from && from != this; from = from->parentWidget()) place = d->fields.indexOf(from);
    for (++place; place < d->fields.size(); ++place) {
        QWidget* field = d->fields[place];
        if (isStop(*field, focusWidget()) && canBeTyped(*field)) return showField(*field);
    }
    (BTNOK.isHidden() ? BTNCANCELA : BTNOK).setFocus();
}
