// The header of an order for a product invoice.
#include "billing_tables/billing_parameters.h"
#include "billing_tables/carriers.h"
#include "billing_tables/default_cfops.h"
#include "framework/codes/code_tables.h"
#include "framework/codes/fiscal/invoice_numbers.h"
#include "framework/codes/registration_numbers.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/numbers.h"
#include "framework/ui/messages.h"
#include "order_forms/typing/item_form.h"
#include "order_forms/typing/order_form.h"
#include "orders/calculation/order_rates.h"
#include "orders/integration/quote_link.h"
#include "orders/integration/quoted_expenses.h"
#include "orders/integration/quoted_terms.h"
#include "orders/quotes/quote_store.h"
#include "orders/record/order_store.h"
#include "orders/saving/main_cfop.h"
#include "orders/saving/order_fields.h"
#include "orders/saving/proposals.h"
#include "orders/saving/purpose_checks.h"
#include "parties/collaborators.h"
#include "parties/customers.h"
#include "platform/ui/left_out.h"
#include "products/fiscal/cfop.h"

namespace {

CodeChoice purposes() {
    return orElse({{"N", "1 - NFe Normal"},
                   {"S", "2a - NFe complementar de ICMS"},
                   {"T", "2b - NFe complementar de Sub.Tributária"},
                   {"P", "2c - NFe complementar de IPI"},
                   {"O", "2d - NFe complementar de Observações"},
                   {"U", "2e - NFe complementar de Valor unitário"},
                   {"Q", "2f - NFe complementar de Quantidade"},
                   {"A", "3 - NFe de Ajuste"},
                   {"D", "4 - NFe de Devolução"}},
                  0);
}

CodeChoice presences() {
    return orElse({{"0", "0 - Não se Aplica (NF complementar ou de Ajuste)"},
                   {"1", "1 - Operação Presencial no estabelecimento"},
                   {"2", "2 - Operação Não presencial - pela Internet"},
                   {"3", "3 - Operação Não presencial - Teleatendimento"},
                   {"4", "4 - NFC-e em operação com entrega a domicílio"},
                   {"5", "5 - Operação Presencial fora do estabelecimento"},
                   {"9", "9 - Operação Não presencial - Outros"}},
                  6);
}

bool mayUseQuote(int number) {
    if (!FATURCTV_DBSEEK(number, msgCOM_MENSAGEM, tpinfOBRIGATORIO)) return false;
    const Table& quote = DMFATURA.TBFATURCTV;
    const QString situation = quote.text("SITUACTV");
    if (situation == "B")
        return APRESENTA_KMENS("A COTAÇÃO DE VENDA NÃO FOI APROVADA PELO CLIENTE. NÃO PODE SER UTILIZADA.");
    if (situation == "N")
        return APRESENTA_KMENS("A COTAÇÃO DE VENDA JÁ FOI CANCELADA. NÃO PODE SER UTILIZADA.");
    // Of one that was written off the goods have left, and all is owed.
    return (situation != "D" && situation != "F" && situation != "C") ||
           SIM_NAO(
               QString("No. da Cotação: %1\r\nCliente: %2").arg(number).arg(quote.text("CODCLICTV")),
               "N_Cotação de Venda informada já utilizada no faturamento. Confirma utilização novamente ?");
}

class TFRMPEDINCALTPRODUTOS : public OrderForm {
  public:
    TFRMPEDINCALTPRODUTOS(const TmanFATURPED& order, TfmINCALT mode, const DocumentNumbers& numbers)
        : OrderForm(order, mode, numbers, ItemKind::Products) {
        REGISTRA("PEDIDO_PRODUTO_PREPARA_EDICAO");
        setWindowTitle("Cadastro de Pedidos de Vendas de Produtos");
        addGeneral(addTab("&Geral"));
        addVolumes(addTab("&Volumes"));
        addOtherInformation(addTab("outras &Informações"));
        Panel remarks = addTab("O&Bservações");
        addFiscalRemarks(remarks);
        addCompanyRemarks(remarks);
        addForeignTrade(addTab("&Exterior"));
        addPurpose(addTab("&Finalidade"));

        followDestination();
        if (CONTACLI.seek({m_order.campCODCLIPED}))
            LBLESTADOdoCLIENTE.setText(CONTACLI.table.text("ESTADOCLI"));
        if (isNew()) {
            followProposals();
        } else if (!isApproved()) {
            restoreMainCfopOfQuote();
            takeDeliveryTerms();
            if (followsCarrierOfQuote(m_order)) takeCarrier();
        }
        showValues();
        showPurposeFields();
        showWhoseQuote();
    }

