// Reading, writing and removing the entries of a document.
#include "fiscal_books/accounting/chart/chart.h"
#include "fiscal_books/accounting/entries/entry_store.h"
#include "fiscal_books/accounting/entries/history_store.h"
#include "fiscal_books/accounting/entries/origins.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "framework/ui/progress.h"
#include "parties/customers.h"
#include "platform/files/file_operations.h"

static Table& logged = DMCTGERAL.TBCONTBLOG;

// With remote accounting a company may never have had a log. An empty key would match every document.
static bool mayBeLogged(const QString& documentKey) {
    return znGERAL.STR_I_CONTABIL != defintSEM_INTEGRACAO && !documentKey.trimmed().isEmpty() &&
           (logged.isOpen() || files::fileExists(logged.path()));
}

static TKTBLACTOCONTABIL lineOf(const Cursor& row) {
    TKTBLACTOCONTABIL line;
    line.PL1_ISTEMLACTO = true;
    line.PL1_FLAGALT = fmALTERACAO;
    line.PL1_CHAVESIST = row.text("CHAVESIST");
    line.PL1_TITCAB = KTBEVENTOS[ITC_TRTBEVENTOS(line.PL1_CHAVESIST.right(5))].INF_NOMEIMP;
    line.PL1_CHAVEGER = row.text("CHAGERLAN");
    line.PL1_CODCENDEB = row.text("CENCUSDEB");
    line.PL1_CODCENCRE = row.text("CENCUSCRE");
    line.PL1_CONTAdeDEBITO = row.text("CONTADEB");
    line.PL1_CONTAdeCREDITO = row.text("CONTACRE");
    line.PL1_DATCONTLAN = row.date("DATLANINT");
    line.PL1_VALORLAN = row.number("VALLANLOG");
    line.PL1_TBHISTdoLANCAMENTO = CONTBH00_LEITEM(cadCONTBLOG, row);
    return line;
}

// The log's records whose key begins so, behind the code of their origin.
static void forEachLogged(TlanORIGEM origin, const QString& key,
                          const std::function<void(const Cursor&)>& work) {
    const QString prefix = originOf(origin).system + key;
    const auto row = logged.newCursor();
    for (bool found = row->seekPrefix(prefix);
         found && (row->rawText("CODSISTEMA") + row->rawText("CHAVESIST")).startsWith(prefix);
         found = row->next())
        work(*row);
}

QList<TKTBLACTOCONTABIL> LMAX_CONTBLOG_LEITEM(TlanORIGEM origin, const QString& documentKey) {
    if (!mayBeLogged(documentKey)) return {};
    const OpenTables opened(logged);
    if (!opened) return {};
    QList<TKTBLACTOCONTABIL> lines;
    forEachLogged(origin, documentKey, [&](const Cursor& row) { lines << lineOf(row); });
    return lines;
}

int ITC_IDENTIFICAumLACTO_CONTABIL(const QList<TKTBLACTOCONTABIL>& lines, TvalorCONTABIL kind) {
    const auto line =
        std::ranges::find(lines, QString(KTBEVENTOS[kind].INF_NOMEIMP), &TKTBLACTOCONTABIL::PL1_TITCAB);
    return line == lines.end() ? 0 : int(line - lines.begin());
}

static bool writeSet(const TznlogCONTABIL& set, EntryStore::Reach reach, TmsgOPCAO option) {
    const auto isUntouched = [](const TKTBLACTOCONTABIL& line) { return line.PL1_FLAGALT == fmINICIALIZA; };
    if (std::ranges::all_of(set.KTBLACTOCONTABIL, isUntouched)) return true;
    if (set.CHAVESIST.trimmed().isEmpty()) throw std::logic_error("accounting entries without a document");
    return writeTogether(option, [&] {
        EntryStore store(set.FUNCORIGEM);
        if (!store) return false;
        for (size_t kind = 0; kind < KTBEVENTOS.size(); ++kind) {
            const TKTBLACTOCONTABIL& line = set.KTBLACTOCONTABIL[kind];
            const QString key = set.CHAVESIST + KTBEVENTOS[kind].INF_CODLACTODET;
            if (isUntouched(line)) continue;
            if (!(line.PL1_FLAGALT == fmEXCLUSAO ? store.remove(key) : store.write(key, line, reach)))
                return false;
        }
        return true;
    });
}

bool TznlogCONTABIL::LLAN_CONTBLOG_GRAVA(TmsgOPCAO option) const {
    REGISTRA("LLAN_CONTBLOG_GRAVA");
    return writeSet(*this, EntryStore::LogOnly, option);
}

