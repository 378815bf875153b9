// The products of an order: code, Enter, deposit, Enter, quantity, Enter, value, Enter, and the next one.
#include <QKeyEvent>

#include "billing_tables/billing_parameters.h"
#include "framework/codes/fiscal/tax_situations.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/numbers.h"
#include "framework/ui/edit_grid.h"
#include "framework/ui/messages.h"
#include "order_forms/typing/item_form.h"
#include "order_forms/typing/typed_product.h"
#include "orders/calculation/amounts.h"
#include "orders/saving/order_fields.h"
#include "orders/saving/proposals.h"
#include "orders/saving/proposed_product.h"
#include "orders/saving/returned_goods.h"
#include "orders/saving/stock_check.h"
#include "parties/customer_prices.h"
#include "platform/ui/left_out.h"
#include "products/catalogue/prices.h"
#include "products/catalogue/product_codes.h"
#include "products/catalogue/products.h"
#include "products/fiscal/cfop.h"
#include "products/fiscal/icms_rates.h"
#include "products/fiscal/icms_situations.h"
#include "products/fiscal/simples_situations.h"
#include "products/stock/deposits.h"

namespace {

class TFRMPEDDIGPRODUTO : public ItemForm {
  public:
    explicit TFRMPEDDIGPRODUTO(TmanFATURPED& order) : ItemForm(order, ItemKind::Products) {
        addGeneral(body().tab("&Geral"));
        addOtherInformation(body().tab("Outras &informações"));
        addImport(body().tab("I&mportação"));
        addTypedTaxes(body().tab("&Cálculos"));
        body()
            .tab("&Adicionais")
            .group("Informações adicionais para o Produto")
            .add(runningText(m_line.PEM_TBINFADICPROD, 500, "MEMINFADICPROD"));
        addLines(TXTCODMATPEM);
        m_deleteButton.setToolTip(" Exclusão do Produto informado ");
        connectFields();
    }

  private:
    void addGeneral(Panel page) {
        auto [item, taxes] = page.columns<2>();
        item.row("Produto", mandatory(TXTCODMATPEM), "F2 Preços do cliente   F6 Alíquotas");
        item.row("Depósito", mandatory(TXTCODTDEPEM), nameOf(m_line.PEM_CODTDEPEM, "LBLNOMETDE"));
        item.row("Quantidade", mandatory(TXTQTDITEPEM), LBLUNIDADE);
        LBLCUSDIGPEM.setText(m_order.KISINFVALTOT ? "Valor Total (R$)" : "Valor Unitário (R$)");
        item.row(LBLCUSDIGPEM, mandatory(TXTCUSDIGPEM), LBLUNIVALPEM);
        item.row("CFOP do produto", TXTCODFISPEM);
        item.row("Pedido de Compra", field(m_line.PEM_NUMPCOPEM, "TXTNUMPCOPEM"), "No. do Ítem",
                 TXTITEMPCOPEM);
        item.row("", CHKMOVESTPEM);
        item.group("Descrição do Produto").add(mandatory(GRDDESCRMAT));
        GRDDESCRMAT.setEnabled(ABREFLAG(flg05ABREDESCR) == "S");

        Panel situations = taxes.group("Códigos de Situação Tributária (CST e CSO)");
        situations.row("ICMS:", LBLNOMECSTICMPEM);
        situations.row("Pis:", LBLNOMECSTPISPEM);
        situations.row("Cofins:", LBLNOMECSTFINPEM);
        situations.row("IPI:", LBLNOMECSTIPIPEM);
        if (znGERAL.isInSimples()) situations.row("Simples:", LBLNOMECSOSNPEM);
        setMinimumWidth(fontMetrics().averageCharWidth() * 138);  // room for their whole names
        Panel figures = taxes.group("Alíquotas e custos");
        figures.row("Alíquota ICMS", LBLALIQICMPEM);
        figures.row("Alíquota Interna do Destino", LBLAICMUFDPEM);
        figures.row("% do FC Pobreza", LBLPICMFCPPEM);
        figures.row("Custo médio", LBLCUSMEDENT);
        figures.row("Último Custo", LBLULTCUSENT);
    }

