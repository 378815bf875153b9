#include "billing_tables/default_cfops.h"

#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "parties/customers.h"
#include "parties/places/free_trade_zones.h"
#include "products/fiscal/cfop.h"
#include "products/fiscal/cfop_destination.h"
#include "products/fiscal/icms_situations.h"

QString LEITURA_CFOPdaINSTALACAO(TflgCODFISINS which) {
    return ABREFLAG(which);
}

bool ATUALIZA_CFOP_ARQUIVO(TflgCODFISINS which, const QString& cfop) {
    return GRAVAFLAG(which, cfop);
}

static bool isInState(const Cursor& customer) {
    return customer.text("ESTADOCLI") == DMARQUIVOS.TBEMPREINS.text("ESTADOINS");
}

static bool isRegistered(const QString& cfop) {
    const OpenTables opened(DMLIVROS.TBLIVROFIS);
    return opened && cursorByKey(DMLIVROS.TBLIVROFIS)->seek(cfop);
}

static QString atHome(const QString& place, const QString& code) {
    return (place < "5" ? "1" : "5") + code;
}

// Abroad, neither consumers nor goods under substitution have codes of their own, nor gifts or repairs.
static QString generalCodeAbroad(const QString& cfop, const QString& place) {
    const OpenTables opened(DMLIVROS.TBLIVROFIS);
    const auto record = opened ? cursorByKey(DMLIVROS.TBLIVROFIS) : nullptr;
    const bool isKnown =  // or it may be another company's
        record &&
        (record->seek(cfop) || record->seek(cfop.left(5)) || record->seek(atHome(place, cfop.mid(1, 4))));
    if (place == "7" && (!isKnown || record->text("MATBASFFIS") == "+"))
        return IDENTIFICAseCFOPdeINDUSTRIALIZACAO(cfop) ? "7.101" : "7.102";
    return isKnown && record->text("OPERAFIS") == "O" ? place + ".949" : QString();
}

// The same operation to another place, which is the first digit. Empty when the register has no code for it.
// What was made here and goes abroad through others is exported under 7.101 by ourselves: 7.501 is theirs.
// Exports from a lot, or of what was made of untaxed material, are sales like any others at home.
static QString namesakeOfCfop(const QString& cfop, const QString& place) {
    static const QMap<QString, QString> otherwiseNumbered = {{"5.405", "6.404"}, {"6.404", "5.405"},
                                                             {"6.107", "5.101"}, {"6.108", "5.102"},
                                                             {"5.501", "7.101"}, {"6.501", "7.101"}};
    const QString other = otherwiseNumbered.value(cfop.left(5));
    const bool isSpecialExport = QStringList{"7.127", "7.504"}.contains(cfop.left(5)) && place != "7";
    const QString code =
        (other.left(1) == place ? other : place + (isSpecialExport ? ".101" : cfop.mid(1, 4))) + cfop.mid(5);
    if (isRegistered(code)) return code;
    const QString general = destinationOfCfop(place) == "3" ? generalCodeAbroad(cfop, place) : QString();
    return isRegistered(general) ? general : QString();
}

// One that the office doesn't use has none.
static QString icmsSituationOf(const QString& cfop) {
    const OpenTables opened(DMLIVROS.TBLIVROFIS);
    const auto record = opened ? cursorByKey(DMLIVROS.TBLIVROFIS) : nullptr;
    return record && record->seek(cfop) ? record->text("CSTICMFIS") : QString();
}

// The register comes with codes that the office may never use: it sells the same goods under another one there.
// A company may withhold the ICMS for other states only, or only at home.
static KindOfGoods kindInUse(const QString& main, KindOfGoods goods) {
    const auto codeFor = [&main](KindOfGoods kind) {
        return namesakeOfCfop("5" + codeOf(kSale, kind), main.left(1));
    };
    const auto isUsed = [&](KindOfGoods kind) { return !icmsSituationOf(codeFor(kind)).isEmpty(); };
    if (goods <= KindOfGoods::Bought || codeFor(goods).isEmpty() || isUsed(goods)) return goods;
    if (!isMade(goods) && main.startsWith('5'))
        for (KindOfGoods other : {KindOfGoods::WithheldHere, KindOfGoods::BoughtSubstituted})
            if (isUsed(other)) return other;
    return isMade(goods) ? KindOfGoods::Made : KindOfGoods::Bought;
}

