// Sends an electronic correction letter.
#include "einvoice/engine/electronic_invoices.h"
#include "einvoice/events/event_recording.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/messages.h"
#include "framework/ui/new_day.h"
#include "order_forms/events/event_form.h"
#include "order_forms/events/note_events.h"
#include "orders/record/order_store.h"
#include "parties/customers.h"

using namespace TznOBRVCL;

class TFRMFATURPEDCARTACORRECAO : public EventForm {
  public:
    TFRMFATURPEDCARTACORRECAO(const StoredOrder& order, int sequence)
        : EventForm(order,
                    {.caption = "Carta de Correção Eletronica",
                     .noteCaption = "No. da NFeM",
                     .textCaption = "Descrição da Carta de Correção",
                     .customer = "LBLCODCLI",
                     .memo = "MEMDESCRCCEPED",
                     .longest = 1000,
                     .type = opeCARTAdeCORRECAO,
                     .whenEmpty = "DESCRIÇÃO DA CARTA DE CORREÇÃO NÃO FOI INFORMADA. CAMPO OBRIGATÓRIO.",
                     .whenShort = "DESCRIÇÃO DA CARTA DE CORREÇÃO DEVERÁ TER PELO MENOS 15 CARACTERES."}),
          m_sequence(sequence) {
        LBLVALCONTPED.setText(moneyText(order.campVALCONTPED));
        LBLNUMEVECCEP.setNum(sequence);
        auto [left, right] = body().columns<2>();
        showNote(left).row("Valor Total da Nota", LBLVALCONTPED);
        showTimes(right, "Geração da CCe:", 30).row("No. do Evento", LBLNUMEVECCEP);
        body().add(LBLLIMITEdeEVENTOS);
        askForText();
    }

    std::optional<Registration> letter;  // after OK

  private:
    // Sent while the form is open, so that a long text is not lost over a refusal.
    bool proceed() override {
        REGISTRA("CCE_MANUT_KMENS");
        TznTRATANFeM invoices;
        if (invoices.NFE_INICIALIZA_COMPONENTES(tpnfDEMERCADORIA))
            letter = registerCorrection(invoices, m_order, m_sequence, text(), KHORAdoEVENTO);
        return letter.has_value();
    }

    const int m_sequence;

    CONTROL(QLabel, LBLVALCONTPED);
    CONTROL(QLabel, LBLNUMEVECCEP);
    CONTROL(QLabel, LBLLIMITEdeEVENTOS,
            "No. máximo de eventos permitidos: 20. Sempre prevalece as informações da úlitima CCe enviada.");
};

static QString objectionToCorrecting(const StoredOrder& order) {
    if (!ISNFeMERCADORIA(order))
        return "GERAÇÃO DE CARTA DE CORREÇÃO ELETRÔNICA NÃO ESTÁ DISPONÍVEL. SOMENTE PODERÁ SER UTILIZADA PARA NOTA FISCAL ELETRÔNICA DE PRODUTOS.";
    if (order.campSITUAPED == "N") return "NOTA FISCAL AINDA NÃO EMITIDA. NÃO PODE GERAR CARTA DE CORREÇÃO.";
    if (order.campSITUAPED != "S")
        return "NOTA FISCAL JÁ ESTÁ CANCELADA NO CADASTRO DE PEDIDOS DE VENDAS. NÃO PODE MAIS GERAR CARTA DE CORREÇÃO.";
    if (order.campDATCONTPED > znGERAL.DATADIA)
        return "DATA DA GERAÇÃO DA CARTA DE CORRECAO É ANTERIOR A DATA DA EMISSÃO DA NOTA FISCAL.\r\nData da emissão: " +
               DTOC(order.campDATCONTPED) + "\r\nData da correção: " + DTOC(znGERAL.DATADIA);
    if (order.campEMITENFPED == "M")
        return "NOTA FISCAL EMITIDA COM CONTRATO. NÃO PODE SER CORRIGIDA.\r\nDEVERÁ SER CORRIGIDA A NOTA FISCAL DO CONTRATO.";
    return CONTACLI.DBSEEK(order.campCODCLIPED, msgSEM_MENSAGEM) ? QString() : KMENS_GERAL;
}

bool FATURPED_CARTACORRECAO() {
    REGISTRA("=1=>FATURPED_CARTACORRECAO");
    offerNewDay();
    TmanFATURPED order;
    FATURPED_PREPVAR(order, fmCANCELAMENTO);
    if (!APRESENTA_KMENS(objectionToCorrecting(order))) return false;
    TFRMFATURPEDCARTACORRECAO form(order, lettersOf(order).count + 1);
    if (!form.exec() || !recordCorrection(order, *form.letter)) return false;

    QString message = "Carta de Correção Eletônica enviada com Sucesso.";
    if (TEXTOparaXML(form.letter->text) != TEXTOparaXML(form.text()))
        message +=
            "\r\nATENÇÃO: A SEFAZ já tinha registrado esta carta, com o texto abaixo. Para outro texto, envie uma nova carta.\r\n" +
            form.letter->text;
    MENSAGEM(message, somSUCESSO, "Carta de Correção");
    return true;
}
