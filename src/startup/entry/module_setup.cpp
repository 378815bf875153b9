#include "startup/entry/module_setup.h"

#include "company/password_prompt.h"
#include "company/users_table.h"
#include "finance/registers/quotations.h"
#include "fiscal_books/accounting/registers/histories.h"
#include "framework/state/folders.h"
#include "framework/state/hooks.h"
#include "framework/state/ini.h"
#include "framework/state/parameters_xml.h"
#include "framework/state/rights.h"
#include "framework/state/session_end.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/ui/company_lists.h"
#include "platform/files/file_operations.h"
#include "startup/companies/company_code.h"
#include "startup/companies/company_settings.h"
#include "startup/companies/table_owners.h"
#include "startup/entry/entry_sequence.h"
#include "startup/entry/preparation.h"
#include "startup/installation/module_settings.h"
#include "utilities/backup/backup.h"

static void serveFramework() {
    // Whoever has not got through the login yet has no logout to note.
    hooks.stampLogout = [] {
        if (!znGERAL.KDIRENTRADACADUSU.isEmpty()) REGISTRA_LOGOUTdoUSUARIO_ATUAL();
    };
    // Before the login it is the change of version that asks for one.
    hooks.runBackup = [] { ZNBACREC_BACKUP(znGERAL.ESTA_LOGADO()); };
    hooks.askPassword = [](const QString& function) { return SOLICITAaSENHAdoUSUARIO(function); };
    hooks.chooseHistory = CONTBHIS_ESCOLHE;
    hooks.expandHistory = [](QString& line, bool withComplement) {
        HISTORICO_TRATA_PADRAOeCOMPLEMENTO(line, withComplement, msgCOM_MENSAGEM);
    };
    hooks.foldersOfSharers = foldersOfSharers;
    hooks.isCodeOfAnotherCompany = isCodeOfAnotherCompany;
    hooks.companiesWithOurTables = [] { return TableOwners(znGERAL.KDIR_EMPRESAATUAL).otherUsers(); };
    hooks.addQuotation = [](const QString& date) { CONTACOT_INCALT(fmINCLUSAO, date); };
    hooks.followSettings = followSettings;
    hooks.beginDay = beginDay;
    hooks.enterCompany = [] { PRO_ENTRADA(oriMUDANCAdeEMPRESA); };
}

// Looks the company up in the register of companies, when there is one.
static void INT_PREPVAR_ZUNOEMPR() {
    Table& companies = DMARQUIVOS.TBZUNOEMPR;
    const QString setting = TiniTRATA(iniZUNOINST).LEITURA_INI("EMPRESAS", "DIRTABEMP");
    PREPENDENTRADA(companies, setting.isEmpty() ? znGERAL.KDIR_EMPRESAATUAL + "\\ZUNOEMPR.DBF" : setting);
    if (!files::fileExists(companies.path())) {
        if (!setting.isEmpty())
            INI_ABORTA("CADASTRO DE EMPRESAS NÃO LOCALIZADO NO DISCO: \r\n" + companies.path());
        return;
    }
    ABRE_CADASTROdeEMPRESAS();
    if (companies.first()) {
        const QString folder = znGERAL.KDIR_EMPRESAATUAL.section('\\', -1).toUpper();
        if (!companies.locate({"EMPDIRETOR"}, {folder})) {
            INI_ABORTA("EMPRESA INFORMADA NO \"INICIAR EM... \" INEXISTENTE NO CADASTRO DE EMPRESAS: " +
                       folder);
        }
        const QString name = companies.text("EMPNOME");
        if (companies.text("EMPBLOQUE") == "S") {
            INI_ABORTA(
                "EMPRESA INFORMADA NO ATALHO PARA O ACESSO AO SISTEMA ESTÁ BLOQUEADA PARA PROCESSAMENTO NO CADASTRO DE EMPRESAS.\r\nConsulte o Supervisor do Sistema ZUNO.\r\nEmpresa informada: " +
                folder + "\r\nEmpresa testada: " + companies.text("EMPDIRETOR") + "/" + name);
        }
        PREP_EMPRESAATUAL(name, companies.text("EMP_DADORA") == "S");
        EMP_PREPARA_COMBOBOXdasEMPRESAS();
    }
    companies.close();
}

// Without that register the company works all the same, and its user gets to the restore.
static void findCompanyInRegister() {
    try {
        INT_PREPVAR_ZUNOEMPR();
    } catch (const TableError& error) {
        const QString damage = descriptionOfDamage(error);
        if (damage.isEmpty()) throw;
        DMARQUIVOS.TBZUNOEMPR.close();
        offerRestore(damage);
    }
}

static bool knowsTheCompany() {
    const OpenTables opened(DMARQUIVOS.TBEMPREINS);
    return !opened || !DMARQUIVOS.TBEMPREINS.isEmpty("RAZAOSOC");
}

// Nothing can be issued before the program knows who the company is and how it works.
static void offerFirstSettings() {
    constexpr int KFUNCAO_INSTALACAOdaEMPRESA = 96;
    if (knowsTheCompany() || !USUACESSO(KFUNCAO_INSTALACAOdaEMPRESA, usumsgSOMENTE_VALIDA)) return;
    INS_daEMPRESA();
    if (knowsTheCompany()) INS_doMODULO();
}

void INI_SETUP(const QString& companyName) {
    REGISTRA("=1=>INI_SETUP: " + QTime::currentTime().toString());
    serveFramework();
    PREPENDENTRADA(DMARQUIVOS.TBARQINS, "FATURINS.DBF");
    OBR_ACHA_DIRETORIOS(companyName);
    finishInterruptedRestore();
    znGERAL.IS_I_FATURA = true;
    PEDE_XMLdeINICIALIZACAO();
    findCompanyInRegister();
    znGERAL.KDIR_EMPRESAPADRAO = znGERAL.KDIR_EMPRESAATUAL;
    PRO_ENTRADA(oriMENU_PRINCIPAL);
    offerFirstSettings();
}
