// The windows of the compositions: the products, the components of one of them, and the query.
#include "framework/codes/code_tables.h"
#include "framework/state/rights.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/text/texts.h"
#include "framework/ui/messages.h"
#include "products/catalogue/products.h"
#include "products/stock/compositions.h"
#include "products/stock/windows/stock_form.h"

namespace {

constexpr int kRight = 126;
Table& products = DMESTOQUE.TBESTOQmat;
Table& rows = DMESTOQUE.TBESTOQexp;

bool hasComponents() {
    return ABREFLAG(flg01TEMCOMPMAT) == "S";
}

QString faultOfComponent(const QString& product, const TKTBCOMPONENTES& row) {
    const QString& component = row.EXP_CODCOMPEXP;
    if (TznOBRVCL::ISSTREMPTY(component)) return "CÓDIGO DO COMPONENTE NÃO FOI INFORMADO.";
    if (component == product) return "CÓDIGO DO PRODUTO NÃO PODE SER IGUAL AO DO COMPONENTE.";
    if (ESTOQEXP.seek({component, product}))
        return "PRODUTO " + component + " FAZ PARTE DA COMPOSIÇÃO DO PRODUTO " + product + ".";
    if (row.EXP_QTDCOMPEXP <= 0) return "QUANTIDADE DO COMPONENTE NÃO FOI INFORMADA.";
    if (!ESTOQEXP.seek({product, component}) &&
        ESTOQEXP_LEITEM(product, msgSEM_MENSAGEM).size() == KMAXIMOdeCOMPONENTES)
        return tooManyComponents(product);
    return {};
}

// Of the current product. OK records a component and stays open for the next one.
class TFRMESTOQEXPINCALT : public StockForm {
  public:
    TFRMESTOQEXPINCALT();
    void reject() override;

  private:
    bool confirm() override;
    QString component() const { return withoutTrailingBlanks(TXTCOMPMAT.text()); }
    void refresh();
    bool showQuantity();
    void remove();

    const QString m_product = products.text("CODIGOMAT");
    QList<TKTBCOMPONENTES> m_components;

