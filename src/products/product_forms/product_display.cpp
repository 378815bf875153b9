// The window that shows all about a product.
#include <span>

#include "framework/codes/code_tables.h"
#include "framework/codes/suite_codes.h"
#include "framework/registers/register_form.h"
#include "framework/tables/pictures.h"
#include "framework/text/numbers.h"
#include "framework/text/texts.h"
#include "framework/ui/messages.h"
#include "platform/ui/picture_box.h"
#include "products/catalogue/manufacturers.h"
#include "products/catalogue/product_record.h"
#include "products/product_forms/product_forms.h"
#include "products/stock/positions.h"

namespace {

Table& products = DMESTOQUE.TBESTOQmat;

// A column as it is shown: numbers with a picture, others as they are stored.
struct Shown {
    const char *caption, *column, *picture = nullptr;
};
constexpr const char *kQuantity = "@T 99,999,999.999", *kUnitValue = "@T 999,999,999.9999",
                     *kAmount = "@T 999,999,999,999.99", *kRate = "@T 999.99";

constexpr Shown kStock[] = {{"Código Projeto", "CODPRJMAT"},
                            {"Apropriação", "CODTCCMAT"},
                            {"Custo de Tabela (R$)", "CUSTABMAT", kUnitValue},
                            {"Estoque Mínimo", "ESTMINMAT", kQuantity},
                            {"Estoque Máximo", "ESTMAXMAT", kQuantity},
                            {"Lote de Compra", "LOTECOMP", kQuantity},
                            {"Ponto de Pedido", "PONTOPED", kQuantity},
                            {"Fator de Conversão", "FATCORMAT", kQuantity}};
constexpr Shown kPrices[] = {{"Valor em R$", "PRECOVEN", kUnitValue},
                             {"Valor em Moeda/%", "PREVENMOE", kUnitValue},
                             {"% máximo de desconto", "DESMAXMAT", kRate}};
constexpr Shown kWeights[] = {{"Bruto", "PESOBRUMAT", "@T 9999.99999"},
                              {"Líquido", "PESOLIQMAT", "@T 9999.99999"}};
constexpr Shown kRates[] = {
    {"PIS (R$)", "ALIPISVMAT", kUnitValue},    {"COFINS (R$)", "ALIFINVMAT", kUnitValue},
    {"ICMS (%)", "ALIICMMAT", kRate},          {"IPI (%)", "ALIQIPIMAT", kRate},
    {"% Redução do IPI", "PERREDIPI", kRate},  {"IVA da S.T. (%)", "STRPERMAT", "@T 999.999"},
    {"IVA da S.T. (R$)", "STRVALMAT", kAmount}};
constexpr Shown kFiscalCodes[] = {{"Classificação fiscal", "CLASFISMAT"},
                                  {"C.E. da S.T.", "CODCESTMAT"},
                                  {"CST do ICMS", "SITTRI1MAT"},
                                  {"Última geração da IN86", "DATGERIN86"}};
constexpr Shown kFci[] = {{"Código da FCI", "NUMFCIMAT"}, {"Alíq.(%)", "MATVALOR1", kRate}};
constexpr Shown kRequests[] = {{"Última de departamento", "NUMSOLDMAT"},
                               {"Última de cotação", "NUMSOLCMAT"},
                               {"Emissão", "DTSOLEMI"},
                               {"Baixa", "DTSOLBAI"},
                               {"Cotação de compra", "NUMCTCMAT"}};
constexpr Shown kQuotations[] = {{"Última", "ULTCTCMAT"},
                                 {"Emissão", "DATCTCMAT"},
                                 {"Aprovação", "RECCTCMAT"},
                                 {"Quantidade", "QTDCTCMAT"}};
constexpr Shown kPurchases[] = {{"Último", "ULTPDCMAT"},
                                {"Emissão", "DATPDCMAT"},
                                {"Recebimento", "RECPDCMAT"},
                                {"Quantidade", "QTDPDCMAT"}};
constexpr Shown kAccounts[] = {{"Conta Contábil do Material", "CONTAMAT"},
                               {"Conta Contábil de Débito (Saidas)", "CTBMATDEB"}};
constexpr Shown kQuantities[] = {{"Início do exercício", "QTDEEXE", kQuantity},
                                 {"Saldo Anterior", "QTDEANT", kQuantity},
                                 {"Entradas", "QTDEENT", kQuantity},
                                 {"Saídas", "QTDESAI", kQuantity},
                                 {"Saldo Atual", "QTDEATU", kQuantity},
                                 {"-Pedidos de vendas :", "QTDEPED", kQuantity},
                                 {"-Cotações de vendas :", "QTDEJACOT", kQuantity},
                                 {"+Pedidos de compras :", "QTDEJACOM", kQuantity}};
constexpr Shown kValues[] = {
    {"Início do exercício", "VALESTEXE", kAmount}, {"Saldo Anterior", "VALESTANT", kAmount},
    {"Saldo Atual", "VALESTATU", kAmount},         {"Custo Médio", "CUSMEDENT", kUnitValue},
    {"Último Custo", "ULTCUSENT", kUnitValue},     {"Último valor unitário", "ULTVALENT", kUnitValue}};
constexpr Shown kLastMovements[] = {{"Entrada", "DTULTENT"}, {"Saída", "DTULTSAI"}};

QString situationOfRequest() {
    static const QHash<QString, QString> situations = {
        {"N", "Não Tem"},   {"A", "Em Aberto"},     {"E", "Cotação Já Emitida"},
        {"C", "Cancelada"}, {"P", "Baixa Parcial"}, {"B", "Baixa Total"}};
    return situations.value(products.text("SITSOLCMAT"), "Cód.Inválido");
}

QString yesOrNo(TflgFLAGMAT flag, TsdaGERAL output) {
    return TRSIMNAO(ABREFLAG(flag), output, trsnASSUME_NAO);
}

// The figures of a position, or their sums, in two lines.
struct PositionFigures {
    std::array<double, 7> quantities{};  // opening, in, out, current, sales, purchases, available
    double openingValue = 0, value = 0;