    void addOtherInformation(Panel page) {
        page.row("Desconto Comercial do produto: Valor (R$)", field(m_line.PEM_VALDCOMPEM, "TXTVALDCOMPEM"));
        page.row("C.E. da S.T.", field(m_line.PEM_CODCESTPEM, "TXTCODCESTPEM"));
        page.row("Codificação NVE", field(m_line.PEM_CODNVEPEM, "TXTCODNVEPEM"));
        Panel content = page.group("FCI - Ficha de Conteúdo de Importação");
        content.row("Código da FCI", field(m_line.PEM_NUMFCIPEM, "TXTNUMFCIPEM"), "% CI",
                    field(m_line.PEM_PERCFCIPEM, 2, 2, "TXTPERCFCIPEM"));
        Panel returned = page.group("4 - NFe de Devolução");
        returned.row("Valor  IPI devolvido", field(m_line.PEM_VDEVIPIPEM, "TXTVDEVIPIPEM"), "% de devolução",
                     field(m_line.PEM_PDEVMATPEM, "TXTPDEVMATPEM"));
    }

    void addImport(Panel page) {
        Panel addition = page.group("Adição da importação");
        auto& number = field(m_line.PEM_NUMADICPEM, "TXTNUMADICPEM");
        auto& sequence = field(m_line.PEM_SEQADICPEM, "TXTSEQADICPEM");
        addition.row("Número", mandatory(number), "Sequencial", mandatory(sequence));
        Panel duty = page.group("Imposto de Importação");
        duty.row("Base cálculo", field(m_line.PEM_VALBASIMPM, "TXTVALBASIMPM"));
        duty.row("Valor imposto", field(m_line.PEM_VALIMPIMPM, "TXTVALIMPIMPM"));
        duty.row("SISCOMEX", field(m_line.PEM_VALSISCOMM, "TXTVALSISCOMM"));
        duty.row("Valor do IOF", field(m_line.PEM_VALIOFIMPM, "TXTVALIOFIMPM"));
    }

    void addTypedTaxes(Panel page) {
        page.row(
            "Valores informados aqui substituem os calculados. São de responsabilidade do usuário e não são validados.");
        page.headings("", "Base cálculo", "% alíquota", "Valor");
        const auto add = [&](const char* title, TypedTax& tax, std::array<const char*, 3> names,
                             int decimals) {
            page.cells(title, field(tax.base, 9, 2, names[0]), field(tax.rate, 2, decimals, names[1]),
                       field(tax.value, 9, 2, names[2]));
        };
        add("Dados do ICMS", m_item.icms, {"TXTINCICMPEMESP", "TXTALIQICMESP", "TXTVALICMPEMESP"}, 2);
        add("Dados do PIS da operação", m_item.pis, {"TXTINCPISCPEM", "TXTALIPISCPEM", "TXTVALPISCPEM"}, 4);
        add("Dados do Cofins da operação", m_item.cofins, {"TXTINCFINCPEM", "TXTALIFINCPEM", "TXTVALFINCPEM"},
            4);
        add("Dados do IPI", m_item.ipi, {"TXTINCIPIPEM", "TXTALIQIPIPEM", "TXTVALIPIPEM"}, 2);
        TypedTax& tax = m_item.substitution;
        Panel substitution = page.group("Dados do ICMS S.T.");
        substitution.headings("Base cálculo", "Valor", "Alíquota suportada pelo consumidor",
                              "Valor do ICMS próprio do Substituto");
        substitution.cells(field(tax.base, 9, 2, "TXTINCSTRPEM"), field(tax.value, 9, 2, "TXTVALSTRPEM"),
                           field(tax.rate, 3, 3, "TXTALIQSTRPEM"), field(tax.ownIcms, "TXTVDEDSTRPEM"));
    }

