// The walk over all instalments, which deletes and lists those that belong to no order.
#pragma once

#include "upgrades/check_ups/check_report.h"

class InstalmentWalk {
  public:
    explicit InstalmentWalk(CheckReport& report) : m_report(report) {}

    // The work gets the order of each instalment that has one.
    void run(const std::function<void(const Table& order)>& work = {});
    // The line of the current instalment.
    void list(const QString& message);

    int read = 0, KPAREXCLUIDAS = 0;

  private:
    bool findOrder();

    CheckReport& m_report;
    const Table* m_order = nullptr;
};

// Deletes the current record if it is still an orphan under its lock: its document may have been in the
// middle of its writing.
[[nodiscard]] bool removeOrphan(Table& table, const std::function<bool()>& isOrphan);
