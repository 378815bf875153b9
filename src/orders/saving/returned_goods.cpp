#include "orders/saving/returned_goods.h"

#include "finance/commitments/monthly_totals.h"
#include "framework/codes/fiscal/tax_situations.h"
#include "framework/tables/data_modules.h"
#include "framework/text/numbers.h"
#include "orders/calculation/amounts.h"
#include "orders/calculation/order_rates.h"
#include "orders/calculation/order_values.h"
#include "orders/calculation/product_lines.h"
#include "orders/saving/order_checks.h"
#include "orders/saving/order_fields.h"
#include "orders/saving/proposals.h"
#include "orders/saving/proposed_product.h"
#include "orders/saving/referenced_note.h"
#include "orders/saving/returns_of_note.h"
#include "products/catalogue/products.h"
#include "products/fiscal/cfop.h"

namespace {

using Line = TTKTBPEMSERePRO;

// What an earlier seller has withheld is told on the note, and not charged.
bool chargesSubstitution(const ReferencedNote& note, const Line& sale) {
    return sale.PEM_VALSTRPEM != 0 &&
           !wasWithheldEarlier(note.taxRegime, sale.PEM_CSTICMPEM, sale.PEM_CSOSNPEM);
}

// Of what others have sold, the books may lack the ICMS. Those of the Simples Nacional have charged none, nor
// has anybody for what is entered as exempt.
bool tellsIcms(const TmanFATURPED& order, const ReferencedNote& note, const Line& sale) {
    return order.campTIPONFPED == "E" || note.hasAllTaxes || note.taxRegime == "1" || sale.PEM_ISEICMPEM != 0;
}

// With the customer's state. Of the company's own sales the books have it, too.
bool tellsSharedIcms(const ReferencedNote& note, const Line& sale) {
    return note.hasAllTaxes || sale.PEM_AICMUFDPEM_AliquotaInterna != 0;
}

// Under the CFOP's code that may charge one, a contribution has the rate of the sale, or none.
void takeContributions(Line& line, const Line& sale) {
    const std::tuple<bool Line::*, QString Line::*, double Line::*> contributions[] = {
        {&Line::PEM_ISPISINFORMADO, &Line::PEM_TIPPISCPEM, &Line::PEM_ALIPISCPEM},
        {&Line::PEM_ISFININFORMADO, &Line::PEM_TIPFINCPEM, &Line::PEM_ALIFINCPEM}};
    for (const auto& [isTyped, kind, rate] : contributions) {
        if (line.*isTyped || line.*kind == "N") continue;
        line.*kind = sale.*kind;
        line.*rate = sale.*rate;
    }
}

void takeTaxesOfNote(const TmanFATURPED& order, const Line& line, ProductRates& rates,
                     const ReferencedNote& note, const Line& sale) {
    rates.wasForResale = note.destination == "N";
    rates.sharedNoIcms = sale.PEM_VICMUFDPEM + sale.PEM_VICMFCPPEM == 0;
    const double base = icmsBase(order, sale, rates, sale.PEM_VALDCOMPEM), relief = sale.PEM_VALZICMPEM;
    rates.hadIcmsRelief = relief != 0;
    if (percentOf(base, rates.freeZoneIcmsRate) != relief) rates.freeZoneIcmsRate = 100 * ratio(relief, base);
    if (sale.PEM_ALIQIPIPEM != 0 || !sale.PEM_ISIPIINFORMADO) {
        rates.ipiRate = sale.PEM_ALIQIPIPEM;
        rates.ipiReduction = sale.PEM_PREDIPIPEM;
    }
    const bool isOwnSale = order.campTIPONFPED == "E";
    rates.hadIpi = isOwnSale && sale.PEM_VALIPIPEM != 0;
    const double expenses = sale.PEM_TOTALdeACESSORIAS(), price = sale.PEM_VALITEPEM - sale.PEM_VALDCOMPEM;
    if (sale.PEM_QTDITEPEM != 0) rates.expenses = expenses / sale.PEM_QTDITEPEM;
    if (sale.PEM_QTDITEPEM == line.PEM_QTDITEPEM) rates.paid = price;
    // What customs have charged was in the bases of an import, and is no part of what goes back.
    const bool wasImported = note.vtpedNFR_CODFIS1.startsWith('3');
    if (sale.PEM_INCIPIPEM != 0 && sale.PEM_ISIPIINFORMADO && !wasImported)  // of a base of its own
        rates.ipiReduction =
            100 - 100 * ratio(sale.PEM_INCIPIPEM, price + (rates.expensesEnterIpiBase ? expenses : 0));
    else if (sale.PEM_INCIPIPEM != 0 && expenses != 0)
        rates.expensesEnterIpiBase = cents(sale.PEM_INCIPIPEM) != reducedBy(price, sale.PEM_PREDIPIPEM);
    // The Simples Nacional has a place for an ICMS under one code alone.
    const bool isInSimples = order.campREGITRIPED == "1",
               hasPlace = !isInSimples || line.PEM_CSOSNPEM == "900",
               isUnderItsSituation = line.PEM_CSTICMPEM == sale.PEM_CSTICMPEM;
    if (sale.PEM_INCICMPEM != 0) {
        rates.icmsReduction = sale.PEM_ISICMSINFORMADO && !wasImported
                                  ? 100 - 100 * ratio(sale.PEM_INCICMPEM, base)
                                  : sale.PEM_PREDICMPEM;
        if (hasPlace && isUnderItsSituation) rates.icmsTaxation = "Tributado";  // typed under any of them
    } else if (tellsIcms(order, note, sale) && rates.icmsTaxation == "Tributado") {
        rates.icmsTaxation = "Outras";
    }
    rates.returnedIpi = line.PEM_VDEVIPIPEM;
    if (tellsSharedIcms(note, sale)) rates.fcpRate = sale.PEM_PICMFCPPEM;
    rates.hasSubstitution =
        chargesSubstitution(note, sale) &&
        (rates.hasSubstitution || (isUnderItsSituation && hasPlace && (isOwnSale || !isInSimples)));
    if (!rates.hasSubstitution || sale.PEM_QTDITEPEM == 0) return;
    // A typed one has its rate in the margin's place.
    rates.margin = sale.PEM_ISSTRINFORMADO ? 0 : sale.PEM_STRPERPEM_IVAdoST;
    rates.marginKind = sale.PEM_TIPSTRCPEM;
    rates.withheldBase = sale.PEM_INCSTRPEM / sale.PEM_QTDITEPEM;
    rates.withheld = sale.PEM_VALSTRPEM / sale.PEM_QTDITEPEM;
}

// A copied sale has the taxes that were typed for all of its goods. Nobody has typed them for a part, nor an
// IPI beside the one that is stated as returned.
void forgetTaxesOfSale(Line& line, const Line& sale) {
    const bool isPart = line.PEM_QTDITEPEM != sale.PEM_QTDITEPEM && sale.PEM_QTDITEPEM != 0;
    if (line.PEM_VDEVIPIPEM != 0 && line.PEM_VALIPIPEM == sale.PEM_VALIPIPEM) line.PEM_ISIPIINFORMADO = false;
    if (!isPart) return;
    const std::pair<bool Line::*, double Line::*> taxes[] = {
        {&Line::PEM_ISICMSINFORMADO, &Line::PEM_VALICMPEM},
        {&Line::PEM_ISSTRINFORMADO, &Line::PEM_VALSTRPEM},
        {&Line::PEM_ISPISINFORMADO, &Line::PEM_VALPISCPEM},
        {&Line::PEM_ISFININFORMADO, &Line::PEM_VALFINCPEM},
        {&Line::PEM_ISIPIINFORMADO, &Line::PEM_VALIPIPEM}};
    for (const auto& [isTyped, value] : taxes)
        if (sale.*isTyped && line.*value == sale.*value) line.*isTyped = false;
}

// Unless something is typed for the return that would have no place there.
void takeIcmsSituation(Line& line, const QString& situation) {
    Line asSold = line;
    asSold.PEM_CSTICMPEM = situation;
    if (misplacedTax(asSold).reason.isEmpty()) line.PEM_CSTICMPEM = situation;
}

// An IPI that is typed for the return, or stated as returned, has its place under the code of the CFOP.
void takeSituationsOfNote(const TmanFATURPED& order, Line& line, const ReferencedNote& note,
                          const Line& sale) {
    if (line.PEM_CODCESTPEM.isEmpty()) line.PEM_CODCESTPEM = sale.PEM_CODCESTPEM;
    // The Simples Nacional has charged a substitution under codes of its own.
    if (order.campREGITRIPED != "1" && note.taxRegime == "1" && chargesSubstitution(note, sale))
        takeIcmsSituation(line, sale.PEM_CSTICM_TAB_A() + "10");
    else if (!sale.PEM_CSTICMPEM.isEmpty())  // orders of early versions may have none
        takeIcmsSituation(line, sale.PEM_CSTICMPEM);
    const QString ipi = TmanCST_IPI().CST_IPI_TRADUZ_CODIGO(sale.PEM_CSTIPIPEM, 5);
    if (ipi.isEmpty() || line.PEM_ISIPIINFORMADO || line.PEM_VDEVIPIPEM != 0) return;
    line.PEM_CSTIPIPEM = ipi;
    line.PEM_CENQIPIPEM = sale.PEM_CENQIPIPEM;
}

// Presents are brought back by others, too. But branches give the same numbers on the same day.
bool isOfAnotherCustomer(const ReferencedNote& note) {
    const QString customer = documentOfCustomer(DMCONTAS.TBCONTACLI.text("CODIGOCLI"));
    return note.vtpedNFR_CGCCLI.left(kRootOfCnpj) != customer.left(kRootOfCnpj);
}

}  // namespace

