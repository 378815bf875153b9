#include "order_forms/finding/order_grids.h"

#include <QApplication>

#include "framework/codes/suite_codes.h"
#include "framework/state/rights.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/ui/input_controls.h"
#include "framework/ui/messages.h"
#include "order_forms/events/note_events.h"
#include "order_forms/finding/order_actions.h"
#include "order_forms/finding/order_query.h"
#include "order_forms/typing/order_entry.h"
#include "orders/integration/cancellation.h"
#include "orders/order_tables.h"
#include "orders/record/order_store.h"
#include "platform/ui/form.h"
#include "platform/ui/table_grid.h"
#include "platform/ui/text_color.h"

namespace {

constexpr int kNumberDigits = 7;

// What the windows over the orders and over their history have in common.
class OrderGrid : public Form {
  protected:
    using Work = std::function<bool()>;  // true: it has written, and left the table where the user goes on
    using Legend = QList<std::pair<QString, QString>>;  // situations and their words

    OrderGrid(TcadARQUIVO table, const Legend& legend);

    void whenPressed(Button& button, Work work);
    // The same for work on the chosen order, which is not begun without one.
    void whenPressedOnOrder(Button& button, Work work);
    void whenEntered(QWidget& field, Button& button);

    CONTROL(TZNGETINTEGER, TXTNUMEROPEDALT, kNumberDigits);
    CONTROL(QLabel, LBLINEXISTENTE);
    CONTROL(TableGrid, DBGrid1, 20);
    CONTROL(Button, BTNALTERA, "&Altera", "document-edit");
    CONTROL(Button, BTNEXCLUI, "&Exclui", "edit-delete");
    CONTROL(Button, BTNCONSULTA, "&Consulta", "edit-find");
    CONTROL(Button, BTNNFCANCELA, "Cance&la", "dialog-cancel");

  private:
    void addLegend(const Legend& legend);
    void seekTypedNumber();
    void endSearch();
    bool hasChosenOrder();
    void run(const Work& work);

    Table& m_orders;
    quint32 m_lastSought = 0;  // the record on which typing a number has left the grid
};

OrderGrid::OrderGrid(TcadARQUIVO table, const Legend& legend) : Form(Close), m_orders(tableOfOrders(table)) {
    body().row("Número do Pedido :", TXTNUMEROPEDALT, LBLINEXISTENTE);
    body().add(DBGrid1);
    addLegend(legend);
    setTextColor(LBLINEXISTENTE, colors::Red);
    BTNNFCANCELA.setToolTip("Efetua o Cancelamento de uma Nota Fiscal já emitida");

    m_orders.first();
    DBGrid1.setColumns({{"No. Pedido", "NUMEROPED", 90},
                        {"Cliente", "CODCLIPED", 120},
                        {"Total do Pedido", "VALCONTPED", 130},
                        noteNumberColumn("No.NFeM/RPS", m_orders, "NUMNFPED"),
                        noteNumberColumn("No. NFeS", m_orders, "NUMNFEPED"),
                        {"Emissão", "DATCONTPED", 100},
                        dueDateColumn(m_orders)});
    DBGrid1.setTable(&m_orders);
    DBGrid1.setSearchEdit(TXTNUMEROPEDALT);

    connect(&TXTNUMEROPEDALT, &QLineEdit::textEdited, this, &OrderGrid::seekTypedNumber);
    connect(&DBGrid1, &TableGrid::chosen, &BTNALTERA, &QPushButton::click);
    // Who walks or clicks to another order has ended his search.
    connect(&DBGrid1, &TableGrid::currentChanged, this, [this] {
        if (m_orders.recordNumber() != m_lastSought) endSearch();
    });
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* to) {
        if (to == &DBGrid1) endSearch();
    });
    whenEntered(TXTNUMEROPEDALT, BTNALTERA);
    whenEntered(DBGrid1, BTNALTERA);
    whenPressedOnOrder(BTNEXCLUI, [table] { return FATURPED_EXCLUSAO(table); });
    whenPressedOnOrder(BTNNFCANCELA, [table] { return FATURPED_CANCELAMENTO(table); });
    whenPressed(BTNCONSULTA, [table] {
        FATURPED_CONSULTA(table);
        return true;
    });
}

void OrderGrid::addLegend(const Legend& legend) {
    QStringList entries;
    for (const auto& [situation, words] : legend)
        entries << QString("<font color='%1'>■ %2</font>").arg(SITUAxxx_QUALCOLOR(situation).name(), words);
    QLabel& label = adopt(*new QLabel(entries.join("&nbsp;&nbsp;&nbsp; ")), "LBLLEGENDA");
    label.setTextFormat(Qt::RichText);
    body().add(label);
}

void OrderGrid::whenPressed(Button& button, Work work) {
    connect(&button, &QPushButton::clicked, this, [this, work = std::move(work)] { run(work); });
}

