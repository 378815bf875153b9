// A quote as the customer gets it: A4 sheets with the company, the conditions, the items and a place to sign.
#pragma once

#include "documents/drawn_document.h"
#include "framework/tables/opening.h"
#include "orders/quotes/quote.h"

class QuoteSheet : public TznRAVEREPORT {
  public:
    static Tables tables();  // that must be open

    bool KISLISTAoNCM = false;
    QString KMENSAGEMdeFUNDO;  // the watermark

  protected:
    // Begins on a new page. With the instalments of the order that is shown as a quote.
    void IMPRIME_MESMOCOTACAOdeVENDA(const StoredQuote& quote, const QList<TKTBFATURA>& ofOrder = {});

  private:
    using Line = TTKTBPEMSERePRO;

    void IMPRIME_CABECALHO();
    void drawCompany();
    void drawCustomer();
    void drawPayment();
    void drawConditions();
    bool drawRemarks();
    void drawProduct(const Line& line, int number);
    void drawServices();
    void drawFurtherLines(double column, const Line& line);
    void IMPRIME_RODAPE();

    void beginBox(int height, int firstLine);
    void labelled(double column, const QString& label, const QString& value, double nextColumn = 199);
    void append(double gap, const QString& text);
    bool makeRoom(int lines);
    int linesOf(const Line& product) const;
    double ipiRateOf(const Line& product) const;

    const StoredQuote* m_quote = nullptr;
    QList<TKTBFATURA> m_ofOrder;
    QString KHORAdaEMISSAO;
    int m_linesLeft = 0;  // of the items
    QStringList m_remarks;
    int m_remarksDone = 0;  // lines, when they have pages of their own
};
