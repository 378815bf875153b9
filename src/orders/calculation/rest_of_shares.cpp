#include "orders/calculation/rest_of_shares.h"

#include "orders/calculation/amounts.h"

void giveRestToLast(const std::vector<double*>& shares, double total) {
    if (shares.empty()) return;
    double rest = total;
    for (const double* share : shares) rest = cents(rest - *share);
    *shares.back() = cents(*shares.back() + rest);
    if (total < 0) return;

    double lacking = 0;
    for (double* share : shares)
        if (*share < 0) lacking = cents(lacking - std::exchange(*share, 0));
    for (auto share = shares.rbegin(); share != shares.rend(); ++share) {
        const double taken = std::min(**share, lacking);
        **share = cents(**share - taken);
        lacking = cents(lacking - taken);
    }
}
