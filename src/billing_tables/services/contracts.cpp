#include "billing_tables/services/contracts.h"

#include "billing_tables/services/contracted_services.h"
#include "billing_tables/services/service_form.h"
#include "framework/codes/dates.h"
#include "framework/codes/periodicity.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "parties/agreements.h"
#include "parties/customers.h"

using namespace TtrataPERIODICIDADES;

namespace {

Table& contracts = DMCONTAS.TBCONTACON;

constexpr CodeForms kDevolutions[] = {
    {u"S", u"0", u"Sim"}, {u"E", u"2", u"Extraviado"}, {u"N", u"1", u"Não"}};
constexpr int kFirstHour = 6, kLastHour = 21;

class TmanCONTACON : public RegisterRecord {
  public:
    TmanCONTACON() : RegisterRecord(CONTACON) {}
    QString& campCODCLICON = text("CODCLICON");
    QString& campCODIGOCON = text("CODIGOCON");
    QString& campNUMCONTCON = text("NUMCONTCON");
    QString& campDESCRCON = text("DESCRCON");
    QString& campOBSCON = text("OBSCON");
    QDate& campDATINICON = date("DATINICON");
    QDate& campDATVENCON = date("DATVENCON");
    QDate& campDATRESCON = date("DATRESCON");
    QDate& campDATDEVCON = date("DATDEVCON");
    QString& campDEVOLUCCON = text(flg01DEVOLUCCON, {.whenNew = "N"});
    QString& campPERIODCON = text(flg02PERIODCON, {.whenNew = "-"});
    TTRATAdiadaSEMANA oTRATAdiadaSEMANA;

    // A copy has been neither rescinded nor returned yet.
    void PREPVAR(TfmINCALT mode) override {
        RegisterRecord::PREPVAR(mode);
        oTRATAdiadaSEMANA.PREPARA_MATRIZdeDIAS(cmpsCAMPOtoMATRIZ, campDIASSEMCON, campHORARIOCON);
        if (mode != fmDUPLICACAO) return;
        campDATRESCON = campDATDEVCON = {};
        campDEVOLUCCON = "N";
    }

  private:
    QString& campDIASSEMCON = text("DIASSEMCON");
    QString& campHORARIOCON = text("HORARIOCON");

    bool check(TfmINCALT) override {
        if (campDEVOLUCCON == "N" && campDATDEVCON.isValid())
            return refuse(campDATDEVCON, "DATA DA DEVOLUÇÃO PARA CONTRATO AINDA NÃO DEVOLVIDO. NÃO PODE.");
        return checkAfterStart(campDATVENCON, "DATA DO VENCIMENTO MENOR QUE DATA DO CONTRATO.") &&
               checkAfterStart(campDATDEVCON, "DATA DA DEVOLUÇÃO MENOR QUE DATA DO CONTRATO.") &&
               checkAfterStart(campDATRESCON, "DATA DA RESCISÃO MENOR QUE DATA DO CONTRATO.") &&
               VALIDA_FREQUENCIAdoCONTRATO();
    }
    bool checkAfterStart(const QDate& day, const char* message) {
        return day.isNull() || day >= campDATINICON || refuse(day, message);
    }
    bool VALIDA_FREQUENCIAdoCONTRATO();

