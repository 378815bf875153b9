// Two companies with common customers, products and stock, receivables, chart of accounts and fiscal books work beside
// each other for a month. Each has what it has when the other one does nothing, and the common tables have what both have.
#include <gmock/gmock.h>

#include <QScopedValueRollback>
#include <QTableWidget>
#include <random>

#include "billing_tables/services/contracted_service_record.h"
#include "finance/commitments/commitment.h"
#include "fiscal_books/accounting/chart/chart.h"
#include "fiscal_books/accounting/chart/structure_change.h"
#include "fiscal_books/accounting/entries/integration_file.h"
#include "fiscal_books/books/month_book.h"
#include "fiscal_files/documents/fiscal_document.h"
#include "framework/state/folders.h"
#include "framework/state/hooks.h"
#include "framework/state/state.h"
#include "framework/ui/run_remarks.h"
#include "orders/contract_billing/contract_billing.h"
#include "orders/contract_billing/grouped_orders.h"
#include "orders/integration/cancellation.h"
#include "orders/integration/fiscal_book.h"
#include "orders/quotes/quote_situation.h"
#include "orders/saving/proposed_product.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"
#include "platform/tables/table_files.h"
#include "products/catalogue/products.h"
#include "startup/companies/company_code.h"
#include "startup/companies/initialisation.h"
#include "startup/companies/table_owners.h"
#include "startup/entry/table_folders.h"
#include "startup/entry/table_folders_form.h"
#include "support/accounting.h"
#include "support/backup_windows.h"
#include "support/quote_company.h"
#include "support/ui/security_password.h"
#include "support/ui/test_user.h"

namespace {

constexpr int kSteps = 40;
const QString kCommonFolder = Installation::folder();

// A company, and the way that it takes whatever the other one does.
struct Worker {
    Worker(int place, unsigned seed) : number(place), random(seed * 2 + place) {}
    QString code() const { return QString("0%1").arg(number); }
    QString folder() const { return "C:\\DADOS\\EMP" + code() + "\\"; }
    int upTo(qsizetype count) { return int(random() % unsigned(count)); }

    int number, step = 0, lastNote = 0;
    int lastToIssue = 999'999;
    std::mt19937 random;
    QList<int> open, issued;
};

struct Holding : QuoteCompany {
    explicit Holding(const QStringList& common = {"CADCLI", "CADCOM", "CADPLA", "CADMAT", "CADDOC", "ZUNINS",
                                                  "CADUSU"})
        : accounting(company) {
        hooks.foldersOfSharers = foldersOfSharers;
        hooks.isCodeOfAnotherCompany = isCodeOfAnotherCompany;
        znGERAL.STR_I_LIVROS = defintCOM_INTEGRACAO_LOCAL;
        Accounting::addEventLine("VENDA", "ICMOP", Accounting::taxes, Accounting::taxesDue, "ICMS %");
        company.create({"ZUNOEMPR", "ZUNOUEMP", "ZUNOPUSU", "CONTADSC", "CONTAETC", "LIVRON03", "LIVROMER",
                        "LIVROOBS", "CONTAAFI", "LIVROINS"});
        company.add("CONTATCO", {{"CODIGOTCO", "BOL"}, {"NOMECOMTCO", "BOLETO"}, {"TIPOLANTCO", "R"}});
        company.add("FATURTSE", {{"CODSERCON", "00015"},
                                 {"DESCRTSE", "VIGIA %"},
                                 {"TOTDESTSE", 1},
                                 {"CODSERTSE", "1401"},
                                 {"CUSUNITSE", 100},
                                 {"FLAG_TSE", "NNSN"}});
        change("CONTACLI", {"C1"}, {{"FLAG_CLI", "     M         S"}});
        for (const char* code : {"01", "02"}) {
            company.add("ZUNOEMPR", {{"EMPNOME", code}, {"EMPDIRETOR", QString("EMP") + code}});
            company.add("CONTASER", {{"CODCLICON", "C1"},
                                     {"CODSERCON", "00015"},
                                     {"CODEMPSER", code},
                                     {"TIPOSERSER", "S"},
                                     {"DIAVECTO", "10"},
                                     {"QTDITESER", QString(code).toInt()}});
        }
        closeAndCreateAllTables();
        company.change("EMPREINS", {{"CODEMPINS", "01"}});
        company.change("FATURINS", {{"FLAG_FAT", QString(36, ' ') + "S"}});  // with the stock
        placeTables("FATURINS", {});
        makeSecondCompany(common);
    }

    static void placeTables(const QString& record, const QStringList& common) {
        Table folders(record.contains('\\') ? record : Installation::table(record).path());
        for (const TableFolder& group : tableFolders())
            if (Structure::expected("FATURINS")->indexOf(group.column) >= 0)
                Installation::change(folders, {{group.column.toLatin1().constData(),
                                                (common.contains(group.column) ? kCommonFolder : QString()) +
                                                    group.tables.first()}});
    }

    void makeSecondCompany(const QStringList& common) {
        const QString folder = Worker(2, 0).folder();
        files::makeFolder(folder);
        for (const QString& name : files::list(kCommonFolder + "*", files::Entries::Files))
            EXPECT_TRUE(files::copyFile(kCommonFolder + name, folder + name));
        Table second(folder + "EMPREINS.ADT");
        Installation::change(second, {{"CODEMPINS", "02"}, {"CGCINS", "60746948000112"}});
        placeTables(folder + "FATURINS.DBF", common);
    }

    void enter(const Worker& worker) {
        DBCLOSEGERAL();
        ASSERT_TRUE(files::setCurrentFolder(worker.folder()));
        PREP_EMPRESAATUAL(worker.code(), false);
        PREPENDENTRADA(DMARQUIVOS.TBARQINS, worker.folder() + "FATURINS.DBF");
        ARQ_PREPARA_CAMINHO();
        znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO = worker.code();
        company.open();
    }

    // It has common tables, too, and comes before the others.
    void addDamagedCompany() {
        const QString folder = Worker(0, 0).folder(), orders = DMFATURA.TBFATURPED.fileName();
        files::makeFolder(folder);
        ASSERT_TRUE(files::copyFile(Worker(2, 0).folder() + "FATURINS.DBF", folder + "FATURINS.DBF"));
        ASSERT_TRUE(files::writeFile(folder + orders, "damaged"));
        company.add("ZUNOEMPR", {{"EMPNOME", "00"}, {"EMPDIRETOR", "EMP00"}});
    }

    // Of the company that was entered last.
    static void changeCode(const QString& code) {
        EXPECT_TRUE(
            noteCodeOfRecords(znGERAL.KDIR_EMPRESAATUAL + "\\", znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO));
        DMARQUIVOS.TBEMPREINS.close();
        Installation::change("EMPREINS", {{"CODEMPINS", code}});
        znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO = code;
        carryCompanyCode();
    }

    static TmanFATURPED newOrder(Worker& worker) {
        TmanFATURPED order = worker.upTo(4) == 0
                                 ? serviceOrder(1000 * (1 + worker.upTo(6)))
                                 : goodsOrder({{worker.upTo(2) ? "A7" : "M3", 1 + worker.upTo(9)}});
        order.campCODTCPPED = QString("%1X").arg(1 + worker.upTo(3));
        order.campCODEVEPED = "VENDA";
        return order;
    }

    static void billContracts(const QString& onlyCustomer = {}) {
        TmanFATURPED defaults;
        defaults.campCODTCOPED = "BOL";
        ContractBilling billing({.services = {"03/2026", "01", "98", "S"},
                                 .issueDate = znGERAL.DATADIA,
                                 .firstCustomer = onlyCustomer,
                                 .lastCustomer = onlyCustomer.isEmpty() ? "ÿ" : onlyCustomer,
                                 .isPreview = false},
                                defaults);
        ASSERT_TRUE(DMCONTAS.TBCONTACLI.seek("C1"));
        (void)billing.billCustomer();
        billing.finish();
    }

