#include "order_forms/typing/issued_order_forms.h"

#include "billing_tables/billing_parameters.h"
#include "billing_tables/carriers.h"
#include "billing_tables/projects.h"
#include "finance/registers/bank_accounts.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "order_forms/typing/order_data_form.h"
#include "orders/calculation/instalment_values.h"
#include "orders/integration/order_locks.h"
#include "orders/integration/title_writer.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/order_store.h"
#include "orders/saving/order_checks.h"
#include "orders/saving/proposals.h"
#include "parties/collaborators.h"

namespace {

class IssuedOrderForm : public OrderDataForm {
  protected:
    explicit IssuedOrderForm(const TmanFATURPED& order) : OrderDataForm(order) {
        const auto fixed = [this](const char* name, const QString& text) -> QLabel& {
            QLabel& label = adopt(*new QLabel(text), name);
            QFont bold = font();
            bold.setBold(true);
            label.setFont(bold);
            return label;
        };
        setMinimumWidth(fontMetrics().averageCharWidth() * 84);  // room for whole names
        body().cells("No. do Pedido", fixed("LBLNUMEROPED", QString::number(order.campNUMEROPED)),
                     "No. da NFeM - RPS", fixed("LBLNUMNFPED", QString::number(order.campNUMNFPED)),
                     "Data emissão", fixed("LBLDATCONTPED", TznOBRVCL::DTOC(order.campDATCONTPED)));
    }

    void addDepartureAndCodes(Panel page) {
        page.row("Data da Saida", field(m_order.campDSAIMERPED, "TXTDSAIMERPED"));
        LineEdit& account = code(m_order.campCODCCCPED, CONTACCC, "TXTCODCCCPED");
        page.row("Conta Corrente", account, nameOf(m_order.campCODCCCPED));
        LineEdit& projectCode = project(m_order.campCODPRJPED, "TXTCODPRJPED");
        page.row("Código Projeto", projectCode, nameOf(m_order.campCODPRJPED));
    }

    // These show their fault and lead to its field.
    bool checkDeparture(const QString& fault) {
        const QDate& departure = m_order.campDSAIMERPED;
        return departure.isNull() || departure >= m_order.campDATAPED || refuse(departure, fault);
    }
    bool checkCodes() {
        const QString& projectCode = m_order.campCODPRJPED;
        return exists(m_order.campCODCCCPED, CONTACCC) &&
               (CONTAPRJ_DBSEEK(projectCode, msgSEM_MENSAGEM, tpinfOPCIONAL) ||
                refuse(projectCode, KMENS_GERAL)) &&
               exists(m_order.campCODVENPED, FATURVEN);
    }
    bool checkCarrier() {
        const QString &plate = m_order.campPLACAPED, &state = m_order.campESTPLACPED;
        return exists(m_order.campCODTRANPED, FATURTRA) &&
               (CONSISTE_PLACAeESTADO(plate, state) ||
                refuse(isWholePlate(plate) ? state : plate, KMENS_GERAL));
    }

    // The reports take its value, not the rate.
    bool writeCommission() {
        if (m_order.campCOMIVENPED == m_order.asLoaded->campCOMIVENPED) return true;
        INT_CALCULA_COMISSAO_VENDEDOR(m_order, ABREFLAG(flg12BASCALVEN) == "B");
        return writeOrderColumns(m_order, {"COMIVENPED", "VALCOMIPED"}) &&
               FATURPAR_GRAVAITEM(m_order.campNUMEROPED, m_order.KTBFATURA);
    }

  private:
    bool exists(const QString& value, const Register& codes) {
        return codes.DBSEEK(value, msgSEM_MENSAGEM, tpinfOPCIONAL) || refuse(value, KMENS_GERAL);
    }
};

class TFRMPEDINCALTEMITIDOS : public IssuedOrderForm {
  public:
    explicit TFRMPEDINCALTEMITIDOS(const TmanFATURPED& order) : IssuedOrderForm(order) {
        REGISTRA("PEDIDOSjaEMITIDOS_PREPARA_EDICAO");
        setWindowTitle("Alteração de Pedido de Venda já emitido");
        Panel general = body().tab("&Geral");
        addDepartureAndCodes(general);
        general.row("Controla Devolução de Produto ?",
                    choice(m_order.campNFDEMOPED, {},
                           orElse({{"S", "Sim"}, {"N", "Não"}, {"D", "Devolvido"}}, 1), "RADNFDEMOPED"));
        general.row("Data da Devolução", field(m_order.campDTDEMDEV, "TXTDTDEMDEV"));
        general.row("Emite duplicata ?",
                    choice(m_order.campEMITDUPPED, {},
                           orElse({{"S", "Sim"}, {"N", "Não"}, {"J", "Emitiu"}}, 1), "RADEMITDUPPED"));
        setMandatory(addSalesman(general), false);
        if (znGERAL.KISTEMNFdePRODUTO) {
            Panel volumes = body().tab("&Volumes");
            addCarrier(volumes);
            addFreightMode(volumes);
            addPackages(volumes);
        }
        addCompanyRemarks(body().tab("O&bservações"));
    }

