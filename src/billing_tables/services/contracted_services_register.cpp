// The windows in which the services of a customer are maintained and shown.
#include <QScopedValueRollback>

#include "billing_tables/services/contracted_service_record.h"
#include "billing_tables/services/contracts.h"
#include "billing_tables/services/service_form.h"
#include "framework/codes/currency_quotation.h"
#include "framework/codes/dates.h"
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/pick_list.h"
#include "parties/agreements.h"
#include "parties/places/municipalities.h"

namespace {

Table& services = DMCONTAS.TBCONTASER;

QString displayMonth;  // of which the display shows the cost; empty: the one that the user works in

class TFRMCONTASERINCALT : public ServiceForm {
  public:
    TFRMCONTASERINCALT(TmanCONTASER& service, TfmINCALT mode)
        : ServiceForm(service, mode), m_service(service) {
        setWindowTitle(isDisplay() ? APRESENTAaCHAVEdoREGISTRO_CONSULTADO(service.CODSERCON) +
                                         " - Cliente: " + service.CODCLICON
                                   : "Serviço do cliente: " + customerInTitles(service.CODCLICON));
        Panel page = body().tab("Geral");
        page.row("Código do serviço faturamento", TXTCODTSESER, nameOf(service.CODSERCON));
        auto [left, right] = page.columns<2>();
        left.group("Descrição do Serviço").add(description(service.KTBDESCRSER, "GRDDESCRSER"));
        addWork(left);
        addBilling(right);
        addPrice(page.group("Valor do Serviço"));
        addCorrection(body().tab("Correção").group("Dados para a correção parcelada do serviço"));
        if (!isDisplay()) addHandlers();
    }

  private:
    void addWork(Panel page) {
        page.row("Contrato", TXTCODCONSER);
        page.row("Escala", TXTCODETCSER, nameOf(m_service.CODETCSER));
        page.row("Cargo", field(m_service.CODCARSER), nameOf(m_service.CODCARSER));
        page.row("Município da prestação do serviço", TXTMUNPRESER);
        page.row("Turno", choice(m_service.TURNOSER, {}, CONTASER_TRTURNOSER));
        page.row("Documento", choice(m_service.TIPOSERSER, {},
                                     {{"S", "Prestação de Serviço"}, {"L", "Recibo de Locação"}}));
    }

    void addBilling(Panel page) {
        page.group("Dia para seleção/Vecto")
            .row(masked(m_service.DIAVECTO, "99;1; "), "[ 99 não tem cobrança ]",
                 field(m_service.ISMESVECTO, "Vecto dentro do Mês ?"));
        page.group("Período da cobrança")
            .row("Inicial", field(m_service.DATINISER), "Final", field(m_service.DATFINSER));
        page.group("Dados para empresa")
            .row("Código [ para seleção ]", field(m_service.CODEMPSER), "Condição de Pagto",
                 field(m_service.CODTCPSER));
        Panel currency = page.group("Dados da Moeda");
        currency.row("Código", field(m_service.CODMOESER), "Data [mm/aaaa ]",
                     masked(m_service.DTMOEDA, "!99/9999;1; ", "TXTDTMOEDASER"));
        page.row("Próximo Reajuste", month(m_service.DATPRXREA));
        page.add(field(m_service.ISCRIPARSER, "Obedece critério de parcelamento ?", "CHKCRIPARSER"));
    }

    void addPrice(Panel group) {
        if (isDisplay()) {
            group.row("Quantidade", TXTQTDITESER, "Valor unitário", TXTCUSUNICON, "No.dias", TXTDIASCONSER,
                      "No.horas", TXTHORASERSER);
            return addCostOfMonth(group);
        }
        TZNGETFLOAT& total = adopt(*new TZNGETFLOAT(6, 6), "TXTVALORTOTALAUX");
        bind(total, m_service.VALORTOTALAUX);
        whenLeft(total, [this, &total] { takeTotal(total); });
        group.row("Quantidade", TXTQTDITESER, "Valor unitário (*)", TXTCUSUNICON, "No.dias", TXTDIASCONSER,
                  "No.horas", TXTHORASERSER, "ou Valor Total", total);
        group.row("Valor total", LBLTOTSERVICO, LBLCUSUNITSE);
    }

