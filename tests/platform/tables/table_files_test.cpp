#include "platform/tables/table_files.h"

#include <csignal>

#include "platform/files/file_operations.h"
#include "platform/tables/engine/closed_tables.h"
#include "platform/tables/table_fixture.h"

namespace {

class TableFiles : public TableFixture {
  protected:
    static std::unique_ptr<Table> open(const QString& path, OpenMode mode = OpenMode::Shared) {
        auto table = std::make_unique<Table>(path);
        EXPECT_TRUE(table->open(mode, mode == OpenMode::Shared ? IndexUse::Open : IndexUse::Ignore));
        return table;
    }

    static Structure people(TableKind kind) {
        return {"PESSOAS",
                kind,
                {},
                {{"CODIGO", ColumnType::Text, 5},
                 {"NOME", ColumnType::Text, 20},
                 {"SALDO", ColumnType::Numeric, 10, 2},
                 {"NASCIM", ColumnType::Date, kind == TableKind::Adt ? 4 : 8}},
                {{"PESSOAS", "CODIGO", {}, false}}};
    }

    static void add(Table& table, const QString& code, const QString& name, double balance, QDate born) {
        table.append();
        table.set("CODIGO", code);
        table.set("NOME", name);
        table.set("SALDO", balance);
        table.set("NASCIM", born);
        table.post();
    }

