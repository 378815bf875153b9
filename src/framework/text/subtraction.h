// What is left of an amount: never less than nothing.
#pragma once

inline double OBR_SUBTRACAO(double amount, double taken) {
    return amount > taken ? amount - taken : 0;
}
