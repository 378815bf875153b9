// The table engine against SQLite, side by side: a million customers in shared mode with locks, both sides
// safe from the death of the program after every single change. Prints the times and how many times quicker
// we are.
//
//   bench_tables [number of customers] [folder]
#include <unistd.h>

#include <QCoreApplication>
#include <QDir>
#include <QElapsedTimer>
#include <QFile>
#include <QTemporaryDir>
#include <cstdio>
#include <random>

#include "platform/files/stored_path.h"
#include "platform/tables/change_group.h"
#include "platform/tables/table.h"
#include "platform/tables/table_files.h"
#include "sqlite.h"

namespace {

const char* const givenNames[] = {"MARIA",     "JOSE",   "ANA",   "JOAO",  "ANTONIO",
                                  "FRANCISCA", "CARLOS", "PAULO", "PEDRO", "LUCAS"};
const char* const surnames[] = {"SILVA",    "SANTOS", "OLIVEIRA", "SOUZA", "RODRIGUES",
                                "FERREIRA", "ALVES",  "PEREIRA",  "LIMA",  "GOMES"};

// The same customers for both, their codes in no order.
struct Customers {
    explicit Customers(int count) : codes(count) {
        for (int i = 0; i < count; ++i) codes[i] = QStringLiteral("C%1").arg(i, 9, 10, QLatin1Char('0'));
        std::shuffle(codes.begin(), codes.end(), std::mt19937(1));
    }
    QString name(int i) const {
        return QStringLiteral("%1 %2 %3").arg(givenNames[i % 10], surnames[i / 10 % 10]).arg(i);
    }
    QString value(int i, const QString& column) const {
        if (column == u"CODIGOCLI") return codes[i];
        if (column == u"RAZSOCCLI") return name(i);
        if (column == u"CIDADECLI") return QStringLiteral("SAO PAULO");
        if (column == u"ESTADOCLI") return QStringLiteral("SP");
        if (column == u"CGCCLI") return QString::number(10000000000000 + i);
        return {};
    }
    std::vector<QString> codes;
};

const QStringList filled{"CODIGOCLI", "RAZSOCCLI", "CIDADECLI", "ESTADOCLI", "CGCCLI"};

template <class Work>
double seconds(Work work) {
    QElapsedTimer timer;
    timer.start();
    work();
    return double(timer.nsecsElapsed()) / 1e9;
}

template <class Ours, class Theirs>
void compare(const char* what, int times, Ours ours, Theirs theirs) {
    const double our = seconds(ours), their = seconds(theirs);
    std::printf("%-34s %9.2f us %9.2f us   %5.1f times as quick\n", what, our / times * 1e6,
                their / times * 1e6, their / our);
    std::fflush(stdout);
}

int megabytesInMemory() {
    QFile file(QStringLiteral("/proc/self/statm"));
    return file.open(QIODevice::ReadOnly) ? int(file.readAll().split(' ')[1].toLongLong() * 4096 / 1048576)
                                          : 0;
}

// An order's thirty writes in six tables, five new records in each, on the disk when they are done.
void compareOrders(Sqlite& sqlite) {
    constexpr int orders = 200, tableCount = 6, linesOfEach = 5;
    const Structure lines{"LINHAS",
                          TableKind::Dbf,
                          {},
                          {{"CHAVE", ColumnType::Text, 10}, {"TEXTO", ColumnType::Text, 400}},
                          {{"LINHAS", "CHAVE", {}}}};
    Table tables[tableCount];
    QByteArray inserts[tableCount];
    for (int i = 0; i < tableCount; ++i) {
        const QString name = QStringLiteral("LINHAS%1").arg(i);
        tables[i].setFile("C:\\" + name + ".DBF");
        createTable(tables[i].path(), lines);
        if (!tables[i].open()) std::exit(1);
        sqlite.run(("CREATE TABLE " + name + "(CHAVE TEXT PRIMARY KEY, TEXTO TEXT) WITHOUT ROWID").toUtf8());
        inserts[i] = ("INSERT INTO " + name + " VALUES(?,?)").toUtf8();
    }
    const QString text(100, u'x');
    const auto writeOrder = [&](int order, const auto& write) {
        for (int i = 0; i < tableCount * linesOfEach; ++i)
            write(i / linesOfEach, QString::number(1000000 + order * 100 + i));
    };
    compare(
        "save an order, safe on disk", orders,
        [&] {
            for (int order = 0; order < orders; ++order) {
                ChangeGroup group;
                writeOrder(order, [&](int table, const QString& key) {
                    tables[table].append();
                    tables[table].set("CHAVE", key);
                    tables[table].set("TEXTO", text);
                    tables[table].post();
                });
                group.commit();
            }
        },
        [&] {
            sqlite.run("PRAGMA synchronous=FULL");
            for (int order = 0; order < orders; ++order) {
                sqlite.run("BEGIN IMMEDIATE");
                writeOrder(order, [&](int table, const QString& key) {
                    sqlite.run(inserts[table], {key, text});
                });
                sqlite.run("COMMIT");
            }
            sqlite.run("PRAGMA synchronous=NORMAL");
        });
}

}  // namespace

