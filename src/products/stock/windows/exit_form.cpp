// Typing exits, a line for each product of a document.
#include "products/stock/windows/movement_form.h"

namespace {

class TFRMESTOQMOVSAIDA : public ProductLineForm {
  public:
    explicit TFRMESTOQMOVSAIDA(TypingMemory& memory)
        : ProductLineForm("Movimentação de Estoque - Saida", "S", memory) {
        Panel page = body(), document = page.group("Documento"), possessor = page.group("Possuidor");
        document.row("No. do Documento", TXTNUMNOTA);
        document.row("Data da Saida (Contábil)", TXTDATACONT, "Destino", CMBORIGEMMOV);
        addCostCentreAndProject(document);
        addRequester(document);
        addPossessor(possessor, m_movement.TIPCODMOV, m_movement.CLIFORMOV, [this] { follow(); });
        Panel product = addProduct(page), line = page.group("Movimentação de Saída");
        product.row("Custo Médio", LBLCUSMEDENT);
        addDeposit(line);
        line.row("Quantidade", TXTQTDEMOV);
        line.row("Custo unitário (R$)", LBLCUSUNIT, "Total do movto (R$)", LBLTOTALMOV);
        follow();
    }

  private:
    void showFigures(const Cursor* product) override {
        m_movement.CUSUNITMOV = product ? APURACAOdoCUSTO_UNITARIO() : 0;
        LBLCUSMEDENT.setText(costText(product ? product->number("CUSMEDENT") : 0));
        LBLCUSUNIT.setText(costText(m_movement.CUSUNITMOV));
    }

    QLineEdit &LBLCUSMEDENT = amount("LBLCUSMEDENT"), &LBLCUSUNIT = amount("LBLCUSUNIT");
};

}  // namespace

void typeExits(TypingMemory& memory) {
    TFRMESTOQMOVSAIDA(memory).exec();
}
