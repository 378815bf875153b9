#include "platform/ui/controls.h"

#include <QButtonGroup>
#include <QFontDatabase>
#include <QKeyEvent>
#include <QMetaMethod>
#include <QRadioButton>
#include <QRegularExpression>
#include <QScopedValueRollback>
#include <QScrollBar>
#include <QStylePainter>
#include <QVBoxLayout>
#include <QValidator>
#include <QWheelEvent>
#include <algorithm>

#include "platform/files/ansi_text.h"
#include "platform/ui/left_out.h"
#include "platform/ui/style.h"

LineEdit::LineEdit(int length) {
    setLength(length);
}

void LineEdit::setLength(int length) {
    m_length = length > 0 ? length : 32767;
    setMaxLength(m_length);
    if (m_dropsMarks) dropMarks();
    updateGeometry();
}

static QString withoutMarks(QString text) {
    static const QRegularExpression marks("[./\\s-]");
    return text.remove(marks);
}

// Words like ISENTO, and the dot alone, keep their marks.
static bool hasDigit(const QString& text) {
    return std::ranges::any_of(text, [](QChar character) { return character.isDigit(); });
}

namespace {
class WithoutMarks : public QValidator {
  public:
    WithoutMarks(QObject* parent, int length) : QValidator(parent), m_length(length) {}
    State validate(QString& text, int& cursor) const override {
        if (hasDigit(text)) {
            cursor = int(withoutMarks(text.left(cursor)).size());
            text = withoutMarks(text).toUpper();
        }
        return text.size() <= m_length ? Acceptable : Invalid;
    }

  private:
    int m_length;
};
}  // namespace

void LineEdit::dropMarks() {
    m_dropsMarks = true;
    setMaxLength(qMin(2 * m_length, 32767));
    setValidator(new WithoutMarks(this, m_length));
}

int LineEdit::length() const {
    return m_dropsMarks ? m_length : maxLength();
}

// A CNPJ or the key of a note comes with its marks from other programs; "12 - 14" is no such number.
QString LineEdit::take(const QString& text) {
    static const QRegularExpression longNumber("^(\\d[./\\s-]*){9,}$");
    const bool needsRoom = text.size() > room() && longNumber.match(text).hasMatch();
    const bool dropsMarks = m_dropsMarks && hasDigit(text);
    return EntryLine::take(needsRoom || dropsMarks ? withoutMarks(text) : text);
}

QSize LineEdit::sizeHint() const {
    return fieldSize(*this, m_length == 32767 ? 30 : m_length);
}

MemoEdit::MemoEdit(int lines, int length) : m_lines(lines), m_length(length) {
    setTabChangesFocus(true);
    connect(document(), &QTextDocument::contentsChange, this, [this](int place, int, int added) {
        if (!m_isTidying) m_added = {place, added};
    });
    connect(this, &QPlainTextEdit::textChanged, this, &MemoEdit::tidy);
}

// Whatever way a text has come in, what has no room of it goes; the user's must be one that tables can keep.
void MemoEdit::tidy() {
    if (m_isTidying) return;
    const QScopedValueRollback tidying(m_isTidying, true);
    const QString all = toPlainText();
    // The document counts an end that the text doesn't have.
    const qsizetype place = qMin(qsizetype(m_added.first), all.size());
    const QString added = all.mid(place, m_added.second);
    const QString plain = hasFocus() ? files::withPlainSigns(added) : added;
    const QString stored = hasFocus() ? files::withoutUnstorable(plain) : added;
    const qsizetype room = m_length > 0 ? m_length - (all.size() - added.size()) : stored.size();
    const QString fitting = stored.left(qMax(room, qsizetype(0)));
    if (fitting == added) return;
    QTextCursor cursor = textCursor();
    cursor.setPosition(int(place));
    cursor.setPosition(int(place + added.size()), QTextCursor::KeepAnchor);
    cursor.insertText(fitting);
    setTextCursor(cursor);
    if (!hasFocus()) return;
    const QString left = stored.mid(fitting.size()), unstorable = files::unstorableIn(plain);
    if (added.size() > 2) return tellLeftOut(*this, left, unstorable);
    if (!left.isEmpty()) hintAtLength(*this, m_length);
    if (!unstorable.isEmpty()) hintAtUnstorable(*this, unstorable);
}

