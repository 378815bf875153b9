#include "orders/saving/proposals.h"

#include "billing_tables/billing_parameters.h"
#include "billing_tables/carriers.h"
#include "billing_tables/default_cfops.h"
#include "billing_tables/payment_conditions.h"
#include "billing_tables/services/municipal_services.h"
#include "framework/codes/fiscal/invoice_numbers.h"
#include "framework/state/state.h"
#include "framework/tables/opening.h"
#include "orders/calculation/amounts.h"
#include "orders/calculation/order_rates.h"
#include "orders/contract_billing/billed_months.h"
#include "orders/integration/advances.h"
#include "orders/integration/quoted_terms.h"
#include "orders/quotes/quote.h"
#include "orders/saving/main_cfop.h"
#include "orders/saving/order_checks.h"
#include "orders/saving/order_fields.h"
#include "orders/saving/order_save.h"
#include "orders/saving/referenced_note.h"
#include "parties/collaborators.h"
#include "parties/customers.h"
#include "parties/own_codes.h"
#include "products/catalogue/products.h"
#include "products/fiscal/cfop.h"

namespace {

using Line = TTKTBPEMSERePRO;
using Order = TmanFATURPED;

QChar letterFor(bool isTyped) {
    return isTyped ? 'S' : 'N';
}

// What nobody has changed stays typed or proposed, whatever the registers have come to propose. But what
// another customer, service or payment condition has of its own is proposed, whatever was typed for the wrong
// one.
void keepLetters(QString& letters, const QString& former, const QList<bool>& isUnchanged) {
    for (int place = 0; const bool stays : isUnchanged) {
        const QString letter = former.mid(place, 1).trimmed();
        if (stays && !letter.isEmpty()) letters[place] = letter[0];
        ++place;
    }
}

// A rate of 0 is that of the service.
QString lettersOf(const ServiceHeader& header) {
    const auto letter = [](const auto& value, const auto& proposed) {
        return letterFor(value != std::decay_t<decltype(value)>() && value != proposed);
    };
    return QString(letter(header.municipality, header.proposedMunicipality())) +
           letter(header.iss, header.proposedIss()) + letter(header.irrf, header.proposedIrrf());
}

void renew(const ServiceHeader& header) {
    if (header.service.isEmpty()) return;
    if (const QString place = header.renewedMunicipality();
        wasProposed(header.letters, Proposed::Municipality) && !place.isEmpty())
        header.municipality = place;
    if (wasProposed(header.letters, Proposed::IssRate)) header.iss = header.proposedIss();
    if (wasProposed(header.letters, Proposed::IrrfRate)) header.irrf = header.proposedIrrf();
}

QString proposedMeans(const QString& terms, const QString& otherwise) {
    const auto known = readPaymentCondition(terms);
    return known ? known->MEIOPAGTCP : otherwise;
}

bool areFree(const QString& terms) {
    return proposedMeans(terms, {}) == "90";
}

// Beside the services of a contract, the version before has noted "N" for all that is withheld from typed
// work but the ISS, though some of it had been typed. Nobody has noted there that it may follow the
// registers, so it stays.
QChar letterOfProposal(const Line& line, bool Line::*entersBase) {
    const QString& code = line.PEM_CODMATPEM;
    const bool isBesideContract = !code.isEmpty() && serviceOfItem(code).isEmpty();
    return isBesideContract && entersBase != &Line::PEM_ISCODBASISS ? 'R' : 'N';
}

// `shown`: as they were opened. What nobody has changed there is still typed or proposed, if it is for the
// same place.
void noteWithholdings(TKTBPEMSERePRO& services, const ServicePlace& place, const TKTBPEMSERePRO& shown,
                      bool isSamePlace) {
    for (Line& line : services) {
        Line proposed = line;
        proposeWithholdings(place, proposed);
        const Line* former = PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(shown, line.PEM_CODMATPEM);
        const QString known = former ? former->PEM_INFORMADOS : QString();
        QString letters;
        QList<bool> isUnchanged;
        for (const auto entersBase : kProposedWithholdings) {
            const QChar follows = letterOfProposal(line, entersBase);
            isUnchanged << (former && former->*entersBase == line.*entersBase &&
                            (isSamePlace ? (QString("S") + follows).contains(known.mid(letters.size(), 1))
                                         : isTakenOff(*former, letters.size())));
            letters += line.*entersBase != proposed.*entersBase ? QChar('S') : follows;
        }
        keepLetters(letters, known, isUnchanged);
        line.PEM_INFORMADOS = letters;
    }
}

void renewWithholdingsOf(TKTBPEMSERePRO& services, const ServicePlace& place) {
    for (Line& line : services) {
        Line proposed = line;
        proposeWithholdings(place, proposed);
        for (int letter = 0; const auto entersBase : kProposedWithholdings)
            if (line.PEM_INFORMADOS.mid(letter++, 1) == letterOfProposal(line, entersBase))
                line.*entersBase = proposed.*entersBase;
    }
}

bool hasProposedEvent(const Order& order, const StoredOrder& stored) {
    return order.campCODEVEPED == accountingEventFor(stored);
}

void noteOrigins(QString& origins, const QMap<Brought, QString*>& values, const QMap<Brought, QString>& own) {
    for (const auto& [value, text] : values.asKeyValueRange())
        origins = withOrigin(origins, value,
                             text->isEmpty()       ? Origin::Usual
                             : *text == own[value] ? Origin::Register
                                                   : Origin::Typed);
}

}  // namespace

