// An amount of the whole document, divided among its groups or instalments.
#pragma once

#include <numeric>

#include "framework/text/numbers.h"

// The share of one of several parts by their weights, in cents. The last takes the rest, so that they add up.
inline double shareOf(double amount, const QList<double>& weights, qsizetype part) {
    const double whole = std::accumulate(weights.begin(), weights.end(), 0.0);
    const auto byWeight = [&](double weight) {
        return whole == 0 ? 0 : FLOAT_ROUND(amount * weight / whole, 2);
    };
    if (part < weights.size() - 1) return byWeight(weights[part]);
    double rest = amount;
    for (const double weight : weights.first(part)) rest -= byWeight(weight);
    return FLOAT_ROUND(rest, 2);
}
