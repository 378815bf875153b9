// Documents on a disk that fails from one write on: what the user is told has failed is not there, and he
// does it once more when the disk has room again.
#include "support/failing_disk.h"
#include "framework/state/state.h"
#include "orders/integration/cancellation.h"
#include "orders/integration/hand_over.h"
#include "orders/quotes/quote_save.h"
#include "orders/quotes/quote_situation.h"
#include "orders/record/order_store.h"
#include "orders/saving/order_save.h"
#include "platform/files/file_operations.h"
#include "platform/tables/interrupted_changes.h"
#include "platform/tables/table_files.h"
#include "products/stock/typed_movements.h"
#include "support/quote_company.h"
#include "support/resolute_user.h"

namespace {

struct FailingDiskOfDocuments : testing::Test, QuoteCompany {
    // What the tables show, but for the counters, whose numbers may be lost.
    static QStringList records() {
        QStringList all;
        for (const QString& name : files::list("*.DBF") + files::list("*.ADT")) {
            if (name.startsWith("FATURINS") || name.startsWith("EMPREINS")) continue;
            Table table(Installation::folder() + name);
            openWithAnyIndex(table);
            table.setTag({});
            for (bool found = table.first(); found; found = table.next()) {
                QStringList values;
                for (int column = 0; column < table.columns().size(); ++column) values << table.text(column);
                all << name + '|' + values.join('|');
            }
        }
        all.sort();
        return all;
    }

    // Whether the disk was asked to write so often.
    bool failAndRepeat(int firstFailing, const std::function<bool()>& work) {
        const auto before = records();
        bool isDone = false, hasFailed = false;
        {
            const FailingDisk disk(firstFailing);
            try {
                isDone = work();
            } catch (const TableError&) {
                // The program shows it, and goes on.
            }
            hasFailed = disk.hasFailed();
        }
        // Else for a moment the tables still show what could not be taken back.
        EXPECT_TRUE(settleInterruptedChanges(Installation::folder()));
        if (isDone) return hasFailed;
        EXPECT_EQ(records(), before);
        EXPECT_TRUE(work());
        return hasFailed;
    }

    ResoluteUser user;
};

TEST_F(FailingDiskOfDocuments, LeavesWholeOnesWhichCanBeRepeated) {
    const int stride = qEnvironmentVariableIsSet("LONG_TESTS") ? 1 : 17;
    bool hasFailed = true;
    for (int first = 1, note = 101; hasFailed && !HasFailure(); first += stride, ++note) {
        SCOPED_TRACE(first);
        hasFailed = false;
        const auto step = [&](const char* what, const std::function<bool()>& work) {
            SCOPED_TRACE(what);
            hasFailed |= failAndRepeat(first, work);
        };
        TmanFATURCTV quote = mixedQuote();
        step("quote", [&] { return FATURCTV_MANUT_KMENS(quote, DocumentNumbers(NumberSeries::Quotes)); });
        step("billing", [&] { return CTV_ATUALIZA_MANUT_KMENS(quote, "F", {}); });
        TmanFATURPED order = loaded(quote.NUMPEDCTV - 1);
        order.campCODTCPPED = "2X";
        step("order", [&] { return FATURPED_MANUT_KMENS(order, fmALTERACAO); });
        step("issue", [&] {
            order.campSITUAPED = "S";
            order.campNUMNFPED = note;
            order.campDATCONTPED = znGERAL.DATADIA;
            return handOverIssuedOrder(order, [&] { return ATUALIZA_PEDIDO_COM_DADOSdaEMISSAO(order); });
        });
        postOutstandingNotes();
        EXPECT_EQ(rows("CONTACOM", "NUMNOTACOM").count(QString::number(note)), 2);
        EXPECT_EQ(rows("ESTOQMOV", "NUMNOTA QTDEMOV"), QString("NFS-%1|3").arg(note, 6, 10, QChar('0')));
        const QString entry = QString::number(first);
        step("stock", [&] {
            return ESTOQMOV_ATUALIZA_MOVIMENTACAO({.CODMATMOV = "M3",
                                                   .NUMNOTAMOV = entry,
                                                   .TIPONFMOV = "E",
                                                   .ORIGEMMOV = "50",
                                                   .ORIGDOMOV = "D",
                                                   .DATCONTMOV = znGERAL.DATADIA,
                                                   .DATAEMIMOV = znGERAL.DATADIA,
                                                   .QTDEMOV = 2,
                                                   .CUSUNITMOV = 50});
        });
        step("entry that goes", [&] { return ESTOQMOV_EXCLUSAO("M3", entry, "01"); });
        step("cancellation", [&] { return cancelIssuedOrder(order, true); });
        EXPECT_EQ(rows("ESTOQMOV", "NUMNOTA") + rows("CONTACOM", "REFECOM"), "");
        EXPECT_EQ(rows("ESTOQMAT", "QTDEATU QTDEPED QTDEJACOT").section(';', 0, 0), "0|0|0");
    }
}

}  // namespace
