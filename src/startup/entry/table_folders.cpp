#include "startup/entry/table_folders.h"

#include "framework/state/session_end.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"

int TableFolder::leader() const {
    return ARQUIVO_IDENTIFICAseuNUMEROdeTAG(tables.first());
}

const QList<TableFolder>& tableFolders() {
    static const QList<TableFolder> folders = [] {
        QList<TableFolder> list;
        for (const Column& column : Structure::expected("FATURINS")->columns) {
            const auto leader = std::ranges::find_if(
                Structure::all(), [&](const auto& table) { return table.facts["folder"] == column.name; });
            if (leader == Structure::all().end()) continue;
            TableFolder folder{column.name, {leader->name}};
            for (const Structure& table : Structure::all())
                if (table.facts["beside"] == leader->name) folder.tables << table.name;
            // The installation's own are shown before all others.
            column.name == "ZUNINS" ? list.prepend(folder) : list.append(folder);
        }
        return list;
    }();
    return folders;
}

static void place(const QStringList& tables, const QString& path) {
    for (const QString& table : tables) PREPDATABASENAME(*DataModule::find(table), path);
}

// Tables without a column of their own: with the company's other tables, wherever those of the company before
// were.
static void placeInCompanyFolder() {
    for (const DataModule* module : DataModule::all()) {
        for (Table* table : module->tables()) {
            if (table != &DMARQUIVOS.TBARQINS && table != &DMARQUIVOS.TBZUNOEMPR)
                PREPDATABASENAME(*table, "");
        }
    }
}

// The suite keeps the cost centres' folder in the accounting module's own record.
static void placeCostCentres() {
    Table& accounting = DMCTGERAL.TBCONTBINS;
    Table& centres = DMCTGERAL.TBCONTBCEN;
    if (!TBZNTABELAS(centres.number()).ISTBEXISTE) return;
    showingTableErrors([&] {
        if (!files::fileExists(accounting.path()) ||
            !ABRE_SEM_INDICE(accounting, OpenMode::Shared, msgSEM_MENSAGEM))
            return;
        PREPDATABASENAME(centres, accounting.text("TABCEN"));
        accounting.close();
    });
    if (centres.folder() == ".") PREPDATABASENAME(centres, accounting.folder());
    PREPDATABASENAME(DMCTGERAL.TBCONTBRAT, centres.folder());
}

// The users are found again at the end of the program, in whatever company that is.
static void placeUsers(const QString& path) {
    Table& users = DMARQUIVOS.TBZUNOPUSU;
    PREPDATABASENAME(users, path);
    if (!files::fileExists(users.path())) PREPDATABASENAME(users, "");
    if (users.folder() == ".") PREPDATABASENAME(users, znGERAL.KDIR_EMPRESAATUAL + "\\");
    PREPDATABASENAME(DMARQUIVOS.TBZUNOULOG, users.folder());
}

static void placeInstallation(const QString& path) {
    Table& installation = DMARQUIVOS.TBZUNOPINS;
    PREPDATABASENAME(installation, path);
    if (!files::fileExists(installation.path())) PREPDATABASENAME(installation, "");
    if (!files::fileExists(installation.path())) {
        INI_ABORTA("NÃO ESTÁ LOCALIZANDO O ARQUIVO DE INSTALAÇÃO DO SISTEMA - " +
                   files::absolutePath(installation.path()));
    }
    place({"ZUNOPLAY", "ZUNOPLOG", "ZUNOPTXT", "ZUNOUEMP"}, installation.folder());
}

void ARQ_PREPARA_CAMINHO() {
    REGISTRA("=1=>ARQ_PREPARA_CAMINHO");
    Table& module = DMARQUIVOS.TBARQINS;
    const OpenTables opened(module, ABRE_SEM_INDICE);
    if (!opened) {
        INI_ABORTA("SISTEMA NÃO ESTÁ CONSEGUINDO ABRIR O ARQUIVO DE INSTALAÇÃO DO MÓDULO.\r\n" +
                   files::absolutePath(module.path()));
    }
    placeInCompanyFolder();
    for (const TableFolder& folder : tableFolders()) {
        if (module.columnIndex(folder.column) >= 0) place(folder.tables, module.text(folder.column));
    }
    const bool hasCustomers = TBZNTABELAS(DMCONTAS.TBCONTACLI.number()).ISTBEXISTE;
    place({"CONTAAFI", "CONTAEND", "CONTATOT"}, module.text(hasCustomers ? "CADCLI" : "CADFOR"));
    placeCostCentres();
    placeUsers(module.text("CADUSU"));
    placeInstallation(module.text("ZUNINS"));
}
