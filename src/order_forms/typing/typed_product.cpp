#include "order_forms/typing/typed_product.h"

#include <QRegularExpression>

#include "framework/codes/code_tables.h"
#include "framework/codes/fiscal/tax_situations.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/text/numbers.h"
#include "orders/calculation/amounts.h"
#include "orders/calculation/order_rates.h"
#include "orders/integration/quoted_terms.h"
#include "orders/saving/main_cfop.h"
#include "orders/saving/order_checks.h"
#include "orders/saving/order_fields.h"
#include "orders/saving/order_save.h"
#include "orders/saving/proposals.h"
#include "orders/saving/proposed_product.h"
#include "orders/saving/purpose_checks.h"
#include "orders/saving/returned_goods.h"
#include "parties/customers.h"
#include "products/catalogue/products.h"
#include "products/fiscal/cfop.h"
#include "products/fiscal/icms_rates.h"
#include "products/fiscal/icms_situations.h"
#include "products/fiscal/ncm.h"
#include "products/fiscal/simples_situations.h"
#include "products/stock/deposits.h"

namespace {

using Line = TTKTBPEMSERePRO;
using Order = TmanFATURPED;
const Table& product = DMESTOQUE.TBESTOQmat;

constexpr struct TaxBlock {
    const char* title;
    TypedTax TypedProduct::*typed;
    bool Line::*isTyped;
    double Line::*base, Line::*rate, Line::*value;
    double Line::*ownIcms = nullptr;  // only the substitution has it, and needs no rate
} kTaxBlocks[] = {
    {"DADOS DO ICMS", &TypedProduct::icms, &Line::PEM_ISICMSINFORMADO, &Line::PEM_INCICMPEM,
     &Line::PEM_ALIQICMPEM_AliquotaPropria, &Line::PEM_VALICMPEM},
    {"DADOS DO ICMS S.T.", &TypedProduct::substitution, &Line::PEM_ISSTRINFORMADO, &Line::PEM_INCSTRPEM,
     &Line::PEM_STRPERPEM_IVAdoST, &Line::PEM_VALSTRPEM, &Line::PEM_VDEDSTRPEM},
    {"DADOS DO PIS DA OPERAÇÃO ", &TypedProduct::pis, &Line::PEM_ISPISINFORMADO, &Line::PEM_INCPISCPEM,
     &Line::PEM_ALIPISCPEM, &Line::PEM_VALPISCPEM},
    {"DADOS DO COFINS DA OPERAÇÃO", &TypedProduct::cofins, &Line::PEM_ISFININFORMADO, &Line::PEM_INCFINCPEM,
     &Line::PEM_ALIFINCPEM, &Line::PEM_VALFINCPEM},
    {"DADOS DO IPI", &TypedProduct::ipi, &Line::PEM_ISIPIINFORMADO, &Line::PEM_INCIPIPEM,
     &Line::PEM_ALIQIPIPEM, &Line::PEM_VALIPIPEM},
};

// Proposing

// One that is in the order keeps the price that it has.
void proposePrice(TypedProduct& item, const Order& order, const std::optional<ReferencedNote>& returned) {
    const bool needsNone =
        order.KISINFVALTOT || (item.isInOrder && !isPricedForCustomer(order.campCODCLIPED));
    const SalePrice price = needsNone ? SalePrice() : proposedPriceOfItem(order, returned, {});
    // What was consigned costs what it did then.
    const bool isAgreed =
        hasPricesOfAnotherNote(order) || IDENTIFICAseCFOPdeBAIXAdeCONSIGNACAO(order.cfopOf(item.line));
    item.hasCustomersPrice = price.vtISPRECOdoCLIENTE && !isAgreed;
    if (item.isInOrder) return;
    item.line.PEM_UNIVALPEM = ABREFLAG(flg04UNIVALMAT);
    item.line.PEM_CUSDIGPEM = price.value;
    item.line.PEM_CODPREPEM = price.ofTable;
}

// Used goods may have one code for all: only their description tells which of them comes back.
void describeAsSold(Line& line, const Line& sold) {
    constexpr auto value = ProposedOfProduct::Description;
    if (isBy(kOfRegister, sold, value) || sold.PEM_TBDESCRMATSER.join("").isEmpty())
        return;  // as the books have none
    line.PEM_TBDESCRMATSER = sold.PEM_TBDESCRMATSER;
    proposerOf(line, value) = kTyped;
}

TypedProduct newProduct(const Order& order, const std::optional<ReferencedNote>& returned) {
    TypedProduct item;
    item.line = proposedProduct(order, returned);
    describeAsSold(item.line, lineOf(returned, item.line.PEM_CODMATPEM));
    if (const QString cfop = cfopOfReturn(order.campCODFISPED1, returned); !cfop.isEmpty()) {
        item.line.PEM_CODFISPEM = cfop;
        proposerOf(item.line, ProposedOfProduct::Cfop) = kTyped;
    }
    completeProduct(order, item.line);
    return item;
}

TypedProduct productOfLine(const Line& line) {
    TypedProduct item{line, {}, {}, {}, {}, {}, true};
    for (const TaxBlock& block : kTaxBlocks)
        if (std::exchange(item.line.*block.isTyped, false))
            item.*block.typed = {line.*block.base, line.*block.rate, line.*block.value,
                                 block.ownIcms ? line.*block.ownIcms : 0};
    return item;
}

// Checking. The first check leaves products, deposits and CFOPs on those of the item.

bool isSold() {
    return product.text("SITUATIMAT") != "N" && ABREFLAG(flg12BLOQFATMAT) != "B";
}

ItemFault checkCodes(const Order& order, const TypedProduct& item) {
    const Line& line = item.line;
    if (!seekProductToType(order, line.PEM_CODMATPEM, msgSEM_MENSAGEM))
        return {KMENS_GERAL, &line.PEM_CODMATPEM};
    if (!ESTOQTDE.DBSEEK(line.PEM_CODTDEPEM, msgSEM_MENSAGEM)) return {KMENS_GERAL, &line.PEM_CODTDEPEM};
    const Line* known = PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(order.KTBPEDPRODUTOS, line.PEM_CODMATPEM);
    if (known && known->isLive() &&
        line.PEM_QTDITEPEM > qMax(known->PEM_QTDITEPEM, known->PEM_QTDITEPEMANT) &&
        !isForEndedGoods(order.campCODFISPED1) && !isSold())
        return {
            "O PRODUTO ESTÁ INATIVO OU BLOQUEADO PARA FATURAMENTO. NO PEDIDO A QUANTIDADE DELE SÓ PODE DIMINUIR.",
            &line.PEM_QTDITEPEM};
    if (!LIVROFIS.DBSEEK(order.cfopOf(line), msgSEM_MENSAGEM)) return {KMENS_GERAL, &line.PEM_CODFISPEM};
    if ((known && known->isLive()) || order.PED_RETORNA_QTDE_PRODUTOS() < KMAXIMOdeITENS) return {};
    return {QString("ESTOUROU A QUANTIDADE MÁXIMA DE PRODUTOS PERMITIDO NO PEDIDO DE VENDA: %1")
                .arg(KMAXIMOdeITENS),
            &line.PEM_CODMATPEM};
}

ItemFault checkQuantityAndValue(const Order& order, const TypedProduct& item) {
    const Line& line = item.line;
    if (line.PEM_QTDITEPEM <= 0) return {"QUANTIDADE DE PRODUTO NÃO FOI INFORMADO.", &line.PEM_QTDITEPEM};
    if (lacksPrice(line, item.returned))
        return {"VALOR UNITÁRIO DO PRODUTO NÃO FOI INFORMADO.", &line.PEM_CUSDIGPEM};
    const double value = typedValueOf(line, order.KISINFVALTOT);
    if (line.PEM_VALDCOMPEM > value) {
        return {"DESCONTO COMERCIAL MAIOR QUE O VALOR DO PRODUTO. NÃO PODE.\r\nValor do produto: " +
                    TRANSF(value, "@T 999,999,999.99"),
                &line.PEM_VALDCOMPEM};
    }
    return {};
}

ItemFault checkDeposit(const Order&, const TypedProduct& item) {
    const QString& deposit = item.line.PEM_CODTDEPEM;
    if (LIVROFIS.table.text("OPERAFIS") == "V" && !TDE_VERIFICAseLIBERADOparaFATURAMENTO())
        return {KMENS_GERAL, &deposit};
    return {faultOfCounterpart(deposit), &deposit};
}

ItemFault checkPurchaseOrder(const Order& order, const TypedProduct& item) {
    const Line& line = item.line;
    const QString fault = faultOfPurchaseOrder(line, order.campNUMPCOPED);
    if (line.PEM_ITEMPCOPEM == 0) return {fault, &line.PEM_ITEMPCOPEM};
    return {fault, &line.PEM_NUMPCOPEM};
}

ItemFault checkTotal(const Order& order, const TypedProduct& item) {
    const double total = typedValueOf(item.line, order.KISINFVALTOT);
    if (total <= 9'999'999) return {};
    return {
        "CUSTO TOTAL DO PRODUTO ULTRAPASSA A 10 MILHÕES. SISTEMA NÃO COMPORTA ESSE VALOR. ENTRE EM CONTATO COM A ZUNO.\r\nCusto total do produto: " +
            TRANSF(total, "@T 999,999,999.9999"),
        order.KISINFVALTOT ? &item.line.PEM_CUSDIGPEM : &item.line.PEM_QTDITEPEM};
}

ItemFault checkDescription(const Order&, const TypedProduct& item) {
    const QStringList& lines = item.line.PEM_TBDESCRMATSER;
    if (lines.isEmpty()) return {"DESCRIÇÃO DO PRODUTO NÃO FOI INFORMADA.", &lines};
    if (lines.size() <= 3 || znGERAL.KNFEmAMBIENTE == "N") return {};
    return {"PARA A NOTA FISCAL ELETRÔNICA A DESCRIÇÃO DO PRODUTO NÃO PODE TER MAIS QUE 3 LINHAS.", &lines};
}

// They all come from the CFOP.
ItemFault checkTaxSituations(const Order& order, const TypedProduct& item) {
    return {faultOfTaxSituations(order, item.line, item.returned, TaxesOf::TypedProduct),
            &item.line.PEM_CODFISPEM};
}

ItemFault checkOtherInformation(const Order& order, const TypedProduct& item) {
    const Line& line = item.line;
    if (!MAT_VALIDA_CODIGOdoFCI(line.PEM_NUMFCIPEM)) return {KMENS_GERAL, &line.PEM_NUMFCIPEM};
    if (!CODIGOdoCEST_VALIDACAO(line.PEM_CODCESTPEM)) return {KMENS_GERAL, &line.PEM_CODCESTPEM};
    static const QRegularExpression nve("^([A-Z]{2}[0-9]{4})?$");
    if (!nve.match(line.PEM_CODNVEPEM).hasMatch())
        return {
            "CODIFICAÇÃO NVE INVÁLIDA. DEVERÁ TER DUAS LETRAS MAIÚSCULAS E QUATRO DÍGITOS, COMO AA0001: " +
                line.PEM_CODNVEPEM,
            &line.PEM_CODNVEPEM};
    if (znGERAL.KISCESTehOBRIG && line.PEM_CODCESTPEM.isEmpty() &&
        IDENTIFICAseCALCULA_SUBSTITUICAO(order.cfopOf(line)))
        return {"CÓDIGO CEST NÃO FOI INFORMADO PARA CFOP QUE CALCULA SUBSTITUIÇÃO TRIBUTÁRIA." +
                    line.PEM_CODMATPEM,
                &line.PEM_CODCESTPEM};
    if (CONSISTENCIAdosTRIBUTOS_DEVOLVIDOS(order.campFINANFEPED, line.PEM_PDEVMATPEM, line.PEM_VDEVIPIPEM))
        return {};
    if (line.PEM_VDEVIPIPEM == 0) return {KMENS_GERAL, &line.PEM_VDEVIPIPEM};
    return {KMENS_GERAL, &line.PEM_PDEVMATPEM};
}

ItemFault checkImport(const Order& order, const TypedProduct& item) {
    const Line& line = item.line;
    if (!order.KIS_NFdeIMPORTACAO) return {};
    if (line.PEM_NUMADICPEM == 0)
        return {"NÚMERO DA ADIÇÃO DO PRODUTO DE IMPORTAÇÃO NÃO FOI INFORMADO.", &line.PEM_NUMADICPEM};
    if (line.PEM_SEQADICPEM != 0) return {};
    return {"NÚMERO SEQUENCIAL DO ITEM DENTRO DA ADIÇÃO DO PRODUTO DE IMPORTAÇÃO NÃO FOI INFORMADO.",
            &line.PEM_SEQADICPEM};
}

// Marks in the line which of its taxes were typed.
void markTypedTaxes(Line& line, const TypedProduct& item) {
    for (const TaxBlock& block : kTaxBlocks) line.*block.isTyped = item.*block.typed != TypedTax();
}

// A substitution that was typed needs no margin.
ItemFault checkClassification(const Order&, const TypedProduct& item) {
    Line line = item.line;
    markTypedTaxes(line, item);
    return {faultOfClassification(line, item.returned), &item.line.PEM_CODMATPEM};
}

ItemFault checkPlacesOfTypedTaxes(const Order& order, const TypedProduct& item) {
    Line line = item.line;
    markTypedTaxes(line, item);
    if (const auto note = returnedNote(order)) takeTaxesOfReturnedNote(order, *note, line);
    const MisplacedTax misplaced = misplacedTax(line);
    for (const TaxBlock& block : kTaxBlocks)
        if (block.isTyped == misplaced.isTyped) return {misplaced.reason, &(item.*block.typed).value};
    return {};
}

ItemFault checkTypedTaxes(const Order&, const TypedProduct& item) {
    for (const TaxBlock& block : kTaxBlocks) {
        const TypedTax& tax = item.*block.typed;
        const double* missing = tax.base == 0                     ? &tax.base
                                : tax.rate == 0 && !block.ownIcms ? &tax.rate
                                : tax.value == 0                  ? &tax.value
                                                                  : nullptr;
        if (missing && tax != TypedTax())
            return {
                QString(
                    "FOI INFORMADO ALGUM DADO PARA O BLOCO \"%1\" PORÉM NÃO TODOS. NESTE CASO DEVERÃO SER INFORMADOS TODOS OS DADOS.")
                    .arg(block.title),
                missing};
    }
    return {};
}

// One that was given before the quote was named stood in place of its price, which counts now.
bool hasLostDiscount(const Order& order, const Line& shown, const Line& line) {
    const QString by = line.PEM_INFORMADOS.left(1);
    return shown.PEM_VALDCOMPEM != 0 && line.PEM_VALDCOMPEM == 0 &&
           line.PEM_CUSDIGPEM == shown.PEM_CUSDIGPEM && (by == kUsual || by == kOfCustomer) &&
           !order.KISINFVALTOT && (isQuoted(order) || priceOfBills(order));
}

}  // namespace

