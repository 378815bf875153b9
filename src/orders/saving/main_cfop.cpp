#include "orders/saving/main_cfop.h"

#include "billing_tables/default_cfops.h"
#include "framework/codes/registration_numbers.h"
#include "framework/tables/records.h"
#include "framework/ui/messages.h"
#include "orders/saving/proposals.h"
#include "orders/saving/sold_goods.h"
#include "orders/saving/waiting_orders.h"
#include "parties/customers.h"
#include "products/catalogue/products.h"
#include "products/fiscal/cfop.h"
#include "products/fiscal/cfop_destination.h"
#include "products/stock/deposits.h"

QString billedCfop(const StoredOrder& order) {
    const auto isOfDeal = [](const QString& cfop) {
        return !isFree(cfop) || takesSaleBack(cfop) || RECUPERA_TIPO_OPERACAO(cfop) == "C";
    };
    const QString& main = order.campCODFISPED1;
    if (main.isEmpty() || isOfDeal(main)) return main;
    for (const auto& line : liveLines(order.KTBPEDPRODUTOS))
        if (isOfDeal(line.PEM_CODFISPEM)) return line.PEM_CODFISPEM;
    return main;
}
bool isSold(const StoredOrder& order) {
    const QString cfop = billedCfop(order);
    return cfop.isEmpty() || !isFree(cfop);
}

static bool isUnderMain(const TTKTBPEMSERePRO& line, const QString& main) {
    return line.PEM_CODFISPEM.isEmpty() || line.PEM_CODFISPEM == main;
}

// Whether the current customer isn't the one for whom it was typed, or buys otherwise by now.
static bool isForAnother(const TypedCfop& typed) {
    const Table& customer = DMCONTAS.TBCONTACLI;
    return typed.customer != customer.text("CODIGOCLI") || hasMovedFrom(typed.state) ||
           hasChangedAsTaxpayer(typed.taxpayer) || typed.ofCustomer != ownCfopOf(customer);
}

TypedCfop typedFor(const QString& customerCode, const QString& main, const QString& origins) {
    const Position position(CONTACLI.table);
    const Table& customer = DMCONTAS.TBCONTACLI;
    TypedCfop typed;
    typed.main = main;
    typed.customer = customerCode;
    if (!CONTACLI.seek({customerCode})) return typed;
    typed.ofCustomer = ownCfopOf(customer);
    typed.state = customer.text("ESTADOCLI");
    typed.taxpayer = kindOfTaxpayer();
    const Origin origin = originOf(origins, Brought::Cfop);
    const bool isProposed = origins.isEmpty() ? main == IDENTIFICACAOdoCFOPdoCLIENTE({})
                                              : (origin == Origin::Register || origin == Origin::Usual);
    if (isProposed) typed.isProposed = "S";
    return typed;
}

TypedCfop typedWhenStored(const QString& customerCode, const QString& main, const QString& origins,
                          const QString& state, const QString& wasTaxpayer) {
    TypedCfop typed = typedFor(customerCode, main, origins);
    const Origin origin = originOf(origins, Brought::Cfop);
    if (origin == Origin::Register) typed.ofCustomer = main;
    if (origin == Origin::Usual) typed.ofCustomer.clear();
    typed.state = state;
    typed.taxpayer = wasTaxpayer;
    return typed;
}

bool meansMainCfop(const QString& typed, const QString& main) {
    return typed == main && main.size() == 5;
}

void noteTypedCfops(TKTBPEMSERePRO& products, const TypedCfop& document) {
    for (TTKTBPEMSERePRO& line : products) {
        TypedCfop& typed = line.PEM_CFODIGPEM;
        if (!typed.main.isEmpty()) continue;
        typed = document;
        if (!isUnderMain(line, document.main) || proposerOf(line, ProposedOfProduct::Cfop) == kTyped)
            typed.own = line.PEM_CODFISPEM;
    }
}

// Of a product, as that of the document. What was typed in place of a proposed one isn't proposed.
static TypedCfop mainOf(TypedCfop typed) {
    for (QString* code : {&typed.own, &typed.other}) {
        if (code->isEmpty()) continue;
        typed.main = std::exchange(*code, {});
        typed.isProposed.clear();
    }
    return typed;
}

TypedCfop typedMain(const TypedCfop& document, const TKTBPEMSERePRO& products) {
    TypedCfop typed = document;
    // What was sold under a code of its own may be given away now, or come back.
    const auto isOther = [&](const QString& own) {
        return !own.isEmpty() && operationOf(own) != operationOf(document.main) &&
               !(isUsualSale(own) && isUsualSale(document.main));
    };
    std::tuple best(false, false, true);
    for (const TTKTBPEMSERePRO& line : liveLines(products)) {
        const TypedCfop& own = line.PEM_CFODIGPEM;
        const bool hasIt = isUnderMain(line, document.main),
                   isLikeIt = hasIt || operationOf(line.PEM_CODFISPEM) == operationOf(document.main);
        // What was added while a wrong customer had the order went with his code.
        const std::tuple likeness(own.own.isEmpty() && isLikeIt, hasIt, own.customer != document.customer);
        if (own.main.isEmpty() || likeness <= best || isOther(own.own)) continue;
        typed = mainOf(own);
        // What has come in the place of a sale was for whoever has the order now.
        if (!own.other.isEmpty()) typed.customer = document.customer;
        best = likeness;
    }
    return typed;
}

