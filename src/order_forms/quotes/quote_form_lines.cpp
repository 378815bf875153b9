// The two tabs on which the lines of a quote are typed: above the fields of one, below all of them.
#include <QHeaderView>

#include "billing_tables/billing_parameters.h"
#include "framework/state/trace.h"
#include "framework/text/numbers.h"
#include "framework/ui/edit_grid.h"
#include "framework/ui/messages.h"
#include "order_forms/quotes/quote_form.h"
#include "orders/quotes/quote_lines.h"
#include "parties/customer_prices.h"
#include "products/catalogue/products.h"
#include "products/fiscal/cfop.h"

namespace {

using Line = TTKTBPEMSERePRO;
const QString kListKeys = "   (↓ vai à lista, Enter altera, Del exclui)";

QList<LineColumn> columnsOf(const TKTBPEMSERePRO& lines, bool areProducts) {
    const auto amount = [&lines](const char* title, double Line::*field, const char* picture) {
        const auto cell = [&lines, field, picture](int row) {
            return GridCell{lines[row].isLive() ? TRANSF(lines[row].*field, picture) : QString()};
        };
        return LineColumn{title, 110, cell, Qt::AlignRight};
    };
    const auto code = [&lines, areProducts](int row) {
        return GridCell{areProducts ? lines[row].PEM_CODMATPEM
                                    : PREPARA_NUMEROdoITEM(lines[row].PEM_CODMATPEM)};
    };
    const auto description = [&lines](int row) {
        return lines[row].isLive() ? GridCell{lines[row].CTV_TBDESCRMATSER.value(0)}
                                   : GridCell{"   * Excluído *", colors::Red};
    };
    return {{areProducts ? "Produto" : "Item", areProducts ? 130 : 50, code},
            {"Descrição", 260, description},
            amount("Quantidade", &Line::PEM_QTDITEPEM, "@T 9,999,999.9999"),
            amount("Unitário", &Line::PEM_CUSUNIPEM, "@T 99,999,999.9999"),
            amount("Total", &Line::PEM_VALITEPEM, "@T 999,999,999.99")};
}

}  // namespace

void TFRMFATURCTVINCALT::addProducts(Panel page) {
    auto [item, product] = page.columns<2>();
    item.row("Código", mandatory(TXTCODMATPEM), "F2 Preços do cliente");
    item.row("Quantidade", mandatory(TXTQTDITEPEM));
    item.row("Valor unitário", mandatory(TXTCUSDIGPEM), LBLUNIVALPEM);
    MaskedEdit& operation = cfop(m_product.PEM_CODFISPEM, "TXTCODFISPEM");
    item.row("CFOP do produto", operation);
    item.row("Pedido de Compra", field(m_product.PEM_NUMPCOPEM, 15, "TXTNUMPCOPEM"), "No. do Ítem",
             TXTITEMPCOPEM);
    product.group("Descrição do Produto").add(mandatory(GRDDESCRMAT));
    GRDDESCRMAT.setEnabled(ABREFLAG(flg05ABREDESCR) == "S");
    product.row("Preço de Venda", LBLPRECOdeVENDA);
    product.row("% máximo desconto", LBLDESMAXCTV);
    product.row("Último Custo (R$)", LBLULTCUSENT);
    item.row("", BTNMATOK, BTNMATEXCLUI);
    addList(page.group("Produtos solicitados" + kListKeys), LBXPRODUTOS, m_quote.KTBCTVPRODUTOS,
            TXTCODMATPEM);

    const double limit = DMARQUIVOS.TBARQINS.number("DESMAXINS");
    QCheckBox& reserves = field(m_quote.ISFAZRESCTV, "Cotação Faz Reserva dos Produtos ?", "CHKFAZRESCTV");
    whenChanged(reserves, [this] {
        bool& isReserved = m_quote.ISFAZRESCTV;
        if (isReserved && !m_reserves) isReserved = acceptsReservations(m_quote);
        m_reserves = isReserved;
        return true;
    });
    page.row(reserves, "% máximo de desconto (Instalação) :",
             adopt(*new QLabel(limit == 99 ? "Não disponível" : TRANSF(limit, "@T 99.99")), "LBLDESMAXINS"));

    lookUp(TXTCODMATPEM, [this] {
        chooseProduct(
            TXTCODMATPEM, m_product, m_shownProduct, [this] { return m_product == m_shownProduct; },
            [this] { return followProduct(); });
    });
    ESTOQMAT.acceptSmallLetters(TXTCODMATPEM);
    onKey(TXTCODMATPEM, Qt::Key_F2, [this] { SELECIONAdaTABELAdePRECOS(m_quote.CODCLICTV, TXTCODMATPEM); });
    lookUp(TXTCUSDIGPEM, [this] {
        if (!ESTOQMAT.seek({m_shownProduct.PEM_CODMATPEM})) return;
        const QString priceTable =
            SELECIONA_PRECOdoPRODUTO(TXTCUSDIGPEM, m_quote.CODCLICTV, currencyOf(m_quote));
        if (priceTable.isEmpty()) return;
        m_product.PEM_CODPREPEM = priceTable;
        m_product.PEM_UNIVALPEM = ABREFLAG(flg04UNIVALMAT);
        LBLUNIVALPEM.setText(piecesOfPrice(m_product.PEM_UNIVALPEM));
    });
    whenChanged(TXTCODMATPEM, [this] {
        const QString former = m_shownProduct.PEM_CODMATPEM, &code = m_product.PEM_CODMATPEM;
        if (!followProduct()) return false;
        const Line* known = PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(m_quote.KTBCTVPRODUTOS, code);
        if (known && known->isLive() && code != former) tellOfLine(TXTQTDITEPEM, *known);
        return true;
    });
    whenChanged(operation,
                [this] { return LIVROFIS.DBSEEK(m_product.PEM_CODFISPEM, msgCOM_MENSAGEM, tpinfOPCIONAL); });
    whenPressed(BTNMATOK, [this] { storeProduct(); });
    whenPressed(BTNMATEXCLUI, [this] {
        deleteProduct(PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(m_quote.KTBCTVPRODUTOS, TXTCODMATPEM.text()));
    });
}

