#include "startup/entry/table_folders_form.h"

#include "company/company_record.h"
#include "company/password_prompt.h"
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/file_names.h"
#include "framework/tables/files.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "framework/ui/progress.h"
#include "orders/integration/shared_registers.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"
#include "platform/ui/form.h"
#include "platform/ui/text_grid.h"
#include "startup/companies/company_code.h"
#include "startup/companies/table_owners.h"
#include "startup/entry/other_meanings.h"
#include "startup/entry/table_folders.h"

// Billing keeps the folder of the cost centres in accounting's own record.
static bool isOffered(const TableFolder& folder) {
    if (folder.column == "TABCEN") return false;
    if (QStringList{"ZUNINS", "CADUSU", "TABEST"}.contains(folder.column)) return true;
    for (const QString& table : folder.tables) {
        const int number = ARQUIVO_IDENTIFICAseuNUMEROdeTAG(table);
        if (number && TBZNTABELAS(number).ISTBEXISTE) return true;
    }
    return false;
}

static QString fileNamePart(const QString& path) {
    return path.section('\\', -1);
}

namespace {

class TFRMARQCONFIGURA : public Form {
  public:
    TFRMARQCONFIGURA() {
        setWindowTitle("Configuração dos Arquivos");
        LBLDIRPADRAO.setText("Diretório da Empresa Padrão: " + znGERAL.KDIR_EMPRESAPADRAO);
        body().add(LBLDIRPADRAO);
        body().add(DBGDIRETORIOS);
        actions(BTNALTERA, BTNCORRENTE, BTNPADRAO, BTNGERAL);
        BTNALTERA.setToolTip("Altera o Diretório do arquivo selecionado");
        BTNCORRENTE.setToolTip("Direciona o arquivo para o Diretório corrente");
        BTNPADRAO.setToolTip("Altera o Diretório atual para o Diretório da Empresa Padrão");
        BTNGERAL.setToolTip(
            "Direciona o arquivo selecionado para o Diretório da Empresa padrão para todas as empresas em processamento");
        connect(&BTNALTERA, &QPushButton::clicked, this, [this] {
            DBGDIRETORIOS.setFocus();
            DBGDIRETORIOS.editItem(DBGDIRETORIOS.item(DBGDIRETORIOS.currentRow(), 1));
        });
        connect(&BTNCORRENTE, &QPushButton::clicked, this, [this] { moveTo(""); });
        connect(&BTNPADRAO, &QPushButton::clicked, this,
                [this] { moveTo(znGERAL.KDIR_EMPRESAPADRAO + "\\"); });
        connect(&BTNGERAL, &QPushButton::clicked, this, [this] { ARQ_PADRAO_GERAL(); });
        connect(&DBGDIRETORIOS, &TextGrid::edited, this, [this](int row) { check(row); });
        load();
    }

  protected:
    bool confirm() override;

  private:
    void load();
    void moveTo(const QString& folder);
    void check(int row);
    void ARQ_PADRAO_GERAL();
    QStringList filesAt(int row, const QString& path) const;
    QString missingFile(int row) const;
    QString leftRecords(const Table& module, int row) const;
    QStringList changedCodes(const Table& module, int row) const;
    QStringList changedClassifications() const;
    bool save();