// Whether a product has another code than the main one only for what it is.
static bool isUnder(const QString& main, const QString& own, std::optional<KindOfGoods> goods) {
    const QString operation = operationOf(own);
    return operation == operationOf(main) ||
           (goods && operation == kSale && cfopOfGoods(main, *goods).mid(1) == codeOf(kSale, *goods));
}

// When all is given away or lent, goes to a branch, is billed before it leaves, or was, so is whatever was
// sold.
static bool isSoldNoMore(const QString& main) {
    return QStringList{"O", "T"}.contains(RECUPERA_TIPO_OPERACAO(main)) || isDeliveredLater(main);
}

QString mainCfopOfItems(const QString& main, const TKTBPEMSERePRO& products) {
    std::map<QString, const TTKTBPEMSERePRO*> lines;  // by product, as they are read again
    for (const auto& line : liveLines(products)) {
        if (isUnderMain(line, main)) return main;
        lines[line.PEM_CODMATPEM] = &line;
    }
    if (lines.empty()) return main;
    // What is added next has it, too, and isn't exempt or imported as what has a letter, nor withheld.
    const auto isSpecial = [&main](const auto& product) {
        const auto& [cfop, typed] = std::tie(product.second->PEM_CODFISPEM, product.second->PEM_CFODIGPEM);
        const bool isOwn = typed.main.isEmpty() ? isBy(kTyped, *product.second, ProposedOfProduct::Cfop)
                                                : !typed.own.isEmpty();
        return std::tuple(!isUsualSale(cfop), operationOf(cfop) != operationOf(main), isOwn,
                          cfop.size() > 5 || isForWithheldGoods(cfop), cfop.left(5) != main.left(5),
                          cfop.size());
    };
    return std::ranges::min_element(lines, {}, isSpecial)->second->PEM_CODFISPEM;
}

// Whether any of the products goes with the main CFOP when that becomes the next one. Not so where each has
// one of its own, as when it is only typed right after them. Those that had it may have been deleted since:
// what is left goes with it, unless something has the next one already.
static bool isFollowed(const QString& main, const QString& next, const TKTBPEMSERePRO& products) {
    const auto hasMainOne = [&](const auto& line) { return isUnderMain(line, main); };
    const auto hasNextOne = [&](const auto& line) { return line.PEM_CODFISPEM == next; };
    return std::ranges::any_of(liveLines(products), hasMainOne) ||
           (std::ranges::any_of(products, hasMainOne) &&
            std::ranges::none_of(liveLines(products), hasNextOne));
}

// What the office mostly sells, where that code goes. It may have a letter, such as that of books. One of
// deferred ICMS tells who mostly buys.
static QString usualBeside(const QString& cfop) {
    const QString usual =
        LEITURA_CFOPdaINSTALACAO(cfop.startsWith('5') ? KCODFISPEDD : KCODFISPEDF).trimmed();
    return isReliefOfBuyer(usual) ? usual.left(5) : usual;
}

// Whether goods have that letter for whom they were typed, by his own code, and not for what they are.
static bool isLetterOf(const QString& ofCustomer, const QString& letter) {
    return letter == ofCustomer.mid(5) && (letter.isEmpty() || letter != usualBeside(ofCustomer).mid(5));
}

// Whether the main CFOP has the letter of other goods, or lacks that of these: what the office mostly sells
// has one, or imported goods, such as those that had the former customer's own letter. The current customer's
// own one is for all, if his ICMS is withheld, or he owes none.
static bool hasOtherLetter(const QString& main, const TypedCfop& typed) {
    const bool wasHis = typed.main.size() > 5 && isLetterOf(typed.ofCustomer, typed.main.mid(5));
    const QString former = wasHis ? withoutLetter(typed.main) : typed.main, letter = former.mid(5),
                  next = isReliefOfBuyer(main) ? QString() : main.mid(5);
    if (letter == next || (wasHis && letter.isEmpty())) return false;
    if (next.isEmpty())  // what comes back has the letter of its note
        return main >= "5" && (wasHis || usualBeside(main).mid(5) == letter) &&
               ((isSaleOfBuyer(main) && !withholds(main) && !isExempt(main)) ||
                !cfopBeside(main, main + letter).isEmpty());
    // Other states may exempt others, unless the usual one has that letter there, too.
    const bool isLikeThere = former.left(1) == main.left(1) || usualBeside(former).mid(5) == next,
               hadChoice =
                   owesLess(main, former) || cursorByKey(DMLIVROS.TBLIVROFIS)->seek(former.left(5) + next);
    return hadChoice && operationOf(main) == kSale && !isLetterOf(ownCfopOf(DMCONTAS.TBCONTACLI), next) &&
           (isForSubstitutes(former) || (operationOf(former) == kSale && isLikeThere));
}

// A product, as it was typed, beside the next main CFOP. The customers stand on who has it now.
struct Passing {
    const TTKTBPEMSERePRO& line;
    const TypedCfop& typed;
    const QString& main;
    const QString own = typed.own.isEmpty() ? typed.main : typed.own;
    const bool isForAnother = ::isForAnother(typed);
};