    void addCostOfMonth(Panel group) {
        const QString shownMonth = TznOBRVCL::ISSTREMPTY(displayMonth)
                                       ? TznDATAS::DATA_TO_STRING(dtDATAtoMMbAAAA7, znGERAL.DATADIA)
                                       : displayMonth;
        LBLTOTSERVICO.setText(amount(CALCULA_CUSTO_TOTALdoSERVICO(shownMonth)));
        const QString quotation = TznADM::znVALORdaCOTACAO == 0 ? "---" : amount(TznADM::znVALORdaCOTACAO);
        group.row("Valor Total", LBLTOTSERVICO, "Mês Referência",
                  adopt(*new QLabel(shownMonth), "LBLMESREFSER"), "Cotação",
                  adopt(*new QLabel(quotation), "LBLVALORCOT"));
    }

    void addCorrection(Panel group) {
        group.row("% de correção", TXTPERCORSER);
        group.row("Custo unitário base da correção", TXTCUSINICOR);
        group.group("Intervalo da correção")
            .row("Início", month(m_service.INICORSER), "Final", month(m_service.FINCORSER), "Último",
                 month(m_service.ULTCORSER));
    }

    void addHandlers() {
        lookUp(TXTCODCONSER, [this] { CONTACON_MANUT(m_service.CODCLICON, &TXTCODCONSER); });
        offerOwnCodes(*this, TXTMUNPRESER);
        whenLeft(TXTCODETCSER, [this] { return followScale(); });
        whenLeft(TXTPERCORSER, [this] {
            if (TXTCUSINICOR.ASFLOAT() == 0) proposeBase();
        });
        connect(&TXTCUSUNICON, &QLineEdit::textChanged, this, [this] {
            if (m_proposedBase == TXTCUSINICOR.ASFLOAT()) proposeBase();
        });
        connect(&TXTCUSUNICON, &QLineEdit::textEdited, this, [this] { m_typedTotal.reset(); });
        for (QLineEdit* factor : QList<QLineEdit*>{&TXTQTDITESER, &TXTDIASCONSER, &TXTHORASERSER})
            connect(factor, &QLineEdit::textChanged, this, [this] { deriveUnitCost(); });
        for (QLineEdit* factor :
             QList<QLineEdit*>{&TXTCODTSESER, &TXTQTDITESER, &TXTCUSUNICON, &TXTDIASCONSER, &TXTHORASERSER})
            connect(factor, &QLineEdit::textChanged, this, [this] { APRESENTA_TOTAL_SERVICO(); });
    }

    // The days follow the scale while they are those of the former one. Without days a month has its price, which
    // stays so. A stored service that needs no scale any more may still be charged by its days.
    bool followScale() {
        const QString scale = TXTCODETCSER.text().trimmed(), former = m_scale;
        if (scale == former) return true;
        if (!CONTAETC.DBSEEK(scale, msgCOM_MENSAGEM, tpinfOPCIONAL)) return false;
        m_scale = scale;
        const double days = TXTDIASCONSER.ASFLOAT();
        if (scale.isEmpty() ? days != m_proposedDays : days != daysOf(former)) return true;
        m_proposedDays = daysOf(scale);
        TXTDIASCONSER.SetASFLOAT(*m_proposedDays);
        return true;
    }
    static double daysOf(const QString& scale) {
        return CONTAETC.seek({scale}) ? CONTAETC.table.number("FATORETC") : 0;
    }

    void proposeBase() {
        m_proposedBase = TXTCUSUNICON.ASFLOAT();
        TXTCUSINICOR.SetASFLOAT(*m_proposedBase);
    }

