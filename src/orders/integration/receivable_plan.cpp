#include "orders/integration/receivable_plan.h"

#include "billing_tables/billing_parameters.h"
#include "billing_tables/payment_conditions.h"
#include "finance/commitments/commitment_deletion.h"
#include "finance/commitments/commitment_tables.h"
#include "framework/codes/fiscal/invoice_numbers.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/tables/upkeep/history_cleanup.h"
#include "framework/text/conversions.h"
#include "orders/calculation/amounts.h"
#include "orders/integration/quote_link.h"
#include "orders/record/order_stages.h"
#include "orders/record/order_store.h"
#include "orders/saving/proposals.h"
#include "platform/tables/steady_records.h"

using TznOBRVCL::INTtoSTR_ZEROS;

namespace {

constexpr int kWidthOfReference = 15, kWidthOfTypedStem = 12, kMostUnderTyped = 99;

QString positionOf(const TmanFATURPED& order, int instalment) {
    return INTtoSTR_ZEROS(order.campTOTPARCPED, 2) + "/" + INTtoSTR_ZEROS(instalment, 2);
}

QString typedReference(const QString& typed, int instalment) {
    return typed.left(kWidthOfTypedStem) + "-" + INTtoSTR_ZEROS(instalment, 2);
}

// What is left of the only instalment can't have the reference under which a part of it was paid.
QString usualReference(const TmanFATURPED& order, int instalment) {
    const QString& typed = order.campPREREFEPED;
    return !typed.isEmpty() && order.KTBFATURA[instalment - 1].PAR_VALADIPAR != 0
               ? typedReference(typed, instalment)
               : PEDIDO_GERA_REFERENCIAdoCOMPROMISSO(order, instalment);
}

QString referenceByOrder(const TmanFATURPED& order, int instalment) {
    const QString number = "P" + INTtoSTR_ZEROS(order.campNUMEROPED, 7);
    return order.campTOTPARCPED <= 1 ? number : number + "-" + positionOf(order, instalment);
}

// Companies number their orders apart.
QString referenceByCompany(const TmanFATURPED& order, int instalment) {
    const QString number =
        "P" + znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO + INTtoSTR_ZEROS(order.campNUMEROPED, 7);
    return order.campTOTPARCPED <= 1 ? number : number + positionOf(order, instalment);
}

// Those of the customer that have a typed reference, with their records.
void forEachOtherOrder(const StoredOrder& order, const std::function<void(const Cursor& other)>& visit) {
    for (const TcadARQUIVO table : {cadFATURPED, cadFATURHPE}) {
        if (!tableOfOrders(table).isOpen()) continue;
        const auto other = cursorByCustomer(table);
        const SteadyRecords steady(*other);
        for (bool found = other->seek(order.campCODCLIPED);
             found && other->text("CODCLIPED") == order.campCODCLIPED; found = other->next())
            if (other->integer("NUMEROPED") != order.campNUMEROPED && !other->isEmpty("PREREFEPED") &&
                !isCancelledSituation(other->text("SITUAPED")))
                visit(*other);
    }
}

void forEachInstalmentOfOthers(
    const StoredOrder& order,
    const std::function<void(const Cursor& other, const Cursor& instalment)>& visit) {
    const auto instalment = cursorByKey(DMFATURA.TBFATURPAR);
    const SteadyRecords steady(*instalment);
    forEachOtherOrder(order, [&](const Cursor& other) {
        const int number = other.integer("NUMEROPED");
        for (bool found = instalment->seek(number); found && instalment->integer("NUMPEDPAR") == number;
             found = instalment->next())
            visit(other, *instalment);
    });
}

QStringList titlesOfOthers(const StoredOrder& order) {
    QStringList references;
    forEachInstalmentOfOthers(
        order, [&](const Cursor&, const Cursor& instalment) { references << instalment.text("REFEPAR"); });
    return references;
}

bool isOwnReceivable(const FoundTitle& title) {
    return title && isOfThisCompany(*title.record) && title.record->text("TIPOCOMCOM") != "P";
}

// As far as its reference doesn't tell.
bool isOfNote(const Cursor& title, const StoredOrder& order) {
    return title.text("ESPECIECOM") == order.campESPECIEPED && title.text("SERIECOM") == order.campSERIEPED;
}

// An open title that was typed in receivables is taken over by the order that names it; one of the same note is
// written again.
bool mayBeFiledUnder(const TmanFATURPED& order, const QString& reference) {
    const FoundTitle title = findTitle(order.campCODCLIPED, reference);
    if (!title) return true;
    if (!order.campPREREFEPED.isEmpty())
        return isNewlyNamed(order, order.asLoaded.get()) && isNobodysDebt(order, reference);
    return title.isOpen() && isOwnReceivable(title) && isOfNote(*title.record, order);
}

// The later ones are for those that find the earlier ones taken.
constexpr QString (*kReferences[])(const TmanFATURPED& order, int instalment) = {
    PEDIDO_GERA_REFERENCIAdoCOMPROMISSO, referenceByOrder, referenceByCompany};

// Notes of two kinds, series or companies may have the same number. The later one is filed under its order's.
QStringList referencesOfNote(const TmanFATURPED& order, const QStringList& own) {
    QStringList references;
    for (const auto referenceOf : kReferences) {
        references.clear();
        for (int number = 1; number <= order.KTBFATURA.size(); ++number)
            references << referenceOf(order, number);
        if (std::ranges::all_of(references, [&](const QString& reference) {
                return own.contains(reference) || mayBeFiledUnder(order, reference);
            }))
            break;
    }
    return references;
}

// Others may have the usual one: several orders are paid with one advance, or a title was paid before its order was
// corrected. All begin with the typed one, by which they are found when they are paid.
QStringList referencesUnderTyped(const TmanFATURPED& order, const QStringList& own) {
    const int count = int(order.KTBFATURA.size());
    // With as many instalments as before each keeps its title, and with that its bank slip.
    const auto& stored = order.asLoaded;
    const bool areAsMany =
        stored && stored->campPREREFEPED == order.campPREREFEPED && stored->KTBFATURA.size() == count;
    const QStringList others = titlesOfOthers(order);
    QStringList references;
    const auto firstFree = [&](int instalment) {
        QString reference;
        const auto isTaken = [&] {
            return references.contains(reference) || others.contains(reference) ||
                   findTitle(order.campCODCLIPED, reference);
        };
        for (int next = count > 1 ? count + 1 : 1; next <= kMostUnderTyped; ++next)
            if (reference = typedReference(order.campPREREFEPED, next); !isTaken()) return reference;
        reference = referenceByOrder(order, instalment);
        return isTaken() ? referenceByCompany(order, instalment) : reference;
    };
    for (int instalment = 1; instalment <= count; ++instalment) {
        const QString usual = usualReference(order, instalment),
                      former = areAsMany ? stored->KTBFATURA[instalment - 1].PAR_REFEPAR : QString();
        const bool isFree = !others.contains(usual) && mayBeFiledUnder(order, usual);
        references << (own.contains(usual)    ? usual
                       : own.contains(former) ? former
                       : isFree               ? usual
                                              : firstFree(instalment));
    }
    return references;
}

// Of all the customer's titles under an advance, wherever they stand: it pays the goods of a quote as well as its services.
// Only 12 of its characters are in their names, and "PEDIDO 2026/-01" may be another one's.
QStringList titlesUnder(const QString& customer, const QString& advance) {
    QStringList references;
    for (const Register* place : {&CONTACOM, &CONTAHCO, &CONTASUS}) {
        if (!place->table.isOpen()) continue;
        const auto title = cursorByKey(place->table);
        for (const QString& typed : {advance, referenceOfServices(advance)}) {
            const QString stem = typed.left(kWidthOfTypedStem);
            for (title->seekNearest({customer, stem});
                 !title->atEnd() && title->text("CLIFORCOM") == customer; title->next()) {
                const QString reference = title->text("REFECOM"),
                              noted = ABREFLAG(*title, flg13a27ADIANTAMENTO);
                if (!reference.startsWith(stem)) break;
                const bool isNamedSo =
                    reference == typed || reference == typedReference(typed, reference.right(2).toInt());
                if (isNamedSo && (noted.isEmpty() || noted == advance)) references << reference;
            }
        }
    }
    references.removeDuplicates();
    return references;
}

bool isBilled(const FoundTitle& title) {
    return ABREFLAG(*title.record, flg02ORIGEMCOM) == "F" && title.record->text("NUMNOTACOM").toInt() != 0;
}

// What one that was settled has stood for; what was paid later or less has a title of its own.
double valueOf(const Cursor& title) {
    for (const char* column : {"VALLIQCZ", "VALTITCZ", "CZLIQUI"})
        if (const double value = title.number(column); value != 0) return value;
    return 0;
}

// With a rebate of all that it was worth: nobody has paid anything.
bool wasGivenAway(const Cursor& title) {
    return title.number("VALLIQCZ") == 0 && title.number("VALABACZ") != 0;
}

// The services of a quote have an order of their own, and a reference made from the quote's.
QString referenceOfAdvance(const QString& typed, const QString& origin, int quote) {
    if (origin != "C" || !typed.endsWith("-S")) return typed;
    for (Table* quotes : {&DMFATURA.TBFATURCTV, &DMFATURA.TBFATURHCT}) {
        const OpenTables opened(*quotes);
        if (!opened) continue;
        const auto record = cursorByKey(*quotes);
        if (record->seek(quote) && referenceOfServices(record->text("PREREFECTV")) == typed)
            return record->text("PREREFECTV");
    }
    return typed;
}

// Empty when the quote has another customer's code, under which its advance was paid, and for what is billed
// with a contract: that has a title of its own.
QString referenceOfQuote(const StoredOrder& order) {
    const auto quote = order.campEMITENFPED == "M" ? nullptr : recordOfQuote(order.campNUMCOTPED);
    return quote && quote->text("CODCLICTV") == order.campCODCLIPED ? quote->text("PREREFECTV") : QString();
}

QString referenceOfAdvance(const Cursor& order) {
    return referenceOfAdvance(order.text("PREREFEPED"), order.text("ORIGEMPED"), order.integer("NUMCOTPED"));
}

// Several orders may be paid with one advance.
bool isUnder(const QString& advance, const Cursor& order) {
    return referenceOfAdvance(order) == advance;
}

}  // namespace

