#include "orders/saving/main_cfop.h"

#include "billing_tables/default_cfops.h"
#include "framework/codes/fiscal/tax_situations.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/ui/messages.h"
#include "orders/calculation/order_values.h"
#include "orders/integration/quoted_terms.h"
#include "orders/saving/order_checks.h"
#include "orders/saving/proposals.h"
#include "orders/saving/waiting_orders.h"
#include "parties/customers.h"
#include "products/catalogue/products.h"
#include "products/fiscal/cfop.h"
#include "products/fiscal/cfop_destination.h"
#include "products/fiscal/icms_rates.h"
#include "products/fiscal/icms_situations.h"
#include "products/fiscal/simples_situations.h"

QString billedCfop(const StoredOrder& order) {
    const auto isOfSale = [](const QString& cfop) { return !isFree(cfop) || takesSaleBack(cfop); };
    const QString& main = order.campCODFISPED1;
    if (main.isEmpty() || isOfSale(main)) return main;
    for (const auto& line : liveLines(order.KTBPEDPRODUTOS))
        if (isOfSale(line.PEM_CODFISPEM)) return line.PEM_CODFISPEM;
    return main;
}
bool isSold(const StoredOrder& order) {
    const QString cfop = billedCfop(order);
    return cfop.isEmpty() || !isFree(cfop);
}

static bool isUnderMain(const TTKTBPEMSERePRO& line, const QString& main) {
    return line.PEM_CODFISPEM.isEmpty() || line.PEM_CODFISPEM == main;
}

// Whether the company withholds the ICMS of what it sells under that code.
static bool withholds(const QString& cfop) {
    const auto record = cursorByKey(DMLIVROS.TBLIVROFIS);
    return record->seek(cfop) && (currentRegime() == "1" ? VERIFICAseCSOSN_COM_ST(record->text("CSOSNFIS"))
                                                         : VERIFICAseICMS_COM_ST(record->text("CSTICMFIS")));
}

static bool isExempt(const QString& cfop) {
    const auto record = cursorByKey(DMLIVROS.TBLIVROFIS);
    return record->seek(cfop) &&
           (currentRegime() == "1" ? QStringList{"300", "400"}.contains(record->text("CSOSNFIS"))
                                   : CST_ICMS_TIPOdaTRIBUTACAO(record->text("CSTICMFIS")) == "Isento");
}

constexpr QStringView kLettersOfGoods = u"123B4B";  // in stored products

static std::optional<KindOfGoods> notedGoods(QChar letter) {
    if (letter == u'5') letter = u'4';  // of goods that came back in earlier versions
    const qsizetype place = kLettersOfGoods.lastIndexOf(letter);
    return place < 0 ? std::nullopt : std::optional(KindOfGoods(place));
}

// Whose ICMS was withheld by an earlier seller. A code with that tax situation is for no others. What is billed in
// advance owes its ICMS once it leaves, so the code of that tells it.
static bool isForWithheldGoods(const QString& cfop) {
    const bool isBilledBefore = IDENTIFICAseCFOPdeFATURAMENTO_ANTECIPADO(cfop);
    const auto record = cursorByKey(DMLIVROS.TBLIVROFIS);
    return record->seek(isBilledBefore ? cfop.left(1) + ".117" + cfop.mid(5) : cfop) &&
           wasWithheldEarlier(currentRegime(), record->text("CSTICMFIS"), record->text("CSOSNFIS"));
}

// Whether that tells that it does so for the customer. 6.404 is for what was withheld earlier.
static bool isForSubstitutes(const QString& main) {
    return QStringList{".401", ".403"}.contains(main.mid(1, 4));
}

// Only the letter tells it, as in 5.103S, a sale from a van. The next customer may buy without.
static bool isWithheldByLetter(const QString& cfop) {
    return withholds(cfop) && !isForSubstitutes(cfop) && !withholds(cfop.left(5));
}

// Nothing is withheld in a state of what has none there. Earlier versions haven't noted a document's state.
static bool hasMargin(const TTKTBPEMSERePRO& line, const QString& state) {
    if (state.isEmpty() || line.PEM_CODMATPEM.isEmpty()) return true;
    const auto margin = ESTOQMAT.seek({line.PEM_CODMATPEM}) ? IDENTIFICA_IVAdoPRODUTO(state) : std::nullopt;
    return margin && margin->vtredSTRPERPEM_IVAdoST != 0;
}

