// Typing transfers between deposits.
#include "framework/state/trace.h"
#include "products/stock/deposits.h"
#include "products/stock/windows/movement_form.h"

namespace {

class TFRMESTOQMOVTRANSFERENCIA : public NewMovementForm {
  public:
    TFRMESTOQMOVTRANSFERENCIA()
        : NewMovementForm("Movimentação de Estoque - Tranferência de Depósito", {.CODTDEMOV = {}}) {
        LineEdit& target = mandatory(code(m_movement.SGCODTDEMV, ESTOQTDE, "TXTSGCODTDEMV"));
        TZNGETFLOAT& cost = mandatory(field(m_movement.CUSUNITMOV, 13, 4, "TXTCUSUNIT"));
        Panel page = body(), document = page.group("Identificação da transferência"),
              product = addProduct(page);
        Panel from = page.group("Movimentação de Saida"), to = page.group("Movimentação de Entrada");
        TXTNUMNOTA.setLength(KTAMANHOdoNUMNOTA - 2);  // "-E" and "-S" follow it
        document.row("No. do Documento", TXTNUMNOTA, "Data da Transferência", TXTDATACONT);
        product.row("Quantidade", TXTQTDEMOV, "Total do movto (R$)", LBLTOTALMOV);
        addDeposit(from);
        addCostCentreAndProject(from);
        to.row("Depósito", target, nameOf(m_movement.SGCODTDEMV));
        to.row("Saldo - Qtde", LBLSALDOENTRADA);
        to.row("Custo Unitário", cost);
        BTNOK.setToolTip(" Inclui o movimento e se posiciona em um novo Documento ");

        whenChanged(TXTCODTDEMOV, [this] { return holdsOwnGoods(m_movement.CODTDEMOV); });
        whenChanged(target, [this] { return holdsOwnGoods(m_movement.SGCODTDEMV); });
        whenEdited(cost, [this] { follow(); });
        follow();
    }

  private:
    bool holdsOwnGoods(const QString& deposit) {
        follow();
        return possessionOfDeposit(deposit) == "E" ||
               refuse(deposit,
                      "TRANSFERÊNCIA SOMENTE ENTRE DEPÓSITOS DE PRODUTOS DA EMPRESA E EM SEU PODER.");
    }

    // Another product proposes its average cost.
    void showFigures(const Cursor* product) override {
        if (std::exchange(m_costOf, m_movement.CODMATMOV) != m_movement.CODMATMOV)
            m_movement.CUSUNITMOV = product ? product->number("CUSMEDENT") : 0;
        LBLSALDOENTRADA.setText(balanceText({m_movement.CODMATMOV, m_movement.SGCODTDEMV}));
    }

    bool confirmValues() override {
        if (!holdsOwnGoods(m_movement.CODTDEMOV) || !holdsOwnGoods(m_movement.SGCODTDEMV)) return false;
        if (GERA_MOVIMENTACAOdeTRANSFERENCIA(typedMovement())) {
            REGISTRA("TRANSFERENCIA_PREPARA_EDICAO");
            m_movement = {.CODTDEMOV = {}};
            noteSaved();
            follow();
            showValues();
        }
        showField(TXTNUMNOTA);
        return false;
    }

    QString m_costOf;
    QLineEdit& LBLSALDOENTRADA = amount("LBLSALDOENTRADA");
};

}  // namespace

void typeTransfers() {
    TFRMESTOQMOVTRANSFERENCIA().exec();
}
