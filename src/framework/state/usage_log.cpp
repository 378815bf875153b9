#include "framework/state/usage_log.h"

#include <QScopedValueRollback>

#include "framework/state/modules.h"
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "platform/tables/table_error.h"

void GRAVALOG(int event, const QString& text) {
    Table& log = DMARQUIVOS.TBZUNOPLOG;
    // Whoever opens tables asks this flag about his own, and whoever lists the log wants to go on reading it.
    const QScopedValueRollback openingFailed(znGERAL.ARQUIVOSOK);
    try {
        const OpenTables opened(log);
        if (!opened) return;
        const Position place(log);
        if (!APPEND_REG(log)) return;
        log.set("CODUSU", znGERAL.CODIGOUSU);
        log.set("DATEVENT", QDate::currentDate());
        log.set("HOREVENT", QTime::currentTime().toString("hh:mm"));
        log.set("SISTEMLOG", znGERAL.KSISTEMLOG());
        log.set("CODEVENT", event);
        log.set("CAMPOLOG", text);
        log.post();
    } catch (const TableError& error) {
        VARIAVELREG("GRAVALOG: " + QString(error.what()));
    }
}

static QString eventText(int event) {
    if (event >= 1 && event <= KTOTALdeFUNCOES) return SIS_LEFTF(NOME_FLAG_USUARIO(event), 40);
    if (event >= eventoENTRADA && event < eventoSAIDA) {
        return "ENTRADA: " + OBR_TRznSISTEMAS(trznsNUMERICOtoTEXTOCOMPLETO, event - eventoENTRADA);
    }
    if (event >= eventoSAIDA && event < 960) {
        return "SAIDA: " + OBR_TRznSISTEMAS(trznsNUMERICOtoTEXTOCOMPLETO, event - eventoSAIDA);
    }
    switch (event) {
        case eventoEXCLUSAO:
            return "Exclusão de item do cadastro";
        case eventoMUDANCAdeEMPRESA:
            return "Mudança de Empresa";
        case eventoAMBIENTE_SEFAZ:
            return "Ambiente Sefaz";
        case eventoCONTROLEdeACESSO:
            return "Controle de acesso";
        case eventoINCLUSAO:
            return "Inclusao de item do cadastro";
        case eventoALTERACAO:
            return "Alteracao de item do cadastro";
        default:
            return {};
    }
}

QString OBR_TRCODEVENT(int event) {
    const QString text = eventText(event);
    const QString number = TznOBRVCL::INTtoSTR_ESPACOS(event, 3);
    return text.isEmpty() ? number : number + " - " + text;
}