// It can't be sold under that code: the company would withhold its ICMS, but the state has no margin for it.
static bool isWithoutMargin(const TTKTBPEMSERePRO& line, const QString& cfop) {
    return isForSubstitutes(cfop) && withholds(cfop) && ESTOQMAT.seek({line.PEM_CODMATPEM}) &&
           lacksMargin(line, {});
}

// Nor what has no rate of IPI under a code for what the company makes, if that owes it.
static bool lacksIpi(const TTKTBPEMSERePRO& line, const QString& cfop) {
    const std::optional<KindOfGoods> goods = goodsOf(cfop);
    const auto record = cursorByKey(DMLIVROS.TBLIVROFIS);
    return goods && isMade(*goods) && record->seek(cfop) &&
           TmanCST_IPI().CST_IPI_TRADUZ_CODIGO(record->text("CSTIPIFIS"), 4) == "Tributado" &&
           IDENTIFICA_ALIQUOTAdoIPI(line.PEM_CODMATPEM) == 0;
}

static KindOfGoods withoutSubstitution(KindOfGoods goods) {
    return isMade(goods) ? KindOfGoods::Made : KindOfGoods::Bought;
}

// What goods are for a customer there. Of what has a margin in his state the company withholds the ICMS, if it does so
// for him at all. At home, goods that are always under substitution have codes of their own.
static KindOfGoods soldAs(KindOfGoods goods, const TTKTBPEMSERePRO& line, const QString& main,
                          const QString& state, bool isWithheld) {
    const QString place = destinationOfCfop(main);
    const KindOfGoods plain = withoutSubstitution(goods);
    if (place == "2" ? goods == KindOfGoods::WithheldThere : place != "1" || goods != plain) return goods;
    if (!hasMargin(line, state))
        return goods == KindOfGoods::WithheldHere && !withholds("6.404") ? goods : plain;
    // What was bought has 6.404 where the office doesn't use 6.403.
    for (KindOfGoods kind :
         {KindOfGoods::MadeSubstituted, KindOfGoods::BoughtSubstituted, KindOfGoods::WithheldThere}) {
        const QString code = (place == "2" ? "6" : "5") + codeOf(kSale, kind);
        if (isWithheld && isMade(kind) == isMade(goods) &&
            (withholds(code) || withholds(code + main.mid(5))))  // an importer may use variants alone
            return kind;
    }
    return goods;
}

// Sold from a van or after a consignment, only a variant tells that the ICMS of goods is withheld, or was.
static QString variantFor(const QString& main, KindOfGoods goods, const QString& letter) {
    const KindOfGoods plain = withoutSubstitution(goods);
    if (goods == plain || operationOf(main) == kSale) return {};
    const QString code = main.left(1) + codeOf(operationOf(main), plain) + letter;
    const auto tells = [&](const QString& cfop) {
        return goods == KindOfGoods::WithheldHere ? isForWithheldGoods(cfop) : withholds(cfop);
    };
    if (!letter.isEmpty()) return tells(code) ? code : QString();
    const auto record = cursorByKey(DMLIVROS.TBLIVROFIS);
    const auto origin = [&] { return record->text("CSTICMFIS").left(1); };  // others are for imported goods
    const QString usual = record->seek(main) ? origin() : QString();
    for (bool found = isUsualSale(main) && record->seekPrefix(code); found; found = record->next()) {
        const QString variant = record->text("CODIGOFIS");
        if (!variant.startsWith(code)) break;
        if (origin() == usual && tells(variant)) return variant;
    }
    return {};
}

