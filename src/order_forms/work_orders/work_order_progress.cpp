// The forms in which a work order moves on: the technician's confirmation, and the close-out.
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "order_forms/work_orders/work_order_form.h"
#include "order_forms/work_orders/work_order_windows.h"
#include "parties/collaborators.h"

namespace {

// Begins with whose order it is.
class ProgressForm : public WorkOrderForm {
  protected:
    ProgressForm(const QString& caption, const TmanFATURORS& order) : WorkOrderForm(caption, order) {
        auto [customer, request, occurrence] = body().columns<3>();
        customer.group("Cliente").row(label(order.CODCLIORS, "LBLCODCLIORS"));
        request.group("Solicitação")
            .row(label(TznOBRVCL::DTOC(order.DATASOLORS), "LBLDATASOLORS"),
                 label(order.HORASOLORS, "LBLHORASOLORS"));
        occurrence.group("Ocorrência").row(label(order.CODOCOVIS, "LBLCODOCOVIS"));
    }

    LineEdit& addTechnician(Panel group) {
        LineEdit& technician = code(m_order.CODTECSER, FATURVEN, "TXTCODTECSER");
        group.row("Código do Técnico", technician, nameOf(m_order.CODTECSER, FATURVEN));
        return technician;
    }
    bool checkTechnician(TtpinfOBRIG needed) {
        return FATURVEN.DBSEEK(m_order.CODTECSER, msgSEM_MENSAGEM, needed) ||
               refuse(m_order.CODTECSER, KMENS_GERAL);
    }

  private:
    QLabel& label(const QString& text, const char* name) { return adopt(*new QLabel(text), name); }
};

class TFRMFATURORSATUALIZA : public ProgressForm {
  public:
    explicit TFRMFATURORSATUALIZA(const TmanFATURORS& order)
        : ProgressForm("Atualização da Ordem de Serviço", order) {
        Panel confirmation = body().group("Confirmação");
        addTechnician(confirmation).setEnabled(m_isUnconfirmed);
        MaskedEdit& hour = time(m_order.HORACONF, "TXTHORACONF");
        confirmation.row("Hora", hour);
        hour.setEnabled(m_isUnconfirmed);
        body()
            .group("Status do Andamento da OS")
            .row(list(m_order.SITORDSER,
                      {{"A", "Aberto"}, {"P", "Aguardando Peça"}, {"O", "Orçamento"}, {"L", "Laboratório"}},
                      "CMBSITORDSER"));
        body().group("Defeito Constatado").add(runningText(m_order.TBHISDEFCONS, "MEMHISDEFCONS"));
    }

  private:
    bool confirmValues() override {
        REGISTRA("FATURORS_MANUT_KMENS");
        return (!m_isUnconfirmed || checkConfirmation()) && updateWorkOrder(m_order);
    }
    bool checkConfirmation() {
        return checkTechnician(tpinfOPCIONAL) &&
               (m_order.CODTECSER.isEmpty() || isTime(m_order.HORACONF, "HORÁRIO NÃO FOI INFORMADO."));
    }
    const bool m_isUnconfirmed = m_order.CODTECSER.isEmpty();
};

class TFRMFATURORSBAIXA : public ProgressForm {
  public:
    explicit TFRMFATURORSBAIXA(const TmanFATURORS& order) : ProgressForm("Baixa da Ordem de Serviço", order) {
        Panel visit = body().group("Dados da visita");
        TZNGETDATA& day = field(m_order.DATAVIS, "TXTDATAVISORS");
        MaskedEdit &start = time(m_order.HORAINIC, "TXTHORAINC"),
                   &end = time(m_order.HORATERM, "TXTHORATERM");
        visit.row("Data", day, "Início", start, "Término", end);
        LineEdit& technician = addTechnician(visit);
        visit.row("Valor da O.S. (R$)", field(m_order.VALOROSORS, 6, 2, "TXTVALOROSORS"));

        MemoEdit &reported = runningText(m_order.TBHISDEFINFO, "MEMHISDEFINFO"),
                 &found = runningText(m_order.TBHISDEFCONS, "MEMHISDEFCONS"),
                 &done = runningText(m_order.TBHISSEREFET, "MEMHISSEREFET");
        body().group("Defeito Informado").add(reported);
        body().group("Defeito Constatado").add(found);
        body().group("Serviço Efetuado").add(done);
        reported.setReadOnly(true);
        reported.setFocusPolicy(Qt::ClickFocus);
        for (QWidget* needed :
             std::initializer_list<QWidget*>{&day, &start, &end, &technician, &found, &done})
            setMandatory(*needed);
    }

  private:
    bool checkDay() {
        if (m_order.DATAVIS.isNull()) return refuse(m_order.DATAVIS, "DATA DA VISITA NÃO FOI INFORMADA.");
        return m_order.DATAVIS >= m_order.DATASOLORS ||
               refuse(m_order.DATAVIS, "DATA DA VISITA MENOR QUE A DATA DA SOLICITAÇÃO DA O.S.");
    }

    bool confirmValues() override {
        REGISTRA("BAIXA_ORS_MANUT_KMENS");
        return checkTechnician(tpinfOBRIGATORIO) &&
               isTime(m_order.HORAINIC, "HORÁRIO DE INICIO NÃO FOI INFORMADO.") &&
               isTime(m_order.HORATERM, "HORÁRIO DE TÉRMINO NÃO FOI INFORMADO.") && checkDay() &&
               isGiven(m_order.TBHISDEFCONS, "DEFEITO CONSTATADO NÃO FOI INFORMADO.") &&
               isGiven(m_order.TBHISSEREFET, "SERVIÇO EFETUADO NÃO FOI INFORMADO.") &&
               closeOutWorkOrder(m_order);
    }
};

}  // namespace

void FATURORS_ATUALIZA_SITUACAO() {
    TmanFATURORS order = FATURORS_PREPVAR(fmALTERACAO);
    if (order.SITORDSER == "C") return void(APRESENTA_KMENS(kOrderIsClosed));
    if (order.CODTECSER.isEmpty()) {
        const QTime now = QTime::currentTime();
        order.HORACONF = now.toString("hh:mm");
        order.CODOCOVIS = ORD_GERAOCO(znGERAL.DATADIA, now);
    }
    TFRMFATURORSATUALIZA(order).exec();
}

void FATURORS_BAIXA() {
    TmanFATURORS order = FATURORS_PREPVAR(fmALTERACAO);
    if (order.DATAVIS.isNull()) order.DATAVIS = order.DATACONF;
    TFRMFATURORSBAIXA(order).exec();
}
