#include "platform/tables/table.h"

#include "platform/tables/table_fixture.h"
#include "support/full_disk.h"

namespace {

class TableTest : public TableFixture {};

const QList<Column> dbfColumns{{"CODIGO", ColumnType::Text, 10},     {"NOME", ColumnType::Text, 300},
                               {"VALOR", ColumnType::Numeric, 8, 2}, {"DATA", ColumnType::Date, 8},
                               {"ATIVO", ColumnType::Logical, 1},    {"QUANT", ColumnType::Integer, 4},
                               {"PESO", ColumnType::Double, 8}};

TEST_F(TableTest, KeepsValuesOfEveryType) {
    for (const QString name : {"TIPOS.DBF", "TIPOS.ADT"}) {
        Table table;
        make(table, name, dbfColumns);
        EXPECT_TRUE(table.atEnd());
        table.append();
        table.set("CODIGO", "AÇÃO");
        table.set("nome", QString(299, 'x') + "ÿ cut");
        table.set("VALOR", -12.345);
        table.set("DATA", QDate(2024, 2, 29));
        table.set("ATIVO", true);
        table.set("QUANT", -7);
        table.set("PESO", 0.1);
        table.post();
        table.append();
        table.post();

        ASSERT_TRUE(table.first());
        EXPECT_EQ(table.text("CODIGO"), "AÇÃO");
        EXPECT_EQ(table.rawText("CODIGO"), "AÇÃO      ");
        EXPECT_EQ(table.text("NOME"), QString(299, 'x') + "ÿ");
        EXPECT_DOUBLE_EQ(table.number("VALOR"), name.endsWith("ADT") ? -12.345 : -12.35);
        EXPECT_EQ(table.date("DATA"), QDate(2024, 2, 29));
        EXPECT_EQ(table.text("DATA"), "29/02/2024");
        EXPECT_TRUE(table.logical("ATIVO"));
        EXPECT_EQ(table.integer("QUANT"), -7);
        EXPECT_EQ(table.number("PESO"), 0.1);

        ASSERT_TRUE(table.next());
        for (int i = 0; i < table.columns().size(); ++i) {
            EXPECT_TRUE(table.isEmpty(i) || table.columns()[i].type == ColumnType::Float) << i;
            EXPECT_EQ(table.number(i), 0);
            EXPECT_EQ(table.text("CODIGO"), "");
        }
        EXPECT_FALSE(table.next());
        EXPECT_TRUE(table.atEnd());
        EXPECT_EQ(table.text("CODIGO"), "");
    }
}

TEST_F(TableTest, RefusesNumbersThatDoNotFit) {
    Table table;
    make(table, "NUMEROS.DBF", dbfColumns);
    table.append();
    table.set("VALOR", 99999.99);
    EXPECT_THROW(table.set("VALOR", 123456.0), TableError);
    EXPECT_THROW(table.set("QUANT", 3e9), TableError);
    EXPECT_THROW(table.set("VALOR", "12x"), TableError);
    EXPECT_THROW(table.set("FALTA", 1), TableError);
    EXPECT_EQ(table.number("VALOR"), 99999.99);
    table.set("VALOR", "1,5");
    EXPECT_EQ(table.text("VALOR"), "1.50");
    for (const auto& [value, stored] :
         {std::pair{1.005, "1.01"}, {-2.675, "-2.68"}, {0.125, "0.13"}, {0.994999, "0.99"}}) {
        table.set("VALOR", value);
        EXPECT_EQ(table.text("VALOR"), stored);
    }
}

TEST_F(TableTest, AChangeThatCannotBeWrittenIsPutAway) {
    Table table;
    make(table, "CHEIO.DBF", dbfColumns);
    for (const char* code : {"A", "B"}) {
        table.append();
        table.set("CODIGO", code);
        {
            const FullDisk disk;
            EXPECT_THROW(table.post(), TableError);
        }
        EXPECT_FALSE(table.isEditing());
        table.append();
        table.set("CODIGO", code);
        table.post();
    }
    EXPECT_EQ(table.count(), 2);
    ASSERT_TRUE(table.edit());
    table.set("CODIGO", "C");
    {
        const FullDisk disk;
        EXPECT_THROW(table.post(), TableError);
    }
    EXPECT_EQ(table.text("CODIGO"), "B");
    EXPECT_TRUE(table.edit());
}

TEST_F(TableTest, DeletedRecordsAreHiddenUntilTheyAreAskedFor) {
    for (const QString name : {"SAIDA.DBF", "SAIDA.ADT"}) {
        Table table;
        make(table, name, dbfColumns);
        for (int i = 1; i <= 3; ++i) {
            table.append();
            table.set("QUANT", i);
            table.post();
        }
        table.goTo(2);
        ASSERT_TRUE(table.remove());
        // A DBF cursor stays on the deleted record.
        EXPECT_EQ(table.integer("QUANT"), name.endsWith("ADT") ? 3 : 2);
        table.first();
        EXPECT_TRUE(table.next());
        EXPECT_EQ(table.integer("QUANT"), 3);
        EXPECT_TRUE(table.prior());
        EXPECT_FALSE(table.prior());
        EXPECT_TRUE(table.atBegin());
        EXPECT_EQ(table.integer("QUANT"), 1);
        DeletedRecordsVisible visible;
        EXPECT_EQ(table.count(), 3U);
        table.goTo(2);
        EXPECT_TRUE(table.isDeleted());
        EXPECT_TRUE(table.recall());
        EXPECT_FALSE(table.isDeleted());
    }
}

TEST_F(TableTest, ARecordInEditIsTakenForOthers) {
    Table table, other("C:\\USO.DBF");
    make(table, "USO.DBF", dbfColumns);
    table.append();
    table.post();
    ASSERT_TRUE(other.open());
    ASSERT_TRUE(table.edit());
    EXPECT_FALSE(other.edit());
    table.set("QUANT", 5);
    table.post();
    EXPECT_EQ(other.integer("QUANT"), 5);
    EXPECT_TRUE(other.edit());
    other.cancel();

    EXPECT_FALSE(other.open(OpenMode::Exclusive));
    EXPECT_EQ(other.refusal(), TableError::InUse);
    table.close();
    EXPECT_TRUE(other.open(OpenMode::Exclusive));
    EXPECT_FALSE(table.open());
}

TEST_F(TableTest, APendingChangeIsWrittenBeforeTheCursorMoves) {
    Table table;
    make(table, "MUDA.DBF", dbfColumns);
    table.append();
    table.set("QUANT", 1);
    table.append();
    table.set("QUANT", 2);
    table.first();
    EXPECT_EQ(table.integer("QUANT"), 1);
    EXPECT_EQ(table.recordCount(), 2U);
    table.append();
    EXPECT_TRUE(table.last());
    EXPECT_EQ(table.integer("QUANT"), 2);
    EXPECT_EQ(table.recordCount(), 2U);
    ASSERT_TRUE(table.edit());
    table.set("QUANT", 3);
    ASSERT_TRUE(table.remove());
    EXPECT_EQ(table.integer("QUANT"), 2);
    EXPECT_FALSE(table.isEditing());
    {
        Position position(table);
        table.setFilter("QUANT = 1");
        table.first();
    }
    EXPECT_EQ(table.recordNumber(), 2U);
    EXPECT_EQ(table.filter(), "");
}

TEST_F(TableTest, FiltersAndLocatesByValue) {
    Table table;
    make(table, "FILTRO.DBF", dbfColumns);
    for (int i = 1; i <= 100; ++i) {
        table.append();
        table.set("CODIGO", QString::number(i % 10));
        table.set("NOME", i % 2 ? "D'ÁGUA \"X\"" : "PÃO");
        table.set("DATA", QDate(2020, 1, 1).addDays(i));
        table.set("VALOR", i);
        table.post();
    }
    table.setFilter("NOME = " + Cursor::quoted(QStringLiteral("D'ÁGUA \"X\"")) + " AND VALOR > 90");
    EXPECT_EQ(table.count(), 5U);
    EXPECT_TRUE(table.first());
    EXPECT_EQ(table.number("VALOR"), 91);
    EXPECT_TRUE(table.locate({"CODIGO", "DATA"}, {"5", QDate(2020, 1, 1).addDays(95)}));
    EXPECT_EQ(table.number("VALOR"), 95);
    EXPECT_FALSE(table.locate({"VALOR"}, {2}));
    EXPECT_EQ(table.number("VALOR"), 95);
    EXPECT_THROW(table.setFilter("NOME = "), TableError);
}

}  // namespace
