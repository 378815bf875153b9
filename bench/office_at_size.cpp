// What an office does, through the windows, in a company of five years; beside it SQLite, which only reads or
// writes the same records. The ratio is of processor times, so that a busy machine does not blur it; "waited"
// is the time on the clock, with the waits for the disk.
//
//   ORDERS=300000 QT_QPA_PLATFORM=offscreen bench_office
//
// With SHARE=1 the tables are used as on a file server, and what would cross the network is counted: bytes,
// and calls of any kind. CALLS=1 lists these, DELAY=300 lets each take so many microseconds. ONLY=pattern
// leaves out the steps of other names.
#include <QCheckBox>
#include <QElapsedTimer>
#include <QMessageBox>
#include <QRegularExpression>
#include <QScopedValueRollback>
#include <QTest>
#include <ctime>

#include "framework/state/state.h"
#include "framework/tables/opening.h"
#include "large_company.h"
#include "memory_watch.h"
#include "order_forms/finding/billing_history.h"
#include "orders/contract_billing/contract_billing.h"
#include "orders/integration/cancellation.h"
#include "orders/integration/order_locks.h"
#include "parties/customers.h"
#include "platform/files/stored_path.h"
#include "platform/tables/host_file.h"
#include "platform/ui/dialogs.h"
#include "products/catalogue/products.h"
#include "products/stock/stock_survey.h"
#include "server_calls.h"
#include "startup/entry/daily_position.h"
#include "startup/menu_functions.h"
#include "support/nfe/tax_authority.h"
#include "utilities/backup/backup_set.h"

namespace {

double milliseconds(const std::function<void()>& work) {
    const std::clock_t start = std::clock();
    work();
    return double(std::clock() - start) * 1000 / CLOCKS_PER_SEC;
}

// Types into the fields that he finds, says yes to everything, and has reports shown on the screen.
class Clerk : public dialogs::User {
  public:
    using Typing = QList<std::pair<QString, QString>>;  // a pattern of the field's name, and the keys

    explicit Clerk(Typing typing) : m_typing(std::move(typing)), m_before(dialogs::setUser(this)) {}
    ~Clerk() override { dialogs::setUser(m_before); }

    int answer(QDialog& dialog) override {
        dialog.show();
        dialog.activateWindow();
        QApplication::processEvents();
        if (const auto* box = qobject_cast<QMessageBox*>(&dialog)) {
            std::printf("  (%s)\n", qPrintable(box->text().simplified().left(110)));
            box->buttons().first()->click();
        } else {
            fillIn(dialog);
        }
        if (dialog.isVisible()) dialog.done(QDialog::Rejected);
        return dialog.result();
    }

  private:
    void fillIn(QDialog& dialog) const {
        for (const auto& [name, keys] : m_typing) {
            QLineEdit* field = dialog.findChildren<QLineEdit*>(QRegularExpression(name)).value(0);
            if (!field) continue;
            field->setFocus();
            field->selectAll();
            QTest::keyClicks(field, keys);
            QApplication::processEvents();
        }
        for (const char* name : {"BTNVIDEO", "BTNOK"})
            if (auto* button = dialog.findChild<QPushButton*>(name); button && dialog.isVisible())
                button->click();
    }

    const Typing m_typing;
    dialogs::User* m_before;
};

// The watch comes first: its process must inherit no open table.
struct Office : testing::Test, MemoryWatch, LargeCompany {
    Office() : LargeCompany(qEnvironmentVariable("ORDERS", "300000").toInt()) {
        // Virtual machines may take a hundred times longer than others to hand out memory: here 10 us a page.
        // So the program keeps what it was given once, and the least time of several runs is without that.
        mallopt(M_MMAP_THRESHOLD, 1 << 30);
        mallopt(M_TRIM_THRESHOLD, 1 << 30);
        for (const char* table : {"CONTACLI", "ESTOQMAT", "FATURPED", "FATURPEM", "CONTACOM", "FATUROPE"})
            copyTo(sqlite, table);
        for (const char* index :
             {"CONTACLI(CODIGOCLI)", "ESTOQMAT(CODIGOMAT)", "FATURPED(NUMEROPED)", "FATURPED(CODCLIPED)",
              "FATURPED(DATCONTPED)", "FATURPEM(NUMPEDPEM)", "CONTACLI(RAZSOCCLI, CODIGOCLI)",
              "ESTOQMAT(CODBARMAT)", "CONTACOM(CLIFORCOM, REFECOM)",
              "FATUROPE(NUMPEDOPE, TIPHISTOPE, CODMATOPE, NUMHISTOPE)",
              "FATURPED(SITUAPED, EMITENFPED, CONTEUDPED, GRANFEPED, CODFISPED1)",
              "ESTOQMAT(SITUATIMAT, QTDEATU, ESTMINMAT, QTDEJACOM, QTDEPED, QTDEJACOT)"})
            sqlite.run(QString("CREATE INDEX \"%1\" ON %1").arg(index).toUtf8());
        std::printf("%d orders\n%-30s %10s %10s %7s %10s %10s %7s %10s %7s %7s\n", orders, "", "ms",
                    "SQLite ms", "ratio", "waited ms", "KB read", "MB more", "tables KB", "reads", "calls");
    }

