// Many stations on the same tables.
#include "platform/tables/table_fixture.h"

#include <QElapsedTimer>
#include <random>

namespace {

class StationsTest : public TableFixture {};

constexpr int stationCount = 8;
constexpr int leastCounts = 12;  // of each station, however busy the machine is

// The text repeats the number, so that half a record shows.
QString textOf(int number) {
    return QString("%1 ").arg(number, 7).repeated(150);
}

// In one look: between two columns another station may write.
bool isWhole(const Table& table) {
    const QString text = table.rawText("TEXTO");
    return text == text.left(8).repeated(150);
}

// One station's work: counts for all in one record, adds, changes, deletes and looks up records of its own,
// and reads whatever others write. Returns how often it has counted.
int work(int station, int milliseconds) {
    std::mt19937 random(unsigned(station) + 1);
    Table table("C:\\COMUM.DBF"), counter("C:\\CONTADOR.ADT");
    if (!table.open() || !counter.open(OpenMode::Shared, IndexUse::Ignore)) std::abort();
    std::map<QString, int> own;
    int counted = 0;
    QElapsedTimer timer;
    timer.start();
    while (timer.elapsed() < milliseconds || counted < leastCounts) {
        if (counter.edit()) {
            counter.set("TOTAL", counter.integer("TOTAL") + 1);
            counter.post();
            ++counted;
        }
        const QString key = QString("%1-%2").arg(station).arg(random() % 200, 3, 10, QChar('0'));
        const int number = int(random() % 9999999);
        const bool isThere = own.contains(key);
        EXPECT_EQ(table.seek(key), isThere) << key.toStdString();
        if (!isThere) {
            table.append();
            table.set("CHAVE", key);
        } else {
            EXPECT_EQ(table.integer("NUMERO"), own[key]);
            EXPECT_TRUE(table.edit());
        }
        if (isThere && random() % 4 == 0) {
            table.cancel();
            EXPECT_TRUE(table.remove());
            own.erase(key);
            continue;
        }
        table.set("NUMERO", number);
        table.set("TEXTO", textOf(number));
        table.post();
        own[key] = number;

        table.goToRelativePosition(double(random() % 1000) / 1000);
        for (int i = 0; i < 5 && !table.atEnd(); ++i, table.next())
            EXPECT_TRUE(isWhole(table)) << table.recordNumber();
    }
    for (const auto& [key, number] : own) {
        EXPECT_TRUE(table.seek(key));
        EXPECT_EQ(table.integer("NUMERO"), number);
    }
    return counted;
}

TEST_F(StationsTest, LoseAndTearNothing) {
    const int milliseconds = qEnvironmentVariableIntValue("LONG_TESTS") ? 60000 : 1500;
    {
        Table table, counter;
        make(table, "COMUM.DBF",
             {{"CHAVE", ColumnType::Text, 8},
              {"NUMERO", ColumnType::Numeric, 8, 0},
              {"TEXTO", ColumnType::Text, 1200}},
             {{"COMUM", "CHAVE", {}}, {"COMUM2", "STR(NUMERO,8)", {}}});
        make(counter, "CONTADOR.ADT", {{"TOTAL", ColumnType::Integer, 4}, {"VEZES", ColumnType::Text, 9}});
        counter.append();
        counter.post();
    }
    std::vector<pid_t> stations;
    for (int station = 0; station < stationCount; ++station)
        stations.push_back(start([&] {
            const int counted = work(station, milliseconds);
            Table result(QString("C:\\VEZES%1.DBF").arg(station));
            make(result, result.fileName(), {{"VEZES", ColumnType::Numeric, 9, 0}});
            result.append();
            result.set("VEZES", counted);
            result.post();
        }));
    QElapsedTimer timer;
    timer.start();
    Table table("C:\\COMUM.DBF"), counter("C:\\CONTADOR.ADT");
    ASSERT_TRUE(counter.open());
    while (counter.integer("TOTAL") == 0 && timer.elapsed() < 60'000) usleep(1000);
    // On a file server this would wait for their end.
    for (; !HostFile::takesAllForRemote && timer.elapsed() < milliseconds / 2; usleep(20000))
        ASSERT_FALSE(table.open(OpenMode::Exclusive));
    int counted = 0;
    for (int station = 0; station < stationCount; ++station) {
        EXPECT_TRUE(succeeded(stations[size_t(station)]));
        Table result(QString("C:\\VEZES%1.DBF").arg(station));
        ASSERT_TRUE(result.open());
        counted += result.integer("VEZES");
    }
    EXPECT_EQ(counter.integer("TOTAL"), counted);

    ASSERT_TRUE(table.open(OpenMode::Exclusive));
    const quint32 records = table.count();
    QString last;
    for (bool found = table.first(); found; found = table.next()) {
        EXPECT_TRUE(isWhole(table));
        EXPECT_LE(last, table.text("CHAVE"));
        last = table.text("CHAVE");
    }
    table.setTag("COMUM2");
    EXPECT_EQ(table.count(), records);
    table.setTag({});
    EXPECT_EQ(table.count(), records);
}

}  // namespace