// A variant may be the only one that it uses.
static KindOfGoods goodsInUse(const QString& cfop) {
    const KindOfGoods goods = *goodsOf(cfop);
    return icmsSituationOf(cfop).isEmpty() ? kindInUse(cfop, goods) : goods;
}
static bool sellsUnder(const QString& cfop) {
    return operationOf(cfop) != kSale || goodsInUse(cfop) == goodsOf(cfop);
}

QString cfopOfGoods(const QString& main, KindOfGoods goods) {
    if (!takesSaleBack(main)) goods = kindInUse(main, goods);
    const QString operation = operationOf(main),
                  usual = codeOf(takesSaleBack(main) ? kSaleBack : kSale, goods),
                  plain = codeOf(operation, isMade(goods) ? KindOfGoods::Made : KindOfGoods::Bought);
    // Work on the customer's own material, fuel and a used machine have codes that tell nothing of what is
    // sold beside them.
    const bool isOfItself = operation == main.mid(1, 4) && RECUPERA_TIPO_OPERACAO(main) == "V" &&
                            !IDENTIFICAseCFOPdeVENDAsemREMESSA(main);
    if (isOfItself) return atHome(main, usual);
    // Where the others owe no ICMS, as what is to be exported, it would be the only one that does. An earlier
    // seller has paid it also for a free trade zone at home.
    const bool isPaidHere = goods == KindOfGoods::WithheldHere && destinationOfCfop(main) == "1" &&
                            QStringList{kSaleToZones, reverseOf(kSaleToZones)}.contains(operation),
               isSale = (takesSaleBack(main) || !isFree(main)) &&
                        (isPaidHere || CST_ICMS_TIPOdaTRIBUTACAO(icmsSituationOf(main)) == "Tributado");
    for (const QString& code : {codeOf(operation, goods), isSale ? usual : plain})
        if (code == usual || (!code.isEmpty() && !icmsSituationOf(main.left(1) + code).isEmpty()))
            return atHome(main, code);
    return atHome(main, main.mid(1, 4));
}

// For the current customer. A variant may be registered for other states' consumers alone.
static QString saleElsewhere(const QString& cfop, const QString& place) {
    const QString namesake = namesakeOfCfop(cfop, place);
    if (!namesake.isEmpty() || place != "6" || operationOf(cfop) != kSale || !customerIsNoTaxpayer())
        return namesake;
    const QString own = (isMade(*goodsOf(cfop)) ? "6.107" : "6.108") + cfop.mid(5);
    return isRegistered(own) ? own : QString();
}

// Companies of several states may have a customer in common, and customers move: what is sold to another
// state, or abroad, has the code of there. Who comes from abroad may have a code of his own for what he takes
// over the counter.
static QString codeForPlace(const Cursor& customer, const QString& cfop, bool isOwn) {
    const QString state = customer.text("ESTADOCLI"), destination = destinationOfCfop(cfop);
    const bool isAbroad = state == "EX";
    const QString place = isAbroad ? "3" : isInState(customer) ? "1" : "2";
    if (state.isEmpty() || destination == "X" || destination == place ||
        (isAbroad && isOwn && destination == "1"))
        return cfop;
    const bool isEntry = cfop < "5";
    return saleElsewhere(cfop, QString::number(place.toInt() + (isEntry ? 0 : 4)));
}