    void measure(const char* what, const std::function<void()>& work, const Clerk::Typing& typing,
                 const QStringList& statements) {
        if (!QString(what).contains(QRegularExpression(qEnvironmentVariable("ONLY")))) return;
        Clerk clerk(typing);
        restart();
        const double readBefore = ofProcess(getpid(), "io", "rchar:");
        size_t ofTables = 0, calls = 0;
        const QScopedValueRollback counting(HostFile::onRead, {[&](const std::string&, size_t bytes) {
                                                ofTables += bytes;
                                                ++calls;
                                            }});
        QElapsedTimer clock;
        clock.start();
        const ServerCalls server(files::hostPath("C:\\"));
        const double ours = milliseconds(work), waited = double(clock.nsecsElapsed()) / 1e6;
        const int roundTrips = server.count();
        server.print();
        const double read = ofProcess(getpid(), "io", "rchar:") - readBefore, memory = megabytesMore();
        const double theirs = milliseconds([&] { query(statements); });
        std::printf("%-30s %10.1f %10.1f %7.1f %10.1f %10.0f %7.0f %10zu %7zu %7d\n", what, ours, theirs,
                    ours / theirs, waited, read / 1024, memory, ofTables / 1024, calls, roundTrips);
        std::fflush(stdout);
    }

    // A report's own run, which selects, adds up, lays out its pages or writes its file, beside SQLite's time
    // for the columns that it reads. `windows` is the same entry with next to nothing to report. The least of
    // several runs each.
    void measureReport(const char* what, const QString& action, const Clerk::Typing& typing,
                       const Clerk::Typing& nearlyNothing, const QStringList& statements) {
        if (!QString(what).contains(QRegularExpression(qEnvironmentVariable("ONLY")))) return;
        const auto leastOf = [](const std::function<void()>& work) {
            double least = milliseconds(work);
            for (int i = 1; i < 15; ++i) least = std::min(least, milliseconds(work));
            return least;
        };
        const auto timeWith = [&](const Clerk::Typing& keys) {
            Clerk clerk(keys);
            return leastOf(entry(action));
        };
        const double windows = timeWith(nearlyNothing);
        restart();
        const double whole = timeWith(typing), memory = megabytesMore();
        const double theirs = leastOf([&] { query(statements); });
        std::printf("%-30s %10.1f %10.1f %7.1f %10.1f %10.0f\n", what, whole - windows, theirs,
                    (whole - windows) / theirs, windows, memory);
        std::fflush(stdout);
    }
    // Each value as the program gets it from a table: numbers as such, texts and dates as texts.
    void query(const QStringList& statements) {
        for (const QString& statement : statements)
            sqlite.run(statement.toUtf8(), {}, [](sqlite3_stmt* row) {
                for (int column = 0; column < sqlite3_column_count(row); ++column)
                    if (sqlite3_column_type(row, column) == SQLITE_TEXT)
                        Sqlite::text(row, column);
                    else
                        sqlite3_column_double(row, column);
            });
    }
    static std::function<void()> entry(const QString& action) {
        for (const MenuFunction& function : allFunctions())
            if (function.action == action) return function.run;
        qFatal("no menu entry %s", qPrintable(action));
    }

    void yesterday();
    void dailyWork();
    void reports();
    void longest();
    void longRuns();
    void noteRuns();

