// Tables go to other programs and come back.
#include "platform/tables/table_files.h"

#include "platform/tables/table_fixture.h"

#include <QProcess>

namespace {

class ExchangeTest : public TableFixture {
  protected:
    // What the program prints when it is run in the folder of the tables.
    QString run(const QString& program, const QStringList& arguments) {
        QProcess process;
        process.setWorkingDirectory(files::hostPath("C:\\"));
        process.start(program, arguments);
        EXPECT_TRUE(process.waitForFinished(60000));
        EXPECT_EQ(process.exitCode(), 0) << process.readAllStandardError().toStdString();
        return QString::fromUtf8(process.readAllStandardOutput());
    }
    QString python(const QString& script) { return run("/usr/bin/python3", {"-c", script}); }
    QString perl(const QString& script) { return run("perl", {"-MXBase", "-CO", "-e", script}); }
};

const Structure goods{"TROCA",
                      TableKind::Dbf,
                      {},
                      {{"CODIGO", ColumnType::Text, 10},
                       {"NOME", ColumnType::Text, 200},
                       {"PRECO", ColumnType::Numeric, 9, 2},
                       {"DIA", ColumnType::Date, 8},
                       {"ATIVO", ColumnType::Logical, 1},
                       {"TEXTO", ColumnType::Memo, 10}},
                      {{"TROCA", "CODIGO", {}}, {"PRECOS", "PRECO", {}}}};

TEST_F(ExchangeTest, OtherProgramsReadOurTables) {
    createTable("C:\\TROCA.DBF", goods);
    Table table("C:\\TROCA.DBF");
    ASSERT_TRUE(table.open());
    for (int i = 0; i < 500; ++i) {
        table.append();
        table.set("CODIGO", QString("P%1").arg(i * 7919 % 500, 4, 10, QChar('0')));
        table.set("NOME",
                  i == 3 ? QString("PÃO FRANCÊS ").repeated(25).left(200) : QString("ITEM %1").arg(i));
        table.set("PRECO", i - 250.25);
        table.set("DIA", QDate(2024, 1, 1).addDays(i));
        table.set("ATIVO", i % 2 == 0);
        if (i % 100 == 3) table.set("TEXTO", QString("Observação nº %1\n").arg(i).repeated(20));
        table.post();
    }
    table.goTo(10);
    ASSERT_TRUE(table.remove());
    table.close();

    EXPECT_EQ(python("import dbf\n"
                     "t = dbf.Table('TROCA.DBF'); t.open()\n"
                     "r = t[3]\n"
                     "print(len(t), r.codigo.strip(), r.nome.strip()[:11], len(r.nome), r.preco, r.dia, "
                     "r.ativo, len(r.texto),\n"
                     "      r.texto[:10], dbf.is_deleted(t[9]))\n"),
              "500 P0257 PÃO FRANCÊS 200 -247.25 2024-01-04 False 320 Observação True\n");
    // In the order of our index, from a key on.
    EXPECT_EQ(perl("$t = new XBase 'TROCA.DBF' or die XBase->errstr;"
                   "$c = $t->prepare_select_with_index(['TROCA.CDX', 'TROCA'], 'CODIGO') or die $t->errstr;"
                   "$c->find_eq('P0123') or die $t->errstr; $n = 0; $last = '';"
                   "while (@r = $c->fetch()) { die 'order' if $r[0] lt $last; $last = $r[0]; $n++ }"
                   "print \"$n $last\\n\";"),
              "376 P0499\n");
    EXPECT_EQ(perl("$t = new XBase 'TROCA.DBF' or die XBase->errstr;"
                   "$c = $t->prepare_select_with_index(['TROCA.CDX', 'PRECOS'], 'PRECO') or die $t->errstr;"
                   "$n = 0; $last = -999;"
                   "while (@r = $c->fetch()) { die 'order' if $r[0] < $last; $last = $r[0]; $n++ }"
                   "print \"$n $last\\n\";"),
              "499 248.75\n");
}

TEST_F(ExchangeTest, WeReadTheTablesOfOthers) {
    python(
        "import dbf, datetime\n"
        "t = dbf.Table('TROCA.DBF', 'codigo C(10); nome C(20); preco N(9,2); dia D; ativo L; texto M',\n"
        "              dbf_type='vfp', codepage='cp850'); t.open(dbf.READ_WRITE)\n"
        "for i in range(50):\n"
        "    t.append(('P%03d' % (i * 7 % 50), 'AÇÚCAR %d' % i, i / 4, datetime.date(2020, 2, 29), i % 2 == "
        "1, 'memo ção %d' % i))\n"
        "dbf.delete(t[4]); t.close()\n");
    Table table("C:\\TROCA.DBF");
    ASSERT_TRUE(table.open());
    EXPECT_EQ(table.count(), 49U);
    ASSERT_TRUE(table.locate({"CODIGO"}, {"P021"}));
    EXPECT_EQ(table.text("NOME"), "AÇÚCAR 3");
    EXPECT_EQ(table.number("PRECO"), 0.75);
    EXPECT_EQ(table.date("DIA"), QDate(2020, 2, 29));
    EXPECT_TRUE(table.logical("ATIVO"));
    EXPECT_EQ(table.text("TEXTO"), "memo ção 3");

    // A tag of ours misses what others write; the next opening notices and builds it anew.
    ASSERT_TRUE(table.open(OpenMode::Exclusive));
    table.createTag({"TROCA", "CODIGO", {}});
    table.close();
    perl(
        "$t = new XBase 'TROCA.DBF' or die XBase->errstr; $t->set_record(50, 'P0005', 'NOVO') or die "
        "$t->errstr; $t->close;");
    ASSERT_TRUE(table.open());
    EXPECT_TRUE(table.seek("P0005"));
    EXPECT_EQ(table.text("NOME"), "NOVO");
    EXPECT_EQ(table.count(), 50U);
}

// An ADT table as its own program writes it, byte by byte.
TEST_F(ExchangeTest, WeReadAdtTablesAsTheyAreWritten) {
    QByteArray file(400 + 3 * 200, '\0');
    const auto put = [&](int offset, const QByteArray& bytes) { file.replace(offset, bytes.size(), bytes); };
    put(0, QByteArray("Advantage Table", 16));
    put(20, QByteArray("\x01\0\0\0\x02\0\0\0\0\0\0\0\xE8\x03\0\0\x1B\0\0\0", 20));
    put(88, "\x10");
    put(356, QByteArray("\x04\0\x03\0", 4));
    const auto column = [&](int number, const char* name, char type, char offset, char length) {
        put(400 + number * 200, name);
        put(400 + number * 200 + 129,
            QByteArray(std::array{type, '\0', offset, '\0', '\0', '\0', length}.data(), 7));
    };
    column(0, "CODIGO", 4, 5, 10);
    column(1, "VALOR", 10, 15, 8);
    column(2, "DIA", 3, 23, 4);
    const double value = -1.5;
    file += QByteArray("\x04\0\0\0\0", 5) + QByteArray("ABC       ") +
            QByteArray(reinterpret_cast<const char*>(&value), 8) + QByteArray("\x6D\x88\x25\0", 4);
    file += QByteArray("\x04\0\0\0\0", 5) + QByteArray(22, '\0');
    QFile host(files::hostPath("C:\\TROCA.ADT"));
    ASSERT_TRUE(host.open(QIODevice::WriteOnly));
    host.write(file);
    host.close();

    QFile foreignIndex(files::hostPath("C:\\TROCA.ADI"));
    ASSERT_TRUE(foreignIndex.open(QIODevice::WriteOnly) && foreignIndex.resize(4096));

    Table table("C:\\TROCA.ADT");
    ASSERT_TRUE(table.open() && table.open());
    ASSERT_TRUE(host.open(QIODevice::ReadOnly));
    EXPECT_EQ(host.readAll(), file) << "reading leaves it as it is";
    EXPECT_EQ(table.recordCount(), 2U);
    EXPECT_EQ(table.text("CODIGO"), "ABC");
    EXPECT_EQ(table.number("VALOR"), -1.5);
    EXPECT_EQ(table.date("DIA").toJulianDay(), 0x25886D);
    ASSERT_TRUE(table.next());
    EXPECT_EQ(table.text("CODIGO"), "");
    EXPECT_TRUE(table.isEmpty("DIA"));
}

}  // namespace