    bool write(TfmINCALT mode) override {
        oTRATAdiadaSEMANA.packInto(campDIASSEMCON, campHORARIOCON);
        const BilledPeriods billed(mode == fmALTERACAO && hasChanged(campDATRESCON) ? campCODCLICON
                                                                                    : QString());
        if (!RegisterRecord::write(mode)) return false;
        billed.tellOfChange();
        return true;
    }
};

// Of several faulty days the last one is named.
bool TmanCONTACON::VALIDA_FREQUENCIAdoCONTRATO() {
    for (int weekday = 7; weekday >= 1; --weekday) {
        const auto& [marked, hour] = oTRATAdiadaSEMANA.KTBDIASdaSEMANA[weekday - 1];
        if (marked && hour == 0)
            return refuse(hour, "DIA DA SEMANA MARCADO SEM O CORRESPONDENTE HORÁRIO DA FREQUÊNCIA: " +
                                    TznDATAS::TRDIAdaSEMANA(weekday));
        if (!marked && hour != 0)
            return refuse(hour, "DIA DA SEMANA NÃO ESTÁ MARCADO COM HORÁRIO DA FREQUÊNCIA INFORMADO: " +
                                    QString::number(hour));
        if (marked && (hour < kFirstHour || hour > kLastHour))
            return refuse(hour, "HORÁRIO DA FREQUÊNCIA FORA DO INTERVALO PERMITIDO: das 06:00 as 21:00");
    }
    return campPERIODCON != "-" || !oTRATAdiadaSEMANA.VERIFICAseTEMdiaINDICADO() ||
           refuse(
               campPERIODCON,
               "PERIODICIDADE DO CONTRATO NÃO FOI INFORMADA. OBRIGATÓRIO QUANDO INFORMADO HORÁRIO DE AULA EM ALGUM DIA DA SEMANA.");
}

class TFRMCONTACONINCALT : public ServiceForm {
  public:
    TFRMCONTACONINCALT(TmanCONTACON& contract, TfmINCALT mode) : ServiceForm(contract, mode) {
        const QString subject = isDisplay() ? "Consulta dados sobre o Contrato" : "Dados sobre o Contrato";
        setWindowTitle(subject + " - Cliente: " + customerInTitles(contract.campCODCLICON));
        Panel page = body();
        page.row("Código", field(contract.campCODIGOCON), "No. do Contrato", field(contract.campNUMCONTCON));
        page.row("Descrição do Contrato", field(contract.campDESCRCON));
        page.row("Observações para o Contrato", field(contract.campOBSCON));
        page.row("Data do Contrato", field(contract.campDATINICON), "Vecto do Contrato",
                 field(contract.campDATVENCON));
        page.row("Data da Rescisão", field(contract.campDATRESCON));
        page.row("Periodicidade do contrato", periodicity(contract.campPERIODCON));
        Panel devolution = page.group("Dados da devolução do Contrato");
        devolution.row("Já Devolvido ?",
                       choice(contract.campDEVOLUCCON, {}, CONTACON_TRDEVOLUCCON, "RADDEVOLUCCON"));
        devolution.row("Data devolução", field(contract.campDATDEVCON));
        addWeekdays(page.group("Dias da Semana e horário correspondente"), contract.oTRATAdiadaSEMANA,
                    WithHours);
    }

  private:
    QWidget& periodicity(QString& code) {
        if (isDisplay())
            return adopt(*new QLabel(TRPERIODICIDADES(periodoCODIGOtoTEXTOCOMPLETO, code).toString()),
                         "LBLPERIODCON");
        ChoiceBox& box = adopt(*new ChoiceBox, "CMBPERIODCON");
        bind(
            box, code, [&] { PREPARA_COMBOBOXdePERIODICIDADES(box, code); },
            [&] { code = TRPERIODICIDADES(periodoNUMERICOtoCODIGO, {}, box.currentIndex()).toString(); });
        return box;
    }
};

// Asks for the code under which the current contract is written once more.
class TFRMCONTACONDUPLICA : public Form {
  public:
    TFRMCONTACONDUPLICA() {
        m_copy.PREPVAR(fmDUPLICACAO);
        m_model = m_copy.campCODIGOCON;
        setWindowTitle("Duplicação do Contrato " + m_model);
        body().row("Novo contrato", TXTNOVCODIGOCON);
        setMandatory(TXTNOVCODIGOCON);
        setEnterButton(BTNOK);
    }

  private:
    QString faultOf(const QString& code) const {
        if (TznOBRVCL::ISSTREMPTY(code)) return "NOVO CÓDIGO PARA DUPLICAÇÃO DO CONTRATO NÃO FOI INFORMADO.";
        if (code == m_model)
            return "NOVO CÓDIGO PARA DUPLICAÇÃO DO CONTRATO NÃO PODE SER IGUAL AO CONTRATO SELECIONADO NO GRID.";
        if (CONTACON.seek({m_copy.campCODCLICON, code}))
            return "NOVO CÓDIGO INFORMADO JÁ EXISTE NO ARQUIVO DE CONTRATOS POR CLIENTE.";
        return {};
    }

    bool confirm() override {
        REGISTRA("DUPLICACAOdeCONTRATO");
        const QString code = m_copy.campCODIGOCON = TXTNOVCODIGOCON.text().trimmed();
        return APRESENTA_KMENS(faultOf(code)) &&
               SIM_NAO("DUPLICAÇÃO do Contrato: \r\nContrato de modelo: " + m_model + " - " +
                           m_copy.campNUMCONTCON + "\r\nNovo Contrato: " + code,
                       "N_Confirma DUPLICAÇÃO do Contrato ?") &&
               m_copy.MANUT_KMENS(fmDUPLICACAO);
    }

    TmanCONTACON m_copy;
    QString m_model;
    CONTROL(LineEdit, TXTNOVCODIGOCON, 2);
};

bool openForm(TfmINCALT mode) {
    if (mode == fmDUPLICACAO) return TFRMCONTACONDUPLICA().exec() == QDialog::Accepted;
    return openRegisterForm<TmanCONTACON, TFRMCONTACONINCALT>(mode);
}

}  // namespace

