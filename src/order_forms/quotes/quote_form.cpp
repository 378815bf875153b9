#include "order_forms/quotes/quote_form.h"

#include <QKeyEvent>
#include <QTabWidget>

#include "billing_tables/billing_parameters.h"
#include "billing_tables/carriers.h"
#include "billing_tables/default_cfops.h"
#include "billing_tables/services/municipal_services.h"
#include "finance/registers/currencies.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/numbers.h"
#include "framework/ui/edit_grid.h"
#include "framework/ui/messages.h"
#include "order_forms/typing/order_data_form.h"
#include "order_forms/typing/receivables_form.h"
#include "orders/quotes/quote_lines.h"
#include "orders/quotes/quote_save.h"
#include "orders/saving/order_fault.h"
#include "orders/saving/order_fields.h"
#include "parties/customers.h"
#include "parties/places/municipalities.h"
#include "platform/ui/discard_question.h"
#include "products/fiscal/cfop.h"

namespace {

constexpr std::pair<QString StoredQuote::*, QString StoredOrder::*> kReceivablesCodes[] = {
    {&StoredQuote::CODCCCCTV, &StoredOrder::campCODCCCPED},
    {&StoredQuote::CODTCOCTV, &StoredOrder::campCODTCOPED},
    {&StoredQuote::CODPRJCTV, &StoredOrder::campCODPRJPED},
    {&StoredQuote::CODTCCCTV, &StoredOrder::campCODTCCPED}};

}  // namespace

TFRMFATURCTVINCALT::TFRMFATURCTVINCALT(const TmanFATURCTV& quote, const DocumentNumbers& numbers,
                                       QuoteHabits& habits)
    : TypingForm("FATURCTV", quote.asLoaded ? fmALTERACAO : fmINCLUSAO),
      m_quote(withOrigins(quote)),
      m_numbers(numbers),
      m_habits(habits) {
    REGISTRA("COTACAOdeVENDA_PREPARA_EDICAO");
    setWindowTitle("Cotação de Venda");
    auto [pages, customer] = body().columns<2>();
    addGeneral(pages.tab("&Geral"));
    addConditions(pages.tab("Con&dições"));
    addBilling(pages.tab("&Faturamento"));
    addProducts(pages.tab("&Produtos"));
    Panel services = pages.tab("&Serviços");
    addServiceTaxes(services);
    addServices(services);
    addVolumes(pages.tab("&Volumes"));
    addRemarks(pages.tab("O&bservações"));
    customer.add(GRPCLIENTE);
    addTotals(customer.group("Totais"));
    customer.widget().setFixedWidth(GRPCLIENTE.width());

    for (const Line& line : std::as_const(m_quote.KTBCTVSERVICOS))
        m_typedServices.insert(line.PEM_CODMATPEM, {m_quote, line});
    letEscapeClose();  // reject() asks
    actions(BTNRECEBER);
    BTNRECEBER.setEnabled(znGERAL.IS_I_CONTAS);
    whenPressed(BTNRECEBER, [this] { openReceivables(); });
}

// Fields

