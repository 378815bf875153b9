#include "finance/commitments/commitment_reader.h"

#include "framework/state/trace.h"
#include "framework/state/usage_log.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"

// Commitments are moved to the history by their own module, which notes that in its own record.
static bool mayBeInHistory(const QDate& firstDay, TmanLIMPEZAARQINS& cleanups) {
    if (firstDay.isNull() || firstDay == TznOBRVCL::KDATAINICIALdoSECULO) return true;
    const OpenTables installation(DMCONTAS.TBCONTAINS);
    if (!installation) return true;
    cleanups.LE_DADOSLIMPEZA(DMCONTAS.TBCONTAINS.rawText("LIMPCOMP"));
    return firstDay < cleanups.KARQ_DATAllimiteUTILIZADA;
}

bool TarqCOMHCOSKIP::ABREARQeDATAINICIAL(const QDate& firstDay) {
    REGISTRA("ABREARQeDATAINICIAL: " + TznOBRVCL::DTOC(firstDay));
    KDATAINICIALdaLEITURA = firstDay;
    KNUMEROARQsendoLIDO = -1;
    m_sources = {{&DMCONTAS.TBCONTACOM, "Comprom"}};
    if (KISPRECISALERHISTORICO && mayBeInHistory(firstDay, omanLIMPEZAARQINS))
        m_sources << Source{&DMCONTAS.TBCONTAHCO, "Histor."};
    if (KISPRECISALERSUSPENSO) m_sources << Source{&DMCONTAS.TBCONTASUS, "Suspens"};
    Tables tables;
    for (const Source& source : std::as_const(m_sources)) tables << source.table;
    return bool(m_tables.emplace(tables));
}

bool TarqCOMHCOSKIP::begin(const Source& source) {
    oARQparaSKIPGERAL = source.table;
    KSTRQUALARQLENDO = source.name;
    KTOTREGISTROSPESQUISADOS += int(source.table->recordCount());
    if (!SKPGERAL_INICIA_LEITURAdoARQUIVO()) return false;
    KNUMEROARQsendoLIDO = source.table->number();
    const QString description = OBTENCAOdoNOMEdoARQUIVO(*source.table);
    REGISTRA("ARQNEXT - Lendo: " + description);
    oznBARRA.INICIALIZA(int(source.table->recordCount()), "Aguarde. Pesquisando o " + description + "...");
    return true;
}

bool TarqCOMHCOSKIP::ARQNEXT() {
    if (KNUMEROARQsendoLIDO != -1) {
        if (oARQparaSKIPGERAL->next()) {
            oznBARRA.SO_CONTA();
            return true;
        }
        oznBARRA.ENCERRA();
        KNUMEROARQsendoLIDO = -1;
    }
    while (!m_sources.isEmpty())
        if (begin(m_sources.takeFirst())) return true;
    return false;
}

TarqCOMHCOSKIP::Counted TarqCOMHCOSKIP::APURA_DATAeVALOR_DEPENDENDOseBAIXADO(bool isByIssue) const {
    const Table& title = *oARQparaSKIPGERAL;
    const bool isOpen = title.text("SITUACOM") == u"A";
    const QDate issued = isByIssue ? title.date("DATCONTCOM") : QDate();
    return {issued.isNull() ? title.date(isOpen ? "PRELIQCOM" : "DATLIQCOM") : issued,
            title.number(isOpen ? "VALLIQCZ" : "CZLIQUI")};
}

bool TarqCOMHCOSKIP::COMPROMISSO_EXCMESMO() {
    REGISTRA("COMPROMISSO_EXCMESMO");
    const QString key = oARQparaSKIPGERAL->text("CLIFORCOM") + "|" + oARQparaSKIPGERAL->text("REFECOM");
    if (!removeAndMark(*oARQparaSKIPGERAL)) return false;
    GRAVALOG(eventoEXCLUSAO, "Chk:" + key);
    return true;
}
