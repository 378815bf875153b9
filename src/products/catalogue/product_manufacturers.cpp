// The manufacturers of one product.
#include "framework/registers/register_form.h"
#include "framework/state/rights.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/text/check_digits.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "products/catalogue/manufacturers.h"
#include "products/catalogue/products.h"

namespace {

Table& rows = DMESTOQUE.TBESTOQbar;

struct TmanESTOQBAR : RegisterRecord {
    TmanESTOQBAR() : RegisterRecord(ESTOQBAR) {}
    QString& campCODMATBAR = code("CODMATBAR", ESTOQMAT, tpinfDEPENDE);  // a new one is not stored yet
    QString& campCODFABBAR = code("CODFABBAR", ESTOQFAB, tpinfOBRIGATORIO);
    QString& campMATFABBAR = text("MATFABBAR");
    QString& campCODBARBAR = text("CODBARBAR");
    QString& campDESCRBAR = text("DESCRBAR");

  protected:
    bool checkFirst(TfmINCALT) override {
        if (campCODBARBAR.isEmpty()) return true;
        if (!OBR_CONSISTE_CODIGOdeBARRAS(campCODBARBAR)) return refuse(campCODBARBAR);
        const auto other = rows.newCursor();
        if (!hasChanged(campCODBARBAR) || !other->locate({"CODBARBAR"}, {campCODBARBAR})) return true;
        return refuse(
            campCODBARBAR,
            "CÓDIGO DE BARRAS INFORMADO PARA ESSE PRODUTO JÁ EXISTE NO ARQUIVO DE FABRICANTES POR PRODUTO.\r\nProduto que já tem o código informado: " +
                other->text("CODMATBAR") +
                "\r\nFabricante que já tem o código informado: " + other->text("CODFABBAR"));
    }
};

struct TFRMESTOQBARMOSTRA : RegisterForm {
    TFRMESTOQBARMOSTRA(TmanESTOQBAR& row, TfmINCALT mode) : RegisterForm(row, mode) {
        setWindowTitle("Consulta do Arquivo de Fabricantes por Produto");
        Panel page = body();
        page.row("Produto", field(row.campCODMATBAR), nameOf(row.campCODMATBAR));
        page.row("Fabricante", field(row.campCODFABBAR), nameOf(row.campCODFABBAR));
        page.row("Código de Barras EAN13", field(row.campCODBARBAR));
        page.row("Código utilizado pelo Fabricante", field(row.campMATFABBAR));
        page.row("Observações", field(row.campDESCRBAR));
    }
};

// The list of the manufacturers, and above it the one that is being included or altered.
class TFRMESTOQBARINCALT : public Form {
  public:
    TFRMESTOQBARINCALT(const QString& product, const QString& productName);

  private:
    void showList();
    bool chooseManufacturer();
    TfmINCALT loadRow();
    void save();
    void remove();

    const QString m_product;
    TmanESTOQBAR m_row;
    QString m_shown;  // the manufacturer whose row is in the fields

