#include "framework/state/rights.h"
#include "framework/state/trace.h"
#include "framework/ui/query_form.h"
#include "order_forms/finding/document_grid.h"
#include "order_forms/work_orders/work_order_windows.h"
#include "orders/order_codes.h"
#include "orders/work_orders/work_order.h"

namespace {

Table& orders = DMFATURA.TBFATURors;

QList<GridColumn> gridColumns() {
    return {{"No. da OS", "NUMORDSER", 85},
            {"Cliente", "CODCLI", 130, [](GridCell& cell) { showSituation(cell, SITORDSER_QUALCOLOR()); }},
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

constexpr DocumentGrid::Words kWords{"TXTNUMORDSERALT",
                                     6,
                                     "Número da Ordem de Serviço :",
                                     "Ordem de Serviço inexistente",
                                     "NÃO EXISTE ORDEM DE SERVIÇO COM O NÚMERO INFORMADO: ",
                                     "NÃO EXISTEM ORDENS DE SERVIÇOS CADASTRADAS.",
                                     "A ORDEM DE SERVIÇO SELECIONADA FOI EXCLUÍDA POR OUTRO USUÁRIO."};

class TFRMFATURORSMANUT : public DocumentGrid {
  public:
    TFRMFATURORSMANUT() : DocumentGrid(orders, kWords, tablesOfWorkOrders) {
        setWindowTitle("Manutenção das Ordens de Serviços");
        showColumns(gridColumns());
        addLegend({{"A", "Em aberto"}, {"printed", "Já Emitida"}, {"C", "Já baixada"}},
                  [](const QString& state) -> QColor {
                      return state == "A" ? colors::Red : state == "C" ? colors::Green : colors::Purple;
                  });
        actions(BTNNOVA, BTNALTERA, BTNDUPLICA, BTNEXCLUI, BTNCONSULTA, BTNATUALIZA, BTNBAIXA);

        whenPressed(BTNNOVA, staying([] { FATURORS_INCALT(fmINCLUSAO); }));
        whenPressedOnChosen(BTNALTERA, staying([] { FATURORS_INCALT(fmALTERACAO); }));
        whenPressedOnChosen(BTNDUPLICA, staying([] { FATURORS_INCALT(fmDUPLICACAO); }));
        whenPressedOnChosen(BTNEXCLUI, staying(FATURORS_EXCLUSAO));
        whenPressed(BTNCONSULTA, staying(FATURORS_CONSULTA));
        whenPressedOnChosen(BTNATUALIZA, staying(FATURORS_ATUALIZA_SITUACAO));
        whenPressedOnChosen(BTNBAIXA, staying(FATURORS_BAIXA));
    }

  private:
    // The grid stays where the step has left the table: checks look at other orders on cursors of their own.
    static Work staying(void (*step)()) {
        return [step] {
            step();
            return true;
        };
    }

    CONTROL(Button, BTNNOVA, "&Nova", "document-new");
    CONTROL(Button, BTNDUPLICA, "&Duplica", "edit-copy");
    CONTROL(Button, BTNATUALIZA, "A&tualiza", "view-refresh");
    CONTROL(Button, BTNBAIXA, "&Baixa", "dialog-ok-apply");
};

}  // namespace

void FATURORS_MANUT() {
    REGISTRA("=1=>FATURORS_MANUT");
    if (!USUACESSO(KFUNCAO_ORDEMdeSERVICO)) return;
    if (const OpenTables tables(tablesOfWorkOrders()); tables) TFRMFATURORSMANUT().exec();
}
