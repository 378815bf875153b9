#include "utilities/backup/restored_orders.h"

#include "finance/commitments/commitment_deletion.h"
#include "finance/commitments/commitment_party.h"
#include "finance/commitments/commitment_tables.h"
#include "fiscal_books/accounting/entries/entries.h"
#include "framework/state/hooks.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/tables/tables_elsewhere.h"
#include "orders/contract_billing/billed_months.h"
#include "orders/contract_billing/grouped_orders.h"
#include "orders/integration/issue_dates.h"
#include "orders/integration/monthly_billing.h"
#include "orders/integration/order_locks.h"
#include "orders/integration/order_stock.h"
#include "orders/integration/receivables.h"
#include "orders/integration/shared_registers.h"
#include "orders/quotes/quote_store.h"
#include "orders/quotes/quote_write_off.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_store.h"
#include "orders/saving/order_save.h"
#include "parties/customers.h"
#include "parties/suppliers.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"
#include "products/catalogue/products.h"
#include "utilities/backup/backup_set.h"
#include "utilities/backup/folder_swap.h"

namespace {

Table &orders = DMFATURA.TBFATURPED, &quotes = DMFATURA.TBFATURCTV;

Tables documents() {
    return {&orders, &DMFATURA.TBFATURHPE, &DMFATURA.TBFATURPEM, &DMFATURA.TBFATURPAR, &DMFATURA.TBFATUROPE,
            &quotes};
}

struct Version {
    TmanFATURPED order;
    bool isPosted = false;
    int contractOrder = 0;  // within which it was billed
};

// An order as it was before the restore, and as the backup has it.
struct Change {
    std::optional<Version> former, restored;
};

struct Changes {
    QList<Change> orders;
    QList<TmanFATURCTV> writtenOff;  // quotes that are open again, or lost and will be typed again
};

std::optional<Version> versionOf(int number) {
    Version version;
    const Table* const table = tableWithOrder(number);
    if (!table || !loadOrder(version.order, number, table == &orders ? cadFATURPED : cadFATURHPE)) return {};
    version.isPosted = version.order.campSITUAPED == "S" && ABREFLAG(*table, flg21INTEGRACAO) != "P";
    version.contractOrder = ABREFLAG(*table, flg23a29PEDCONTRATO).toInt();
    return version;
}

// What tells an order that has changed. Those of the history may have been cancelled.
QMap<int, size_t> headers() {
    QMap<int, size_t> found;
    for (const Table* table : Tables{&DMFATURA.TBFATURHPE, &orders}) {
        const auto order = table->newCursor();
        for (bool more = order->first(); more; more = order->next()) {
            QString all;
            for (const Column& column : orders.columns()) all += order->rawText(column.name);
            found[order->integer("NUMEROPED")] = qHash(all);
        }
    }
    return found;
}

struct QuoteInBackup {
    QString customer, situation;
};

QMap<int, QuoteInBackup> restoredQuotes() {
    QMap<int, QuoteInBackup> found;
    const auto quote = quotes.newCursor();
    for (bool more = quote->first(); more; more = quote->next())
        found[quote->integer("NUMCOTCTV")] = {quote->text("CODCLICTV"), quote->text("SITUACTV")};
    return found;
}

// Nothing when the replaced tables can't be read: the backup may have been restored for them.
std::optional<Changes> changesSince(const QString& former) try {
    const Tables all = tablesOfOrderChanges() + COTACAOdeVENDA_ARQUIVOS();
    Changes changes;
    QMap<int, size_t> restored;
    QMap<int, QuoteInBackup> quotesInBackup;
    {
        const OpenTables tables(all);
        if (!tables) return {};
        restored = headers();
        quotesInBackup = restoredQuotes();
    }
    QMap<int, std::optional<Version>> versions;
    {
        const TablesElsewhere replaced(documents(), former + "\\");
        if (!std::ranges::all_of(documents(), [](const Table* table) {
                return !belongsToModule(*table) || files::fileExists(table->path());
            }))
            return {};
        const OpenTables tables(all);
        if (!tables) return {};
        const QMap<int, size_t> before = headers();
        for (const auto& [number, header] : before.asKeyValueRange())
            if (!restored.contains(number) || restored[number] != header)
                versions[number] = versionOf(number);
        for (const int number : restored.keys())
            if (!before.contains(number)) versions[number] = versionOf(number);
        const auto quote = quotes.newCursor();
        for (bool found = quote->first(); found; found = quote->next()) {
            const auto [customer, situation] = quotesInBackup.value(quote->integer("NUMCOTCTV"));
            const bool isLost = customer != quote->text("CODCLICTV");
            if (quote->text("SITUACTV") == "C" && (isLost || situation == "A"))
                changes.writtenOff << loadQuote(*quote);
        }
    }
    const OpenTables tables(all);
    if (!tables) return {};
    for (const auto& [number, version] : versions.asKeyValueRange()) {
        const std::optional<Version> now = versionOf(number);
        // A clean-up of the history takes nothing back.
        if (!version && now && now->order.KQUALARQLENDO == cadFATURHPE) continue;
        const bool isSame = !version || !now || version->order.campCODCLIPED == now->order.campCODCLIPED;
        if (isSame)
            changes.orders << Change{version, now};
        else  // another one with its number
            changes.orders << Change{version, {}} << Change{{}, now};
    }
    return changes;
} catch (const TableError&) {
    return {};
}

// Whether the table has not come back with the orders: it stands in another company's folder, or others work with it here.
bool hasStayed(const Table& table) {
    const QString &here = znGERAL.KDIR_EMPRESAATUAL,
                  folder = files::absolutePath(table.path()).section('\\', 0, -2);
    if (folder.compare(files::absolutePath(here), Qt::CaseInsensitive) != 0) return true;
    const QString replaced = FolderSwap(here, FolderSwap::SameTables).oldFolder() + "\\" + table.fileName();
    return files::fileExists(table.path()) && !files::fileExists(replaced);
}

bool settleBilling(const Change& change) {
    const auto counted = [](const std::optional<Version>& version) {
        return version && !version->order.isCancelled() ? StoredOrder(version->order) : StoredOrder();
    };
    return !hasStayed(DMCONTAS.TBCONTAATL) ||
           moveBilledInstalments(counted(change.former), counted(change.restored));
}

// What its customer withholds was settled when the note left: his titles have stayed as they were then, and
// may be paid.
bool keepWithholding(const StoredOrder& issued, TmanFATURPED& order) {
    const auto isSame = [](const TKTBFATURA& one, const TKTBFATURA& other) {
        return one.PAR_VALSERCSO == other.PAR_VALSERCSO && one.PAR_VALTOTPAR == other.PAR_VALTOTPAR;
    };
    if (issued.ALIQCSOPED == 0 || !std::ranges::equal(issued.KTBFATURA, order.KTBFATURA, isSame)) return true;
    order.KTBFATURA = issued.KTBFATURA;
    for (const auto value : {&StoredOrder::campVALLIQPED, &StoredOrder::campVALCOMIPED,
                             &StoredOrder::VALBASPISP, &StoredOrder::VRETPISPED, &StoredOrder::VALBASFINP,
                             &StoredOrder::VRETFINPED, &StoredOrder::VALBASCSOP, &StoredOrder::VRETCSOPED})
        order.*value = issued.*value;
    order.campVECTOPED = issued.campVECTOPED;
    return writeInstalments(order) &&
           (order.campVALLIQPED == order.asLoaded->campVALLIQPED || renewAccountingEntries(order));
}

// An order whose title was paid since would be charged again beside it.
bool settleTitles(Change& change, bool isOpenAgain) {
    if (!znGERAL.IS_I_CONTAS || !hasStayed(DMCONTAS.TBCONTACOM)) return true;
    if (!change.restored) {
        const TmanFATURPED& lost = change.former->order;
        return !objectionToCancellingTitles(lost.campCODCLIPED, receivablesOf(lost)).isEmpty() ||
               deleteReceivables(lost);
    }
    return !isOpenAgain ||
           (keepWithholding(change.former->order, change.restored->order) &&
            FATURPAR_ATUALIZA_REFEPAR(change.restored->order.campNUMEROPED, change.former->order.KTBFATURA));
}

bool hasCommonStock() {
    return znGERAL.IS_I_ESTOQUE && hasStayed(ESTOQMAT.table);
}

// A note that was cancelled since is cancelled once more, and would take back the goods of another company.
bool settleStock(const Change& change, bool isOpenAgain) {
    if (!hasCommonStock() || !change.former || !change.restored) return true;
    if (isOpenAgain) return takeBackMovements(change.former->order);
    return !change.former->order.isCancelled() || !change.restored->isPosted ||
           moveProducts(change.restored->order);
}

// The log has the values and the customer's account of an order as it was saved last.
bool settleAccounting(const Change& change) {
    const auto& [former, restored] = change;
    if (!hasStayed(DMCTGERAL.TBCONTBLOG) || (restored && restored->order.campSITUAPED != "N")) return true;
    const auto logged = [](const TmanFATURPED& order) {
        return std::tuple(order.campCODCLIPED, order.campCODEVEPED, order.campVALCONTPED, order.campVALLIQPED,
                          order.campVALICMPED, order.VALIPIPED);
    };
    if (former && restored && logged(former->order) == logged(restored->order)) return true;
    const QString key = CHAVEdoPEDIDO((restored ? restored : former)->order.campNUMEROPED);
    return LGER_CONTBLOG_EXCLUSAO(lanFATURAMENTO, key, msgSEM_MENSAGEM) &&
           (!restored || logAccountingEntries(restored->order));
}

bool settle(Change change) {
    const auto& [former, restored] = change;
    // A note that is lost here is issued all the same.
    if (!restored && (!former || former->order.campSITUAPED != "N")) return true;
    const bool isOpenAgain = former && restored && former->isPosted && restored->order.campSITUAPED == "N";
    return allOrNothing([&] {
        TmanFATURPED current;
        if (restored && !lockAndReload(restored->order, current)) return false;
        QStringList customers, products;
        for (const auto* each : {&former, &restored}) {
            if (!*each) continue;
            customers << (*each)->order.campCODCLIPED;
            products << productsOf((*each)->order);
        }
        return lockCustomersAndProducts(customers, products) && settleBilling(change) &&
               settleTitles(change, isOpenAgain) && settleStock(change, isOpenAgain) &&
               settleAccounting(change);
    });
}

// What a contract was billed in an order that is lost would never be billed again.
bool forgetBill(const Change& change) {
    if (change.restored || !change.former || !hasStayed(DMCONTAS.TBCONTASER)) return true;
    const TmanFATURPED& lost = change.former->order;
    return lost.campORIGEMPED != "T" || lost.campSITUAPED != "N" || allOrNothing([&] {
               return lockCustomersAndProducts({lost.campCODCLIPED}, {}) && BilledMonths::recount(lost);
           });
}

// The note of a contract within which the order was billed, where that is lost and its title has stayed.
const TmanFATURPED* lostNoteOf(const Change& change, const QList<Change>& all) {
    const auto& [former, restored] = change;
    if (!former || !restored || former->contractOrder == 0 || !hasStayed(CONTACOM.table)) return nullptr;
    for (const auto& [note, again] : all)
        if (note && !again && note->isPosted && note->order.campNUMEROPED == former->contractOrder)
            return &note->order;
    return nullptr;
}

// The order would be charged again with the next bill. That may even get the number of the lost one.
bool keepIssued(const TmanFATURPED& order, const TmanFATURPED& note) {
    const auto noteContractOrder = [&](int number) {
        return seekOrder(orders, order.campNUMEROPED) &&
               GRAVAFLAG(orders, flg23a29PEDCONTRATO, QString::number(number));
    };
    return allOrNothing([&] {
        return noteContractOrder(note.campNUMEROPED) && issueGroupedOrders(note) && noteContractOrder(0);
    });
}

// An order that is made from it would be charged besides. One that was paid stays sold.
bool settle(const TmanFATURCTV& quote) {
    return allOrNothing([&] {
        if (!lockCustomerAndProducts(quote)) return false;
        const QStringList titles = hasStayed(DMCONTAS.TBCONTACOM) ? receivablesOf(quote) : QStringList();
        if (!titles.isEmpty() && !objectionToCancellingTitles(quote.CODCLICTV, titles).isEmpty()) return true;
        return deleteReceivables(quote.CODCLICTV, titles) &&
               (!hasCommonStock() || INT_CANCELAMENTO_EXCLUSAO_MOVIMENTACAOdoESTOQUE(quote));
    });
}

// The titles of a folder, also settled ones, by party and reference.
class TitlesIn {
  public:
    explicit TitlesIn(const QString& folder) {
        try {
            read(folder);
        } catch (const TableError&) {
            isWhole = false;
        }
    }

