#include "order_forms/typing/order_form.h"

#include <QRegularExpression>
#include <QTabWidget>

#include "billing_tables/billing_parameters.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/ui/edit_grid.h"
#include "framework/ui/messages.h"
#include "order_forms/typing/receivables_form.h"
#include "order_forms/typing/renewed_lines.h"
#include "order_forms/typing/typed_product.h"
#include "orders/saving/order_fault.h"
#include "orders/saving/order_fields.h"
#include "orders/saving/order_save.h"
#include "orders/saving/proposals.h"
#include "orders/saving/stock_check.h"
#include "parties/customers.h"
#include "platform/ui/discard_question.h"

static bool hasContracts() {
    return ABREFLAG(flg48EMPTEMCON) == "S";
}

static Button& newItemsButton(ItemKind kind) {
    return *new Button(kind == ItemKind::Products ? "&Produtos" : "&Serviços", "view-list-details");
}

OrderForm::OrderForm(const TmanFATURPED& order, TfmINCALT mode, const DocumentNumbers& numbers, ItemKind kind)
    : OrderDataForm(order, mode),
      m_numbers(numbers),
      m_kind(kind),
      m_itemsButton(adopt(newItemsButton(kind), kind == ItemKind::Products ? "BTNPRODUTOS" : "BTNSERVICOS")) {
    auto [pages, customer] = body().columns<2>();
    m_pages = pages;
    pages.widget().setMinimumWidth(fontMetrics().averageCharWidth() * 88);  // room for whole names
    customer.add(GRPCLIENTE);
    customer.widget().setFixedWidth(GRPCLIENTE.width());
    body().add(GRPITENS);
    GRPITENS.grid.setFocusPolicy(Qt::NoFocus);
    GRPITENS.grid.setSelectionMode(LineGrid::NoSelection);
    actions(m_itemsButton, BTNRECEBER);
    BTNRECEBER.setToolTip(" Informa dados utilizados pelo Contas a Receber ");
    BTNRECEBER.setEnabled(znGERAL.IS_I_CONTAS);

    whenPressed(m_itemsButton, [this] { openItems(); });
    connect(&GRPITENS.grid, &LineGrid::doubleClicked, &m_itemsButton, &QPushButton::click);
    whenPressed(BTNRECEBER, [this] {
        if (FATURA_INTEGRACAO_CONTAS_A_RECEBER(m_order, BTNRECEBER) && hasItems()) BTNOK.setFocus();
        showValues();
    });
}

// Fields

void OrderForm::addIdentification(Panel page) {
    page.row("No. do Pedido", mandatory(TXTNUMEROPED), "Data do Pedido",
             mandatory(field(m_order.campDATAPED, "TXTDATAPED")));
    TXTNUMEROPED.setEnabled(isNew());
    LineEdit& customer = mandatory(code(m_order.campCODCLIPED, CONTACLI, "TXTCODCLIPED"));
    page.row("Código Cliente", customer, nameOf(m_order.campCODCLIPED));
    follow(customer, [this] { return PED_CODCLINALINHA(); });

    CodeChoice kinds{{"S", "Emite NF"}, {"N", "Pendente"}, {"M", "Contrato"}};
    if (!hasContracts()) kinds = {{"S", "Emite NF"}, {"N", "Pendente"}};
    RadioGroup& kind = choice(m_order.campEMITENFPED, {}, orElse(kinds, 0), "RADEMITENFPED");
    if (!hasContracts()) return page.row("Tipo pedido", kind);
    page.row("Tipo pedido", kind, "Mês de Referência", TXTMESREFFAT);
    connect(&kind, &RadioGroup::indexChanged, this,
            [this, kinds](int index) { showContractMonth(kinds.codeAt(index) == "M"); });
    whenChanged(kind, [this] { return PED_EMITENFPEDNALINHA(); });
    showContractMonth(m_order.campEMITENFPED == "M");
}

void OrderForm::addTerms(Panel page) {
    LineEdit& terms = mandatory(code(m_order.campCODTCPPED, FATURTCP, "TXTCODTCPPED"));
    page.row("Condição de Pagamento", terms, nameOf(m_order.campCODTCPPED), LBLCODTCPCLI);
    page.row("Data Base", mandatory(field(m_order.campDBASFATPED, "TXTDBASFATPED")));
    follow(terms, [this] {
        followTerms();
        return true;
    });
}

QCheckBox& OrderForm::labelBox() {
    QCheckBox& box = field(m_order.ISEMIETIPED, "Emite etiqueta ?", "CHKEMIETIPED");
    box.setEnabled(ABREFLAG(flg14PFATEMIETIINS) == "I");
    return box;
}