constexpr int kOriginsBase = 32, kOriginsWidth = 6;

static uint bitsAt(const QString& origins, int place) {
    return origins.toUInt(nullptr, kOriginsBase) >> 2 * place & 3;
}
static QString withBits(const QString& origins, int first, uint mask, uint bits) {
    const uint others = origins.toUInt(nullptr, kOriginsBase) & ~(mask << first);
    return QString::number(others | bits << first, kOriginsBase).rightJustified(kOriginsWidth, '0');
}
static QString withBitsAt(const QString& origins, int place, uint bits) {
    return withBits(origins, 2 * place, 3, bits);
}
Origin originOf(const QString& origins, Brought value) {
    return Origin(bitsAt(origins, int(value)));
}
QString withOrigin(const QString& origins, Brought value, Origin origin) {
    return withBitsAt(origins, int(value), uint(origin));
}

// Orders have no e-mail, phone, fax and requester. A bit for each of these stands there instead, behind a
// mark that no quote has: earlier versions have left the quote's own origins in its order.
constexpr int kFirstOfQuoted = 2 * int(Brought::Email);
constexpr uint kMarkOfQuoted = 0xC0;
static uint bitsOfQuoted(const QString& origins) {
    const uint bits = origins.toUInt(nullptr, kOriginsBase) >> kFirstOfQuoted;
    return (bits & kMarkOfQuoted) == kMarkOfQuoted ? bits : 0;
}
bool isFromQuote(const QString& origins, Quoted value) {
    return (bitsOfQuoted(origins) >> int(value) & 1) != 0;
}
bool isTypedBesideQuote(const QString& origins, Quoted value) {
    return bitsOfQuoted(origins) != 0 && !isFromQuote(origins, value);
}
QString withQuoted(const QString& origins, const QSet<Quoted>& values) {
    uint bits = values.isEmpty() ? 0 : kMarkOfQuoted;
    for (const Quoted value : values) bits |= 1u << int(value);
    return withBits(origins, kFirstOfQuoted, 0xFF, bits);
}

// Behind them stands the destination of the goods that was chosen: it counts again as soon as no register
// fixes another one. Earlier versions haven't noted it, nor that a register had fixed it.
constexpr int kPlaceOfDestination = int(Brought::PlateState) + 1;
enum ChosenDestination { kNotNoted, kForUse, kForResale, kFixed };
QString chosenDestination(const QString& origins, const QString& wasTaxpayer, const QString& destination) {
    switch (bitsAt(origins, kPlaceOfDestination)) {
        case kForUse:
            return "S";
        case kForResale:
            return "N";
        case kNotNoted:
            return wasTaxpayer != "N" ? destination : QString();
        default:
            return {};
    }
}
QString chosenDestination(const StoredOrder& order) {
    const QString quoted = followsQuote(order, Quoted::Destination) ? quotedDestination(order) : QString();
    return !quoted.isEmpty()
               ? quoted
               : chosenDestination(order.campORIGENSPED, order.campCONTICMPED, order.campDESTMERPED);
}
QString chosenDestination(const StoredQuote& quote) {
    return chosenDestination(quote.ORIGENSCTV, quote.CONTICMCTV, quote.DESTMERCTV);
}
static void noteChosen(QString& origins, const QString& destination) {
    const auto chosen = destination == "S" ? kForUse : destination == "N" ? kForResale : kFixed;
    origins = withBitsAt(origins, kPlaceOfDestination, chosen);
}
// `former` is the customer for whom it was stored; empty: it is new, or a copy that knows what was chosen.
static void noteDestination(QString& origins, const QString& customer, const QString& destination,
                            const QString& former) {
    const bool isChosen = isDestinationChosen(customer);
    const bool isUnknown =
        former.isEmpty() ? bitsAt(origins, kPlaceOfDestination) == kNotNoted : former != customer;
    if (isChosen || isUnknown) noteChosen(origins, isChosen ? destination : QString());
}