QSize MemoEdit::sizeHint() const {
    return {fieldSize(*this, 60).width(), fontMetrics().lineSpacing() * m_lines + 12};
}

RadioGroup::RadioGroup(const QString& title, const QStringList& items, Direction direction)
    : QGroupBox(title), m_buttons(new QButtonGroup(this)) {
    auto* layout =
        new QBoxLayout(direction == Down ? QBoxLayout::TopToBottom : QBoxLayout::LeftToRight, this);
    if (title.isEmpty()) {
        setFlat(true);
        setContentsMargins(0, 0, 0, 0);
        layout->setContentsMargins(0, 0, 0, 0);
    } else {
        layout->setContentsMargins(8, 4, 8, 6);
    }
    layout->setSpacing(direction == Down ? 3 : 14);
    for (const QString& item : items) {
        auto* button = new QRadioButton(item);
        m_buttons->addButton(button, int(m_buttons->buttons().size()));
        layout->addWidget(button);
    }
    layout->addStretch();
    connect(m_buttons, &QButtonGroup::idToggled, this, [this](int id, bool on) {
        if (!on) return;
        // Whoever comes with the keyboard comes to the chosen one.
        for (QAbstractButton* button : m_buttons->buttons())
            button->setFocusPolicy(button->isChecked() ? Qt::StrongFocus : Qt::ClickFocus);
        emit indexChanged(id);
    });
}

QSize RadioGroup::minimumSizeHint() const {
    return isFlat() ? layout()->minimumSize() : QGroupBox::minimumSizeHint();
}

int RadioGroup::index() const {
    return m_buttons->checkedId();
}

void RadioGroup::setIndex(int index) {
    if (QAbstractButton* button = m_buttons->button(index)) {
        button->setChecked(true);
    } else if (QAbstractButton* checked = m_buttons->checkedButton()) {
        m_buttons->setExclusive(false);
        checked->setChecked(false);
        m_buttons->setExclusive(true);
    }
}

ChoiceBox::ChoiceBox(const QStringList& items) {
    setMaxVisibleItems(20);
    setItems(items);
}

void ChoiceBox::setItems(const QStringList& items, int index) {
    clear();
    addItems(items);
    setCurrentIndex(index);
}

void ChoiceBox::wheelEvent(QWheelEvent* event) {
    event->ignore();
}

// In a window that only shows things it looks like the edits there.
void ChoiceBox::paintEvent(QPaintEvent* event) {
    if (!testAttribute(Qt::WA_TransparentForMouseEvents)) return QComboBox::paintEvent(event);
    QStylePainter painter(this);
    QStyleOptionFrame frame;
    frame.initFrom(this);
    frame.lineWidth = style()->pixelMetric(QStyle::PM_DefaultFrameWidth);
    frame.state |= QStyle::State_Sunken | QStyle::State_ReadOnly;
    painter.drawPrimitive(QStyle::PE_PanelLineEdit, frame);
    painter.drawText(rect().adjusted(4, 0, -4, 0), Qt::AlignVCenter, currentText());
}

Button::Button(const QString& caption, const QString& iconName) : QPushButton(caption) {
    if (!iconName.isEmpty()) setIcon(::icon(iconName));
}

ListBox::ListBox(int columns, int lines) : m_columns(columns), m_lines(lines) {
    QFont font("Liberation Mono");
    font.setStyleHint(QFont::Monospace);
    font.setPointSizeF(this->font().pointSizeF());
    setFont(font);
    setUniformItemSizes(true);
}

void ListBox::setLines(const QStringList& lines) {
    clear();
    addItems(lines);
}

QStringList ListBox::lines() const {
    QStringList result;
    for (int i = 0; i < count(); ++i) result << item(i)->text();
    return result;
}

bool isEnter(const QKeyEvent& event) {
    return event.key() == Qt::Key_Return || event.key() == Qt::Key_Enter;
}

void ListBox::keyPressEvent(QKeyEvent* event) {
    const bool opens = currentItem() && isSignalConnected(QMetaMethod::fromSignal(&ListBox::itemActivated));
    QListWidget::keyPressEvent(event);
    if (opens && isEnter(*event)) event->accept();
}

QSize ListBox::sizeHint() const {
    return {fontMetrics().horizontalAdvance('0') * m_columns + verticalScrollBar()->sizeHint().width() + 12,
            fontMetrics().lineSpacing() * m_lines + 8};
}