void renewRatesOfReturn(TmanFATURPED& order) {
    const auto referenceOf = [](const StoredOrder& each) {
        return std::tuple(each.campFINANFEPED, each.campIDEREFEPED, each.campNFREFEPED, each.campDTREFEPED,
                          each.campISNFPROPRPED);
    };
    const auto former = order.asLoaded;
    if (!former || former->campFINANFEPED != "D" || referenceOf(*former) == referenceOf(order)) return;
    for (Line& line : order.KTBPEDPRODUTOS) {
        takeIcmsRates(order, line);
        proposerOf(line, ProposedOfProduct::Fci) = kOfRegister;
        if (ESTOQMAT.seek({line.PEM_CODMATPEM})) renewCodes(line);
        line.PEM_TIPPISCPEM = line.PEM_TIPFINCPEM = "P";  // unless its situation has another kind
    }
}

void takeCorrectedPurchase(TmanFATURPED& order) {
    const auto note = returnedNote(order);
    if (!note || note->hasAllTaxes || order.KISINFVALTOT) return;
    for (Line& line : liveLines(order.KTBPEDPRODUTOS)) {
        const QChar by = proposerOf(line, ProposedOfProduct::Price);
        if (by == kTyped || by == kUnknown || lineOf(note, line.PEM_CODMATPEM).PEM_QTDITEPEM == 0 ||
            !ESTOQMAT.seek({line.PEM_CODMATPEM}))
            continue;
        const double price = priceFor(line.PEM_UNIVALPEM, proposedPriceOfItem(order, note, {}).value,
                                      ABREFLAG(flg04UNIVALMAT));
        if (FLOAT_ROUND(price - line.PEM_CUSDIGPEM, 4) != 0) line.PEM_CUSDIGPEM = price;
    }
}