QMap<Brought, QString*> broughtByCustomer(StoredOrder& order) {
    QMap<Brought, QString*> values{{Brought::Terms, &order.campCODTCPPED}};
    if (hasSalesmen()) values[Brought::Salesman] = &order.campCODVENPED;
    if (znGERAL.IS_I_CONTAS)
        values.insert({{Brought::Account, &order.campCODCCCPED},
                       {Brought::BankEntry, &order.campCODTCOPED},
                       {Brought::Project, &order.campCODPRJPED},
                       {Brought::Apportionment, &order.campCODTCCPED}});
    if (order.campCONTEUDPED != "S")
        values.insert({{Brought::Carrier, &order.campCODTRANPED}, {Brought::Cfop, &order.campCODFISPED1}});
    return values;
}
QMap<Brought, QString*> broughtByCustomer(StoredQuote& quote) {
    QMap<Brought, QString*> values{
        {Brought::Terms, &quote.CODTCPCTV},         {Brought::Account, &quote.CODCCCCTV},
        {Brought::BankEntry, &quote.CODTCOCTV},     {Brought::Project, &quote.CODPRJCTV},
        {Brought::Apportionment, &quote.CODTCCCTV}, {Brought::Carrier, &quote.campCODTRANCTV},
        {Brought::Cfop, &quote.CODFISCTV},          {Brought::Email, &quote.EMAILCTV},
        {Brought::Phone, &quote.TELEFOCTV},         {Brought::Fax, &quote.FAXCTV},
        {Brought::Requester, &quote.NOMSOLCTV}};
    if (hasSalesmen()) values[Brought::Salesman] = &quote.CODVENCTV;
    return values;
}
QMap<Brought, QString*> broughtByCarrier(StoredOrder& order) {
    return {{Brought::Plate, &order.campPLACAPED}, {Brought::PlateState, &order.campESTPLACPED}};
}
QMap<Brought, QString*> broughtByCarrier(StoredQuote& quote) {
    return {{Brought::Plate, &quote.campPLACACTV}, {Brought::PlateState, &quote.campESTPLACCTV}};
}

QMap<Brought, QString> ownOfCustomer(const OrderDefaults& defaults, bool hasGoods) {
    const Table& customer = CONTACLI.table;
    Order codes;
    static_cast<OrderDefaults&>(codes) = defaults;
    PED_DEFAULTparaPADROESdoCADASTROdeCLIENTES(codes);
    return {{Brought::Terms, ownCodeOf(customer, "CODTCPCLI")},
            {Brought::Salesman, codes.campCODVENPED},
            {Brought::Account, codes.campCODCCCPED},
            {Brought::BankEntry, codes.campCODTCOPED},
            {Brought::Project, codes.campCODPRJPED},
            {Brought::Apportionment, codes.campCODTCCPED},
            {Brought::Carrier, hasGoods ? lastCarrierOf(customer) : QString()},
            {Brought::Cfop, ownCfopOf(customer)},
            {Brought::Email, customer.text("EMAILCLI")},
            {Brought::Phone, customer.text("TELEFOCLI")},
            {Brought::Fax, customer.text("FAXCLI")},
            {Brought::Requester, customer.text("NOMECONCLI")}};
}
QMap<Brought, QString> ownOfCustomer(const QString& code, const OrderDefaults& defaults, bool hasGoods) {
    return CONTACLI.seek({code}) ? ownOfCustomer(defaults, hasGoods) : QMap<Brought, QString>();
}
QMap<Brought, QString> ownOfCarrier(const QString& carrier) {
    const OpenTables opened(FATURTRA.table);
    if (!opened || !FATURTRA.seek({carrier})) return {};
    return {{Brought::Plate, FATURTRA.table.text("PLACATRA")},
            {Brought::PlateState, FATURTRA.table.text("ESTPLACTRA")}};
}
void takePlate(const QMap<Brought, QString*>& vehicle, const QString& carrier, const QString& origins) {
    if (originOf(origins, Brought::Plate) == Origin::Typed) return;  // with its state
    const auto own = ownOfCarrier(carrier);
    for (const auto& [value, text] : vehicle.asKeyValueRange()) *text = own[value];
}

QChar& proposerOf(Line& line, ProposedOfProduct value) {
    QString& letters = line.PEM_INFORMADOS;
    letters = letters.leftJustified(int(value) + 1, kUnknown);
    return letters[int(value)];
}

bool isBy(QChar proposer, const Line& line, ProposedOfProduct value) {
    return line.PEM_INFORMADOS.mid(int(value), 1) == proposer;
}

QString proposersOfProduct(const StoredOrder& order) {
    const QChar of = isQuoted(order) ? kOfQuote : kUsual;
    return QString(of == kUsual && isPricedForCustomer(order.campCODCLIPED) ? kOfCustomer : of) +
           QString(3, of);
}

