#include "orders/saving/main_cfop.h"

#include "billing_tables/default_cfops.h"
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

constexpr const char *kAfterSubstitution = "5.405", *kWithheldElsewhere = "6.403";

// Codes under which other states buy what a customer at home buys under 5.405.
static bool mayBeSubstitutedAtHome(const QString& cfop) {
    return QStringList{"6.102", "6.404", "6.108", kWithheldElsewhere}.contains(cfop.left(5));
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

// Nothing is withheld of them, whatever the goods are: consumers buy them, or the company withholds nothing
// for other states.
static bool isWithoutSubstitution(const QString& cfop) {
    const QString code = cfop.left(5);
    return code == "6.107" || code == "6.108" || (code == "6.101" && !withholds("6.401")) ||
           (code == "6.102" && !withholds("6.403"));
}

QString typedOperation(const QString& main, const QString& origins, const TKTBPEMSERePRO& products) {
    const auto isNoted = [&](QChar letter) {
        return std::ranges::any_of(liveLines(products), [letter](const TTKTBPEMSERePRO& line) {
            return line.PEM_INFORMADOS.mid(int(ProposedOfProduct::Cfop), 1) == letter;
        });
    };
    if (originOf(origins, Brought::Cfop) != Origin::Typed) return main;
    if (mayBeSubstitutedAtHome(main) && isNoted(kMainSubstituted)) return kAfterSubstitution + main.mid(5);
    if (isWithoutSubstitution(main) && isNoted(kMainWithheld))
        return (isMade(*goodsOf(main)) ? "5.401" : "5.403") + main.mid(5);
    return main;
}

constexpr QStringView kLettersOfGoods = u"123B4B";  // in stored products

static std::optional<KindOfGoods> notedGoods(QChar letter) {
    if (letter == u'5') letter = u'4';  // of goods that came back in earlier versions
    const qsizetype place = kLettersOfGoods.lastIndexOf(letter);
    return place < 0 ? std::nullopt : std::optional(KindOfGoods(place));
}

static void noteGoods(TTKTBPEMSERePRO& line, const QString& cfop, KindOfGoods goods) {
    line.PEM_CODFISPEM = cfop;
    proposerOf(line, ProposedOfProduct::Cfop) = kLettersOfGoods[int(goods)];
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

// Nothing is withheld in a state of what has none there. Earlier versions haven't noted a document's state.
static bool hasMargin(const TTKTBPEMSERePRO& line, const QString& state) {
    const auto margin = ESTOQMAT.seek({line.PEM_CODMATPEM}) ? IDENTIFICA_IVAdoPRODUTO(state) : std::nullopt;
    return state.isEmpty() || (margin && margin->vtredSTRPERPEM_IVAdoST != 0);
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
         {KindOfGoods::MadeSubstituted, KindOfGoods::BoughtSubstituted, KindOfGoods::WithheldThere})
        if (isWithheld && isMade(kind) == isMade(goods) &&
            withholds((place == "2" ? "6" : "5") + codeOf(kSale, kind)))
            return kind;
    return goods;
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
    // What was bought has 5.405 at home where the office withholds none there.
    const bool isSoldAlike = isVariant || ((isMade(plain) || withholds("5.403")) &&
                                           soldAs(plain, line, main, state, true) == goods);
    return isForSubstitutes(main) && isForSubstitutes(own) && isSoldAlike ? plain : goods;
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

QString followedCfop(const QString& main, const QString& next, const TKTBPEMSERePRO& products,
                     bool isForAnother) {
    const auto hasMainOne = [&](const auto& line) { return isUnderMain(line, main); };
    const auto hasNextOne = [&](const auto& line) { return line.PEM_CODFISPEM == next; };
    const bool isFollowed =
        (isForAnother && isUsualSale(next)) || std::ranges::any_of(liveLines(products), hasMainOne) ||
        (std::ranges::any_of(products, hasMainOne) && std::ranges::none_of(liveLines(products), hasNextOne));
    return isFollowed ? main : QString();
}

static void takeMainCfop(TTKTBPEMSERePRO& line, const QString& main, const QString& former) {
    if (!line.PEM_CODFISPEM.isEmpty()) line.PEM_CODFISPEM = main;
    QChar& by = proposerOf(line, ProposedOfProduct::Cfop);
    // Whoever types 6.403 for a customer of whom nothing is withheld otherwise means it. So does who types 6.102
    // in place of 6.404.
    const bool isTyped =
        main.startsWith(kWithheldElsewhere)
            ? !isForSubstitutes(IDENTIFICACAOdoCFOPdoCLIENTE({}))
            : by != kMainSubstituted && former.startsWith("6.404") && main.startsWith("6.102");
    const bool wasWithheld =
        former.startsWith(kAfterSubstitution) || (former.startsWith("6.404") && !main.startsWith("6.404"));
    if (by == kMainSubstituted || (by != kOfQuote && wasWithheld))
        by = mayBeSubstitutedAtHome(main) && !isTyped ? kMainSubstituted : kUsual;
    else if (by == kMainWithheld || (by != kOfQuote && isForSubstitutes(former)))
        by = isWithoutSubstitution(main) ? kMainWithheld : kUsual;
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

void tellApartUnderMain(TKTBPEMSERePRO& products, const ChangedMain& change) {
    const auto& [customerCode, main, former, formerState, isForAnother] = change;
    const std::optional<KindOfGoods> goods = goodsOf(former);
    const auto wasUnderMain = [&](TTKTBPEMSERePRO& line) {
        return isUnderMain(line, former) && isOfMainCfop(proposerOf(line, ProposedOfProduct::Cfop));
    };
    const auto keepWhatItIs = [&](TTKTBPEMSERePRO& line) {
        noteGoods(line, former, isForSubstitutes(former) ? withoutSubstitution(*goods) : *goods);
    };
    if (!goods || !CONTACLI.seek({customerCode})) return;
    const QString state = DMCONTAS.TBCONTACLI.text("ESTADOCLI");
    if (areForOtherGoods(main, former))
        for (TTKTBPEMSERePRO& line : liveLines(products))
            if (wasUnderMain(line)) keepWhatItIs(line);
    // That of goods whose ICMS was withheld earlier, which have noted it.
    const bool isAsBefore = goods == KindOfGoods::Bought && main.startsWith(kAfterSubstitution);
    if (!isForSubstitutes(main) && !isAsBefore) return;
    if (isForSubstitutes(former) && state == formerState) return;  // it was withheld of all of them there
    const auto becomesMain = [&](TTKTBPEMSERePRO line) {
        followMainCfop(line, change);
        return isUnderMain(line, change.main);
    };
    QList<TTKTBPEMSERePRO*> others;
    bool isWithheldOfAny = false;  // some product has to have the main one
    for (TTKTBPEMSERePRO& line : liveLines(products)) {
        const QChar by = proposerOf(line, ProposedOfProduct::Cfop);
        const bool hasMain = wasUnderMain(line);
        if (isAsBefore ? by == kMainSubstituted : hasMargin(line, state))
            isWithheldOfAny |= hasMain || (by != kOfQuote && becomesMain(line));
        else if (hasMain)
            others << &line;
    }
    if (!isWithheldOfAny) return;
    for (TTKTBPEMSERePRO* line : others) keepWhatItIs(*line);
}

// What a product is for the current customer, who buys it or gives it back. Nothing is withheld of it if it `isFree`.
static KindOfGoods soldNext(KindOfGoods goods, const TTKTBPEMSERePRO& line, const QString& main,
                            bool isForAnother, bool isFree) {
    const QString& own = line.PEM_CODFISPEM;
    const bool isOfSale = QStringList{kSale, kSaleBack}.contains(operationOf(own));
    if (!isForAnother && takesSaleBack(main) && isOfSale) return *goodsOf(own);
    // Consumers elsewhere buy all like any others, unless somebody has typed 6.404 for this one.
    const bool isTypedForHim = !isForAnother && own.mid(1, 2) == ".4";
    if (destinationOfCfop(main) == "2" && customerIsNoTaxpayer() && !isTypedForHim)
        return withoutSubstitution(goods);
    // A repair, a gift or a loan doesn't tell what the next customer's state wants for what is sold beside it.
    const QString told =
        !isForAnother || operationOf(main) == kSale ? main : IDENTIFICACAOdoCFOPdoCLIENTE({});
    const bool isWithheld = !isFree && isForSubstitutes(told);
    return soldAs(goods, line, main, DMCONTAS.TBCONTACLI.text("ESTADOCLI"), isWithheld);
}

void followMainCfop(TTKTBPEMSERePRO& line, const ChangedMain& change) {
    const auto& [customerCode, main, former, formerState, isForAnother] = change;
    const bool isKnown = CONTACLI.seek({customerCode});
    QString& own = line.PEM_CODFISPEM;
    QChar& by = proposerOf(line, ProposedOfProduct::Cfop);
    const std::optional<KindOfGoods> noted = notedGoods(by);
    const QString lost = line.PEM_VARIANTE;
    if (own.isEmpty() || (own == former && by != kTyped && !noted && lost.isEmpty()))
        return takeMainCfop(line, main, former);
    if (!isKnown) return;

    // What it is. 6.404 holds for whom it was typed.
    std::optional<KindOfGoods> goods = noted ? noted : goodsUnder(own, line, former, formerState);
    const bool isVariant = own != former && own.left(5) == former.left(5);
    if (goods == KindOfGoods::WithheldThere && (!main.startsWith('6') || isForAnother))
        goods = KindOfGoods::WithheldHere;
    // What was typed beside the main operation keeps its own, though that was the main one, too, for a while.
    const bool isTypedBeside = by == kTyped && own == former,
               isWithMain = !isTypedBeside && (goesAlong(own, main, former) || isUnder(former, own, goods));
    // Who has typed 6.101 beside 6.401 for goods with a margin there knows that nothing is withheld of them.
    const bool isFree = !noted && goods && !isVariant && own[0] == main[0] && isForSubstitutes(former) &&
                        soldAs(*goods, line, former, formerState, true) != goodsOf(own);

    // Its codes beside the next main one. A variant may be registered for one of them only.
    const QString operation = main.left(1) + (isWithMain ? main : ownOperationBeside(main, own)).mid(1, 4);
    const auto sold =
        goods ? std::optional(soldNext(*goods, line, main, isForAnother, isFree)) : std::nullopt;
    const bool isTaxed = sold && sold == withoutSubstitution(*sold);
    QStringList codes{sold ? cfopOfGoods(operation, *sold) : operation};
    if (goods && goods == withoutSubstitution(*goods)) codes.append(cfopOfGoods(operation, *goods));
    if (isVariant) codes.append(main.left(5));
    const auto firstKnown = [&](const QString& letter) {
        for (const QString& code : codes) {
            const QString known = cfopBeside(main, code + letter);
            const bool isGeneral = known.mid(5) != letter;  // as others have abroad
            if (!known.isEmpty() && !(isGeneral && letter == lost) && !(isTaxed && isForWithheldGoods(known)))
                return known;
        }
        return QString();
    };
    // What isn't sold may only have the letter of the main one.
    const bool hasOwnLetter = own != former || isUsualSale(own),
               hasMainLetter = isWithMain && !isUsualSale(main) && own.mid(5) == former.mid(5);
    const QString letter = !lost.isEmpty() ? lost : hasOwnLetter ? own.mid(5) : QString();
    // Sold from a van or after a consignment, they have the variant that tells it.
    const QString variant = operation.left(1) + codeOf(operationOf(operation), KindOfGoods::Bought) + letter;
    const bool hasVariant = sold == KindOfGoods::WithheldHere && operationOf(operation) != kSale &&
                            !letter.isEmpty() && isForWithheldGoods(variant);
    QString next = hasVariant ? variant : lost.isEmpty() ? QString() : firstKnown(lost);
    if (next.isEmpty()) next = firstKnown(hasMainLetter ? main.mid(5) : own.mid(5));
    // A variant may be free of a tax that others owe. Returned goods have the taxes with which they left.
    // In other operations than a sale a letter may only tell that the ICMS was withheld earlier, as 5.405 does.
    const bool isToldByCode =
        goods == KindOfGoods::WithheldHere && operationOf(own) != kSale && operationOf(codes[0]) == kSale;
    if (next.isEmpty() && (!isUsualSale(own) || !isUsualSale(codes[0]) || isToldByCode))
        next = firstKnown({});
    // The office may have no other code for what isn't sold any more.
    if (next.isEmpty() && isTaxed && goesAlong(own, main, former)) next = main;
    // Where the main operation has no such variant, it stays what it was.
    const QString before = ownOperationBeside(main, own);
    if (next.isEmpty() && sold && operationOf(before) == kSale)
        next = cfopBeside(main, cfopOfGoods(before, *sold) + before.mid(5));
    if (next.isEmpty()) next = cfopBeside(main, before);
    if (!next.isEmpty()) own = next;
    line.PEM_VARIANTE = letter.size() == 1 && own.mid(5) != letter ? letter : QString();

    if (by == kOfQuote) return;
    const bool isMain =
        (isWithMain || former.isEmpty()) && own == main && goods != KindOfGoods::WithheldThere;
    if (goods && (isMain || goodsUnder(own, line, main, DMCONTAS.TBCONTACLI.text("ESTADOCLI")) != goods))
        by = kLettersOfGoods[int(*goods)];
    else
        by = isMain ? kUsual : kTyped;
}

// It can't be sold under that code: the company would withhold its ICMS, but the state has no margin for it.
static bool isWithoutMargin(const TTKTBPEMSERePRO& line, const QString& cfop) {
    return isForSubstitutes(cfop) && withholds(cfop) && ESTOQMAT.seek({line.PEM_CODMATPEM}) &&
           lacksMargin(line, {});
}

// A state may have given up the substitution of some goods, or of all, since they were sold there. Now they
// are sold like any others, also where it was typed.
static void leaveSubstitution(const QString& main, TKTBPEMSERePRO& products) {
    QStringList left;
    for (TTKTBPEMSERePRO& line : liveLines(products)) {
        const QString own = line.PEM_CODFISPEM.isEmpty() ? main : line.PEM_CODFISPEM;
        const KindOfGoods goods = withoutSubstitution(goodsOf(own).value_or(KindOfGoods::Bought));
        const QString next =
            isWithoutMargin(line, own) ? cfopBeside(own, cfopOfGoods(own, goods) + own.mid(5)) : QString();
        if (next.isEmpty()) continue;
        noteGoods(line, next, goods);
        left << QString("%1: DE %2 PARA %3").arg(line.PEM_CODMATPEM, own, next);
    }
    // Somebody may have deleted a margin by mistake, and the customer would owe the tax.
    if (!left.isEmpty())
        tellAfterwards(
            "SEM SUBSTITUIÇÃO TRIBUTÁRIA, POIS NÃO HÁ IVA PARA O ESTADO DO CLIENTE. CFOP:\r\n" +
            left.join("\r\n") +
            "\r\nSe o IVA falta por engano, informe-o na Tabela de Alíquotas do ICMS e digite de novo o CFOP anterior.");
}

QString mainCfopForAnother(const QString& cfop, const QString& origins, const QString& wasTaxpayer) {
    const Origin origin = originOf(origins, Brought::Cfop);
    const bool wasProposed = origin == Origin::Usual || origin == Origin::Register;
    const QString next = cfopAtCustomers(wasProposed ? IDENTIFICACAOdoCFOPdoCLIENTE(cfop) : cfop, true);
    const bool isExemptNoMore = wasTaxpayer == kExemptTaxpayer && kindOfTaxpayer() != kExemptTaxpayer;
    return isExemptNoMore ? cfopWithoutRelief(next) : next;
}

QString mainCfopWithMargin(const QString& cfop, const QString& former, const QString& formerState,
                           const TKTBPEMSERePRO& products) {
    const QString own = IDENTIFICACAOdoCFOPdoCLIENTE({}), state = CONTACLI.table.text("ESTADOCLI");
    const bool isPlainOne = isForSubstitutes(own) && isUsualSale(cfop) && cfop.mid(5) == own.mid(5) &&
                            goodsOf(cfop) == withoutSubstitution(*goodsOf(own));
    if (!isPlainOne) return cfop;
    const Position product(ESTOQMAT.table);
    bool isWithheld = false;
    for (const auto& line : liveLines(products)) {
        if (!isUnderMain(line, former)) continue;
        if (hasMargin(line, formerState)) return cfop;
        isWithheld |= hasMargin(line, state);
    }
    return isWithheld ? own : cfop;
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
QString mainCfopOfRegister(const QString& cfop, const QString& origins, const TKTBPEMSERePRO& products) {
    const QString today = isOfRegister(origins) ? IDENTIFICACAOdoCFOPdoCLIENTE(cfop) : QString();
    const auto areSome = [&](auto&& condition) {
        return std::ranges::any_of(liveLines(products), condition);
    };
    const bool isForOthers = !withholdsNoMore(cfop, today) &&
                             areSome([&](const auto& line) { return line.PEM_CODFISPEM == today; });
    const bool isForNone = !products.isEmpty() && !areSome([&](const auto& line) {
        const QString& own = line.PEM_CODFISPEM;
        return isSaleOfBuyer(own.isEmpty() ? cfop : own) && !isWithoutMargin(line, today);
    });
    const bool isOfOtherGoods = areForOtherGoods(today, cfop) && !isForSubstitutes(cfop);
    return !isForOthers && !isForNone && !isOfOtherGoods && isSaleOfBuyer(today) && isSaleOfBuyer(cfop)
               ? today
               : cfopAtCustomers(cfop, false);
}

// Earlier versions have noted in the products alone that their customer was exempt.
static bool hadRelief(const TKTBPEMSERePRO& products) {
    return std::ranges::any_of(liveLines(products),
                               [](const auto& line) { return line.PEM_VALZICMPEM != 0; });
}

void renewCfops(QString& main, const QString& origins, TKTBPEMSERePRO& products, const QString& customerCode,
                const QString& state, const QString& wasTaxpayer) {
    if (main.isEmpty() || !CONTACLI.seek({customerCode})) return;
    const QString was = wasTaxpayer != "N" && hadRelief(products) ? kExemptTaxpayer : wasTaxpayer;
    const bool hasChanged = hasMovedFrom(state) || hasChangedAsTaxpayer(was);
    const QString former = main;
    const bool wasUsed =
        std::ranges::any_of(liveLines(products), [&](const auto& line) { return isUnderMain(line, former); });
    if (!hasChanged) leaveSubstitution(main, products);
    main = hasChanged
               ? mainCfopWithMargin(mainCfopForAnother(typedOperation(main, origins, products), origins, was),
                                    former, state, products)
               : mainCfopOfRegister(main, origins, products);
    if (main != former || hasChanged) {
        const ChangedMain change{customerCode, main, former, state, hasChanged};
        tellApartUnderMain(products, change);
        for (TTKTBPEMSERePRO& line : products) followMainCfop(line, change);
    }
    if (wasUsed) main = mainCfopOfItems(main, products);  // all may have got codes of their own
}