    CONTROL(TZNRADIOGROUP, RADSITCOMPMAT, QString(), {"Ativa", "Inativa"}, RadioGroup::Across);
    CONTROL(ListBox, LBXCOMPONENTES, 50, 10);
    CONTROL(LineEdit, TXTCOMPMAT, 14);
    CONTROL(QLabel, LBLCOMPMAT);
    CONTROL(TZNGETFLOAT, TXTQTDECOMP, 5, 3);
    CONTROL(Button, BTNEXCLUI, "&Exclusão de Componente", "edit-delete");
};

TFRMESTOQEXPINCALT::TFRMESTOQEXPINCALT() : StockForm("Manutenção do Arquivo de Composição") {
    const QString description = products.text("DESCRMAT");
    Panel product = body().group("Produto acabado");
    product.row("Produto", shown("LBLCODIGOMAT", m_product), shown("LBLNOMEMAT", products.text("NOMEMAT")));
    product.row("Descrição", shown("LBLDESCRMAT1", description.left(40)));
    if (description.size() > 40) product.row("", shown("LBLDESCRMAT2", description.mid(40)));
    product.row("Situação",
                shown("LBLSITUATIMAT",
                      TznADM::ADM_TRSITUATIxxx(trgerCODIGOtoTEXTO, products.text("SITUATIMAT")).toString()));
    product.row("Situação da Composição", RADSITCOMPMAT);
    RADSITCOMPMAT.setIndex(ESTOQMAT_TRSITCOMPMAT(trgerCODIGOtoNUMERICO, ABREFLAG(flg15SITCOMPMAT)).toInt());
    Panel components = body().group("Componentes");
    components.row("Componente", TXTCOMPMAT, LBLCOMPMAT);
    components.row("Quantidade", TXTQTDECOMP);
    components.add(LBXCOMPONENTES);
    Panel::alignFields({product, components});
    actions(BTNEXCLUI);
    BTNCANCELA.setText("&Saida");
    setMandatory(TXTCOMPMAT);
    setMandatory(TXTQTDECOMP);

    takesCodesOf(ESTOQMAT, TXTCOMPMAT, &LBLCOMPMAT, [this] { return showQuantity(); });
    lookUp(TXTCOMPMAT, [this] { ESTOQMAT_MANUT(&TXTCOMPMAT); });
    connect(&LBXCOMPONENTES, &QListWidget::itemActivated, this, [this](QListWidgetItem* line) {
        TXTCOMPMAT.setText(m_components[LBXCOMPONENTES.row(line)].EXP_CODCOMPEXP);
        showField(TXTCOMPMAT);
    });
    whenPressed(BTNEXCLUI, [this] { remove(); });
    refresh();
}

void TFRMESTOQEXPINCALT::refresh() {
    m_components = ESTOQEXP_LEITEM(m_product);
    QStringList lines;
    for (const auto& [code, quantity] : m_components)
        lines << SIS_LEFTF(ESTOQMAT.PESQNOME(code), 39) + " " + TRANSF(quantity, "@E 99999.999");
    LBXCOMPONENTES.setLines(lines);
    LBXCOMPONENTES.setCurrentRow(0);
    TXTCOMPMAT.clear();
    LBLCOMPMAT.clear();
    TXTQTDECOMP.SetASFLOAT(0);
    showField(TXTCOMPMAT);
}

bool TFRMESTOQEXPINCALT::showQuantity() {
    if (!component().isEmpty())
        TXTQTDECOMP.SetASFLOAT(ESTOQEXP.seek({m_product, component()}) ? rows.number("QTDECOMP") : 0);
    return true;
}

bool TFRMESTOQEXPINCALT::confirm() {
    const TKTBCOMPONENTES row{component(), TXTQTDECOMP.ASFLOAT()};
    if (passes(faultOfComponent(m_product, row), TXTCOMPMAT) && ESTOQEXP_ATUALIZA_MANUT(m_product, {row}))
        refresh();
    return false;
}

void TFRMESTOQEXPINCALT::remove() {
    const QString code = component();
    const auto isIt = [&](const TKTBCOMPONENTES& row) { return row.EXP_CODCOMPEXP == code; };
    QString fault;
    if (m_components.isEmpty())
        fault = "AINDA NÃO EXISTEM COMPONENTES PARA A EXCLUSÃO NA TABELA DE COMPONENTES.";
    else if (code.isEmpty())
        fault = "INFORME OU SELECIONE UM COMPONENTE DA TABELA DE COMPONENTES PARA A EXCLUSÃO.";
    else if (std::ranges::none_of(m_components, isIt))
        fault = "COMPONENTE INFORMADO NÃO FAZ PARTE DO PRODUTO EM MANUTENÇÃO.";
    else if (!ESTOQEXP.seek({m_product, code}))
        fault = "COMPONENTE SOLICITADO NÃO LOCALIZADO NO ARQUIVO DE COMPOSIÇÃO.\r\nComponente: " + m_product +
                " / " + code;
    if (passes(fault, TXTCOMPMAT) && SIM_NAO("Confirma EXCLUSÃO do componente ?", "N_Componente: " + code) &&
        ESTOQEXP_EXCLUSAO(m_product, {code}))
        refresh();
}

// The situation of the composition is recorded however the window is left.
void TFRMESTOQEXPINCALT::reject() {
    const QString situation =
        ESTOQMAT_TRSITCOMPMAT(trgerNUMERICOtoCODIGO, {}, RADSITCOMPMAT.index()).toString();
    if (ESTOQMAT.seek({m_product}) && ABREFLAG(flg15SITCOMPMAT) != situation)
        (void)GRAVAFLAG(flg15SITCOMPMAT, situation);  // a record in use has been told
    StockForm::reject();
}

// The current product is to get the composition of the model.
QString faultOfModel(const QString& model) {
    const Position place(products);
    const QString product = products.text("CODIGOMAT");
    if (model.isEmpty()) return "CÓDIGO DO PRODUTO ACABADO DE MODELO PARA A REPLICAÇÃO NÃO FOI INFORMADO.";
    if (hasComponents())
        return "PRODUTO SELECIONADO NO GRID JÁ CONTEM COMPONENTES CADASTRADOS. NÃO PODE SOFRER REPLICAÇÃO.";
    if (!ESTOQMAT.DBSEEK(model, msgSEM_MENSAGEM)) return KMENS_GERAL;
    if (model == product)
        return "CÓDIGO DO PRODUTO ACABADO DE MODELO NÃO PODE SER IGUAL AO PRODUTO SELECIONADO NO GRID.";
    if (!hasComponents())
        return "PRODUTO INFORMADO COMO MODELO PARA REPLICAÇÃO NãO POSSUI COMPONENTES CADASTRADOS.";
    for (const TKTBCOMPONENTES& row : ESTOQEXP_LEITEM(model, msgSEM_MENSAGEM))
        if (const QString fault = faultOfComponent(product, row); !fault.isEmpty()) return fault;
    return {};
}

class TFRMESTOQEXPMANUT : public StockForm {
  public:
    TFRMESTOQEXPMANUT();

  private:
    // The grid's product; empty when there is none. Whatever is done with it ends the search.
    QString chosen();
    void MANUT_COMPOSICAO();
    void remove();
    void replicate();

