#include "orders/calculation/instalment_values.h"

#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "orders/calculation/amounts.h"
#include "orders/calculation/rest_of_shares.h"

namespace {

using Field = double TKTBFATURA::*;

double sumOf(const QList<TKTBFATURA>& instalments, Field field) {
    double sum = 0;
    for (const TKTBFATURA& instalment : instalments) sum += instalment.*field;
    return cents(sum);
}

void giveRestToLast(QList<TKTBFATURA>& instalments, Field field, double total) {
    std::vector<double*> shares;
    for (TKTBFATURA& instalment : instalments) shares.push_back(&(instalment.*field));
    ::giveRestToLast(shares, total);
}

// Among several services, those that are not spread are charged whole, with the last instalment.
double chargedWhole(const StoredOrder& order, int instalments) {
    if (instalments == 1 || countLive(order.KTBPEDSERVICOS) < 2) return 0;
    double sum = 0;
    for (const auto& line : liveLines(order.KTBPEDSERVICOS))
        if (!line.PEM_ISCRIPARSER) sum += line.PEM_VALITEPEM;
    return sum;
}

double contributionsOf(const TKTBFATURA& instalment) {
    return cents(instalment.PAR_VRETPISPAR + instalment.PAR_VRETFINPAR + instalment.PAR_VRETCSOPAR);
}

void undoContributions(TmanFATURPED& order) {
    for (TKTBFATURA& instalment : order.KTBFATURA) {
        order.campVALLIQPED = cents(order.campVALLIQPED + contributionsOf(instalment));
        instalment.PAR_VALLIQPAR = cents(instalment.PAR_VALLIQPAR + contributionsOf(instalment));
        instalment.PAR_VRETPISPAR = instalment.PAR_VRETFINPAR = instalment.PAR_VRETCSOPAR = 0;
        instalment.PAR_ISJAGRAVOUCONTAATL = false;
    }
    order.VALBASPISP = order.VALBASFINP = order.VALBASCSOP = 0;
    order.VRETPISPED = order.VRETFINPED = order.VRETCSOPED = 0;
}

// Counts a value into its month; what is to be withheld from now. Where orders were lowered or deleted since,
// more may have been withheld than is due: later ones use that up, and none gives it back.
double countIn(WithholdingLimit::Month& month, double value, double limit) {
    month.billed = cents(month.billed + value);
    const double base = month.billed <= limit ? 0 : qMax(0.0, cents(month.billed - month.withheldFrom));
    month.withheldFrom = cents(month.withheldFrom + base);
    return base;
}

// Nothing is withheld from a payment that no more than this would come off, whatever the rates are.
constexpr double kExemptContributions = 10;

void withholdContributions(TmanFATURPED& order, WithholdingLimit& limit) {
    const double rates = order.ALIQPISPED + order.ALIQFINPED + order.ALIQCSOPED;
    if (rates == 0 || order.campMEIOPAGPED == "90") return;  // nothing is paid
    double bases = 0;
    for (qsizetype i = 0; i < order.KTBFATURA.size(); ++i) {
        TKTBFATURA& instalment = order.KTBFATURA[i];
        double base = instalment.PAR_VALSERCSO;
        instalment.PAR_ISJAGRAVOUCONTAATL = limit.limit > 0;
        if (!limit.agreed.isEmpty())
            base = limit.agreed[i];
        else if (limit.limit > 0)
            base = countIn(limit.before[limit.monthOf[i]], base, limit.limit);
        // They are paid with one form, so it is their sum that must be right.
        double total = percentOf(base, rates), borne = base;
        // What is due for the whole month may be more than is paid now.
        if (const double paid = qMax(0.0, instalment.PAR_VALLIQPAR); limit.limit > 0 && total > paid) {
            total = paid;
            borne = cents(ratio(paid, rates) * 100);
        }
        if (total <= kExemptContributions) borne = total = 0;
        if (limit.limit > 0) {
            double& withheldFrom = limit.before[limit.monthOf[i]].withheldFrom;
            withheldFrom = cents(withheldFrom - base + borne);
        }
        base = borne;
        instalment.PAR_VALBASPIS = instalment.PAR_VALBASFIN = instalment.PAR_VALBASCSO = base;
        instalment.PAR_VRETPISPAR = cents(total * order.ALIQPISPED / rates);
        instalment.PAR_VRETFINPAR = cents(total * order.ALIQFINPED / rates);
        instalment.PAR_VRETCSOPAR = cents(total - instalment.PAR_VRETFINPAR - instalment.PAR_VRETPISPAR);
        instalment.PAR_VALLIQPAR = cents(instalment.PAR_VALLIQPAR - total);
        order.campVALLIQPED = cents(order.campVALLIQPED - total);
        bases += base;
    }
    // What a small instalment can't bear comes off the others.
    giveRestToLast(order.KTBFATURA, &TKTBFATURA::PAR_VALLIQPAR, order.campVALLIQPED);
    order.VALBASPISP = order.VALBASFINP = order.VALBASCSOP = cents(bases);
    order.VRETPISPED = sumOf(order.KTBFATURA, &TKTBFATURA::PAR_VRETPISPAR);
    order.VRETFINPED = sumOf(order.KTBFATURA, &TKTBFATURA::PAR_VRETFINPAR);
    order.VRETCSOPED = sumOf(order.KTBFATURA, &TKTBFATURA::PAR_VRETCSOPAR);
}

}  // namespace

