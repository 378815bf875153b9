#include "startup/entry/integrations.h"

#include "billing_tables/billing_parameters.h"
#include "company/password_prompt.h"
#include "fiscal_books/accounting/chart/chart.h"
#include "framework/codes/suite_codes.h"
#include "framework/state/rights.h"
#include "framework/state/session_end.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/ui/dialogs/option_menu.h"
#include "framework/ui/main_window.h"
#include "orders/integration/shared_stock.h"

static constexpr int KFUNCAO_INTEGRACAO = 173;

static TflgFLAGFAT switchOf(TznSISTEMAS other) {
    switch (other) {
        case znCTGERAL:
            return flg36PFAT_I_CONTABIL;
        case znLIVROS:
            return flg38PFAT_I_LIVROS;
        case znCONTAS:
            return flg35PFAT_I_CONTAS;
        default:
            return flg37PFAT_I_ESTOQUE;
    }
}

static QString INT_ADM_TIPOINTEGRACAO() {
    REGISTRA("INT_ADM_TIPOINTEGRACAO");
    TznOPCOES menu;
    menu.CABEC = "Tipo de Integração";
    menu.ADD_OPCAO("Integração Local|S");
    menu.ADD_OPCAO("Integração Remota|R");
    return menu.MOSTRA_MENU() ? menu.vtOPCAOESCOLHIDA : "N";
}

static void takeIntoState(TznSISTEMAS other, const QString& value) {
    switch (other) {
        case znCTGERAL:
            znGERAL.STR_I_CONTABIL = INTEGRACAOfromCODIGO(value);
            if (value != "N") PREPVAR_CONTABIL();
            break;
        case znLIVROS:
            znGERAL.STR_I_LIVROS = INTEGRACAOfromCODIGO(value);
            break;
        case znCONTAS:
            znGERAL.IS_I_CONTAS = value == "S";
            break;
        default:
            znGERAL.IS_I_ESTOQUE = value == "S";
    }
}

// The new value of the switch; empty when it could not be written.
static QString changeSwitch(TznSISTEMAS other) {
    Table& installation = DMARQUIVOS.TBARQINS;
    const OpenTables opened(installation);
    if (!opened) return {};
    const TflgFLAGFAT flag = switchOf(other);
    QString value = "N";
    // A blank switch is off for receivables and stock, but stands for "remote" with the other two.
    const QString current = ABREFLAG(flag);
    const bool isOff = current == "N" || (current.isEmpty() && (other == znCONTAS || other == znESTOQUE));
    if (isOff) value = other == znLIVROS ? INT_ADM_TIPOINTEGRACAO() : "S";
    if (!LOCK_REG(installation)) return {};
    if (!GRAVAFLAG(flag, value)) return {};
    if (other == znCONTAS && value == "N") installation.set("CODCCCINSF", "");
    installation.post();
    return value;
}

void POSICIONA_INTEGRACAO(TznSISTEMAS other) {
    REGISTRA("=1=>POSICIONA_INTEGRACAO: " + OBR_TRznSISTEMAS(trznsTIPOtoTEXTOREDUZIDO) + " com " +
             OBR_TRznSISTEMAS(trznsTIPOtoTEXTOREDUZIDO, int(other)));
    if (!USUACESSO(KFUNCAO_INTEGRACAO) ||
        !SOLICITAaSENHAdoUSUARIO("INTEGRACAO", "Integração entre os Módulos"))
        return;
    const QString value = changeSwitch(other);
    if (value.isEmpty()) return;
    // Open orders begin or cease to hold their products: later on nobody would know which of them do.
    if (other == znESTOQUE) {
        znGERAL.IS_I_ESTOQUE = true;
        (void)recountReservations();
    }
    takeIntoState(other, value);
    if (value == "N") {
        if (MDIENTRADA) MDIENTRADA->MDI_INTEGRA();
        TznOBRVCL::MENSAGEM(
            "FOI DESATIVADA A INTEGRAÇÃO COM O SISTEMA SOLICITADO.\r\n"
            "Até ser ativada de novo, as notas emitidas não entram nele, e as canceladas continuam nele.",
            somFINALIZA);
        return;
    }
    TznOBRVCL::MENSAGEM(value == "R" ? "FOI ATIVADA A INTEGRAÇÃO REMOTA COM O SISTEMA SOLICITADO."
                                     : "FOI ATIVADA A INTEGRAÇÃO COM O SISTEMA SOLICITADO.",
                        somSUCESSO);
    INI_ABORTA("ATENÇÃO. SERÁ NECESSÁRIO SAIR DO SISTEMA E RETORNAR NOVAMENTE.");
}
