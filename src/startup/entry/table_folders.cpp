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
        const char* const groups[][2] = {
            {"ZUNINS", "ZUNOPINS ZUNOPLAY ZUNOPLOG ZUNOPTXT ZUNOUEMP"},
            {"CADUSU", "ZUNOPUSU ZUNOULOG"},
            {"CADCHE", "CHEQUCHE CHEQUINS CHEQUAHC CHEQUHCH"},
            {"CADCOM", "CONTACOM CONTAINS CONTAACO CONTAHCO CONTARFI CONTASUS"},
            {"CADAGE", "CONTAAGE"},
            {"CADBAN", "CONTABAN"},
            {"CADCCC", "CONTACCC CONTAESC CONTAFUS CONTAMVC"},
            {"CADCLI", "CONTACLI CONTAADM CONTACON CONTADSC CONTAETC CONTASER CONTATPR FATURTCP FATURTSE"},
            {"CADFOR", "CONTAFOR"},
            {"TABARE", "CONTAARE"},
            {"TABCOM", "CONTATCO"},
            {"TABCOT", "CONTACOT"},
            {"TABMOE", "CONTAMOE"},
            {"TABTCC", "CONTATCC CONTAPRJ CONTATRD CONTATRF"},
            {"CADPLA", "CONTBPLA CONTBINS CONTBH00 CONTBINT CONTBLOG CONTBLXX CONTBSAL"},
            {"TABCEN", "CONTBCEN CONTBRAT"},
            {"TABDEM", "CONTBDEM"},
            {"CADHIST", "CONTBHIS"},
            {"TABLPA", "CONTBLPA"},
            {"TABTEC", "CONTBTEC CONTBDET"},
            {"CADMAT",
             "ESTOQMAT ESTOQINS ESTOQBAR ESTOQCRE ESTOQDEP ESTOQEXP ESTOQFAB ESTOQGRU ESTOQHMO ESTOQMOV ESTOQMPR ESTOQPRE ESTOQSAL ESTOQTDE ESTOQTMA"},
            {"TABCLF", "ESTOQCLF ESTOQRED ESTOQTRI"},
            {"TABLOC", "ESTOQLOC"},
            {"TABUNI", "ESTOQUNI"},
            {"CADPDC", "ESTOQPDC ESTOQOBC ESTOQPPC ESTOQPSC"},
            {"CADTRANS", "FATURTRA"},
            {"CADVEN", "FATURVEN FATURCAR"},
            {"CADDOC", "LIVRODOC LIVROINS LIVROMER LIVROOBS"},
            {"TABAID", "LIVROAID"},
            {"TABEST", "LIVROEST CONTAMUN"},
            {"TABFIS", "LIVROFIS LIVROIRF LIVRONSS LIVROSER"},
            {"TABETI", "MALAETI"},
            {"ARQLAN", "RECONLAN RECONINS RECONHLA RECONSUS"},
        };
        QList<TableFolder> list;
        for (const auto& [column, tables] : groups) list << TableFolder{column, QString(tables).split(' ')};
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
