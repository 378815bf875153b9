#include "platform/tables/change_group.h"

#include "platform/tables/engine/closed_tables.h"
#include "platform/tables/engine/table_locks.h"
#include "platform/tables/interrupted_changes.h"
#include "platform/tables/record_batch.h"
#include "platform/tables/table_fixture.h"
#include "support/full_disk.h"

#include <fcntl.h>
#include <sys/ioctl.h>
#include <sys/mman.h>
#include <sys/resource.h>

#include <QScopeGuard>
#include <QScopedValueRollback>
#include <atomic>
#include <csignal>
#include <random>
#include <thread>

namespace {

class ChangeGroupTest : public TableFixture {
  protected:
    const QList<Column> columns{{"CODIGO", ColumnType::Text, 8},
                                {"SALDO", ColumnType::Numeric, 10, 2},
                                {"TEXTO", ColumnType::Text, 700}};

    void add(Table& table, const QString& code, double balance) {
        table.append();
        table.set("CODIGO", code);
        table.set("SALDO", balance);
        table.post();
    }
    void setBalance(Table& table, const QString& code, double balance) {
        ASSERT_TRUE(table.seek(code));
        ASSERT_TRUE(table.edit());
        table.set("SALDO", balance);
        table.post();
    }
    double balance(Table& table, const QString& code) {
        return table.seek(code) ? table.number("SALDO") : -1;
    }
};

TEST_F(ChangeGroupTest, IsMadeWholeOrPutBack) {
    QDir(files::hostPath("C:\\")).mkdir("OUTRA");
    Table accounts, log;
    make(accounts, "CONTAS.DBF", columns, {{"CONTAS", "CODIGO", {}}});
    make(log, "OUTRA\\REGISTRO.ADT", columns, {{"REGISTRO", "CODIGO", {}}});
    add(accounts, "A", 100);
    add(accounts, "B", 0);
    {
        ChangeGroup group;
        setBalance(accounts, "A", 60);
        setBalance(accounts, "B", 40);
        add(log, "A>B", 40);
        group.commit();
    }
    EXPECT_EQ(balance(accounts, "B"), 40);
    EXPECT_EQ(log.count(), 1U);
    {
        ChangeGroup group;
        setBalance(accounts, "A", 0);
        add(log, "half", 0);
        {
            ChangeGroup inner;
            add(log, "inner", 0);
            setBalance(accounts, "A", 5);
        }
        EXPECT_EQ(balance(accounts, "A"), 0);
        EXPECT_EQ(balance(log, "inner"), -1);
        EXPECT_EQ(balance(log, "half"), 0);
        EXPECT_TRUE(accounts.seek("B") && accounts.remove());
        EXPECT_TRUE(accounts.seek("A"));
        inAnotherProcess([] {
            Table other("C:\\CONTAS.DBF");
            EXPECT_TRUE(other.open());
            EXPECT_TRUE(other.seek("A"));
            EXPECT_FALSE(other.edit());
        });
    }
    EXPECT_EQ(balance(accounts, "A"), 60);
    EXPECT_EQ(balance(accounts, "B"), 40);
    EXPECT_EQ(log.count(), 1U);
    EXPECT_EQ(balance(log, "half"), -1);
    inAnotherProcess([] {
        Table other("C:\\CONTAS.DBF");
        EXPECT_TRUE(other.open());
        EXPECT_TRUE(other.edit());
    });
    accounts.close();
    log.close();
    closeAllNow();
    EXPECT_FALSE(QFile::exists(files::hostPath("C:\\undo")));
    EXPECT_FALSE(QFile::exists(files::hostPath("C:\\OUTRA\\undo")));
}

TEST_F(ChangeGroupTest, NewRecordsOfDeadStationsAreTakenBack) {
    Table notes;
    make(notes, "NOTAS.ADT", {{"NUMERO", ColumnType::AutoNumber, 4}, {"CODIGO", ColumnType::Text, 8}});
    const auto append = [](Table& table, const char* code) {
        table.append();
        table.set("CODIGO", code);
        table.post();
    };
    const auto appendAndDie = [&](quint32 after, const char* code) {
        Table other("C:\\NOTAS.ADT");
        if (!other.open()) return;
        while (other.recordCount() < after) usleep(1000);
        ChangeGroup group;
        append(other, code);
        raise(SIGKILL);
    };
    append(notes, "one");
    // Theirs comes behind ours, and both go: the automatic numbers still go on. On a file server, where
    // nobody knows whether others have seen it, theirs is not used again.
    const pid_t dying = start([&] { appendAndDie(2, "three"); });
    {
        ChangeGroup group;
        append(notes, "two");
        EXPECT_FALSE(succeeded(dying));
    }
    append(notes, "four");
    EXPECT_EQ(notes.integer("NUMERO"), HostFile::takesAllForRemote ? 4 : 3);

    // Who only reads does not go on seeing it.
    EXPECT_FALSE(succeeded(start([&] { appendAndDie(1, "five"); })));
    ASSERT_TRUE(notes.last());
    EXPECT_EQ(notes.text("CODIGO"), "four");
}

// A station's machine may stop when a file server has the table's header from it, but not yet the records.
TEST_F(ChangeGroupTest, NewRecordsThatHaveNotArrivedAreTakenBackToo) {
    Table accounts;
    make(accounts, "CONTAS.DBF", columns, {{"CONTAS", "CODIGO", {}}});
    add(accounts, "A", 1);
    EXPECT_FALSE(succeeded(start([&] {
        Table other("C:\\CONTAS.DBF");
        ASSERT_TRUE(other.open());
        ChangeGroup group;
        add(other, "B", 2);
        QFile file(files::hostPath(other.path()));
        const QByteArray nothing(720, '\0');
        ASSERT_TRUE(file.open(QIODevice::ReadWrite) && file.seek(file.size() - nothing.size()));
        file.write(nothing);
        file.close();
        raise(SIGKILL);
    })));
    waitUntilSeen();
    EXPECT_EQ(balance(accounts, "B"), -1);
    add(accounts, "B", 3);
    EXPECT_EQ(balance(accounts, "B"), 3);
    EXPECT_EQ(accounts.count(), 2);
}

TEST_F(ChangeGroupTest, EditsThatArePendingShareItsFate) {
    Table accounts, log;
    make(accounts, "CONTAS.DBF", columns, {{"CONTAS", "CODIGO", {}}});
    make(log, "REGISTRO.ADT", columns, {{"REGISTRO", "CODIGO", {}}});
    add(accounts, "A", 100);
    {
        ChangeGroup group;
        setBalance(accounts, "A", 70);
        log.append();
        log.set("CODIGO", "half");
        ASSERT_TRUE(accounts.edit());
        EXPECT_THROW(accounts.set("SALDO", 1e20), TableError);
    }
    EXPECT_EQ(balance(accounts, "A"), 100);
    EXPECT_FALSE(log.first());

    // One that is older than the group loses only what the group has set.
    ASSERT_TRUE(accounts.edit());
    accounts.set("TEXTO", "before");
    {
        ChangeGroup group;
        accounts.set("SALDO", 1);
    }
    EXPECT_EQ(balance(accounts, "A"), 100);
    EXPECT_EQ(accounts.text("TEXTO"), "before");

    ChangeGroup group;
    ASSERT_TRUE(accounts.edit());
    accounts.set("SALDO", 5);
    group.commit();
    accounts.cancel();
    EXPECT_EQ(balance(accounts, "A"), 5);
}

// Another station that stops in the middle of a group until the test lets it go on.
class OpenGroupTest : public ChangeGroupTest {
  protected:
    OpenGroupTest() {
        make(accounts, "CONTAS.DBF", columns, {{"CONTAS", "CODIGO", {}}});
        add(accounts, "A", 100);
    }
    ~OpenGroupTest() override { killOther(); }

