#include "fiscal_files/documents/fiscal_document.h"

#include "fiscal_books/books/document_store.h"
#include "fiscal_books/document_models.h"
#include "framework/codes/dates.h"
#include "framework/codes/fiscal/invoice_numbers.h"
#include "framework/state/state.h"
#include "framework/tables/module_periods.h"
#include "framework/tables/records.h"
#include "framework/text/text_lists.h"
#include "framework/text/texts.h"
#include "orders/calculation/amounts.h"
#include "orders/calculation/order_values.h"
#include "orders/integration/fiscal_book.h"
#include "orders/record/item_scan.h"
#include "orders/record/order_flags.h"
#include "orders/texts/text_lines.h"

FiscalPeriod FiscalPeriod::ofMonths(const QString& firstMonth, const QString& lastMonth) {
    return {firstDayOf(firstMonth), TznDATAS::STRING_TO_DATA(dtULTIMA_DATAdoMES, lastMonth)};
}

QList<QDate> FiscalPeriod::months() const {
    QList<QDate> days;
    for (QDate day(first.year(), first.month(), 1); day.isValid() && day <= last; day = day.addMonths(1))
        days << day;
    return days;
}

QString monthInProcess(TznSISTEMAS module) {
    return module == znLIVROS ? prLIV_MESemLANCAMENTO() : znGERAL.DATADIA.toString("MM/yyyy");
}

QString fileModelOf(const QString& species) {
    return TRMODELOS(species, &DocumentModel::especie, &DocumentModel::modeloArquivo);
}

QString cancellationMark(const QString& situation) {
    return TznADM::ADM_TRSITUAxxx(trsitnfCODIGOZUNOtoCANCELADOSIMouNAO, situation).toString();
}

// Orders

OrderDocuments::OrderDocuments(const Needs& needs)
    : m_needs(needs), m_customers(cursorByKey(DMCONTAS.TBCONTACLI)) {}

// Straight from the table: loading an order's lines would read seven times as many columns.
FiscalItem OrderDocuments::itemOf(const Table& order, const Table& item) const {
    const int number = order.integer("NUMEROPED");
    const bool chargesSubstitution =
        !wasWithheldEarlier(order.text("REGITRIPED"), item.text("CSTICMPEM"), item.text("CSOSNPEM"));
    const QString code = item.text("CODMATPEM");
    const bool isWanted = !m_needs.product || m_needs.product(code);
    return {.code = code,
            .unit = isWanted ? item.text("CODUNIPEM") : QString(),
            .ncm = isWanted ? item.text("CODNCMPEM") : QString(),
            .cfop = item.text("CODFISPEM"),
            .cst = item.text("CSTICMPEM"),
            .description = isWanted ? FATUROPE_LEITEM({number, opeDESCRICAOdoPRODUTO, code},
                                                      item.integer("TOTHISTPEM"), 1)
                                    : QStringList(),
            .quantity = item.number("QTDITEPEM"),
            .unitPrice = item.number("CUSUNIPEM") / unitsOfPrice(item.text("UNIVALPEM")),
            .value = item.number("VALITEPEM"),
            .discount = item.number("VALDESCPEM"),
            .total = item.number("VALCONTPEM"),
            .icmsBase = item.number("INCICMPEM"),
            .icmsRate = item.number("ALIQICMPEM"),
            .icmsReduction = item.number("PREDICMPEM"),
            .icms = item.number("VALICMPEM"),
            .icmsExempt = item.number("ISEICMPEM"),
            .icmsOther = item.number("OUTICMPEM"),
            .substitutionBase = chargesSubstitution ? item.number("INCSTRPEM") : 0,
            .substitution = chargesSubstitution ? item.number("VALSTRPEM") : 0,
            .ipiRate = item.number("ALIQIPIPEM"),
            .ipi = item.number("VALIPIPEM"),
            .ipiExempt = item.number("ISEIPIPEM"),
            .ipiOther = item.number("OUTIPIPEM")};
}

