#include "einvoice/menu_functions.h"

#include "einvoice/engine/electronic_invoices.h"
#include "einvoice/nfe/results.h"
#include "einvoice/nfe/sending_lock.h"
#include "einvoice/nfe/sending_run.h"
#include "einvoice/nfse/city_runs.h"
#include "einvoice/rps_files/rps_files.h"
#include "einvoice/tools/tools.h"

MenuFunctions einvoiceFunctions() {
    return {
        {"act_libera_emissaoNotaFiscal", NFeM_SOLICITA_LIBERACAOparaREMESSAdeNOTAS_FISCAIS},
        {"nfe_statusservicomunicipal", VERIFICA_STATUS_SERVICO_NFeS},
        {"nfe_verificaStatusEstadual", VERIFICA_STATUS_SERVICO_NFeM},
        {"ped_apresenta_certificado", [] { TznCERTIFICADO().APRESENTA_CERTIFICADO_SELECIONADO(); }},
        {"ped_escolhadecertificado", [] { TznCERTIFICADO().ESCOLHAdeCERTIFICADO(); }},
        {"ped_gravaarqrps", AEX_REMESSARPSSERVICO},
        {"ped_retorno_rps", AEX_LERETORNORPS},
        {"ped_registra_dlls", REGISTRAR_DLLS},
        {"ped_RemessaXMKProduto", AEX_REMESSAXMLPRODUTO},
        {"ped_retornoXMLprodutoSEFAZ", AEX_RETORNOXMLPRODUTO},
        {"ped_remessaXMLservico", AEX_REMESSAXMLSERVICO},
        {"ped_retornoXMLservico", AEX_RETORNOXMLSERVICO},
        {"ped_testdocertificado", TESTA_CERTIFICADO_EMPRESA},
        {"act_atides_contingencia", PFAT_CONTINGENCIA},
        {"nfe_ConsNotasDestinatario", CONSULTAnfeDESTINADAS},
        {"nfe_consultaContribuintes", CONSULTA_CONTRIBUINTES},
        {"nfe_consultareciboporpedido", CONSULTA_RECIBO_GERAL},
        {"ped_gravaxmlzipado", [] { AEX_ZIPANFEXML(xmlzipFATURAMENTO); }},
        {"ped_nfeoutrasopcoes", PFAT_NFEESTADO},
    };
}