bool TznlogCONTABIL::LLAN_GRAVA_INTEGRACAO_CONTABIL(TmsgOPCAO option) const {
    REGISTRA(QString("LLAN_GRAVA_INTEGRACAO_CONTABIL - ") + originOf(FUNCORIGEM).letter);
    return writeSet(*this, EntryStore::HandOver, option);
}

// For a customer who has none of his own, or from whom something is bought.
static void takeAccountsOfCompany(TznlogCONTABIL& set) {
    Table& defaults = DMCONTAS.TBCONTAINS;
    if (!defaults.isOpen() && !files::fileExists(defaults.path())) return;
    const QuietlyOpenTables opened({&defaults});
    if (!opened) return;
    for (const auto& [account, ofCompany] : {std::pair(&set.KCONTAdefaultCLIENTE, DefaultAccount::Customers),
                                             {&set.KCONTAdefaultFORNECEDOR, DefaultAccount::Suppliers},
                                             {&set.KCONTAdefaultRECEITA, DefaultAccount::Revenue},
                                             {&set.KCONTAdefaultDESPESA, DefaultAccount::Expense}})
        if (TznOBRVCL::ISSTREMPTY(*account)) *account = accountOfCompany(ofCompany);
}

// What event and customer of an order say today; without an event when that is not to be found out.
static TznlogCONTABIL setOf(int number) {
    TznlogCONTABIL set(lanFATURAMENTO);
    for (Table* orders : Tables{&DMFATURA.TBFATURPED, &DMFATURA.TBFATURHPE}) {
        const QuietlyOpenTables opened({orders});
        if (!opened) continue;
        const auto order = cursorByKey(*orders);
        if (!order->seek(number)) continue;
        set.CODIGOdoEVENTO_CONTABIL = order->text("CODEVEPED");
        // Read from a file, or made by the run of the contracts.
        set.wasMadeWithoutUser = QStringList{"A", "T"}.contains(order->text("ORIGEMPED"));
        if (const auto customer = cursorByKey(CONTACLI.table); customer->seek(order->text("CODCLIPED")))
            set.takeCustomer(*customer);
        takeAccountsOfCompany(set);
        break;
    }
    return set;
}

// Accounting may have given an entry that it has taken the missing account itself.
static void completeAccounts(int order, QList<TKTBLACTOCONTABIL>& lines, EntryStore& store) {
    const auto isComplete = [&](const TKTBLACTOCONTABIL& line) {
        return (!line.PL1_CONTAdeDEBITO.isEmpty() && !line.PL1_CONTAdeCREDITO.isEmpty()) ||
               store.hasGone(line);
    };
    if (std::ranges::all_of(lines, isComplete)) return;
    if (const QuietlyOpenTables tables({&DMCTGERAL.TBCONTBDET, &CONTACLI.table}); tables) {
        RELE_ESTRUTURAdoPLANO();
        const TznlogCONTABIL today = setOf(order);
        for (TKTBLACTOCONTABIL& line : lines)
            if (!isComplete(line)) today.completeLogged(line);
    }
    KMENS_GERAL.clear();  // what is busy must not hold up an invoice
}

bool CONTABILIZA_NOTA_EMITIDA(int order, const QDate& date, const QString& invoiceNumber, TmsgOPCAO option) {
    REGISTRA("CONTABILIZA_NOTA_EMITIDA");
    const QString key = CHAVEdoPEDIDO(order);
    if (!CONTABILIDADEehLOCAL() || !mayBeLogged(key)) return true;
    return writeTogether(option, [&] {
        EntryStore store(lanFATURAMENTO);
        if (!store) return false;
        QList<TKTBLACTOCONTABIL> lines = LMAX_CONTBLOG_LEITEM(lanFATURAMENTO, key);
        completeAccounts(order, lines, store);
        for (TKTBLACTOCONTABIL& line : lines) {
            line.PL1_DATCONTLAN = date;
            QString& first = line.PL1_TBHISTdoLANCAMENTO.first();
            if (line.PL1_CHAVEGER.isEmpty())
                first = STUFF_COMPLEMENTA(first, invoiceNumber, znGERAL.KSIMBOLOdeCOMPLEMENTACAO,
                                          KTAMANHOdoHISTORICO);
            if (!store.write(line.PL1_CHAVESIST, line, EntryStore::HandOver)) return false;
        }
        return true;
    });
}