    enum End { PutBack, Commit };
    void otherBegins(const std::function<void(Table&)>& work, End end = PutBack) {
        other = start([&] {
            Table table("C:\\CONTAS.DBF");
            ASSERT_TRUE(table.open());
            ChangeGroup group;
            work(table);
            raise(SIGSTOP);
            if (end == Commit) group.commit();
        });
        waitpid(other, nullptr, WUNTRACED);
        waitUntilSeen();
    }
    void otherEnds() {
        kill(other, SIGCONT);
        EXPECT_TRUE(succeeded(std::exchange(other, 0)));
        waitUntilSeen();
    }
    void killOther() {
        if (!other) return;
        kill(other, SIGKILL);
        waitpid(std::exchange(other, 0), nullptr, 0);
        usleep(HostFile::takesAllForRemote ? 260'000 : 2000);  // how often readers look for the dead
    }
    void expectRefusal(int why) {
        EXPECT_FALSE(accounts.edit());
        EXPECT_EQ(accounts.refusal(), why);
    }

    Table accounts;
    pid_t other = 0;
};

TEST_F(OpenGroupTest, AWaitNeverEndsOnAnotherRecord) {
    const std::function<void(Table&)> ways[] = {[&](Table& table) { add(table, "NEW", 1); },
                                                [&](Table& table) {
                                                    ASSERT_TRUE(table.seek("A") && table.edit());
                                                    table.set("CODIGO", "NEW");
                                                    table.post();
                                                }};
    for (const auto& way : ways)
        for (const bool dies : {false, true}) {
            otherBegins(way);
            ASSERT_TRUE(accounts.seek("NEW"));
            expectRefusal(TableError::InUse);
            dies ? killOther() : otherEnds();
            accounts.recordCount();
            otherBegins([&](Table& table) { add(table, "NEW", 2); }, Commit);
            otherEnds();
            expectRefusal(TableError::NoCurrentRecord);
            ASSERT_TRUE(accounts.seek("NEW") && accounts.remove());
        }
}

TEST_F(OpenGroupTest, WhoLocksARecordThatIsJustPutBackSeesItSo) {
    otherBegins([&](Table& table) { setBalance(table, "A", 70); });
    EXPECT_EQ(balance(accounts, "A"), 70);
    killOther();
    // A third station puts it back, between two looks of this one.
    HostFile::onRead = [](const std::string&, size_t) {
        HostFile::onRead = {};
        inAnotherProcess([] { EXPECT_TRUE(Table("C:\\CONTAS.DBF").open()); });
    };
    EXPECT_TRUE(accounts.edit());
    HostFile::onRead = {};
    EXPECT_EQ(accounts.number("SALDO"), 100);
}

TEST_F(OpenGroupTest, AKeyIsTakenUntilItsDeletionIsFinal) {
    const auto remove = [](Table& table) { EXPECT_TRUE(table.seek("A") && table.remove()); };
    otherBegins(remove);
    EXPECT_TRUE(accounts.seek("A"));
    expectRefusal(TableError::InUse);
    otherEnds();
    EXPECT_TRUE(accounts.edit());
    accounts.cancel();

    otherBegins(remove, Commit);
    EXPECT_TRUE(accounts.seek("A"));
    otherEnds();
    expectRefusal(TableError::NoCurrentRecord);
    otherBegins([&](Table& table) { add(table, "B", 1); });
    EXPECT_FALSE(accounts.seek("A"));
}

TEST_F(OpenGroupTest, ALongOneHoldsItsRecordsWithoutALockForEach) {
    for (int i = 0; i < 2000; ++i) add(accounts, QString::number(i), 0);
    otherBegins([&](Table& table) {
        for (int i = 0; i < 2000; i += 2) setBalance(table, QString::number(i), 1);
    });
    HostFile file;
    ASSERT_TRUE(file.open(files::hostPath("C:\\CONTAS.DBF").toStdString(), HostFile::Access::ReadWrite));
    int locks = 0;
    for (int i = 0; i < 2000; ++i) {
        ASSERT_TRUE(accounts.seek(QString::number(i)));
        locks += file.isLockedByOthers(recordByte(accounts.recordNumber()));
        ASSERT_EQ(accounts.edit(), i % 2 == 1) << i;
    }
    EXPECT_LT(locks, 500);
    killOther();
    EXPECT_EQ(balance(accounts, "1998"), 0);
}

TEST_F(OpenGroupTest, HoldsWhatItHasOnlyRead) {
    for (const int records : {1, 300}) {
        while (accounts.recordCount() < quint32(records)) add(accounts, "B", 0);
        const auto countFree = [&] {
            int count = 0;
            for (int record = 1; record <= records; ++record) {
                count += accounts.goTo(quint32(record)) && accounts.edit();
                accounts.cancel();
            }
            return count;
        };
        for (const bool dies : {false, true}) {
            otherBegins([&](Table& table) {
                for (int record = 1; record <= records; ++record) {
                    ASSERT_TRUE(table.goTo(quint32(record)) && table.edit());
                    table.post();
                }
                EXPECT_EQ(balance(table, "A"), 100);
                EXPECT_EQ(QFile::exists(files::hostPath("C:\\undo")), records > 200) << "for the locks alone";
            });
            EXPECT_EQ(countFree(), 0);
            dies ? killOther() : otherEnds();
            EXPECT_EQ(countFree(), records);
        }
    }
}

// The system does not let go of all of a dying station's locks at once.
TEST_F(OpenGroupTest, NobodyHasTheTableAloneBeforeTheGroupIsOver) {
    accounts.close();
    const QScopedValueRollback withoutMapping(HostFile::takesAllForRemote, true);
    otherBegins([&](Table& table) {
        setBalance(table, "A", 70);
        for (const QFileInfo& file : QDir("/proc/self/fd").entryInfoList(QDir::Files))
            if (file.symLinkTarget().endsWith("CONTAS.DBF")) close(file.fileName().toInt());
    });
    EXPECT_FALSE(accounts.open(OpenMode::Exclusive));
    killOther();
    ASSERT_TRUE(accounts.open(OpenMode::Exclusive));
    EXPECT_EQ(balance(accounts, "A"), 100);
}

// For a while nothing can be written beyond the table's first page, which ends within record "5".
class FailingDiskTest : public ChangeGroupTest {
  protected:
    static constexpr int firstPage = 4096;

