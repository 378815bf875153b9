// What rounding leaves when an amount is shared out.
#pragma once

#include <vector>

// Makes shares in whole cents add up to the total: the last one takes the rest. None of them stays below zero
// unless the total is, for a note has no place for that: what it lacks comes off the others, from the last
// one back.
void giveRestToLast(const std::vector<double*>& shares, double total);
