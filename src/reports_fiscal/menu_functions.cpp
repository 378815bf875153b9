#include "reports_fiscal/menu_functions.h"

#include "reports_fiscal/billing/billing_reports.h"
#include "reports_fiscal/guides/payment_guides.h"
#include "reports_fiscal/services/service_reports.h"
#include "reports_fiscal/withholding/withholding_reports.h"

MenuFunctions fiscalReportsFunctions() {
    return {
        {"rel_dofaturamento", REL_FATURAMENTO},
        {"relnotasemitidas", REL_NOTASEMITIDAS},
        {"relnotascanceladas", REL_NOTASCANCELADAS},
        {"rel_fatmunicipio", REL_FATUMUNIC},
        {"rel_opeinterestadual", REL_OPEINTERESTADUAIS},
        {"rel_retinssfaturamento", REL_RETINSSMENSAL},
        {"rel_retinsscnpj", REL_RETINSSPORCNPJ},
        {"rel_retencaoiss", REL_RETENCAOISS},
        {"rel_retirrffatura", REL_RETENCAOIRRF},
        {"rel_retmp135", REL_RETENCAOPISFINCSO},
        {"rel_liscontaATL", REL_ARQUIVOTOTAIS},
        {"rel_demonsdirf", REL_DEMODIRFIRRFFATURA},
        {"rel_grpinss", REL_GPS_EMISSAO},
        {"rel_gerdarf", REL_EMISSAODARF},
        {"rel_darfavulso", REL_DARFNORMAL},
        {"rel_divergenciasdofaturamento", REL_DIVERGENCIASFATURAMENTO},
        {"rel_extratodosservicos", REL_EXTRATODESERVICOS},
    };
}
