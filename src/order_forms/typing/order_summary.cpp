#include "order_forms/typing/order_summary.h"

#include <QGridLayout>
#include <QHeaderView>
#include <QLabel>

#include "framework/text/numbers.h"
#include "orders/saving/order_save.h"
#include "platform/ui/style.h"

namespace {

using Order = TmanFATURPED;
using Line = TTKTBPEMSERePRO;

struct Total {
    const char *name, *caption;
    double (*of)(const Order&);
};
// The last one is what the customer pays.
const QList<Total> kProductTotals = {
    {"LBLVALMATPED", "Produtos", [](const Order& order) { return order.valueOfGoods(); }},
    {"LBLVALDESCPED", "Descontos", [](const Order& order) { return order.campVALDESCPED; }},
    {"LBLDESPACEPED", "Despesas", [](const Order& order) { return order.campDESPACEPED; }},
    {"LBLVALICMPED", "ICMS", [](const Order& order) { return order.campVALICMPED; }},
    {"LBLVALSTRPED", "ICMS S.T.", [](const Order& order) { return order.campVALSTRPED; }},
    {"LBLVALIPIPED", "IPI", [](const Order& order) { return order.VALIPIPED; }},
    {"LBLVALCONTPED", "Total do Pedido", [](const Order& order) { return order.campVALCONTPED; }},
};
const QList<Total> kServiceTotals = {
    {"LBLVALSERPED", "Serviços", [](const Order& order) { return order.campVALSERPED; }},
    {"LBLVRETISSPED", "ISS retido", [](const Order& order) { return order.VRETISSPED; }},
    {"LBLVRETIRFPED", "IRRF", [](const Order& order) { return order.VRETIRFPED; }},
    {"LBLVRETINSPED", "INSS", [](const Order& order) { return order.VRETINSPED; }},
    {"LBLVRETPCCPED", "Pis/Cofins/Csll",
     [](const Order& order) { return order.VRETPISPED + order.VRETFINPED + order.VRETCSOPED; }},
    {"LBLVALLIQPED", "Valor Líquido", [](const Order& order) { return order.campVALLIQPED; }},
};

const QList<Total>& totalsOf(ItemKind kind) {
    return kind == ItemKind::Products ? kProductTotals : kServiceTotals;
}

constexpr const char* kMoney = "@T 999,999,999.99";
const QString kDescription = "Descrição";

}  // namespace

OrderSummary::OrderSummary(ItemKind kind, int shownLines)
    : grid(*new LineGrid(shownLines)), m_kind(kind), m_count(*new QLabel) {
    const QString subject = kind == ItemKind::Products ? "PRODUTOS" : "SERVICOS";
    grid.setObjectName("LBX" + subject);
    m_count.setObjectName("LBL" + subject);
    const QList<LineColumn> shown = columns();
    grid.setColumns(shown);
    grid.horizontalHeader()->setStretchLastSection(false);
    for (int i = 0; i < shown.size(); ++i)
        if (shown[i].title == kDescription)
            grid.horizontalHeader()->setSectionResizeMode(i, QHeaderView::Stretch);
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Expanding);

    auto* layout = new QGridLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setVerticalSpacing(2);
    layout->setHorizontalSpacing(16);
    layout->addWidget(&grid, 0, 0, 1, int(totalsOf(kind).size()) + 1);
    layout->addWidget(&m_count, 1, 0, 2, 1, Qt::AlignTop);
    layout->setColumnStretch(0, 1);
    for (const Total& total : totalsOf(kind)) {
        QLabel* value = m_totals.emplace_back(new QLabel);
        value->setObjectName(total.name);
        value->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
        value->setMinimumWidth(fontMetrics().horizontalAdvance("999.999.999,99"));
        layout->addWidget(new QLabel(total.caption), 1, int(m_totals.size()), Qt::AlignRight);
        layout->addWidget(value, 2, int(m_totals.size()));
    }
    QFont large = font();
    large.setBold(true);
    large.setPointSizeF(large.pointSizeF() * 1.3);
    m_totals.last()->setFont(large);
    m_totals.last()->setMinimumWidth(QFontMetrics(large).horizontalAdvance("999.999.999,99"));
}

const TKTBPEMSERePRO& OrderSummary::lines() const {
    return m_kind == ItemKind::Products ? m_computed.KTBPEDPRODUTOS : m_computed.KTBPEDSERVICOS;
}

QList<LineColumn> OrderSummary::columns() const {
    const auto text = [this](QString Line::*field) {
        return [this, field](int row) { return GridCell{lines()[row].*field}; };
    };
    const auto amount = [this](const char* title, double Line::*field, const char* picture) {
        const auto cell = [this, field, picture](int row) {
            return GridCell{lines()[row].isLive() ? TRANSF(lines()[row].*field, picture) : QString()};
        };
        return LineColumn{title, 110, cell, Qt::AlignRight};
    };
    const LineColumn description{kDescription, 260, [this](int row) {
                                     const Line& line = lines()[row];
                                     return line.isLive() ? GridCell{line.PEM_TBDESCRMATSER.value(0)}
                                                          : GridCell{"   * Excluído *", colors::Red};
                                 }};
    const LineColumn quantity = amount("Quantidade", &Line::PEM_QTDITEPEM, "@T 9,999,999.9999");
    const LineColumn total = amount("Total (R$)", &Line::PEM_VALITEPEM, kMoney);
    if (m_kind == ItemKind::Services)
        return {{"Item", 50,
                 [this](int row) { return GridCell{PREPARA_NUMEROdoITEM(lines()[row].PEM_CODMATPEM)}; }},
                description,
                quantity,
                amount("Unitário (R$)", &Line::PEM_CUSUNIPEM, "@T 99,999,999.999999"),
                total};
    return {{"Produto", 130, text(&Line::PEM_CODMATPEM)},
            description,
            {"Dep.", 45, text(&Line::PEM_CODTDEPEM)},
            {"CFOP", 100, text(&Line::PEM_CODFISPEM)},
            quantity,
            amount("Unitário (R$)", &Line::PEM_CUSUNIPEM, "@T 99,999,999.9999"),
            total};
}

void OrderSummary::showOrder(const TmanFATURPED& order) {
    m_computed = withTotals(order);
    grid.showLines(lines().size());
    m_count.setText(QString("Já informados: %1").arg(lines().size()));
    for (int i = 0; i < m_totals.size(); ++i)
        m_totals[i]->setText(TRANSF(totalsOf(m_kind)[i].of(m_computed), kMoney));
}
