// What a document has from its registers as long as nobody types something else. What was proposed follows its
// register and its customer, what was typed stays: so a stored document notes which is which, one letter for
// each value, "S" for a typed and "N" for a proposed one. Those of earlier versions haven't noted it.
#pragma once

#include <QMap>
#include <QSet>
#include <optional>

#include "orders/record/order.h"

struct ReferencedNote;
struct StoredQuote;
struct TmanFATURCTV;

// The places of the letters.
enum class Proposed { Municipality, IssRate, IrrfRate, MeansOfPayment, AccountingEvent, Advance };
inline bool wasTyped(const QString& letters, Proposed value) {
    return letters.mid(int(value), 1) == "S";
}
inline bool wasProposed(const QString& letters, Proposed value) {
    return letters.mid(int(value), 1) == "N";
}

// The places of a product's letters, which are noted as it is typed. They tell what has proposed the others,
// too: the registers for everybody, the customer's own prices, the quote that is delivered, or the price
// table that was chosen. Where a price came into the order without its form, it may have been typed. The
// usual CFOP is the order's main one. A quoted price is usual in its quote where that had it from a list, for
// somebody may copy the order once the quote is deleted.
enum class ProposedOfProduct { Price, Cfop, Description, PurchaseOrder, Cest, Fci, PriceInQuote };
constexpr QChar kTyped = u'S', kUsual = u'N', kOfCustomer = u'P', kOfQuote = u'C', kOfTable = u'T',
                kUnknown = u' ';
// What is known to be the product's own: a usual description may have been typed into an earlier version,
// which hasn't noted where CEST and FCI came from.
constexpr QChar kOfRegister = u'R';

// Unknown where the line notes fewer of them.
QChar& proposerOf(TTKTBPEMSERePRO& line, ProposedOfProduct value);
bool isBy(QChar proposer, const TTKTBPEMSERePRO& line, ProposedOfProduct value);
// Of the current product, as long as nothing was typed.
QString proposersOfProduct(const StoredOrder& order);

// What a document has from the registers of its customer and of its carrier. Another one may take their place
// when the registers have changed: so it notes where each of these came from, with two bits of a number.
enum class Brought {
    // by the customer; the last ones are for quotes
    Terms,
    Salesman,
    Account,
    BankEntry,
    Project,
    Apportionment,
    Carrier,
    Cfop,
    Email,
    Phone,
    Fax,
    Requester,
    // by the carrier
    Plate,
    PlateState
};
// "Usual" is what those get who have nothing of their own. An order may have all but the plate from its
// quote.
enum class Origin { Typed, Register, Usual, Quote };
Origin originOf(const QString& origins, Brought value);
QString withOrigin(const QString& origins, Brought value, Origin origin);

// How an order's goods are delivered. It has that from its quote until something else is typed, and notes
// what came from there: once the quote is reviewed, it would look typed.
enum class Quoted { FreightMode, Freight, Insurance, OtherExpenses, Remarks, Destination };
bool isFromQuote(const QString& origins, Quoted value);
bool isTypedBesideQuote(const QString& origins, Quoted value);           // while others are from there
QString withQuoted(const QString& origins, const QSet<Quoted>& values);  // and no others

// Those that the document can have.
QMap<Brought, QString*> broughtByCustomer(StoredOrder& order);
QMap<Brought, QString*> broughtByCustomer(StoredQuote& quote);
QMap<Brought, QString*> broughtByCarrier(StoredOrder& order);
QMap<Brought, QString*> broughtByCarrier(StoredQuote& quote);
// As the registers have them: of the current customer, whose last carrier takes a while to find, and of that
// carrier.
QMap<Brought, QString> ownOfCustomer(const OrderDefaults& defaults, bool hasGoods);
// Of another one, who becomes the current customer.
QMap<Brought, QString> ownOfCustomer(const QString& code, const OrderDefaults& defaults, bool hasGoods);
QMap<Brought, QString> ownOfCarrier(const QString& carrier);
// Of a copied document, whose carrier may have another lorry by now.
void takePlate(const QMap<Brought, QString*>& vehicle, const QString& carrier, const QString& origins);

// Of a document that was made without a form, or stored by an earlier version: as far as the registers tell.
void noteOrigins(TmanFATURPED& order);
void noteOrigins(StoredQuote& quote);
// For the form that alters it. Into a new one they are typed there.
template <class Document>
Document withOrigins(Document document) {
    if (document.asLoaded) noteOrigins(document);
    return document;
}

// The place of a service and its rates, which follow from the customer and the municipal service.
struct ServiceHeader {
    explicit ServiceHeader(TmanFATURPED& order);
    explicit ServiceHeader(StoredQuote& quote);

    // Nothing for a customer or a service that can't be used.
    QString proposedMunicipality() const;
    // Of a stored document. It stays where the customer has it rendered, whatever contracts he has had since.
    QString renewedMunicipality() const;
    double proposedIss() const;
    // Some cities have the tax of outsiders kept back for them that is due at the seat.
    QString cityWithIss() const;
    double proposedIrrf() const;

    const QString &customer, &service;
    QString& municipality;
    double &iss, &irrf;
    const QString& letters;                            // of the document as it was stored
    const QString billingService;                      // may have a rate of its own
    const TKTBPEMSERePRO& lines;
    const StoredOrder* const contractOrder = nullptr;  // one that bills contracts

  private:
    // Where those are rendered that the order bills. They stay there, whoever pays for them.
    std::optional<QString> placeOfItsContracts() const;

    const QString m_contracted = {}, m_place = municipality;  // as the document was opened
};

// The destination that somebody has chosen for a document's goods, also while a register fixes another one.
// Empty where its customer could have no other. In those of earlier versions it is what they have.
QString chosenDestination(const StoredOrder& order);
QString chosenDestination(const StoredQuote& quote);
QString chosenDestination(const QString& origins, const QString& wasTaxpayer, const QString& destination);

// Before a document is written.
void noteWhatWasTyped(TmanFATURPED& order);
void noteWhatWasTyped(TmanFATURCTV& quote);
// The part of it that an issued order may still change.
void noteCommission(TmanFATURPED& order);
// For a copy, which is sold today: the salesman's own rate may have changed. One that was typed stays.
void renewCommission(const QString& salesman, double& rate, const QString& wasTyped);

// Before a stored one is altered or copied: what was proposed becomes what is proposed today.
void renewProposals(TmanFATURPED& order);
void renewProposals(StoredQuote& quote);

// Whether CEST and FCI of the current product are its own. Those that are as they were stay typed or
// proposed.
void noteCodes(TTKTBPEMSERePRO& line, const TTKTBPEMSERePRO* former);
// What only names the current product in its note, and no tax depends on: its bar code, and CEST and FCI that
// nobody has typed.
void renewCodes(TTKTBPEMSERePRO& line);
// Classification, tax situations and ICMS rates of a product, and a description that nobody has typed, as
// their registers have them now. What the authority has approved stays, and so do the rates of what comes
// back.
void renewTaxSituations(const TmanFATURPED& order, TTKTBPEMSERePRO& line,
                        const std::optional<ReferencedNote>& returned);
void renewTaxSituations(TmanFATURPED& order);

// Orders of services have no field for their means of payment: they are free under terms without payment, or when that
// was agreed on in their quote.
void followFreeTerms(TmanFATURPED& order);

// An event that came with the CFOP or the service goes with it, also when the new one has none.
void renewAccountingEvent(TmanFATURPED& order);
