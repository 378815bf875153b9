// Switches the company's NF-e to the contingency service and back. A note takes series and counter together
// when it draws its number, so no order has to change.
#include "company/company_record.h"
#include "einvoice/engine/service_addresses.h"
#include "einvoice/tools/tools.h"
#include "framework/codes/dates.h"
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "nfe_model/xml_message.h"
#include "orders/order_tables.h"
#include "platform/ui/form.h"

using namespace TznOBRVCL;

static Table& company() {
    return DMARQUIVOS.TBEMPREINS;
}

static bool isInContingency() {
    return company().text("MODOEMINFE") == "3";
}

static QString objectionToContingency(const QString& justification) {
    const int series = company().text("SERCONEMP").toInt();
    if (TEXTOparaXML(justification).size() < 15)
        return "JUSTIFICATIVA DA CONTINGÊNCIA DEVERÁ TER PELO MENOS 15 CARACTERES.\r\nISTO É UMA EXIGÊNCIA LEGAL.";
    const SeriesRange taken = SERIESparaCONTINGENCIA(company().text("CGCINS"));
    if (!taken.has(series) || series == company().text("SERNFNEMP").toInt())
        return QString(
                   "A NOTA FISCAL EM CONTINGÊNCIA PRECISA DE UMA SÉRIE PRÓPRIA, DE %1 A %2. INFORME A SÉRIE NA INSTALAÇÃO DA EMPRESA.")
            .arg(taken.first)
            .arg(taken.last);
    return {};
}

// What another station has switched meanwhile stays: its notes carry that beginning.
static bool writeMode(bool contingency, const QString& justification) {
    if (!LOCK_REG(company())) return false;
    if (contingency && !isInContingency()) {
        company().set("DATINICEMP", znGERAL.DATADIA);
        company().set("HORINICEMP", TznDATAS::HORA_TO_STRING(dtHORA_MICROtoHH2pMM2pSS8));
        company().set("JUSTIFCEMP", justification);
    }
    if (contingency != isInContingency()) {
        company().set(contingency ? "QUEMATICON" : "QUEMDESCON", znGERAL.CODIGOUSU);
        company().set(contingency ? "DATAATICON" : "DATADESCON", znGERAL.DATADIA);
        company().set("MODOEMINFE", contingency ? "3" : "1");
    }
    company().post();
    PREPARA_VARIAVEIS_PUBLICASdaEMPRESA();
    return true;
}

class TFRMPFATCONTINGENCIA : public Form {
  public:
    TFRMPFATCONTINGENCIA() {
        setWindowTitle("Ativa/Desativa emissão de NFe em contingência");
        const auto stamp = [](const char* day, const char* user) {
            return company().date(day).isValid() ? DTOC(company().date(day)) + " - " + company().text(user)
                                                 : "-----";
        };
        LBLMODOEMINFE.setText(m_activates
                                  ? "Emissão Normal"
                                  : "Emissão em Contingência desde " + DTOC(company().date("DATINICEMP")) +
                                        " às " + company().text("HORINICEMP"));
        LBLSERCONEMP.setText(
            QString("%1, série %2, próxima nota %3")
                .arg(AUTORIZADORdoESTADO(znGERAL.vtSIGLAdaUFdaEMPRESA, true), company().text("SERCONEMP"))
                .arg(company().integer("NUMCONEMP") + 1));
        LBLATIVACAO.setText(stamp("DATAATICON", "QUEMATICON"));
        LBLDESATIVACAO.setText(stamp("DATADESCON", "QUEMDESCON"));
        if (!m_activates) MEMJUSTIFCEMP.setText(company().text("JUSTIFCEMP"));
        MEMJUSTIFCEMP.setEnabled(m_activates);
        setMandatory(MEMJUSTIFCEMP, m_activates);
        BTNOK.setText(m_activates ? "&Ativa a Contingência" : "&Desativa a Contingência");

        Panel state = body().group("Situação atual");
        state.row("Modo de emissão", LBLMODOEMINFE);
        state.row("Em contingência", LBLSERCONEMP);
        state.row("Última ativação", LBLATIVACAO);
        state.row("Última desativação", LBLDESATIVACAO);
        body().group("Justificativa da contingência (de 15 a 120 caracteres)").add(MEMJUSTIFCEMP);
    }

  private:
    bool confirm() override {
        const QString justification = MEMJUSTIFCEMP.text().simplified();
        return (!m_activates || APRESENTA_KMENS(objectionToContingency(justification))) &&
               writeMode(m_activates, justification);
    }

    const bool m_activates = !isInContingency();

    CONTROL(QLabel, LBLMODOEMINFE);
    CONTROL(QLabel, LBLSERCONEMP);
    CONTROL(QLabel, LBLATIVACAO);
    CONTROL(QLabel, LBLDESATIVACAO);
    CONTROL(MemoEdit, MEMJUSTIFCEMP, 3, 120);
};

void PFAT_CONTINGENCIA() {
    REGISTRA("=1=>PFAT_CONTINGENCIA");
    if (!USUACESSO(KFUNCAO_PEDIDOdeVENDAS)) return;
    const OpenTables tables(company());
    if (tables) TFRMPFATCONTINGENCIA().exec();
}