void TFRMFATURCTVINCALT::addGeneral(Panel page) {
    auto& number = mandatory(field(m_quote.NUMCOTCTV, 6, "TXTNUMCOTCTV"));
    number.setEnabled(isNew());
    LineEdit& shift = field(m_quote.TURNOPRCTV, "TXTTURNOPRCTV");
    setMandatory(shift, ABREFLAG(flg24TURNOPRINS) == "S");
    page.row("No. da Cotação", number, "Data cotação", mandatory(field(m_quote.DATSOLCTV, "TXTDATSOLCTV")),
             "Hora", mandatory(masked(m_quote.HORSOLCTV, "!99:99;1; ", "TXTHORSOLCTV")), "Turno de Produção",
             shift);

    Panel customer = page.group("Dados do cliente");
    LineEdit& customerCode = mandatory(code(m_quote.CODCLICTV, CONTACLI, "TXTCODCLICTV"));
    customer.row("Código", customerCode, nameOf(m_quote.CODCLICTV));
    customer.row("Nome do Solicitante", mandatory(field(m_quote.NOMSOLCTV, "TXTNOMSOLCTV")));
    customer.row("E-mail(s)", field(m_quote.EMAILCTV, "TXTEMAILCTV"));
    customer.row("Telefone do cliente", field(m_quote.TELEFOCTV, "TXTTELEFOCTV"), "Fax do cliente",
                 field(m_quote.FAXCTV, "TXTFAXCTV"));
    whenChanged(customerCode, [this] { return followCustomer(); });

    if (hasSalesmen()) {
        Panel salesman = page.group("Vendedor");
        salesman.widget().setObjectName("GRPVENDEDOR");
        LineEdit& salesmanCode = mandatory(field(m_quote.CODVENCTV, "TXTCODVENCTV"));
        salesman.row("Código", salesmanCode, nameOf(m_quote.CODVENCTV, FATURVEN));
        salesman.row("Comissão (%)", field(m_quote.COMIVENCTV, 2, 2, "TXTCOMIVENCTV"));
        offerCodes(salesmanCode, FATURVEN);
        whenChanged(salesmanCode, [this] { return followSalesman(); });
    }
    page.add(field(KISEMITEAGORACTV, "Emite cotação de Venda agora ?", "CHKEMITEAGORACTV"));
}

void TFRMFATURCTVINCALT::addConditions(Panel page) {
    page.row("Validade cotação", field(m_quote.DATVALCTV, "TXTDATVALCTV"), "Data da Saida",
             field(m_quote.DSAIMERCTV, "TXTDSAIMERCTV"));
    Panel payment = page.group("Condição de pagamento");
    LineEdit& terms = code(m_quote.CODTCPCTV, FATURTCP, "TXTCODTCPCTV");
    payment.row("Código", terms, nameOf(m_quote.CODTCPCTV));
    payment.row("Data Base", TXTDBASFATCTV);
    payment.row("Meio de Pagamento", paymentMeans(m_quote.MEIOPAGCTV, "CMBMEIOPAGCTV"));
    payment.row("Observação sobre a condições de pagamento",
                mandatory(field(m_quote.OBSPAGCTV, "TXTOBSPAGCTV")));
    whenChanged(terms, [this] {
        followTerms();
        markConditions();
        return true;
    });
    Panel delivery = page.group("Prazo de entrega");
    delivery.row("Data", TXTDATPRACTV);
    delivery.row("Observação sobre o prazo de entrega", TXTOBSPRACTV);
    for (QWidget* control : QWidgetList{&TXTDATPRACTV, &TXTOBSPRACTV})
        whenChanged(*control, [this] {
            markConditions();
            return true;
        });
}

// Billing terms need their base date, and the delivery a date or a remark.
void TFRMFATURCTVINCALT::markConditions() {
    setMandatory(TXTDBASFATCTV, !m_quote.CODTCPCTV.isEmpty());
    const bool hasDelivery = m_quote.DATPRACTV.isValid() || !m_quote.OBSPRACTV.isEmpty();
    setMandatory(TXTDATPRACTV, !hasDelivery);
    setMandatory(TXTOBSPRACTV, !hasDelivery);
}

