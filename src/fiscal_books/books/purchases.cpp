#include "fiscal_books/books/purchases.h"

#include "company/company_record.h"
#include "finance/commitments/commitment_deletion.h"
#include "fiscal_books/books/shares.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "platform/tables/change_group.h"
#include "products/catalogue/products.h"
#include "products/fiscal/cfop.h"
#include "products/stock/deposits.h"
#include "products/stock/movement_origins.h"
#include "products/stock/stock_document.h"

namespace {

using Item = TKTBMERSERePRO;

// Payables

QStringList referencesOf(const QString& prefix, int count) {
    QStringList references;
    for (int number = 1; number <= count; ++number) references << REFERENCIAdaPARCELA(prefix, number);
    return references;
}

QList<double> valuesOfLive(TmanTBPARCELAS& instalments) {
    QList<double> values;
    for (int number = 1; number <= instalments.manTOTPARITENS(); ++number)
        if (const auto& instalment = instalments.KTBPARCELASdePAGTOS(number);
            instalment.P01_FLAGALT != fmEXCLUSAO)
            values << instalment.P01_VALTITCZ;
    return values;
}

// Each title gets its share: monthly totals and the withholding statements add the titles up.
void takeWithholdings(TmanCONTACOM& title, const TmanLIVRODOC& document, const QList<double>& values,
                      int place) {
    using Doc = TmanLIVRODOC;
    using Title = TmanCONTACOM;
    constexpr std::pair<double Title::*, double Doc::*> amounts[] = {
        {&Title::campVALBASPISC, &Doc::VALBASPISD}, {&Title::campVRETPISCOM, &Doc::VRETPISDOC},
        {&Title::campVALBASFINC, &Doc::VALBASFIND}, {&Title::campVRETFINCOM, &Doc::VRETFINDOC},
        {&Title::campVALBASCSOC, &Doc::VALBASCSOD}, {&Title::campVRETCSOCOM, &Doc::VRETCSODOC},
        {&Title::INCISSCOM, &Doc::INCISSDOC},       {&Title::VRETISSCOM, &Doc::VALISSDOC},
        {&Title::INCIDEINS, &Doc::INCIDEINS},       {&Title::VRETINSCOM, &Doc::VRETINSDOC},
        {&Title::INCIDEIRF, &Doc::INCIDEIRF},       {&Title::VRETIRFCOM, &Doc::VRETIRFDOC}};
    for (const auto& [ofTitle, ofDocument] : amounts)
        title.*ofTitle = shareOf(document.*ofDocument, values, place);

    title.ISFRETISSCOM = document.ISFRETISSDOC;
    title.CODSERCOM = document.CODSERDOC;
    title.ALIQISSCOM = document.ALIQISSDOC;
    title.ISFRETINSCOM = document.VRETINSDOC != 0;
    title.CODRETINS = title.ISFRETINSCOM ? document.CODRETINS : QString();
    title.ALIQINSCOM = title.ISFRETINSCOM ? document.ALIQINSDOC : 0;
    title.ISFRETIRFCOM = document.VRETIRFDOC != 0;
    title.CODRETIRF = title.ISFRETIRFCOM ? document.CODRETIRF : QString();
    title.ALIQIRFCOM = title.ISFRETIRFCOM ? document.ALIQIRFDOC : 0;
}

// Stock

bool movesStock(const TmanLIVRODOC& document) {
    return znGERAL.IS_I_ESTOQUE && document.isEntry();
}

struct MovingItem {
    Item item;
    QString number;
    StockDocument movements;

