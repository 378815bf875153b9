// Cancels an issued note.
#include "einvoice/engine/electronic_invoices.h"
#include "einvoice/events/event_recording.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "framework/ui/new_day.h"
#include "order_forms/events/event_form.h"
#include "order_forms/events/note_events.h"
#include "orders/integration/cancellation.h"
#include "orders/integration/quote_link.h"

class TFRMFATURPEDCANCELANFeM : public EventForm {
  public:
    // Without `invoices` no authority is told.
    TFRMFATURPEDCANCELANFeM(const StoredOrder& order, TznTRATANFeM* invoices)
        : EventForm(order, cancellationWording("Confirma Cancelamento da Nota Fiscal de Mercadoria ?",
                                               "No. da NFeM - RPS")),
          m_invoices(invoices),
          m_hasQuote(order.campNUMCOTPED && seekQuote(order.campNUMCOTPED)) {
        auto [left, right] = body().columns<2>();
        showNote(left).row("No. do Evento", LBLNUMEVECANP);
        showTimes(right, "Cancelamento:", 1);
        askForText();
        showQuote();
    }

    bool cancelsQuote() const { return RADCANCELACOTACAO.index() == Cancel; }
    std::optional<Registration> cancellation;  // after OK

  private:
    enum QuoteChoice { Cancel, Keep, Undecided };

    void showQuote() {
        LBLNUMCOTPED.setText(m_hasQuote ? QString::number(m_order.campNUMCOTPED) : "Não Tem");
        LBLDATSOLCTV.setText(m_hasQuote ? TznOBRVCL::DTOC(DMFATURA.TBFATURCTV.date("DATSOLCTV")) : "-----");
        RADCANCELACOTACAO.setIndex(m_hasQuote && !m_mayCancelQuote ? Keep : Undecided);
        RADCANCELACOTACAO.setEnabled(m_mayCancelQuote);
        Panel quote = body().group("Cotação de Venda");
        quote.row("No. da cotação", LBLNUMCOTPED, "Data da cotação", LBLDATSOLCTV);
        quote.add(RADCANCELACOTACAO);
    }

    bool proceed() override {
        REGISTRA("CANCELANFeM_MANUT_KMENS");
        if (m_hasQuote && RADCANCELACOTACAO.index() == Undecided) {
            APRESENTA_KMENS(
                "PEDIDO DE VENDA TEM COTAÇÃO DE VENDA VINCULADA E NÃO FOI DEFINIDO SE A COTAÇÃO DEVERÁ SER CANCELADA OU NÃO.");
            showField(RADCANCELACOTACAO);
            return false;
        }
        if (!mayStillBeCancelled(m_order)) return false;
        cancellation = m_invoices ? registerCancellation(*m_invoices, m_order, text(), KHORAdoEVENTO)
                                  : Registration{{}, text()};
        return cancellation.has_value();
    }

    TznTRATANFeM* const m_invoices;
    const bool m_hasQuote;
    const bool m_mayCancelQuote = m_hasQuote && isLastOrderOfQuote(m_order);

    CONTROL(QLabel, LBLNUMEVECANP, "1");
    CONTROL(QLabel, LBLNUMCOTPED);
    CONTROL(QLabel, LBLDATSOLCTV);
    CONTROL(RadioGroup, RADCANCELACOTACAO, {},
            {"Cancela a cotação", "Não cancela a cotação", "Não se aplica"}, RadioGroup::Across);
};

bool FATURPED_CANCELANFeM(TmanFATURPED& order) {
    REGISTRA("=1=>FATURPED_CANCELANFeM");
    offerNewDay();
    std::optional<TznTRATANFeM> invoices;
    if (ISNFeMERCADORIA(order) && !invoices.emplace().NFE_INICIALIZA_COMPONENTES(tpnfDEMERCADORIA))
        return false;
    TFRMFATURPEDCANCELANFeM form(order, invoices ? &*invoices : nullptr);
    if (!form.exec() || !recordCancellation(order, *form.cancellation, form.cancelsQuote())) return false;
    tellOfCancellation(order, false);
    return true;
}