    void connectFields() {
        lookUp(TXTCODMATPEM, [this] {
            chooseProduct(
                TXTCODMATPEM, m_line, m_loaded.line, [this] { return m_item == m_loaded; },
                [this] { return PEDDIG_MATNALINHA(); });
        });
        ESTOQMAT.acceptSmallLetters(TXTCODMATPEM);
        onKey(TXTCODMATPEM, Qt::Key_F2,
              [this] { SELECIONAdaTABELAdePRECOS(m_order.campCODCLIPED, TXTCODMATPEM); });
        onKey(*this, Qt::Key_F6, [this] { maintainIcmsRates(); });
        lookUp(TXTCUSDIGPEM, [this] {
            if (!ESTOQMAT.seek({m_loaded.line.PEM_CODMATPEM})) return;
            const QString priceTable = SELECIONA_PRECOdoPRODUTO(TXTCUSDIGPEM, m_order.campCODCLIPED);
            if (priceTable.isEmpty()) return;
            m_line.PEM_CODPREPEM = priceTable;
            m_line.PEM_INFORMADOS[int(ProposedOfProduct::Price)] = kOfTable;
            m_line.PEM_UNIVALPEM = ABREFLAG(flg04UNIVALMAT);
            m_proposedPrice = TXTCUSDIGPEM.ASFLOAT();
            m_loaded.line.PEM_CUSDIGPEM = m_proposedPrice;  // nobody has typed it
            m_loaded.line.PEM_CODPREPEM.clear();            // but it has yet to be stored
            if (m_order.KISINFVALTOT) takeProposedTotal();
            showPriceUnit();
        });
        whenChanged(TXTQTDITEPEM, [this] {
            const bool isProposed =
                m_proposedPrice != 0 && m_line.PEM_CUSDIGPEM == m_loaded.line.PEM_CUSDIGPEM;
            if (m_order.KISINFVALTOT && isProposed) takeProposedTotal();
            tellOfDiscount();
            return true;
        });
        // Without one of its own an item has the order's, which is then the one to look at.
        lookUp(TXTCODFISPEM, [this] {
            if (TXTCODFISPEM.isBlank()) TXTCODFISPEM.setText(m_order.campCODFISPED1);
            LIVROFIS.MANUT(&TXTCODFISPEM);
        });
        whenChanged(TXTCODMATPEM, [this] {
            const QString former = m_loaded.line.PEM_CODMATPEM;
            const bool isRight = PEDDIG_MATNALINHA();
            m_mayMeanDeposit = m_item.isInOrder;
            if (m_item.isInOrder && m_loaded.line.PEM_CODMATPEM != former) tellOfLine(TXTQTDITEPEM, m_line);
            return isRight;
        });
        whenChanged(TXTCODFISPEM, [this] {
            if (!LIVROFIS_DBSEEK(m_order.campCODFISPED1, m_line.PEM_CODFISPEM, msgCOM_MENSAGEM,
                                 tpinfOPCIONAL))
                return false;
            takeTaxSituations(m_order, m_line);
            const QString deposit = depositFor(m_order, m_line, m_returned);
            if (m_line.PEM_CODTDEPEM == std::exchange(m_proposedDeposit, deposit) ||
                liesElsewhereNow(m_order, m_line))
                m_line.PEM_CODTDEPEM = deposit;
            showTaxes();
            const bool wasTold = CHKMOVESTPEM.isEnabled();
            const QString rule = followStockRule();
            if (!wasTold || rule != "I") m_line.PEM_ISMOVESTPEM = rule != "N";
            return true;
        });
    }

    // Nobody knows whether it was given for each piece or to make a round sum, and it is on another page.
    void tellOfDiscount() {
        const double discount = m_line.PEM_VALDCOMPEM;
        if (!m_item.isInOrder || discount == 0 || discount != m_loaded.line.PEM_VALDCOMPEM) return;
        const QString hint =
            QString("O desconto continua R$ %1. Ele está em Outras informações.").arg(moneyText(discount));
        const auto tell = [this, hint] { showHint(TXTCUSDIGPEM, hint, Sound::Hint, HintPlace::Above); };
        // The cursor has yet to arrive there, which takes hints away.
        QMetaObject::invokeMethod(this, tell, Qt::QueuedConnection);
    }

