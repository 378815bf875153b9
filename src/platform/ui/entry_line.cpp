#include "platform/ui/entry_line.h"

#include <QClipboard>
#include <QDropEvent>
#include <QGuiApplication>
#include <QMimeData>
#include <QScopedValueRollback>

#include "platform/files/ansi_text.h"
#include "platform/ui/left_out.h"

EntryLine::EntryLine() {
    connect(this, &QLineEdit::inputRejected, this, [this] {
        m_isRefused = true;
        if (!m_isPasting) hintAtCapacity();
    });
    connect(this, &QLineEdit::textChanged, this, [this] {
        if (!hasFocus()) setCursorPosition(0);
    });
}

void EntryLine::hintAtCapacity() const {
    hintAtLength(*this, length());
}

QString EntryLine::take(const QString& text) {
    const QString fitting = text.left(room());
    m_isRefused = false;
    insert(fitting);
    return m_isRefused ? text : text.mid(fitting.size());
}

QString EntryLine::storable(const QString& typed) const {
    const QString plain = files::withPlainSigns(typed), lost = files::unstorableIn(plain);
    if (!lost.isEmpty()) hintAtUnstorable(*this, echoMode() == Normal ? lost : QString());
    return files::withoutUnstorable(plain);
}

void EntryLine::paste() {
    pasteText(QGuiApplication::clipboard()->text());
}

void EntryLine::pasteText(QString text) {
    // What was copied from a page or a table brings its line ends along.
    text = files::withPlainSigns(text.remove('\r')).replace('\n', ' ').replace('\t', ' ');
    if (selectedText() == this->text()) text = text.trimmed();
    const QScopedValueRollback pasting(m_isPasting, true);
    const QString withoutRoom = take(files::withoutUnstorable(text));
    if (echoMode() == Normal)
        tellLeftOut(*this, withoutRoom.trimmed(), files::unstorableIn(text));
    else if (!withoutRoom.isEmpty())
        hintAtCapacity();
}

void selectWhole(QLineEdit& edit) {
    edit.setSelection(int(edit.text().size()), -int(edit.text().size()));
}

void EntryLine::focusInEvent(QFocusEvent* event) {
    QLineEdit::focusInEvent(event);
    if (event->reason() != Qt::MouseFocusReason && hasSelectedText() && selectedText() == text())
        selectWhole(*this);
}

void EntryLine::keyPressEvent(QKeyEvent* event) {
    if (isReadOnly()) return QLineEdit::keyPressEvent(event);
    if (event->matches(QKeySequence::Paste)) return paste();
    const QString letters = storable(event->text());
    if (letters == event->text()) return QLineEdit::keyPressEvent(event);
    if (!letters.isEmpty()) insert(letters);
}

// Letters with accents come this way from many keyboards.
void EntryLine::inputMethodEvent(QInputMethodEvent* event) {
    event->setCommitString(storable(event->commitString()), event->replacementStart(),
                           event->replacementLength());
    QLineEdit::inputMethodEvent(event);
}

void EntryLine::mouseReleaseEvent(QMouseEvent* event) {
    const QClipboard& clipboard = *QGuiApplication::clipboard();
    if (event->button() != Qt::MiddleButton || isReadOnly() || !clipboard.supportsSelection())
        return QLineEdit::mouseReleaseEvent(event);
    deselect();
    pasteText(clipboard.text(QClipboard::Selection));
}

void EntryLine::dropEvent(QDropEvent* event) {
    if (event->source() == this || isReadOnly()) return QLineEdit::dropEvent(event);
    deselect();
    setCursorPosition(cursorPositionAt(event->position().toPoint()));
    pasteText(event->mimeData()->text());
    event->acceptProposedAction();
}
