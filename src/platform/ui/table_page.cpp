#include "platform/ui/table_page.h"

#include <QLocale>

GridCell plainCell(const Cursor& record, int place) {
    GridCell cell;
    if (place < 0) return cell;
    const Column& column = record.columns()[place];
    const QLocale locale(QLocale::Portuguese, QLocale::Brazil);
    switch (column.type) {
        case ColumnType::Date:
            cell.text = record.date(place).toString("dd/MM/yyyy");
            break;
        case ColumnType::DateTime:
            cell.text = record.value(place).toDateTime().toString("dd/MM/yyyy HH:mm");
            break;
        case ColumnType::Logical:
            cell.text = record.logical(place) ? "Sim" : "Não";
            break;
        case ColumnType::Text:
        case ColumnType::Memo:
            cell.text = record.text(place);
            break;
        default:
            cell.alignment = Qt::AlignRight;
            cell.text = record.text(place);
            if (column.decimals > 0 && !cell.text.isEmpty())
                cell.text = locale.toString(record.number(place), 'f', column.decimals);
            else if (cell.text.contains('.'))  // a column of floating numbers does not tell its places
                cell.text = locale.toString(record.number(place), 'f', QLocale::FloatingPointShortest);
    }
    return cell;
}

void TablePage::setTable(Table* table) {
    m_table = table;
    m_new = true;
    m_record = 0;  // none is marked yet
}

void TablePage::setLines(int lines) {
    if (lines != m_lines) m_new = true;
    m_lines = lines;
}

bool TablePage::canRead() const {
    // A record that is being changed stays current until it is written.
    return m_table && m_table->isOpen() && !m_table->isEditing();
}

// Whatever goes wrong while the screen is painted ends in a text in place of the rows.
template <class Work>
void TablePage::reading(Work work) {
    if (m_busy) return;
    m_busy = true;
    m_problem.clear();
    try {
        work();
        m_tag = m_table->tag();
        m_filter = m_table->filter();
        m_count = m_table->recordCount();
        m_record = m_table->recordNumber();
        m_position = m_table->relativePosition();
        m_new = false;
    } catch (const TableError& error) {
        m_rows.clear();
        m_current = -1;
        m_problem = error.text();
    }
    m_busy = false;
}

TablePage::Row TablePage::readRow() const {
    Row row{m_table->recordNumber(), {}};
    for (const GridColumn& column : columns) {
        GridCell cell = plainCell(*m_table, m_table->columnIndex(column.field));
        if (column.draw) column.draw(cell);
        if (rowStyle) rowStyle(cell);
        row.cells.push_back(std::move(cell));
    }
    return row;
}

static bool isGone(const Table& table) {
    return !table.atEnd() && table.isDeleted() && !Table::showsDeleted();
}

// Leaves a deleted record, and the end of the table, for one that can be shown.
bool TablePage::standOnRecord() {
    Table& table = *m_table;
    if (isGone(table)) table.next();
    return !table.atEnd() || table.last();
}

// Reads the page in which the table's record stands in the given row, or as near to it as the ends allow.
void TablePage::readPage(int currentRow) {
    Table& table = *m_table;
    // What the user has marked stays marked when another station deletes it: whatever he does next is for no
    // other record.
    const bool keepsMark =
        isGone(table) && m_record != 0 && m_current >= 0 && m_rows[m_current].record == table.recordNumber();
    const Row marked = keepsMark ? m_rows[m_current] : Row();
    m_rows.clear();
    m_current = -1;
    if (!keepsMark && !standOnRecord()) return;
    const quint32 record = table.recordNumber();
    std::vector<Row> above, below;
    auto readAbove = [&](int count) {
        while (int(above.size()) < count && table.prior() && !table.atBegin()) above.push_back(readRow());
    };
    readAbove(qBound(0, currentRow, m_lines - 1));
    table.goTo(record);
    do {
        below.push_back(keepsMark && below.empty() ? marked : readRow());
    } while (int(above.size() + below.size()) < m_lines && table.next());
    if (int(above.size() + below.size()) < m_lines) {
        table.goTo(above.empty() ? record : above.back().record);
        readAbove(m_lines - int(below.size()));
    }
    table.goTo(record);
    m_current = int(above.size());
    m_rows.assign(std::make_move_iterator(above.rbegin()), std::make_move_iterator(above.rend()));
    m_rows.insert(m_rows.end(), std::make_move_iterator(below.begin()), std::make_move_iterator(below.end()));
}

void TablePage::readRowsAgain() {
    const quint32 record = m_table->recordNumber();
    for (Row& row : m_rows) {
        m_table->goTo(row.record);
        if (isGone(*m_table)) {
            if (row.record == record) continue;
            m_table->goTo(record);
            return readPage(m_current);
        }
        row = readRow();
    }
    m_table->goTo(record);
}

bool TablePage::update(Doubt doubt) {
    if (m_busy || (m_table && m_table->isOpen() && m_table->isEditing())) return false;
    if (!canRead()) {
        const bool changed = !m_rows.empty();
        m_rows.clear();
        m_current = -1;
        m_record = 0;
        m_new = true;
        return changed;
    }
    bool changed = true;
    reading([&] {
        const Table& table = *m_table;
        const bool moved = table.recordNumber() != m_record;
        const bool reordered = m_new || doubt == Doubt::Order || table.tag() != m_tag ||
                               table.filter() != m_filter || table.recordCount() != m_count;
        if (!moved && !reordered && (doubt == Doubt::None || m_rows.empty())) {
            changed = false;
            return;
        }
        const auto shown = std::find_if(m_rows.begin(), m_rows.end(),
                                        [&](const Row& row) { return row.record == table.recordNumber(); });
        if (shown != m_rows.end()) m_current = int(shown - m_rows.begin());
        if (reordered || shown == m_rows.end())
            readPage(m_current);
        else
            readRowsAgain();
    });
    return changed;
}

void TablePage::moveBy(int rows) {
    update(Doubt::None);
    if (!canRead() || m_current < 0) return;
    const int wanted = m_current + rows;
    if (wanted >= 0 && wanted < int(m_rows.size())) return moveToRow(wanted);
    reading([&] {
        // From the edge of the page on; the current row stays at that edge.
        const int edge = rows < 0 ? 0 : int(m_rows.size()) - 1;
        m_table->goTo(m_rows[edge].record);
        for (int i = 0; i < qAbs(wanted - edge); ++i) {
            if (rows > 0 && !m_table->next()) {
                m_table->last();
                break;
            }
            if (rows < 0 && (!m_table->prior() || m_table->atBegin())) break;
        }
        readPage(edge);
    });
}

void TablePage::moveTo(double position) {
    if (!canRead()) return;
    reading([&] {
        if (position <= 0)
            m_table->first();
        else if (position >= 1)
            m_table->last();
        else
            m_table->goToRelativePosition(position);
        readPage(int(position * (m_lines - 1)));
    });
}

void TablePage::moveToRow(int row) {
    if (!canRead() || row < 0 || row >= int(m_rows.size())) return;
    reading([&] {
        m_table->goTo(m_rows[row].record);
        m_current = row;
        readRowsAgain();
    });
}
