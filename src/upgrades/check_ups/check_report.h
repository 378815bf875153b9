// What the checks of the billing tables have in common: each explains itself, walks tables, lists what it
// finds or changes, and ends with its counts.
//
//   CheckReport report;
//   report.run({.title = "VALIDAÇÃO DOS PEDIDOS", .explanation = {"   Esta função..."}}, [&] {
//       const int read = report.forEach(orders, "Validando o", [&] { ... });
//       report.beginTotals();
//       report.total(2, "Total de Pedidos: ", read);
//       return true;
//   });
#pragma once

#include <functional>

#include "framework/registers/check_up.h"

class CheckReport : public TckpPRINCIPAL {
  public:
    // Asks where the report shall go, and checks; `check` returns false when the user gives up.
    void run(const Printout& printout, const std::function<bool()>& check);

    // Puts the table on each of its records in turn, and returns how many there were. The work may move the
    // table and delete the record. After a table error, which is shown, or the user's stop, no more is
    // walked: what was changed until then still gets its report.
    int forEach(Table& table, const QString& doing, const std::function<void()>& work);
    int forEachTitled(Table& table, const QString& progressTitle, const std::function<void()>& work);

    void beginTotals(TideempNOSTOTAIS company = ideempNAO_IDENTIFICA_EMPRESA, int column = 10);
    // `lines` below the last one.
    void total(int lines, const QString& caption, int count, const QString& remark = {});
    void amongTotals(int lines, const QString& text);
};

// "S - Sim", "N - Não".
QString answerWithCode(bool isYes);
