// What reports add up, for the whole and by groups.
#pragma once

#include <QStringList>
#include <functional>

// A count and any number of sums, by their places.
class Totals {
  public:
    void add(const QList<double>& amounts);  // of one record
    Totals& operator+=(const Totals& other);
    double operator[](int place) const { return m_sums.value(place); }

    int count = 0;

  private:
    QList<double> m_sums;
};

// Groups of records that follow each other, one inside the other: customers within salesmen.
//
//   GroupBreaks groups({printSalesmansTotal, printCustomersTotal});
//   ...for each record:
//       groups.enter({salesman, customer});
//       if (groups.begins(0)) printSalesman();
//       groups.add({quantity, value});
//   groups.end();
//   printTotal(groups.total());
class GroupBreaks {
  public:
    // What is printed below a group, the outermost first; null: nothing. The tables stand on the next record
    // by then.
    using Footing = std::function<void(const QString& key, const Totals& totals)>;
    explicit GroupBreaks(const QList<Footing>& footings = {nullptr});

    // Ends the groups to which this record does not belong, the innermost first. True when one begins.
    bool enter(const QStringList& keys);
    bool begins(int level) const { return level >= m_firstNew; }  // with the record entered last
    void add(const QList<double>& amounts);
    void end() { endFrom(0); }  // after the last record
    // Instead of end(), where the records broke off: what is open has no total, and counts in none.
    void drop();
    Totals total() const;  // of everything so far

  private:
    void endFrom(qsizetype level);

    QList<Footing> m_footings;
    QStringList m_keys;  // of the groups that are open
    QList<Totals> m_totals;
    Totals m_ended;  // the outermost groups
    qsizetype m_firstNew = 0;
};

// The number of a document, or a sum, in a picture; one that is too long for it loses its points, pushes the
// line on if need be, and stays readable.
std::string lettersInColumn(double number, const char* picture);
inline QString numberInColumn(double number, const char* picture) {
    return QString::fromLatin1(lettersInColumn(number, picture));
}
