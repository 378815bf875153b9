#include "startup/entry/preparation.h"

#include "company/company_record.h"
#include "company/tax_data.h"
#include "finance/registers/apportionment_codes.h"
#include "fiscal_books/accounting/chart/chart.h"
#include "framework/codes/company_logo.h"
#include "framework/state/folders.h"
#include "framework/state/parameters_xml.h"
#include "framework/state/pending_work.h"
#include "framework/state/session_end.h"
#include "framework/state/trace.h"
#include "framework/state/usage_log.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/tables/upkeep/index_rebuild.h"
#include "framework/text/conversions.h"
#include "framework/ui/company_lists.h"
#include "framework/ui/main_window.h"
#include "framework/ui/messages.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"
#include "platform/tables/table_files.h"
#include "startup/entry/module_tables.h"
#include "startup/entry/table_folders.h"
#include "startup/users/login.h"
#include "startup/users/user_companies.h"
#include "upgrades/versions/due_work.h"
#include "utilities/backup/backup.h"

static Table& installation() {
    return DMARQUIVOS.TBARQINS;
}

// Without this table nobody can work. Only the users' companies may have no record: any other one has lost it.
static void openOrEnd(Table& table, decltype(ABRE_COM_INDICE)* open, const QString& message) {
    if (!files::fileExists(table.path()) || !open(table, OpenMode::Shared, msgCOM_MENSAGEM))
        INI_ABORTA(message);
    if (table.recordCount() == 0 && &table != &DMARQUIVOS.TBZUNOUEMP)
        throw TableError(TableError::CorruptFile, "O arquivo está sem nenhum registro.",
                         files::hostPath(table.path()));
}

static void openInstallation() {
    openOrEnd(installation(), ABRE_NAO_TEM_INDICE,
              "SISTEMA NÃO ESTÁ CONSEGUINDO ABRIR O ARQUIVO DE INSTALAÇÃO DO MÓDULO.\r\n" +
                  files::absolutePath(installation().path()));
}

void ENTRADA_PREPARACAO_INICIAL() {
    REGISTRA("ENTRADA_PREPARACAO_INICIAL");
    finishInterruptedRestore();
    if (!files::fileExists(installation().path())) {
        endOfferingRestore(
            "   Não foi localizado o arquivo de instalação do sistema.\r\n"
            "Ele é necessário para o início do processamento, devendo portanto estar disponível neste instante.\r\nArquivo: " +
            files::absolutePath(installation().path()) + "\r\nEmpresa: " + znGERAL.KDIR_EMPRESAATUAL);
    }
    MARCA_TABELASdoMODULO();
    openInstallation();
    if (DMARQUIVOS.TBZUNOPINS.folder() == ".")
        PREPDATABASENAME(DMARQUIVOS.TBZUNOPINS, installation().text("ZUNINS"));
    znGERAL.KDATAanteriorDIA = installation().date("DATA");
}

// Tables that have lost their index get a new one before anybody needs it.
static void rebuildMissingIndexes() {
    bool missing = false;
    for (const DataModule* module : DataModule::all()) {
        for (const Table* table : module->tables()) {
            if (!table->number() || table == &installation()) continue;
            TTBZNTABELAS& state = TBZNTABELAS(table->number());
            if (!state.ISTBEXISTE || TBNOMEARQ(table->number()).key1.isEmpty()) continue;
            int month = 0;
            for (const QString& path : ARQUIVOSdaTABELA(*table)) {
                ++month;
                if (files::fileExists(indexPath(path)) || !files::fileExists(path)) continue;
                state.ISTEVEEXCLUSAO = missing = true;
                if (temARQUIVOSmensais(table->number())) TBDELEMESES[month] = true;
            }
        }
    }
    if (missing) showingTableErrors(REORGANIZACAOdeARQUIVOS_MARCADOS);
}

static void rebuildWhatWasAskedFor() {
    const TidxPARAM asked = std::exchange(znGERAL.KQUALINDEXARGERAL, idxINICIALIZA);
    if (asked == idxINICIALIZA) return;
    showingTableErrors([=] {
        ARQ_INDEXA_GERAL(opcSEM_CONFIRMACAO, asked);
        if (asked == idxREORGANIZA_TODOS) noteAsDone(DueWork::IndexRebuild);
    });
}

static void loadCompany() {
    Table& company = DMARQUIVOS.TBEMPREINS;
    openOrEnd(company, ABRE_NAO_TEM_INDICE,
              "SISTEMA NÃO ESTÁ CONSEGUINDO ABRIR O ARQUIVO DE INSTALAÇÃO DA EMPRESA.\r\n" +
                  files::absolutePath(company.path()));
    PREPARA_VARIAVEIS_PUBLICASdaEMPRESA();
    company.close();
}

// The next login may propose it.
static void noteDay() {
    if (installation().date("DATA") != znGERAL.DATADIA)
        (void)writeColumn(installation(), "DATA", znGERAL.DATADIA);
}