constinit const CodeDecoder<TtrgerTRADUZ> CONTACON_TRDEVOLUCCON{kDevolutions, {{0, 1}, {1, 0}, {0, 2}}};

const Register CONTACON{
    .table = contracts,
    .nameColumn = "DESCRCON",
    .notInformed = "CÓDIGO DO CONTRATO NÃO FOI INFORMADO.",
    .alreadyExists = "INCLUSÃO DE CONTRATO JÁ EXISTENTE NO ARQUIVO DE CONTRATOS POR CLIENTE.",
    .ownerHasNone = "NÃO EXISTE NENHUM CONTRATO CADASTRADO PARA O CLIENTE SELECIONADO: %1",
    .form = openForm,
    .isDuplicable = true,
    .columns = {{"Contrato", "CODIGOCON", 80},
                {"No. Contrato", "NUMCONTCON", 110},
                {"Data Contrato", "DATINICON", 110},
                {"Descrição", "DESCRCON", 300}},
    .queryColumns = {{"Cliente", "CODCLICON", 100},
                     {"Contrato", "CODIGOCON", 80},
                     {"No. do Contrato", "NUMCONTCON", 120},
                     {"Data Contrato", "DATINICON", 110}},
    .criteria = {{"Código do Cliente", "CODCLICON"},
                 {"Contrato", "CODIGOCON"},
                 {"Data Contrato", "DATINICON"},
                 {"Número do Contrato", "NUMCONTCON"}},
    // Without its rescission its services would be billed again.
    .usedBy =
        {{DMCONTAS.TBCONTASER,
          {"CODCLICON", "CODCONCLI"},
          "CONTRATO AINDA INFORMADO NO ARQUIVO DE SERVIÇOS POR CLIENTE.\r\nNÃO PODE SER EXCLUÍDO.\r\nServiço: {CODSERCON}",
          "DIAVECTO <> '99'"}},
    .deletionTitle = "Contrato: {CODCLICON}/{CODIGOCON}",
    .deletionLog = "Contrato: {CODCLICON}/{CODIGOCON}",
};

void CONTACON_MANUT(const QString& customer, QLineEdit* field) {
    CONTACON.MANUT_DE({customer}, "Contratos do Cliente: " + customerInTitles(customer), field);
}

void CONTACON_MATRIZ_MOSTRA(const QString& customer) {
    showRecordsOfCustomer(CONTACON, customer,
                          {.column = "CODIGOCON",
                           .title = "Escolha o Contrato a ser consultado.",
                           .whenNone = "NÃO EXISTEM CONTRATOS DISPONÍVEIS PARA CONSULTA."});
}

ULTIMO_CONTRATO PESQUISAdosCONTRATOSdoCLIENTE(const QString& customer) {
    ULTIMO_CONTRATO latest;
    const OpenTables opened(contracts, {&CONTACLI.table});
    if (!opened) return latest;
    if (const auto record = cursorByKey(CONTACLI.table); record->seek(customer))
        latest.vtCONDATAdaENTRADA = latest.vtULTIMO_CONTRATO_INICIO = record->date("DATAINC");
    latest.vtULTIMO_CONTRATO_VENCIMENTO = latest.vtULTIMO_CONTRATO_VECTOouRESCISAO = znGERAL.DATADIA;

    const auto contract = cursorBy(contracts, "CONTACON");
    for (bool found = contract->seek(customer); found && contract->text("CODCLICON") == customer;
         found = contract->next()) {
        const QDate start = contract->date("DATINICON"), end = contract->date("DATRESCON");
        const bool isFirst = latest.vtTOTALdeCONTRATOSdoALUNO++ == 0;
        if (isFirst) latest.vtCONDATAdaENTRADA = start;
        if (!isFirst && start > znGERAL.DATADIA) continue;
        latest.vtULTIMO_CONTRATO_CODIGO = contract->text("CODIGOCON");
        latest.vtULTIMO_CONTRATO_NUMEROdoCONTRATO = contract->text("NUMCONTCON");
        latest.vtULTIMO_CONTRATO_INICIO = start;
        latest.vtULTIMO_CONTRATO_VENCIMENTO = contract->date("DATVENCON");
        latest.vtULTIMO_CONTRATO_DATAdaRESCISAO = end;
        latest.vtULTIMO_CONTRATO_VECTOouRESCISAO = end.isValid() ? end : latest.vtULTIMO_CONTRATO_VENCIMENTO;
    }
    if (latest) CONTACON.seekOrNone({customer, latest.vtULTIMO_CONTRATO_CODIGO});
    return latest;
}