// Old notes have only what was withheld. So do those of which material is taken off the base.
std::pair<double, double> issDueOf(const Table& order) {
    const double withheldFrom = order.number("VALBASISSP"), withheld = order.number("VALISSRPED");
    if (withheldFrom != 0 && withheldFrom < order.number("VALSERPED")) return {withheldFrom, withheld};
    const double due = order.number("VALISSCPED"), iss = due != 0 ? due : withheld;
    return {iss != 0 ? order.number("VALSERPED") : 0, iss};
}

double otherExpensesOf(const Table& order) {
    static const ColumnRef total("VALCONTPED"), discount("VALDESCPED"), others("VALOUTPED"),
        parts[] = {"VALSERPED", "VALFREPED", "VALSEGPED", "VALIPIPED", "VALSTRPED"};
    double rest = order.number(total) + order.number(discount) - valueOfGoods(order);
    for (const ColumnRef& part : parts) rest -= order.number(part);
    return std::max(cents(rest), order.number(others));
}

// Where orders and the books keep each amount.
static const struct {
    double FiscalDocument::*amount;
    ColumnRef ofOrder, ofBooks;
} kAmounts[] = {
    {&FiscalDocument::total, "VALCONTPED", "VALCONTDOC"},
    {&FiscalDocument::freight, "VALFREPED", "VALFREDOC"},
    {&FiscalDocument::insurance, "VALSEGPED", "VALSEGDOC"},
    {&FiscalDocument::otherExpenses, "VALOUTPED", "VALOUTDOC"},
    {&FiscalDocument::expenses, "DESPACEPED", "DESPACEDOC"},
    {&FiscalDocument::icmsBase, "INCICMPED", "INCICMDOC"},
    {&FiscalDocument::icms, "VALICMPED", "VALICMDOC"},
    {&FiscalDocument::icmsExempt, "ICMISENTO", "ISENTOICM"},
    {&FiscalDocument::icmsOther, "ICMOUTRAS", "OUTRASICM"},
    {&FiscalDocument::substitutionBase, "INCSTRPED", "INCSTRDOC"},
    {&FiscalDocument::substitution, "VALSTRPED", "VALSTRDOC"},
    {&FiscalDocument::ipiBase, "INCIPIPED", "INCIPIDOC"},
    {&FiscalDocument::ipi, "VALIPIPED", "VALIPIDOC"},
    {&FiscalDocument::ipiExempt, "ISEIPIPED", "ISEIPIDOC"},
    {&FiscalDocument::ipiOther, "OUTIPIPED", "OUTIPIDOC"},
    {&FiscalDocument::issRate, "ALIQISSPED", "ALIQISSDOC"},
};

FiscalDocument OrderDocuments::documentOf(const Table& order) {
    const int number = order.integer("NUMEROPED");
    FiscalDocument document;
    document.number = TznADM::noteNumber(order.integer("NUMNFPED"));
    document.species = order.text("ESPECIEPED");
    document.series = order.text("SERIEPED").trimmed();
    // One that was billed within a contract's has that one's number, and is no document.
    document.situation = order.text("EMITENFPED") == "M" ? "N" : order.text("SITUAPED");
    document.direction = ABREFLAG(order, flg07TIPONFPED);
    document.day = order.date("DATCONTPED");
    document.cfop = order.text("CODFISPED1");
    document.partyCode = order.text("CODCLIPED");
    if (m_customers->seek(document.partyCode))
        document.party = customerOfNote(order, *m_customers, m_needs.isWhole);
    document.freightMode = ABREFLAG(order, flg04CODFRETPED);
    if (document.isCancelled())
        document.cancellationReason = asRunningText(FATUROPE_LEITEM({number, opeMOTIVOdoCANCELAMENTO}));
    for (const auto& columns : kAmounts) document.*columns.amount = order.number(columns.ofOrder);
    std::tie(document.issBase, document.iss) = issDueOf(order);
    document.goods = valueOfGoods(order);
    document.discount = order.number("VALDESCPED");
    document.otherExpenses = otherExpensesOf(order);
    forEachItem(number, "M", [&](const Table& item) { document.items << itemOf(order, item); });
    return document;
}

