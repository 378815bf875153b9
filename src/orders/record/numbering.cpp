#include "orders/record/numbering.h"

#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/ui/messages.h"

namespace {

Table& counters = DMARQUIVOS.TBARQINS;

struct Series {
    const char* counter;
    int first, last;
    Tables documents;  // whose main tag is the number
};

Series seriesOf(NumberSeries series) {
    const Tables orders = {&DMFATURA.TBFATURPED, &DMFATURA.TBFATURHPE};
    switch (series) {
        case NumberSeries::Quotes:
            return {"NUMCOTINS", 1, 999'999, {&DMFATURA.TBFATURCTV, &DMFATURA.TBFATURHCT}};
        case NumberSeries::WorkOrders:
            return {"NUMORDINS", 1, 999'999, {&DMFATURA.TBFATURors}};
        case NumberSeries::ContractOrders:
            return {"NUMCONINS", kFirstContractOrder, 8'999'999, orders};
        case NumberSeries::Orders:
            break;
    }
    return {"NUMPEDINS", 1, 999'999, orders};
}

// 0 when all are in use.
int firstFreeAfter(int number, const Series& series) {
    std::vector<std::unique_ptr<Cursor>> documents;
    for (const Table* table : series.documents)
        if (table->isOpen()) documents.push_back(cursorByKey(*table));
    for (int left = series.last - series.first + 1; left > 0; --left) {
        number = number < series.first || number >= series.last ? series.first : number + 1;
        if (std::ranges::none_of(documents, [&](const auto& cursor) { return cursor->seek(number); }))
            return number;
    }
    return 0;
}

}  // namespace

bool lockCounters() {
    return holdRecord(counters);
}

int DocumentNumbers::draw() {
    REGISTRA("GERA_NUMERO");
    const Series series = seriesOf(m_series);
    const OpenTables tables(counters, series.documents);
    if (!tables || !LOCK_REG(counters)) return 0;
    m_lastDrawn = firstFreeAfter(counters.integer(series.counter), series);
    if (m_lastDrawn != 0) counters.set(series.counter, m_lastDrawn);
    counters.post();
    if (m_lastDrawn == 0)
        APRESENTA_KMENS("TODOS OS NÚMEROS JÁ FORAM UTILIZADOS. EXCLUA OS DOCUMENTOS MAIS ANTIGOS.");
    return m_lastDrawn;
}

void DocumentNumbers::giveBack() {
    const char* counter = seriesOf(m_series).counter;
    const int drawn = std::exchange(m_lastDrawn, 0);
    const OpenTables tables(counters);
    if (drawn == 0 || !tables || !LOCK_REG(counters)) return;
    if (counters.integer(counter) == drawn) counters.set(counter, drawn - 1);
    counters.post();
}

bool DocumentNumbers::continueFrom(int number) const {
    if (number == m_lastDrawn) return true;
    const Series series = seriesOf(m_series);
    const OpenTables tables(counters, series.documents);
    if (!tables) return false;
    const int last = counters.integer(series.counter);
    const bool fillsGap = number < last && firstFreeAfter(number, series) != number + 1;
    const int next = !fillsGap ? number : last == m_lastDrawn ? last - 1 : last;
    return writeColumn(counters, series.counter, next);
}
