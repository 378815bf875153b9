#include "orders/quotes/quote_lines.h"

#include "billing_tables/billing_parameters.h"
#include "framework/codes/currency_quotation.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/ui/messages.h"
#include "orders/calculation/amounts.h"
#include "orders/calculation/order_rates.h"
#include "orders/integration/open_orders.h"
#include "orders/quotes/quote_store.h"
#include "orders/saving/main_cfop.h"
#include "orders/saving/order_checks.h"
#include "orders/saving/proposals.h"
#include "orders/saving/stock_check.h"
#include "parties/customers.h"
#include "products/catalogue/products.h"
#include "products/fiscal/cfop.h"
#include "products/stock/deposits.h"
#include "products/stock/positions.h"

namespace {

using Line = TTKTBPEMSERePRO;

double valueAt(const Line& line, double price) {
    return cents(line.PEM_QTDITEPEM * price / unitsOfPrice(line.PEM_UNIVALPEM));
}

void setPrice(Line& line, double price) {
    line.PEM_CUSUNIPEM = price;
    line.PEM_VALITEPEM = valueAt(line, price);
    line.PEM_VALDCOMPEM = cents(valueAt(line, line.PEM_CUSDIGPEM) - line.PEM_VALITEPEM);
}

// In cents, unless rounding changes the discount itself: half a percent off what is sold by the ton is less
// than one.
double discounted(double price, double percent) {
    const double exact = (100 - percent) / 100 * price, rounded = roundedPrice(exact);
    const bool isNearEnough = price == cents(price) && std::abs(rounded - exact) <= (price - exact) / 10;
    return isNearEnough ? rounded : FLOAT_ROUND(exact, 4);
}

bool hasDiscount(const Line& line) {
    return line.PEM_CUSUNIPEM < line.PEM_CUSDIGPEM;
}

// Of a line that may have been lowered more than once, in percent. What was off before the last time is only
// seen in its price, which has been rounded: the same percentage, or the shortest one that comes near.
double discountOf(const StoredQuote& quote, const Line& line) {
    const double last = quote.campPERDESCTV, price = line.PEM_CUSDIGPEM;
    if (line.PEM_CUSUNIPEM == discounted(price, last)) return last;
    const auto differenceAfter = [&](double before) {
        return std::abs(discounted(discounted(price, before), last) - line.PEM_CUSUNIPEM);
    };
    const double exact = 100 - 100 * ratio(line.PEM_CUSUNIPEM, price * (100 - last) / 100);
    double before = last;
    if (differenceAfter(before) != 0) before = FLOAT_ROUND(exact, 1);
    if (differenceAfter(before) > 0.015) before = FLOAT_ROUND(exact, 2);
    return 100 - (100 - before) * (100 - last) / 100;
}

// Another price, lowered as much as the line is, or was before it was confirmed anew; 0 when it never was.
double loweredLike(const StoredQuote& quote, Line line, double price) {
    if (!hasDiscount(line)) line.PEM_CUSUNIPEM = line.CTV_CUSUNIANT;
    if (price == line.PEM_CUSDIGPEM || line.PEM_CUSUNIPEM == 0) return line.PEM_CUSUNIPEM;
    return discounted(price, discountOf(quote, line));
}

// Keeps the line's discount. With the price that was agreed on it is worth what it was, to the cent.
void changePrice(const TmanFATURCTV& quote, Line& line, const Line* agreed, double newPrice,
                 const QString& unit) {
    const double price = priceFor(line.PEM_UNIVALPEM, newPrice, unit);
    if (line.PEM_CUSDIGPEM == price) return;
    const bool isLowered = hasDiscount(line);
    const bool isAgreed = agreed && hasDiscount(*agreed) && price == agreed->PEM_CUSDIGPEM &&
                          quote.campPERDESCTV == quote.asLoaded->campPERDESCTV;
    line.CTV_CUSUNIANT = isAgreed ? agreed->PEM_CUSUNIPEM : loweredLike(quote, line, price);
    line.PEM_CUSDIGPEM = price;
    setPrice(line, isLowered ? line.CTV_CUSUNIANT : price);
    line.PEM_FLAGALT = fmALTERACAO;
}

// New prices withdraw an approval of the former ones.
void reprice(StoredQuote& quote, const std::function<double(const Line&)>& priceOf) {
    for (TKTBPEMSERePRO* lines : {&quote.KTBCTVPRODUTOS, &quote.KTBCTVSERVICOS})
        for (Line& line : liveLines(*lines)) {
            setPrice(line, priceOf(line));
            line.CTV_CUSUNIANT = 0;
            line.PEM_FLAGALT = fmALTERACAO;
            quote.campCODDESCTV = "S";
        }
}

void store(const StoredQuote& quote, TKTBPEMSERePRO& lines, Line* former, Line line) {
    line.CTV_CUSUNIANT = former && former->isLive() ? loweredLike(quote, *former, line.PEM_CUSDIGPEM) : 0;
    line.PEM_FLAGALT = former ? fmALTERACAO : fmINCLUSAO;
    line.CTV_TBDESCRMATSER.removeIf([](const QString& text) { return text.trimmed().isEmpty(); });
    (former ? *former : lines.emplace_back()) = line;
}

bool hasRoomFor(const TKTBPEMSERePRO& lines, const Line* former) {
    return (former && former->isLive()) || countLive(lines) < KMAXIMOdeITENS;
}

bool hasDescription(const Line& line) {
    return !line.CTV_TBDESCRMATSER.value(0).trimmed().isEmpty();
}

// Its order would be refused. What is lent leaves such a deposit, and a van's goods are in another one.
bool isInBlockedDeposit(const StoredQuote& quote, const Line& line) {
    const QString &cfop = quote.cfopOf(line), operation = RECUPERA_TIPO_OPERACAO(cfop);
    return (cfop.isEmpty() || operation == "V") &&
           ESTOQTDE.seek({depositFor(line.PEM_CODMATPEM, cfop, quote.CODCLICTV)}) &&
           !TDE_VERIFICAseLIBERADOparaFATURAMENTO();
}

QString faultOfProduct(const StoredQuote& quote, const Line& line, const Line* former) {
    if (!ESTOQMAT_DBSEEK_VALIDANDO_SITUACAO(line.PEM_CODMATPEM, msgSEM_MENSAGEM)) return KMENS_GERAL;
    if (!hasRoomFor(quote.KTBCTVPRODUTOS, former))
        return QString("ESTOUROU A QUANTIDADE MÁXIMA DE PRODUTOS PERMITIDO NA COTAÇÃO DE VENDA: %1")
            .arg(KMAXIMOdeITENS);
    if (!hasDescription(line)) return "DESCRIÇÃO DO PRODUTO NÃO FOI INFORMADA.";
    if (znGERAL.KNFEmAMBIENTE != "N" && !line.CTV_TBDESCRMATSER.mid(3).join("").trimmed().isEmpty())
        return "PARA A NOTA FISCAL ELETRÔNICA A DESCRIÇÃO DO PRODUTO NÃO PODE TER MAIS QUE 3 LINHAS.";
    if (line.PEM_QTDITEPEM <= 0) return "QUANTIDADE DO PRODUTO NÃO FOI INFORMADA.";
    if (line.PEM_CUSDIGPEM <= 0) return "VALOR UNITÁRIO DO PRODUTO NÃO FOI INFORMADO.";
    if (!former && isInBlockedDeposit(quote, line)) return KMENS_GERAL;
    return faultOfPurchaseOrder(line, quote.NUMPCOCTV);
}

QString faultOfService(const Line& line) {
    if (line.PEM_QTDITEPEM <= 0) return "QUANTIDADE DE SERVIÇO NÃO FOI INFORMADA.";
    if (line.PEM_CUSDIGPEM == 0) return "CUSTO UNITÁRIO DO SERVIÇO NÃO FOI INFORMADO.";
    return hasDescription(line) ? QString() : "DESCRIÇÃO DO SERVIÇO NÃO FOI INFORMADA.";
}

}  // namespace

