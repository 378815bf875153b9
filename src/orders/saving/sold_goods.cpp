#include "orders/saving/sold_goods.h"

#include "billing_tables/default_cfops.h"
#include "framework/codes/fiscal/tax_situations.h"
#include "framework/tables/records.h"
#include "orders/calculation/order_values.h"
#include "orders/saving/order_checks.h"
#include "orders/saving/waiting_orders.h"
#include "parties/customers.h"
#include "products/catalogue/products.h"
#include "products/fiscal/cfop.h"
#include "products/fiscal/cfop_destination.h"
#include "products/fiscal/icms_rates.h"
#include "products/fiscal/icms_situations.h"
#include "products/fiscal/simples_situations.h"

bool withholds(const QString& cfop) {
    const auto record = cursorByKey(DMLIVROS.TBLIVROFIS);
    return record->seek(cfop) && (currentRegime() == "1" ? VERIFICAseCSOSN_COM_ST(record->text("CSOSNFIS"))
                                                         : VERIFICAseICMS_COM_ST(record->text("CSTICMFIS")));
}

bool isExempt(const QString& cfop) {
    const auto record = cursorByKey(DMLIVROS.TBLIVROFIS);
    return record->seek(cfop) &&
           (currentRegime() == "1" ? QStringList{"300", "400"}.contains(record->text("CSOSNFIS"))
                                   : CST_ICMS_TIPOdaTRIBUTACAO(record->text("CSTICMFIS")) == "Isento");
}

bool owesLess(const QString& cfop, const QString& than) {
    const auto reliefOf = [](const QString& code) {
        const auto record = cursorByKey(DMLIVROS.TBLIVROFIS);
        const bool isReduced =
            record->seek(code) && VERIFICAseICMS_COM_REDUCAO_BASE(record->text("CSTICMFIS"));
        return isExempt(code) ? 2 : isReduced ? 1 : 0;
    };
    return reliefOf(cfop) > reliefOf(than);
}

bool isReliefOfBuyer(const QString& cfop) {
    const auto record = cursorByKey(DMLIVROS.TBLIVROFIS);
    return record->seek(cfop) &&
           (record->text("CSTICMFIS").endsWith("51") || record->text("CSTIPIFIS") == "55");
}

// The same code, with each letter and without one, where that fits.
static QStringList codesBeside(const QString& cfop, const std::function<bool(const Cursor&)>& fits) {
    const auto record = cursorByKey(DMLIVROS.TBLIVROFIS);
    const QString plain = cfop.left(5);
    QStringList codes;
    for (bool found = record->seekPrefix(plain); found && record->text("CODIGOFIS").startsWith(plain);
         found = record->next())
        if (fits(*record)) codes << record->text("CODIGOFIS");
    return codes;
}

QString withoutLetter(const QString& cfop) {
    const QString plain = cfop.left(5);
    const auto record = cursorByKey(DMLIVROS.TBLIVROFIS);
    const auto originOf = [](const Cursor& code) { return code.text("CSTICMFIS").left(1); };
    const QString origin = record->seek(cfop) ? originOf(*record) : QString();
    const QStringList others = codesBeside(cfop, [&](const Cursor& other) {
        return other.text("CODIGOFIS") != cfop && originOf(other) == origin;
    });
    return cfop != plain && others.size() == 1 ? others.first() : plain;
}

bool isForWithheldGoods(const QString& cfop) {
    const bool isBilledBefore = IDENTIFICAseCFOPdeFATURAMENTO_ANTECIPADO(cfop);
    const auto record = cursorByKey(DMLIVROS.TBLIVROFIS);
    return record->seek(isBilledBefore ? cfop.left(1) + ".117" + cfop.mid(5) : cfop) &&
           wasWithheldEarlier(currentRegime(), record->text("CSTICMFIS"), record->text("CSOSNFIS"));
}

