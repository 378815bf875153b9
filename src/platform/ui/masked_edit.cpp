#include "platform/ui/masked_edit.h"

#include <QFocusEvent>
#include <QKeyEvent>

#include "platform/ui/left_out.h"
#include "platform/ui/style.h"

namespace {

bool isSlot(QChar pattern) {
    return pattern == '9' || pattern == 'a' || pattern == 'c';
}

bool fits(QChar character, QChar pattern) {
    if (character == ' ') return true;
    if (pattern == '9') return character >= '0' && character <= '9';
    if (pattern == 'a') return character.isLetterOrNumber();
    return character.isPrint();
}

struct Pattern {
    QString slots_;  // without the marks around it
    bool alignsRight;
};

Pattern parse(const QString& mask) {
    const QString pattern = mask.section(';', 0, 0);
    const bool alignsRight = pattern.startsWith('!');
    return {pattern.mid(alignsRight ? 1 : 0), alignsRight};
}

QString blankText(const QString& pattern) {
    QString text = pattern;
    for (QChar& character : text)
        if (isSlot(character)) character = ' ';
    return text;
}

// Digits that are fewer than their places go to the right end of them; free text stays on the left.
void alignRight(QString& text, const QString& pattern) {
    for (qsizetype from = 0; from < pattern.size(); ++from) {
        qsizetype to = from;
        while (to < pattern.size() && pattern[to] == '9') ++to;
        if (to == from) continue;
        const QString digits = text.mid(from, to - from).remove(' ');
        text.replace(from, to - from, digits.rightJustified(to - from));
        from = to;
    }
}

// Where typing goes on after a separator: behind the next literal. A section that nothing was typed into is
// not left, so that "/" after the second digit of a day does not skip the month.
qsizetype nextSection(const QString& text, const QString& pattern, qsizetype place) {
    if (place > 0 && !isSlot(pattern[place - 1]) && text.at(place) == ' ') return place;
    while (place < pattern.size() && isSlot(pattern[place])) ++place;
    if (place == pattern.size()) return -1;
    while (place < pattern.size() && !isSlot(pattern[place])) ++place;
    return place;
}

// Puts one character at the place or the next one that takes it; returns where the following one goes.
qsizetype put(QString& text, const QString& pattern, qsizetype place, QChar character) {
    if (place < pattern.size() && !isSlot(pattern[place]) && character == pattern[place]) return place + 1;
    qsizetype slot = place;
    while (slot < pattern.size() && !isSlot(pattern[slot])) ++slot;
    if (slot == pattern.size()) return place;
    if (fits(character, pattern[slot])) {
        text[slot] = character;
        return slot + 1;
    }
    if (character.isLetterOrNumber()) return place;
    const qsizetype next = nextSection(text, pattern, place);
    return next < 0 ? place : next;
}

}  // namespace

MaskedEdit::MaskedEdit(const QString& mask) {
    // Whatever way a text comes in, it leaves this slot in the form of the mask.
    connect(this, &QLineEdit::textChanged, this, [this](const QString& text) {
        if (m_formatting || m_slots.isEmpty()) return;
        const QString wanted = formatted(text, m_mask);
        if (wanted != text) replace(wanted, cursorPosition());
    });
    setSizePolicy(QSizePolicy::Maximum, QSizePolicy::Fixed);
    setMask(mask);
}

void MaskedEdit::setMask(const QString& mask) {
    const QString before = isBlank() ? QString() : text();
    const Pattern pattern = parse(mask);
    m_mask = mask;
    m_slots = pattern.slots_;
    m_alignsRight = pattern.alignsRight;
    replace(m_slots.isEmpty() ? before : formatted(before, mask), 0);
    updateGeometry();
}

bool MaskedEdit::isBlank() const {
    return m_slots.isEmpty() ? text().trimmed().isEmpty() : text() == blankText(m_slots);
}

QSize MaskedEdit::sizeHint() const {
    const int length = m_slots.isEmpty() ? qMin(maxLength(), 30) : int(m_slots.size());
    return fieldSize(*this, length);
}

QString MaskedEdit::formatted(const QString& text, const QString& mask) {
    const Pattern pattern = parse(mask);
    if (pattern.slots_.isEmpty()) return text;
    QString result = blankText(pattern.slots_);
    qsizetype place = 0;
    for (const QChar character : text) {
        if (place == pattern.slots_.size()) break;
        place = put(result, pattern.slots_, place, character);
    }
    if (pattern.alignsRight) alignRight(result, pattern.slots_);
    return result;
}

