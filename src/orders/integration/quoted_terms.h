// What was agreed on in a quote holds for the orders that are typed for parts of it, as long as they are its
// customer's.
#pragma once

#include <optional>

#include "orders/saving/proposals.h"
#include "products/catalogue/prices.h"

// Whether the quote that the order delivers has the current product.
bool isQuoted(const StoredOrder& order);
// The same where the office buys it: at the price of the quote, whatever it has paid since.
bool isBoughtAsQuoted(const StoredOrder& order);
// In reais.
struct AgreedPrice {
    double value = 0;
    QString unit = {}, ofTable = {};
    bool operator==(const AgreedPrice&) const = default;
};
// Of the current product, where the order delivers what was billed in advance for its quote: that of the oldest
// bill of which something is left.
std::optional<AgreedPrice> priceOfBills(const TmanFATURPED& order);
// Names what leaves beyond those bills, as when the last load weighs more.
QString warningOfUnbilledGoods(const TmanFATURPED& order);
// Of the current product, for an order that is typed: as billed in advance, else as quoted, else as usual.
SalePrice proposedPrice(const TmanFATURPED& order);
// The customer may have given its number after the order was typed. One that was there stays, for the quote
// may have the next one by now.
void takeMissingPurchaseOrder(TmanFATURPED& order);
// The rate of its quote's currency was typed wrong, and corrected after the order was saved.
void takeCorrectedRate(TmanFATURPED& order);
// For a copy of the last delivery, since which the quote may have been reviewed: prices, terms of payment,
// purchase orders and how the goods are delivered. That of a cancelled one takes only a purchase order that
// was missing.
void takeReviewedTerms(TmanFATURPED& order);
// Goods that are made to measure have theirs from the quote.
QStringList proposedDescription(const StoredOrder& order);
// The customer's, for all that has no other one: it holds until another is typed for a delivery.
QString purchaseOrderOfQuote(int number);
// That of the product, and the item in it; empty where the quote knows none.
std::pair<QString, int> proposedPurchaseOrder(const StoredOrder& order);
// The same for its CFOP; empty where it has the order's.
QString proposedCfop(const StoredOrder& order);
TypedCfop quotedCfop(const StoredOrder& order);  // as it was typed there
// That of the order itself, which is `usual` without a quote.
QString proposedMainCfop(const StoredOrder& order, const QString& usual);
bool hasMainCfopOfQuote(const StoredOrder& order);
// Of the order, whose main CFOP may have come into its quote from the customer's register, or by typing.
QString originsBeforeQuote(const StoredOrder& order);
// Those of payment, for whoever pays and has none of his own. Empty where they were its customer's.
QString quotedTermsForAll(const StoredOrder& order);
// How a quote came to the price of a product. Once that is deleted, the product's letters tell.
struct PriceInQuote {
    bool isTyped, isOwn = false;
    double share = 1;  // of the list price: 0.93 with a discount of 7 %
};
PriceInQuote priceInQuote(int quote, const TTKTBPEMSERePRO& line);
// Before a copy leaves the quote: what was typed there for all goods, or for one of them, goes with it, also
// to another customer. Price and description only stay until the next quote is named.
void keepWhatWasQuoted(TmanFATURPED& order);

// What else comes with a customer, as it was quoted to this one. The project is for whoever pays.
QMap<Brought, QString> quotedTerms(const StoredOrder& order);
// For the order's salesman and beside its terms of payment; nothing where the quote has others.
std::optional<double> quotedCommission(const StoredOrder& order);
QString quotedMeansOfPayment(const StoredOrder& order);
// Whether the order's was typed into its quote, or may have been: that may be gone.
bool hasCommissionOfQuote(const StoredOrder& order);
// Quoted work is billed in stages, with copies that earn what the first one did. A copy of all of it is for
// another job.
bool isStageOfQuote(const StoredOrder& order);
// The one that was typed into the quote. A proposed one was only the customer's last, but better than none.
QString quotedCarrier(const StoredOrder& order);
// Whether nobody has typed one for the stored order: the quote may have got its own since.
bool followsCarrierOfQuote(const StoredOrder& order);
// That of the goods; empty where its customer could have no other one then.
QString quotedDestination(const StoredOrder& order);

// How the goods of a quote are delivered, whoever pays for them. Its orders have that until something else is
// typed: freight mode, also where the price includes the freight or another order has charged it; what others
// have left of the expenses; and the remarks.
class QuotedDelivery {
  public:
    // Of an order as it is opened or copied.
    explicit QuotedDelivery(const TmanFATURPED& order);
    // The quote may have been reviewed since, or there is another one, or another CFOP.
    void follow(TmanFATURPED& order);

  private:
    const QString m_usualFreightMode;
    StoredOrder m_proposed;
    std::optional<StoredOrder> m_withoutQuote;  // as it was opened; a copy has that of its original
    // A quote may have just what was typed, and others may leave of its freight what this order charges.
    QSet<Quoted> m_typed;
    StoredOrder m_asTyped;
};
// Also one that was called off: its deliveries may still be corrected. One that is billed was altered before
// to what was missing.
bool isForOpenQuote(const StoredOrder& order);
// Whether a stored order has it from its quote, which is still open.
bool followsQuote(const StoredOrder& order, Quoted value);
// Before an order is written.
void noteDelivery(TmanFATURPED& order);

// That of a computed order. Discounts that the quote has are judged with it, as far as it is not delivered,
// and those of a cancelled order with that, in whose place this one comes.
QString discountCodeBesideQuote(TmanFATURPED order);