double amountToSpread(const StoredOrder& order) {
    return cents(order.campVALSERPED + order.valueOfBilledGoods());
}

double grossValueOf(const QList<TKTBFATURA>& instalments) {
    return sumOf(instalments, &TKTBFATURA::PAR_VALTOTPAR);
}

// Nobody has typed the day of a single one.
static bool isAsAgreed(const TmanFATURPED& order, const StoredOrder& former) {
    const int count = int(former.KTBFATURA.size());
    const double whole = chargedWhole(former, count);
    return count > 1 && order.campCODTCPPED == former.campCODTCPPED &&
           (whole == 0 || amountToSpread(order) == amountToSpread(former)) &&
           chargedWhole(order, count) == whole && grossValueOf(former.KTBFATURA) == amountToSpread(former);
}

// Of an amount that has changed since: what was typed is still the same share of it.
static double agreedPart(const PaymentCondition& terms, const StoredOrder& former, int place, double amount) {
    const int count = int(former.KTBFATURA.size());
    const double agreed = former.KTBFATURA[place].PAR_VALTOTPAR, before = amountToSpread(former);
    if (amount == before) return agreed;
    return agreed == partOfInstalment(terms, place, count, before)
               ? partOfInstalment(terms, place, count, amount)
               : cents(amount * ratio(agreed, before));
}

// From which day fixed days of the month are counted; none: from today, or from a later base date. What is
// altered stays due when it was. Once that day is over, only what is owed does.
static QDate startOfFixedDays(const TmanFATURPED& order, const PaymentCondition& terms) {
    const auto former = order.asLoaded;
    const QDate proposed = order.KTBFATURA.value(0).PAR_VECTOPAR;
    if (!former || former->campCODTCPPED != order.campCODTCPPED ||
        former->campCODCLIPED != order.campCODCLIPED || former->campDBASFATPED != order.campDBASFATPED)
        return proposed;
    const auto first = std::ranges::find_if(terms.KTBCONDTCP, [](int day) { return day != 0; });
    const QDate due = former->KTBFATURA.value(first - terms.KTBCONDTCP.begin()).PAR_VECTOPAR;
    const bool isToCome = first != terms.KTBCONDTCP.end() && due.day() == *first && due >= znGERAL.DATADIA;
    const auto isFiled = [](const TKTBFATURA& each) { return !each.PAR_REFEPAR.isEmpty(); };
    return isToCome || std::ranges::any_of(former->KTBFATURA, isFiled) ? due.addDays(-1) : proposed;
}

