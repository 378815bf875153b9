#include "platform/tables/change_group.h"

#include "platform/tables/table_fixture.h"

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
    EXPECT_EQ(log.recordCount(), 1U);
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
        accounts.seek("B");
        EXPECT_TRUE(accounts.remove());
        accounts.seek("A");
        inAnotherProcess([] {
            Table other("C:\\CONTAS.DBF");
            EXPECT_TRUE(other.open());
            EXPECT_TRUE(other.seek("A"));
            EXPECT_FALSE(other.edit());
        });
    }
    EXPECT_EQ(balance(accounts, "A"), 60);
    EXPECT_EQ(balance(accounts, "B"), 40);
    EXPECT_EQ(log.recordCount(), 1U);
    EXPECT_EQ(balance(log, "half"), -1);
    inAnotherProcess([] {
        Table other("C:\\CONTAS.DBF");
        EXPECT_TRUE(other.open());
        EXPECT_TRUE(other.edit());
    });
    accounts.close();
    log.close();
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
    // Theirs comes behind ours, and both go: the automatic numbers still go on.
    const pid_t dying = start([&] { appendAndDie(2, "three"); });
    {
        ChangeGroup group;
        append(notes, "two");
        EXPECT_FALSE(succeeded(dying));
    }
    append(notes, "four");
    EXPECT_EQ(notes.integer("NUMERO"), 3);

    // It is seen until somebody wants to change it.
    EXPECT_FALSE(succeeded(start([&] { appendAndDie(1, "five"); })));
    ASSERT_TRUE(notes.last());
    EXPECT_EQ(notes.text("CODIGO"), "five");
    EXPECT_FALSE(notes.edit());
    ASSERT_TRUE(notes.last());
    EXPECT_EQ(notes.text("CODIGO"), "four");
}

// Stations move money between accounts and write down each move, and are killed at any moment. Whoever goes
// on finds every move whole or not at all, and indexes that agree with the records.
TEST_F(ChangeGroupTest, SurvivesTheDeathOfItsStation) {
    constexpr int accountCount = 40;
    QDir(files::hostPath("C:\\")).mkdir("OUTRA");
    {
        Table accounts, log;
        make(accounts, "CONTAS.DBF", columns, {{"CONTAS", "CODIGO", {}}, {"SALDOS", "SALDO", {}}});
        make(log, "OUTRA\\REGISTRO.ADT", columns, {{"REGISTRO", "CODIGO", {}}});
        for (int i = 0; i < accountCount; ++i) add(accounts, QString::number(i), 1000);
    }
    const int deaths = qEnvironmentVariableIntValue("LONG_TESTS") ? 2000 : 40;
    std::mt19937 random(11);
    for (int death = 0; death < deaths; ++death) {
        const unsigned seed = random();
        const pid_t writer = start([&] {
            std::mt19937 choice(seed);
            Table accounts("C:\\CONTAS.DBF"), log("C:\\OUTRA\\REGISTRO.ADT");
            if (!accounts.open() || !log.open()) std::abort();
            for (;;) {
                ChangeGroup group;
                // Long groups: most deaths come while records are written.
                for (int moves = int(choice() % 100); moves >= 0; --moves) {
                    const QString from = QString::number(choice() % accountCount),
                                  to = QString::number(choice() % accountCount);
                    const double sum = 1 + int(choice() % 50);
                    setBalance(accounts, from, balance(accounts, from) - sum);
                    setBalance(accounts, to, balance(accounts, to) + sum);
                    add(log, from + ">" + to, sum);
                }
                if (choice() % 4) group.commit();
            }
        });
        std::this_thread::sleep_for(std::chrono::microseconds(10000 + random() % 20000));
        kill(writer, SIGKILL);
        waitpid(writer, nullptr, 0);

        std::map<QString, double> expected;
        for (int i = 0; i < accountCount; ++i) expected[QString::number(i)] = 1000;
        Table accounts("C:\\CONTAS.DBF"), log("C:\\OUTRA\\REGISTRO.ADT");
        ASSERT_TRUE(log.open());
        ASSERT_TRUE(accounts.open(death % 3 ? OpenMode::Shared : OpenMode::Exclusive));
        log.setTag({});
        for (bool found = log.first(); found; found = log.next()) {
            expected[log.text("CODIGO").section('>', 0, 0)] -= log.number("SALDO");
            expected[log.text("CODIGO").section('>', 1, 1)] += log.number("SALDO");
        }
        for (const auto& [code, sum] : expected) ASSERT_EQ(balance(accounts, code), sum) << death;
        EXPECT_EQ(accounts.count(), quint32(accountCount));
        accounts.setTag("SALDOS");
        EXPECT_EQ(accounts.count(), quint32(accountCount));
        log.setTag("REGISTRO");
        EXPECT_EQ(log.count(), log.recordCount());
        if (HasFailure()) break;
    }
}

}  // namespace