void OrderForm::addCustomersDocuments(Panel page) {
    page.row("N.F. do cliente: Número", field(m_order.NFDOCLIPEDNUM, 12, "TXTNFDOCLIPEDNUM"), "Data emissão",
             field(m_order.NFDOCLIPEDDAT, "TXTNFDOCLIPEDDAT"));
    LineEdit& purchase = field(m_order.campNUMPCOPED, "TXTNUMPCOPED");
    page.row("No. pedido Compra", purchase);
    whenChanged(purchase, [this] {
        renewItems();
        return true;
    });
}

void OrderForm::addFiscalRemarks(Panel page) {
    page.group("Observações de interesse do Fisco (Emite em Dados Adicionais)")
        .add(filledLines(m_order.KTBOBSPEDFISCO, 5, "GRDOBSPEDFISCO"));
}

// What follows from them

void OrderForm::follow(QWidget& control, std::function<bool()> step) {
    whenChanged(control, [this, step] {
        if (!step()) return false;
        GRPITENS.showOrder(m_order);
        showTermsOfCustomer();
        return true;
    });
}

// Those that were typed stay when another one pays, who may have others: an insurance company got the three
// instalments of the driver.
void OrderForm::showTermsOfCustomer() {
    const QString own =
        m_withCustomer.hasOwn(Brought::Terms) ? m_withCustomer.proposed(Brought::Terms) : QString();
    const bool isOther = !own.isEmpty() && own != m_order.campCODTCPPED;
    LBLCODTCPCLI.setText(isOther ? "(no cadastro do cliente: " + own + ")" : QString());
}

void OrderForm::showOrder() {
    showValues();
    GRPITENS.showOrder(m_order);
    showTermsOfCustomer();
}

// Passing through the field again neither asks again nor proposes anything over what was typed.
bool OrderForm::PED_CODCLINALINHA() {
    REGISTRA("PED_CODCLINALINHA");
    const QString &customer = m_order.campCODCLIPED, &former = m_withTypedItems->campCODCLIPED;
    if (customer.trimmed().isEmpty()) {
        const bool goesBack = isGoingBack() || focusWidget() == &TXTNUMEROPED ||
                              focusWidget() == findChild<QWidget*>("TXTDATAPED");
        return goesBack || APRESENTA_KMENS("CÓDIGO DO CLIENTE NÃO FOI INFORMADO. É OBRIGATÓRIO.");
    }
    if (customer == m_acceptedCustomer) return true;
    if (!CONTACLI.DBSEEK(customer) || !acceptsCustomer() || !GRPCLIENTE.acceptCustomer()) return false;
    if (former != customer) forgetProposedHistory(m_order.KTBHISTCOMPED, former);
    const QString replaced =
        m_acceptedCustomer.isEmpty() && !isNew() ? m_order.asLoaded->campCODCLIPED : m_acceptedCustomer;
    m_acceptedCustomer = customer;
    if (customer != replaced) proposeFromCustomer();
    followCustomer(replaced);
    renewItems();
    return true;
}

// What depends on the customer: the price of a product, and what is withheld of a service.
static TTKTBPEMSERePRO withTermsOf(TTKTBPEMSERePRO line, TTKTBPEMSERePRO other) {
    for (const auto entersBase : kProposedWithholdings) line.*entersBase = other.*entersBase;
    if (line.PEM_TIPODOCPEM != "M") return line;
    line.PEM_CUSDIGPEM = other.PEM_CUSDIGPEM;
    line.PEM_UNIVALPEM = other.PEM_UNIVALPEM;
    line.PEM_CODPREPEM = other.PEM_CODPREPEM;
    proposerOf(line, ProposedOfProduct::Price) = proposerOf(other, ProposedOfProduct::Price);
    return line;
}

// Each from the order for which it was typed: a wrong customer, quote or place since then leaves no trace.
void OrderForm::renewItems() {
    std::optional<TypedCfop> typedMain;
    if (m_withCustomer.isTyped(Brought::Cfop) ||
        (m_hasTypedMain && isAsTyped(m_order.campCODCLIPED, m_order.campCODFISPED1, m_typedMain)))
        typedMain = m_typedMain;
    renewLines(m_order, *m_withTypedItems, typedMain);
    QMap<TypedOrder, TmanFATURPED> renewed{{m_withTypedItems, m_order}};
    const auto renewedFrom = [&](const TypedOrder& typed) -> const TKTBPEMSERePRO& {
        if (!renewed.contains(typed)) renewLines(*renewed.insert(typed, m_order), *typed, typedMain);
        return renewed[typed].*m_items;
    };
    TKTBPEMSERePRO& lines = m_order.*m_items;
    for (qsizetype i = 0; i < lines.size(); ++i) {
        const auto& [item, terms] = m_typedItems[i];
        lines[i] = withTermsOf(renewedFrom(item)[i], renewedFrom(terms)[i]);
    }
}

void OrderForm::proposeFromCustomer() {
    m_withCustomer.follow(m_order.campCODCLIPED, ownOfCustomer(m_order, m_kind == ItemKind::Products));
    if (FATURVEN.seek({m_order.campCODVENPED})) followSalesman();
    followTerms();
    if (m_order.campEMITENFPED == "M")
        m_contractMonth.offer(m_order.campMESREFFAT, contractMonthFor(m_kind == ItemKind::Services));
}

