#include "order_forms/finding/document_grid.h"

#include <QApplication>
#include <QPainter>

#include "framework/tables/records.h"
#include "framework/ui/messages.h"
#include "platform/ui/text_color.h"

void showSituation(GridCell& cell, const QColor& color) {
    QPixmap swatch(10, 10);
    swatch.fill(Qt::white);
    QPainter(&swatch).fillRect(swatch.rect().adjusted(1, 1, -1, -1), color);
    cell.color = color;
    cell.picture = swatch;
}

DocumentGrid::DocumentGrid(Table& documents, const Words& words, Tables (*tables)())
    : Form(Close), m_documents(documents), m_words(words), m_tables(tables) {
    body().row(words.numberLabel, m_number, LBLINEXISTENTE);
    body().add(DBGrid1);
    setTextColor(LBLINEXISTENTE, colors::Red);
    DBGrid1.setSearchEdit(m_number);

    connect(&m_number, &QLineEdit::textEdited, this, &DocumentGrid::seekTypedNumber);
    connect(&DBGrid1, &TableGrid::chosen, &BTNALTERA, &QPushButton::click);
    // Who walks or clicks to another document has ended his search.
    connect(&DBGrid1, &TableGrid::currentChanged, this, [this] {
        if (m_documents.recordNumber() != m_lastSought) endSearch();
    });
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* to) {
        if (to == &DBGrid1) endSearch();
    });
    whenEntered(m_number, BTNALTERA);
    whenEntered(DBGrid1, BTNALTERA);
}

void DocumentGrid::showColumns(const QList<GridColumn>& columns) {
    DBGrid1.setColumns(columns);
    DBGrid1.setTable(&m_documents);
}

void DocumentGrid::addLegend(const Legend& legend, QColor (*colorOf)(const QString&)) {
    QStringList entries;
    for (const auto& [situation, words] : legend)
        entries << QString("<font color='%1'>■ %2</font>").arg(colorOf(situation).name(), words);
    QLabel& label = adopt(*new QLabel(entries.join("&nbsp;&nbsp;&nbsp; ")), "LBLLEGENDA");
    label.setTextFormat(Qt::RichText);
    body().add(label);
}

void DocumentGrid::whenPressed(Button& button, Work work) {
    connect(&button, &QPushButton::clicked, this, [this, work = std::move(work)] { run(work); });
}

void DocumentGrid::whenPressedOnChosen(Button& button, Work work) {
    connect(&button, &QPushButton::clicked, this, [this, work = std::move(work)] {
        if (hasChosenDocument()) run(work);
    });
}

void DocumentGrid::whenEntered(QWidget& field, Button& button) {
    for (const int enter : {Qt::Key_Return, Qt::Key_Enter})
        onKey(field, enter, [&button] { button.click(); });
}

void DocumentGrid::seekTypedNumber() {
    const int number = m_number.ASINTEGER();
    const bool isMissing = number != 0 && !seekByKey(m_documents, {number});
    LBLINEXISTENTE.setText(isMissing ? m_words.missing : "");
    m_lastSought = m_documents.recordNumber();
}

void DocumentGrid::endSearch() {
    m_number.clear();
    LBLINEXISTENTE.clear();
}

bool DocumentGrid::hasChosenDocument() {
    // On the way to a number that no document has, the grid has stopped at one that only begins like it.
    if (!LBLINEXISTENTE.text().isEmpty()) {
        APRESENTA_KMENS(m_words.noSuchNumber + m_number.text().trimmed());
        m_number.setFocus();
        m_number.selectAll();
        return false;
    }
    if (VERIFICAseARQUIVOestaVAZIO(m_documents, m_words.noneAtAll)) return false;
    if (!m_documents.atEnd() && !m_documents.isDeleted()) return true;
    APRESENTA_KMENS(m_words.deleted);
    DBGrid1.reload();
    return false;
}

void DocumentGrid::run(const Work& work) {
    endSearch();
    const quint32 chosen = m_documents.recordNumber();
    const OpenTables tables(m_tables());
    if (!tables || !work()) m_documents.goTo(chosen);  // checks may have looked at other documents
    DBGrid1.reload();
    DBGrid1.setFocus();
}