    FailingDiskTest() {
        make(accounts, "CONTAS.DBF", columns, {{"CONTAS", "CODIGO", {}}});
        for (int i = 0; i < 10; ++i) add(accounts, QString::number(i), 100);
    }
    void failToPutBack(const std::function<void()>& before = [] {}) {
        std::optional<FullDisk> full;
        ChangeGroup group;
        before();
        setBalance(accounts, "9", 70);
        full.emplace(firstPage);
    }

    Table accounts;
};

TEST_F(FailingDiskTest, WhatAnInnerGroupCouldNotPutBackIsNotMadeFinal) {
    {
        ChangeGroup outer;
        failToPutBack();
        EXPECT_THROW(outer.commit(), TableError);
    }
    EXPECT_EQ(balance(accounts, "9"), 100);
}

TEST_F(FailingDiskTest, TheNextGroupDoesNotHideOneThatIsStillToBePutBack) {
    Table log;
    make(log, "REGISTRO.DBF", columns, {{"REGISTRO", "CODIGO", {}}});
    failToPutBack([&] { add(log, "HALF", 1); });
    ChangeGroup next;
    add(log, "NEW", 1);
    next.commit();
    EXPECT_EQ(balance(log, "HALF"), -1);
    EXPECT_EQ(balance(log, "NEW"), 1);
    EXPECT_EQ(balance(accounts, "9"), 100);
}

TEST_F(FailingDiskTest, ARecordAddedAtTheSecondAttemptIsPutBack) {
    {
        ChangeGroup group;
        {
            const FullDisk full(QFileInfo(files::hostPath(accounts.path())).size());
            EXPECT_THROW(add(accounts, "FIRST", 1), TableError);
        }
        add(accounts, "SECOND", 2);
    }
    EXPECT_EQ(accounts.count(), 10U);
}

TEST_F(FailingDiskTest, HalfARecordIsPutBackWhoeverClearsTheUndoFolder) {
    EXPECT_FALSE(succeeded(start([&] {
        Table other("C:\\CONTAS.DBF");
        ASSERT_TRUE(other.open() && other.seek("5") && other.edit());
        other.set("SALDO", 70);
        other.set("TEXTO", QString(700, 'x'));
        signal(SIGXFSZ, [](int) { raise(SIGKILL); });
        const rlimit limit{firstPage, firstPage};
        setrlimit(RLIMIT_FSIZE, &limit);
        other.post();
    })));
    ASSERT_TRUE(settleInterruptedChanges("C:\\"));
    EXPECT_EQ(balance(accounts, "5"), 100);
    EXPECT_EQ(accounts.text("TEXTO"), "");
}

// The folders of a dead station's group, as another station reaches them.
class TwoFoldersTest : public ChangeGroupTest {
  protected:
    void dieInGroup() {
        EXPECT_FALSE(succeeded(start([&] {
            Table first, second;
            make(first, "UMA\\CONTAS.DBF", columns, {{"CONTAS", "CODIGO", {}}});
            make(second, "OUTRA\\CONTAS.DBF", columns, {{"CONTAS", "CODIGO", {}}});
            add(first, "A", 100);
            add(second, "A", 100);
            ChangeGroup group;
            setBalance(first, "A", 70);
            setBalance(second, "A", 130);
            raise(SIGKILL);
        })));
    }
    double balanceIn(const QString& folder) {
        Table table("C:\\" + folder + "\\CONTAS.DBF");
        return table.open() ? balance(table, "A") : -1;
    }