// Of the current product in an order that was made without a form, or stored by an earlier version: what is
// not as quoted was typed.
static QString lettersOfProduct(const TmanFATURPED& order, const Line& line) {
    QString letters = proposersOfProduct(order);
    if (!isQuoted(order)) return letters;
    Line quoted = line;
    quoted.PEM_CUSDIGPEM = priceFor(line.PEM_UNIVALPEM, proposedPrice(order).value, ABREFLAG(flg04UNIVALMAT));
    if (order.KISINFVALTOT) restateTypedValue(quoted, true);
    const QString cfop = proposedCfop(order);
    const std::pair<ProposedOfProduct, bool> isAsQuoted[] = {
        {ProposedOfProduct::Price,
         FLOAT_ROUND(line.PEM_CUSDIGPEM, 4) == FLOAT_ROUND(quoted.PEM_CUSDIGPEM, 4)},
        {ProposedOfProduct::Cfop, order.cfopOf(line) == (cfop.isEmpty() ? order.campCODFISPED1 : cfop)},
        {ProposedOfProduct::Description, line.PEM_TBDESCRMATSER == proposedDescription(order)},
        {ProposedOfProduct::PurchaseOrder,
         std::pair(line.PEM_NUMPCOPEM, line.PEM_ITEMPCOPEM) == proposedPurchaseOrder(order)}};
    for (const auto& [value, isQuotedValue] : isAsQuoted)
        if (!isQuotedValue) letters[int(value)] = kTyped;
    return letters;
}

// Of the current product.
static QStringList ownDescription() {
    return DESCRICAOdoPRODUTO_PREPARA_MATRIZ({}, ABREFLAG(flg04DESCRXLIN));
}

// Of the current product: codes that its register has, and that may be typed over.
template <class Work>
static void forOwnCodes(const Line& line, Work work) {
    Line own = line;
    takeFciAndCest(own);
    work(own, ProposedOfProduct::Cest, &Line::PEM_CODCESTPEM);
    work(own, ProposedOfProduct::Fci, &Line::PEM_NUMFCIPEM, &Line::PEM_PERCFCIPEM);
}

void noteCodes(Line& line, const Line* former) {
    forOwnCodes(line, [&](const Line& own, ProposedOfProduct value, auto... codes) {
        const auto isAsIn = [&](const Line& other) { return ((line.*codes == other.*codes) && ...); };
        if (isAsIn(own))
            proposerOf(line, value) = kOfRegister;
        else if (!former || !isAsIn(*former))
            proposerOf(line, value) = kTyped;
    });
}

// Proposed again for another customer, it is still made of what somebody has typed.
static void noteTypedCfops(TKTBPEMSERePRO& products, const QString& customer, const QString& main,
                           QString& origins) {
    const TypedCfop document = typedFor(customer, main, origins);
    noteTypedCfops(products, document);
    if (!document.isProposed.isEmpty() && typedMain(document, products).isProposed.isEmpty())
        origins = withOrigin(origins, Brought::Cfop, Origin::Typed);
}

// His register may have got one after the document was typed. Once that is gone, he has the usual one again.
static void noteOwnCfop(QString& origins, const QString& customer, const QString& main) {
    if (originOf(origins, Brought::Cfop) == Origin::Usual && !main.isEmpty() && CONTACLI.seek({customer}) &&
        ownCfopOf(CONTACLI.table) == main)
        origins = withOrigin(origins, Brought::Cfop, Origin::Register);
}

