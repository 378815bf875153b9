// Voids the number of a note that was never authorised.
#include "einvoice/engine/electronic_invoices.h"
#include "einvoice/events/event_recording.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "framework/ui/new_day.h"
#include "order_forms/events/event_form.h"
#include "order_forms/events/note_events.h"
#include "orders/record/order_store.h"

class TFRMFATURPEDINUTILIZANFeM : public EventForm {
  public:
    TFRMFATURPEDINUTILIZANFeM(const TmanFATURPED& order, TznTRATANFeM& invoices)
        : EventForm(order, {.caption = "Confirma Inutilização do Número da Nota Fiscal de Produtos ?",
                            .noteCaption = "No. da NFeM - RPS",
                            .textCaption = "Motivo da Inutilização",
                            .customer = "LBLCODCLIPED",
                            .memo = "MEMDESCRCANPED",
                            .longest = 240,
                            .type = opeMOTIVOdoCANCELAMENTO,
                            .whenEmpty = "MOTIVO DA INUTILIZAÇÃO NÃO FOI INFORMADO. CAMPO OBRIGATÓRIO.",
                            .whenShort = "MOTIVO DA INUTILIZAÇÃO DEVERÁ TER PELO MENOS 15 CARACTERES."}),
          m_loaded(order),
          m_invoices(invoices) {
        showNote(body().columns<1>()[0]);  // apart, or its labels would be aligned with the long one below
        askForText();
    }

    std::optional<Registration> voiding;  // after OK

  private:
    bool proceed() override {
        REGISTRA("INUTILIZANFeM_MANUT_KMENS");
        voiding = registerVoiding(m_invoices, m_loaded, text());
        return voiding.has_value();
    }

    const TmanFATURPED& m_loaded;
    TznTRATANFeM& m_invoices;
};

bool FATURPED_INUTILIZANFeM() {
    REGISTRA("=1=>FATURPED_INUTILIZANFeM");
    offerNewDay();
    TmanFATURPED order;
    FATURPED_PREPVAR(order, fmCANCELAMENTO);
    if (!APRESENTA_KMENS(objectionToVoidingNumbers())) return false;
    if (order.awaitsAuthority())
        return APRESENTA_KMENS(
            "NOTA FISCAL ELETRÔNICA ESTÁ AGUARDANDO APROVAÇÃO. NÃO PODE SER INUTILIZADA.\r\n"
            "Efetue primeiro o Retorno do Processamento da NFeM.");
    TznTRATANFeM invoices;
    if (!invoices.NFE_INICIALIZA_COMPONENTES(tpnfDEMERCADORIA)) return false;
    TFRMFATURPEDINUTILIZANFeM form(order, invoices);
    if (!form.exec() || !recordVoiding(order, *form.voiding)) return false;
    TznOBRVCL::MENSAGEM("Inutilização concluída com Sucesso.", somSUCESSO, "Inutilização de Nota Fiscal");
    return true;
}