int main(int argc, char** argv) {
    QCoreApplication application(argc, argv);
    const int count = argc > 1 ? atoi(argv[1]) : 1000000;
    QTemporaryDir folder((argc > 2 ? QString::fromLocal8Bit(argv[2]) : QDir::tempPath()) +
                         QStringLiteral("/bench"));
    files::useInstallation(folder.path());
    const Customers customers(count + count / 20);

    Structure structure = *Structure::expected(QStringLiteral("CONTACLI"));
    structure.tags = {{"CONTACLI", "CODIGOCLI", {}}, {"CONTACLI3", "RAZSOCCLI", {}}};
    QStringList definitions;
    for (const Column& column : structure.columns) {
        definitions += column.name + (column.type == ColumnType::Numeric ? QStringLiteral(" REAL")
                                                                         : QStringLiteral(" TEXT"));
    }
    const QByteArray insert = ("INSERT INTO CONTACLI(" + filled.join(',') + ") VALUES(?,?,?,?,?)").toUtf8();
    Sqlite sqlite(folder.filePath(QStringLiteral("customers.db")));
    sqlite.run(("CREATE TABLE CONTACLI(" + definitions.join(',') + ")").toUtf8());
    const auto insertCustomer = [&](int i) {
        QStringList values;
        for (const QString& column : filled) values += customers.value(i, column);
        sqlite.run(insert, values);
    };

    const QString path = QStringLiteral("C:\\CLIENTES.DBF");
    createTable(path, structure);
    Table table(path);
    const auto appendCustomer = [&](int i) {
        table.append();
        for (const QString& column : filled) table.set(column, customers.value(i, column));
        table.post();
    };
    std::printf("%d customers\n%-34s %12s %12s\n", count, "", "tables", "SQLite");
    if (!table.open(OpenMode::Exclusive)) return 1;
    compare(
        "fill", count,
        [&] {
            for (int i = 0; i < count; ++i) appendCustomer(i);
        },
        [&] {
            sqlite.run("BEGIN");
            for (int i = 0; i < count; ++i) insertCustomer(i);
            sqlite.run("COMMIT");
        });
    compare(
        "build two indexes", 1, [&] { table.reindex(); },
        [&] {
            sqlite.run("CREATE INDEX CODES ON CONTACLI(CODIGOCLI)");
            sqlite.run("CREATE INDEX NAMES ON CONTACLI(RAZSOCCLI)");
        });
    table.close();

    const int before = megabytesInMemory();
    const double opening = seconds([&] {
        if (!table.open()) std::exit(1);
    });
    std::printf("%-34s %9.2f ms, %d MB\n", "open", opening * 1000, megabytesInMemory() - before);

    std::mt19937 random(2);
    std::vector<QString> wanted;
    for (int i = 0; i < 200000; ++i) wanted.push_back(customers.codes[random() % count]);
    size_t letters = 0, theirLetters = 0;
    const auto lookUp = [&] {
        for (const QString& code : wanted)
            if (table.seek(code))
                letters += table.text("CODIGOCLI").size() + table.text("RAZSOCCLI").size() +
                           table.text("CIDADECLI").size() + table.text("ESTADOCLI").size() +
                           table.text("CGCCLI").size();
    };
    const auto theirLookUp = [&] {
        for (const QString& code : wanted)
            sqlite.run(
                "SELECT CODIGOCLI, RAZSOCCLI, CIDADECLI, ESTADOCLI, CGCCLI FROM CONTACLI WHERE CODIGOCLI=?",
                {code}, [&](sqlite3_stmt* row) {
                    for (int i = 0; i < 5; ++i) theirLetters += Sqlite::text(row, i).size();
                });
    };
    lookUp();
    theirLookUp();
    compare("look-up, five columns", int(wanted.size()), lookUp, theirLookUp);

    compare(
        "scan in key order, two columns", count,
        [&] {
            for (bool found = table.first(); found; found = table.next())
                letters += table.text("CODIGOCLI").size() + table.text("RAZSOCCLI").size();
        },
        [&] {
            sqlite.run("SELECT CODIGOCLI, RAZSOCCLI FROM CONTACLI ORDER BY CODIGOCLI", {},
                       [&](sqlite3_stmt* row) {
                           theirLetters += Sqlite::text(row, 0).size() + Sqlite::text(row, 1).size();
                       });
        });

    int found = 0, theirFound = 0;
    compare(
        "contains, without index", count,
        [&] {
            const auto cursor = table.newCursor();
            cursor->setTag({});
            cursor->setFilter("\"PEREIRA 77\" $ RAZSOCCLI");
            for (bool more = cursor->first(); more; more = cursor->next()) ++found;
        },
        [&] {
            sqlite.run("SELECT CODIGOCLI FROM CONTACLI WHERE instr(RAZSOCCLI, 'PEREIRA 77') > 0", {},
                       [&](sqlite3_stmt*) { ++theirFound; });
        });
    if (found != theirFound) std::printf("%d found, SQLite %d\n", found, theirFound);

    const int more = std::min(count / 20, 20000);
    compare(
        "append, two tags", more,
        [&] {
            for (int i = 0; i < more; ++i) appendCustomer(count + i);
        },
        [&] {
            for (int i = 0; i < more; ++i) insertCustomer(count + i);
        });
    compare(
        "append, a thousand at once", more,
        [&] {
            for (int i = 0; i < more;) {
                ChangeGroup group;
                do appendCustomer(count + i);
                while (++i % 1000 && i < more);
                group.commit();
            }
        },
        [&] {
            sqlite.run("PRAGMA synchronous=FULL");
            for (int i = 0; i < more;) {
                sqlite.run("BEGIN IMMEDIATE");
                do insertCustomer(count + i);
                while (++i % 1000 && i < more);
                sqlite.run("COMMIT");
            }
            sqlite.run("PRAGMA synchronous=NORMAL");
        });

    wanted.resize(20000);
    compare(
        "change one column", int(wanted.size()),
        [&] {
            for (const QString& code : wanted) {
                if (!table.seek(code) || !table.edit()) continue;
                table.set("TELEFOCLI", "11 5555-0000");
                table.post();
            }
        },
        [&] {
            for (const QString& code : wanted)
                sqlite.run("UPDATE CONTACLI SET TELEFOCLI='11 5555-0000' WHERE CODIGOCLI=?", {code});
        });
    wanted.resize(100);
    compare(
        "change one column, safe on disk", int(wanted.size()),
        [&] {
            for (const QString& code : wanted) {
                ChangeGroup group;
                if (!table.seek(code) || !table.edit()) continue;
                table.set("TELEFOCLI", "11 5555-1111");
                table.post();
                group.commit();
            }
        },
        [&] {
            sqlite.run("PRAGMA synchronous=FULL");
            for (const QString& code : wanted)
                sqlite.run("UPDATE CONTACLI SET TELEFOCLI='11 5555-1111' WHERE CODIGOCLI=?", {code});
            sqlite.run("PRAGMA synchronous=NORMAL");
        });
    compareOrders(sqlite);
    for (const int edits : {count / 100, count / 10}) {
        const double time = seconds([&] {
            ChangeGroup group;
            for (int i = 0; i < edits && table.goTo(1 + random() % count) && table.edit(); ++i) {
                table.set("TELEFOCLI", QString::number(edits + i));
                table.post();
            }
            group.commit();
        });
        std::printf("one group of %-6d changes, each  %9.2f us\n", edits, time / edits * 1e6);
    }

    if (!table.open(OpenMode::Exclusive)) return 1;
    compare(
        "rebuild the indexes", 1, [&] { table.reindex(); }, [&] { sqlite.run("REINDEX"); });
    std::printf("%zu letters, SQLite %zu\n", letters, theirLetters);
}