    CONTROL(QLabel, LBLDIRPADRAO);
    CONTROL(TextGrid, DBGDIRETORIOS,
            QList<TextColumn>{{"Nome do Arquivo", 330, 0, false}, {"Diretório", 260, 30}}, 16);
    CONTROL(Button, BTNALTERA, "&Altera");
    CONTROL(Button, BTNCORRENTE, "Co&rrente");
    CONTROL(Button, BTNPADRAO, "&Padrão");
    CONTROL(Button, BTNGERAL, "&Geral");
    QList<TableFolder> m_folders;  // one for each row
    QStringList m_accepted;        // the paths as they were last found right
};

void TFRMARQCONFIGURA::load() {
    QList<QStringList> rows;
    for (const TableFolder& folder : tableFolders()) {
        if (!isOffered(folder) || DMARQUIVOS.TBARQINS.columnIndex(folder.column) < 0) continue;
        m_folders << folder;
        m_accepted << DMARQUIVOS.TBARQINS.text(folder.column);
        rows << QStringList{TBNOMEARQ(folder.leader()).description, m_accepted.last()};
    }
    DBGDIRETORIOS.setRows(rows);
    DBGDIRETORIOS.setCurrentCell(0, 1);
}

// The files that a path in this row leads to: a table of months has others than its name says.
QStringList TFRMARQCONFIGURA::filesAt(int row, const QString& path) const {
    const int leader = m_folders[row].leader();
    if (!temARQUIVOSmensais(leader)) return {path + TBNOMEARQ(leader).extension};
    Table months(path.left(path.size() - fileNamePart(path).size()) +
                 DataModule::find(m_folders[row].tables.first())->fileName());
    months.setNumber(leader);
    return ARQUIVOSdaTABELA(months);
}

// The one that has to be there; empty when it is.
QString TFRMARQCONFIGURA::missingFile(int row) const {
    const QString file = filesAt(row, DBGDIRETORIOS.text(row, 1)).first();
    return files::fileExists(file) ? QString() : file;
}

// The company's whose installation record it is.
static QString folderOfModule(const Table& module) {
    return files::absolutePath(module.path()).section('\\', 0, -2) + "\\";
}

// Where a path of that record leads.
static QString placeOf(const Table& module, const QString& path) {
    return files::absolutePath(path.contains('\\') ? path : folderOfModule(module) + path).toUpper();
}

static bool hasRecords(const QString& file, const std::function<bool(const Table&)>& isMeant = {}) {
    bool has = false;
    forEachRecordIn(file, [&](const Table& record) {
        has = !isMeant || isMeant(record);
        return !has;
    });
    return has;
}

// Registers are missed at once. Titles, documents of the books, contracts and stock would wait in the former
// table for ever.
QString TFRMARQCONFIGURA::leftRecords(const Table& module, int row) const {
    const QString &column = m_folders[row].column, former = placeOf(module, module.text(column));
    if (former == placeOf(module, DBGDIRETORIOS.text(row, 1))) return {};
    const auto besideIt = [&](const Table& table, const std::function<bool(const Table&)>& isMeant) {
        const QString place = former.section('\\', 0, -2) + "\\" + table.fileName();
        return hasRecords(place, isMeant) ? OBTENCAOdoNOMEdoARQUIVO(table) + ": " + place + "\r\n"
                                          : QString();
    };
    if (column == "CADCLI")
        return besideIt(DMCONTAS.TBCONTASER,
                        [code = codeOfCompany(folderOfModule(module))](const Table& service) {
                            return service.isEmpty("CODEMPSER") || service.text("CODEMPSER") == code;
                        });
    if (column == "CADMAT")
        return besideIt(DMESTOQUE.TBESTOQdep,
                        [](const Table& deposit) { return deposit.number("QTDEATU") != 0; });
    const bool hasLeft =
        (column == "CADCOM" || column == "CADDOC") &&
        std::ranges::any_of(filesAt(row, former), [](auto& file) { return hasRecords(file); });
    return hasLeft ? DBGDIRETORIOS.text(row, 0) + ": " + former + "\r\n" : QString();
}

static QString folderAt(const Table& module, const QString& path) {
    return placeOf(module, path).section('\\', 0, -2) + "\\";
}

// Waiting orders would be billed to whoever has their customer's code there.
QStringList TFRMARQCONFIGURA::changedCodes(const Table& module, int row) const {
    const QString& column = m_folders[row].column;
    if (column == "TABCLF") return {};
    return otherMeanings(column, folderOfModule(module), folderAt(module, module.text(column)),
                         folderAt(module, DBGDIRETORIOS.text(row, 1)));
}

// Products name their classification, and with that their taxes, by a code of whoever has entered them.
QStringList TFRMARQCONFIGURA::changedClassifications() const {
    const Table& module = DMARQUIVOS.TBARQINS;
    const auto next = [&](const char* column) {
        const auto row = std::ranges::find(m_folders, column, &TableFolder::column) - m_folders.begin();
        return folderAt(module,
                        row < m_folders.size() ? DBGDIRETORIOS.text(int(row), 1) : module.text(column));
    };
    const QString products = next("CADMAT"), classifications = next("TABCLF");
    const QStringList theirs =
        foldersOfSharers(Table(products + DMESTOQUE.TBESTOQmat.fileName()))("ESTOQCLF");
    return theirs.isEmpty() || theirs.contains(classifications)
               ? QStringList()
               : otherMeanings("TABCLF", products, theirs.first(), classifications);
}

static bool mayChange(const QString& reason, QStringList codes, const QString& advice) {
    if (codes.isEmpty()) return true;
    constexpr int shown = 15;
    if (const qsizetype others = codes.size() - shown; others > 0)
        codes = codes.first(shown) << QString("e mais %1").arg(others);
    return SIM_NAO(reason + "\r\n" + codes.join("\r\n") + "\r\n" + advice,
                   "N_Confirma a alteração dos diretórios ?");
}

static bool mayChangeCodes(const QStringList& codes) {
    return mayChange(
        "OS PEDIDOS E COTAÇÕES DESTA EMPRESA TÊM CÓDIGOS QUE SÃO DE OUTROS NO NOVO DIRETÓRIO. PASSARIAM A ESTES.",
        codes, "Altere antes os códigos dos clientes e produtos em \"Vários\".");
}

static bool mayChangeClassifications(const QStringList& codes) {
    return mayChange(
        "OS PRODUTOS TERIAM NESTA EMPRESA OUTRO NCM E OUTROS IMPOSTOS: A CLASSIFICAÇÃO FISCAL DELES TEM AQUI OUTROS CÓDIGOS.",
        codes, "Dê à \"Tabela de Classificação Fiscal\" o mesmo diretório que aos produtos.");
}

static bool mayLeave(const QString& records) {
    return records.isEmpty() ||
           SIM_NAO(
               "OS LANÇAMENTOS JÁ EXISTENTES NÃO SÃO TRANSFERIDOS PARA O NOVO DIRETÓRIO. "
               "OS QUE NÃO ESTIVEREM LÁ NÃO SERÃO MAIS ENCONTRADOS, COBRADOS NEM CANCELADOS.\r\n" +
                   records +
                   "As outras estações passam a utilizar o novo diretório na próxima função que iniciarem.",
               "N_Confirma a alteração dos diretórios ?");
}

// A path that leads nowhere is shown at once, and the former one comes back.
void TFRMARQCONFIGURA::check(int row) {
    const QString path = DBGDIRETORIOS.text(row, 1).trimmed().toUpper();
    DBGDIRETORIOS.setText(row, 1, path);
    if (path == m_accepted[row]) return;
    QString message;
    if (!VALIDA_NOMEdoDIRETORIO(path, dirDIRETORIO_COMPLETO, tpinfOPCIONAL)) {
        message = "Novo Diretório: " + KMENS_GERAL;
    } else if (const QString missing = missingFile(row); !missing.isEmpty()) {
        message = DBGDIRETORIOS.text(row, 0) + " INEXISTENTE NO DISCO.\r\nProcurado: " + missing;
    }
    if (message.isEmpty()) {
        m_accepted[row] = path;
    } else {
        APRESENTA_KMENS(message);
        DBGDIRETORIOS.setText(row, 1, m_accepted[row]);
    }
}

void TFRMARQCONFIGURA::moveTo(const QString& folder) {
    const int row = DBGDIRETORIOS.currentRow();
    if (row < 0) return;
    DBGDIRETORIOS.setText(row, 1, folder + fileNamePart(DBGDIRETORIOS.text(row, 1)));
    check(row);
}

bool TFRMARQCONFIGURA::confirm() {
    REGISTRA("ARQCONFIGURA_MANUT_KMENS");
    QString faults;
    for (int row = 0; row < m_folders.size(); ++row) {
        const QString name = DBGDIRETORIOS.text(row, 0);
        if (DBGDIRETORIOS.text(row, 1).trimmed().isEmpty()) {
            faults += name + " NÃO FOI INFORMADO.\r\n";
        } else if (!missingFile(row).isEmpty()) {
            faults += name + " INEXISTENTE NO DISCO.\r\n";
        }
    }
    if (!faults.isEmpty()) {
        if (SIM_NAO(faults + "CORRIGE ? ", "Confirme")) {
            DBGDIRETORIOS.setCurrentCell(0, 1);
            return false;
        }
        if (!SIM_NAO("AS ALTERAÇÕES EFETUADAS DEVEM SER CONSIDERADAS ? ", "Confirme")) return true;
    }
    QString left;
    QStringList codes;
    for (int row = 0; row < m_folders.size(); ++row) {
        left += leftRecords(DMARQUIVOS.TBARQINS, row);
        codes += changedCodes(DMARQUIVOS.TBARQINS, row);
    }
    return mayChangeCodes(codes) && mayChangeClassifications(changedClassifications()) && mayLeave(left) &&
           save();
}

static QStringList registersBehind(const Table& module, const QString& column) {
    return registersOf(module, folderOfModule(module), column);
}

static QString customersOf(const Table& module) {
    return registersBehind(module, "CADCLI").first();
}

// Until another company comes to these customers, the one that has them bills all of their contracts.
static void keepContractsApart(const Table& module, const QString& customers) {
    Table services(placeOf(module, customers).section('\\', 0, -2) + "\\" + DMCONTAS.TBCONTASER.fileName());
    const QStringList companies = foldersOfSharers(services)("EMPREINS");
    const QString code = companies.size() == 1 && companies.first() != folderOfModule(module).toUpper()
                             ? codeOfCompany(companies.first())
                             : QString();
    if (code.isEmpty() || !ABRE_COM_INDICE(services, OpenMode::Shared)) return;
    visitRecords(services, "Aguarde. Verificando os contratos...",
                 [&] { return !services.isEmpty("CODEMPSER") || writeColumn(services, "CODEMPSER", code); });
}

// Of one company's tables. `registers` takes those that have other documents by that. False: another station
// has its record.
static bool changePaths(Table& module, const QMap<QString, QString>& paths, QStringList& registers) {
    if (paths.contains("CADCLI")) keepContractsApart(module, paths["CADCLI"]);
    if (!LOCK_REG(module)) return false;
    const auto noteRegisters = [&] {
        for (const QString& column : paths.keys()) registers += registersBehind(module, column);
    };
    noteRegisters();
    const QString customers = customersOf(module);
    for (const auto& [column, path] : paths.asKeyValueRange()) module.set(column, path);
    module.post();
    noteRegisters();
    carryMonthlyTotals(folderOfModule(module), customers, customersOf(module));
    return true;
}

// The rates of products stand beside their classifications, and are those of who sells from one state.
static void warnOfRatesOfOtherState(const QStringList& changed) {
    const QString here = stateOfCompany(folderOfModule(DMARQUIVOS.TBARQINS));
    QStringList tables;
    for (const auto& [column, rates] :
         {std::pair("TABCLF", &DMESTOQUE.TBESTOQred), {"TABEST", &DMLIVROS.TBLIVROEST}}) {
        const bool isOfOther =
            changed.contains(column) &&
            std::ranges::any_of(foldersOfSharers(*rates)("EMPREINS"), [&](const QString& company) {
                const QString there = stateOfCompany(company);
                return !here.isEmpty() && !there.isEmpty() && there != here;
            });
        if (isOfOther) tables << OBTENCAOdoNOMEdoARQUIVO(*rates);
    }
    if (tables.isEmpty()) return;
    TznOBRVCL::MENSAGEM(
        "ESTA EMPRESA TEM AGORA AS ALÍQUOTAS DO ICMS EM COMUM COM UMA DE OUTRO ESTADO.\r\n" +
            tables.join("\r\n") +
            "\r\nDê a cada uma com o botão \"Corrente\" as suas próprias tabelas de estados e de "
            "classificação fiscal, esta com os mesmos códigos.",
        somPARA_TIP);
}

bool TFRMARQCONFIGURA::save() {
    Table& module = DMARQUIVOS.TBARQINS;
    QMap<QString, QString> changed;
    for (int row = 0; row < m_folders.size(); ++row)
        if (const QString path = DBGDIRETORIOS.text(row, 1); module.text(m_folders[row].column) != path)
            changed[m_folders[row].column] = path;
    QStringList registers;
    if (!changePaths(module, changed, registers)) return false;
    recountRegisters(registers);
    ARQ_PREPARA_CAMINHO();
    warnOfSameCode();
    tellTitlesApart();
    warnOfRatesOfOtherState(changed.keys());
    return true;
}

// Gives the current row's path to every company of the installation.
void TFRMARQCONFIGURA::ARQ_PADRAO_GERAL() {
    REGISTRA("ARQ_PADRAO_GERAL");
    const int row = DBGDIRETORIOS.currentRow();
    if (row < 0) return;
    if (znGERAL.KDIR_EMPRESAPADRAO != znGERAL.KDIR_EMPRESAATUAL) {
        TznOBRVCL::MENSAGEM(
            "ESTA OPÇÃO SOMENTE PODERÁ SER ACIONADA ESTANDO NO DIRETÓRIO DA EMPRESA PADRÃO.\r\nDiretório Empresa Padrão: " +
                znGERAL.KDIR_EMPRESAPADRAO + "\r\nDiretório Empresa atual: " + znGERAL.KDIR_EMPRESAATUAL,
            somERRO);
        return;
    }
    Table& companies = DMARQUIVOS.TBZUNOEMPR;
    const OpenTables opened(companies);
    if (!opened) return;
    const QString& column = m_folders[row].column;
    QStringList without;  // would have no such table
    const auto forEachModule = [&](const std::function<void(Table & module)>& work) {
        int total = 0;
        visitRecords(companies, "Aguarde. Configurando as empresas...", [&] {
            ++total;
            Table module(znGERAL.KDIR_RAIZCOMDRIVE + "\\" + companies.text("EMPDIRETOR") + "\\" +
                         DMARQUIVOS.TBARQINS.fileName());
            if (!files::fileExists(module.path()) || !ABRE_SEM_INDICE(module, OpenMode::Shared) ||
                module.columnIndex(column) < 0)
                return;
            if (files::fileExists(filesAt(row, placeOf(module, DBGDIRETORIOS.text(row, 1))).first()))
                work(module);
            else
                without << companies.text("EMPNOME");
        });
        return total;
    };
    QString left;
    QStringList codes;
    forEachModule([&](const Table& module) {
        left += leftRecords(module, row);
        codes += changedCodes(module, row);
    });
    if (!mayChangeCodes(codes) || !mayLeave(left)) return;
    without.clear();
    int changed = 0;
    QStringList registers;
    const int total = forEachModule([&](Table& module) {
        changed += changePaths(module, {{column, DBGDIRETORIOS.text(row, 1)}}, registers);
    });
    recountRegisters(registers);
    ARQ_PREPARA_CAMINHO();
    QString result = QString(" Total de Empresas: %1\r\nEmpresas Alteradas: %2").arg(total).arg(changed);
    if (!without.isEmpty()) result += "\r\nNão têm este arquivo em sua pasta: " + without.join(", ");
    TznOBRVCL::MENSAGEM(result, somSUCESSO, "Alteração Geral concluída");
    warnOfRatesOfOtherState({column});
}

}  // namespace

void ARQ_CONFIGURA() {
    REGISTRA("=1=>ARQ_CONFIGURA");
    if (!USUACESSO(101) || !SOLICITAaSENHAdoUSUARIO(KSENHAdoPROPRIO_USUARIO)) return;
    const OpenTables opened(DMARQUIVOS.TBARQINS, ABRE_SEM_INDICE);
    if (!opened) return;
    DMARQUIVOS.TBZUNOPINS.close();
    TFRMARQCONFIGURA().exec();
    ABRE_NAO_TEM_INDICE(DMARQUIVOS.TBZUNOPINS, OpenMode::Shared);
}
