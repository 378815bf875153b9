#include "framework/ui/edit_grid.h"

#include <QKeyEvent>
#include <QLineEdit>

#include "framework/state/hooks.h"

namespace {

constexpr int AsTyped = Qt::UserRole;  // the text of a line before its history was put in

int widthOf(int characters) {
    return QFontMetrics(QWidget().font()).averageCharWidth() * qBound(20, characters, 80) + 20;
}

}  // namespace

TZNEDITGRID::TZNEDITGRID(int Limite, int MaxLength, ThisCOMPLEMENTO Complemento, int lines)
    : TextGrid({{{}, widthOf(MaxLength), MaxLength}}, lines), m_limit(Limite), m_complement(Complemento) {
    setSelectionMode(NoSelection);  // the cursor shows the line
    setMostRows(Limite);
    connect(this, &TextGrid::edited, this, &TZNEDITGRID::expand);
}

void TZNEDITGRID::PREPARA_GRIDdeEDICAO(const QStringList& lines) {
    QList<QStringList> rows;
    for (const QString& line : lines) rows << QStringList{line};
    setRows(rows);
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

void TZNEDITGRID::expand(int row) {
    const QSignalBlocker quiet(this);
    QString line = text(row, 0);
    item(row, 0)->setData(AsTyped, line);
    if (isBlank(row)) return;
    hooks.expandHistory(line, m_complement == hisCOM_COMPLEMENTO);
    setText(row, 0, line);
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

void TZNEDITGRID::focusInEvent(QFocusEvent* event) {
    TextGrid::focusInEvent(event);
    if (!m_closing && event->reason() != Qt::MouseFocusReason) type();
}

void TZNEDITGRID::mouseReleaseEvent(QMouseEvent* event) {
    TextGrid::mouseReleaseEvent(event);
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
    // An empty line at the end was only an offer.
    if (isBlankEnd && currentRow() == row && !hasFocus()) setCurrentCell(row - 1, 0);
    if (isBlankEnd && currentRow() < row) removeRow(row);
    if (hasFocus()) type();
}
