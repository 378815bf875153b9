#include "platform/ui/form.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QBoxLayout>
#include <QKeyEvent>
#include <QPointer>
#include <QRadioButton>
#include <QScopedValueRollback>
#include <QScreen>
#include <QSpinBox>
#include <QTabBar>
#include <QTabWidget>

#include "platform/ui/discard_question.h"
#include "platform/ui/field_order.h"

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
    bool checking = false, confirming = false, isClickRefused = false;
    bool guardsTyping = true, wasTyped = false, goesBack = false;

    void noteLeft(QWidget* from, const QWidget* to) {
        for (QWidget* field = from; field && !field->isWindow(); field = field->parentWidget()) {
            const bool hasCheck = checks.contains(field) || dynamic_cast<CheckedField*>(field);
            if (hasCheck && field != to && !field->isAncestorOf(to) && !left.contains(field)) left << field;
        }
    }

    // Who has only been at Cancel has not left the field that he returns to.
    void noteReturn(const QWidget* to) {
        left.removeIf([to](const auto& field) { return field && (field == to || field->isAncestorOf(to)); });
    }

    // A button below the tabs would keep the cursor, and the next Enter would press it.
    static void enterPage(Form& form) {
        if (!form.tabs()->isAncestorOf(form.focusWidget())) form.showTab(form.tabs()->currentIndex());
    }
};

Form::Form(Buttons buttons)
    : BTNOK(*new Button("&OK", "dialog-ok-apply")),
      BTNCANCELA(*new Button(buttons == OkCancel ? "&Cancela" : "&Saida",
                             buttons == OkCancel ? "dialog-cancel" : "window-close")),
      d(std::make_unique<State>()) {
    setWindowFlag(Qt::WindowContextHelpButtonHint, false);
    auto* content = new QWidget;
    m_body = Panel(*content);
    constexpr int Margin = 8;
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(Margin, Margin, Margin, Margin);
    layout->setSpacing(Margin);
    layout->addWidget(new ScrollingPage(content), 1);
    d->buttonRow = new QHBoxLayout;
    d->buttonRow->setSpacing(6);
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
    // Also what is pasted with the mouse; the keys in other fields come by eventFilter().
    if (auto* edit = qobject_cast<QLineEdit*>(&control))
        connect(edit, &QLineEdit::textEdited, this, &Form::noteChange);
    // What is ticked or chosen is as easily lost as a text.
    for (auto* choice : control.findChildren<QRadioButton*>())
        connect(choice, &QRadioButton::clicked, this, &Form::noteChange);
    if (auto* box = qobject_cast<QCheckBox*>(&control))
        connect(box, &QCheckBox::clicked, this, &Form::noteChange);
    if (auto* list = qobject_cast<QComboBox*>(&control))
        connect(list, &QComboBox::activated, this, &Form::noteChange);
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
    m_body.alignGroups();
    d->wasTyped = false;
    const QSize room = screen()->availableGeometry().size() - QSize(16, 40);  // the window has a frame
    QSize wanted = testAttribute(Qt::WA_Resized) ? size() : sizeHint();
    // The caption, which many desktops write in bold, can be read beside the buttons of the window's frame.
    QFont bold = font();
    bold.setBold(true);
    wanted.setWidth(qMax(wanted.width(), QFontMetrics(bold).horizontalAdvance(windowTitle()) + 150));
    // Where the screen is scaled, a window may come out a pixel too small, and a page of it would scroll.
    if (!testAttribute(Qt::WA_Resized)) wanted += QSize(1, 1);
    // The bar that one direction needs takes nothing from the other.
    const int bar = style()->pixelMetric(QStyle::PM_ScrollBarExtent);
    const bool isTooHigh = wanted.height() > room.height(), isTooWide = wanted.width() > room.width();
    wanted += QSize(isTooHigh ? bar : 0, isTooWide ? bar : 0);
    setMinimumSize(minimumSize().boundedTo(room));
    resize(wanted.boundedTo(room));
    const int result = dialogs::run(*this);
    if (focusWidget()) focusWidget()->clearFocus();  // the next time begins in the first field again
    return result;
}

// A choice is entered at its chosen button.
static bool mayBeginAt(const QWidget& field) {
    return canBeTyped(field) && (!qobject_cast<const QRadioButton*>(&field) || isStop(field, nullptr));
}

