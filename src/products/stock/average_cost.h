// What a product's average cost becomes. For this folder only: ESTOQMAT stands on the product, whose lock the
// caller has. Nothing is changed here.
#pragma once

#include <QDate>
#include <QList>
#include <optional>

class Cursor;
struct TmanESTOQMOV;

// Whether its cost enters the average, and is the product's last one. Goods that billing has put into a customer's
// deposit, or taken back, have that of their day, and so have those of another deposit unless the clerk types one.
bool hasSayInAverage(const TmanESTOQMOV& movement);

// With a new entry of that kind.
double averageWith(const TmanESTOQMOV& entry);
// Once the stored movement, which counts in the balances, has become the corrected one: what it would be had
// that been written in the first place. Goods that have left since, and those bought later, have their part.
double averageAfterCorrection(const Cursor& stored, TmanESTOQMOV corrected);
// Once the stored movement is gone: as if it had never been there.
double averageWithout(const Cursor& stored);
// The record of the first one that counts, which knows what there was before all of them; 0: none does.
quint32 firstPurchase();

// Once the product's opening balance has become this one, which may be typed after the first purchases.
double averageAfterOpening(double quantity, double value);

// What it was at the end of each day, by what is dated until then. Nothing when movements have been cleaned
// up.
std::optional<QList<double>> averagesUntil(const QList<QDate>& days);
