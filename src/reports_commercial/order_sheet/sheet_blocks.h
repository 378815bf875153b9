// The blocks of the sheet of one order.
#pragma once

#include "framework/reports/text_report.h"
#include "orders/record/order.h"

class SheetBlocks {
  public:
    // Of the current order, on whose customer the customers stand.
    explicit SheetBlocks(TznPRINT& report);
    void printAll();

  private:
    using Line = TTKTBPEMSERePRO;
    static constexpr const char *kMoney = "@E 999,999,999.99", *kRate = "@E 99.99";

    // header_blocks.cpp
    void LISTAGEMdaIDENTIFICACAOdoDOCUMENTO();
    void printPayment();
    void printSending();
    void printRemarks();
    void printStamps();
    void LISTAGEMdosDADOSdoCONTASaRECEBER();
    void LISTAGEMdoCLIENTE();
    void LISTAGEMdosIMPOSTOSdoDOCUMENTO();
    void LISTAGEMdosDADOSdoEXTERIOR();

    // total_blocks.cpp
    void printPurpose();
    void LISTAGEMdoCALCULOdoIMPOSTO();
    void printTaxBurden();
    void LISTAGEMdosDADOSdosVOLUMES();
    void LISTAGEMdasPARCELAS();

    // item_blocks.cpp
    void LISTAGEMdosPRODUTOSdoDOCUMENTO();
    void printProduct(int number, const Line& line);
    void printTaxes(const Line& line);
    void printExpensesAndDiscounts(const Line& line);
    void printParticulars(const Line& line);
    void printTaxBurden(int gap, const Line& line);
    void LISTAGEMdosSERVICOS();

    // Neither stays behind at the foot of a page. After the headings the line below them is begun.
    void title(const QString& text);
    TznPRINT& headings(const QStringList& lines);
    void printAmounts(int gap, std::initializer_list<double> amounts, const char* picture = kMoney);

    TznPRINT& print;
    const Table& record;
    TmanFATURPED order;
};
