// The windows of the compositions: the products, the components of one of them, and the query.
#include <QRadioButton>

#include "framework/codes/code_tables.h"
#include "framework/state/rights.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/text/texts.h"
#include "framework/ui/messages.h"
#include "framework/ui/typed_search.h"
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
    bool confirmValues() override;
    void refresh();
    QString faultOfDeletion() const;
    void remove();

    const QString m_product = products.text("CODIGOMAT");
    QString m_situation = ABREFLAG(flg15SITCOMPMAT);
    QList<TKTBCOMPONENTES> m_components;
    TKTBCOMPONENTES m_row;
    QString& m_component = m_row.EXP_CODCOMPEXP;
    QString m_shown;  // the component whose quantity was proposed

    CONTROL(ListBox, LBXCOMPONENTES, 66, 10);
};

TFRMESTOQEXPINCALT::TFRMESTOQEXPINCALT()
    : StockForm("Manutenção do Arquivo de Composição", fmALTERACAO, "ESTOQEXP") {
    const QString description = products.text("DESCRMAT");
    const QVariant situation = TznADM::ADM_TRSITUATIxxx(trgerCODIGOtoTEXTO, products.text("SITUATIMAT"));
    LineEdit& component = code(m_component, ESTOQMAT, "TXTCOMPMAT");
    TZNGETFLOAT& quantity = field(m_row.EXP_QTDCOMPEXP, "TXTQTDECOMP");
    Panel product = body().group("Produto acabado"), components = body().group("Componentes");
    product.row("Produto", shown("LBLCODIGOMAT", ESTOQMAT.PESQNOME(m_product)));
    product.row("Descrição", shown("LBLDESCRMAT1", description.left(40)));
    if (description.size() > 40) product.row("", shown("LBLDESCRMAT2", description.mid(40)));
    product.row("Situação", shown("LBLSITUATIMAT", situation.toString()));
    RadioGroup& composition = choice(m_situation, {}, ESTOQMAT_TRSITCOMPMAT, "RADSITCOMPMAT");
    product.row("Situação da Composição", composition);
    // reject() records it, so Esc loses nothing.
    for (auto* button : composition.findChildren<QRadioButton*>())
        disconnect(button, &QRadioButton::clicked, this, &TFRMESTOQEXPINCALT::noteChange);
    components.row("Componente", component, nameOf(m_component));
    components.row("Quantidade", quantity);
    components.add(LBXCOMPONENTES);
    actions(button("BTNEXCLUI", "&Exclusão de Componente", "edit-delete", [this] { remove(); }));
    BTNCANCELA.setText("&Saida");
    setMandatory(component);
    setMandatory(quantity);
    endAt(quantity, BTNOK);

    whenEdited(component, [this] {
        if (std::exchange(m_shown, m_component) != m_component && !m_component.isEmpty())
            m_row.EXP_QTDCOMPEXP = ESTOQEXP.seek({m_product, m_component}) ? rows.number("QTDECOMP") : 0;
    });
    connect(&LBXCOMPONENTES, &QListWidget::itemActivated, this, withValues([this] {
        m_row = m_components[LBXCOMPONENTES.currentRow()];
        showValues();
        showFieldOf(&m_component);
    }));
    refresh();
}

void TFRMESTOQEXPINCALT::refresh() {
    m_components = ESTOQEXP_LEITEM(m_product);
    QStringList lines;
    for (const auto& [component, quantity] : m_components)
        lines << SIS_LEFTF(ESTOQMAT.PESQNOME(component), 39) + " " + TRANSF(quantity, "@E 99999.999");
    LBXCOMPONENTES.setLines(lines);
    LBXCOMPONENTES.setCurrentRow(0);
    m_row = {};
    m_shown.clear();
    noteSaved();
    showValues();
    showFieldOf(&m_component);
}

bool TFRMESTOQEXPINCALT::confirmValues() {
    m_component = withoutTrailingBlanks(m_component);
    if (passes(faultOfComponent(m_product, m_row), m_component) &&
        ESTOQEXP_ATUALIZA_MANUT(m_product, {m_row}))
        refresh();
    return false;
}