// What a code tells that was typed beside the main one, for a customer there. Variants, and what isn't sold as
// usual, may have only a tax situation to tell it: that of their code, or of the main one whose variant they
// lack. And where the ICMS is withheld for the customer, it doesn't tell that it is so whoever buys them.
static std::optional<KindOfGoods> goodsUnder(const QString& own, const TTKTBPEMSERePRO& line,
                                             const QString& main, const QString& state) {
    const bool isPlainSale = isUsualSale(own) && own.mid(5).isEmpty();
    if (!isPlainSale && isForWithheldGoods(own)) return KindOfGoods::WithheldHere;
    const std::optional<KindOfGoods> goods = goodsOf(own);
    const bool isVariant = own != main && own.left(5) == main.left(5);
    if (!goods) return isVariant && isForWithheldGoods(main) ? KindOfGoods::Bought : goods;
    const KindOfGoods plain = withoutSubstitution(*goods);
    const bool isSoldAlike = isVariant || soldAs(plain, line, main, state, true) == goods;
    if (!isSoldAlike || !isForSubstitutes(main) || !isForSubstitutes(own)) return goods;
    // What was bought has 5.405 at home where the office withholds none there.
    return own.left(5) == main.left(5) || isMade(plain) || withholds("5.403") ? plain
                                                                              : KindOfGoods::WithheldHere;
}

// Which code tells how a customer buys: his own one, if the ICMS is withheld for him, whatever the main one
// is.
static const QString& toldBy(const QString& his, const QString& main) {
    return isForSubstitutes(his) ? his : main;
}

// Whether a product has another code than the main one only for what it is.
static bool isUnder(const QString& main, const QString& own, std::optional<KindOfGoods> goods) {
    const QString operation = operationOf(own);
    return operation == operationOf(main) ||
           (goods && operation == kSale && cfopOfGoods(main, *goods).mid(1) == codeOf(kSale, *goods));
}

// When all is given away or lent, goes to a branch, is billed before it leaves, or was, so is whatever was
// sold.
static bool goesAlong(const QString& own, const QString& main, const QString& former) {
    const bool isSoldNoMore =
        QStringList{"O", "T"}.contains(RECUPERA_TIPO_OPERACAO(main)) || isDeliveredLater(main);
    return isSoldNoMore && isUsualSale(own) && isUsualSale(former);
}

QString mainCfopOfItems(const QString& main, const TKTBPEMSERePRO& products) {
    std::map<QString, QString> cfops;  // by product, as they are read again
    for (const auto& line : liveLines(products)) {
        if (isUnderMain(line, main)) return main;
        cfops[line.PEM_CODMATPEM] = line.PEM_CODFISPEM;
    }
    if (cfops.empty()) return main;
    const auto sold = std::ranges::find_if(cfops, isUsualSale, &std::pair<const QString, QString>::second);
    return (sold == cfops.end() ? cfops.begin() : sold)->second;
}

QString nextMainCfop(const QString& main, const TKTBPEMSERePRO& products, const QString& former,
                     const TKTBPEMSERePRO& formerProducts) {
    const QString next = mainCfopOfItems(main, products);
    if (next == main) return next;
    for (qsizetype i = 0; i < qMin(products.size(), formerProducts.size()); ++i)
        if (products[i].isLive() && formerProducts[i].isLive() && isUnderMain(formerProducts[i], former))
            return products[i].PEM_CODFISPEM;
    return next;
}

QString followedCfop(const QString& main, const QString& next, const TKTBPEMSERePRO& products,
                     bool isForAnother) {
    const auto hasMainOne = [&](const auto& line) { return isUnderMain(line, main); };
    const auto hasNextOne = [&](const auto& line) { return line.PEM_CODFISPEM == next; };
    const bool isFollowed =
        (isForAnother && isUsualSale(next)) || std::ranges::any_of(liveLines(products), hasMainOne) ||
        (std::ranges::any_of(products, hasMainOne) && std::ranges::none_of(liveLines(products), hasNextOne));
    return isFollowed ? main : QString();
}

// Whether the main CFOP is for exempt goods, and the former one was for taxed ones. Other states may exempt
// others, but none whose ICMS was withheld. The current customer's own one tells that he is exempt, as public
// bodies are.
static bool areForOtherGoods(const QString& main, const QString& former) {
    const bool isTaxedThere =
        isForSubstitutes(former) || (operationOf(former) == kSale && former.left(1) == main.left(1));
    return isTaxedThere && operationOf(main) == kSale && isExempt(main) && !isExempt(former) &&
           ownCfopOf(DMCONTAS.TBCONTACLI) != main;
}

