// Daily work reads kilobytes, also where the folder lies on a file server.
#include "platform/files/file_operations.h"
#include "platform/tables/change_group.h"
#include "platform/tables/key_counts.h"
#include "platform/tables/record_batch.h"
#include "platform/tables/table_fixture.h"

#include <QCoreApplication>
#include <QElapsedTimer>
#include <filesystem>
#include <fstream>

namespace {

class CostsTest : public TableFixture {
  protected:
    static constexpr int records = 4000;

    CostsTest() {
        make(table, "CUSTO.DBF",
             {{"CLIENTE", ColumnType::Text, 4},
              {"NUMERO", ColumnType::Numeric, 6, 0},
              {"DIA", ColumnType::Date, 8},
              {"TEXTO", ColumnType::Text, 1000}},
             {{"CUSTO", "CLIENTE+STR(NUMERO,4)", {}},
              {"DIAS", "DTOS(DIA)+CLIENTE", {}},
              {"NUMEROS", "NUMERO", {}, true}});
        for (int i = 0; i < records; ++i) {
            table.append();
            table.set("CLIENTE", "Ç" + QString::number(i % 200));
            table.set("NUMERO", i % 50 == 0 ? -i : i * 3);
            if (i % 90) table.set("DIA", QDate(2025, 1, 1).addDays(i % 400));
            table.post();
        }
        HostFile::takesAllForRemote = true;
        EXPECT_TRUE(table.open());
    }
    ~CostsTest() override { HostFile::takesAllForRemote = false; }