QString TFRMESTOQEXPINCALT::faultOfDeletion() const {
    if (m_components.isEmpty())
        return "AINDA NÃO EXISTEM COMPONENTES PARA A EXCLUSÃO NA TABELA DE COMPONENTES.";
    if (m_component.isEmpty())
        return "INFORME OU SELECIONE UM COMPONENTE DA TABELA DE COMPONENTES PARA A EXCLUSÃO.";
    if (!std::ranges::count(m_components, m_component, &TKTBCOMPONENTES::EXP_CODCOMPEXP))
        return "COMPONENTE INFORMADO NÃO FAZ PARTE DO PRODUTO EM MANUTENÇÃO.";
    if (!ESTOQEXP.seek({m_product, m_component}))
        return "COMPONENTE SOLICITADO NÃO LOCALIZADO NO ARQUIVO DE COMPOSIÇÃO.\r\nComponente: " + m_product +
               " / " + m_component;
    return {};
}

void TFRMESTOQEXPINCALT::remove() {
    if (passes(faultOfDeletion(), m_component) &&
        SIM_NAO("Confirma EXCLUSÃO do componente ?", "N_Componente: " + m_component) &&
        ESTOQEXP_EXCLUSAO(m_product, {m_component}))
        refresh();
}

// The situation of the composition is recorded however the window is left.
void TFRMESTOQEXPINCALT::reject() {
    takeValues();
    if (ESTOQMAT.seek({m_product}) && ABREFLAG(flg15SITCOMPMAT) != m_situation)
        (void)GRAVAFLAG(flg15SITCOMPMAT, m_situation);  // a record in use has been told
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
    TypedSearch m_search{products, TXTCODIGOMATALT};
    CONTROL(TableGrid, DBGGRIDINICIAL, 18);
    CONTROL(LineEdit, TXTNOVCODIGOMAT, 14);
};

TFRMESTOQEXPMANUT::TFRMESTOQEXPMANUT() : StockForm("Produtos para Composição", fmSEMALTERACAO) {
    Button& replica = button("BTNREPLICA", "&Replica", "edit-copy", [this] { replicate(); });
    body().group("Seleção").row("Produto :", TXTCODIGOMATALT);
    body().add(DBGGRIDINICIAL);
    body().group("Modelo").row("Produto :", TXTNOVCODIGOMAT, replica);
    actions(button("BTNCOMPOSICAO", "Com&posição", "document-edit", [this] { MANUT_COMPOSICAO(); }),
            button("BTNEXCLUI", "&Exclui", "edit-delete", [this] { remove(); }),
            button("BTNCONSULTA", "&Consulta", "edit-find", [] { ESTOQEXP.CONSULTA(); }));
    replica.setToolTip("Copia a composição do modelo para o produto selecionado");
    const auto mark = [](GridCell& cell) {
        cell.bold = hasComponents();
        cell.text = cell.bold ? "Tem" : "Não tem";
        if (cell.bold) cell.color = colors::Green;
    };
    DBGGRIDINICIAL.setColumns(
        {{"Composição", {}, 90, mark}, {"Produto", "CODIGOMAT", 125}, {"Nome do Produto", "NOMEMAT", 350}});
    DBGGRIDINICIAL.setTable(&products);
    DBGGRIDINICIAL.setSearchEdit(TXTCODIGOMATALT);

    connect(&TXTCODIGOMATALT, &QLineEdit::textEdited, this, [this](const QString& begun) {
        m_search.setFound(products.seekPrefix(begun) || products.seekPrefix(begun.toUpper()));
    });
    connect(&DBGGRIDINICIAL, &TableGrid::chosen, &TXTCODIGOMATALT, &QLineEdit::clear);
    lookUp(TXTNOVCODIGOMAT, [this] { ESTOQMAT_MANUT(&TXTNOVCODIGOMAT); });
    ESTOQMAT.acceptSmallLetters(TXTNOVCODIGOMAT);
}

QString TFRMESTOQEXPMANUT::chosen() {
    if (!m_search.acceptsRecord()) return {};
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
    if (product.isEmpty()) return;
    if (!APRESENTA_KMENS(faultOfModel(model))) return showField(TXTNOVCODIGOMAT);
    if (!ESTOQEXP_ATUALIZA_MANUT(product, ESTOQEXP_LEITEM(model))) return;
    TXTNOVCODIGOMAT.clear();
    DBGGRIDINICIAL.reload();
}

struct TFRMESTOQEXPMOSTRA : StockForm {
    TFRMESTOQEXPMOSTRA() : StockForm("Consulta Arquivo de Composição", fmSEMALTERACAO) {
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