// What a product is for the current customer, who buys it or gives it back.
static KindOfGoods soldNext(KindOfGoods goods, const TTKTBPEMSERePRO& line, const ChangedMain& change) {
    const QString &own = line.PEM_CODFISPEM, &main = change.main;
    const bool isForAnother = change.isForAnother,
               isOfSale = QStringList{kSale, kSaleBack}.contains(operationOf(own));
    if (!isForAnother && takesSaleBack(main) && isOfSale) return *goodsOf(own);
    // Consumers elsewhere buy all like any others, unless somebody has typed 6.404 for this one.
    const bool isTypedForHim = !isForAnother && own.mid(1, 2) == ".4";
    if (destinationOfCfop(main) == "2" && customerIsNoTaxpayer() && !isTypedForHim)
        return withoutSubstitution(goods);
    // The main one may be a loan, or have no margin in his state. His register tells it for the others.
    const bool isWithheld =
        isForSubstitutes(main) ||
        (isForAnother ? isForSubstitutes(IDENTIFICACAOdoCFOPdoCLIENTE({})) : isWithheldByLetter(own));
    // Who has typed 6.101 beside 6.401 knows that nothing is withheld of that for this customer.
    const bool isFree = !isForAnother && isForSubstitutes(change.former) && !isForSubstitutes(own);
    return soldAs(goods, line, main, DMCONTAS.TBCONTACLI.text("ESTADOCLI"), !isFree && isWithheld);
}

// Under which code somebody has sold a product that has the main one, and has noted that for a customer who
// buys all goods alike.
static QString typedUnder(const QString& main, const QString& by) {
    const std::optional<KindOfGoods> goods = goodsOf(main);
    if (goods && by == kMainSubstituted) return "5.405" + main.mid(5);
    if (goods && by == kMainWithheld) return (isMade(*goods) ? "5.401" : "5.403") + main.mid(5);
    return main;
}

QString typedOperation(const QString& main, const TKTBPEMSERePRO& products) {
    for (const TTKTBPEMSERePRO& line : liveLines(products)) {
        const QString typed = typedUnder(main, line.PEM_INFORMADOS.mid(int(ProposedOfProduct::Cfop), 1));
        if (typed != main) return typed;
    }
    return main;
}

// Whether a product that was under the former main CFOP has the next one, too, or that is for other goods.
static bool staysUnderMain(const TTKTBPEMSERePRO& line, const ChangedMain& change, const QString& own) {
    const QString& main = change.main;
    const std::optional<KindOfGoods> goods = goodsOf(main);
    if (!change.isForAnother || !goods) return true;
    // A register with 5.401 tells that the company has made them, though it mostly sells what it has bought.
    const bool isOfOthers = goods == KindOfGoods::WithheldHere && own != change.typed,
               isMadeOtherwise = isForSubstitutes(own) && isMade(*goodsOf(own)) != isMade(*goods);
    return !isWithoutMargin(line, main) && !lacksIpi(line, main) && !isOfOthers && !isMadeOtherwise &&
           (withholds(main) || variantFor(main, soldNext(*goods, line, change), main.mid(5)).isEmpty()) &&
           !areForOtherGoods(main, change.former);
}

// Notes what the next one can't tell.
static void takeMainCfop(TTKTBPEMSERePRO& line, const ChangedMain& change, const QString& own) {
    const auto& [customerCode, main, former, typed, formerState, formerOwn, isForAnother] = change;
    if (!line.PEM_CODFISPEM.isEmpty()) line.PEM_CODFISPEM = main;
    QChar& by = proposerOf(line, ProposedOfProduct::Cfop);
    if (by == kOfQuote) return;
    by = kUsual;
    if (!isForAnother) return;
    const auto goods = goodsOf(own);
    const bool isElsewhere = destinationOfCfop(main) != "1",
               isOfRegister = isForSubstitutes(main) && isForSubstitutes(IDENTIFICACAOdoCFOPdoCLIENTE({}));
    if (isSaleOfBuyer(main) && (isOfRegister || (isElsewhere && !isForSubstitutes(main)))) {
        if (isElsewhere && (goods == KindOfGoods::WithheldHere || goods == KindOfGoods::WithheldThere))
            by = kMainSubstituted;
        else if (isForSubstitutes(own) && !isForSubstitutes(formerOwn))
            by = kMainWithheld;
    }
    const QString letter = own.mid(5);
    if (letter.size() == 1 && main.mid(5) != letter && isUsualSale(former)) line.PEM_VARIANTE = letter;
}

