#include "framework/reports/report.h"

#include "framework/state/rights.h"
#include "framework/state/trace.h"
#include "platform/files/ansi_text.h"

void SortedRecords::add(Table& table, const QString& key) {
    m_records.push_back({files::toAnsiString(key), &table, table.recordNumber()});
}

ColumnRange within(const char* column, const TextRange& range) {
    const bool isAnyText = range.isOpen() || range.to == "QQ";
    return isAnyText ? ColumnRange() : ColumnRange{column, range.from, range.to};
}

ColumnRange within(const char* column, const NumberRange& range) {
    return range.isOpen() ? ColumnRange() : ColumnRange{column, range.from, range.to};
}

ColumnRange within(const char* column, const DateRange& range) {
    return range.contains(QDate()) ? ColumnRange() : ColumnRange{column, range.from, range.to};
}

Report::Report(const ReportDescription& description)
    : SelectionForm(description.caption), m_description(description) {
    if (!description.repeats) return;
    BTNCANCELA.setText("&Saída");
    BTNCANCELA.setObjectName("BTNSAIDA");
}

void Report::run() {
    REGISTRA(QString("=1=>") + m_description.routine);
    if (m_description.right >= 0 && !USUACESSO(m_description.right)) return;
    const OpenTables tables(m_description.tables);
    if (!tables) return;
    const ReportDescription& report = m_description;
    for (const QString& line : report.explanation.isEmpty() ? QStringList(report.title) : report.explanation)
        oPRINT.AADD(line);
    if (!prepare()) return;
    const auto write = [this] {
        if (!m_description.caption.isEmpty() && exec() != Accepted) return false;
        listSelection();
        while (m_description.repeats && !wasStopped() && exec() == Accepted) {
            oPRINT.TITESQ_INICIALIZA({});
            listSelection();
        }
        if (m_hasNothing && !oPRINT.ISJAfezCABECALHO) return false;
        endList();
        return true;
    };
    if (oPRINT.run(
            {.title = report.title, .width = report.width, .ending = report.ending, .header = report.header},
            write))
        whenPrinted();
}

void Report::listSelection() {
    oPRINT.IMPINICIALIZA(-1);  // the form may have chosen other pages
    oPRINT.KTBCABEC = m_description.headings;
    list();
    if (m_description.repeats) oPRINT.IMPINICIALIZA(-1);  // the form takes no input beside a progress bar
}

bool Report::begin(size_t records) {
    m_hasNothing = records == 0;
    if (m_hasNothing && wasStopped()) return false;  // there may be records that were not reached
    if (m_hasNothing) return APRESENTA_KMENS("NENHUM REGISTRO DISPONÍVEL PARA A SOLICITAÇÃO EFETUADA.");
    oPRINT.IMPINICIALIZA(int(records), m_description.waitMessage);
    return true;
}

void Report::forEach(Table& table, const QList<ColumnRange>& ranges, const std::function<void()>& print) {
    if (!ranges.isEmpty()) oPRINT.IMPINICIALIZA(0, m_description.waitMessage);
    RangeWalk walk(table, ranges, [this] { return !oPRINT.INTERROMPE_EMISSAO(); });
    oPRINT.IMPINICIALIZA(walk.size(), m_description.waitMessage);
    while (walk.next() && !oPRINT.INTERROMPE_EMISSAO()) print();
}

void Report::forEachOf(Table& table, const QList<quint32>& records, const std::function<void()>& print) {
    oPRINT.IMPINICIALIZA(int(records.size()), m_description.waitMessage);
    const SteadyRecords steady(table);
    for (const quint32 record : records) {
        if (oPRINT.INTERROMPE_EMISSAO()) return;
        if (table.goTo(record) && !table.isDeleted()) print();
    }
}

bool Report::forEach(SortedRecords& records, const std::function<void(Table& table)>& print) {
    if (!std::ranges::is_sorted(records.m_records, {}, &SortedRecords::Record::key))
        std::ranges::stable_sort(records.m_records, {}, &SortedRecords::Record::key);
    return forEach(records.m_records, [&](const SortedRecords::Record& record) {
        const SteadyRecords steady(*record.table);
        // Another station may have deleted it since it was chosen.
        if (record.table->goTo(record.number) && !record.table->isDeleted()) print(*record.table);
    });
}
