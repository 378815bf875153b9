#include "orders/integration/receivable_plan.h"

#include "billing_tables/payment_conditions.h"
#include "finance/commitments/commitment_tables.h"
#include "framework/state/state.h"
#include "framework/tables/records.h"
#include "framework/tables/upkeep/history_cleanup.h"
#include "orders/calculation/amounts.h"
#include "orders/record/order_store.h"
#include "orders/record/orders_of_note.h"

namespace {

constexpr int kMostUnderTyped = 99;

// What is left of the only instalment can't have the reference under which a part of it was paid.
QString usualReference(const TmanFATURPED& order, int instalment) {
    const QString& typed = order.campPREREFEPED;
    return !typed.isEmpty() && order.KTBFATURA[instalment - 1].PAR_VALADIPAR != 0
               ? partOfTyped(typed, instalment)
               : PEDIDO_GERA_REFERENCIAdoCOMPROMISSO(order, instalment);
}

// Numbers may begin anew each year.
bool isOfOtherNote(const Cursor& title, const StoredOrder& order) {
    const auto instalment = cursorByKey(DMFATURA.TBFATURPAR);
    const auto hasTitle = [&](const Cursor& other) {
        const int number = other.integer("NUMEROPED");
        if (number == order.campNUMEROPED || other.text("CODCLIPED") != order.campCODCLIPED ||
            isCancelledSituation(other.text("SITUAPED")))
            return false;
        for (bool found = instalment->seek(number); found && instalment->integer("NUMPEDPAR") == number;
             found = instalment->next())
            if (instalment->text("REFEPAR") == title.text("REFECOM")) return true;
        return false;
    };
    return std::ranges::any_of(std::array{cadFATURPED, cadFATURHPE}, [&](TcadARQUIVO table) {
        return tableOfOrders(table).isOpen() && !ordersOfNote(table, order.campNUMNFPED, hasTitle).isEmpty();
    });
}

// As far as its reference doesn't tell. One that was issued before the order was typed is of another
// program's or company's note, whose debts somebody has typed here.
bool isOfNote(const Cursor& title, const StoredOrder& order) {
    const QDate issued = title.date("DATCONTCOM"), &ofNote = order.campDATCONTPED;
    const QDate first = ofNote.isValid() ? qMin(ofNote, order.campDATAPED) : order.campDATAPED;
    return (issued.isNull() || issued >= first) && title.text("ESPECIECOM") == order.campESPECIEPED &&
           title.text("SERIECOM") == order.campSERIEPED && !isOfOtherNote(title, order);
}

// An open title that was typed in receivables is taken over by the order that names it; one of the same note
// is written again.
bool mayBeFiledUnder(const TmanFATURPED& order, const QString& reference, const Advance& advance) {
    const FoundTitle title = findTitle(order.campCODCLIPED, reference);
    if (!title) return true;
    if (!order.campPREREFEPED.isEmpty())
        return isNewlyNamed(order, order.asLoaded.get()) && advance.isFree(reference);
    return title.isOpen() && title.isOwedHere() && isOfNote(*title.record, order);
}

// The later ones are for those that find the earlier ones taken.
constexpr QString (*kReferences[])(const StoredOrder& order, int instalment) = {
    PEDIDO_GERA_REFERENCIAdoCOMPROMISSO, referenceByOrder, referenceByCompany};

// Notes of two kinds, series or companies may have the same number. The later one is filed under its order's.
QStringList referencesOfNote(const TmanFATURPED& order, const QStringList& own, const Advance& advance) {
    QStringList references;
    for (const auto referenceOf : kReferences) {
        references.clear();
        for (int number = 1; number <= order.KTBFATURA.size(); ++number)
            references << referenceOf(order, number);
        if (std::ranges::all_of(references, [&](const QString& reference) {
                return own.contains(reference) || mayBeFiledUnder(order, reference, advance);
            }))
            break;
    }
    return references;
}

// Others may have the usual one: several orders are paid with one advance, or a title was paid before its
// order was corrected. All begin with the typed one, by which they are found when they are paid.
QStringList referencesUnderTyped(const TmanFATURPED& order, const QStringList& own, const Advance& advance) {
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
            if (reference = partOfTyped(order.campPREREFEPED, next); !isTaken()) return reference;
        reference = referenceByOrder(order, instalment);
        return isTaken() ? referenceByCompany(order, instalment) : reference;
    };
    for (int instalment = 1; instalment <= count; ++instalment) {
        const QString usual = usualReference(order, instalment),
                      former = areAsMany ? stored->KTBFATURA[instalment - 1].PAR_REFEPAR : QString();
        const bool isFree = !others.contains(usual) && mayBeFiledUnder(order, usual, advance);
        references << (own.contains(usual)    ? usual
                       : own.contains(former) ? former
                       : isFree               ? usual
                                              : firstFree(instalment));
    }
    return references;
}

}  // namespace

