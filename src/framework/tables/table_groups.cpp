#include "framework/tables/table_groups.h"

#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/ui/messages.h"

void openOrClose(TarqFUNCAO function, std::initializer_list<Table*> tables, Index index) {
    for (Table* table : tables) {
        if (function == arqFECHAMENTO) {
            table->close();
        } else if (index == Index::With) {
            (void)ABRE_COM_INDICE(*table, OpenMode::Shared);
        } else {
            (void)ABRE_NAO_TEM_INDICE(*table, OpenMode::Shared);
        }
    }
}

static bool hasAccounting() {
    return znGERAL.STR_I_CONTABIL != defintSEM_INTEGRACAO;
}

void FATURPED_ABRE_FECHA_ARQUIVOS(TarqFUNCAO function) {
    REGISTRA("FATURPED_ABRE_FECHA_ARQUIVOS");
    openOrClose(function,
                {&DMFATURA.TBFATURHPE, &DMFATURA.TBFATUROPE, &DMFATURA.TBFATURPED, &DMFATURA.TBFATURPEM});
}

void ESTOQPDCeESTOQCTC_ABRE_FECHA_ARQUIVOS(TarqFUNCAO function) {
    REGISTRA("ESTOQPDCeESTOQCTC_ABRE_FECHA_ARQUIVOS");
    openOrClose(function, {&DMESTOQUE.TBESTOQctc, &DMESTOQUE.TBESTOQpdc, &DMESTOQUE.TBESTOQobc,
                           &DMESTOQUE.TBESTOQppc, &DMESTOQUE.TBESTOQpsc});
}

void ESTOQMAT_ABRE_FECHA_ARQUIVOS(TarqFUNCAO function) {
    REGISTRA("ESTOQMAT_ABRE_FECHA_ARQUIVOS");
    if (!TBZNTABELAS(DMESTOQUE.TBESTOQmat.number()).ISTBEXISTE) return;
    openOrClose(function,
                {&DMESTOQUE.TBESTOQdep, &DMESTOQUE.TBESTOQmat, &DMESTOQUE.TBESTOQsal, &DMESTOQUE.TBESTOQtde});
}

void CONTAMOE_ABRE_FECHA_ARQUIVOS(TarqFUNCAO function) {
    REGISTRA("CONTAMOE_ABRE_FECHA_ARQUIVOS");
    openOrClose(function, {&DMCONTAS.TBCONTACOT, &DMCONTAS.TBCONTAMOE});
}

void CONTACCC_ABRE_FECHA_ARQUIVOS(TarqFUNCAO function) {
    REGISTRA("CONTACCC_ABRE_FECHA_ARQUIVOS");
    openOrClose(function, {&DMCONTAS.TBCONTAAGE, &DMCONTAS.TBCONTABAN, &DMCONTAS.TBCONTACCC});
}

void CONTACOM_ABRE_FECHA_ARQUIVOS(TarqFUNCAO function) {
    REGISTRA("CONTACOM_ABRE_FECHA_ARQUIVOS");
    openOrClose(function, {&DMCONTAS.TBCONTAACO, &DMCONTAS.TBCONTACOM, &DMCONTAS.TBCONTARFI});
}

void COMPROMISSOS_ABRE_FECHA_ARQUIVOS(TarqFUNCAO function) {
    REGISTRA("COMPROMISSOS_ABRE_FECHA_ARQUIVOS");
    CONTACOM_ABRE_FECHA_ARQUIVOS(function);
    openOrClose(function, {&DMCONTAS.TBCONTAHCO, &DMCONTAS.TBCONTASUS, &DMCONTAS.TBCONTAATL});
}

void CONTBTEC_ABRE_FECHA_ARQUIVOS(TarqFUNCAO function) {
    REGISTRA("CONTBTEC_ABRE_FECHA_ARQUIVOS");
    if (hasAccounting()) openOrClose(function, {&DMCTGERAL.TBCONTBDET, &DMCTGERAL.TBCONTBTEC});
}

void CONTBPLA_ABRE_FECHA_ARQUIVOS(TarqFUNCAO function) {
    REGISTRA("CONTBPLA_ABRE_FECHA_ARQUIVOS");
    if (hasAccounting()) openOrClose(function, {&DMCTGERAL.TBCONTBPLA, &DMCTGERAL.TBCONTBCSC});
}