DocumentCurrency currencyOf(const StoredQuote& quote) {
    return {quote.CODMOECTV, quote.DATCOTCTV.isValid() ? quote.DATCOTCTV : znGERAL.DATADIA};
}

ProposedProduct proposeProduct(const StoredQuote& quote) {
    Line line;
    line.PEM_TIPODOCPEM = "C";
    line.PEM_CODMATPEM = ESTOQMAT.table.text("CODIGOMAT");
    line.PEM_UNIVALPEM = ABREFLAG(flg04UNIVALMAT);
    line.CTV_DESMAXCTV = APURA_PERC_DESCONTO_MAXIMO();
    line.CTV_TBDESCRMATSER = DESCRICAOdoPRODUTO_PREPARA_MATRIZ({}, ABREFLAG(flg04DESCRXLIN));
    // A supplier's discount is for what he buys as a customer.
    const bool hasNoneOfHisOwn = buys(quote.CODFISCTV) && !hasFixedPriceFor(quote.CODCLICTV);
    const SalePrice price =
        IDENTIFICA_PRECOdeVENDA({}, hasNoneOfHisOwn ? QString() : quote.CODCLICTV, currencyOf(quote));
    line.PEM_CUSDIGPEM = line.CTV_PRECOVENCTV = price.value;
    return {line, price.vtISPRECOdoCLIENTE};
}

