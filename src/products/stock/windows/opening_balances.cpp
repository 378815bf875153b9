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
        return "DEPÓSITO INFORMADO É DE MATERIAL DA EMPRESA E EM SEU PODER. NÃO PODE TER CÓDIGO DO "
               "POSSUIDOR.";
    if (!position.isOwn() && !isNamed)
        return "DEPÓSITO INFORMADO É DE MATERIAL DE TERCEIROS OU EM PODER DE TERCEIROS. DEVE SER INFORMADO O "
               "CÓDIGO DO POSSUIDOR.";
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
class TFRMESTOQDEPINCALT : public PossessorForm {
  public:
    TFRMESTOQDEPINCALT(const QString& product, const QString& name);

  private:
    bool confirm() override;
    StockPosition position() const;
    void refresh();
    void choose(const StockPosition& position);
    void follow();
    void showBalance(const OpeningBalance& opening);
    void remove();

    const QString m_product;
    QList<StockPosition> m_listed;
    QVariantList m_loaded;  // the key of the stored position whose balance the fields show

    CONTROL(ListBox, LBXDEPOSITOS, 57, 5);
    CONTROL(LineEdit, TXTCODTDEDEP, 2);
    CONTROL(QLabel, LBLNOMETDE);
    CONTROL(QLabel, LBLCODPOSDEP);
    CONTROL(LineEdit, TXTCODLOCDEP, 5);
    CONTROL(QLabel, LBLNOMELOC);
    CONTROL(TZNGETFLOAT, TXTQTDEANT, 8, 3);
    CONTROL(TZNGETFLOAT, TXTCUSTOUNITARIO, 12, 4);
    CONTROL(TZNGETFLOAT, TXTVALANTDEP, 12, 2);
    CONTROL(Button, BTNEXCLUI, "E&xclusão do Depósito", "edit-delete");
};

TFRMESTOQDEPINCALT::TFRMESTOQDEPINCALT(const QString& product, const QString& name)
    : PossessorForm("Cadastro de Produtos - Atualiza Depósitos"), m_product(product) {
    Panel page = body();
    page.row("Produto", shown("LBLCODIGOMAT", product), shown("LBLNOMEMAT", name));
    page.group("Depósitos do Produto").add(LBXDEPOSITOS);
    Panel deposit = page.group("Depósito"), possessor = page.group("Possuidor"),
          balance = page.group("Saldo anterior");
    deposit.row("Código", TXTCODTDEDEP, LBLNOMETDE);
    deposit.row("Código de Posse", LBLCODPOSDEP);
    addPossessor(possessor, [this] { follow(); });
    balance.row("Localização", TXTCODLOCDEP, LBLNOMELOC);
    balance.row("Quantidade", TXTQTDEANT);
    balance.row("Custo Unitário (R$)", TXTCUSTOUNITARIO);
    balance.row("Valor Total (R$)", TXTVALANTDEP);
    Panel::alignFields({deposit, possessor, balance});
    actions(BTNEXCLUI);
    BTNCANCELA.setText("&Saida");
    setMandatory(TXTCODTDEDEP);

    takesCodesOf(ESTOQTDE, TXTCODTDEDEP, nullptr, [this] {
        follow();
        return true;
    });
    takesCodesOf(ESTOQLOC, TXTCODLOCDEP, &LBLNOMELOC);
    whenLeft(TXTCUSTOUNITARIO, [this] {
        if (TXTCUSTOUNITARIO.ASFLOAT() != 0)
            TXTVALANTDEP.SetASFLOAT(CALCULA_VALOR_TOTAL(TXTQTDEANT.ASFLOAT(), TXTCUSTOUNITARIO.ASFLOAT()));
    });
    for (const auto picked : {&QListWidget::itemClicked, &QListWidget::itemActivated})
        connect(&LBXDEPOSITOS, picked, this,
                [this](QListWidgetItem* line) { choose(m_listed[LBXDEPOSITOS.row(line)]); });
    whenPressed(BTNEXCLUI, [this] { remove(); });
    refresh();
    choose({product});
}

StockPosition TFRMESTOQDEPINCALT::position() const {
    const QString deposit = TXTCODTDEDEP.text();
    return {m_product, deposit, possessionOfDeposit(deposit), possessorKind(), TXTCLIFOR.text().trimmed()};
}