    // Another station may have typed one meanwhile, and an older order says nothing about the next.
    bool hasOwnRegistration() const { return m_order.INSSUBTPED != m_usualRegistration; }

  private:
    void addGeneral(Panel page) {
        addIdentification(page);
        addTerms(page);
        page.row("Meio de Pagamento", paymentMeans(m_order.campMEIOPAGPED, "CMBMEIOPAGPED"));
        page.row("CFOP principal", mandatory(TXTCODFISPED1));
        follow(TXTCODFISPED1, [this] {
            m_typedMain = typedFor(m_order.campCODCLIPED, m_order.campCODFISPED1);
            m_hasTypedMain = true;
            // Goods that were gone through for the next customer follow it as they do otherwise.
            if (std::exchange(m_hadMainCfopForAnother, false)) takeMainCfopOfTypedItems();
            return PED_CODFISPED1NALINHA();
        });
        page.row("Natureza da operação", mandatory(field(m_order.campNOMENATPED, 40, "TXTNOMENATPED")));
        if (znGERAL.IS_I_ESTOQUE && !znGERAL.IS_I_CONTAS)
            page.row("Apropriação", apportionment(m_order.campCODTCCPED, "TXTCODTCCEST"));
        addSalesman(page);

        RadioGroup& destination =
            choice(m_order.campDESTMERPED, {}, orElse({{"S", "Consumidor Final"}, {"N", "Revenda"}}, 1),
                   "RADDESTMERPED");
        page.row("Destino da mercadoria", destination);
        follow(destination, [this] {
            renewItems();
            return true;
        });
        auto& quote = field(m_order.campNUMCOTPED, "TXTNUMCOTPED");
        page.row("Data da Saida", field(m_order.campDSAIMERPED, "TXTDSAIMERPED"), "Cotação de Venda", quote,
                 LBLCLIENTECTV, labelBox());
        setUsable(quote, m_order.campORIGEMPED != "C");
        follow(quote, [this] { return followQuote(); });
    }

    void addVolumes(Panel page) {
        addCarrier(page);
        page.row("Indicador do Tipo de Transporte",
                 list(m_order.campTPTRANSPED, TRTPTRANSxxx, "CMBTPTRANSPED"));
        addFreightMode(page);
        whenChanged(*findChild<QWidget*>("CMBCODFRETPED"), [this] {
            if (!m_withCustomer.isTyped(Brought::Carrier) && CONTACLI.seek({m_order.campCODCLIPED}))
                proposeLastCarrier();
            return true;
        });
        showNeedOfCarrier();
        auto& freight = field(m_order.campVALFREPED, 7, 2, "TXTVALFREPED");
        auto& insurance = field(m_order.campVALSEGPED, 7, 2, "TXTVALSEGPED");
        auto& others = field(m_order.campVALOUTPED, 7, 2, "TXTVALOUTPED");
        page.row("Despesas acessórias: Valor Frete", freight, "Seguro", insurance, "Outras", others);
        for (QWidget* expense : {&freight, &insurance, &others}) follow(*expense);

        addPackages(page);
        page.row("", BTNRECALCULAPESO);
        for (const char* name : {"TXTPESOBRUPED", "TXTPESOLIQPED"})
            whenChanged(*findChild<QWidget*>(name), [this] {
                const auto [gross, net] = weights();
                m_order.hasTypedGrossWeight |= gross != m_computedWeights.first;
                m_order.hasTypedNetWeight |= net != m_computedWeights.second;
                return true;
            });
        whenPressed(BTNRECALCULAPESO, [this] {
            m_order.hasTypedGrossWeight = m_order.hasTypedNetWeight = false;
            computeWeights();
            showValues();
        });
    }

    void showNeedOfCarrier() {
        auto& carrier = *findChild<QWidget*>("TXTCODTRANPED");
        auto& mode = *findChild<QComboBox*>("CMBCODFRETPED");
        carrier.setToolTip(
            "Obrigatória se tiver produto, a não ser sem transporte ou com transporte próprio.");
        const auto show = [&carrier, &mode] {
            setMandatory(
                carrier,
                needsCarrier(TRCODFRETxxx(trfreNUMERICOtoCODIGOZUNO, {}, mode.currentIndex()).toString()));
        };
        connect(&mode, &QComboBox::currentIndexChanged, this, show);
        show();
    }

