// Production orders, which are printed from the quotes in production.
#pragma once

#include <optional>

#include "framework/reports/report.h"
#include "orders/quotes/quote.h"

class QSpinBox;

// What the order for one quote and the one for many have in common: selection, sheet, footer.
class TemiORDEMdePRODUCAO : public Report {
  protected:
    explicit TemiORDEMdePRODUCAO(ReportDescription description);

    NumberRange& quoteNumbers;
    DateRange& delivery;
    TextRange &shifts, &customers;
    // Without a selection those quotes are taken that have had no production order yet.
    bool hasSelection() const;

    // The current quote, when it is selected and nobody is working on it.
    std::optional<TmanFATURCTV> SELECIONA_COTACAOdeVENDA();
    QStringList KQUAIS_COTACOESemABERTO;  // to be delivered in the period, but not released for production
    bool KISTEMCOTACAOemMANUTENCAO = false;

    // A quote stays in production after orders that were typed for it have delivered it. One that has orders
    // of its own is to be made as it stands: its quantities are what earlier deliveries have left.
    static double leftToProduce(const TmanFATURCTV& quote, const TTKTBPEMSERePRO& line);

    struct Product {
        QString line;
        QStringList furtherDescription = {};
    };
    // All copies of one order, its products `spacing` lines apart. The quotes are stamped once it is out.
    void IMPRIME_ORDEMdePRODUCAO(const QList<Product>& products, int spacing, const QList<int>& quotes);

    // What stands above the products on each page: the title in the company's box, and what follows that.
    virtual void printTitle() = 0;
    virtual void IMPRIME_CABECALHO() = 0;
    void printCentred(int lines, const QString& text, CellStyles styles = {});

  private:
    void INICIA_NOVA_FOLHAdaOPcomLOGO();
    void beginPage(int linesToCome);
    void printCopy(const QList<Product>& products, int spacing);
    void IMPRIME_RODAPE();
    void markAsIssued(int quote) override;

    QSpinBox& UPDNUMVIAS;
};
