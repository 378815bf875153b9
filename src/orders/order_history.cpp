#include "orders/order_history.h"

#include "framework/state/trace.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/data_modules.h"
#include "framework/text/conversions.h"

bool REL_NAOeBASEFATURAMENTO(const Table& orders) {
    return orders.text("SITUAPED") != "S" || orders.text("EMITENFPED") != "S" ||
           orders.text("MATBASFATP") != "+";
}

bool TarqCTVHCTSKIP::ABREARQeDATAINICIAL(const QDate& from) {
    REGISTRA("ABREARQeDATAINICIAL: " + TznOBRVCL::DTOC(from));
    KQUALARQLENDOSKIP = NotStarted;
    KDATAINICIALdaLEITURA = from;
    KNUMEROARQsendoLIDO = -1;
    return bool(m_tables.emplace(DMFATURA.TBFATURCTV, Tables{&DMFATURA.TBFATURHCT, &DMARQUIVOS.TBARQINS}));
}

bool TarqCTVHCTSKIP::chooseNextTable() {
    KNUMEROARQsendoLIDO = -1;
    if (KQUALARQLENDOSKIP == History) return false;
    const bool isFirst = KQUALARQLENDOSKIP == NotStarted;
    KQUALARQLENDOSKIP = isFirst ? Quotes : History;
    if (!isFirst && !(KISPRECISALERHISTORICO &&
                      omanLIMPEZAARQINS.ARQ_PRECISA_LER_HISTORICO(KDATAINICIALdaLEITURA, "LIMPCOTVD")))
        return false;
    oARQparaSKIPGERAL = isFirst ? &DMFATURA.TBFATURCTV : &DMFATURA.TBFATURHCT;
    KNUMEROARQsendoLIDO = oARQparaSKIPGERAL->number();
    KTOTREGISTROSPESQUISADOS += int(oARQparaSKIPGERAL->recordCount());
    return true;
}

bool TarqCTVHCTSKIP::ARQNEXT() {
    if (KNUMEROARQsendoLIDO >= 0) {
        if (oARQparaSKIPGERAL->next()) {
            oznBARRA.SO_CONTA();
            return true;
        }
        oznBARRA.ENCERRA();
    }
    while (chooseNextTable()) {
        if (!SKPGERAL_INICIA_LEITURAdoARQUIVO()) continue;
        oznBARRA.INICIALIZA(int(oARQparaSKIPGERAL->recordCount()),
                            "Aguarde. Pesquisando o " + TBNOMEARQ(KNUMEROARQsendoLIDO).description + "...");
        return true;
    }
    return false;
}