    QList<QStringList> keys() const { return m_places.keys(); }
    const Table* find(const QStringList& key) const {
        const auto [table, record] = m_places.value(key);
        return table && table->goTo(record) ? table : nullptr;
    }
    bool isWhole = true;

  private:
    void read(const QString& folder) {
        for (const Register* place : {&CONTACOM, &CONTAHCO}) {
            const QString path = folder + "\\" + place->table.fileName();
            if (!files::fileExists(path)) continue;
            Table& titles = m_tables.emplace_back(path);
            isWhole = isWhole && titles.open(OpenMode::Shared, IndexUse::Ignore);
            for (bool found = isWhole && titles.first(); found; found = titles.next())
                m_places[keyOf(titles)] = {&titles, titles.recordNumber()};
        }
    }
    static QStringList keyOf(const Cursor& title) {
        return {title.text("TIPOCOMCOM"), title.text("CLIFORCOM"), title.text("REFECOM")};
    }

    std::list<Table> m_tables;
    QMap<QStringList, std::pair<Table*, quint32>> m_places;
};

// The company's titles are back, and its customers, whom others have too, still owe what they owed before.
// The totals of their months go with that, and can't be counted anew.
void settleBalances(const QString& former) {
    if (!znGERAL.IS_I_CONTAS || hasStayed(CONTACOM.table)) return;
    const OpenTables tables(GRAVACAO_COMPROMISSOS_ARQUIVOS());
    if (!tables) return;
    const TitlesIn before(former), now(CONTACOM.table.folder());
    if (!before.isWhole || !now.isWhole) return;
    QList<QStringList> keys = before.keys() + now.keys();
    std::ranges::sort(keys);
    keys.erase(std::ranges::unique(keys).begin(), keys.end());
    for (const QStringList& key : std::as_const(keys)) {
        if (!hasStayed(CLIFOR_CADASTRO(key[0]).table)) continue;
        const Table *replaced = before.find(key), *restored = now.find(key);
        const auto isSame = [&](const char* column) {
            return replaced->value(column) == restored->value(column);
        };
        if (replaced && restored &&
            std::ranges::all_of(
                std::initializer_list<const char*>{"SITUACOM", "VALLIQCZ", "VALLIQMO", "VALCONTCOM",
                                                   "VALBASCSO", "DATLIQCOM", "PRELIQCOM"},
                isSame))
            continue;
        // A settled one has only left the history since.
        if (!replaced && restored->text("SITUACOM") != "A") continue;
        std::ignore = allOrNothing([&] {
            return lockPartiesOfCommitments(key[0], {key[1]}) &&
                   (!replaced || ATUALIZA_SALDOeTOTAISdoCOMPROMISSO(*replaced, operaSUBTRAI)) &&
                   (!restored || ATUALIZA_SALDOeTOTAISdoCOMPROMISSO(*restored, operaSOMA));
        });
    }
}

// Those of a company by the installation record in that folder; none when it is damaged.
QStringList registersIn(const QString& folder, const QString& companyFolder, const QString& column = {}) {
    Table module(folder + DMARQUIVOS.TBARQINS.fileName());
    const bool isUsable = probeTable(module.path(), false) == TableState::Usable &&
                          module.open(OpenMode::Shared, IndexUse::Ignore);
    return isUsable ? registersOf(module, companyFolder, column) : QStringList();
}

// The company may have got another register of customers since the backup, which has gone with it.
void takeMonthlyTotalsBack(const QString& former) {
    const QString own = znGERAL.KDIR_EMPRESAATUAL + "\\", replaced = former + "\\";
    const QStringList from = registersIn(replaced, replaced, "CADCLI"), to = registersIn(own, own, "CADCLI");
    if (!from.isEmpty() && !to.isEmpty()) carryMonthlyTotals(own, from.first(), to.first());
}

// Registers don't agree any more with the documents and titles that didn't come back with them, also those of
// other companies; nor do those that the company has worked with since the backup.
void recountRestoredRegisters(const QString& former) {
    const QString own = files::absolutePath(znGERAL.KDIR_EMPRESAATUAL).toUpper() + "\\";
    QStringList registers = registersIn(own, own) + registersIn(former + "\\", own);
    const auto isOwn = [&](const QString& path) {
        return path.startsWith(own) && hooks.foldersOfSharers(Table(path))("EMPREINS") == QStringList{own};
    };
    if (!hasStayed(CONTACOM.table))
        for (const QString& company : hooks.foldersOfSharers(CONTACOM.table)("EMPREINS"))
            registers += registersIn(company, company);
    if (!isOwn(files::absolutePath(CONTACOM.table.path()).toUpper()) ||
        !std::ranges::all_of(registers, isOwn))
        recountRegisters(registers);
}

void settleChanges(const QString& former) {
    const Changes changes = changesSince(former).value_or(Changes());
    const OpenTables tables(tablesOfOrderChanges() + COTACAOdeVENDA_ARQUIVOS());
    if (!tables) return;
    // Another company may have one of their customers or products in use, which the user is told.
    for (const Change& change : changes.orders) {
        const TmanFATURPED* const note = lostNoteOf(change, changes.orders);
        (void)(note ? keepIssued(change.restored->order, *note) : settle(change));
    }
    for (const Change& change : changes.orders) (void)forgetBill(change);
    for (const TmanFATURCTV& quote : changes.writtenOff) (void)settle(quote);
    settleBalances(former);
}

}  // namespace

