#include "startup/companies/company_creation.h"

#include <optional>

#include "company/company_record.h"
#include "company/users_table.h"
#include "framework/state/folders.h"
#include "framework/state/ini.h"
#include "framework/state/session_end.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/file_names.h"
#include "framework/tables/files.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/ui/messages.h"
#include "framework/ui/progress.h"
#include "platform/files/file_operations.h"
#include "platform/files/ini_file.h"
#include "platform/files/stored_path.h"
#include "platform/tables/change_group.h"
#include "startup/companies/company_code.h"
#include "startup/companies/company_removal.h"
#include "startup/companies/consolidation.h"
#include "startup/companies/table_owners.h"
#include "startup/entry/table_folders.h"

static const QString workFolderStem = "NOVAEMPR";

static Table& companies() {
    return DMARQUIVOS.TBZUNOEMPR;
}

namespace {

// The folder in which a company grows; it goes with the object unless it was given its final name.
class WorkFolder {
  public:
    WorkFolder() : path(files::temporaryPath(znGERAL.KDIR_RAIZCOMDRIVE, workFolderStem, "")) {}
    ~WorkFolder() {
        if (files::folderExists(path)) removeWithFiles(path);
    }
    WorkFolder(const WorkFolder&) = delete;
    WorkFolder& operator=(const WorkFolder&) = delete;
    bool becomes(const QString& folder) const {
        files::removeFolder(folder);  // when it is empty
        return files::renameFile(path, folder);
    }
    const QString path;
};

}  // namespace

// The installation records come first: they say which tables the company has elsewhere.
static std::array<QStringList, 2> filesToCopy(const QString& source) {
    std::array<QStringList, 2> files;
    for (const char* extension : {"DBF", "ADT", "BMP", "JPG", "INI"})
        for (const QString& name : SIS_ADIR(extension, source, ordCLASSIFICA))
            files[!isTableFile(name) || !name.section('.', 0, 0).endsWith("INS")] << name;
    return files;
}

// With its index and memos.
static bool copyTable(const QString& source, const QString& target, const QString& name) {
    const QString base = name.section('.', 0, -2);
    for (const char* extension : {"CDX", "ADI", "FPT", "ADM"}) {
        const QString companion = base + "." + extension;
        if (files::fileExists(source + companion) &&
            !OBR_COPIAARQ(source + companion, target + companion, msgSEM_MENSAGEM))
            return false;
    }
    return OBR_COPIAARQ(source + name, target + name, msgSEM_MENSAGEM);
}

// Nobody else can write into them. What a station writes into several tables would be copied by halves, and be
// lost where the originals are deleted.
using HeldTables = std::vector<std::unique_ptr<Table>>;

static bool copyFiles(const QString& source, const QString& target, bool isFirst, HeldTables& held) {
    auto [records, others] = filesToCopy(source);
    TznBARRA bar;
    bar.INICIALIZA(int(records.size() + others.size()), "Aguarde. Copiando arquivos...");
    const auto copy = [&](const QString& name) {
        bar.ATUALIZA_TITULO_BARRA("Aguarde. Copiando o arquivo: " + name);
        bar.SO_CONTA();
        return isTableFile(name) ? copyTable(source, target, name)
                                 : OBR_COPIAARQ(source + name, target + name, msgSEM_MENSAGEM);
    };
    const auto hold = [&](const QString& name) {
        return !isTableFile(name) || held.emplace_back(std::make_unique<Table>(source + name))
                                         ->open(OpenMode::Exclusive, IndexUse::Ignore);
    };
    const auto copyAll = [&](const QStringList& names) {
        return std::ranges::all_of(names, hold) && std::ranges::all_of(names, copy);
    };
    if (!copyAll(records)) return false;
    if (!isFirst) {
        // The register is everybody's, and so is what the model shares. Its logo stays on its own notes.
        TableOwners tables(target);
        others.removeIf([&](const QString& name) {
            return name == "ZUNOEMPR.DBF" || name == "NFELOGO.JPG" ||
                   tables.ownerOf(target + name) == TableOwner::Other;
        });
    }
    return copyAll(others);
}