void takeImportedPart(const ReferencedNote& note, Line& line) {
    const Line* sale = PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(note.goods, line.PEM_CODMATPEM);
    if (!sale || !note.hasAllTaxes) return;
    line.PEM_NUMFCIPEM = sale->PEM_NUMFCIPEM;
    line.PEM_PERCFCIPEM = sale->PEM_PERCFCIPEM;
}

void takeTaxesOfReturnedNote(const TmanFATURPED& order, const ReferencedNote& note, Line& line) {
    const Line* sale = PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(note.goods, line.PEM_CODMATPEM);
    if (!sale) return;
    if (order.campTIPONFPED == "E" && note.hasAllTaxes) {
        forgetTaxesOfSale(line, *sale);
        takeContributions(line, *sale);
    }
    // The books tell neither under which situations others have sold nor all rates of the company's own
    // sales. But an ICMS that was a credit is owed again.
    if (!order.campCODFISPED1.startsWith('7')) {  // or it is exported, however it was imported
        if (note.hasAllTaxes || !sale->PEM_CSTICMPEM.isEmpty())
            takeSituationsOfNote(order, line, note, *sale);
        else if (sale->PEM_INCICMPEM != 0 && !bearsIcms(line))
            takeIcmsSituation(line, line.PEM_CSTICM_TAB_A() +
                                        (line.PEM_ISSTRINFORMADO && sale->PEM_VALSTRPEM != 0 ? "10" : "00"));
    }
    if (sale->PEM_INCICMPEM != 0 && !line.PEM_ISICMSINFORMADO)
        line.PEM_ALIQICMPEM_AliquotaPropria = sale->PEM_ALIQICMPEM_AliquotaPropria;
    if (tellsSharedIcms(note, *sale)) {
        line.PEM_AICMUFDPEM_AliquotaInterna = sale->PEM_AICMUFDPEM_AliquotaInterna;
        line.PEM_PICMFCPPEM = sale->PEM_PICMFCPPEM;
    }
    if (!note.hasAllTaxes) return;
    takeImportedPart(note, line);
    // The Simples Nacional takes goods back under a code of its own, where a typed substitution is charged.
    if (line.PEM_VALSTRPEM == sale->PEM_VALSTRPEM && !chargesSubstitution(note, *sale) &&
        !wasWithheldEarlier(order, line))
        line.PEM_ISSTRINFORMADO = false;
}