void TFRMFATURCTVINCALT::addBilling(Panel page) {
    addDiscount(page.group("Desconto"));
    page.row("No. pedido Compra", field(m_quote.NUMPCOCTV, "TXTNUMPCOCTV"));
    LineEdit& currency = code(m_quote.CODMOECTV, CONTAMOE, "TXTCODMOECTV");
    page.row("Moeda", currency, "Data cotação", field(m_quote.DATCOTCTV, "TXTDATCOTCTV"),
             nameOf(m_quote.CODMOECTV));
    whenChanged(currency, [this] {
        m_quote.CODMOECTV = m_quote.CODMOECTV.trimmed();  // a blank in place of a wrong one means reais
        const bool isAnother = std::exchange(m_currency, m_quote.CODMOECTV) != m_quote.CODMOECTV;
        m_isToJudge = m_isToJudge || isAnother;
        if (isAnother && m_quote.CTV_RETORNA_QTDE_PRODUTOS() + m_quote.CTV_RETORNA_QTDE_SERVICOS() > 0)
            APRESENTA_KMENS("OS PREÇOS JÁ INFORMADOS NÃO FORAM CONVERTIDOS, E VALEM AGORA EM " +
                            (m_currency.isEmpty() ? "R$" : m_currency) + ". CONFIRA-OS.");
        showQuote();
        return true;
    });
    MaskedEdit& operation = cfop(m_quote.CODFISCTV, "TXTCODFISCTV");
    page.row("Código Fiscal", operation, LBLNATUREFIS);
    whenChanged(operation, [this] {
        m_typedMain = typedFor(m_quote.CODCLICTV, m_quote.CODFISCTV);
        m_hasTypedMain = true;
        renewProductCfops();
        showQuote();
        return LIVROFIS.DBSEEK(m_quote.CODFISCTV, msgCOM_MENSAGEM, tpinfOPCIONAL);
    });
    RadioGroup& destination = choice(
        m_quote.DESTMERCTV, {}, orElse({{"S", "Consumidor Final"}, {"N", "Revenda"}}, 1), "RADDESTMERCTV");
    page.row("Destino da mercadoria", destination);
    page.group("Dados do Embarque")
        .row("Local de Embarque", field(m_quote.LOCEXTCTV, "TXTLOCEXTCTV"), "Estado",
             field(m_quote.ESTEXTCTV, "TXTESTEXTCTV"), "Data", field(m_quote.DATEXTCTV, "TXTDATEXTCTV"));
}

void TFRMFATURCTVINCALT::addDiscount(Panel box) {
    Button& calculate = adopt(*new Button("Calcula", "accessories-calculator"), "BTNCALCULADESCONTO");
    Button& restore = adopt(*new Button("Restaura", "edit-undo"), "BTNRESTAURAVALOR");
    calculate.setToolTip(" Calcula desconto com o % informado para todos os materiais ");
    restore.setToolTip(" Restaura o valor inicial sem os descontos ");
    box.row("% desconto", field(m_quote.campPERDESCTV, 2, 4, "TXTPERDESCTV"), "Sobre...",
            choice(m_habits.KDESCSOBRE, {}, orElse({{"0", "Digitado"}, {"1", "Último"}}, 0), "RADDESCSOBRE"),
            calculate, restore);
    whenPressed(calculate, [this] {
        const double& percent = m_quote.campPERDESCTV;
        if (percent <= 0)
            refuse(percent, percent == 0 ? "PERCENTUAL DO DESCONTO NÃO FOI INFORMADO."
                                         : "NÃO PODE SER INFORMADO UM PERCENTUAL NEGATIVO DE DESCONTO.");
        else
            calculateDiscount();
    });
    whenPressed(restore, [this] {
        if (SIM_NAO(
                "Esta opção irá RECUPERAR os valores digitados inicialmente para a cotação, perdendo todos os descontos já calculados.",
                "Confirma Restauração dos valores digitados ?"))
            restoreTypedPrices(m_quote);
        showQuote();
    });
}

void TFRMFATURCTVINCALT::calculateDiscount() {
    m_discount = m_quote.campPERDESCTV;
    m_typedSince.clear();
    applyDiscount(m_quote, m_habits.KDESCSOBRE == "1" ? DiscountBase::CurrentPrice : DiscountBase::TypedPrice);
    showQuote();
}