void CONTBLOG_ABRE_FECHA_ARQUIVOS(TarqFUNCAO function) {
    REGISTRA("CONTBLOG_ABRE_FECHA_ARQUIVOS");
    if (!hasAccounting()) return;
    openOrClose(function, {&DMCTGERAL.TBCONTBCEN, &DMCTGERAL.TBCONTBH00, &DMCTGERAL.TBCONTBLOG});
}

void CONTABIL_ABRE_FECHA_ARQUIVOS(TarqFUNCAO function) {
    REGISTRA("CONTABIL_ABRE_FECHA_ARQUIVOS");
    if (!hasAccounting()) return;
    CONTBLOG_ABRE_FECHA_ARQUIVOS(function);
    CONTBPLA_ABRE_FECHA_ARQUIVOS(function);
    CONTBTEC_ABRE_FECHA_ARQUIVOS(function);
    openOrClose(function, {&DMCTGERAL.TBCONTBINT}, Index::Without);
}

static void openOrCloseForCommitments(TarqFUNCAO function) {
    openOrClose(function, {&DMARQUIVOS.TBARQINS, &DMARQUIVOS.TBZUNOPINS, &DMARQUIVOS.TBEMPREINS},
                Index::Without);
    oARQINSLACTO = function == arqABERTURA ? &DMARQUIVOS.TBARQINS : nullptr;
    openOrClose(function,
                {&DMCONTAS.TBCONTAADM, &DMCONTAS.TBCONTAAGR, &DMCONTAS.TBCONTABAN, &DMCONTAS.TBCONTACCC,
                 &DMCONTAS.TBCONTACLI, &DMCONTAS.TBCONTACPD, &DMCONTAS.TBCONTAEND, &DMCONTAS.TBCONTAFOR,
                 &DMCONTAS.TBCONTAGER, &DMCONTAS.TBCONTAMUN, &DMCONTAS.TBCONTAPRJ, &DMCONTAS.TBCONTATCO,
                 &DMCONTAS.TBCONTATCC, &DMCONTAS.TBCONTATRD, &DMCONTAS.TBCONTATRF, &DMCTGERAL.TBCONTBHIS,
                 &DMFATURA.TBFATURVEN, &DMLIVROS.TBLIVROEST, &DMLIVROS.TBLIVROIRF, &DMLIVROS.TBLIVRONSS,
                 &DMLIVROS.TBLIVROsmu});
    COMPROMISSOS_ABRE_FECHA_ARQUIVOS(function);
    CONTAMOE_ABRE_FECHA_ARQUIVOS(function);
    CONTABIL_ABRE_FECHA_ARQUIVOS(function);
    if (znGERAL.IS_I_CHEQUE) {
        openOrClose(function, {&DMARQUIVOS.TBCHEQUCHE}, Index::Without);
        openOrClose(function, {&DMARQUIVOS.TBCHEQUHCH, &DMARQUIVOS.TBCHEQUAHC});
    }
    if (znGERAL.IS_I_RECON || function == arqFECHAMENTO)
        openOrClose(function, {&DMARQUIVOS.TBRECONHLA, &DMARQUIVOS.TBRECONLAN});
}

bool MANUTENCAO_COMPROMISSOS_ABRE_ARQUIVOS() {
    REGISTRA("MANUTENCAO_COMPROMISSOS_ABRE_ARQUIVOS");
    if (znGERAL.KISCONSOLIDADORA &&
        !SIM_NAO("Confirma manutenção de compromissos em uma empresa consolidadora ? \r\n"
                 "Qualquer manutenção efetuada nesta empresa será perdida na próxima consolidação.",
                 "N_Empresa Consolidadora")) {
        return false;
    }
    const CURSORESPERA wait;
    znGERAL.ARQUIVOSOK = false;
    openOrCloseForCommitments(arqABERTURA);
    if (!znGERAL.ARQUIVOSOK) return true;
    openOrCloseForCommitments(arqFECHAMENTO);
    return false;
}

void MANUTENCAO_COMPROMISSOS_FECHA_ARQUIVOS() {
    REGISTRA("MANUTENCAO_COMPROMISSOS_FECHA_ARQUIVOS");
    openOrCloseForCommitments(arqFECHAMENTO);
}