    QDir root{files::hostPath("C:\\")};
};

TEST_F(TwoFoldersTest, OneIsASymbolicLink) {
    ASSERT_TRUE(root.mkpath("LONGE/DAQUI") && root.mkdir("OUTRA"));
    ASSERT_TRUE(QFile::link(root.filePath("LONGE/DAQUI"), root.filePath("UMA")));
    dieInGroup();
    EXPECT_EQ(balanceIn("UMA"), 100);
    EXPECT_EQ(balanceIn("OUTRA"), 100);
}

TEST_F(TwoFoldersTest, OneIsMountedElsewhere) {
    ASSERT_TRUE(root.mkdir("UMA") && root.mkdir("OUTRA") && root.mkdir("LONGE"));
    dieInGroup();
    ASSERT_TRUE(root.rename("OUTRA", "LONGE/OUTRA"));
    inAnotherProcess([&] { EXPECT_THROW(balanceIn("LONGE\\OUTRA"), TableError); });
    EXPECT_THROW(balanceIn("UMA"), TableError);
    // Now this station knows both.
    EXPECT_EQ(balanceIn("LONGE\\OUTRA"), 100);
    EXPECT_EQ(balanceIn("UMA"), 100);
}

// Who cleans up after a dead station may die too, and a new record take the place of one that he has removed.
TEST_F(ChangeGroupTest, CleaningUpTwiceSparesTheRecordsOfOthers) {
    Table accounts;
    make(accounts, "CONTAS.DBF", columns, {{"CONTAS", "CODIGO", {}}});
    add(accounts, "A", 100);
    accounts.close();
    EXPECT_FALSE(succeeded(start([&] {
        Table other("C:\\CONTAS.DBF");
        if (!other.open()) return;
        ChangeGroup group;
        add(other, "B", 1);
        setBalance(other, "B", 2);
        raise(SIGKILL);
    })));
    const QDir folder(files::hostPath("C:\\"));
    std::map<QString, QByteArray> left;
    for (const QString& name : QDir(folder.filePath("undo")).entryList(QDir::Files)) {
        QFile file(folder.filePath("undo/" + name));
        ASSERT_TRUE(file.open(QIODevice::ReadOnly));
        left[name] = file.readAll();
    }
    ASSERT_FALSE(left.empty());

    ASSERT_TRUE(accounts.open());
    EXPECT_EQ(accounts.count(), 1U);
    add(accounts, "C", 3);
    accounts.close();
    ASSERT_TRUE(folder.mkdir("undo"));
    for (const auto& [name, bytes] : left) {
        QFile file(folder.filePath("undo/" + name));
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        file.write(bytes);
    }
    QFile file(folder.filePath("CONTAS.DBF"));
    ASSERT_TRUE(file.open(QIODevice::ReadWrite) && file.seek(14));
    file.write("\1");  // a group may be open
    file.close();

    ASSERT_TRUE(accounts.open());
    EXPECT_EQ(balance(accounts, "C"), 3);
    EXPECT_EQ(balance(accounts, "A"), 100);
    accounts.close();
    EXPECT_FALSE(folder.exists("undo"));
}

// Stations move money between accounts and write down each move. Whatever happens to them, who goes on finds
// every group of moves whole or not at all, and indexes that agree with the records.
class MovesTest : public ChangeGroupTest {
  protected:
    static constexpr int accountCount = 40;
    const bool isLong = qEnvironmentVariableIntValue("LONG_TESTS");