void TFRMFATURCTVINCALT::addServices(Panel page) {
    auto [item, withheld] = page.columns<2>();
    item.row("Serviço", mandatory(TXTITEMSERCTV), "Quantidade",
             mandatory(field(m_service.PEM_QTDITEPEM, 6, 3, "TXTQTDITESER")));
    item.row(LBLCUSTODIGSER, mandatory(field(m_service.PEM_CUSDIGPEM, 8, 4, "TXTCUSTODIGSER")));
    item.group("Descrição do Serviço").add(mandatory(GRDDESCRSER));
    addWithholdings(withheld, m_service);
    withheld.row(BTNSEROK, BTNSEREXCLUI);
    addList(page.group("Serviços do pedido" + kListKeys), LBXSERVICOS, m_quote.KTBCTVSERVICOS, TXTITEMSERCTV);

    whenChanged(TXTITEMSERCTV, [this] {
        followServiceNumber();
        return true;
    });
    whenPressed(BTNSEROK, [this] { storeService(); });
    whenPressed(BTNSEREXCLUI, [this] {
        deleteService(PEM_PESQUISA_SERVICOnaTABELA(m_quote.KTBCTVSERVICOS, TXTITEMSERCTV.ASINTEGER()));
    });
}

void TFRMFATURCTVINCALT::addList(Panel box, LineGrid& grid, TKTBPEMSERePRO& lines, QWidget& key) {
    const bool areProducts = &grid == &LBXPRODUTOS;
    grid.setColumns(columnsOf(lines, areProducts));
    grid.horizontalHeader()->setStretchLastSection(false);
    grid.horizontalHeader()->setSectionResizeMode(1, QHeaderView::Stretch);
    box.add(grid);
    onKey(key, Qt::Key_Down, [&grid] { grid.setFocus(); });
    connect(&grid, &LineGrid::doubleClicked, this, [this, &grid] { openLine(grid); });
    for (const int enter : {Qt::Key_Return, Qt::Key_Enter})
        onKey(grid, enter, [this, &grid] { openLine(grid); });
    onKey(grid, Qt::Key_Delete, [this, &grid, &lines, areProducts] {
        if (grid.currentRow() < 0 || !mayDropItems()) return;
        Line* line = &lines[grid.currentRow()];
        areProducts ? deleteProduct(line) : deleteService(line);
    });
}

void TFRMFATURCTVINCALT::openLine(LineGrid& grid) {
    const int row = grid.currentRow();
    if (row < 0 || !mayDropItems()) return;
    if (&grid == &LBXPRODUTOS) {
        PREPARA_NOVO_PRODUTO();
        m_product.PEM_CODMATPEM = m_quote.KTBCTVPRODUTOS[row].PEM_CODMATPEM;
        const bool isUsable = followProduct();
        showValues();
        showField(isUsable ? static_cast<QWidget&>(TXTQTDITEPEM) : TXTCODMATPEM);
    } else {
        PREPARA_NOVO_SERVICO();
        m_shownServiceNumber = 0;
        m_serviceNumber = m_quote.KTBCTVSERVICOS[row].PEM_CODMATPEM.toInt();
        followServiceNumber();
        showValues();
        showFieldOf(&m_service.PEM_QTDITEPEM);
    }
}