    // Of an item in the order whose total came from a table, a quote or the registers. One that was typed for
    // a sale, a consignment or a bill in advance was for all of its goods, and only a part may come back or
    // be delivered now with its copy.
    double priceBehindTotal() const {
        TTKTBPEMSERePRO line = m_line;
        const QChar by = proposerOf(line, ProposedOfProduct::Price);
        const bool isTyped = by == kTyped || by == kUnknown,
                   isCopy = m_order.asLoaded && StoredOrder::modelOf(m_order.campPEDIDOARQ) != 0,
                   wasAgreedBefore = isCopy && followsAnotherNote(m_order.campCODFISPED1);
        if (!m_order.KISINFVALTOT || !m_item.isInOrder || (isTyped && !wasAgreedBefore)) return 0;
        // The total of a single litre has lost decimals of its price.
        const QString table = by == kOfTable ? line.PEM_CODPREPEM : QString();
        const double price =
            priceFor(line.PEM_UNIVALPEM, proposedPriceOfItem(m_order, m_returned, table).value,
                     ABREFLAG(flg04UNIVALMAT));
        line.PEM_CUSDIGPEM = price;
        restateTypedValue(line, true);
        if (line.PEM_CUSDIGPEM == m_line.PEM_CUSDIGPEM) return price;
        line = m_line;
        restateTypedValue(line, false);
        return line.PEM_CUSDIGPEM;
    }

    void takeProposedTotal() {
        m_line.PEM_QTDITEPEM = TXTQTDITEPEM.ASFLOAT();
        m_line.PEM_CUSDIGPEM = m_proposedPrice;
        restateTypedValue(m_line, true);
        TXTCUSDIGPEM.SetASFLOAT(m_line.PEM_CUSDIGPEM);
        m_loaded.line.PEM_CUSDIGPEM = m_line.PEM_CUSDIGPEM;
    }

    QString followStockRule() {
        const QString rule = stockRuleOf(m_order, m_line, m_returned);
        CHKMOVESTPEM.setEnabled(znGERAL.IS_I_ESTOQUE && rule == "I");
        return rule;
    }

    // A rate that was missing counts for the item that is waiting for it.
    void maintainIcmsRates() {
        ESTOQRED.MANUT();
        takeIcmsRates(m_order, m_line);
        showTaxes();
    }

    bool PEDDIG_MATNALINHA() {
        REGISTRA("PEDDIG_MATNALINHA");
        const QString& product = m_line.PEM_CODMATPEM;
        if (product.trimmed().isEmpty() || product == m_loaded.line.PEM_CODMATPEM) return true;
        if (!seekProductToType(m_order, product, msgCOM_MENSAGEM)) return false;
        if (!mayHaveEnded(m_order, product) && !MAT_VERIFICAseLIBERADOparaFATURAMENTO()) {
            startItem();
            return false;
        }
        const Table& record = ESTOQMAT.table;
        LBLCUSMEDENT.setText(TRANSF(record.number("CUSMEDENT"), "@T 99,999,999.9999"));
        LBLULTCUSENT.setText(TRANSF(record.number("ULTCUSENT"), "@T 99,999,999.9999"));
        LBLUNIDADE.setText(ESTOQUNI.PESQNOME(record.text("CODUNIMAT")));
        showItem(productToType(m_order, m_returned));
        return true;
    }

    void showItem(const TypedProduct& item) {
        m_item = item;
        showValues();
        takeValues();
        m_loaded = m_item;
        m_proposedPrice = priceBehindTotal();
        m_proposedDeposit = depositFor(m_order, m_line, m_returned);
        if (item.isInOrder && TXTCODTDEPEM.hasFocus()) showField(TXTQTDITEPEM);
        TXTCODTDEPEM.setEnabled(!item.isInOrder);
        TXTCUSDIGPEM.setEnabled(item.isInOrder || !item.hasCustomersPrice);
        m_deleteButton.setVisible(item.isInOrder);
        followStockRule();
        showPriceUnit();
        showTaxes();
    }

    void showPriceUnit() {
        LBLUNIVALPEM.setText(m_order.KISINFVALTOT ? QString() : piecesOfPrice(m_line.PEM_UNIVALPEM));
    }