// A percentage changes no price until it is calculated, and its field comes before the lines. One that is deleted
// doesn't leave the prices by itself either.
void TFRMFATURCTVINCALT::offerMissingDiscount() {
    const double percent = m_quote.campPERDESCTV;
    if (percent == 0 && m_discount != 0 && m_quote.campVALDESCCTV != 0 &&
        SIM_NAO("O desconto que foi apagado ainda está nos preços. Deseja voltar aos preços digitados ?",
                "Retira o desconto ?")) {
        restoreTypedPrices(m_quote);
        showQuote();
    }
    // As far as it was agreed on. The customer may have bargained for other prices instead.
    const bool isInPrices = percent == m_discount;
    if (percent <= 0 || (isInPrices && m_typedSince.isEmpty()) || m_quote.TOTALCTV == 0) return;
    const char* question =
        isInPrices
            ? "O desconto informado ainda não está nos itens digitados agora. Deseja calculá-lo neles ?"
            : "O desconto informado ainda não está nos preços. Deseja calculá-lo agora ?";
    if (!SIM_NAO(question, "Calcula o desconto ?")) return;
    if (!isInPrices) return calculateDiscount();
    completeDiscount(m_quote, std::exchange(m_typedSince, {}));
    showQuote();
}

void TFRMFATURCTVINCALT::addServiceTaxes(Panel page) {
    Panel box = page.group("Obrigatório se for gerar faturamento");
    LineEdit& service = code(m_quote.CODSERCTV, LIVROSMU, "TXTCODSERCTV");
    LineEdit& municipality = field(m_quote.MUNPRECTV, "TXTMUNPRECTV");
    box.row("Código do Serviço", service, nameOf(m_quote.CODSERCTV), "Município Prestação", municipality);
    RadioGroup& kind =
        choice(m_quote.TIPOSERCTV, {}, orElse({{"S", "Prestação de Serviço"}, {"L", "Recibo de Locação"}}, 0),
               "RADTIPOSERCTV");
    box.row("Aliquota do ISS", field(m_quote.ALIQISSCTV, 2, 2, "TXTALIQISSCTV"), "Aliquota do IRRF",
            field(m_quote.ALIQIRFCTV, 2, 2, "TXTALIQIRFCTV"), kind);
    offerOwnCodes(*this, municipality);
    lookUp(service, [this, &service] { m_serviceTerms.chooseService(service); });
    whenChanged(service, [this] { return followService(); });
    whenChanged(municipality, [this] { return followMunicipality(); });
    whenChanged(kind, [this] {
        renewServices();
        return true;
    });
}

void TFRMFATURCTVINCALT::addVolumes(Panel page) {
    Panel transport = page.group("Transportadora (Obrigatório se for gerar faturamento)");
    LineEdit& carrier = code(m_quote.campCODTRANCTV, FATURTRA, "TXTCODTRANCTV");
    transport.row("Código", carrier, nameOf(m_quote.campCODTRANCTV));
    transport.row("Observaçoes sobre o frete", field(m_quote.campOBFRETECTV, "TXTOBFRETECTV"));
    transport.row("Placa do Veículo", field(m_quote.campPLACACTV, "TXTPLACACTV"), "Estado",
                  field(m_quote.campESTPLACCTV, "TXTESTPLACCTV"));
    ChoiceBox& mode = freightMode(m_quote.campCODFRETCTV, "CMBCODFRETCTV");
    transport.row("Modalidade do Frete", mode);
    transport.row("Indicador do Tipo de Transporte",
                  list(m_quote.campTPTRANSCTV, TRTPTRANSxxx, "CMBTPTRANSCTV"));
    whenChanged(carrier, [this] { return followCarrier(); });
    whenChanged(mode, [this] {
        if (CONTACLI.seek({m_quote.CODCLICTV})) proposeLastCarrier();
        return true;
    });

    const auto expense = [this](double& value, const char* name) -> QWidget& {
        auto& edit = field(value, 8, 2, name);
        whenChanged(edit, [this] {
            showQuote();
            return true;
        });
        return edit;
    };
    Panel expenses = page.group("Despesas acessórias");
    expenses.row("Valor Frete", expense(m_quote.campVALFRECTV, "TXTVALFRECTV"), "Seguro",
                 expense(m_quote.campVALSEGCTV, "TXTVALSEGCTV"), "Outras",
                 expense(m_quote.campVALOUTCTV, "TXTVALOUTCTV"));
    Panel packages = page.group("Volumes");
    packages.row("Qtde volumes", field(m_quote.campPACQTDECTV, 5, "TXTPACQTDECTV"), "Espécie",
                 field(m_quote.campPACESPECTV, "TXTPACESPECTV"));
    packages.row("Marca", field(m_quote.campPACMARCCTV, "TXTPACMARCCTV"), "Número",
                 field(m_quote.campPACNUMECTV, "TXTPACNUMECTV"));
}