bool isForSubstitutes(const QString& main) {
    return QStringList{".401", ".403"}.contains(main.mid(1, 4));
}

bool isWithheldByLetter(const QString& cfop) {
    return withholds(cfop) && !isForSubstitutes(cfop) && !withholds(cfop.left(5));
}

bool hasMargin(const TTKTBPEMSERePRO& line) {
    const QString state = DMCONTAS.TBCONTACLI.text("ESTADOCLI");
    if (state.isEmpty() || line.PEM_CODMATPEM.isEmpty()) return true;
    const auto margin = ESTOQMAT.seek({line.PEM_CODMATPEM}) ? IDENTIFICA_IVAdoPRODUTO(state) : std::nullopt;
    return margin && margin->vtredSTRPERPEM_IVAdoST != 0;
}

bool isWithoutMargin(const TTKTBPEMSERePRO& line, const QString& cfop) {
    return isForSubstitutes(cfop) && withholds(cfop) && ESTOQMAT.seek({line.PEM_CODMATPEM}) &&
           lacksMargin(line, {});
}

bool owesIpi(const QString& cfop) {
    const auto record = cursorByKey(DMLIVROS.TBLIVROFIS);
    return record->seek(cfop) &&
           TmanCST_IPI().CST_IPI_TRADUZ_CODIGO(record->text("CSTIPIFIS"), 4) == "Tributado";
}

bool lacksIpi(const TTKTBPEMSERePRO& line, const QString& cfop) {
    const std::optional<KindOfGoods> goods = goodsOf(cfop);
    return goods && isMade(*goods) && owesIpi(cfop) && IDENTIFICA_ALIQUOTAdoIPI(line.PEM_CODMATPEM) == 0;
}

QString cfopForIpiOf(const QString& product, const QString& cfop) {
    const auto record = cursorByKey(DMLIVROS.TBLIVROFIS);
    const QString owed = "50", atZero = "51", atHome = LEITURA_CFOPdaINSTALACAO(KCODFISPEDD).left(5);
    const bool owes = IDENTIFICA_ALIQUOTAdoIPI(product) != 0;
    if (!record->seek(cfop) || record->text("CSTIPIFIS") != (owes ? atZero : owed) ||
        ABREFLAG(flg15PCLIISEIPI) == "S")
        return cfop;
    const QStringList others = codesBeside(
        cfop, [&](const Cursor& other) { return other.text("CSTIPIFIS") == (owes ? owed : atZero); });
    const auto otherTaxes = [&](const QString& code) {
        return record->seek(code) ? record->text("CSTICMFIS") + record->text("CSTPISFIS") : QString();
    };
    QStringList fitting, owing;
    for (const QString& other : others) {
        const QString there = otherTaxes(atHome + other.mid(5));
        if (otherTaxes(other) == otherTaxes(cfop) &&
            (there.isEmpty() || there == otherTaxes(atHome + cfop.mid(5))))
            fitting << other;
        // Beside food that bears no PIS either, chocolate has a code that differs in both.
        if (owes && otherTaxes(other).left(3) == otherTaxes(cfop).left(3)) owing << other;
    }
    if (fitting.isEmpty()) fitting = owing;
    return fitting.size() == 1 ? fitting.first() : cfop;
}

QString cfopOfImports(const QString& product, const QString& cfop) {
    const double ownRate = ESTOQMAT.seek({product}) ? ESTOQMAT.table.number("ALIQIPIMAT") : 0;
    if (ownRate == 0 || standsForZero(ownRate) || ABREFLAG(flg15PCLIISEIPI) == "S") return cfop;
    const auto isImported = [](const Cursor& code) {
        return isImportedOrigin(code.text("CSTICMFIS").left(1));
    };
    const auto record = cursorByKey(DMLIVROS.TBLIVROFIS);
    if (!record->seek(cfop) || record->text("CSTIPIFIS") != "53" || isImported(*record)) return cfop;
    const QStringList others = codesBeside(
        cfop, [&](const Cursor& other) { return isImported(other) && other.text("CSTIPIFIS") == "50"; });
    return others.size() == 1 ? others.first() : cfop;
}