// Only days that were typed are agreed on. Others are those of the terms by now: a fixed day may be over. The
// copy of a cancelled order begins anew, and may get the base date of that one back. What is put off is due
// no earlier than it was.
static QList<QDate> agreedDays(const TmanFATURPED& order, const StoredOrder& former,
                               const PaymentCondition& terms) {
    const QDate base = former.campDBASFATPED;
    QList<QDate> agreed, usual = CALCULA_VENCIMENTOS(terms, base, qMax(former.campDATAPED, base.addDays(-1)));
    for (const TKTBFATURA& instalment : former.KTBFATURA) agreed << instalment.PAR_VECTOPAR;
    // Its issue has put off what was due before. Where all is due on that day, that may have been typed.
    for (QDate& day : usual) day = qMax(day, former.campDATCONTPED);
    const QList<QDate> current = CALCULA_VENCIMENTOS(
        terms, order.campDBASFATPED, order.asLoaded ? startOfFixedDays(order, terms) : QDate());
    if (agreed == usual && agreed.last() != former.campDATCONTPED) return current;
    for (qsizetype i = 0; i < agreed.size(); ++i) {
        if (!order.asLoaded) agreed[i] = qMax(agreed[i], order.campDATAPED);
        if (order.asLoaded && order.campDBASFATPED > base) agreed[i] = qMax(agreed[i], current.value(i));
    }
    return agreed;
}

void planInstalments(TmanFATURPED& order, const PaymentCondition& terms) {
    const auto former = order.asLoaded ? order.asLoaded : order.replaced;
    if (terms.ISABREFATUTCP && former && isAsAgreed(order, *former)) {
        const QList<QDate> days = agreedDays(order, *former, terms);
        const int count = order.campTOTPARCPED = int(former->KTBFATURA.size());
        order.KTBFATURA = QList<TKTBFATURA>(count);
        for (int i = 0; i < count; ++i) {
            order.KTBFATURA[i].PAR_VECTOPAR = days[i];
            order.KTBFATURA[i].PAR_VALTOTPAR = agreedPart(terms, *former, i, amountToSpread(order));
        }
        return giveRestToLast(order.KTBFATURA, &TKTBFATURA::PAR_VALTOTPAR, amountToSpread(order));
    }
    const QList<TKTBFATURA> before = order.KTBFATURA;
    const QList<QDate> dates =
        CALCULA_VENCIMENTOS(terms, order.campDBASFATPED, startOfFixedDays(order, terms));
    const int count = order.campTOTPARCPED = int(dates.size());
    const double spread = cents(amountToSpread(order) - chargedWhole(order, count));

    order.KTBFATURA = QList<TKTBFATURA>(count);
    for (int i = 0; i < count; ++i) {
        TKTBFATURA& instalment = order.KTBFATURA[i];
        instalment.PAR_VECTOPAR = dates[i].isNull() ? before.value(i).PAR_VECTOPAR : dates[i];
        instalment.PAR_VALTOTPAR = partOfInstalment(terms, i, count, spread);
    }
    giveRestToLast(order.KTBFATURA, &TKTBFATURA::PAR_VALTOTPAR, amountToSpread(order));
}

QString PEDFATURA_MANUT_KMENS(const QList<TKTBFATURA>& instalments, double amount) {
    REGISTRA("PEDFATURA_MANUT_KMENS");
    const double gross = grossValueOf(instalments);
    if (gross != cents(amount))
        return "TOTAL JÁ INFORMADO NÃO CONFERE COM VALOR A SER RATEADO.\r\nValor a ser rateado: " +
               moneyInColumn(amount) + "\r\nTotal já informado: " + moneyInColumn(gross);
    for (qsizetype number = instalments.size(); number > 0; --number) {
        const QDate due = instalments[number - 1].PAR_VECTOPAR;
        if (due.isNull()) return QString("NÃO FOI INFORMADO A DATA DO %1o. VENCIMENTO.").arg(number);
        if (number > 1 && due < instalments[number - 2].PAR_VECTOPAR)
            return QString("VECTO DA %1a. PARCELA MENOR QUE O VECTO DA %2a.").arg(number).arg(number - 1);
    }
    return {};
}

