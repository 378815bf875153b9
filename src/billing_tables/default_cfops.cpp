#include "billing_tables/default_cfops.h"

#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "parties/customers.h"
#include "parties/places/free_trade_zones.h"
#include "products/fiscal/cfop.h"
#include "products/fiscal/cfop_destination.h"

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

// Abroad, neither consumers nor goods under substitution have codes of their own, nor gifts or repairs.
static QString generalCodeAbroad(const QString& cfop, const QString& place) {
    const OpenTables opened(DMLIVROS.TBLIVROFIS);
    const auto record = opened ? cursorByKey(DMLIVROS.TBLIVROFIS) : nullptr;
    const bool isKnown = record && record->seek(cfop);  // or it may be another company's
    if (place == "7" && (!isKnown || record->text("MATBASFFIS") == "+"))
        return IDENTIFICAseCFOPdeINDUSTRIALIZACAO(cfop) ? "7.101" : "7.102";
    return isKnown && record->text("OPERAFIS") == "O" ? place + ".949" : QString();
}

// The same operation to another place, which is the first digit. Empty when the register has no code for it.
// What was made here and goes abroad through others is exported under 7.101 by ourselves: 7.501 is theirs.
static QString namesakeOfCfop(const QString& cfop, const QString& place) {
    static const QMap<QString, QString> otherwiseNumbered = {{"5.405", "6.404"}, {"6.404", "5.405"},
                                                             {"6.107", "5.101"}, {"6.108", "5.102"},
                                                             {"5.501", "7.101"}, {"6.501", "7.101"}};
    const QString other = otherwiseNumbered.value(cfop.left(5));
    const QString code = (other.left(1) == place ? other : place + cfop.mid(1, 4)) + cfop.mid(5);
    if (isRegistered(code)) return code;
    const QString general = destinationOfCfop(place) == "3" ? generalCodeAbroad(cfop, place) : QString();
    return isRegistered(general) ? general : QString();
}

static bool turnsRound(const QString& cfop, const QString& main) {
    return (cfop < "5") != (main < "5");
}

const KindOfGoods* kindOfGoods(const QString& cfop) {
    for (const KindOfGoods& kind : kKindsOfGoods)
        if (cfop.size() >= 5 && QString(kind.codes).contains(cfop.mid(1, 4))) return &kind;
    return nullptr;
}

// Goods that are sold, and the same ones when they come back, at home.
static QString soldOrReturned(const QString& cfop, const QString& main) {
    const KindOfGoods* const kind = kindOfGoods(cfop);
    const bool isReturn = IDENTIFICAseCFOPdeDEVOLUCAO(main),
               wasReturn = kind && QString(kind->returned).endsWith(cfop.mid(1, 4));
    if (!kind || isReturn == wasReturn) return cfop;
    if (isReturn) return kind->returned + cfop.mid(5);
    const bool isSold = turnsRound(cfop, main) || RECUPERA_TIPO_OPERACAO(main) == "V";
    return isSold ? kind->atHome + cfop.mid(5) : cfop;
}

// What was lent, consigned or sent to be worked on comes back under another code, and so does what others have
// left here. With the first one it would change its owner.
static QString lentOrReturned(const QString& cfop, const QString& main) {
    static constexpr std::pair<const char*, const char*> kReturns[] = {
        {".901", ".902"}, {".905", ".906"}, {".908", ".909"}, {".912", ".913"},
        {".915", ".916"}, {".917", ".918"}, {".920", ".921"}, {".924", ".925"}};
    if (!turnsRound(cfop, main)) return cfop;
    const QString kind = cfop.mid(1, 4);
    for (const auto& [lent, returned] : kReturns)
        if (kind == lent || kind == returned)
            return cfop.left(1) + (kind == lent ? returned : lent) + cfop.mid(5);
    return cfop;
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
    return namesakeOfCfop(cfop, QString::number(place.toInt() + (isEntry ? 0 : 4)));
}