void noteOrigins(TmanFATURPED& order) {
    for (Line& line : order.KTBPEDPRODUTOS) {
        QString& letters = line.PEM_INFORMADOS;
        if (letters.size() <= int(ProposedOfProduct::PurchaseOrder)) {
            const QString noted = letters;  // since it was loaded
            letters =
                ESTOQMAT.seek({line.PEM_CODMATPEM}) ? lettersOfProduct(order, line) : QString(4, kUsual);
            if (letters.startsWith(kUsual)) letters[int(ProposedOfProduct::Price)] = kUnknown;
            for (int i = 0; i < noted.size(); ++i)
                if (noted[i] != kUnknown) letters[i] = noted[i];
        }
        if (letters.startsWith(kOfQuote)) {
            const PriceInQuote quoted = priceInQuote(order.campNUMCOTPED, line);
            proposerOf(line, ProposedOfProduct::PriceInQuote) = letterFor(quoted.isTyped || quoted.share < 1);
        }
        // The usual one is the main one. What a quote had stays when the order is for none any more, or the
        // quote is gone, or has the product no more.
        QChar& cfop = letters[int(ProposedOfProduct::Cfop)];
        if (cfop == kOfQuote && !(ESTOQMAT.seek({line.PEM_CODMATPEM}) && isQuoted(order)))
            cfop = line.PEM_CFODIGPEM.own.isEmpty() ? kUsual : kTyped;
        if (cfop == kUsual && order.cfopOf(line) != order.campCODFISPED1) cfop = kTyped;
        QChar& description = letters[int(ProposedOfProduct::Description)];
        if (description == kUsual && ESTOQMAT.seek({line.PEM_CODMATPEM}) &&
            line.PEM_TBDESCRMATSER == ownDescription())
            description = kOfRegister;
        // Only a quote proposes one. Any other was typed, or came with the order's file.
        if (QChar& purchase = proposerOf(line, ProposedOfProduct::PurchaseOrder);
            purchase == kUsual && line.PEM_ITEMPCOPEM != 0)
            purchase = kTyped;
        if (ESTOQMAT.seek({line.PEM_CODMATPEM}))
            noteCodes(line, order.asLoaded ? PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(
                                                 order.asLoaded->KTBPEDPRODUTOS, line.PEM_CODMATPEM)
                                           : nullptr);
    }
    QString& origins = order.campORIGENSPED;
    const bool isNoted =
        !origins.isEmpty() && (!order.asLoaded || bitsOfQuoted(order.asLoaded->campORIGENSPED) != 0);
    if (origins.isEmpty()) {
        if (CONTACLI.seek({order.campCODCLIPED})) {
            noteOrigins(origins, broughtByCustomer(order), ownOfCustomer(order, order.campCONTEUDPED != "S"));
            if (ownCfopOf(CONTACLI.table).isEmpty() &&
                order.campCODFISPED1 == IDENTIFICACAOdoCFOPdoCLIENTE({}))
                origins = withOrigin(origins, Brought::Cfop, Origin::Usual);
        }
        noteOrigins(origins, broughtByCarrier(order), ownOfCarrier(order.campCODTRANPED));
    }
    // Earlier versions haven't noted that it came from the quote.
    if (!isNoted && order.campCONTEUDPED != "S" && originOf(origins, Brought::Cfop) == Origin::Typed &&
        hasMainCfopOfQuote(order))
        origins = withOrigin(origins, Brought::Cfop, Origin::Quote);
    noteOwnCfop(origins, order.campCODCLIPED, order.campCODFISPED1);
    noteTypedCfops(order.KTBPEDPRODUTOS, order.campCODCLIPED, order.campCODFISPED1, origins);
}
void noteOrigins(StoredQuote& quote) {
    QString& origins = quote.ORIGENSCTV;
    if (origins.isEmpty()) {
        Order defaults;
        DEFAULTparaCONTASaRECEBERdePEDIDOS(defaults, arqgerLEITURA);
        if (CONTACLI.seek({quote.CODCLICTV}))
            noteOrigins(origins, broughtByCustomer(quote), ownOfCustomer(defaults, true));
        noteOrigins(origins, broughtByCarrier(quote), ownOfCarrier(quote.campCODTRANCTV));
    }
    noteOwnCfop(origins, quote.CODCLICTV, quote.CODFISCTV);
    noteTypedCfops(quote.KTBCTVPRODUTOS, quote.CODCLICTV, quote.CODFISCTV, origins);
}

ServiceHeader::ServiceHeader(TmanFATURPED& order)
    : customer(order.campCODCLIPED),
      service(order.campCODSERPED),
      municipality(order.campMUNPREPED),
      iss(order.ALIQISSPED),
      irrf(order.ALIQIRFPEDINF),
      letters(order.campINFORMADOS),
      billingService(billingServiceOf(order)),
      lines(order.KTBPEDSERVICOS),
      contractOrder(order.isOfContract() ? &order : nullptr),
      m_contracted(order.asLoaded ? order.asLoaded->campCODCLIPED : order.campCODCLIPED) {}

ServiceHeader::ServiceHeader(StoredQuote& quote)
    : customer(quote.CODCLICTV),
      service(quote.CODSERCTV),
      municipality(quote.MUNPRECTV),
      iss(quote.ALIQISSCTV),
      irrf(quote.ALIQIRFCTV),
      letters(quote.INFORMADOSCTV),
      lines(quote.KTBCTVSERVICOS) {}

std::optional<QString> ServiceHeader::placeOfItsContracts() const {
    if (!contractOrder) return {};
    const bool billsContract = std::ranges::any_of(
        contractOrder->KTBPEDSERVICOS, [](const Line& line) { return !line.PEM_CODMATVIN.isEmpty(); });
    if (customer != m_contracted && !billsContract) return {};  // other work, copied for him
    if (customer != m_contracted || billsAnothersContract(*contractOrder)) return municipality;
    if (const QString place = placeOfContractOrder(*contractOrder); !place.isEmpty()) return place;
    // A copy may be for another month than they were billed for.
    return contractOrder->campORIGEMPED == "T" ? std::optional(m_place) : std::nullopt;
}
QString ServiceHeader::proposedMunicipality() const {
    if (!CONTACLI.seek({customer}) ||
        !LIVROSMU_DBSEEK_VALIDANDO_SITUACAO(service, msgSEM_MENSAGEM, tpinfOBRIGATORIO))
        return {};
    if (const auto contracted = placeOfItsContracts()) return placeOfService(service, *contracted);
    QString place;
    MUNICIPIOdaPRESTACAO_PREPARA(service, place);
    return place;
}
QString ServiceHeader::renewedMunicipality() const {
    const QString place = proposedMunicipality();
    const bool stays = !place.isEmpty() && !placeOfItsContracts() && isServedIn(municipality);
    return stays ? placeOfService(service, municipality) : place;
}
double ServiceHeader::proposedIss() const {
    return PESQUISA_ALIQUOTA_ISS({service, municipality, billingService});
}
QString ServiceHeader::cityWithIss() const {
    const bool isWithheld = std::ranges::any_of(liveLines(lines), &Line::PEM_ISCODBASISS);
    return isWithheld ? municipality : municipalityTaxing(service, municipality);
}
double ServiceHeader::proposedIrrf() const {
    return PESQUISA_ALIQUOTA_IRRF({service, municipality, billingService});
}