    CONTROL(LineEdit, TXTCODIGOMATALT, 14);
    CONTROL(TableGrid, DBGGRIDINICIAL, 18);
    CONTROL(LineEdit, TXTNOVCODIGOMAT, 14);
    CONTROL(Button, BTNCOMPOSICAO, "Com&posição", "document-edit");
    CONTROL(Button, BTNEXCLUI, "&Exclui", "edit-delete");
    CONTROL(Button, BTNREPLICA, "&Replica", "edit-copy");
    CONTROL(Button, BTNCONSULTA, "&Consulta", "edit-find");
};

TFRMESTOQEXPMANUT::TFRMESTOQEXPMANUT() : StockForm("Produtos para Composição", Close) {
    body().group("Seleção").row("Produto :", TXTCODIGOMATALT);
    body().add(DBGGRIDINICIAL);
    body().group("Modelo").row("Produto :", TXTNOVCODIGOMAT, BTNREPLICA);
    actions(BTNCOMPOSICAO, BTNEXCLUI, BTNCONSULTA);
    BTNREPLICA.setToolTip("Copia a composição do modelo para o produto selecionado");
    const auto mark = [](GridCell& cell) {
        cell.bold = hasComponents();
        cell.text = cell.bold ? "Tem" : "Não tem";
        if (cell.bold) cell.color = colors::Green;
    };
    DBGGRIDINICIAL.setColumns(
        {{"Composição", {}, 90, mark}, {"Produto", "CODIGOMAT", 125}, {"Nome do Produto", "NOMEMAT", 350}});
    DBGGRIDINICIAL.setTable(&products);
    DBGGRIDINICIAL.setSearchEdit(TXTCODIGOMATALT);

    connect(&TXTCODIGOMATALT, &QLineEdit::textEdited, this, [](const QString& begun) {
        if (!products.seekPrefix(begun)) products.seekPrefix(begun.toUpper());
    });
    connect(&DBGGRIDINICIAL, &TableGrid::chosen, &TXTCODIGOMATALT, &QLineEdit::clear);
    lookUp(TXTNOVCODIGOMAT, [this] { ESTOQMAT_MANUT(&TXTNOVCODIGOMAT); });
    whenPressed(BTNCOMPOSICAO, [this] { MANUT_COMPOSICAO(); });
    whenPressed(BTNEXCLUI, [this] { remove(); });
    whenPressed(BTNREPLICA, [this] { replicate(); });
    whenPressed(BTNCONSULTA, [] { ESTOQEXP.CONSULTA(); });
}

QString TFRMESTOQEXPMANUT::chosen() {
    TXTCODIGOMATALT.clear();
    return products.text("CODIGOMAT");
}

void TFRMESTOQEXPMANUT::MANUT_COMPOSICAO() {
    if (chosen().isEmpty()) return;
    const Position place(products);
    TFRMESTOQEXPINCALT().exec();
}

void TFRMESTOQEXPMANUT::remove() {
    REGISTRA("BTNEXCLUI");
    const QString product = chosen();
    if (product.isEmpty() || !SIM_NAO("Confirma EXCLUSÃO de todos os componentes do produto ? ",
                                      "N_Código do Produto: " + product))
        return;
    QStringList components;
    for (const TKTBCOMPONENTES& row : ESTOQEXP_LEITEM(product)) components << row.EXP_CODCOMPEXP;
    if (ESTOQEXP_EXCLUSAO(product, components)) DBGGRIDINICIAL.reload();
}

void TFRMESTOQEXPMANUT::replicate() {
    REGISTRA("BTNREPLICA");
    const QString product = chosen(), model = TXTNOVCODIGOMAT.text().trimmed();
    if (product.isEmpty() || !passes(faultOfModel(model), TXTNOVCODIGOMAT) ||
        !ESTOQEXP_ATUALIZA_MANUT(product, ESTOQEXP_LEITEM(model)))
        return;
    TXTNOVCODIGOMAT.clear();
    DBGGRIDINICIAL.reload();
}

struct TFRMESTOQEXPMOSTRA : StockForm {
    TFRMESTOQEXPMOSTRA() : StockForm("Consulta Arquivo de Composição", Close) {
        const Position place(products);
        body().row("Produto", shown("LBLCODMATEXP", ESTOQMAT.PESQNOME(rows.text("CODMATEXP"))));
        body().row("Componente", shown("LBLCOMPMAT", ESTOQMAT.PESQNOME(rows.text("COMPMAT"))));
        body().row("Quantidade", shown("LBLQTDECOMP", TRANSF(rows.number("QTDECOMP"), "@T 99,999.999")));
        addAuditRows(rows);
    }
};

}  // namespace

const Register ESTOQEXP{
    .table = rows,
    .nameColumn = "COMPMAT",
    .form = [](TfmINCALT) { return bool(TFRMESTOQEXPMOSTRA().exec()); },
    .columns = {{"Produto", "CODMATEXP", 125},
                {"Componente", "COMPMAT", 125},
                {"Quantidade", "QTDECOMP", 200}},
    .criteria = {{"Código do Produto", "CODMATEXP"},
                 {"Código do Componente", "COMPMAT"},
                 {"Quantidade de Componente", "QTDECOMP", csNUMERO}},
    .relatedTables = {&products},
};

void ESTOQEXP_MANUT() {
    REGISTRA("=1=>ESTOQEXP_MANUT");
    if (!USUACESSO(kRight)) return;
    const OpenTables tables(Tables{&products, &rows});
    if (!tables) return;
    products.first();
    TFRMESTOQEXPMANUT().exec();
}