void followMainCfop(TTKTBPEMSERePRO& line, const ChangedMain& change) {
    const auto& [customerCode, main, former, typed, formerState, formerOwn, isForAnother] = change;
    const bool isKnown = CONTACLI.seek({customerCode});
    QString& own = line.PEM_CODFISPEM;
    QChar& by = proposerOf(line, ProposedOfProduct::Cfop);
    std::optional<KindOfGoods> noted = notedGoods(by);
    const QString lost = line.PEM_VARIANTE;
    // The letter of a customer's own one is for him alone, unless the next one has it, too.
    const auto withoutHisLetter = [&](const QString& cfop) {
        const QString letter = cfop.mid(5);
        const bool isForHim = isForAnother && letter == formerOwn.mid(5) && letter != main.mid(5) &&
                              letter != ownCfopOf(DMCONTAS.TBCONTACLI).mid(5);
        return isForHim ? cfop.left(5) : cfop;
    };
    if (own.isEmpty() || (own == former && by != kTyped && !noted && lost.isEmpty())) {
        const QString sold = typedUnder(withoutHisLetter(former), by);
        if (by == kOfQuote || staysUnderMain(line, change, sold)) return takeMainCfop(line, change, sold);
        own = sold;
        if (isForSubstitutes(sold)) noted = withoutSubstitution(*goodsOf(sold));
    }
    if (!isKnown) return;
    own = withoutHisLetter(own);

    // What it is. 6.404 holds for whom it was typed. Where no product was under the main one, his register
    // tells how he buys.
    const QString told = former.isEmpty() ? ownCfopOf(DMCONTAS.TBCONTACLI) : toldBy(formerOwn, former);
    std::optional<KindOfGoods> goods = noted ? noted : goodsUnder(own, line, told, formerState);
    const bool isVariant = own != former && own.left(5) == former.left(5);
    if (goods == KindOfGoods::WithheldThere && (!main.startsWith('6') || isForAnother))
        goods = KindOfGoods::WithheldHere;
    // What was typed beside the main operation keeps its own, though that was the main one, too, for a while.
    const bool isTypedBeside = by == kTyped && own == former,
               isWithMain = !isTypedBeside && (goesAlong(own, main, former) || isUnder(former, own, goods));

    // Its codes beside the next main one. A variant may be registered for one of them only.
    const QString operation = main.left(1) + (isWithMain ? main : ownOperationBeside(main, own)).mid(1, 4);
    const auto sold = goods ? std::optional(soldNext(*goods, line, change)) : std::nullopt;
    const bool isTaxed = sold && sold == withoutSubstitution(*sold);
    QStringList codes{sold ? cfopOfGoods(operation, *sold) : operation};
    if (goods && goods == withoutSubstitution(*goods)) codes.append(cfopOfGoods(operation, *goods));
    if (isVariant) codes.append(main.left(5));
    const bool buysWithout = (isForAnother || !lost.isEmpty()) && isTaxed && !withholds(main) &&
                             !isForSubstitutes(IDENTIFICACAOdoCFOPdoCLIENTE({}));
    const auto firstKnown = [&](const QString& letter) {
        for (const QString& code : codes) {
            const QString known = cfopBeside(main, code + letter);
            const bool isGeneral = known.mid(5) != letter;  // as others have abroad
            if (!known.isEmpty() && !(isGeneral && letter == lost) &&
                !(isTaxed && isForWithheldGoods(known)) && !(buysWithout && withholds(known)))
                return known;
        }
        return QString();
    };
    // The letter of a customer's own code is for all that he buys, unless the goods have one. An exempt
    // one, as a public body is, has no other code. And what isn't sold may only have the letter of the main
    // one.
    const QString his = ownCfopOf(DMCONTAS.TBCONTACLI);
    const bool hasOwnLetter = own != former || isUsualSale(own),
               isHis = isForAnother && isWithMain && own.mid(5).isEmpty() && sold &&
                       sold != KindOfGoods::WithheldHere && his.mid(5) != formerOwn.mid(5),
               isRelieved = isHis && isTaxed && isExempt(his),
               hasMainLetter = isWithMain && !isUsualSale(main) && own.mid(5) == former.mid(5);
    const QString letter = !lost.isEmpty() ? lost : hasOwnLetter ? own.mid(5) : QString();
    QStringList letters;
    if (!lost.isEmpty()) letters << lost;
    if (isHis) letters << his.mid(5);
    if (!isRelieved) letters << (hasMainLetter ? main.mid(5) : own.mid(5));
    // A variant may be free of a tax that others owe. Returned goods have the taxes with which they left.
    // In other operations than a sale a letter may only tell that the ICMS was withheld earlier, as 5.405 does.
    const bool isToldByCode =
        goods == KindOfGoods::WithheldHere && operationOf(own) != kSale && operationOf(codes[0]) == kSale;
    if (!isUsualSale(own) || !isUsualSale(isWithMain ? main : codes[0]) || isToldByCode ||
        isWithheldByLetter(own))
        letters.append(QString());
    const QString variant = sold ? variantFor(operation, *sold, letter) : QString();
    QString next = variant.isEmpty() ? QString() : cfopBeside(main, variant);
    for (const QString& each : letters)
        if (next.isEmpty()) next = firstKnown(each);
    // The office may have no other code for what isn't sold any more.
    if (next.isEmpty() && isTaxed && goesAlong(own, main, former)) next = main;
    if (next.isEmpty() && isRelieved) next = his;
    // Where the main operation has no such variant, it stays what it was.
    const QString before = ownOperationBeside(main, own);
    const auto saleBefore = [&](KindOfGoods each) {
        return operationOf(before) == kSale ? cfopBeside(main, cfopOfGoods(before, each) + before.mid(5))
                                            : QString();
    };
    if (next.isEmpty() && sold) next = saleBefore(*sold);
    if (next.isEmpty() && sold && isForAnother) next = saleBefore(withoutSubstitution(*sold));
    if (next.isEmpty()) next = cfopBeside(main, before);
    if (!next.isEmpty()) own = next;
    line.PEM_VARIANTE = letter.size() == 1 && own.mid(5) != letter ? letter : QString();

    if (by == kOfQuote) return;
    const bool isMain =
        (isWithMain || former.isEmpty()) && own == main && goods != KindOfGoods::WithheldThere;
    const QString state = DMCONTAS.TBCONTACLI.text("ESTADOCLI");
    if (goods && (isMain || goodsUnder(own, line, isForAnother ? toldBy(his, main) : main, state) != goods))
        by = kLettersOfGoods[int(*goods)];
    else
        by = isMain ? kUsual : kTyped;
}