QString referenceOfAdvance(const StoredOrder& order) {
    return referenceOfAdvance(order.campPREREFEPED, order.campORIGEMPED, order.campNUMCOTPED);
}

QString referenceOfServices(const QString& typed) {
    return typed.left(10) + "-S";
}

QString PEDIDO_GERA_REFERENCIAdoCOMPROMISSO(const TmanFATURPED& order, int instalment) {
    REGISTRA("PEDIDO_GERA_REFERENCIAdoCOMPROMISSO");
    const bool isSeveral = order.campTOTPARCPED > 1;
    const QString& typed = order.campPREREFEPED;
    if (!typed.isEmpty()) return isSeveral ? typedReference(typed, instalment) : typed;

    QString prefix = ABREFLAG(flg51TRMODporEMP) == "S" ? znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO
                                                       : order.campESPECIEPED.left(3);
    if (prefix.isEmpty()) prefix = "NF";
    // With the instalment behind it there is no room for the dash.
    if (prefix.size() < 3 || !isSeveral) prefix += "-";
    const QString place = TznADM::noteNumber(order.campNUMNFPED) +
                          (isSeveral ? "-" + positionOf(order, instalment) : QString());
    return prefix.left(kWidthOfReference - place.size()) + place;  // note and instalment are never cut
}

