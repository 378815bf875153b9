#include "order_forms/finding/order_grids.h"

#include "framework/codes/suite_codes.h"
#include "framework/state/rights.h"
#include "framework/state/trace.h"
#include "order_forms/events/note_events.h"
#include "order_forms/finding/document_grid.h"
#include "order_forms/finding/order_actions.h"
#include "order_forms/finding/order_query.h"
#include "order_forms/typing/order_entry.h"
#include "orders/integration/cancellation.h"
#include "orders/integration/order_locks.h"
#include "orders/order_tables.h"
#include "orders/record/order_store.h"

namespace {

constexpr int kNumberDigits = 7;

// What the windows over the orders and over their history have in common.
class OrderGrid : public DocumentGrid {
  protected:
    OrderGrid(TcadARQUIVO table, const Legend& legend);

    CONTROL(Button, BTNNFCANCELA, "Cance&la", "dialog-cancel");
};

constexpr DocumentGrid::Words kWords{"TXTNUMEROPEDALT",
                                     kNumberDigits,
                                     "Número do Pedido :",
                                     "Pedido inexistente",
                                     "NÃO EXISTE PEDIDO COM O NÚMERO INFORMADO: ",
                                     "NÃO EXISTEM PEDIDOS DISPONÍVEIS PARA A FUNÇÃO SOLICITADA.",
                                     "O PEDIDO SELECIONADO FOI EXCLUÍDO POR OUTRO USUÁRIO."};

OrderGrid::OrderGrid(TcadARQUIVO table, const Legend& legend)
    : DocumentGrid(tableOfOrders(table), kWords, tablesOfOrderChanges) {
    addLegend(legend, SITUAxxx_QUALCOLOR);
    BTNNFCANCELA.setToolTip(" Efetua o Cancelamento de uma Nota Fiscal já emitida ");
    Table& orders = tableOfOrders(table);
    orders.first();
    showColumns({{"No. Pedido", "NUMEROPED", 90},
                 {"Cliente", "CODCLIPED", 120},
                 {"Total do Pedido", "VALCONTPED", 130},
                 noteNumberColumn("No.NFeM/RPS", orders, "NUMNFPED"),
                 noteNumberColumn("No. NFeS", orders, "NUMNFEPED"),
                 {"Emissão", "DATCONTPED", 100},
                 dueDateColumn(orders)});
    whenPressedOnChosen(BTNEXCLUI, [table] { return FATURPED_EXCLUSAO(table); });
    whenPressedOnChosen(BTNNFCANCELA, [table] { return FATURPED_CANCELAMENTO(table); });
    whenPressed(BTNCONSULTA, [table] {
        FATURPED_CONSULTA(table);
        return true;
    });
}

class TFRMFATURPEDMANUT : public OrderGrid {
  public:
    TFRMFATURPEDMANUT();

  private:
    OrderEntry m_entry;
    CONTROL(Button, BTNNOVO, "&Novo", "document-new");
    CONTROL(Button, BTNLIBERA, "Li&bera", "unlock");
    CONTROL(Button, BTNCCELETRONICA, "C.C.&e", "mail-message-new");
    CONTROL(Button, BTNINUTILIZACAO, "Inutiliza", "edit-clear");
    CONTROL(Button, BTNINFORMANFES, "NF&S-e", "dialog-ok-apply");
    CONTROL(TZNGETINTEGER, TXTNUMEROPEDDUPLICA, kNumberDigits);
    CONTROL(Button, BTNDUPLICA, "&Duplica", "edit-copy");
};

TFRMFATURPEDMANUT::TFRMFATURPEDMANUT()
    : OrderGrid(cadFATURPED, {{"S", "Já emitiu"}, {"C", "Cancelado"}, {"N", "Não emitiu"}}) {
    setWindowTitle("Manutenção do Cadastro de Pedidos de Vendas");
    body().row("No. do novo pedido :", TXTNUMEROPEDDUPLICA, BTNDUPLICA);
    actions(BTNNOVO, BTNALTERA, BTNEXCLUI, BTNCONSULTA, BTNLIBERA, BTNCCELETRONICA, BTNNFCANCELA,
            BTNINUTILIZACAO, BTNINFORMANFES);
    BTNLIBERA.setToolTip(" Libera um pedido que estava pendente de emissão ");
    BTNCCELETRONICA.setToolTip(" Geração de Carta de Correção Eletrônica para uma Nota já emitida ");
    BTNINUTILIZACAO.setToolTip(" Inutilizacao de um número de nota fiscal Não emitida ");
    BTNINFORMANFES.setToolTip(
        "Informa a nota que a Prefeitura emitiu, quando a resposta dela não chegou ou a nota foi feita fora do sistema");
    BTNDUPLICA.setToolTip(" Efetua a Duplicação do pedido selecionado ");
    TXTNUMEROPEDDUPLICA.setToolTip(" Informe o No. do NOVO pedido. Opcional ");

    whenPressed(BTNNOVO, [this] { return m_entry.FATURPED_INCALT(fmINCLUSAO); });
    whenPressedOnChosen(BTNALTERA, [this] { return m_entry.FATURPED_INCALT(fmALTERACAO); });
    whenPressedOnChosen(BTNLIBERA, FATURPED_LIBERACAO);
    whenPressedOnChosen(BTNCCELETRONICA, FATURPED_CARTACORRECAO);
    whenPressedOnChosen(BTNINUTILIZACAO, FATURPED_INUTILIZACAO);
    whenPressedOnChosen(BTNINFORMANFES, FATURPED_INFORMANFeS);
    whenPressedOnChosen(BTNDUPLICA, [this] {
        const bool isCopied = m_entry.FATURPED_DUPLICACAO(TXTNUMEROPEDDUPLICA.ASINTEGER());
        if (isCopied) TXTNUMEROPEDDUPLICA.clear();
        return isCopied;
    });
    whenEntered(TXTNUMEROPEDDUPLICA, BTNDUPLICA);
}

struct TFRMFATURHPEMANUT : OrderGrid {
    TFRMFATURHPEMANUT() : OrderGrid(cadFATURHPE, {{"S", "Já emititu"}, {"C", "Cancelado"}}) {
        setWindowTitle("Cadastro Histórico de Pedidos de Vendas");
        actions(BTNALTERA, BTNEXCLUI, BTNNFCANCELA, BTNCONSULTA);
        whenPressedOnChosen(BTNALTERA, FATURHPE_INCALT);
    }
};

template <class Grid>
void showGrid() {
    if (!USUACESSO(KFUNCAO_PEDIDOdeVENDAS)) return;
    const OpenTables tables(tablesOfOrderChanges());
    if (tables) Grid().exec();
}

}  // namespace

void FATURPED_MANUT() {
    REGISTRA("=1=>FATURPED_MANUT");
    showGrid<TFRMFATURPEDMANUT>();
}

void FATURHPE_MANUT() {
    REGISTRA("=1=>FATURHPE_MANUT");
    showGrid<TFRMFATURHPEMANUT>();
}
