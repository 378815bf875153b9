// The form in which a customer's call is taken down.
#include "billing_tables/billing_parameters.h"
#include "framework/net/mail_settings.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "framework/ui/printer_check.h"
#include "order_forms/work_orders/equipment.h"
#include "order_forms/work_orders/maintenance_contracts.h"
#include "order_forms/work_orders/work_order_form.h"
#include "order_forms/work_orders/work_order_windows.h"
#include "orders/record/numbering.h"
#include "parties/customers.h"
#include "platform/ui/text_color.h"

using namespace TznOBRVCL;

namespace {

struct TFRMFATURORSHISTORS : Form {
    TFRMFATURORSHISTORS(const QString& serial, const QStringList& lines) : Form(Close) {
        setWindowTitle("Histórico de Ordem de Serviços para o Equipamento");
        body().row("Número de Série do Equipamento : " + serial);
        LSTHISTORICO.setLines(
            QStringList{"     Ordem  Data Solicitação  Status        Defeito Informado", " "} + lines);
        body().add(LSTHISTORICO);
    }
    CONTROL(ListBox, LSTHISTORICO, 86, 18);
};

class TFRMFATURORSINCALT : public WorkOrderForm {
  public:
    TFRMFATURORSINCALT(const TmanFATURORS& order, bool isNew, bool printsNow);
    const TmanFATURORS& order() const { return m_order; }
    bool ISEMITEOS;

  private:
    void addCall(Panel page);
    void addPlace(Panel page);
    void addWarranty(Panel group);

    bool ORS_CLINALINHA();
    bool followContract();
    bool followEquipment();
    bool followDay();
    void showNames();
    Warranty showWarranty();

    // Whether the call was stored with this value already.
    template <class Value>
    bool isAsTaken(Value TmanFATURORS::*field) const {
        return m_order.asLoaded && m_order.*field == m_order.asLoaded.get()->*field;
    }

    bool confirmValues() override;
    bool checkCodes();
    bool checkPlace();
    bool checkRequest();

    const bool m_isNew;
    // Those that the other fields have followed already: passing through a field again changes nothing.
    QString m_customer = m_order.CODCLIORS, m_serial = m_isNew ? QString() : m_order.NUMSERSER;
    QDate m_day = m_isNew ? QDate() : m_order.DATASOLORS;
    QString m_equipment = m_order.NUMSERSER;  // whose customer and place the order has
    QStringList KTBHISTORICO;