// A state may have given up the substitution of some goods, or of all, since they were sold there. Now they
// are sold like any others, also where it was typed. Returns what has changed.
static QStringList leaveSubstitution(const QString& main, TKTBPEMSERePRO& products) {
    QStringList left;
    for (TTKTBPEMSERePRO& line : liveLines(products)) {
        const QString own = line.PEM_CODFISPEM.isEmpty() ? main : line.PEM_CODFISPEM;
        const KindOfGoods goods = withoutSubstitution(goodsOf(own).value_or(KindOfGoods::Bought));
        const QString next =
            isWithoutMargin(line, own) ? cfopBeside(own, cfopOfGoods(own, goods) + own.mid(5)) : QString();
        if (next.isEmpty()) continue;
        line.PEM_CODFISPEM = next;
        proposerOf(line, ProposedOfProduct::Cfop) = kLettersOfGoods[int(goods)];
        left << QString("%1: DE %2 PARA %3").arg(line.PEM_CODMATPEM, own, next);
    }
    return left;
}

QString ownCfopOf(const QString& customerCode, const TKTBPEMSERePRO& products) {
    const bool wasTyped = std::ranges::any_of(liveLines(products), [](const TTKTBPEMSERePRO& line) {
        return line.PEM_INFORMADOS.mid(int(ProposedOfProduct::Cfop), 1) == kMainWithheld;
    });
    const Position customer(CONTACLI.table);
    return !wasTyped && CONTACLI.seek({customerCode}) ? ownCfopOf(CONTACLI.table) : QString();
}