// What a product is for the current customer, who buys it or gives it back.
static KindOfGoods soldNext(KindOfGoods goods, const Passing& passing) {
    const auto& [line, typed, main, own, isForAnother] = passing;
    const bool isOfSale = QStringList{kSale, kSaleBack}.contains(operationOf(own));
    if (!isForAnother && takesSaleBack(main) && isOfSale) return *goodsOf(own);
    // Consumers elsewhere buy all like any others, unless somebody has typed 6.404 for this one.
    const bool isTypedForHim = !isForAnother && own.mid(1, 2) == ".4";
    if (destinationOfCfop(main) == "2" && customerIsNoTaxpayer() && !isTypedForHim)
        return withoutSubstitution(goods);
    // The main one may be a loan, or have no margin in his state. His register tells it for the others, and
    // for what is sold beside a transfer.
    const bool isSoldBeside = isUsualSale(own) && !isUsualSale(typed.main);
    // Who has typed 6.101 beside 6.401 knows that nothing is withheld of that for this customer, and who has
    // typed 6.401 beside 6.101 that it is.
    const bool isTypedFor = !isForAnother && isForSubstitutes(typed.main) != isForSubstitutes(own),
               isWithheld = isTypedFor
                                ? isForSubstitutes(own)
                                : isForSubstitutes(main) || (withholds(main) && !isSoldBeside) ||
                                      (isForAnother ? isForSubstitutes(IDENTIFICACAOdoCFOPdoCLIENTE({}))
                                                    : isWithheldByLetter(own));
    return soldAs(goods, line, main, isWithheld);
}

// The current customer's state has no margin. Only a letter may say that the ICMS is withheld, as of gifts.
static bool isWithheldInVain(const TTKTBPEMSERePRO& line, const QString& cfop) {
    return isWithoutMargin(line, cfop) || (isWithheldByLetter(cfop) && !hasMargin(line));
}

// A gift has what the customer mostly buys.
static KindOfGoods goodsWith(const QString& main) {
    return goodsOf(goodsOf(main) ? main : IDENTIFICACAOdoCFOPdoCLIENTE({})).value_or(KindOfGoods::Bought);
}

// Whether a product that went with the former main CFOP has the next one, too, or that is for other goods.
static bool staysUnderMain(const Passing& passing) {
    const auto& [line, typed, main, own, isForAnother] = passing;
    if (!isForAnother && main == typed.main && typed.isProposed.isEmpty()) return true;
    if (isWithheldInVain(line, main) || hasOtherLetter(main, typed)) return false;
    if (!isForAnother || main == typed.other) return true;
    const KindOfGoods goods = goodsWith(main);
    // A register with 5.401 tells that the company has made them, though it mostly sells what it has bought.
    const bool isMadeOtherwise = isForSubstitutes(own) && isMade(*goodsOf(own)) != isMade(goods);
    // What has no CEST can't have been bought with substitution. Lines of quotes don't tell it.
    const bool isWithheldNowhere = line.PEM_CODCESTPEM.isEmpty() && isForWithheldGoods(main) &&
                                   !isForWithheldGoods(typed.main) &&
                                   CODIGOdoCEST_IDENTIFICACAO(line.PEM_CODMATPEM).isEmpty();
    return !lacksIpi(line, main) && !isMadeOtherwise && !isWithheldNowhere &&
           QStringList{main, {}}.contains(variantFor(main, soldNext(goods, passing), main.mid(5)));
}

void noteMainCfop(TTKTBPEMSERePRO& line, const TypedCfop& main) {
    TypedCfop& typed = line.PEM_CFODIGPEM;
    typed.other = isUsualSale(main.main) ? QString() : main.main;
    if (!typed.other.isEmpty()) return;
    TTKTBPEMSERePRO untouched = line;
    const QString derived = mainCfopFor(typed);
    followMainCfop(untouched, {derived, {}, typed, {}});
    if (!QStringList{derived, untouched.PEM_CODFISPEM}.contains(main.main)) typed = main;
}

// A product that isn't sold like the others, or not under this main CFOP.
struct ProductBesideMain {
    QString cfop() const;

    const Passing& passing;
    const QString& former;  // the main CFOP with which it went, or beside which it was typed
    const QString &main = passing.main, his = ownCfopOf(DMCONTAS.TBCONTACLI);
    const QString own = withoutHisLetter(), letter = own.mid(5);
    const std::optional<KindOfGoods> goods = kindOfGoods(),
                                     sold = goods ? std::optional(soldNext(*goods, passing)) : std::nullopt;
    const bool isTaxed = sold && sold == withoutSubstitution(*sold),
               goesAlong = isSoldNoMore(main) && isUsualSale(own) && !former.isEmpty() &&
                           isUsualSale(passing.typed.main),
               isWithMain = goesAlong || isUnder(former, own, goods);
    const QString operation = main.left(1) + (isWithMain ? main : ownOperationBeside(main, own)).mid(1, 4),
                  usual = sold ? cfopOfGoods(operation, *sold) : operation;
    // The letter of a customer's own code is for all that he buys, unless the goods have one, or were typed
    // without it for another such customer. An exempt one, as a public body is, has no other code but for
    // what is exempt itself.
    const bool losesLetter = operationOf(his) == kSale && isExempt(his) && !isExempt(usual + letter) &&
                             (owesIpi(own) == owesIpi(his) || !cfopBeside(main, his + letter).isEmpty()),
               isOthers = passing.isForAnother && (goods == KindOfGoods::WithheldHere ||
                                                   his.mid(5) != passing.typed.ofCustomer.mid(5)),
               isHis = isWithMain && (isOthers || (!goods && main.mid(5) == his.mid(5))) &&
                       (letter.isEmpty() || losesLetter) && isLetterOf(his, his.mid(5)),
               isRelieved = isHis && isTaxed && isExempt(his);

