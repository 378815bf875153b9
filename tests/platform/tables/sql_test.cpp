#include "platform/tables/sql.h"

#include <QTemporaryDir>

#include "platform/files/stored_path.h"
#include "platform/tables/table.h"
#include "platform/tables/table_files.h"

namespace {

const QString folder = "C:\\EMPRESA\\";

class Sql : public testing::Test {
  protected:
    Sql() {
        files::useInstallation(m_folder.path());
        QDir().mkpath(files::hostPath(folder));
    }

    static SqlResult run(const QString& statement, const QVariantList& values = {}) {
        return runSql(folder, statement, values);
    }

    static std::unique_ptr<Table> open(const QString& name) {
        auto table = std::make_unique<Table>(folder + name);
        EXPECT_TRUE(table->open());
        return table;
    }

    // Notes of two tables, as the suite's own statements meet them.
    static void makeOrders() {
        for (const char* name : {"FATURPED", "FATURHPE"})
            createTable(folder + name + ".DBF", *Structure::expected(name));
        auto add = [](const char* file, int number, const QString& customer, const QString& state,
                      QDate date) {
            run(QStringLiteral("INSERT INTO %1 ( NUMEROPED, NUMNFPED, CODCLIPED, SITUAPED, DATCONTPED ) "
                               "VALUES( ?, ?, ?, ?, ? )")
                    .arg(file),
                {number, number + 100, customer, state, date});
        };
        add("FATURPED", 1, "ÁGUA", "F", QDate(2024, 2, 10));
        add("FATURPED", 2, "D'AGUA", "N", QDate(2024, 2, 5));
        add("FATURPED", 3, "D'AGUA", "", QDate());
        add("FATURHPE", 4, "ZZ", "F", QDate(2024, 2, 1));
        add("FATURHPE", 5, "ZZ", "F", QDate(2024, 3, 1));
    }