// Fiscal books

static FiscalItem itemOf(const TKTBMERSERePRO& line) {
    return {.code = line.MER_CODMATMER,
            .unit = line.MER_CODUNIMER,
            .ncm = line.MER_CODNCMMER,
            .cfop = line.MER_CODFISMER,
            .cst = line.MER_CSTICMMER,
            .description = {line.MER_HISTOPEMER},
            .quantity = line.MER_QTDITEMER,
            .unitPrice = line.MER_CUSUNIMER,
            .value = line.MER_VALITEMER,
            .discount = line.MER_VALDESCMER,
            .total = line.MER_VALCONTMER,
            .icmsBase = line.MER_INCICMMER,
            .icmsRate = line.MER_ALIQICMMER_AliquotaPropria,
            .icmsReduction = line.MER_PREDICMMER,
            .icms = line.MER_VALICMMER,
            .icmsExempt = line.MER_ISEICMMER,
            .icmsOther = line.MER_OUTICMMER,
            .substitutionBase = line.MER_INCSTRMER,
            .substitution = line.MER_VALSTRMER,
            .ipiRate = line.MER_ALIQIPIMER,
            .ipi = line.MER_VALIPIMER,
            .ipiExempt = line.MER_ISEIPIMER,
            .ipiOther = line.MER_OUTIPIMER};
}

FiscalDocument documentOfBooks() {
    FiscalDocument document;
    for (const auto& columns : kAmounts)
        document.*columns.amount = DMLIVROS.TBLIVRODOC.number(columns.ofBooks);
    for (const char* column : {"VDEVIPIDOC", "VALIMPIMPD"})
        document.otherExpenses += DMLIVROS.TBLIVRODOC.number(column);
    document.issBase = DMLIVROS.TBLIVRODOC.number("INCIDEISS");
    document.iss = DMLIVROS.TBLIVRODOC.number("VALISSDOC");
    const TmanLIVRODOC stored = LIVRODOC_PREPVAR();
    document.number = SIS_TIRANUMERO(stored.NUMNOTADOC, ladoESQUERDO, 0);
    document.species = stored.ESPECIEDOC;
    document.series = stored.SERIEDOC.trimmed();
    document.situation = stored.SITUADOC;
    document.direction = stored.TIPONFDOC;
    document.day = stored.DATCONTDOC;
    document.cfop = stored.CODFISDOC;
    document.isOwn = stored.IDENTIFICA_NOTAdoPROPRIO_EMITENTE();
    document.partyCode = stored.CLIFORDOC;
    document.party = stored.omanCONTAAFI;
    document.freightMode = stored.campCODFRETDOC;
    document.cancellationReason = ARRAYtoSTRING(stored.KTBDESCRCANDOC, "");
    document.goods = stored.TOTVALITEMER();
    for (const auto& line : stored.KTBMERSERePRO) document.items << itemOf(line);
    return document;
}

void forEachBookDocument(int month, TmsgOPCAO option, const QString& progressTitle,
                         const std::function<void(const Table&)>& use) {
    const TabrfecLIVRODOC book(month, option);
    DocumentsOfCompany own;
    if (book)
        forEachRecord(DMLIVROS.TBLIVRODOC, progressTitle, [&](const Table& document) {
            if (own.has(document)) use(document);
        });
}

void forEachRecord(Table& table, const QString& progressTitle, const std::function<void(const Table&)>& use) {
    const SteadyRecords steady(table);
    visitRecords(table, progressTitle, [&] { use(table); });
}
