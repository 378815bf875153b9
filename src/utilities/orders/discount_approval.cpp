#include <map>

#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/input_controls.h"
#include "framework/ui/progress.h"
#include "framework/ui/typed_search.h"
#include "order_forms/finding/order_query.h"
#include "order_forms/quotes/quote_query.h"
#include "orders/record/order.h"
#include "platform/ui/form.h"
#include "platform/ui/table_grid.h"
#include "utilities/orders/order_tools.h"

namespace {

// Orders or quotes: their columns, and what the user is told of them.
struct Approvable {
    Table& table;
    const char *tagOfAll, *tagOfBlocked;
    const char *number, *customer, *day, *terms, *total, *discountCode, *approvalDay;
    const char* currency = nullptr;  // without one all totals are in reais
    void (*query)();
    QString caption, nothingBlocked;
    QStringList titles;  // of number, day and total
    const char *numberLabel, *numberName;
    QString hintOfOne, buttonOfAll, hintOfAll;
    QString questionOfOne, titleOfOne;  // number, terms, total and customer
    QString questionOfAll, progress;
    QString summary;  // read and approved
};

const Approvable kOrders{
    .table = DMFATURA.TBFATURPED,
    .tagOfAll = "FATURPED",
    .tagOfBlocked = "FATURPED7",
    .number = "NUMEROPED",
    .customer = "CODCLIPED",
    .day = "DATAPED",
    .terms = "CODTCPPED",
    .total = "VALCONTPED",
    .discountCode = "CODDESPED",
    .approvalDay = "DATLIMPED",
    .query = [] { FATURPED_CONSULTA(cadFATURPED); },
    .caption = "Aprovação de Pedidos de Vendas fora do limite",
    .nothingBlocked = "NÃO EXISTEM PEDIDOS DISPONÍVEIS PARA APROVAÇÃO.",
    .titles = {"No.Pedido", "Data Pedido", "Total Pedido"},
    .numberLabel = "No. do Pedido :",
    .numberName = "TXTNUMEROPEDALT",
    .hintOfOne = " Aprovação do pedido selecionado  ",
    .buttonOfAll = "Aprovação de &todos",
    .hintOfAll = " Aprovação geral de todos os pedidos pendentes ",
    .questionOfOne = "No. do Pedido: %1\r\nCondição pagto: %2\r\nValor do Pedido: %3\r\nCódigo Cliente: %4",
    .titleOfOne = "N_Confirma Aprovação do Pedido de Venda selecionado ?",
    .questionOfAll =
        "Confirma Aprovação de todos os Pedidos que estão com descontos FORA dos limites estabelecidos ?",
    .progress = "Aguarde. Aprovando Pedidos no Cadastro de Pedidos de Vendas...",
    .summary = "Total de Pedidos Pesquisados: %1\r\nTotal de Pedidos Aprovados: %2"};

const Approvable kQuotes{
    .table = DMFATURA.TBFATURCTV,
    .tagOfAll = "FATURCTV",
    .tagOfBlocked = "FATURCTV2",
    .number = "NUMCOTCTV",
    .customer = "CODCLICTV",
    .day = "DATSOLCTV",
    .terms = "CODTCPCTV",
    .total = "TOTALCTV",
    .discountCode = "CODDESCTV",
    .approvalDay = "DATLIMCTV",
    .currency = "CODMOECTV",
    .query = [] { FATURCTV_CONSULTA(cadFATURCTV); },
    .caption = "Aprovação de Cotações de Vendas",
    .nothingBlocked = "NÃO EXISTEM COTAÇÕES DISPONÍVEIS PARA APROVAÇÃO.",
    .titles = {"No.Cotação", "Data Cotação", "Total cotação"},
    .numberLabel = "No. da Cotação de Venda :",
    .numberName = "TXTNUMCOTCTVALT",
    .hintOfOne = " Aprovação da cotação de venda selecionada ",
    .buttonOfAll = "Aprovação de &todas",
    .hintOfAll = " Aprovação geral de todas as cotações pendentes ",
    .questionOfOne = "No. da Cotação: %1\r\nCondição pagto: %2\r\nValor Cotação: %3\r\nCódigo Cliente: %4",
    .titleOfOne = "N_Confirma Aprovação da Cotação selecionada ?",
    .questionOfAll =
        "Confirma Aprovação de todas as Cotações de vendas que estão com descontos FORA dos limites estabelecidos ?",
    .progress = "Aguarde. Aprovando cotações no Cadastro de Cotações de Vendas...",
    .summary = "Total de Cotações Pesquisadas: %1\r\nTotal de Cotações Aprovadas: %2"};

bool isBlocked(const Approvable& kind) {
    return kind.table.text(kind.discountCode) == "F";
}

// What the user is asked of the current document.
QString questionOf(const Approvable& kind) {
    const Table& document = kind.table;
    return kind.questionOfOne.arg(QString::number(document.integer(kind.number)), document.text(kind.terms),
                                  moneyInColumn(document.number(kind.total)), document.text(kind.customer));
}

bool refuseChanged(int number) {
    return APRESENTA_KMENS("DOCUMENTO ALTERADO POR OUTRO USUÁRIO. A APROVAÇÃO NÃO FOI EFETUADA: " +
                           QString::number(number));
}

// The current document, unless another station has freed it or has changed what the user agreed to.
bool ATUALIZA_COM_APROVACAO(const Approvable& kind, const QString& agreed) {
    REGISTRA("ATUALIZA_COM_APROVACAO");
    Table& document = kind.table;
    if (!LOCK_REG(document)) return false;
    if (!isBlocked(kind) || questionOf(kind) != agreed) {
        document.cancel();
        return refuseChanged(document.integer(kind.number));
    }
    document.set(kind.discountCode, "A");
    document.set(kind.approvalDay, znGERAL.DATADIA);
    document.set("QUEMDES", znGERAL.CODIGOUSU);
    document.post();
    return true;
}

class TFRMAPROVACAO : public Form {
  public:
    explicit TFRMAPROVACAO(const Approvable& kind) : Form(Close), m_kind(kind) {
        setWindowTitle(kind.caption);
        body().add(DBGBLOQUEADOS);
        body().row(kind.numberLabel, TXTNUMERO);
        actions(BTNINDIVIDUAL, BTNAPROVAGERAL, BTNCONSULTA);
        letEscapeClose();
        BTNINDIVIDUAL.setToolTip(kind.hintOfOne);
        BTNAPROVAGERAL.setToolTip(kind.hintOfAll);
        DBGBLOQUEADOS.setColumns({{kind.titles[0], kind.number, 100},
                                  {"Cliente", kind.customer, 115},
                                  {kind.titles[1], kind.day, 112},
                                  {kind.titles[2], kind.total, 130, [this](GridCell& cell) {
                                       cell.text = moneyInColumn(documents.number(m_kind.total)).trimmed();
                                   }}});
        DBGBLOQUEADOS.setTable(&documents);
        connect(&TXTNUMERO, &QLineEdit::textChanged, this, [this] {
            if (TXTNUMERO.ASINTEGER() > 0) m_search.setFound(documents.seek(TXTNUMERO.ASINTEGER()));
        });
        connect(&DBGBLOQUEADOS, &TableGrid::chosen, this, [this] { APROVACAO_INDIVIDUAL(); });
        connect(&BTNINDIVIDUAL, &QPushButton::clicked, this, [this] { APROVACAO_INDIVIDUAL(); });
        connect(&BTNAPROVAGERAL, &QPushButton::clicked, this, [this] { approveAll(); });
        connect(&BTNCONSULTA, &QPushButton::clicked, this, [this] { query(); });
    }