    void showTaxes() {
        TTKTBPEMSERePRO line = m_line;
        if (m_returned) takeTaxesOfReturnedNote(m_order, *m_returned, line);
        const auto put = [this](QLabel& label, const QString& text) {
            label.setText(m_loaded.line.PEM_CODMATPEM.isEmpty() ? "---" : text);
        };
        const TmanCST_PISCOFINS contributions;
        put(LBLNOMECSTICMPEM, ESTOQTRI_PESQNOME(line.PEM_CSTICMPEM));
        put(LBLNOMECSTPISPEM, contributions.CST_PIS_COFINS_PESQNOME(line.PEM_CSTPISPEM, sdaCOM_CODIGO));
        put(LBLNOMECSTFINPEM, contributions.CST_PIS_COFINS_PESQNOME(line.PEM_CSTFINPEM, sdaCOM_CODIGO));
        put(LBLNOMECSTIPIPEM, TmanCST_IPI().CST_IPI_PESQNOME(line.PEM_CSTIPIPEM, sdaCOM_CODIGO));
        put(LBLNOMECSOSNPEM, CSOSN_PESQNOME(line.PEM_CSOSNPEM));
        put(LBLALIQICMPEM, TRANSF(line.PEM_ALIQICMPEM_AliquotaPropria, "@T 99.99"));
        put(LBLAICMUFDPEM, TRANSF(line.PEM_AICMUFDPEM_AliquotaInterna, "@T 99.99"));
        put(LBLPICMFCPPEM, TRANSF(line.PEM_PICMFCPPEM, "@T 99.99"));
    }

    void startItem() override {
        REGISTRA("MAT_PREP_LISTBOX");
        TypedProduct none;
        none.line.PEM_CODTDEPEM.clear();
        none.line.PEM_ISMOVESTPEM = stockRuleOf(m_order, none.line, m_returned) != "N";
        LBLCUSMEDENT.setText("0");
        LBLULTCUSENT.setText("0");
        LBLUNIDADE.clear();
        showItem(none);
    }

    void loadLine(const TTKTBPEMSERePRO& line) override {
        startItem();
        m_line.PEM_CODMATPEM = line.PEM_CODMATPEM;
        if (PEDDIG_MATNALINHA()) return showField(TXTQTDITEPEM);
        startItem();
    }

    bool hasUnsavedItem() const override {
        return !m_loaded.line.PEM_CODMATPEM.isEmpty() && m_item != m_loaded;
    }

    TTKTBPEMSERePRO* lineOfKey() override {
        return PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(m_lines, m_line.PEM_CODMATPEM);
    }

    const TTKTBPEMSERePRO* storeItem() override {
        REGISTRA("BTNOKMAT");
        dropPaidTaxes(m_order, m_loaded, m_item);
        const ItemFault fault = DIGPRODUTO_MANUT_KMENS(m_order, m_item);
        if (APRESENTA_KMENS(fault.text) && hasStockFor(m_order, m_line)) {
            noteTypedValues(m_order, m_loaded, m_line);
            return &storeProduct(m_order, m_item);
        }
        showFieldOf(fault.value ? fault.value : &m_line.PEM_QTDITEPEM);
        if (BTNOK.hasFocus()) showField(TXTCODMATPEM);
        return nullptr;
    }

    bool endsItem(const QWidget* control) const override {
        return control == &TXTCUSDIGPEM || control == &TXTITEMPCOPEM ||
               (control == &TXTQTDITEPEM && m_item.hasCustomersPrice);
    }

    // The deposit of a product that is in the order is passed over. But who types without looking is still there
    // with his first Enter or Tab, and what he types before it may be a deposit.
    bool isMeantForDeposit() {
        if (!std::exchange(m_mayMeanDeposit, false) || !TXTQTDITEPEM.hasFocus()) return false;
        const QString typed = TXTQTDITEPEM.text();
        const bool isDeposit = typed.size() == 2 && typed[0] == '0' && ESTOQTDE.seek({typed});
        if (!isDeposit && !TXTQTDITEPEM.hasSelectedText()) return false;
        if (isDeposit && typed != m_line.PEM_CODTDEPEM)
            APRESENTA_KMENS("O PRODUTO JÁ ESTÁ NO PEDIDO, COM O DEPÓSITO " + m_line.PEM_CODTDEPEM +
                            ". PARA TROCÁ-LO, EXCLUA O PRODUTO E DIGITE-O DE NOVO.");
        TXTQTDITEPEM.SetASFLOAT(m_loaded.line.PEM_QTDITEPEM);
        showField(TXTQTDITEPEM);
        return true;
    }

