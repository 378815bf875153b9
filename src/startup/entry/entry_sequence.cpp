#include "startup/entry/entry_sequence.h"

#include <QScopedValueRollback>

#include "billing_tables/billing_parameters.h"
#include "company/company_record.h"
#include "einvoice/certificates/company_certificate.h"
#include "fiscal_books/accounting/chart/chart.h"
#include "fiscal_books/accounting/writing.h"
#include "fiscal_files/imports/imports.h"
#include "framework/codes/suite_codes.h"
#include "framework/state/pending_work.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "framework/ui/main_window.h"
#include "framework/ui/progress.h"
#include "orders/integration/shared_stock.h"
#include "platform/files/file_operations.h"
#include "platform/files/station_lock.h"
#include "platform/files/stored_path.h"
#include "platform/tables/change_group.h"
#include "products/stock/stock_survey.h"
#include "startup/companies/company_code.h"
#include "startup/companies/company_removal.h"
#include "startup/entry/daily_position.h"
#include "startup/entry/module_tables.h"
#include "startup/entry/preparation.h"
#include "startup/entry/table_folders.h"
#include "upgrades/versions/due_work.h"
#include "upgrades/versions/version_chain.h"
#include "utilities/backup/backup.h"

static void readIntegrations() {
    znGERAL.STR_I_CONTABIL = INTEGRACAOfromCODIGO(ABREFLAG(flg36PFAT_I_CONTABIL));
    znGERAL.STR_I_LIVROS = INTEGRACAOfromCODIGO(ABREFLAG(flg38PFAT_I_LIVROS));
    znGERAL.IS_I_ESTOQUE = ABREFLAG(flg37PFAT_I_ESTOQUE) == "S";
    znGERAL.IS_I_CONTAS = ABREFLAG(flg35PFAT_I_CONTAS) == "S";
    if (znGERAL.STR_I_CONTABIL == defintCOM_INTEGRACAO_LOCAL) MARCA_TABELASdaCONTABILIDADE();
}

// As the state has them; none until the company has been taken into work.
static QStringList settingsInForce;

static QStringList storedSettings() {
    QStringList settings = settingsOfCompany();
    for (const TflgFLAGFAT module :
         {flg35PFAT_I_CONTAS, flg36PFAT_I_CONTABIL, flg37PFAT_I_ESTOQUE, flg38PFAT_I_LIVROS})
        settings << ABREFLAG(module);
    return settings;
}

static void noteSettings() {
    const OpenTables opened({&DMARQUIVOS.TBARQINS, &DMARQUIVOS.TBEMPREINS});
    if (opened) settingsInForce = storedSettings();
}

static QStringList foldersInForce;

static QStringList storedFolders() {
    QStringList folders;
    for (const TableFolder& group : tableFolders())
        if (DMARQUIVOS.TBARQINS.columnIndex(group.column) >= 0)
            folders << DMARQUIVOS.TBARQINS.text(group.column);
    return folders;
}

// Only between two works: one that is under way ends in the tables in which it began.
static void followTableFolders() {
    const auto isAtWork = [](const DataModule* module) {
        return std::ranges::any_of(module->tables(), &Table::isOpen);
    };
    if (std::ranges::any_of(DataModule::all(), isAtWork)) return;
    const OpenTables opened(DMARQUIVOS.TBARQINS, ABRE_NAO_TEM_INDICE);
    if (!opened || storedFolders() == foldersInForce) return;
    ARQ_PREPARA_CAMINHO();
    tellTitlesApart();
    foldersInForce = storedFolders();
}

// Whoever began while the accountant had his tables for himself works without accounting only until these are
// free.
static bool isAccountingBack() {
    if (znGERAL.STR_I_CONTABIL != defintSEM_INTEGRACAO ||
        INTEGRACAOfromCODIGO(ABREFLAG(flg36PFAT_I_CONTABIL)) == defintSEM_INTEGRACAO)
        return false;
    const QScopedValueRollback reason(KMENS_GERAL);
    const Table& record = DMCTGERAL.TBCONTBINS;
    const QuietlyOpenTables opened({&DMCTGERAL.TBCONTBINS});
    return opened && record.columnIndex("DEFGRUPLA") >= 0 && record.columnIndex("GRAUSINS") >= 0;
}

void followSettings() {
    if (settingsInForce.isEmpty() || ChangeGroup::holdsRecords()) return;
    followTableFolders();
    const OpenTables opened({&DMARQUIVOS.TBARQINS, &DMARQUIVOS.TBEMPREINS});
    if (!opened || (storedSettings() == settingsInForce && !isAccountingBack())) return;
    REGISTRA("followSettings");
    noteSettings();
    readIntegrations();
    if (znGERAL.STR_I_CONTABIL != defintSEM_INTEGRACAO) PREPVAR_CONTABIL();
    PREPARA_VARIAVEIS_PUBLICASdaEMPRESA();
    if (MDIENTRADA) MDIENTRADA->MDI_INTEGRA();
}