// Work on a customer's material is in no stock. Where the CFOP leaves that open, the order decides. What is
// billed in advance leaves the stock later.
static bool needsStock(const StoredQuote& quote, const Line& line) {
    const QString& code = quote.cfopOf(line);
    const auto cfop = cursorByKey(LIVROFIS.table);
    if (IDENTIFICAseCFOPdeFATURAMENTO_ANTECIPADO(code) || !cfop->seek(code)) return true;
    const QString rule = ABREFLAG(*cfop, flg11MOVESTFIS);
    return rule != "N" && rule != "I";
}

static bool acceptsReservation(const StoredQuote& quote, Line line, const WaitingProducts& waiting,
                               TmsgOPCAO option = msgCOM_MENSAGEM) {
    line.PEM_QTDITEPEM = leftToOrder(line, waiting[line.PEM_CODMATPEM]);
    return line.PEM_QTDITEPEM <= line.PEM_QTDITEPEMANT || !needsStock(quote, line) ||
           acceptsStockLeft({line.PEM_CODMATPEM}, line,
                            "Saldo após Cotação: ", "Confirma Reserva do Produto ?", {}, option);
}

static bool acceptsAll(const StoredQuote& quote, TmsgOPCAO option) {
    const WaitingProducts waiting = waitingForQuote(quote.NUMCOTCTV);
    return std::ranges::all_of(liveLines(quote.KTBCTVPRODUTOS), [&](const Line& line) {
        return acceptsReservation(quote, line, waiting, option);
    });
}

bool acceptsReservations(const StoredQuote& quote) {
    return !holdsProducts(quote) || acceptsAll(quote, msgCOM_MENSAGEM);
}

bool areReservationsStillInStock(const StoredQuote& quote) {
    return !holdsProducts(quote) || ABREFLAG(flg13QTDNAODIS) != "B" || acceptsAll(quote, msgSEM_MENSAGEM);
}

// A customer's own price may stand beside a table that was chosen for another one.
double listPriceToday(const StoredQuote& quote, const Line& line) {
    const auto priceOf = [&](const Line& each) {
        return listPriceOf(each, quote.CODCLICTV, currencyOf(quote), Quotations::OrTheLast);
    };
    Line own = line;
    own.PEM_CODPREPEM.clear();
    const bool isHisOwn = line.PEM_INFORMADOS.startsWith(kOfCustomer) && line.PEM_CUSDIGPEM == priceOf(own);
    return isHisOwn ? line.PEM_CUSDIGPEM : priceOf(line);
}

