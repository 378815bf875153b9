#include "orders/saving/main_cfop.h"

#include "billing_tables/default_cfops.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "orders/calculation/order_values.h"
#include "orders/saving/proposals.h"
#include "orders/saving/waiting_orders.h"
#include "parties/customers.h"
#include "products/catalogue/products.h"
#include "products/fiscal/cfop.h"
#include "products/fiscal/icms_rates.h"

QString billedCfop(const StoredOrder& order) {
    const auto isOfSale = [](const QString& cfop) { return !isFree(cfop) || takesSaleBack(cfop); };
    const QString& main = order.campCODFISPED1;
    if (main.isEmpty() || isOfSale(main)) return main;
    for (const auto& line : liveLines(order.KTBPEDPRODUTOS))
        if (isOfSale(line.PEM_CODFISPEM)) return line.PEM_CODFISPEM;
    return main;
}

constexpr const char *kAfterSubstitution = "5.405", *kElsewhere = "6.404", *kToConsumers = "6.108",
                     *kWithheldElsewhere = "6.403";

static bool mayBeSubstitutedAtHome(const QString& cfop) {
    return cfop.startsWith(kElsewhere) || cfop.startsWith(kToConsumers) ||
           cfop.startsWith(kWithheldElsewhere);
}
static bool wasSubstitutedAtHome(const QString& cfop, const QString& former) {
    return mayBeSubstitutedAtHome(cfop) && former.startsWith(kAfterSubstitution);
}

static bool wasUnderSubstitutedMain(const TTKTBPEMSERePRO& product) {
    return product.PEM_INFORMADOS.mid(int(ProposedOfProduct::Cfop), 1) == kMainSubstituted;
}

// Whether it was 5.405 until a consumer elsewhere has bought them.
static bool hadSubstitutedMain(const TKTBPEMSERePRO& products) {
    return std::ranges::any_of(liveLines(products), wasUnderSubstitutedMain);
}

QString typedOperation(const QString& main, const QString& origins, const TKTBPEMSERePRO& products) {
    return mayBeSubstitutedAtHome(main) && originOf(origins, Brought::Cfop) == Origin::Typed &&
                   hadSubstitutedMain(products)
               ? kAfterSubstitution + main.mid(5)
               : main;
}

// For a product that has the main one. Whoever types 6.403 for the current customer, who has another code,
// means it.
static void noteSubstitution(TTKTBPEMSERePRO& line, const QString& main, const QString& former) {
    const bool isTyped = main.startsWith(kWithheldElsewhere) && main != IDENTIFICACAOdoCFOPdoCLIENTE({});
    if (!isTyped && wasSubstitutedAtHome(main, former))
        proposerOf(line, ProposedOfProduct::Cfop) = kMainSubstituted;
    else if (wasUnderSubstitutedMain(line) && (isTyped || !mayBeSubstitutedAtHome(main)))
        proposerOf(line, ProposedOfProduct::Cfop) = kUsual;
}

// "5.405" or "6.404": codes that goods have for their own sake, whoever buys them.
static bool isForSubstitution(const QString& cfop) {
    return cfop.mid(2, 1) == "4";
}

// Where all is given away or lent now, variants go along. But when the main CFOP becomes that of other goods,
// what is sold beside it doesn't: above all not goods under substitution.
static bool followsAsVariant(const QString& own, const QString& main, const QString& former) {
    const QString variant = main.left(5) + own.mid(5);
    if (own == former || own.left(5) != former.left(5) || !LIVROFIS.seek({variant})) return false;
    const bool isForOtherGoods = variant == main || (isForSubstitution(main) != isForSubstitution(former) &&
                                                     !main.startsWith(kToConsumers));
    return !isForOtherGoods || !isUsualSale(own) || !isUsualSale(main);
}

// What was sold under another code than the rest goes with it when all is given away or lent, goes to a
// branch, is billed before it leaves, or was. Variants that are registered for that, too, follow as such.
static bool isSoldNoMore(const QString& own, const QString& main, const QString& former) {
    return isUsualSale(own) && isUsualSale(former) &&
           (QStringList{"O", "T"}.contains(RECUPERA_TIPO_OPERACAO(main)) || isDeliveredLater(main)) &&
           (own.size() == 5 || !followsAsVariant(own, main, former));
}

// Such a product notes its kind of sale, to be sold so again. Of each, the code at home stands first. Goods of
// 5.403 and 5.405 come back under one code, so the first note what they were.
constexpr QChar kSoldWithSubstitution = u'4', kBackFromThat = u'5';
constexpr std::pair<const char*, QChar> kKindsOfSale[] = {
    {".405", kSubstituted}, {".404", kSubstituted}, {".101", u'1'}, {".107", u'1'},
    {".102", u'2'},         {".108", u'2'},         {".401", u'3'}, {".403", kSoldWithSubstitution},
    {".403", kBackFromThat}};

static QChar kindOfSale(const QString& cfop) {
    for (const auto& [code, kind] : kKindsOfSale)
        if (cfop.mid(1, 4) == code) return kind;
    return kUsual;
}

static bool isWithheldElsewhere(const QString& main) {
    return main.startsWith("6.401") || main.startsWith(kWithheldElsewhere);
}

