#include "orders/integration/order_stock.h"

#include "company/company_record.h"
#include "framework/codes/fiscal/invoice_numbers.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/module_periods.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "orders/calculation/amounts.h"
#include "orders/calculation/order_values.h"
#include "orders/contract_billing/grouped_orders.h"
#include "orders/integration/quote_link.h"
#include "orders/quotes/quote_store.h"
#include "parties/customers.h"
#include "products/catalogue/products.h"
#include "products/fiscal/cfop.h"
#include "products/stock/deposits.h"
#include "products/stock/numbered_movements.h"
#include "products/stock/reservations.h"
#include "products/stock/stock_document.h"

namespace {

using Line = TTKTBPEMSERePRO;

TKTBPEMSERePRO movingLines(const StoredOrder& order) {
    TKTBPEMSERePRO lines;
    for (const Line& line : liveLines(order.KTBPEDPRODUTOS))
        if (znGERAL.IS_I_ESTOQUE && line.PEM_ISMOVESTPEM) lines << line;
    return lines;
}

StockQuantities reserved(TfmINCALT mode, const StoredOrder& order) {
    QList<Reservation> reservations;
    for (const Line& line : movingLines(order))
        reservations.append({line.PEM_CODMATPEM, line.PEM_CODTDEPEM, FLOAT_ROUND(line.PEM_QTDITEPEM, 4)});
    return quantitiesInOrders(mode, order.campTIPONFPED, reservations);
}

bool change(const StockQuantities& quantities) {
    return quantities.isEmpty() || changeQuantitiesInOrders(quantities);
}

bool isGrouped(const StoredOrder& order) {
    return order.campEMITENFPED == "M" && wasGrouped(order.campNUMEROPED);
}

StockQuantities released(const StoredOrder& order) {
    return isGrouped(order) ? StockQuantities() : reserved(fmEXCLUSAO, order);
}

StockDocument documentOf(const StoredOrder& note) {
    return StockDocument("NF" + note.campTIPONFPED + "-" + TznADM::noteNumber(note.campNUMNFPED), "C",
                         note.campCODCLIPED);
}

// Notes of two kinds or series for one customer may have the same number, and so may those of two companies with one
// stock. The later one moves its products under its company's order, or it would take the place of the other.
QString numberByOrder(const StoredOrder& note, const QString& company) {
    return "NF" + note.campTIPONFPED + (company.isEmpty() ? "-" : company) + "P" +
           TznOBRVCL::INTtoSTR_ZEROS(note.campNUMEROPED, 7);
}

StockDocument documentByOrder(const StoredOrder& note) {
    return StockDocument(numberByOrder(note, znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO), "C",
                         note.campCODCLIPED);
}

bool hasMovedAnyOf(const StockDocument& document, const StoredOrder& note) {
    return std::ranges::any_of(productsOf(note),
                               [&](const QString& code) { return document.hasMoved(code); });
}

// Older versions left the company out, and kept only the last six digits of a number: both may be another note's.
std::optional<StockDocument> formerDocumentOf(const StoredOrder& note, const QString& number) {
    const auto isOfNote = [&](const TmanESTOQMOV& movement) {
        return movement.CLIFORMOV == note.campCODCLIPED && movement.DATCONTMOV == note.campDATCONTPED;
    };
    const bool isKept = std::ranges::any_of(productsOf(note), [&](const QString& product) {
        return std::ranges::any_of(movementsOf(product, number), isOfNote);
    });
    return isKept ? std::optional(StockDocument(number, "C", note.campCODCLIPED)) : std::nullopt;
}

StockDocument writtenDocumentOf(const StoredOrder& note) {
    const auto standsFor = [&](const StockDocument& document) {
        return std::ranges::any_of(productsOf(note), [&](const QString& code) {
            return document.standsFor(note.campDATCONTPED, code);
        });
    };
    if (standsFor(documentByOrder(note))) return documentByOrder(note);
    if (const auto former = formerDocumentOf(note, numberByOrder(note, {}))) return *former;
    if (standsFor(documentOf(note))) return documentOf(note);
    const QString shortened =
        "NF" + note.campTIPONFPED + "-" + TznOBRVCL::INTtoSTR_ZEROS(note.campNUMNFPED, 6);
    return formerDocumentOf(note, shortened).value_or(documentOf(note));
}

double averageCostOf(const Line& line) {
    return ESTOQMAT.seek({line.PEM_CODMATPEM}) ? ESTOQMAT.table.number("CUSMEDENT") : 0;
}

// What comes back from a processor keeps its cost; his work is bought. Gifts have the value that they have in
// the purchase beside which they come, and kits that of the goods that have left for them.
bool entersAtItsPrice(const TmanFATURPED& note, const Line& line) {
    const QString& cfop = line.PEM_CODFISPEM;
    return RECUPERA_TIPO_OPERACAO(cfop) == "C" || IDENTIFICAseCFOPdeKIT(cfop) ||
           (note.KOPERAFISAUX == "C" && IDENTIFICAseCFOPdeBONIFICACAO(cfop));
}

double unitCostOf(const TmanFATURPED& note, const Line& line) {
    const double average = averageCostOf(line);
    if (note.campTIPONFPED == "S")
        return IDENTIFICAseCFOPdeDEVOLUCAO(line.PEM_CODFISPEM) || average <= 0 ? priceOfOne(line) : average;
    const bool hasCost = average > 0 || note.KOPERAFISAUX != "C";  // or nothing but its price is known
    if (hasCost && !entersAtItsPrice(note, line)) return average;
    return purchaseCostOf(note, line,
                          {.includesIpi = ABREFLAG(flg21SOMIPIENTR) != "N",
                           .deductsIcms = ABREFLAG(flg18SUBICMENTR) == "S",
                           .isImport = IDENTIFICAseCFOPdeIMPORTACAO(line.PEM_CODFISPEM)});
}

TmanESTOQMOV movementOf(const TmanFATURPED& note, const Line& line) {
    TmanESTOQMOV movement;
    movement.CODMATMOV = line.PEM_CODMATPEM;
    movement.CODTDEMOV = line.PEM_CODTDEPEM;
    movement.CODPOSMOV = possessionOfDeposit(line.PEM_CODTDEPEM);
    movement.SGCODTDEMV = RECUPERA_DEPOSITOdeCONTRA_PARTIDA(line.PEM_CODFISPEM);
    movement.TIPONFMOV = note.campTIPONFPED;
    movement.ORIGDOMOV = "F";
    movement.ORIGEMMOV = IDENTIFICA_ORIGEM_MOVIMENTACAO_ESTOQUE(line.PEM_CODFISPEM, opcorimovDOPROPRIO_CFOP);
    movement.DATCONTMOV = movement.DATAEMIMOV = note.campDATCONTPED;
    movement.CODTCCMOV = note.campCODTCCPED;
    if (CONTACLI.seek({note.campCODCLIPED})) movement.CONTAMOV = CONTACLI.table.text("CONTACTB");
    movement.QTDEMOV = line.PEM_QTDITEPEM;
    movement.VALUNIMOV = priceOfOne(line);
    movement.CUSUNITMOV = unitCostOf(note, line);
    return movement;
}

// What leaves one deposit enters the other one that the CFOP names, and the other way round.
TmanESTOQMOV mirrorOf(TmanESTOQMOV movement, const TmanFATURPED& note, const Line& line) {
    std::swap(movement.CODTDEMOV, movement.SGCODTDEMV);
    movement.CODPOSMOV = possessionOfDeposit(movement.CODTDEMOV);
    movement.TIPONFMOV = movement.isEntry() ? "S" : "E";
    movement.ORIGEMMOV =
        IDENTIFICA_ORIGEM_MOVIMENTACAO_ESTOQUE(line.PEM_CODFISPEM, opcorimovINVERTE_OPERACAO);
    movement.CUSUNITMOV =
        movement.isEntry() && note.KOPERAFISAUX == "C" ? priceOfOne(line) : averageCostOf(line);
    if (movement.isEntry()) movement.VALUNIMOV = movement.CUSUNITMOV;
    return movement;
}

}  // namespace

