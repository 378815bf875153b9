#include "startup/companies/company_removal.h"

#include "company/company_record.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/state/usage_log.h"
#include "framework/tables/bulk_sql.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/file_names.h"
#include "framework/tables/files.h"
#include "framework/tables/records.h"
#include "platform/files/file_operations.h"
#include "platform/files/station_lock.h"
#include "platform/files/stored_path.h"
#include "platform/tables/change_group.h"
#include "startup/companies/company_code.h"
#include "startup/companies/consolidation.h"
#include "startup/companies/table_owners.h"

static Table& companies() {
    return DMARQUIVOS.TBZUNOEMPR;
}

bool removeWithFiles(const QString& folder) {
    bool allGone = true;
    for (const QString& name : files::list(folder + "\\*", files::Entries::Files))
        allGone = OBR_DELETEARQ(folder + "\\" + name) && allGone;
    return files::removeFolder(folder) && allGone;
}

QString fileOfStationsIn(const QString& folder) {
    return folder + "\\EMUSO.LCK";
}

// Another station works with it.
static QString fileInUse(const QString& folder) {
    if (files::folderExists(folder) && StationLock(fileOfStationsIn(folder)).isTaken())
        return fileOfStationsIn(folder).section('\\', -1);
    for (const QString& name : files::list(folder + "\\*", files::Entries::Files)) {
        if (!isTableFile(name)) continue;
        Table table(folder + "\\" + name);
        if (!table.open(OpenMode::Exclusive, IndexUse::Ignore)) return name;
    }
    return {};
}

static bool hasAny(const QString& path, const std::function<bool(const Table& record)>& isMeant) {
    Table records(path);
    if (!files::fileExists(path) || !records.open(OpenMode::Shared, IndexUse::Ignore)) return false;
    for (bool found = records.first(); found; found = records.next())
        if (isMeant(records)) return true;
    return false;
}

// Nobody could release its goods or collect its debts any more once it is gone.
static bool holdsInCommonTables(const QString& companyFolder) {
    const QString folder = files::absolutePath(companyFolder).toUpper() + "\\", code = codeOfCompany(folder);
    const TableOwners tables(companyFolder);
    const auto placesOf = [&](const QString& table) {
        const QStringList places = tables.placesOf(table);
        return places.isEmpty() ? QStringList{folder} : places;
    };
    const auto isElsewhere = [&](const char* table) { return placesOf(table) != QStringList{folder}; };
    if (!isElsewhere("CONTACLI") && !isElsewhere("CONTACOM") && !isElsewhere("ESTOQMAT")) return false;
    const auto isOpenTitle = [&](const Table& title) {
        return title.text("SITUACOM") == "A" && (!isElsewhere("CONTACOM") || title.text("CODEMPCOM") == code);
    };
    return hasAny(folder + DMFATURA.TBFATURPED.fileName(),
                  [](const Table& order) { return order.text("SITUAPED") == "N"; }) ||
           hasAny(folder + DMFATURA.TBFATURCTV.fileName(),
                  [](const Table& quote) { return quote.text("SITUACTV") == "A"; }) ||
           std::ranges::any_of(placesOf("CONTACOM"), [&](const QString& place) {
               return hasAny(place + DMCONTAS.TBCONTACOM.fileName(), isOpenTitle) ||
                      hasAny(place + DMCONTAS.TBCONTASUS.fileName(), isOpenTitle);
           });
}

QString warningOfContracts() {
    const QString folder =
                      files::absolutePath(folderOfCompany(companies().text("EMPDIRETOR"))).toUpper() + "\\",
                  code = codeOfCompany(folder);
    QStringList customers;
    const auto noteCustomer = [&](const Table& service) {
        const bool isRunning = service.text("DIAVECTO") != "99" &&
                               (service.isEmpty("DATFINSER") || service.date("DATFINSER") >= znGERAL.DATADIA);
        if (isRunning && service.text("CODEMPSER") == code) customers << service.text("CODCLICON");
        return false;
    };
    for (const QString& place : TableOwners(folder).placesOf("CONTASER"))
        if (place != folder) hasAny(place + DMCONTAS.TBCONTASER.fileName(), noteCustomer);
    customers.removeDuplicates();
    if (customers.isEmpty()) return {};
    return QString(
               "\r\n   SÓ ESTA EMPRESA FATURA OS CONTRATOS DE %1. Se outra os continua, informe antes o código dela nos serviços deles.")
        .arg(customers.mid(0, 5).join(", ") + (customers.size() > 5 ? " E OUTROS" : ""));
}