// The keyboard walks through the controls as they stand on the form, whatever order the members have.
void Form::prepareFields() {
    // Where something is to be typed, Tab passes over a line that only shows; the mouse still copies from it.
    for (auto* edit : m_body.widget().findChildren<QLineEdit*>())
        if (!BTNOK.isHidden() && edit->isReadOnly()) edit->setFocusPolicy(Qt::ClickFocus);
    // Several lines that only show are as grey as one.
    for (auto* memo : m_body.widget().findChildren<QPlainTextEdit*>())
        memo->viewport()->setBackgroundRole(memo->isReadOnly() ? QPalette::Window : QPalette::Base);
    d->fields = fieldsIn(*m_body.widget().layout());
    const QWidgetList chain = d->fields + fieldsIn(*d->buttonRow);
    for (int i = 1; i < chain.size(); ++i) setTabOrder(chain[i - 1], chain[i]);
    if (focusWidget()) return;
    for (QWidget* field : chain)
        if (mayBeginAt(*field)) return field->setFocus();
}

void Form::showField(QWidget& field) {
    int index = -1;
    for (const QWidget* inner = &field; QTabWidget* tabs = tabsAround(*inner, index); inner = tabs)
        tabs->setCurrentIndex(index);
    field.setFocus(Qt::OtherFocusReason);
    if (!field.isEnabled()) return;  // by the check of the field before it
    if (auto* edit = qobject_cast<QLineEdit*>(&field)) selectWhole(*edit);
    if (auto* number = qobject_cast<QSpinBox*>(&field)) number->selectAll();
}

QTabWidget* Form::tabs() const {
    return findChild<QTabWidget*>();
}

void Form::showTab(int index) {
    if (!tabs() || index < 0 || index >= tabs()->count()) return;
    tabs()->setCurrentIndex(index);
    const auto* page = static_cast<ScrollingPage*>(tabs()->widget(index));
    for (QWidget* field : fieldsIn(*page->widget()->layout()))
        if (mayBeginAt(*field)) return showField(*field);
}

void Form::whenLeft(QWidget& field, std::function<bool()> check) {
    d->checks[&field] = std::move(check);
}

void Form::onKey(QWidget& field, int key, std::function<void()> handler) {
    d->keys << State::Key{&field, key, std::move(handler)};
}

void Form::lookUp(QWidget& field, std::function<void()> open) {
    // A second list takes the place of the first.
    d->keys.removeIf(
        [&](const State::Key& known) { return known.field == &field && known.key == Qt::Key_F8; });
    if (auto* edit = qobject_cast<QLineEdit*>(&field)) {
        open = [this, edit, choose = std::move(open)] {
            const QString before = edit->text();
            choose();
            if (edit->text() != before) noteChange();
        };
        delete edit->findChild<QAction*>("lookUp");
        QAction* action = edit->addAction(icon("edit-find"), QLineEdit::TrailingPosition);
        action->setObjectName("lookUp");
        action->setToolTip("F8");
        connect(action, &QAction::triggered, this, open);
    }
    onKey(field, Qt::Key_F8, std::move(open));
}

void Form::endAt(QWidget& field, QPushButton& button) {
    for (const int enter : {Qt::Key_Return, Qt::Key_Enter})
        onKey(field, enter, [this, &button] {
            if (leaveField()) button.setFocus();
        });
}

void Form::setEnterButton(QPushButton& button) {
    d->enterButton = &button;
}

// fields

static bool isCellEditor(const QWidget& widget) {
    return widget.parent() && qobject_cast<QAbstractItemView*>(widget.parent()->parent());
}

// On a small screen the next field may stand beyond the edge of its page. Some of what is around it shows too, above all
// its label.
static void scrollTo(const QWidget& field) {
    constexpr int Beside = 150, Below = 20;
    const QPoint middle = field.rect().center();
    for (QWidget* outer = field.parentWidget(); outer; outer = outer->parentWidget()) {
        auto* page = qobject_cast<QScrollArea*>(outer);
        if (!page) continue;
        const QPoint place = field.mapTo(page->widget(), middle);
        page->ensureVisible(place.x(), place.y(), middle.x() + Beside, middle.y() + Below);
    }
}

void Form::focusMoved(QWidget*, QWidget* to) {
    // Another window: a message or a list to choose from. The field is not left by that.
    if (!to || to->window() != this) return;
    setAttribute(Qt::WA_KeyboardFocusChange);  // as Tab does: a choice is marked while the cursor is in it
    if (to != this && QGuiApplication::mouseButtons() == Qt::NoButton) scrollTo(*to);
    QWidget* from = std::exchange(d->current, to);
    if (d->checking || !from || from == to) return;
    d->noteLeft(from, to);
    d->noteReturn(to);
    if (to == &BTNCANCELA) return;
    // A click that has only begun is waited for: a message in between would swallow it.
    if (QGuiApplication::mouseButtons() != Qt::NoButton) return;
    // A grid is in the midst of opening this editor, which a message would close and delete under its hands.
    if (isCellEditor(*to))
        QMetaObject::invokeMethod(this, &Form::checkLeftFields, Qt::QueuedConnection);
    else
        checkLeftFields();
}