KindOfGoods withoutSubstitution(KindOfGoods goods) {
    return isMade(goods) ? KindOfGoods::Made : KindOfGoods::Bought;
}

KindOfGoods soldAs(KindOfGoods goods, const TTKTBPEMSERePRO& line, const QString& main, bool isWithheld) {
    const QString place = destinationOfCfop(main);
    const KindOfGoods plain = withoutSubstitution(goods);
    if (isWithoutMargin(line, "5" + codeOf(kSale, goods))) return plain;
    if (place == "2" ? goods == KindOfGoods::WithheldThere : goods != plain) return goods;
    if (!hasMargin(line)) return goods == KindOfGoods::WithheldHere && !withholds("6.404") ? goods : plain;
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

// Those for goods of the same origin as under `main`: others are for imported ones.
static QStringList variantsOf(const QString& cfop, const QString& main,
                              const std::function<bool(const QString&)>& isMeant) {
    const auto record = cursorByKey(DMLIVROS.TBLIVROFIS);
    const QString origin = record->seek(main) ? record->text("CSTICMFIS").left(1) : QString();
    return codesBeside(cfop, [&](const Cursor& other) {
        return other.text("CSTICMFIS").startsWith(origin) && isMeant(other.text("CODIGOFIS"));
    });
}

QString variantFor(const QString& main, KindOfGoods goods, const QString& letter) {
    const KindOfGoods plain = withoutSubstitution(goods);
    if (goods == plain || operationOf(main) == kSale) return {};
    const QString code = main.left(1) + codeOf(operationOf(main), plain) + letter;
    const auto tells = [&](const QString& cfop) {
        return goods == KindOfGoods::WithheldHere ? isForWithheldGoods(cfop) : withholds(cfop);
    };
    if (!letter.isEmpty()) return tells(code) ? code : QString();
    const QString own = codeOf(operationOf(main), goods);
    const bool hasNoCode = own.isEmpty() || own == codeOf(operationOf(main), plain);
    return hasNoCode ? variantsOf(code, main, tells).value(0) : QString();
}

QStringList variantsWithSubstitution(const TTKTBPEMSERePRO& line, const QString& cfop) {
    const QString own = IDENTIFICACAOdoCFOPdoCLIENTE({});
    // Who has typed a letter has said what the goods are.
    const bool isPlain = cfop.size() == 5 && cfop.left(1) == own.left(1) && operationOf(cfop) != kSale;
    if (!isForSubstitutes(own) || !isPlain || withholds(cfop) || isForWithheldGoods(cfop) || isExempt(cfop) ||
        !hasMargin(line))
        return {};
    QStringList variants = variantsOf(cfop, cfop, withholds);
    for (QString& variant : variants) variant = cfopForIpiOf(line.PEM_CODMATPEM, variant);
    variants.removeDuplicates();
    return variants;
}

std::optional<KindOfGoods> goodsUnder(const QString& own, const QString& main) {
    const bool isPlainSale = isUsualSale(own) && own.mid(5).isEmpty();
    if (!isPlainSale && isForWithheldGoods(own)) return KindOfGoods::WithheldHere;
    const std::optional<KindOfGoods> goods = goodsOf(own);
    if (!goods) return goods;
    // Transfers and returns have one code for both.
    if (goods == KindOfGoods::WithheldHere && withholds(own)) return KindOfGoods::BoughtSubstituted;
    const KindOfGoods plain = withoutSubstitution(*goods);
    if (!isForSubstitutes(main) || !isForSubstitutes(own)) return goods;
    // What was bought has 5.405 at home where the office withholds none there.
    return own.left(5) == main.left(5) || isMade(plain) || withholds("5.403") ? plain
                                                                              : KindOfGoods::WithheldHere;
}
