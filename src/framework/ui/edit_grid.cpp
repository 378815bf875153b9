#include "framework/ui/edit_grid.h"

#include <QApplication>
#include <QKeyEvent>
#include <QLineEdit>

#include "framework/state/hooks.h"
#include "platform/ui/left_out.h"

namespace {

constexpr int AsTyped = Qt::UserRole;  // the text of a line before its history was put in
constexpr int GoesOn = AsTyped + 1;    // whether the line began as the end of the one above

int widthOf(int characters) {
    return QFontMetrics(QWidget().font()).averageCharWidth() * qBound(20, characters, 80) + 20;
}

// As asRunningText() joins them again: at a blank, which the line's end stands for; a full line goes on in the next
// one as it is.
QStringList wrapped(const QString& text, int length) {
    QStringList lines;
    for (QString rest : text.split('\n')) {
        while (rest.size() > length) {
            const qsizetype blank = rest[length] == ' ' ? -1 : rest.lastIndexOf(' ', length - 1);
            lines << rest.left(blank > 0 ? blank : length);
            rest.remove(0, lines.last().size() + (blank > 0));
        }
        lines << rest;
    }
    return lines;
}

}  // namespace

TZNEDITGRID::TZNEDITGRID(int Limite, int MaxLength, ThisCOMPLEMENTO Complemento, int lines)
    : TextGrid({{{}, widthOf(MaxLength)}}, lines),
      m_limit(Limite),
      m_length(MaxLength),
      m_complement(Complemento) {
    setSelectionMode(NoSelection);  // the cursor shows the line
    setMostRows(Limite);
    connect(this, &TextGrid::edited, this, &TZNEDITGRID::expand);
}

void TZNEDITGRID::PREPARA_GRIDdeEDICAO(const QStringList& lines) {
    QList<QStringList> rows;
    for (const QString& line : lines) rows << QStringList{line};
    setRows(rows);
    m_unexpanded = -1;
}

QStringList TZNEDITGRID::RECUPERA_GRIDdeEDICAOcomCOMPLEMENTO(TsaidaDIMENSAO which) const {
    QStringList lines;
    for (const QStringList& row : rows())
        if (which == saidaCOMPLETA || !row[0].trimmed().isEmpty()) lines << row[0];
    return lines;
}

QStringList TZNEDITGRID::RECUPERA_GRIDdeEDICAOsemCOMPLEMENTO() const {
    QStringList lines;
    for (int row = 0; row < rowCount(); ++row) {
        if (isBlank(row)) continue;
        const QVariant typed = item(row, 0)->data(AsTyped);
        lines << (typed.isValid() ? typed.toString() : text(row, 0));
    }
    return lines;
}

bool TZNEDITGRID::VERIFICAseGRIDdeEDICAOestaVAZIO() const {
    return isBlank(0);
}

bool TZNEDITGRID::isBlank(int row) const {
    return text(row, 0).trimmed().isEmpty();
}

bool TZNEDITGRID::leave() {
    const int row = std::exchange(m_unexpanded, -1);
    if (row >= 0 && row < rowCount()) expand(row);
    return true;
}

void TZNEDITGRID::expand(int row) {
    // A question would swallow the click that has only begun.
    if (QGuiApplication::mouseButtons() != Qt::NoButton) {
        m_unexpanded = row;
        return;
    }
    const QSignalBlocker quiet(this);
    QString line = text(row, 0);
    item(row, 0)->setData(AsTyped, line);
    if (isBlank(row)) return item(row, 0)->setData(GoesOn, false);
    const bool isEndOfText = item(row, 0)->data(GoesOn).toBool() && line.trimmed().toInt() != 0;
    if (!isEndOfText) hooks.expandHistory(line, m_complement == hisCOM_COMPLEMENTO);
    setText(row, 0, line);
    separate(row);
    separate(row + 1);
}

// A full line is joined to the next one as it stands: what begins there needs a blank. Only a word that is longer
// than a line goes on without one.
void TZNEDITGRID::separate(int row) {
    if (row <= 0 || row >= rowCount() || isBlank(row)) return;
    const QString above = text(row - 1, 0), line = text(row, 0);
    if (above.size() != m_length || above.lastIndexOf(' ') <= 0 || line.size() >= m_length || line[0] == ' ')
        return;
    if (item(row, 0)->data(AsTyped) == line) item(row, 0)->setData(AsTyped, ' ' + line);
    setText(row, 0, ' ' + line);
}

void TZNEDITGRID::chooseHistory() {
    if (currentRow() < 0) return;
    const QString history = hooks.chooseHistory();
    if (!history.isEmpty()) setText(currentRow(), 0, history);
    type();
}