// Who takes the quote's reference out of an order doesn't want it paid with what was paid for that.
static bool isWithoutAdvance(const Order& order) {
    const auto& stored = order.asLoaded;
    return stored && order.campPREREFEPED.isEmpty() && order.campNUMCOTPED == stored->campNUMCOTPED &&
           order.campCODCLIPED == stored->campCODCLIPED && order.campEMITENFPED != "M" &&
           (wasTyped(stored->campINFORMADOS, Proposed::Advance) ||
            (!stored->campPREREFEPED.isEmpty() && stored->campPREREFEPED == referenceOfQuote(*stored)));
}

// It holds until somebody changes the salesman or the rate, for the salesman's own may change.
static QString letterOfCommission(const QString& salesman, double rate, std::optional<double> agreed = {}) {
    const OpenTables opened(FATURVEN.table);
    const double own = opened && FATURVEN.seek({salesman}) ? FATURVEN.table.number("COMISVEN") : 0;
    return letterFor(rate != agreed.value_or(own));
}

void renewCommission(const QString& salesman, double& rate, const QString& wasTyped) {
    const OpenTables opened(FATURVEN.table);
    if (wasTyped == "N" && opened && FATURVEN.seek({salesman})) rate = FATURVEN.table.number("COMISVEN");
}

// Of the same rate. One that was typed is so for the next customer, too, though his salesman may have the
// same of his own.
static bool staysNoted(const QString& wasTyped, bool isSameSalesman, bool isSameCustomer) {
    return isSameSalesman || (!isSameCustomer && wasTyped == "S");
}

void noteCommission(TmanFATURPED& order) {
    const auto& stored = order.asLoaded;
    // That of a quote or a copied order has come with it.
    const bool isNoted =
        stored ? stored->campCOMIVENPED == order.campCOMIVENPED &&
                     staysNoted(stored->campCOMINFORMADA, stored->campCODVENPED == order.campCODVENPED,
                                stored->campCODCLIPED == order.campCODCLIPED)
               : !order.campCOMINFORMADA.isEmpty();
    if (isNoted) return;
    // One that was agreed on in the quote outlives that.
    const std::optional<double> quoted = quotedCommission(order);
    order.campCOMINFORMADA = quoted && hasCommissionOfQuote(order)
                                 ? "A"
                                 : letterOfCommission(order.campCODVENPED, order.campCOMIVENPED, quoted);
}

static void renewHeader(Order& order) {
    const QString& letters = order.campINFORMADOS;
    renew(ServiceHeader(order));
    if (order.campCONTEUDPED != "S" && wasProposed(letters, Proposed::MeansOfPayment))
        order.campMEIOPAGPED = proposedMeans(order.campCODTCPPED, order.campMEIOPAGPED);
    if (wasProposed(letters, Proposed::AccountingEvent)) order.campCODEVEPED = accountingEventFor(order);
}

// As its form has opened it. Who puts back what the registers have replaced there has typed that. Without a
// form it is as it was stored.
static Order asShown(const Order& order) {
    if (order.asOpened) return *order.asOpened;
    Order shown;
    static_cast<StoredOrder&>(shown) = *order.asLoaded;
    shown.ALIQIRFPEDINF = shown.ALIQIRFPED;
    return shown;
}

// A building site that was typed is where it is, whoever pays.
static bool staysInPlace(const QString& letters, bool isSameService) {
    return isSameService || wasTyped(letters, Proposed::Municipality);
}