    void addOtherInformation(Panel page) {
        addCustomersDocuments(page);
        LineEdit& registration = field(m_order.INSSUBTPED, "TXTINSSUBTPED");
        page.group("Convênio Interestadual")
            .row("Inscrição Estadual Substituto Tributário", registration, LBLESTADOdoCLIENTE);
        follow(registration, [this] {
            return !CONTACLI.seek({m_order.campCODCLIPED}) ||
                   TzncnpjieTRATA::IE_VALIDA(m_order.INSSUBTPED, CONTACLI.table.text("ESTADOCLI"),
                                             tpinfOPCIONAL, msgCOM_MENSAGEM);
        });
        page.add(choice(m_order.INDPRESPED, "Indicador de Presença do comprador na compra", presences(),
                        "RADINDPRESPED", RadioGroup::Down));
    }

    void addForeignTrade(Panel page) {
        Panel imports = page.group("Dados de importação");
        auto& pis = field(m_order.campVALPISIMPP, "TXTVALPISIMPP");
        auto& cofins = field(m_order.campVALFINIMPP, "TXTVALFINIMPP");
        imports.row("PIS importação", pis, "COFINS importação", cofins);
        imports.row("", "[Esses valores serão rateados pelos produtos]");
        imports.row("Ato concessório DrawBack", field(m_order.campDRAWBACPED, "TXTDRAWBACPED"));
        Panel declaration = page.group("Declaração de importação/Exportação");
        declaration.row(
            "Tipo do documento",
            list(m_order.campTDOCIMPPED,
                 orElse({{"0", "Declaração Normal"}, {"1", "Declaração Simplificada"}}, 0), "CMBTDOCIMPPED"));
        declaration.row("No. declaração", field(m_order.campNDOCIMPPED, 15, "TXTNDOCIMPPED"), "Data registro",
                        field(m_order.campDTREGDIPED, "TXTDTREGDIPED"));
        Panel clearance = page.group("Dados do Desembaraço / Embarque");
        clearance.row("Local", field(m_order.campLOCEXTPED, "TXTLOCEXTPED"));
        clearance.row("Estado", field(m_order.campESTEXTPED, "TXTESTEXTPED"), "Data",
                      field(m_order.campDATEXTPED, "TXTDATEXTPED"));
        QCheckBox& addsIcms =
            field(m_order.campISSOMICMTOT, "Valor do ICMS deverá ser somado no Valor Total da Nota ?",
                  "CHKSOMICMTOT");
        page.add(addsIcms);
        for (QWidget* control : QWidgetList{&pis, &cofins, &addsIcms}) follow(*control);
    }

    void addPurpose(Panel page) {
        auto [left, right] = page.columns<2>();
        left.add(RADFINANFEPED);
        Panel values = right.group("2 - Valores complementares ");
        values.row("a,b,c) Base cálculo", TXTNFCBASECALCULO);
        values.row("Valor do imposto", TXTNFCVALORIMP);
        values.row("e) Valor unitário", TXTNFCVALORUNITARIO);
        values.row("f) Quantidade", TXTNFCQUANTIDADE);
        Panel adjustment = right.group("3 - NFe de Ajuste");
        adjustment.row("Valor do Ajuste", TXTNFCVALORAJUSTE);
        Panel reference = page.group("2,3,4 - Nota Fiscal/Cupom Referenciado");
        reference.row("No.nota/ECF", TXTNFREFEPED, "Data Contábil (*)", TXTDTREFEPED, "No. do COO",
                      TXTNFFAZREFE_CUPOM);
        reference.row("", CHKNFPROPRPED, "(*) Data emissão ou entrada na empresa");
        reference.row("Chave de Acesso da NFeM", TXTIDEREFEPED);
        TXTIDEREFEPED.dropMarks();

        connect(&RADFINANFEPED, &RadioGroup::indexChanged, this, [this] { showPurposeFields(); });
        for (QWidget* control : QWidgetList{&RADFINANFEPED, &TXTNFCBASECALCULO, &TXTNFCVALORIMP,
                                            &TXTNFCVALORUNITARIO, &TXTNFCQUANTIDADE, &TXTNFCVALORAJUSTE})
            follow(*control, [this] {
                NOTA_COMPLEMENTAR_FECHA_VALORES(m_order, m_complement);
                return true;
            });
        for (QWidget* control : QWidgetList{&TXTNFREFEPED, &TXTDTREFEPED, &CHKNFPROPRPED, &TXTIDEREFEPED})
            follow(*control, [this] {
                renewItems();
                return true;
            });
    }