void TFRMFATURCTVINCALT::addRemarks(Panel page) {
    page.group("Observações de interesse da Empresa (emitida na cotação e na ordem de produção)")
        .add(runningText(m_quote.KTBOBSCTVEMPRESA, 600, "MEMOBSCTVEMPRESA"));
    page.group("Observações de interesse do Fisco (Emite em Dados Adicionais)")
        .add(filledLines(m_quote.KTBOBSCTVFISCO, 5, "GRDOBSCTVFISCO"));
}

void TFRMFATURCTVINCALT::addTotals(Panel page) {
    page.row("Valor Produtos", LBLVALMATCTV);
    page.row("Valor Serviços", LBLVALSERCTV);
    page.row("Valor Total", LBLTOTALCTV);
    for (QLabel* total : {&LBLVALMATCTV, &LBLVALSERCTV, &LBLTOTALCTV})
        total->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    QFont large = font();
    large.setBold(true);
    large.setPointSizeF(large.pointSizeF() * 1.3);
    LBLTOTALCTV.setFont(large);
}

// What follows from them

// Passing through the field again neither asks again nor proposes anything over what was typed.
bool TFRMFATURCTVINCALT::followCustomer() {
    if (m_quote.CODCLICTV.trimmed().isEmpty() || m_quote.CODCLICTV == m_customer) return true;
    if (!GRPCLIENTE.acceptCustomer()) return false;
    const QString former = m_customer.isEmpty() ? m_asOpened.CODCLICTV : m_customer;
    m_customer = m_quote.CODCLICTV;
    if (m_customer != former) {
        proposeFromCustomer();
        forgetProposedHistory(m_quote.KTBHISTCOMCTV, former);
        renewProductPrices();
        renewProductCfops();
        m_serviceTerms.followCustomer();
        renewServices();
    }
    showQuote();
    return true;
}

void TFRMFATURCTVINCALT::proposeFromCustomer() {
    m_withCustomer.follow(m_quote.CODCLICTV, ownOfCustomer(m_habits.receivables, true));
    if (m_quote.asLoaded && m_quote.campCODFRETCTV == kSendersTransport &&
        m_asOpened.campCODFRETCTV == kSendersTransport)
        m_withCustomer.agree(Brought::Carrier, lorryForNext(m_asOpened.campCODTRANCTV,
                                                            m_withCustomer.proposed(Brought::Carrier)));
    // One that was typed stays the same kind of operation, as in an order.
    if (m_withCustomer.isTyped(Brought::Cfop) && CONTACLI.seek({m_quote.CODCLICTV})) {
        m_quote.CODFISCTV = mainCfopFor(m_typedMain);
        m_withCustomer.keepTyped(Brought::Cfop);
    }
    followDestination();

    // What was proposed counts as if it had been typed. A code that is gone is told when its field is left.
    followTerms();
    const QString& salesman = m_quote.CODVENCTV;
    if (salesman.isEmpty() || FATURVEN.seek({salesman})) followSalesman();
    proposeLastCarrier();
}

// As in an order. Nobody could bill the quote without one, nor with a forwarder beside the company's lorry.
void TFRMFATURCTVINCALT::proposeLastCarrier() {
    const QString &carrier = m_quote.campCODTRANCTV, &mode = m_quote.campCODFRETCTV;
    proposeCarrier(m_withCustomer, carrier, mode, StoredOrder::ownTransport(mode, true));
    if (carrier.isEmpty() || FATURTRA.seek({carrier})) followCarrier();
}

