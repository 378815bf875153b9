#include "reports_commercial/menu_functions.h"

#include "reports_commercial/consigned/goods_reports.h"
#include "reports_commercial/customers/customer_reports.h"
#include "reports_commercial/order_sheet/order_sheet.h"
#include "reports_commercial/orders/order_listings.h"
#include "reports_commercial/prices/price_lists.h"
#include "reports_commercial/production/production_orders.h"
#include "reports_commercial/products/product_reports.h"
#include "reports_commercial/sales/sales_reports.h"
#include "reports_commercial/services/service_listings.h"
#include "reports_commercial/shipping/shipping_reports.h"

MenuFunctions commercialReportsFunctions() {
    return {
        {"RelServicosClientes", REL_SERVICOSCLIENTES},
        {"rel_contrpendentes", REL_CONTRATOSPENDENTES},
        {"rel_contratsdosclientes", REL_CONTRATOSCLIENTES},
        {"rel_venctos_conttratos", REL_VENCIMENTOCONTRATO},
        {"rel_clientesadministradora", REL_CLIENTEPORADM},
        {"rel_previsao_a_receber", REL_PREVISAOARECEBER},
        {"rel_venvendedor", REL_VENDASVENDEDOR},
        {"rel_vencliente", REL_VENDASCLIENTE},
        {"rel_venmaterial", REL_VENDASMATERIAL},
        {"rel_resumofaturamento", RES_FATURAMENTO},
        {"rel_comvendedor", REL_COMISSAOVENDEDOR},
        {"rel_tabelaPrecos_cliente", REL_TABELAPRECOSCLIENTE},
        {"rel_tabela_precos_interna", REL_TABELAPRECOSINTERNA},
        {"rel_fichacliente", REL_FICHACLIENTE},
        {"rel_etiqembalagem", REL_ETIQUETAEMBALAGEM},
        {"rel_extratoconsignados", REL_CONSIGNACAOEXTRATO},
        {"rel_prodconsginados", REL_CONSIGNACAORESUMO},
        {"rel_extrato_Prod_Comodato", REL_COMODATOEXTRATO},
        {"rel_comodato_Resumo", REL_COMODATORESUMO},
        {"rel_osspendentes", REL_POSICAOdasORDENSSERVICOS},
        {"rel_ossbaixadas", REL_OSBAIXADAS},
        {"rel_listagempedidos", REL_LISTAPEDIDOS},
        {"rel_cotacoesbaixadas", REL_COTBAIXADAS},
        {"rel_cotacoespadrao", REL_COTPADRAO},
        {"rel_planilha_do_Pedido", REL_PLANILHADOPEDIDO},
        {"rel_ordemdeproducao", REL_ORDEMPRODUCAOINDIVIDUAL},
        {"rel_ordemproducdoperiodo", REL_ORDEMPRODUCAOPERIODO},
        {"rel_fichembalagem", REL_FICHAEMBALAGEM},
        {"rel_mindesp", REL_MINUTADESPACHO},
        {"rel_conferencia_transporte", REL_CONFERENCIAdeTRANSPORTE},
        {"rel_notasdemonstracao", REL_DEVOLUCAOMATERIAL},
        {"rel_posjaempedidos", REL_JARESERVADOS},
        {"rel_materiaismunicipio", REL_PRODUTOporMUNICIPIO},
        {"rel_produtosporclientes", REL_PRODUTOporCLIENTE},
        {"rel_destinodemateriais", REL_DESTINOMATERIAIS},
        {"rel_matcomponente", REL_PRODUTOeCOMPONENTES},
        {"rel_compmaterial", REL_COMPONENTEePRODUTOS},
        {"rel_cotacoesemaberto", REL_POSICAOdasCOTACOESVENDAS},
    };
}