void dropPaidTaxes(const Order& order, const TypedProduct& shown, TypedProduct& item) {
    if (item.line.PEM_CODFISPEM == shown.line.PEM_CODFISPEM || !LIVROFIS.seek({order.cfopOf(item.line)}))
        return;
    Line line = shown.line;
    markTypedTaxes(line, shown);
    takeTaxSituations(order, line);
    for (const TaxBlock& block : kTaxBlocks)
        if (!(line.*block.isTyped) && item.*block.typed == shown.*block.typed) item.*block.typed = {};
    // Told if the CFOP was a mistake.
    item.line.hasLostTypedIcms |= line.hasLostTypedIcms;
    item.line.hasLostTypedSubstitution |= line.hasLostTypedSubstitution;
    item.line.hasLostTypedContributions |= line.hasLostTypedContributions;
    item.line.hasLostTypedIpi |= line.hasLostTypedIpi;
}

void noteTypedValues(const Order& order, const TypedProduct& shown, Line& line) {
    const auto returned = returnedNote(order);
    Line proposed = proposedProduct(order, returned);
    const bool isAsAgreed = hasLostDiscount(order, shown.line, line),
               hasOtherPrice = !order.KISINFVALTOT && line.PEM_CUSDIGPEM != shown.line.PEM_CUSDIGPEM;
    if (isAsAgreed || (shown.isInOrder && hasOtherPrice)) {
        const SalePrice price = proposedPriceOfItem(order, returned, {});
        proposed.PEM_CUSDIGPEM = FLOAT_ROUND(
            priceFor(line.PEM_UNIVALPEM, price.value, ABREFLAG(flg04UNIVALMAT)), 4);  // as it is typed
        if (isAsAgreed)
            std::tie(line.PEM_CUSDIGPEM, line.PEM_CODPREPEM) =
                std::tie(proposed.PEM_CUSDIGPEM, price.ofTable);
    }
    const auto note = [&](ProposedOfProduct value, auto... fields) {
        const auto isAsIn = [&](const Line& other) { return ((line.*fields == other.*fields) && ...); };
        if (!isAsIn(shown.line))
            line.PEM_INFORMADOS[int(value)] = isAsIn(proposed) ? proposed.PEM_INFORMADOS[int(value)] : kTyped;
    };
    note(ProposedOfProduct::Price, &Line::PEM_CUSDIGPEM);
    if (line.PEM_CODFISPEM != shown.line.PEM_CODFISPEM &&
        meansMainCfop(line.PEM_CODFISPEM, order.campCODFISPED1))
        line.PEM_CODFISPEM.clear();
    note(ProposedOfProduct::Cfop, &Line::PEM_CODFISPEM);
    if (line.PEM_CODFISPEM != shown.line.PEM_CODFISPEM) line.PEM_CFODIGPEM = {};
    if (QChar& by = line.PEM_INFORMADOS[int(ProposedOfProduct::Cfop)];
        by == kTyped && line.PEM_CODFISPEM.isEmpty())
        by = kUsual;
    note(ProposedOfProduct::Description, &Line::PEM_TBDESCRMATSER);
    note(ProposedOfProduct::PurchaseOrder, &Line::PEM_NUMPCOPEM, &Line::PEM_ITEMPCOPEM);
    noteCodes(line, &shown.line);
}

