// What sending and collecting have in common: a walk through the orders that can be stopped, with a report on
// them.
#pragma once

#include <functional>

#include "einvoice/engine/electronic_invoices.h"
#include "framework/reports/text_report.h"

class Cursor;

constexpr int KFUNCAO_EMISSAOdeNFeM = 19;  // the right to both

class OrderRun {
  protected:
    // Explains the run, asks where its report shall go, prepares the certificate, and does the work, which returns
    // false when the user gives up.
    void run(const QString& title, const QStringList& explanation, const std::function<bool()>& work);
    // Through these records of the orders, on a cursor that nothing else moves.
    void walk(const QString& progressTitle, const QList<quint32>& records,
              const std::function<void(const Cursor&)>& visit);

    // The order being visited, once, and below it each message about it.
    void IMPRIME_LINHAdoPEDIDO(const QString& message);
    // That it went well, with the protocol once the authority has authorised the note.
    void printAccepted(const QString& protocol);

    // The page of totals.
    void printLine(const QString& text, int lines = 1);
    void printCount(const QString& caption, int count, const QString& hint = {}, int lines = 1);
    void printValue(const QString& caption, double value);
    void EMISSAOdosDADOSdoCERTIFICADOeAMBIENTE();

    TznPRINT oPRINT;
    TznTRATANFeM oznTRATANFeM;
    int KPEDPESQUISADOS = 0;
    // What nobody has to read at once, as yet without a place on the report. The walk puts it below each order.
    QStringList m_remarks;

  private:
    static constexpr const char* accepted = "Considerado";  // stands beside the order

    const Cursor* m_current = nullptr;
    bool m_isCurrentPrinted = false;
};