    // Enter without a product: there are no more.
    void keyPressEvent(QKeyEvent* event) override {
        if (isEnter(*event) && TXTCODMATPEM.hasFocus() && TXTCODMATPEM.text().trimmed().isEmpty())
            return BTNCANCELA.setFocus();
        if (isEnter(*event) && isMeantForDeposit()) return;
        // The customer's purchase order is refused without the item that each product is in it.
        if (isEnter(*event) && !m_order.campNUMPCOPED.isEmpty() && TXTITEMPCOPEM.ASINTEGER() == 0 &&
            endsItem(focusWidget()) && !TXTITEMPCOPEM.hasFocus())
            return TXTITEMPCOPEM.setFocus();
        ItemForm::keyPressEvent(event);
    }

    // Also called for the cursor of a page that another one takes the place of.
    bool focusNextPrevChild(bool forward) override {
        return (forward && TXTQTDITEPEM.isVisible() && isMeantForDeposit()) ||
               ItemForm::focusNextPrevChild(forward);
    }

    const std::optional<ReferencedNote> m_returned = returnedNote(m_order);
    bool m_mayMeanDeposit = false;
    double m_proposedPrice = 0;  // chosen for this item, or behind a total that nobody has typed
    QString m_proposedDeposit;  // under its CFOP
    TypedProduct m_item, m_loaded;
    TTKTBPEMSERePRO& m_line = m_item.line;

    LineEdit& TXTCODMATPEM = field(m_line.PEM_CODMATPEM, "TXTCODMATPEM");
    LineEdit& TXTCODTDEPEM = code(m_line.PEM_CODTDEPEM, ESTOQTDE, "TXTCODTDEPEM");
    TZNGETFLOAT& TXTQTDITEPEM = field(m_line.PEM_QTDITEPEM, 6, 4, "TXTQTDITEPEM");
    TZNGETFLOAT& TXTCUSDIGPEM = field(m_line.PEM_CUSDIGPEM, 7, 4, "TXTCUSDIGPEM");
    MaskedEdit& TXTCODFISPEM = cfop(m_line.PEM_CODFISPEM, "TXTCODFISPEM");
    QCheckBox& CHKMOVESTPEM =
        field(m_line.PEM_ISMOVESTPEM, "Efetua movimentação do estoque ?", "CHKMOVESTPEM");
    TZNGETINTEGER& TXTITEMPCOPEM = field(m_line.PEM_ITEMPCOPEM, "TXTITEMPCOPEM");
    TZNEDITGRID& GRDDESCRMAT = filledLines(m_line.PEM_TBDESCRMATSER, 3, "GRDDESCRMAT");
    CONTROL(QLabel, LBLCUSDIGPEM);
    CONTROL(QLabel, LBLUNIDADE);
    CONTROL(QLabel, LBLUNIVALPEM);
    CONTROL(QLabel, LBLNOMECSTICMPEM);
    CONTROL(QLabel, LBLNOMECSTPISPEM);
    CONTROL(QLabel, LBLNOMECSTFINPEM);
    CONTROL(QLabel, LBLNOMECSTIPIPEM);
    CONTROL(QLabel, LBLNOMECSOSNPEM);
    CONTROL(QLabel, LBLALIQICMPEM);
    CONTROL(QLabel, LBLAICMUFDPEM);
    CONTROL(QLabel, LBLPICMFCPPEM);
    CONTROL(QLabel, LBLCUSMEDENT);
    CONTROL(QLabel, LBLULTCUSENT);
};

}  // namespace

bool PED_DIGPRODUTO(TmanFATURPED& order) {
    REGISTRA("PED_DIGPRODUTO - Cliente: " + order.campCODCLIPED);
    if (order.campCODCLIPED.trimmed().isEmpty())
        return APRESENTA_KMENS(
            "CÓDIGO DO CLIENTE AINDA NÃO FOI INFORMADO. NÃO PODE INFORMAR PRODUTOS SEM A IDENTIFICAÇÃO DO CLIENTE.");
    TFRMPEDDIGPRODUTO form(order);
    form.exec();
    return true;
}
