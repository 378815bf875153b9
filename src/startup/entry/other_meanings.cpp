#include "startup/entry/other_meanings.h"

#include <QSet>

#include "framework/tables/data_modules.h"
#include "platform/files/file_operations.h"
#include "utilities/backup/backup_set.h"

namespace {

struct Register {
    const char* column;
    const Table& table;
    const char* code;
    QStringList name;          // as the user knows it
    const char* registration;  // the same one may be called otherwise; null: it has none
    QList<std::pair<const Table*, const char*>> uses;
};

const QList<Register>& registers() {
    const Table &orders = DMFATURA.TBFATURPED, &history = DMFATURA.TBFATURHPE, &quotes = DMFATURA.TBFATURCTV;
    static const QList<Register> all{
        {"CADCLI",
         DMCONTAS.TBCONTACLI,
         "CODIGOCLI",
         {"RAZSOCCLI"},
         "CGCCLI",
         {{&orders, "CODCLIPED"}, {&history, "CODCLIPED"}, {&quotes, "CODCLICTV"}}},
        {"CADMAT",
         DMESTOQUE.TBESTOQmat,
         "CODIGOMAT",
         {"NOMEMAT", "CODUNIMAT"},
         nullptr,
         {{&DMFATURA.TBFATURPEM, "CODMATPEM"}}},
        {"TABCLF",
         DMESTOQUE.TBESTOQclf,
         "CODIGOCLF",
         {"CODNCMCLF"},
         nullptr,
         {{&DMESTOQUE.TBESTOQmat, "CLASFISMAT"}}},
        {"CADVEN",
         DMFATURA.TBFATURVEN,
         "CODIGOVEN",
         {"NOMEVEN"},
         nullptr,
         {{&orders, "CODVENPED"}, {&history, "CODVENPED"}, {&quotes, "CODVENCTV"}}}};
    return all;
}

struct Named {
    QString name, registration;
    bool isSameAs(const Named& other) const {
        constexpr int digitsOfCpf = 11;  // others have none, or "ISENTO"
        return registration.size() < digitsOfCpf ? name == other.name : registration == other.registration;
    }
};

QMap<QString, Named> namesIn(const QString& folder, const Register& codes, const QSet<QString>& used) {
    QMap<QString, Named> names;
    forEachRecordIn(folder + codes.table.fileName(), [&](const Table& record) {
        const QString code = record.text(codes.code);
        if (!used.contains(code)) return true;
        QStringList name;
        for (const QString& column : codes.name) name << record.text(column);
        names[code] = {name.join(' '), codes.registration ? record.text(codes.registration) : QString()};
        return true;
    });
    return names;
}

}  // namespace

void forEachRecordIn(const QString& file, const std::function<bool(const Table&)>& goesOn) {
    Table table(file);
    if (!files::fileExists(file) || probeTable(file, false) != TableState::Usable ||
        !table.open(OpenMode::Shared, IndexUse::Ignore))
        return;
    for (bool found = table.first(); found && goesOn(table); found = table.next()) {
    }
}

QStringList otherMeanings(const QString& column, const QString& folder, const QString& former,
                          const QString& next) {
    const auto codes = std::ranges::find(registers(), column, &Register::column);
    if (codes == registers().end() || former == next) return {};
    QSet<QString> used;
    for (const auto& [users, code] : codes->uses)
        forEachRecordIn(folder + users->fileName(), [&](const Table& each) {
            used << each.text(code);
            return true;
        });
    const auto here = namesIn(former, *codes, used), there = namesIn(next, *codes, used);
    QStringList lines;
    for (const auto& [code, named] : here.asKeyValueRange())
        if (const auto other = there.find(code); other != there.end() && !named.isSameAs(*other))
            lines << code + ": " + named.name + " -> " + other->name;
    return lines;
}
