#include "platform/tables/structure.h"

#include "platform/tables/engine/expressions.h"
#include "platform/tables/table_error.h"
#include "platform/tables/table_files.h"

namespace {

TEST(Structures, EverySchemaFileIsSoundAndItsKeysFitTheColumns) {
    QDir schema(":/schema");
    EXPECT_GT(schema.count(), 150u);
    for (const QString& file : schema.entryList()) {
        const Structure* structure = Structure::expected(file.section('.', 0, 0));
        ASSERT_TRUE(structure) << qPrintable(file);
        EXPECT_EQ(structure->name + ".txt", file);
        EXPECT_EQ(Structure::parse(structure->toText()).columns, structure->columns);
        for (const Column& column : structure->columns)
            EXPECT_LE(column.name.size(), 10) << qPrintable(column.name);
        for (const Tag& tag : structure->tags)
            EXPECT_LE(KeyExpression(tag.key.toStdString(), layoutOf(*structure, CharacterSet::Oem)).width(),
                      240)
                << qPrintable(tag.name);
    }
}

TEST(Structures, AreFoundByFileNameAndMonth) {
    EXPECT_EQ(Structure::expected("contacli.dbf"), Structure::expected("CONTACLI"));
    EXPECT_EQ(Structure::expected("CONTACLI")->description, "Cadastro de Clientes");
    EXPECT_EQ(Structure::expected("LIVRON07.DBF")->tags[0].name, "LIVRON07");
    EXPECT_EQ(Structure::expected("CONTBL12")->columns, Structure::expected("CONTBLXX")->columns);
    for (const char* name : {"CONTBL13", "LIVRON00", "NADA", "", "../schema/CONTACLI"})
        EXPECT_FALSE(Structure::expected(name)) << name;
}

TEST(Structures, FaultyLinesAreNamed) {
    for (const char* line : {"CODIGO", "CODIGO C", "CODIGO X3", "DATA D8", "NOME C10", "tag CONTA", "number",
                             "nunber 3", "columns of NADA"}) {
        try {
            Structure::parse(QString("TESTE.DBF Teste\nNOME C5\n%1\n").arg(line));
            ADD_FAILURE() << line;
        } catch (const TableError& error) {
            EXPECT_THAT(error.what(), testing::HasSubstr("linha 3")) << line;
        }
    }
}

}  // namespace