    static void work(Worker& worker) {
        znGERAL.DATADIA = QDate(2026, 3, 1 + 30 * worker.step / kSteps);
        if (worker.step == kSteps / 2) return billContracts();
        const int choice = worker.upTo(10);
        if (choice < 4 || worker.open.isEmpty()) {
            worker.open << saved(newOrder(worker)).campNUMEROPED;
        } else if (choice < 5) {
            TmanFATURPED order = loaded(worker.open[worker.upTo(worker.open.size())]);
            for (auto& line : order.KTBPEDPRODUTOS) line.PEM_QTDITEPEM += 1;
            saved(order);
        } else if (choice < 6) {
            EXPECT_TRUE(deleteOpenOrder(loaded(worker.open.takeAt(worker.upTo(worker.open.size())))));
        } else if (choice < 9 || worker.issued.isEmpty()) {
            const int place = worker.upTo(worker.open.size()), number = worker.open[place];
            if (number > worker.lastToIssue) return;
            worker.open.removeAt(place);
            issued(loaded(number), ++worker.lastNote);
            worker.issued << number;
        } else {
            TmanFATURPED note = loaded(worker.issued.takeAt(worker.upTo(worker.issued.size())));
            // Who cancels it once more after a restore is told that its titles have gone.
            QStringList remarks;
            const QScopedValueRollback run(remarksOfRun, &remarks);
            EXPECT_TRUE(cancelIssuedOrder(note));
        }
    }

    // Of the company that was entered last: with the first one's tables, or in its own folder; or of all, as it has it.
    void place(const QString& table, const char* button, const QString& question = {}) {
        DBCLOSEGERAL();
        znGERAL.KDIR_EMPRESAPADRAO = kCommonFolder.mid(2).chopped(1);
        znGERAL.KSENHAdoUSUARIO_ATUAL = "ABC";
        typeSecurityPassword(user, "ABC");
        user.inForm("TFRMARQCONFIGURA", [&] {
            auto& grid = user.find<QTableWidget>("DBGDIRETORIOS");
            const auto row = grid.findItems(table, Qt::MatchStartsWith);
            ASSERT_FALSE(row.isEmpty());
            grid.setCurrentCell(row.first()->row(), 1);
            const auto isCommon = [&] { return grid.item(row.first()->row(), 1)->text().contains('\\'); };
            const bool wasCommon = isCommon(), isForAll = button == QString("BTNGERAL");
            const auto leaveContracts = [&] {
                if (table == "Cadastro de Clientes") user.answer("Serviços por Cliente: C:\\DADOS", "Sim");
            };
            if (isForAll) leaveContracts();
            if (isForAll) user.answer("Empresas Alteradas: 2");
            user.press(button);
            if (isCommon() != wasCommon) leaveContracts();
            if (!question.isEmpty()) user.answer(question, "Sim");
            user.press("BTNOK");
        });
        ARQ_CONFIGURA();
    }

    void empty(const Worker& worker) {
        enter(worker);
        DBCLOSEGERAL();
        typeSecurityPassword(user, "MOVDRAKSEL");
        user.answer("ELIMINAR todos os dados", "Sim");
        user.answer("FORAM MANTIDOS");
        user.answer("CONCLUÍDA COM SUCESSO");
        INICIALIZA_SOMENTE_MOVTOS(oriMENU_PRINCIPAL);
    }

    Accounting accounting;
    TestUser user;
};

// The records for which `isMeant`, sorted.
QStringList recordsOf(
    const QString& folder, const QString& table, const QString& columns,
    const std::function<bool(const Table&)>& isMeant = [](auto&) { return true; }) {
    Table records(folder +
                  (table.startsWith("LIVRON") ? table + ".DBF" : Installation::table(table).fileName()));
    openWithAnyIndex(records);
    QStringList found;
    for (bool more = records.first(); more; more = records.next()) {
        if (!isMeant(records)) continue;
        QStringList values{table};
        for (const QString& column : columns.split(' ')) values << records.text(column);
        found << values.join('|');
    }
    found.sort();
    return found;
}

struct Month {
    QStringList ofEach[2];  // what can be told to be one company's
    QStringList together;   // what is in the common tables
    QStringList titles, contracts;
    QMap<QString, double> sums;
};

// One of the companies has a backup at one step, and issues only the orders in it until another one. There it may come
// back, and the same work is done again.
class Interruption {
  public:
    Interruption(Holding& holding, int company, bool isRestored)
        : m_holding(holding), m_company(company), m_isRestored(isRestored) {}

    void before(Worker& worker) {
        if (worker.number != m_company) return;
        if (worker.step == 14 && !m_atBackup) {
            worker.lastToIssue = worker.open.isEmpty() ? 0 : std::ranges::max(worker.open);
            m_atBackup = worker;
            if (m_isRestored) work(worker, [&] { backUp(m_holding.user); });
        } else if (worker.step == 24 && std::exchange(m_isRestored, false)) {
            worker = *m_atBackup;
            work(worker, [&] {
                // The first one keeps the tables of both.
                hooks.companiesWithOurTables = [&] { return QStringList(m_company == 1 ? 1 : 0, "02"); };
                restoreBackup(m_holding.user, "Recuperação concluída com sucesso",
                              m_company == 1 ? "ACOMPANHAM OS PEDIDOS" : "");
            });
        } else if (worker.step == 24) {
            worker.lastToIssue = 999'999;
        }
    }

  private:
    void work(const Worker& worker, const std::function<void()>& work) {
        DBCLOSEGERAL();
        work();
        m_holding.enter(worker);
    }

    Holding& m_holding;
    const int m_company;
    bool m_isRestored;
    std::optional<Worker> m_atBackup;
};

Month live(const QList<int>& companies, unsigned seed, int emptied = 0, int interrupted = 0,
           bool isRestored = false) {
    Holding holding;
    Interruption interruption(holding, interrupted, isRestored);
    std::mt19937 turns(seed);
    Worker workers[] = {{1, seed}, {2, seed}};
    while (workers[0].step < kSteps || workers[1].step < kSteps) {
        Worker& worker = workers[turns() % 2];
        const int last = std::min(kSteps, worker.step + 1 + int(turns() % 4));
        if (worker.step == last) continue;
        const bool isAtWork = companies.contains(worker.number);
        if (isAtWork) holding.enter(worker);
        for (; worker.step < last; ++worker.step) {
            interruption.before(worker);
            if (isAtWork) Holding::work(worker);
        }
    }
    if (emptied) holding.empty(workers[emptied - 1]);
    DBCLOSEGERAL();

    Month month;
    const auto isOfContract = [](const Table& order) { return order.text("ORIGEMPED") == "T"; };
    const auto isOther = [&](const Table& order) { return !isOfContract(order); };
    const auto isLogged = [](const Table& entry) { return !entry.text("CHAVESIST").startsWith('8'); };
    for (const Worker& worker : workers) {
        if (!companies.contains(worker.number)) continue;
        QStringList& own = month.ofEach[worker.number - 1];
        own += recordsOf(worker.folder(), "FATURPED",
                         "NUMEROPED SITUAPED NUMNFPED DATCONTPED VALCONTPED VALLIQPED VALRETPIS", isOther);
        own +=
            recordsOf(kCommonFolder, "CONTBLOG", "CHAVESIST VALLANLOG DATLANINT CONTADEB", [&](auto& entry) {
                return isLogged(entry) && entry.text("CHAVESIST").mid(7, 2) == worker.code();
            });
        month.contracts += recordsOf(worker.folder(), "FATURPED", "NUMEROPED VALCONTPED", isOfContract);
    }
    month.together +=
        recordsOf(kCommonFolder, "CONTBLOG", "CHAVESIST VALLANLOG DATLANINT CONTADEB", isLogged);
    month.titles =
        recordsOf(kCommonFolder, "CONTACOM", "CODEMPCOM CLIFORCOM NUMNOTACOM VECTOCOM VALTITCZ SITUACOM");
    month.together += recordsOf(kCommonFolder, "CONTBINT", "DATALAN CONTAD CONTAC VALORLAN HISTLAN");
    month.together +=
        recordsOf(kCommonFolder, "LIVRON03", "CODEMPDOC CLIFORDOC SITUADOC VALCONTDOC VALICMDOC");
    month.together += recordsOf(kCommonFolder, "LIVROMER", "CODMATMER QTDITEMER VALCONTMER");
    month.together +=
        recordsOf(kCommonFolder, "ESTOQMOV", "CODMATMOV TIPONFMOV DATACONT CLIFORMOV QTDEMOV VALORTOT");
    Table products(kCommonFolder + "ESTOQMAT.DBF");
    openWithAnyIndex(products);
    for (bool found = products.first(); found; found = products.next())
        for (const char* column : {"QTDEATU", "QTDEPED"})
            month.sums[column + products.text("CODIGOMAT")] += products.number(column);
    return month;
}

}  // namespace