  private:
    QString withoutHisLetter() const;
    std::optional<KindOfGoods> kindOfGoods() const;
    QStringList codes() const;
    QStringList letters() const;
    bool isForOthers(const QString& cfop) const;
};

// The letter of a customer's own code is for him alone, unless the next one has it, too. That of the goods
// may follow it.
QString ProductBesideMain::withoutHisLetter() const {
    const QString &typed = passing.own, ending = typed.mid(5), ofHim = passing.typed.ofCustomer.mid(5);
    if (!ending.startsWith(ofHim) || !isLetterOf(passing.typed.ofCustomer, ofHim) || ofHim == main.mid(5) ||
        ofHim == his.mid(5))
        return typed;
    if (ending == ofHim) return withoutLetter(typed);
    const QString ofGoods = typed.left(5) + ending.mid(ofHim.size());
    return cursorByKey(DMLIVROS.TBLIVROFIS)->seek(ofGoods) ? ofGoods : typed;  // "RED" isn't "R" and "ED"
}

// 6.404 holds for whom it was typed.
std::optional<KindOfGoods> ProductBesideMain::kindOfGoods() const {
    const TypedCfop& typed = passing.typed;
    // How a customer buys, his own code tells if the ICMS is withheld for him, whatever the main one is.
    const bool isToldByHis = typed.own == typed.main || isForSubstitutes(typed.ofCustomer);
    const auto kind = goodsUnder(own, isToldByHis ? typed.ofCustomer : typed.main);
    // A factory gives away, or lends, what it has bought with a letter that tells of no IPI.
    if (!kind && owesIpi(main) && owesIpi(own.left(5)) && !owesIpi(own)) return KindOfGoods::Bought;
    // Who has a letter for withheld gifts gives others away without it.
    const KindOfGoods next = goodsWith(main);
    if (!kind && !isUsualSale(own) && (isWithheldByLetter(own) || !variantFor(own, next, {}).isEmpty()))
        return withoutSubstitution(next);
    return kind == KindOfGoods::WithheldThere && passing.isForAnother ? KindOfGoods::WithheldHere : kind;
}

// Beside the next main one. A variant may be registered for one of them only.
QStringList ProductBesideMain::codes() const {
    QStringList codes{usual};
    if (own != former && own.left(5) == former.left(5)) codes << main.left(5);
    // Who is exempt, or exports, buys so what has a relief, also beside a loan or under another main one.
    const bool isSoldToHim = passing.isForAnother && main >= "5" && (isSaleOfBuyer(main) || !isWithMain) &&
                             isSaleOfBuyer(own) && isSaleOfBuyer(his);
    if (isSoldToHim) {
        codes.prepend(cfopOfGoods(main.left(1) + his.mid(1, 4), *sold));
        codes << main.left(1) + codeOf(kSale, *sold);
    }
    // What was lent or given is sold as any other goods where it can't be sold as those beside it. Only free
    // trade zones have a relief that isn't for all goods.
    const bool isForAll = isExempt(main) && operationOf(main) != kSaleToZones;
    if (isWithMain && isUsualSale(main) && !isUsualSale(own) && !isForAll)
        codes << main.left(1) +
                     codeOf(kSale, withoutSubstitution(goodsOf(main).value_or(KindOfGoods::Bought)));
    return codes;
}

QStringList ProductBesideMain::letters() const {
    QStringList letters;
    if (isHis) letters << his.mid(5) + letter << his.mid(5);
    if (!isRelieved && !letter.isEmpty()) letters << letter;
    // What isn't sold may only have the letter of the main one. That may be for what is withheld.
    const bool isAlike = sold && isWithheldByLetter(main) ? !isTaxed : letter == former.mid(5),
               hasMainLetter = isWithMain && !isUsualSale(main) && isAlike;
    if (!isRelieved) letters << (hasMainLetter ? main.mid(5) : letter);
    // A variant may be free of a tax that others owe. Returned goods have the taxes with which they left. And
    // a letter may only tell that the ICMS was withheld earlier, as 5.405 does.
    if (!isUsualSale(own) || !isUsualSale(isWithMain ? main : operation) ||
        (goods == KindOfGoods::WithheldHere && goodsOf(own) != goods) || isWithheldByLetter(own))
        letters << QString();
    return letters;
}

bool ProductBesideMain::isForOthers(const QString& cfop) const {
    const bool buysWithout = passing.isForAnother && !withholds(main);
    return (isTaxed && (isForWithheldGoods(cfop) || (buysWithout && withholds(cfop)))) ||
           isWithheldInVain(passing.line, cfop);
}

QString ProductBesideMain::cfop() const {
    QStringList wanted;
    if (sold) wanted << variantFor(operation, *sold, letter);
    for (const QString& each : letters())
        for (const QString& code : codes()) wanted << code + each;
    for (const QString& code : wanted) {
        const QString known = code.isEmpty() ? QString() : cfopBeside(main, code);
        if (!known.isEmpty() && !isForOthers(known)) return known;
    }
    // The office may have no other code for what isn't sold any more, nor for who is exempt.
    if (goesAlong) return main;
    if (isRelieved) return his;
    // Where the main operation has no such variant, it stays what it was. What was given away has no return
    // of its own.
    const QString before = ownOperationBeside(main, own),
                  plain = sold && passing.isForAnother
                              ? cfopOfGoods(before, withoutSubstitution(*sold)) + before.mid(5)
                              : before,
                  back = (own < "5") == (main < "5") ? before
                         : takesSaleBack(main)       ? main
                                                     : main.left(1) + ".949";
    // Who has a letter with 5.405 alone buys all such goods with substitution.
    const QString withheld = sold && !isMade(*sold)
                                 ? "5" + codeOf(operationOf(before), KindOfGoods::WithheldHere) + letter
                                 : before;
    for (const QString& code : {plain, before, back, withheld})
        if (const QString known = cfopBeside(main, code); !known.isEmpty()) return known;
    return own;
}

