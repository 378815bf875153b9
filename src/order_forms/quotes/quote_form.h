// The form in which a quote is typed, on a copy of it: its header on tabs, and its lines on two of them.
#pragma once

#include "billing_tables/default_cfops.h"
#include "order_forms/typing/customer_panel.h"
#include "order_forms/typing/salesman_and_carrier.h"
#include "orders/quotes/quote.h"
#include "orders/record/numbering.h"
#include "orders/record/order.h"
#include "orders/saving/main_cfop.h"
#include "orders/saving/order_fields.h"
#include "platform/ui/line_grid.h"

// What the next quote starts from; the form leaves the user's choices here.
struct QuoteHabits {
    QString KDESCSOBRE = "0";  // discounts are on "0" the typed prices, "1" those in force
    TmanFATURPED receivables;  // lends its defaults, and its dialog for them
};

class TFRMFATURCTVINCALT : public TypingForm {
  public:
    TFRMFATURCTVINCALT(const TmanFATURCTV& quote, const DocumentNumbers& numbers, QuoteHabits& habits);
    int exec() override;
    void reject() override;  // asks before anything typed is dropped

    // After OK: as it was written, and whether it is to be printed now.
    const TmanFATURCTV& quote() const { return m_quote; }
    bool KISEMITEAGORACTV = false;

  private:
    using Line = TTKTBPEMSERePRO;
    bool isNew() const { return formMode() == fmINCLUSAO; }
    bool confirmValues() override;
    void keyPressEvent(QKeyEvent* event) override;

    // The header (quote_form.cpp)
    void addGeneral(Panel page);
    void addConditions(Panel page);
    void markConditions();
    void addBilling(Panel page);
    void addDiscount(Panel box);
    void calculateDiscount();
    void offerMissingDiscount();
    void addServiceTaxes(Panel page);
    void addVolumes(Panel page);
    void addRemarks(Panel page);
    void addTotals(Panel page);
    bool followCustomer();
    void proposeFromCustomer();
    void followDestination();
    void followTerms();
    void followSale();
    bool followSalesman();
    bool followCarrier();
    void proposeLastCarrier();
    bool followService();
    bool followMunicipality();
    void renewServices();
    void openReceivables();
    void showQuote();

    // The lines (quote_form_lines.cpp)
    void addProducts(Panel page);
    void addServices(Panel page);
    void addList(Panel box, LineGrid& grid, TKTBPEMSERePRO& lines, QWidget& key);
    void PREPARA_NOVO_PRODUTO();
    void PREPARA_NOVO_SERVICO();
    bool followProduct();
    Line showProposal();
    void renewProductPrices();
    void renewProductCfops();
    void followServiceNumber();
    void storeProduct();
    bool hasService();
    void storeService();
    void deleteProduct(Line* line);
    void deleteService(Line* line);
    void openLine(LineGrid& grid);
    bool mayDropItems();

    TmanFATURCTV m_quote;
    StoredQuote m_asOpened;
    const DocumentNumbers& m_numbers;
    QuoteHabits& m_habits;

    // The codes that have been followed, and what they have proposed.
    QString m_customer, m_currency = m_quote.CODMOECTV;
    GoodsDestination m_destination{m_quote.DESTMERCTV, m_quote.asLoaded.get()};
    bool m_reserves = m_quote.ISFAZRESCTV;
    StoredQuote m_withTypedLines = m_quote;
    bool m_isToJudge = false;                   // their discounts, as another currency was tried since
    double m_discount = m_quote.campPERDESCTV;  // the percentage that was calculated last
    QSet<QString> m_typedSince;                 // a line has its typed price from the moment it is confirmed
    BroughtValues m_withCustomer{broughtByCustomer(m_quote), m_quote.CODCLICTV, m_quote.ORIGENSCTV,
                                 ownOfCustomer(m_quote.CODCLICTV, m_habits.receivables, true)},
        m_withCarrier{broughtByCarrier(m_quote), m_quote.campCODTRANCTV, m_quote.ORIGENSCTV,
                      ownOfCarrier(m_quote.campCODTRANCTV)};
    SalesmanTerms m_salesman;
    TypedCfop m_typedMain = typedMain(typedFor(m_quote.CODCLICTV, m_quote.CODFISCTV), m_quote.KTBCTVPRODUTOS);
    bool m_hasTypedMain = false;  // in this window
    MeansOfPayment m_means{isNew() ? QString() : m_quote.CODTCPCTV, m_quote.MEIOPAGCTV, isSold(m_quote)};
    ServiceTerms m_serviceTerms{ServiceHeader(m_quote)};
    ServicePlace m_place = m_quote;
    // By their codes, as their withholdings were typed or proposed, and for whom and where.
    QMap<QString, std::pair<ServicePlace, Line>> m_typedServices;
    Proposal<QString> m_paymentText;

    // The lines that are being typed, and what they were when they were shown.
    Line m_product, m_shownProduct, m_service, m_shownService;
    bool m_hasCustomersPrice = false;  // the product that is being typed
    int m_serviceNumber = 0, m_shownServiceNumber = 0;

    CONTROL(CustomerPanel, GRPCLIENTE);
    CONTROL(Button, BTNRECEBER, "&Receber", "wallet-open");
    TZNGETDATA& TXTDBASFATCTV = field(m_quote.DBASFATCTV, "TXTDBASFATCTV");
    TZNGETDATA& TXTDATPRACTV = field(m_quote.DATPRACTV, "TXTDATPRACTV");
    LineEdit& TXTOBSPRACTV = field(m_quote.OBSPRACTV, "TXTOBSPRACTV");
    CONTROL(QLabel, LBLNATUREFIS);
    CONTROL(QLabel, LBLVALMATCTV);
    CONTROL(QLabel, LBLVALSERCTV);
    CONTROL(QLabel, LBLTOTALCTV);

    LineEdit& TXTCODMATPEM = field(m_product.PEM_CODMATPEM, 14, "TXTCODMATPEM");
    TZNGETFLOAT& TXTQTDITEPEM = field(m_product.PEM_QTDITEPEM, 6, 4, "TXTQTDITEPEM");
    TZNGETFLOAT& TXTCUSDIGPEM = field(m_product.PEM_CUSDIGPEM, 8, 4, "TXTCUSDIGPEM");
    TZNGETINTEGER& TXTITEMPCOPEM = field(m_product.PEM_ITEMPCOPEM, 6, "TXTITEMPCOPEM");
    TZNEDITGRID& GRDDESCRMAT = filledLines(m_product.CTV_TBDESCRMATSER, 3, "GRDDESCRMAT");
    CONTROL(QLabel, LBLPRECOdeVENDA);
    CONTROL(QLabel, LBLUNIVALPEM);
    CONTROL(QLabel, LBLDESMAXCTV);
    CONTROL(QLabel, LBLULTCUSENT);
    CONTROL(Button, BTNMATOK, "O&K", "list-add");
    CONTROL(Button, BTNMATEXCLUI, "E&xclui", "edit-delete");
    CONTROL(LineGrid, LBXPRODUTOS, 5);

    TZNGETINTEGER& TXTITEMSERCTV = field(m_serviceNumber, 3, "TXTITEMSERCTV");
    CONTROL(QLabel, LBLCUSTODIGSER);
    TZNEDITGRID& GRDDESCRSER = filledLines(m_service.CTV_TBDESCRMATSER, 3, "GRDDESCRSER");
    CONTROL(Button, BTNSEROK, "O&K", "list-add");
    CONTROL(Button, BTNSEREXCLUI, "E&xclui", "edit-delete");
    CONTROL(LineGrid, LBXSERVICOS, 4);
};
