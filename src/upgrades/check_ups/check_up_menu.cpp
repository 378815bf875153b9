#include "upgrades/check_ups/check_up_menu.h"

#include "framework/state/rights.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/ui/dialogs/option_menu.h"
#include "parties/party_check_up.h"
#include "parties/places/municipalities_check_up.h"
#include "products/catalogue/product_check_up.h"
#include "products/stock/movement_check_up.h"
#include "upgrades/check_ups/checks.h"
#include "upgrades/check_ups/rps_file_check.h"

namespace {

constexpr int checkUpRight = 162;

struct Option {
    const char *text, *key = nullptr;
    std::function<void()> run = {};
};

// Some checks add the records that they had to make up to `errors`.
QList<Option> optionsCounting(int& errors) {
    // clang-format off
    return {
        {"Arquivo de Produtos/Serviços - Validação geral", "valida_faturpem", VALIDA_FATURPEM},
        {"Arquivo REMESSA de RPS - Validação geral", "ckp_remessaderps", CKP_REMESSAdeRPS},
        {"Cadastro de Clientes - Duplicidade de CNPJ/CPF/I.E.", "cliente_duplicidadedocnpj",
         [] { TckpCONTACLI().CLIENTE_DUPLICIDADEdoCNPJ(); }},
        {"Cadastro de Clientes - Verificação do Cadastro de Clientes", "consiste_contacli",
         [] { TckpCONTACLI().CONSISTE_CONTACLI(); }},
        {"Cadastro de Compromissos - Verifica Código do Vendedor nos compromissos",
         "valida_vendedornocompromisso", VALIDA_VENDEDORnoCOMPROMISSO},
        {"Cadastro de Documentos: Verificação dos produtos X Pedido de Venda", "verifica_produtos_faturamento",
         VERIFICA_PRODUTOS_FATURAMENTO},
        {"Cadastro de Fornecedores - Duplicidade de CNPJ/CPF/I.E.", "fornecedor_duplicidadedocnpj",
         [] { TckpCONTAFOR().FORNECEDOR_DUPLICIDADEdoCNPJ(); }},
        {"Cadastro de Fornecedores - Verificação do Cadastro de Fornecedores", "consiste_contafor",
         [] { TckpCONTAFOR().CONSISTE_CONTAFOR(); }},
        {"Cadastro de Produtos - Verificação do \"Já em Cotações de Vendas\"", "verifica_jaemcotacoes",
         VERIFICA_JAEMCOTACOES},
        {"Cadastro de Produtos - Zeramento do \"Já em Pedidos de Vendas\" ", "zeramento_jaempedidos",
         ZERAMENTO_JAEMPEDIDOS},
        {"Cadastro de Produtos - Zera alguns valores individualmente", "zera_valores_individualmente",
         ZERA_VALORES_INDIVIDUALMENTE},
        {"Cotações de Vendas - Validação contra os Pedidos de Vendas", "ValidacaodasCotacoesdeVendas",
         VALIDACAOdasCOTACOESdeVENDAS},
        {"Movimentação de Estoque - Batimento dos movimentos contra os produtos", "mov_ckpbatimento",
         [&errors] { errors += MOV_CKPBATIMENTO(); }},
        {"Pedidos de Vendas - Validação do Cadastro de Pedidos de Vendas/Histórico", "valida_cadastro_pedidos",
         [&errors] { errors += VALIDA_CADASTRO_PEDIDOS(); }},
        {"Pedidos de Vendas - Validação da Retenção do ISS do Período", "valida_retencaodoISS",
         VALIDA_RETENCAOdoISS},
        {"Pedidos de Vendas - Verificação da Base de Faturamento", "ajusta_basedefaturamento",
         AJUSTA_BASEdeFATURAMENTO},
        {"Pedidos de Vendas X Cadastro de compromissos a Receber", "batimentoPedidosEaReceber",
         BATIMENTOPEDIDOSEARECEBER},
        {"Tabela de Municípios - Verificação do Código do IBGE", "consiste_contamun",
         [] { TckpCONTAMUN().CONSISTE_CONTAMUN(); }},
        {"1)Recuperação de arquivos e cadastros"},
        {"2)Recuperacao de Pedidos para o Histórico", "ckp_pedtohpe", RECUPERACAOdePEDIDOSparaHISTORICO},
        {"2)Recuperação de Pedidos do Backup", "ckp_recbackup", RECUPERACAOdePEDIDOSdoBACKUP},
    };
    // clang-format on
}

void offer(const QList<Option>& options) {
    TznOPCOES menu;
    menu.CABEC = "Opções do CheckUp";
    menu.KORDENA = ordCLASSIFICA;
    for (const Option& option : options)
        menu.ADD_OPCAO(option.key ? QString("%1|%2").arg(option.text, option.key) : QString(option.text));
    while (menu.MOSTRA_MENU()) {
        for (const Option& option : options)
            if (option.key && menu.vtOPCAOESCOLHIDA == option.key) showingTableErrors(option.run);
    }
}

}  // namespace

void CKP_SISTEMA() {
    REGISTRA("=1=>CKP_SISTEMA");
    if (!USUACESSO(checkUpRight)) return;
    int KERROSdoCHECKUP = 0;
    if (CKP_CABECALHO()) offer(optionsCounting(KERROSdoCHECKUP));
    CKP_ENCERRAMENTO(KERROSdoCHECKUP);
}
