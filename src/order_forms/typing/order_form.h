// What the forms for orders of products and of services share: the customer with all that follows from him,
// kind of order, terms, the items with their totals, saving and giving up.
#pragma once

#include "order_forms/typing/customer_panel.h"
#include "order_forms/typing/order_data_form.h"
#include "order_forms/typing/order_summary.h"
#include "order_forms/typing/salesman_and_carrier.h"
#include "orders/record/numbering.h"
#include "orders/saving/main_cfop.h"

// fmINCLUSAO or fmALTERACAO. True: the order was saved, and is as it was written. Otherwise it is untouched.
bool typeProductOrder(TmanFATURPED& order, TfmINCALT mode, const DocumentNumbers& numbers);
bool typeServiceOrder(TmanFATURPED& order, TfmINCALT mode, const DocumentNumbers& numbers);

class OrderForm : public OrderDataForm {
  public:
    int exec() override;
    void reject() override;  // asks before anything typed is dropped

  protected:
    OrderForm(const TmanFATURPED& order, TfmINCALT mode, const DocumentNumbers& numbers, ItemKind kind);
    bool isNew() const { return formMode() == fmINCLUSAO; }

    Panel addTab(const QString& title) { return m_pages.tab(title); }
    void addIdentification(Panel page);  // number, date, customer, kind of order
    void addTerms(Panel page);
    QCheckBox& labelBox();
    void addCustomersDocuments(Panel page);
    void addFiscalRemarks(Panel page);

    // After a change of the header that the items depend on.
    void renewItems();
    // For whom they were typed, and under which CFOP.
    const TmanFATURPED& withTypedItems() const { return *m_withTypedItems; }
    // As if the order had been saved then.
    void takeMainCfopOfTypedItems() {
        QString& main = m_withTypedItems->campCODFISPED1;
        main = mainCfopOfItems(main, m_withTypedItems->KTBPEDPRODUTOS);
    }

    // As whenChanged(), and the totals follow.
    void follow(
        QWidget& control, std::function<bool()> step = [] { return true; });
    void showOrder();

    // The customers stand on him. False: the user was told why he can't have such an order.
    virtual bool acceptsCustomer() { return true; }
    // The customers stand on the one who was accepted, in place of the former one.
    virtual void followCustomer(const QString& /*former*/) {}
    virtual void followTerms() {}
    // False: there was a reason not to open their form.
    virtual bool typeItems() = 0;
    bool confirmValues() override;
    void keyPressEvent(QKeyEvent* event) override;

    // The main CFOP as somebody has typed it last, for the customer of then.
    TypedCfop m_typedMain =
        typedMain(typedFor(m_order.campCODCLIPED, m_order.campCODFISPED1), m_order.KTBPEDPRODUTOS);
    bool m_hasTypedMain = false;  // in this window
    StoredOrder m_asOpened;

  private:
    bool PED_CODCLINALINHA();
    void proposeFromCustomer();
    bool PED_EMITENFPEDNALINHA();
    void showContractMonth(bool isContract);
    void showTermsOfCustomer();
    void openItems();
    bool hasItems() const;
    void showFault();

    const DocumentNumbers& m_numbers;
    const ItemKind m_kind;
    TKTBPEMSERePRO StoredOrder::*const m_items =
        m_kind == ItemKind::Products ? &StoredOrder::KTBPEDPRODUTOS : &StoredOrder::KTBPEDSERVICOS;
    using TypedOrder = std::shared_ptr<TmanFATURPED>;
    TypedOrder m_withTypedItems =
        std::make_shared<TmanFATURPED>(m_order);  // as it was when they were left last
    // As it was when each of them was typed last, and when its price or withholdings were.
    QList<std::pair<TypedOrder, TypedOrder>> m_typedItems{(m_order.*m_items).size(),
                                                          {m_withTypedItems, m_withTypedItems}};
    QString m_acceptedCustomer;
    Proposal<QString> m_contractMonth;  // some customers still have this month's services to pay
    Panel m_pages;
    CONTROL(CustomerPanel, GRPCLIENTE);
    CONTROL(QLabel, LBLCODTCPCLI);
    CONTROL(OrderSummary, GRPITENS, m_kind, 5);
    Button& m_itemsButton;
    CONTROL(Button, BTNRECEBER, "&Receber", "wallet-open");
    TZNGETINTEGER& TXTNUMEROPED = field(m_order.campNUMEROPED, "TXTNUMEROPED");
    TZNGETMES& TXTMESREFFAT = month(m_order.campMESREFFAT, "TXTMESREFFAT");
};
