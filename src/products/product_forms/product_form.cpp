// The form in which a product is included or altered.
#include <QSet>
#include <QTabWidget>

#include "fiscal_books/accounting/chart/chart.h"
#include "fiscal_books/accounting/registers/histories.h"
#include "framework/registers/register_form.h"
#include "framework/state/state.h"
#include "framework/tables/pictures.h"
#include "framework/text/texts.h"
#include "framework/ui/code_masks.h"
#include "framework/ui/messages.h"
#include "platform/ui/picture_box.h"
#include "products/catalogue/bar_codes.h"
#include "products/catalogue/manufacturers.h"
#include "products/catalogue/product_record.h"
#include "products/fiscal/ncm.h"
#include "products/product_forms/product_forms.h"
#include "products/stock/positions.h"

namespace {

class TFRMESTOQMATINCALT : public RegisterForm {
  public:
    TFRMESTOQMATINCALT(TmanESTOQMAT& product, TfmINCALT mode);
    int exec() override;

  private:
    void addGeneral(Panel page);
    void addPicture(Panel group);
    void addStock(Panel page);
    void addBilling(Panel page);
    void addTaxes(Panel page);
    void addAccounting(Panel page);
    void addAccount(Panel page, const char* caption, QString& account);
    void openPriceRows();

    TmanESTOQMAT& m_product;
    QSet<QString> m_codesWithManufacturers;