// Of the current product, unless the line has the price of the quote as it was saved. What costs as much as
// the list says today has neither a discount nor a typed price.
static void takeListPrice(const TmanFATURCTV& quote, Line& line) {
    const auto& saved = quote.asLoaded;
    const bool isComparable = saved && saved->CODMOECTV == quote.CODMOECTV;
    const QString formerCustomer =
        saved && saved->CODCLICTV != quote.CODCLICTV ? saved->CODCLICTV : QString();
    const double today = listPriceToday(quote, line);
    const Line* agreed = isComparable && line.PEM_CUSUNIPEM != today
                             ? agreedLine(saved->KTBCTVPRODUTOS, line, formerCustomer)
                             : nullptr;
    line.CTV_PRECOVENCTV = agreed ? agreed->CTV_PRECOVENCTV : today;
    line.CTV_DESMAXCTV = agreed ? agreed->CTV_DESMAXCTV : APURA_PERC_DESCONTO_MAXIMO();
}

// The list may have changed since it was proposed, so a product notes it. Earlier versions haven't.
static bool hasTypedPrice(const Line& line) {
    const QString by = line.PEM_INFORMADOS.left(1).trimmed();
    return line.PEM_CUSDIGPEM != 0 &&
           (by.isEmpty() ? line.PEM_CUSDIGPEM != line.CTV_PRECOVENCTV : by == kTyped);
}
static void notePrice(Line& line, bool isTyped, bool isOwn) {
    proposerOf(line, ProposedOfProduct::Price) = isTyped ? kTyped : isOwn ? kOfCustomer : kUsual;
}
// Of the current product. Earlier versions haven't noted that it was the customer's own.
static bool hasOwnPriceOf(const QString& customer, const Line& line) {
    return line.PEM_INFORMADOS.startsWith(kOfCustomer) || isPricedForCustomer(customer);
}

// Of the current product. Where only tables have a price, nobody has proposed the lowest of them.
static bool hasListPrice(const Line& line) {
    const Table& product = ESTOQMAT.table;
    return !line.PEM_CODPREPEM.isEmpty() || product.number("PRECOVEN") != 0 ||
           product.number("PREVENMOE") != 0;
}

static void noteCfop(const StoredQuote& quote, Line& line, const Line* former) {
    QString& own = line.PEM_CODFISPEM;
    if (former && former->isLive() && own == former->PEM_CODFISPEM) return;
    line.PEM_CFODIGPEM = {};
    if (meansMainCfop(own, quote.CODFISCTV)) own.clear();
    proposerOf(line, ProposedOfProduct::Cfop) = own.isEmpty() ? kUsual : kTyped;
}

bool PRODUTOS_MANUT_KMENS(TmanFATURCTV& quote, const Line& typed) {
    REGISTRA("PRODUTOS_MANUT_KMENS");
    Line* former = PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(quote.KTBCTVPRODUTOS, typed.PEM_CODMATPEM);
    if (!APRESENTA_KMENS(faultOfProduct(quote, typed, former))) return false;
    Line line = typed;
    line.PEM_TIPODOCPEM = "C";
    line.PEM_CODUNIPEM = ESTOQMAT.table.text("CODUNIMAT");
    takeDelivered(line, former ? *former : Line());  // also of one that was deleted and typed again
    // What is being produced for it need not be there yet.
    if (holdsProducts(quote) && !acceptsReservation(quote, line, waitingForQuote(quote.NUMCOTCTV)))
        return false;

    setPrice(line, line.PEM_CUSDIGPEM);
    takeListPrice(quote, line);
    const bool isOwn = hasOwnPriceOf(quote.CODCLICTV, line),
               isUsual = line.PEM_CUSDIGPEM == line.CTV_PRECOVENCTV && (isOwn || hasListPrice(line)),
               isAsProposed =
                   former && former->PEM_CUSDIGPEM == line.PEM_CUSDIGPEM && !hasTypedPrice(*former);
    notePrice(line, !isUsual && !isAsProposed, isOwn);
    noteCfop(quote, line, former);
    const bool isAsApproved = former && former->isLive() && former->PEM_VALITEPEM == line.PEM_VALITEPEM &&
                              former->PEM_CUSUNIPEM == line.PEM_CUSUNIPEM;
    if (!isAsApproved) quote.campCODDESCTV = "S";
    store(quote, quote.KTBCTVPRODUTOS, former, line);
    return true;
}