bool isOwed(const StoredOrder& order) {
    return order.campMATBASFATP == "+" && order.campTIPONFPED != "E" && order.campSITUAPED != "D" &&
           order.campVALLIQPED != 0;
}

double owedOf(const TKTBFATURA& instalment) {
    return cents(instalment.PAR_VALLIQPAR - instalment.PAR_VALADIPAR);
}

static Tables tablesOfTitles() {
    return znGERAL.IS_I_CONTAS ? Tables{&CONTACOM.table, &CONTAHCO.table, &CONTASUS.table} : Tables();
}

// Before its issue an order has titles under a typed reference only: what becomes of others is never on its note.
static bool hasTitleBeforeIssue(const StoredOrder& order, const TKTBFATURA& instalment) {
    return !order.campPREREFEPED.isEmpty() && !instalment.PAR_REFEPAR.isEmpty();
}

// While the tables are open.
static FoundTitle titleOf(const StoredOrder& order, const TKTBFATURA& instalment) {
    FoundTitle title = findTitle(order.campCODCLIPED, instalment.PAR_REFEPAR);
    return title && isOfThisCompany(*title.record) ? std::move(title) : FoundTitle();
}

QDate agreedDueDate(const StoredOrder& order, const TKTBFATURA& instalment) {
    if (!hasTitleBeforeIssue(order, instalment)) return instalment.PAR_VECTOPAR;
    const OpenTables tables(tablesOfTitles());
    const FoundTitle title = titleOf(order, instalment);
    return title ? title.record->date("VECTOCOM") : instalment.PAR_VECTOPAR;
}

