#include "framework/state/rights.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/ui/input_controls.h"
#include "framework/ui/query_form.h"
#include "order_forms/service_orders/service_order_windows.h"
#include "orders/order_codes.h"
#include "orders/service_orders/service_order.h"
#include "platform/ui/form.h"

namespace {

Table& orders = DMFATURA.TBFATURors;

QList<GridColumn> gridColumns() {
    return {{"No. da OS", "NUMORDSER", 85},
            {"Cliente", "CODCLI", 130, [](GridCell& cell) { cell.color = SITORDSER_QUALCOLOR(); }},
            {"Equipamento", "NUMSERSER", 130},
            {"Técnico", "CODTECSER", 130}};
}

void FATURORS_CONSULTA() {
    REGISTRA("=1=>FATURORS_CONSULTA");
    CSEXECUTA({.table = orders,
               .criteria = {{"CEP de Atendimento", "CEPSER"},
                            {"Código do Contrato", "CODCONSER"},
                            {"Código do Cliente", "CODCLI"},
                            {"Código do Técnico", "CODTECSER"},
                            {"Data da Inclusão", "DATAINC"},
                            {"Data da Solicitação", "DATASOL"},
                            {"Data da Visita", "DATAVIS"},
                            {"Departamento do Solicitante", "DEPSOLSER"},
                            {"Endereço de Atendimento", "ENDERESER"},
                            {"Estado de Atendimento", "ESTADOSER"},
                            {"Hora da Solicitação", "HORASOL"},
                            {"Município de Atendimento", "CIDADESER"},
                            {"Nome do Solicitante", "NOMESOL"},
                            {"Número de Série do Equipamento", "NUMSERSER"},
                            {"Número do Chamando do Cliente", "CHACLISER"},
                            {"Ordem de Serviço", "NUMORDSER"},
                            {"Situação [A,P,O,L,C]", "SITORDSER"},
                            {"Telefone do Solicitante", "TELESOL"},
                            {"Tipo de Ordem de Serviço [G/P/A]", "TIPORDSER"}},
               .columns = gridColumns(),
               .PROC_ONCLICK = FATURORS_MOSTRA});
}

class TFRMFATURORSMANUT : public Form {
  public:
    TFRMFATURORSMANUT() : Form(Close) {
        setWindowTitle("Manutenção das Ordens de Serviços");
        body().group("Seleção de ordem de serviço").row("Número da Ordem de Serviço :", TXTNUMORDSERALT);
        body().add(DBGrid1);
        LBLLEGENDA.setText(legend("Em aberto", colors::Red) + legend("Já Emitida", colors::Purple) +
                           legend("Já baixada", colors::Green));
        body().add(LBLLEGENDA);
        DBGrid1.setColumns(gridColumns());
        DBGrid1.setTable(&orders);
        DBGrid1.setSearchEdit(TXTNUMORDSERALT);
        connect(&TXTNUMORDSERALT, &QLineEdit::textEdited, this,
                [](const QString& typed) { orders.seek(typed.toInt()); });

        offer(BTNNOVA, [] { FATURORS_INCALT(fmINCLUSAO); });
        offerForOrder(BTNALTERA, [] { FATURORS_INCALT(fmALTERACAO); });
        offerForOrder(BTNDUPLICA, [] { FATURORS_INCALT(fmDUPLICACAO); });
        offer(BTNEXCLUI, FATURORS_EXCLUSAO);
        offer(BTNCONSULTA, FATURORS_CONSULTA);
        offerForOrder(BTNATUALIZA, FATURORS_ATUALIZA_SITUACAO);
        offerForOrder(BTNBAIXA, FATURORS_BAIXA);
        connect(&DBGrid1, &TableGrid::chosen, &BTNALTERA, &QPushButton::click);
        setEnterButton(BTNALTERA);
    }

  private:
    static QString legend(const QString& text, const QColor& color) {
        return QString("<font color='%1'>■ %2</font> &nbsp; ").arg(color.name(), text);
    }

    void offer(Button& button, const std::function<void()>& work) {
        actions(button);
        connect(&button, &QPushButton::clicked, this, [this, work] {
            TXTNUMORDSERALT.clear();
            work();
            DBGrid1.reload();
        });
    }

    void offerForOrder(Button& button, void (*work)()) {
        offer(button, [work] {
            if (!VERIFICAseARQUIVOestaVAZIO(orders, "NÃO EXISTEM ORDENS DE SERVIÇOS CADASTRADAS.")) work();
        });
    }

    CONTROL(TZNGETINTEGER, TXTNUMORDSERALT, 6);
    CONTROL(TableGrid, DBGrid1, 18);
    CONTROL(QLabel, LBLLEGENDA);
    CONTROL(Button, BTNNOVA, "&Nova", "document-new");
    CONTROL(Button, BTNALTERA, "&Altera", "document-edit");
    CONTROL(Button, BTNDUPLICA, "&Duplica", "edit-copy");
    CONTROL(Button, BTNEXCLUI, "&Exclui", "edit-delete");
    CONTROL(Button, BTNCONSULTA, "&Consulta", "edit-find");
    CONTROL(Button, BTNATUALIZA, "A&tualiza", "view-refresh");
    CONTROL(Button, BTNBAIXA, "&Baixa", "dialog-ok-apply");
};

}  // namespace

void FATURORS_MANUT() {
    REGISTRA("=1=>FATURORS_MANUT");
    if (!USUACESSO(KFUNCAO_ORDEMdeSERVICO)) return;
    if (const OpenTables tables(tablesOfServiceOrders()); tables) TFRMFATURORSMANUT().exec();
}