    void showPurposeFields() {
        const QString purpose = purposes().codeAt(qMax(0, RADFINANFEPED.index()));
        const bool complementsTax = QString("STP").contains(purpose), isReturn = purpose == "D";
        setApplies(TXTNFCBASECALCULO, complementsTax);
        setApplies(TXTNFCVALORIMP, complementsTax);
        setApplies(TXTNFCVALORUNITARIO, purpose == "U");
        setApplies(TXTNFCQUANTIDADE, purpose == "Q");
        setApplies(TXTNFCVALORAJUSTE, purpose == "A");

        // A reference that no longer applies is refused when the order is saved: it must be possible to erase
        // it.
        const auto offer = [this](QWidget& control, bool applies, bool isFilled) {
            setMandatory(control, applies);
            setUsable(control, applies || isFilled);
        };
        const bool isCoupon = IDENTIFICAseCFOPdeCUPOM_FISCAL(m_order.campCODFISPED1);
        const bool refersToNote = isCoupon || (purpose != "N" && purpose != "A");
        offer(TXTNFFAZREFE_CUPOM, isCoupon, TXTNFFAZREFE_CUPOM.ASINTEGER() != 0);
        offer(TXTNFREFEPED, refersToNote, TXTNFREFEPED.ASINTEGER() != 0);
        offer(TXTDTREFEPED, refersToNote, !TXTDTREFEPED.isBlank());
        const bool wasReceivedForExport =
            purpose == "N" && IDENTIFICAseCFOPdeEXPORTACAO_INDIRETA(m_order.campCODFISPED1);
        offer(TXTIDEREFEPED, isReturn || wasReceivedForExport, isCoupon || !TXTIDEREFEPED.text().isEmpty());
        CHKNFPROPRPED.setEnabled(isReturn || !CHKNFPROPRPED.isChecked());
    }

    // What was proposed counts as if it had been typed. A code that is gone is told when its field is left.
    void followProposals() {
        followTerms();
        if (LIVROFIS.seek({m_order.campCODFISPED1})) PED_CODFISPED1NALINHA();
        const QString& carrier = m_order.campCODTRANPED;
        if (carrier.isEmpty() || FATURTRA.seek({carrier})) followCarrier();
    }

    bool isApproved() const { return !TznADM::NFe_ISPROTOCOLOEMPTY(m_order.campPROTNFEPED); }

    // With the one for whom it was stored, an order has what it was stored with, unless it is for another
    // quote now, or for none any more.
    bool hasTermsAsStored() const {
        return !isNew() && m_order.campCODCLIPED == m_order.asLoaded->campCODCLIPED &&
               m_order.campNUMCOTPED == m_order.asLoaded->campNUMCOTPED;
    }

    bool hasStoredSalesman() const { return m_order.campCODVENPED == m_order.asOpened->campCODVENPED; }

    // For the current customer, unless another one was typed.
    void proposeMainCfop() {
        offerMainCfop(proposedMainCfop(m_order, m_withCustomer.proposed(Brought::Cfop)));
    }

    void followCustomer(const QString& former) override {
        followState(CONTACLI.table.text("ESTADOCLI"));
        if (m_order.campCODCLIPED != former) {
            if (hasTermsAsStored()) {
                m_hasAgreement = quoteOfCustomer(m_order) != nullptr;
                if (hasStoredSalesman()) agreeCommission(m_order.asLoaded->campCOMIVENPED);
            } else {
                proposeMainCfop();
                takeAgreement();
            }
            // A kind of operation that was typed stays, but he may be in another state.
            if (m_withCustomer.isTyped(Brought::Cfop) && CONTACLI.seek({m_order.campCODCLIPED})) {
                setMainCfop(mainCfopFor(m_typedMain));
                m_withCustomer.keepTyped(Brought::Cfop);
            }
            followProposals();
        }
        followDestination();
        showWhoseQuote();
    }

    // A registration that was typed is the company's own in that state, and there again for its customers.
    void followState(const QString& state) {
        const QString former = LBLESTADOdoCLIENTE.text();
        if (state == former) return;
        if (hasOwnRegistration()) m_typedRegistrations[former] = m_order.INSSUBTPED;
        m_order.INSSUBTPED = m_typedRegistrations.value(state, m_usualRegistration);
        LBLESTADOdoCLIENTE.setText(state);
    }

