#include "utilities/listings/customer_marking.h"

#include <QStyle>

#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "framework/ui/progress.h"
#include "framework/ui/typed_search.h"
#include "parties/customers.h"
#include "platform/ui/form.h"
#include "platform/ui/table_grid.h"

namespace {

// False when a customer is held by another station and the user gives up.
bool clearMarks(Table& customers) {
    const Position position(customers);
    return visitRecords(customers, "Aguarde. Desmarcando os clientes...",
                        [] { return ABREFLAG(flg09MARCADOCLI) == "N" || GRAVAFLAG(flg09MARCADOCLI, "N"); });
}

class TFRMCONTACLIMARCAR : public Form {
  public:
    TFRMCONTACLIMARCAR() : Form(Close) {
        setWindowTitle("Marcar/Desmarcar clientes (Digite o código para pesquisar)");
        const QIcon marked = style()->standardIcon(QStyle::SP_DialogApplyButton);
        const auto drawMark = [marked](GridCell& cell) {
            if (ABREFLAG(flg09MARCADOCLI) == "S") cell.picture = marked;
        };
        DBGrid1.setColumns({{"   ", {}, 30, drawMark},
                            {"Cliente", "CODIGOCLI", 97},
                            {"Razão Social", "RAZSOCCLI", 387},
                            {"CPF/CNPJ", "CGCCLI", 131}});
        DBGrid1.setTable(&m_customers);
        DBGrid1.setSearchEdit(TXTCODCLIPESQ);
        TXTCGCCLIPESQ.dropMarks();
        BTNESCOLHA.setToolTip("  Marcar ou Desmarcar o Cliente selecionado ");
        TXTCODCLIPESQ.setToolTip(" Informe o campo Chave do arquivo para a pesquisa do mesmo ");
        TXTCGCCLIPESQ.setToolTip(" Informe o CPF ou o CNPJ do cliente para a pesquisa do mesmo ");

        body().add(DBGrid1);
        auto [left, right] = body().columns<2>();
        left.group("Seleção por Código do Cliente").row(TXTCODCLIPESQ);
        right.group("Seleção por CPF/CNPJ").row(TXTCGCCLIPESQ, BTNPESQUISA);
        actions(BTNESCOLHA, BTNDESCARCAGERAL);
        setEnterButton(BTNESCOLHA);

        connect(&BTNESCOLHA, &QPushButton::clicked, this, [this] { toggle(); });
        connect(&DBGrid1, &TableGrid::chosen, this, [this] { toggle(); });
        connect(&BTNDESCARCAGERAL, &QPushButton::clicked, this, [this] { unmarkAll(); });
        connect(&TXTCODCLIPESQ, &QLineEdit::textEdited, this, [this] { findCode(); });
        connect(&BTNPESQUISA, &QPushButton::clicked, this, [this] { findDocument(); });
        for (const int enter : {Qt::Key_Return, Qt::Key_Enter})
            onKey(TXTCGCCLIPESQ, enter, [this] { findDocument(); });
        DBGrid1.viewport()->installEventFilter(this);
    }

  protected:
    // A click into the list ends a search.
    bool eventFilter(QObject* watched, QEvent* event) override {
        if (event->type() == QEvent::MouseButtonPress && watched == DBGrid1.viewport()) {
            TXTCODCLIPESQ.clear();
            TXTCGCCLIPESQ.clear();
        }
        return Form::eventFilter(watched, event);
    }

  private:
    void toggle() {
        if (m_customers.atEnd() || !m_search.acceptsRecord()) return;
        CLIENTE_MARCARouDESMARCAR({}, "X");
        DBGrid1.reload();
        TXTCODCLIPESQ.selectAll();  // the next code takes its place
    }

    void findCode() {
        const QString code = TXTCODCLIPESQ.text();
        if (!TznOBRVCL::ISSTREMPTY(code))
            m_search.setFound(m_customers.seekPrefix(code) || m_customers.seekPrefix(code.toUpper()));
    }

    void findDocument() {
        if (TXTCGCCLIPESQ.text().isEmpty()) return;
        const quint32 before = m_customers.recordNumber();
        if (m_customers.locate({"CGCCLI"}, {TXTCGCCLIPESQ.text()})) return;
        m_customers.goTo(before);
        APRESENTA_KMENS("NENHUM CLIENTE TEM ESTE CPF/CNPJ: " + TXTCGCCLIPESQ.text());
    }

    void unmarkAll() {
        if (!SIM_NAO("Desmarcação completa de todos os clientes.\r\n"
                     "Irá desmarcar todos os clientes do cadastro atual.",
                     "N_Confirma Desmarcação Geral ?"))
            return;
        const bool isComplete = clearMarks(m_customers);
        DBGrid1.reload();
        if (isComplete)
            TznOBRVCL::MENSAGEM("Desmarcação geral concluída com sucesso.", somSUCESSO);
        else
            APRESENTA_KMENS("A DESMARCAÇÃO NÃO FOI CONCLUÍDA: UM CLIENTE ESTÁ EM USO. REPITA A OPERAÇÃO.");
    }

    Table& m_customers = CONTACLI.table;
    CONTROL(TableGrid, DBGrid1);
    CONTROL(LineEdit, TXTCODCLIPESQ, 10);
    TypedSearch m_search{m_customers, TXTCODCLIPESQ};
    CONTROL(LineEdit, TXTCGCCLIPESQ, 14);
    CONTROL(Button, BTNPESQUISA, "&OK");
    CONTROL(Button, BTNESCOLHA, "&Escolha");
    CONTROL(Button, BTNDESCARCAGERAL, "Desmarcar todos os clientes");
};

}  // namespace

void CONTACLI_MARCAR() {
    REGISTRA("CONTACLI_MARCAR");
    const Position position(CONTACLI.table);
    CONTACLI.table.first();
    TFRMCONTACLIMARCAR().exec();
}