bool areJoined(const StoredOrder& order) {
    double gone = 0, raised = 0;
    for (const TKTBFATURA& each : order.KTBFATURA) {
        if (each.PAR_REFEPAR.isEmpty()) continue;
        if (const FoundTitle title = titleOf(order, each))
            raised += title.record->number("VALTITCZ") - owedOf(each);
        else
            gone += owedOf(each);
    }
    return gone != 0 && raised > gone / 2;
}

OwedAtIssue owedAtIssue(const StoredOrder& order, const TKTBFATURA& instalment) {
    if (!hasTitleBeforeIssue(order, instalment)) return {owedOf(instalment)};
    const OpenTables tables(tablesOfTitles());
    const FoundTitle title = titleOf(order, instalment);
    const double value = !areJoined(order) ? owedOf(instalment)
                         : title           ? title.record->number("VALTITCZ")
                                           : 0;
    if (!title) return {value};
    const double rebate = qMin(value, title.record->number("VALABACZ")), owed = cents(value - rebate);
    const bool isPaidSince =
        order.campSITUAPED == "S" && title.record->date("DATLIQCOM") >= order.campDATCONTPED;
    if (!title.isSettled() || isPaidSince) return {owed, rebate};
    const bool isPaidInPart = ABREFLAG(*title.record, flg12BXPARCIALCOM) == "S";
    return {isPaidInPart ? qMax(0.0, cents(owed - title.record->number("CZLIQUI"))) : 0, rebate};
}

// What the customer has under the reference of an advance, as the order finds it.
struct AccountOfAdvance {
    std::vector<FoundTitle> titles;  // neither an issued note's nor another order's
    double usedByOthers = 0;
};

static AccountOfAdvance accountOf(const StoredOrder& order, const QString& advance) {
    AccountOfAdvance account;
    const QStringList references = titlesUnder(order.campCODCLIPED, advance);
    if (references.isEmpty()) return account;  // the customer's other orders needn't be read
    QStringList others;
    forEachInstalmentOfOthers(order, [&](const Cursor& other, const Cursor& instalment) {
        others << instalment.text("REFEPAR");
        // They may also have named one of its titles.
        const QString named = referenceOfAdvance(other);
        if (named == advance || references.contains(named))
            account.usedByOthers += instalment.number("PARVALOR1");
    });
    for (const QString& reference : references) {
        FoundTitle title = findTitle(order.campCODCLIPED, reference);
        if (isOwnReceivable(title) && !isBilled(title) && !others.contains(reference))
            account.titles.push_back(std::move(title));
    }
    return account;
}

static bool isInstalmentOf(const StoredOrder& order, const QString& reference) {
    return std::ranges::count(order.KTBFATURA, reference, &TKTBFATURA::PAR_REFEPAR) != 0;
}

// What was paid of an order before it was corrected is an advance since. When such a payment is taken back, its title is
// open again, and the order's.
static QStringList reopenedTitlesOf(const StoredOrder& order) {
    const QString advance = advanceOf(order);
    if (advance.isEmpty()) return {};
    const AccountOfAdvance account = accountOf(order, advance);
    if (account.usedByOthers != 0) return {};  // it may be any one's, and is owed by itself
    QStringList references;
    for (const FoundTitle& title : account.titles)
        if ((title.isOpen() || title.isSuspended) && ABREFLAG(*title.record, flg02ORIGEMCOM) == "F" &&
            !isInstalmentOf(order, title.reference()))
            references << title.reference();
    return references;
}

QStringList receivablesOf(const StoredOrder& order) {
    const OpenTables tables(tablesOfTitles());
    QStringList references = reopenedTitlesOf(order);
    for (const TKTBFATURA& instalment : order.KTBFATURA) {
        if (instalment.PAR_REFEPAR.isEmpty()) continue;
        const FoundTitle title = findTitle(order.campCODCLIPED, instalment.PAR_REFEPAR);
        if (!title || isOfThisCompany(*title.record)) references << instalment.PAR_REFEPAR;
    }
    return references;
}