// What is the model's own affair and must not go on in the new company's name.
static bool adaptCompanyRecord(const QString& folder, const QString& modelName, const QString& name,
                               const QString& code) {
    Table record(folder + "EMPREINS.ADT");
    if (!record.open(OpenMode::Exclusive, IndexUse::Ignore) || !record.edit()) return false;
    QString flags = record.rawText("FLAG_EMP");
    for (const TflgFLAGEMP environment : {flg08NFEmAMBIENTE, flg19NFEsAMBIENTE})
        flags = withFlag(flags, environment, "N");
    record.set("FLAG_EMP", flags);
    record.set("MODOEMINFE", "1");  // no contingency
    // In tables that both use, its records must not look like the model's.
    if (!noteCodeOfRecords(folder, record.text("CODEMPINS"))) return false;
    if (!code.isEmpty()) record.set("CODEMPINS", code);
    record.set("CODEANINS", "");   // both would give the next bar code to a product
    record.set("CARICGCINS", "");  // its address, for letters on paper
    for (const char* lastTime : {"DTULTBACK", "DTULTREC"}) record.set(lastTime, QDate());
    QString backup = record.text("LOCALBACK");
    const qsizetype place = backup.indexOf(modelName, 0, Qt::CaseInsensitive);
    if (place >= 0) record.set("LOCALBACK", backup.replace(place, modelName.size(), name));
    record.post();
    // Its documents would wait to be mailed among the model's.
    return IniFile(folder + kCompanySettings).setValue("REMESSADEEMAIL", "DIRBOLETOS", "");
}

// Tables that stood in the root folder by their whole path are in the company's folder now.
static bool adaptTableFolders(const QString& folder, const QString& formerFolder) {
    for (const QString& name : files::list(folder + "*INS.DBF", files::Entries::Files)) {
        Table record(folder + name);
        if (!record.open(OpenMode::Exclusive, IndexUse::Ignore) || !record.edit()) return false;
        for (const TableFolder& group : tableFolders()) {
            if (record.columnIndex(group.column) < 0) continue;
            const QString path = record.text(group.column);
            const qsizetype end = path.lastIndexOf('\\') + 1;
            if (end && files::absolutePath(path.left(end) + "X").toUpper() ==
                           files::absolutePath(formerFolder + "X").toUpper())
                record.set(group.column, path.mid(end));
        }
        record.post();
    }
    return true;
}

// Nobody works in the new company yet. Its own users table, if it has one, would think so for ever.
static bool adaptUsers(const QString& folder) {
    if (!files::fileExists(folder + "ZUNOPUSU.DBF")) return true;
    Table users(folder + "ZUNOPUSU.DBF");
    if (!users.open(OpenMode::Exclusive, IndexUse::Ignore)) return false;
    for (bool found = users.first(); found; found = users.next()) {
        if (users.text("LOGINUSU") != "S") continue;
        if (!users.edit()) return false;
        users.set("LOGINUSU", "N");
        users.set("FLAG_USU", withFlag(users.rawText("FLAG_USU"), flg02a03KP_SISTEMA, "00"));
        users.post();
    }
    return true;
}

static void setCompany(Table& row, const NewCompany& company) {
    row.set("EMPNOME", company.EMPNOME);
    row.set("EMPDIRETOR", company.EMPDIRETOR);
    row.set("EMPMODELO", company.EMPMODELO);
    row.set("EMPDESCR", company.EMPDESCR);
    row.set("NOMEMPCON", company.NOMEMPCON);
    row.set("EMP_LIDADA", company.NOMEMPCON.isEmpty() ? "N" : "S");
    row.set("EMPBLOQUE", "N");
    row.set("EMP_DADORA", "N");
    row.set("DATAINC", znGERAL.DATADIA);
    row.set("QUEMINC", znGERAL.CODIGOUSU);
    row.post();
}

// The company appears in the register and on the disk at once.
static bool registerCompany(const NewCompany& company, const WorkFolder& work, const QString& folder) {
    if (!ABRE_COM_INDICE(companies(), OpenMode::Shared)) return false;
    ChangeGroup changes;
    if (!EMP_ATUNOMEMPCON(company.NOMEMPCON, fmINCLUSAO) || !APPEND_REG(companies())) return false;
    setCompany(companies(), company);
    if (!work.becomes(folder)) {
        return APRESENTA_KMENS(
            "O SISTEMA NÃO CONSEGUIU CRIAR O DIRETÓRIO INFORMADO PARA CRIAÇÃO DE EMPRESA.\r\nDiretório informado: " +
            folder);
    }
    changes.commit();
    return true;
}