TEST(CommonTables, EachOfTwoCompaniesHasWhatItHasAlone) {
    for (unsigned seed = 1; seed <= 2; ++seed) {
        SCOPED_TRACE(seed);
        const Month both = live({1, 2}, seed), first = live({1}, seed), second = live({2}, seed);
        EXPECT_EQ(both.ofEach[0], first.ofEach[0]);
        EXPECT_EQ(both.ofEach[1], second.ofEach[1]);
        EXPECT_THAT(both.together, testing::UnorderedElementsAreArray(first.together + second.together));
        EXPECT_THAT(both.titles, testing::UnorderedElementsAreArray(first.titles + second.titles));
        EXPECT_THAT(both.contracts, testing::UnorderedElementsAreArray(first.contracts + second.contracts));
        for (const auto& [column, sum] : both.sums.asKeyValueRange())
            EXPECT_NEAR(sum, first.sums[column] + second.sums[column], 0.00005) << column.toStdString();
    }
}

TEST(CommonTables, AfterARestoreTheSameWorkGivesTheSameMonth) {
    for (const auto& [company, seed] : {std::pair(2, 13U), {2, 14U}, {1, 13U}, {1, 14U}}) {
        SCOPED_TRACE(testing::Message() << "company " << company << ", seed " << seed);
        const Month whole = live({1, 2}, seed, 0, company), restored = live({1, 2}, seed, 0, company, true);
        EXPECT_EQ(restored.ofEach[0], whole.ofEach[0]);
        EXPECT_EQ(restored.ofEach[1], whole.ofEach[1]);
        EXPECT_THAT(restored.together, testing::UnorderedElementsAreArray(whole.together));
        EXPECT_THAT(restored.titles, testing::UnorderedElementsAreArray(whole.titles));
        EXPECT_EQ(restored.contracts, whole.contracts);
        EXPECT_EQ(restored.sums, whole.sums);
    }
}

// By chance this is rare.
TEST(CommonTables, NotesWithOneNumberForOneOrderAndCustomerStayApart) {
    Holding holding;
    Worker workers[] = {{1, 0}, {2, 0}};
    for (const Worker& worker : workers) {
        holding.enter(worker);
        Holding::issued(Holding::saved(Holding::goodsOrder({{"A7", worker.number}})), 1);
    }
    for (const int cancelled : {1, 2}) {
        holding.enter(workers[cancelled - 1]);
        TmanFATURPED note = Holding::loaded(1);
        EXPECT_TRUE(cancelIssuedOrder(note));
        EXPECT_EQ(recordsOf(kCommonFolder, "ESTOQMOV", "QTDEMOV"),
                  cancelled == 1 ? QStringList{"ESTOQMOV|2.0000"} : QStringList());
    }
}

TEST(CommonTables, WhatOneBranchHasSoldComesBackToAnotherAsItWasPaid) {
    Holding holding;
    holding.enter({1, 0});
    TmanFATURPED sale = Holding::goodsOrder({});
    Holding::addProduct(sale, "A7", 2, 80).PEM_ALIQICMPEM_AliquotaPropria = 12;
    sale = Holding::issued(Holding::saved(sale), 1);
    const QString key = "35260311222333000181550010000000011070012342";
    Holding::change("FATURPED", {sale.campNUMEROPED}, {{"IDENFEPED", key}});

    holding.enter({2, 0});
    Holding::issued(Holding::saved(Holding::goodsOrder({{"A7", 9}})), 1);
    Holding::addCfop("1.202", {{"OPERAFIS", "D"}, {"CSTPISFIS", "98"}, {"CSTFINFIS", "98"}});
    int searches = 0;  // of all branches: for what is typed, and with each save
    const QScopedValueRollback hook(hooks.foldersOfSharers);
    hooks.foldersOfSharers = [&](const Table& table) {
        searches += &table == &DMESTOQUE.TBESTOQmat;
        return foldersOfSharers(table);
    };
    for (const int quantity : {2, 1}) {
        TmanFATURPED order = Holding::goodsOrder({{"A7", quantity}});
        Holding::makeReturn(order, "1.202", 1, key);
        order.campTIPONFPED = "E";
        ASSERT_TRUE(ESTOQMAT.seek({"A7"}));
        order.KTBPEDPRODUTOS[0].PEM_CUSDIGPEM = proposedPriceOfItem(order, returnedNote(order), {}).value;
        if (quantity == 1) holding.user.answer("2,0000 na nota, 2,0000 em outras devoluções, 1,0000 nesta");
        order = Holding::saved(order);
        EXPECT_EQ(order.campVALMATPED, 80 * quantity);
        EXPECT_EQ(order.campVALICMPED, 9.6 * quantity);
        if (quantity == 2) Holding::issued(order, 2);
    }
    EXPECT_EQ(searches, 3);

    holding.enter({1, 0});
    ASSERT_TRUE(DMFATURA.TBFATURPED.seek(sale.campNUMEROPED));
    holding.user.answer("JÁ DEVOLVEU MERCADORIAS DESTA NOTA COM A NOTA FISCAL 000002");
    EXPECT_FALSE(VALIDACAOdoCANCELAMENTO(sale, cadFATURPED));
}

TEST(CommonTables, WhatCameBackToOneBranchDoesNotComeBackToAnother) {
    Holding holding({"CADCLI", "CADMAT", "ZUNINS", "CADUSU"});  // each has its own books
    holding.addDamagedCompany();
    const QString keys[]{"35260311222333000181550010000000031070012347",
                         "35260311222333000181550010000000041070012344"};
    TmanFATURPED sales[2];
    const auto returned = [&](int quantity, int note) {
        TmanFATURPED order = Holding::goodsOrder({{"A7", quantity}});
        Holding::makeReturn(order, "1.202", note + 3, keys[note]);
        order.campTIPONFPED = "E";
        return order;
    };
    for (const int company : {2, 1}) {
        holding.enter({company, 0});
        Holding::addCfop("1.202", {{"OPERAFIS", "D"}, {"CSTPISFIS", "98"}, {"CSTFINFIS", "98"}});
    }
    for (const int note : {0, 1}) {
        sales[note] = Holding::issued(Holding::saved(Holding::goodsOrder({{"A7", 2}})), note + 3);
        Holding::change("FATURPED", {sales[note].campNUMEROPED}, {{"IDENFEPED", keys[note]}});
    }
    EXPECT_TRUE(cancelIssuedOrder(sales[1]));

    holding.enter({2, 0});
    Holding::issued(Holding::saved(returned(2, 0)), 2);
    EXPECT_FALSE(PESQUISA_NF_REFERENCIADA(returned(2, 1)));
    EXPECT_THAT(KMENS_GERAL.toStdString(), testing::HasSubstr("REFERENCIADA FOI CANCELADA"));

    holding.enter({1, 0});
    holding.user.answer("2,0000 na nota, 2,0000 em outras devoluções, 1,0000 nesta");
    TmanFATURPED byNumber = returned(1, 0);
    Holding::makeReturn(byNumber, "1.202", 3);
    Holding::saved(byNumber);
    holding.enter({2, 0});
    holding.user.answer("2,0000 na nota, 3,0000 em outras devoluções, 1,0000 nesta");
    Holding::saved(returned(1, 0));

    holding.enter({1, 0});
    ASSERT_TRUE(DMFATURA.TBFATURPED.seek(sales[0].campNUMEROPED));
    holding.user.answer("JÁ DEVOLVEU MERCADORIAS DESTA NOTA COM A NOTA FISCAL 000002");
    EXPECT_FALSE(VALIDACAOdoCANCELAMENTO(sales[0], cadFATURPED));
}