void TFRMFATURCTVINCALT::followDestination() {
    m_destination.follow(m_quote.CODCLICTV);
    setUsable(*findChild<QWidget*>("RADDESTMERCTV"), fixedDestination(m_quote.CODCLICTV).isEmpty());
}

void TFRMFATURCTVINCALT::followTerms() {
    const QString &terms = m_quote.CODTCPCTV,
                  name = FATURTCP.seek({terms}) ? FATURTCP.table.text("NOMETCP") : "";
    m_paymentText.offer(m_quote.OBSPAGCTV, name);
    m_means.follow(terms, m_quote.MEIOPAGCTV);
}

// What is sold is paid for, also beside a free replacement.
void TFRMFATURCTVINCALT::followSale() {
    if (!m_means.followSale(isSold(m_quote), m_quote.MEIOPAGCTV)) return;
    m_quote.CODTCPCTV = m_withCustomer.proposed(Brought::Terms);
    followTerms();
}

bool TFRMFATURCTVINCALT::followSalesman() {
    return m_salesman.follow(m_quote.CODVENCTV, m_quote.COMIVENCTV);
}

bool TFRMFATURCTVINCALT::followCarrier() {
    return ::followCarrier(m_withCarrier, m_quote.campCODTRANCTV);
}

bool TFRMFATURCTVINCALT::followService() {
    if (!m_serviceTerms.followService()) return false;
    renewServices();
    return true;
}

bool TFRMFATURCTVINCALT::followMunicipality() {
    if (!VERIFICAseCODIGO_ZUNO_EXISTE(m_quote.MUNPRECTV, msgCOM_MENSAGEM)) return false;
    m_serviceTerms.followMunicipality();
    renewServices();
    return true;
}

// The stored ones, as they were typed, and the one that is being typed. A wrong customer, place or kind of
// document in between leaves no trace.
void TFRMFATURCTVINCALT::renewServices() {
    const ServicePlace former = std::exchange(m_place, m_quote);
    for (Line& line : m_quote.KTBCTVSERVICOS) {
        const auto typed = m_typedServices.constFind(line.PEM_CODMATPEM);
        if (typed == m_typedServices.constEnd()) continue;  // deleted
        TKTBPEMSERePRO renewed{typed->second};
        renewWithholdings(renewed, typed->first, m_place);
        for (const auto entersBase : kProposedWithholdings) line.*entersBase = renewed[0].*entersBase;
    }
    TKTBPEMSERePRO typed{m_service, m_shownService};
    renewWithholdings(typed, former, m_place);
    m_service = typed[0];
    m_shownService = typed[1];
}

void TFRMFATURCTVINCALT::openReceivables() {
    REGISTRA("BTNRECEBERClick");
    TmanFATURPED& order = m_habits.receivables;
    for (const auto& [ofQuote, ofOrder] : kReceivablesCodes) order.*ofOrder = m_quote.*ofQuote;
    order.campCODCLIPED = m_quote.CODCLICTV;
    order.campPREREFEPED = m_quote.PREREFECTV;
    order.KTBHISTCOMPED = m_quote.KTBHISTCOMCTV;
    if (!FATURA_INTEGRACAO_CONTAS_A_RECEBER(order, BTNRECEBER)) return;
    for (const auto& [ofQuote, ofOrder] : kReceivablesCodes) m_quote.*ofQuote = order.*ofOrder;
    m_quote.PREREFECTV = order.campPREREFEPED;
    m_quote.KTBHISTCOMCTV = order.KTBHISTCOMPED;
}