void noteWhatWasTyped(TmanFATURPED& order) {
    const auto& stored = order.asLoaded;
    noteOrigins(order);
    if (order.campCONTEUDPED != "S")
        noteDestination(order.campORIGENSPED, order.campCODCLIPED, order.campDESTMERPED,
                        stored ? stored->campCODCLIPED : QString());
    noteCommission(order);
    const QString &terms = order.campCODTCPPED, &means = order.campMEIOPAGPED;
    const bool hasOwnMeans = order.campCONTEUDPED == "S" ? areFree(terms) != (means == "90")
                                                         : means != proposedMeans(terms, means);
    order.campINFORMADOS = lettersOf(ServiceHeader(order)) + letterFor(hasOwnMeans) +
                           letterFor(order.campCODEVEPED != accountingEventFor(order)) +
                           letterFor(isWithoutAdvance(order));
    const Order shown = stored ? asShown(order) : order;  // a copy, or a contract's bill, has letters
    const bool isSamePlace = stored && ServicePlace(shown) == ServicePlace(order);
    if (stored) {
        const bool isSameService =
            order.campCODCLIPED == shown.campCODCLIPED && order.campCODSERPED == shown.campCODSERPED;
        keepLetters(order.campINFORMADOS, stored->campINFORMADOS,
                    {staysInPlace(stored->campINFORMADOS, isSameService) &&
                         order.campMUNPREPED == shown.campMUNPREPED,
                     isSamePlace && order.ALIQISSPED == shown.ALIQISSPED,
                     isSamePlace && order.ALIQIRFPEDINF != 0 && order.ALIQIRFPEDINF == shown.ALIQIRFPEDINF,
                     terms == shown.campCODTCPPED && means == shown.campMEIOPAGPED,
                     isSameService && order.campCODFISPED1 == shown.campCODFISPED1 &&
                         order.campCODEVEPED == shown.campCODEVEPED});
    }
    noteDelivery(order);
    noteWithholdings(order.KTBPEDSERVICOS, order, shown.KTBPEDSERVICOS, isSamePlace);
}

void noteWhatWasTyped(TmanFATURCTV& quote) {
    const auto& stored = quote.asLoaded;
    noteOrigins(quote);
    noteDestination(quote.ORIGENSCTV, quote.CODCLICTV, quote.DESTMERCTV,
                    stored ? stored->CODCLICTV : QString());
    // That of a copy has come with it.
    const bool isNoted = stored
                             ? stored->COMIVENCTV == quote.COMIVENCTV &&
                                   staysNoted(stored->COMINFORMADACTV, stored->CODVENCTV == quote.CODVENCTV,
                                              stored->CODCLICTV == quote.CODCLICTV)
                             : !quote.COMINFORMADACTV.isEmpty();
    if (!isNoted) quote.COMINFORMADACTV = letterOfCommission(quote.CODVENCTV, quote.COMIVENCTV);
    quote.INFORMADOSCTV = lettersOf(ServiceHeader(quote)) +
                          letterFor(quote.MEIOPAGCTV != proposedMeans(quote.CODTCPCTV, quote.MEIOPAGCTV));
    const auto& shown = quote.asOpened ? quote.asOpened : stored;
    const bool isSamePlace = shown && ServicePlace(*shown) == ServicePlace(quote);
    if (shown) {
        const bool isSameService = quote.CODCLICTV == shown->CODCLICTV && quote.CODSERCTV == shown->CODSERCTV;
        keepLetters(quote.INFORMADOSCTV, shown->INFORMADOSCTV,
                    {staysInPlace(shown->INFORMADOSCTV, isSameService) && quote.MUNPRECTV == shown->MUNPRECTV,
                     isSamePlace && quote.ALIQISSCTV == shown->ALIQISSCTV,
                     isSamePlace && quote.ALIQIRFCTV == shown->ALIQIRFCTV,
                     quote.CODTCPCTV == shown->CODTCPCTV && quote.MEIOPAGCTV == shown->MEIOPAGCTV});
    }
    noteWithholdings(quote.KTBCTVSERVICOS, quote, shown ? shown->KTBCTVSERVICOS : TKTBPEMSERePRO(),
                     isSamePlace);
    if (!CONTACLI.seek({quote.CODCLICTV})) return;
    quote.ESTCLICTV = CONTACLI.table.text("ESTADOCLI");
    quote.CONTICMCTV = kindOfTaxpayer();
}

// What was chosen in an earlier version is noted before a register takes its place.
static void renewDestination(const QString& customer, const QString& chosen, QString& destination,
                             QString& origins) {
    destination = destinationFor(customer, chosen);
    if (!origins.isEmpty() && destination != chosen) noteChosen(origins, chosen);
}

void renewProposals(TmanFATURPED& order) {
    if (order.campCONTEUDPED != "S")
        renewDestination(order.campCODCLIPED, chosenDestination(order), order.campDESTMERPED,
                         order.campORIGENSPED);
    renewHeader(order);
    renewWithholdingsOf(order.KTBPEDSERVICOS, order);
    renewTaxSituations(order);
    order.asOpened.reset();
    if (order.asLoaded) order.asOpened = std::make_shared<const Order>(order);
}