void MaskedEdit::keyPressEvent(QKeyEvent* event) {
    if (m_slots.isEmpty() || isReadOnly()) return EntryLine::keyPressEvent(event);
    const bool plain = !(event->modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier));
    const int from = hasSelectedText() ? selectionStart() : cursorPosition();
    const int length = int(selectedText().size());
    if (plain && (event->key() == Qt::Key_Backspace || event->key() == Qt::Key_Delete)) {
        int start = from, end = from + length;
        if (!length && event->key() == Qt::Key_Delete) ++end;
        if (!length && event->key() == Qt::Key_Backspace) {
            do --start;
            while (start > 0 && !isSlot(m_slots[start]));
        }
        start = qMax(start, 0);
        erase(start, end - start);
    } else if (plain && !event->text().isEmpty() && event->text().at(0).isPrint()) {
        if (const QString letter = storable(event->text()); !letter.isEmpty()) type(letter[0], from, length);
    } else {
        EntryLine::keyPressEvent(event);
    }
}

void MaskedEdit::type(QChar character, int from, int selected) {
    QString changed = withoutPart(from, selected);
    const qsizetype place = put(changed, m_slots, from, character);
    if (place == from) {  // what finds no place replaces nothing
        if (character.isLetterOrNumber()) hintAtCapacity();
        return;
    }
    replace(changed, int(place));
    emit textEdited(changed);
}

QString MaskedEdit::take(const QString& pasted) {
    if (m_slots.isEmpty()) return EntryLine::take(pasted);
    // A whole one takes the place of all, and its marks may be others than those of the mask.
    const QString text = isBlank() ? pasted.trimmed() : pasted;  // a blank would take the place of a digit
    QString letters = text;
    letters.removeIf([](QChar character) { return !character.isLetterOrNumber(); });
    const bool isWhole = letters.size() == std::count_if(m_slots.begin(), m_slots.end(), isSlot);
    const int from = hasSelectedText() ? selectionStart() : cursorPosition();
    QString changed = isWhole ? blankText(m_slots) : withoutPart(from, int(selectedText().size())), left;
    qsizetype place = isWhole ? 0 : from;
    for (const QChar character : isWhole ? letters : text) {
        const qsizetype next = put(changed, m_slots, place, character);
        if (next == place && character.isLetterOrNumber()) left += character;
        place = next;
    }
    replace(changed, int(place));
    emit textEdited(changed);
    return left;
}

void MaskedEdit::hintAtCapacity() const {
    if (m_slots.isEmpty()) return EntryLine::hintAtCapacity();
    showHint(*this, QString("Este campo tem a forma %1.").arg(m_slots));
}

void MaskedEdit::erase(int from, int length) {
    const QString changed = withoutPart(from, length);
    replace(changed, from);
    emit textEdited(changed);
}

QString MaskedEdit::withoutPart(int from, int length) const {
    return text().replace(from, length, blankText(m_slots).mid(from, length));
}

void MaskedEdit::replace(const QString& newText, int cursor) {
    m_formatting = true;
    setText(newText);
    m_formatting = false;
    setCursorPosition(cursor);
}

void MaskedEdit::focusInEvent(QFocusEvent* event) {
    EntryLine::focusInEvent(event);
    if (event->reason() != Qt::MouseFocusReason && event->reason() != Qt::PopupFocusReason)
        selectWhole(*this);
    m_clicked = event->reason() == Qt::MouseFocusReason && isOneValue();
}

void MaskedEdit::focusOutEvent(QFocusEvent* event) {
    if (m_alignsRight && event->reason() != Qt::PopupFocusReason) {
        QString aligned = text();
        alignRight(aligned, m_slots);
        if (aligned != text()) replace(aligned, 0);
    }
    EntryLine::focusOutEvent(event);
}

void MaskedEdit::mouseReleaseEvent(QMouseEvent* event) {
    EntryLine::mouseReleaseEvent(event);
    const bool isFirst = std::exchange(m_clicked, false);
    if (hasSelectedText()) return;
    if (!m_slots.isEmpty() && isBlank())
        setCursorPosition(0);  // the beginning of an empty field
    else if (isFirst)
        selectWhole(*this);
}
