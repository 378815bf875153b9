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
        m_totals[last] = {};
        m_keys.removeLast();
    }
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
    m_total.add(amounts);
}

// `text` is the number in the picture, with asterisks when it does not fit.
static QString legible(const QString& text, double number, const QString& picture) {
    const int decimals = int(picture.section('.', 1).size());
    return TznOBRVCL::FLOATtoSTR_ESPACOS(number, 0, decimals).rightJustified(text.size());
}

QString numberInColumn(double number, const QString& picture) {
    const QString text = TRANSF(number, picture);
    return text.contains('*') ? legible(text, number, picture) : text;
}

QString numberInColumn(double number, const char* picture) {
    const QString text = TRANSF(number, QLatin1String(picture));
    return text.contains('*') ? legible(text, number, picture) : text;
}