void TFRMESTOQDEPINCALT::refresh() {
    m_listed = positionsOf(m_product);
    QStringList lines;
    for (const StockPosition& listed : m_listed)
        lines << QStringList{listed.deposit, listed.possessorKind,
                             listed.possessor.isEmpty() ? "-" : listed.possessor,
                             ESTOQTDE.PESQNOME(listed.deposit, sdaSEM_CODIGO)}
                     .join('|');
    LBXDEPOSITOS.setLines(lines);
    LBXDEPOSITOS.setCurrentRow(0);
    showBalance({});
    choose({.product = m_product, .deposit = {}});
}

void TFRMESTOQDEPINCALT::choose(const StockPosition& chosen) {
    TXTCODTDEDEP.setText(chosen.deposit);
    showPossessor(chosen.possessorKind, chosen.possessor);
    follow();
    showField(TXTCODTDEDEP);
}

// The fields follow the position that is named. What was typed for one that does not exist yet stays.
void TFRMESTOQDEPINCALT::follow() {
    const StockPosition named = position();
    LBLNOMETDE.setText(ESTOQTDE.PESQNOME(named.deposit, sdaSEM_CODIGO, tpinfOPCIONAL));
    LBLCODPOSDEP.setText(named.deposit.isEmpty() ? QString() : possessionText(named.possession));
    const bool exists = ESTOQDEP_LESALDOS(named);
    BTNEXCLUI.setEnabled(exists);
    const QVariantList key = exists ? named.key() : QVariantList();
    if (std::exchange(m_loaded, key) == key) return;
    const Table& stored = ESTOQDEP.table;
    showBalance(exists ? OpeningBalance{stored.text("CODLOCDEP"), stored.number("QTDEANT"),
                                        stored.number("VALESTANT")}
                       : OpeningBalance());
}

void TFRMESTOQDEPINCALT::showBalance(const OpeningBalance& opening) {
    TXTCODLOCDEP.setText(opening.location);
    LBLNOMELOC.setText(ESTOQLOC.PESQNOME(opening.location, sdaSEM_CODIGO, tpinfOPCIONAL));
    TXTQTDEANT.SetASFLOAT(opening.quantity);
    TXTCUSTOUNITARIO.SetASFLOAT(0);
    TXTVALANTDEP.SetASFLOAT(opening.value);
}

bool TFRMESTOQDEPINCALT::confirm() {
    const StockPosition named = position();
    const OpeningBalance opening{TXTCODLOCDEP.text(), TXTQTDEANT.ASFLOAT(), TXTVALANTDEP.ASFLOAT()};
    if (TznOBRVCL::ISSTREMPTY(named.deposit))
        return passes("CÓDIGO DO DEPOSITO NÃO FOI INFORMADO.", TXTCODTDEDEP);
    if (!ESTOQTDE.DBSEEK(named.deposit, msgSEM_MENSAGEM)) return passes(KMENS_GERAL, TXTCODTDEDEP);
    if (!passes(faultOfPossessor(named), TXTCLIFOR)) return false;
    if (!ESTOQLOC.DBSEEK(opening.location, msgSEM_MENSAGEM, tpinfOPCIONAL))
        return passes(KMENS_GERAL, TXTCODLOCDEP);
    if (!passes(faultOfBalance(opening), TXTQTDEANT)) return false;
    if (ATUALIZA_POSICAOdoESTOQUEdoDEPOSITO(named, opening))
        refresh();
    else
        APRESENTA_KMENS(KMENS_GERAL);
    return false;
}

void TFRMESTOQDEPINCALT::remove() {
    const StockPosition named = position();
    if (!APRESENTA_KMENS(whyPositionMustStay(named)) ||
        !SIM_NAO("Confirma EXCLUSÃO do Depósito deste produto ?", "N"))
        return;
    if (ESTOQDEP_EXCLUSAO(named))
        refresh();
    else
        APRESENTA_KMENS(KMENS_GERAL);
}

}  // namespace

void ESTOQDEP_INCALT(const QString& product, const QString& name) {
    REGISTRA("ESTOQDEP_INCALT");
    if (!USUACESSO(kRight)) return;
    const OpenTables tables(ESTOQDEP.relatedTables + Tables{&ESTOQDEP.table});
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