    // Whether the movements of that one would be corrected in their place, as the average cost needs it.
    bool corrects(const MovingItem& former) const {
        return number == former.number && item.MER_CODMATMER == former.item.MER_CODMATMER &&
               FLOAT_ROUND(item.MER_QTDITEMER, 4) != 0 &&
               movements.hasMoved(item.MER_CODMATMER, item.MER_CODTDEMER,
                                  RECUPERA_DEPOSITOdeCONTRA_PARTIDA(item.MER_CODFISMER));
    }
};

// A product that occurs more than once is numbered from its first item that moves stock: "NFE-4711-1", "-2".
QList<MovingItem> movingItemsOf(const TmanLIVRODOC& document) {
    const QList<Item>& items = document.KTBMERSERePRO;
    QList<MovingItem> moving;
    QMap<QString, int> ranks;
    for (auto item = items.begin(); item != items.end(); ++item) {
        int& rank = ranks[item->MER_CODMATMER];
        if (rank > 0 || item->MER_ISMOVESTMER) ++rank;
        if (!item->MER_ISMOVESTMER || !ESTOQMAT.seek({item->MER_CODMATMER}) ||
            !ESTOQTDE.seek({item->MER_CODTDEMER}))
            continue;
        const bool repeats = rank > 1 || std::ranges::count(item + 1, items.end(), item->MER_CODMATMER,
                                                            &Item::MER_CODMATMER) > 0;
        const QString number =
            "NFE-" + document.NUMNOTADOC + (repeats ? QString("-%1").arg(rank) : QString());
        moving.append({*item, number, StockDocument(number, "F", document.CLIFORDOC)});
    }
    return moving;
}

QStringList productsOf(const QList<MovingItem>& items) {
    QStringList products;
    for (const MovingItem& moving : items) products << moving.item.MER_CODMATMER;
    return products;
}

// What the whole item costs beyond its price.
double extraCostOf(const Item& item, const TmanLIVRODOC& document) {
    double extra = item.expenses() + item.MER_VALSTRMER;
    if (ABREFLAG(flg21SOMIPIENTR) != "N") extra += item.MER_VALIPIMER;
    if (IDENTIFICAseCFOPdeIMPORTACAO(item.MER_CODFISMER))
        extra += item.MER_VALIMPIMPR + item.MER_VALIOFIMPR + item.MER_VALSISCOMR + item.MER_VALFINCMER +
                 item.MER_VALPISCMER;
    else if (ABREFLAG(flg18SUBICMENTR) == "S")
        extra -= item.MER_VALICMMER;
    const double goods = document.TOTVALITEMER();
    if (item.MER_VALDESCMER != 0 || goods == 0) return extra - item.MER_VALDESCMER;
    // A discount that the items have among them already is not shared out a second time.
    double ofWholeDocument = document.VALDESCDOC;
    for (const Item& other : document.KTBMERSERePRO) ofWholeDocument -= other.MER_VALDESCMER;
    return extra - std::max(ofWholeDocument, 0.0) * item.MER_VALITEMER / goods;
}

double averageCostOf(const QString& product) {
    return ESTOQMAT.seek({product}) ? ESTOQMAT.table.number("CUSMEDENT") : 0;
}

TmanESTOQMOV entryOf(const Item& item, const TmanLIVRODOC& document) {
    const double factor = std::max(item.MER_FATORdeCORRECAO, 1.0);
    TmanESTOQMOV entry{
        .CODMATMOV = item.MER_CODMATMER,
        .CODTDEMOV = item.MER_CODTDEMER,
        .TIPONFMOV = "E",
        .ORIGEMMOV = IDENTIFICA_ORIGEM_MOVIMENTACAO_ESTOQUE(item.MER_CODFISMER, opcorimovDOPROPRIO_CFOP),
        .ORIGDOMOV = "L",
        .CODPOSMOV = possessionOfDeposit(item.MER_CODTDEMER),
        .SGCODTDEMV = RECUPERA_DEPOSITOdeCONTRA_PARTIDA(item.MER_CODFISMER),
        .DATCONTMOV = document.DATCONTDOC,
        .DATAEMIMOV = document.DATAEMIDOC,
        .QTDEMOV = item.MER_QTDITEMER * factor};
    const double average = averageCostOf(item.MER_CODMATMER);
    const bool bringsItsCost = MOVTOdeveCALCULAR_CUSTO_MEDIO(entry.ORIGEMMOV) || average == 0;
    entry.CUSUNITMOV = entry.VALUNIMOV = bringsItsCost ? item.MER_CUSUNIMER / factor : average;
    if (entry.QTDEMOV != 0) entry.CUSUNITMOV += extraCostOf(item, document) / entry.QTDEMOV;
    return entry;
}

// What enters one deposit leaves the other one that the CFOP names.
TmanESTOQMOV exitFor(TmanESTOQMOV movement, const Item& item) {
    std::swap(movement.CODTDEMOV, movement.SGCODTDEMV);
    movement.CODPOSMOV = possessionOfDeposit(movement.CODTDEMOV);
    movement.TIPONFMOV = "S";
    movement.ORIGEMMOV =
        IDENTIFICA_ORIGEM_MOVIMENTACAO_ESTOQUE(item.MER_CODFISMER, opcorimovINVERTE_OPERACAO);
    movement.CUSUNITMOV = movement.VALUNIMOV = averageCostOf(item.MER_CODMATMER);
    return movement;
}

bool replaceMovements(const TmanLIVRODOC* before, const TmanLIVRODOC* now, QString& warning) {
    if (before && !movesStock(*before)) before = nullptr;
    if (now && !movesStock(*now)) now = nullptr;
    if (!before && !now) return true;
    const OpenTables tables(stockMovementTables() +
                            Tables{&LIVROFIS.table, &ESTOQTDE.table, &DMARQUIVOS.TBEMPREINS});
    if (!tables) return false;
    auto former = before ? movingItemsOf(*before) : QList<MovingItem>();
    auto present = now ? movingItemsOf(*now) : QList<MovingItem>();

    ChangeGroup changes;
    if (!lockProducts(productsOf(former) + productsOf(present))) return false;
    for (MovingItem& gone : former) {
        const auto isCorrected = [&](const MovingItem& item) { return item.corrects(gone); };
        if (std::ranges::none_of(present, isCorrected) && !gone.movements.remove(gone.item.MER_CODMATMER))
            return false;
    }
    for (auto& [item, number, movements] : present) {
        const TmanESTOQMOV entry = entryOf(item, *now);
        if (!CONSISTE_CUSTO_UNITARIOnoINTERVALO(msgSEM_MENSAGEM, entry.VALUNIMOV))
            warning = std::exchange(KMENS_GERAL, {});
        if (!movements.write(entry) ||
            (!entry.SGCODTDEMV.isEmpty() && !movements.writeCounterpart(exitFor(entry, item))))
            return false;
    }
    changes.commit();
    return true;
}

}  // namespace

