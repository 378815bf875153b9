#include "upgrades/steps/accounting_log_keys.h"

#include "framework/state/trace.h"
#include "framework/text/texts.h"
#include "upgrades/steps/table_upgrades.h"
#include "upgrades/versions/table_places.h"
#include "upgrades/versions/version_change.h"

namespace {

constexpr const char* fiscalBooksSystem = "32";
constexpr int documentLength = 20, companyLength = 2, cfopLength = 5, valueCodeLength = 5;
constexpr int formerLength = documentLength + companyLength + valueCodeLength;

// By month and by the beginning of the key. Some month files may have had later steps already.
using Cfops = QHash<std::pair<int, QString>, QString>;

Cfops readCfops(TverTROCAVERSAO& change) {
    Cfops cfops;
    for (const QString& path : pathsToUpgrade(TverLIVRODOC.files.first())) {
        const int month = path.section('\\', -1).section('.', 0, 0).right(2).toInt();
        Table documents;
        change.ABRE_ARQUIVOparaTROCA(documents, path);
        const char* number = presentName(documents, {"NUMNOTA", "NUMNOTADOC"});
        const char* cfop = presentName(documents, {"CODFIS", "CODFISDOC"});
        for (bool found = documents.last(); found; found = documents.prior()) {
            const QString document =
                SIS_LEFTF(documents.text(number), 15) + SIS_LEFTF(documents.text("DATACLAS"), 5);
            cfops.insert({month, document}, SIS_LEFTF(documents.text(cfop), cfopLength));
        }
    }
    return cfops;
}

// Empty when the fiscal books keep one company only.
QString companyInBooks(TverTROCAVERSAO& change) {
    const auto books = change.opened({"LIVROINS", "CADDOC"});
    const QString code = books ? SUBSTRF(books->text("FLAG_LIV"), 21, companyLength) : QString();
    return code.trimmed().isEmpty() ? QString() : code;
}

void putCfopIntoKey(Table& entry, const QString& company, const Cfops& cfops) {
    QString key = entry.text("CHAVESIST");
    if (entry.text("CODSISTEMA") != fiscalBooksSystem || key.size() > formerLength) return;
    if (key.size() < formerLength)
        key = SIS_LEFTF(key, documentLength) + SPACE(companyLength) + key.right(valueCodeLength);
    if (company.isEmpty() || key.mid(documentLength, companyLength) == company) {
        key.insert(documentLength + companyLength,
                   cfops.value({entry.date("DATLANINT").month(), key.left(documentLength)}));
    }
    entry.set("CHAVESIST", key);
}

}  // namespace

void putCfopsIntoAccountingLog(TverTROCAVERSAO& change) {
    REGISTRA("INT_LIVRODOC_COMPLEMENTA_TROCA_VERSAO_240");
    const TableFile& log = TverCONTBLOG.files.first();
    const QString path = pathsToUpgrade(log).first();
    if (!TverCONTBLOG.gate() || !tableExists(path)) return;
    change.run(TverCONTBLOG);  // makes room for the longer keys
    const QString company = companyInBooks(change);
    const Cfops cfops = readCfops(change);
    const Fill fill = everyRecord([&](Table& entry) { putCfopIntoKey(entry, company, cfops); });
    change.rewrite(log, path, {0, has("CHAVESIST"), "", fill});
}
