#include "order_forms/quotes/situation_form.h"

#include "framework/registers/value_form.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "orders/quotes/quote_codes.h"
#include "orders/quotes/quote_orders.h"
#include "orders/quotes/quote_situation.h"
#include "parties/customers.h"
#include "products/fiscal/cfop.h"

namespace {

class TFRMFATURCTVATUALIZA : public ValueForm {
  public:
    explicit TFRMFATURCTVATUALIZA(TmanFATURCTV& quote) : m_quote(quote), m_situation(quote.SITUACTV) {
        REGISTRA("ATUALIZA_CTV_PREPARA_EDICAO");
        setWindowTitle("Atualização da Cotação de Venda");
        const auto label = [this](const char* name, const QString& text) -> QLabel& {
            return adopt(*new QLabel(text), name);
        };
        auto [left, right] = body().columns<2>();
        Panel which = left.group(QString("Cotação %1").arg(quote.NUMCOTCTV));
        which.row("Cliente:", label("LBLCODCLICTV", CONTACLI.PESQNOME(quote.CODCLICTV)));
        which.row("Código fiscal:", label("LBLCODFISCTV", LIVROFIS.PESQNOME(quote.CODFISCTV)));
        Panel request = right.group("Solicitação");
        request.row("Data", label("LBLDATSOLCTV", TznOBRVCL::DTOC(quote.DATSOLCTV)));
        request.row("Hora", label("LBLHORSOLCTV", quote.HORSOLCTV));
        body().group("Situação da cotação de Venda").row(list(m_situation, TRSITUACTV, "CMBSITUACTV"));
        body().group("Comentário sobre a situação (emitido na ordem de produção)").add(MEMCOMENTCTV);
        MEMCOMENTCTV.setText(quote.TBCOMENTCTV.join("").trimmed());
    }

  private:
    bool confirmValues() override {
        const QString before = m_quote.SITUACTV;
        if (!CTV_ATUALIZA_MANUT_KMENS(m_quote, m_situation, MEMCOMENTCTV.text())) {
            showFieldOf(&m_situation);
            return false;
        }
        if (m_quote.SITUACTV != before) tellOrders();
        return true;
    }

    // The user goes on with them in another window.
    void tellOrders() const {
        if (m_quote.SITUACTV != "F" && m_quote.SITUACTV != "D") return;
        QStringList numbers;
        for (const TmanFATURPED& order : ordersOf(m_quote)) numbers << QString::number(order.campNUMEROPED);
        APRESENTA_KMENS(QString("Pedido de venda gerado pela cotação %1: No. %2")
                            .arg(m_quote.NUMCOTCTV)
                            .arg(numbers.join(" e ")));
    }

    TmanFATURCTV& m_quote;
    QString m_situation;
    CONTROL(MemoEdit, MEMCOMENTCTV, 5, 400);
};

}  // namespace

bool chooseSituation(TmanFATURCTV& quote) {
    return TFRMFATURCTVATUALIZA(quote).exec();
}