    static PositionFigures ofCurrent() {
        const auto number = [](const char* column) { return ESTOQDEP.table.number(column); };
        return {{number("QTDEANT"), number("QTDEENT"), number("QTDESAI"), number("QTDEATU"),
                 number("QTDEPED") + number("QTDEJACOT"), number("QTDEJACOM"),
                 APURA_SALDO_TOTALdaQTDEdoDEPOSITO()},
                number("VALESTANT"),
                valueOfPosition()};
    }
    void add(const PositionFigures& other) {
        for (size_t i = 0; i < quantities.size(); ++i) quantities[i] += other.quantities[i];
        openingValue += other.openingValue;
        value += other.value;
    }
    QStringList lines(const QString& title) const {
        QString first = title.leftJustified(15) + TRANSF(quantities[0], "@E 99999,999.999");
        for (const double quantity : std::span(quantities).subspan(1))
            first += TRANSF(quantity, "@E 99999,999.99");
        return {first, SPACE(13) + TRANSF(openingValue, "@E 9999,999,999.99") + SPACE(21) +
                           TRANSF(value, "@E 9999,999,999.99")};
    }
};

QString titleOf(const StockPosition& position) {
    return (position.deposit.leftJustified(2) + " " + position.possession + " " + position.possessor)
        .trimmed();
}

class TFRMESTOQMATMOSTRA : public RegisterForm {
  public:
    TFRMESTOQMATMOSTRA(TmanESTOQMAT& product, TfmINCALT mode);

  private:
    QLabel& show(Panel page, const char* caption, const QByteArray& name, const QString& text);
    void show(Panel page, std::span<const Shown> columns);
    void showFigure(Panel page, const char* caption, const char* name, const QString& text);
    void addHeadings(Panel page, const QString& line, const ListBox& list);
    void readPositions();
    void addGeneral(Panel page);
    void addLists(Panel page);
    void addBilling(Panel page);
    void addTaxes(Panel page);
    void addPurchases(Panel page);
    void addBalances(Panel page);
    void addDeposits(Panel page);
    void openMonths();

    const TmanESTOQMAT& m_product;
    QList<StockPosition> KTBdosDEPOSITOS;