bool SERVICOS_MANUT_KMENS(StoredQuote& quote, int itemNumber, Line typed) {
    REGISTRA("SERVICOS_MANUT_KMENS");
    if (!APRESENTA_KMENS(faultOfService(typed))) return false;
    Line* former = PEM_PESQUISA_SERVICOnaTABELA(quote.KTBCTVSERVICOS, itemNumber);
    if (!hasRoomFor(quote.KTBCTVSERVICOS, former))
        return APRESENTA_KMENS(
            QString("ESTOUROU A QUANTIDADE MÁXIMA DE SERVIÇOS PERMITIDO NA COTAÇÃO DE VENDA: %1")
                .arg(KMAXIMOdeITENS));
    typed.PEM_TIPODOCPEM = "R";
    typed.PEM_CODMATPEM = QString::number(itemNumber).rightJustified(10);
    setPrice(typed, typed.PEM_CUSDIGPEM);
    store(quote, quote.KTBCTVSERVICOS, former, typed);
    return true;
}

void followCfop(StoredQuote& quote, const StoredQuote& typed, const std::optional<TypedCfop>& typedMain) {
    const bool isForAnother = quote.CODCLICTV != typed.CODCLICTV,
               isOther = isForAnother || quote.CODFISCTV != typed.CODFISCTV;
    for (int place = 0; auto& line : quote.KTBCTVPRODUTOS) {
        Line known = typed.KTBCTVPRODUTOS[place++];
        line.PEM_CODFISPEM = known.PEM_CODFISPEM;
        line.PEM_CFODIGPEM = known.PEM_CFODIGPEM;
        proposerOf(line, ProposedOfProduct::Cfop) = proposerOf(known, ProposedOfProduct::Cfop);
    }
    if (!isOther) return;
    noteTypedCfops(quote.KTBCTVPRODUTOS, typedFor(typed.CODCLICTV, typed.CODFISCTV, typed.ORIGENSCTV));
    const ChangedMain change = changedMain(quote.CODCLICTV, quote.CODFISCTV, typedMain, typed.CODCLICTV,
                                           typed.CODFISCTV, quote.KTBCTVPRODUTOS);
    for (Line& line : quote.KTBCTVPRODUTOS) followMainCfop(line, change);
}