    void makeAccounts() {
        QDir(files::hostPath("C:\\")).mkdir("OUTRA");
        Table accounts, log;
        make(accounts, "CONTAS.DBF", columns, {{"CONTAS", "CODIGO", {}}, {"SALDOS", "SALDO", {}}});
        make(log, "OUTRA\\REGISTRO.ADT", columns, {{"REGISTRO", "CODIGO", {}}});
        for (int i = 0; i < accountCount; ++i) add(accounts, QString::number(i), 1000);
    }

    // One station's work until it is killed or its disk fails.
    void work(unsigned seed) {
        std::mt19937 choice(seed);
        Table accounts("C:\\CONTAS.DBF"), log("C:\\OUTRA\\REGISTRO.ADT");
        if (!accounts.open() || !log.open()) std::abort();
        const auto edit = [&](const QString& code, double by) {
            if (!accounts.seek(code) || !accounts.edit()) return false;
            accounts.set("SALDO", accounts.number("SALDO") + by);
            return true;
        };
        const auto change = [&](const QString& code, double by) {
            if (!edit(code, by)) return false;
            accounts.post();
            return true;
        };
        const auto moveTogether = [&] {
            RecordBatch changed(accounts), added(log);
            const unsigned first = choice();
            for (unsigned i = 0; i < 10; i += 2) {
                const QString from = QString::number((first + i) % accountCount),
                              to = QString::number((first + i + 1) % accountCount);
                if (!edit(from, -7)) return false;
                changed.take();
                if (!edit(to, 7)) return false;
                changed.take();
                log.append();
                log.set("CODIGO", from + ">" + to);
                log.set("SALDO", 7);
                added.take();
            }
            changed.write();
            added.write();
            return true;
        };
        for (;;) try {
                ChangeGroup group;
                bool isFree = true;
                // Long groups: most deaths come while records are written.
                for (int moves = int(choice() % 100); moves >= 0 && isFree; --moves) {
                    const QString from = QString::number(choice() % accountCount),
                                  to = QString::number(choice() % accountCount);
                    const double sum = 1 + int(choice() % 50);
                    if (moves % 8 == 7) {
                        isFree = moveTogether();
                        continue;
                    }
                    isFree = change(from, -sum) && change(to, sum);
                    if (isFree) add(log, from + ">" + to, sum);
                }
                if (isFree && choice() % 4) group.commit();
            } catch (const TableError&) {
                return;
            }
    }

