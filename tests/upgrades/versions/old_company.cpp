#include "upgrades/versions/old_company.h"

#include <gtest/gtest.h>

#include "framework/tables/catalogue.h"
#include "platform/files/file_operations.h"
#include "upgrades/versions/clauses.h"
#include "upgrades/versions/table_places.h"
#include "upgrades/versions/version_chain.h"
#include "upgrades/versions/version_change.h"

namespace {

Table& installation = DMARQUIVOS.TBARQINS;

// Former columns that no step describes, where a step's marker or fill depends on what they were.
const QMap<QString, QString> formerTypes = {
    {"CONTASER.DTPROX", "D"},      {"CONTASER.DTINICOBR", "C5"}, {"CONTASER.DTMOEDA", "C5"},
    {"CONTAFOR.CODTCC", "C5"},     {"CONTBLOG.CHAGERLAN", "C6"}, {"CONTBLOG.CHAVESIST", "C27"},
    {"CONTBH00.CHAVEH00", "C27"},  {"CONTBINT.CHAVE", "C6"},     {"CONTBLXX.TOTHIST", "N4.2"},
    {"LIVROFIS.CODFIS", "C5"},     {"LIVRODOC.INSCRDOC", "C16"}, {"FATURPEM.PEMVALOR1", "N12.2"},
    {"FATURPED.DOCIMPPED", "C20"}, {"FATURPED.FLAG_PED", "C20"}, {"FATURPAR.FLAG_PAR", "C10"}};

// The column as the last earlier step left it.
Column formerColumn(const TableUpgrade& upgrade, qsizetype step, const Clause& clause, TableKind kind) {
    while (--step >= 0) {
        for (const Clause& earlier : parseClauses(upgrade.steps[step].clauses, kind))
            if (earlier.column.name == clause.former) return earlier.column;
    }
    const QString type =
        formerTypes.value(upgrade.name + ('.' + clause.former), clause.verb == Clause::Drop ? "C10" : "");
    if (!type.isEmpty()) return parseClauses("add " + clause.former + ' ' + type, kind).first().column;
    Column column = clause.column;
    column.name = clause.former;
    return column;
}

void undo(const TableUpgrade& upgrade, qsizetype step, Structure& structure) {
    const QList<Clause> clauses = parseClauses(upgrade.steps[step].clauses, structure.kind);
    for (auto clause = clauses.crbegin(); clause != clauses.crend(); ++clause) {
        if (clause->verb == Clause::Drop) {
            structure.columns << formerColumn(upgrade, step, *clause, structure.kind);
            continue;
        }
        const int place = structure.indexOf(clause->column.name);
        if (place < 0) {
            ADD_FAILURE() << "schema/ lacks " << upgrade.name << '.' << qPrintable(clause->column.name);
        } else if (clause->verb == Clause::Add) {
            structure.columns.removeAt(place);
        } else {
            structure.columns[place] = formerColumn(upgrade, step, *clause, structure.kind);
        }
    }
}

std::unique_ptr<Table> opened(const QString& name) {
    auto table = std::make_unique<Table>(OldCompany::pathOf(name));
    EXPECT_TRUE(table->open(OpenMode::Shared, IndexUse::Ignore));
    return table;
}

}  // namespace

QList<const TableUpgrade*> upgradesOfTheChain() {
    return {&TverFATURINS, &TverEMPREINS, &TverZUNOPINS, &TverFATURPAR, &TverFATUROPE, &TverFATURPED,
            &TverFATURPEM, &TverFATURCTV, &TverFATURCAR, &TverFATURTCP, &TverFATURVEN, &TverCONTACLI,
            &TverCONTAFOR, &TverCONTAEND, &TverCONTASER, &TverCONTACON, &TverCONTACOM, &TverCONTARFI,
            &TverCONTATCC, &TverCONTATCO, &TverCONTACCC, &TverCONTAINS, &TverCONTBINS, &TverCONTBCSC,
            &TverCONTBPLA, &TverCONTBHIS, &TverCONTBLOG, &TverCONTBINT, &TverLIVROFIS, &TverLIVROSMU,
            &TverLIVROMER, &TverLIVRODOC, &TverESTOQMAT, &TverESTOQEXP, &TverESTOQSAL, &TverESTOQMOV,
            &TverESTOQCLF, &TverESTOQINS, &TverESTOQDEP, &TverESTOQUNI, &TverESTOQRED, &TverESTOQCRE};
}

