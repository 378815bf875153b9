#include "platform/ui/record_fields.h"

#include <QTemporaryDir>

#include "platform/files/stored_path.h"
#include "platform/tables/table.h"
#include "platform/tables/table_files.h"
#include "platform/ui/form.h"

TEST(RecordFields, CarryColumnsToControlsAndBack) {
    const QTemporaryDir folder;
    files::useInstallation(folder.path());
    createTable("C:\\FICHA.DBF", {"FICHA",
                                  TableKind::Dbf,
                                  {},
                                  {{"NOME", ColumnType::Text, 20},
                                   {"NASC", ColumnType::Date, 8},
                                   {"LIMITE", ColumnType::Numeric, 10, 2},
                                   {"ATIVO", ColumnType::Text, 1},
                                   {"TIPO", ColumnType::Text, 1},
                                   {"UF", ColumnType::Text, 2}},
                                  {}});
    Table table("C:\\FICHA.DBF");
    ASSERT_TRUE(table.open());
    table.append();
    table.set("NOME", "JOSÉ");
    table.set("NASC", QDate(1980, 12, 31));
    table.set("LIMITE", 1234.5);
    table.set("ATIVO", "S");
    table.set("TIPO", "J");
    table.set("UF", "XX");
    table.post();

    LineEdit name(20), limit(12);
    MaskedEdit birth("!99/99/9999;1; ");
    QCheckBox active;
    RadioGroup kind("", {"Pessoa", "Empresa"});
    ChoiceBox state({"São Paulo", "Paraná"});
    RecordFields fields;
    fields.add(name, "NOME");
    fields.add(birth, "NASC");
    fields.add(limit, "LIMITE");
    fields.add(active, "ATIVO");
    fields.add(kind, "TIPO", {"F", "J"});
    fields.add(state, "UF", {"SP", "PR"});
    fields.show(table);
    EXPECT_EQ(name.text(), "JOSÉ");
    EXPECT_EQ(birth.text(), "31/12/1980");
    EXPECT_EQ(limit.text(), "1.234,50");
    EXPECT_TRUE(active.isChecked());
    EXPECT_EQ(kind.index(), 1);
    EXPECT_EQ(state.currentIndex(), -1);

    limit.setText("99,9");
    birth.setText("1/2/1990");
    active.setChecked(false);
    kind.setIndex(0);
    ASSERT_TRUE(table.edit());
    fields.store(table);
    table.post();
    EXPECT_EQ(table.text("NOME"), "JOSÉ");
    EXPECT_EQ(table.date("NASC"), QDate(1990, 2, 1));
    EXPECT_EQ(table.number("LIMITE"), 99.9);
    EXPECT_EQ(table.text("ATIVO"), "N");
    EXPECT_EQ(table.text("TIPO"), "F");
    EXPECT_EQ(table.text("UF"), "XX");  // a code that the list does not know is not lost
}