// What was added while the order was another customer's went with his code. That doesn't tell what it is, and
// neither does the next one of goods under substitution.
static bool isSoldAlike(const QString& added, const ChangedMain& change) {
    const std::optional<KindOfGoods> goods = goodsOf(change.main);
    return isSaleOfBuyer(added) && isSaleOfBuyer(change.main) && goods == withoutSubstitution(*goods);
}

void followMainCfop(TTKTBPEMSERePRO& line, const ChangedMain& change) {
    QChar& by = proposerOf(line, ProposedOfProduct::Cfop);
    QString& next = line.PEM_CODFISPEM;
    // Whoever corrects a main CFOP and keeps its letter means all goods that have it, also where it was typed
    // for them.
    const QString letter = change.former.mid(5);
    if (change.typed && !letter.isEmpty() && change.main.mid(5) == letter && next == change.former &&
        !line.PEM_CFODIGPEM.own.isEmpty() && isUsualSale(change.main)) {
        line.PEM_CFODIGPEM = *change.typed;
        line.PEM_CFODIGPEM.own = change.main;
    }
    const TypedCfop noted = mainOf(line.PEM_CFODIGPEM);
    const bool wentWithMain = line.PEM_CFODIGPEM.own.isEmpty(),
               isUnderFormer = wentWithMain && (change.typed ? isUnderMain(line, change.former)
                                                             : noted.main == change.formerTyped.main ||
                                                                   isSoldAlike(noted.main, change));
    if (isUnderFormer && change.typed) noteMainCfop(line, *change.typed);
    const TypedCfop typed = line.PEM_CFODIGPEM;
    const QString &main = change.main, &formerMain = change.formerTyped.main;
    const Passing passing{line, typed, main};
    // A sale may have become a return, or one to another state, and be one at home again.
    const bool isOfHim = !passing.isForAnother, isSameWay = next.left(1) == main.left(1);
    if (isUnderFormer && staysUnderMain(passing)) {
        if (!next.isEmpty()) next = main;
    } else if (isOfHim && main == typed.main && !isWithoutMargin(line, passing.own)) {
        next = passing.own;
    } else if ((!isOfHim && next != main) || !formerMain.isEmpty() || !isSameWay) {  // else it stays
        // It went with the one under which it was typed, also where that was one of gifts since.
        const bool hadAnother = wentWithMain && noted.main != formerMain;
        const QString& former = hadAnother || formerMain.isEmpty() ? formerMain : typed.main;
        next = ProductBesideMain{passing, former}.cfop();
    }
    if (by != kOfQuote) by = wentWithMain ? kUsual : kTyped;
    // What goes along with another kind of sale is sold so to the next customer, too.
    if (change.typed && !isUnderFormer && isUsualSale(main) && operationOf(next) == operationOf(main))
        line.PEM_CFODIGPEM.other = operationOf(main) == operationOf(typed.main) ? QString() : main;
    // What is sold beside another kind of operation is beside that now. A gift stays one beside what it was.
    if (change.typed && next == typed.own && next != main && !isFree(next) &&
        operationOf(main) != operationOf(typed.main))
        line.PEM_CFODIGPEM.main = main;
}

// A state may have given up the substitution of some goods, or of all, since they were sold there. Now they
// are sold like any others, also where it was typed. What comes with a file has never been sold so: it has
// the usual CFOP, whose letter is that of most goods. Returns what has changed.
static QStringList leaveSubstitution(const QString& main, TKTBPEMSERePRO& products, bool isNew) {
    QStringList left;
    for (TTKTBPEMSERePRO& line : liveLines(products)) {
        const QString own = line.PEM_CODFISPEM.isEmpty() ? main : line.PEM_CODFISPEM;
        const KindOfGoods goods = withoutSubstitution(goodsOf(own).value_or(KindOfGoods::Bought));
        QString next =
            isWithoutMargin(line, own) ? cfopBeside(own, cfopOfGoods(own, goods) + own.mid(5)) : QString();
        if (next.isEmpty()) continue;
        if (const QString usual = usualBeside(next); isNew && next == usual.left(5)) next = usual;
        line.PEM_CODFISPEM = next;
        if (!isForAnother(line.PEM_CFODIGPEM)) line.PEM_CFODIGPEM.own = next;
        proposerOf(line, ProposedOfProduct::Cfop) = kTyped;
        left << QString("%1: DE %2 PARA %3").arg(line.PEM_CODMATPEM, own, next);
    }
    return left;
}

ChangedMain changedMain(const QString& customer, const QString& main, const std::optional<TypedCfop>& typed,
                        const QString& formerCustomer, const QString& former,
                        const TKTBPEMSERePRO& formerProducts) {
    ChangedMain change{main, former, typedMain(typedFor(formerCustomer, former), formerProducts), {}};
    if (typed != change.formerTyped) change.typed = typed;
    // What was typed beside it is sold to another customer as he buys it.
    const bool isSoldToAnother = customer != formerCustomer && isUsualSale(main);
    if (!isSoldToAnother && !isFollowed(former, main, formerProducts)) change.formerTyped.main.clear();
    CONTACLI.seekOrNone({customer});
    return change;
}

