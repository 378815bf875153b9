#include "framework/ui/company_lists.h"

#include <QListWidget>
#include <QSignalBlocker>

#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "framework/ui/main_window.h"

static QStringList freeCompanies() {
    QStringList names;
    const OpenTables opened(DMARQUIVOS.TBZUNOEMPR);
    if (!opened) return names;
    const auto company = DMARQUIVOS.TBZUNOEMPR.newCursor();
    for (bool found = company->first(); found; found = company->next()) {
        if (company->text("EMPBLOQUE") != "S") names.append(company->text("EMPNOME"));
    }
    return names;
}

void PREPARA_LISTBOX_GERAL(QListWidget& list, const QStringList& texts) {
    REGISTRA("PREPARA_LISTBOX_GERAL");
    list.clear();
    list.addItems(texts);
}

bool EMP_PREPARA_LISTBOXdasEMPRESAS(QListWidget& list) {
    REGISTRA("EMP_PREPARA_LISTBOXdasEMPRESAS");
    QStringList names = freeCompanies();
    names.removeAll(znGERAL.KNOMEdaEMPRESAemUSO);
    PREPARA_LISTBOX_GERAL(list, names);
    if (list.count()) {
        list.setCurrentRow(0);
        return true;
    }
    TznOBRVCL::MENSAGEM("NENHUMA EMPRESA DISPONÍVEL NO CADASTRO DE EMPRESAS PARA O PROCESSAMENTO.", somERRO);
    return false;
}

void EMP_PREPARA_COMBOBOXdasEMPRESAS() {
    REGISTRA("EMP_PREPARA_COMBOBOXdasEMPRESAS");
    if (!MDIENTRADA) return;
    // Filling the box is no choice of the user's.
    const QSignalBlocker quiet(MDIENTRADA->CMBEMPRESAS);
    MDIENTRADA->CMBEMPRESAS.clear();
    MDIENTRADA->CMBEMPRESAS.addItems(freeCompanies());
    MDIENTRADA->CMBEMPRESAS.setCurrentIndex(MDIENTRADA->CMBEMPRESAS.findText(
        znGERAL.KNOMEdaEMPRESAemUSO, Qt::MatchFixedString | Qt::MatchCaseSensitive));
}