EntryRemoval LGER_CONTBLOG_EXCLUSAO(TlanORIGEM origin, const QString& documentKey, TmsgOPCAO option) {
    REGISTRA("LGER_CONTBLOG_EXCLUSAO");
    if (!mayBeLogged(documentKey)) return {.isDone = true};
    EntryRemoval removal;
    removal.isDone = writeTogether(option, [&] {
        EntryStore store(origin);
        if (!store || !store.remove(documentKey)) return false;
        removal.ISTEVE_EXCLUSAOdeLACTO_CONTABIL = store.hasRemovedGenerated();
        return true;
    });
    return removal;
}

// Those of the order on which the cursor stands. Of two companies that have both written entries without a code, the one
// whose order has their value is their owner.
static QList<quint32> entriesToCarry(const Cursor& order, const QString& formerCompany, bool isLogShared) {
    const QString number = TznOBRVCL::INTtoSTR_ESPACOS(order.integer("NUMEROPED"), KTAMANHOdoNUMEROPED);
    const QString total = KTBEVENTOS[valOPERA].INF_CODLACTODET;
    QList<quint32> entries;
    bool isAnothers = false;
    forEachLogged(lanFATURAMENTO, number, [&](const Cursor& row) {
        const QString rest = row.text("CHAVESIST").mid(KTAMANHOdoNUMEROPED);
        const bool isWithoutCode = rest.size() == total.size();
        isAnothers |= isLogShared && rest == total && row.number("VALLANLOG") != order.number("VALCONTPED");
        if (isWithoutCode || rest.startsWith(SIS_LEFTF(formerCompany, 2))) entries << row.recordNumber();
    });
    return isAnothers ? QList<quint32>() : entries;
}

// What follows the key of the document stays.
static bool carryEntry(quint32 record, const QString& documentKey, int lengthOfRest) {
    if (!logged.goTo(record)) return false;
    const QStringList history = CONTBH00_LEITEM(cadCONTBLOG, logged);
    const QString rest = logged.text("CHAVESIST").right(lengthOfRest);
    if (!CONTBH00_EXCLUSAO(cadCONTBLOG, logged) || !LOCK_REG(logged)) return false;
    logged.set("CHAVESIST", documentKey + rest);
    return CONTBH00_GRAVAITEM(cadCONTBLOG, logged, history);
}

bool carryEntriesOfOrders(const QString& formerCompany, bool isLogShared) {
    REGISTRA("carryEntriesOfOrders");
    if (!mayBeLogged("-")) return true;
    constexpr int ordersAtOnce = 500;
    const OpenTables log(logged, {&DMCTGERAL.TBCONTBH00});
    if (!log) return false;
    for (Table* table : Tables{&DMFATURA.TBFATURPED, &DMFATURA.TBFATURHPE}) {
        if (!files::fileExists(table->path())) continue;
        const OpenTables opened(*table);
        if (!opened) return false;
        TznBARRA bar;
        bar.INICIALIZA(int(table->recordCount()), "Aguarde. Atualizando os lançamentos dos pedidos...");
        const auto order = cursorByKey(*table);
        const auto carry = [&] {
            bar.SO_CONTA();
            const int number = order->integer("NUMEROPED");
            return std::ranges::all_of(
                entriesToCarry(*order, formerCompany, isLogShared),
                [=](quint32 record) { return carryEntry(record, CHAVEdoPEDIDO(number), 5); });
        };
        for (bool found = order->first(); found;) {
            const bool isDone = writeTogether(msgCOM_MENSAGEM, [&] {
                for (int count = 0; found && count < ordersAtOnce; ++count, found = order->next())
                    if (!carry()) return false;
                return true;
            });
            if (!isDone) return false;
        }
    }
    return true;
}

bool carryEntriesOfDocument(const QString& formerKey, const QString& key) {
    if (!mayBeLogged(key)) return true;
    const OpenTables log(logged, {&DMCTGERAL.TBCONTBH00});
    if (!log) return false;
    QList<quint32> entries;
    forEachLogged(lanLIVROS_DOC_FISCAL, formerKey, [&](const Cursor& row) { entries << row.recordNumber(); });
    return entries.isEmpty() || writeTogether(msgCOM_MENSAGEM, [&] {
               return std::ranges::all_of(entries,
                                          [&](quint32 record) { return carryEntry(record, key, 10); });
           });
}

bool clearEntryLog(TlanORIGEM origin, const QString& documentKey) {
    return !mayBeLogged(documentKey) || writeTogether(msgSEM_MENSAGEM, [&] {
        EntryStore store(origin);
        return store && store.remove(documentKey, EntryStore::LogOnly);
    });
}

EntryRemoval LGER_CONTBLOG_EXCLUSAO(TlanORIGEM origin, const Cursor& document, TmsgOPCAO option) {
    return LGER_CONTBLOG_EXCLUSAO(origin, ITC_GERACHAVEdaORIGEM(origin, document), option);
}
