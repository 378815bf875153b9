#include "orders/order_history.h"

#include "framework/state/trace.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/data_modules.h"
#include "framework/text/conversions.h"

Table* REL_ABRE_PEDouHPE(const QDate& from, const QDate& to) {
    REGISTRA("REL_ABRE_PEDouHPE");
    if (from.isNull() && to.isNull()) return &DMFATURA.TBFATURPED;
    TmanLIMPEZAARQINS cleanUp;
    cleanUp.LE_DADOSLIMPEZA(DMARQUIVOS.TBARQINS.rawText("LIMPCOMP"));
    // The orders of this day were the first ones to stay.
    const QDate limit = cleanUp.KARQ_DATAllimiteUTILIZADA;
    if (limit.isNull() || from >= limit) return &DMFATURA.TBFATURPED;
    if (!to.isNull() && to < limit) return &DMFATURA.TBFATURHPE;
    TznOBRVCL::MENSAGEM(
        "O PERÍODO SOLICITADO ESTÁ DIVIDIDO ENTRE O CADASTRO DE PEDIDOS DE VENDAS E O CADASTRO HISTÓRICO DE PEDIDOS DE VENDAS. NÃO PODE.\r\n"
        "Deverá ser escolhido um intervalo que esteja em um dos arquivos\r\n"
        "ou ser feita nova limpeza no Cadastro de Pedidos de Vendas.\r\n"
        "Data limite usada na última limpeza: " +
            TznOBRVCL::DTOC(limit),
        somERRO);
    return nullptr;
}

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
