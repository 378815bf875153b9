// The opening balances of a product in its deposits.
#include "finance/commitments/commitment_party.h"
#include "framework/state/rights.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "products/catalogue/product_codes.h"
#include "products/catalogue/products.h"
#include "products/stock/deposits.h"
#include "products/stock/movements.h"
#include "products/stock/windows/stock_form.h"

namespace {

constexpr int kRight = 122;

QString faultOfPossessor(const StockPosition& position) {
    const bool isNamed = !position.possessor.isEmpty(), hasKind = position.possessorKind != "N";
    if (position.isOwn() && isNamed)
        return "DEPÓSITO INFORMADO É DE MATERIAL DA EMPRESA E EM SEU PODER. NÃO PODE TER CÓDIGO DO POSSUIDOR.";
    if (!position.isOwn() && !isNamed)
        return "DEPÓSITO INFORMADO É DE MATERIAL DE TERCEIROS OU EM PODER DE TERCEIROS. DEVE SER INFORMADO O CÓDIGO DO POSSUIDOR.";
    if (isNamed && !hasKind)
        return "NÃO FOI INFORMADO O TIPO DO POSSUIDOR PARA O RESPECTIVO CÓDIGO DO CLIENTE/FORNECEDOR.";
    if (isNamed && !CLIFOR_DBSEEK(position.possessorKind, position.possessor, msgSEM_MENSAGEM))
        return KMENS_GERAL;
    if (!isNamed && hasKind)
        return "INFORMADO O TIPO DO POSSUIDOR SEM O RESPECTIVO CÓDIGO DO CLIENTE/FORNECEDOR.";
    return {};
}

QString faultOfBalance(const OpeningBalance& opening) {
    if (opening.quantity < 0) return "SALDO ANTERIOR EM QUANTIDADE DO PRODUTO NÃO PODE SER MENOR QUE ZERO.";
    if (opening.quantity == 0 && opening.value != 0)
        return "VALOR TOTAL DO PRODUTO INFORMADO SEM A RESPECTIVA QUANTIDADE.";
    if (opening.quantity != 0 && opening.value == 0)
        return "QUANTIDADE DO PRODUTO INFORMADA SEM O RESPECTIVO VALOR TOTAL.";
    return {};
}

// OK records a position and stays open for the next one.
class TFRMESTOQDEPINCALT : public StockForm {
  public:
    TFRMESTOQDEPINCALT(const QString& product, const QString& name);

  private:
    bool confirmValues() override;
    void refresh();
    void choose(const StockPosition& position);
    void follow();
    void remove();

    StockPosition m_position;
    OpeningBalance m_opening, m_stored;
    double m_unitCost = 0;
    QList<StockPosition> m_listed;
    QVariantList m_loaded;  // the key of the stored position whose balance the fields show