bool OrderForm::PED_EMITENFPEDNALINHA() {
    REGISTRA("PED_EMITENFPEDNALINHA");
    if (m_order.campEMITENFPED != "M" || !CONTACLI.seek({m_order.campCODCLIPED})) return true;
    return ABREFLAG(flg06PERCONCLI) != "N" ||
           APRESENTA_KMENS(
               "CLIENTE NÃO TEM COBRANÇA POR CONTRATO. NÃO PODE INFORMAR ESSE TIPO DO PEDIDO \"CONTRATO\".");
}

// Such an order is billed with the contracts of the next month that is still to be billed.
void OrderForm::showContractMonth(bool isContract) {
    setApplies(TXTMESREFFAT, isContract);
    const auto stored = m_order.asLoaded;
    if (!isContract)
        TXTMESREFFAT.SetASSTRING(stored && stored->campEMITENFPED != "M" ? stored->campMESREFFAT : QString());
    else {
        CONTACLI.seekOrNone({m_order.campCODCLIPED});
        const QString month = contractMonthFor(m_kind == ItemKind::Services);
        if (TXTMESREFFAT.isBlank()) TXTMESREFFAT.SetASSTRING(month);
        m_contractMonth = Proposal(month);
    }
}

bool OrderForm::hasItems() const {
    return countLive(m_order.*m_items) > 0;
}

void OrderForm::openItems() {
    const TKTBPEMSERePRO shown = m_order.*m_items;
    StoredOrder header = m_order;
    m_withCustomer.noteOrigins(header.campORIGENSPED);
    const bool isAsLeft = header == *m_withTypedItems;
    if (!typeItems()) return;
    noteAmountsOfTypedTaxes(m_order);
    const TKTBPEMSERePRO& lines = m_order.*m_items;
    if (!isAsLeft) m_withTypedItems = std::make_shared<TmanFATURPED>();
    *m_withTypedItems = m_order;
    m_withTypedItems->campORIGENSPED = header.campORIGENSPED;
    m_typedItems.resize(lines.size(), {m_withTypedItems, m_withTypedItems});
    for (qsizetype i = 0; i < shown.size(); ++i) {
        if (lines[i] == shown[i]) continue;
        auto& [item, terms] = m_typedItems[i];
        item = m_withTypedItems;
        if (withTermsOf(lines[i], shown[i]) != lines[i] || terms->KISINFVALTOT != m_order.KISINFVALTOT)
            terms = m_withTypedItems;
        else
            ((*terms).*m_items)[i].PEM_QTDITEPEM = lines[i].PEM_QTDITEPEM;  // a total follows it
    }
    showOrder();
    if (!hasItems()) return;
    if (!m_itemsButton.text().endsWith('!')) m_itemsButton.setText(m_itemsButton.text() + " !");
    BTNOK.setFocus();
}

// Running

int OrderForm::exec() {
    keepHeightOfFields();
    letEscapeClose();  // reject() asks, and knows about the items too
    if (CONTACLI.seek({m_order.campCODCLIPED})) GRPCLIENTE.showCustomer();
    renewItems();  // he may have moved
    showOrder();
    takeValues();
    m_asOpened = m_order;
    return OrderDataForm::exec();
}

// The first tab has all that most orders need: from its end Enter leads to the items, or to OK.
void OrderForm::keyPressEvent(QKeyEvent* event) {
    if (tabs()->currentIndex() != 0 || !leavesTab(*event)) return OrderDataForm::keyPressEvent(event);
    (hasItems() ? BTNOK : m_itemsButton).setFocus();
}

void OrderForm::reject() {
    takeValues();
    if (m_asOpened == m_order || mayDiscardTyping()) OrderDataForm::reject();
}

bool OrderForm::confirmValues() {
    const auto stopAt = [this](const QString& value) {
        showFieldOf(&value);
        return false;
    };
    if (!PED_CODCLINALINHA()) return stopAt(m_order.campCODCLIPED);
    showValues();
    if (!PED_EMITENFPEDNALINHA()) return stopAt(m_order.campEMITENFPED);
    renewTaxSituations(m_order);  // registers may have been corrected from here
    if (!isStillInStock(m_order)) {
        showField(m_itemsButton);
        return false;
    }
    noteOrigins();
    if (FATURPED_MANUT_KMENS(m_order, formMode(), m_numbers)) return true;
    showFault();
    return false;
}

void OrderForm::showFault() {
    if (qstrcmp(refusedSave.field, kItemsField) == 0) return showField(m_itemsButton);
    if (showFaultyField()) return;
    // Only the form for products has the tabs that the checks count.
    showTab(m_kind == ItemKind::Products ? refusedSave.tab : 0);
}
