#include "einvoice/nfe/sending_form.h"

#include "company/company_panel.h"
#include "framework/tables/data_modules.h"
#include "framework/ui/input_controls.h"
#include "framework/ui/messages.h"
#include "framework/ui/ranges.h"
#include "platform/ui/form.h"

class TFRMAEXREMESSAXMLPRODUTO : public Form {
  public:
    TFRMAEXREMESSAXMLPRODUTO() {
        setWindowTitle("Remessa de Nota Fiscal Eletrônica de Produto para aprovação ds SEFAZ");
        auto [left, right] = body().columns<2>();
        showCompanyIn(left);
        Panel next = right.group("No. da próxima Nota fiscal");
        next.row("Nota de emissão normal:", LBLNUMNFNEMP);
        next.row("Nota em Contingência:", LBLNUMCONEMP);
        Panel numbers = body().group("No. do Pedido");
        numbers.row("Inicial", TXTNUMEROPEDINI, "Final", TXTNUMEROPEDFIN,
                    "Último Pedido cadastrado (F6):", LBLNUMPEDINS);
        body().add(CHKFAZESTIMATIVA);
        body().add(CHKENVIAparaZUNO);
        CHKFAZESTIMATIVA.setToolTip(
            "Apresenta uma estimativa de quantos pedidos serão enviados, se confirmado");
        TXTNUMEROPEDINI.setToolTip("F6: Seleciona o último Número de Pedido de Vendas utilizado");
        onKey(TXTNUMEROPEDINI, Qt::Key_F6, [this] { TXTNUMEROPEDINI.SetASINTEGER(lastOrder()); });
        showNumbers();
    }

    SendingChoice choice() const {
        SendingChoice chosen{TXTNUMEROPEDINI.ASINTEGER(), TXTNUMEROPEDFIN.ASINTEGER(),
                             CHKFAZESTIMATIVA.isChecked(), CHKENVIAparaZUNO.isChecked()};
        AJUSTA_LIMITEdeNUMERO(chosen.last, 9999999);
        return chosen;
    }

  protected:
    bool confirm() override {
        if (!ALINHA_INTERVALOdeNUMERO(TXTNUMEROPEDINI, TXTNUMEROPEDFIN)) return true;
        APRESENTA_KMENS("NÚMERO DO PEDIDO DE VENDA INICIAL MAIOR QUE NÚMERO DO PEDIDO DE VENDA FINAL.");
        showField(TXTNUMEROPEDINI);
        return false;
    }

  private:
    static int lastOrder() { return DMARQUIVOS.TBARQINS.integer("NUMPEDINS"); }

    void showNumbers() {
        const Table& company = DMARQUIVOS.TBEMPREINS;
        LBLNUMNFNEMP.setNum(company.integer("NUMNFNEMP") + 1);
        LBLNUMCONEMP.setNum(company.integer("NUMCONEMP") + 1);
        LBLNUMPEDINS.setNum(lastOrder());
    }

    CONTROL(QLabel, LBLNUMNFNEMP);
    CONTROL(QLabel, LBLNUMCONEMP);
    CONTROL(QLabel, LBLNUMPEDINS);
    CONTROL(TZNGETINTEGER, TXTNUMEROPEDINI, 7);
    CONTROL(TZNGETINTEGER, TXTNUMEROPEDFIN, 7);
    CONTROL(QCheckBox, CHKFAZESTIMATIVA, "Faz somente estimativa, sem remessa ?");
    CONTROL(QCheckBox, CHKENVIAparaZUNO, "Envia o XML para a Zuno para análise ?");
};

std::optional<SendingChoice> askWhatToSend() {
    TFRMAEXREMESSAXMLPRODUTO form;
    return form.exec() ? std::optional(form.choice()) : std::nullopt;
}
