#include "fiscal_books/accounting/chart/structure_change.h"

#include "fiscal_books/accounting/chart/balances.h"
#include "framework/state/hooks.h"
#include "framework/state/trace.h"
#include "framework/tables/files_of_sharers.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/ui/progress.h"
#include "platform/files/file_operations.h"
#include "platform/tables/change_group.h"

namespace {

Table& accounts = DMCTGERAL.TBCONTBPLA;
Table& installation = DMCTGERAL.TBCONTBINS;

using NewCodes = QHash<QString, QString>;  // by the old ones

// Empty when a digit other than 0 would be lost.
QString recut(const QString& code, const AccountLayout& layout) {
    QStringList grades = code.split('.');
    for (qsizetype i = 0; i < qMin(grades.size(), layout.digits.size()); ++i) {
        const int digits = layout.digits[i];
        const QString dropped = grades[i].left(qMax(grades[i].size() - digits, 0));
        if (dropped.count('0') != dropped.size()) return {};
        grades[i] = TznOBRVCL::STRtoSTR_ZEROS(grades[i], digits);
    }
    return grades.join('.');
}

// Where accounts are named, but for the months' files: with entries there the digits stay. A column holds one
// account in every 20 characters.
struct Reference {
    Table& table;
    QStringList columns;
};
const Reference kReferences[] = {
    {DMARQUIVOS.TBATIVOtgc, {"CONTAATI", "CONTADEPR"}},
    {DMCONTAS.TBCONTACCC, {"CONTCTBCCC"}},
    {DMCONTAS.TBCONTACLI, {"CONTACTB", "CTBCRECLI"}},
    {DMCONTAS.TBCONTAFOR, {"CONTACTB", "CTBDEBFOR"}},
    {DMCONTAS.TBCONTAINS, {"CONTASINS"}},
    {DMCONTAS.TBCONTATCC, {"CONTA_TCC"}},
    {DMCTGERAL.TBCONTBCSC, {"CODCTBSAL"}},
    {DMCTGERAL.TBCONTBDET, {"CTBDEBDET", "CTBCREDET"}},
    {DMCTGERAL.TBCONTBDIG, {"CONTAD", "CONTAC", "CONTADDIG", "CONTACDIG"}},
    {DMCTGERAL.TBCONTBINT, {"CONTAD", "CONTAC"}},
    {DMCTGERAL.TBCONTBLOG, {"CONTADEB", "CONTACRE"}},
    {DMCTGERAL.TBCONTBLPA, {"CONTADLPA", "CONTACLPA"}},
    {DMCTGERAL.TBCONTBRAT, {"CONTARAT"}},
    {DMESTOQUE.TBESTOQhmo, {"CONTAMOV"}},
    {DMESTOQUE.TBESTOQmat, {"CONTAMAT", "CTBMATDEB"}},
    {DMESTOQUE.TBESTOQmov, {"CONTAMOV"}},
};

QString withNewCodes(QString stored, const NewCodes& codes) {
    constexpr int width = AccountLayout::KMAXIMOdoCODIGO;
    for (qsizetype at = 0; at < stored.size(); at += width) {
        const auto found = codes.constFind(LIMPA_CONTA_CONTABIL(stored.mid(at, width)));
        if (found != codes.cend()) stored.replace(at, width, found->leftJustified(width));
    }
    return stored;
}

bool rewrite(Table& table, const QStringList& columns, const NewCodes& codes) {
    for (bool found = table.first(); found; found = table.next()) {
        for (const QString& column : columns) {
            if (table.columnIndex(column) < 0) continue;  // a sister module's older table
            const QString stored = table.rawText(column), changed = withNewCodes(stored, codes);
            if (changed != stored && !writeColumn(table, column, changed)) return false;
        }
    }
    return true;
}

// The tables that name accounts, those of other companies with this chart too, for this station alone and in the
// order of their records.
class ReferringTables {
  public:
    bool open() {
        const auto foldersOfOthers = hooks.foldersOfSharers(accounts);
        for (const Reference& reference : kReferences)
            for (const QString& path :
                 ARQUIVOSdaTABELA(reference.table, foldersOfOthers(reference.table.fileName()))) {
                if (!files::fileExists(path)) continue;
                Table& table = m_tables.emplace_back(path, reference.columns).table;
                if (!ABRE_SEM_INDICE(table, OpenMode::Exclusive)) return false;
            }
        return true;
    }
    bool giveNewCodes(const NewCodes& codes, TznBARRA& bar) {
        return std::ranges::all_of(m_tables, [&](Opened& opened) {
            bar.SO_CONTA();
            return rewrite(opened.table, opened.columns, codes);
        });
    }