void followRestoredOrders(const QString& former) {
    REGISTRA("followRestoredOrders");
    const Tables shared{&ESTOQMAT.table, &DMCONTAS.TBCONTACOM, &DMCONTAS.TBCONTAATL, &DMCONTAS.TBCONTASER,
                        &DMCTGERAL.TBCONTBLOG};
    if (hasStayed(DMCONTAS.TBCONTAATL)) takeMonthlyTotalsBack(former);
    if (std::ranges::any_of(shared, [](const Table* table) { return hasStayed(*table); }))
        settleChanges(former);
    recountRestoredRegisters(former);
}

// Empty when it isn't cancelled, or is now as well.
static QString cancelledServiceNote(const Cursor& former) {
    if (former.text("SITUAPED") != "C" || former.text("CONTEUDPED") != "S") return {};
    const Table* order = tableWithOrder(former.integer("NUMEROPED"));
    if (!order || order->text("SITUAPED") != "S" || order->integer("NUMNFPED") != former.integer("NUMNFPED"))
        return {};
    const int atCity = order->integer("NUMNFEPED");
    return atCity ? QString("NFS-e %1").arg(atCity) : QString("RPS %1").arg(order->integer("NUMNFPED"));
}

QStringList serviceNotesCancelledSince(const QString& former) {
    const Tables current{&orders, &DMFATURA.TBFATURHPE};
    const OpenTables tables(current);
    QStringList notes;
    if (!tables) return notes;
    for (const Table* table : current) {
        Table replaced(former + "\\" + table->fileName());
        try {
            if (!files::fileExists(replaced.path()) || !replaced.open(OpenMode::Shared, IndexUse::Ignore))
                continue;
            for (bool found = replaced.first(); found; found = replaced.next())
                if (const QString note = cancelledServiceNote(replaced); !note.isEmpty()) notes << note;
        } catch (const TableError&) {
            // The backup may have been restored for it.
        }
    }
    return notes;
}