double takenFromAdvance(const StoredOrder& order) {
    double taken = 0;
    for (const TKTBFATURA& instalment : order.KTBFATURA) taken += instalment.PAR_VALADIPAR;
    return cents(taken);
}

bool isCharged(const StoredOrder& order) {
    return takenFromAdvance(order) != 0 || !receivablesOf(order).isEmpty();
}

bool isNewlyNamed(const StoredOrder& order, const StoredOrder* former) {
    return !former || former->campPREREFEPED != order.campPREREFEPED ||
           former->campCODCLIPED != order.campCODCLIPED || !isCharged(*former);
}

QString FoundTitle::reference() const {
    return record->text("REFECOM");
}

bool FoundTitle::isOpen() const {
    return record && !isSuspended && record->text("SITUACOM") == "A";
}

// "N" was given up unpaid.
bool FoundTitle::isSettled() const {
    return record && !isSuspended && record->text("SITUACOM") != "A" && record->text("SITUACOM") != "N";
}

bool FoundTitle::wasTakenBack() const {
    return isOpen() && ABREFLAG(*record, flg05ORIGEMBAI) == "V";
}

bool hasSlip(const Cursor& title) {
    return title.text("EMIBLOQCOM") == "J" || !warningOfCollection(title).isEmpty();
}

FoundTitle findTitle(const QString& customer, const QString& reference) {
    FoundTitle found;
    for (const Register* place : {&CONTACOM, &CONTAHCO, &CONTASUS}) {
        if (!place->table.isOpen()) continue;
        auto record = cursorByKey(place->table);
        if (!record->seek(customer, reference)) continue;
        const bool isOurs = isOfThisCompany(*record);
        if (isOurs || !found) found = {std::move(record), place == &CONTASUS, &place->table};
        if (isOurs) break;
    }
    return found;
}

QString advanceOf(const StoredOrder& order) {
    return takenFromAdvance(order) == 0 ? QString() : referenceOfAdvance(order);
}

QList<int> ordersBesideUnderAdvance(const StoredOrder& order) {
    QList<int> numbers;
    const QString advance = advanceOf(order);
    forEachOtherOrder(order, [&](const Cursor& other) {
        if (!isUnder(advance, other)) return;
        const OrderStage stage = OrderStage::of(other);
        const bool wasRefused = !other.isEmpty("PROTNFEPED");
        const bool wasSent =
            stage.SITUAPED != "N" || (stage.hasReceipt && !wasRefused) || stage.GRANFEPED == "S";
        if (!wasSent) numbers << other.integer("NUMEROPED");
    });
    return numbers;
}

// Beside what the order takes over or has itself, something was paid under its reference, or is still to be.
static bool hasPartsBeside(const TmanFATURPED& order, const AccountOfAdvance& account) {
    const StoredOrder* stored = order.asLoaded.get();
    const bool isNew = isNewlyNamed(order, stored);
    QStringList taken{referenceOfAdvance(order)};
    for (int instalment = 1; instalment <= order.campTOTPARCPED; ++instalment)
        taken << PEDIDO_GERA_REFERENCIAdoCOMPROMISSO(order, instalment);
    return std::ranges::any_of(account.titles, [&](const FoundTitle& title) {
        if (isNew) return title.isSettled() || (title.isOpen() && !taken.contains(title.reference()));
        return (title.isSettled() || title.wasTakenBack()) && !isInstalmentOf(*stored, title.reference());
    });
}

// Whether the open titles under the order's reference pay orders, too. They are owed beside what is left of
// them: a payment was taken back after that, or the advance was agreed on in several titles, or for a quote
// that typed orders deliver.
static bool isAgreedOn(const TmanFATURPED& order, const AccountOfAdvance& account) {
    const QString advance = referenceOfAdvance(order);
    const StoredOrder* stored = order.asLoaded.get();
    const bool isOfQuote = order.campORIGEMPED != "C" && referenceOfQuote(order) == advance;
    return (stored && stored->campCODCLIPED == order.campCODCLIPED && advanceOf(*stored) == advance) ||
           account.usedByOthers != 0 || isOfQuote || hasPartsBeside(order, account);
}