  private:
    bool checkReturn() {
        const QDate& day = m_order.campDTDEMDEV;
        if (m_order.campNFDEMOPED == "D")
            return !day.isNull() ||
                   refuse(day, "DATA DA DEVOLUÇÃO NÃO FOI INFORMADA PARA PRODUTO DEVOLVIDO.");
        return day.isNull() || refuse(day, "DATA DA DEVOLUÇÃO PARA PRODUTO NÃO DEVOLVIDO.");
    }

    bool checkFreight() {
        return FATURTRA_KMENS_FRETE(m_order.campCODFRETPED, m_order.campVALFREPED) ||
               refuse(m_order.campCODFRETPED, KMENS_GERAL);
    }

    bool confirmValues() override {
        REGISTRA("PEDDIGEMI_MANUT_KMENS");
        return checkDeparture("DATA DA SAÍDA ANTERIOR A DATA DO PEDIDO DE VENDA.") && checkCodes() &&
               checkReturn() && (!znGERAL.KISTEMNFdePRODUTO || (checkCarrier() && checkFreight())) &&
               allOrNothing([this] {
                   noteOrigins();
                   noteCommission(m_order);
                   return lockUnchanged(m_order) && FATURPED_ATUALIZA2PARTE(m_order) && writeCommission() &&
                          correctReceivables(m_order, *m_order.asLoaded);
               });
    }
};

class TFRMFATURHPEINCALT : public IssuedOrderForm {
  public:
    explicit TFRMFATURHPEINCALT(const TmanFATURPED& order) : IssuedOrderForm(order) {
        setWindowTitle("Manutenção do Cadastro Histórico de Pedidos de Vendas");
        Panel page = body().group("Dados que podem ser alterados");
        LineEdit& salesman = code(m_order.campCODVENPED, FATURVEN, "TXTCODVENPED");
        page.row("Código do vendedor", salesman, nameOf(m_order.campCODVENPED));
        whenChanged(salesman, [this] { return followSalesman(); });
        addCarrier(page);
        addDepartureAndCodes(page);
    }

  private:
    bool confirmValues() override {
        REGISTRA("HPE_MANUT_KMENS");
        if (!checkCodes() || !checkCarrier()) return false;
        const bool hasGoods = m_order.campCONTEUDPED == "M" || m_order.campCONTEUDPED == "A";
        if (hasGoods && m_order.campCODTRANPED.trimmed().isEmpty() && needsCarrier(m_order.campCODFRETPED))
            return refuse(m_order.campCODTRANPED, "CÓDIGO DA TRANSPORTADORA NÃO FOI INFORMADO.");
        return checkDeparture("DATA DA SAÍDA ANTERIOR A DATA DA EMISSÃO DO PEDIDO DE VENDA.") &&
               allOrNothing([this] {
                   return lockUnchanged(m_order) &&
                          writeOrderColumns(m_order,
                                            {"CODVENPED", "CODTRANPED", "PLACAPED", "ESTPLACPED", "CODCCCPED",
                                             "DSAIMERPED", "CODPRJPED", "DATAALT", "QUEMALT"}) &&
                          writeCommission() && correctReceivables(m_order, *m_order.asLoaded);
               });
    }
};

}  // namespace

bool correctIssuedOrder(const TmanFATURPED& order) {
    REGISTRA("INT_ALTERA_PEDIDOSjaEMITIDOS");
    return TFRMPEDINCALTEMITIDOS(order).exec();
}

bool correctOrderOfHistory(const TmanFATURPED& order) {
    return TFRMFATURHPEINCALT(order).exec();
}
