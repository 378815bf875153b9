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
#include "orders/saving/referenced_note.h"
#include "products/fiscal/icms_situations.h"

namespace {

using Line = TTKTBPEMSERePRO;

// What an earlier seller has withheld is told on the note, and not charged.
bool chargesSubstitution(const ReferencedNote& note, const Line& sale) {
    return sale.PEM_VALSTRPEM != 0 &&
           !wasWithheldEarlier(note.taxRegime, sale.PEM_CSTICMPEM, sale.PEM_CSOSNPEM);
}

// Goods come back with the taxes of their sale, or go back with those of their purchase, whatever the registers say by
// now, and wherever the other party is.
void takeTaxesOfNote(const TmanFATURPED& order, Line& line, ProductRates& rates, const ReferencedNote& note,
                     const Line& sale) {
    const double base = icmsBase(order, sale, rates, sale.PEM_VALDCOMPEM), relief = sale.PEM_VALZICMPEM;
    rates.hadIcmsRelief = relief != 0;
    if (percentOf(base, rates.freeZoneIcmsRate) != relief) rates.freeZoneIcmsRate = 100 * ratio(relief, base);
    if (sale.PEM_ALIQIPIPEM != 0 || !sale.PEM_ISIPIINFORMADO) {
        rates.ipiRate = sale.PEM_ALIQIPIPEM;
        rates.ipiReduction = sale.PEM_PREDIPIPEM;
    }
    if (sale.PEM_ISIPIINFORMADO && sale.PEM_INCIPIPEM != 0) {  // of a base of its own
        const double expenses = rates.expensesEnterIpiBase ? sale.PEM_TOTALdeACESSORIAS() : 0;
        rates.ipiReduction = 0;
        rates.ipiRate = 100 * ratio(sale.PEM_VALIPIPEM, sale.PEM_VALITEPEM - sale.PEM_VALDCOMPEM + expenses);
    }
    const double rate = sale.PEM_VALICMPEM != 0 ? sale.PEM_ALIQICMPEM_AliquotaPropria : 0;
    if (rate != 0 && !line.PEM_ISICMSINFORMADO) {
        line.PEM_ALIQICMPEM_AliquotaPropria = rate;
        if (VERIFICAseICMS_COM_REDUCAO_BASE(line.PEM_CSTICMPEM)) rates.icmsReduction = sale.PEM_PREDICMPEM;
        if (sale.PEM_ISICMSINFORMADO) rates.icmsReduction = 100 - 100 * ratio(sale.PEM_INCICMPEM, base);
    }
    // The Simples Nacional sells without ICMS, and returns under a code that has a place for one. Its books have none of
    // what it has bought from others, who did charge it.
    const bool isSale = order.campTIPONFPED == "E";
    if (order.campREGITRIPED == "1" && sale.PEM_VALICMPEM == 0 && (isSale || note.taxRegime == "1"))
        rates.icmsTaxation = "Outras";
    if (isSale) {
        line.PEM_AICMUFDPEM_AliquotaInterna = sale.PEM_AICMUFDPEM_AliquotaInterna;
        line.PEM_PICMFCPPEM = rates.fcpRate = sale.PEM_PICMFCPPEM;
    }
    rates.hasSubstitution &= chargesSubstitution(note, sale);
    if (!rates.hasSubstitution || sale.PEM_QTDITEPEM == 0) return;
    // A typed one has its rate in the margin's place.
    rates.margin = sale.PEM_ISSTRINFORMADO ? 0 : sale.PEM_STRPERPEM_IVAdoST;
    rates.marginKind = sale.PEM_TIPSTRCPEM;
    rates.withheldBase = sale.PEM_INCSTRPEM / sale.PEM_QTDITEPEM;
    rates.withheld = sale.PEM_VALSTRPEM / sale.PEM_QTDITEPEM;
}

// With an ICMS that the returned note did not have: it was deferred or exempt, or its issuer was in the Simples. Of what
// others have sold, the books may lack it.
QStringList returnedWithUndueIcms(const TmanFATURPED& order, const ReferencedNote& note) {
    QStringList products;
    const bool isKnown = note.orderNumber != 0 || note.taxRegime == "1";
    if (order.campREGITRIPED == "1" || !isKnown) return products;
    for (const Line& line : liveLines(order.KTBPEDPRODUTOS)) {
        const Line* former = PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(note.goods, line.PEM_CODMATPEM);
        if (former && former->PEM_VALICMPEM == 0 && bearsIcms(line) &&
            line.PEM_ALIQICMPEM_AliquotaPropria != 0)
            products << line.PEM_CODMATPEM;
    }
    return products;
}

// Under situations that have no place for an IPI or a substitution that their sale has charged: the customer
// would get less than he has paid.
QStringList returnedForLess(const TmanFATURPED& order, const ReferencedNote& note) {
    QStringList products;
    if (order.campREGITRIPED == "1" || order.campTIPONFPED != "E") return products;
    for (const Line& line : liveLines(order.KTBPEDPRODUTOS)) {
        const Line* sale = PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(note.goods, line.PEM_CODMATPEM);
        if (!sale) continue;
        const bool hasIpi = line.PEM_ISIPIINFORMADO || line.PEM_VDEVIPIPEM != 0 ||
                            TmanCST_IPI().CST_IPI_TRADUZ_CODIGO(line.PEM_CSTIPIPEM, 4) == "Tributado";
        const bool hasSubstitution = line.PEM_ISSTRINFORMADO || VERIFICAseICMS_COM_ST(line.PEM_CSTICMPEM);
        if ((!hasIpi && sale->PEM_VALIPIPEM > sale->PEM_VALZIPIPEM) ||
            (!hasSubstitution && chargesSubstitution(note, *sale)))
            products << line.PEM_CODMATPEM;
    }
    return products;
}

// Presents are brought back by others, too. But branches give the same numbers on the same day.
bool isOfAnotherCustomer(const ReferencedNote& note) {
    return note.vtpedNFR_CGCCLI.left(kRootOfCnpj) != DMCONTAS.TBCONTACLI.text("CGCCLI").left(kRootOfCnpj);
}

}  // namespace