static bool isAgreedOn(const TmanFATURPED& order) {
    return isAgreedOn(order, accountOf(order, referenceOfAdvance(order)));
}

static bool paysOrders(const FoundTitle& title, bool isWithOpenOnes) {
    return title.isSettled() || (isWithOpenOnes && (title.isOpen() || title.isSuspended));
}

bool hasAdvance(const TmanFATURPED& order) {
    const AccountOfAdvance account = accountOf(order, referenceOfAdvance(order));
    const bool isWithOpenOnes = isAgreedOn(order, account);
    return std::ranges::any_of(account.titles,
                               [&](const FoundTitle& title) { return paysOrders(title, isWithOpenOnes); });
}

bool isNobodysDebt(const TmanFATURPED& order, const QString& reference) {
    const FoundTitle title = findTitle(order.campCODCLIPED, reference);
    return title.isOpen() && isOwnReceivable(title) && !isOfAnotherOrder(order, reference) &&
           !isAgreedOn(order);
}

static bool isUsedByOthers(const StoredOrder& order, const QString& advance) {
    bool isUsed = false;
    forEachInstalmentOfOthers(order, [&](const Cursor& other, const Cursor& instalment) {
        isUsed |= instalment.number("PARVALOR1") != 0 && isUnder(advance, other);
    });
    return isUsed;
}

enum class Advance { Agreed, Received };

static double leftOf(Advance advance, const TmanFATURPED& order, const QStringList& own) {
    if (order.campPREREFEPED.isEmpty()) return 0;
    const AccountOfAdvance account = accountOf(order, referenceOfAdvance(order));
    const bool isWithOpenOnes = isAgreedOn(order, account);
    double agreed = 0, received = 0;
    // Instalments of a former order may be among it.
    for (const FoundTitle& title : account.titles) {
        if (!paysOrders(title, isWithOpenOnes) || own.contains(title.reference()) ||
            wasGivenAway(*title.record))
            continue;
        const double value = valueOf(*title.record);
        if (value == 0) return order.campVALLIQPED;  // stands for all that the order costs
        agreed += value;
        if (title.isSettled()) received += value;
    }
    const double left =
        qMax(0.0, cents((advance == Advance::Agreed ? agreed : received) - account.usedByOthers));
    // Of an advance in several titles one was named, which others may have used up with the rest.
    const QString &named = order.campPREREFEPED, whole = named.chopped(qMin(named.size(), 3));
    if (left == 0 || whole.isEmpty() || named != typedReference(whole, named.right(2).toInt()) ||
        !isUsedByOthers(order, whole))
        return left;
    TmanFATURPED ofWhole = order;
    ofWhole.campPREREFEPED = whole;
    return qMin(left, leftOf(advance, ofWhole, own));
}

double coveredByAdvance(const TmanFATURPED& order, const QStringList& own) {
    return leftOf(Advance::Agreed, order, own);
}

double leftOfAdvance(const QString& customer, const QString& reference) {
    TmanFATURPED next;
    next.campCODCLIPED = customer;
    next.campPREREFEPED = reference;
    return leftOf(Advance::Received, next, {});
}

AdvanceBesideOrders openAdvanceBesideOrders(const QString& customer, const QString& advance) {
    StoredOrder none;
    none.campCODCLIPED = customer;
    const AccountOfAdvance account = accountOf(none, advance);
    AdvanceBesideOrders found;
    double open = 0, received = 0;
    for (const FoundTitle& title : account.titles) {
        if (title.isOpen()) found.titles << title.reference();
        if (title.isOpen() || title.isSettled()) (title.isOpen() ? open : received) += valueOf(*title.record);
    }
    found.value = cents(open - qMax(0.0, account.usedByOthers - received));
    return found.value > 0 ? found : AdvanceBesideOrders();
}

QStringList openTitlesUnder(const QString& customer, const QString& advance) {
    QStringList titles = titlesUnder(customer, advance);
    StoredOrder none;
    none.campCODCLIPED = customer;
    forEachInstalmentOfOthers(none, [&](const Cursor& other, const Cursor& instalment) {
        if (isUnder(advance, other)) titles << instalment.text("REFEPAR");
    });
    titles.removeDuplicates();
    titles.removeIf([&](const QString& reference) {
        const FoundTitle title = findTitle(customer, reference);
        return !title.isOpen() || !isOfThisCompany(*title.record);
    });
    return titles;
}