    static QString amount(double value) { return TRANSF(value, "@T 99,999,999.999999"); }
    double totalAt(double quantity, double unitCost) const {
        return serviceTotal(quantity, unitCost, TXTDIASCONSER.ASFLOAT(), TXTHORASERSER.ASFLOAT());
    }

    void APRESENTA_TOTAL_SERVICO() {
        const QString code = TXTCODTSESER.text();
        LBLCUSUNITSE.setText("(*) Custo unitário do Serviço: " + amount(unitCostOf(code, 0)));
        LBLTOTSERVICO.setText(
            amount(totalAt(TXTQTDITESER.ASFLOAT(), unitCostOf(code, TXTCUSUNICON.ASFLOAT()))));
    }

    // A typed total stays what a month costs, whatever is corrected in quantity and time, until a unit cost is typed.
    void takeTotal(TZNGETFLOAT& total) {
        if (total.ASFLOAT() == 0 || (TXTCUSUNICON.ASFLOAT() != 0 && !m_typedTotal)) return;
        m_typedTotal = total.ASFLOAT();
        total.SetASFLOAT(0);
        deriveUnitCost();
    }
    void deriveUnitCost() {
        if (!m_typedTotal) return;
        const double quantity = TXTQTDITESER.ASFLOAT();
        TXTCUSUNICON.SetASFLOAT(FLOAT_ROUND(*m_typedTotal / totalAt(quantity != 0 ? quantity : 1, 1), 6));
    }

    TmanCONTASER& m_service;
    QString m_scale = m_service.CODETCSER;
    std::optional<double> m_proposedDays, m_typedTotal;
    std::optional<double> m_proposedBase;  // follows the unit cost until another one is typed
    LineEdit& TXTCODTSESER = field(m_service.CODSERCON, "TXTCODTSESER");
    LineEdit& TXTCODCONSER = field(m_service.CODCONCLI, "TXTCODCONSER");
    LineEdit& TXTCODETCSER = field(m_service.CODETCSER);
    LineEdit& TXTMUNPRESER = field(m_service.MUNPRESER);
    TZNGETFLOAT& TXTQTDITESER = field(m_service.QTDITESER);
    TZNGETFLOAT& TXTCUSUNICON = field(m_service.CUSUNICON);
    TZNGETFLOAT& TXTDIASCONSER = field(m_service.DIASCON, "TXTDIASCONSER");
    TZNGETFLOAT& TXTHORASERSER = field(m_service.HORASCON, "TXTHORASERSER");
    TZNGETFLOAT& TXTPERCORSER = field(m_service.PERCORSER);
    TZNGETFLOAT& TXTCUSINICOR = field(m_service.CUSINICOR);
    CONTROL(QLabel, LBLTOTSERVICO);
    CONTROL(QLabel, LBLCUSUNITSE);
};

// Its record alone knows that it was billed: typed again, it is a new one. And nobody is billed for what is
// deleted before its last month was.
QString warningOfBilledMonths() {
    const QDate next = firstDayWithoutBill();
    if (next.isNull()) return {};
    if (next > znGERAL.DATADIA)
        return QString(
                   "ESTE SERVIÇO JÁ FOI FATURADO ATÉ %1. PARA CORRIGI-LO, ALTERE-O.\r\n"
                   "SE FOR EXCLUÍDO E DIGITADO DE NOVO, INFORME %2 COMO INÍCIO DA COBRANÇA, OU ESSES MESES PODERÃO SER COBRADOS OUTRA VEZ.\r\n"
                   "Confirma a exclusão ?")
            .arg(TznOBRVCL::DTOC(next.addDays(-1)), TznOBRVCL::DTOC(next));
    if (services.text("DIAVECTO") == "99" || !isChargedIn(next.toString("MM/yyyy"))) return {};
    return QString(
               "ESTE SERVIÇO NÃO FOI FATURADO DESDE %1. PARA COBRAR O QUE FALTA, INFORME O FINAL DA COBRANÇA EM VEZ DE EXCLUÍ-LO.\r\n"
               "Confirma a exclusão ?")
        .arg(TznOBRVCL::DTOC(next));
}

}  // namespace