bool Form::checkLeftFields() {
    if (d->checking) return true;
    const QScopedValueRollback checking(d->checking, true);
    const auto fields = std::exchange(d->left, {});
    bool fine = true;
    for (const QPointer<QWidget>& field : fields) {
        auto* checked = dynamic_cast<CheckedField*>(field.data());
        const auto check = d->checks.value(field);
        if ((!checked || checked->leave()) && (!field || !check || check())) continue;
        fine = false;
        if (field) showField(*field);
        break;
    }
    d->current = focusWidget();
    return fine;
}

// What was typed may open or close the fields behind it, so a field is checked before a key looks for the next one.
// Meanwhile the form itself has the cursor. False: the check has led it elsewhere, or back.
bool Form::leaveField() {
    setFocus();
    return focusWidget() == this;
}

bool Form::isGoingBack() const {
    return d->goesBack;
}

// A check that failed in the midst of the turn could not turn the page back.
void Form::turnPageByKey(const std::function<void()>& turn) {
    if (!leaveField()) return;
    turn();
    State::enterPage(*this);
}

static bool isTyping(const QWidget& target, const QKeyEvent& key) {
    const QVariant isReadOnly = target.property("readOnly");
    const bool writes =
        !key.text().isEmpty() && key.text().front().isPrint() && !(key.modifiers() & Qt::AltModifier);
    return isReadOnly.isValid() && !isReadOnly.toBool() && (writes || key.matches(QKeySequence::Paste));
}

static bool isTabOf(const Form& form, QObject* watched) {
    const auto* tabs = qobject_cast<QTabBar*>(watched);
    return tabs && tabs->window() == &form;
}

// A button would click a moment after its key: perhaps in the midst of a run that another one has begun. As with the
// mouse the field before it is left first.
static bool pressAtOnce(const Form& form, QObject* watched, const QShortcutEvent& shortcut) {
    auto* button = qobject_cast<QAbstractButton*>(watched);
    if (!button || button->window() != &form || shortcut.isAmbiguous()) return false;
    if (button->focusPolicy() != Qt::NoFocus) button->setFocus(Qt::ShortcutFocusReason);
    if (button->focusPolicy() == Qt::NoFocus || form.focusWidget() == button) button->click();
    return true;
}

// Enter in an empty last line of a text leads on, and takes the line along; with Shift it begins one more.
static bool leavesText(QWidget& target, const QKeyEvent& key) {
    auto* memo = qobject_cast<QPlainTextEdit*>(&target);
    if (!memo || memo->isReadOnly() || !isEnter(key) || key.modifiers() & Qt::ShiftModifier) return false;
    QTextCursor cursor = memo->textCursor();
    if (!cursor.atEnd() || !cursor.atBlockStart()) return false;
    cursor.deletePreviousChar();
    return true;
}

bool Form::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::MouseButtonRelease && !d->left.isEmpty() && watched->isWidgetType()) {
        auto* target = static_cast<QWidget*>(watched);
        // What Cancel doesn't take, when the mouse has left it before it was let go, comes by the form.
        if (target->window() == this && focusWidget() != &BTNCANCELA) {
            auto* button = qobject_cast<QAbstractButton*>(target);
            const bool isPressed = button && button->isDown(), mayGoOn = checkLeftFields();
            if (isPressed) button->setDown(mayGoOn);  // a warning in between has let go of it
            d->isClickRefused = !mayGoOn;
            if (!mayGoOn) return true;
        }
    }
    // The second half of a double click goes the way of the first one.
    if (event->type() == QEvent::MouseButtonPress && watched->isWidgetType()) d->isClickRefused = false;
    if (event->type() == QEvent::MouseButtonDblClick && d->isClickRefused) return true;
    if (event->type() == QEvent::MouseButtonRelease && isTabOf(*this, watched)) State::enterPage(*this);
    if (event->type() == QEvent::Shortcut && isTabOf(*this, watched)) {
        turnPageByKey([&] { watched->event(event); });
        return true;
    }
    if (event->type() == QEvent::Shortcut &&
        pressAtOnce(*this, watched, *static_cast<QShortcutEvent*>(event)))
        return true;
    if (event->type() == QEvent::KeyPress && watched->isWidgetType()) {
        auto* target = static_cast<QWidget*>(watched);
        if (target->window() == this && isTyping(*target, *static_cast<QKeyEvent*>(event))) noteChange();
        if (target->window() == this && handleKey(*target, *static_cast<QKeyEvent*>(event))) return true;
        if (target->window() == this && leavesText(*target, *static_cast<QKeyEvent*>(event))) {
            keyPressEvent(static_cast<QKeyEvent*>(event));
            return true;
        }
    }
    return QDialog::eventFilter(watched, event);
}

