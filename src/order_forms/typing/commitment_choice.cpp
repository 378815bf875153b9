#include "order_forms/typing/commitment_choice.h"

#include <QLineEdit>

#include "finance/commitments/commitment_deletion.h"
#include "finance/commitments/commitment_tables.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/filters.h"
#include "framework/ui/dialogs/record_choice.h"
#include "framework/ui/messages.h"
#include "framework/ui/number_cell.h"

namespace {

Table& commitments = DMCONTAS.TBCONTACOM;

class TFRMCONTACOMESCOLHECOMPROMISSO : public TFRMZNESCOLHA {
  public:
    TFRMCONTACOMESCOLHECOMPROMISSO()
        : TFRMZNESCOLHA(
              commitments,
              {{"Código", "CLIFORCOM", 100},
               {"Referência", "REFECOM", 150},
               {"Previsão", "PRELIQCOM", 95},
               {"Valor Líquido (R$)", {}, 130, inPicture(commitments, "VALLIQCZ", "@E 999,999,999.99")}}) {
        setWindowTitle("Identificação de um Compromisso Em Aberto");
        BTNCANCELA.setText("&Cancela");
        actions(BTNEXCLUI);
        connect(&BTNEXCLUI, &QPushButton::clicked, this, [this] {
            if (DBGGRIDINICIAL.currentRow() >= 0 && CONTACOM_EXCLUSAO({}, {}, opcCOM_CONFIRMACAO))
                commitments.first();
            DBGGRIDINICIAL.reload();
            DBGGRIDINICIAL.setFocus();
        });
    }

  private:
    CONTROL(Button, BTNEXCLUI, "E&xclui", "edit-delete");
};

QString filterOf(const CommitmentSelection& selection) {
    QString filter = "TIPOCOMCOM = " + Table::quoted(selection.kind);
    if (!selection.party.isEmpty()) filter += " AND CLIFORCOM = " + Table::quoted(selection.party);
    if (!selection.situation.isEmpty()) filter += " AND SITUACOM = " + Table::quoted(selection.situation);
    if (const QString& company = znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO; !company.isEmpty())
        filter += " AND (CODEMPCOM = '' OR CODEMPCOM = " + Table::quoted(company) + ")";
    return filter;
}

}  // namespace

bool ESCOLHE_COMPROMISSO(const CommitmentSelection& selection, QLineEdit* reference, QLineEdit* party) {
    REGISTRA("ESCOLHE_COMPROMISSO");
    QString chosenParty, chosenReference;
    {
        const Position position(commitments);
        TtrataFILTER::FILTER_ATIVA(commitments, filterOf(selection));
        if (commitments.atEnd())
            return !selection.party.isEmpty() &&
                   APRESENTA_KMENS(
                       "NÃO EXISTEM COMPROMISSOS CADASTRADOS PARA O CÓDIGO INFORMADO.\r\nCódigo: " +
                       selection.party);
        if (!TFRMCONTACOMESCOLHECOMPROMISSO().ESC_EXECUTA()) return false;
        chosenParty = commitments.text("CLIFORCOM");
        chosenReference = commitments.text("REFECOM");
    }
    if (party) party->setText(chosenParty);
    if (reference) reference->setText(chosenReference);
    return CONTACOM.seek({chosenParty, chosenReference});
}