bool PurchasePayables::LIVROS_TRATA_INTEGRACAOcomCONTASaPAGAR(TmanLIVRODOC& document) {
    REGISTRA("LIVROS_TRATA_INTEGRACAOcomCONTASaPAGAR");
    m_payables.reset();
    if (!znGERAL.IS_I_CONTAS || !document.isEntry() || document.omanTBPARCCONTAS.KSITUACOMGERAL == "T")
        return true;
    const QList<double> values = valuesOfLive(document.omanTBPARCCONTAS);
    int place = 0;
    const auto complete = [&](TmanCONTACOM& title) {
        title.ORIGEMCOM = "B";
        title.DATCONTCOM = document.DATCONTDOC;
        title.NUMNOTACOM = document.NUMNOTADOC;
        title.ESPECIECOM = document.ESPECIEDOC;
        title.SERIECOM = document.SERIEDOC;
        title.campVALCONTCOM = values.size() < 2 ? document.VALCONTDOC : title.campVALTITCZ;
        takeWithholdings(title, document, values, place++);
        return true;
    };
    DocumentPayables payables;
    if (!payables.prepare(document.CLIFORDOC, document.omanTBPARCCONTAS, complete)) return false;
    document.TOTPARDOC = payables.count();
    m_payables = payables;
    m_order = document.NUMPEDDOC;
    m_prefix = document.PREFCOMDOC;
    return true;
}

bool PurchasePayables::write() const {
    if (!m_payables) return true;
    ChangeGroup changes;
    if (!m_payables->write() || !takeOverFromOrder()) return false;
    changes.commit();
    return true;
}

// Purchase orders belong to the stock.
bool PurchasePayables::takeOverFromOrder() const {
    if (m_order == 0 || !znGERAL.IS_I_ESTOQUE) return true;
    Table& orders = DMESTOQUE.TBESTOQpdc;
    const OpenTables opened(orders);
    if (!opened) return false;
    if (!seekByKey(orders, {m_order}) || !orders.text("PREFCOMPDC").startsWith("PDC")) return true;
    if (!holdRecord(orders) ||
        !EXCLUSAO_PARCELASdoCONTAS(orders.text("CODFORPDC"),
                                   referencesOf(orders.text("PREFCOMPDC"), orders.integer("TOTPARPDC"))))
        return false;
    return writeColumn(orders, "PREFCOMPDC", m_prefix) &&
           writeColumn(orders, "TOTPARPDC", m_payables->count());
}

bool LIVROS_TRATA_INTEGRACAOcomESTOQUE(const TmanLIVRODOC& document, const TmanLIVRODOC* before,
                                       QString& warning) {
    REGISTRA("LIVROS_TRATA_INTEGRACAOcomESTOQUE");
    warning.clear();
    return replaceMovements(before, &document, warning);
}

bool takeBackPurchase(const TmanLIVRODOC& document) {
    // The movements and titles of an entry note that billing has issued are its order's.
    if (!document.isEntry() || document.ORIGEMDOC == "F") return true;
    QString noWarning;
    return replaceMovements(&document, nullptr, noWarning) &&
           EXCLUSAO_PARCELASdoCONTAS(document.CLIFORDOC,
                                     referencesOf(document.PREFCOMDOC, document.TOTPARDOC));
}