// Each shop has its own stock, with the products of the factory.
TEST(CommonTables, WhatAnotherStockHasSoldComesBackAsItWasPaidIfItIsTheSameProduct) {
    Holding holding({"CADCLI", "ZUNINS", "CADUSU"});
    for (const bool isSame : {true, false}) {
        holding.enter({1, 0});
        TmanFATURPED sale = Holding::goodsOrder({});
        Holding::addProduct(sale, "A7", 2, 80);
        Holding::addProduct(sale, "M3", 1);
        const int note = isSame ? 5 : 6;
        sale = Holding::issued(Holding::saved(sale), note);
        const QString key = isSame ? "35260311222333000181550010000000051070012341"
                                   : "35260311222333000181550010000000061070012349";
        Holding::change("FATURPED", {sale.campNUMEROPED}, {{"IDENFEPED", key}});
        holding.enter({2, 0});
        Holding::change("ESTOQMAT", {isSame ? "M3" : "A7"}, {{"NOMEMAT", "PORCA"}});
        TmanFATURPED order = Holding::goodsOrder({{"A7", 1}});
        Holding::makeReturn(order, "1.202", note, key);
        order.campTIPONFPED = "E";
        ASSERT_TRUE(ESTOQMAT.seek({"A7"}));
        EXPECT_EQ(proposedPriceOfItem(order, returnedNote(order), {}).value, isSame ? 80 : 100);
    }
}

// Its drills would be sold under the NCM of putty.
TEST(CommonTables, TheProductsOfAnotherCompanyComeWithTheirClassifications) {
    Holding holding({"ZUNINS", "CADUSU"});
    holding.enter({2, 0});
    Holding::change("ESTOQCLF", {"01"}, {{"CODNCMCLF", "3214.10.10"}});
    holding.place("Cadastro de Produtos", "BTNPADRAO", "\n01: 7318.15.00 -> 3214.10.10\n");
    holding.place("Tabela de Classificação Fiscal", "BTNPADRAO");
}

TEST(CommonTables, BooksHaveTheNotesOfEachCompanyApart) {
    Holding holding;
    const auto booked = [] {
        return recordsOf(kCommonFolder, "LIVRON03", "CODEMPDOC SITUADOC NUMEVECCED VALCONTDOC");
    };
    const auto declared = [] {
        QStringList values;
        forEachBookDocument(3, msgSEM_MENSAGEM, {},
                            [&](const Table& document) { values << document.text("VALCONTDOC"); });
        TarqLIVRODOCSKIP reader("03/2026", "03/2026");
        while (reader.ARQNEXT()) values << reader.oARQparaSKIPGERAL->text("VALCONTDOC");
        return values.join(' ');
    };
    for (const int company : {1, 2}) {
        holding.enter({company, 0});
        Holding::issued(Holding::saved(Holding::goodsOrder({{"A7", company}})), 1);
    }
    EXPECT_EQ(booked(), (QStringList{"LIVRON03|01|S|0|110.00", "LIVRON03|02|S|0|220.00"}));
    EXPECT_EQ(declared(), "220.00 220.00");

    TmanFATURPED note = Holding::loaded(1);
    note.KTBDESCRCCEPED = {"peso corrigido"};
    EXPECT_TRUE(writeBookLetter(note, 3, "135"));
    holding.enter({1, 0});
    EXPECT_EQ(declared(), "110.00 110.00");
    note = Holding::loaded(1);
    EXPECT_TRUE(cancelIssuedOrder(note));
    EXPECT_EQ(booked(), (QStringList{"LIVRON03|01|C|0|110.00", "LIVRON03|02|S|3|220.00"}));

    holding.enter({2, 0});
    Holding::changeCode("07");
    EXPECT_EQ(booked(), (QStringList{"LIVRON03|01|C|0|110.00", "LIVRON03|07|S|3|220.00"}));
    EXPECT_TRUE(EXCLUSAOouCANCELAMENTOdeDOCUMENTOnoFISCAL(Holding::loaded(1), ftEXCLUSAO));
    EXPECT_EQ(booked(), QStringList{"LIVRON03|01|C|0|110.00"});
    EXPECT_EQ(recordsOf(kCommonFolder, "LIVROMER", "QTDITEMER"), QStringList{"LIVROMER|1.0000"});
}

// The headquarters bills, too.
TEST(CommonTables, ACompanyThatConsolidatesAnotherTakesNeitherItsTitlesNorItsNotes) {
    Holding holding;
    for (const int company : {2, 1}) {
        holding.enter({company, 0});
        znGERAL.KISCONSOLIDADORA = company == 1;
        Holding::issued(Holding::saved(Holding::goodsOrder({{"A7", company}})), 1);
    }
    EXPECT_EQ(recordsOf(kCommonFolder, "CONTACOM", "CODEMPCOM VALTITCZ"),
              (QStringList{"CONTACOM|01|110.00", "CONTACOM|02|220.00"}));
    EXPECT_EQ(recordsOf(kCommonFolder, "LIVRON03", "CODEMPDOC VALCONTDOC"),
              (QStringList{"LIVRON03|01|110.00", "LIVRON03|02|220.00"}));
}

TEST(CommonTables, ACompanyFindsItsGoodsAndTitlesAgainAfterItsCodeWasChanged) {
    Holding holding;
    TmanFATURCTV quote;
    const auto moveQuote = [&](const char* situation) {
        holding.user.answer("Confirma", "Sim");
        EXPECT_TRUE(CTV_ATUALIZA_MANUT_KMENS(quote, situation, {}));
    };
    for (const int company : {1, 2}) {
        holding.enter({company, 0});
        Holding::issued(Holding::saved(Holding::goodsOrder({{"A7", company}})), 1);
        quote = Holding::emptyQuote();
        quote.MATBASFATC = "+";
        Holding::quoteProduct(quote, "A7", company);
        quote = Holding::stored(quote);
        moveQuote("C");
    }
    Holding::changeCode("07");
    TmanFATURPED note = Holding::loaded(1);
    EXPECT_TRUE(cancelIssuedOrder(note));
    moveQuote("N");
    EXPECT_EQ(recordsOf(kCommonFolder, "ESTOQMOV", "QTDEMOV"),
              (QStringList{"ESTOQMOV|1.0000", "ESTOQMOV|1.0000"}));
    EXPECT_THAT(recordsOf(kCommonFolder, "CONTACOM", "CODEMPCOM"), testing::Each(QString("CONTACOM|01")));
}

// Older versions gave it that of its model.
TEST(CommonTables, ACompanyThatGetsACodeOfItsOwnKeepsItsTitlesAndNotes) {
    Holding holding;
    const auto titles = [] { return recordsOf(kCommonFolder, "CONTACOM", "CODEMPCOM VALTITCZ").join(' '); };
    const auto booked = [] { return recordsOf(kCommonFolder, "LIVRON03", "CODEMPDOC SITUADOC").join(' '); };
    for (const int company : {1, 2}) {
        holding.enter({company, 0});
        znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO = "01";
        const int order = Holding::saved(Holding::goodsOrder({{"A7", company}})).campNUMEROPED;
        if (company == 2) Holding::change("FATURPED", {order}, {{"IDENFEPED", "35260360746948000112"}});
        Holding::issued(Holding::loaded(order), company);
    }
    const int service = Holding::saved(Holding::serviceOrder(300)).campNUMEROPED;
    Holding::change("FATURPED", {service}, {{"NUMNFEPED", 501}});
    Holding::issued(Holding::loaded(service), 7);
    EXPECT_EQ(titles(), "CONTACOM|01|110.00 CONTACOM|01|220.00 CONTACOM|01|300.00");
    znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO = "02";
    carryCompanyCode();
    EXPECT_EQ(titles(), "CONTACOM|01|110.00 CONTACOM|02|220.00 CONTACOM|02|300.00");
    EXPECT_EQ(booked(), "LIVRON03|01|S LIVRON03|02|S LIVRON03|02|S");
    TmanFATURPED note = Holding::loaded(1);
    EXPECT_TRUE(cancelIssuedOrder(note));
    EXPECT_EQ(titles(), "CONTACOM|01|110.00 CONTACOM|02|300.00");
    EXPECT_EQ(booked(), "LIVRON03|01|S LIVRON03|02|C LIVRON03|02|S");
}

