// Typing entries, a line for each product of a document.
#include <QAction>

#include "finance/commitments/document_payables.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/numbers.h"
#include "framework/ui/messages.h"
#include "products/catalogue/products.h"
#include "products/stock/movement_origins.h"
#include "products/stock/windows/movement_form.h"

namespace {

// For goods that are bought in packages.
struct TFRMESTOQMOVCRIAQTD : StockForm {
    TFRMESTOQMOVCRIAQTD() : StockForm("Entrada de material com unidade diferente") {
        Panel note = body().group("Informe os dados da Nota Fiscal"),
              package = body().group("Informe a Quantidade");
        note.row("Quantidade", field(packages, 6, 3, "TXTQTDENOTA"));
        note.row("Valor Unitário (R$)", field(price, 15, 4, "TXTVALORNOTA"));
        package.row("por embalagem", field(perPackage, 6, 4, "TXTQTDEEMBALAGEM"));
    }
    double packages = 0, price = 0, perPackage = 0;
};

QString faultOfPayables(const TmanESTOQMOV& entry) {
    const QString refusal = "\r\nNÃO PODE LANÇAR O CONTAS A PAGAR.";
    if (entry.ORIGEMMOV != KORIGEM_COMPRA)
        return "SOMENTE PODERÁ LANÇAR O CONTAS A PAGAR PARA MOVIMENTAÇÃO CUJA ORIGEM SEJA DE \"COMPRA\"." +
               refusal;
    if (entry.DATCONTMOV.isNull())
        return "NÃO FOI INFORMADA A DATA CONTÁBIL PARA O DOCUMENTO FISCAL." + refusal;
    if (entry.CLIFORMOV.isEmpty() || entry.TIPCODMOV == "C")
        return "NÃO FOI INFORMADO O CODIGO DO FORNECEDOR." + refusal;
    if (entry.NUMNOTAMOV.isEmpty()) return "NÚMERO DO DOCUMENTO NÃO FOI INFORMADO." + refusal;
    return {};
}

QString prefixOf(const TmanESTOQMOV& entry) {
    return PREFIXOREFE_PREPVAR({}, entry.NUMNOTAMOV, grrefeENTRADA_ESTOQUE);
}

class TFRMESTOQMOVENTRADA : public ProductLineForm {
  public:
    explicit TFRMESTOQMOVENTRADA(TypingMemory& memory);

  private:
    void layOut();
    void showFigures(const Cursor* product) override;
    bool record(TmanESTOQMOV& entry) override;
    bool hasUnrecorded() const override { return m_hasToPay || ProductLineForm::hasUnrecorded(); }
    double lineValue() const { return CALCULA_VALOR_TOTAL(m_movement.QTDEMOV, m_movement.VALUNIMOV); }
    void setUnitValue(double value);
    void askPackages();
    void valueFromComponents();
    void askPayables();
    bool takePayables(TmanESTOQMOV& entry);
    bool isOfPurchase(const TmanESTOQMOV& entry) const;
    bool isOfLastLine(const TmanESTOQMOV& entry) const;

    double TOTDIGITADO = 0;
    TmanESTOQMOV m_lastLine;  // as it is stored
    // The instalments of this purchase, as they were typed last; whether they wait for the line that is being
    // typed.
    TmanTBPARCELAS m_payables;
    TmanESTOQMOV m_purchase;
    bool m_hasToPay = false;

