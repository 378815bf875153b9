#include "utilities/support/usage_log_reports.h"

#include "company/password_prompt.h"
#include "framework/reports/report.h"
#include "framework/state/modules.h"
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/state/usage_log.h"
#include "framework/tables/data_modules.h"
#include "framework/text/numbers.h"
#include "framework/ui/query_form.h"
#include "framework/ui/record_view.h"

namespace {

Table& events = DMARQUIVOS.TBZUNOPLOG;

bool mayReadLog() {
    return USUACESSO(102) && SOLICITAaSENHAdoUSUARIO(KSENHAdoPROPRIO_USUARIO);
}

int moduleOfEvent() {
    return events.integer("SISTEMLOG") - 10;
}

QString shortNameOf(int module) {
    return OBR_TRznSISTEMAS(trznsTIPOtoTEXTOREDUZIDO, module);
}

bool isRefusedAccess() {
    return events.integer("CODEVENT") == eventoCONTROLEdeACESSO ||
           events.text("CAMPOLOG") == "*** PERFIL NÃO AUTORIZADO ***";
}

// Three entries in a row; a row without any is a blank line.
const QList<QStringList> kLegend{
    {},
    {"002: Manut. Cadastro Usuários", "073: Baixa de Compromisso", "134: Reversão de Baixa de Compromisso"},
    {"970: Exclusão de um registro", "976: Inclusão de um registro", "977: Alteração de um registro"},
    {"973: Tentativa de acesso"},
    {},
    {"Com: Cadastro de Compromissos", "His: Cadastro Histórico Compromissos", "Pré: Cheques Pré Datados"},
    {"Ped: Cadastro de Pedidos", "Hpe: Cadastro Histórico de Pedidos", "C.C.: Cotação de Compra"},
    {"C.V.: Cotação de Venda", "Cheque: Cadastro de Cheques", "ChequeHist: Cadastro Histórico Cheques"},
    {"Mov: Movimentação do Estoque", "Comp: Arquivo de Composição", "P.C.: Pedido de Compra"},
    {"Preço: Tabela de Precos", "Doc: Cadastro de Documentos Fiscais", "Produto: Cadastro de Produtos"},
    {"Conta: Cadastro do Plano de Contas", "Laçto: Lançamento Contábil"},
    {"Emp: Cadastro de Empresas", "Lç: Lançamento Bancário", "O.S.: Ordem de Serviço"},
    {},
    {"900 - ENTRADA ==> Data Informada ao sistema + Versão do módulo + Nome do micro"}};

class TFRMZUNOPLOGLISTA : public Report {
  public:
    explicit TFRMZUNOPLOGLISTA(TrellogTIPORELATORIO kind)
        : Report(
              {.routine = "ZUNOPLOG_LISTA",
               .title = kind == rellogGERAL ? "RELATÓRIO GERAL DE UTILIZAÇÃO DO SISTEMA"
                                            : "RELATÓRIO DE CONTROLE DE ACESSO AO SISTEMA",
               .caption = "Relatório do Log de Usuários",
               .width = 120,
               .explanation = {"   Esta opção irá emitir uma listagem contendo os acessos feitos",
                               "pelos usuários no sistema, apresentando as funções utilizadas,",
                               "horário, data, além do período de entrada e saida do sistema,",
                               "conforme parâmetros de seleção que poderão ser informados em seguida.",
                               "   Para efeito de seleção, abaixo são informados alguns códigos que",
                               "poderão ser utilizados para identificar alguns eventos:",
                               "   - 002: Manutenção do Cadastro de Usuários",
                               "   - 970: Exclusão de um registro",
                               "   - 973: Tentativa de acesso ao sistema"},
               .waitMessage = "Aguarde. Imprimindo a Listagem do Log de utilização do sistema...",
               .headings =
                   {"Usuário     Data micro   Hora  Sistema   Campo auxiliar                  Código do evento",
                    "-------     ----------   ----  -------   --------------                  ----------------"},
               .tables = {&events, &DMARQUIVOS.TBEMPREINS}}),
          m_kind(kind) {
        if (kind == rellogCONTROLE_ACESSO) leaveOut(codes);
        static_cast<TZNGETDATA&>(period.first).SetASDATETIME(QDate::currentDate());
    }

  private:
    // A first code alone is not taken for that one event: the user is to say where the codes end.
    bool checkSelection() override {
        return codes.from <= static_cast<TZNGETINTEGER&>(codes.last).ASINTEGER() ||
               refuse(codes.last, codes.texts.reversed);
    }

    int chosenModule() const { return CMBSISTEMAS.currentIndex() - 1; }

    bool isSelected() const {
        return (TXTCODUSUPLOG.text().isEmpty() || events.text("CODUSU") == TXTCODUSUPLOG.text()) &&
               (chosenModule() < 0 || moduleOfEvent() == chosenModule()) &&
               codes.contains(events.integer("CODEVENT")) && period.contains(events.date("DATEVENT")) &&
               (m_kind == rellogGERAL || isRefusedAccess());
    }