  private:
    void APROVACAO_INDIVIDUAL() {
        REGISTRA("APROVACAO_INDIVIDUAL");
        if (!m_search.acceptsRecord()) return;
        TXTNUMERO.SetASINTEGER(0);
        const int number = documents.integer(m_kind.number);
        if (!isBlocked(m_kind)) {  // any more; the next one was not meant
            documents.first() ? refuseChanged(number) : APRESENTA_KMENS(m_kind.nothingBlocked);
            return DBGBLOQUEADOS.reload();
        }
        const QString question = questionOf(m_kind);
        if (!SIM_NAO(question, m_kind.titleOfOne)) return;
        // The grid moves on by itself when another station has approved the document meanwhile.
        if (seekByKey(documents, {number}) && ATUALIZA_COM_APROVACAO(m_kind, question) && !documents.next())
            documents.last();
        DBGBLOQUEADOS.reload();
    }

    void approveAll() {
        if (!SIM_NAO(m_kind.questionOfAll, "N_Confirma Aprovação geral ? ")) return;
        DBGBLOQUEADOS.setTable(nullptr);
        const int read = int(cursorByKey(documents)->count());
        int approved = 0;
        std::map<QString, double> sums{{QString(), 0}};  // by currency
        TznBARRA bar;
        bar.INICIALIZA(int(documents.count()), m_kind.progress);
        for (bool found = documents.first(); found; found = documents.next()) {
            bar.SO_CONTA();
            const double total = documents.number(m_kind.total);
            const QString currency = m_kind.currency ? documents.text(m_kind.currency) : QString();
            if (!isBlocked(m_kind) || !ATUALIZA_COM_APROVACAO(m_kind, questionOf(m_kind))) continue;
            ++approved;
            sums[currency] += total;
        }
        bar.ENCERRA();
        QString text = m_kind.summary.arg(TRANSF(read, "@E 9999,999"), TRANSF(approved, "@E 9999,999"));
        for (const auto& [currency, sum] : sums)
            text += "\r\nValor total aprovado" + (currency.isEmpty() ? "" : " em " + currency) + ": " +
                    moneyInColumn(sum);
        TznOBRVCL::MENSAGEM(text, somSUCESSO, "Aprovação Geral concluída.");
        accept();
    }

