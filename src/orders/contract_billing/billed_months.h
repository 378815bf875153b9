// Until when the services of a customer have been billed.
//
// His record has the month of his last contract order, and each service that of its own: he may be billed on
// several days of a month, and by several companies. A month that was corrected by hand in his record holds for
// all his services, and so does one from before they had their own.
//
// Which of them have a bill that stands is counted from the orders. Each line of a contract notes which of
// the customer's services it bills, from which month on, and for how many: PEM_CODMATVIN "12/202403/3". Where
// another customer pays for him that is "12-202403-3", and the service notes the order.
#pragma once

#include <QDate>
#include <QMap>
#include <QString>
#include <functional>

// A month that had a bill is billed again when its order was wrong, and has been deleted.
enum class Due { Now, Again, Later };

class Cursor;
struct StoredOrder;
struct TmanFATURPED;

class BilledMonths {
  public:
    // Of the current customer. `kind` is that of the documents: "S" or "L".
    explicit BilledMonths(const QString& kind);
    bool operator==(const BilledMonths&) const = default;

    // The month for which the current service was billed last, as far as it matters for a bill of `month`.
    // One that never was is due together with the others that this company bills, or after them on a day of
    // its own.
    QDate lastOfService(const QDate& month) const;

    // For which this company has billed him last.
    QDate latestHere() const { return m_latestHere; }

    // Nobody has billed the current service yet.
    bool isNew() const;

    // When it is due again: the customer may have had another period. One that was never billed waits for the first of
    // the others, but no longer than the customer's period.
    QDate nextAfter(const QDate& last) const;

    // Whether the current service has a bill that begins in the month.
    Due dueIn(const QDate& month) const;

    // Writes a bill of the month ("mm/yyyy") for some of the services, by record: for how many months each. For
    // a ChangeGroup that has locked the customer. Billing an earlier month again makes no later one due again.
    // False: another station has a service.
    [[nodiscard]] bool note(const QString& month, const QMap<quint32, int>& billed) const;

    // An order was deleted, cancelled or lost, or takes the place of a cancelled one: what it bills has been billed
    // until the latest bill that stands. For a ChangeGroup that has locked the customer. False as above.
    [[nodiscard]] static bool recount(const StoredOrder& order);

    struct Latest {
        QDate month = {};  // the first one; null: there is no bill
        int months = 0;    // 0: the customer's period
        bool operator==(const Latest&) const = default;
    };

  private:
    const char* m_column;
    QString m_ofCustomer;
    QMap<quint32, Latest> m_ofServices;
    QDate m_latestHere, m_nextHere;  // null: not known
    QDate m_latestOfCycle;  // the same without a first bill of services that had begun since the one before
    QMap<QString, QDate> m_latestOfDays;  // by DIAVECTO
};

QString noteOfBilledService(const QString& month, int months);  // of the current one

// Before an order that bills a contract is written for another customer, or for the one with the contract
// again. False: another station has a service.
[[nodiscard]] bool notePayerOfContract(TmanFATURPED& order, const StoredOrder& stored);
// The same before the copy of a cancelled order is written, which may bill another customer's contract.
[[nodiscard]] bool noteCopyForPayer(const TmanFATURPED& copy);
// Whether it bills a contract that somebody else has than who pays for it.
bool billsAnothersContract(const StoredOrder& order);
// What a line notes of that customer's contract.
QString noteFor(const QString& contracted, const QString& payer, const QString& noted);

// Visits the orders in which a customer's contracts were billed for that month or later, and their copies,
// also those that others pay.
void forEachContractOrder(const QString& code, const QDate& from,
                          const std::function<void(const Cursor& order)>& visit);

// Bills of a service of the current customer: for how many months each is, by the first of them.
using BillsOfService = QMap<QDate, int>;
BillsOfService billsIn(const StoredOrder& order, const Cursor& service);
// Those that stand, or were cancelled, and have an order of that month, or of a later one.
BillsOfService billsSince(const QDate& month, const Cursor& service, bool areCancelled = false);
// What a copy that isn't written yet charges of a contract though another order does, or it isn't due.
QStringList remarksOnMonthsOfCopy(const TmanFATURPED& copy);
// Whether its latest bill was deleted or cancelled, and none was made since.
bool hasLostBill(const Cursor& service);

// What the current service of the current customer costs in a bill of that month ("mm/yyyy"), in reais. A quarter is
// billed at once: nothing in its other months.
double billOfService(const QString& month);
