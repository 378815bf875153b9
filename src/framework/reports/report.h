// Reports on what the user selects. Each is a class in a source file of its own that declares its selection
// (selection_form.h) and says in list() what it takes, in which order, and what it prints. See
// reports_commercial/orders/quotes_in_billing.cpp, which is complete. text_report.h says what stands beside them.
//
//   void REL_COTBAIXADAS() { TFRMRELCOTBAIXADAS().run(); }
#pragma once

#include <deque>

#include "framework/reports/report_totals.h"
#include "framework/reports/selection_form.h"
#include "framework/reports/text_report.h"
#include "framework/tables/opening.h"
#include "platform/tables/range_walk.h"

struct ReportDescription {
    const char* routine;   // for the trace
    QString title;         // on the pages
    QString caption = {};  // of the selection form; empty: there is nothing to select
    int width = 80;
    QStringList explanation = {};  // in the window that asks where the report shall go; empty: the title
    QString waitMessage = {};
    QStringList headings = {};
    Tables tables = {};
    TkrMENS ending = krSEM_MENSAGEM;
    int right = -1;  // besides the one to print reports
    TopccabecCABECALHO header = opccabecCOM_CABECALHO;
    bool repeats = false;  // the form comes again until the user leaves it; all goes into one report
};

// Records of one table or several, such as the orders and their history, in an order of the report's own.
// Those with equal keys stay as they were added.
class SortedRecords {
  public:
    // The record on which the table stands: add(orders, orders.evaluate("CODCLIPED+STR( NUMNFPED, 9)")).
    void add(Table& table, const QString& key);
    qsizetype size() const { return qsizetype(m_records.size()); }

  private:
    friend class Report;
    struct Record {
        std::string key;
        Table* table;
        quint32 number;
    };
    std::deque<Record> m_records;
};

// What the user has selected, for a walk that shall read no more than that.
ColumnRange within(const char* column, const TextRange& range);
ColumnRange within(const char* column, const NumberRange& range);
ColumnRange within(const char* column, const DateRange& range);

class Report : public SelectionForm {
  public:
    explicit Report(const ReportDescription& description);

    // Opens the tables, asks where the report shall go and what it shall take, lists, and sends it there.
    void run();

  protected:
    // With the tables open, before anything is asked: proposals, further explanations. False ends the run.
    virtual bool prepare() { return true; }
    // The headings stand already; it may add to them, and begins with the left title.
    virtual void list() = 0;
    // Below the last list: totals over all selections of a report that repeats.
    virtual void endList() {}
    // After the pages got out, on the screen or elsewhere, with the tables still open.
    virtual void whenPrinted() {}

    // For documents that are issued once: list() names each that stands on the pages. After these were printed,
    // saved or mailed, or when the user says that what he has seen counts, each is marked.
    void issue(int number) {
        oPRINT.issue([this, number] { markAsIssued(number); });
    }
    virtual void markAsIssued(int /*number*/) {}

    // Appends to the left title: showSelection(period, salesmen, "Ordem: Cliente").
    template <class... Pieces>
    void showSelection(const Pieces&... pieces) {
        (addToTitle(pieces), ...);
    }

    // Loops with progress, which the user can stop; the report then says that it is not complete.
    // All records of a table, in its order and filter. Whoever moves the table meanwhile puts it back.
    void forEach(Table& table, const std::function<void()>& print) { forEach(table, {}, print); }
    // The same for a report that takes none beyond these ranges, and tests that itself: see RangeWalk.
    void forEach(Table& table, const QList<ColumnRange>& ranges, const std::function<void()>& print);
    // What a reader of a table and its history finds, under its own progress bar. False: it was stopped.
    template <class Reader, class Use>
    requires requires(Reader reader) { reader.ARQNEXT(); }
    [[nodiscard]] bool forEach(Reader&& reader, Use use) {
        while (reader.ARQNEXT()) use(*reader.oARQparaSKIPGERAL);
        if (reader.isStopped) oPRINT.breakOff();
        return !reader.isStopped;
    }
    // These records of it, as far as they are still there.
    void forEachOf(Table& table, const QList<quint32>& records, const std::function<void()>& print);
    // Each with its table standing on it. Without any, the user is told and the result is false: the report
    // ends without a page, and without another message.
    [[nodiscard]] bool forEach(SortedRecords& records, const std::function<void(Table& table)>& print);
    // The same for rows that the report has gathered and sorted in memory.
    template <class Rows, class Print>
    requires std::ranges::sized_range<Rows>
    [[nodiscard]] bool forEach(const Rows& rows, Print print) {
        if (!begin(std::ranges::size(rows))) return false;
        for (const auto& row : rows) {
            if (oPRINT.INTERROMPE_EMISSAO()) break;
            print(row);
        }
        return true;
    }

    // Then the totals are not complete: no file is written, no mail is sent.
    bool wasStopped() const { return oPRINT.wasStopped(); }
    // After the last record. The group in which the user has stopped the report would have a wrong total.
    void end(GroupBreaks& groups) { wasStopped() ? groups.drop() : groups.end(); }

    TznPRINT oPRINT;

  private:
    void addToTitle(const RangeField& range) { range.addTo(oPRINT); }
    void addToTitle(const QString& text) { oPRINT.TITESQ_MONTA_GERAL(text); }
    void listSelection();
    bool begin(size_t records);

    const ReportDescription m_description;
    bool m_hasNothing = false;
};