TEST(CommonTables, QuotesOfOneNumberThatAreWrittenOffStayApart) {
    Holding holding;
    TmanFATURCTV quotes[2];
    const auto move = [&](int company, const char* situation) {
        holding.user.answer("Confirma", "Sim");
        EXPECT_TRUE(CTV_ATUALIZA_MANUT_KMENS(quotes[company - 1], situation, {}));
        return recordsOf(kCommonFolder, "ESTOQMOV", "QTDEMOV");
    };
    for (const int company : {1, 2}) {
        holding.enter({company, 0});
        quotes[company - 1] = Holding::emptyQuote();
        Holding::quoteProduct(quotes[company - 1], "A7", company);
        quotes[company - 1] = Holding::stored(quotes[company - 1]);
        EXPECT_EQ(move(company, "C").size(), company);
    }
    EXPECT_EQ(move(2, "N"), QStringList{"ESTOQMOV|1.0000"});
    holding.enter({1, 0});
    EXPECT_EQ(move(1, "N"), QStringList());
}

// Neither stock nor receivables come back with it: the first one has them, but others work there, too.
static void restoreWithCommonTables(int company, bool isBeforeLogin) {
    SCOPED_TRACE(testing::Message() << "company " << company << (isBeforeLogin ? " before the login" : ""));
    Holding holding;
    const auto held = [] { return Holding::figure("ESTOQMAT", {"A7"}, "QTDEPED"); };
    const auto moved = [] { return Holding::figure("ESTOQMAT", {"A7"}, "QTDEATU"); };
    holding.enter({3 - company, 0});
    Holding::saved(Holding::goodsOrder({{"A7", 1}}));
    holding.enter({company, 0});
    Holding::saved(Holding::goodsOrder({{"A7", 5}}));
    TmanFATURPED altered = Holding::goodsOrder({{"M3", 1}});
    altered.campCODEVEPED = "VENDA";
    altered = Holding::saved(altered);
    TmanFATURCTV quote = Holding::emptyQuote();
    Holding::quoteProduct(quote, "A7", 2);
    quote = Holding::stored(quote);
    DBCLOSEGERAL();
    backUp(holding.user);

    holding.enter({company, 0});
    Holding::issued(Holding::loaded(1), 1);
    Installation::change(DMCONTAS.TBCONTACOM, {{"SITUACOM", "B"}});  // paid
    TmanFATURCTV lostQuote = Holding::emptyQuote();
    Holding::quoteProduct(lostQuote, "A7", 10);
    lostQuote = Holding::stored(lostQuote);
    for (TmanFATURCTV* one : {&quote, &lostQuote}) {
        holding.user.answer("Confirma", "Sim");
        EXPECT_TRUE(CTV_ATUALIZA_MANUT_KMENS(*one, "C", {}));
    }
    altered = Holding::loaded(altered.campNUMEROPED);
    altered.KTBPEDPRODUTOS[0].PEM_QTDITEPEM = 4;
    Holding::saved(altered);
    TmanFATURPED lost = Holding::goodsOrder({{"A7", 3}});
    lost.campCODEVEPED = "VENDA";
    Holding::saved(lost);
    EXPECT_EQ(moved(), -17);
    DBCLOSEGERAL();
    if (isBeforeLogin) {
        for (const DataModule* module : DataModule::all())
            for (Table* table : module->tables()) PREPDATABASENAME(*table, "");
        znGERAL.IS_I_ESTOQUE = znGERAL.IS_I_CONTAS = false;
    }
    hooks.companiesWithOurTables = [&] { return QStringList(company == 1 ? 1 : 0, "02"); };
    restoreBackup(holding.user, "Recuperação concluída com sucesso",
                  company == 1 ? "ACOMPANHAM OS PEDIDOS" : "");

    znGERAL.IS_I_ESTOQUE = znGERAL.IS_I_CONTAS = true;
    holding.enter({company, 0});
    if (isBeforeLogin) {
        DBCLOSEGERAL();
        settleRestoredOrders();
        holding.enter({company, 0});
    }
    EXPECT_EQ(held(), -6);
    EXPECT_EQ(moved(), 0);
    EXPECT_EQ(Holding::rows("CONTBLOG", "CHAVESIST VALLANLOG"),
              QString("      20%1ICMOP|18;      20%1OPERA|110").arg(company));
    Holding::issued(Holding::loaded(1), 1);
    EXPECT_EQ(held(), -1);
    EXPECT_EQ(moved(), -5);
    EXPECT_EQ(Holding::rows("CONTACOM", "REFECOM SITUACOM"), "M55-000001|B");
}

TEST(CommonTables, ARestoredCompanyMovesAndChargesNothingTwice) {
    for (const int company : {1, 2})
        for (const bool isBeforeLogin : {false, true}) restoreWithCommonTables(company, isBeforeLogin);
}

TEST(CommonTables, ANoteThatIsCancelledAgainFromTheHistoryGivesNoOthersGoodsBack) {
    Holding holding;
    int order = 0;
    for (const int company : {1, 2}) {  // both notes have the number 1
        holding.enter({company, 0});
        order = Holding::issued(Holding::saved(Holding::goodsOrder()), 1).campNUMEROPED;
    }
    Holding::moveToHistory(order);
    DBCLOSEGERAL();
    backUp(holding.user);
    const auto cancel = [&] {
        holding.enter({2, 0});
        TmanFATURPED note = Holding::loaded(order, cadFATURHPE);
        EXPECT_TRUE(cancelIssuedOrder(note));
        EXPECT_EQ(Holding::figure("ESTOQMAT", {"A7"}, "QTDEATU"), -10);
        DBCLOSEGERAL();
    };
    cancel();
    restoreBackup(holding.user, "Recuperação concluída com sucesso");
    holding.user.answer("O COMPROMISSO EXCLUÍDO TINHA");
    cancel();
}

TEST(CommonTables, ANoteThatIsIssuedAgainAfterARestoreIsOwedAsItsTitleSays) {
    Holding holding;
    holding.enter({2, 0});
    const int order = Holding::saved(Holding::serviceOrder(3000)).campNUMEROPED;
    Holding::issued(Holding::saved(Holding::serviceOrder(4000)), 1);
    DBCLOSEGERAL();
    backUp(holding.user);
    holding.enter({2, 0});
    const auto owed = [] { return Holding::rows("CONTACOM", "VALLIQCZ VALTITCZ"); };
    Holding::issued(Holding::loaded(order), 2);
    EXPECT_EQ(Holding::loaded(order).campVALLIQPED, 3000 - 325.5);
    Holding::change("CONTACOM", {"C1", Holding::loaded(order).KTBFATURA[0].PAR_REFEPAR}, {{"SITUACOM", "B"}});
    const QString before = owed();
    DBCLOSEGERAL();
    restoreBackup(holding.user, "Recuperação concluída com sucesso");
    holding.enter({2, 0});
    Holding::issued(Holding::loaded(order), 2);
    EXPECT_EQ(Holding::loaded(order).campVALLIQPED, 3000 - 325.5);
    EXPECT_EQ(owed(), before);
}

TEST(CommonTables, WhatWasSoldWithAContractIsNotBilledAgainAfterItsNoteWasLost) {
    Holding holding;
    holding.enter({2, 0});
    for (TmanFATURPED extra : {Holding::serviceOrder(50), Holding::goodsOrder({{"A7", 3}})}) {
        extra.campEMITENFPED = "M";
        extra.campMESREFFAT = "03/2026";
        Holding::saved(extra);
    }
    DBCLOSEGERAL();
    backUp(holding.user);
    holding.enter({2, 0});
    Holding::billContracts();
    Holding::issued(Holding::loaded(8'000'001), 1);
    const auto state = [] {
        return Holding::rows("CONTACOM", "VALTITCZ") +
               Holding::rows("ESTOQMAT", "CODIGOMAT QTDEATU QTDEPED") +
               Holding::rows("CONTATOT", "MESREFTOT FATACUMES");
    };
    const QString before = state();
    DBCLOSEGERAL();
    restoreBackup(holding.user, "Recuperação concluída com sucesso");
    holding.enter({2, 0});
    EXPECT_TRUE(ordersToGroup("C1", "04/2026").isEmpty());
    EXPECT_EQ(state().toStdString(), before.toStdString());
}