// The tables of the root folder are deleted only when the installation is known to find the register again.
static void moveInstallation(const NewCompany& company, const WorkFolder& work, const QString& folder) {
    const QString root = RECUPERA_DIRCOMPLETOcomDRIVE() + "\\";
    const QString path = RECUPERA_DIRsemDRIVE(folder) + "\\ZUNOEMPR.DBF";
    {
        Table row(work.path + "\\ZUNOEMPR.DBF");
        if (!row.open(OpenMode::Exclusive, IndexUse::Ignore)) return;
        row.append();
        setCompany(row, company);
    }
    if (!adaptTableFolders(work.path + "\\", root) || !work.becomes(folder)) return;
    if (!files::fileExists(path) || !TiniTRATA(iniZUNOINST).GRAVACAO_INI("EMPRESAS", "DIRTABEMP", path)) {
        removeWithFiles(folder);
        return;
    }
    for (const char* extension : {"ADI", "ADM", "ADT", "BMP", "CDX", "DBF", "FPT"}) {
        for (const QString& name : files::list(root + "*." + extension, files::Entries::Files))
            if (files::fileExists(folder + "\\" + name)) OBR_DELETEARQ(root + name);
    }
    // The users table is there too: the logout is noted in it.
    znGERAL.KDIRENTRADACADUSU = folder + "\\";
    INI_ABORTA(
        "Estrutura para Multi-Empresa criada com Sucesso.\r\n"
        "Em seguida precisará ser atualizado o atalho de acionamento do sistema, direcionando-o para a empresa recem criada.");
}

// What interrupted creations have left; younger ones may belong to a station that is at work.
static void removeLeftovers() {
    const QString root = znGERAL.KDIR_RAIZCOMDRIVE + "\\";
    for (const QString& name : files::list(root + workFolderStem + "*", files::Entries::Folders))
        if (files::fileTime(root + name) < QDateTime::currentDateTime().addDays(-1))
            removeWithFiles(root + name);
}

bool makeCompany(const NewCompany& company) {
    REGISTRA("CRIACAOdaEMPRESA_NOVA");
    const bool isFirst = company.EMPMODELO == KMODELO_CRIACAO;
    const QString source = isFirst ? RECUPERA_DIRCOMPLETOcomDRIVE() : folderOfCompany(company.EMPMODELO);
    const QString folder = folderOfCompany(company.EMPDIRETOR);
    DBCLOSEGERAL();
    removeLeftovers();
    const QString code = isFirst ? QString() : freeCompanyCode();  // before the model's record is held
    const WorkFolder work;
    if (!CRIACAOdeDIRETORIO(work.path, msgCOM_MENSAGEM)) return false;
    const QString target = work.path + "\\";
    HeldTables held;
    const bool isCopied = copyFiles(source + "\\", target, isFirst, held) && adaptUsers(target) &&
                          (isFirst || adaptCompanyRecord(target, company.EMPMODELO, company.EMPDIRETOR, code));
    if (isCopied && isFirst) moveInstallation(company, work, folder);  // ends the program when it succeeds
    held.clear();
    if (!isCopied) {
        return APRESENTA_KMENS(
            "O SISTEMA NÃO ESTÁ CONSEGUINDO COPIAR TODOS OS ARQUIVOS NECESSÁRIOS PARA A CRIAÇÃO DA NOVA EMPRESA.\r\n"
            "POSSIVELMENTE DEVE TER ALGUM USUÁRIO UTILIZANDO A EMPRESA INFORMADA COMO MODELO. DEVERÁ SER FECHADA.\r\n"
            "TENTE EM SEGUIDA FAZER NOVAMENTE A CRIAÇÃO APÓS O FECHAMENTO DA EMPRESA DE MODELO.");
    }
    return isFirst ? APRESENTA_KMENS(
                         "O SISTEMA NÃO CONSEGUIU CRIAR A PRIMEIRA EMPRESA. TUDO CONTINUA COMO ESTAVA.")
                   : registerCompany(company, work, folder);
}