    // The query shows all documents; the grid must not follow it there.
    void query() {
        DBGBLOQUEADOS.setTable(nullptr);
        {
            const Position position(documents);
            documents.setTag(m_kind.tagOfAll);
            m_kind.query();
        }
        DBGBLOQUEADOS.setTable(&documents);
    }

    const Approvable& m_kind;
    Table& documents = m_kind.table;
    CONTROL(TableGrid, DBGBLOQUEADOS, 12);
    TZNGETINTEGER& TXTNUMERO = adopt(*new TZNGETINTEGER(7), m_kind.numberName);
    TypedSearch m_search{documents, TXTNUMERO, "DOCUMENTO NÃO DEPENDE DE APROVAÇÃO: "};
    CONTROL(Button, BTNINDIVIDUAL, "&Aprovação Individual", "dialog-ok-apply");
    CONTROL(Button, BTNAPROVAGERAL, m_kind.buttonOfAll);
    CONTROL(Button, BTNCONSULTA, "&Consulta", "edit-find");
};

void approve(const Approvable& kind) {
    if (!USUACESSO(131)) return;
    const OpenTables tables(kind.table);
    if (!tables) return;
    const Position position(kind.table);
    kind.table.setTag(kind.tagOfBlocked);
    if (kind.table.first())
        TFRMAPROVACAO(kind).exec();
    else
        APRESENTA_KMENS(kind.nothingBlocked);
}

}  // namespace

void FATURPED_APROVACAO() {
    REGISTRA("=1=>FATURPED_APROVACAO");
    approve(kOrders);
}

void FATURCTV_APROVACAO() {
    REGISTRA("=1=>FATURCTV_APROVACAO");
    approve(kQuotes);
}
