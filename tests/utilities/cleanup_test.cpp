#include <sys/time.h>
#include <sys/wait.h>
#include <QKeyEvent>
#include <csignal>

#include "fiscal_books/accounting/entries/entries.h"
#include "framework/state/folders.h"
#include "framework/tables/file_names.h"
#include "orders/order_scan.h"
#include "orders/record/order.h"
#include "orders/record/order_flags.h"
#include "orders/texts/text_lines.h"
#include "platform/files/ansi_text.h"
#include "platform/ui/form.h"
#include "startup/companies/table_owners.h"
#include "support/accounting.h"
#include "support/listings.h"
#include "support/other_threads.h"
#include "utilities/backup/backup_set.h"
#include "utilities/cleanup/cleanup_run.h"
#include "utilities/cleanup/cleanups.h"
#include "utilities/cleanup/code_change.h"
#include "utilities/cleanup/code_change_forms.h"
#include "utilities/tool_company.h"

using testing::HasSubstr;

namespace {

const QDate kOld(2024, 6, 15), kLimit(2024, 9, 1);

// From now on the station has that long to live.
void dieIn(std::chrono::microseconds time) {
    const itimerval after{{}, {time.count() / 1'000'000, time.count() % 1'000'000}};
    setitimer(ITIMER_REAL, &after, nullptr);
}

// The system may let go of a dead station's locks a moment after it has told of its end.
void awaitTables() {
    const QDeadlineTimer patience(10'000);
    for (const QString& name : files::list("*"))
        while (isTableFile(name) && probeTable(name, false) == TableState::InUse && !patience.hasExpired())
            sched_yield();
}

// Starts the work on one station after the other, each of which lives longer, until one of them gets through.
// No table may be open.
void killAgainAndAgain(const std::function<void(std::chrono::microseconds life)>& work,
                       const std::function<void()>& check) {
    int status = 0;
    std::chrono::microseconds life{2000};
    do {
        // The report of a dead station: the next one would ask whether to replace it.
        for (const QString& report : files::list("C:\\DADOS\\*.TXT"))
            files::removeFile("C:\\DADOS\\" + report);
        endOtherThreads();
        const pid_t station = fork();
        if (station == 0) {
            dieIn(std::chrono::minutes(2));
            EXPECT_NO_THROW(work(life));
            std::_Exit(testing::Test::HasFailure());
        }
        waitpid(station, &status, 0);
        awaitTables();
        check();
        life += life / 3;
    } while (WIFSIGNALED(status) && WTERMSIG(status) == SIGALRM && !testing::Test::HasFailure());
    EXPECT_EQ(status, 0);
}

class Cleanup : public ToolTest {
  protected:
    Cleanup() {
        company.create({"FATURHPE", "FATUROPE", "FATURPAR", "FATURPEM", "FATURCTV", "FATURHCT", "LIVROFIS"});
    }

    static void addOrder(int number, const Installation::Values& values = {},
                         const char* table = "FATURPED") {
        Installation::add(
            table,
            Installation::Values{{"NUMEROPED", number}, {"SITUAPED", "S"}, {"DATCONTPED", kOld}} + values);
    }
    std::string run(const std::function<void()>& cleanup, const QString& limit = {}) {
        return printedOnce(user, cleanup,
                           [&] {
                               typePassword();
                               user.inForm("TFRMZNLIMPEZAPRINCIPAL", [this, limit] {
                                   if (!limit.isEmpty()) user.type("TXTNOVADATA", limit);
                                   user.key(Qt::Key_Return);
                                   if (life) dieIn(*life);
                                   user.key(Qt::Key_Return);
                               });
                           })
            .join('\n')
            .toStdString();
    }
    void giveUpHistory() {
        user.answer("NÃO SERÁ", "Sim");
        user.answer("BackUp desta posição", "Sim");
        user.answer("SENHA própria");
        typePasswordOf("LIMPEZA");
    }

    std::optional<std::chrono::microseconds> life;  // of the station, once the limit is confirmed
};

TEST_F(Cleanup, MovesOnlySettledOrdersAndReadersStillFindThem) {
    addOrder(1);
    addOrder(2, {{"SITUAPED", "N"}, {"EMITDUPPED", "S"}});
    addOrder(3, {{"EMITDUPPED", "S"}});
    addOrder(4, {{"FLAG_PED", withFlag("", flg06NFDEMOPED, "S")}});
    addOrder(5, {{"CONTEUDPED", "S"}, {"GRANFEPED", "N"}});
    addOrder(6, {{"DATCONTPED", kLimit}});
    addOrder(7, {{"FLAG_PED", withFlag("", flg21INTEGRACAO, "P")}});
    addOrder(8, {{"IDENFEPED", "35"}, {"RECNFEPED", "1"}});
    addOrder(9, {{"IDENFEPED", "35"}, {"RECNFEPED", "1"}, {"PROTNFEPED", "2"}});
    addOrder(10);
    addOrder(10, {}, "FATURHPE");
    addOrder(11, {{"SITUAPED", "I"}, {"DATCONTPED", QDate()}, {"DATACAN", kLimit}});
    addOrder(12, {{"SITUAPED", "C"}, {"EMITDUPPED", "S"}, {"FLAG_PED", withFlag("", flg06NFDEMOPED, "S")}});
    addOrder(13, {{"SITUAPED", "C"}, {"CONTEUDPED", "S"}, {"GRANFEPED", "N"}});
    addOrder(14, {{"EMITENFPED", "M"}, {"EMITDUPPED", "S"}});
    const std::string report = run([] { LIMPEZA_PEDIDOS(cadFATURPED); });
    EXPECT_EQ(column("FATURPED", "NUMEROPED"), "2|3|4|5|6|7|8|11");
    EXPECT_EQ(column("FATURHPE", "NUMEROPED"), "1|9|10|12|13|14");
    for (const char* line : {"Pedido No.: 5 - RPS não gravada", "Eliminados.......:        6",
                             "Duplicata a emitir...........:        1"})
        EXPECT_THAT(report, HasSubstr(line));
    EXPECT_EQ(company.read("FATURINS", "LIMPCOMP"),
              "15/03/2025MARIA     01/09/2024  /  /                /  /");

    run([] { LIMPEZA_PEDIDOS(cadFATURPED); }, "01012024");
    TarqPEDHPESKIP orders;
    ASSERT_TRUE(orders.ABREARQeDATAINICIAL(QDate(2024, 1, 1)));
    int found = 0;
    while (orders.ARQNEXT()) ++found;
    EXPECT_EQ(found, 14);
}

TEST_F(Cleanup, ARunThatFailsHalfWayLosesAndDoublesNothing) {
    for (int number = 1; number <= 250; ++number) addOrder(number);
    Table &orders = DMFATURA.TBFATURPED, &history = DMFATURA.TBFATURHPE;
    company.open({"FATURINS", "FATURHPE"});
    ASSERT_TRUE(orders.open(OpenMode::Exclusive));
    const std::string report = run([&] {
        TarqLIMPEZA cleanup({orders, DMARQUIVOS.TBARQINS, "LIMPCOMP", 180, false, &history});
        cleanup.EXECUTA({"Explicação"}, [&]() -> TarqLIMPEZA::Totals {
            EXPECT_THAT(DMARQUIVOS.TBARQINS.text("LIMPCOMP").toStdString(), HasSubstr("01/09/2024"));
            cleanup.LIMPA([] { return true; },
                          [&] { return orders.integer("NUMEROPED") != 230 && orders.remove(); });
            return {};
        });
    });
    EXPECT_THAT(report, HasSubstr("Registros que faltam: 50"));
    EXPECT_EQ(std::pair(company.count("FATURPED"), company.count("FATURHPE")), std::pair(50, 200));
}

TEST_F(Cleanup, EscStopsItBetweenTwoGroupsOfRecords) {
    for (int number = 1; number <= 250; ++number) addOrder(number);
    Table& orders = DMFATURA.TBFATURPED;
    company.open({"FATURINS"});
    ASSERT_TRUE(orders.open(OpenMode::Exclusive));
    const std::string report = run([&] {
        TarqLIMPEZA cleanup({orders, DMARQUIVOS.TBARQINS, "LIMPCOMP", 180});
        cleanup.EXECUTA({"Explicação"}, [&]() -> TarqLIMPEZA::Totals {
            QWidget window;
            cleanup.LIMPA([] { return true; },
                          [&] {
                              if (orders.integer("NUMEROPED") == 100)
                                  qApp->postEvent(&window,
                                                  new QKeyEvent(QEvent::KeyPress, Qt::Key_Escape, {}));
                              return orders.remove();
                          });
            return {};
        });
    });
    EXPECT_THAT(report, HasSubstr("Registros que faltam: 50"));
    EXPECT_EQ(company.count("FATURPED"), 50);
}

TEST_F(Cleanup, KilledAndStartedAgainItLosesAndDoublesNothing) {
    QList<int> all;
    company.open({"FATURPED"});
    for (int number = 1; number <= 500; ++number) {
        addOrder(number, {{"SITUAPED", number % 10 ? "S" : "N"}});
        all << number;
    }
    DBCLOSEGERAL();
    killAgainAndAgain(
        [this](auto time) {
            life = time;
            run([] { LIMPEZA_PEDIDOS(cadFATURPED); });
        },
        [&] {
            QList<int> found;
            for (const char* table : {"FATURPED", "FATURHPE"})
                for (const QString& number : column(table, "NUMEROPED").split('|', Qt::SkipEmptyParts))
                    found << number.toInt();
            std::ranges::sort(found);
            EXPECT_TRUE(found == all) << found.size();
            EXPECT_TRUE(company.count("FATURHPE") == 0 ||
                        company.read("FATURINS", "LIMPCOMP").contains("01/09/2024"));
        });
    EXPECT_EQ(company.count("FATURPED"), 50);
}

TEST_F(Cleanup, TheHistoryKeepsWhatWasIssuedSinceTheLimit) {
    for (int number : {1, 2, 3}) {
        addOrder(number, {{"DATAINC", kOld}, {"DATCONTPED", number == 2 ? kLimit : kOld}}, "FATURHPE");
        Installation::add("FATURPAR", {{"NUMPEDPAR", number}, {"NUMPARCPAR", 1}});
        Installation::add("FATUROPE", {{"NUMPEDOPE", number}, {"TIPHISTOPE", "O"}});
    }
    addOrder(3);
    giveUpHistory();
    run([] { LIMPEZA_PEDIDOS(cadFATURHPE); }, "01092024");
    EXPECT_EQ(column("FATURHPE", "NUMEROPED") + " " + column("FATURPAR", "NUMPEDPAR"), "2 2|3");
    company.open({"FATUROPE"});
    EXPECT_EQ(DMFATURA.TBFATUROPE.recordCount(), 2u) << "the file has been packed";
    DBCLOSEGERAL();

    giveUpHistory();
    run([] { LIMPEZA_PEDIDOS(cadFATURHPE); }, "01012024");
    EXPECT_EQ(company.read("FATURINS", "LIMPCOMP").mid(30), "15/03/2025MARIA     01/09/2024");
}

TEST_F(Cleanup, TheLedgerKeepsTheEntriesOfOrdersThatLeaveTheHistory) {
    const Accounting accounting(company);
    const QString entry = "   1  1";
    addOrder(1, {{"DATAINC", kOld}}, "FATURHPE");
    Installation::add("CONTBLOG", {{"CODSISTEMA", "12"},
                                   {"CHAVESIST", CHAVEdoPEDIDO(1) + "OPERA"},
                                   {"CHAGERLAN", entry},
                                   {"DATLANINT", kOld}});
    Installation::add("CONTBINT", {{"CHAVELAN", entry}, {"DATALAN", "240615"}, {"ORIGEMLAN", "H"}});
    giveUpHistory();
    run([] { LIMPEZA_PEDIDOS(cadFATURHPE); }, "01092024");
    EXPECT_EQ(company.count("FATURHPE") + company.count("CONTBLOG"), 0);
    EXPECT_EQ(Accounting::rows("CONTBINT", {"CHAVELAN"}), QStringList{entry});
}

TEST_F(Cleanup, QuotesMoveWhenTheyAreClosedAndTheLogJustShrinks) {
    int number = 0;
    for (const char* situation : {"F", "N", "A", "D", "C", "P"})
        Installation::add(
            "FATURCTV",
            {{"NUMCOTCTV", ++number}, {"SITUACTV", situation}, {"DATAPRCTV", kOld.addDays(number)}});
    addOrder(1, {{"NUMCOTPED", 1}});
    // The note of its second order is still to tell it what was delivered.
    Installation::add("FATURCTV", {{"NUMCOTCTV", 7}, {"SITUACTV", "F"}, {"DATAPRCTV", kOld}});
    addOrder(2, {{"NUMCOTPED", 7}});
    addOrder(3, {{"NUMCOTPED", 7}, {"SITUAPED", "N"}});
    const std::string report = run([] { LIMPEZA_COTACOESdeVENDAS(cadFATURCTV); });
    EXPECT_THAT(report, HasSubstr("Com pedido a emitir.....:        1"));
    EXPECT_EQ(column("FATURCTV", "SITUACTV") + " " + column("FATURHCT", "SITUACTV"), "A|D|P|F F|N|C");
    for (const auto& [quote, kind] : {std::pair(1, "C"), {1, "M"}, {1, "R"}, {2, "C"}}) {
        Installation::add("FATURPEM", {{"NUMPEDPEM", quote}, {"TIPODOCPEM", kind}});
        Installation::add("FATUROPE", {{"NUMPEDOPE", quote}, {"TIPHISTOPE", *kind == 'M' ? "M" : "D"}});
    }
    giveUpHistory();
    run([] { LIMPEZA_COTACOESdeVENDAS(cadFATURHCT); }, "17062024");
    EXPECT_EQ(column("FATURHCT", "SITUACTV"), "N|C");
    EXPECT_EQ(column("FATURPEM", "TIPODOCPEM") + " " + column("FATUROPE", "TIPHISTOPE"), "M|C M|D");

    for (const QDate& day : {kLimit.addDays(-1), kLimit}) Installation::add("ZUNOPLOG", {{"DATEVENT", day}});
    typePasswordOf("LIMPEZA");
    run(LIMPA_ZUNOPLOG, "01092024");
    const QString days = column("ZUNOPLOG", "DATEVENT");
    EXPECT_TRUE(days.contains("01/09/2024") && !days.contains("31/08/2024"));
}

TEST_F(Cleanup, AQuoteThatWasBilledInAdvanceStaysUntilItsGoodsAreFetched) {
    const auto addNote = [](int number, int quote, const char* cfop, int quantity, const char* movesStock) {
        addOrder(number, {{"NUMCOTPED", quote}, {"FLAG_PED", withFlag("", flg07TIPONFPED, "S")}});
        Installation::add("FATURPEM", {{"NUMPEDPEM", number},
                                       {"TIPODOCPEM", "M"},
                                       {"CODMATPEM", "UREIA"},
                                       {"CODFISPEM", cfop},
                                       {"QTDITEPEM", quantity},
                                       {"FLAG_PEM", withFlag("", flg03MOVESTPEM, movesStock)}});
    };
    for (const int quote : {1, 2, 3, 6}) {
        Installation::add("FATURCTV", {{"NUMCOTCTV", quote}, {"SITUACTV", "F"}, {"DATAPRCTV", kOld}});
        addNote(quote, quote, quote == 3 ? "5.102" : "5.922", 100, quote >= 3 ? "S" : "N");
    }
    addNote(4, 1, "5.117", 60, "S");
    addNote(5, 2, "5.117", 100, "S");
    run([] { LIMPEZA_COTACOESdeVENDAS(cadFATURCTV); });
    EXPECT_EQ(column("FATURCTV", "NUMCOTCTV") + " " + column("FATURHCT", "NUMCOTCTV"), "1 2|3|6")
        << "for some offices goods leave with their bill";
}

class CodeChange : public ToolTest {
  protected:
    CodeChange() {
        company.create({"CONTACLI", "CONTAFOR", "CONTACOM", "CONTAEND", "LIVRON03", "ESTOQMAT", "ESTOQEXP"});
        for (const char* code : {"X", "W"})
            Installation::add(
                "CONTACLI",
                {{"CODIGOCLI", code}, {"CIDADECLI", "BOM JESUS"}, {"ESTADOCLI", *code == 'X' ? "RS" : "PI"}});
        Installation::add("CONTAFOR", {{"CODIGOFOR", "F"}});
        Installation::add("FATURPED", {{"NUMEROPED", 1}, {"CODCLIPED", "X"}});
    }

    // Returns the reports; `work` has to make one.
    std::string inForm(void (*entry)(), const QString& form, const std::function<void()>& work) {
        user.answer("Bloqueio de TODOS", "Sim");
        user.inForm("TFRMIMPTESTAIMPRDPRINT", [this] { user.press("BTNARQUIVO_TEXTO"); });
        user.inForm(form, [&] {
            work();
            user.answer("C:\\DADOS\\");
            user.press("BTNSAIDA");
        });
        entry();
        EXPECT_EQ(column("ZUNOPUSU", "FLAG_USU").count('S'), 0);
        const QString name = files::list("C:\\DADOS\\*.TXT").value(0);
        const QByteArray text = files::readFile("C:\\DADOS\\" + name).value_or("");
        files::removeFile("C:\\DADOS\\" + name);
        return files::fromAnsi(text).toStdString();
    }
    void enter(const QString& current, const QString& wanted, const QString& message = {},
               const QString& button = "OK") {
        user.type("TXTCODIGOATUAL", current);
        user.key(Qt::Key_Return);
        user.typeHere(wanted);
        if (!message.isEmpty()) user.answer(message, button);
        user.press("BTNINFORMACODIGO");
    }
    void change(const QStringList& messages = {}) {
        user.find<QCheckBox>("CHKFAZESTIMATIVA").setChecked(false);
        user.answer("Confirma as alterações informadas ?", "Sim");
        for (const QString& message : messages) user.answer(message);
        if (!std::exchange(m_hasReported, true)) user.choosePath("C:\\DADOS");
        user.press("BTNATUALIZA");
    }

    bool m_hasReported = false;
};

TEST_F(CodeChange, NamesOnlyColumnsThatTheTablesHave) {
    for (const CodeUses& uses : {customerCodeUses(), productCodeUses(), municipalityNameUses()})
        for (const CodeUse& use : uses.uses) {
            ASSERT_TRUE(DataModule::find(use.table)) << use.table;
            for (const char* name : {use.column, use.qualifier})
                EXPECT_TRUE(!name || Structure::expected(use.table)->indexOf(name) >= 0) << name;
        }
}

TEST_F(CodeChange, ReachesTheCustomersRecordsAndNobodyElses) {
    company.create({"RECONLAN", "CHEQUCHE", "CONTATOT", "FATURPEM"});  // two of sister modules
    Installation::add("RECONLAN", {{"CLIFORLAN", "X"}, {"TIPOLAN", "C"}});
    Installation::add("CHEQUCHE", {{"CODFORCHE", "X"}});
    Installation::add("CONTATOT", {{"CODIGOTOT", "X"}, {"TIPCODTOT", "C"}});
    for (const char* cfop : {"5.102;5.102;;;X;;SP", "X;X", ""})
        Installation::add("FATURPEM", {{"NUMPEDPEM", 1}, {"CFODIGPEM", cfop}});
    for (const char* kind : {"P", "R"})
        Installation::add("CONTACOM", {{"CLIFORCOM", "X"}, {"TIPOCOMCOM", kind}});
    const std::string report = inForm(CONTACLI_ALTERACODIGO, "TFRMCONTACLIALTERACODIGO", [this] {
        user.type("TXTCODIGOATUAL", "X");
        user.answer("NENHUM CÓDIGO FOI AINDA INFORMADO");
        user.press("BTNATUALIZA");
        EXPECT_EQ(user.text("TXTCODIGOATUAL"), "X");
        enter("X", "Y");
        enter("Y", "Z", "CÓDIGO ATUAL JÁ INFORMADO");
        enter("W", "Y", "NOVO CÓDIGO JÁ INFORMADO");
        enter("W", "X", "NOVO CÓDIGO JÁ INFORMADO");
        enter("W", "F", "CADASTRO DE FORNECEDORES");
        enter("W", "W", "NÃO PODE SER IGUAL");
        enter("LIMPAR", "LIMPAR", "INEXISTENTE NO CADASTRO DE CLIENTES: LIMPAR");
        enter("X", "Z");
        EXPECT_EQ(user.find<ListBox>("LBXALTERACOES").lines(), QStringList{"X  -->  Z"});
        user.choosePath("C:\\DADOS");
        user.press("BTNATUALIZA");
        m_hasReported = true;
        EXPECT_EQ(column("FATURPED", "CODCLIPED"), "X");
        change();
        enter("Z", "A");
        change();
    });
    EXPECT_EQ(column("CONTACLI", "CODIGOCLI") + " " + column("CONTACLI", "CODANTACLI"), "A|W X|");
    EXPECT_EQ(column("CONTACOM", "CLIFORCOM").count('X'), 1);
    EXPECT_EQ(
        column("RECONLAN", "CLIFORLAN") + column("CHEQUCHE", "CODFORCHE") + column("CONTATOT", "CODIGOTOT"),
        "AAA");
    EXPECT_EQ(column("FATURPEM", "CFODIGPEM"), "5.102;5.102;;;A;;SP|X;X|");
    company.open({"FATURPED"});
    DMFATURA.TBFATURPED.setTag("FATURPED2");
    EXPECT_TRUE(DMFATURA.TBFATURPED.seek("A"));
    for (const char* line : {"possíveis de alteração.......:        7",
                             "Alterações efetuadas...................:        7", "Pesquisado: LIVRON03"})
        EXPECT_THAT(report, HasSubstr(line));
}

TEST_F(CodeChange, FindsOlderCodesThatHaveBlanksInFront) {
    Installation::add("CONTACLI", {{"CODIGOCLI", "  V"}});
    inForm(CONTACLI_ALTERACODIGO, "TFRMCONTACLIALTERACODIGO", [this] {
        enter("  V", "V");
        change();
    });
    EXPECT_TRUE(column("CONTACLI", "CODIGOCLI").split('|').contains("V"));
}

TEST_F(CodeChange, ACodeInSmallLettersMayGetCapitals) {
    Installation::add("CONTACLI", {{"CODIGOCLI", "padaria"}});
    inForm(CONTACLI_ALTERACODIGO, "TFRMCONTACLIALTERACODIGO", [this] {
        enter("padaria", "PADARIA");
        change();
    });
    EXPECT_TRUE(column("CONTACLI", "CODIGOCLI").contains("PADARIA"));
}

TEST_F(CodeChange, EntryNotesToTheCustomerAreFoundInTheBooks) {
    company.create({"CONTAAFI"});
    DMLIVROS.TBLIVRODOC.setFile(Installation::folder() + "LIVRON03.DBF");
    Installation::add("CONTAAFI", {{"CODIGOAFI", "X"}, {"TIPCODAFI", "F"}});
    Installation::add("LIVRON03", {{"CLIFORDOC", "X"}, {"TIPONFDOC", "E"}});
    inForm(CONTACLI_ALTERACODIGO, "TFRMCONTACLIALTERACODIGO", [this] {
        enter("X", "Y");
        change();
    });
    EXPECT_EQ(column("CONTAAFI", "CODIGOAFI") + column("LIVRON03", "CLIFORDOC"), "YY");
}

TEST_F(CodeChange, AccountingEntriesAreFoundUnderTheirReceivablesNewKey) {
    company.create({"CONTBLOG", "CONTBH00"});
    const auto keyOf = [](const char* type, const char* party) {
        return CHAVEdoCOMPROMISSO(lanCOMPROMISSO_BAIXA, type, party, "N1/1") + "OPERA";
    };
    for (const char* type : {"P", "R"}) {
        Installation::add("CONTBLOG", {{"CODSISTEMA", "09"}, {"CHAVESIST", keyOf(type, "X")}});
        Installation::add("CONTBH00", {{"MESH00", "LG09"}, {"CHAVEH00", keyOf(type, "X")}, {"NUMHIST", 2}});
    }
    Installation::add("CONTBLOG", {{"CODSISTEMA", "12"}, {"CHAVESIST", "RX"}});
    inForm(CONTACLI_ALTERACODIGO, "TFRMCONTACLIALTERACODIGO", [this] {
        enter("X", "CLIENTE10");
        change();
    });
    const QString changed = keyOf("P", "X") + "|" + keyOf("R", "CLIENTE10");
    EXPECT_EQ(column("CONTBLOG", "CHAVESIST"), changed + "|RX");
    EXPECT_EQ(column("CONTBH00", "CHAVEH00"), changed);
}

TEST_F(CodeChange, ChangesNothingWhileATableIsInUse) {
    Installation::add("ESTOQMAT", {{"CODIGOMAT", "P1"}});
    Installation::add("ESTOQEXP", {{"CODMATEXP", "P1"}, {"COMPMAT", "P1"}});
    inForm(ESTOQMAT_ALTERACODIGO, "TFRMESTOQMATALTERACODIGO", [this] {
        enter("P1", "P2");
        Table held("ESTOQEXP.DBF");
        EXPECT_TRUE(held.open());
        change({"EM USO NA REDE", "NENHUM CÓDIGO FOI ALTERADO"});
        EXPECT_EQ(column("ESTOQMAT", "CODIGOMAT"), "P1");
        held.close();
        change();
    });
    EXPECT_EQ(
        column("ESTOQMAT", "CODIGOMAT") + column("ESTOQEXP", "CODMATEXP") + column("ESTOQEXP", "COMPMAT"),
        "P2P2P2");
}

TEST_F(CodeChange, AProductionKeepsTheExitsOfItsMaterials) {
    company.create({"ESTOQMOV", "ESTOQHMO"});
    Installation::add("ESTOQMAT", {{"CODIGOMAT", "KIT"}});
    for (const char* table : {"ESTOQMOV", "ESTOQHMO"})
        for (const char* origin : {"62", "50"})  // a purchase has the reference of its payables there
            Installation::add(table, {{"CODMATMOV", "A"}, {"ORIGEMMOV", origin}, {"REFEMOV", "KIT"}});
    inForm(ESTOQMAT_ALTERACODIGO, "TFRMESTOQMATALTERACODIGO", [this] {
        enter("KIT", "MESA");
        change();
    });
    EXPECT_EQ(column("ESTOQMOV", "REFEMOV") + " " + column("ESTOQHMO", "REFEMOV"), "MESA|KIT MESA|KIT");
}

TEST_F(CodeChange, ReachesTheOtherCompaniesOfItsCustomers) {
    hooks.foldersOfSharers = foldersOfSharers;
    company.create({"ZUNOEMPR"});
    const auto inFolderOf = [](const char* name, const QString& file) {
        return QString("C:\\DADOS\\%1\\").arg(name) + file;
    };
    for (const char* name : {"EMP01", "EMP02", "EMP03"}) {
        Installation::add("ZUNOEMPR", {{"EMPNOME", name}, {"EMPDIRETOR", name}});
        if (qstrcmp(name, "EMP01") == 0) continue;
        ASSERT_TRUE(files::makeFolder(inFolderOf(name, "")));
        for (const char* file : {"FATURINS.DBF", "FATURPED.DBF", "CONTACLI.DBF"})
            ASSERT_TRUE(files::copyFile(file, inFolderOf(name, file)));
    }
    for (const char* name : {"EMP01", "EMP02", "EMP03"})
        ASSERT_TRUE(files::writeFile(inFolderOf(name, "CONTACLI_X.JPG"), "foto"));
    Table filial(inFolderOf("EMP02", "FATURINS.DBF"));
    ASSERT_TRUE(filial.open(OpenMode::Shared, IndexUse::Ignore));
    Installation::change(filial, {{"CADCLI", "\\DADOS\\EMP01\\CONTACLI"}});
    filial.close();
    inForm(CONTACLI_ALTERACODIGO, "TFRMCONTACLIALTERACODIGO", [this] {
        enter("X", "Y");
        change();
    });
    for (const auto& [name, code] : {std::pair{"EMP01", "Y"}, {"EMP02", "Y"}, {"EMP03", "X"}}) {
        EXPECT_TRUE(files::fileExists(inFolderOf(name, QString("CONTACLI_%1.JPG").arg(code)))) << name;
        Table orders(inFolderOf(name, "FATURPED.DBF"));
        EXPECT_TRUE(orders.open(OpenMode::Shared, IndexUse::Ignore));
        EXPECT_EQ(orders.text("CODCLIPED"), code) << name;
    }
}

// The customers' prices are common, the products are not.
TEST_F(CodeChange, TellsThatAnotherCompanysProductsHaveTheCodeToo) {
    hooks.foldersOfSharers = foldersOfSharers;
    company.create({"ZUNOEMPR", "CONTATPR"});
    Installation::add("ESTOQMAT", {{"CODIGOMAT", "A7"}});
    const QString branch = "C:\\DADOS\\EMP02\\";
    ASSERT_TRUE(files::makeFolder(branch));
    for (const char* file : {"FATURINS.DBF", "ESTOQMAT.DBF"})
        ASSERT_TRUE(files::copyFile(file, branch + file));
    for (const char* name : {"EMP01", "EMP02"})
        Installation::add("ZUNOEMPR", {{"EMPNOME", name}, {"EMPDIRETOR", name}});
    Table folders(branch + "FATURINS.DBF");
    ASSERT_TRUE(folders.open(OpenMode::Shared, IndexUse::Ignore));
    Installation::change(folders, {{"CADCLI", "\\DADOS\\EMP01\\CONTACLI"}});
    folders.close();
    inForm(ESTOQMAT_ALTERACODIGO, "TFRMESTOQMATALTERACODIGO", [this] {
        enter("A7", "A8");
        user.find<QCheckBox>("CHKFAZESTIMATIVA").setChecked(false);
        user.answer("Arquivo de Preços por Cliente", "Não");
        user.press("BTNATUALIZA");
        change();
    });
}

TEST_F(CodeChange, ANotesKeyMayHoldTheDigitsOfAProduct) {
    const QString key = QString(40, '3') + "1234";
    company.create({"FATUROPE"});
    company.open({"FATUROPE"});
    Installation::add("ESTOQMAT", {{"CODIGOMAT", "1234"}});
    EXPECT_TRUE(writeOrderReference(1, key) &&
                FATUROPE_GRAVAITEM({1, opeDESCRICAOdoPRODUTO, "1234"}, {"AZUL"}));
    inForm(ESTOQMAT_ALTERACODIGO, "TFRMESTOQMATALTERACODIGO", [this] {
        enter("1234", "P2");
        change();
    });
    company.open({"FATUROPE"});
    EXPECT_EQ(readOrderReference(1), key);
    EXPECT_EQ(FATUROPE_LEITEM({1, opeDESCRICAOdoPRODUTO, "P2"}), QStringList{"AZUL"});
}

TEST_F(CodeChange, KilledAndStartedAgainItChangesAllTablesOrNone) {
    company.open({"FATURPED", "CONTACOM"});
    for (int number = 2; number <= 150; ++number) {
        Installation::add("FATURPED", {{"NUMEROPED", number}, {"CODCLIPED", "X"}});
        Installation::add("CONTACOM",
                          {{"CLIFORCOM", "X"}, {"TIPOCOMCOM", "R"}, {"REFECOM", QString::number(number)}});
    }
    DBCLOSEGERAL();
    const auto currentCode = [] { return column("CONTACLI", "CODIGOCLI").right(1); };
    killAgainAndAgain(
        [&](auto life) {
            const QString code = currentCode();
            inForm(CONTACLI_ALTERACODIGO, "TFRMCONTACLIALTERACODIGO", [&] {
                enter(code, code == "X" ? "Y" : "X");
                dieIn(life);
                change();
            });
        },
        [&] {
            const QString code = currentCode();
            EXPECT_EQ(column("FATURPED", "CODCLIPED").split('|'), QStringList(150, code));
            EXPECT_EQ(column("CONTACOM", "CLIFORCOM").split('|'), QStringList(149, code));
            Table commitments(DMCONTAS.TBCONTACOM.path());
            EXPECT_TRUE(commitments.open() && commitments.seek(code, "150"));
        });
}

TEST_F(CodeChange, TellsMunicipalitiesByTheirState) {
    for (const auto& [name, state] : {std::pair{"BOM JESUS", "PI"}, {"BOM JESUS", "RS"}, {"TERESINA", "PI"}})
        Installation::add("CONTAMUN", {{"CIDADEMUN", name}, {"ESTADOMUN", state}});
    Installation::change("EMPREINS", {{"CIDADEECT", "BOM JESUS"}, {"ESTADOECT", "PI"}});
    inForm(CONTAMUN_ALTERACODIGO, "TFRMCONTAMUNALTERACODIGO", [this] {
        user.type("TXTESTADOMUN", "RS");
        enter("BOM JESUS", "VACARIA");
        user.type("TXTESTADOMUN", "PI");
        enter("BOM JESUS", "TERESINA", "Confirma a transferência", "Sim");
        change();
    });
    EXPECT_EQ(column("CONTACLI", "CIDADECLI"), "TERESINA|VACARIA");
    EXPECT_EQ(column("EMPREINS", "CIDADEECT"), "TERESINA");
    EXPECT_EQ(column("CONTAMUN", "CIDADEMUN"), "BOM JESUS|TERESINA|VACARIA");
}

// A list of postal codes had brought the city once more, without its accent and its rates.
TEST_F(CodeChange, AMunicipalityThatBecomesAnotherOneBringsItsRatesAndSites) {
    company.create({"LIVROSER", "CONTASER"});
    for (const auto& [name, code, withholds] :
         {std::tuple{"SANTO ANDRE", "STAND", "S"}, {"SANTO ANDRÉ", "TAND1", ""}})
        Installation::add(
            "CONTAMUN",
            {{"CIDADEMUN", name}, {"ESTADOMUN", "SP"}, {"CODZUNOMUN", code}, {"RETISSMUN", withholds}});
    for (const auto& [service, city, rate] :
         {std::tuple{"0719", "", 5}, {"0719", "STAND", 3}, {"1401", "STAND", 4}, {"1401", "TAND1", 2}})
        Installation::add("LIVROSER", {{"CODSERSMU", service}, {"CODMUNSMU", city}, {"ALIQISSSMU", rate}});
    Installation::add("CONTASER", {{"CODCLICON", "X"}, {"MUNPRESER", "STAND"}});
    Installation::change("FATURPED", {{"MUNPREPED", "STAND"}});
    inForm(CONTAMUN_ALTERACODIGO, "TFRMCONTAMUNALTERACODIGO", [this] {
        user.type("TXTESTADOMUN", "SP");
        enter("SANTO ANDRE", "SANTO ANDRÉ", "Só um deles tem retenção do ISS", "Sim");
        change();
    });
    EXPECT_EQ(column("LIVROSER", "CODMUNSMU"), "|TAND1|STAND|TAND1");
    EXPECT_EQ(column("CONTASER", "MUNPRESER") + column("FATURPED", "MUNPREPED"), "TAND1TAND1");
}

TEST_F(CodeChange, TakesGroupsForCodesWhereThatMakesNoTwoAlike) {
    for (const auto& [code, group] : {std::pair{"A", "G"}, {"B", "G"}, {"C", "C"}, {"D", "C"}})
        Installation::add("CONTACLI", {{"CODIGOCLI", code}, {"GRUPOCLI", group}});
    const std::string report = inForm(CONTACLI_ALTERACODIGO, "TFRMCONTACLIALTERACODIGO", [this] {
        user.type("TXTCODIGOATUAL", "SERIE");
        user.type("TXTCODIGONOVO", "SERIE");
        user.answer("Grupo do Cliente", "Sim");
        user.answer("EM FUNÇÃO DOS ERROS");
        user.choosePath("C:\\DADOS");
        user.press("BTNINFORMACODIGO");
        EXPECT_EQ(user.find<ListBox>("LBXALTERACOES").lines(), QStringList{"A  -->  G"});
        user.answer("abandonar", "Sim");
    });
    for (const char* line : {"CLIENTE SEM GRUPO INFORMADO: W", "SEM Alteração........:        1",
                             "Duplicidade de código..........:        2"})
        EXPECT_THAT(report, HasSubstr(line));
}

}  // namespace
