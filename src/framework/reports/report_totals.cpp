#include "framework/reports/report_totals.h"

#include "framework/text/conversions.h"
#include "framework/text/numbers.h"

static void addTo(QList<double>& sums, const QList<double>& amounts) {
    if (sums.size() < amounts.size()) sums.resize(amounts.size());
    for (qsizetype i = 0; i < amounts.size(); ++i) sums[i] += amounts[i];
}

void Totals::add(const QList<double>& amounts) {
    ++count;
    addTo(m_sums, amounts);
}

Totals& Totals::operator+=(const Totals& other) {
    count += other.count;
    addTo(m_sums, other.m_sums);
    return *this;
}

GroupBreaks::GroupBreaks(const QList<Footing>& footings) : m_footings(footings), m_totals(footings.size()) {}

void GroupBreaks::endFrom(qsizetype level) {
    while (m_keys.size() > level) {
        const qsizetype last = m_keys.size() - 1;
        if (m_footings[last]) m_footings[last](m_keys[last], m_totals[last]);
        if (last == 0) m_ended += m_totals[0];
        m_totals[last] = {};
        m_keys.removeLast();
    }
}

void GroupBreaks::drop() {
    m_keys.clear();
    std::ranges::fill(m_totals, Totals());
}

Totals GroupBreaks::total() const {
    Totals total = m_ended;
    return total += m_totals.first();
}

bool GroupBreaks::enter(const QStringList& keys) {
    Q_ASSERT(keys.size() == m_footings.size());
    m_firstNew = std::ranges::mismatch(m_keys, keys).in1 - m_keys.begin();
    endFrom(m_firstNew);
    m_keys = keys;
    return m_firstNew < keys.size();
}

void GroupBreaks::add(const QList<double>& amounts) {
    for (Totals& totals : m_totals) totals.add(amounts);
}

std::string lettersInColumn(double number, const char* picture) {
    const std::string text = textInPicture(number, picture);
    if (!text.starts_with('*')) return text;  // it fits
    const int decimals = int(QString(picture).section('.', 1).size());
    return TznOBRVCL::FLOATtoSTR_ESPACOS(number, 0, decimals)
        .rightJustified(qsizetype(text.size()))
        .toStdString();
}
