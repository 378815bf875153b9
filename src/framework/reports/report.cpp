#include "framework/reports/report.h"

#include "framework/codes/currency_quotation.h"
#include "framework/state/rights.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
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
    oPRINT.QTDCOLUNAS = m_description.width;
    const QStringList& explanation = m_description.explanation;
    for (const QString& line : explanation.isEmpty() ? QStringList(m_description.title) : explanation)
        oPRINT.AADD(line);
    if (!prepare() || !oPRINT.OPCAOdoUSUARIOparaEMISSAO(m_description.title, m_description.header)) return;
    if (!m_description.caption.isEmpty() && exec() != Accepted) return;

    const TznADM::QuotedRun quotations;
    listSelection();
    while (m_description.repeats && !m_isStopped && exec() == Accepted) {
        oPRINT.TITESQ_INICIALIZA({});
        oPRINT.INICIALIZA_TBCABEC();
        listSelection();
    }
    if (m_hasNothing && !oPRINT.ISJAfezCABECALHO) return;
    endList();
    tellWithoutValue(quotations.namesWithoutValue());
    // A stop under its last progress bar is told by the listing itself.
    if (m_isStopped && !oPRINT.INTERROMPE_EMISSAO()) oPRINT.AVISA_INTERRUPCAO();
    if (!oPRINT.ENCERRA_EMISSAO(m_description.ending)) return;
    whenPrinted();
    if (m_issued.isEmpty() || !oPRINT.countsAsIssued()) return;
    TznBARRA bar;
    bar.INICIALIZA(int(m_issued.size()), "Aguarde. Registrando os documentos emitidos...");
    markIssued([&bar] { bar.SO_CONTA(); });
}

void Report::markIssued(const std::function<void()>& step) {
    for (const int number : std::exchange(m_issued, {})) {
        step();
        markAsIssued(number);
    }
}

void Report::endSheet(bool gotOut) {
    if (oPRINT.KDEVICE_SELECIONADO != opcdevIMPRESSORA) return;
    if (gotOut) return markIssued();
    m_issued.clear();
    m_isStopped = true;
}

void Report::listSelection() {
    oPRINT.IMPINICIALIZA(-1);
    for (const QString& line : m_description.headings) oPRINT.ADDCAB(line);
    list();
    if (m_description.repeats) oPRINT.IMPINICIALIZA(-1);  // the form takes no input beside a progress bar
}

bool Report::isStopped() {
    return m_isStopped = m_isStopped || oPRINT.INTERROMPE_EMISSAO();
}

bool Report::begin(size_t records) {
    m_hasNothing = records == 0;
    if (m_hasNothing && m_isStopped) return false;  // there may be records that were not reached
    if (m_hasNothing) return APRESENTA_KMENS("NENHUM REGISTRO DISPONÍVEL PARA A SOLICITAÇÃO EFETUADA.");
    oPRINT.IMPINICIALIZA(int(records), m_description.waitMessage);
    return true;
}

void Report::forEach(Table& table, const QList<ColumnRange>& ranges, const std::function<void()>& print) {
    if (!ranges.isEmpty()) oPRINT.IMPINICIALIZA(0, m_description.waitMessage);
    RangeWalk walk(table, ranges, [this] { return !isStopped(); });
    oPRINT.IMPINICIALIZA(walk.size(), m_description.waitMessage);
    while (walk.next() && !isStopped()) print();
}

void Report::forEachOf(Table& table, const QList<quint32>& records, const std::function<void()>& print) {
    oPRINT.IMPINICIALIZA(int(records.size()), m_description.waitMessage);
    const SteadyRecords steady(table);
    for (const quint32 record : records) {
        if (isStopped()) return;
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

// Documents without the report's titles are for others: there only the user is told.
void Report::tellWithoutValue(const QString& names) {
    if (names.isEmpty()) return;
    if (m_description.header == opccabecSEM_CABECALHO)
        TznOBRVCL::MENSAGEM(names, somERRO);
    else
        oPRINT.TEXTO_COM_CRLF(2, oPRINT.COLESQ, names);
}