// And nobody has taken it out.
static bool isStillWithoutReference(const TmanFATURPED& order) {
    const auto& stored = order.asLoaded;
    return stored && stored->campPREREFEPED.isEmpty() && order.campPREREFEPED.isEmpty() &&
           !wasTyped(stored->campINFORMADOS, Proposed::Advance);
}

void takeAdvanceOfQuote(TmanFATURPED& order) {
    if (!znGERAL.IS_I_CONTAS || order.campORIGEMPED == "C") return;
    const QString now = referenceOfQuote(order),
                  former = order.asLoaded ? referenceOfQuote(*order.asLoaded) : QString();
    QString& reference = order.campPREREFEPED;
    // It may have been paid since the order was saved.
    const bool isProposed = now != former ? reference.isEmpty() || reference == former
                                          : !now.isEmpty() && isStillWithoutReference(order);
    if (!isProposed) return;
    reference = now;
    if (!hasAdvance(order)) reference.clear();
}

static Tables tablesOfAdvances() {
    return tablesOfTitles() +
           Tables{&DMFATURA.TBFATURPED, &DMFATURA.TBFATURHPE, &DMFATURA.TBFATURPAR, &DMFATURA.TBFATURCTV};
}

static TmanFATURPED asIfLoaded(const StoredOrder& order) {
    TmanFATURPED today;
    static_cast<StoredOrder&>(today) = order;
    today.asLoaded = std::make_shared<const StoredOrder>(order);
    return today;
}

// Suspended, paid in part or given up; or whoever changes it is asked first, and may have said no.
static bool isFixed(const FoundTitle& title) {
    return title && (!title.isOpen() || hasSlip(*title.record));
}

bool isBeingPaid(const StoredOrder& order) {
    if (takenFromAdvance(order) != 0) return true;
    const OpenTables tables(tablesOfTitles());
    return std::ranges::any_of(receivablesOf(order), [&](const QString& reference) {
        return isFixed(findTitle(order.campCODCLIPED, reference));
    });
}

ChangedPlan planAgain(const TmanFATURPED& order, const StoredOrder& stored, const QStringList& own) {
    ChangedPlan usual{order, own}, plan = usual;
    planReceivables(usual.order, own);
    const bool areTogether = areJoined(stored);
    for (const TKTBFATURA& instalment : stored.KTBFATURA) {
        const FoundTitle title = findTitle(stored.campCODCLIPED, instalment.PAR_REFEPAR);
        if (!own.contains(instalment.PAR_REFEPAR) || !title.isSettled() ||
            ABREFLAG(*title.record, flg12BXPARCIALCOM) == "S")
            continue;
        const double rebate = title.record->number("VALABACZ"),
                     value = areTogether ? title.record->number("VALTITCZ") : owedOf(instalment);
        plan.unpaid.removeOne(instalment.PAR_REFEPAR);
        plan.paid += value - rebate;
        plan.rebate += rebate;
    }
    // Titles that earlier versions have named after their orders are not found under the reference.
    if (plan.unpaid == own ||
        cents(coveredByAdvance(order, plan.unpaid) - coveredByAdvance(order, own)) < cents(plan.paid))
        return usual;
    planReceivables(plan.order, plan.unpaid);
    double takenBack = 0;
    for (const QString& reference : own)
        if (!isInstalmentOf(stored, reference))
            takenBack += valueOf(*findTitle(stored.campCODCLIPED, reference).record);
    const double taken = takenFromAdvance(plan.order),
                 before = cents(takenFromAdvance(stored) - takenBack + plan.paid);
    const bool costsAsMuch = taken >= before && (order.campVALLIQPED == taken ||
                                                 order.campVALLIQPED >= cents(before + plan.rebate));
    return costsAsMuch ? plan : usual;
}