// The date of the day is known now.
static void PREPARACAO_FINAL_APOS_DATADIA() {
    REGISTRA("PREPARACAO_FINAL_APOS_DATADIA");
    TznADM::INICIALIZA_TBMENSPRINCIPAL();
    TznADM::KTBMENSPRINCIPAL(1) = "Posição em: " + TznOBRVCL::DTOC(znGERAL.DATADIA) + " as " +
                                  QTime::currentTime().toString("hh:mm:ss");
    TznADM::KTBMENSPRINCIPAL(2) = "Login já efetuado no dia. Posição Não disponível.";
    TznADM::KTBMENSPRINCIPAL(3) = "Para apresentar solicite em \"Instalação do módulo...\".";
    noteDay();
}

void beginDay(const QDate& day) {
    znGERAL.DATADIA = day;
    if (const OpenTables opened(installation()); opened) noteDay();
    if (MDIENTRADA) MDIENTRADA->showDay();
}

// "==>05/03/26 68113 ESTACAO1"
static QString loginText() {
    return "==>" + znGERAL.DATADIA.toString("dd/MM/yy") + " " +
           QString(znGERAL.KVERSAOemUSOdoEXECUTAVEL_7).remove('.') + " " + OBTEM_NOMEdoCOMPUTADOR();
}

// The company in which the user begins.
static QString logIn() {
    const QString cannotOpen = "SISTEMA NÃO ESTÁ CONSEGUINDO ABRIR O ";
    Table &users = DMARQUIVOS.TBZUNOPUSU, &system = DMARQUIVOS.TBZUNOPINS, &allowed = DMARQUIVOS.TBZUNOUEMP;
    openOrEnd(users, ABRE_NAO_TEM_INDICE, cannotOpen + "CADASTRO DE USUÁRIOS DO SISTEMA - ZUNOPUSU.");
    openOrEnd(system, ABRE_NAO_TEM_INDICE, cannotOpen + "ARQUIVO DE INSTALAÇÃO DO SISTEMA - ZUNOPINS.");
    openOrEnd(allowed, ABRE_COM_INDICE, cannotOpen + "ARQUIVO DE USUÁRIOS x EMPRESAS - ZUNOUEMP.");
    if (!IDENTIFICA_USUARIO()) INI_ABORTA({});
    GRAVALOG(eventoENTRADA + int(znGERAL.KznSISTEMAATUAL), loginText());
    znGERAL.KISMODOTESTE = ABREFLAG(flg09MODOTESTE) == "S";
    PREPARA_VARIAVEIS_PUBLICASdoSISTEMA();
    const QString company = companyOfUser().value_or(znGERAL.KNOMEdaEMPRESAemUSO);
    for (Table* table : {&users, &system, &allowed}) table->close();
    return company;
}

static void takeCompany(const QString& name) {
    Table& companies = DMARQUIVOS.TBZUNOEMPR;
    ABRE_CADASTROdeEMPRESAS();
    if (!companies.seek(name)) INI_ABORTA("EMPRESA INEXISTENTE NO CADASTRO DE EMPRESAS: " + name);
    const QString folder = znGERAL.KDIR_RAIZCOMDRIVE + "\\" + companies.text("EMPDIRETOR");
    const bool consolidates = companies.text("EMP_DADORA") == "S";
    DBCLOSEGERAL();
    if (!files::setCurrentFolder(folder)) INI_ABORTA("IMPOSSÍVEL MUDAR PARA O DIRETÓRIO: " + folder);
    PREP_EMPRESAATUAL(name, consolidates);
    EMP_PREPARA_COMBOBOXdasEMPRESAS();
}

bool ENTRADA_PREPARACAO_FINAL(ToriORIGEMdaCHAMADA origin) {
    REGISTRA("ENTRADA_PREPARACAO_FINAL - " + OBR_TRoriORIGEMdaCHAMADA(origin));
    ARQ_PREPARA_CAMINHO();
    rebuildMissingIndexes();
    rebuildWhatWasAskedFor();
    if (znGERAL.STR_I_CONTABIL != defintSEM_INTEGRACAO) PREPVAR_CONTABIL();
    loadCompany();
    PREPVAR_APROPRIACAO();
    TznADM::vtENDERECOdoLOGOdaEMPRESA = "Não Definido";
    if (MDIENTRADA)
        MDIENTRADA->setWindowTitle("Zuno Software - " + OBR_TRznSISTEMAS(trznsNUMERICOtoTEXTOCOMPLETO));
    openInstallation();
    if (origin != oriMUDANCAdeEMPRESA && !znGERAL.ESTA_LOGADO()) {
        if (const QString company = logIn(); company != znGERAL.KNOMEdaEMPRESAemUSO) {
            takeCompany(company);
            return false;
        }
    }
    PREPARACAO_FINAL_APOS_DATADIA();
    installation().close();
    if (origin == oriMUDANCAdeEMPRESA) return true;
    VERIFICA_VERSAO_EM_USOdoSISTEMA();
    rebuildWhatWasAskedFor();
    return true;
}
