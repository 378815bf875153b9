#include "parties/agreements.h"

#include <QRandomGenerator>

#include "framework/tables/bulk_sql.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/data_modules.h"

static const struct {
    const Table& table;
    const char *name, *customer, *condition;
} kAgreements[] = {{DMCONTAS.TBCONTACON, "CONTACON", "CODCLICON", ""},
                   {DMCONTAS.TBCONTASER, "CONTASER", "CODCLICON", ""},
                   {DMCONTAS.TBCONTADSC, "CONTADSC", "CODIGODSC", " AND TIPCODDSC = 'C'"},
                   {DMCONTAS.TBCONTATPR, "CONTATPR", "CODCLITPR", ""}};

// "%1" stands for the table, "%2" for its column with the customer.
static bool run(const QString& statement, const QVariantList& values) {
    return std::ranges::all_of(kAgreements, [&](const auto& agreement) {
        return !TBZNTABELAS(agreement.table.number()).ISTBEXISTE ||
               ARQ_EXECSQLLIBERA(agreement.table,
                                 statement.arg(agreement.name, agreement.customer) + agreement.condition,
                                 values);
    });
}

bool deleteAgreements(const QString& customer) {
    return run("DELETE FROM %1 WHERE %2 = ?", {customer});
}

bool moveAgreements(const QString& from, const QString& to) {
    return run("UPDATE %1 SET %2 = ? WHERE %2 = ?", {to, from});
}

QString codeForNewAgreements() {
    constexpr int kDigits = 6, kBase = 36, kCodes = 36 * 36 * 36 * 36 * 36;  // that fit into an int
    const int number = QRandomGenerator::global()->bounded(kCodes);
    return "NOVO" + QString::number(number, kBase).toUpper().rightJustified(kDigits, '0');
}

static std::pair<QString, QString> shownInTitles;

QString customerInTitles(const QString& code) {
    return code == shownInTitles.first ? shownInTitles.second : code;
}

void setCustomerInTitles(const QString& waiting, const QString& typed) {
    shownInTitles = {waiting, typed};
}
