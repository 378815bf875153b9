#include "platform/tables/record_batch.h"

#include "platform/tables/change_group.h"
#include "platform/tables/table_fixture.h"
#include "support/full_disk.h"

#include <QScopedValueRollback>
#include <numeric>

namespace {

// Some five records of each table lie on one page of the system.
class RecordBatchTest : public TableFixture {
  protected:
    static constexpr int stored = 20, added = 10;

    RecordBatchTest() {
        make(table, "LOTE.ADT",
             {{"ORDEM", ColumnType::AutoNumber, 4},
              {"CODIGO", ColumnType::Text, 4},
              {"SALDO", ColumnType::Integer, 4},
              {"TEXTO", ColumnType::Text, 800}},
             {{"LOTE", "CODIGO", {}}, {"SALDOS", "SALDO", {}}});
        for (int i = 1; i <= stored; ++i) {
            append(i);
            table.post();
        }
    }

    void append(int balance) {
        table.append();
        fill(balance);
    }
    void fill(int balance) {
        table.set("CODIGO", QString::number(balance));
        table.set("SALDO", balance);
        table.set("TEXTO", QString::number(balance).repeated(200));
    }
    // The last of the stored ones with neighbours and without, and new ones.
    void takeAll(RecordBatch& batch) {
        for (const int record : {20, 5, 6, 7, 12}) {
            ASSERT_TRUE(table.goTo(quint32(record)) && table.edit());
            fill(record + 100);
            batch.take();
        }
        for (int i = 0; i < added; ++i) {
            append(200 + i);
            batch.take();
        }
    }

    // By either tag, each with the number that it got first.
    static void expect(const QList<int>& balances) {
        Table table("C:\\LOTE.ADT");
        ASSERT_TRUE(table.open());
        table.setTag("SALDOS");
        QList<int> seen;
        for (bool found = table.first(); found; found = table.next()) {
            seen << table.integer("SALDO");
            EXPECT_EQ(table.text("TEXTO"), QString::number(seen.last()).repeated(200));
            EXPECT_EQ(table.integer("ORDEM"), int(table.recordNumber()));
        }
        EXPECT_EQ(seen, balances);
        EXPECT_EQ(table.count(), quint32(balances.size()));
        table.setTag("LOTE");
        for (const int balance : balances)
            EXPECT_TRUE(table.seek(QString::number(balance)) && table.integer("SALDO") == balance);
    }
    static QList<int> before() {
        QList<int> balances(stored);
        std::iota(balances.begin(), balances.end(), 1);
        return balances;
    }
    static QList<int> after() {
        QList<int> balances = before();
        for (const int changed : {5, 6, 7, 12, 20}) {
            balances.removeOne(changed);
            balances << changed + 100;
        }
        for (int i = 0; i < added; ++i) balances << 200 + i;
        return balances;
    }

    // Until where the disk lets itself be written: within the changed records, before and among the new ones.
    QList<qint64> failures() const {
        const qint64 size = QFileInfo(files::hostPath(table.path())).size();
        return {size - 500, size, size + 3000};
    }

    Table table;
};

TEST_F(RecordBatchTest, WritesAllItsRecordsAtOnce) {
    {
        RecordBatch abandoned(table);
        takeAll(abandoned);
    }
    for (const bool isRemote : {false, true}) {
        const QScopedValueRollback place(HostFile::takesAllForRemote, isRemote);
        ASSERT_TRUE(table.open(OpenMode::Exclusive) && table.open());
        auto group = std::make_unique<ChangeGroup>();
        RecordBatch batch(table);
        takeAll(batch);
        expect(before());
        ASSERT_TRUE(table.goTo(12));
        EXPECT_FALSE(table.edit()) << "what waits here must not be overtaken";
        batch.write();
        expect(after());
        inAnotherProcess([] {
            expect(after());
            Table other("C:\\LOTE.ADT");
            ASSERT_TRUE(other.open());
            for (const quint32 record : {12, 25}) EXPECT_FALSE(other.goTo(record) && other.edit());
        });
        if (isRemote) group->commit();
        group.reset();
        if (!isRemote) inAnotherProcess([] { expect(before()); });
    }
    inAnotherProcess([] {
        expect(after());
        Table other("C:\\LOTE.ADT");
        for (const quint32 record : {12, 25}) EXPECT_TRUE(other.open() && other.goTo(record) && other.edit());
    });
}

TEST_F(RecordBatchTest, RemovesAmongOtherChanges) {
    ChangeGroup group;
    RecordBatch batch(table);
    for (const int record : {3, 4, 5}) {
        ASSERT_TRUE(table.goTo(quint32(record)) && table.edit());
        if (record == 4) fill(4);
        record == 4 ? batch.take() : batch.takeRemoved();
    }
    expect(before());
    batch.write();
    group.commit();
    QList<int> left = before();
    left.removeOne(3);
    left.removeOne(5);
    expect(left);
}

TEST_F(RecordBatchTest, WritesNoneOnAFullDisk) {
    for (const qint64 limit : failures()) {
        SCOPED_TRACE(limit);
        ChangeGroup group;
        {
            RecordBatch batch(table);
            takeAll(batch);
            const FullDisk full{rlim_t(limit)};
            EXPECT_THROW(batch.write(), TableError);
        }
        expect(before());
        // The group can go on.
        RecordBatch second(table);
        takeAll(second);
        second.write();
        expect(after());
    }
    expect(before());
}

TEST_F(RecordBatchTest, IsPutBackWhenTheStationDiesHalfway) {
    for (const qint64 limit : failures()) {
        SCOPED_TRACE(limit);
        EXPECT_FALSE(succeeded(start([&] {
            ASSERT_TRUE(table.open());
            RecordBatch batch(table);
            takeAll(batch);
            signal(SIGXFSZ, [](int) { raise(SIGKILL); });
            const rlimit end{rlim_t(limit), rlim_t(limit)};
            setrlimit(RLIMIT_FSIZE, &end);
            batch.write();
        })));
        usleep(2000);  // readers look for the dead once in a millisecond
        expect(before());
    }
}

}  // namespace
