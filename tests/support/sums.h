// What the records of a table add up to, for tests that compare modules.
#pragma once

#include <functional>
#include <map>

#include "framework/text/numbers.h"
#include "support/accounting.h"

// By key, without those that are zero, so that equal books have equal sums.
struct Sums : std::map<QString, double> {
    using map::map;

    // The column's sums by the other columns: sumsOf("ESTOQDEP", {"CODMATDEP", "CODTDEDEP"}, "QTDEATU") has
    // keys like "A7|01". The factor says how a record with that key counts.
    Sums(
        const QString& table, const QStringList& keys, const QString& column,
        const std::function<double(const QString& key)>& factor = [](auto&) { return 1; }) {
        for (const QString& row : Accounting::rows(table, keys + QStringList{column})) {
            const QString key = row.section('|', 0, -2);
            add(key, factor(key) * row.section('|', -1).toDouble());
        }
    }

    void add(const QString& key, double value) {
        double& sum = (*this)[key];
        sum = FLOAT_ROUND(sum + value, 3);
        if (sum == 0) erase(key);
    }
    // The same by the last key alone.
    Sums byLastKey() const {
        Sums sums;
        for (const auto& [key, value] : *this) sums.add(key.section('|', -1), value);
        return sums;
    }
    double total(const QString& key) const { return contains(key) ? at(key) : 0; }
};