// It is the buyer who exports what is sold for that.
static QString codeForExport(const QString& cfop) {
    const Table& customer = DMCONTAS.TBCONTACLI;
    const bool isExport = cfop.startsWith('7'),  // of what others have made
        isForHim = isExport ? customer.text("ESTADOCLI") == "EX"
                            : operationOf(ownCfopOf(customer)) == kSaleForExport;
    return operationOf(cfop) != kSaleForExport || isForHim
               ? cfop
               : cfop.left(1) + codeOf(kSale, isExport ? KindOfGoods::Bought : *goodsOf(cfop)) + cfop.mid(5);
}

static bool isOfCompany(const Cursor& customer) {
    const auto rootOf = [](const QString& number) {
        return TzncnpjieTRATA::CGC_EXTRACAOdeCAMPOS(number, {}).vtCNPJouCPF_RAIZ;
    };
    const QString root = rootOf(customer.text("CGCCLI"));
    return !root.isEmpty() && root == rootOf(DMARQUIVOS.TBEMPREINS.text("CGCINS"));
}

// What was to go to a shop or a farm of the company itself is sold to anybody else.
static QString codeOutsideCompany(const TypedCfop& typed) {
    const QString& cfop = typed.main;
    const auto former = cursorByKey(DMCONTAS.TBCONTACLI);
    if (operationOf(cfop) != kTransfer || cfop < "5" || !former->seek(typed.customer) ||
        !isOfCompany(*former) || isOfCompany(DMCONTAS.TBCONTACLI))
        return cfop;
    const KindOfGoods goods = *goodsUnder(cfop, cfop);
    const bool isWithheldHere = goods == KindOfGoods::WithheldHere && !cfop.startsWith('5');
    const QString code = cfop.left(1) + codeOf(kSale, isWithheldHere ? KindOfGoods::Bought : goods),
                  variant = cfopBeside(cfop, code + cfop.mid(5));
    return variant.isEmpty() ? code : variant;
}

// At the current customer. The letter in his register, as of a public body, is his from a van, too.
static QString operationAtCustomer(const QString& cfop, const QString& ofFormer) {
    const QString his = ownCfopOf(DMCONTAS.TBCONTACLI).mid(5), letter = cfop.mid(5);
    if (isLetterOf(ofFormer, letter) && isUsualSale(cfop)) {
        const QString plain = cfopAtCustomers(cfop.left(5), true),
                      code = cfopBeside(plain, plain.left(5) + his);
        if (!code.isEmpty()) return code;
    }
    return cfopAtCustomers(cfop, true);
}

QString mainCfopFor(const TypedCfop& typed) {
    // A gift may have been typed while somebody elsewhere had the order.
    if (!isForAnother(typed)) return cfopAtCustomers(typed.main, false);
    const QString cfop = codeForExport(codeOutsideCompany(typed)), usual = IDENTIFICACAOdoCFOPdoCLIENTE(cfop),
                  sale = ownCfopOf(DMCONTAS.TBCONTACLI).isEmpty() ? cfop : cfopWithoutRelief(cfop);
    QString next = operationAtCustomer(cfop, typed.ofCustomer);
    if (!typed.isProposed.isEmpty()) {
        next = cfopAtCustomers(usual, true);
    } else if (cfop != usual && isSaleOfBuyer(cfop) && isSaleOfBuyer(usual)) {
        // Who typed it has said what the goods are. How he buys them, his register tells.
        TTKTBPEMSERePRO line;
        line.PEM_CFODIGPEM = typed;
        line.PEM_CFODIGPEM.own = sale;
        // A free trade zone's code is an operation of its own.
        line.PEM_CFODIGPEM.main = operationOf(sale) == kSale ? sale : QString();
        followMainCfop(line, {usual, {}, line.PEM_CFODIGPEM, {}});
        next = line.PEM_CODFISPEM;
    }
    if (isWithheldByLetter(next) && !isForSubstitutes(usual))
        if (const QString plain = cfopBeside(next, next.left(5)); !plain.isEmpty()) next = plain;
    const bool isExemptNoMore = typed.taxpayer == kExemptTaxpayer && kindOfTaxpayer() != kExemptTaxpayer;
    return isExemptNoMore ? cfopWithoutRelief(next) : next;
}

bool isAsTyped(const QString& customer, const QString& main, const TypedCfop& typed) {
    return CONTACLI.seek({customer}) && mainCfopFor(typed) == main;
}

bool isOfRegister(const QString& origins) {
    const Origin origin = originOf(origins, Brought::Cfop);
    return origin == Origin::Register ||
           (origin == Origin::Usual && !ownCfopOf(DMCONTAS.TBCONTACLI).isEmpty());
}
bool isSaleOfBuyer(const QString& cfop) {
    return isUsualSale(cfop) && !cfop.startsWith("7.5") &&
           QStringList{kSale, kSaleToZones, kSaleForExport, kSaleToMembers}.contains(operationOf(cfop));
}
bool withholdsNoMore(const QString& main, const QString& next) {
    return isForSubstitutes(main) &&
           next.left(5) == main.left(1) + codeOf(kSale, withoutSubstitution(*goodsOf(main)));
}

