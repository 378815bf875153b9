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
#include <deque>
#include <random>

#include "platform/files/stored_path.h"
#include "platform/tables/change_group.h"
#include "platform/tables/record_batch.h"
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

// Enough that SQLite also has to bring its log home within each round.
constexpr int commitRounds = 4, commits = 500;

const QStringList filled{"CODIGOCLI", "RAZSOCCLI", "CIDADECLI", "ESTADOCLI", "CGCCLI"};

template <class Work>
double seconds(Work work) {
    QElapsedTimer timer;
    timer.start();
    work();
    return double(timer.nsecsElapsed()) / 1e9;
}

// Each does its work `times` times a round. They take turns, and the quickest round of each counts: what else
// runs on the machine would decide otherwise.
template <class Ours, class Theirs>
void compare(const char* what, int rounds, int times, Ours ours, Theirs theirs) {
    double our = 1e9, their = 1e9;
    for (int round = 0; round < rounds; ++round) {
        our = std::min(our, seconds([&] { ours(round * times); }));
        their = std::min(their, seconds([&] { theirs(round * times); }));
    }
    std::printf("%-34s %9.2f us %9.2f us   %5.1f times as quick\n", what, our / times * 1e6,
                their / times * 1e6, their / our);
    std::fflush(stdout);
}

// A round in which each time has its number.
template <class Work>
auto repeated(int times, Work work) {
    return [=](int first) {
        for (int i = first; i < first + times; ++i) work(i);
    };
}

int megabytesInMemory() {
    QFile file(QStringLiteral("/proc/self/statm"));
    return file.open(QIODevice::ReadOnly) ? int(file.readAll().split(' ')[1].toLongLong() * 4096 / 1048576)
                                          : 0;
}

// An order's thirty writes in six tables, five new records in each, on the disk when they are done. As the program
// does it, those of each table go together.
void compareOrders(Sqlite& sqlite) {
    constexpr int tableCount = 6, linesOfEach = 5;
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
    sqlite.run("PRAGMA synchronous=FULL");
    compare("save an order, safe on disk", commitRounds, commits,
            repeated(commits,
                     [&](int order) {
                         ChangeGroup group;
                         std::deque<RecordBatch> batches(std::begin(tables), std::end(tables));
                         writeOrder(order, [&](int table, const QString& key) {
                             tables[table].append();
                             tables[table].set("CHAVE", key);
                             tables[table].set("TEXTO", text);
                             batches[size_t(table)].take();
                         });
                         for (RecordBatch& batch : batches) batch.write();
                         group.commit();
                     }),
            repeated(commits, [&](int order) {
                sqlite.run("BEGIN IMMEDIATE");
                writeOrder(order, [&](int table, const QString& key) {
                    sqlite.run(inserts[table], {key, text});
                });
                sqlite.run("COMMIT");
            }));
    sqlite.run("PRAGMA synchronous=NORMAL");
}

}  // namespace

