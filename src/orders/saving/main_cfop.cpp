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

constexpr const char *kAfterSubstitution = "5.405", *kWithheldElsewhere = "6.403";

// Codes under which other states buy what a customer at home buys under 5.405.
static bool mayBeSubstitutedAtHome(const QString& cfop) {
    return QStringList{"6.404", "6.108", kWithheldElsewhere}.contains(cfop.left(5));
}

QString typedOperation(const QString& main, const QString& origins, const TKTBPEMSERePRO& products) {
    const auto wasSubstituted = [](const TTKTBPEMSERePRO& line) {
        return line.PEM_INFORMADOS.mid(int(ProposedOfProduct::Cfop), 1) == kMainSubstituted;
    };
    return mayBeSubstitutedAtHome(main) && originOf(origins, Brought::Cfop) == Origin::Typed &&
                   std::ranges::any_of(liveLines(products), wasSubstituted)
               ? kAfterSubstitution + main.mid(5)
               : main;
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
    const bool isForOtherGoods = variant == main || isForSubstitution(main) != isForSubstitution(former);
    return !isForOtherGoods || !isUsualSale(own) || !isUsualSale(main);
}

static const KindOfGoods* notedKind(QChar letter) {
    if (letter == u'5') letter = u'4';  // of goods that came back in earlier versions
    const auto* found = std::ranges::find(kKindsOfGoods, letter, &KindOfGoods::letter);
    return found == std::end(kKindsOfGoods) ? nullptr : found;
}

// Whether the company withholds the ICMS of such goods for the customer's state. Under 6.401 it does so for what it
// makes itself, which tells nothing of what it has bought.
static bool isWithheldBeside(const QString& main, const KindOfGoods* kind) {
    return kind && (main.startsWith(kWithheldElsewhere) || main.startsWith(kind->withheld));
}

// It does so for all of them that have a margin there.
static QString besideWithheld(const TTKTBPEMSERePRO& line, const QString& main, const QString& sold) {
    const QString code = kindOfGoods(sold)->withheld + sold.mid(5);
    const auto margin = ESTOQMAT.seek({line.PEM_CODMATPEM})
                            ? IDENTIFICA_IVAdoPRODUTO(DMCONTAS.TBCONTACLI.text("ESTADOCLI"))
                            : std::nullopt;
    return margin && margin->vtredSTRPERPEM_IVAdoST != 0 && LIVROFIS.seek({code}) ? code
                                                                                  : cfopBeside(main, sold);
}

// When all is given away or lent, goes to a branch, is billed before it leaves, or was, so is what was sold
// under another code. Variants that are registered for that, too, follow as such.
static bool goesAlong(const QString& own, const QString& main, const QString& former) {
    const bool isSoldNoMore =
        QStringList{"O", "T"}.contains(RECUPERA_TIPO_OPERACAO(main)) || isDeliveredLater(main);
    return isSoldNoMore && isUsualSale(own) && isUsualSale(former) &&
           (own.size() == 5 || !followsAsVariant(own, main, former));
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
    QChar& by = proposerOf(line, ProposedOfProduct::Cfop);
    if (by == kTyped && isChargedNow(own, main, former)) {
        const bool wasWithheld = wasWithheldEarlier(currentRegime(), line.PEM_CSTICMPEM, line.PEM_CSOSNPEM);
        by = wasWithheld ? kindOfGoods(kAfterSubstitution)->letter : kUsual;
        own = former;
    }
    const KindOfGoods* const noted = notedKind(by);
    if (own.isEmpty() || (own == former && by != kTyped && !noted)) {
        if (!own.isEmpty()) own = main;
        // Whoever types 6.403 for the current customer, who has another code, means it.
        const bool isTyped = main.startsWith(kWithheldElsewhere) && main != IDENTIFICACAOdoCFOPdoCLIENTE({});
        if (by == kMainSubstituted || (by != kOfQuote && former.startsWith(kAfterSubstitution)))
            by = mayBeSubstitutedAtHome(main) && !isTyped ? kMainSubstituted : kUsual;
        return;
    }

    QString sold = own;
    if (noted) {
        const QString variant = noted->atHome + own.mid(5);
        sold = LIVROFIS.seek({variant}) ? variant : noted->atHome;
    }
    const KindOfGoods* const kind = kindOfGoods(sold);
    const bool isAlong = noted && !kindOfGoods(own), isSold = isUsualSale(main) || takesSaleBack(main);
    if (by != kOfQuote && (isAlong ? !isSold : goesAlong(own, main, former))) {
        own = main;
        by = kind ? kind->letter : kUsual;
        return;
    }

    // What was typed beside such a main CFOP, elsewhere, is for goods of which nothing is withheld. So is 6.404, if
    // it was typed for this customer.
    const bool isSettled = isWithheldBeside(former, kind) || (!isForAnother && sold.startsWith("6.404"));
    if (isKnown && by != kOfQuote && isWithheldBeside(main, kind) && (sold.startsWith('5') || !isSettled)) {
        own = besideWithheld(line, main, sold);
        by = kind->letter;
        return;
    }
    if (followsAsVariant(sold, main, former))
        own = main.left(5) + sold.mid(5);
    else
        own = isKnown ? cfopBeside(main, sold) : sold;
    if (by == kOfQuote) return;
    // What has no return of its own, as 5.117A, comes back with the rest.
    if (own.left(5) == former.left(5) && (own < "5") != (main < "5")) {
        own = main;
        by = kUsual;
        return;
    }
    // Under 6.404 a consumer owes the ICMS of what was 5.405, but not of what somebody has typed so.
    const bool isTold =
        kindOfGoods(own) == kind && !(sold.startsWith(kAfterSubstitution) && mayBeSubstitutedAtHome(own));
    by = isTold || !kind ? kTyped : kind->letter;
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