bool reserveProducts(const StoredOrder& order, const StoredOrder* before) {
    StockQuantities quantities = reserved(fmINCLUSAO, order);
    if (before) quantities += released(*before);
    return change(quantities);
}

bool releaseProducts(const StoredOrder& order) {
    return change(released(order));
}

bool passToContractOrder(const StoredOrder& grouped) {
    return change(reserved(fmEXCLUSAO, grouped));
}
bool takeFromContractOrder(const StoredOrder& grouped) {
    return change(reserved(fmINCLUSAO, grouped));
}

bool moveProducts(const TmanFATURPED& note) {
    REGISTRA("PEDIDOdeVENDA_TRATA_INTEGRACAOcomESTOQUE");
    StockQuantities ofOrder = released(note);
    StockDocument document = hasMovedAnyOf(documentOf(note), note) ? documentByOrder(note) : documentOf(note);
    QList<TmanESTOQMOV> together;
    for (const Line& line : movingLines(note)) {
        const TmanESTOQMOV movement = movementOf(note, line);
        together << movement;
        if (movement.SGCODTDEMV.isEmpty()) continue;
        if (!document.write(std::exchange(together, {}), std::exchange(ofOrder, {})) ||
            !document.writeCounterpart(mirrorOf(movement, note, line)))
            return false;
    }
    return document.write(together, ofOrder);
}