// What is sold to other states' consumers has codes of its own, also for each variant. For the current
// customer. Nothing is withheld of what they buy, and they owe the ICMS also where it was withheld earlier,
// unless such a code is what he `keeps`.
static QString codeForBuyer(const QString& cfop, const QString& keeps) {
    if (cfop < "5" || operationOf(cfop) != kSale) return cfop;
    const KindOfGoods goods = goodsInUse(cfop);
    const bool isPlain = goods <= KindOfGoods::Bought,
               isConsumer = cfop.startsWith('6') && customerIsNoTaxpayer() && (isPlain || cfop != keeps);
    const QString code = isConsumer ? (isMade(goods) ? ".107" : ".108") : codeOf(kSale, goods),
                  own = cfop.left(1) + code + cfop.mid(5);
    return isRegistered(own) ? own : cfop;
}

QString ownCfopOf(const Cursor& customer) {
    const QString own = customer.text("CODFISCLI").trimmed(), code = codeForPlace(customer, own, true);
    // Another company with the same customers may withhold the ICMS where this one never does.
    if (code == own) return codeForBuyer(own, own);
    // A branch elsewhere sells to him free of ICMS, and this company from within his free trade zone.
    if (operationOf(code) == kSaleToZones && isInZoneOfCompany()) return {};
    // What was withheld for his former state doesn't tell that all he buys here was under substitution before.
    return sellsUnder(code) ? codeForBuyer(code, {}) : QString();
}

// Their relief is for shops and factories, and not for what is sold within the company's own zone.
static bool buysForAnotherZone(const Cursor& customer) {
    return VERIFICAseMUNICIPIOdeZONA_FRANCA(customer.text("CIDADECLI"), customer.text("ESTADOCLI")) &&
           !customerIsNoTaxpayer() && !isInZoneOfCompany();
}

QString cfopWithoutRelief(const QString& cfop) {
    if (operationOf(cfop) != kSaleToZones || cfop < "5") return cfop;
    const QString code = cfop.left(1) + codeOf(kSale, *goodsOf(cfop)) + cfop.mid(5);
    return isRegistered(code) ? code : cfop;
}

// What was to go to a free trade zone, now that it goes to the current customer.
static QString codeOutsideZones(const QString& cfop) {
    const Table& customer = DMCONTAS.TBCONTACLI;
    const bool goesThere = buysForAnotherZone(customer) || ownCfopOf(customer) == cfop;
    return goesThere ? cfop : cfopWithoutRelief(cfop);
}

QString IDENTIFICACAOdoCFOPdoCLIENTE(const QString& otherwise) {
    const Table& customer = DMCONTAS.TBCONTACLI;
    if (const QString own = ownCfopOf(customer); !own.isEmpty()) return own;
    const QString usual = LEITURA_CFOPdaINSTALACAO(isInState(customer) ? KCODFISPEDD : KCODFISPEDF);
    return codeForBuyer(codeForPlace(customer, TznOBRVCL::ISSTREMPTY(usual) ? otherwise : usual, false), {});
}

QString cfopAtCustomers(const QString& cfop, bool wasAnothers) {
    const QString operation = wasAnothers ? codeOutsideZones(cfop) : cfop,
                  code = codeForPlace(DMCONTAS.TBCONTACLI, operation, !wasAnothers);
    if (code.isEmpty() || (code == operation && !wasAnothers)) return operation;
    return codeForBuyer(code, ownCfopOf(DMCONTAS.TBCONTACLI));
}

QString cfopBeside(const QString& main, const QString& cfop) {
    const QString namesake = saleElsewhere(cfop, main.left(1));
    return namesake.isEmpty() ? QString() : codeForBuyer(namesake, namesake);
}

QString ownOperationBeside(const QString& main, const QString& cfop) {
    const QString code = codeOutsideZones(cfop);
    if ((code < "5") == (main < "5")) return code;
    const QString operation = reverseOf(operationOf(code));
    const KindOfGoods goods = goodsOf(code).value_or(KindOfGoods::Bought);
    return atHome(main, codeOf(operation, goods)) + code.mid(5);
}