void takeTaxesOfReturnedNote(TmanFATURPED& order, const ReferencedNote& note, OrderRates& rates) {
    // Whether the base of their ICMS has the IPI depends on what the customer had bought them for.
    const QString& destination = note.destination;
    if (!rates.customerIsNoTaxpayer && (destination == "S" || destination == "N"))
        order.campDESTMERPED = destination;
    rates.isFreeZoneForIpi =
        std::ranges::any_of(note.goods, [](const Line& sale) { return sale.PEM_VALZIPIPEM != 0; });
    for (qsizetype i = 0; i < order.KTBPEDPRODUTOS.size(); ++i) {
        const Line& line = order.KTBPEDPRODUTOS[i];
        if (const auto* sale = PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(note.goods, line.PEM_CODMATPEM))
            takeTaxesOfNote(order, line, rates.products[i], note, *sale);
    }
}

QString warningOfReturnedNote(const TmanFATURPED& order, const ReferencedNote& note) {
    if (!order.campIDEREFEPED.isEmpty() || !isOfAnotherCustomer(note)) return {};
    return order.campTIPONFPED == "E"
               ? "A NOTA DEVOLVIDA FOI EMITIDA PARA OUTRO CLIENTE. CNPJ/CPF: " + note.vtpedNFR_CGCCLI +
                     "\r\nSe a venda foi de outra empresa ou filial, informe a chave de acesso no lugar do número e da data."
               : "A NOTA DEVOLVIDA É DE OUTRO FORNECEDOR. CNPJ/CPF: " + note.vtpedNFR_CGCCLI;
}

QString warningOfExcess(const TmanFATURPED& order, const ReferencedNote& note) {
    if (order.purposeNumber() != 4) return {};  // goods of several loans may come back with a copy of one
    const QMap<QString, double> others = returnedBeside(order, note);
    const auto inWords = [](double quantity) { return TRANSF(quantity, "@T 99,999,999.9999"); };
    QString excess;
    for (const Line& line : liveLines(order.KTBPEDPRODUTOS)) {
        const QString& product = line.PEM_CODMATPEM;
        const double all = lineOf(note, product).PEM_QTDITEPEM, before = others.value(product),
                     now = line.PEM_QTDITEPEM;
        // The books may lack what others have sold, or have it in another unit. What the company has sold in
        // another unit, or before that got a new code, comes back at today's price.
        const bool isKnown = all != 0 || note.hasAllTaxes;
        if (isKnown && FLOAT_ROUND(before + now - all, 4) > 0)
            excess += QString("\r\nProduto %1: %2 na nota, %3 em outras devoluções, %4 nesta")
                          .arg(product, inWords(all), inWords(before), inWords(now));
    }
    return excess.isEmpty()
               ? excess
               : "SERÁ DEVOLVIDO MAIS DO QUE A NOTA TEM. VERIFIQUE SE A DEVOLUÇÃO JÁ FOI FEITA." + excess;
}

// What the goods that come back had of the sale's expenses, where the order has all of these.
static std::optional<double> partOfWholeExpenses(const StoredOrder& order, const ReferencedNote& note) {
    if (order.campTIPONFPED != "E" || order.campFINANFEPED != "D") return {};
    double whole = 0, part = 0;
    for (const Line& sold : note.goods) {
        const Line* back = PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(order.KTBPEDPRODUTOS, sold.PEM_CODMATPEM);
        whole += sold.PEM_TOTALdeACESSORIAS();
        if (back && back->isLive())
            part += sold.PEM_TOTALdeACESSORIAS() * ratio(back->PEM_QTDITEPEM, sold.PEM_QTDITEPEM);
    }
    if (cents(order.expenses()) != cents(whole) || cents(whole - part) < 0.05) return {};
    return part;
}