    void expectWholeGroups(OpenMode mode) {
        std::map<QString, double> expected;
        for (int i = 0; i < accountCount; ++i) expected[QString::number(i)] = 1000;
        Table accounts("C:\\CONTAS.DBF"), log("C:\\OUTRA\\REGISTRO.ADT");
        ASSERT_TRUE(log.open());
        ASSERT_TRUE(accounts.open(mode));
        log.setTag({});
        for (bool found = log.first(); found; found = log.next()) {
            expected[log.text("CODIGO").section('>', 0, 0)] -= log.number("SALDO");
            expected[log.text("CODIGO").section('>', 1, 1)] += log.number("SALDO");
        }
        for (const auto& [code, sum] : expected) ASSERT_EQ(balance(accounts, code), sum);
        EXPECT_EQ(accounts.count(), quint32(accountCount));
        accounts.setTag("SALDOS");
        EXPECT_EQ(accounts.count(), quint32(accountCount));
        const quint32 moves = log.count();
        log.setTag("REGISTRO");
        EXPECT_EQ(log.count(), moves);
    }
};

TEST_F(MovesTest, SurviveTheDeathOfTheirStation) {
    makeAccounts();
    std::mt19937 random(11);
    for (int death = 0; death < (isLong ? 2000 : 40) && !HasFailure(); ++death) {
        const unsigned seed = random();
        const pid_t writer = start([&] { work(seed); });
        std::this_thread::sleep_for(std::chrono::microseconds(10000 + random() % 20000));
        kill(writer, SIGKILL);
        waitpid(writer, nullptr, 0);
        SCOPED_TRACE(death);
        expectWholeGroups(death % 3 ? OpenMode::Shared : OpenMode::Exclusive);
    }
}

// Several at once, who clean up after each other while they work and die; every other time on a file server.
TEST_F(MovesTest, SurviveDeathsAmongOtherStations) {
    makeAccounts();
    const auto end = qScopeGuard([] { HostFile::takesAllForRemote = false; });
    std::mt19937 random(13);
    for (int round = 0; round < (isLong ? 400 : 10) && !HasFailure(); ++round) {
        HostFile::takesAllForRemote = round % 2;
        std::vector<pid_t> stations;
        for (int i = 0; i < 4; ++i) stations.push_back(start([&, seed = unsigned(random())] { work(seed); }));
        for (const pid_t station : stations) {
            std::this_thread::sleep_for(std::chrono::microseconds(5000 + random() % 30000));
            kill(station, SIGKILL);
            int status = 0;
            waitpid(station, &status, 0);
            EXPECT_TRUE(WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL) << "has met an error";
        }
        SCOPED_TRACE(round);
        expectWholeGroups(OpenMode::Shared);
    }
}

// Two more stations each count in a record of their own, and say how far it is saved: "SMALL" changes a few bytes,
// "LARGE" with them a text that takes several sectors of the disk.
struct Counter {
    QString code;
    std::atomic<int>* saved =
        new (mmap(nullptr, sizeof *saved, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0))
            std::atomic<int>;

