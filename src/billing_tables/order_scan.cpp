#include "billing_tables/order_scan.h"

#include "framework/state/trace.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/data_modules.h"
#include "framework/text/conversions.h"
#include "orders/order_history.h"

bool TarqPEDHPESKIP::ABREARQeDATAINICIAL(const QDate& firstDay) {
    REGISTRA("ABREARQeDATAINICIAL: " + TznOBRVCL::DTOC(firstDay));
    KQUALARQLENDOSKIP = Nothing;
    KNUMEROARQsendoLIDO = -1;
    KDATAINICIALdaLEITURA = firstDay;
    m_tables.emplace(DMFATURA.TBFATURPED, Tables{&DMFATURA.TBFATURHPE, &DMARQUIVOS.TBARQINS});
    return bool(*m_tables);
}

bool TarqPEDHPESKIP::begin(Table& table) {
    oARQparaSKIPGERAL = &table;
    KTOTREGISTROSPESQUISADOS += int(table.recordCount());
    if (!SKPGERAL_INICIA_LEITURAdoARQUIVO()) return false;
    KNUMEROARQsendoLIDO = table.number();
    KSTRQUALARQLENDO = TBNOMEARQ(KNUMEROARQsendoLIDO).description;
    oznBARRA.INICIALIZA(int(table.recordCount()), "Aguarde. Pesquisando o " + KSTRQUALARQLENDO + "...");
    return true;
}

bool TarqPEDHPESKIP::ARQNEXT() {
    if (KNUMEROARQsendoLIDO != -1) {
        if (oARQparaSKIPGERAL->next()) {
            oznBARRA.SO_CONTA();
            return true;
        }
        oznBARRA.ENCERRA();
        KNUMEROARQsendoLIDO = -1;
    }
    if (KQUALARQLENDOSKIP == Nothing) {
        KQUALARQLENDOSKIP = Orders;
        if (begin(DMFATURA.TBFATURPED)) return true;
    }
    if (KQUALARQLENDOSKIP == History) return false;
    KQUALARQLENDOSKIP = History;
    return KISPRECISALERHISTORICO && omanLIMPEZAARQINS.ARQ_PRECISA_LER_HISTORICO(KDATAINICIALdaLEITURA) &&
           begin(DMFATURA.TBFATURHPE);
}

bool TarqPEDHPESKIP::NAOeBASEFATURAMENTO() const {
    return REL_NAOeBASEFATURAMENTO(*oARQparaSKIPGERAL);
}

void forEachOrder(const QDate& firstDay, const std::function<void(Table& order)>& use) {
    TarqPEDHPESKIP orders;
    if (!orders.ABREARQeDATAINICIAL(firstDay)) return;
    while (orders.ARQNEXT()) use(*orders.oARQparaSKIPGERAL);
}