QString warningOfWholeExpenses(const TmanFATURPED& order, const ReferencedNote& note) {
    const std::optional<double> part = partOfWholeExpenses(order, note);
    if (!part || (order.asLoaded && partOfWholeExpenses(*order.asLoaded, note))) return {};
    return QString(
               "A DEVOLUÇÃO TEM TODO O FRETE E AS OUTRAS DESPESAS DA VENDA: %1.\r\nDos produtos que voltam são %2.")
        .arg(moneyText(order.expenses()), moneyText(*part));
}

QString warningOfProposedPrices(const TmanFATURPED& order, const std::optional<ReferencedNote>& note) {
    if (order.purposeNumber() != 4 || order.KISINFVALTOT || (note && note->hasAllTaxes)) return {};
    QStringList products;
    for (const Line& line : liveLines(order.KTBPEDPRODUTOS)) {
        const QString by = line.PEM_INFORMADOS.left(1);
        const bool isProposed = by == kUsual || by == kOfCustomer || by == kOfTable;
        if (isProposed && lineOf(note, line.PEM_CODMATPEM).PEM_QTDITEPEM == 0) products << line.PEM_CODMATPEM;
    }
    return products.isEmpty()
               ? QString()
               : "O SISTEMA NÃO CONHECE O PREÇO DESTES PRODUTOS NA NOTA DEVOLVIDA, E ELE NÃO FOI DIGITADO: " +
                     products.join(", ") + "\r\nConfira os preços e os impostos com os da nota.";
}

QString warningOfLentGoods(const TmanFATURPED& order, const ReferencedNote& note) {
    if (order.campTIPONFPED != "E" || order.campFINANFEPED != "D") return {};
    QStringList lent;
    for (const Line& line : liveLines(order.KTBPEDPRODUTOS)) {
        const QString cfop = lineOf(note, line.PEM_CODMATPEM).PEM_CODFISPEM;
        if (IDENTIFICAseCFOPcomRETORNO(cfop) && !IDENTIFICAseCFOPdeRETORNOaTERCEIROS(cfop) &&
            !IDENTIFICAseCFOPcomRETORNO(order.cfopOf(line)))
            lent << line.PEM_CODMATPEM;
    }
    return lent.isEmpty()
               ? QString()
               : "SAIU COM A NOTA DEVOLVIDA SEM SER VENDIDO: " + lent.join(", ") +
                     "\r\nNesta devolução continuaria a contar como estando com o cliente. "
                     "Faça para isso outro pedido, com a finalidade \"1 - NFe Normal\" e o CFOP da volta, como 1.909.";
}

QString warningOfMissingTaxes(const TmanFATURPED& order, const ReferencedNote& note) {
    if (order.campTIPONFPED != "S" || note.hasAllTaxes) return {};
    double ipi = 0, withheld = 0;
    bool hasTaxedOnes = false;  // which would owe ICMS on their part of the expenses
    for (const Line& line : liveLines(order.KTBPEDPRODUTOS)) {
        const Line purchase = lineOf(note, line.PEM_CODMATPEM);
        hasTaxedOnes |= purchase.PEM_VALSTRPEM == 0 && line.PEM_VALICMPEM != 0;
        const double part = ratio(line.PEM_QTDITEPEM, purchase.PEM_QTDITEPEM);
        if (line.PEM_VALIPIPEM + line.PEM_VDEVIPIPEM == 0)
            ipi += part * (purchase.PEM_VALIPIPEM - purchase.PEM_VALZIPIPEM);
        if (line.PEM_VALSTRPEM == 0 || wasWithheldEarlier(order, line))
            withheld += part * purchase.PEM_VALSTRPEM;
    }
    // Many state them as other expenses. A few cents are of rounding.
    if (ipi + withheld - order.campVALOUTPED < 0.05) return {};
    return "O FORNECEDOR COBROU IMPOSTOS QUE FALTAM NESTA DEVOLUÇÃO. ELE NÃO OS DEVOLVERÁ." +
           QString("\r\nIPI: %1\r\nICMS ST: %2").arg(moneyText(ipi), moneyText(withheld)) +
           "\r\nInforme nos produtos o IPI devolvido e o ICMS ST."
           "\r\nCom o CST 060 ou o CSO 500, o ICMS ST só entra no total da nota em \"Outras\" despesas." +
           (withheld != 0 && hasTaxedOnes
                ? "\r\nFaça então um pedido só com esses produtos: os outros pagariam ICMS também sobre ele."
                : "");
}
