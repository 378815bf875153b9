// The form for the prices of a product in the price tables.
#include <algorithm>

#include "framework/state/trace.h"
#include "framework/text/numbers.h"
#include "framework/ui/input_controls.h"
#include "framework/ui/messages.h"
#include "platform/ui/discard_question.h"
#include "platform/ui/form.h"
#include "platform/ui/line_grid.h"
#include "products/catalogue/product_record.h"
#include "products/product_forms/product_forms.h"

namespace {

// The user either chooses a table, or types the values of the chosen one.
class TFRMESTOQMPRINCALT : public Form {
  public:
    explicit TFRMESTOQMPRINCALT(TmanESTOQMAT& product);
    void reject() override;

  private:
    void layOut();
    void setEditing(bool isEditing);
    void search(const QString& begun);
    TKTBMATPRECOS typedRow() const;
    void takeRow();

    PriceRows& m_rows;
    std::optional<double> m_proposedNet;  // follows the gross weight until another one is typed

    CONTROL(QLabel, LBLPRODUTO);
    CONTROL(QLabel, LBLUNIVALMAT);
    CONTROL(QLabel, LBLTABELA);
    CONTROL(LineEdit, TXTCODPREALT, 15);
    CONTROL(LineGrid, DBGPRECOS, 6);
    CONTROL(TZNGETFLOAT, TXTPREVENMPR, 15, 4);
    CONTROL(TZNGETFLOAT, TXTPREMOEMPR, 15, 4);
    CONTROL(TZNGETFLOAT, TXTPESBRUMPR, 6, 5);
    CONTROL(TZNGETFLOAT, TXTPESLIQMPR, 6, 5);
    CONTROL(Button, BTNESCOLHA, "&Escolha", "document-edit");
    CONTROL(Button, BTNMATOK, "&OK", "dialog-ok");
    CONTROL(Button, BTNMATCANCELA, "&Cancela", "dialog-cancel");
};

TFRMESTOQMPRINCALT::TFRMESTOQMPRINCALT(TmanESTOQMAT& product) : Form(Close), m_rows(product.KTBMATPRECOS) {
    setWindowTitle("Informação dos Preços para o Produto selecionado");
    LBLPRODUTO.setText(product.campCODIGOMAT + "-" + product.campNOMEMAT);
    LBLUNIVALMAT.setText("Unidade de Valor: " +
                         ESTOQMAT_TRUNIVALMAT(unidCODIGOtoTEXTO, product.campUNIVALMAT).toString());
    layOut();
    DBGPRECOS.setColumns(
        {{"Código", 130, [this](int line) { return GridCell{m_rows[line].PRE_CODPREMPR}; }},
         {"Descrição do Preço", 320, [this](int line) { return GridCell{m_rows[line].PRE_DESCRPRE}; }},
         {"Preço", 120,
          [this](int line) { return GridCell{TRANSF(m_rows[line].price(), "@T 999,999,999.9999")}; },
          Qt::AlignRight}});
    DBGPRECOS.showLines(m_rows.size());

    const auto choose = [this] { setEditing(true); };
    connect(&BTNESCOLHA, &QPushButton::clicked, this, choose);
    connect(&DBGPRECOS, &LineGrid::itemActivated, this, choose);
    for (const int enter : {Qt::Key_Return, Qt::Key_Enter}) onKey(TXTCODPREALT, enter, choose);
    connect(&BTNMATOK, &QPushButton::clicked, this, &TFRMESTOQMPRINCALT::takeRow);
    connect(&BTNMATCANCELA, &QPushButton::clicked, this, [this] { setEditing(false); });
    connect(&TXTCODPREALT, &QLineEdit::textEdited, this, &TFRMESTOQMPRINCALT::search);
    whenLeft(TXTPESBRUMPR, [this] {
        const double net = TXTPESLIQMPR.ASFLOAT();
        if (net != 0 && net != m_proposedNet) return;
        m_proposedNet = TXTPESBRUMPR.ASFLOAT();
        TXTPESLIQMPR.SetASFLOAT(*m_proposedNet);
    });
    setEditing(false);
}

void TFRMESTOQMPRINCALT::layOut() {
    Panel page = body();
    page.row("Produto", LBLPRODUTO);
    page.row("", LBLUNIVALMAT);
    page.row("Código", TXTCODPREALT, BTNESCOLHA);
    page.add(DBGPRECOS);
    page.row("Tabela", LBLTABELA);
    auto [prices, weights] = page.columns<2>();
    prices = prices.group("Preço de Venda");
    prices.row("Valor em R$", TXTPREVENMPR);
    prices.row("Valor em Moeda", TXTPREMOEMPR);
    weights = weights.group("Peso por unidade (Em Kg)");
    weights.row("Bruto", TXTPESBRUMPR);
    weights.row("Líquido", TXTPESLIQMPR);
    actions(BTNMATOK, BTNMATCANCELA);
}

// Esc gives up the row that is being typed before it closes the form.
void TFRMESTOQMPRINCALT::reject() {
    if (!BTNMATOK.isEnabled()) return Form::reject();
    if (typedRow() == m_rows[DBGPRECOS.currentRow()] || mayDiscardTyping()) setEditing(false);
}

void TFRMESTOQMPRINCALT::setEditing(bool isEditing) {
    const TKTBMATPRECOS row = isEditing ? m_rows[DBGPRECOS.currentRow()] : TKTBMATPRECOS();
    using Controls = std::initializer_list<QWidget*>;
    for (QWidget* typed :
         Controls{&TXTPREVENMPR, &TXTPREMOEMPR, &TXTPESBRUMPR, &TXTPESLIQMPR, &BTNMATOK, &BTNMATCANCELA})
        typed->setEnabled(isEditing);
    for (QWidget* choosing : Controls{&TXTCODPREALT, &DBGPRECOS, &BTNESCOLHA, &BTNCANCELA})
        choosing->setEnabled(!isEditing);
    TXTPREVENMPR.SetASFLOAT(row.PRE_PREVENMPR);
    TXTPREMOEMPR.SetASFLOAT(row.PRE_PREMOEMPR);
    TXTPESBRUMPR.SetASFLOAT(row.PRE_PESBRUMPR);
    TXTPESLIQMPR.SetASFLOAT(row.PRE_PESLIQMPR);
    m_proposedNet.reset();
    LBLTABELA.setText(isEditing ? row.PRE_CODPREMPR + " - " + row.PRE_DESCRPRE : QString());
    TXTCODPREALT.clear();
    showField(isEditing ? static_cast<QWidget&>(TXTPREVENMPR) : DBGPRECOS);
}

void TFRMESTOQMPRINCALT::search(const QString& begun) {
    const auto row = std::ranges::find_if(m_rows, [&](const TKTBMATPRECOS& candidate) {
        return candidate.PRE_CODPREMPR.startsWith(begun, Qt::CaseInsensitive);
    });
    if (!begun.isEmpty() && row != m_rows.end()) DBGPRECOS.setCurrentCell(int(row - m_rows.begin()), 0);
}

TKTBMATPRECOS TFRMESTOQMPRINCALT::typedRow() const {
    TKTBMATPRECOS typed = m_rows[DBGPRECOS.currentRow()];
    typed.PRE_PREVENMPR = TXTPREVENMPR.ASFLOAT();
    typed.PRE_PREMOEMPR = TXTPREMOEMPR.ASFLOAT();
    typed.PRE_PESBRUMPR = TXTPESBRUMPR.ASFLOAT();
    typed.PRE_PESLIQMPR = TXTPESLIQMPR.ASFLOAT();
    return typed;
}

void TFRMESTOQMPRINCALT::takeRow() {
    BTNMATOK.setFocus();
    TKTBMATPRECOS& row = m_rows[DBGPRECOS.currentRow()];
    const TKTBMATPRECOS typed = typedRow();
    if (!APRESENTA_KMENS(faultOfPrices(typed.PRE_PREVENMPR, typed.PRE_PREMOEMPR)))
        return showField(TXTPREVENMPR);
    if (!APRESENTA_KMENS(faultOfWeights(typed.PRE_PESBRUMPR, typed.PRE_PESLIQMPR)))
        return showField(TXTPESLIQMPR);
    if (typed != row) {
        row = typed;
        row.PRE_FLAGALT = fmALTERACAO;
        DBGPRECOS.showLines(m_rows.size());
    }
    setEditing(false);
}

}  // namespace

void PROCESSA_DIGITACAO_PRECOS(TmanESTOQMAT& product) {
    REGISTRA("PROCESSA_DIGITACAO_PRECOS");
    if (product.KTBMATPRECOS.isEmpty()) product.KTBMATPRECOS = ESTOQMPR_LEITEM(product.campCODIGOMAT);
    if (product.KTBMATPRECOS.isEmpty())
        APRESENTA_KMENS(
            "TABELA DE PREÇOS DE VENDAS AINDA NÃO FOI DEFINIDA.\r\nNÃO É POSSÍVEL INFORMAR PREÇOS PARA O PRODUTO.");
    else
        TFRMESTOQMPRINCALT(product).exec();
}