// Under which the company withholds the ICMS of goods that have the main one. Nothing tells which of them a
// factory has made, and owe its IPI.
static QString codesWithSubstitution(const QString& main, const QString& ofCustomer) {
    const bool isMade = ::isMade(*goodsOf(main));
    const KindOfGoods goods = isMade ? KindOfGoods::MadeSubstituted : KindOfGoods::BoughtSubstituted;
    const QString letter = main.mid(5), likeHis = cfopBeside(main, ofCustomer.left(5) + letter),
                  likeMain = cfopBeside(main, main.left(1) + codeOf(kSale, goods) + letter),
                  advised = likeHis.isEmpty() ? ofCustomer : likeHis;
    return likeMain == likeHis || !withholds(likeMain)
               ? advised
               : advised + ", ou " + likeMain + " se a empresa o " + (isMade ? "fabrica" : "revende");
}

QString warningOfMissingSubstitution(const StoredOrder& order) {
    const QString& main = order.campCODFISPED1;
    if (order.campDESTMERPED == "S" || !CONTACLI.seek({order.campCODCLIPED})) return {};
    const QString own = IDENTIFICACAOdoCFOPdoCLIENTE({});
    // A factory types its own code for most, and resells the rest.
    const bool isPlain = main.left(1) == own.left(1) && QStringList{".101", ".102"}.contains(main.mid(1, 4));
    if (!isForSubstitutes(own)) return {};
    const Position product(ESTOQMAT.table);
    const auto remark = [](const QStringList& products, const QString& codes) {
        return "SEM SUBSTITUIÇÃO TRIBUTÁRIA: " + products.join(", ") +
               "\r\nSe ela é devida, informe em CFOP do produto: " + codes + ".";
    };
    QStringList withMargin, others, withLetter, letters;
    for (const auto& line : liveLines(order.KTBPEDPRODUTOS)) {
        const QString cfop = order.cfopOf(line);
        if (cfop == main) (hasMargin(line) ? withMargin : others) << line.PEM_CODMATPEM;
        const QStringList variants = variantsWithSubstitution(line, cfop);
        if (!variants.isEmpty()) withLetter << line.PEM_CODMATPEM;
        letters << variants;
    }
    letters.removeDuplicates();
    // Who sells all of it without knows that nothing is to be withheld, nor of what is given with it.
    if (isPlain && !withMargin.isEmpty() && others.isEmpty()) return {};
    QStringList remarks;
    if (isPlain && !withMargin.isEmpty()) remarks << remark(withMargin, codesWithSubstitution(main, own));
    if (!letters.isEmpty()) remarks << remark(withLetter, letters.join(" ou "));
    return remarks.join("\r\n");
}

// What a sale or a gift has at home if an earlier seller has withheld the ICMS of its goods. Empty for what
// the company makes, and where the office has no such code.
static QString codeOfWithheldGoods(const QString& cfop) {
    if (QStringList{kSale, kSaleToZones}.contains(operationOf(cfop)))
        return isMade(*goodsOf(cfop)) ? QString() : "5.405";
    const bool isOwnMake = goodsOf(cfop) && isMade(*goodsOf(cfop));
    return isOwnMake ? QString() : variantFor("5" + cfop.mid(1, 4), KindOfGoods::WithheldHere, {});
}

// The code that a product had when somebody typed it, if the one that follows from it may be wrong; or empty.
// What was sold elsewhere, or to who is exempt, tells nothing of an earlier seller, who may have withheld the
// ICMS for home. And who types another main CFOP over 5.405 may mean other goods.
static QString doubtfulCodeBefore(const TTKTBPEMSERePRO& line, const TypedCfop& former, const QString& now) {
    const QString before = mainOf(former).main;
    const bool isTyped = mainOf(line.PEM_CFODIGPEM).main == now,
               wasExempt = isExempt(before) && !IDENTIFICAseCFOPdeFATURAMENTO_ANTECIPADO(before),
               tellsNothing = (before >= "6" || wasExempt) && !codeOfWithheldGoods(before).isEmpty(),
               isWithheldNoMore =
                   line.PEM_CFODIGPEM.own.isEmpty() && isForWithheldGoods(before) && !isForWithheldGoods(now);
    return (tellsNothing && !isTyped) || isWithheldNoMore ? before : QString();
}

QString warningOfGoodsComingHome(TmanFATURPED& order) {
    if (!isForWithheldGoods("5.405") || !CONTACLI.seek({order.campCODCLIPED})) return {};
    const StoredOrder* former = order.asLoaded.get();
    QStringList goods, codes;
    for (auto& line : liveLines(order.KTBPEDPRODUTOS)) {
        const auto* stored =
            former ? PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(former->KTBPEDPRODUTOS, line.PEM_CODMATPEM)
                   : nullptr;
        const QString& now = order.cfopOf(line);
        const bool isImported =
            QStringList{"1", "6"}.contains(line.PEM_CSTICM_TAB_A());  // by the company itself
        if ((stored && former->cfopOf(*stored) == now) || !now.startsWith('5') ||
            line.PEM_CODCESTPEM.isEmpty() || isImported || isExempt(now))
            continue;
        // Earlier versions have noted nothing, and it was noted when the order was read.
        const bool isNoted = stored && !stored->PEM_CFODIGPEM.main.isEmpty();
        const QString before = doubtfulCodeBefore(line, (isNoted ? stored : &line)->PEM_CFODIGPEM, now),
                      code = before.isEmpty() ? QString() : codeOfWithheldGoods(now);
        if (code.isEmpty()) continue;
        goods << QString("%1: DE %2 PARA %3").arg(line.PEM_CODMATPEM, before, now);
        if (!codes.contains(code)) codes << code;
        // It is for this customer now, and its copies don't ask again.
        if (!stored) line.PEM_CFODIGPEM = {};
    }
    return goods.isEmpty()
               ? QString()
               : "CONFIRA O CFOP, QUE MUDOU COM O CLIENTE OU O CFOP PRINCIPAL:\r\n" + goods.join("\r\n") +
                     "\r\nSó o que foi comprado com substituição tributária sai aqui com " +
                     codes.join(" ou ") +
                     ", e não paga o ICMS outra vez. Se não for este, informe o certo em CFOP do produto, ou como CFOP principal, se vale para todos.";
}

