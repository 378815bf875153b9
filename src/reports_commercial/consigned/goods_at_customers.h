// What the reports on consignment and on loans have in common. Nothing links a remittance to the notes that
// sell the goods or bring them back: the balance of a customer and product is what the notes of the period
// have remitted, less all that they have taken off.
#pragma once

#include <map>

#include "framework/reports/report.h"

// On what terms the goods are with the customer.
struct GoodsTerms {
    // The pair of columns for an item of this CFOP: 0 is the remittance, the others lower the balance.
    // -1: it is of another business.
    int (*movementOf)(const QString& cfop);
    int movements;
    int quantityGap, valueGap;  // before each column
    const char* onlyWithBalanceKey;
};

class GoodsAtCustomers : public Report {
  public:
    // Each item with the balance up to it, or one line for each customer and product.
    enum Detail { Statement, Summary };
    GoodsAtCustomers(ReportDescription description, const GoodsTerms& terms, Detail detail);

  protected:
    void list() override;

    const Detail m_detail;
    struct {
        int notIssued = 0, notSelected = 0, ofOtherBusiness = 0, considered = 0;
    } m_notes;

  private:
    struct Movement {
        QDate day;
        int note, order;
        QString cfop;
        int kind;
        double quantity, price, value;  // before and after the discount
    };
    using CustomerAndProduct = std::pair<QString, QString>;

    void take(const Table& note);
    void takeNotesOfCustomers();
    void valueSales(QList<Movement>& movements) const;
    QList<double> amountsOf(const Movement& movement) const;
    int balancePlace() const { return 2 * m_terms.movements; }
    int widthOfLabels() const;
    void printPair(double quantity, double value);
    void printTotals(int lines, const QString& label, const Totals& totals);
    void printCustomer(const QString& code);
    void printMovement(const Movement& movement, const Totals& upToHere);
    void printProduct(const CustomerAndProduct& key, QList<Movement> movements, GroupBreaks& byCustomer);

    const GoodsTerms m_terms;
    DateRange& m_period;
    TextRange &m_customers, &m_products;
    std::map<CustomerAndProduct, QList<Movement>> m_movements;

  protected:
    QCheckBox& CHKLISTASOCOMSALDO;
};