static void readCurrencies() {
    znGERAL.KCODMOEPAD.clear();
    znGERAL.KCODMOEMAT.clear();
    Table& stock = DMESTOQUE.TBESTOQins;
    if (!files::fileExists(stock.path())) {
        TznOBRVCL::MENSAGEM(
            "NÃO ACHOU ARQUIVO DE INSTALAÇÃO DO MÓDULO DE ESTOQUE - VERIFICAR INSTALAÇÃO.\r\n"
            "Arquivo procurado: " +
                files::absolutePath(stock.path()),
            somERRO);
        return;
    }
    const OpenTables opened(stock);
    if (!opened) return;
    znGERAL.KCODMOEPAD = stock.text("CODMOEPAD");
    znGERAL.KCODMOEMAT = stock.text("CODMOEMAT");
}

// The lines about pending work, in the order of their labels on the main window.
static void showPosition() {
    const std::pair<QLabel*, int> lines[] = {{&MDIENTRADA->LBLDATAPOSICAO, 1},
                                             {&MDIENTRADA->LBLPEDIDOS_PENDENTES, 2},
                                             {&MDIENTRADA->LBLRPSS_PENDENTES_GRAVACAO, 3},
                                             {&MDIENTRADA->LBLRPSS_PENDENTES_RETORNO, 4},
                                             {&MDIENTRADA->LBLPEDIDOS_COMPRAS, 8},
                                             {&MDIENTRADA->LBLPEDIDOS_VENDAS, 9},
                                             {&MDIENTRADA->LBLCOTACOES_VENDAS, 10},
                                             {&MDIENTRADA->LBLPROD_SALDO_NEGATIVO, 11},
                                             {&MDIENTRADA->LBLPROD_SALDO_ZERADO, 12},
                                             {&MDIENTRADA->LBLPROD_ITENS_CRITICOS, 13}};
    for (const auto& [label, line] : lines) label->setText(TznADM::KTBMENSPRINCIPAL(line));
}

static void showCompany() {
    if (!MDIENTRADA) return;
    showPosition();
    APRESENTA_STATUSdoCERTIFICADO();
    MDIENTRADA->INI_ABRELOGOTIPO();
    MDIENTRADA->MDI_INTEGRA();
}

QString descriptionOfDamage(const TableError& error) {
    using enum TableError::Code;
    static const QList<int> damages{CorruptFile, NoSuchColumn, NoSuchTable, NoSuchTag, NoIndexFile};
    if (!damages.contains(error.code())) return {};
    return "   Um arquivo necessário para o início do processamento está danificado.\r\nArquivo: " +
           files::storedPath(error.table()) + "\r\n" + error.text() +
           "\r\nEmpresa: " + znGERAL.KDIR_EMPRESAATUAL;
}

// Nobody deletes it meanwhile.
static void stayInCompany() {
    constexpr int patience = 1000;  // who wants to delete one only looks
    static std::optional<StationLock> presence;
    presence.emplace(fileOfStationsIn(znGERAL.KDIR_EMPRESAATUAL), patience, StationLock::Together);
}

static void enterCompany(ToriORIGEMdaCHAMADA origin) {
    const TznBARRA menusDisabled;
    settingsInForce.clear();
    stayInCompany();
    ENTRADA_PREPARACAO_INICIAL();
    readIntegrations();
    TROCAdaVERSAO();
    recallDueWork();
    foldersInForce = storedFolders();
    const bool countsAlways = ABREFLAG(flg75PFATAPUPOSICAO) != "N";
    DMARQUIVOS.TBARQINS.close();
    if (!ENTRADA_PREPARACAO_FINAL(origin)) return enterCompany(origin);
    notingErrors("settleRestoredOrders", settleRestoredOrders);
    notingErrors("carryCompanyCode", carryCompanyCode);  // the next start tries again
    notingErrors("tellTitlesApart", tellTitlesApart);
    notingErrors("releaseDeliveredGoods", releaseDeliveredGoods);
    noteSettings();
    showingTableErrors(readCurrencies);
    if (countsAlways || znGERAL.DATADIA > znGERAL.KDATAanteriorDIA) {
        showingTableErrors(VERIFICACAO_INICIALnoLOGIN);
        if (znGERAL.IS_I_ESTOQUE) showingTableErrors(APURA_SALDO_NEGATIVOdoESTOQUE);
    }
    showCompany();
    if (znGERAL.KEVENTOcomTROCAdaVERSAO == evetrcNOVA_CARGA_TRIBUTARIA) {
        znGERAL.KEVENTOcomTROCAdaVERSAO = evetrcSEM_EVENTO;
        showingTableErrors([] {
            if (AEX_LEITURACARGATRIBUTARIA()) noteAsDone(DueWork::TaxBurdenReload);
        });
    }
}

void PRO_ENTRADA(ToriORIGEMdaCHAMADA origin) {
    REGISTRA("=1=>PRO_ENTRADA - " + OBR_TRoriORIGEMdaCHAMADA(origin));
    try {
        enterCompany(origin);
    } catch (const TableError& error) {
        const QString damage = descriptionOfDamage(error);
        if (damage.isEmpty()) throw;
        endOfferingRestore(damage);
    }
}