ChangedMain changedMain(const QString& customer, const QString& main, const QString& formerCustomer,
                        const QString& former, const TKTBPEMSERePRO& formerProducts) {
    const bool isForAnother = customer != formerCustomer;
    return {customer,
            main,
            former,
            typedOperation(former, formerProducts),
            stateOfCustomer(formerCustomer),
            isForAnother ? ownCfopOf(formerCustomer, formerProducts) : QString(),
            isForAnother};
}

QString mainCfopForAnother(const QString& cfop, const QString& formerOwn, const QString& origins,
                           const QString& wasTaxpayer) {
    const Origin origin = originOf(origins, Brought::Cfop);
    const QString usual = IDENTIFICACAOdoCFOPdoCLIENTE(cfop),
                  sale = ownCfopOf(DMCONTAS.TBCONTACLI).isEmpty() ? cfop : cfopWithoutRelief(cfop);
    QString next = cfopAtCustomers(cfop, true);
    if (origin == Origin::Usual || origin == Origin::Register) {
        next = cfopAtCustomers(usual, true);
    } else if (cfop != usual && isSaleOfBuyer(cfop) && isSaleOfBuyer(usual)) {
        // Who typed it has said what the goods are. How he buys them, his register tells.
        TTKTBPEMSERePRO typed;
        typed.PEM_CODFISPEM = sale;
        const auto goods = goodsUnder(sale, typed, formerOwn, {});
        proposerOf(typed, ProposedOfProduct::Cfop) = goods ? kLettersOfGoods[int(*goods)] : kTyped;
        // A free trade zone's code is an operation of its own.
        const QString former = operationOf(sale) == kSale ? sale : QString();
        followMainCfop(typed,
                       {DMCONTAS.TBCONTACLI.text("CODIGOCLI"), usual, former, former, {}, formerOwn, true});
        next = typed.PEM_CODFISPEM;
    }
    if (isWithheldByLetter(next) && !isForSubstitutes(usual))
        if (const QString plain = cfopBeside(next, next.left(5)); !plain.isEmpty()) next = plain;
    const bool isExemptNoMore = wasTaxpayer == kExemptTaxpayer && kindOfTaxpayer() != kExemptTaxpayer;
    return isExemptNoMore ? cfopWithoutRelief(next) : next;
}

bool isOfRegister(const QString& origins) {
    const Origin origin = originOf(origins, Brought::Cfop);
    return origin == Origin::Register ||
           (origin == Origin::Usual && !ownCfopOf(DMCONTAS.TBCONTACLI).isEmpty());
}
bool isSaleOfBuyer(const QString& cfop) {
    return isUsualSale(cfop) && QStringList{kSale, kSaleToZones, kSaleForExport}.contains(operationOf(cfop));
}
bool withholdsNoMore(const QString& main, const QString& next) {
    return isForSubstitutes(main) &&
           next == main.left(1) + codeOf(kSale, withoutSubstitution(*goodsOf(main))) + main.mid(5);
}
QString warningOfMissingSubstitution(const StoredOrder& order) {
    const QString& main = order.campCODFISPED1;
    if (order.campDESTMERPED == "S" || !CONTACLI.seek({order.campCODCLIPED})) return {};
    const QString own = ownCfopOf(CONTACLI.table), state = DMCONTAS.TBCONTACLI.text("ESTADOCLI");
    if (!withholdsNoMore(own, main)) return {};
    const Position product(ESTOQMAT.table);
    QStringList withMargin, others;
    for (const auto& line : liveLines(order.KTBPEDPRODUTOS))
        if (order.cfopOf(line) == main) (hasMargin(line, state) ? withMargin : others) << line.PEM_CODMATPEM;
    return withMargin.isEmpty() || others.isEmpty()
               ? QString()
               : "SEM SUBSTITUIÇÃO TRIBUTÁRIA: " + withMargin.join(", ") +
                     "\r\nSe ela é devida, informe em CFOP do produto o que o cliente tem no cadastro: " +
                     own + ".";
}