// What is sold to other states' consumers has codes of its own, also for each variant. For the current customer.
// `former` is what the operation had at home: goods bought with substitution owe their ICMS once more there.
static QString codeForBuyer(const QString& cfop, const QString& former) {
    static const QMap<QString, QString> ofConsumers = {{"6.101", "6.107"}, {"6.102", "6.108"}};
    const bool isConsumer = customerIsNoTaxpayer(),
               isTaxedAnew = isConsumer && former.startsWith("5.405") && cfop.startsWith("6.404");
    const QString code = isTaxedAnew ? "6.102" : cfop.left(5),
                  right = isConsumer ? ofConsumers.value(code) : ofConsumers.key(code),
                  own = right + cfop.mid(5);
    return !right.isEmpty() && isRegistered(own) ? own : cfop;
}

QString ownCfopOf(const Cursor& customer) {
    return codeForPlace(customer, customer.text("CODFISCLI").trimmed(), true);
}

// Free trade zones have codes of their own, under which goods are free of ICMS: what was to go there, now
// that it goes to the current customer.
static QString codeOutsideZones(const QString& cfop) {
    static const QMap<QString, QString> ofZones = {
        {"5.109", "5.101"}, {"5.110", "5.102"}, {"6.109", "6.101"}, {"6.110", "6.102"}};
    const QString usual = ofZones.value(cfop.left(5)), code = usual + cfop.mid(5);
    if (usual.isEmpty() || !isRegistered(code)) return cfop;
    const Table& customer = DMCONTAS.TBCONTACLI;
    const bool goesThere =
        VERIFICAseMUNICIPIOdeZONA_FRANCA(customer.text("CIDADECLI"), customer.text("ESTADOCLI")) ||
        ownCfopOf(customer) == cfop;
    return goesThere ? cfop : code;
}

QString IDENTIFICACAOdoCFOPdoCLIENTE(const QString& otherwise) {
    const Table& customer = DMCONTAS.TBCONTACLI;
    if (const QString own = ownCfopOf(customer); !own.isEmpty()) return own;
    const QString usual = LEITURA_CFOPdaINSTALACAO(isInState(customer) ? KCODFISPEDD : KCODFISPEDF);
    const QString& operation = TznOBRVCL::ISSTREMPTY(usual) ? otherwise : usual;
    return codeForBuyer(codeForPlace(customer, operation, false), operation);
}

// Goods whose ICMS was withheld earlier have 6.404 elsewhere, unless the company withholds it for the customer's state.
static QString codeOfWithheld(const QString& cfop) {
    if (!cfop.startsWith("5.405") || customerIsNoTaxpayer()) return {};
    const QString usual = IDENTIFICACAOdoCFOPdoCLIENTE(cfop);
    return usual.startsWith("6.403") ? usual : QString();
}

QString cfopAtCustomers(const QString& cfop, bool wasAnothers) {
    if (const QString withheld = wasAnothers ? codeOfWithheld(cfop) : QString(); !withheld.isEmpty())
        return withheld;
    const QString operation = wasAnothers ? codeOutsideZones(cfop) : cfop,
                  code = codeForPlace(DMCONTAS.TBCONTACLI, operation, true);
    return code.isEmpty() || (code == operation && !wasAnothers) ? operation : codeForBuyer(code, operation);
}

QString cfopBeside(const QString& main, const QString& cfop) {
    const QString operation = lentOrReturned(soldOrReturned(codeOutsideZones(cfop), main), main);
    QString namesake = namesakeOfCfop(operation, main.left(1));
    // Returned goods have the taxes with which they left, so a variant of that needs no return of its own.
    if (namesake.isEmpty() && (turnsRound(cfop, main) || IDENTIFICAseCFOPdeDEVOLUCAO(operation.left(5))))
        namesake = namesakeOfCfop(operation.left(5), main.left(1));
    return namesake.isEmpty() ? cfop : codeForBuyer(namesake, operation);
}

QString OperationOfCustomers::follow(const QString& cfop) {
    if (cfop != m_followed) m_typed = cfop;
    return m_followed = cfopAtCustomers(m_typed, true);
}