    // "rchar" for the bytes that the work reads, "syscr" for its calls to do so, "syscw" for those to write.
    static qint64 figure(const std::string& figure, const std::function<void()>& work) {
        const auto soFar = [&] {
            std::ifstream figures("/proc/self/io");
            qint64 number = 0;
            for (std::string name; figures >> name >> number && name != figure + ':';) {
            }
            return number;
        };
        const qint64 before = soFar();
        work();
        return soFar() - before;
    }
    // What the work has read is a small part of the table's four megabytes.
    static void expectFewReads(const std::function<void()>& work) {
        EXPECT_LT(figure("rchar", work), 400'000);
    }

    static void waitInEventLoop(pid_t other) {
        int status = 0;
        while (waitpid(other, &status, WNOHANG) == 0)
            QCoreApplication::processEvents(QEventLoop::AllEvents, 20);
        EXPECT_EQ(status, 0);
    }

    static void renumber(Table& changed, quint32 record, int number) {
        ASSERT_TRUE(changed.goTo(record) && changed.edit());
        changed.set("NUMERO", number);
        changed.post();
    }

    // Numbers from 0 on come before those that the client has, and negative ones behind them.
    static void addMany(const QVariantList& key, int firstNumber) {
        Table other("C:\\CUSTO.DBF");
        ASSERT_TRUE(other.open());
        for (int i = 0; i < 200; ++i) {
            other.append();
            other.set("CLIENTE", key.first().toString());
            other.set("NUMERO", firstNumber + i);
            other.post();
        }
    }

    Table table;
};

TEST_F(CostsTest, OpeningATableThatWasWritten) {
    renumber(table, 1, 7);
    table.close();
    expectFewReads([&] { EXPECT_TRUE(table.open() && table.seek("Ç0", 7)); });
}

TEST_F(CostsTest, ATableThatWasJustClosedOpensWithoutReading) {
    table.close();
    EXPECT_LT(figure("syscr", [&] { EXPECT_TRUE(table.open() && table.goTo(1)); }), 5);

    // Nobody notices that it is still open.
    table.close();
    const pid_t other = start([] { EXPECT_TRUE(Table("C:\\CUSTO.DBF").open(OpenMode::Exclusive)); });
    waitInEventLoop(other);

    ASSERT_TRUE(files::makeFolder("C:\\ANTES"));
    Table moved;
    make(moved, "ANTES\\CUSTO.DBF", {{"NUMERO", ColumnType::Numeric, 6, 0}});
    moved.close();
    ASSERT_TRUE(files::renameFile("C:\\ANTES", "C:\\DEPOIS"));
    moved.setFile("C:\\DEPOIS\\CUSTO.DBF");
    ASSERT_TRUE(moved.open());
    ChangeGroup group;
    moved.append();
    moved.post();
    group.commit();
}

TEST_F(CostsTest, ARunWithoutEventsAlsoClosesWhatItNoLongerUses) {
    Table second;
    make(second, "OUTRA.DBF", {{"NUMERO", ColumnType::Numeric, 6, 0}});
    table.close();
    const pid_t other = start([] { EXPECT_TRUE(Table("C:\\CUSTO.DBF").open(OpenMode::Exclusive)); });
    int status = 0;
    while (waitpid(other, &status, WNOHANG) == 0) second.recordCount();
    EXPECT_EQ(status, 0);
}

// Opening does not read it there.
TEST_F(CostsTest, AFirstRecordThatCannotBeReadIsNotTheEndOfTheTable) {
    ASSERT_TRUE(table.open(OpenMode::Exclusive) && table.open());
    ASSERT_TRUE(QFile::resize(files::hostPath(table.path()), 500));
    for (int i = 0; i < 2; ++i) EXPECT_THROW(table.atEnd(), TableError);
}

TEST_F(CostsTest, TwoStationsDoNotWaitForWhatBothHaveJustClosed) {
    Table second;
    make(second, "OUTRA.DBF", {{"NUMERO", ColumnType::Numeric, 6, 0}});
    ASSERT_TRUE(second.open(OpenMode::Exclusive));
    second.close();
    table.close();
    const pid_t other = start([] {
        EXPECT_TRUE(Table("C:\\OUTRA.DBF").open());
        ASSERT_TRUE(files::makeFolder("C:\\FECHADA"));
        EXPECT_TRUE(Table("C:\\CUSTO.DBF").open(OpenMode::Exclusive));
    });
    while (!files::folderExists("C:\\FECHADA")) usleep(1000);
    EXPECT_TRUE(second.open(OpenMode::Exclusive));
    waitInEventLoop(other);
}

// Another station's window has dozens of them open.
TEST_F(CostsTest, WhoWantsTablesForHimselfWaitsOnceForAll) {
    inAnotherProcess([] {
        QElapsedTimer timer;
        timer.start();
        for (int i = 0; i < 5; ++i) EXPECT_FALSE(Table("C:\\CUSTO.DBF").open(OpenMode::Exclusive));
        EXPECT_LT(timer.elapsed(), 12'000);
    });
}

TEST_F(CostsTest, RecordsThatAreKeptInMemoryFollowEveryChange) {
    const auto numberOf = [&](int record) { return table.goTo(record) ? table.integer("NUMERO") : 0; };
    const std::function<int(int)> orders[] = {[](int i) { return 1 + (i ^ 3); },
                                              [](int i) { return records - i; },
                                              [](int i) { return 1 + i % 30 * 100; }};
    int number = 500'000;
    for (const bool isRemote : {true, false})
        for (const auto& order : orders) {
            HostFile::takesAllForRemote = isRemote;
            ASSERT_TRUE(table.open(OpenMode::Exclusive) && table.open());  // not as it was open before
            const auto walk = [&] {
                for (int i = 0; i < 3000; ++i) numberOf(order(i));
            };
            EXPECT_LT(figure("syscr", walk), 400);

            const int record = order(2998);
            {
                const int former = numberOf(record);
                auto group = std::make_unique<ChangeGroup>();
                const auto other = table.newCursor();
                renumber(table, record, ++number);
                EXPECT_EQ(other->integer("NUMERO"), number);
                walk();
                group.reset();
                EXPECT_EQ(numberOf(record), former);
            }
            walk();
            ++number;
            inAnotherProcess([&] {
                Table other("C:\\CUSTO.DBF");
                ASSERT_TRUE(other.open());
                renumber(other, record, number);
            });
            // On a file server a lock ends the moment for which a station believes what it has seen.
            ASSERT_TRUE(!isRemote || table.edit());
            EXPECT_EQ(numberOf(record), number);
        }
}

// On this machine. Whoever cuts such a file or puts another one in its place ends nobody's program.
TEST_F(CostsTest, WhatIsReadAllDayIsMappedAndFollowsTheFile) {
    HostFile::takesAllForRemote = false;
    ASSERT_TRUE(table.open(OpenMode::Exclusive) && table.open());
    const auto readAll = [&] {
        for (int i = 0; i < records; ++i) {
            const int record = i * 1999 % records;
            EXPECT_TRUE(table.goTo(quint32(record + 1)));
            EXPECT_EQ(table.text("CLIENTE"), "Ç" + QString::number(record % 200));
        }
    };
    EXPECT_LT(figure("syscr", readAll), 400);
    EXPECT_LT(figure("syscr", readAll), 3);

    const QString path = files::hostPath(table.path());
    ASSERT_TRUE(QFile::copy(path, path + ".COPY"));
    const qint64 length = 1 + 4 + 6 + 8 + 1000, whole = QFileInfo(path).size() - 1 - records * length;
    inAnotherProcess([&] { ASSERT_TRUE(QFile::resize(path, whole + 1500 * length + 500)); });
    EXPECT_TRUE(table.goTo(1500) && table.text("TEXTO") == "");
    for (const quint32 cut : {1501, 1502, 3999})
        EXPECT_THROW(table.goTo(cut) && table.text("TEXTO").isEmpty(), TableError) << cut;

    inAnotherProcess([&] { std::filesystem::rename((path + ".COPY").toStdString(), path.toStdString()); });
    EXPECT_THROW(table.text("TEXTO"), TableError);
    ASSERT_TRUE(table.open());
    readAll();
}

TEST_F(CostsTest, WritingManyRecordsTakesHardlyMoreCallsThanOne) {
    RecordBatch batch(table);
    for (int i = 0; i < 60; ++i) {
        if (i % 3)
            table.append();
        else
            ASSERT_TRUE(table.goTo(quint32(i / 3 + 100)) && table.edit());
        table.set("TEXTO", "new");
        batch.take();
    }
    EXPECT_LT(figure("syscw", [&] { batch.write(); }), 40);
}

TEST_F(CostsTest, ChangingManyKnownRecordsInAGroup) {
    const auto change = [&] {
        QList<QVariantList> keys;
        for (int i = 1; i < 40; i += 2) keys << QVariantList{"Ç" + QString::number(i), i * 3};
        table.readAhead(keys);
        usleep(25'000);  // longer than a station believes what it has seen
        const ChangeGroup group;
        return figure("syscr", [&] {
            table.lockAhead(keys);
            for (const QVariantList& key : std::as_const(keys)) {
                EXPECT_TRUE(table.seekAndEdit(key) && table.integer("NUMERO") == key.last().toInt());
                table.cancel();
                EXPECT_TRUE(table.seek(key));
            }
        });
    };
    EXPECT_LT(change(), 8);
    EXPECT_LT(change(), 8);
    inAnotherProcess([] {
        Table other("C:\\CUSTO.DBF");
        ASSERT_TRUE(other.open());
        renumber(other, 2, 3000);
        renumber(other, 2, 3);
    });
    EXPECT_GT(change(), 0);
}

TEST_F(CostsTest, LocksThatAreTakenAheadEndBeforeTheFirstThatAnotherStationHas) {
    const auto keyOf = [](quint32 record) {
        return QVariantList{QString("Ç%1").arg(record - 1), int(record - 1) * 3};
    };
    ASSERT_TRUE(table.goTo(6) && table.edit());
    inAnotherProcess([&] {
        Table second("C:\\CUSTO.DBF");
        ASSERT_TRUE(second.open());
        ChangeGroup group;
        second.lockAhead({keyOf(2), keyOf(4), keyOf(6), keyOf(8)});
        inAnotherProcess([] {
            Table third("C:\\CUSTO.DBF");
            ASSERT_TRUE(third.open());
            for (const quint32 record : {2, 4, 6, 8})
                EXPECT_EQ(third.goTo(record) && third.edit(), record == 8) << record;
        });
        EXPECT_TRUE(second.seekAndEdit(keyOf(4)));
        second.cancel();
        EXPECT_FALSE(second.seekAndEdit(keyOf(6)));
        group.commit();
        inAnotherProcess([] {
            Table third("C:\\CUSTO.DBF");
            EXPECT_TRUE(third.open() && third.goTo(4) && third.edit());
        });
    });
}

TEST_F(CostsTest, LocksThatAreTakenAheadInATreeThatHasChanged) {
    for (int client = 5; client < 200; client += 20) {
        const QVariantList key{"Ç" + QString::number(client)};
        ASSERT_TRUE(table.seek("Ç199"));
        inAnotherProcess([&] { addMany(key, -900); });
        const ChangeGroup group;
        table.lockAhead({key});
        EXPECT_TRUE(table.seek(key) && table.edit());
        table.cancel();
    }
}

TEST_F(CostsTest, WhatIsLockedUnreadIsTheFirstOneOfNow) {
    EXPECT_TRUE(table.seek("Ç5"));
    inAnotherProcess([] { addMany({"Ç5"}, 0); });
    EXPECT_TRUE(table.seekAndEdit({"Ç5"}) || (table.seek("Ç5") && table.edit()));
    EXPECT_EQ(table.integer("NUMERO"), 0);
}

TEST_F(CostsTest, ReadingEachNewRecordAtTheEnd) {
    expectFewReads([&] {
        for (int i = 0; i < 100; ++i) {
            table.append();
            table.post();
            EXPECT_EQ(table.text("CLIENTE"), "");
        }
    });
}

TEST_F(CostsTest, ATemporaryTagAfterAGroupOfAnotherStation) {
    table.addTemporaryTag({"PASSA", "NUMERO", "NUMERO > 90000"});
    table.setTag("PASSA");
    renumber(table, 5, 90005);
    inAnotherProcess([] {
        Table other("C:\\CUSTO.DBF");
        ASSERT_TRUE(other.open());
        ChangeGroup group;
        RecordBatch batch(other);
        for (const quint32 record : {10, 20, 30}) {
            ASSERT_TRUE(other.goTo(record) && other.edit());
            other.set("NUMERO", int(99000 - record));
            batch.take();
        }
        batch.write();
        renumber(other, 5, 5);
        group.commit();
    });
    waitUntilSeen();
    QList<quint32> order;
    expectFewReads([&] {
        for (bool found = table.first(); found; found = table.next()) order += table.recordNumber();
    });
    EXPECT_EQ(order, (QList<quint32>{30, 20, 10}));
}

TEST_F(CostsTest, LocatingThroughAnotherTagFindsTheFirstInTheOwnOrder) {
    const QDate day(2025, 1, 18);
    for (const char* tag : {"", "CUSTO", "NUMEROS"}) {
        table.setTag(tag);
        table.setFilter("DIA + 0 = " + Table::quoted(day) + " AND NUMERO <> 51");
        ASSERT_TRUE(table.first());
        const quint32 expected = table.recordNumber();
        table.setFilter("NUMERO <> 51");
        table.last();
        expectFewReads(
            [&] { EXPECT_TRUE(table.locate({"DIA"}, {day}) && !table.locate({"DIA"}, {day.addYears(9)})); });
        EXPECT_EQ(table.recordNumber(), expected) << tag;
        EXPECT_EQ(table.tag(), tag);
    }
}

TEST_F(CostsTest, AFilterThatAnotherTagSiftsForSeesLaterChanges) {
    table.setFilter("NUMERO = 7");
    EXPECT_FALSE(table.first());
    inAnotherProcess([] {
        Table other("C:\\CUSTO.DBF");
        ASSERT_TRUE(other.open());
        renumber(other, 900, 7);
    });
    waitUntilSeen();
    EXPECT_TRUE(table.first() && table.recordNumber() == 900);
    renumber(table, 30, 7);
    expectFewReads([&] { EXPECT_EQ(table.count(), 2U); });
}

TEST_F(CostsTest, CountingAfterDeletionsThatStayAndThatArePutBack) {
    const auto remove = [](Table& from, quint32 record) { EXPECT_TRUE(from.goTo(record) && from.remove()); };
    table.addTemporaryTag({"CLASSES", "IIF(DELETED(),'*',IIF(EMPTY(DIA),'-',IIF(NUMERO<0,'n','p')))", {}});
    remove(table, 2);
    inAnotherProcess([&] {
        Table other("C:\\CUSTO.DBF");
        ASSERT_TRUE(other.open());
        remove(other, 3);
        const ChangeGroup putBack;
        remove(other, 4);
        other.append();
        other.set("NUMERO", 1);
        other.post();
    });
    waitUntilSeen();
    expectFewReads([&] {
        EXPECT_EQ(table.count(), records - 2U);
        table.setTag("CLASSES");
        EXPECT_EQ(countKeys(table, [](const QString& key) { return key[0].toLatin1(); }),
                  (QMap<int, quint32>{{'*', 3}, {'-', 45}, {'n', 71}, {'p', records - 2 - 45 - 71}}));
        EXPECT_EQ(recordsOfKeys(table, [](const QString& key) { return key == "*"; }),
                  (QList<quint32>{2, 3, records + 1}));
    });
    ASSERT_TRUE(table.open(OpenMode::Exclusive));
    table.reindex();
    EXPECT_EQ(table.count(), records - 2U);
}

TEST_F(CostsTest, AFilterOnTheLeadingColumnsOfTheTag) {
    const struct {
        const char *tag, *filter;
        bool isNarrow = true;
    } cases[] = {{"CUSTO", "CLIENTE = 'Ç17'"},
                 {"CUSTO", "(NUMERO >= 600 AND NUMERO < 9000) AND 'Ç17' = CLIENTE"},
                 {"CUSTO", "CLIENTE = 'Ç50' AND NUMERO < 1000"},
                 {"CUSTO", "CLIENTE = 'Ç17' AND NUMERO > 5 AND NUMERO < 99999"},
                 {"CUSTO", "CLIENTE > 'Ç17' AND CLIENTE <= 'Ç171ÿÿÿ'"},
                 {"CUSTO", "'Ç98' <= CLIENTE"},
                 {"CUSTO", "CLIENTE = 'Ç1' AND CLIENTE = 'Ç2'"},
                 {"DIAS", "DIA >= CTOD('01/03/2025') AND DIA <= CTOD('02/03/2025')"},
                 {"DIAS", "DIA = CTOD('')"},
                 {"NUMEROS", "NUMERO > 300 AND NUMERO <= 390"},
                 {"NUMEROS", "CLIENTE = 'Ç17' AND NUMERO <> 51"},
                 {"", "DIA = CTOD('18/01/2025')"},
                 {"DIAS", "PLAIN('c177') $ PLAIN(CLIENTE) AND NUMERO > 600"},
                 {"CUSTO", "PLAIN('77') $ PLAIN(CLIENTE)"},
                 {"DIAS", "PLAIN('9 ') $ PLAIN(CLIENTE)", false},
                 {"DIAS", "NOT PLAIN('1') $ PLAIN(CLIENTE)", false},
                 {"CUSTO", "CLIENTE = 'Ç17' OR NUMERO = 3", false},
                 {"CUSTO", "NOT (CLIENTE > 'Ç10' AND CLIENTE < 'Ç98')", false}};
    const auto walk = [&](bool isBackward) {
        QList<quint32> seen;
        for (bool found = isBackward ? table.last() : table.first(); found;
             found = isBackward ? table.prior() : table.next())
            seen.insert(isBackward ? 0 : seen.size(), table.recordNumber());
        return seen;
    };
    for (const auto& [tag, filter, isNarrow] : cases) {
        SCOPED_TRACE(filter);
        table.setTag(tag);
        table.setFilter(QString(filter) + " OR 1 = 2");
        const QList<quint32> expected = walk(false);
        table.setFilter(filter);
        const auto check = [&] {
            EXPECT_EQ(walk(false), expected);
            EXPECT_EQ(walk(true), expected);
            EXPECT_EQ(table.count(), quint32(expected.size()));
        };
        isNarrow ? expectFewReads(check) : check();
    }
}

}  // namespace
