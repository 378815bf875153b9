#include "orders/saving/referenced_note.h"

#include <QDeadlineTimer>
#include <QScopedValueRollback>
#include <algorithm>

#include "fiscal_books/books/document.h"
#include "fiscal_books/books/month_book.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "nfe_model/key_reading.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_store.h"
#include "orders/record/orders_of_note.h"
#include "orders/saving/booked_notes.h"
#include "orders/saving/notes_of_branches.h"
#include "orders/texts/text_lines.h"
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
            order.purposeNumber() != 4 ? ""
            : order.campTIPONFPED == "E"
                ? "\r\nSe ela foi emitida por outra empresa, informe a chave de acesso no lugar do número e da data."
                : "\r\nSe ela foi emitida por outra empresa, desmarque \"Nota Fiscal do próprio emitente ?\"."));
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

using OrderRecord = std::pair<std::unique_ptr<Cursor>, TcadARQUIVO>;

// One that is given by its key may be the company's own. Null: it isn't.
OrderRecord ownNoteOfKey(const QString& key) {
    for (const TcadARQUIVO table : {cadFATURPED, cadFATURHPE}) {
        if (!tableOfOrders(table).isOpen()) continue;
        if (auto order = cursorByNote(table); seekKey(*order, key)) return {std::move(order), table};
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

// Customers bring their goods back to any branch.
std::optional<ReferencedNote> noteOfBranch(const QString& key) {
    std::optional<ReferencedNote> note;
    forEachBranch([&](const QString& folder, const Table& orders, TcadARQUIVO kind) {
        const auto order = cursorByNote(orders, kind);
        if (!seekKey(*order, key)) return true;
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
        note = bookedNote(document);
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

// A purchase is entered in the month of its issue, or later.
bool findPurchaseOfKey(ReferencedNote& note) {
    const QString key = note.vtpedNFR_IDENFEPED;
    bool isFound = false;
    const auto take = [&](const Cursor& document) {
        isFound = document.text("IDENFEDOC") == key;
        if (isFound) note = bookedNote(document);
        return !isFound;
    };
    forEachBookSince(TchaveNfeTRATA::MESdaCHAVE(key), [&] {
        forEachDocument(TchaveNfeTRATA::NUMEROdaCHAVE(key), take);
        return !isFound;
    });
    return isFound;
}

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

void forgetOtherUnits(TKTBPEMSERePRO& goods) {
    const auto product = cursorByKey(DMESTOQUE.TBESTOQmat);
    for (Line& line : goods) {
        const QString& unit = line.PEM_CODUNIPEM;
        const bool isCounted =
            product->seek(line.PEM_CODMATPEM) && (unit.isEmpty() || unit == product->text("CODUNIMAT"));
        if (!isCounted) line.PEM_QTDITEPEM = 0;
    }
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