bool lacksAdvance(const StoredOrder& order) {
    if (!znGERAL.IS_I_CONTAS || !isOwed(order) ||
        (order.campPREREFEPED.isEmpty() && order.campNUMCOTPED == 0))
        return false;
    const OpenTables tables(tablesOfAdvances());
    if (!tables) return false;
    TmanFATURPED today = asIfLoaded(order);
    takeAdvanceOfQuote(today);
    if (today.campPREREFEPED.isEmpty()) return false;
    const QStringList own = order.campPREREFEPED.isEmpty() ? QStringList() : receivablesOf(order),
                      all = titlesUnder(order.campCODCLIPED, referenceOfAdvance(today));
    // Most orders have nothing else under their reference: the customer's other ones needn't be read.
    if (std::ranges::all_of(all, [&](const QString& reference) { return own.contains(reference); }))
        return false;
    const ChangedPlan plan = planAgain(today, order, own);
    if (plan.unpaid.isEmpty() && !own.isEmpty()) return false;  // a rebate has paid the rest
    return takenFromAdvance(plan.order) > cents(takenFromAdvance(order) + plan.paid) &&
           std::ranges::none_of(plan.unpaid, [&](const QString& reference) {
               return isFixed(findTitle(order.campCODCLIPED, reference));
           });
}

bool keepsPlan(const TmanFATURPED& order, const StoredOrder& stored, const QStringList& own) {
    const auto isBound = [&](const QString& reference) {
        const FoundTitle title = findTitle(order.campCODCLIPED, reference);
        return title && !title.isOpen();
    };
    return order.campPREREFEPED == stored.campPREREFEPED && std::ranges::any_of(own, isBound) &&
           std::ranges::equal(order.KTBFATURA, stored.KTBFATURA, {}, &TKTBFATURA::PAR_VALLIQPAR,
                              &TKTBFATURA::PAR_VALLIQPAR) &&
           !lacksAdvance(stored);
}

bool hasLostAdvance(const StoredOrder& order) {
    if (!znGERAL.IS_I_CONTAS || takenFromAdvance(order) == 0) return false;
    const OpenTables tables(DMCONTAS.TBCONTAINS, tablesOfAdvances());
    if (!tables) return false;
    TmanLIMPEZAARQINS cleanUps;
    cleanUps.LE_DADOSLIMPEZA(DMCONTAS.TBCONTAINS.rawText("LIMPCOMP"));
    if (cleanUps.KHIS_DATAdaLIMPEZA >= order.campDATAPED) return false;  // it may have gone with its history
    QStringList own;
    for (const TKTBFATURA& instalment : order.KTBFATURA) {
        // The order can't be altered before that payment is taken back.
        if (titleOf(order, instalment).isSettled()) return false;
        own << instalment.PAR_REFEPAR;
    }
    return coveredByAdvance(asIfLoaded(order), own) == 0;
}

void planReceivables(TmanFATURPED& order, const QStringList& own) {
    double paid = coveredByAdvance(order, own);
    for (TKTBFATURA& instalment : order.KTBFATURA) {
        instalment.PAR_VALADIPAR = qBound(0.0, paid, qMax(0.0, instalment.PAR_VALLIQPAR));
        paid = cents(paid - instalment.PAR_VALADIPAR);
    }
    const QStringList references =
        order.campPREREFEPED.isEmpty() ? referencesOfNote(order, own) : referencesUnderTyped(order, own);
    for (qsizetype i = 0; i < references.size(); ++i)
        order.KTBFATURA[i].PAR_REFEPAR = owedOf(order.KTBFATURA[i]) != 0 ? references[i] : QString();
}

QString lateReferenceOf(const TmanFATURPED& order, int instalment) {
    QString reference;
    for (const auto referenceOf : kReferences) {
        reference = referenceOf(order, instalment);
        const FoundTitle title = findTitle(order.campCODCLIPED, reference);
        const bool isAnothers =
            title && (!isOfThisCompany(*title.record) ||
                      (ABREFLAG(*title.record, flg02ORIGEMCOM) == "F" && !isOfNote(*title.record, order)));
        if (!isAnothers) break;
    }
    return reference;
}

bool isNamedByAnotherOrder(const StoredOrder& order, const QString& reference) {
    return titlesOfOthers(order).contains(reference);
}

bool isOfAnotherOrder(const TmanFATURPED& order, const QString& reference) {
    const FoundTitle title = findTitle(order.campCODCLIPED, reference);
    if (!title || !isOfThisCompany(*title.record)) return false;
    return isBilled(title) || isNamedByAnotherOrder(order, reference);
}