QList<const TableUpgrade*> upgradesOfTheMenu() {
    return {&TverFATURTRA, &TverCONTAAFI, &TverCONTABAN, &TverCHEQUCHE,
            &TverRECONLAN, &TverCONTBLXX, &TverCONTBH00, &TverLIVROOBS};
}

OldCompany::OldCompany() : Installation({"FATURINS", "EMPREINS", "ZUNOPINS"}) {
    hooks.endProcess = [] { throw ProgramEnded(); };
    znGERAL.IS_I_FATURA = znGERAL.IS_I_CONTAS = znGERAL.IS_I_ESTOQUE = true;
    znGERAL.STR_I_CONTABIL = defintCOM_INTEGRACAO_LOCAL;
    for (const char* name : {"CONTACOM", "CONTBSAL"})
        TBZNTABELAS(ARQUIVO_IDENTIFICAseuNUMEROdeTAG(name)).ISTBEXISTE = true;
    setVersion(znGERAL.KVERSAOemUSOdoEXECUTAVEL_4());
}

void OldCompany::atStep(const TableUpgrade& upgrade, int step) {
    for (const TableFile& file : upgrade.files) {
        Structure structure = *Structure::expected(file.name);
        structure.tags.clear();
        for (qsizetype i = upgrade.steps.size() - 1; i >= 0; --i)
            if (upgrade.steps[i].number > step && upgrade.steps[i].number >= file.firstStep)
                undo(upgrade, i, structure);
        const QStringList paths = pathsToUpgrade(file);
        installation.close();
        for (const QString& path : paths) {
            ASSERT_TRUE(deleteTable(path));
            createTable(path, structure);
        }
        if (structure.name.endsWith("INS")) put(file.name, {});
        ASSERT_TRUE(installation.open(OpenMode::Shared, IndexUse::Ignore));
    }
}

void OldCompany::makeOldest() {
    for (const TableUpgrade* upgrade : upgradesOfTheChain()) atStep(*upgrade, 0);
    ASSERT_TRUE(deleteTable(pathOf("FATURHCT")));
    setVersion("6.23");
}

void OldCompany::run(const TableUpgrade& upgrade, int lastStep) {
    ASSERT_TRUE(installation.isOpen() || installation.open(OpenMode::Shared, IndexUse::Ignore));
    TverTROCAVERSAO().run(upgrade, lastStep);
}

void OldCompany::setVersion(const QString& version) {
    set("FATURINS", {{"VERSAO", version}});
    ASSERT_TRUE(installation.open(OpenMode::Shared, IndexUse::Ignore));
}

QString OldCompany::version() {
    return rows("FATURINS", "VERSAO").value(0);
}

void OldCompany::changeVersion(TestUser& user) {
    ASSERT_TRUE(installation.open(OpenMode::Shared, IndexUse::Ignore));
    user.inForm("TFRMTROCAVERSAO", [&] { user.press("BTNOK"); });
    user.answer("A troca de versão foi concluída com sucesso.");
    TROCAdaVERSAO();
}

QString OldCompany::pathOf(const QString& name) {
    const Structure* known = Structure::expected(name);
    return folder() + name + (known && known->kind == TableKind::Adt ? ".ADT" : ".DBF");
}

void OldCompany::put(const QString& name, const Values& values) {
    add(*opened(name), values);
}

void OldCompany::set(const QString& name, const Values& values) {
    change(*opened(name), values);
}

QStringList OldCompany::rows(const QString& name, const QString& columns) {
    const auto table = opened(name);
    QStringList rows;
    for (bool found = table->first(); found; found = table->next()) {
        QStringList values;
        for (const QString& column : columns.split(' ')) {
            const QVariant value = table->value(column);
            values << (value.typeId() == QMetaType::Double ? QString::number(value.toDouble(), 'g', 12)
                                                           : table->text(column));
        }
        rows << values.join('|');
    }
    return rows;
}

Structure OldCompany::structureOf(const QString& name) {
    return opened(name)->structure();
}

QMap<QString, QByteArray> OldCompany::allFiles() {
    QMap<QString, QByteArray> contents;
    for (const QString& name : files::list(folder() + "*", files::Entries::Files))
        contents.insert(name, files::readFile(folder() + name).value_or(QByteArray()));
    return contents;
}
