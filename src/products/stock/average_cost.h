// What a product's average cost becomes. For this folder only: ESTOQMAT stands on the product, whose lock the
// caller has. Nothing is changed here.
#pragma once

class Cursor;
struct TmanESTOQMOV;

// Whether it brings goods from outside, with a cost of their own.
bool bringsItsCost(const TmanESTOQMOV& movement);

// With a new entry of that kind.
double averageWith(const TmanESTOQMOV& entry);
// Once the stored movement, which counts in the balances, has become the corrected one: what it would be had
// that been written in the first place. Goods that have left since, and those bought later, have their part.
double averageAfterCorrection(const Cursor& stored, const TmanESTOQMOV& corrected);

// Whether it is still that of the opening balance.
bool isAverageOfOpening();