bool followsAnotherNote(const QString& mainCfop) {
    return isComingBack(mainCfop) || IDENTIFICAseCFOPdeBAIXAdeCONSIGNACAO(mainCfop) ||
           isDeliveredLater(mainCfop) || IDENTIFICAseCFOPdeRETORNOaTERCEIROS(mainCfop) ||
           isDeliveredForOthers(mainCfop);
}

bool isForEndedGoods(const QString& mainCfop) {
    return followsAnotherNote(mainCfop) || IDENTIFICAseCFOPdePERDA(mainCfop);
}

bool mayHaveEnded(const TmanFATURPED& order, const QString& code) {
    const Line* known = PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(order.KTBPEDPRODUTOS, code);
    return (known && known->isLive()) || isForEndedGoods(order.campCODFISPED1);
}

bool seekProductToType(const TmanFATURPED& order, const QString& code, TmsgOPCAO option) {
    return mayHaveEnded(order, code) ? ESTOQMAT.DBSEEK(code, option)
                                     : ESTOQMAT_DBSEEK_VALIDANDO_SITUACAO(code, option);
}

TypedProduct productToType(const TmanFATURPED& order, const std::optional<ReferencedNote>& returned) {
    const Line* known =
        PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(order.KTBPEDPRODUTOS, product.text("CODIGOMAT"));
    const bool isInOrder = known && known->isLive();
    TypedProduct item = isInOrder ? productOfLine(*known) : newProduct(order, returned);
    item.returned = lineOf(returned, item.line.PEM_CODMATPEM);
    proposePrice(item, order, returned);
    if (known) item.line.PEM_QTDITEPEMANT = known->PEM_QTDITEPEMANT;
    if (isInOrder) renewTaxSituations(order, item.line, returned);
    // Else the typed rate would stay when the typed ICMS is deleted.
    if (item.icms != TypedTax()) takeIcmsRates(order, item.line);
    return item;
}