TEST(CommonTables, AQuoteThatIsLostWithARestoreStaysSoldOnceItWasPaid) {
    Holding holding;
    holding.enter({2, 0});
    DBCLOSEGERAL();
    backUp(holding.user);
    holding.enter({2, 0});
    for (const bool isPaid : {true, false}) {
        TmanFATURCTV quote = Holding::emptyQuote();
        quote.MATBASFATC = "+";
        Holding::quoteProduct(quote, "A7", isPaid ? 10 : 2);
        quote = Holding::stored(quote);
        holding.user.answer("Confirma", "Sim");
        EXPECT_TRUE(CTV_ATUALIZA_MANUT_KMENS(quote, "C", {}));
        if (isPaid) Installation::change(DMCONTAS.TBCONTACOM, {{"SITUACOM", "B"}});  // the first of three
    }
    DBCLOSEGERAL();
    restoreBackup(holding.user, "Recuperação concluída com sucesso");
    EXPECT_EQ(recordsOf(kCommonFolder, "ESTOQMOV", "QTDEMOV"), QStringList{"ESTOQMOV|10.0000"});
    EXPECT_EQ(recordsOf(kCommonFolder, "CONTACOM", "REFECOM").size(), 3);
}

TEST(CommonTables, RestoredRegistersHaveTheReservationsAndTitlesOfOtherCompaniesAsTheyAre) {
    Holding holding({"CADCLI", "CADMAT", "ZUNINS", "CADUSU"});
    holding.enter({1, 0});
    DBCLOSEGERAL();
    backUp(holding.user);
    holding.enter({2, 0});
    Holding::saved(Holding::goodsOrder({{"A7", 2}}));
    Holding::issued(Holding::saved(Holding::goodsOrder({{"A7", 4}})), 1);
    Installation::change(DMCONTAS.TBCONTACOM, {{"CODEMPCOM", "1"}});  // its code in an older version
    holding.enter({1, 0});
    DBCLOSEGERAL();
    hooks.companiesWithOurTables = [] { return QStringList(); };
    restoreBackup(holding.user, "Recuperação concluída com sucesso");
    EXPECT_EQ(recordsOf(kCommonFolder, "ESTOQMAT", "CODIGOMAT QTDEPED").first(), "ESTOQMAT|A7|-2.000");
    EXPECT_EQ(recordsOf(kCommonFolder, "CONTACLI", "QTDCOMACLI TOTALCZCLI").last(), "CONTACLI|1|440.00");
}

TEST(CommonTables, CommonCustomersOweWhatTheTitlesOfARestoredCompanySay) {
    Holding holding({"CADCLI", "ZUNINS", "CADUSU"});
    const auto owed = [] {
        return recordsOf(kCommonFolder, "CONTACLI", "CODIGOCLI QTDCOMACLI TOTALCZCLI").first();
    };
    holding.enter({1, 0});
    Holding::issued(Holding::saved(Holding::goodsOrder({{"A7", 1}})), 1);
    holding.enter({2, 0});
    TmanFATURPED cancelled = Holding::issued(Holding::saved(Holding::goodsOrder({{"A7", 2}})), 1);
    DBCLOSEGERAL();
    backUp(holding.user);
    holding.enter({2, 0});
    EXPECT_TRUE(cancelIssuedOrder(cancelled));
    Holding::issued(Holding::saved(Holding::goodsOrder({{"A7", 4}})), 2);
    EXPECT_EQ(owed(), "CONTACLI|C1|2|550.00");
    DBCLOSEGERAL();
    restoreBackup(holding.user, "Recuperação concluída com sucesso");
    EXPECT_EQ(owed(), "CONTACLI|C1|2|330.00");
}

TEST(CommonTables, CustomersOweWhatTheTitlesSayThatDidNotComeBackWithThem) {
    for (const int restored : {1, 2}) {
        Holding holding({"CADCOM", "ZUNINS", "CADUSU"});
        const auto owed = [](int company) {
            return recordsOf(Worker(company, 0).folder(), "CONTACLI", "CODIGOCLI TOTALCZCLI").first();
        };
        holding.enter({restored, 0});
        DBCLOSEGERAL();
        backUp(holding.user);
        for (const int company : {1, 2}) {
            holding.enter({company, 0});
            Holding::issued(Holding::saved(Holding::goodsOrder({{"A7", company}})), 1);
        }
        holding.enter({restored, 0});
        DBCLOSEGERAL();
        hooks.companiesWithOurTables = [&] { return QStringList(restored == 1 ? 1 : 0, "02"); };
        restoreBackup(holding.user, "Recuperação concluída com sucesso",
                      restored == 1 ? "ACOMPANHAM OS PEDIDOS" : "");
        EXPECT_EQ(owed(1), "CONTACLI|C1|110.00");
        EXPECT_EQ(owed(2), "CONTACLI|C1|220.00");
    }
}

TEST(CommonTables, WhatACompanyHeldLeavesTheRegistersThatItsBackupDoesNotKnow) {
    Holding holding({"ZUNINS", "CADUSU"});
    const auto held = [] {
        return recordsOf(kCommonFolder, "CONTACLI", "TOTALCZCLI") +
               recordsOf(kCommonFolder, "ESTOQMAT", "CODIGOMAT QTDEPED");
    };
    holding.enter({2, 0});
    DBCLOSEGERAL();
    backUp(holding.user);
    for (const char* table : {"Cadastro de Clientes", "Cadastro de Produtos"}) {
        holding.enter({2, 0});
        holding.place(table, "BTNPADRAO");
    }
    holding.enter({2, 0});
    Holding::issued(Holding::saved(Holding::goodsOrder({{"A7", 1}})), 1);
    Holding::saved(Holding::goodsOrder({{"A7", 2}}));
    EXPECT_THAT(held(), testing::IsSupersetOf({"CONTACLI|110.00", "ESTOQMAT|A7|-2.000"}));
    DBCLOSEGERAL();
    hooks.companiesWithOurTables = [] { return QStringList(); };
    restoreBackup(holding.user, "Recuperação concluída com sucesso");
    holding.enter({2, 0});
    DBCLOSEGERAL();
    settleRestoredOrders();
    EXPECT_THAT(held(), testing::IsSupersetOf({"CONTACLI|0.00", "ESTOQMAT|A7|0.000"}));
    EXPECT_THAT(held(), testing::Not(testing::Contains("CONTACLI|110.00")));
}

// Where the company has the tables of that column.
static QString folderWith(int company, const char* column) {
    Table module(Worker(company, 0).folder() + "FATURINS.DBF");
    openWithAnyIndex(module);
    const QString path = module.text(column);
    return path.contains('\\') ? kCommonFolder : Worker(company, 0).folder();
}

// Each register against the documents and titles of the companies that have it.
static void expectRegistersToAgree() {
    QMap<QString, double> held, owed, moved;
    for (const int company : {1, 2}) {
        const QString own = Worker(company, 0).folder(), code = Worker(company, 0).code();
        const QStringList open = recordsOf(own, "FATURPED", "NUMEROPED",
                                           [](auto& order) { return order.text("SITUAPED") == "N"; });
        (void)recordsOf(own, "FATURPEM", "NUMPEDPEM", [&](const Table& line) {
            if (line.text("TIPODOCPEM") == "M" && open.contains("FATURPED|" + line.text("NUMPEDPEM")))
                held[folderWith(company, "CADMAT")] -= line.number("QTDITEPEM");
            return false;
        });
        (void)recordsOf(folderWith(company, "CADCOM"), "CONTACOM", "REFECOM", [&](const Table& title) {
            if (title.text("SITUACOM") == "A" && title.text("CODEMPCOM") == code)
                owed[folderWith(company, "CADCLI")] += title.number("VALLIQCZ");
            return false;
        });
    }
    for (const QString& folder : {kCommonFolder, Worker(2, 0).folder()}) {
        const auto sum = [&](const char* table, const char* column) {
            double total = 0;
            for (const QString& value : recordsOf(folder, table, column))
                total += value.section('|', 1).toDouble();
            return total;
        };
        if (folder == folderWith(2, "CADMAT") || folder == kCommonFolder) {
            EXPECT_NEAR(sum("ESTOQMAT", "QTDEPED"), held[folder], 0.00005) << folder.toStdString();
            EXPECT_NEAR(sum("ESTOQMAT", "QTDEATU"), -sum("ESTOQMOV", "QTDEMOV"), 0.00005);
        }
        if (folder == folderWith(2, "CADCLI") || folder == kCommonFolder)
            EXPECT_NEAR(sum("CONTACLI", "TOTALCZCLI"), owed[folder], 0.005) << folder.toStdString();
    }
}

