#include "platform/tables/table.h"

#include "platform/files/file_operations.h"
#include "platform/tables/engine/closed_tables.h"
#include "platform/tables/table_fixture.h"

#include <QFileInfo>
#include <QScopedValueRollback>
#include <filesystem>
#include <random>

namespace {

class IndexTest : public TableFixture {};

const QList<Column> columns{
    {"NOME", ColumnType::Text, 12}, {"NUMERO", ColumnType::Numeric, 6, 0}, {"DIA", ColumnType::Date, 8}};

// What walking along a tag shows must be what sorting the records gives, whatever was written in between.
void expectOrdered(Table& table, const QString& tag, int records) {
    table.setTag(tag);
    const QString key = [&] {
        for (const Tag& known : table.tags())
            if (known.name == tag) return known.key;
        return QString();
    }();
    std::vector<std::pair<QString, quint32>> forward, backward;
    const auto add = [&](auto& list) { list.emplace_back(table.evaluate(key), table.recordNumber()); };
    for (bool found = table.first(); found; found = table.next()) add(forward);
    for (bool found = table.last(); found; found = table.prior()) add(backward);
    std::reverse(backward.begin(), backward.end());
    EXPECT_EQ(forward, backward);
    EXPECT_EQ(int(forward.size()), records) << tag.toStdString();
    EXPECT_TRUE(std::is_sorted(forward.begin(), forward.end())) << tag.toStdString();
}

TEST_F(IndexTest, AgreesWithTheRecordsAfterAnyChanges) {
    std::mt19937 random(7);
    for (const QString name : {"ORDEM.DBF", "ORDEM.ADT"}) {
        Table table;
        make(table, name, columns, {{"ORDEM", "NOME", {}}, {"ORDEM2", "STR(NUMERO,6)+NOME", {}}});
        const auto fill = [&] {
            // Few different names: many equal keys. Long common beginnings: pages that pack well and then
            // don't.
            const int number = int(random() % 3000);
            table.set("NOME", random() % 3 ? QString("ABCDEFG%1").arg(number % 50)
                                           : QString::number(random() % 100000));
            table.set("NUMERO", number);
            table.post();
        };
        for (int i = 0; i < 3000; ++i) {
            table.append();
            fill();
        }
        for (int round = 0; round < 3; ++round) {
            for (int i = 0; i < 1000; ++i) {
                table.goTo(1 + random() % 3000);
                ASSERT_TRUE(table.edit());
                fill();
            }
            expectOrdered(table, "ORDEM", 3000);
            expectOrdered(table, "ORDEM2", 3000);
        }
        // Emptying whole pages gives them back.
        for (quint32 record = 1; record <= 3000; ++record) {
            table.goTo(record);
            ASSERT_TRUE(table.edit());
            table.set("NOME", "Z");
            table.set("NUMERO", 1);
            table.post();
        }
        expectOrdered(table, "ORDEM", 3000);
        expectOrdered(table, "ORDEM2", 3000);
        EXPECT_EQ(table.tag(), "ORDEM2");
        ASSERT_TRUE(table.open(OpenMode::Exclusive));
        EXPECT_EQ(table.tag(), "ORDEM");
        table.reindex();
        EXPECT_TRUE(table.first() && table.tag() == "ORDEM");
        expectOrdered(table, "ORDEM", 3000);
    }
}

TEST_F(IndexTest, SeeksWholeValuesBeginningsAndNeighbours) {
    Table table;
    make(table, "BUSCA.ADT", columns, {{"BUSCA", "NOME;NUMERO", {}}});
    for (const auto& [name, number] : std::initializer_list<std::pair<QString, int>>{
             {"MARIA", 5}, {"MARIANA", -3}, {"MARIA", -20}, {"ÿ", 1}, {"ANA", 7}, {"MARIA", 100}}) {
        table.append();
        table.set("NOME", name);
        table.set("NUMERO", number);
        table.post();
    }
    EXPECT_TRUE(table.seek("MARIA"));
    EXPECT_EQ(table.number("NUMERO"), -20);
    EXPECT_TRUE(table.seek("MARIA", 5));
    EXPECT_EQ(table.recordNumber(), 1U);
    EXPECT_FALSE(table.seek("MARI"));
    EXPECT_EQ(table.recordNumber(), 1U);
    EXPECT_FALSE(table.seek("A name much too long for it"));
    EXPECT_FALSE(table.seekPrefix(QString("MARIA").leftJustified(300)));  // longer than any key
    EXPECT_TRUE(table.seekPrefix("MARIAN"));
    EXPECT_EQ(table.text("NOME"), "MARIANA");
    EXPECT_TRUE(table.seekNearest({"MARIA", 6}));
    EXPECT_EQ(table.number("NUMERO"), 100);
    EXPECT_FALSE(table.seekNearest({"ÿÿ"}));
    EXPECT_TRUE(table.atEnd());

    table.setFilter("NUMERO > 0");
    EXPECT_TRUE(table.seek("MARIA"));
    EXPECT_EQ(table.number("NUMERO"), 5);
    EXPECT_FALSE(table.seek("MARIANA"));
    table.setFilter({});

    table.first();
    EXPECT_EQ(table.relativePosition(), 0);
    table.last();
    EXPECT_EQ(table.text("NOME"), "ÿ");
    EXPECT_EQ(table.relativePosition(), 1);
    EXPECT_TRUE(table.goToRelativePosition(0.5));
    EXPECT_EQ(table.text("NOME"), "MARIA");
}

TEST_F(IndexTest, TemporaryTagsFollowChangesOfAllStations) {
    Table table;
    make(table, "PASSA.DBF", columns, {{"PASSA", "NOME", {}}});
    const auto add = [&](int number) {
        table.append();
        table.set("NOME", QString::number(number % 7));
        table.set("NUMERO", number);
        table.set("DIA", QDate(2024, 1, 1).addDays(-number));
        table.post();
    };
    for (int i = 0; i < 50; ++i) add(i);
    table.addTemporaryTag({"POR_DIA", "DIA", "NUMERO >= 10", false});
    table.setTag("POR_DIA");
    table.first();
    EXPECT_EQ(table.number("NUMERO"), 49);
    EXPECT_EQ(table.count(), 40U);
    add(60);
    inAnotherProcess([] {
        Table other("C:\\PASSA.DBF");
        EXPECT_TRUE(other.open());
        EXPECT_TRUE(other.locate({"NUMERO"}, {20}));
        EXPECT_TRUE(other.edit());
        other.set("DIA", QDate(1999, 1, 1));
        other.post();
    });
    waitUntilSeen();
    table.first();
    EXPECT_EQ(table.number("NUMERO"), 20);
    table.next();
    EXPECT_EQ(table.number("NUMERO"), 60);
    EXPECT_TRUE(table.seek(QDate(1999, 1, 1)));
    table.removeTemporaryTag("POR_DIA");
    EXPECT_EQ(table.tag(), "");
    EXPECT_THROW(table.setTag("POR_DIA"), TableError);
}

TEST_F(IndexTest, IsBuiltAnewWhenItHasMissedSomething) {
    Table table;
    make(table, "CONTAMOE.DBF", {{"CODMOE", ColumnType::Text, 4}}, {{"CONTAMOE", "CODMOE", {}}});
    table.append();
    table.set("CODMOE", "USD");
    table.post();
    table.close();
    closeAllNow();

    // Written without the index file, as other programs do.
    const QString index = files::hostPath("C:\\CONTAMOE.CDX");
    ASSERT_TRUE(QFile::rename(index, index + ".aside"));
    EXPECT_THROW(std::ignore = table.open(), TableError);
    ASSERT_TRUE(table.open(OpenMode::Shared, IndexUse::Ignore));
    table.append();
    table.set("CODMOE", "EUR");
    table.post();
    table.close();
    closeAllNow();
    ASSERT_TRUE(QFile::rename(index + ".aside", index));
    ASSERT_TRUE(table.open());
    EXPECT_EQ(table.text("CODMOE"), "EUR");
    EXPECT_TRUE(table.seek("USD"));
    table.close();
    closeAllNow();

    // No index at all any more, only a file of that name.
    QFile file(index);
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write("nonsense");
    file.close();
    ASSERT_TRUE(table.open());
    EXPECT_EQ(table.tag(), "CONTAMOE");
    EXPECT_TRUE(table.seek("USD"));
}

// A copy of the folder has gone on elsewhere, and only its table comes back.
TEST_F(IndexTest, OfOneCopyIsNotTakenForThatOfAnother) {
    Table here, there;
    make(here, "CADASTRO.DBF", {{"CODIGO", ColumnType::Text, 10}}, {{"CADASTRO", "CODIGO", {}}});
    const auto add = [](Table& table, const char* code) {
        table.append();
        table.set("CODIGO", code);
        table.post();
    };
    const auto copy = [](const char* from, const char* to) {
        closeAllNow();
        ASSERT_TRUE(files::copyFile(from, to));
    };
    add(here, "COMUM");
    here.close();
    copy("C:\\CADASTRO.DBF", "C:\\COPIA.DBF");
    copy("C:\\CADASTRO.CDX", "C:\\COPIA.CDX");
    there.setFile("C:\\COPIA.DBF");
    for (const auto& [table, code] : {std::pair(&here, "ANA"), {&there, "BIA"}}) {
        ASSERT_TRUE(table->open());
        table->setTag("CADASTRO");
        add(*table, code);
        table->close();
    }
    copy("C:\\COPIA.DBF", "C:\\CADASTRO.DBF");
    ASSERT_TRUE(here.open());
    EXPECT_TRUE(here.seek("BIA"));
    EXPECT_FALSE(here.seek("ANA"));
}

// The station of an earlier program has the table open all the while, and knows only its own tag.
TEST_F(IndexTest, GainsTheTagsOfTheSchemaUnderAStationThatUsesIt) {
    const auto add = [](Table& table, const QString& code) {
        table.append();
        table.set("CODMOE", code);
        table.post();
    };
    for (const bool isRemote : {false, true}) {
        const QScopedValueRollback remote(HostFile::takesAllForRemote, isRemote);
        Table earlier;
        // The new tag sorts before this one and takes its place in the file.
        make(earlier, "ANTES.DBF", {{"CODMOE", ColumnType::Text, 4}}, {{"FINAL", "SUBSTR(CODMOE,2,3)", {}}});
        for (int i = 0; i < 500; ++i) add(earlier, QString::number(1000 + i * 17));
        earlier.setTag("FINAL");
        ASSERT_TRUE(earlier.seek("017"));
        for (const QString extension : {".DBF", ".CDX"})
            std::filesystem::rename(files::hostPath("C:\\ANTES" + extension).toStdString(),
                                    files::hostPath("C:\\CONTAMOE" + extension).toStdString());
        inAnotherProcess([&] {
            Table later("C:\\CONTAMOE.DBF");
            ASSERT_TRUE(later.open());
            EXPECT_EQ(later.tag(), "CONTAMOE");
            add(later, "EURO");
        });
        add(earlier, "IENE");
        EXPECT_TRUE(earlier.seek("URO"));
        expectOrdered(earlier, "FINAL", 502);
        inAnotherProcess([] {
            const auto written = [] { return QFileInfo(files::hostPath("C:\\CONTAMOE.CDX")).lastModified(); };
            const QDateTime before = written();
            Table later("C:\\CONTAMOE.DBF");
            ASSERT_TRUE(later.open() && later.seek("IENE"));
            expectOrdered(later, "CONTAMOE", 502);
            EXPECT_EQ(written(), before);
        });
    }
}

TEST_F(IndexTest, WholeTableWorkKeepsTheOrder) {
    Table table;
    make(table, "LIMPA.DBF", columns, {{"LIMPA", "NOME", {}}});
    for (int i = 0; i < 400; ++i) {
        table.append();
        table.set("NOME", QString::number(i * 7919 % 1000));
        table.post();
    }
    for (quint32 record = 1; record <= 400; record += 2) {
        table.goTo(record);
        ASSERT_TRUE(table.remove());
    }
    EXPECT_THROW(table.pack(), TableError);
    ASSERT_TRUE(table.open(OpenMode::Exclusive));
    table.pack();
    EXPECT_EQ(table.recordCount(), 200U);
    expectOrdered(table, "LIMPA", 200);
    table.createTag({"OUTRA", "DTOS(DIA)+NOME", {}});
    expectOrdered(table, "OUTRA", 200);
    expectOrdered(table, "LIMPA", 200);
    table.zap();
    EXPECT_TRUE(table.atEnd());
    ASSERT_TRUE(table.open());
    EXPECT_EQ(table.recordCount(), 0U);
    EXPECT_EQ(table.tags().size(), 2);
}

}  // namespace
