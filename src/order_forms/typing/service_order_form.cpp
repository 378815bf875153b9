// The header of an order for a service invoice or a rental receipt.
#include "billing_tables/services/municipal_services.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "order_forms/typing/item_form.h"
#include "order_forms/typing/order_form.h"
#include "orders/integration/issue_dates.h"
#include "orders/integration/quote_link.h"
#include "orders/integration/quoted_terms.h"
#include "orders/record/order_store.h"
#include "orders/texts/service_note_texts.h"
#include "parties/collaborators.h"
#include "parties/customers.h"
#include "parties/places/municipalities.h"

namespace {

class TFRMPEDINCALTSERVICOS : public OrderForm {
  public:
    TFRMPEDINCALTSERVICOS(const TmanFATURPED& order, TfmINCALT mode, const DocumentNumbers& numbers)
        : OrderForm(order, mode, numbers, ItemKind::Services) {
        REGISTRA("PEDIDO_SERVICO_PREPARA_EDICAO");
        setWindowTitle("Cadastro de Pedidos de Vendas de Serviços");
        addGeneral(addTab("&Geral"));
        addCustomersDocuments(addTab("Outras &informações"));
        addFiscalRemarks(addTab("O&bservações"));
        if (isNew()) return;
        m_service.start();
        showMunicipality(msgSEM_MENSAGEM);
    }

  private:
    void addGeneral(Panel page) {
        addIdentification(page);
        addTerms(page);
        LineEdit& serviceCode = mandatory(code(m_order.campCODSERPED, LIVROSMU, "TXTCODSERPED"));
        page.row("Código do Serviço", serviceCode, nameOf(m_order.campCODSERPED, "LBLNOMESMU"));
        lookUp(serviceCode, [this, &serviceCode] { m_service.chooseService(serviceCode); });
        follow(serviceCode, [this] { return followService(); });
        LineEdit& municipality = field(m_order.campMUNPREPED, "TXTMUNPREPED");
        page.row("Município Prestação", municipality, LBLMUNPREPED);
        offerOwnCodes(*this, municipality);
        follow(municipality, [this] { return followMunicipality(); });
        auto& iss = field(m_order.ALIQISSPED, 2, 2, "TXTALIQISSPED");
        auto& irrf = field(m_order.ALIQIRFPEDINF, 2, 2, "TXTALIQIRFPEDINF");
        page.row("Aliquota do ISS", iss, "Aliquota do IRRF", irrf);
        follow(iss);
        follow(irrf);
        page.row("Natureza da operação", mandatory(field(m_order.campNOMENATPED, 40, "TXTNOMENATPED")));
        addKindOfDocument(page);
        addSalesman(page);
        page.row("", labelBox());
    }

    void addKindOfDocument(Panel page) {
        if (isNew() && !(znGERAL.KISTEMRECIBOdeLOCACAO && znGERAL.KISTEMNFdeSERVICO)) {
            m_order.campTIPOSERPED = znGERAL.issuesOnlyRentReceipts() ? "L" : "S";
            return;
        }
        RadioGroup& kind =
            choice(m_order.campTIPOSERPED, {},
                   orElse({{"S", "Prestação de Serviço"}, {"L", "Recibo de Locação"}}, 0), "RADTIPOSERPED");
        page.row("Prestação de Serviço de :", kind);
        follow(kind, [this] {
            renewItems();
            return true;
        });
    }

    // The city refuses an RPS without the codes of its customer's municipalities.
    bool acceptsCustomer() override {
        using namespace TnfIMPRESSAO;
        return znGERAL.KNFEsAMBIENTE == "N" || m_order.campTIPOSERPED == "L" ||
               (R04_VALIDACAOdoIBGEdoCLIENTE() && R04_VALIDACAOdoIBGEdeENTREGA());
    }

    void followCustomer(const QString& former) override {
        if (former == m_order.campCODCLIPED) return;
        // Quoted work is done where it was agreed on, also when another one pays for it.
        if (const auto quote = recordOfQuote(m_order.campNUMCOTPED);
            quote && quote->text("CODCLICTV") != m_order.campCODCLIPED)
            m_service.keepPlace();
        m_service.followCustomer();
        showMunicipality(msgSEM_MENSAGEM);
        takeQuotedTerms();
    }

    // The order was saved for a wrong customer, and the one to whom it was quoted takes his place.
    void takeQuotedTerms() {
        const bool isAsStored = m_order.asLoaded && m_order.asLoaded->campCODCLIPED == m_order.campCODCLIPED;
        if (isAsStored || !quoteOfCustomer(m_order)) return;
        for (const auto& [value, code] : quotedTerms(m_order).asKeyValueRange())
            m_withCustomer.agree(value, code);
        followTerms();
        if (FATURVEN.seek({m_order.campCODVENPED})) followSalesman();
    }

    // A cancelled order may have been for a wrong customer, who pays by other terms.
    void followTerms() override { m_base.offer(m_order.campDBASFATPED, proposedBase()); }

    QDate proposedBase() const {
        return m_cancelledBase.isNull() ? m_order.campDBASFATPED
                                        : baseOfReplacement(m_order, m_cancelledBase);
    }

    static QDate baseOfCancelled(const QString& mark) {
        const auto order = cursorByKey(DMFATURA.TBFATURPED);
        const bool isKnown = mark.startsWith(StoredOrder::kCopyOf) && order->seek(StoredOrder::modelOf(mark));
        return isKnown && isCancelledOrder(*order) ? order->date("DBASFATPED") : QDate();
    }

    bool followService() {
        if (!m_service.followService()) return false;
        showMunicipality(msgSEM_MENSAGEM);
        renewItems();
        return true;
    }

    bool followMunicipality() {
        if (!showMunicipality(msgCOM_MENSAGEM)) return false;
        renewItems();
        m_service.followMunicipality();
        return true;
    }

    // Whether it exists.
    bool showMunicipality(TmsgOPCAO option) {
        QString codeAndName;
        const bool exists = VERIFICAseCODIGO_ZUNO_EXISTE(m_order.campMUNPREPED, option, &codeAndName);
        LBLMUNPREPED.setText(codeAndName.section(" - ", 1));
        return exists;
    }

    bool typeItems() override { return PED_DIGSERVICO(m_order) || refuse(m_order.campCODCLIPED, {}); }

    ServiceTerms m_service{ServiceHeader(m_order)};
    const QDate m_cancelledBase = baseOfCancelled(m_order.campPEDIDOARQ);
    Proposal<QDate> m_base{proposedBase()};
    CONTROL(QLabel, LBLMUNPREPED);
};

}  // namespace

bool typeServiceOrder(TmanFATURPED& order, TfmINCALT mode, const DocumentNumbers& numbers) {
    TFRMPEDINCALTSERVICOS form(order, mode, numbers);
    if (!form.exec()) return false;
    order = form.order();
    return true;
}