    void followDestination() {
        const QString& customer = m_order.campCODCLIPED;
        m_destination.follow(
            customer, hasTermsAsStored() ? chosenDestination(*m_order.asLoaded) : quotedDestination(m_order));
        setUsable(*findChild<QWidget*>("RADDESTMERPED"), fixedDestination(customer).isEmpty());
    }

    void followTerms() override {
        m_means.follow(m_order.campCODTCPPED, m_order.campMEIOPAGPED, quotedMeansOfPayment(m_order));
    }

    bool PED_CODFISPED1NALINHA() {
        REGISTRA("PED_CODFISPED1NALINHA");
        const QString& main = m_order.campCODFISPED1;
        if (main.isEmpty()) return true;
        if (!LIVROFIS.DBSEEK(main)) return false;
        m_nature.offer(m_order.campNOMENATPED, LIVROFIS.table.text("NATUREFIS"));
        takeMainCfop(m_order);
        m_order.campTIPONFPED = TznADM::ADM_TRCODFISxxx(trcodfisCODFIStoENTRADAouSAIDA, main);
        takeDeliveryTerms();
        renewItems();
        followSubstitution();
        followSale();
        showPurposeFields();
        return true;
    }

    // What is sold is paid for, also beside a free replacement.
    void followSale() {
        if (!m_means.followSale(isSold(m_order), m_order.campMEIOPAGPED, quotedMeansOfPayment(m_order)))
            return;
        m_order.campCODTCPPED = m_withCustomer.proposed(Brought::Terms);
        followTerms();
    }

    // Once the lines have their CFOPs, for some may be under substitution beside others. A registration that was
    // typed or erased stays.
    void followSubstitution() {
        const QString former = std::exchange(m_usualRegistration, usualSubstituteRegistration(m_order));
        if (m_order.INSSUBTPED == former) m_order.INSSUBTPED = m_usualRegistration;
    }

    // Once for each, unless another station has billed it since: then both would charge it.
    bool acceptsQuote() {
        const int number = m_order.campNUMCOTPED;
        const auto quote = recordOfQuote(number);
        const QString situation = quote ? quote->text("SITUACTV") : QString();
        const bool isStored = !isNew() && number == m_order.asLoaded->campNUMCOTPED;
        if (number == 0 || isStored || m_acceptedQuote == std::pair(number, situation)) return true;
        if (!mayUseQuote(number)) return false;
        m_acceptedQuote = {number, situation};
        return true;
    }

    bool followQuote() {
        const int number = m_order.campNUMCOTPED;
        if (number != m_quote && !acceptsQuote()) return false;
        if (std::exchange(m_quote, number) != number && CONTACLI.seek({m_order.campCODCLIPED})) {
            proposeMainCfop();
            if (CONTACLI.seek({m_order.campCODCLIPED})) takeAgreement();
            followDestination();
        }
        renewItems();
        followSubstitution();
        showWhoseQuote();
        return true;
    }

    // Whoever pays for another one's quote has its prices: its number may be a mistyped one.
    void showWhoseQuote() {
        const bool isHis = m_order.campCODCLIPED.isEmpty() || quoteOfCustomer(m_order);
        const auto quote = isHis ? nullptr : recordOfQuote(m_order.campNUMCOTPED);
        const QString owner = quote ? quote->text("CODCLICTV") : QString();
        LBLCLIENTECTV.setText(owner.isEmpty() ? owner : "(de outro cliente: " + owner + ")");
    }

