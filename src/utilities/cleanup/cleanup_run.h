// What all clean-ups do alike: the questions, the limit date, the removal, and the report.
#pragma once

#include "framework/reports/text_report.h"
#include "framework/tables/upkeep/history_cleanup.h"

// The option whose password guards what removes for good.
inline const QString KSENHAdaLIMPEZA = "LIMPEZA";

struct CleanedTable {
    Table& table;         // open exclusively
    Table& installation;  // whose record tells of the last clean-up,
    const char* column;   // in this column
    int days;             // how old the proposed limit is
    bool isHistory = false;
    Table* history = nullptr;  // where the records go; null: nowhere
};

//   TarqLIMPEZA run({...});
//   run.EXECUTA(explanation, [&]() -> TarqLIMPEZA::Totals {
//       run.LIMPA(mayGo, remove);
//       return {{"Lidos: ", run.KLIMPEZAregLIDOS}};
//   });
//
// Stopped at any point it loses nothing and doubles nothing, and readers find what has moved.
class TarqLIMPEZA {
  public:
    explicit TarqLIMPEZA(const CleanedTable& cleaned) : m_cleaned(cleaned) {}

    struct Total {
        QString caption;  // empty: a blank line
        int count = 0;
    };
    using Totals = QList<Total>;
    // Unless the user gives up, cleans and reports the totals that it returns. A history has an explanation of its
    // own. The tables are packed then, which closes them.
    void EXECUTA(const QStringList& explanation, const std::function<Totals()>& clean);
    // Both are called with the table on a record. It is in the history by the time `remove` is.
    void LIMPA(const std::function<bool()>& mayGo, const std::function<bool()>& remove);

    TznPRINT oPRINT;
    QDate KDATALIMITEparaLIMPEZA;  // what is dated before it goes
    int KLIMPEZAregLIDOS = 0, KLIMPEZAregDELETADOS = 0, KLIMPEZAregMANTIDOS = 0;

  private:
    bool INICIA_LIMPEZA();
    bool askLimit();
    void ENCERRA_PROCEDIMENTOdeLIMPEZA(const Totals& totals);
    bool GRAVA_DADOSLIMPEZA();
    bool copyToHistory();
    QList<quint32> recordsToGo(const std::function<bool()>& mayGo);
    QString description() const;

    CleanedTable m_cleaned;
    int m_notRemoved = 0;  // after a refusal
};
