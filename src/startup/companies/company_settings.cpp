#include "startup/companies/company_settings.h"

#include "einvoice/certificates/company_certificate.h"
#include "framework/codes/code_tables.h"
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/state/usage_log.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "startup/companies/company_code.h"
#include "startup/companies/settings/settings_tab.h"
#include "startup/companies/table_owners.h"
#include "startup/installation/state_rates.h"

static constexpr int KDIREITO_INSTALACAO = 96;

static Table& company() {
    return DMARQUIVOS.TBEMPREINS;
}

namespace {

// The environment in which electronic invoices are issued, before the form and as it was chosen there.
struct Environment {
    TflgFLAGEMP flag;
    const char *name, *change, *meaning, *question;
    QString before = ABREFLAG(flag);
};

class TFRMINSdaEMPRESA : public SettingsForm {
  public:
    TFRMINSdaEMPRESA();

  protected:
    bool confirm() override;

  private:
    bool checkTabs();
    bool confirmProduction(const Environment& environment, const char* group);
    bool save();

    SettingsTabs m_tabs;
    Environment m_products{
        flg08NFEmAMBIENTE, "SEFAZ", "Está sendo solicitada a alteração do Ambiente SEFAZ para PRODUÇÃO.",
        "Significa que sua empresa passa a emitir a Nota Fiscal eletrônica do SPED no lugar da Modelo 1/1A atual.",
        "Confirma mudança para Ambiente de PRODUÇÃO da SEFAZ ? "};
    Environment m_services{flg19NFEsAMBIENTE, "de Serviço",
                           "Está sendo solicitada a alteração do Ambiente de Serviço para PRODUÇÃO.",
                           "Significa que sua empresa passa a emitir a Nota Fiscal eletrônica de Serviço.",
                           "Confirma mudança para Ambiente de PRODUÇÃO de Serviço ? "};
};

TFRMINSdaEMPRESA::TFRMINSdaEMPRESA() {
    setWindowTitle("Instalação da Empresa (válido para todos os módulos somente para está empresa)");
    for (const auto& add :
         {addGeneralTab, addIdentificationTab, addRegistrationTab, addTaxesTab, addRepresentativesTab,
          addElectronicInvoicesTab, addMailTab, addDocumentsTab, addAccountantTab, addFtpTab})
        add(*this, m_tabs);
    fields.show();
    for (const auto& tab : m_tabs) tab->show();
}

bool TFRMINSdaEMPRESA::checkTabs() {
    for (const auto& tab : m_tabs)
        if (const Fault fault = tab->check()) return refuseField(*this, *fault.field, fault.message);
    return true;
}

static QString chosenIn(const SettingsForm& form, const char* group) {
    const int button = form.findChild<RadioGroup*>(group)->index();
    return TznADM::NFe_TRAMBNFeXEMP(trambzunoNUMERICOtoCODIGOZUNO, {}, button).toString();
}

bool TFRMINSdaEMPRESA::confirmProduction(const Environment& environment, const char* group) {
    if (environment.before != "N" || chosenIn(*this, group) != "P") return true;
    if (SIM_NAO(QString(environment.change) + "\r\n" + environment.meaning + "\r\n" + environment.question,
                QString("N_Alteração do Ambiente ") + environment.name))
        return true;
    showField(*findChild<RadioGroup*>(group));
    return false;
}

static void logEnvironment(const Environment& environment) {
    const QString after = ABREFLAG(environment.flag);
    if (after == environment.before) return;
    const auto textOf = [](const QString& code) {
        return TznADM::NFe_TRAMBNFeXEMP(trambzunoCODIGOZUNOtoTEXTO, code).toString();
    };
    GRAVALOG(eventoAMBIENTE_SEFAZ, "de: " + textOf(environment.before) + " para: " + textOf(after));
}

// The products' rates were chosen for each classification, with reductions and margins: nobody can guess those of the
// new state. Other companies' tables stay as well.
static bool prepareRates(const QString& state) {
    const QString former = company().text("ESTADOINS");
    if (state == former || former.isEmpty()) return PREPARA_ALIQUOTASdosESTADOS(state, former);
    const TableOwners owners(znGERAL.KDIR_EMPRESAATUAL);
    const auto isOwn = [&](const Table& rates) { return owners.ownerOf(rates) == TableOwner::Company; };
    const bool hasOwnStates = isOwn(DMLIVROS.TBLIVROEST);
    if (hasOwnStates && !PREPARA_ALIQUOTASdosESTADOS(state, former)) return false;
    QString message =
        "A TABELA DE ALÍQUOTAS DO ICMS CONTINUA COM AS ALÍQUOTAS DE QUEM VENDE DO ESTADO " + former +
        ".\r\nAntes de vender do estado " + state +
        ", confira em \"Tabelas Fiscais\" cada classificação, também as reduções e a substituição tributária.";
    if (!hasOwnStates || !isOwn(DMESTOQUE.TBESTOQred))
        message +=
            "\r\n\r\nOUTRAS EMPRESAS TAMBÉM UTILIZAM ESSA TABELA OU A DE ESTADOS.\r\n"
            "Informe antes em \"Diretórios\" tabelas próprias desta empresa.";
    TznOBRVCL::MENSAGEM(message, somPARA_TIP);
    return true;
}

// They hang on what is sold, and to whom: nobody can guess those of the new regime.
static void tellOfFormerCodes(const QString& formerRegime) {
    const bool isInSimples = company().text("TIPOEMPSIM") != "N";
    if (formerRegime.isEmpty() || (formerRegime != "N") == isInSimples) return;
    TznOBRVCL::MENSAGEM(
        "A EMPRESA MUDOU DE REGIME TRIBUTÁRIO, E OS CFOPs CONTINUAM COM OS CSTs DO REGIME ANTERIOR.\r\n"
        "Antes da próxima nota, confira em \"Tabela de Codificação Fiscal\" os CSTs e o CSO de cada CFOP "
        "utilizado, nesta instalação as alíquotas do PIS e da COFINS, e em \"Tabela de Serviços Municipais\" "
        "as do ISS.",
        somPARA_TIP);
}

// All of it under one lock, and only what the user has changed: other stations go on issuing documents.
bool TFRMINSdaEMPRESA::save() {
    if (!LOCK_REG(company())) return false;
    for (const auto& tab : m_tabs) tab->store(company());
    if (!fields.store()) {
        company().cancel();
        return false;
    }
    company().post();
    return true;
}

bool TFRMINSdaEMPRESA::confirm() {
    REGISTRA("INSEMPR_MANUT_KMENS");
    const bool isNew = company().text("ESTADOINS").isEmpty();
    const QString formerRegime = isNew ? QString() : company().text("TIPOEMPSIM");
    if (!checkTabs() || !confirmProduction(m_products, "RADNFEmAMBIENTE") ||
        !confirmProduction(m_services, "RADNFEsAMBIENTE") || !prepareRates(TXTESTADOINS->text()) || !save())
        return false;
    logEnvironment(m_products);
    logEnvironment(m_services);
    tellOfFormerCodes(formerRegime);
    return true;
}

}  // namespace

void INS_daEMPRESA() {
    REGISTRA("=1=>INS_daEMPRESA");
    if (!USUACESSO(KDIREITO_INSTALACAO)) return;
    const OpenTables record(company());
    const OpenTables cities(DMCONTAS.TBCONTAMUN);
    const OpenTables states(DMLIVROS.TBLIVROEST);
    if (!record || !cities || !states || !TFRMINSdaEMPRESA().exec()) return;
    PREPARA_VARIAVEIS_PUBLICASdaEMPRESA();
    carryCompanyCode();
    APRESENTA_STATUSdoCERTIFICADO();
}
