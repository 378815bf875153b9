#include "orders/integration/open_balances.h"

#include <optional>

#include "company/company_record.h"
#include "finance/commitments/commitment_party.h"
#include "finance/commitments/commitment_tables.h"
#include "framework/state/hooks.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/text/numbers.h"
#include "framework/ui/progress.h"
#include "orders/record/all_or_nothing.h"
#include "platform/files/file_operations.h"

namespace {

struct Balance {
    int titles = 0;
    double reais = 0, currency = 0;
};

// Of the companies that share the register. Their titles may stand among those of others. Nothing: another
// station holds a table for itself.
std::optional<QMap<QString, Balance>> openTitles(const Register& parties,
                                                 const std::function<QStringList(const QString&)>& folders) {
    const QStringList companies = folders("EMPREINS");
    QMap<QString, Balance> balances;
    for (const QString& folder : folders("CONTACOM")) {
        Table title(folder + CONTACOM.table.fileName());
        if (!files::fileExists(title.path())) continue;
        if (!title.open(OpenMode::Shared, IndexUse::Ignore)) return {};
        QStringList codesOfOthers;
        for (const QString& company : hooks.foldersOfSharers(title)("EMPREINS"))
            if (!companies.contains(company)) codesOfOthers << codeOfCompany(company);
        for (bool found = title.first(); found; found = title.next()) {
            if (title.text("SITUACOM") != "A" || &CLIFOR_CADASTRO(title.text("TIPOCOMCOM")) != &parties ||
                codesOfOthers.contains(title.text("CODEMPCOM")))
                continue;
            Balance& balance = balances[title.text("CLIFORCOM")];
            ++balance.titles;
            balance.reais += title.number("VALLIQCZ");
            balance.currency += title.number("VALLIQMO");
        }
    }
    return balances;
}

}  // namespace

bool recountBalances(const Register& parties, const QString& folder) {
    REGISTRA("recountBalances: " + folder);
    Table party(folder + parties.table.fileName());
    const auto folders = hooks.foldersOfSharers(party);
    if (folders("CONTACOM").isEmpty() || !files::fileExists(party.path())) return true;
    const OpenTables opened(party);
    if (!opened) return false;
    const QString code = parties.keyColumns().first(), ending = code.right(3);
    return allOrNothing([&] {
        const QString title = "Aguarde. Atualizando os saldos em aberto...";
        if (!visitRecords(party, title, [&] { return holdRecord(party); })) return false;
        const auto balances = openTitles(parties, folders);
        if (!balances)
            return refuse("OS SALDOS EM ABERTO NÃO FORAM ATUALIZADOS. ARQUIVO EM USO POR OUTRA ESTAÇÃO.");
        return visitRecords(party, title, [&] {
            const Balance balance = balances->value(party.text(code));
            if (!LOCK_REG(party)) return false;
            party.set("QTDCOMA" + ending, balance.titles);
            party.set("TOTALCZ" + ending, FLOAT_ROUND(balance.reais, 2));
            party.set("TOTALMO" + ending, FLOAT_ROUND(balance.currency, 2));
            party.post();
            return true;
        });
    });
}
