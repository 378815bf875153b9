#include "utilities/backup/restored_orders.h"

#include "finance/commitments/commitment_deletion.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "orders/integration/order_locks.h"
#include "orders/integration/order_stock.h"
#include "orders/integration/shared_stock.h"
#include "orders/quotes/quote_store.h"
#include "orders/quotes/quote_write_off.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_store.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"
#include "products/catalogue/products.h"

namespace {

Table &orders = DMFATURA.TBFATURPED, &quotes = DMFATURA.TBFATURCTV;

// The company's documents, in another folder for a scope.
class DocumentsFrom {
  public:
    explicit DocumentsFrom(const QString& folder) {
        for (Table* table : Tables{&orders, &DMFATURA.TBFATURHPE, &DMFATURA.TBFATURPEM, &DMFATURA.TBFATURPAR,
                                   &DMFATURA.TBFATUROPE, &quotes}) {
            m_places.append({table, table->folder()});
            PREPDATABASENAME(*table, folder + "\\");
        }
    }
    ~DocumentsFrom() {
        for (const auto& [table, folder] : m_places) PREPDATABASENAME(*table, folder);
    }
    Q_DISABLE_COPY(DocumentsFrom)

  private:
    QList<std::pair<Table*, QString>> m_places;
};

struct Documents {
    QList<TmanFATURPED> orders;
    QList<TmanFATURCTV> quotes;
};

QMap<int, QString> customersOfOpen(const Table& table, const char* number, const char* customer,
                                   const char* situation, const char* open) {
    QMap<int, QString> customers;
    const auto document = table.newCursor();
    for (bool found = document->first(); found; found = document->next())
        if (document->text(situation) == open)
            customers[document->integer(number)] = document->text(customer);
    return customers;
}

std::optional<Documents> movedSince(const QString& former) {
    QMap<int, QString> openOrders, openQuotes;
    {
        const OpenTables tables(Tables{&orders, &quotes});
        if (!tables) return {};
        openOrders = customersOfOpen(orders, "NUMEROPED", "CODCLIPED", "SITUAPED", "N");
        openQuotes = customersOfOpen(quotes, "NUMCOTCTV", "CODCLICTV", "SITUACTV", "A");
    }
    const DocumentsFrom replaced(former);
    const OpenTables tables(tablesOfOrderChanges() + COTACAOdeVENDA_ARQUIVOS());
    if (!tables) return {};
    Documents moved;
    for (const auto& [number, customer] : openOrders.asKeyValueRange()) {
        TmanFATURPED order;
        Table* table = tableWithOrder(number);
        if (table && loadOrder(order, number, table == &orders ? cadFATURPED : cadFATURHPE) &&
            order.campSITUAPED == "S" && order.campCODCLIPED == customer &&
            ABREFLAG(*table, flg21INTEGRACAO) != "P")
            moved.orders << order;
    }
    const auto quote = cursorByKey(quotes);
    for (const auto& [number, customer] : openQuotes.asKeyValueRange())
        if (quote->seek(number) && quote->text("SITUACTV") == "C" && quote->text("CODCLICTV") == customer)
            moved.quotes << loadQuote(*quote);
    return moved;
}

bool isElsewhere(const Table& table) {
    return files::absolutePath(table.path())
               .section('\\', 0, -2)
               .compare(files::absolutePath(znGERAL.KDIR_EMPRESAATUAL), Qt::CaseInsensitive) != 0;
}

bool takeBack(const Documents& moved) {
    return allOrNothing([&] {
        return std::ranges::all_of(moved.orders,
                                   [](const TmanFATURPED& order) {
                                       return lockCustomersAndProducts({&order}) && takeBackMovements(order);
                                   }) &&
               std::ranges::all_of(moved.quotes, [](const TmanFATURCTV& quote) {
                   return lockCustomerAndProducts(quote) &&
                          INT_CANCELAMENTO_EXCLUSAO_MOVIMENTACAOdoESTOQUE(quote);
               });
    });
}

// An order whose title was paid since would be charged again beside it, and so would one that is made from a quote.
bool settleTitles(const Documents& moved) {
    return allOrNothing([&] {
        return std::ranges::all_of(moved.orders,
                                   [](const TmanFATURPED& order) {
                                       return seekOrder(orders, order.campNUMEROPED) && holdRecord(orders) &&
                                              FATURPAR_ATUALIZA_REFEPAR(order.campNUMEROPED, order.KTBFATURA);
                                   }) &&
               std::ranges::all_of(moved.quotes, [](const TmanFATURCTV& quote) {
                   const QStringList titles = receivablesOf(quote);
                   return !objectionToCancellingTitles(quote.CODCLICTV, titles).isEmpty() ||
                          (lockCustomerAndProducts(quote) &&
                           EXCLUSAO_PARCELASdoCONTAS(quote.CODCLICTV, titles));
               });
    });
}

}  // namespace

void followRestoredOrders(const QString& former) {
    REGISTRA("followRestoredOrders");
    const bool hasStock = znGERAL.IS_I_ESTOQUE && isElsewhere(ESTOQMAT.table),
               hasTitles = znGERAL.IS_I_CONTAS && isElsewhere(DMCONTAS.TBCONTACOM);
    if (!hasStock && !hasTitles) return;
    const auto moved = movedSince(former);
    const OpenTables tables(tablesOfOrderChanges() + COTACAOdeVENDA_ARQUIVOS());
    if (!moved || !tables) return;
    if (hasTitles && !settleTitles(*moved)) return;
    if (hasStock && takeBack(*moved)) (void)recountReservations();
}

QStringList serviceNotesCancelledSince(const QString& former) {
    const Tables current{&orders, &DMFATURA.TBFATURHPE};
    const OpenTables tables(current);
    QStringList notes;
    if (!tables) return notes;
    for (const Table* table : current) {
        Table replaced(former + "\\" + table->fileName());
        if (!files::fileExists(replaced.path()) || !replaced.open(OpenMode::Shared, IndexUse::Ignore))
            continue;
        for (bool found = replaced.first(); found; found = replaced.next()) {
            if (replaced.text("SITUAPED") != "C" || replaced.text("CONTEUDPED") != "S") continue;
            const Table* order = tableWithOrder(replaced.integer("NUMEROPED"));
            if (!order || order->text("SITUAPED") != "S" ||
                order->integer("NUMNFPED") != replaced.integer("NUMNFPED"))
                continue;
            const int atCity = order->integer("NUMNFEPED");
            notes << (atCity ? QString("NFS-e %1").arg(atCity)
                             : QString("RPS %1").arg(order->integer("NUMNFPED")));
        }
    }
    return notes;
}