    CONTROL(ListBox, LBXDEPOSITOS, 57, 5);
    CONTROL(QLabel, LBLCODPOSDEP);
    Button& BTNEXCLUI = button("BTNEXCLUI", "E&xclusão do Depósito", "edit-delete", [this] { remove(); });
};

TFRMESTOQDEPINCALT::TFRMESTOQDEPINCALT(const QString& product, const QString& name)
    : StockForm("Cadastro de Produtos - Atualiza Depósitos", fmALTERACAO, "ESTOQDEP"), m_position{product} {
    LineEdit &depositCode = code(m_position.deposit, ESTOQTDE, "TXTCODTDEDEP"),
             &location = code(m_opening.location, ESTOQLOC, "TXTCODLOCDEP");
    TZNGETFLOAT& unitCost = field(m_unitCost, 12, 4, "TXTCUSTOUNITARIO");
    Panel page = body();
    page.row("Produto", shown("LBLCODIGOMAT", product + " - " + name));
    page.group("Depósitos do Produto").add(LBXDEPOSITOS);
    Panel deposit = page.group("Depósito"), possessor = page.group("Possuidor"),
          balance = page.group("Saldo anterior");
    deposit.row("Código", depositCode, nameOf(m_position.deposit));
    deposit.row("Código de Posse", LBLCODPOSDEP);
    addPossessor(possessor, m_position.possessorKind, m_position.possessor, [this] { follow(); });
    balance.row("Localização", location, nameOf(m_opening.location));
    TZNGETFLOAT& quantity = field(m_opening.quantity, "TXTQTDEANT");
    balance.row("Quantidade", quantity);
    balance.row("Custo Unitário (R$)", unitCost);
    balance.row("Valor Total (R$)", field(m_opening.value, "TXTVALESTANT"));
    actions(BTNEXCLUI);
    BTNCANCELA.setText("&Saida");
    setMandatory(depositCode);

    whenEdited(depositCode, [this] { follow(); });
    for (QLineEdit* factor : {&quantity, &unitCost})
        whenTyped(*factor, [this] {
            if (m_unitCost != 0) m_opening.value = CALCULA_VALOR_TOTAL(m_opening.quantity, m_unitCost);
        });
    for (const auto picked : {&QListWidget::itemClicked, &QListWidget::itemActivated})
        connect(&LBXDEPOSITOS, picked, this,
                [this](QListWidgetItem* line) { choose(m_listed[LBXDEPOSITOS.row(line)]); });
    refresh();
    choose({product});
}

void TFRMESTOQDEPINCALT::refresh() {
    m_listed = positionsOf(m_position.product);
    QStringList lines;
    for (const StockPosition& listed : m_listed)
        lines << QStringList{listed.deposit, listed.possessorKind,
                             listed.possessor.isEmpty() ? "-" : listed.possessor,
                             ESTOQTDE.PESQNOME(listed.deposit, sdaSEM_CODIGO)}
                     .join('|');
    LBXDEPOSITOS.setLines(lines);
    LBXDEPOSITOS.setCurrentRow(0);
    m_opening = {};
    m_unitCost = 0;
    noteSaved();
    choose({.product = m_position.product, .deposit = {}});
}

void TFRMESTOQDEPINCALT::choose(const StockPosition& chosen) {
    m_position = chosen;
    follow();
    showValues();
    showFieldOf(&m_position.deposit);
}

// The balance follows the position that is named. What was typed for one that does not exist yet stays.
void TFRMESTOQDEPINCALT::follow() {
    m_position.possession = possessionOfDeposit(m_position.deposit);
    LBLCODPOSDEP.setText(m_position.deposit.isEmpty() ? QString() : possessionText(m_position.possession));
    const bool exists = ESTOQDEP_LESALDOS(m_position);
    BTNEXCLUI.setEnabled(exists);
    const QVariantList key = exists ? m_position.key() : QVariantList();
    if (std::exchange(m_loaded, key) == key) return;
    const Table& stored = ESTOQDEP.table;
    m_opening = exists ? OpeningBalance{stored.text("CODLOCDEP"), stored.number("QTDEANT"),
                                        stored.number("VALESTANT")}
                       : OpeningBalance();
    m_stored = m_opening;
    m_unitCost = 0;
}

bool TFRMESTOQDEPINCALT::confirmValues() {
    const QString& deposit = m_position.deposit;
    if (TznOBRVCL::ISSTREMPTY(deposit)) return refuse(deposit, "CÓDIGO DO DEPOSITO NÃO FOI INFORMADO.");
    if (!ESTOQTDE.DBSEEK(deposit, msgSEM_MENSAGEM)) return refuse(deposit, KMENS_GERAL);
    m_position.possession = possessionOfDeposit(deposit);
    if (!passes(faultOfPossessor(m_position), m_position.possessor)) return false;
    if (!ESTOQLOC.DBSEEK(m_opening.location, msgSEM_MENSAGEM, tpinfOPCIONAL))
        return refuse(m_opening.location, KMENS_GERAL);
    if (!passes(faultOfBalance(m_opening), m_opening.quantity)) return false;
    if (!ATUALIZA_POSICAOdoESTOQUEdoDEPOSITO(m_position, m_opening, m_stored))
        return refuse(m_opening.quantity, KMENS_GERAL);
    refresh();
    return false;
}

void TFRMESTOQDEPINCALT::remove() {
    if (!APRESENTA_KMENS(whyPositionMustStay(m_position)) ||
        !SIM_NAO("Confirma EXCLUSÃO do Depósito deste produto ?", "N"))
        return;
    if (ESTOQDEP_EXCLUSAO(m_position))
        refresh();
    else
        APRESENTA_KMENS(KMENS_GERAL);
}

}  // namespace

void ESTOQDEP_INCALT(const QString& product, const QString& name) {
    REGISTRA("ESTOQDEP_INCALT");
    if (!USUACESSO(kRight)) return;
    const OpenTables tables(ESTOQDEP.relatedTables + stockMovementTables());
    if (!tables) return;
    const Position place(ESTOQMAT.table);
    if (TznOBRVCL::ISSTREMPTY(product))
        APRESENTA_KMENS("CÓDIGO DO PRODUTO AINDA NÃO FOI INFORMADO. NÃO PODE INFORMAR DEPOSITOS.");
    else if (!ESTOQMAT.seek({product}))
        APRESENTA_KMENS(
            "PRODUTO AINDA NÃO FOI GRAVADO. CONFIRME A SUA INCLUSÃO ANTES DE INFORMAR OS DEPÓSITOS.");
    else
        TFRMESTOQDEPINCALT(product, name).exec();
}
