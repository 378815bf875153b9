#include "orders/order_scan.h"

#include "framework/state/trace.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/data_modules.h"
#include "framework/text/conversions.h"
#include "orders/order_history.h"

bool TarqPEDHPESKIP::ABREARQeDATAINICIAL(const QDate& firstDay) {
    REGISTRA("ABREARQeDATAINICIAL: " + TznOBRVCL::DTOC(firstDay));
    KQUALARQLENDOSKIP = Nothing;
    KNUMEROARQsendoLIDO = -1;
    m_walk.reset();
    KDATAINICIALdaLEITURA = firstDay;
    m_tables.emplace(DMFATURA.TBFATURPED, Tables{&DMFATURA.TBFATURHPE, &DMARQUIVOS.TBARQINS});
    return bool(*m_tables);
}

// Counts a record; false when the user stops the walk.
bool TarqPEDHPESKIP::step() {
    oznBARRA.SO_CONTA();
    isStopped = isStopped || (canStop && oznBARRA.RECUPERA_FLAGINTERROMPE());
    return !isStopped;
}

void TarqPEDHPESKIP::begin(Table& table) {
    oARQparaSKIPGERAL = &table;
    KTOTREGISTROSPESQUISADOS += int(table.recordCount());
    if (!SKPGERAL_INICIA_LEITURAdoARQUIVO()) return;
    KNUMEROARQsendoLIDO = table.number();
    KSTRQUALARQLENDO = TBNOMEARQ(KNUMEROARQsendoLIDO).description;
    const QString title = "Aguarde. Pesquisando o " + KSTRQUALARQLENDO + "...";
    if (!ranges.isEmpty()) oznBARRA.INICIALIZA(0, title);
    m_walk.emplace(table, ranges, [this] { return step(); });
    oznBARRA.INICIALIZA(m_walk->size(), title);
}

bool TarqPEDHPESKIP::nextOfTable() {
    if (m_walk && m_walk->next() && step()) return true;
    if (m_walk) oznBARRA.ENCERRA();
    m_walk.reset();
    KNUMEROARQsendoLIDO = -1;
    return false;
}

bool TarqPEDHPESKIP::ARQNEXT() {
    while (!nextOfTable()) {
        if (isStopped || KQUALARQLENDOSKIP == History) return false;
        KQUALARQLENDOSKIP = KQUALARQLENDOSKIP == Nothing ? Orders : History;
        if (KQUALARQLENDOSKIP == Orders)
            begin(DMFATURA.TBFATURPED);
        else if (KISPRECISALERHISTORICO && omanLIMPEZAARQINS.ARQ_PRECISA_LER_HISTORICO(KDATAINICIALdaLEITURA))
            begin(DMFATURA.TBFATURHPE);
    }
    return true;
}

bool TarqPEDHPESKIP::NAOeBASEFATURAMENTO() const {
    return REL_NAOeBASEFATURAMENTO(*oARQparaSKIPGERAL);
}

OrdersOfPeriod::OrdersOfPeriod(const QDate& firstDay, const ColumnRange& period,
                               const QList<ColumnRange>& further)
    : m_period(period) {
    ranges = QList{period} + further;
    canStop = true;
    isStopped = !ABREARQeDATAINICIAL(firstDay);
}

bool OrdersOfPeriod::ARQNEXT() {
    const QDate first = m_period.from.toDate(), last = m_period.to.toDate();
    while (TarqPEDHPESKIP::ARQNEXT()) {
        const Table& order = *oARQparaSKIPGERAL;
        const QDate day = m_period.column ? order.date(m_period.column) : QDate();
        if (m_period.column && (!day.isValid() || day < first || day > last)) continue;
        m_met[&order].push_back(order.recordNumber());
        return true;
    }
    return false;
}

int OrdersOfPeriod::all(const Stages& isCounted) const {
    return countOrdersSince(KDATAINICIALdaLEITURA, isCounted);
}

int OrdersOfPeriod::ofOtherDays(const Stages& isCounted) const {
    int count = all(isCounted);
    for (const auto& [table, records] : m_met) {
        const auto order = table->newCursor();
        count -= int(std::ranges::count_if(records, [&](quint32 record) {
            return !isCounted || (order->goTo(record) && isCounted(OrderStage::of(*order)));
        }));
    }
    return count;
}

bool forEachOrder(OrdersOfPeriod& orders, const std::function<void(Table& order)>& use) {
    while (orders.ARQNEXT()) use(*orders.oARQparaSKIPGERAL);
    if (orders.isStopped) TznOBRVCL::MENSAGEM("GRAVAÇÃO INTERROMPIDA PELO USUÁRIO.", somERRO);
    return !orders.isStopped;
}
