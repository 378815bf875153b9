#include "startup/mainwindow/order_tables.h"

#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/table_groups.h"
#include "framework/ui/messages.h"

static void openOrCloseForOrders(TarqFUNCAO function) {
    const CURSORESPERA wait;
    openOrClose(function, {&DMARQUIVOS.TBARQINS, &DMARQUIVOS.TBEMPREINS}, Index::Without);
    openOrClose(function,
                {&DMCONTAS.TBCONTACCC,  &DMCONTAS.TBCONTACLI,  &DMCONTAS.TBCONTAEND,  &DMCONTAS.TBCONTAMUN,
                 &DMCONTAS.TBCONTAPRJ,  &DMCONTAS.TBCONTASER,  &DMCONTAS.TBCONTATCC,  &DMCONTAS.TBCONTATCO,
                 &DMCONTAS.TBCONTAATL,  &DMCONTAS.TBCONTATPR,  &DMCTGERAL.TBCONTBHIS, &DMESTOQUE.TBESTOQclf,
                 &DMESTOQUE.TBESTOQmpr, &DMESTOQUE.TBESTOQpre, &DMESTOQUE.TBESTOQred, &DMESTOQUE.TBESTOQtri,
                 &DMESTOQUE.TBESTOQuni, &DMFATURA.TBFATURCTV,  &DMFATURA.TBFATURPAR,  &DMFATURA.TBFATURTCP,
                 &DMFATURA.TBFATURTRA,  &DMFATURA.TBFATURTSE,  &DMFATURA.TBFATURVEN,  &DMLIVROS.TBLIVROFIS,
                 &DMLIVROS.TBLIVROsmu,  &DMLIVROS.TBLIVROEST});
    ESTOQMAT_ABRE_FECHA_ARQUIVOS(function);
    FATURPED_ABRE_FECHA_ARQUIVOS(function);
    CONTAMOE_ABRE_FECHA_ARQUIVOS(function);
    if (znGERAL.IS_I_CONTAS) COMPROMISSOS_ABRE_FECHA_ARQUIVOS(function);
    if (znGERAL.STR_I_CONTABIL == defintCOM_INTEGRACAO_LOCAL) {
        openOrClose(function, {&DMCTGERAL.TBCONTBPLA});
        CONTBLOG_ABRE_FECHA_ARQUIVOS(function);
        CONTBTEC_ABRE_FECHA_ARQUIVOS(function);
    }
    if (znGERAL.IS_I_ESTOQUE) {
        openOrClose(function, {&DMESTOQUE.TBESTOQmov});
        openOrClose(function, {&DMESTOQUE.TBESTOQins}, Index::Without);
    }
}

bool PEDIDOdeVENDAS_ABRE_ARQUIVOS() {
    REGISTRA("PEDIDOdeVENDAS_ABRE_ARQUIVOS");
    if (!USUACESSO(16)) return false;
    znGERAL.ARQUIVOSOK = false;
    openOrCloseForOrders(arqABERTURA);
    if (!znGERAL.ARQUIVOSOK) return true;
    openOrCloseForOrders(arqFECHAMENTO);
    return false;
}

void PEDIDOdeVENDAS_FECHA_ARQUIVOS() {
    REGISTRA("PEDIDOdeVENDAS_FECHA_ARQUIVOS");
    openOrCloseForOrders(arqFECHAMENTO);
    // The fiscal documents of the orders' months, which are opened on the way.
    if (znGERAL.STR_I_LIVROS == defintCOM_INTEGRACAO_LOCAL)
        openOrClose(arqFECHAMENTO,
                    {&DMLIVROS.TBLIVRODOC, &DMCONTAS.TBCONTAAFI, &DMLIVROS.TBLIVROMER, &DMLIVROS.TBLIVROOBS});
}

static void openOrCloseForInvoices(TarqFUNCAO function) {
    const CURSORESPERA wait;
    openOrClose(function, {&DMARQUIVOS.TBARQINS, &DMARQUIVOS.TBEMPREINS}, Index::Without);
    openOrClose(function,
                {&DMCONTAS.TBCONTACLI,  &DMCONTAS.TBCONTADSC,  &DMCONTAS.TBCONTAEND,  &DMCONTAS.TBCONTAETC,
                 &DMCONTAS.TBCONTAFOR,  &DMCONTAS.TBCONTAMUN,  &DMCONTAS.TBCONTASER,  &DMCONTAS.TBCONTAATL,
                 &DMCONTAS.TBCONTATPR,  &DMCTGERAL.TBCONTBHIS, &DMESTOQUE.TBESTOQclf, &DMESTOQUE.TBESTOQcre,
                 &DMESTOQUE.TBESTOQuni, &DMFATURA.TBFATURCTV,  &DMFATURA.TBFATURPAR,  &DMFATURA.TBFATURTCP,
                 &DMFATURA.TBFATURTRA,  &DMFATURA.TBFATURTSE,  &DMLIVROS.TBLIVROFIS,  &DMLIVROS.TBLIVROsmu});
    ESTOQMAT_ABRE_FECHA_ARQUIVOS(function);
    FATURPED_ABRE_FECHA_ARQUIVOS(function);
}

bool EMISSAOnfePRODUTOS_ABRE_ARQUIVOS() {
    REGISTRA("EMISSAOnfePRODUTOS_ABRE_ARQUIVOS");
    znGERAL.ARQUIVOSOK = false;
    openOrCloseForInvoices(arqABERTURA);
    return !znGERAL.ARQUIVOSOK;
}

void EMISSAOnfePRODUTOS_FECHA_ARQUIVOS() {
    REGISTRA("EMISSAOnfePRODUTOS_FECHA_ARQUIVOS");
    openOrCloseForInvoices(arqFECHAMENTO);
}