void renewRatesOfReturn(TmanFATURPED& order) {
    const auto referenceOf = [](const StoredOrder& each) {
        return std::tuple(each.campFINANFEPED, each.campIDEREFEPED, each.campNFREFEPED, each.campDTREFEPED,
                          each.campISNFPROPRPED);
    };
    const auto former = order.asLoaded;
    if (!former || former->campFINANFEPED != "D" || referenceOf(*former) == referenceOf(order)) return;
    for (Line& line : order.KTBPEDPRODUTOS) takeIcmsRates(order, line.PEM_CLASFISPEM, line);
}

void takeTaxesOfReturnedNote(TmanFATURPED& order, OrderRates& rates) {
    const auto note = returnedNote(order);
    if (!note) return;
    // Whether the base of their ICMS has the IPI depends on what the customer had bought them for.
    const QString& destination = note->destination;
    if (!rates.customerIsNoTaxpayer && (destination == "S" || destination == "N"))
        order.campDESTMERPED = destination;
    rates.isFreeZoneForIpi =
        std::ranges::any_of(note->goods, [](const Line& sale) { return sale.PEM_VALZIPIPEM != 0; });
    for (qsizetype i = 0; i < order.KTBPEDPRODUTOS.size(); ++i) {
        Line& line = order.KTBPEDPRODUTOS[i];
        if (const auto* sale = PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(note->goods, line.PEM_CODMATPEM))
            takeTaxesOfNote(order, line, rates.products[i], *note, *sale);
    }
}

QStringList warningsOfReturnedNote(const TmanFATURPED& order, const ReferencedNote& note) {
    QStringList warnings;
    const bool isSale = order.campTIPONFPED == "E";
    if (const QStringList products = returnedWithUndueIcms(order, note); !products.isEmpty())
        warnings
            << "A NOTA DEVOLVIDA NÃO TEVE ICMS: O DESTA DEVOLUÇÃO SERIA UM " +
                   QString(isSale ? "CRÉDITO" : "DÉBITO") + " INDEVIDO.\r\nProduto: " + products.join(", ") +
                   "\r\nUtilize um CFOP com o CST dela, ou veja com o contador como tratá-lo na apuração.";
    if (const QStringList products = returnedForLess(order, note); !products.isEmpty())
        warnings
            << "A NOTA DEVOLVIDA COBROU IPI OU ICMS S.T., E O CST DESTA DEVOLUÇÃO NÃO OS DEVOLVE AO CLIENTE.\r\nProduto: " +
                   products.join(", ") + "\r\nUtilize um CFOP com os CSTs dela.";
    if (order.campIDEREFEPED.isEmpty() && isOfAnotherCustomer(note))
        warnings
            << (isSale
                    ? "A NOTA DEVOLVIDA FOI EMITIDA PARA OUTRO CLIENTE. CNPJ/CPF: " + note.vtpedNFR_CGCCLI +
                          "\r\nSe a venda foi de outra empresa ou filial, informe a chave de acesso no lugar do número e da data."
                    : "A NOTA DEVOLVIDA É DE OUTRO FORNECEDOR. CNPJ/CPF: " + note.vtpedNFR_CGCCLI);
    return warnings;
}