const Register CONTASER{
    .table = services,
    .nameColumn = "DESCRSER",
    .notInformed = "CÓDIGO DO CLIENTE NÃO FOI INFORMADO.",
    .isKeyShared = true,
    .ownerHasNone = "NÃO EXISTE NENHUM SERVIÇO CADASTRADO PARA O CLIENTE SELECIONADO: %1",
    .right = 154,
    .form = openRegisterForm<TmanCONTASER, TFRMCONTASERINCALT>,
    .columns = {{"Dia", "DIAVECTO", 50},
                {"Serviço", "CODSERCON", 80},
                {"Qtde.", "QTDITESER", 80},
                {"Custo Unitário", "CUSUNICON", 125},
                {"Empresa", "CODEMPSER", 75},
                {"Pagto", "CODTCPSER", 60},
                {"Descrição", "DESCRSER", 300}},
    .queryColumns = {{"Cliente", "CODCLICON", 100},
                     {"Serviço", "CODSERCON", 90},
                     {"Qtde", "QTDITESER", 100},
                     {"Moeda", "CODMOESER", 60},
                     {"Custo Unitário", "CUSUNICON", 125}},
    .criteria = {{"Código da Empresa", "CODEMPSER"},
                 {"Código da Moeda", "CODMOESER"},
                 {"Código do Cargo", "CODCARSER"},
                 {"Código do Cliente", "CODCLICON"},
                 {"Código do Serviço", "CODSERCON"},
                 {"Custo Unitário", "CUSUNICON"},
                 {"Dia de Seleção\\Vecto", "DIAVECTO"},
                 {"Próximo Reajuste", "DATPRXREA"}},
    .relatedTables = {&DMCONTAS.TBCONTACLI, &DMCONTAS.TBCONTACON, &DMCONTAS.TBCONTACOT, &DMCONTAS.TBCONTADSC,
                      &DMCONTAS.TBCONTAETC, &DMCONTAS.TBCONTAMOE, &DMCONTAS.TBCONTAMUN, &DMFATURA.TBFATURTSE},
    .adaptList = [](PickList& list) { list.keyColumn = "CODSERCON"; },
    .warning = warningOfBilledMonths,
    .deletionTitle = "Serviço: {CODSERCON}",
    .deletionLog = "Serviço: {CODCLICON}/{CODSERCON}",
    .deleteRelated = [] { return deleteOwnDescription() && takeBackLatestMonth(); },
};

void CONTASER_MANUT(const QString& customer) {
    CONTASER.MANUT_DE({customer}, "Serviços do Cliente: " + customerInTitles(customer));
}

bool CONTASER_CORRECAO(const QString& KDATPRXREAdaCORRECAOdosSERVICOS) {
    TmanCONTASER service;
    const OpenTables tables(services, CONTASER.relatedTables + service.tablesOfCodes());
    if (!tables || !USUACESSO(CONTASER.right)) return false;
    service.PREPVAR(fmALTERACAO);
    if (!KDATPRXREAdaCORRECAOdosSERVICOS.isEmpty()) service.DATPRXREA = KDATPRXREAdaCORRECAOdosSERVICOS;
    return TFRMCONTASERINCALT(service, fmALTERACAO).exec() == QDialog::Accepted;
}

void CONTASER_MATRIZ_MOSTRA(const QString& customer, const QString& month) {
    const QScopedValueRollback shown(displayMonth, month);
    showRecordsOfCustomer(CONTASER, customer,
                          {.column = "CODSERCON",
                           .title = "Escolha o Serviço a ser consultado.",
                           .whenNone = "NÃO EXISTEM SERVIÇOS DISPONÍVEIS PARA CONSULTA."});
}