TEST(CommonTables, RegistersAgreeWithTheDocumentsWhateverIsRestoredOrMoved) {
    for (unsigned seed = 1; seed <= 4; ++seed) {
        std::mt19937 random(seed);
        QStringList common{"ZUNINS", "CADUSU"}, history;
        for (const char* column : {"CADCLI", "CADCOM", "CADMAT"})
            if (random() % 2) common << column;
        Holding holding(common);
        Worker workers[] = {{1, seed}, {2, seed}};
        Worker& restored = workers[random() % 2];
        hooks.companiesWithOurTables = [&] { return QStringList(restored.number == 1 ? 1 : 0, "02"); };
        holding.enter(restored);
        DBCLOSEGERAL();
        backUp(holding.user);
        for (int step = 0; step < 12 && !testing::Test::HasFailure(); ++step) {
            const unsigned choice = random() % 8;
            Worker& worker = choice == 0 ? restored : workers[random() % 2];
            holding.enter(worker);
            if (choice == 0) {
                history << QString("restore %1").arg(worker.number);
                DBCLOSEGERAL();
                restoreBackup(holding.user, "Recuperação concluída com sucesso",
                              worker.number == 1 ? "ACOMPANHAM OS PEDIDOS" : "");
                holding.enter(worker);
                DBCLOSEGERAL();
                settleRestoredOrders();
                worker.open.clear();
                worker.issued.clear();
            } else if (choice == 1 && worker.number == 2) {
                const bool ofStock = random() % 2, isCommon = random() % 2;
                history << QString("%1 %2").arg(ofStock ? "stock" : "customers", isCommon ? "common" : "own");
                holding.place(ofStock ? "Cadastro de Produtos" : "Cadastro de Clientes",
                              isCommon ? "BTNPADRAO" : "BTNCORRENTE");
            } else {
                history << QString("work %1").arg(worker.number);
                for (int count = 0; count < 3; ++count) Holding::work(worker);
            }
            DBCLOSEGERAL();
            SCOPED_TRACE((common + history).join(", ").toStdString());
            expectRegistersToAgree();
        }
    }
}

// It might be taken for one that others have kept, and follow the orders a second time.
TEST(CommonTables, ALostStockComesBackAsTheBackupHasIt) {
    Holding holding({"ZUNINS", "CADUSU"});
    const QString folder = Worker(2, 0).folder();
    holding.enter({2, 0});
    TmanFATURPED note = Holding::issued(Holding::saved(Holding::goodsOrder({{"A7", 1}})), 1);
    DBCLOSEGERAL();
    backUp(holding.user);
    holding.enter({2, 0});
    EXPECT_TRUE(cancelIssuedOrder(note));
    DBCLOSEGERAL();
    EXPECT_TRUE(files::removeFile(folder + "ESTOQMAT.DBF") && files::removeFile(folder + "ESTOQMAT.CDX"));
    hooks.companiesWithOurTables = [] { return QStringList(); };
    restoreBackup(holding.user, "Recuperação concluída com sucesso");
    EXPECT_EQ(recordsOf(folder, "ESTOQMOV", "QTDEMOV"), QStringList{"ESTOQMOV|1.0000"});
    EXPECT_EQ(recordsOf(folder, "ESTOQMAT", "CODIGOMAT QTDEATU").first(), "ESTOQMAT|A7|-1.000");
}

TEST(CommonTables, ReservationsGoWithACompanyThatGetsAnotherStock) {
    Holding holding({"CADCLI", "ZUNINS", "CADUSU"});
    for (const int company : {1, 2}) {
        holding.enter({company, 0});
        Holding::saved(Holding::goodsOrder({{"A7", company}}));
    }
    const auto held = [](int company) {
        return recordsOf(Worker(company, 0).folder(), "ESTOQMAT", "CODIGOMAT QTDEPED").first();
    };
    holding.place("Cadastro de Produtos", "BTNPADRAO");
    EXPECT_EQ(held(1), "ESTOQMAT|A7|-3.000");
    holding.place("Cadastro de Produtos", "BTNCORRENTE");
    EXPECT_EQ(held(1), "ESTOQMAT|A7|-1.000");
    EXPECT_EQ(held(2), "ESTOQMAT|A7|-2.000");
}

TEST(CommonTables, WhatCustomersOweGoesWithACompanyThatGetsAnotherRegister) {
    Holding holding({"CADCOM", "ZUNINS", "CADUSU"});
    for (const int company : {1, 2}) {
        holding.enter({company, 0});
        Holding::issued(Holding::saved(Holding::goodsOrder({{"A7", company}})), 1);
    }
    const auto owed = [](int company) {
        return recordsOf(Worker(company, 0).folder(), "CONTACLI", "CODIGOCLI QTDCOMACLI TOTALCZCLI").first();
    };
    int notes = 1;  // of the second one
    for (const auto& [company, button] : {std::pair(2, "BTNCORRENTE"), {1, "BTNGERAL"}}) {
        holding.enter({2, 0});
        holding.place("Cadastro de Clientes", "BTNPADRAO");
        holding.enter({2, 0});
        Holding::issued(Holding::saved(Holding::goodsOrder({{"A7", 1}})), ++notes);
        EXPECT_EQ(owed(1), QString("CONTACLI|C1|%1|%2.00").arg(notes + 1).arg(220 + 110 * notes));
        holding.enter({company, 0});
        holding.place("Cadastro de Clientes", button);
        EXPECT_EQ(owed(1), "CONTACLI|C1|1|110.00");
        EXPECT_EQ(owed(2), QString("CONTACLI|C1|%1|%2.00").arg(notes).arg(110 + 110 * notes));
    }
}

// Beyond 5000.00 a month they withhold 4.65 % of the whole.
TEST(CommonTables, CustomersWithholdByTheirWholeMonthAlsoWhereTheirCompanyGetsAnotherRegister) {
    Holding holding({"ZUNINS", "CADUSU"});
    int number = 0;
    for (const char* button : {"BTNPADRAO", "BTNCORRENTE"}) {
        holding.enter({2, 0});
        Holding::issued(Holding::saved(Holding::serviceOrder(2000)), ++number);
        holding.place("Cadastro de Clientes", button);
    }
    holding.enter({2, 0});
    EXPECT_EQ(Holding::saved(Holding::serviceOrder(3000)).campVALLIQPED, 3000 - 325.5);
}

TEST(CommonTables, CustomersWithholdByTheirWholeMonthWhereAnotherCompanyOfTheSameCnpjJoinsTheirRegister) {
    Holding holding({"ZUNINS", "CADUSU"});
    Installation::change("EMPREINS", {{"CGCINS", "60746948000112"}});
    for (const auto& [place, amount] : {std::pair(1, 4500), {2, 100}}) {
        holding.enter({place, 0});
        Holding::issued(Holding::saved(Holding::serviceOrder(amount)), 1);
    }
    holding.place("Cadastro de Clientes", "BTNPADRAO");
    holding.enter({1, 0});
    EXPECT_EQ(Holding::saved(Holding::serviceOrder(600)).campVALLIQPED, 600 - 237.15);
}

TEST(CommonTables, CustomersWithholdByTheirWholeMonthWhereARestoreBringsTheirFormerRegisterBack) {
    Holding holding({"CADCLI", "ZUNINS", "CADUSU"});
    holding.enter({2, 0});
    Holding::issued(Holding::saved(Holding::serviceOrder(4500)), 1);
    DBCLOSEGERAL();
    backUp(holding.user);
    holding.enter({2, 0});
    holding.place("Cadastro de Clientes", "BTNCORRENTE");
    holding.enter({2, 0});
    Holding::saved(Holding::serviceOrder(1000));
    DBCLOSEGERAL();
    restoreBackup(holding.user, "Recuperação concluída com sucesso");
    holding.enter({2, 0});
    settleRestoredOrders();
    EXPECT_EQ(Holding::saved(Holding::serviceOrder(600)).campVALLIQPED, 600 - 237.15);
}

