// Altering a stored entry or exit. Its key stays.
#include "framework/state/trace.h"
#include "framework/text/numbers.h"
#include "framework/ui/messages.h"
#include "products/catalogue/products.h"
#include "products/stock/compositions.h"
#include "products/stock/deposits.h"
#include "products/stock/movement_origins.h"
#include "products/stock/numbered_movements.h"
#include "products/stock/windows/movement_form.h"

namespace {

// What a production took of its components stays, unless the user wants that of today's composition.
bool isToFollowComposition(const TmanESTOQMOV& production) {
    QMap<QString, double> taken, wanted;
    for (const TmanESTOQMOV& exit : componentExitsOf(production)) taken[exit.CODMATMOV] = exit.QTDEMOV;
    for (const auto& [component, quantity] : ESTOQEXP_LEITEM(production.CODMATMOV, msgSEM_MENSAGEM))
        wanted[component] = FLOAT_ROUND(quantity * production.QTDEMOV, 4);
    return !taken.isEmpty() && taken != wanted &&
           SIM_NAO("A composição do produto mudou desde esta produção.",
                   "N_Confirma a baixa dos componentes pela composição atual ?");
}

class AlterationForm : public MovementForm {
  protected:
    AlterationForm(const QString& title, const TmanESTOQMOV& loaded)
        : MovementForm(title, loaded), m_loaded(loaded) {
        m_key.row("Produto", shown("LBLCODMATMOV", ESTOQMAT.PESQNOME(loaded.CODMATMOV)));
        m_key.row("No. do Documento", shown("LBLNUMNOTA", loaded.NUMNOTAMOV));
        m_key.row("Depósito", shown("LBLCODTDEMOV", ESTOQTDE.PESQNOME(loaded.CODTDEMOV)));
        CMBORIGEMMOV.setEnabled(loaded.ORIGDOMOV != "F");
    }

    bool confirmValues() override {
        // What becomes a production takes its components, what has been none gives them back.
        const bool becomesProduction =
            m_movement.ORIGEMMOV == KORIGEM_PRODUCAO && lastProductionTook() != "N";
        m_movement.ISBAIXAosCOMPONENTES =
            m_movement.ORIGEMMOV == m_loaded.ORIGEMMOV ? m_loaded.ISBAIXAosCOMPONENTES : becomesProduction;
        if (m_movement == m_loaded && !isToFollowComposition(m_loaded)) return true;
        if (alterMovement(m_movement, m_loaded)) return true;
        showField(TXTDATACONT);
        return false;
    }

    const TmanESTOQMOV m_loaded;
    Panel m_key = body().group("Identificação do movimento"), m_fields = body().group("Dados do movimento");
};

struct TFRMESTOQMOVALTENTRADA : AlterationForm {
    explicit TFRMESTOQMOVALTENTRADA(const TmanESTOQMOV& loaded)
        : AlterationForm("Altera Movimentação de estoque - Entrada", loaded) {
        REGISTRA("ALTENTRADA_PREPARA_EDICAO");
        m_fields.row("Data da Entrada (Contábil)", TXTDATACONT);
        m_fields.row("Data do Documento", field(m_movement.DATAEMIMOV, "TXTDATAEMISS"));
        m_fields.row("Origem", CMBORIGEMMOV);
        m_fields.row("Quantidade", TXTQTDEMOV);
        m_fields.row("Custo Unitário", mandatory(field(m_movement.CUSUNITMOV, 13, 6, "TXTCUSUNIT")));
        TZNGETFLOAT& value = mandatory(field(m_movement.VALUNIMOV, 9, 6, "TXTVALUNIMOV"));
        m_fields.row("Valor Unitário", value);
        // Goods that have cost what was paid for them still do when the price is corrected.
        whenTyped(value, [this] {
            if (std::exchange(m_price, m_movement.VALUNIMOV) == m_movement.CUSUNITMOV)
                m_movement.CUSUNITMOV = m_price;
        });
    }
    double m_price = m_loaded.VALUNIMOV;
};

struct TFRMESTOQMOVALTSAIDA : AlterationForm {
    explicit TFRMESTOQMOVALTSAIDA(const TmanESTOQMOV& loaded)
        : AlterationForm("Altera Movimentação de estoque - Saida", loaded) {
        REGISTRA("ALTSAIDA_PREPARA_EDICAO");
        m_fields.row("Data da Saida (Contábil)", TXTDATACONT);
        m_fields.row("Destino", CMBORIGEMMOV);
        m_fields.row("Qtde de Saida", TXTQTDEMOV);
        addCostCentreAndProject(m_fields);
        addRequester(m_fields);
    }
};

}  // namespace

void ESTOQMOV_ALTERACAO(const TmanESTOQMOV& loaded) {
    REGISTRA("ESTOQMOV_ALTERACAO");
    if (loaded.isEntry())
        TFRMESTOQMOVALTENTRADA(loaded).exec();
    else
        TFRMESTOQMOVALTSAIDA(loaded).exec();
}