    QString text(int number) const {
        return code == "LARGE" && number ? QString::number(number).repeated(100) : "";
    }
    void work() const {
        Table table("C:\\CONTADOR.DBF");
        if (!table.open() || !table.seek(code)) std::abort();
        for (;; ++*saved) try {
                ChangeGroup group;
                if (!table.edit()) std::abort();
                table.set("SALDO", *saved + 1);
                table.set("TEXTO", text(*saved + 1));
                table.post();
                group.commit();
            } catch (const TableError&) {
                return;
            }
    }
    void expectSaved() const {
        Table table("C:\\CONTADOR.DBF");
        ASSERT_TRUE(table.open() && table.seek(code));
        const int number = table.integer("SALDO");
        EXPECT_TRUE(number == *saved || number == *saved + 1)
            << code.toStdString() << " has " << number << ", saved " << *saved;
        EXPECT_EQ(table.text("TEXTO"), text(number));
        *saved = number;
    }
};

// The stations' disk is a file system of its own that stops at any moment with what it has not yet written.
TEST_F(MovesTest, SurviveAPowerFailure) {
    if (!isLong || geteuid() != 0) GTEST_SKIP() << "part of the long tests, as root";
    const QString folder = m_folder.path(), disk = folder + ".disk";
    const auto run = [](const QString& command) { return std::system(command.toLocal8Bit()) == 0; };
    const auto end = qScopeGuard([&] { run("umount " + folder + "; rm " + disk); });
    const QString mount = "mount -o loop " + disk + " " + folder;
    ASSERT_TRUE(run("truncate -s 200M " + disk + " && mkfs.ext4 -q " + disk + " && " + mount));
    files::useInstallation(folder);
    makeAccounts();
    const Counter counters[]{{"SMALL"}, {"LARGE"}};
    {
        Table table;
        make(table, "CONTADOR.DBF", columns, {{"CONTADOR", "CODIGO", {}}});
        for (const Counter& counter : counters) add(table, counter.code, 0);
    }
    ASSERT_TRUE(run("sync -f " + folder));
    std::mt19937 random(12);
    for (int failure = 0; failure < 200 && !HasFailure(); ++failure) {
        std::vector<pid_t> stations;
        for (int i = 0; i < 3; ++i) stations.push_back(start([&, seed = unsigned(random())] { work(seed); }));
        for (const Counter& counter : counters) stations.push_back(start([&] { counter.work(); }));
        std::this_thread::sleep_for(std::chrono::milliseconds(50 + random() % 500));
        const int root = open(folder.toLocal8Bit(), O_RDONLY);
        unsigned withoutLastWrites = 2;
        ASSERT_EQ(ioctl(root, _IOR('X', 125, unsigned), &withoutLastWrites), 0);
        close(root);
        for (const pid_t station : stations) {
            kill(station, SIGKILL);
            waitpid(station, nullptr, 0);
        }
        ASSERT_TRUE(run("until umount " + folder + "; do sleep 0.1; done; " + mount));
        for (const char* table : {"C:\\CONTAS.DBF", "C:\\OUTRA\\REGISTRO.ADT", "C:\\CONTADOR.DBF"})
            restartMachineOf(table);
        SCOPED_TRACE(failure);
        expectWholeGroups(OpenMode::Shared);
        for (const Counter& counter : counters) counter.expectSaved();
    }
}

}  // namespace
