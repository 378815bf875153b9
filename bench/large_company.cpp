#include "large_company.h"

#include <random>

#include "framework/state/state.h"
#include "platform/tables/host_file.h"

namespace {

constexpr int kDays = 5 * 365, kItems = 3;

// Appends copies of a closed table's first record.
class Copier {
  public:
    explicit Copier(const QString& name) : m_table(Installation::table(name).path()) {
        if (!m_table.open(OpenMode::Exclusive)) qFatal("%s is in use", qPrintable(name));
        for (int column = 0; column < m_table.columns().size(); ++column)
            if (!m_table.isEmpty(column)) m_model.append({column, m_table.value(column)});
    }
    void add(const Installation::Values& differences) {
        m_table.append();
        for (const auto& [column, value] : m_model) m_table.set(column, value);
        for (const auto& [column, value] : differences) m_table.set(column, value);
        m_table.post();
    }

  private:
    Table m_table;
    QList<std::pair<int, QVariant>> m_model;
};

}  // namespace

LargeCompany::LargeCompany(int orderCount) : orders(orderCount) {
    HostFile::takesAllForRemote = qEnvironmentVariableIsSet("SHARE");
    issued(saved(goodsOrder({{"A7", 10}, {"M3", 10}, {"Z1", 10}})), 1);
    closeAndCreateAllTables();
    addRegisters();
    addContracts();
    addOrders();
}

void LargeCompany::addRegisters() {
    znGERAL.KRAZAOSOCIAL = "PARAFUSOS SÃO JOÃO LTDA";
    Installation::change("EMPREINS", {{"INSCRINS", "110042490114"},
                                      {"NOMETIT", "ANA"},
                                      {"NOMECONTAD", "JOSÉ"},
                                      {"CPFRESPINS", "52998224725"},
                                      {"CRCCONTAD", "1SP123456/O-3"},
                                      {"CPFCONTEMP", "52998224725"},
                                      {"ATIECONEMP", "4744001"},
                                      {"TELEMPINS", "11-3333-4444"},
                                      {"FAXINS", "11-3333-5555"},
                                      {"ENDEREINS", "RUA AZUL"},
                                      {"NUMEROINS", "1250"},
                                      {"CEPINS", "01001-000"}});
    Copier customerTable("CONTACLI"), productTable("ESTOQMAT");
    const QString billedMonthly = QString("     M").leftJustified(15) + "S";
    for (int i = 0; i < customers; ++i)
        customerTable.add({{"CODIGOCLI", customer(i)},
                           {"RAZSOCCLI", QString("COMERCIAL %1 LTDA").arg(i * 7919 % customers)},
                           {"FLAG_CLI", billedMonthly}});
    for (int i = 0; i < products; ++i)
        productTable.add({{"CODIGOMAT", product(i)},
                          {"CODBARMAT", barCode(i)},
                          {"NOMEMAT", QString("PARAFUSO %1").arg(i)}});
}

void LargeCompany::addContracts() {
    Installation::add("FATURTSE", {{"CODSERCON", "00015"},
                                   {"DESCRTSE", "MANUTENÇÃO MENSAL"},
                                   {"TOTDESTSE", 1},
                                   {"CODSERTSE", "1401"},
                                   {"CUSUNITSE", 100},
                                   {"FLAG_TSE", "NNSN"}});
    Installation::add("CONTASER", {{"CODCLICON", customer(0)},
                                   {"CODSERCON", "00015"},
                                   {"TIPOSERSER", "S"},
                                   {"DIAVECTO", "10"},
                                   {"QTDITESER", 1}});
    Copier services("CONTASER");
    for (int i = 1; i < contracts; ++i) services.add({{"CODCLICON", customer(i * (customers / contracts))}});
}

void LargeCompany::addOrders() {
    Copier orderTable("FATURPED"), items("FATURPEM"), instalments("FATURPAR"), receivables("CONTACOM"),
        texts("FATUROPE");
    std::mt19937 random(1);
    for (int number = 2; number <= orders; ++number) {
        const QDate day = znGERAL.DATADIA.addDays(qint64(number) * kDays / orders - kDays);
        const QDate due = day.addDays(30);
        const QString buyer = customer(int(random() % customers));
        orderTable.add({{"NUMEROPED", number},
                        {"NUMNFPED", number},
                        {"CODCLIPED", buyer},
                        {"DATAPED", day},
                        {"DATCONTPED", day},
                        {"VECTOPED", due}});
        const int firstProduct = int(random() % (products - kItems));
        for (int item = firstProduct; item < firstProduct + kItems; ++item) {
            items.add({{"NUMPEDPEM", number}, {"CODMATPEM", product(item)}, {"TOTHISTPEM", 1}});
            texts.add({{"NUMPEDOPE", number},
                       {"TIPHISTOPE", "M"},
                       {"CODMATOPE", product(item)},
                       {"NUMHISTOPE", 1},
                       {"HISTOPE", QString("PARAFUSO %1").arg(item)}});
        }
        instalments.add({{"NUMPEDPAR", number}, {"VECTOPAR", due}});
        if (due >= znGERAL.DATADIA)
            receivables.add({{"CLIFORCOM", buyer}, {"REFECOM", QString::number(number)}});
    }
}

void LargeCompany::copyTo(Sqlite& sqlite, const QString& name) {
    Table table(Installation::table(name).path());
    if (!table.open()) qFatal("%s is in use", qPrintable(name));
    QStringList definitions;
    for (const Column& column : table.columns())
        definitions << column.name + (column.type == ColumnType::Numeric ? " NUMERIC" : " TEXT");
    sqlite.run(("CREATE TABLE " + name + "(" + definitions.join(',') + ")").toUtf8());
    const QByteArray insert =
        ("INSERT INTO " + name + " VALUES(?" + QString(",?").repeated(definitions.size() - 1) + ")").toUtf8();
    sqlite.run("BEGIN");
    for (bool found = table.first(); found; found = table.next()) {
        QStringList values;
        for (int column = 0; column < definitions.size(); ++column) values << table.value(column).toString();
        sqlite.run(insert, values);
    }
    sqlite.run("COMMIT");
    sqlite.run("PRAGMA wal_checkpoint(TRUNCATE)");
}