    CONTROL(QLabel, LBLNOMEFANCLI);
    CONTROL(QLabel, LBLNOMEMAT);
    CONTROL(QLabel, LBLGARATESER);
    CONTROL(QLabel, LBLINIVIGCCM);
    CONTROL(QLabel, LBLPRZEMPEQU);
    CONTROL(QLabel, LBLSITUACAOdoCONTRATO);
    CONTROL(Button, BTNHISTORS, "Ver Histórico de O.S. deste Equipamento", "view-history");
    CONTROL(Button, BTNSETUP, "&Setup", "document-print");
};

// Layout

TFRMFATURORSINCALT::TFRMFATURORSINCALT(const TmanFATURORS& order, bool isNew, bool printsNow)
    : WorkOrderForm("Manutenção de Ordem de Serviço", order), ISEMITEOS(printsNow), m_isNew(isNew) {
    ORS_CLINALINHA();
    addCall(body());
    addPlace(body());
    auto [left, right] = body().columns<2>();
    MemoEdit& defect = runningText(m_order.TBHISDEFINFO, "MEMHISDEFINFO");
    left.group("Defeito Informado").add(defect);
    setMandatory(defect);
    addWarranty(right.group("Garantia"));
    TZNGETINTEGER& copies = field(m_order.NUMVIASOS, 1, "TXTNUMVIASOS");
    right.group("Emissão da O.S.")
        .row("Nº de Vias:", copies, field(ISEMITEOS, "Emite  agora ?", "CHKEMITEOS"));
    setMandatory(copies);

    actions(BTNHISTORS, BTNSETUP);
    connect(&BTNHISTORS, &QPushButton::clicked, this,
            [this] { TFRMFATURORSHISTORS(m_order.NUMSERSER, KTBHISTORICO).exec(); });
    connect(&BTNSETUP, &QPushButton::clicked, this, SETUPdaIMPRESSORA);
    showWarranty();
}

void TFRMFATURORSINCALT::addCall(Panel page) {
    TZNGETINTEGER& number = field(m_order.NUMORDSER, 6, "TXTNUMORDSER");
    TZNGETDATA& day = field(m_order.DATASOLORS, "TXTDATASOLORS");
    MaskedEdit& hour = time(m_order.HORASOLORS, "TXTHORASOLORS");
    page.row("No. Ordem", number, "Data solicitação", day, "Hora", hour, "No. do Chamado do Cliente",
             field(m_order.CHACLISER, 6, "TXTCHACLISER"));
    LineEdit& serial = code(m_order.NUMSERSER, FATUREQU, "TXTNUMSERSER");
    page.row("No. de Série do Equipamento", serial, LBLNOMEMAT);
    LineEdit& customer = code(m_order.CODCLIORS, CONTACLI, "TXTCODCLIORS");
    page.row("Código do Cliente", customer, LBLNOMEFANCLI);
    LineEdit& contract = code(m_order.CODCONSER, FATURCCM, "TXTCODCONSER");
    page.row("Código do Contrato", contract, "Valor da OS (R$)",
             field(m_order.VALOROSORS, 6, 2, "TXTVALOROSORS"));
    page.row("Tipo de Ordem", choice(m_order.TIPORDSER, {}, ORS_TRTIPORDSER, "RADTIPORDSER"));

    for (QWidget* needed : std::initializer_list<QWidget*>{&number, &day, &hour, &serial, &customer})
        setMandatory(*needed);
    number.setEnabled(m_isNew);
    serial.setEnabled(m_isNew);
    whenChanged(serial, [this] { return followEquipment(); });
    whenChanged(customer, [this] { return ORS_CLINALINHA(); });
    whenChanged(contract, [this] { return followContract(); });
    whenChanged(day, [this] { return followDay(); });
}

void TFRMFATURORSINCALT::addPlace(Panel page) {
    auto [left, right] = page.columns<2>();
    Panel requester = left.group("Solicitante");
    LineEdit &name = field(m_order.NOMESOLORS, 40, "TXTNOMESOLORS"),
             &phone = field(m_order.TELESOLORS, 20, "TXTTELESOLORS");
    requester.row("Nome", name);
    requester.row("Telefone", phone);
    requester.row("Departamento", field(m_order.DEPSOLSER, "TXTDEPSOLSER"));
    requester.row("Email", field(m_order.EMAILSER, "TXTEMAILSER"));

    Panel place = right.group("Local de Atendimento (local de instalação do equipamento)");
    MaskedEdit& cep = masked(m_order.CEPSER, "99999-999;1; ", "TXTCEPSER");
    LineEdit &street = field(m_order.ENDERESER, "TXTENDERESER"),
             &city = field(m_order.CIDADESER, "TXTCIDADESER"),
             &state = field(m_order.ESTADOSER, "TXTESTADOSER");
    place.row("Cep", cep);
    place.row("Endereço", street);
    place.row("Município", city, "Estado", state);
    state.setEnabled(false);
    completeAddress(cep, {.street = &street, .city = &city, .state = &state});
    for (LineEdit* needed : {&name, &phone, &street, &city}) setMandatory(*needed);
}

void TFRMFATURORSINCALT::addWarranty(Panel group) {
    group.row("Início da Vigência", LBLINIVIGCCM, "Prazo da Empresa", LBLPRZEMPEQU);
    group.row("Garantia até", LBLGARATESER, LBLSITUACAOdoCONTRATO);
}

// What follows from the codes

void TFRMFATURORSINCALT::showNames() {
    LBLNOMEFANCLI.setText(CONTACLI.seek({m_order.CODCLIORS}) ? IDENTIFICA_NOMEdeFANTASIAdoCLIENTE()
                                                             : QString());
    LBLNOMEMAT.setText(productOfEquipment(m_order.NUMSERSER));
    KTBHISTORICO = PREPARA_HISTORICO_EQUIPAMENTO(m_order.NUMSERSER);
    BTNHISTORS.setEnabled(!KTBHISTORICO.isEmpty());
}

Warranty TFRMFATURORSINCALT::showWarranty() {
    const Warranty warranty = PREPARA_GARANTIA(m_order.CODCONSER, m_order.NUMSERSER);
    m_order.GARATESER = warranty.end;
    LBLINIVIGCCM.setText(DTOC(warranty.start));
    LBLPRZEMPEQU.setText(QString("%1 Meses").arg(warranty.months));
    LBLGARATESER.setText(DTOC(warranty.end));
    const bool covers = warranty.covers(m_order.DATASOLORS);
    LBLSITUACAOdoCONTRATO.setText(covers                                    ? "DENTRO da Garantia"
                                  : warranty.hasEndedBy(m_order.DATASOLORS) ? "FORA da Garantia"
                                                                            : "");
    setTextColor(LBLSITUACAOdoCONTRATO, covers ? colors::Green : colors::Red);
    return warranty;
}

bool TFRMFATURORSINCALT::ORS_CLINALINHA() {
    REGISTRA("ORS_CLINALINHA");
    showNames();
    const bool isAnother = std::exchange(m_customer, m_order.CODCLIORS) != m_order.CODCLIORS;
    if (!CONTACLI.seek({m_customer})) return true;
    const bool replaces = m_isNew && isAnother;
    if (replaces || m_order.TELESOLORS.isEmpty()) m_order.TELESOLORS = CONTACLI.table.text("TELEFOCLI");
    if (replaces || m_order.NOMESOLORS.isEmpty()) m_order.NOMESOLORS = CONTACLI.table.text("NOMECONCLI");
    return true;
}

bool TFRMFATURORSINCALT::followContract() {
    if (m_order.CODCLIORS.isEmpty() && FATURCCM.seek({m_order.CODCONSER}))
        m_order.CODCLIORS = FATURCCM.table.text("CODCLICCM");
    showWarranty();
    return ORS_CLINALINHA();
}

bool TFRMFATURORSINCALT::followEquipment() {
    if (std::exchange(m_serial, m_order.NUMSERSER) == m_order.NUMSERSER || !FATUREQU.seek({m_serial}))
        return true;
    takeFromEquipment(m_order, std::exchange(m_equipment, m_serial));
    if (FATUREQU.table.integer("QTDOSEQU") != 0 &&
        !SIM_NAO("JÁ EXITE ORDEM DE SERVIÇO ABERTA PARA ESTE EQUIPAMENTO.\r\nDESEJA ABRIR OUTRA ?", "N")) {
        reject();
        return false;
    }
    showWarranty();
    return ORS_CLINALINHA();
}

bool TFRMFATURORSINCALT::followDay() {
    const bool isAnother = std::exchange(m_day, m_order.DATASOLORS) != m_order.DATASOLORS;
    if (showWarranty().hasEndedBy(m_day) && isAnother)
        APRESENTA_KMENS("ATENÇÃO ! PRODUTO ESTÁ FORA DA GARANTIA.\r\nData da Solicitação: " +
                        DTOC(m_order.DATASOLORS) + "\r\nGarantia até...: " + DTOC(m_order.GARATESER));
    return true;
}

// Checks

bool TFRMFATURORSINCALT::checkCodes() {
    if (const QString objection = objectionToWorkOrderNumber(m_order.NUMORDSER);
        m_isNew && !objection.isEmpty())
        return refuse(m_order.NUMORDSER, objection);
    if (!CONTACLI.DBSEEK(m_order.CODCLIORS, msgSEM_MENSAGEM)) return refuse(m_order.CODCLIORS, KMENS_GERAL);
    if (!FATURCCM.DBSEEK(m_order.CODCONSER, msgSEM_MENSAGEM, tpinfOPCIONAL))
        return refuse(
            m_order.CODCONSER,
            "CONTRATO INFORMADO INEXISTENTE NO CADASTRO DE CONTRATOS DE MANUTENÇÃO: " + m_order.CODCONSER);
    if (!FATUREQU.DBSEEK(m_order.NUMSERSER, msgSEM_MENSAGEM)) return refuse(m_order.NUMSERSER, KMENS_GERAL);
    // Whoever had it when he called stays the customer of that call, though it was sold since.
    return isAsTaken(&TmanFATURORS::CODCLIORS) || FATUREQU.table.text("CODCLIEQU") == m_order.CODCLIORS ||
           refuse(m_order.CODCLIORS, "CLIENTE INFORMADO DIFERENTE DO CLIENTE DO EQUIPAMENTO.");
}

bool TFRMFATURORSINCALT::checkPlace() {
    if (!isGiven(m_order.ENDERESER, "ENDEREÇO DE ATENDIMENTO NÃO FOI INFORMADO.")) return false;
    if (!VALIDA_CEP(m_order.CEPSER, m_order.ESTADOSER, tpinfOPCIONAL))
        return refuse(m_order.CEPSER, KMENS_GERAL);
    if (!VALIDA_MUNICIPIO_ESTADO(m_order.CIDADESER, m_order.ESTADOSER, msgSEM_MENSAGEM, tpinfOBRIGATORIO))
        return refuse(m_order.CIDADESER, KMENS_GERAL);
    return VALIDA_CAMPOdeEMAIL(m_order.EMAILSER, tpinfOPCIONAL) || refuse(m_order.EMAILSER, KMENS_GERAL);
}

bool TFRMFATURORSINCALT::checkRequest() {
    if (m_order.DATASOLORS.isNull())
        return refuse(m_order.DATASOLORS, "DATA DA SOLICITAÇÃO NÃO FOI INFORMADA.");
    if (!isGiven(m_order.NOMESOLORS, "NOME DO SOLICITANTE NÃO FOI INFORMADO.")) return false;
    if (!CONSISTENCIAePADRONIZACAO_TELEFONE(m_order.TELESOLORS, tpinfOBRIGATORIO, tiptelTELEFONE))
        return refuse(m_order.TELESOLORS, KMENS_GERAL);
    if (!isTime(m_order.HORASOLORS, "HORA DA SOLICITAÇÃO NÃO FOI INFORMADA.") ||
        !isGiven(m_order.TBHISDEFINFO, "DEFEITO NÃO FOI INFORMADO."))
        return false;
    const Warranty warranty = showWarranty();
    const bool isOneOff = m_order.TIPORDSER == "A";
    // What was free or paid when he called stays so, though the warranty was extended or shortened since.
    const bool isAgreed = isAsTaken(&TmanFATURORS::TIPORDSER) && isAsTaken(&TmanFATURORS::DATASOLORS) &&
                          isAsTaken(&TmanFATURORS::CODCONSER);
    if (!isAgreed && !isOneOff && warranty.hasEndedBy(m_order.DATASOLORS))
        return refuse(m_order.TIPORDSER, "EQUIPAMENTO FORA DA GARANTIA E TIPO DA O.S. NÃO É AVULSA.");
    if (!isAgreed && isOneOff && warranty.covers(m_order.DATASOLORS))
        return refuse(m_order.TIPORDSER, "EQUIPAMENTO DENTRO DA GARANTIA E TIPO DA O.S. É AVULSA.");
    return m_order.NUMVIASOS != 0 || refuse(m_order.NUMVIASOS, "NÚMERO DE VIAS NÃO FOI INFORMADO.");
}

bool TFRMFATURORSINCALT::confirmValues() {
    REGISTRA("ORS_MANUT_KMENS");
    return checkCodes() && checkPlace() && checkRequest() &&
           (m_isNew ? openWorkOrder(m_order) : alterWorkOrder(m_order));
}

// For the next new order.
bool rememberPrinting(bool printsNow, int copies) {
    return GRAVAFLAG(flg53INSEMITEOS, printsNow ? "S" : "N") &&
           GRAVAFLAG(flg68NUMVIASOS, QString::number(copies));
}

}  // namespace

void FATURORS_INCALT(TfmINCALT mode) {
    REGISTRA("FATURORS_INCALT - " + OBR_TRTfmINCALT(mode));
    const bool isNew = mode != fmALTERACAO;
    TmanFATURORS order = FATURORS_PREPVAR(mode);
    if (mode == fmINCLUSAO) order.NUMVIASOS = ABREFLAG(flg68NUMVIASOS).toInt();
    DocumentNumbers numbers(NumberSeries::WorkOrders);
    if (isNew && (order.NUMORDSER = numbers.draw()) == 0) return;

    TFRMFATURORSINCALT form(order, isNew, isNew && ABREFLAG(flg53INSEMITEOS) != "N");
    if (!form.exec()) return numbers.giveBack();
    if (isNew) (void)rememberPrinting(form.ISEMITEOS, form.order().NUMVIASOS);
    if (form.ISEMITEOS) printWorkOrder(FATURORS_PREPVAR(fmALTERACAO));
}