    Sqlite sqlite{files::hostPath("C:\\OFFICE.DB")};
};

const QString byStage =
    "SELECT SITUAPED, EMITENFPED, CONTEUDPED, GRANFEPED, COUNT(*) FROM FATURPED GROUP BY 1, 2, 3, 4";

// With nothing to send, so that the authority's time stays out. Last, for it makes the company another one.
void Office::noteRuns() {
    const TaxAuthority authority;
    Installation::add("CONTAMUN", {{"CIDADEMUN", "SANTOS"}, {"ESTADOMUN", "SP"}, {"CODIBGEMUN", "3548500"}});
    measure("NF-e Remessa", entry("ped_RemessaXMKProduto"), {}, {byStage});
    measure("NF-e Retorno", entry("ped_retornoXMLprodutoSEFAZ"), {}, {byStage});
}

void Office::dailyWork() {
    const QString number = QString::number(orders / 2), code = customer(customers / 2);
    const Clerk::Typing toOrder{{"TXTNUMEROPEDALT", number}};
    const QString page =
        "SELECT NUMEROPED, CODCLIPED, VALCONTPED, NUMNFPED, DATCONTPED, VECTOPED FROM FATURPED "
        "WHERE NUMEROPED >= " +
        number + " ORDER BY NUMEROPED LIMIT 20";
    measure("first window of the day", entry("ped_faturped"), {}, {page});
    measure("orders' grid, to a number", entry("ped_faturped"), toOrder, {page});
    measure(
        "F8 on customers, to a code", entry("arq_cadcli"), {{"^TXT", code}},
        {"SELECT CODIGOCLI, RAZSOCCLI FROM CONTACLI WHERE CODIGOCLI >= '" + code + "' ORDER BY 1 LIMIT 20"});
    measure("a customer's history", [&] { PFAT_HISTORICOdoFATURAMENTO(code); }, {},
            {"SELECT NUMEROPED, NUMNFPED, DATCONTPED, VALCONTPED FROM FATURPED WHERE CODCLIPED = '" + code +
             "'"});
    const auto position = [] {
        VERIFICACAO_INICIALnoLOGIN();
        APURA_SALDO_NEGATIVOdoESTOQUE();
    };
    measure("position after the login", position, {},
            {byStage,
             "SELECT SUM(QTDEATU < 0), SUM(QTDEATU <= ESTMINMAT), SUM(QTDEATU = 0), SUM(QTDEJACOM <> 0), "
             "SUM(QTDEPED <> 0), SUM(QTDEJACOT <> 0) FROM ESTOQMAT WHERE SITUATIMAT <> 'N'"});
    QLineEdit field("=cial 777");
    measure(
        "F8 on a part of a name", [&] { CONTACLI.MANUT(&field); }, {},
        {"SELECT CODIGOCLI, RAZSOCCLI FROM CONTACLI WHERE RAZSOCCLI LIKE '%CIAL 777%' ORDER BY 1 LIMIT 20"});
    measure("query of the receivables", entry("arq_conscontacom"), {},
            {"SELECT * FROM CONTACOM ORDER BY CLIFORCOM, REFECOM LIMIT 20", "SELECT COUNT(*) FROM CONTACOM"});

    const OpenTables tables(tablesOfOrderChanges());
    field.setText(barCode(products - 1));
    measure("a product by its bar code", [&] { EXPECT_TRUE(ESTOQMAT_DBSEEK_COM_CODIGOdeBARRAS(field)); }, {},
            {"SELECT * FROM ESTOQMAT WHERE CODBARMAT = '" + field.text() + "'"});
    const auto orderOf20Items = [&] {
        TmanFATURPED order = goodsOrder({});
        for (int i = 0; i < 20; ++i) addProduct(order, product(i * (products / 20)), 1);
        return order;
    };
    const QStringList saving{"BEGIN", "INSERT INTO FATURPED SELECT * FROM FATURPED LIMIT 1",
                             "INSERT INTO FATURPEM SELECT * FROM FATURPEM LIMIT 20",
                             "UPDATE ESTOQMAT SET QTDEPED = 1 WHERE rowid <= 20", "COMMIT"};
    TmanFATURPED order = orderOf20Items();
    measure(
        "saving an order of 20 items", [&] { order = saved(order); }, {}, saving);
    TmanFATURPED next = orderOf20Items();
    measure(
        "saving the next one", [&] { next = saved(next); }, {}, saving);
    measure("deleting it", [&] { EXPECT_TRUE(deleteOpenOrder(next)); }, {},
            {"BEGIN", "DELETE FROM FATURPED WHERE rowid = 1", "DELETE FROM FATURPEM WHERE rowid <= 20",
             "UPDATE ESTOQMAT SET QTDEPED = 0 WHERE rowid <= 20", "COMMIT"});
    measure("posting its note", [&] { issued(order, orders + 2); }, {},
            {"BEGIN", "INSERT INTO FATURPEM SELECT * FROM FATURPEM LIMIT 20",
             "UPDATE ESTOQMAT SET QTDEPED = 0 WHERE rowid <= 20", "COMMIT"});
}

void Office::reports() {
    std::printf("\n%-30s %10s %10s %7s %10s %10s\n", "", "own ms", "SQLite ms", "ratio", "windows ms",
                "MB more");
    const auto days = [](const char* first, const char* last) {
        return Clerk::Typing{{"^TXTDAT.*INI$", first}, {"^TXTDAT.*FIN$", last}};
    };
    const QString month = " DATCONTPED BETWEEN '2025-12-01' AND '2025-12-31' ",
                  year = " DATCONTPED BETWEEN '2025-01-01' AND '2025-12-31' ",
                  billed = " WHERE +SITUAPED = 'S' AND EMITENFPED = 'S' AND MATBASFATP = '+' AND";
    const QString notes =
        "SELECT NUMEROPED, NUMNFPED, DATCONTPED, CODVENPED, CODCLIPED, CODTCPPED, CODFISPED1, CONTEUDPED, "
        "TOTHISTPED, VALMATPED, VALICMPED, VALIPIPED, DESPACEPED, VALCONTPED, VALSERPED, VRETINSPED, "
        "VRETIRFPED, VALISSRPED, VALLIQPED, VALRETPIS, VALRETFIN, VALRETCSO FROM FATURPED" +
        billed;
    QString note;
    sqlite.run("SELECT MAX(NUMNFPED) FROM FATURPED WHERE DATCONTPED = '2025-12-31'", {},
               [&](sqlite3_stmt* row) { note = Sqlite::text(row, 0); });
    const auto billing = [&](const char* what, const Clerk::Typing& period, const QString& within) {
        // A plus keeps SQLite from that column's index, which would be slower than the one of dates.
        measureReport(what, "rel_dofaturamento", period, period + Clerk::Typing{{"^TXTNUMNFPEDINI$", note}},
                      {notes + within + "ORDER BY +NUMEROPED"});
    };
    billing("billing report of a month", days("01122025", "31122025"), month);
    billing("billing report of a year", days("01012025", "31122025"), year);

    const auto abc = [](const char* first, const char* last) {
        return Clerk::Typing{{"TXTMESABCINI", first},
                             {"TXTMESABCFIN", last},
                             {"TXTCLASSA", "70"},
                             {"TXTCLASSB", "20"},
                             {"TXTCLASSC", "10"}};
    };
    // This report and the next also print how many orders they have passed over.
    measureReport("ABC of a year", "Rel_classificacaoabc", abc("012025", "122025"), abc("012015", "012015"),
                  {"SELECT COUNT(*) FROM FATURPED",
                   "SELECT CODCLIPED, NOMEFANCLI, RAZSOCCLI, SUBSTR(DATCONTPED, 1, 7), SUM(VALCONTPED), "
                   "SUM(SUM(VALCONTPED)) OVER (PARTITION BY CODCLIPED) FROM FATURPED JOIN CONTACLI ON "
                   "CODIGOCLI = CODCLIPED" +
                       billed + year + "GROUP BY 1, 4 ORDER BY 6 DESC"});

    const QString documents = " WHERE CODFISPED1 <> '' AND SITUAPED <> 'N' AND" + month;
    measureReport(
        "SINTEGRA of a month", "pedgravacaodosintegra", days("01122025", "31122025"),
        days("01012015", "31012015"),
        {"SELECT COUNT(*), SUM(CODFISPED1 = '') FROM FATURPED",
         "SELECT NUMEROPED, NUMNFPED, DATCONTPED, ESPECIEPED, SERIEPED, SITUAPED, FLAG_PED, CODFISPED1, "
         "CODCLIPED, VALCONTPED, INCICMPED, VALICMPED, ICMISENTO, ICMOUTRAS, INCSTRPED, VALSTRPED, "
         "INCIPIPED, VALIPIPED, ISEIPIPED, OUTIPIPED, DESPACEPED, VALFREPED, VALSEGPED, VALOUTPED, CGCCLI, "
         "INSCRCLI, ESTADOCLI, SEQCODCAD FROM FATURPED JOIN CONTACLI ON CODIGOCLI = CODCLIPED" +
             documents + "ORDER BY 3, 2",
         "SELECT NUMPEDPEM, CODMATPEM, CODUNIPEM, CODNCMPEM, CODFISPEM, CSTICMPEM, QTDITEPEM, VALITEPEM, "
         "VALDESCPEM, VALCONTPEM, INCICMPEM, ALIQICMPEM, PREDICMPEM, VALICMPEM, ISEICMPEM, OUTICMPEM, "
         "INCSTRPEM, ALIQIPIPEM, VALIPIPEM, TOTHISTPEM, HISTOPE FROM FATURPED JOIN "
         "FATURPEM ON NUMPEDPEM = NUMEROPED LEFT JOIN FATUROPE ON NUMPEDOPE = NUMPEDPEM AND TIPHISTOPE = 'M' "
         "AND CODMATOPE = CODMATPEM AND NUMHISTOPE = 1" +
             documents + "AND TIPODOCPEM = 'M'"});
}

// The longest documents and files that anybody can ask for.
void Office::longest() {
    struct Entry {
        const char *what, *action;
        Clerk::Typing typing = {};
    };
    std::printf("\n%-30s %10s %10s\n", "", "ms", "MB in all");
    sqlite.run("PRAGMA shrink_memory");  // its cache is no part of the program
    for (const Entry& one :
         {Entry{"all order sheets", "rel_planilha_do_Pedido"}, Entry{"all dispatch notes", "rel_mindesp"},
          Entry{"all packing sheets", "rel_fichembalagem"},
          Entry{"SINTEGRA of five years",
                "pedgravacaodosintegra",
                {{"^TXTDAT.*INI$", "01012021"}, {"^TXTDAT.*FIN$", "31122025"}}}}) {
        if (!QString(one.what).contains(QRegularExpression(qEnvironmentVariable("ONLY")))) continue;
        Clerk clerk(one.typing);
        restart();
        const double time = milliseconds(entry(one.action));
        std::printf("%-30s %10.0f %10.0f\n", one.what, time, megabytes());
        std::fflush(stdout);
    }
}

void Office::longRuns() {
    const auto billContracts = [] {
        const OpenTables tables(tablesOfContractBilling());
        ContractBilling billing(
            {.services = {"03/2026", "01", "98", "S"}, .issueDate = znGERAL.DATADIA, .isPreview = false}, {});
        int billed = 0;
        for (bool found = CONTACLI.table.first(); found; found = CONTACLI.table.next())
            billed += int(billing.billCustomer().orders.size());
        billing.finish();
        std::printf("  (%d billed)\n", billed);
    };
    // Like ours, each order is on the disk before the next one is begun.
    QStringList orderByOrder{"PRAGMA synchronous=FULL"};
    for (int i = 0; i < contracts; ++i)
        orderByOrder << "BEGIN"
                     << "INSERT INTO FATURPED SELECT * FROM FATURPED LIMIT 1"
                     << "INSERT INTO FATURPEM SELECT * FROM FATURPEM LIMIT 1"
                     << "COMMIT";
    measure("billing the contracts", billContracts, {}, orderByOrder << "PRAGMA synchronous=NORMAL");

    company.logIn("MARIA");
    znGERAL.KSENHAdoUSUARIO_ATUAL = "CHAVE";
    const Clerk::Typing password{{"TXTSENHAdeSEGURANCA", "CHAVE"}};
    const QString old = " FROM FATURPED WHERE DATCONTPED < '2022-03-05'";
    measure("clean-up of a year", entry("ped_limpfaturped"),
            password + Clerk::Typing{{"TXTNOVADATA", "05032022"}},
            {"BEGIN", "CREATE TABLE FATURHPE AS SELECT *" + old, "DELETE" + old, "COMMIT"});
    const auto readFiles = [] {
        QByteArray block(1 << 18, Qt::Uninitialized);
        for (const QString& name : filesToBackUp(znGERAL.KDIR_EMPRESAATUAL))
            for (QFile file(files::hostPath(name)); file.isOpen() || file.open(QIODevice::ReadOnly);)
                if (file.read(block.data(), block.size()) <= 0) break;
    };
    measure("backup's files, read once", readFiles, {}, {});
    measure("backup", entry("seg_backup"), password,
            {"VACUUM INTO '" + files::hostPath("C:\\COPY.DB") + "'"});
}

// So that today's first window finds tables that were used before, and nothing open.
void Office::yesterday() {
    const Clerk clerk({});
    entry("ped_faturped")();
    {
        const OpenTables tables(tablesOfOrderChanges());
        issued(saved(goodsOrder({{"A7", 1}})), orders + 1);
    }
    if (HostFile::takesAllForRemote) QTest::qWait(8000);
}

TEST_F(Office, AtSize) {
    yesterday();
    dailyWork();
    reports();
    longest();
    longRuns();
    noteRuns();
}

}  // namespace