// Whether the next customer's own code is also for goods that have a letter or were withheld earlier, nothing
// tells, nor whether another main one is for what the company withholds.
QString remarkOnTypedCfops(const StoredOrder& order, const StoredOrder& opened) {
    QStringList changed;
    const auto mayOweMore = [&](const TypedCfop& typed, const QString& now) {
        const QString& own = typed.own;
        const bool isSpecial = !now.endsWith(own.mid(5)) || isForWithheldGoods(own);
        return typed.customer != order.campCODCLIPED ? isSpecial && owesLess(now, own)
                                                     : withholds(own) && !withholds(now);
    };
    for (const auto& line : liveLines(order.KTBPEDPRODUTOS)) {
        const auto* before = PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(opened.KTBPEDPRODUTOS, line.PEM_CODMATPEM);
        const QString &own = line.PEM_CFODIGPEM.own, &now = order.cfopOf(line);
        // What comes from a quote had it there: each delivery would tell it again.
        const bool isOther =
            before ? opened.cfopOf(*before) != now : !isBy(kOfQuote, line, ProposedOfProduct::Cfop);
        if (isOther && own.left(1) == now.left(1) && isSaleOfBuyer(own) && isSaleOfBuyer(now) &&
            mayOweMore(line.PEM_CFODIGPEM, now))
            changed << QString("%1: DE %2 PARA %3").arg(line.PEM_CODMATPEM, own, now);
    }
    return changed.isEmpty()
               ? QString()
               : "CONFIRA O CFOP DIGITADO, QUE MUDOU COM O CLIENTE OU O CFOP PRINCIPAL:\r\n" +
                     changed.join("\r\n") +
                     "\r\nSe o anterior também vale aqui, informe-o de novo em CFOP do produto.";
}

QString warningOfSoldGoodsGoingBack(const StoredOrder& order) {
    const auto isHis = [](const auto& line) { return possessionOfDeposit(line.PEM_CODTDEPEM) == "T"; };
    QStringList codesOfHis, sold;  // of his, there are none if the office keeps no deposits for them
    for (const auto& line : liveLines(order.KTBPEDPRODUTOS))
        if (IDENTIFICAseCFOPdeRETORNOaTERCEIROS(order.cfopOf(line)) && isHis(line))
            codesOfHis << order.cfopOf(line);
    // His crates have a code of their own, and may be in no stock.
    for (const auto& line : liveLines(order.KTBPEDPRODUTOS))
        if (codesOfHis.contains(order.cfopOf(line)) && !isHis(line)) sold << line.PEM_CODMATPEM;
    return sold.isEmpty()
               ? QString()
               : "VOLTARIAM AO CLIENTE SEM COBRANÇA, MAS SÃO DA EMPRESA: " + sold.join(", ") +
                     "\r\nSe são cobrados, informe o CFOP da venda ou do trabalho em CFOP do produto.";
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
    const TypedCfop document =
        typedWhenStored(customerCode, main, origins, state,
                        wasTaxpayer != "N" && hadRelief(products) ? kExemptTaxpayer : wasTaxpayer);
    const bool isNew =
        std::ranges::any_of(products, [](const auto& line) { return line.PEM_CFODIGPEM.main.isEmpty(); });
    noteTypedCfops(products, document);
    const bool hasChanged = hasMovedFrom(state) || hasChangedAsTaxpayer(document.taxpayer);
    const QString former = main;
    const bool wasUsed = mainCfopOfItems(main, products) == main;  // unless all have their own
    const TypedCfop typed = typedMain(document, products);
    const QStringList left = hasChanged ? QStringList() : leaveSubstitution(main, products, isNew);
    main = hasChanged ? mainCfopFor(typed) : mainCfopOfRegister(main, origins, products);
    if (main != former || hasChanged)
        for (TTKTBPEMSERePRO& line : products) followMainCfop(line, {main, former, typed, {}});
    if (wasUsed) main = mainCfopOfItems(main, products);
    return left;
}

void renewCfops(QString& main, const QString& origins, TKTBPEMSERePRO& products, const QString& customerCode,
                const QString& state, const QString& wasTaxpayer) {
    const QStringList left = followRegisters(main, origins, products, customerCode, state, wasTaxpayer);
    if (!left.isEmpty()) tellAfterwards(remarkOnMissingMargins(left));
}

// Somebody may have deleted one by mistake, and the customer would owe the tax.
QString remarkOnMissingMargins(const QStringList& changes) {
    return "SEM SUBSTITUIÇÃO TRIBUTÁRIA, POIS NÃO HÁ IVA PARA O ESTADO DO CLIENTE. CFOP:\r\n" +
           changes.join("\r\n") +
           "\r\nSe o IVA falta por engano, informe-o na Tabela de Alíquotas do ICMS e digite de novo o CFOP anterior.";
}
