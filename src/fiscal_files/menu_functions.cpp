#include "fiscal_files/menu_functions.h"

#include "fiscal_files/exports/exports.h"
#include "fiscal_files/imports/imports.h"
#include "fiscal_files/in86/in86.h"
#include "fiscal_files/redf/redf.h"
#include "fiscal_files/sintegra/sintegra.h"

MenuFunctions fiscalFilesFunctions() {
    return {
        {"ped_gravacaoreceita", AEXIN86_GRAVACAO},
        {"ped_gravacaREDF", [] { AEX_GRAVAREDF(znFATURA); }},
        {"pedgravacaodosintegra", [] { AEX_GRAVASINTEGRA(znFATURA); }},
        {"ped_learquivoIBTP", [] { AEX_LEITURACARGATRIBUTARIA(); }},
        {"ped_leituraexterno", AEX_LE_PEDIDOS},
        {"ctv_leitura_precos", PRECO_LE_ARQEXTERNO},
        {"ped_gravacao_contas_Receber", AEX_GRAVACONTASaRECEBER},
        {"ped_geracaodoctos", AEX_GRAVADOCTOFISCAL},
        {"ped_GravacaoCadastroClientes", AEX_GRAVACADASTROCLIENTES},
        {"ped_gravaservicosclientes", AEX_GRAVASERVICOS},
        {"ped_aexgravaintHipercusto", AEX_GRAVAHIPERCUSTO},
        {"ped_gravapedidos", AEX_GRAVAWEBSUPPLY},
    };
}