    CONTROL(PictureBox, IMGIMAGEMMAT);
    CONTROL(ListBox, LBXDEPOSITOS, 14, 4);
    CONTROL(ListBox, LBXFABRICANTES, 14, 4);
    CONTROL(ListBox, LBXPRECOS, 76, 5);
    CONTROL(ListBox, LBXSALDOporDEPOSITO, 101, 10);
    CONTROL(Button, BTNSALDOSMENSAIS, "Saldos &Mensais por Depósito");
};

TFRMESTOQMATMOSTRA::TFRMESTOQMATMOSTRA(TmanESTOQMAT& product, TfmINCALT mode)
    : RegisterForm(product, mode), m_product(product) {
    readPositions();
    addGeneral(body().tab("&Geral"));
    show(body().tab("&Estoque"), kStock);
    addBilling(body().tab("&Faturamento"));
    addTaxes(body().tab("F&iscal"));
    addPurchases(body().tab("&Compras"));
    show(body().tab("Co&ntábil"), kAccounts);
    addBalances(body().tab("Sa&ldos"));
    addDeposits(body().tab("&Depósitos"));
}

QLabel& TFRMESTOQMATMOSTRA::show(Panel page, const char* caption, const QByteArray& name,
                                 const QString& text) {
    QLabel& label = adopt(*new QLabel(text), ("LBL" + name).constData());
    label.setTextInteractionFlags(Qt::TextSelectableByMouse);
    QFont font = label.font();
    font.setBold(true);
    label.setFont(font);
    page.row(caption, label, "");  // the width that is left goes behind it
    return label;
}

void TFRMESTOQMATMOSTRA::show(Panel page, std::span<const Shown> columns) {
    for (const auto& [caption, column, picture] : columns) {
        if (picture)
            showFigure(page, caption, column, TRANSF(products.number(column), picture));
        else
            show(page, caption, column, products.text(column).trimmed());
    }
}

void TFRMESTOQMATMOSTRA::showFigure(Panel page, const char* caption, const char* name, const QString& text) {
    QLabel& figure = show(page, caption, name, text);
    figure.setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    figure.setFixedWidth(figure.fontMetrics().horizontalAdvance("999.999.999.999,99"));
}

void TFRMESTOQMATMOSTRA::addHeadings(Panel page, const QString& line, const ListBox& list) {
    QLabel& headings = adopt(*new QLabel(line), "LBLCABECALHO");
    headings.setFont(list.font());
    headings.setIndent(5);
    page.add(headings);
}

void TFRMESTOQMATMOSTRA::readPositions() {
    Table& positions = ESTOQDEP.table;
    const QString& code = m_product.campCODIGOMAT;
    if (!positions.isOpen()) return;
    PositionFigures total;
    for (bool found = positions.seek(code); found && positions.text("CODMATDEP") == code;
         found = positions.next()) {
        const StockPosition& position = KTBdosDEPOSITOS.emplace_back(StockPosition::of(positions));
        LBXDEPOSITOS.addItem(JUNCAOdeSTRINGS(position.deposit, position.possessor, "/"));
        const PositionFigures figures = PositionFigures::ofCurrent();
        LBXSALDOporDEPOSITO.addItems(figures.lines(titleOf(position)));
        total.add(figures);
    }
    if (!KTBdosDEPOSITOS.isEmpty()) LBXSALDOporDEPOSITO.addItems(total.lines(SPACE(13) + " ="));
    LBXSALDOporDEPOSITO.setCurrentRow(0);
}

void TFRMESTOQMATMOSTRA::addGeneral(Panel page) {
    const TmanESTOQMAT& p = m_product;
    auto [texts, right] = page.columns<2>();
    show(texts, "Código do Produto", "CODIGOMAT", p.campCODIGOMAT);
    show(texts, "Nome do Produto", "NOMEMAT", p.campNOMEMAT);
    show(texts, "Descrição do Produto", "DESCRMAT1", p.DESCRMAT1);
    show(texts, "", "DESCRMAT2", p.DESCRMAT2);
    show(texts, "Código de Barras", "CODBARMAT", p.campCODBARMAT);
    show(texts, "Unidade", "CODUNIMAT", p.campCODUNIMAT);
    show(texts, "Grupo do Produto", "GRUPOMAT", p.campGRUPOMAT);
    show(texts, "Tipo do Produto", "CODTMAMAT", ESTOQTMA.PESQNOME(p.campCODTMAMAT));
    show(texts, "Situação do Produto", "SITUATIMAT", TznADM::ADM_TRSITUATIxxx.textOf(p.campSITUATIMAT));
    show(texts, "Tem Componentes ?", "TEMCOMPMAT", yesOrNo(flg01TEMCOMPMAT, sdaCOM_CODIGO));
    show(texts, "É Componente ?", "EHCOMPONE", yesOrNo(flg02Eh_COMPONE, sdaCOM_CODIGO));
    show(texts, "Situação da Composição", "SITCOMPMAT",
         ABREFLAG(flg01TEMCOMPMAT) == "S" ? ESTOQMAT_TRSITCOMPMAT.textOf(ABREFLAG(flg15SITCOMPMAT))
                                          : "Não se aplica");
    right.group(JUNCAOdeSTRINGS("Imagem", p.campIMAGEMMAT, ": ")).add(IMGIMAGEMMAT);
    TmanIMAGEM::IMG_APRESENTACAOdeIMAGEM("ESTOQMAT", p.campIMAGEMMAT, IMGIMAGEMMAT);
    addLists(right);
}

void TFRMESTOQMATMOSTRA::addLists(Panel page) {
    auto [deposits, manufacturers] = page.columns<2>();
    deposits.group("Depósitos").add(LBXDEPOSITOS);
    manufacturers.group("Fabricantes").add(LBXFABRICANTES);
    if (ESTOQBAR.table.isOpen()) LBXFABRICANTES.setLines(manufacturersOf(m_product.campCODIGOMAT));
    connect(&LBXDEPOSITOS, &QListWidget::itemActivated, this, [this](QListWidgetItem* line) {
        if (ESTOQDEP_LESALDOS(KTBdosDEPOSITOS[LBXDEPOSITOS.row(line)])) ESTOQDEP.MOSTRA();
    });
    connect(&LBXFABRICANTES, &QListWidget::itemActivated, this, [this](const QListWidgetItem* line) {
        if (ESTOQBAR.seek({m_product.campCODIGOMAT, line->text()})) return ESTOQBAR.MOSTRA();
        APRESENTA_KMENS("FABRICANTE NÃO CADASTRADO PARA O PRODUTO INFORMADO.\r\nProduto: " +
                        m_product.campCODIGOMAT + "\r\nFabricante: " + line->text());
    });
}

void TFRMESTOQMATMOSTRA::addBilling(Panel page) {
    show(page, "Observação Padrão", "OBSPADMAT", m_product.campOBSPADMAT);
    show(page, "Bloqueio para Faturamento ?:", "BLOQFATMAT", OBR_TRBLOQxxx.textOf(m_product.campBLOQFATMAT));
    auto [price, weights] = page.columns<2>();
    price = price.group("Preço de Venda");
    show(price, kPrices);
    show(price, "Unidade de Valor", "UNIVALMAT",
         ESTOQMAT_TRUNIVALMAT(unidCODIGOtoTEXTO, m_product.campUNIVALMAT).toString());
    show(weights.group("Peso por unidade (Em Kg)"), kWeights);

    addHeadings(page, "Tabela               Valor em R$ Valor em Moeda    Peso Bruto  Peso Líquido",
                LBXPRECOS);
    page.add(LBXPRECOS);
    for (const TKTBMATPRECOS& row : m_product.KTBMATPRECOS)
        if (row.exists())
            LBXPRECOS.addItem(row.PRE_CODPREMPR.leftJustified(17) +
                              TRANSF(row.PRE_PREVENMPR, "@E 99,999,999.9999") +
                              TRANSF(row.PRE_PREMOEMPR, "@E 99,999,999.9999") +
                              TRANSF(row.PRE_PESBRUMPR, "@E 9999,999.99999") +
                              TRANSF(row.PRE_PESLIQMPR, "@E 9999,999.99999"));
}

void TFRMESTOQMATMOSTRA::addTaxes(Panel page) {
    auto [codes, rates] = page.columns<2>();
    show(codes.group("Códigos"), kFiscalCodes);
    show(rates.group("Alíquotas"), kRates);
    Panel fci = page.group("FCI - Ficha de Conteúdo de Importação");
    show(fci, kFci);
    show(fci, "Origem da geração", "ORIGFCIMAT", ESTOQMAT_TRORIGFCIMAT.textOf(m_product.campORIGFCIMAT));
}

void TFRMESTOQMATMOSTRA::addPurchases(Panel page) {
    auto [requests, orders] = page.columns<2>();
    requests = requests.group("Solicitações");
    show(requests, kRequests);
    show(requests, "Situação", "SITSOLCMAT", situationOfRequest());
    show(requests, "Marcado pela simulação", "EMISOLSIMU", yesOrNo(flg13EMISOLSIMU, sdaSEM_CODIGO));
    show(requests, "Marcado por departamento", "EMISOLCWEB", yesOrNo(flg17EMISOLCWEB, sdaSEM_CODIGO));
    show(orders.group("Cotações de compra"), kQuotations);
    show(orders.group("Pedidos de compra"), kPurchases);
}

void TFRMESTOQMATMOSTRA::addBalances(Panel page) {
    auto [quantities, values] = page.columns<2>();
    quantities = quantities.group("Quantidades");
    show(quantities, kQuantities);
    showFigure(quantities, "Saldo Total :", "SALDOTOTAL", TRANSF(APURA_SALDO_TOTAL_QTDE_GERAL(), kQuantity));
    show(values.group("Valores (R$)"), kValues);
    show(values.group("Último movimento"), kLastMovements);
    const QColor color = VERIFICA_SALDO_QUALCOLOR(products.number("QTDEATU"));
    for (const char* name : {"LBLQTDEATU", "LBLVALESTATU"})
        findChild<QLabel*>(name)->setStyleSheet("color: " + color.name());
}

void TFRMESTOQMATMOSTRA::addDeposits(Panel page) {
    addHeadings(
        page,
        SPACE(14) + "Saldo Anterior    Entradas      Saídas Saldo Atual     -Vendas    +Compras Saldo Total",
        LBXSALDOporDEPOSITO);
    page.add(LBXSALDOporDEPOSITO);
    page.row("E: da empresa   P: em Poder terceiros   T: de Terceiros", BTNSALDOSMENSAIS);
    connect(&BTNSALDOSMENSAIS, &QPushButton::clicked, this, &TFRMESTOQMATMOSTRA::openMonths);
    connect(&LBXSALDOporDEPOSITO, &QListWidget::itemActivated, this, &TFRMESTOQMATMOSTRA::openMonths);
}

void TFRMESTOQMATMOSTRA::openMonths() {
    const int chosen = LBXSALDOporDEPOSITO.currentRow() / 2;  // each has two lines
    if (!znGERAL.IS_I_ESTOQUE)
        APRESENTA_KMENS("SALDOS MENSAIS NÃO DISPONÍVEIS PARA ESTE SISTEMA.");
    else if (KTBdosDEPOSITOS.isEmpty())
        APRESENTA_KMENS("PRODUTO AINDA NÃO TEM SALDOS DISPONÍVEIS POR DEPOSITO.");
    else if (chosen == KTBdosDEPOSITOS.size())
        APRESENTA_KMENS(
            "PARA A LINHA DE TOTAL DOS DEPÓSITOS NÃO TEM SALDOS MENSAIS. SOMENTE PARA UM DETERMINADO DEPÓSITO.");
    else
        ESTOQMAT_CSMENSAL(KTBdosDEPOSITOS[chosen], titleOf(KTBdosDEPOSITOS[chosen]));
}

}  // namespace

void ESTOQMAT_MOSTRA() {
    const OpenTables opened(Tables{&ESTOQDEP.table, &ESTOQBAR.table});
    if (opened) openRegisterForm<TmanESTOQMAT, TFRMESTOQMATMOSTRA>(fmSEMALTERACAO);
}