ItemFault DIGPRODUTO_MANUT_KMENS(const TmanFATURPED& order, const TypedProduct& item) {
    REGISTRA("DIGPRODUTO_MANUT_KMENS");
    CONTACLI.seekOrNone({order.campCODCLIPED});
    for (const auto check : {checkCodes, checkQuantityAndValue, checkDeposit, checkPurchaseOrder, checkTotal,
                             checkDescription, checkTaxSituations, checkOtherInformation, checkImport,
                             checkClassification, checkPlacesOfTypedTaxes, checkTypedTaxes})
        if (const ItemFault fault = check(order, item); !fault.text.isEmpty()) return fault;
    return {};
}

static void takeAmounts(Line& line, const Line& computed) {
    for (const auto amount :
         {&Line::PEM_CUSUNIPEM, &Line::PEM_VALITEPEM, &Line::PEM_VALDESCPEM, &Line::PEM_VALZICMPEM,
          &Line::PEM_VALZIPIPEM, &Line::PEM_VALFRETPEM, &Line::PEM_VALSEGUPEM, &Line::PEM_VALOUTRPEM,
          &Line::PEM_VALIPIPEM, &Line::PEM_VALICMPEM, &Line::PEM_VALCONTPEM, &Line::PEM_INCICMANT})
        line.*amount = computed.*amount;
}