// Opens the current line for typing, with the cursor behind its text: nothing there gets lost by the first
// key.
void TZNEDITGRID::type() {
    if (!currentIndex().isValid() || !edit(currentIndex(), AllEditTriggers, nullptr)) return;
    if (auto* editor = qobject_cast<QLineEdit*>(indexWidget(currentIndex()))) editor->end(false);
}

bool TZNEDITGRID::edit(const QModelIndex& index, EditTrigger trigger, QEvent* event) {
    const bool isOpen = TextGrid::edit(index, trigger, event);
    if (auto* editor = qobject_cast<QLineEdit*>(indexWidget(index)); isOpen && editor) {
        disconnect(editor, &QLineEdit::textEdited, this, nullptr);
        connect(editor, &QLineEdit::textEdited, this, [this, editor] { wrap(*editor); });
    }
    return isOpen;
}

// Blank lines at the end give way; otherwise new ones come in.
void TZNEDITGRID::makeRoomBelow(int row, int lines) {
    const QSignalBlocker quiet(this);
    while (lines > 0 && row + 1 < rowCount() && isBlank(row + 1) && lines-- > 0) ++row;
    for (; lines > 0; --lines) {
        if (rowCount() >= m_limit && isBlank(rowCount() - 1)) model()->removeRow(rowCount() - 1);
        if (rowCount() >= m_limit) return;
        model()->insertRow(row + 1);
        setText(row + 1, 0, {});
    }
}

// The "8" of "das 8 horas" is no history when the line happens to end before it.
void TZNEDITGRID::takeAsTyped(int row, const QString& text, bool goesOn) {
    const QSignalBlocker quiet(this);
    setText(row, 0, text);
    item(row, 0)->setData(AsTyped, text);
    if (goesOn) item(row, 0)->setData(GoesOn, true);
}

// The cursor stays behind the letter that was typed. What has no room at all is the end of what came in last.
void TZNEDITGRID::wrap(QLineEdit& editor) {
    QString text = editor.text(), left;
    int place = editor.cursorPosition(), line = 0;
    QStringList lines = wrapped(text, m_length);
    if (lines.size() == 1) return;
    const int row = currentRow();
    makeRoomBelow(row, int(lines.size()) - 1);
    for (; lines.size() > rowCount() - row && place > 0; lines = wrapped(text, m_length)) {
        left.prepend(text[--place]);
        text.remove(place, 1);
    }
    if (lines.size() > rowCount() - row) lines = QStringList{text};  // it was too long before
    while (line + 1 < lines.size() && place > lines[line].size()) {
        place -= int(lines[line].size()) + (lines[line].size() < m_length);
        ++line;
    }
    editor.setText(lines[0]);
    for (int i = 0; i < lines.size(); ++i) takeAsTyped(row + i, lines[i], i > 0);
    setCurrentCell(row + line, 0);
    type();
    if (auto* next = qobject_cast<QLineEdit*>(indexWidget(currentIndex()))) next->setCursorPosition(place);
    if (left.size() == 1)
        showHint(*this, "Não há mais lugar neste texto.");
    else
        tellLeftOut(*this, left);
}

void TZNEDITGRID::focusInEvent(QFocusEvent* event) {
    TextGrid::focusInEvent(event);
    if (!m_closing && event->reason() != Qt::MouseFocusReason) type();
}

void TZNEDITGRID::mouseReleaseEvent(QMouseEvent* event) {
    TextGrid::mouseReleaseEvent(event);
    leave();
    if (hasFocus()) type();
}

void TZNEDITGRID::closeEditor(QWidget* editor, QAbstractItemDelegate::EndEditHint hint) {
    m_closing = true;
    TextGrid::closeEditor(editor, hint);
    m_closing = false;
}

void TZNEDITGRID::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_F8) return chooseHistory();
    // After Esc the line is closed; what is typed next goes on behind its text.
    if (!event->text().isEmpty() && event->text()[0].isPrint()) {
        type();
        if (QWidget* editor = indexWidget(currentIndex())) QCoreApplication::sendEvent(editor, event);
        return;
    }
    const int row = currentRow();
    const bool isBlankEnd = row > 0 && row == rowCount() - 1 && isBlank(row);
    const bool goesUp = event->key() == Qt::Key_Up || event->key() == Qt::Key_Backtab;
    const bool isFull = rowCount() >= m_limit && row == rowCount() - 1;
    if (goesUp && isBlankEnd) {
        setCurrentCell(row - 1, 0);
    } else if (event->key() == Qt::Key_Down && isFull) {
        focusNextChild();
    } else {
        TextGrid::keyPressEvent(event);
    }
    // An empty line at the end was only an offer. A key such as Shift comes from the editor, which stays open.
    const bool isLeft = !hasFocus() && !isAncestorOf(QApplication::focusWidget());
    if (isBlankEnd && currentRow() == row && isLeft) setCurrentCell(row - 1, 0);
    if (isBlankEnd && currentRow() < row) removeRow(row);
    if (hasFocus()) type();
}