// One that nobody knows for the new customer is 0, and has to be typed before the quote is saved.
void renewPrices(TmanFATURCTV& quote) {
    const TznADM::QuotedRun quotations;  // a missing one is asked for once, not for each product
    const auto priceIn = [&quote](const QString& table) {
        return IDENTIFICA_PRECOdeVENDA(table, quote.CODCLICTV, currencyOf(quote));
    };
    const auto& stored = quote.asLoaded;
    const StoredQuote* agreedOn = stored && stored->CODMOECTV == quote.CODMOECTV ? stored.get() : nullptr;
    for (Line& line : liveLines(quote.KTBCTVPRODUTOS)) {
        if (!ESTOQMAT.seek({line.PEM_CODMATPEM})) continue;
        // What is usual is so for everybody, and stays as it was agreed on. A customer's own price is for nobody
        // else; when he comes back he has the one that was stored.
        const Line* agreed =
            agreedOn ? PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(agreedOn->KTBCTVPRODUTOS, line.PEM_CODMATPEM)
                     : nullptr;
        const bool isUsual = agreed && !hasOwnPriceOf(stored->CODCLICTV, line),
                   isBack = agreed && stored->CODCLICTV == quote.CODCLICTV &&
                            hasOwnPriceOf(quote.CODCLICTV, *agreed),
                   needsNoTable = isBack || priceIn({}).vtISPRECOdoCLIENTE, isTyped = hasTypedPrice(line);
        // A table that was chosen for the former customer is not for one who has a price of his own. But what
        // only tables have a price for costs him that, less his discount.
        const QString chosen = line.PEM_CODPREPEM;
        const bool isHisOwn =
            needsNoTable || (!isTyped && !chosen.isEmpty() && priceIn(chosen).vtISPRECOdoCLIENTE);
        if (needsNoTable) line.PEM_CODPREPEM.clear();
        const double former = isHisOwn ? 0 : std::exchange(line.PEM_CUSDIGANT, 0);
        // Nobody could have typed another one than a customer's own into his new quote.
        if (!isTyped || (isHisOwn && !stored)) {
            if (isHisOwn && (isTyped || isUsual)) line.PEM_CUSDIGANT = line.PEM_CUSDIGPEM;
            notePrice(line, former != 0 && !stored, isHisOwn);
            if (isBack)
                changePrice(quote, line, agreed, agreed->PEM_CUSDIGPEM, agreed->PEM_UNIVALPEM);
            else if (former != 0)
                changePrice(quote, line, agreed, former, line.PEM_UNIVALPEM);
            else if (isHisOwn || !isUsual)
                changePrice(quote, line, agreed, priceIn(line.PEM_CODPREPEM).value, ABREFLAG(flg04UNIVALMAT));
        }
        takeListPrice(quote, line);
        line.PEM_CODPREPEM = chosen;
    }
}

void judgeAnew(TmanFATURCTV& quote) {
    const TznADM::QuotedRun quotations;  // a missing one is asked for once, not for each product
    for (Line& line : liveLines(quote.KTBCTVPRODUTOS)) {
        if (!ESTOQMAT.seek({line.PEM_CODMATPEM})) continue;
        notePrice(line, hasTypedPrice(line), hasOwnPriceOf(quote.CODCLICTV, line));
        takeListPrice(quote, line);
    }
}

void applyDiscount(StoredQuote& quote, DiscountBase base) {
    const auto price = base == DiscountBase::TypedPrice ? &Line::PEM_CUSDIGPEM : &Line::PEM_CUSUNIPEM;
    reprice(quote, [&](const Line& line) { return discounted(line.*price, quote.campPERDESCTV); });
}

bool lacksDiscount(const TmanFATURCTV& quote, const Line& line) {
    const auto& agreed = quote.asLoaded;
    if (line.CTV_CUSUNIANT != 0 || !agreed || agreed->campPERDESCTV != quote.campPERDESCTV) return true;
    return std::ranges::none_of(agreed->KTBCTVPRODUTOS + agreed->KTBCTVSERVICOS, [&](const Line& each) {
        return each.PEM_CODMATPEM == line.PEM_CODMATPEM && !hasDiscount(each);
    });
}

void completeDiscount(StoredQuote& quote, const QSet<QString>& typedSince) {
    double percent = quote.campPERDESCTV, highest = 0;
    for (Line line : quote.KTBCTVPRODUTOS + quote.KTBCTVSERVICOS) {
        if (line.CTV_CUSUNIANT != 0) line.PEM_CUSUNIPEM = line.CTV_CUSUNIANT;  // more of it was typed since
        if (line.isLive() && hasDiscount(line) && line.PEM_CUSDIGPEM > highest) {
            highest = line.PEM_CUSDIGPEM;
            percent = discountOf(quote, line);
        }
    }
    reprice(quote, [&](const Line& line) {
        if (!typedSince.contains(line.PEM_CODMATPEM) || hasDiscount(line)) return line.PEM_CUSUNIPEM;
        return line.CTV_CUSUNIANT != 0 ? line.CTV_CUSUNIANT : discounted(line.PEM_CUSDIGPEM, percent);
    });
}

void restoreTypedPrices(StoredQuote& quote) {
    reprice(quote, [](const Line& line) { return line.PEM_CUSDIGPEM; });
    quote.campPERDESCTV = 0;
}
