// The tests' company after five years of work, and the same records in SQLite.
#pragma once

#include "sqlite.h"
#include "support/order_company.h"

// For each six orders one customer, for each fifteen one product, for each 150 one contract. Every order is
// issued, has three items and one instalment, and stands in the orders' table: nobody has ever cleaned up.
struct LargeCompany : OrderCompany {
    explicit LargeCompany(int orderCount);
    static void copyTo(Sqlite& sqlite, const QString& table);

    static QString customer(int i) { return QString("K%1").arg(i, 6, 10, QLatin1Char('0')); }
    static QString product(int i) { return QString("P%1").arg(i, 6, 10, QLatin1Char('0')); }
    static QString barCode(int i) { return QString::number(7890000000000 + i); }

    const int orders, customers = orders / 6, products = orders / 15, contracts = orders / 150;

  private:
    void addRegisters();
    void addContracts();
    void addOrders();
};