void spreadOverInstalments(TmanFATURPED& order) {
    const double amount = amountToSpread(order);
    const double whole = cents(order.campVALLIQPED + order.VRETIRFPED - order.campVALSTRPED +
                               order.VRETINSPED + order.VRETISSPED + order.campDESRETPED);
    QList<TKTBFATURA>& instalments = order.KTBFATURA;

    for (TKTBFATURA& instalment : instalments) {
        const auto shareOf = [part = ratio(instalment.PAR_VALTOTPAR, amount)](double whole) {
            return cents(whole * part);
        };
        instalment.PAR_VECPARTXT = TznOBRVCL::DTOC(instalment.PAR_VECTOPAR);
        instalment.PAR_VALBASPIS = instalment.PAR_VALSERPIS = shareOf(order.VALBASPISP);
        instalment.PAR_VALBASFIN = instalment.PAR_VALSERFIN = shareOf(order.VALBASFINP);
        instalment.PAR_VALBASCSO = instalment.PAR_VALSERCSO = shareOf(order.VALBASCSOP);
        instalment.PAR_INCISSPAR = shareOf(order.INCISSPED);
        instalment.PAR_VRETISSPAR = shareOf(order.VRETISSPED);
        instalment.PAR_VALBASINS = shareOf(order.VALBASINSP);
        instalment.PAR_VRETINSPAR = shareOf(order.VRETINSPED);
        instalment.PAR_DESRETPAR = shareOf(order.campDESRETPED);
        // To the cent: the title and what the customer keeps back of it are its part of the note.
        instalment.PAR_VALLIQPAR = cents(shareOf(whole) - instalment.PAR_VRETISSPAR -
                                         instalment.PAR_VRETINSPAR - instalment.PAR_DESRETPAR);
    }
    // All of the substitution is charged with the first one, and all of the IRRF withheld from it, unless it is worth
    // no more than that: where services are charged whole with the last one, there may be nothing to pay before.
    TKTBFATURA& first = instalments.first();
    first.PAR_VALLIQPAR = cents(first.PAR_VALLIQPAR + order.campVALSTRPED);
    const auto bearer = std::ranges::find_if(
        instalments, [&](const TKTBFATURA& each) { return each.PAR_VALLIQPAR > order.VRETIRFPED; });
    TKTBFATURA& reduced = bearer == instalments.end() ? first : *bearer;
    reduced.PAR_VALLIQPAR = cents(reduced.PAR_VALLIQPAR - order.VRETIRFPED);
    reduced.PAR_VALBASIRF = order.VALBASIRFP;
    reduced.PAR_VRETIRFPAR = order.VRETIRFPED;

    // A complement of a tax has no gross value by which it could be spread.
    if (amount == 0) first.PAR_VALLIQPAR = order.campVALLIQPED;

    // A cent too many here would take a month of exactly the limit beyond it.
    for (const Field base :
         {&TKTBFATURA::PAR_VALSERPIS, &TKTBFATURA::PAR_VALSERFIN, &TKTBFATURA::PAR_VALSERCSO})
        giveRestToLast(instalments, base, order.VALBASCSOP);
    giveRestToLast(instalments, &TKTBFATURA::PAR_INCISSPAR, order.INCISSPED);
    giveRestToLast(instalments, &TKTBFATURA::PAR_VRETISSPAR, order.VRETISSPED);
    giveRestToLast(instalments, &TKTBFATURA::PAR_VALBASINS, order.VALBASINSP);
    giveRestToLast(instalments, &TKTBFATURA::PAR_VRETINSPAR, order.VRETINSPED);
    giveRestToLast(instalments, &TKTBFATURA::PAR_DESRETPAR, order.campDESRETPED);
    giveRestToLast(instalments, &TKTBFATURA::PAR_VALLIQPAR, order.campVALLIQPED);
    order.campVECTOPED = instalments.last().PAR_VECTOPAR;
}

void INT_CALCULA_COMISSAO_VENDEDOR(TmanFATURPED& order, bool isOnNetValue) {
    REGISTRA("INT_CALCULA_COMISSAO_VENDEDOR");
    const double amount = amountToSpread(order),
                 services = order.campMEIOPAGPED == "90" ? 0 : order.campVALSERPED,
                 grossBase = services + (order.campMATBASFATP == "+" ? order.valueOfBilledGoods() : 0);
    for (TKTBFATURA& instalment : order.KTBFATURA) {
        const double base = isOnNetValue ? instalment.PAR_VALLIQPAR
                                         : cents(grossBase * ratio(instalment.PAR_VALTOTPAR, amount));
        instalment.PAR_VALCOMIPAR = percentOf(base, order.campCOMIVENPED);
    }
    order.campVALCOMIPED = sumOf(order.KTBFATURA, &TKTBFATURA::PAR_VALCOMIPAR);
}

void completeInstalments(TmanFATURPED& order, WithholdingLimit limit, bool commissionIsOnNetValue) {
    undoContributions(order);
    withholdContributions(order, limit);
    INT_CALCULA_COMISSAO_VENDEDOR(order, commissionIsOnNetValue);
}
