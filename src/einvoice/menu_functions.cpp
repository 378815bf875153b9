#include "einvoice/menu_functions.h"

#include "einvoice/engine/electronic_invoices.h"
#include "einvoice/nfe/nfe_sending.h"
#include "einvoice/nfe/remittance.h"
#include "einvoice/nfe/results.h"

MenuFunctions einvoiceFunctions() {
    return {
        {"act_libera_emissaoNotaFiscal", NFeM_SOLICITA_LIBERACAOparaREMESSAdeNOTAS_FISCAIS},
        {"nfe_statusservicomunicipal", VERIFICA_STATUS_SERVICO_NFeS},
        {"nfe_verificaStatusEstadual", VERIFICA_STATUS_SERVICO_NFeM},
        {"ped_apresenta_certificado", [] { TznCERTIFICADO().APRESENTA_CERTIFICADO_SELECIONADO(); }},
        {"ped_escolhadecertificado", [] { TznCERTIFICADO().ESCOLHAdeCERTIFICADO(); }},
        {"ped_registra_dlls", REGISTRAR_DLLS},
        {"ped_RemessaXMKProduto", AEX_REMESSAXMLPRODUTO},
        {"ped_retornoXMLprodutoSEFAZ", AEX_RETORNOXMLPRODUTO},
        {"ped_testdocertificado", TESTA_CERTIFICADO_EMPRESA},
    };
}