// On "no" the cursor is in the line that was not confirmed.
bool TFRMFATURCTVINCALT::mayDropItems() {
    takeValues();
    const bool hasProduct = !m_product.PEM_CODMATPEM.isEmpty() && m_product != m_shownProduct;
    if ((!hasProduct && m_service == m_shownService) || mayDropUnconfirmedItem()) return true;
    showField(hasProduct ? BTNMATOK : BTNSEROK);
    return false;
}

// Products

void TFRMFATURCTVINCALT::PREPARA_NOVO_PRODUTO() {
    REGISTRA("PREPARA_NOVO_PRODUTO");
    m_product = {};
    m_product.CTV_TBDESCRMATSER.clear();
    m_shownProduct = m_product;
    for (QLabel* figure : {&LBLPRECOdeVENDA, &LBLDESMAXCTV, &LBLULTCUSENT}) figure->setText("---");
    LBLUNIVALPEM.clear();
    TXTCUSDIGPEM.setEnabled(true);
    m_hasCustomersPrice = false;
    showQuote();
}

bool TFRMFATURCTVINCALT::followProduct() {
    const QString code = m_product.PEM_CODMATPEM;
    if (code.trimmed().isEmpty() || code == m_shownProduct.PEM_CODMATPEM) return true;
    if (!ESTOQMAT_DBSEEK_VALIDANDO_SITUACAO(code) || !MAT_VERIFICAseLIBERADOparaFATURAMENTO()) return false;
    LBLULTCUSENT.setText(TRANSF(ESTOQMAT.table.number("ULTCUSENT"), "@T 99,999,999.9999"));
    const Line proposed = showProposal();
    const Line* known = PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(m_quote.KTBCTVPRODUTOS, code);
    m_product = known && known->isLive() ? *known : proposed;
    // A customer's own price, which was proposed in another currency, has to be corrected.
    if (m_product.PEM_CUSDIGPEM != proposed.PEM_CUSDIGPEM) TXTCUSDIGPEM.setEnabled(true);
    LBLUNIVALPEM.setText(piecesOfPrice(m_product.PEM_UNIVALPEM));
    // As the controls give it back, so that only what the user changes counts as a change.
    showValues();
    takeValues();
    m_shownProduct = m_product;
    return true;
}

// Of the current product, for the quote's customer.
TTKTBPEMSERePRO TFRMFATURCTVINCALT::showProposal() {
    const auto [proposed, isCustomersPrice] = proposeProduct(m_quote);
    LBLPRECOdeVENDA.setText(TRANSF(proposed.CTV_PRECOVENCTV, "@T 999,999,999.9999"));
    LBLDESMAXCTV.setText(TRANSF(proposed.CTV_DESMAXCTV, "@T 99.99"));
    m_hasCustomersPrice = isCustomersPrice;
    TXTCUSDIGPEM.setEnabled(!(isCustomersPrice && isNew()));
    return proposed;
}

// Also that of the one which is being typed.
void TFRMFATURCTVINCALT::renewProductPrices() {
    TKTBPEMSERePRO& lines = m_quote.KTBCTVPRODUTOS;
    lines << m_product << m_shownProduct;
    renewPrices(m_quote);
    m_shownProduct = lines.takeLast();
    m_product = lines.takeLast();
    if (ESTOQMAT.seek({m_shownProduct.PEM_CODMATPEM})) showProposal();
}

void TFRMFATURCTVINCALT::renewProductCfops() {
    std::optional<TypedCfop> typed;
    if (m_withCustomer.isTyped(Brought::Cfop) ||
        (m_hasTypedMain && isAsTyped(m_quote.CODCLICTV, m_quote.CODFISCTV, m_typedMain)))
        typed = m_typedMain;
    followCfop(m_quote, m_withTypedLines, typed);
    const Line* line =
        PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(m_quote.KTBCTVPRODUTOS, m_shownProduct.PEM_CODMATPEM);
    if (line && line->isLive() && m_product.PEM_CODFISPEM == m_shownProduct.PEM_CODFISPEM)
        m_product.PEM_CODFISPEM = m_shownProduct.PEM_CODFISPEM = line->PEM_CODFISPEM;
}