void OrderGrid::whenPressedOnOrder(Button& button, Work work) {
    connect(&button, &QPushButton::clicked, this, [this, work = std::move(work)] {
        if (hasChosenOrder()) run(work);
    });
}

void OrderGrid::whenEntered(QWidget& field, Button& button) {
    for (const int enter : {Qt::Key_Return, Qt::Key_Enter})
        onKey(field, enter, [&button] { button.click(); });
}

void OrderGrid::seekTypedNumber() {
    const int number = TXTNUMEROPEDALT.ASINTEGER();
    const bool isMissing = number != 0 && !seekOrder(m_orders, number);
    LBLINEXISTENTE.setText(isMissing ? "Pedido inexistente" : "");
    m_lastSought = m_orders.recordNumber();
}

void OrderGrid::endSearch() {
    TXTNUMEROPEDALT.clear();
    LBLINEXISTENTE.clear();
}

bool OrderGrid::hasChosenOrder() {
    // On the way to a number that no order has, the grid has stopped at one that only begins like it.
    if (!LBLINEXISTENTE.text().isEmpty()) {
        APRESENTA_KMENS("NÃO EXISTE PEDIDO COM O NÚMERO INFORMADO: " + TXTNUMEROPEDALT.text().trimmed());
        TXTNUMEROPEDALT.setFocus();
        TXTNUMEROPEDALT.selectAll();
        return false;
    }
    if (VERIFICAseARQUIVOestaVAZIO(m_orders, "NÃO EXISTEM PEDIDOS DISPONÍVEIS PARA A FUNÇÃO SOLICITADA."))
        return false;
    if (!m_orders.atEnd() && !m_orders.isDeleted()) return true;
    APRESENTA_KMENS("O PEDIDO SELECIONADO FOI EXCLUÍDO POR OUTRO USUÁRIO.");
    DBGrid1.reload();
    return false;
}

void OrderGrid::run(const Work& work) {
    endSearch();
    const quint32 chosen = m_orders.recordNumber();
    if (!work()) m_orders.goTo(chosen);  // checks may have looked at other orders
    DBGrid1.reload();
    DBGrid1.setFocus();
}

class TFRMFATURPEDMANUT : public OrderGrid {
  public:
    TFRMFATURPEDMANUT();

  private:
    OrderEntry m_entry;
    CONTROL(Button, BTNNOVO, "&Novo", "document-new");
    CONTROL(Button, BTNLIBERA, "Li&bera", "unlock");
    CONTROL(Button, BTNCCELETRONICA, "C.C.e", "mail-message-new");
    CONTROL(Button, BTNINUTILIZACAO, "Inutiliza", "edit-clear");
    CONTROL(TZNGETINTEGER, TXTNUMEROPEDDUPLICA, kNumberDigits);
    CONTROL(Button, BTNDUPLICA, "&Duplica", "edit-copy");
};

TFRMFATURPEDMANUT::TFRMFATURPEDMANUT()
    : OrderGrid(cadFATURPED, {{"S", "Já emitiu"}, {"C", "Cancelado"}, {"N", "Não emitiu"}}) {
    setWindowTitle("Manutenção do Cadastro de Pedidos de Vendas");
    body().row("No. do novo pedido :", TXTNUMEROPEDDUPLICA, BTNDUPLICA);
    actions(BTNNOVO, BTNALTERA, BTNEXCLUI, BTNCONSULTA, BTNLIBERA, BTNCCELETRONICA, BTNNFCANCELA,
            BTNINUTILIZACAO);
    BTNLIBERA.setToolTip("Libera um pedido que estava pendente de emissão");
    BTNCCELETRONICA.setToolTip("Geração de Carta de Correção Eletrônica para uma Nota já emitida");
    BTNINUTILIZACAO.setToolTip("Inutilizacao de um número de nota fiscal Não emitida");
    BTNDUPLICA.setToolTip("Efetua a Duplicação do pedido selecionado");
    TXTNUMEROPEDDUPLICA.setToolTip("Informe o No. do NOVO pedido. Opcional");

    whenPressed(BTNNOVO, [this] { return m_entry.FATURPED_INCALT(fmINCLUSAO); });
    whenPressedOnOrder(BTNALTERA, [this] { return m_entry.FATURPED_INCALT(fmALTERACAO); });
    whenPressedOnOrder(BTNLIBERA, FATURPED_LIBERACAO);
    whenPressedOnOrder(BTNCCELETRONICA, FATURPED_CARTACORRECAO);
    whenPressedOnOrder(BTNINUTILIZACAO, FATURPED_INUTILIZACAO);
    whenPressedOnOrder(BTNDUPLICA, [this] {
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
        whenPressedOnOrder(BTNALTERA, FATURHPE_INCALT);
    }
};

template <class Grid>
void showGrid() {
    if (!USUACESSO(KFUNCAO_PEDIDOdeVENDAS)) return;
    const OpenTables tables(PEDIDOdeVENDAS_ARQUIVOS());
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
