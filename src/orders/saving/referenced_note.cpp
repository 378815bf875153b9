#include "orders/saving/referenced_note.h"

#include <QDeadlineTimer>
#include <QScopedValueRollback>
#include <algorithm>

#include "fiscal_books/books/book_flags.h"
#include "fiscal_books/books/document_lines.h"
#include "fiscal_books/books/month_book.h"
#include "framework/codes/fiscal/invoice_numbers.h"
#include "framework/state/hooks.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/text_lists.h"
#include "nfe_model/key_reading.h"
#include "orders/calculation/amounts.h"
#include "orders/integration/shared_registers.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_store.h"
#include "orders/record/orders_of_note.h"
#include "orders/saving/order_checks.h"
#include "orders/texts/text_lines.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"
#include "products/fiscal/cfop.h"
#include "products/fiscal/cfop_parts.h"

namespace {

using Order = TmanFATURPED;
using Line = TTKTBPEMSERePRO;

// Searching

bool goesTheOtherWay(const Order& order, const QString& direction) {
    return (direction == "E") != (order.campTIPONFPED == "E");
}

// A purchase is sent back, and never the sale that has its number and day. What settles a consignment follows its goods.
bool mayReferTo(const Order& order, const QString& direction) {
    return order.purposeNumber() != 4 || goesTheOtherWay(order, direction) ||
           IDENTIFICAseCFOPdeBAIXAdeCONSIGNACAO(order.campCODFISPED1);
}

// A farmer who has no CNPJ signs with his CPF, in series of their own.
QString issuerOfKey(const QString& key) {
    const int series = TchaveNfeTRATA::SERIEdaCHAVE(key);
    return series >= 920 && series <= 969 ? key.mid(9, 11) : key.mid(6, 14);
}

void takeNote(ReferencedNote& note, const Cursor& order, const TKTBPEMSERePRO& goods) {
    note = {order.text("IDENFEPED"),
            documentOfCustomer(order.text("CODCLIPED")),
            order.text("CODFISPED1"),
            ABREFLAG(order, flg07TIPONFPED),
            order.text("REGITRIPED"),
            ABREFLAG(order, flg02DESTMERPED),
            goods};
    note.hasAllTaxes = true;
}

void takeOwnNote(ReferencedNote& note, const Cursor& order, TcadARQUIVO table) {
    const int number = order.integer("NUMEROPED");
    takeNote(note, order, FATURPEM_LEITEMdePEDIDOVENDA(number, "M"));
    note.orderNumber = number;
    note.table = table;
}

constexpr const char* kIsCancelled = "A NOTA FISCAL REFERENCIADA FOI CANCELADA. INFORME OUTRA.";

// What has been issued keeps its reference.
bool isCancelledFor(const Order& order, const Cursor& note) {
    return isCancelledOrder(note) && !order.isIssuedOrCancelled();
}

bool findOwnNoteInBooks(const Order& order, ReferencedNote& note);

// A service note may have the same number and date: only one with products will do. Of those of two series it is the
// customer's own.
bool findOwnNote(const Order& order, ReferencedNote& note) {
    REGISTRA("INT_PESQUISA_NFnoCADASTROdePEDIDOSdeVENDAS");
    refuse(
        "A NOTA FISCAL REFERENCIADA NÃO FOI LOCALIZADA NO CADASTRO DE PEDIDOS. VERIFIQUE O NÚMERO DA NOTA E A DATA DA EMISSÃO." +
        QString(
            order.purposeNumber() == 4
                ? "\r\nSe ela foi emitida por outra empresa, desmarque \"Nota Fiscal do próprio emitente ?\"."
                : ""));
    if (order.campNFREFEPED == 999'999) return false;  // typed for "none of ours"
    const auto items = cursorByKey(DMFATURA.TBFATURPEM);
    bool isFound = false, hasOrder = false;
    for (const TcadARQUIVO table : {cadFATURPED, cadFATURHPE}) {
        const auto orders = cursorByKey(tableOfOrders(table));
        // What was billed within a contract's note has its number, and stands in that with all others.
        const auto isOfTheDay = [&](const Cursor& own) {
            return own.date("DATCONTPED") == order.campDTREFEPED && own.text("EMITENFPED") != "M";
        };
        for (const int number : ordersOfNote(table, order.campNFREFEPED, isOfTheDay)) {
            hasOrder = true;
            if (!orders->seek(number) || !mayReferTo(order, ABREFLAG(*orders, flg07TIPONFPED))) continue;
            if (!items->seek(number, "M")) {
                if (KMENS_GERAL != kIsCancelled)
                    refuse(
                        "A NOTA FISCAL REFERENCIADA NÃO TEM NENHUM PRODUTO CADASTRADO. NÃO PODE SER UTILIZADA COMO REFERENCIADA POIS É NECESSÁRIO PELO MENOS UM NCM.");
                continue;
            }
            if (isCancelledFor(order, *orders)) {
                refuse(kIsCancelled);
                continue;
            }
            const bool isOfCustomer = orders->text("CODCLIPED") == order.campCODCLIPED;
            if (isFound && !isOfCustomer) continue;
            takeOwnNote(note, *orders, table);
            isFound = true;
            if (isOfCustomer) return true;
        }
    }
    return isFound || (!hasOrder && findOwnNoteInBooks(order, note));
}

bool findKey(Cursor& order, const QString& key) {
    const int number = TchaveNfeTRATA::NUMEROdaCHAVE(key);
    for (bool found = order.seek(number); found && order.integer("NUMNFPED") == number; found = order.next())
        if (order.text("IDENFEPED") == key) return true;
    return false;
}

using OrderRecord = std::pair<std::unique_ptr<Cursor>, TcadARQUIVO>;

// One that is given by its key may be the company's own. Null: it isn't.
OrderRecord ownNoteOfKey(const QString& key) {
    for (const TcadARQUIVO table : {cadFATURPED, cadFATURHPE}) {
        if (!tableOfOrders(table).isOpen()) continue;
        if (auto order = cursorByNote(table); findKey(*order, key)) return {std::move(order), table};
    }
    return {};
}

OrderRecord orderOfNumber(int number) {
    for (const TcadARQUIVO table : {cadFATURPED, cadFATURHPE}) {
        if (!tableOfOrders(table).isOpen()) continue;
        if (auto order = cursorByKey(tableOfOrders(table)); order->seek(number))
            return {std::move(order), table};
    }
    return {};
}

bool findOwnNoteOfKey(ReferencedNote& note) {
    const auto [order, table] = ownNoteOfKey(note.vtpedNFR_IDENFEPED);
    if (order) takeOwnNote(note, *order, table);
    return order != nullptr;
}

QString placeOf(const Table& table) {
    return files::absolutePath(table.path()).toUpper();
}

// Of the other companies with the same stock or customers, until told to stop.
void forEachBranch(
    const std::function<bool(const QString& folder, const Table& orders, TcadARQUIVO kind)>& goesOn) {
    QStringList folders;
    for (const Table* shared : {&DMESTOQUE.TBESTOQmat, &DMCONTAS.TBCONTACLI})
        folders += hooks.foldersOfSharers(*shared)("FATURPED");
    folders.removeDuplicates();
    for (const QString& folder : std::as_const(folders))
        for (const TcadARQUIVO kind : {cadFATURPED, cadFATURHPE}) {
            try {
                const Table& own = tableOfOrders(kind);
                Table orders(folder + own.fileName());
                if (placeOf(orders) != placeOf(own) && files::fileExists(orders.path()) &&
                    ABRE_COM_INDICE(orders, OpenMode::Shared, msgSEM_MENSAGEM) &&
                    !goesOn(folder, orders, kind))
                    return;
            } catch (const TableError&) {
                // Goods can come back without a company whose tables are damaged.
            }
        }
}

// Where it has products of its own, those that are the same here.
TKTBPEMSERePRO goodsOfBranch(const QString& folder, int order) {
    Table items(folder + DMFATURA.TBFATURPEM.fileName()), module(folder + DMARQUIVOS.TBARQINS.fileName());
    if (!ABRE_COM_INDICE(items, OpenMode::Shared, msgSEM_MENSAGEM) ||
        !ABRE_SEM_INDICE(module, OpenMode::Shared, msgSEM_MENSAGEM))
        return {};
    TKTBPEMSERePRO goods = productsElsewhere(items, order);
    const Table& own = DMESTOQUE.TBESTOQmat;
    Table products(registersOf(module, folder, "CADMAT").first() + own.fileName().right(4));
    if (placeOf(products) == placeOf(own)) return goods;
    if (!ABRE_COM_INDICE(products, OpenMode::Shared, msgSEM_MENSAGEM)) return {};
    const auto there = cursorByKey(products), here = cursorByKey(own);
    goods.removeIf([&](const Line& line) {
        return !there->seek(line.PEM_CODMATPEM) || !here->seek(line.PEM_CODMATPEM) ||
               there->text("NOMEMAT") != here->text("NOMEMAT");
    });
    return goods;
}

// Customers bring their goods back to any branch.
std::optional<ReferencedNote> noteOfBranch(const QString& key) {
    std::optional<ReferencedNote> note;
    forEachBranch([&](const QString& folder, const Table& orders, TcadARQUIVO kind) {
        const auto order = cursorByNote(orders, kind);
        if (!findKey(*order, key)) return true;
        const TKTBPEMSERePRO goods = goodsOfBranch(folder, order->integer("NUMEROPED"));
        takeNote(note.emplace(), *order, goods);
        note->isCancelled = isCancelledOrder(*order);
        return false;
    });
    return note;
}

// Each product that is typed asks for its note several times, and over a network the tables of many branches
// take seconds to open. What an issued note has stays as it is.
bool findNoteOfBranch(ReferencedNote& note, bool isCancelled = false) {
    static std::optional<ReferencedNote> last;
    static QString asked;
    static QDeadlineTimer expiry;
    const QString wanted = znGERAL.KDIR_EMPRESAATUAL + note.vtpedNFR_IDENFEPED;
    if (asked != wanted || expiry.hasExpired()) {
        last = noteOfBranch(note.vtpedNFR_IDENFEPED);
        asked = wanted;
        expiry.setRemainingTime(std::chrono::minutes(1));
    }
    if (!last || last->isCancelled != isCancelled) return false;
    note = *last;
    return true;
}

Line lineOf(const TKTBMERSERePRO& item) {
    Line line;
    line.PEM_CODMATPEM = item.MER_CODMATMER;
    line.PEM_CODFISPEM = item.MER_CODFISMER;
    line.PEM_CODUNIPEM = item.MER_CODUNIMER;
    line.PEM_ISMOVESTPEM = item.MER_ISMOVESTMER;
    line.PEM_QTDITEPEM = item.MER_QTDITEMER;
    line.PEM_CUSUNIPEM = item.MER_CUSUNIMER;
    line.PEM_VALITEPEM = item.MER_VALITEMER;
    line.PEM_VALDESCPEM = item.MER_VALDESCMER;
    line.PEM_VALZIPIPEM = item.MER_VALZIPIMER;
    line.PEM_VALDCOMPEM = cents(item.MER_VALDESCMER - item.MER_VALZIPIMER);
    line.PEM_VALFRETPEM = item.MER_VALFRETMER;
    line.PEM_VALSEGUPEM = item.MER_VALSEGUMER;
    line.PEM_VALOUTRPEM = item.MER_VALOUTRMER;

    line.PEM_ISICMSINFORMADO = true;  // by the supplier
    line.PEM_ALIQICMPEM_AliquotaPropria = item.MER_ALIQICMMER_AliquotaPropria;
    line.PEM_INCICMPEM = item.MER_INCICMMER;
    line.PEM_ISEICMPEM = item.MER_ISEICMMER;
    line.PEM_VALICMPEM = item.MER_VALICMMER;
    line.PEM_TIPSTRCPEM = item.MER_TIPSTRCMER;
    line.PEM_STRPERPEM_IVAdoST = item.MER_STRPERMER_IVAdoST;
    line.PEM_INCSTRPEM = item.MER_INCSTRMER;
    line.PEM_VALSTRPEM = item.MER_VALSTRMER;
    line.PEM_ISIPIINFORMADO =  // or the books don't tell at which rate it was paid
        item.MER_NAOCREIPIM != 0 || item.MER_INCIPIMER + item.MER_ISEIPIMER + item.MER_OUTIPIMER == 0;
    line.PEM_ALIQIPIPEM = item.MER_ALIQIPIMER;
    line.PEM_VALIPIPEM = item.MER_VALIPIMER + item.MER_NAOCREIPIM;
    if (line.PEM_ALIQIPIPEM == 0)  // the books only tell that of a credit
        line.PEM_ALIQIPIPEM =
            FLOAT_ROUND(100 * ratio(line.PEM_VALIPIPEM, item.MER_VALITEMER - item.MER_VALDESCMER), 2);
    return line;
}

// Of the company's own sales. Its suppliers' codes aren't its own, nor the ICMS that they owed its state.
void takeOwnCodes(Line& line, const TKTBMERSERePRO& item) {
    line.PEM_CODNCMPEM = item.MER_CODNCMMER;
    line.PEM_CODCESTPEM = item.MER_CODCESTMER;
    line.PEM_CSTICMPEM = item.MER_CSTICMMER;
    line.PEM_CSOSNPEM = item.MER_CSOSNMER;
    line.PEM_CSTIPIPEM = item.MER_CSTIPIMER;
    line.PEM_CENQIPIPEM = item.MER_CENQIPIMER;
    line.PEM_VALZICMPEM = item.MER_VALZICMMER;
    line.PEM_VALDCOMPEM = cents(line.PEM_VALDCOMPEM - item.MER_VALZICMMER);
    line.PEM_AICMUFDPEM_AliquotaInterna = item.MER_AICMUFDMER_AliquotaInterna;
    line.PEM_PICMFCPPEM = item.MER_PICMFCPMER;
    line.PEM_VICMUFDPEM = item.MER_VICMUFDMER;
    line.PEM_VICMFCPPEM = item.MER_VICMFCPMER;
}

// Suppliers list a product by its lots. Here it is one line, at the price of all together.
void addGoods(TKTBPEMSERePRO& goods, const Line& line) {
    Line* known = PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(goods, line.PEM_CODMATPEM);
    if (!known) {
        goods << line;
        return;
    }
    const bool areCounted =
        known->PEM_CODUNIPEM == line.PEM_CODUNIPEM && known->PEM_QTDITEPEM != 0 && line.PEM_QTDITEPEM != 0;
    const double price =
        known->PEM_CUSUNIPEM * known->PEM_QTDITEPEM + line.PEM_CUSUNIPEM * line.PEM_QTDITEPEM;
    for (double Line::*value :
         {&Line::PEM_QTDITEPEM, &Line::PEM_VALITEPEM, &Line::PEM_VALDESCPEM, &Line::PEM_VALDCOMPEM,
          &Line::PEM_VALFRETPEM, &Line::PEM_VALSEGUPEM, &Line::PEM_VALOUTRPEM, &Line::PEM_INCICMPEM,
          &Line::PEM_ISEICMPEM, &Line::PEM_VALICMPEM, &Line::PEM_INCSTRPEM, &Line::PEM_VALSTRPEM,
          &Line::PEM_VALIPIPEM})
        known->*value += line.*value;
    if (!areCounted) known->PEM_QTDITEPEM = 0;
    known->PEM_CUSUNIPEM = ratio(price, known->PEM_QTDITEPEM);
}

bool isOfSupplier(const Cursor& document) {
    return document.text("TIPONFDOC") == "E" && ABREFLAG(document, flg13NFPROPRDOC) != "S";
}

// Books know those who have issued a note by the codes of the suppliers.
QString partyOfDocument(const Cursor& document) {
    return isOfSupplier(document) ? issuerOfKey(document.text("IDENFEDOC"))
                                  : documentOfCustomer(document.text("CLIFORDOC"));
}

// The document's month is open. Items without any tax were typed for the stock alone.
void takeBookDocument(ReferencedNote& note, const Cursor& record) {
    TmanLIVRODOC document;
    document.NUMNOTADOC = record.text("NUMNOTADOC");
    document.DATCONTDOC = record.date("DATCONTDOC");
    LIVROMER_LEITEM(document);
    note = {record.text("IDENFEDOC"), partyOfDocument(record),   record.text("CODFISDOC"),
            record.text("TIPONFDOC"), record.text("REGITRIDOC"), {}};
    for (const TKTBMERSERePRO& item : std::as_const(document.KTBMERSERePRO)) {
        if (item.MER_INCICMMER + item.MER_ISEICMMER + item.MER_OUTICMMER == 0) continue;
        Line line = lineOf(item);
        if (!isOfSupplier(record)) takeOwnCodes(line, item);
        addGoods(note.goods, line);
    }
}

// Of the open month. Numbers are stored with and without leading zeros. Visits until told to stop.
void forEachDocument(int number, const std::function<bool(const Cursor&)>& goesOn) {
    constexpr int width = 15;
    const auto document = cursorByKey(DMLIVROS.TBLIVRODOC);
    DocumentsOfCompany own;
    for (QString spelt = QString::number(number); spelt.size() <= width; spelt.prepend('0'))
        for (bool found = document->seek(spelt); found && document->text("NUMNOTADOC") == spelt;
             found = document->next())
            if (own.has(*document) && !goesOn(*document)) return;
}

// Two suppliers may have given the same number on one day: the customer's own is meant. Services may have it, too.
bool findBookedNote(const Order& order, ReferencedNote& note,
                    const std::function<bool(const Cursor&)>& isMeant) {
    const QString customer = documentOfCustomer(order.campCODCLIPED);
    bool isFound = false;
    const auto take = [&](const Cursor& document) {
        const bool isOfCustomer = partyOfDocument(document) == customer;
        if (document.date("DATCONTDOC") != order.campDTREFEPED || (isFound && !isOfCustomer) ||
            !isMeant(document) || !mayReferTo(order, document.text("TIPONFDOC")) ||
            IDENTIFICA_MODELOdeDOCUMENTOdeSERVICO(document.text("ESPECIEDOC"), consCONSIDERA_RECIBO))
            return true;
        takeBookDocument(note, document);
        isFound = true;
        return !isOfCustomer;
    };
    if (const TabrfecLIVRODOC book(order.campDTREFEPED.month(), msgSEM_MENSAGEM); book)
        forEachDocument(order.campNFREFEPED, take);
    return isFound;
}

bool findNoteOfOthers(const Order& order, ReferencedNote& note) {
    REGISTRA("INT_PESQUISA_NFnoCADASTROdeDOCUMENTOS_FISCAIS");
    return findBookedNote(order, note, [](const Cursor&) { return true; }) ||
           refuse(
               "A NOTA FISCAL REFERENCIADA NÃO FOI LOCALIZADA NO CADASTRO DE DOCUMENTOS FISCAIS. VERIFIQUE O NÚMERO DA NOTA E A DATA CONTÁBIL.");
}

// Those of the program that the company had before have no order here.
bool findOwnNoteInBooks(const Order& order, ReferencedNote& note) {
    const QScopedValueRollback message(KMENS_GERAL);
    return findBookedNote(order, note, [](const Cursor& document) {
        return !isOfSupplier(document) && document.text("SITUADOC") == "S";
    });
}

// Of the month of that day and those after it, up to today's, until told to stop.
void forEachBookSince(const QDate& day, const std::function<bool()>& goesOn) {
    const QDate first(day.year(), day.month(), 1), last = std::min(znGERAL.DATADIA, first.addMonths(11));
    for (QDate month = first; month.isValid() && month <= last; month = month.addMonths(1))
        if (const TabrfecLIVRODOC book(month.month(), msgSEM_MENSAGEM); book && !goesOn()) return;
}

// A purchase is entered in the month of its issue, or later.
bool findPurchaseOfKey(ReferencedNote& note) {
    const QString key = note.vtpedNFR_IDENFEPED;
    bool isFound = false;
    const auto take = [&](const Cursor& document) {
        isFound = document.text("IDENFEDOC") == key;
        if (isFound) takeBookDocument(note, document);
        return !isFound;
    };
    forEachBookSince(TchaveNfeTRATA::MESdaCHAVE(key), [&] {
        forEachDocument(TchaveNfeTRATA::NUMEROdaCHAVE(key), take);
        return !isFound;
    });
    return isFound;
}

// What was bought or sold by the box and is kept by the piece has taxes that can be compared, but neither
// price nor quantity.
void forgetOtherUnits(TKTBPEMSERePRO& goods) {
    const auto product = cursorByKey(DMESTOQUE.TBESTOQmat);
    for (Line& line : goods) {
        const QString& unit = line.PEM_CODUNIPEM;
        const bool isCounted =
            product->seek(line.PEM_CODMATPEM) && (unit.isEmpty() || unit == product->text("CODUNIMAT"));
        if (!isCounted) line.PEM_QTDITEPEM = 0;
    }
}

// Checking

// The authority refuses a return, also of a single line, that does not say what it returns, and whatever
// stands beside returned goods, such as kegs that were lent.
OrderFault checkReturnedGoods(const Order& order) {
    if (!becomesNfe(order)) return {};
    const bool isReturn = order.purposeNumber() == 4;
    QStringList cfops{order.campCODFISPED1};
    for (const auto& line : liveLines(order.KTBPEDPRODUTOS)) cfops << order.cfopOf(line);
    const auto found = std::ranges::find(cfops, !isReturn, IDENTIFICAseCFOPdeDEVOLUCAO);
    if (found == cfops.end()) return {};
    if (isReturn)
        return {"O CFOP " + *found +
                    " NÃO É DE DEVOLUÇÃO, E A FINALIDADE DA NOTA É \"DEVOLUÇÃO\". NÃO PODE.\r\n"
                    "Faça outro pedido, com a finalidade \"1 - NFe Normal\", para o que não é devolvido. "
                    "Se o CFOP for de devolução, informe isso na sua \"Operação\".",
                kItemsField};
    const QString refusal =
        "O CFOP " + *found + " É DE DEVOLUÇÃO, E A FINALIDADE DA NOTA É \"NORMAL\". NÃO PODE.\r\n";
    if (found != cfops.begin())  // somebody exchanges one colour for another
        return {
            refusal + "Faça outro pedido, com a finalidade \"4 - NFe de Devolução\", para o que é devolvido.",
            kItemsField};
    return {
        refusal + "Escolha a finalidade \"4 - NFe de Devolução\" e informe a nota que está sendo devolvida.",
        "FINANFEPED"};
}

OrderFault checkAccessKey(const Order& order) {
    if (TchaveNfeTRATA::NFe_CONSISTE_CHAVEdeACESSO(order.campIDEREFEPED, 0, "M55", {})) return {};
    return {KMENS_GERAL, "IDEREFEPED"};
}

// A sale that a till has registered already refers to its coupon, which today is an NFC-e and has a key, and goods that
// were received for export to the note that they came with; no other normal note refers to anything.
OrderFault checkNormalNote(const Order& order) {
    if (const OrderFault fault = checkReturnedGoods(order)) return fault;
    const bool isOfTill = IDENTIFICAseCFOPdeCUPOM_FISCAL(order.campCODFISPED1);
    if (isOfTill && order.campIDEREFEPED.isEmpty()) {
        if (order.campNFREFEPED == 0) return "NÚMERO DE ORDEM SEQUENCIAL DO ECF NÃO FOI INFORMADO.";
        if (order.campNFFAZREFE == 0)
            return {"NÚMERO DO CONTADOR DE ORDEM DE OPERAÇÃO - COO NÃO FOI INFORMADO.", "NFFAZREFE"};
    } else if (order.campNFREFEPED != 0 || !order.campDTREFEPED.isNull()) {
        return {
            "FOI INFORMADO O NÚMERO DA NOTA FISCAL REFERENCIADA E/OU A DATA PARA FINALIDADE \"NORMAL\". NÃO PODE.",
            order.campNFREFEPED != 0 ? "NFREFEPED" : "DTREFEPED"};
    }
    if (order.campIDEREFEPED.isEmpty()) return {};
    if (isOfTill || IDENTIFICAseCFOPdeEXPORTACAO_INDIRETA(order.campCODFISPED1)) return checkAccessKey(order);
    return {"FOI INFORMADA A CHAVE DE ACESSO REFERENCIADA PARA FINALIDADE \"NORMAL\". NÃO PODE.",
            "IDEREFEPED"};
}

OrderFault checkReference(const Order& order) {
    const bool hasNumber = order.campNFREFEPED != 0, hasDate = !order.campDTREFEPED.isNull();
    if (hasNumber && !hasDate)
        return {"FOI INFORMADO O NÚMERO DA NOTA FISCAL REFERENCIADA SEM A RESPECTIVA DATA CONTÁBIL.",
                "DTREFEPED"};
    if (hasDate && !hasNumber)
        return "FOI INFORMADA A DATA CONTÁBIL DO DOCUMENTO REFERENCIADO SEM O RESPECTIVO NÚMERO DA NOTA FISCAL.";
    if (order.campIDEREFEPED.isEmpty()) return {};
    if (hasNumber)
        return {
            "FOI INFORMADO O NÚMERO DA NOTA FISCAL REFERENCIADA E A CHAVE DE ACESSO REFERENCIADA. NÃO PODE. TEM QUE SER UM DELES.",
            "IDEREFEPED"};
    if (order.purposeNumber() != 4)
        return {
            "SOMENTE PODE SER INFORMADA A CHAVE DE ACESSO REFERENCIADA PARA FINALIDADE \"DEVOLUÇÃO\".\r\n"
            "PARA AS DEMAIS FINALIDADES DEVERAO SER INFORMADOS O NÚMERO DA NOTA FISCAL E A DATA CONTÁBIL.",
            "IDEREFEPED"};
    return checkAccessKey(order);
}

OrderFault checkContent(const Order& order) {
    if (order.purposeNumber() == 4) return {};
    if (order.campFINANFEPED == "O" && ARRAYtoSTRING(order.KTBOBSPEDFISCO, {}).trimmed().isEmpty())
        return {"NOTA FISCAL COMPLEMENTAR DE OBSERVAÇÃO SEM O RESPECTIVO TEXTO DA OBSERVAÇÃO.",
                "OBSPEDFISCO"};
    if (order.PED_RETORNA_QTDE_SERVICOS() > 0)
        return {"NOTA FISCAL COMPLEMENTAR / OBSERVAÇÃO OU DE AJUSTE NÃO PODE TER SERVIÇO INFORMADO.",
                kItemsField};
    if (order.PED_RETORNA_QTDE_PRODUTOS() > 0)
        return {"NOTA FISCAL COMPLEMENTAR / OBSERVAÇÃO OU DE AJUSTE NÃO PODE TER PRODUTO INFORMADO.",
                kItemsField};
    // Whoever had typed the difference among the products has just taken it out there.
    const double difference =
        order.campVALMATPED + order.campVALFREPED + order.campVALSEGPED + order.campVALOUTPED;
    if (order.campFINANFEPED == "U" && difference == 0)
        return {
            "A NOTA FISCAL COMPLEMENTAR NÃO TEM VALOR.\r\nInforme a diferença na aba \"Finalidade\", em \"Valor unitário\".",
            "FINANFEPED"};
    return {};
}

OrderFault checkReferencedNote(const Order& order) {
    if (znGERAL.KNFEmAMBIENTE == "N") return {};
    const QString& cfop = order.campCODFISPED1;
    if (IDENTIFICAseCFOPdeCUPOM_FISCAL(cfop))
        return {
            "PARA CFOP DECORRENTE DA EMISSÃO DE CUPOM FISCAL A FINALIDADE DA EMISSÃO DA NF DEVE SER \"NORMAL\".",
            "FINANFEPED"};
    const bool settlesConsignment = IDENTIFICAseCFOPdeBAIXAdeCONSIGNACAO(cfop);
    if (order.purposeNumber() == 3 && !settlesConsignment) return {};
    const auto note = PESQUISA_NF_REFERENCIADA(order);
    if (!note) return KMENS_GERAL;
    if (!order.campIDEREFEPED.isEmpty()) return {};  // a key tells nothing that could be compared
    if (order.purposeNumber() == 4 && note->vtpedNFR_IDENFEPED.isEmpty())
        return {
            "A NOTA FISCAL REFERENCIADA ESTÁ SEM A CHAVE DE ACESSO NO CADASTRO, E A SEFAZ RECUSA DEVOLUÇÕES SEM ELA.\r\n"
            "Informe a chave de acesso no lugar do número e da data.",
            "IDEREFEPED"};
    // Its goods tell the NCM and the taxes.
    const bool lacksSomething =
        note->vtpedNFR_IDENFEPED.isEmpty() || (order.campISNFPROPRPED && note->goods.isEmpty());
    if (order.purposeNumber() == 2 && note->orderNumber == 0 && lacksSomething)
        return {
            "A NOTA FISCAL REFERENCIADA ESTÁ NOS LIVROS FISCAIS SEM A CHAVE DE ACESSO OU SEM OS PRODUTOS. INFORME-OS LÁ.",
            "NFREFEPED"};

    const QString cfopOfNote = "\r\nCFOP da nota referenciada: " + note->vtpedNFR_CODFIS1;
    // Beside a main one under which nothing is charged, it is that of the goods that were sold.
    const auto isMeant = [&](const QString& own) { return own == cfop.trimmed() || fixesPriceOf(cfop, own); };
    const bool isSameCfop =
        isMeant(note->vtpedNFR_CODFIS1) || std::ranges::any_of(note->goods, isMeant, &Line::PEM_CODFISPEM);
    if (settlesConsignment && !isSameCfop) {
        if (IDENTIFICAseCFOPdeREMESSAdeCONSIGNACAO(note->vtpedNFR_CODFIS1)) return {};
        return "CFOP PRINCIPAL DA NOTA REFERENCIADA NAO É UM CFOP DE REMESSA EM CONSIGNAÇÃO: " + cfopOfNote +
               "\r\nCFOP deste pedido: " + cfop;
    }
    if (order.purposeNumber() != 2) return {};
    const QString document = documentOfCustomer(order.campCODCLIPED);
    if (note->vtpedNFR_CGCCLI != document)
        return "CNPJ DO CLIENTE DA NOTA FISCAL REFERENCIADA DIFERENTE DO CNPJ DO CLIENTE INFORMADO NO PEDIDO: \r\n"
               "CNPJ da nota referenciada: " +
               note->vtpedNFR_CGCCLI + "\r\nCNPJ da nota complementar: " + document;
    if (isSameCfop) return {};
    return "CFOP PRINCIPAL DA NOTA FISCAL REFERENCIADA DIFERENTE DO CFOP PRINCIPAL DA NOTA COMPLEMENTAR: " +
           cfopOfNote + "\r\nCFOP da nota complementar: " + cfop;
}

using Values = ComplementaryValues;
const struct {
    QStringView purpose;
    double Values::*value;
    double Order::*total;
} kComplements[] = {
    {u"S", &Values::vtNFCBASECALCULO, &Order::campINCICMPED},
    {u"S", &Values::vtNFCVALORIMP, &Order::campVALICMPED},
    {u"T", &Values::vtNFCBASECALCULO, &Order::campINCSTRPED},
    {u"T", &Values::vtNFCVALORIMP, &Order::campVALSTRPED},
    {u"P", &Values::vtNFCBASECALCULO, &Order::INCIPIPED},
    {u"P", &Values::vtNFCVALORIMP, &Order::VALIPIPED},
    {u"U", &Values::vtNFCVALORUNITARIO, &Order::campVALMATPED},
    {u"Q", &Values::vtNFCQUANTIDADE, &Order::campVALMATPED},
    {u"A", &Values::vtNFCVALORAJUSTE, &Order::campVALICMPED},
};

}  // namespace

QString documentOfCustomer(const QString& code) {
    const auto customer = cursorByKey(DMCONTAS.TBCONTACLI);
    if (!customer->seek(code)) return code;
    const QString number = customer->text("CGCCLI"), abroad = customer->text("DOCEXTECLI");
    return number.size() == 14 || number.size() == 11 ? number : abroad.isEmpty() ? code : abroad;
}

std::optional<ReferencedNote> PESQUISA_NF_REFERENCIADA(const TmanFATURPED& order) {
    REGISTRA("PESQUISA_NF_REFERENCIADA");
    ReferencedNote note;
    note.vtpedNFR_IDENFEPED = order.campIDEREFEPED;
    const auto find = [&] {
        if (!order.campIDEREFEPED.isEmpty()) {
            const auto own = ownNoteOfKey(order.campIDEREFEPED).first;
            ReferencedNote ofBranch = note;
            const bool isCancelled = own ? isCancelledFor(order, *own)
                                         : order.campTIPONFPED == "E" && !order.isIssuedOrCancelled() &&
                                               findNoteOfBranch(ofBranch, true);
            return !isCancelled || refuse(kIsCancelled);
        }
        if (order.campNFREFEPED == 0)
            return refuse("NÃO FOI INFORMADO O NÚMERO DA NOTA FISCAL REFERENCIADA.");
        if (order.campDTREFEPED.isNull())
            return refuse("NÃO FOI INFORMADA A DATA CONTÁBIL DA NOTA FISCAL REFERENCIADA.");
        return order.campISNFPROPRPED ? findOwnNote(order, note) : findNoteOfOthers(order, note);
    };
    if (!find()) return std::nullopt;
    KMENS_GERAL.clear();
    return note;
}

// What comes back from a loan, a show or a repair has a normal note, which can't name another one: the one
// that was copied for it is meant. A former return is only a model, unless the order takes its place.
static std::optional<ReferencedNote> copiedNote(const Order& order) {
    if (order.purposeNumber() != 1 || order.KOPERAFISAUX != "O") return {};
    const auto isOtherWay = [&](const Cursor& model) {
        return goesTheOtherWay(order, ABREFLAG(model, flg07TIPONFPED));
    };
    auto [model, table] = orderOfNumber(Order::modelOf(order.campPEDIDOARQ));
    if (model && isCancelledOrder(*model) && !isOtherWay(*model))
        std::tie(model, table) = orderOfNumber(Order::modelOf(ABREFLAG(*model, flg31a40PEDIDOARQ)));
    if (!model || !isOtherWay(*model) || model->text("SITUAPED") != "S" ||
        model->text("CODCLIPED") != order.campCODCLIPED)
        return {};
    ReferencedNote note;
    takeOwnNote(note, *model, table);
    // What was sold beside it stays there, what was given comes back beside what was lent, and lending again
    // what has come back is no return.
    const bool comesBack = order.campTIPONFPED == "E";
    const QString main = model->text("CODFISPED1");
    note.goods.removeIf([&](const Line& line) {
        const Line* own = PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(order.KTBPEDPRODUTOS, line.PEM_CODMATPEM);
        const QString &there = line.PEM_CODFISPEM.isEmpty() ? main : line.PEM_CODFISPEM,
                      &back = own ? order.cfopOf(*own) : order.campCODFISPED1;
        return reverseOf(operationOf(there)) != operationOf(back) ||
               IDENTIFICAseCFOPdeRETORNOaTERCEIROS(comesBack ? there : back) == comesBack;
    });
    return note;
}

static std::optional<ReferencedNote> namedNote(const Order& order) {
    const QScopedValueRollback message(KMENS_GERAL);
    auto note = PESQUISA_NF_REFERENCIADA(order);
    const bool isGivenByKey = !order.campIDEREFEPED.isEmpty(), comesBack = order.campTIPONFPED == "E";
    if (!note || (isGivenByKey && !findOwnNoteOfKey(*note) && !(comesBack && findNoteOfBranch(*note)) &&
                  !findPurchaseOfKey(*note)))
        return {};
    return goesTheOtherWay(order, note->vtpedNFR_TIPONFPED) ? note : std::nullopt;
}

std::optional<ReferencedNote> returnedNote(const TmanFATURPED& order) {
    auto note = order.campFINANFEPED == "D" ? namedNote(order) : copiedNote(order);
    if (!note || note->goods.isEmpty()) return {};
    forgetOtherUnits(note->goods);
    return note;
}

Line lineOf(const std::optional<ReferencedNote>& note, const QString& product) {
    const Line* line = note ? PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(note->goods, product) : nullptr;
    return line ? *line : Line();
}

namespace {

ReferencedNote asReferenced(const Order& note) {
    ReferencedNote referenced;
    referenced.vtpedNFR_IDENFEPED = note.campIDENFEPED;
    referenced.orderNumber = note.campNUMEROPED;
    referenced.table = note.KQUALARQLENDO;
    return referenced;
}

bool isSame(const ReferencedNote& one, const ReferencedNote& other) {
    return one.orderNumber != 0
               ? one.orderNumber == other.orderNumber && one.table == other.table
               : other.orderNumber == 0 && one.vtpedNFR_IDENFEPED == other.vtpedNFR_IDENFEPED;
}

// As the order names it. To find out which note that is takes a while where it is a purchase.
bool mayBeAbout(const Order& order, const QString& key) {
    return order.campIDEREFEPED.isEmpty()
               ? key.isEmpty() || order.campNFREFEPED == TchaveNfeTRATA::NUMEROdaCHAVE(key)
               : order.campIDEREFEPED == key;
}

// What was never sent has no day yet.
void forEachOrderSince(const QDate& day, const Table& orders, TcadARQUIVO kind,
                       const std::function<void(const Cursor&)>& visit) {
    const auto order = cursorBy(orders, kind == cadFATURPED ? "FATURPED5" : "FATURHPE3");
    for (order->first(); !order->atEnd() && order->date("DATCONTPED").isNull(); order->next()) visit(*order);
    for (order->seekNearest({day}); !order->atEnd(); order->next()) visit(*order);
}

// Those that refer to a note of that day, but for cancelled ones.
constexpr int kComplement = 2, kReturn = 4;
QList<Order> ordersAbout(const ReferencedNote& note, const QDate& since, int purpose) {
    const QScopedValueRollback message(KMENS_GERAL);
    QList<Order> found;
    for (const TcadARQUIVO table : {cadFATURPED, cadFATURHPE}) {
        if (!tableOfOrders(table).isOpen()) continue;
        const Position place(tableOfOrders(table));
        forEachOrderSince(since, tableOfOrders(table), table, [&](const Cursor& other) {
            const QString code = ABREFLAG(other, flg13FINANFEPED).trimmed();
            Order order;
            if (code.isEmpty() || code == "N" || isCancelledOrder(other) ||
                !loadOrder(order, other.integer("NUMEROPED"), table) || order.purposeNumber() != purpose ||
                !mayBeAbout(order, note.vtpedNFR_IDENFEPED))
                return;
            const auto referenced =
                purpose == kReturn ? returnedNote(order) : PESQUISA_NF_REFERENCIADA(order);
            if (referenced && isSame(note, *referenced)) found << order;
        });
    }
    return found;
}

// Beside those of the company's orders.
struct OtherReturn {
    QString note;  // its number; empty: it hasn't been sent yet
    TKTBPEMSERePRO goods;
};

// Branches may have books of their own. `keys` takes those of their notes.
QList<OtherReturn> returnsToBranches(const QString& key, const QDate& since, QStringList& keys) {
    QList<OtherReturn> found;
    forEachBranch([&](const QString& folder, const Table& orders, TcadARQUIVO kind) {
        Table texts(folder + DMFATURA.TBFATUROPE.fileName());
        if (!ABRE_COM_INDICE(texts, OpenMode::Shared, msgSEM_MENSAGEM)) return true;
        forEachOrderSince(since, orders, kind, [&](const Cursor& order) {
            const int number = order.integer("NUMEROPED");
            if (ABREFLAG(order, flg13FINANFEPED) != "D" || isCancelledOrder(order) ||
                readOrderReference(number, texts) != key)
                return;
            const bool awaitsAuthority = !order.isEmpty("RECNFEPED") && order.isEmpty("PROTNFEPED"),
                       isSent = order.text("SITUAPED") == "S" || awaitsAuthority;
            if (isSent) keys << order.text("IDENFEPED");
            found.append({isSent ? TznADM::noteNumber(order.integer("NUMNFPED")) : QString(),
                          goodsOfBranch(folder, number)});
        });
        return true;
    });
    return found;
}

// And those with the customer's own notes, or with those of a branch that has only its books in common, where
// the books have them.
QList<OtherReturn> otherReturns(const QString& key, const QDate& since) {
    if (key.isEmpty()) return {};
    const QScopedValueRollback message(KMENS_GERAL);
    QStringList known;
    QList<OtherReturn> found = returnsToBranches(key, since, known);
    if (!znGERAL.keepsBooks()) return found;
    DocumentsOfCompany own;
    const auto isOtherReturn = [&](const Cursor& document) {
        return document.text("TIPONFDOC") == "E" && document.text("NFCOMPLDOC") == "D" &&
               document.text("SITUADOC") == "S" && !known.contains(document.text("IDENFEDOC")) &&
               (ABREFLAG(document, flg13NFPROPRDOC) != "S" || !own.has(document));
    };
    forEachBookSince(since, [&] {
        const auto document = DMLIVROS.TBLIVRODOC.newCursor();
        document->setFilter("NFREFEDOC = " + Cursor::quoted(key));
        for (bool more = document->first(); more; more = document->next()) {
            if (!isOtherReturn(*document)) continue;
            ReferencedNote back;
            takeBookDocument(back, *document);
            found.append({document->text("NUMNOTADOC"), back.goods});
        }
        return true;
    });
    return found;
}

}  // namespace

int orderReturning(const TmanFATURPED& note) {
    for (const Order& other : ordersAbout(asReferenced(note), note.campDATCONTPED, kReturn))
        if (other.campSITUAPED == "S" || other.awaitsAuthority()) return other.campNUMEROPED;
    return 0;
}

QStringList ordersCompleting(const TmanFATURPED& note) {
    QStringList numbers;
    for (const Order& other : ordersAbout(asReferenced(note), note.campDATCONTPED, kComplement))
        if (other.campSITUAPED == "S" || other.awaitsAuthority())
            numbers << QString::number(other.campNUMEROPED);
    return numbers;
}

QString otherNoteReturning(const TmanFATURPED& note) {
    for (const OtherReturn& other : otherReturns(note.campIDENFEPED, note.campDATCONTPED))
        if (!other.note.isEmpty()) return other.note;
    return {};
}

QMap<QString, double> returnedBeside(const TmanFATURPED& order, const ReferencedNote& note) {
    const QString& key = note.vtpedNFR_IDENFEPED;
    const QDate since = key.isEmpty() ? order.campDTREFEPED : TchaveNfeTRATA::MESdaCHAVE(key);
    QMap<QString, double> quantities;
    const auto add = [&](TKTBPEMSERePRO goods) {
        forgetOtherUnits(goods);
        for (const Line& line : liveLines(goods)) quantities[line.PEM_CODMATPEM] += line.PEM_QTDITEPEM;
    };
    for (const Order& other : ordersAbout(note, since, kReturn))
        if (other.campNUMEROPED != order.campNUMEROPED) add(other.KTBPEDPRODUTOS);
    for (const OtherReturn& other : otherReturns(key, since)) add(other.goods);
    return quantities;
}

ComplementaryValues NOTA_COMPLEMENTAR_ABRE_VALORES(const TmanFATURPED& order) {
    ComplementaryValues values;
    for (const auto& [purpose, value, total] : kComplements)
        if (purpose == order.campFINANFEPED) values.*value = order.*total;
    return values;
}

void NOTA_COMPLEMENTAR_FECHA_VALORES(TmanFATURPED& order, const ComplementaryValues& values) {
    for (const auto& [purpose, value, total] : kComplements)
        if (purpose == order.campFINANFEPED) order.*total = values.*value;
}

OrderFault CONSISTE_FINALIDADEdaEMISSAO(const TmanFATURPED& order) {
    REGISTRA("INT_CONSISTE_FINALIDADEdaEMISSAO");
    if (order.purposeNumber() == 1) return checkNormalNote(order);
    for (const auto check : {checkContent, checkReference, checkReferencedNote})
        if (const OrderFault fault = check(order)) return fault;
    return order.purposeNumber() == 4 ? checkReturnedGoods(order) : OrderFault();
}

bool CONSISTENCIAdosTRIBUTOS_DEVOLVIDOS(const QString& purpose, int returnedPercent, double returnedIpi) {
    REGISTRA("CONSISTENCIAdosTRIBUTOS_DEVOLVIDOS");
    KMENS_GERAL.clear();
    if (returnedPercent == 0)
        return returnedIpi == 0 ||
               refuse(
                   "FOI INFORMADO UM VALOR DO IPI DEVOLVIDO SEM O RESPECTIVO PERCENTUAL DE MERCADORIA DEVOLVIDA.");
    if (returnedIpi == 0)
        return refuse(
            "FOI INFORMADO UM PERCENTUAL DE MERCADORIA DEVOLVIDA SEM O RESPECTIVO VALOR DO IPI DEVOLVIDO.");
    return purpose == "D" ||
           refuse(
               "FOI INFORMADO UM PERCENTUAL DE MERCADORIA DEVOLVIDA PARA UMA FINALIDADE DIFERENTE DE \"DEVOLUÇÃO\".");
}