void renewProposals(StoredQuote& quote) {
    const bool wasSold = isSold(quote);
    renewCfops(quote.CODFISCTV, quote.ORIGENSCTV, quote.KTBCTVPRODUTOS, quote.CODCLICTV, quote.ESTCLICTV,
               quote.CONTICMCTV);
    renewDestination(quote.CODCLICTV, chosenDestination(quote), quote.DESTMERCTV, quote.ORIGENSCTV);
    renew(ServiceHeader(quote));
    // What was to be lent without payment is paid by the terms now.
    if (!wasSold && isSold(quote) && quote.MEIOPAGCTV == "90")
        quote.INFORMADOSCTV.replace(int(Proposed::MeansOfPayment), 1, "N");
    if (wasProposed(quote.INFORMADOSCTV, Proposed::MeansOfPayment))
        quote.MEIOPAGCTV = proposedMeans(quote.CODTCPCTV, quote.MEIOPAGCTV);
    // Earlier versions proposed that the ISS of every service is withheld, and nothing else.
    for (Line& line : quote.KTBCTVSERVICOS)
        if (line.PEM_INFORMADOS.isEmpty())
            line.PEM_INFORMADOS = QString(letterFor(!line.PEM_ISCODBASISS)) +
                                  letterFor(line.PEM_ISCODBASIRF) + letterFor(line.PEM_ISCODBASPCC);
    renewWithholdingsOf(quote.KTBCTVSERVICOS, quote);
}

void renewCodes(Line& line) {
    line.PEM_CODBARPEM = ESTOQMAT.table.text("CODBARMAT");
    forOwnCodes(line, [&](const Line& own, ProposedOfProduct value, auto code, auto... others) {
        const QString by = line.PEM_INFORMADOS.mid(int(value), 1).trimmed();
        // One that was missing in an earlier version may have been added to the register since.
        const bool wasMissing = by.isEmpty() && (line.*code).isEmpty() && !(own.*code).isEmpty();
        if (by != kOfRegister && !wasMissing) return;
        line.*code = own.*code;
        ((line.*others = own.*others), ...);
    });
}

void renewTaxSituations(const TmanFATURPED& order, Line& line,
                        const std::optional<ReferencedNote>& returned) {
    if (!TznADM::NFe_ISPROTOCOLOEMPTY(order.campPROTNFEPED) || !ESTOQMAT.seek({line.PEM_CODMATPEM})) return;
    if (isBy(kOfRegister, line, ProposedOfProduct::Description)) line.PEM_TBDESCRMATSER = ownDescription();
    const QString former = line.PEM_CLASFISPEM;
    COMPLEMENTA_PRODUTOcomCADASTRO(line);
    renewCodes(line);
    const bool isClassifiedAnew = line.PEM_CLASFISPEM != former;
    if (isClassifiedAnew)
        if (const QString cest = CODIGOdoCEST_IDENTIFICACAO(line.PEM_CODMATPEM); !cest.isEmpty())
            line.PEM_CODCESTPEM = cest;
    if (!LIVROFIS.seek({order.cfopOf(line)})) return;
    takeTaxSituations(order, line);
    if (const QString rule = stockRuleOf(order, line, returned); rule != "I")
        line.PEM_ISMOVESTPEM = rule != "N";
    // Margins and reductions are those of today in any case. What comes back, or complements a note, has the
    // rates of that, and only gets one that it lacks; but earlier versions gave imported goods the own rate
    // of national ones.
    const bool keepsRates = order.purposeNumber() != 1 && !isClassifiedAnew && !isAboveImportedRate(line);
    const double own = line.PEM_ALIQICMPEM_AliquotaPropria;
    if (!keepsRates || line.PEM_AICMUFDPEM_AliquotaInterna == 0) takeIcmsRates(order, line);
    if (keepsRates) line.PEM_ALIQICMPEM_AliquotaPropria = own;
}

void renewTaxSituations(TmanFATURPED& order) {
    const auto returned = returnedNote(order);  // to read it takes a while
    for (Line& line : liveLines(order.KTBPEDPRODUTOS)) renewTaxSituations(order, line, returned);
}

void followFreeTerms(TmanFATURPED& order) {
    const bool isOfQuote = order.campORIGEMPED == "C", isFree = order.campMEIOPAGPED == "90",
               isAgreed = wasTyped(order.campINFORMADOS, Proposed::MeansOfPayment);
    if (order.campCONTEUDPED != "S" || order.campORIGEMPED == "T" || (isOfQuote && !order.asLoaded)) return;
    if (isAgreed && (isOfQuote || isFree)) return;
    if (areFree(order.campCODTCPPED) != isFree) order.campMEIOPAGPED = isFree ? "99" : "90";
}

void renewAccountingEvent(TmanFATURPED& order) {
    // Its CFOP may have followed the register before the form was shown.
    for (const StoredOrder* former : {static_cast<const StoredOrder*>(order.asLoaded.get()),
                                      static_cast<const StoredOrder*>(order.asOpened.get())})
        if (order.asLoaded && former && hasProposedEvent(order, *former)) order.campCODEVEPED.clear();
    if (order.campCODEVEPED.isEmpty()) order.campCODEVEPED = accountingEventFor(order);
    if (order.campCODEVEPED.isEmpty() && !order.asLoaded) order.campCODEVEPED = order.defcliCODEVEPED;
}