    // What was agreed on with the quote that is delivered goes before what is proposed for its customer, who is the
    // current one.
    void takeAgreement() {
        const bool isAsStored = hasTermsAsStored(), hasQuote = quoteOfCustomer(m_order) != nullptr,
                   hadQuote = std::exchange(m_hasAgreement, hasQuote);
        QMap<Brought, QString> agreed = quotedTerms(m_order);
        StoredOrder shown = *m_order.asOpened;
        if (isAsStored)  // the quote may have been reviewed since
            for (const auto& [value, code] : broughtByCustomer(shown).asKeyValueRange())
                if (!agreed.value(value).isEmpty()) agreed[value] = *code;
        m_withCustomer.agree(Brought::Project, agreed.take(Brought::Project));
        takeTransport();
        if (hasQuote || hadQuote)
            for (const auto& [value, code] : std::as_const(agreed).asKeyValueRange())
                m_withCustomer.agree(value, code);
        if (!hasQuote && !m_withCustomer.hasOwn(Brought::Terms)) {
            m_withCustomer.agree(Brought::Terms, quotedTermsForAll(m_order));
            followTerms();
        }
        if (!hasQuote && !hadQuote) return;
        if (m_order.campCODTCPPED.isEmpty()) m_withCustomer.agree(Brought::Terms, m_order.antCODTCPPED);
        followTerms();
        const bool hasStoredTerms = isAsStored && m_order.campCODTCPPED == shown.campCODTCPPED;
        m_means.agree(m_order.campMEIOPAGPED,
                      hasStoredTerms ? shown.campMEIOPAGPED : quotedMeansOfPayment(m_order));
        if (!hasSalesmen() || !FATURVEN.seek({m_order.campCODVENPED}) || !followSalesman()) return;
        if (const auto quoted = quotedCommission(m_order); isAsStored && hasStoredSalesman())
            agreeCommission(shown.campCOMIVENPED);
        else if (quoted || hadQuote)
            agreeCommission(quoted.value_or(FATURVEN.table.number("COMISVEN")));
    }

    // A stored order may have been typed without its quote, or for a wrong customer: his carrier has gone with
    // him, and the right one may have had none yet.
    void takeTransport() {
        takeDeliveryTerms();
        takeCarrier();
    }

    void takeCarrier() {
        using enum StoredOrder::OwnTransport;
        const StoredOrder& opened = *m_order.asOpened;
        const bool isCompanys =
            !isNew() && m_order.ownTransport() == Companys && opened.ownTransport() == Companys;
        QString agreed = quotedCarrier(m_order);
        if (agreed.isEmpty() && isCompanys)
            agreed = lorryForNext(opened.campCODTRANPED, m_withCustomer.proposed(Brought::Carrier));
        m_withCustomer.agree(Brought::Carrier, agreed);
        proposeLastCarrier();
    }

    void proposeLastCarrier() {
        const QString& carrier = m_order.campCODTRANPED;
        proposeCarrier(m_withCustomer, carrier, m_order.campCODFRETPED, m_order.ownTransport(),
                       quotedCarrier(m_order));
        if (carrier.isEmpty() || FATURTRA.seek({carrier})) followCarrier();
    }

    void takeDeliveryTerms() {
        if (!isApproved()) m_delivery.follow(m_order);
    }

    std::pair<double, double> weights() const {
        return {FLOAT_ROUND(m_order.campPESOBRUPED, 3), FLOAT_ROUND(m_order.campPESOLIQPED, 3)};
    }

    void computeWeights() {
        CALCULA_PESO_LIQUIDO_BRUTO(m_order);
        m_computedWeights = weights();
    }

    double weightOfGoods() const {
        double gross = 0;
        for (const auto& line : liveLines(m_order.KTBPEDPRODUTOS)) gross += line.PEM_PESOBRUPEM;
        return FLOAT_ROUND(gross, 3);
    }

    // A copied order has that of the load which was on the scales, and it is on another page.
    void tellOfTypedWeight() {
        const QString hint =
            QString("O peso bruto digitado continua: %1 kg. Para outra carga, recalcule-o em Volumes.")
                .arg(TRANSF(m_order.campPESOBRUPED, "@T 99,999,999.999").trimmed());
        // The cursor has yet to arrive there, which takes hints away.
        const auto tell = [this, hint] { showHint(BTNOK, hint, Sound::Hint, HintPlace::Above); };
        QMetaObject::invokeMethod(this, tell, Qt::QueuedConnection);
    }

    bool typeItems() override {
        REGISTRA("BTNPRODUTOS - PEDINCALTPRODUTOS");
        if (m_order.campCODFISPED1.isEmpty())
            return refuse(m_order.campCODFISPED1,
                          "CÓDIGO FISCAL AINDA NÃO DEFINIDO. NÃO PODE INFORMAR PRODUTOS.");
        if (!PED_CODFISPED1NALINHA()) return refuse(m_order.campCODFISPED1, {});
        const double former = weightOfGoods();
        if (!PED_DIGPRODUTO(m_order)) return refuse(m_order.campCODCLIPED, {});
        m_hadMainCfopForAnother = countLive(withTypedItems().KTBPEDPRODUTOS) != 0 && hadMainCfopForAnother();
        // The quote's freight is for what is sold.
        takeDeliveryTerms();
        followSubstitution();
        followSale();
        computeWeights();
        if (m_order.hasTypedGrossWeight && weightOfGoods() != former) tellOfTypedWeight();
        return true;
    }

