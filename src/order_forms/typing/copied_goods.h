// Products of an order or a quote that is copied, often months later: what isn't sold any more stays out.
#pragma once

#include <QMap>
#include <QStringList>
#include <functional>

#include "orders/record/order_items.h"

// What was lent, consigned or billed in advance comes home, or is settled, with a copy of its note, also when
// it isn't sold any more.
bool isSoldAnew(const QString& cfop);
// Nobody can release it for another sale. One that has not is the current product.
bool hasEnded(const TTKTBPEMSERePRO& line);
// Whether it may be sold again. The clerk may be asked.
bool isReleasedAgain(const TTKTBPEMSERePRO& line);

struct LeftOut {
    QStringList ended, missing;
    QString mainCfop;                    // of what is left, where it has another one
    QMap<QString, QStringList> untaxed;  // by what is wrong with their taxes
    bool areLent = false, areSent = false;  // some of them; also by order of the buyer
    bool isEmpty() const { return ended.isEmpty() && missing.isEmpty() && untaxed.isEmpty(); }
    // Tells what there is. False: nothing is left to copy.
    bool accept(bool isAnyLeft) const;
};

// Prices were agreed on, and stay. But nobody has typed these: who repeats last month's order may not know
// that they have risen since. Nothing where none has changed. `valueToday` is that of the current product by
// the lists, 0 where it isn't sold or listed.
QString remarkOnFormerPrices(const TKTBPEMSERePRO& products,
                             const std::function<double(const TTKTBPEMSERePRO&)>& valueToday);

// What came with the customer stays as long as he does. But his register may have another one since, and many
// a copy has paid his former salesman.
QString remarkOnFormerCodes(const QString& customer, const QString& origins, const QString& terms,
                            const QString& salesman);