void TFRMFATURCTVINCALT::storeProduct() {
    REGISTRA("BTNMATOKClick");
    const bool isStored = PRODUTOS_MANUT_KMENS(m_quote, m_product);
    if (isStored) {
        m_withTypedLines = m_quote;
        m_withCustomer.noteOrigins(m_withTypedLines.ORIGENSCTV);
        const Line* line =
            PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(m_quote.KTBCTVPRODUTOS, m_product.PEM_CODMATPEM);
        if (lacksDiscount(m_quote, *line)) m_typedSince << line->PEM_CODMATPEM;
        const int row = int(line - m_quote.KTBCTVPRODUTOS.constData());
        PREPARA_NOVO_PRODUTO();
        LBXPRODUTOS.setCurrentCell(row, 0);
    }
    showField(m_shownProduct.PEM_CODMATPEM.isEmpty() ? static_cast<QWidget&>(TXTCODMATPEM) : TXTQTDITEPEM);
}

// A deleted line stays in the list. Typed again it is a new one.
void TFRMFATURCTVINCALT::deleteProduct(Line* line) {
    REGISTRA("BTNMATEXCLUIClick");
    if (!line) APRESENTA_KMENS("CÓDIGO DO PRODUTO INFORMADO PARA EXCLUSÃO INEXISTENTE NA COTAÇÃO.");
    if (line && SIM_NAO("Confirma EXCLUSÃO do Produto desta cotação ?", "N")) {
        line->PEM_FLAGALT = fmEXCLUSAO;
        m_typedSince.remove(line->PEM_CODMATPEM);
        PREPARA_NOVO_PRODUTO();
    }
    showField(TXTCODMATPEM);
}

// Services

void TFRMFATURCTVINCALT::PREPARA_NOVO_SERVICO() {
    REGISTRA("PREPARA_NOVO_SERVICO");
    m_service = {};
    m_service.CTV_TBDESCRMATSER.clear();
    proposeWithholdings(m_quote, m_service);
    m_shownService = m_service;
    m_serviceNumber = m_shownServiceNumber = freeServiceNumber(m_quote.KTBCTVSERVICOS);
    showQuote();
}

void TFRMFATURCTVINCALT::followServiceNumber() {
    if (m_serviceNumber == 0 || std::exchange(m_shownServiceNumber, m_serviceNumber) == m_serviceNumber)
        return;
    const Line* known = PEM_PESQUISA_SERVICOnaTABELA(m_quote.KTBCTVSERVICOS, m_serviceNumber);
    if (known && known->isLive()) m_shownService = m_service = *known;
}

// Typed or stored.
bool TFRMFATURCTVINCALT::hasService() {
    takeValues();
    return m_service != m_shownService ||
           PEM_PESQUISA_SERVICOnaTABELA(m_quote.KTBCTVSERVICOS, m_serviceNumber);
}

void TFRMFATURCTVINCALT::storeService() {
    REGISTRA("BTNSEROKClick");
    const int number = m_serviceNumber != 0 ? m_serviceNumber : freeServiceNumber(m_quote.KTBCTVSERVICOS);
    if (SERVICOS_MANUT_KMENS(m_quote, number, m_service)) {
        const Line& line = *PEM_PESQUISA_SERVICOnaTABELA(m_quote.KTBCTVSERVICOS, number);
        const auto isTyped = [&](const auto entersBase) {
            return m_service.*entersBase != m_shownService.*entersBase;
        };
        if (!m_typedServices.contains(line.PEM_CODMATPEM) ||
            std::ranges::any_of(kProposedWithholdings, isTyped))
            m_typedServices.insert(line.PEM_CODMATPEM, {m_quote, line});
        if (lacksDiscount(m_quote, line)) m_typedSince << line.PEM_CODMATPEM;
        PREPARA_NOVO_SERVICO();
    }
    showField(TXTITEMSERCTV);
}

void TFRMFATURCTVINCALT::deleteService(Line* line) {
    REGISTRA("BTNSEREXCLUIClick");
    if (!line) APRESENTA_KMENS("CÓDIGO DO SERVICO INFORMADO PARA EXCLUSÃO INEXISTENTE NA COTAÇÃO.");
    if (line && SIM_NAO("Confirma EXCLUSÃO do Serviço desta cotação ?", "N")) {
        line->PEM_FLAGALT = fmEXCLUSAO;
        line->PEM_QTDITEPEM = line->PEM_CUSDIGPEM = 0;
        m_typedServices.remove(line->PEM_CODMATPEM);
        m_typedSince.remove(line->PEM_CODMATPEM);
        PREPARA_NOVO_SERVICO();
    }
    showField(TXTITEMSERCTV);
}