    TZNGETFLOAT& TXTVALUNIMOV = mandatory(field(m_movement.VALUNIMOV, 9, 6, "TXTVALUNIMOV"));
    TZNGETFLOAT& TXTCUSUNIT = mandatory(field(m_movement.CUSUNITMOV, 9, 6, "TXTCUSUNIT"));
    QCheckBox& CHKBAIXACOMPONENTES =
        field(m_movement.ISBAIXAosCOMPONENTES, "Baixa componentes ?", "CHKBAIXACOMPONENTES");
    QLineEdit &LBLULTVALENT = amount("LBLULTVALENT"), &LBLVALTOTAL = amount("LBLVALTOTAL"),
              &LBLDIGITADO = amount("LBLDIGITADO");
};

TFRMESTOQMOVENTRADA::TFRMESTOQMOVENTRADA(TypingMemory& memory)
    : ProductLineForm("Movimentação de Estoque - Entrada", "E", memory) {
    layOut();
    lookUp(TXTQTDEMOV, withValues([this] { askPackages(); }));
    lookUp(TXTVALUNIMOV, withValues([this] { valueFromComponents(); }));
    whenTyped(TXTVALUNIMOV, [this] { setUnitValue(m_movement.VALUNIMOV); });
    whenEdited(TXTCUSUNIT, [this] { follow(); });
    // The button for F8 is offered for a production only.
    QAction* calculate = TXTVALUNIMOV.actions().first();
    calculate->setToolTip("F8: Calcula Custo unitário a partir de composição");
    const auto offer = [this, calculate] {
        const bool isProduction = CMBORIGEMMOV.currentData() == KORIGEM_PRODUCAO;
        calculate->setVisible(isProduction);
        if (!isProduction || lastProductionTook() == "S")
            CHKBAIXACOMPONENTES.setChecked(m_movement.ISBAIXAosCOMPONENTES = isProduction);
    };
    connect(&CMBORIGEMMOV, &QComboBox::currentIndexChanged, this, offer);
    offer();
    follow();
}

void TFRMESTOQMOVENTRADA::layOut() {
    Panel page = body(), document = page.group("Documento"), supplier = page.group("Fornecedor ou possuidor");
    document.row("No. do Documento", TXTNUMNOTA, "Origem", CMBORIGEMMOV);
    document.row("Data Entrada (Contábil)", TXTDATACONT, "Data Documento",
                 field(m_movement.DATAEMIMOV, "TXTDATAEMISS"));
    addPossessor(supplier, m_movement.TIPCODMOV, m_movement.CLIFORMOV, [this] { follow(); });
    Panel product = addProduct(page), line = page.group("Movimentação de Entrada"),
          totals = page.group("Totais da nota (em R$)");
    product.row("Último Valor Unitário", LBLULTVALENT);
    addDeposit(line);
    line.row("Quantidade", TXTQTDEMOV);
    line.row("Valor Unitário", TXTVALUNIMOV, "Valor Total", LBLVALTOTAL);
    // Only some products have the last one, and the same keys lead through the others.
    line.row("Custo Unitário", TXTCUSUNIT, "Custo Total", LBLTOTALMOV, CHKBAIXACOMPONENTES);
    totals.row("Dígitado :", LBLDIGITADO);
    Button& payables =
        button("BTNCONTASAPAGAR", "Contas a Pagar", "view-financial-list", [this] { askPayables(); });
    actions(payables);
    payables.setEnabled(znGERAL.IS_I_CONTAS);
}

void TFRMESTOQMOVENTRADA::showFigures(const Cursor* product) {
    LBLULTVALENT.setText(costText(product ? product->number("ULTVALENT") : 0));
    CHKBAIXACOMPONENTES.setVisible(product && ABREFLAG(*product, flg01TEMCOMPMAT) == "S");
    LBLVALTOTAL.setText(moneyText(lineValue()));
    LBLDIGITADO.setText(moneyText(TOTDIGITADO + lineValue()));
}

void TFRMESTOQMOVENTRADA::setUnitValue(double value) {
    m_movement.VALUNIMOV = m_movement.CUSUNITMOV = value;
    follow();
}

void TFRMESTOQMOVENTRADA::askPackages() {
    TFRMESTOQMOVCRIAQTD typed;
    if (!typed.exec() || typed.packages == 0 || typed.price == 0 || typed.perPackage == 0) return;
    m_movement.QTDEMOV = FLOAT_ROUND(typed.packages * typed.perPackage, 4);
    setUnitValue(FLOAT_ROUND(typed.price / typed.perPackage, 6));
}

void TFRMESTOQMOVENTRADA::valueFromComponents() {
    const QString& product = m_movement.CODMATMOV;
    QString fault;
    if (product.isEmpty())
        fault = "CÓDIGO DO PRODUTO AINDA NÃO FOI INFORMADO.";
    else if (!ESTOQMAT.seek({product}) || ABREFLAG(flg01TEMCOMPMAT) != "S")
        fault = "PRODUTO INFORMADO NÃO TEM COMPOSIÇÃO DESCRITA PARA ELE.";
    else if (m_movement.ORIGEMMOV != KORIGEM_PRODUCAO)
        fault = "ENTRADA DO PRODUTO NÃO É POR PRODUÇÃO. NÃO PODE CALCULAR VALOR UNITÁRIO.";
    if (APRESENTA_KMENS(fault, "Cálculo do Valor Unitário")) setUnitValue(costOfComponents(product));
}

void TFRMESTOQMOVENTRADA::askPayables() {
    REGISTRA("BTNCONTASAPAGAR");
    TmanESTOQMOV entry = typedMovement();
    if (!APRESENTA_KMENS(faultOfPayables(entry)) || !takePayables(entry)) return;
    const auto typed = GRID_INTEGRACAO_CONTASaPAGAR(entry.CLIFORMOV, prefixOf(entry), entry.DATCONTMOV,
                                                    TOTDIGITADO + lineValue(),
                                                    isOfPurchase(entry) ? m_payables : TmanTBPARCELAS());
    if (!typed) return;
    m_payables = *typed;
    m_purchase = entry;
    m_hasToPay = !isOfLastLine(entry) || !includeInstalments(m_lastLine, m_payables);
    if (m_hasToPay)
        noteChange();
    else
        m_lastLine = TmanESTOQMOV::of(ESTOQMOV.table);
}

bool TFRMESTOQMOVENTRADA::isOfPurchase(const TmanESTOQMOV& entry) const {
    return entry.CLIFORMOV == m_purchase.CLIFORMOV && entry.NUMNOTAMOV == m_purchase.NUMNOTAMOV;
}

// Whoever has typed all products leaves the form next.
bool TFRMESTOQMOVENTRADA::isOfLastLine(const TmanESTOQMOV& entry) const {
    return entry.CODMATMOV.isEmpty() && entry.NUMNOTAMOV == m_lastLine.NUMNOTAMOV &&
           entry.CLIFORMOV == m_lastLine.CLIFORMOV && faultOfPayables(m_lastLine).isEmpty();
}

bool TFRMESTOQMOVENTRADA::takePayables(TmanESTOQMOV& entry) {
    if (!m_hasToPay) return true;
    if (faultOfPayables(entry).isEmpty() && isOfPurchase(entry)) {
        entry.REFEMOV = prefixOf(entry);
        return true;
    }
    if (!SIM_NAO("AS PARCELAS DO CONTAS A PAGAR FORAM INFORMADAS PARA OUTRA COMPRA.\r\nDocumento: " +
                     m_purchase.NUMNOTAMOV + "\r\nFornecedor: " + m_purchase.CLIFORMOV,
                 "N_Descarta as parcelas ?"))
        return false;
    m_hasToPay = false;
    return true;
}

bool TFRMESTOQMOVENTRADA::record(TmanESTOQMOV& entry) {
    if (!takePayables(entry) ||
        !includeMovement(entry, m_hasToPay ? std::optional(m_payables) : std::nullopt))
        return false;
    m_hasToPay = false;
    m_lastLine = TmanESTOQMOV::of(ESTOQMOV.table);
    if (entry.ORIGEMMOV == KORIGEM_PRODUCAO && CHKBAIXACOMPONENTES.isVisible())
        noteProduction(entry.ISBAIXAosCOMPONENTES);
    TOTDIGITADO = endsDocument() ? 0 : TOTDIGITADO + lineValue();
    return true;
}

}  // namespace

void typeEntries(TypingMemory& memory) {
    TFRMESTOQMOVENTRADA(memory).exec();
}