  private:
    struct Opened {
        Opened(const QString& path, const QStringList& named) : table(path), columns(named) {}
        Table table;
        QStringList columns;
    };
    std::list<Opened> m_tables;
};

// Balances are counted on the side on which the account grows, which may be the other one now.
bool regroup(const QString& groups) {
    for (bool found = accounts.first(); found; found = accounts.next()) {
        const int digit = accounts.text("CODIGOPLA").left(1).toInt();
        const QString group = digit ? groups.mid(digit - 1, 1) : "N";
        if (group == accounts.text("GRUPOPLA")) continue;
        if (!LOCK_REG(accounts)) return false;
        if (IDENTIFICA_CONTA_CREDORAouDEVEDORA(group) !=
            IDENTIFICA_CONTA_CREDORAouDEVEDORA(accounts.text("GRUPOPLA")))
            for (const char* balance : {"SALINIEXE", "SALDOANT", "SALATUEXE"})
                accounts.set(balance, -accounts.number(balance));
        accounts.set("GRUPOPLA", group);
        accounts.set("SALDOATU", movedBalance(group, accounts.number("SALDOANT"), accounts.number("TOTALDEB"),
                                              accounts.number("TOTALCRE")));
        accounts.post();
    }
    return true;
}

bool writeStructure(const ChartStructure& structure) {
    QString digits;
    for (int grade = 0; grade < AccountLayout::KMAXIMOdeGRAUS; ++grade)
        digits += TznOBRVCL::INTtoSTR_ESPACOS(structure.layout.digits.value(grade), 2);
    if (!installation.first() || !LOCK_REG(installation)) return false;
    installation.set("DEFGRUPLA", structure.groups);
    installation.set("QTDDIGPLA", digits);
    installation.set("GRAUSINS", structure.layout.grades());
    installation.post();
    return true;
}

NewCodes newCodesFor(const AccountLayout& layout) {
    NewCodes codes;
    if (layout == znintCONTABIL.TBDEFGRAUSCTB) return codes;
    for (bool found = accounts.first(); found; found = accounts.next())
        codes.insert(accounts.text("CODIGOPLA"), recut(accounts.text("CODIGOPLA"), layout));
    codes.remove({});
    return codes;
}

}  // namespace

QString refuseRecutting(const AccountLayout& layout) {
    const NewCodes codes = newCodesFor(layout);
    QStringList oldCodes = codes.keys();
    oldCodes.sort();
    QSet<QString> given;
    for (const QString& old : oldCodes) {
        const QString code = codes[old];
        if (code.isEmpty())
            return "EXISTE CONTA QUE NÃO CABE NA NOVA QUANTIDADE DE DÍGITOS. NÃO PODE ALTERAR.\r\nConta: " +
                   old;
        if (given.contains(code))
            return "DUAS CONTAS FICARIAM COM O MESMO CÓDIGO. NÃO PODE ALTERAR.\r\nConta: " + old;
        given << code;
    }
    return {};
}

bool VERIFICA_ATUALIZACAOdoPLANOdeCONTAS(const ChartStructure& structure) {
    REGISTRA("VERIFICA_ATUALIZACAOdoPLANOdeCONTAS");
    const NewCodes codes = newCodesFor(structure.layout);
    ReferringTables referring;
    if (!codes.isEmpty() && !referring.open()) return false;
    TznBARRA bar;
    bar.INICIALIZA(int(std::size(kReferences)), "Aguarde. Efetuando alteração da estrutura do plano...");
    ChangeGroup changes;
    if (!regroup(structure.groups) || !rewrite(accounts, {"CODIGOPLA"}, codes) ||
        !referring.giveNewCodes(codes, bar) || !rewrite(installation, {"CONTAEANO"}, codes) ||
        !writeStructure(structure))
        return false;
    changes.commit();
    return true;
}
