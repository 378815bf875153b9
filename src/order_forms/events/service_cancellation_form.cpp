// Cancels a service note that was sent to the city.
#include "einvoice/engine/electronic_invoices.h"
#include "einvoice/events/event_recording.h"
#include "einvoice/nfse/nfse_cancellation.h"
#include "einvoice/nfse/nfse_result.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "framework/ui/new_day.h"
#include "order_forms/events/event_form.h"
#include "order_forms/events/note_events.h"
#include "orders/integration/cancellation.h"
#include "orders/record/order.h"

class TFRMFATURPEDCANCELANFeS : public EventForm {
  public:
    explicit TFRMFATURPEDCANCELANFeS(const StoredOrder& order)
        : EventForm(order,
                    cancellationWording("Confirma Cancelamento da Nota Fiscal Eletrônica se Serviços ?",
                                        "No. da RPS")) {
        auto [left, right] = body().columns<2>();
        LBLNUMNFEPED.setText(numberAtCity(order));
        showNote(left).row("No. da NFeS", LBLNUMNFEPED);
        showTimes(right, "Cancelamento:", kNoLimit);
        askForText();
    }

  private:
    bool proceed() override { return mayStillBeCancelled(m_order); }

    CONTROL(QLabel, LBLNUMNFEPED);
};

bool FATURPED_CANCELANFeS(TmanFATURPED& order) {
    REGISTRA("=1=>FATURPED_CANCELANFeS");
    offerNewDay();
    TznTRATANFeM invoices;
    if (!invoices.NFE_INICIALIZA_COMPONENTES(tpnfDESERVICO)) return false;
    TFRMFATURPEDCANCELANFeS form(order);
    if (!form.exec()) return false;
    const bool isConfirmed = cancelAtCity(invoices.oznNFEMeNFES, order, form.text());
    if (!isConfirmed && !(SIM_NAO("O CANCELAMENTO APRESENTOU ALGUMA IRREGULARIDADE.\r\n"
                                  "ATENÇÃO. PODERA CONTINUAR E FAZER O CANCELAMENTO SOMENTE NO SISTEMA ZUNO.",
                                  "Efetua o Cancelamento no Zuno ?") &&
                          mayStillBeCancelled(order)))
        return false;
    if (!recordCancellation(order, {{}, form.text()}, false))
        return isConfirmed &&
               APRESENTA_KMENS(
                   "A PREFEITURA JÁ CANCELOU A NOTA, MAS O PEDIDO DE VENDA NÃO FOI ATUALIZADO.\r\n"
                   "Repita a operação e confirme o cancelamento somente no sistema.");
    tellOfCancellation(order, isConfirmed);
    return true;
}