    bool confirmValues() override {
        REGISTRA("BTNOK - PEDINCALTPRODUTOS");
        if (!acceptsQuote()) {
            showFieldOf(&m_order.campNUMCOTPED);
            return false;
        }
        if (!m_destination.isTyped()) followDestination();
        NOTA_COMPLEMENTAR_FECHA_VALORES(m_order, m_complement);
        const QString proposed = m_order.campCODFISPED1;
        takeMainCfopOfItems();
        const bool isOther = m_order.campCODFISPED1 != proposed;
        takeDeliveryTerms();  // another station may have charged them since
        if (OrderForm::confirmValues()) {
            tellAfterwards(remarkOnTypedCfops(m_order, m_asOpened));
            tellAfterwards(remarkOnUnpaidFreight());
            return true;
        }
        if (isOther) {
            replaceMainCfop(proposed);
            showOrder();
        }
        return false;
    }

    // The first load of what was billed before repeats the freight of the bill, for its ICMS is due now. A
    // branch owes none, and services that are billed beside gifts charge it.
    QString remarkOnUnpaidFreight() const {
        const double freight = m_order.campVALFREPED;
        const bool isCharged = isSold(m_order) || m_order.campVALSERPED != 0;
        if (m_order.campTIPONFPED == "E" || m_order.KOPERAFISAUX == "T" || m_order.purposeNumber() != 1 ||
            isCharged || freight <= m_asOpened.campVALFREPED || expensesBilledBefore(m_order) > 0)
            return {};
        return QString("O PEDIDO NÃO COBRA NADA, NEM O FRETE DE %1.\r\nSe o cliente o deve, cobre-o à parte.")
            .arg(moneyText(freight));
    }

    static bool usesMainCfop(const StoredOrder& order) {
        return mainCfopOfItems(order.campCODFISPED1, order.KTBPEDPRODUTOS) == order.campCODFISPED1;
    }
    // Also before the clerk went through the goods for the next customer, as for his prices.
    bool hadMainCfopForAnother() const {
        const StoredOrder& typed = withTypedItems();
        return m_hadMainCfopForAnother ||
               (typed.campCODCLIPED != m_order.campCODCLIPED && usesMainCfop(typed));
    }
    // What is delivered of a quote may all be under another CFOP than most of it, as gifts are. So may what
    // is returned of a note, and taxed goods that had the main one before another customer buys them.
    void takeMainCfopOfItems() {
        const bool wasUsed = usesMainCfop(withTypedItems());
        const QString cfop = mainCfopOfItems(m_order.campCODFISPED1, m_order.KTBPEDPRODUTOS);
        // Who gives away, or delivers what was billed before, types the code without the letter that all of
        // it has, or copies the last load, which had another one.
        const bool isWithLetter = !isUsualSale(cfop) && cfop.left(5) == m_order.campCODFISPED1.left(5);
        const bool wasForAnother = hadMainCfopForAnother();
        const TKTBPEMSERePRO products = m_order.KTBPEDPRODUTOS;
        if (m_order.purposeNumber() == 4 || isWithLetter || wasForAnother)
            replaceMainCfop(cfop);
        else if (m_order.campNUMCOTPED != 0 || m_hadCfopOfQuote || wasUsed)
            offerMainCfop(cfop);
        if (wasForAnother) m_order.KTBPEDPRODUTOS = products;  // which keep their own
    }
    // But what is added next is not. Goods that have none of their own were typed under it.
    void restoreMainCfopOfQuote() {
        const auto hasMainOne = [](const auto& line) { return isBy(kUsual, line, ProposedOfProduct::Cfop); };
        const QString proposed = proposedMainCfop(m_order, m_withCustomer.proposed(Brought::Cfop));
        if (!proposed.isEmpty() && std::ranges::none_of(liveLines(m_order.KTBPEDPRODUTOS), hasMainOne))
            offerMainCfop(proposed);
    }
    // Nobody has typed it.
    void replaceMainCfop(const QString& cfop) {
        const QString former = m_order.campCODFISPED1;
        m_withCustomer.replace(Brought::Cfop, cfop);
        setMainCfop(std::exchange(m_order.campCODFISPED1, former));
    }
    // Unless another one was typed.
    void offerMainCfop(const QString& cfop) {
        const QString former = m_order.campCODFISPED1;
        m_withCustomer.agree(Brought::Cfop, cfop);
        setMainCfop(std::exchange(m_order.campCODFISPED1, former));
    }
    // What the authority has approved stays.
    void setMainCfop(const QString& cfop) {
        if (isApproved()) return;
        if (std::exchange(m_order.campCODFISPED1, cfop) != cfop && LIVROFIS.seek({cfop}))
            PED_CODFISPED1NALINHA();
    }