QString reasonAgainstRemoval() {
    const QString folder = folderOfCompany(companies().text("EMPDIRETOR"));
    const auto isIn = [&](const QString& path) {
        return files::absolutePath(path).toUpper().startsWith(files::absolutePath(folder).toUpper() + "\\");
    };
    if (isIn(companies().path()))
        return "CADASTRO DE EMPRESAS ESTÁ LOCALIZADO NA EMPRESA SOLICITADA. NÃO PODE SER EXCLUÍDA.";
    if (companies().text("EMPNOME") == znGERAL.KNOMEdaEMPRESAemUSO || isIn(znGERAL.KDIR_EMPRESAATUAL + "\\"))
        return "EMPRESA SOLICITADA ESTÁ EM USO NO MOMENTO. NÃO PODE SER ELIMINADA.";
    if (isIn(znGERAL.KDIR_EMPRESAPADRAO + "\\"))
        return "EMPRESA INFORMADA NO \"INICIAR EM...\" DO ATALHO. NÃO PODE SER EXCLUÍDA.";
    if (companies().text("EMP_DADORA") == "S") {
        return "EMPRESA SOLICITADA TRATA-SE DE UMA CONSOLIDADORA. NÃO PODE SER EXCLUÍDA.PRECISARÁ PRIMEIRO ELIMINAR AS CONSOLIDAÇÕES EXISTENTES.";
    }
    if (const QStringList users = TableOwners(folder).otherUsers(); !users.isEmpty()) {
        return "OUTRAS EMPRESAS UTILIZAM ARQUIVOS DA EMPRESA SOLICITADA. NÃO PODE SER EXCLUÍDA.\r\nEmpresas: " +
               users.join(", ");
    }
    if (const QString file = fileInUse(folder); !file.isEmpty()) {
        return "EMPRESA SOLICITADA ESTÁ SENDO UTILIZADA POR OUTRO USUÁRIO. NÃO PODE SER EXCLUÍDA.\r\nArquivo em uso: " +
               file;
    }
    if (holdsInCommonTables(folder)) {
        return "EMPRESA SOLICITADA TEM PEDIDOS, COTAÇÕES OU COMPROMISSOS EM ABERTO, QUE FICARIAM NOS ARQUIVOS EM COMUM COM OUTRAS. NÃO PODE SER EXCLUÍDA.\r\nEntre nela e utilize antes a \"Inicialização dos Movimentos\".";
    }
    return {};
}

bool ZUNOEMPR_EXCMESMO() {
    REGISTRA("ZUNOEMPR_EXCMESMO");
    const QString name = companies().text("EMPNOME"), folder = companies().text("EMPDIRETOR");
    if (!LOCK_REG(companies())) return false;
    if (!ARQ_EXECSQLLIBERA(DMARQUIVOS.TBZUNOUEMP, "DELETE FROM ZUNOUEMP WHERE EMPNOMEUEM = ?", {name})) {
        companies().cancel();
        return false;
    }
    if (!companies().remove()) return false;
    GRAVALOG(eventoEXCLUSAO, "Emp:" + folder + "|" + name);
    TBZNTABELAS(companies().number()).ISTEVEEXCLUSAO = true;
    return true;
}

bool removeCompany(bool& filesAreGone) {
    const QString folder = folderOfCompany(companies().text("EMPDIRETOR"));
    if (!retireCompanyCode(codeOfCompany(folder + "\\"))) return false;
    ChangeGroup changes;
    if (!EMP_ATUNOMEMPCON(companies().text("NOMEMPCON"), fmEXCLUSAO) || !ZUNOEMPR_EXCMESMO()) return false;
    filesAreGone = !files::folderExists(folder) || removeWithFiles(folder);
    changes.commit();
    return true;
}