QString warningOfGoodsComingHome(const TmanFATURPED& order) {
    if (!order.asOpened || !isForWithheldGoods("5.405")) return {};
    QStringList goods;
    for (const auto& line : liveLines(order.KTBPEDPRODUTOS)) {
        const auto* former =
            PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(order.asOpened->KTBPEDPRODUTOS, line.PEM_CODMATPEM);
        const auto isSoldIn = [](const QString& place, const QString& cfop) {
            return cfop.startsWith(place) && operationOf(cfop) == kSale && !isMade(*goodsOf(cfop));
        };
        if (former && isSoldIn("6", order.asOpened->cfopOf(*former)) && isSoldIn("5", order.cfopOf(line)) &&
            goodsOf(order.cfopOf(line)) != KindOfGoods::WithheldHere && !line.PEM_CODCESTPEM.isEmpty() &&
            !QStringList{"1", "6"}.contains(line.PEM_CSTICM_TAB_A()))  // imported by the company itself
            goods << line.PEM_CODMATPEM;
    }
    return goods.isEmpty()
               ? QString()
               : "CONFIRA O CFOP, POIS O PEDIDO ERA PARA OUTRO ESTADO: " + goods.join(", ") +
                     "\r\nO que foi comprado com substituição tributária vende-se aqui com 5.405, ou pagaria o ICMS outra vez. Informe-o em CFOP do produto.";
}

// What was sold stays a sale, and nothing else becomes one. Who has typed the register's code for one of the
// products knows that the others are sold under the main one.
static QString mainCfopOfRegister(const QString& cfop, const QString& origins,
                                  const TKTBPEMSERePRO& products) {
    const QString today = isOfRegister(origins) ? IDENTIFICACAOdoCFOPdoCLIENTE(cfop) : QString();
    const bool isForOthers =
        !withholdsNoMore(cfop, today) && std::ranges::any_of(liveLines(products), [&](const auto& line) {
            return line.PEM_CODFISPEM == today;
        });
    return !isForOthers && isSaleOfBuyer(today) && isSaleOfBuyer(cfop) ? today : cfopAtCustomers(cfop, false);
}

// Earlier versions have noted in the products alone that their customer was exempt.
static bool hadRelief(const TKTBPEMSERePRO& products) {
    return std::ranges::any_of(liveLines(products),
                               [](const auto& line) { return line.PEM_VALZICMPEM != 0; });
}

QStringList followRegisters(QString& main, const QString& origins, TKTBPEMSERePRO& products,
                            const QString& customerCode, const QString& state, const QString& wasTaxpayer) {
    if (main.isEmpty() || !CONTACLI.seek({customerCode})) return {};
    const QString was = wasTaxpayer != "N" && hadRelief(products) ? kExemptTaxpayer : wasTaxpayer;
    const bool hasChanged = hasMovedFrom(state) || hasChangedAsTaxpayer(was);
    const QString former = main, typed = typedOperation(main, products),
                  formerOwn = originOf(origins, Brought::Cfop) == Origin::Register ? main : QString();
    const TKTBPEMSERePRO formerProducts = products;
    const QStringList left = hasChanged ? QStringList() : leaveSubstitution(main, products);
    main = hasChanged ? mainCfopForAnother(typed, formerOwn, origins, was)
                      : mainCfopOfRegister(main, origins, products);
    if (main != former || hasChanged)
        for (TTKTBPEMSERePRO& line : products)
            followMainCfop(line, {customerCode, main, former, typed, state, formerOwn, true});
    if (mainCfopOfItems(former, formerProducts) == former)  // all may have got codes of their own
        main = nextMainCfop(main, products, former, formerProducts);
    return left;
}

void renewCfops(QString& main, const QString& origins, TKTBPEMSERePRO& products, const QString& customerCode,
                const QString& state, const QString& wasTaxpayer) {
    const QStringList left = followRegisters(main, origins, products, customerCode, state, wasTaxpayer);
    // Somebody may have deleted a margin by mistake, and the customer would owe the tax.
    if (!left.isEmpty())
        tellAfterwards(
            "SEM SUBSTITUIÇÃO TRIBUTÁRIA, POIS NÃO HÁ IVA PARA O ESTADO DO CLIENTE. CFOP:\r\n" +
            left.join("\r\n") +
            "\r\nSe o IVA falta por engano, informe-o na Tabela de Alíquotas do ICMS e digite de novo o CFOP anterior.");
}

QString OperationOfCustomers::follow(const QString& cfop, const QString& formerOwn) {
    if (cfop != m_followed) m_typed = cfop;
    if (cfop != m_followed || !m_own) m_own = formerOwn;
    return m_followed = mainCfopForAnother(m_typed, *m_own, {}, {});
}