    bool m_hadMainCfopForAnother = false;
    // Also the copy of a delivery that is for no quote.
    const bool m_hadCfopOfQuote = originOf(m_order.campORIGENSPED, Brought::Cfop) == Origin::Quote;
    MeansOfPayment m_means{isNew() ? QString() : m_order.campCODTCPPED, m_order.campMEIOPAGPED,
                           isSold(m_order), quotedMeansOfPayment(m_order)};
    GoodsDestination m_destination{m_order.campDESTMERPED, m_order.asLoaded.get(),
                                   quotedDestination(m_order)};
    // A state has one, so an older one gives way to it. Nobody knows it until it is typed.
    QString m_usualRegistration =
        usualSubstituteRegistration(m_order).isEmpty() ? QString() : m_order.INSSUBTPED;
    QMap<QString, QString> m_typedRegistrations;  // by state
    QuotedDelivery m_delivery{m_order};
    int m_quote = m_order.campNUMCOTPED;
    std::pair<int, QString> m_acceptedQuote;  // with its situation
    bool m_hasAgreement = quoteOfCustomer(m_order) != nullptr;
    Proposal<QString> m_nature{isNew() ? m_order.campNOMENATPED
                                       : RECUPERA_NATUREZA_OPERACAO(m_order.campCODFISPED1)};
    std::pair<double, double> m_computedWeights = weights();
    ComplementaryValues m_complement = NOTA_COMPLEMENTAR_ABRE_VALORES(m_order);

    MaskedEdit& TXTCODFISPED1 = cfop(m_order.campCODFISPED1, "TXTCODFISPED1");
    CONTROL(QLabel, LBLESTADOdoCLIENTE);
    CONTROL(QLabel, LBLCLIENTECTV);
    CONTROL(Button, BTNRECALCULAPESO, "Recalcula Peso líquido e Peso bruto", "view-refresh");
    RadioGroup& RADFINANFEPED = choice(m_order.campFINANFEPED, "Finalidade da Emissão da NFe", purposes(),
                                       "RADFINANFEPED", RadioGroup::Down);
    TZNGETFLOAT& TXTNFCBASECALCULO = field(m_complement.vtNFCBASECALCULO, 9, 2, "TXTNFCBASECALCULO");
    TZNGETFLOAT& TXTNFCVALORIMP = field(m_complement.vtNFCVALORIMP, 9, 2, "TXTNFCVALORIMP");
    TZNGETFLOAT& TXTNFCVALORUNITARIO = field(m_complement.vtNFCVALORUNITARIO, 9, 2, "TXTNFCVALORUNITARIO");
    // It is stored in the place of the goods' value, which has two decimals.
    TZNGETFLOAT& TXTNFCQUANTIDADE = field(m_complement.vtNFCQUANTIDADE, 7, 2, "TXTNFCQUANTIDADE");
    TZNGETFLOAT& TXTNFCVALORAJUSTE = field(m_complement.vtNFCVALORAJUSTE, 9, 2, "TXTNFCVALORAJUSTE");
    TZNGETINTEGER& TXTNFREFEPED = field(m_order.campNFREFEPED, 9, "TXTNFREFEPED");
    TZNGETDATA& TXTDTREFEPED = field(m_order.campDTREFEPED, "TXTDTREFEPED");
    TZNGETINTEGER& TXTNFFAZREFE_CUPOM = field(m_order.campNFFAZREFE, 6, "TXTNFFAZREFE_CUPOM");
    QCheckBox& CHKNFPROPRPED =
        field(m_order.campISNFPROPRPED, "Nota Fiscal do próprio emitente ?", "CHKNFPROPRPED");
    LineEdit& TXTIDEREFEPED = field(m_order.campIDEREFEPED, 44, "TXTIDEREFEPED");
};

}  // namespace

bool typeProductOrder(TmanFATURPED& order, TfmINCALT mode, const DocumentNumbers& numbers) {
    TFRMPEDINCALTPRODUTOS form(order, mode, numbers);
    if (!form.exec()) return false;
    order = form.order();
    if (form.hasOwnRegistration()) rememberSubstituteRegistration(order);
    return true;
}