    LineEdit& TXTCODIGOMAT = field(m_product.campCODIGOMAT);
    LineEdit& TXTNOMEMAT = field(m_product.campNOMEMAT);
    CONTROL(LineEdit, TXTDESCRMAT1, KTAMANHOdaDESCRICAO);
    CONTROL(LineEdit, TXTDESCRMAT2, KTAMANHOdaDESCRICAO);
    MaskedEdit& TXTCODBARMAT = masked(m_product.campCODBARMAT, "9999999999999;1; ");
    CONTROL(Button, BTNGERACODIGO, "Gerar código");
    CONTROL(Button, BTNDEPOSITOS, "&Depósitos");
    CONTROL(Button, BTNFABRICANTES, "Fa&bricantes");
    CONTROL(PictureBox, IMGIMAGEMMAT, QSize(160, 110));
    TZNGETFLOAT& TXTPVENREAMAT = field(m_product.campPVENREAMAT, "TXTPVENREAMAT");
    TZNGETFLOAT& TXTPVENMOEMAT = field(m_product.campPVENMOEMAT, "TXTPVENMOEMAT");
    CONTROL(Button, BTNPRECOS, "F2");
};

TFRMESTOQMATINCALT::TFRMESTOQMATINCALT(TmanESTOQMAT& product, TfmINCALT mode)
    : RegisterForm(product, mode), m_product(product) {
    addGeneral(body().tab("&Geral"));
    addStock(body().tab("&Estoque"));
    addBilling(body().tab("&Faturamento"));
    addTaxes(body().tab("F&iscal"));
    addAccounting(body().tab("Co&ntábil"));
    tabs()->setTabEnabled(tabs()->count() - 1, znGERAL.STR_I_CONTABIL != defintSEM_INTEGRACAO);

    actions(BTNDEPOSITOS, BTNFABRICANTES);
    BTNDEPOSITOS.setVisible(!isNew());
    connect(&BTNDEPOSITOS, &QPushButton::clicked, this,
            [this] { ESTOQDEP_INCALT(TXTCODIGOMAT.text(), TXTNOMEMAT.text()); });
    connect(&BTNFABRICANTES, &QPushButton::clicked, this, [this] {
        m_codesWithManufacturers << TXTCODIGOMAT.text();
        ESTOQBAR_INCALT(TXTCODIGOMAT.text(), TXTNOMEMAT.text());
    });
}

// Manufacturers are written at once. Those of a code that has not become a product go again.
int TFRMESTOQMATINCALT::exec() {
    const int result = RegisterForm::exec();
    const Position position(ESTOQMAT.table);
    for (const QString& code : std::as_const(m_codesWithManufacturers))
        if (!ESTOQMAT.seek({code})) removeManufacturersOf(code);
    return result;
}

void TFRMESTOQMATINCALT::addGeneral(Panel page) {
    TmanESTOQMAT& p = m_product;
    bind(TXTDESCRMAT1, p.DESCRMAT1);
    bind(TXTDESCRMAT2, p.DESCRMAT2);

    page.row("Código do Produto", TXTCODIGOMAT);
    page.row("Grupo do Produto", field(p.campGRUPOMAT), nameOf(p.campGRUPOMAT));
    page.row("Situação do Produto", choice(p.campSITUATIMAT, "", {{"A", "Ativo"}, {"N", "Inativo"}}));
    page.row("Nome do Produto", TXTNOMEMAT);
    page.row("Descrição do Produto", TXTDESCRMAT1);
    page.row("", TXTDESCRMAT2);
    page.row("Unidade", field(p.campCODUNIMAT), nameOf(p.campCODUNIMAT));
    page.row("Tipo do Produto", field(p.campCODTMAMAT), nameOf(p.campCODTMAMAT));
    auto [barCode, picture] = page.columns<2>();
    barCode = barCode.group("Código de Barras");
    barCode.row("Padrão EAN13", TXTCODBARMAT);
    barCode.row("", BTNGERACODIGO);
    addPicture(picture.group("Imagem"));

    connect(&BTNGERACODIGO, &QPushButton::clicked, this, [this] {
        if (const std::optional<QString> drawn = drawBarCode()) TXTCODBARMAT.setText(*drawn);
        showField(TXTCODBARMAT);
    });
}

void TFRMESTOQMATINCALT::addPicture(Panel group) {
    group.add(IMGIMAGEMMAT);
    IMGIMAGEMMAT.setToolTip("Clique duplo: escolhe a imagem do produto");
    TmanIMAGEM::IMG_APRESENTACAOdeIMAGEM("ESTOQMAT", m_product.campIMAGEMMAT, IMGIMAGEMMAT);
    connect(&IMGIMAGEMMAT, &PictureBox::doubleClicked, this, [this] {
        const QString name =
            TmanIMAGEM::IMG_CADASTRAMENTOdeIMAGEM_GERAL("ESTOQMAT", m_product.campIMAGEMMAT, IMGIMAGEMMAT);
        if (name.isEmpty()) return;
        m_product.campIMAGEMMAT = name;
        noteChange();
    });
}

void TFRMESTOQMATINCALT::addStock(Panel page) {
    TmanESTOQMAT& p = m_product;
    page.row("Estoque Mínimo", field(p.campESTMINMAT));
    page.row("Estoque Máximo", field(p.campESTMAXMAT));
    page.row("Ponto de Pedido", field(p.campPONTOPED));
    page.row("Lote de Compra", field(p.campLOTECOMP));
    page.row("Custo de Tabela (R$)", field(p.campCUSTABMAT, 7, 4));
    page.row("Fator de Conversão", field(p.campFATCORMAT));
    page.row("Apropriação", masked(p.campCODTCCMAT, maskOf(tpediApropriacao)), nameOf(p.campCODTCCMAT));
    page.row("Código Projeto", field(p.campCODPRJMAT), nameOf(p.campCODPRJMAT));
}

void TFRMESTOQMATINCALT::addBilling(Panel page) {
    TmanESTOQMAT& p = m_product;
    LineEdit& remark = field(p.campOBSPADMAT);
    page.row("Observação Padrão", remark);
    lookUp(remark, [&remark] {
        const QString history = CONTBHIS_ESCOLHE();
        if (!history.isEmpty()) remark.setText(history);
    });

    Panel price = page.group("Preço de Venda");
    const CodeChoice units = {{"U", "Unidade"}, {"D", "Dezena"}, {"C", "Centena"}, {"M", "Milhar"}};
    price.row("Unidade de Valor", choice(p.campUNIVALMAT, "", units, "RADUNIVALMAT"));
    price.row("Valor em R$", TXTPVENREAMAT, BTNPRECOS);
    price.row("Valor em Moeda/%", TXTPVENMOEMAT);
    price.row("% máximo de desconto", field(p.campDESMAXMAT));
    BTNPRECOS.setToolTip("Informa os Preços disponíveis para este material");
    BTNPRECOS.setFocusPolicy(Qt::NoFocus);
    connect(&BTNPRECOS, &QPushButton::clicked, this, &TFRMESTOQMATINCALT::openPriceRows);
    onKey(TXTPVENREAMAT, Qt::Key_F2, [this] { openPriceRows(); });
    whenLeft(TXTPVENREAMAT,
             [this] { return APRESENTA_KMENS(m_product.faultOfOwnPrice(TXTPVENREAMAT.ASFLOAT(), 0)); });
    whenLeft(TXTPVENMOEMAT,
             [this] { return APRESENTA_KMENS(m_product.faultOfOwnPrice(0, TXTPVENMOEMAT.ASFLOAT())); });

    Panel weights = page.group("Peso por unidade (Em Kg)");
    weights.row("Bruto", field(p.campPESOBRUMAT), "Líquido", field(p.campPESOLIQMAT));
    page.add(choice(p.campBLOQFATMAT, "Bloqueio para o Faturamento ?",
                    {{"B", "Sim"}, {"N", "Não"}, {"S", "Confirma pelo usuário"}}, "RADBLOQFATMAT"));
}

void TFRMESTOQMATINCALT::openPriceRows() {
    const QString refusal =
        TXTPVENREAMAT.ASFLOAT() != 0
            ? "JÁ EXISTE UM PREÇO DE VENDA EM R$ PARA O PRODUTO. NÃO PODE INFORMAR TABELA."
        : TXTPVENMOEMAT.ASFLOAT() != 0
            ? "JÁ EXISTE UM PREÇO DE VENDA EM MOEDA PARA O PRODUTO. NÃO PODE INFORMAR TABELA."
            : "";
    if (!APRESENTA_KMENS(refusal)) return;
    takeValues();
    PROCESSA_DIGITACAO_PRECOS(m_product);
    const auto isTyped = [](const TKTBMATPRECOS& row) { return row.PRE_FLAGALT == fmALTERACAO; };
    if (std::ranges::any_of(m_product.KTBMATPRECOS, isTyped)) noteChange();
}

void TFRMESTOQMATINCALT::addTaxes(Panel page) {
    TmanESTOQMAT& p = m_product;
    Panel classification = page.group("Classificação fiscal");
    LineEdit& code = field(p.campCLASFISMAT);
    classification.row("[ NCM ]", code, nameOf(p.campCLASFISMAT));
    // Who types an NCM gets the code of its classification, or is told which ones it has.
    code.setLength(10);
    connect(&code, &QLineEdit::textEdited, this, [&code](const QString& typed) {
        const QString digits = EXTRAE_NUMEROS(typed);
        if (digits.size() != 8) return;
        const QStringList found = PESQUISA_NCMtoCLASFIS(CODNCM_FISCALtoZUNO(digits));
        if (found.size() == 1) code.setText(found.first());
        if (found.size() < 2) return;
        QString names;
        for (const QString& each : found) names += "\r\n" + ESTOQCLF.PESQNOME(each);
        APRESENTA_KMENS("ESTE NCM TEM VÁRIAS CLASSIFICAÇÕES FISCAIS. INFORME O CÓDIGO DA QUE É DO PRODUTO:" +
                        names);
        code.selectAll();
    });
    classification.row("C.E. da S.T.", field(p.campCODCESTMAT));

    auto [ipi, perUnit] = page.columns<2>();
    ipi = ipi.group("IPI");
    ipi.row("Alíquota (%)", field(p.campALIQIPIMAT));
    ipi.row("% Redução", field(p.campPREDIPIMAT, "TXTPREDIPIMAT"));
    perUnit = perUnit.group("Alíquotas em Valor (Reais)");
    perUnit.row("PIS", field(p.campALIPISVMAT));
    perUnit.row("COFINS", field(p.campALIFINVMAT));

    Panel fci = page.group("FCI - Ficha de Conteúdo de Importação");
    fci.row("Alíq.(%)", field(p.campPERCFCIMAT, 3, 2, "TXTPERCFCIMAT"));
    fci.row("Código da FCI", field(p.campNUMFCIMAT));
    fci.row("Origem da geração", choice(p.campORIGFCIMAT, "", ESTOQMAT_TRORIGFCIMAT, "RADORIGFCIMAT"));
}

void TFRMESTOQMATINCALT::addAccount(Panel page, const char* caption, QString& account) {
    MaskedEdit& edit = masked(account, maskOf(tpediContaContabil));
    page.row(caption, edit, nameOf(account, CONTBPLA));
    if (!CONTABILIDADEehLOCAL()) return;
    lookUp(edit, [&edit] { CONTBPLA_MANUT(&edit); });
    whenLeft(edit, [&edit] { return CONTBPLA_NALINHA(edit); });
}

void TFRMESTOQMATINCALT::addAccounting(Panel page) {
    addAccount(page, "Conta Contábil do Material", m_product.campCONTAMAT);
    addAccount(page, "Conta Contábil de Débito (Saidas)", m_product.campCTBMATDEB);
    page.row("", field(m_product.ISECONFCTB, "Confirma o Laçto para o Movto de Entrada ?", "CHKECONFCTB"));
    page.row("", field(m_product.ISSCONFCTB, "Confirma o Laçto para o Movto de Saida ?", "CHKSCONFCTB"));
}

}  // namespace

bool ESTOQMAT_INCALT(TfmINCALT mode) {
    const OpenTables chart(CONTABILIDADEehLOCAL() ? Tables{&CONTBPLA.table} : Tables());
    return chart && openRegisterForm<TmanESTOQMAT, TFRMESTOQMATINCALT>(mode);
}