int main(int argc, char** argv) {
    QCoreApplication application(argc, argv);
    const int count = argc > 1 ? atoi(argv[1]) : 1000000;
    QTemporaryDir folder((argc > 2 ? QString::fromLocal8Bit(argv[2]) : QDir::tempPath()) +
                         QStringLiteral("/bench"));
    files::useInstallation(folder.path());
    constexpr int atOnce = 1000, rounds = 20;
    const Customers customers(count + rounds * atOnce);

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
    const auto beginCustomer = [&](int i) {
        table.append();
        for (const QString& column : filled) table.set(column, customers.value(i, column));
    };
    const auto appendCustomer = [&](int i) {
        beginCustomer(i);
        table.post();
    };
    std::printf("%d customers\n%-34s %12s %12s\n", count, "", "tables", "SQLite");
    if (!table.open(OpenMode::Exclusive)) return 1;
    compare(
        "fill", 1, count,
        [&](int) {
            for (int i = 0; i < count; ++i) appendCustomer(i);
        },
        [&](int) {
            sqlite.run("BEGIN");
            for (int i = 0; i < count; ++i) insertCustomer(i);
            sqlite.run("COMMIT");
        });
    compare(
        "build two indexes", 1, 1, [&](int) { table.reindex(); },
        [&](int) {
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
    const auto lookUp = [&](int) {
        for (const QString& code : wanted)
            if (table.seek(code))
                letters += table.text("CODIGOCLI").size() + table.text("RAZSOCCLI").size() +
                           table.text("CIDADECLI").size() + table.text("ESTADOCLI").size() +
                           table.text("CGCCLI").size();
    };
    const auto theirLookUp = [&](int) {
        for (const QString& code : wanted)
            sqlite.run(
                "SELECT CODIGOCLI, RAZSOCCLI, CIDADECLI, ESTADOCLI, CGCCLI FROM CONTACLI WHERE CODIGOCLI=?",
                {code}, [&](sqlite3_stmt* row) {
                    for (int i = 0; i < 5; ++i) theirLetters += Sqlite::text(row, i).size();
                });
    };
    constexpr int readings = 6;  // the first one brings everything into memory
    compare("look-up, five columns", readings, int(wanted.size()), lookUp, theirLookUp);

    compare(
        "scan in key order, two columns", readings, count,
        [&](int) {
            for (bool found = table.first(); found; found = table.next())
                letters += table.text("CODIGOCLI").size() + table.text("RAZSOCCLI").size();
        },
        [&](int) {
            sqlite.run("SELECT CODIGOCLI, RAZSOCCLI FROM CONTACLI ORDER BY CODIGOCLI", {},
                       [&](sqlite3_stmt* row) {
                           theirLetters += Sqlite::text(row, 0).size() + Sqlite::text(row, 1).size();
                       });
        });

    int found = 0, theirFound = 0;
    compare(
        "contains, without index", readings, count,
        [&](int) {
            const auto cursor = table.newCursor();
            cursor->setTag({});
            cursor->setFilter("\"PEREIRA 77\" $ RAZSOCCLI");
            for (bool more = cursor->first(); more; more = cursor->next()) ++found;
        },
        [&](int) {
            sqlite.run("SELECT CODIGOCLI FROM CONTACLI WHERE instr(RAZSOCCLI, 'PEREIRA 77') > 0", {},
                       [&](sqlite3_stmt*) { ++theirFound; });
        });
    if (found != theirFound) std::printf("%d found, SQLite %d\n", found, theirFound);

    const auto insertNext = [&](int i) { insertCustomer(count + i); };
    compare("append, two tags", rounds, atOnce, repeated(atOnce, [&](int i) { appendCustomer(count + i); }),
            repeated(atOnce, insertNext));
    sqlite.run("PRAGMA synchronous=FULL");
    compare(
        "append, a thousand at once", rounds, atOnce,
        [&](int first) {
            RecordBatch batch(table);
            repeated(atOnce, [&](int i) {
                beginCustomer(count + i);
                batch.take();
            })(first);
            batch.write();
        },
        [&](int first) {
            sqlite.run("BEGIN IMMEDIATE");
            repeated(atOnce, insertNext)(first);
            sqlite.run("COMMIT");
        });
    sqlite.run("PRAGMA synchronous=NORMAL");

    int telephone = 0;
    const auto setTelephone = [&](int i) {
        if (!table.seek(wanted[size_t(i)]) || !table.edit()) return;
        table.set("TELEFOCLI", QString::number(++telephone));
        table.post();
    };
    const auto setTheirTelephone = [&](int i) {
        sqlite.run("UPDATE CONTACLI SET TELEFOCLI=? WHERE CODIGOCLI=?",
                   {QString::number(++telephone), wanted[size_t(i)]});
    };
    compare("change one column", rounds, atOnce, repeated(atOnce, setTelephone),
            repeated(atOnce, setTheirTelephone));
    sqlite.run("PRAGMA synchronous=FULL");
    compare("change one column, safe on disk", commitRounds, commits,
            repeated(commits,
                     [&](int i) {
                         ChangeGroup group;
                         setTelephone(i);
                         group.commit();
                     }),
            repeated(commits, setTheirTelephone));
    sqlite.run("PRAGMA synchronous=NORMAL");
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
        "rebuild the indexes", 3, 1, [&](int) { table.reindex(); }, [&](int) { sqlite.run("REINDEX"); });
    std::printf("%zu letters, SQLite %zu\n", letters, theirLetters);
}