// Taxes that were typed before follow what has changed in the item. Those typed now are for it as it is.
static TypedProduct withTaxesOfToday(const Order& order, TypedProduct item) {
    Order changed = order;
    const auto inOrder = [&] {
        return PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(changed.KTBPEDPRODUTOS, item.line.PEM_CODMATPEM);
    };
    const bool isKnown = inOrder() && inOrder()->isLive();
    const TypedProduct before = isKnown ? productOfLine(*inOrder()) : TypedProduct();
    QList<TypedTax TypedProduct::*> kept, typed;
    for (const TaxBlock& block : kTaxBlocks)
        if (item.*block.typed != TypedTax())
            (item.*block.typed == before.*block.typed ? kept : typed) << block.typed;
    if (!kept.isEmpty()) {
        // With the expenses for which they were typed, unless the next customer's price has yet to be.
        if (inOrder()->PEM_CUSDIGPEM != 0) changed = withTotals(changed);
        Line& line = *inOrder();
        line.PEM_UNIVALPEM = item.line.PEM_UNIVALPEM;
        for (const auto value : {&Line::PEM_QTDITEPEM, &Line::PEM_CUSDIGPEM, &Line::PEM_VALDCOMPEM})
            line.*value = item.line.*value;
        changed = withTotals(changed);
        const TypedProduct now = productOfLine(*inOrder());
        for (const auto tax : std::as_const(kept)) item.*tax = now.*tax;
        takeAmounts(item.line, now.line);
    }
    if (typed.contains(&TypedProduct::icms)) item.line.PEM_INCICMANT = 0;  // it may be by no list any more
    if (!typed.isEmpty()) {
        item.line.PEM_VALITEPEM = typedValueOf(item.line, order.KISINFVALTOT);
        item.line.PEM_VALDESCPEM = item.line.PEM_VALDCOMPEM;
        item.line.PEM_VALZICMPEM = item.line.PEM_VALZIPIPEM = item.line.PEM_VALCONTPEM = 0;
    }
    return item;
}

