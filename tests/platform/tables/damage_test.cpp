// Disks that are full, writes that fail, files that are broken.
#include "platform/tables/change_group.h"
#include "platform/tables/engine/closed_tables.h"
#include "platform/tables/engine/index_file.h"
#include "platform/tables/table_files.h"

#include "platform/tables/table_fixture.h"
#include "support/failing_disk.h"

#include <sys/resource.h>

#include <csignal>
#include <random>

namespace {

class DamageTest : public TableFixture {
  protected:
    const Structure structure{"AVARIA",
                              TableKind::Dbf,
                              {},
                              {{"CODIGO", ColumnType::Text, 12},
                               {"VALOR", ColumnType::Numeric, 10, 2},
                               {"TEXTO", ColumnType::Text, 90}},
                              {{"AVARIA", "CODIGO", {}}, {"AVARIA2", "VALOR", "VALOR > 100"}}};

    static void add(Table& table, int number) {
        table.append();
        table.set("CODIGO", QString::number(number % 100003 * 7919LL % 100003));
        table.set("VALOR", number % 1000);
        table.set("TEXTO", QString::number(number));
        table.post();
    }

    // All tags agree with the records.
    static void expectSound(Table& table) {
        quint32 all = 0, high = 0;
        table.setTag({});
        for (bool found = table.first(); found; found = table.next(), ++all)
            high += table.number("VALOR") > 100;
        for (const auto& [tag, count] : {std::pair{"AVARIA", all}, std::pair{"AVARIA2", high}}) {
            table.setTag(tag);
            EXPECT_EQ(table.count(), count) << tag;
        }
        table.setTag("AVARIA");
        QString last;
        for (bool found = table.first(); found; found = table.next()) {
            EXPECT_LE(last, table.text("CODIGO"));
            last = table.text("CODIGO");
        }
    }
};

// No file of the process may grow beyond the limit: writing fails at any place, in the records, the index or
// the undo file. Every change is then made or not made, and said to be so.
TEST_F(DamageTest, AFullDiskLosesNothing) {
    const int rounds = qEnvironmentVariableIntValue("LONG_TESTS") ? 2000 : 20;
    createTable("C:\\AVARIA.DBF", structure);
    std::mt19937 random(3);
    for (int round = 0; round < rounds; ++round) {
        inAnotherProcess([&] {
            Table table("C:\\AVARIA.DBF");
            EXPECT_TRUE(table.open());
            quint32 expected = table.recordCount();
            signal(SIGXFSZ, SIG_IGN);
            const rlim_t limit = std::max<rlim_t>(
                4096, QFileInfo(files::hostPath(round % 2 ? "C:\\AVARIA.CDX" : "C:\\AVARIA.DBF")).size() +
                          random() % 6000);
            const rlimit small{limit, RLIM_INFINITY};
            setrlimit(RLIMIT_FSIZE, &small);
            for (int i = 0; i < 200; ++i) {
                const bool inGroup = i % 10 == 5;
                try {
                    std::unique_ptr<ChangeGroup> group;
                    if (inGroup) group = std::make_unique<ChangeGroup>();
                    add(table, round * 200 + i);
                    if (inGroup) add(table, round * 200 + i);
                    if (table.goTo(1 + random() % table.recordCount()) && table.edit()) {
                        table.set("VALOR", int(random() % 1000));
                        table.post();
                    }
                    if (group) group->commit();
                    expected += inGroup ? 2 : 1;
                } catch (const TableError& error) {
                    EXPECT_EQ(error.code(), TableError::NoSpace);
                    // Outside a group the record may be there and only its neighbour's change have failed.
                    if (!inGroup && table.recordCount() == expected + 1) ++expected;
                    table.cancel();
                }
                EXPECT_EQ(table.recordCount(), expected) << round << " " << i;
            }
        });
        Table table("C:\\AVARIA.DBF");
        ASSERT_TRUE(table.open());
        expectSound(table);
        if (HasFailure()) break;
    }
}

// Each call that writes fails once, alone or with all that follow. What the user is told has failed is not
// there, and his next record is there once.
TEST_F(DamageTest, WhicheverWriteFailsTheIndexAgreesWithTheRecords) {
    createTable("C:\\AVARIA.DBF", structure);
    Table table("C:\\AVARIA.DBF");
    ASSERT_TRUE(table.open());
    add(table, 0);
    quint32 expected = 1;
    const auto fail = [&](int first, int times, bool inGroup) {
        const FailingDisk disk(first, times);
        try {
            std::optional<ChangeGroup> group;
            if (inGroup) group.emplace();
            add(table, first * 10);
            if (group) group->commit();
            ++expected;
        } catch (const TableError& error) {
            EXPECT_EQ(error.code(), TableError::NoSpace);
        }
        return disk.hasFailed();
    };
    for (const bool inGroup : {false, true})
        for (const int times : {1, FailingDisk::always})
            for (int first = 1; fail(first, times, inGroup) && !HasFailure(); ++first) {
                SCOPED_TRACE(testing::Message() << inGroup << " " << times << " " << first);
                add(table, first * 10 + 1);
                EXPECT_EQ(table.count(), ++expected);
                expectSound(table);
                inAnotherProcess([&] {
                    Table other("C:\\AVARIA.DBF");
                    ASSERT_TRUE(other.open());
                    expectSound(other);
                    EXPECT_EQ(other.count(), expected);
                });
            }
}

// A group of a few bytes has ways of its own to the disk.
TEST_F(DamageTest, WhicheverWriteFailsASmallChangeIsThereOnlyWhenItIsSaved) {
    createTable("C:\\AVARIA.DBF", structure);
    Table table("C:\\AVARIA.DBF");
    ASSERT_TRUE(table.open());
    add(table, 0);
    double expected = 0;
    const auto fail = [&](int first, int times) {
        const FailingDisk disk(first, times);
        try {
            ChangeGroup group;
            if (!table.edit()) return true;
            table.set("VALOR", expected + 1);
            table.post();
            group.commit();
            ++expected;
        } catch (const TableError& error) {
            EXPECT_EQ(error.code(), TableError::NoSpace);
        }
        return disk.hasFailed();
    };
    for (const int times : {1, FailingDisk::always})
        for (int first = 1; fail(first, times) && !HasFailure(); ++first) {
            SCOPED_TRACE(testing::Message() << times << " " << first);
            EXPECT_TRUE(table.edit());
            table.cancel();
            EXPECT_EQ(table.number("VALOR"), expected);
            inAnotherProcess([&] {
                Table other("C:\\AVARIA.DBF");
                EXPECT_TRUE(other.open() && other.edit());
                EXPECT_EQ(other.number("VALOR"), expected);
            });
        }
    EXPECT_GE(expected, 2);
}

// Its count and its index wait until somebody needs them.
TEST_F(DamageTest, WhatAStationAppendsToATableOfItsOwnOutlivesIt) {
    createTable("C:\\AVARIA.DBF", structure);
    const auto fill = [](int count) {
        Table table("C:\\AVARIA.DBF");
        ASSERT_TRUE(table.open(OpenMode::Exclusive));
        const auto append = [&] { add(table, int(table.recordCount())); };
        for (int i = 0; i < count; ++i) append();
        for (int i = 0; i < 5; ++i) {
            append();
            EXPECT_TRUE(table.seek(table.text("CODIGO")) && table.recordNumber() == table.recordCount());
        }
        const quint32 before = table.count();
        ASSERT_TRUE(table.goTo(before / 2) && table.remove());
        for (int i = 0; i < count; ++i) append();
        EXPECT_EQ(table.count(), before - 1 + quint32(count));
        append();
    };
    const auto expect = [](quint32 records) {
        Table table("C:\\AVARIA.DBF");
        ASSERT_TRUE(table.open());
        EXPECT_EQ(table.recordCount(), records);
        expectSound(table);
    };
    fill(50);
    expect(106);
    closeAllNow();
    EXPECT_FALSE(succeeded(start([&] {
        fill(10);
        Table table("C:\\AVARIA.DBF");
        ASSERT_TRUE(table.open(OpenMode::Exclusive));
        for (int i = 0; i < 300; ++i) add(table, i);
        raise(SIGKILL);
    })));
    expect(106 + 26 + 300);
}

TEST_F(DamageTest, ATableThatIsCutWhileOpenIsAnError) {
    createTable("C:\\AVARIA.DBF", structure);
    Table table("C:\\AVARIA.DBF");
    ASSERT_TRUE(table.open());
    for (int i = 0; i < 300; ++i) add(table, i);
    table.close();
    closeAllNow();  // what it has written it need not read
    ASSERT_TRUE(table.open());
    ASSERT_TRUE(QFile::resize(files::hostPath("C:\\AVARIA.DBF"), 5000));
    EXPECT_THROW(table.goTo(300) && table.text("CODIGO").isEmpty(), TableError);
    ASSERT_TRUE(QFile::resize(files::hostPath("C:\\AVARIA.DBF"), 0));
    EXPECT_THROW(table.first(), TableError);
    table.close();
    closeAllNow();
    EXPECT_THROW(std::ignore = table.open(), TableError);
}

// The machine has stopped before all was on its disk: the index has its new header but the former pages, a
// record is missing. The header names a start of the machine that is over.
TEST_F(DamageTest, AfterAPowerFailureTheTableIsWholeAgain) {
    createTable("C:\\AVARIA.DBF", structure);
    QFile records(files::hostPath("C:\\AVARIA.DBF")), index(files::hostPath("C:\\AVARIA.CDX"));
    Table table("C:\\AVARIA.DBF");
    ASSERT_TRUE(table.open());
    for (int i = 0; i < 300; ++i) add(table, i);
    ASSERT_TRUE(index.open(QIODevice::ReadWrite));
    const QByteArray former = index.readAll();
    for (int i = 300; i < 600; ++i) add(table, i);
    const int length = 1 + 12 + 10 + 90;
    table.close();
    closeAllNow();

    ASSERT_TRUE(index.seek(64));
    index.write(former.mid(64));
    index.close();
    ASSERT_TRUE(records.open(QIODevice::ReadWrite));
    records.seek(records.size() - 1 - 100 * length);
    records.write(QByteArray(length, '\0'));
    records.close();
    restartMachineOf("C:\\AVARIA.DBF");

    ASSERT_TRUE(table.open());
    expectSound(table);
    table.setTag("AVARIA");
    EXPECT_EQ(table.count(), 599U);
}

// The header had reached the disk, the new records hadn't.
TEST_F(DamageTest, WhatWasNotSavedBeforeAPowerFailureIsNotLost) {
    createTable("C:\\AVARIA.DBF", structure);
    Table table("C:\\AVARIA.DBF");
    ASSERT_TRUE(table.open());
    for (int i = 0; i < 30; ++i) add(table, i);
    table.close();
    closeAllNow();
    EXPECT_FALSE(succeeded(start([&] {
        QFile file(files::hostPath("C:\\AVARIA.DBF"));
        const qint64 former = file.size();
        ASSERT_TRUE(table.open());
        ChangeGroup order;
        for (int i = 30; i < 45; ++i) add(table, i);
        file.resize(former);
        raise(SIGKILL);
    })));
    restartMachineOf("C:\\AVARIA.DBF");
    ASSERT_TRUE(table.open());
    EXPECT_EQ(table.count(), 30U);
    EXPECT_EQ(table.takeLostRecords(), 0U);
}

TEST_F(DamageTest, WhatTheRepairOfADiskHasEmptiedIsNoRecord) {
    createTable("C:\\AVARIA.DBF", structure);
    Table table("C:\\AVARIA.DBF");
    ASSERT_TRUE(table.open());
    for (int i = 0; i < 300; ++i) add(table, i);
    const QString lost = table.text("CODIGO");
    table.close();
    closeAllNow();
    QFile file(files::hostPath("C:\\AVARIA.DBF"));
    ASSERT_TRUE(file.open(QIODevice::ReadWrite) && file.seek(file.size() - 1 - 100 * (1 + 12 + 10 + 90)));
    file.write(QByteArray(100 * (1 + 12 + 10 + 90), '\0'));
    file.close();
    ASSERT_TRUE(table.open());
    EXPECT_FALSE(table.seek(lost));
    table.close();
    ASSERT_TRUE(table.open(OpenMode::Exclusive));
    table.pack();
    EXPECT_EQ(table.recordCount(), 200U);
    expectSound(table);
}

TEST_F(DamageTest, PlacesInHeadersAreNotBelieved) {
    const auto overwrite = [](const QString& path, qint64 offset, const QByteArray& bytes) {
        QFile file(files::hostPath(path));
        ASSERT_TRUE(file.open(QIODevice::ReadWrite) && file.seek(offset));
        file.write(bytes);
    };
    createTable("C:\\AVARIA.ADT", structure);
    overwrite("C:\\AVARIA.ADT", 35, "\x70");
    EXPECT_THROW(std::ignore = Table("C:\\AVARIA.ADT").open(), TableError);

    createTable("C:\\MEMOS.DBF", {"MEMOS", TableKind::Dbf, {}, {{"TEXTO", ColumnType::Memo, 10}}, {}});
    Table memos("C:\\MEMOS.DBF");
    ASSERT_TRUE(memos.open());
    for (const char* nextBlock : {"\0\0\0\x08", "\x10\0\0\0", "\0\0\0\x08"}) {
        overwrite("C:\\MEMOS.FPT", 0, QByteArray(nextBlock, 4));
        memos.append();
        memos.set("TEXTO", QString::number(memos.recordCount()));
        memos.post();
    }
    EXPECT_TRUE(memos.first() && memos.text("TEXTO") == "0");
    EXPECT_LT(QFileInfo(files::hostPath("C:\\MEMOS.FPT")).size(), 1000);

    // A key's text without an end, before a condition.
    createTable("C:\\AVARIA.DBF", structure);
    QFile index(files::hostPath("C:\\AVARIA.CDX"));
    ASSERT_TRUE(index.open(QIODevice::ReadOnly));
    overwrite("C:\\AVARIA.CDX", index.readAll().indexOf("VALOR"), QByteArray(512, 'X'));
    for (const TagText& tag : IndexFile::readTags(index.fileName().toStdString()))
        EXPECT_EQ(tag.condition, "");
}

// Whatever stands in the files: an error or a result, never a crash, a hang or a read outside of them.
TEST_F(DamageTest, BrokenFilesAreErrors) {
    const int rounds = qEnvironmentVariableIntValue("LONG_TESTS") ? 100000 : 200;
    std::mt19937 random(5);
    for (const QString extension : {"DBF", "ADT"}) {
        const QString path = "C:\\AVARIA." + extension, host = files::hostPath(path);
        const QString index = files::hostPath(indexPath(path));
        createTable(path, structure);
        {
            Table table(path);
            ASSERT_TRUE(table.open());
            for (int i = 0; i < 300; ++i) add(table, i);
        }
        const auto contentOf = [](const QString& name) {
            QFile file(name);
            return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
        };
        const auto put = [](const QString& name, const QByteArray& content) {
            QFile file(name);
            ASSERT_TRUE(file.open(QIODevice::WriteOnly));
            file.write(content);
        };
        const QByteArray records = contentOf(host), tags = contentOf(index);
        int usable = 0;
        for (int round = 0; round < rounds; ++round) {
            QByteArray damaged = round % 2 ? tags : records;
            const int reach = round % 4 < 2 ? int(damaged.size()) : 1100;
            for (int i = int(random() % 6); i >= 0; --i)
                damaged[random() % reach] = random() % 3 ? char(random()) : random() % 2 ? '\0' : '\xFF';
            if (random() % 8 == 0) damaged.truncate(random() % damaged.size());
            put(host, round % 2 ? records : damaged);
            put(index, round % 2 ? damaged : tags);
            try {
                Table table(path);
                if (!table.open()) continue;
                for (int i = 0; i < 50 && !table.atEnd(); ++i, table.next())
                    for (int column = 0; column < table.columns().size(); ++column) table.value(column);
                table.last();
                (void)table.seek("7919");
                table.goToRelativePosition(0.5);
                if (table.edit()) {
                    table.set(0, "X");
                    table.post();
                }
                table.append();
                table.post();
                ++usable;
            } catch (const TableError&) {
            }
        }
        EXPECT_GT(usable, rounds / 4);
    }
}

}  // namespace