    void list() override {
        oPRINT.TITESQ_INICIALIZA(OBR_TRznSISTEMAS(trznsNUMERICOtoTEXTOCOMPLETO));
        oPRINT.TITESQ_HORA();
        showSelection(period, codes);
        oPRINT.TITESQ_MONTA_GERAL("Usuário", TXTCODUSUPLOG.text());
        if (chosenModule() >= 0) oPRINT.TITESQ_MONTA_GERAL("Sistema", shortNameOf(chosenModule()));
        int read = 0, listed = 0;
        forEach(events, [&] {
            ++read;
            if (!isSelected()) return;
            ++listed;
            oPRINT.LINHA(1)
                .COLUNA(0, events.text("CODUSU"), 10)
                .COLUNA(2, events.date("DATEVENT"))
                .COLUNA(2, events.text("HOREVENT"), 5)
                .COLUNA(2, shortNameOf(moduleOfEvent()), 8)
                .COLUNA(2, events.text("CAMPOLOG"), 30)
                .COLUNA(2, OBR_TRCODEVENT(events.integer("CODEVENT")));
        });
        printTotals(read, listed);
        printLegend();
    }

    void printTotals(int read, int listed) {
        oPRINT.CABEC_TOTAISdoPROCESSAMENTO(10, ideempIDENTIFICA_EMPRESA_PARCIAL);
        const auto line = [this](int lines, const QString& text) {
            oPRINT.CHARcomCABEC(lines, oPRINT.COLAUX, text);
        };
        const auto count = [](int number) { return TRANSF(number, "@E 999,999,999"); };
        line(2, "Total de eventos Pesquisados.....: " + count(read));
        line(1, "   - Total de eventos Desprezados: " + count(read - listed));
        line(1, "   - Total de eventos listados...: " + count(listed));
        line(2, "Nome do Arquivo listado..........: " + events.path());
        line(1, "Código do Usuário solicitante....: " + znGERAL.CODIGOUSU);
    }

    void printLegend() {
        constexpr int columns[] = {3, 41, 81};
        oPRINT.LINHA(2).COLUNA(0, "- Legenda de códigos utilizados no Código do evento e Campo Auxiliar: ");
        for (const QStringList& row : kLegend) {
            oPRINT.LINHA(1);
            for (int i = 0; i < row.size(); ++i) oPRINT.CHARSAY(columns[i], row[i]);
        }
    }

    const TrellogTIPORELATORIO m_kind;
    NumberRange& codes =
        numbers({"CODEVENT", "Código do Evento", "CÓDIGO DO EVENTO INICIAL MAIOR QUE O FINAL.", "Evento"}, 3);
    DateRange& period =
        dates({"DATEVENT", "Data do Evento", "DATA DO EVENTO INICIAL MAIOR QUE A FINAL.", "Data evento"});
    LineEdit& TXTCODUSUPLOG = single("TXTCODUSUPLOG", "Código do Usuário", *new LineEdit(10));
    ChoiceBox& CMBSISTEMAS =
        single("CMBSISTEMAS", "Sistema",
               *new ChoiceBox(QStringList{"Considera todos"} + OBR_CRIATBSISTEMAS(saidaREDUZIDA)));
};

struct TFRMZUNOPLOGMOSTRA : RecordView {
    TFRMZUNOPLOGMOSTRA() : RecordView(events) {
        setWindowTitle("Consulta LOG de Utilização");
        Panel page = body();
        page.row("Usuário", shown("CODUSUPLOG", events.text("CODUSU"), 10));
        page.row("Data", value("DATEVENT"), "Hora", value("HOREVENT"));
        page.row("Código", shown("CODEVENT", OBR_TRCODEVENT(events.integer("CODEVENT")), 60));
        page.row("Sistema", shown("SISTEMLOG", shortNameOf(moduleOfEvent()), 10));
        page.row("Campo Auxiliar", value("CAMPOLOG"));
        page.row("Registro", recordPlace());
    }
};

void ZUNOPLOG_MOSTRA() {
    REGISTRA("ZUNOPLOG_MOSTRA");
    TFRMZUNOPLOGMOSTRA().exec();
}

}  // namespace

void ZUNOPLOG_LISTA(TrellogTIPORELATORIO kind) {
    if (mayReadLog()) TFRMZUNOPLOGLISTA(kind).run();
}

void ZUNOPLOG_CONSULTA() {
    REGISTRA("=1=>ZUNOPLOG_CONSULTA");
    if (!mayReadLog()) return;
    CSEXECUTA({.table = events,
               .criteria = {{"Campo do Evento", "CAMPOLOG"},
                            {"Código do Evento", "CODEVENT"},
                            {"Código do Usuário", "CODUSU"},
                            {"Data do Evento", "DATEVENT"},
                            {"Hora do Evento", "HOREVENT"},
                            {"Sistema do Evento", "SISTEMLOG"}},
               .columns = {{"Cód. Usuário", "CODUSU"},
                           {"Data do evento", "DATEVENT"},
                           {"Hora do evento", "HOREVENT"},
                           {"Cód. do evento", "CODEVENT"}},
               .PROC_ONCLICK = ZUNOPLOG_MOSTRA});
}