// Where the company withholds the ICMS of the main goods for the customer's state, it does so for all that have a
// margin there.
static QString besideWithheld(const TTKTBPEMSERePRO& line, const QString& main, const QString& sale) {
    const QString code = (kindOfSale(sale) == u'1' ? "6.401" : kWithheldElsewhere) + sale.mid(5);
    const auto margin = ESTOQMAT.seek({line.PEM_CODMATPEM})
                            ? IDENTIFICA_IVAdoPRODUTO(DMCONTAS.TBCONTACLI.text("ESTADOCLI"))
                            : std::nullopt;
    return margin && margin->vtredSTRPERPEM_IVAdoST != 0 && LIVROFIS.seek({code}) ? code
                                                                                  : cfopBeside(main, sale);
}

// As it was sold at home before. Empty where it has noted none.
static QString formerSale(const TTKTBPEMSERePRO& line, QChar noted) {
    for (const auto& [code, kind] : kKindsOfSale) {
        if (noted != kind) continue;
        const QString sale = QString("5") + code, variant = sale + line.PEM_CODFISPEM.mid(5);
        return LIVROFIS.seek({variant}) ? variant : sale;
    }
    return {};
}

// What was lent, given away or delivered later under a variant of the main CFOP is charged with the rest, though that
// has no such variant.
static bool isChargedNow(const QString& own, const QString& main, const QString& former) {
    return own != former && own.left(5) == former.left(5) && isFree(own) && !isFree(main) &&
           !followsAsVariant(own, main, former);
}

QString followedCfop(const QString& main, const QString& next, const TKTBPEMSERePRO& products) {
    const auto hasMainOne = [&](const auto& line) {
        return line.PEM_CODFISPEM.isEmpty() || line.PEM_CODFISPEM == main;
    };
    const auto hasNextOne = [&](const auto& line) { return line.PEM_CODFISPEM == next; };
    const bool isFollowed =
        std::ranges::any_of(liveLines(products), hasMainOne) ||
        (std::ranges::any_of(products, hasMainOne) && std::ranges::none_of(liveLines(products), hasNextOne));
    return isFollowed ? main : QString();
}

void followMainCfop(TTKTBPEMSERePRO& line, const QString& customerCode, const QString& main,
                    const QString& former, bool isForAnother) {
    const bool isKnown = CONTACLI.seek({customerCode});
    QString& own = line.PEM_CODFISPEM;
    if (own.isEmpty()) return noteSubstitution(line, main, former);
    QChar& by = proposerOf(line, ProposedOfProduct::Cfop);
    if ((by == kTyped || (by != kOfQuote && own != former)) && isSoldNoMore(own, main, former)) {
        if (by != kSubstituted) by = kindOfSale(own);
        own = main;
        return;
    }
    if (by == kTyped && isChargedNow(own, main, former)) {
        const bool wasWithheld = wasWithheldEarlier(currentRegime(), line.PEM_CSTICMPEM, line.PEM_CSOSNPEM);
        by = wasWithheld ? kSubstituted : kUsual;
        own = former;
    }
    const QString sold = isUsualSale(main) ? formerSale(line, by) : QString(),
                  typed = sold.isEmpty() ? own : sold;
    if (own == former && by != kTyped && by != kBackFromThat && sold.isEmpty()) {
        own = main;
        if (by != kOfQuote) noteSubstitution(line, main, former);
        return;
    }
    // What was typed beside such a main CFOP, elsewhere, is for goods of which nothing is withheld. So is 6.404, if
    // it was typed for this customer.
    const bool isSettled = isWithheldElsewhere(former) || (!isForAnother && typed.startsWith(kElsewhere)),
               mayBeWithheld = isWithheldElsewhere(main) && (typed.startsWith('5') || !isSettled);
    const QChar kind = kindOfSale(typed);
    if (isKnown && by != kOfQuote && mayBeWithheld &&
        (kind == kSubstituted || kind == u'1' || kind == u'2')) {
        own = besideWithheld(line, main, typed);
        by = kind;
        return;
    }
    if (followsAsVariant(typed, main, former))
        own = main.left(5) + typed.mid(5);
    else
        own = isKnown ? cfopBeside(main, typed) : typed;
    if (by == kOfQuote) return;
    // What has no return of its own, as 5.117A, comes back with the rest.
    if (own.left(5) == former.left(5) && (own < "5") != (main < "5")) {
        own = main;
        by = kUsual;
        return;
    }
    const bool wasCharged = by == kBackFromThat || kindOfSale(typed) == kSoldWithSubstitution;
    by = wasCharged && IDENTIFICAseCFOPdeDEVOLUCAO(own) ? kBackFromThat
         : wasSubstitutedAtHome(own, typed)             ? kSubstituted
                                                        : kTyped;  // earlier versions haven't noted it
}

QString mainCfopForAnother(const QString& cfop, const QString& origins) {
    const Origin origin = originOf(origins, Brought::Cfop);
    const bool wasProposed = origin == Origin::Usual || origin == Origin::Register;
    return cfopAtCustomers(wasProposed ? IDENTIFICACAOdoCFOPdoCLIENTE(cfop) : cfop, true);
}

void renewCfops(QString& main, const QString& origins, TKTBPEMSERePRO& products, const QString& customerCode,
                const QString& state, const QString& wasTaxpayer) {
    if (main.isEmpty() || !CONTACLI.seek({customerCode})) return;
    const bool hasChanged = hasMovedFrom(state) || hasChangedAsTaxpayer(wasTaxpayer);
    const QString former =
        std::exchange(main, hasChanged ? mainCfopForAnother(typedOperation(main, origins, products), origins)
                                       : cfopAtCustomers(main, false));
    if (main == former && !hasChanged) return;
    for (TTKTBPEMSERePRO& line : products) followMainCfop(line, customerCode, main, former, hasChanged);
}
