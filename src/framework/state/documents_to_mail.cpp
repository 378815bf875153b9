#include "framework/state/documents_to_mail.h"

#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "framework/tables/files.h"

QString prDIR_REMESSA() {
    const QString own = KDIR_REMESSA_COMUM + "\\" + znGERAL.KDIR_EMPRESAATUAL.section('\\', -1);
    TiniTRATA settings(iniCONFIG_EMPRESA);
    const QString chosen = settings.LEITURA_INI("REMESSADEEMAIL", "DIRBOLETOS");
    if (!chosen.isEmpty() && chosen.compare(KDIR_REMESSA_COMUM, Qt::CaseInsensitive) != 0) return chosen;
    // Other modules put their documents where the setting says.
    settings.GRAVACAO_INI("REMESSADEEMAIL", "DIRBOLETOS", own);
    CRIACAOdeDIRETORIO(own, msgCOM_MENSAGEM);
    return own;
}
