// The three places of a generated entry: the log, the integration file, and the file of its month, to which
// the accounting module moves it.
#pragma once

#include <optional>

#include "fiscal_books/accounting/entries/entries.h"
#include "fiscal_books/accounting/writing.h"

// Writes and removes the entries of one origin, inside its user's ChangeGroup and without any window.
// Failures leave their reason in KMENS_GERAL, or none when the user has given up a record in use.
class EntryStore {
  public:
    explicit EntryStore(TlanORIGEM origin);
    explicit operator bool() const { return bool(m_log); }

    enum Reach { LogOnly, HandOver };
    // The line under its key in the log. One that is there already keeps the key of its generated entry.
    [[nodiscard]] bool write(const QString& logKey, const TKTBLACTOCONTABIL& line, Reach reach);
    // All lines whose key begins so, each with its generated entry unless only the log is meant.
    [[nodiscard]] bool remove(const QString& keyPrefix, Reach reach = HandOver);
    bool hasRemovedGenerated() const { return m_hasRemovedGenerated; }
    // Whether the accounting module has the entry already, or may have it.
    bool hasGone(const TKTBLACTOCONTABIL& line);

  private:
    bool writeLog(const QString& logKey, const TKTBLACTOCONTABIL& line);
    bool LGER_CONTBINT_GRAVA(TKTBLACTOCONTABIL& line, const QDate& formerDate);
    bool correctTaken(const TKTBLACTOCONTABIL& line);
    bool ITC_GERACHAVElactoCONTABIL(TKTBLACTOCONTABIL& line);
    bool isTaken(const QString& key, const QDate& date);
    bool isInMonth(const QString& key, const QDate& date);
    bool removeGenerated(const QString& key, const QDate& date);
    bool isBookedForGood(const QString& key, const QDate& date);
    bool takeBack();
    bool bookInOpenMonth(TKTBLACTOCONTABIL& line, const QDate& formerDate);
    bool CONTBLXX_EXCLUIporCHAVE(const QString& key, const QDate& date);

    bool openGenerated();
    // Companies that share the file count apart: two entries of different months may have one key.
    [[nodiscard]] bool seekIntegration(const QString& key, const QDate& date);
    [[nodiscard]] bool isWaiting(const QString& key);  // whosever
    bool hasMonthFile(const QDate& date);
    bool openMonth();
    std::optional<bool> seekTaken(const QString& key, const QDate& date);

    const TlanORIGEM m_origin;
    const QuietlyOpenTables m_log;
    std::optional<QuietlyOpenTables> m_integration, m_chart, m_year;
    // Not the shared component, which a caller may have open on another month.
    Table m_month;
    std::optional<QuietlyOpenTables> m_monthOpened;
    bool m_hasRemovedGenerated = false;
};

// Of CONTBINT: whether it comes from a note of these days. One that takes back a note of a month that
// accounting had closed is none of them: the log knows neither by now.
bool canBeGeneratedAgain(const Cursor& entry, const QDate& firstDay, const QDate& lastDay);
