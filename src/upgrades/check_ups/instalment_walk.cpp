#include "upgrades/check_ups/instalment_walk.h"

#include "framework/reports/report_totals.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/records.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/order_store.h"

static Table& instalments = DMFATURA.TBFATURPAR;

static bool isNumbered() {
    return instalments.integer("NUMPEDPAR") != 0 && instalments.integer("NUMPARCPAR") != 0;
}

bool removeOrphan(Table& table, const std::function<bool()>& isOrphan) {
    return allOrNothing([&] { return holdRecord(table) && isOrphan() && removeAndMark(table); });
}

bool InstalmentWalk::findOrder() {
    m_order = isNumbered() ? tableWithOrder(instalments.integer("NUMPEDPAR")) : nullptr;
    return m_order;
}

void InstalmentWalk::run(const std::function<void(const Table&)>& work) {
    read = m_report.forEach(instalments, "Validando o", [&] {
        if (findOrder()) {
            if (work) work(*m_order);
        } else if (removeOrphan(instalments, [this] { return !findOrder(); })) {
            ++KPAREXCLUIDAS;
            list(isNumbered() ? "Parcela excluída com No.pedido inexistente"
                              : "Parcela excluída com No. pedido zerado");
        }
    });
}

void InstalmentWalk::list(const QString& message) {
    TznPRINT& print = m_report.oPRINT;
    const char* place = !m_order ? "" : m_order == &DMFATURA.TBFATURPED ? "Ped" : "His";
    print.LINHA(1)
        .COLUNA(0, place, 3)
        .COLUNA(1, instalments.number("NUMPEDPAR"), "9999999")
        .COLUNA(1, m_order ? m_order->date("DATAPED") : QDate())
        .COLUNA(1, instalments.date("VECTOPAR"))
        .COLUNA(1, numberInColumn(instalments.number("VALLIQPAR"), "@E 999,999.99"))
        .COLUNA(1, m_order ? m_order->text("CODCLIPED") : QString(), 10)
        .COLUNA(1, instalments.text("REFEPAR"), 15);
    if (print.COLATU + message.size() <= print.TAMANHOQTECOLUNAS())
        print.COLUNA(1, message);
    else
        print.LINHA(1).COLUNA(12, message);
}