// The log knows a title by customer and reference.
TEST(CommonTables, TitlesOfOneLogInReceivablesOfTheirOwnDiffer) {
    Holding holding({"CADPLA"});
    QStringList references;
    for (const Worker& worker : {Worker(1, 0), Worker(2, 0)}) {
        holding.enter(worker);
        tellTitlesApart();
        Holding::issued(Holding::saved(Holding::goodsOrder()), 1);
        references += recordsOf(worker.folder(), "CONTACOM", "REFECOM");
    }
    EXPECT_EQ(references, (QStringList{"CONTACOM|01-000001", "CONTACOM|02-000001"}));

    TmanCONTACOM typed;
    EXPECT_TRUE(typed.CONTACOM_PREPVAR(fmINCLUSAO, "R"));
    typed.CLIFORCOM = "C1";
    typed.REFECOM = "01-000001";
    EXPECT_FALSE(typed.CONTACOM_MANUT_KMENS(fmINCLUSAO, msgSEM_MENSAGEM));
    EXPECT_TRUE(KMENS_GERAL.contains("OUTRA EMPRESA COM A MESMA CONTABILIDADE")) << KMENS_GERAL.toStdString();
}

TEST(CommonTables, NotesToCommonCustomersArePostedInTheChartOfEachCompany) {
    Holding holding({"CADCLI"});
    const QString folder = Worker(2, 0).folder(), ofBranch = "1.01.02.009";
    {
        Table chart(folder + "CONTBPLA.DBF"), installation(folder + "CONTAINS.DBF");
        ASSERT_TRUE(chart.open(OpenMode::Shared, IndexUse::Open) && chart.seek(Accounting::customers));
        Installation::change(chart, {{"CODIGOPLA", ofBranch}});
        Installation::change(installation, {{"CONTASINS", ofBranch}});
    }
    for (const auto& [company, account] : {std::pair(1, QString(Accounting::customers)), {2, ofBranch}}) {
        holding.enter({company, 0});
        TmanFATURPED order = Holding::goodsOrder();
        order.campCODEVEPED = "VENDA";
        Holding::issued(Holding::saved(order), 1);
        EXPECT_THAT(recordsOf(Worker(company, 0).folder(), "CONTBINT", "CONTAD"),
                    testing::Contains("CONTBINT|" + account));
    }
}

TEST(CommonTables, WhoClearsTheEntriesOfACommonAccountingIsTold) {
    Holding holding;
    holding.enter({2, 0});
    Installation::add("CONTBINT", {{"CHAVELAN", "   1  1"}});
    holding.user.answer("OS LANÇAMENTOS DELAS TAMBÉM SERÃO ELIMINADOS", "Não");
    EXPECT_TRUE(ITC_LIMPAINTEGRACAO(oriMENU_PRINCIPAL));
    EXPECT_EQ(Installation::count("CONTBINT"), 1);
}

TEST(CommonTables, NewDigitsOfACommonChartReachTheRegistersOfEachCompany) {
    Holding holding({"CADPLA"});
    Table second(Worker(2, 0).folder() + "CONTAINS.DBF");
    Installation::change(second, {{"CONTASINS", "1.01.02.002"}});
    holding.enter({1, 0});
    Installation::add("CONTBPLA", {{"CODIGOPLA", "1.01.02.002"}, {"TIPOPLA", "A"}, {"CODREDUZ", 12}});
    DBCLOSEGERAL();
    RELE_ESTRUTURAdoPLANO();
    {
        const OpenTables chart({&DMCTGERAL.TBCONTBPLA, &DMCTGERAL.TBCONTBINS});
        EXPECT_TRUE(VERIFICA_ATUALIZACAOdoPLANOdeCONTAS({.layout = {{1, 3, 2, 3}}, .groups = "APRDNNNNN"}));
    }
    for (const int company : {1, 2})
        EXPECT_EQ(recordsOf(Worker(company, 0).folder(), "CONTACLI", "CONTACTB").value(0),
                  "CONTACLI|1.001.02.001");
    const OpenTables chart({&DMCTGERAL.TBCONTBPLA});
    ASSERT_TRUE(CONTBPLA.seek({"1.001.02.002"}));
    holding.user.answer("UTILIZADA EM: Arquivo de Instalação do Módulo");
    CONTBPLA.EXCLUSAO();
}

TEST(CommonTables, WhoComesToTheCustomersOfAnotherCompanyDoesNotBillItsContracts) {
    Holding holding({"ZUNINS", "CADUSU"});
    Table services(kCommonFolder + "CONTASER.DBF");
    Installation::add(services, {{"CODCLICON", "C2"}, {"CODSERCON", "00015"}});
    holding.enter({2, 0});
    holding.place("Cadastro de Clientes", "BTNPADRAO");
    EXPECT_EQ(recordsOf(kCommonFolder, "CONTASER", "CODCLICON CODEMPSER").last(), "CONTASER|C2|01");
}

TEST(CommonTables, AServiceThatAnyCompanyMayBillIsNotBilledByTwoUnasked) {
    Holding holding;
    Table services(kCommonFolder + "CONTASER.DBF");
    openWithAnyIndex(services);
    for (bool found = services.first(); found; found = services.next())
        Installation::change(services, {{"CODEMPSER", ""}});
    services.close();
    holding.enter({1, 0});
    Holding::billContracts();
    holding.enter({2, 0});
    holding.user.answer("já foram faturados neste mês", "Não");
    Holding::billContracts("C1");
    EXPECT_EQ(recordsOf(Worker(1, 0).folder(), "FATURPED", "ORIGEMPED"), QStringList{"FATURPED|T"});
    EXPECT_EQ(recordsOf(Worker(2, 0).folder(), "FATURPED", "ORIGEMPED"), QStringList());

    // Nor when an order of his own has the same number here.
    Installation::add("CONTASER", {{"CODCLICON", "C1"},
                                   {"CODSERCON", "00015"},
                                   {"CODEMPSER", "02"},
                                   {"TIPOSERSER", "S"},
                                   {"DIAVECTO", "10"},
                                   {"QTDITESER", 5}});
    Holding::billContracts();
    holding.user.answer("já foram faturados neste mês", "Não");
    Holding::billContracts("C1");
    EXPECT_EQ(recordsOf(Worker(2, 0).folder(), "FATURPED", "VALSERPED"), QStringList{"FATURPED|500.00"});
}

TEST(CommonTables, WhoCorrectsACommonServiceReadsWhichCompanysBillStillHasTheFormerPrice) {
    Holding holding;
    for (const int company : {2, 1}) {
        holding.enter({company, 0});
        Holding::billContracts();
    }
    Installation::add("CONTACON", {{"CODCLICON", "C1"}, {"CODIGOCON", "01"}});
    const OpenTables opened(DMCONTAS.TBCONTASER, CONTASER.relatedTables);
    ASSERT_TRUE(DMCONTAS.TBCONTASER.locate({"CODEMPSER"}, {"02"}));
    TmanCONTASER service;
    service.PREPVAR(fmALTERACAO);
    service.CODCONCLI = "01";
    service.CUSUNICON = 130;
    holding.user.answer("EXCLUA-OS E GERE-OS DE NOVO: 8000001 DA EMPRESA 02");
    EXPECT_TRUE(service.MANUT_KMENS(fmALTERACAO)) << KMENS_GERAL.toStdString();
}

// Its service seemed to be billed by somebody else: the month was lost.
TEST(CommonTables, ABillThatIsDeletedOnceTheCompanyHasAnotherCodeIsMadeAgain) {
    Holding holding;
    holding.enter({1, 0});
    Holding::billContracts();
    Holding::changeCode("07");
    holding.company.open();
    EXPECT_TRUE(deleteOpenOrder(Holding::loaded(8000001)));
    Holding::billContracts();
    EXPECT_EQ(recordsOf(Worker(1, 0).folder(), "FATURPED", "VALSERPED"), QStringList{"FATURPED|100.00"});
}

TEST(CommonTables, AnEmptiedCompanyReservesNothingAndHasNoTitles) {
    const Month first = live({1}, 3), left = live({1, 2}, 3, 2);
    for (const auto& [column, sum] : left.sums.asKeyValueRange())
        if (column.startsWith("QTDEPED"))
            EXPECT_NEAR(sum, first.sums[column], 0.00005) << column.toStdString();
    EXPECT_THAT(left.titles,
                testing::Not(testing::Contains(testing::ResultOf(
                    [](const QString& title) { return title.startsWith("CONTACOM|02"); }, true))));
}