    static void makePeople() {
        createTable("C:\\PESSOAS.DBF", people(TableKind::Dbf));
        auto table = open("C:\\PESSOAS.DBF");
        add(*table, "B", "João", -1.5, QDate(1990, 12, 31));
        add(*table, "X", "Apagada", 0, {});
        EXPECT_TRUE(table->remove());
        add(*table, "A", "Ângela", 1234567.89, {});
    }
};

TEST_F(TableFiles, RecordsGoBetweenKindsAndCharacterSets) {
    makePeople();
    auto source = open("C:\\PESSOAS.DBF");
    createTable("C:\\OUTRAS.ADT", people(TableKind::Adt));
    createTable("C:\\ANSI.DBF", people(TableKind::Dbf), CharacterSet::Ansi);
    auto adt = open("C:\\OUTRAS.ADT"), ansi = open("C:\\ANSI.DBF");
    EXPECT_EQ(appendRecords(*source, *adt), 2);
    EXPECT_EQ(appendRecords(*adt, *ansi), 2);
    ASSERT_TRUE(ansi->seek("A"));
    EXPECT_EQ(ansi->text("NOME"), "Ângela");
    EXPECT_EQ(ansi->number("SALDO"), 1234567.89);
    ASSERT_TRUE(ansi->seek("B"));
    EXPECT_EQ(ansi->date("NASCIM"), QDate(1990, 12, 31));
    EXPECT_EQ(appendLines({"C", "D"}, *ansi, "CODIGO"), 2);
    EXPECT_EQ(ansi->count(), 4u);
    EXPECT_EQ(appendRecords(*ansi, *ansi), 4);
    EXPECT_EQ(ansi->count(), 8u);
}

TEST_F(TableFiles, CopiesHaveTheIndexToo) {
    makePeople();
    auto source = open("C:\\PESSOAS.DBF");
    copyTable(*source, "C:\\COPIA.DBF");
    copyStructure(*source, "C:\\VAZIA.DBF");
    auto copy = open("C:\\COPIA.DBF");
    ASSERT_TRUE(copy->seek("B"));
    EXPECT_EQ(copy->text("NOME"), "João");
    EXPECT_EQ(open("C:\\VAZIA.DBF")->count(), 0u);
    EXPECT_TRUE(compareStructures(readStructure("C:\\VAZIA.DBF"), people(TableKind::Dbf)).isEmpty());
    EXPECT_THROW(createTable("C:\\COPIA.DBF", people(TableKind::Dbf)), TableError);
    EXPECT_FALSE(deleteTable("C:\\COPIA.DBF"));
    copy->close();
    EXPECT_TRUE(deleteTable("C:\\COPIA.DBF"));
    EXPECT_FALSE(files::fileExists("C:\\COPIA.CDX"));
}

TEST_F(TableFiles, AChangedStructureKeepsTheData) {
    makePeople();
    Structure wanted = readStructure("C:\\PESSOAS.DBF");
    wanted.columns = {{"NASCIM", ColumnType::Text, 10},
                      {"CHAVE", ColumnType::Text, 8},
                      {"SALDO", ColumnType::Double, 8},
                      {"CODIGO", ColumnType::Integer, 4},
                      {"NOME", ColumnType::Text, 20}};
    wanted.tags[0].key = "CHAVE";
    {
        auto user = open("C:\\PESSOAS.DBF");
        EXPECT_FALSE(changeStructure("C:\\PESSOAS.DBF", wanted, {{"CODIGO", "CHAVE"}}));
    }
    ASSERT_TRUE(changeStructure("C:\\PESSOAS.DBF", wanted, {{"CODIGO", "CHAVE"}}));
    EXPECT_THAT(files::list("C:\\*.*"), testing::UnorderedElementsAre("PESSOAS.DBF", "PESSOAS.CDX"));
    auto table = open("C:\\PESSOAS.DBF");
    EXPECT_EQ(table->recordCount(), 3u);
    EXPECT_EQ(table->count(), 2u);
    ASSERT_TRUE(table->seek("B"));
    EXPECT_EQ(table->text("NASCIM"), "31/12/1990");
    EXPECT_EQ(table->number("SALDO"), -1.5);
    EXPECT_EQ(table->text("NOME"), "João");
    EXPECT_EQ(table->integer("CODIGO"), 0);
    table->close();

    // A value that finds no room stops the change, and everything is as it was.
    wanted.columns[2] = {"SALDO", ColumnType::Numeric, 5, 2};
    EXPECT_THROW((void)changeStructure("C:\\PESSOAS.DBF", wanted), TableError);
    EXPECT_THAT(files::list("C:\\*.*"), testing::UnorderedElementsAre("PESSOAS.DBF", "PESSOAS.CDX"));
    EXPECT_EQ(open("C:\\PESSOAS.DBF")->number("SALDO"), 1234567.89);
}

// A station dies at any moment of a change: the table is the old or the new one, and its index agrees with
// it.
TEST_F(TableFiles, AChangeOfStructureIsDoneOrNot) {
    createTable("C:\\PESSOAS.DBF", people(TableKind::Dbf));
    auto filled = open("C:\\PESSOAS.DBF", OpenMode::Exclusive);
    constexpr int records = 2000;
    for (int i = 0; i < records; ++i) add(*filled, QString::number(i), "Nome", i, {});
    filled->close();

    Structure narrow = people(TableKind::Dbf), wide = narrow;
    wide.columns.prepend({"NOVA", ColumnType::Text, 30});
    wide.tags[0].key = "CODIGO+NOVA";
    int changed = 0;
    for (int round = 0; round < 24; ++round) {
        bool wasWide = readStructure("C:\\PESSOAS.DBF").columns.size() == wide.columns.size();
        closeAllNow();
        pid_t station = start([&] { (void)changeStructure("C:\\PESSOAS.DBF", wasWide ? narrow : wide); });
        // Every twelfth one lives.
        if (round % 12 < 11) {
            usleep(useconds_t(round % 12) * 2500);
            kill(station, SIGKILL);
        }
        succeeded(station);

        auto table = open("C:\\PESSOAS.DBF");
        bool isWide = table->columnIndex("NOVA") >= 0;
        changed += isWide != wasWide;
        ASSERT_EQ(table->count(), quint32(records));
        ASSERT_TRUE(table->seek("1234"));
        ASSERT_EQ(table->number("SALDO"), 1234);
        ASSERT_EQ(table->structure().tags.value(0).key, isWide ? "CODIGO+NOVA" : "CODIGO");
    }
    EXPECT_GT(changed, 0);
}

TEST_F(TableFiles, MemosFollowTheirRecords) {
    Structure notes{
        "NOTAS", TableKind::Dbf, {}, {{"CODIGO", ColumnType::Text, 5}, {"TEXTO", ColumnType::Memo, 10}}, {}};
    createTable("C:\\NOTAS.DBF", notes);
    const QString longText = QString("Observação\r\n").repeated(50);
    auto table = open("C:\\NOTAS.DBF");
    for (const QString& text : {QString("curto"), longText, QString()}) {
        table->append();
        table->set("TEXTO", text);
        table->post();
    }
    table->first();
    ASSERT_TRUE(table->edit());
    table->set("TEXTO", "trocado");
    table->cancel();
    EXPECT_EQ(table->text("TEXTO"), "curto");
    copyTable(*table, "C:\\COPIA.DBF");
    table->close();

    notes.columns = {{"TEXTO", ColumnType::Text, 10}, {"CODIGO", ColumnType::Memo, 10}};
    ASSERT_TRUE(changeStructure("C:\\NOTAS.DBF", notes));
    table = open("C:\\NOTAS.DBF");
    table->goTo(2);
    EXPECT_EQ(table->text("TEXTO"), "Observação");
    table = open("C:\\COPIA.DBF");
    table->goTo(2);
    EXPECT_EQ(table->text("TEXTO"), longText);
    table->next();
    EXPECT_TRUE(table->isEmpty("TEXTO"));
}

TEST_F(TableFiles, DifferencesAreNamed) {
    Structure actual = people(TableKind::Dbf);
    actual.columns[1].length = 30;
    actual.columns[2].name = "DIVIDA";
    EXPECT_EQ(compareStructures(actual, people(TableKind::Dbf)),
              QStringList({"Coluna NOME C30 em vez de NOME C20", "Falta a coluna SALDO N10.2",
                           "Sobra a coluna DIVIDA N10.2"}));
}

}  // namespace