bool Form::handleKey(const QWidget& target, QKeyEvent& event) {
    const bool forward = event.matches(QKeySequence::NextChild);
    if (tabs() && (forward || event.matches(QKeySequence::PreviousChild))) {
        turnPageByKey([&] { turnPage(forward ? 1 : -1); });
        return true;
    }
    for (const State::Key& wanted : d->keys) {
        if (wanted.key != event.key() || (wanted.field != &target && !wanted.field->isAncestorOf(&target)))
            continue;
        const auto handler = wanted.handler;
        handler();
        return true;
    }
    // Alt with a letter that no button has would write it over the selected text.
    const auto held = event.modifiers() & (Qt::AltModifier | Qt::ControlModifier | Qt::MetaModifier);
    return held == Qt::AltModifier && !event.text().isEmpty() && event.text().front().isPrint();
}

// After the last tab comes the first one.
void Form::turnPage(int step) {
    const int count = tabs()->count();
    int index = tabs()->currentIndex();
    do {
        index = (index + step + count) % count;
    } while (index != tabs()->currentIndex() &&
             !(tabs()->isTabEnabled(index) && tabs()->isTabVisible(index)));
    showTab(index);
}

// Esc

void Form::pressOk() {
    if (d->confirming) return;
    BTNOK.setFocus();
    if (!checkLeftFields() || focusWidget() != &BTNOK) return;
    bool done = false;
    {
        const QScopedValueRollback confirming(d->confirming, true);
        done = confirm();
    }
    if (done) accept();
}

void Form::reject() {
    if (!d->confirming) QDialog::reject();
}

void Form::noteChange() {
    d->wasTyped = true;
}

void Form::noteSaved() {
    d->wasTyped = false;
}

void Form::letEscapeClose() {
    d->guardsTyping = false;
}

// Esc also closes messages, so it is easily pressed once too often, and the cross stands beside other
// buttons.
bool Form::mayEscape() const {
    if (d->confirming || !d->wasTyped || !d->guardsTyping || d->enterButton || BTNOK.isHidden()) return true;
    return mayDiscardTyping();
}

void Form::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_Escape && !mayEscape()) return;
    if (!isEnter(*event)) return QDialog::keyPressEvent(event);
    auto* button = qobject_cast<QPushButton*>(focusWidget());
    // One that is held too long runs through the fields, and stops at the first button.
    if (event->isAutoRepeat() && (button || d->enterButton)) return;
    if (button) return button->click();
    if (d->enterButton) {
        d->enterButton->setFocus();
        if (focusWidget() == d->enterButton) d->enterButton->click();
        return;
    }
    goToNextField();
}

void Form::closeEvent(QCloseEvent* event) {
    mayEscape() ? QDialog::closeEvent(event) : event->ignore();
}

void Form::goToNextField() {
    qsizetype place = -1;
    for (QWidget* from = focusWidget(); place < 0 && from && from != this; from = from->parentWidget())
        place = d->fields.indexOf(from);
    const QWidget* from = d->fields.value(place);
    if (!leaveField()) return;
    for (++place; place < d->fields.size(); ++place)
        if (isStop(*d->fields[place], from) && canBeTyped(*d->fields[place]))
            return showField(*d->fields[place]);
    (BTNOK.isHidden() ? BTNCANCELA : BTNOK).setFocus();
    // A form may wait for an OK of its own.
    for (QWidget* button : fieldsIn(*d->buttonRow) + d->fields.mid(d->fields.indexOf(from) + 1))
        if (focusWidget() == this && canBeTyped(*button)) button->setFocus();
}

// Where Tab leads from the field.
static QWidget* neighbourOf(const QWidget& field, bool forward) {
    const auto step = forward ? &QWidget::nextInFocusChain : &QWidget::previousInFocusChain;
    QWidget* next = (field.*step)();
    while (next != &field && !(next->focusPolicy() & Qt::TabFocus && !next->focusProxy() &&
                               next->isVisible() && next->isEnabled()))
        next = (next->*step)();
    return next;
}

// Also Qt comes here, when the field with the cursor has been closed or hidden.
bool Form::focusNextPrevChild(bool forward) {
    const QPointer<QWidget> from = focusWidget();
    if (!from || from == this || !from->isVisible() || !from->isEnabled() ||
        neighbourOf(*from, forward) == &BTNCANCELA)
        return QDialog::focusNextPrevChild(forward);
    const QScopedValueRollback goesBack(d->goesBack, !forward);
    if (leaveField() && from)
        neighbourOf(*from, forward)->setFocus(forward ? Qt::TabFocusReason : Qt::BacktabFocusReason);
    return true;
}