bool takeBackMovements(const StoredOrder& note) {
    ESTOQUE_PREPARA_PERIODOemPROCESSAMENTO();
    StockDocument document = writtenDocumentOf(note);
    return std::ranges::all_of(productsOf(note), [&](const QString& product) {
        return document.takeBack(product, note.campDATCONTPED);
    });
}

bool hasLostMovements(const StoredOrder& note) {
    ESTOQUE_PREPARA_PERIODOemPROCESSAMENTO();
    const QStringList products = productsOf(note);
    const StockDocument document = writtenDocumentOf(note);
    return !products.isEmpty() && std::ranges::none_of(products, [&](const QString& product) {
        return document.standsFor(note.campDATCONTPED, product);
    });
}

QStringList productsOf(const StoredOrder& order) {
    QStringList products;
    for (const Line& line : movingLines(order)) products << line.PEM_CODMATPEM;
    return products;
}

double purchaseCostOf(const StoredOrder& order, const Line& line, const CostRules& rules) {
    double extra = line.PEM_TOTALdeACESSORIAS();
    if (!wasWithheldEarlier(order, line)) extra += line.PEM_VALSTRPEM;
    if (rules.includesIpi) extra += line.PEM_VALIPIPEM;
    if (rules.isImport)
        extra += line.PEM_VALIMPIMPM + line.PEM_VALIOFIMPM + line.PEM_VALSISCOMM + line.PEM_VALFINCPEM +
                 line.PEM_VALPISCPEM;
    else if (rules.deductsIcms)
        extra -= line.PEM_VALICMPEM;
    // A discount that the lines have among them already is not shared out a second time.
    const double ofWholeOrder = order.campVALDESCPED - sumOf(order.KTBPEDPRODUTOS, &Line::PEM_VALDESCPEM);
    extra -= line.PEM_VALDESCPEM != 0 ? line.PEM_VALDESCPEM
                                      : ratio(line.PEM_VALITEPEM, order.campVALMATPED) * ofWholeOrder;
    return FLOAT_ROUND(priceOfOne(line) + ratio(extra, line.PEM_QTDITEPEM), 6);
}
