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
//   if (!run.INICIA_LIMPEZA(explanation)) return;
//   run.LIMPA(mayGo, remove);
//   run.ENCERRA_PROCEDIMENTOdeLIMPEZA({{"Lidos: ", run.KLIMPEZAregLIDOS}});
//
// Stopped at any point it loses nothing and doubles nothing, and readers find what has moved.
class TarqLIMPEZA {
  public:
    explicit TarqLIMPEZA(const CleanedTable& cleaned);

    // False: nothing was changed. A history has an explanation of its own.
    [[nodiscard]] bool INICIA_LIMPEZA(const QStringList& explanation = {});
    // Both are called with the table on a record. It is in the history by the time `remove` is.
    void LIMPA(const std::function<bool()>& mayGo, const std::function<bool()>& remove);

    struct Total {
        QString caption;  // empty: a blank line
        int count = 0;
    };
    // Packs the tables, which closes them, and prints the report.
    void ENCERRA_PROCEDIMENTOdeLIMPEZA(const QList<Total>& totals);

    TznPRINT oPRINT;
    QDate KDATALIMITEparaLIMPEZA;  // what is dated before it goes
    int KLIMPEZAregLIDOS = 0, KLIMPEZAregDELETADOS = 0, KLIMPEZAregMANTIDOS = 0;

  private:
    bool askLimit();
    bool GRAVA_DADOSLIMPEZA();
    bool copyToHistory();
    QList<quint32> recordsToGo(const std::function<bool()>& mayGo);
    QString description() const;

    CleanedTable m_cleaned;
    int m_notRemoved = 0;  // after a refusal
};