    CONTROL(QLabel, LBLPRODUTO);
    CONTROL(ListBox, LBXFABRICANTES, 16, 4);
    CONTROL(LineEdit, TXTCODFABBAR, 14);
    CONTROL(QLabel, LBLNOMEFAB);
    CONTROL(LineEdit, TXTMATFABBAR, 40);
    CONTROL(MaskedEdit, TXTCODBARBAR, "9999999999999;1; ");
    CONTROL(LineEdit, TXTDESCRBAR, 40);
    CONTROL(Button, BTNFABOK, "&OK", "dialog-ok");
    CONTROL(Button, BTNEXCLUI, "&Exclusão do Fabricante", "edit-delete");
};

TFRMESTOQBARINCALT::TFRMESTOQBARINCALT(const QString& product, const QString& productName)
    : Form(Close), m_product(product) {
    setWindowTitle("Cadastro de Produtos - Atualiza Fabricantes");
    LBLPRODUTO.setText(product + " - " + productName);
    Panel page = body();
    page.row("Produto", LBLPRODUTO);
    page.row("Fabricante", TXTCODFABBAR, LBLNOMEFAB);
    page.row("Código utilizado pelo Fabricante", TXTMATFABBAR);
    page.row("Código de Barras EAN13", TXTCODBARBAR);
    page.row("Observações", TXTDESCRBAR);
    page.row("", BTNFABOK, BTNEXCLUI);
    page.group("Fabricantes").add(LBXFABRICANTES);

    setMandatory(TXTCODFABBAR);
    ESTOQFAB.offerIn(*this, TXTCODFABBAR);
    whenLeft(TXTCODFABBAR, [this] { return chooseManufacturer(); });
    const auto chooseLine = [this](const QListWidgetItem* line) {
        TXTCODFABBAR.setText(line->text());
        chooseManufacturer();
        TXTCODFABBAR.setFocus();
    };
    connect(&LBXFABRICANTES, &QListWidget::itemClicked, this, chooseLine);
    connect(&LBXFABRICANTES, &QListWidget::itemActivated, this, chooseLine);
    connect(&BTNFABOK, &QPushButton::clicked, this, &TFRMESTOQBARINCALT::save);
    endAt(TXTDESCRBAR, BTNFABOK);
    connect(&BTNEXCLUI, &QPushButton::clicked, this, &TFRMESTOQBARINCALT::remove);
    showList();
}

void TFRMESTOQBARINCALT::showList() {
    LBXFABRICANTES.setLines(manufacturersOf(m_product));
    LBXFABRICANTES.setCurrentRow(0);
    for (QLineEdit* edit : findChildren<QLineEdit*>()) edit->setText({});
    m_shown.clear();
    LBLNOMEFAB.clear();
    TXTCODFABBAR.setFocus();
    BTNEXCLUI.setEnabled(false);
}

TfmINCALT TFRMESTOQBARINCALT::loadRow() {
    const TfmINCALT mode = ESTOQBAR.seek({m_product, TXTCODFABBAR.text()}) ? fmALTERACAO : fmINCLUSAO;
    m_row.PREPVAR(mode);
    m_row.campCODMATBAR = m_product;
    m_row.campCODFABBAR = TXTCODFABBAR.text();
    return mode;
}

bool TFRMESTOQBARINCALT::chooseManufacturer() {
    const QString manufacturer = TXTCODFABBAR.text();
    if (TznOBRVCL::ISSTREMPTY(manufacturer) || manufacturer == m_shown) return true;
    if (!ESTOQFAB.DBSEEK(manufacturer)) return false;
    m_shown = manufacturer;
    LBLNOMEFAB.setText(ESTOQFAB.table.text("NOMEFAB"));
    BTNEXCLUI.setEnabled(loadRow() == fmALTERACAO);
    TXTMATFABBAR.setText(m_row.campMATFABBAR);
    TXTCODBARBAR.setText(m_row.campCODBARBAR);
    TXTDESCRBAR.setText(m_row.campDESCRBAR);
    return true;
}

void TFRMESTOQBARINCALT::save() {
    const TfmINCALT mode = loadRow();
    m_row.campMATFABBAR = TXTMATFABBAR.text();
    m_row.campCODBARBAR = TXTCODBARBAR.text().trimmed();
    m_row.campDESCRBAR = TXTDESCRBAR.text();
    if (m_row.MANUT_KMENS(mode)) return showList();
    if (m_row.faultyField() == &m_row.campCODBARBAR) return showField(TXTCODBARBAR);
    showField(TXTCODFABBAR);
}

void TFRMESTOQBARINCALT::remove() {
    if (ESTOQBAR.seek({m_product, m_shown})) ESTOQBAR.EXCLUSAO();
    showList();
}

}  // namespace

const Register ESTOQBAR{
    .table = rows,
    .nameColumn = "DESCRBAR",
    .alreadyExists = "FABRICANTE JÁ CADASTRADO PARA O PRODUTO INFORMADO.",
    .right = 123,
    .form = openRegisterForm<TmanESTOQBAR, TFRMESTOQBARMOSTRA>,
    .deletionTitle = "{CODFABBAR}",
    .deletionLog = "Fab: {CODMATBAR}|{CODFABBAR}",
};

void ESTOQBAR_INCALT(const QString& product, const QString& productName) {
    REGISTRA("ESTOQBAR_INCALT");
    if (!USUACESSO(ESTOQBAR.right)) return;
    if (TznOBRVCL::ISSTREMPTY(product)) {
        APRESENTA_KMENS("CÓDIGO DO PRODUTO AINDA NÃO FOI INFORMADO. NÃO PODE INFORMAR FABRICANTES.");
        return;
    }
    const OpenTables opened(rows, {&ESTOQFAB.table});
    if (opened) TFRMESTOQBARINCALT(product, productName).exec();
}

QStringList manufacturersOf(const QString& product) {
    QStringList codes;
    const auto row = rows.newCursor();
    for (bool found = row->seek(product); found && row->text("CODMATBAR") == product; found = row->next())
        codes << row->text("CODFABBAR");
    return codes;
}

QString PESQUISA_CODIGO_FABRICANTE(const QString& product) {
    return manufacturersOf(product).value(0);
}

void removeManufacturersOf(const QString& product) {
    const OpenTables opened(rows);
    if (!opened) return;
    while (ESTOQBAR.seek({product}))
        if (!removeRecord(rows)) return;
}
