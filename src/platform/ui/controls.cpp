#include "platform/ui/controls.h"

#include <QButtonGroup>
#include <QFontDatabase>
#include <QRadioButton>
#include <QRegularExpression>
#include <QScrollBar>
#include <QStylePainter>
#include <QVBoxLayout>
#include <QValidator>
#include <QWheelEvent>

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

namespace {
class WithoutMarks : public QValidator {
  public:
    WithoutMarks(QObject* parent, int length) : QValidator(parent), m_length(length) {}
    State validate(QString& text, int& cursor) const override {
        static const QRegularExpression marks("[./\\s-]"), number("^\\s*\\d");
        // Words like ISENTO, and the dot alone, stay.
        if (text.contains(number)) {
            cursor = int(text.left(cursor).remove(marks).size());
            text.remove(marks);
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

QSize LineEdit::sizeHint() const {
    return fieldSize(*this, m_length == 32767 ? 30 : m_length);
}

MemoEdit::MemoEdit(int lines, int length) : m_lines(lines), m_length(length) {
    setTabChangesFocus(true);
    // A paste may be longer than what the field takes.
    connect(this, &QPlainTextEdit::textChanged, this, [this] {
        if (m_length <= 0 || toPlainText().size() <= m_length) return;
        const int cursor = qMin(textCursor().position(), m_length);
        setPlainText(toPlainText().left(m_length));
        QTextCursor place = textCursor();
        place.setPosition(cursor);
        setTextCursor(place);
    });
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

QSize ListBox::sizeHint() const {
    return {fontMetrics().horizontalAdvance('0') * m_columns + verticalScrollBar()->sizeHint().width() + 12,
            fontMetrics().lineSpacing() * m_lines + 8};
}
