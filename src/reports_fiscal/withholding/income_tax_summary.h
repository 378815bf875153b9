// What the two reports of withheld income tax have read, taken and left out, and the page that tells it.
#pragma once

#include "framework/reports/report.h"

class TdirfDEMONSTRATIVO {
  public:
    // Why a note is left out, in the order of the summary.
    enum Reason {
        KSEMCODRECEITA,
        KCODRECINEXISTENTE,
        KCODNAOGRADIRF,
        FORAPERIODO,
        REGNAOSELECIONADOS,
        VALIMPOSTOZERADOS,
        CADNAOLOCALIZADOS,
        REGNFCANCELADAS,
        ISENTODECPFCNPJ,
        Reasons
    };

    // Reads the revenue code of the installation. False: its table is in use, which was shown.
    [[nodiscard]] bool prepare();
    const QString& revenueCode() const { return m_revenueCode; }

    // Counts a note. True when it is taken: the report has no reason against it, and the revenue code goes
    // into the DIRF. The table of revenue codes is open.
    bool takes(const Cursor& note, std::optional<Reason> reason);

    // On a page of its own.
    void IMPRIME_TOTAISdoPROCESSAMENTO(TznPRINT& oPRINT, const DateRange& period, const QString& year = {},
                                       const TextRange* customers = nullptr) const;

  private:
    std::optional<Reason> CONSISTE_CODIGOdeRECEITA() const;
    void printCounts(TznPRINT& oPRINT) const;

    QString m_revenueCode;
    std::array<int, Reasons> m_leftOut{};
    Totals m_taken;  // base and tax
};
