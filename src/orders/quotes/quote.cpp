#include "orders/quotes/quote.h"

#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "orders/calculation/amounts.h"
#include "orders/calculation/due_dates.h"
#include "orders/calculation/instalment_values.h"
#include "orders/calculation/rest_of_shares.h"
#include "products/fiscal/cfop.h"

using Line = TTKTBPEMSERePRO;

int StoredQuote::CTV_APURACAOdoTOTALdeLINHAS(const QString& kinds) const {
    const int products =
        kinds.contains('C') ? countTextLines(KTBCTVPRODUTOS, &TTKTBPEMSERePRO::CTV_TBDESCRMATSER) : 0;
    const int services =
        kinds.contains('R') ? countTextLines(KTBCTVSERVICOS, &TTKTBPEMSERePRO::CTV_TBDESCRMATSER) : 0;
    return products + services + (products > 0 && services > 0 ? 3 : 0);
}

void StoredQuote::CALCULA_VALOR_TOTALdaCOTACAO() {
    VALMATCTV = sumOf(KTBCTVPRODUTOS, &Line::PEM_VALITEPEM);
    VALSERCTV = sumOf(KTBCTVSERVICOS, &Line::PEM_VALITEPEM);
    campVALDESCCTV =
        cents(sumOf(KTBCTVPRODUTOS, &Line::PEM_VALDCOMPEM) + sumOf(KTBCTVSERVICOS, &Line::PEM_VALDCOMPEM));
    TOTALCTV = cents(VALMATCTV + VALSERCTV + expenses());
}

static double leftToOrder(double quoted, double delivered, double waiting) {
    const double left = quoted - std::max(delivered, 0.0) - waiting;
    return std::max(0.0, FLOAT_ROUND(left, 3));  // as the balances have it
}

double leftToOrder(const Line& line, double waiting) {
    return leftToOrder(line.PEM_QTDITEPEM, line.CTV_QTDENTPEM, waiting);
}

double leftToOrder(const Cursor& item, double waiting) {
    return leftToOrder(item.number("QTDITEPEM"), item.number("QTDENTPEM"), waiting);
}

void takeDelivered(Line& line, const Line& stored) {
    for (double Line::*figure :
         {&Line::PEM_QTDITEPEMANT, &Line::CTV_QTDENTPEM, &Line::CTV_VUNIENTPEM, &Line::CTV_VITEENTPEM})
        line.*figure = stored.*figure;
}

static bool isFree(const QString& mainCfop, const QString& ownCfop) {
    const QString& cfop = ownCfop.isEmpty() ? mainCfop : ownCfop;
    // As long as nobody has said what kind of sale it is, it is one.
    return !cfop.isEmpty() && RECUPERA_BASEdeFATURAMENTOdoPRODUTO(cfop) != "+";
}

bool isFree(const StoredQuote& quote, const Line& product) {
    return isFree(quote.CODFISCTV, product.PEM_CODFISPEM);
}

bool isFree(const Cursor& quote, const Cursor& item) {
    return isFree(quote.text("CODFISCTV"), item.text("CODFISPEM"));
}

bool isSold(const StoredQuote& quote) {
    if (quote.CTV_RETORNA_QTDE_SERVICOS() > 0) return true;
    if (quote.CTV_RETORNA_QTDE_PRODUTOS() == 0) return !isFree(quote.CODFISCTV, {});
    return std::ranges::any_of(liveLines(quote.KTBCTVPRODUTOS),
                               [&](const Line& line) { return !isFree(quote, line); });
}

static double valueOfFreeGoods(const StoredQuote& quote) {
    double value = 0;
    for (const Line& line : liveLines(quote.KTBCTVPRODUTOS))
        if (isFree(quote, line)) value += line.PEM_VALITEPEM;
    return cents(value);
}

QString billingBaseOf(const StoredQuote& quote) {
    const bool isCharged =
        quote.CTV_RETORNA_QTDE_SERVICOS() > 0 || valueOfFreeGoods(quote) != quote.VALMATCTV;
    return isCharged && quote.MEIOPAGCTV != "90" ? "+" : "N";
}

double valueToPay(const StoredQuote& quote) {
    if (billingBaseOf(quote) != "+") return 0;
    double free = valueOfFreeGoods(quote);
    // Nobody collects the freight of a gift.
    if (quote.CONTEUDCTV != "S" && free == quote.VALMATCTV) free += quote.expenses();
    return cents(quote.TOTALCTV - free);
}

double inReais(double value, const StoredQuote& quote) {
    return quote.CODMOECTV.isEmpty() ? value : FLOAT_ROUND(value * quote.VALCOTCTV, 6);
}

QList<QuoteInstalment> APURA_VALORESdasPARCELAS(const StoredQuote& quote, const QList<TKTBFATURA>& ofOrder) {
    REGISTRA("APURA_VALORESdasPARCELAS: " + quote.CODTCPCTV);
    QList<QuoteInstalment> instalments;
    for (const TKTBFATURA& each : ofOrder) {
        const double share = ratio(each.PAR_VALTOTPAR, grossValueOf(ofOrder));
        instalments << QuoteInstalment{each.PAR_VECTOPAR, cents(quote.TOTALCTV * share)};
    }
    const auto known = readPaymentCondition(quote.CODTCPCTV);
    const PaymentCondition terms = known.value_or(PaymentCondition());
    const QList<QDate> dates = known ? CALCULA_VENCIMENTOS(terms, quote.DBASFATCTV) : QList{znGERAL.DATADIA};
    const int count = int(dates.size());
    for (int i = 0; i < count && ofOrder.isEmpty(); ++i)
        instalments << QuoteInstalment{dates[i], partOfInstalment(terms, i, count, quote.TOTALCTV)};
    std::vector<double*> shares;
    for (QuoteInstalment& instalment : instalments) shares.push_back(&instalment.value);
    giveRestToLast(shares, quote.TOTALCTV);
    return instalments;
}