TTKTBPEMSERePRO& storeProduct(TmanFATURPED& order, const TypedProduct& typed) {
    REGISTRA("ENTRADA DE UM NOVO PRODUTO");
    const TypedProduct item = withTaxesOfToday(order, typed);
    Line* known = PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(order.KTBPEDPRODUTOS, item.line.PEM_CODMATPEM);
    Line& line = known ? *known : FATURPEM_PREPITEM(order.KTBPEDPRODUTOS, "M");
    line = item.line;
    if (line.PEM_FLAGALT != fmINCLUSAO) line.PEM_FLAGALT = fmALTERACAO;
    markTypedTaxes(line, item);
    for (const TaxBlock& block : kTaxBlocks) {
        const TypedTax& tax = item.*block.typed;
        if (!(line.*block.isTyped)) continue;
        line.*block.base = tax.base;
        line.*block.rate = tax.rate;
        line.*block.value = tax.value;
        if (block.ownIcms) line.*block.ownIcms = tax.ownIcms;
    }
    ESTOQMAT.seekOrNone({line.PEM_CODMATPEM});
    COMPLEMENTA_PRODUTOcomCADASTRO(line);
    return line;
}

void noteAmountsOfTypedTaxes(TmanFATURPED& order) {
    const auto isNew = [](const Line& line) {
        return line.PEM_VALCONTPEM == 0 &&
               std::ranges::any_of(kTaxBlocks, [&](const TaxBlock& block) { return line.*block.isTyped; });
    };
    if (std::ranges::none_of(order.KTBPEDPRODUTOS, isNew)) return;
    const Order today = withTotals(order);
    for (qsizetype i = 0; i < order.KTBPEDPRODUTOS.size(); ++i)
        if (isNew(order.KTBPEDPRODUTOS[i])) takeAmounts(order.KTBPEDPRODUTOS[i], today.KTBPEDPRODUTOS[i]);
}