    QTemporaryDir m_folder;
};

TEST_F(Sql, QueriesJoinTablesAndCompareDates) {
    makeOrders();
    SqlResult result =
        run("SELECT NUMNFPED, DATCONTPED FROM FATURPED WHERE ( SITUAPED <> 'N' ) AND "
            "( DATCONTPED >= CONVERT( '01/02/2024', SQL_DATE ) AND DATCONTPED <= CONVERT( '29/02/2024', "
            "SQL_DATE ) ) "
            "UNION ALL SELECT NUMNFPED, DATCONTPED FROM FATURHPE WHERE ( SITUAPED <> 'N' ) AND "
            "( DATCONTPED >= CONVERT( '01/02/2024', SQL_DATE ) AND DATCONTPED <= CONVERT( '29/02/2024', "
            "SQL_DATE ) ) "
            "ORDER BY DATCONTPED");
    EXPECT_EQ(result.columns, QStringList({"NUMNFPED", "DATCONTPED"}));
    ASSERT_EQ(result.rows.size(), 2u);
    EXPECT_EQ(result.rows[0], QVariantList({104, QDate(2024, 2, 1)}));
    EXPECT_EQ(result.rows[1], QVariantList({101, QDate(2024, 2, 10)}));

    auto count = [](const char* condition) {
        return run(QStringLiteral("select count(*) from faturped.dbf where %1").arg(condition))
            .rows[0][0]
            .toInt();
    };
    EXPECT_EQ(count("CODCLIPED = 'D''AGUA   '"), 2);
    EXPECT_EQ(count("CODCLIPED > 'Z'"), 1);  // accented letters follow the plain ones
    EXPECT_EQ(count("SITUAPED = ''"), 1);
    EXPECT_EQ(count("DATCONTPED IS NULL"), 1);
    EXPECT_EQ(count("rowid = 2"), 1);
    EXPECT_EQ(count("rowid = 4"), 0);
}

TEST_F(Sql, TagsFindWhatTheConditionsAsk) {
    createTable(folder + "FATURPED.DBF", *Structure::expected("FATURPED"));
    auto table = open("FATURPED.DBF");
    for (int i = 0; i < 300; ++i) {
        table->append();
        table->set("CODCLIPED", QString(QChar('A' + i % 3)));
        table->set("EMITENFPED", i % 2 ? "S" : "N");
        table->set("NUMEROPED", 300 - i);
        table->post();
    }
    auto count = [](const char* condition) {
        return run(QStringLiteral("SELECT COUNT(*) FROM FATURPED WHERE %1").arg(condition))
            .rows[0][0]
            .toInt();
    };
    EXPECT_EQ(count("NUMEROPED = 7"), 1);
    EXPECT_EQ(count("NUMEROPED IN ( 7, 8, 999 )"), 2);
    EXPECT_EQ(count("NUMEROPED = '7'"), 1);
    EXPECT_EQ(count("CODCLIPED = 'B '"), 100);
    EXPECT_EQ(count("CODCLIPED = 'b'"), 0);
    EXPECT_EQ(count("CODCLIPED = 'b' COLLATE NOCASE"), 100);
    EXPECT_EQ(count("EMITENFPED = 'S' AND CODCLIPED = 'B'"), 50);
    EXPECT_EQ(count("EMITENFPED = 'S' AND CODCLIPED = 'B' AND NUMEROPED = 299"), 1);
    EXPECT_EQ(count("CODCLIPED = 5"), 0);
    EXPECT_EQ(run("UPDATE FATURPED SET CODCLIPED = 'B' WHERE CODCLIPED = 'A'").affected, 100);
    EXPECT_EQ(run("DELETE FROM FATURPED WHERE CODCLIPED = 'B'").affected, 200);
    EXPECT_EQ(table->count(), 100u);

    // Days of work, given up at the third question.
    int questions = 0;
    EXPECT_THROW(
        runSql(folder, "SELECT COUNT(*) FROM FATURPED a, FATURPED b, FATURPED c, FATURPED d, FATURPED e", {},
               {}, [&] { return ++questions == 3; }),
        TableError);
}

TEST_F(Sql, ChangesCountTheRecordsTouched) {
    makeOrders();
    EXPECT_EQ(run("UPDATE FATURPED SET NUMNFPED = 0 WHERE NUMNFPED <> 0").affected, 3);
    EXPECT_EQ(run("UPDATE FATURPED SET NUMNFPED = 0 WHERE NUMNFPED <> 0").affected, 0);
    EXPECT_EQ(run("UPDATE FATURPED SET DATCONTPED = '01/03/2024' WHERE CODCLIPED = 'ÁGUA'").affected, 1);
    EXPECT_EQ(run("DELETE FROM FATURPED WHERE CODCLIPED = ?", {"D'AGUA"}).affected, 2);
    EXPECT_EQ(run("INSERT INTO FATURPED SELECT * FROM FATURPED").affected, 1);
    EXPECT_EQ(run("DELETE FROM FATURPED WHERE rowid > 3").affected, 1);
    auto table = open("FATURPED.DBF");
    EXPECT_EQ(table->count(), 1u);
    EXPECT_EQ(table->date("DATCONTPED"), QDate(2024, 3, 1));
    EXPECT_EQ(table->text("CODCLIPED"), "ÁGUA");
}

TEST_F(Sql, RecordsOfOtherStationsAreRefusedAndNothingChanges) {
    makeOrders();
    auto table = open("FATURPED.DBF");
    table->last();
    ASSERT_TRUE(table->edit());
    EXPECT_THROW(run("UPDATE FATURPED SET NUMNFPED = 7"), TableError);
    table->cancel();
    table->first();
    EXPECT_EQ(table->integer("NUMNFPED"), 101);
}

TEST_F(Sql, TablesAreCreatedAlteredAndDropped) {
    run("CREATE TABLE FATURCAR ( CODIGOCAR CHAR(10), NOMECAR CHAR(40), FATOR DOUBLE, ULTIMO INTEGER, DATAINC "
        "DATE )");
    run("INSERT INTO FATURCAR VALUES ( 'A1', 'Gerente de Operações', 12.75, 7, '2024-02-29' )");
    run("ALTER TABLE FATURCAR ADD COLUMN DEPTOCAR CHAR(40) ALTER COLUMN NOMECAR TITULOCAR CHAR(7) DROP "
        "ULTIMO "
        "ALTER COLUMN FATOR FATOR NUMERIC(12, 2)");
    SqlResult result = run("SELECT * FROM FATURCAR");
    EXPECT_EQ(result.columns, QStringList({"CODIGOCAR", "TITULOCAR", "FATOR", "DATAINC", "DEPTOCAR"}));
    EXPECT_EQ(result.rows.at(0), QVariantList({"A1", "Gerente", 12.75, QDate(2024, 2, 29), ""}));
    EXPECT_TRUE(tableExists(folder + "FATURCAR.ADT"));

    run("DROP TABLE FATURCAR");
    EXPECT_FALSE(tableExists(folder + "FATURCAR.ADT"));
    run("DROP TABLE IF EXISTS FATURCAR");
    runSql(folder, "CREATE TABLE NOVA ( A CHAR(1), B NUMERIC(5, 2) )", {}, TableKind::Dbf);
    EXPECT_TRUE(tableExists(folder + "NOVA.DBF"));
}

TEST_F(Sql, FaultyStatementsAreErrorsWithAText) {
    makeOrders();
    for (const char* statement :
         {"",
          "  -- nada",
          "SELECT",
          "SELECT * FROM NADA",
          "SELECT XYZ FROM FATURPED",
          "SELECT \"texto\" FROM FATURPED",
          "SELECT * FROM FATURPED; DELETE FROM FATURPED",
          "DELETE FROM FATURPED WHERE CODCLIPED = ?",
          "DELETE FROM 'aberto",
          "UPDATE FATURPED SET NUMNFPED = 'abc'",
          "UPDATE FATURPED SET NUMNFPED = 99999999999",
          "DROP TABLE NADA",
          "ATTACH '/tmp/x.db' AS x",
          "PRAGMA user_version = 1",
          "CREATE TABLE FATURPED ( A CHAR(1) )",
          "CREATE TABLE X ( A CHAR(1), A DATE )",
          "CREATE TABLE X ( A BLOB )",
          "CREATE TABLE X ( A CHAR(99999999999) )",
          "CREATE TABLE \"..\\X\" ( A CHAR(1) )",
          "CREATE INDEX I ON FATURPED ( NUMNFPED )",
          "ALTER TABLE FATURPED DROP NADA",
          "ALTER TABLE FATURPED ADD COLUMN NUMNFPED DATE",
          "ALTER TABLE FATURPED ADD COLUMN X CHAR",
          "WITH RECURSIVE n AS ( SELECT 1 UNION ALL SELECT 1 FROM n ) SELECT * FROM n"}) {
        try {
            run(statement);
            ADD_FAILURE() << statement;
        } catch (const TableError& error) {
            EXPECT_FALSE(error.text().isEmpty()) << statement;
        }
    }
    EXPECT_EQ(open("FATURPED.DBF")->count(), 3u);
}

}  // namespace