// Before its issue an order has titles under a typed reference only: what becomes of others is never on its
// note.
static bool hasTitleBeforeIssue(const StoredOrder& order, const TKTBFATURA& instalment) {
    return !order.campPREREFEPED.isEmpty() && !instalment.PAR_REFEPAR.isEmpty();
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

MovedDebts movedDebtsOf(const StoredOrder& order) {
    const OpenTables tables(tablesOfTitles());
    MovedDebts moved;
    for (const TKTBFATURA& each : order.KTBFATURA) {
        if (each.PAR_REFEPAR.isEmpty()) continue;
        const FoundTitle title = titleOf(order, each);
        const double more = (title ? title.charged() : 0) - owedOf(each);
        if (more > 0) moved.ofOthers[each.PAR_REFEPAR] = more;
        if (more < 0) moved.elsewhere -= more;
    }
    // Its own instalments may have been joined.
    for (double& value : moved.ofOthers) {
        const double own = qMin(value, moved.elsewhere);
        value = cents(value - own);
        moved.elsewhere = cents(moved.elsewhere - own);
    }
    return moved;
}

std::shared_ptr<const MovedDebts> joinedDebtsOf(const StoredOrder& order) {
    MovedDebts moved;
    if (areJoined(order)) moved = movedDebtsOf(order), moved.areJoined = true;
    return std::make_shared<const MovedDebts>(moved);
}

OwedAtIssue owedAtIssue(const StoredOrder& order, const TKTBFATURA& instalment) {
    if (!hasTitleBeforeIssue(order, instalment)) return {owedOf(instalment)};
    const OpenTables tables(tablesOfTitles());
    const FoundTitle title = titleOf(order, instalment);
    const double value = !areJoined(order) ? owedOf(instalment)
                         : title           ? title.record->number("VALTITCZ") -
                                       movedDebtsOf(order).ofOthers.value(instalment.PAR_REFEPAR)
                                 : 0;
    if (!title) return {value};
    const double rebate = qMin(value, title.record->number("VALABACZ")), owed = cents(value - rebate);
    // On the day of its issue he has paid before it, say the deposit: no paper may ask for that again.
    const bool isPaidSince =
        order.campSITUAPED == "S" && title.record->date("DATLIQCOM") > order.campDATCONTPED;
    if (!title.isSettled() || isPaidSince) return {owed, rebate};
    return {title.isPaidInPart() ? qMax(0.0, cents(owed - title.paid())) : 0, rebate};
}

QStringList receivablesOf(const StoredOrder& order) {
    const OpenTables tables(tablesOfTitles());
    return reopenedTitlesOf(order) + titlesOf(order);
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

static void plan(TmanFATURPED& order, const QStringList& own, const Advance& advance) {
    double paid = advance.covered(own);
    for (TKTBFATURA& instalment : order.KTBFATURA) {
        instalment.PAR_VALADIPAR = qBound(0.0, paid, qMax(0.0, instalment.PAR_VALLIQPAR));
        paid = cents(paid - instalment.PAR_VALADIPAR);
    }
    const QStringList references = order.campPREREFEPED.isEmpty() ? referencesOfNote(order, own, advance)
                                                                  : referencesUnderTyped(order, own, advance);
    for (qsizetype i = 0; i < references.size(); ++i)
        order.KTBFATURA[i].PAR_REFEPAR = owedOf(order.KTBFATURA[i]) != 0 ? references[i] : QString();
}

void planReceivables(TmanFATURPED& order, const QStringList& own) {
    plan(order, own, Advance(order));
}

PaidSince paidSince(const StoredOrder& stored, const QStringList& own, bool isDeleted) {
    PaidSince since{own};
    const bool areTogether = areJoined(stored);
    const MovedDebts moved = movedDebtsOf(stored);
    for (const TKTBFATURA& instalment : stored.KTBFATURA) {
        const FoundTitle title = findTitle(stored.campCODCLIPED, instalment.PAR_REFEPAR);
        // One that has paid other orders, too, is no advance for this one.
        if (!own.contains(instalment.PAR_REFEPAR) || !title.isSettled() ||
            (title.isPaidInPart() && !isDeleted) || moved.ofOthers.value(instalment.PAR_REFEPAR) != 0)
            continue;
        const double rebate = title.record->number("VALABACZ");
        since.unpaid.removeOne(instalment.PAR_REFEPAR);
        since.paid += (areTogether || title.isPaidInPart() ? title.charged() : owedOf(instalment)) - rebate;
        since.rebate += rebate;
    }
    return since;
}

ChangedPlan planAgain(const TmanFATURPED& order, const StoredOrder& stored, const QStringList& own) {
    const Advance advance(order);
    const auto planWith = [&](const PaidSince& since) {
        ChangedPlan changed{since, order};
        plan(changed.order, since.unpaid, advance);
        return changed;
    };
    const PaidSince since = paidSince(stored, own);
    // Titles that earlier versions have named after their orders are not found under the reference.
    const bool isFound = cents(advance.covered(since.unpaid) - advance.covered(own)) >= cents(since.paid);
    return planWith(isFound ? since : PaidSince{own});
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
                      all = titlesUnder(referenceOfAdvance(today), order);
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
    return Advance(order, &order).covered(own) == 0;
}

QString lateReferenceOf(const TmanFATURPED& order, int instalment) {
    QString reference;
    for (const auto referenceOf : kReferences) {
        reference = referenceOf(order, instalment);
        const FoundTitle title = findTitle(order.campCODCLIPED, reference);
        const bool isAnothers = title && (!isOfThisCompany(*title.record) ||
                                          (title.isOfBilling() && !isOfNote(*title.record, order)));
        if (!isAnothers) break;
    }
    return reference;
}