void TFRMFATURCTVINCALT::showQuote() {
    m_quote.CALCULA_VALOR_TOTALdaCOTACAO();
    followSale();
    showValues();
    markConditions();
    LBLNATUREFIS.setText(RECUPERA_NATUREZA_OPERACAO(m_quote.CODFISCTV));
    LBLCUSTODIGSER.setText("Custo Unitário (" + (m_quote.CODMOECTV.isEmpty() ? "R$" : m_quote.CODMOECTV) +
                           ")");
    LBXPRODUTOS.showLines(m_quote.KTBCTVPRODUTOS.size());
    LBXSERVICOS.showLines(m_quote.KTBCTVSERVICOS.size());
    const auto money = [](double value) { return TRANSF(value, "@T 99,999,999.99"); };
    LBLVALMATCTV.setText(money(m_quote.VALMATCTV));
    LBLVALSERCTV.setText(money(m_quote.VALSERCTV));
    LBLTOTALCTV.setText(money(m_quote.TOTALCTV));
}

// Running

int TFRMFATURCTVINCALT::exec() {
    if (CONTACLI.seek({m_quote.CODCLICTV})) GRPCLIENTE.showCustomer();
    followDestination();
    m_salesman = SalesmanTerms(m_quote.CODVENCTV, m_quote.COMIVENCTV, m_quote.COMINFORMADACTV);
    if (!isNew()) m_serviceTerms.start();
    if (!isNew() && FATURTCP.seek({m_quote.CODTCPCTV}))
        m_paymentText = Proposal(FATURTCP.table.text("NOMETCP"));
    followTerms();
    PREPARA_NOVO_PRODUTO();
    PREPARA_NOVO_SERVICO();
    takeValues();
    m_asOpened = m_quote;
    return TypingForm::exec();
}

void TFRMFATURCTVINCALT::reject() {
    takeValues();
    if (m_asOpened == m_quote || mayDiscardTyping()) TypingForm::reject();
}

bool TFRMFATURCTVINCALT::confirmValues() {
    REGISTRA("BTNOKClick");
    if (!mayDropItems()) return false;
    offerMissingDiscount();
    if (!m_destination.isTyped()) followDestination();
    if (std::exchange(m_isToJudge, false)) judgeAnew(m_quote);
    for (const BroughtValues* values : {&m_withCustomer, &m_withCarrier})
        values->noteOrigins(m_quote.ORIGENSCTV);
    if (FATURCTV_MANUT_KMENS(m_quote, m_numbers)) return true;
    if (qstrcmp(refusedSave.field, kItemsField) == 0)
        showField(TXTCODMATPEM);
    else if (!showFaultyField())
        showTab(refusedSave.tab);
    return false;
}

// A line that is typed the usual way is complete with its price, or with its description. Enter without a
// product or a service: there are no more.
void TFRMFATURCTVINCALT::keyPressEvent(QKeyEvent* event) {
    if (!isEnter(*event)) return TypingForm::keyPressEvent(event);
    const bool endsService = GRDDESCRSER.isAncestorOf(focusWidget());
    if ((TXTCODMATPEM.hasFocus() && TXTCODMATPEM.text().trimmed().isEmpty()) ||
        (endsService && !hasService())) {
        const auto& lines = endsService ? m_quote.KTBCTVSERVICOS : m_quote.KTBCTVPRODUTOS;
        if (countLive(lines) > 0) return BTNOK.setFocus();
        return showTab(tabs()->currentIndex() + 1);
    }
    if (endsService) return BTNSEROK.click();
    const bool endsProduct = TXTCUSDIGPEM.hasFocus() || GRDDESCRMAT.isAncestorOf(focusWidget()) ||
                             (TXTQTDITEPEM.hasFocus() && m_hasCustomersPrice);
    // The customer's purchase order is refused without the item that each product is in it.
    if (endsProduct && !m_quote.NUMPCOCTV.isEmpty() && TXTITEMPCOPEM.ASINTEGER() == 0)
        return TXTITEMPCOPEM.setFocus();
    if (endsProduct || TXTITEMPCOPEM.hasFocus()) return BTNMATOK.click();
    TypingForm::keyPressEvent(event);
}
