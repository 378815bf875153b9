#include "einvoice/engine/note_key.h"

#include "einvoice/engine/service_addresses.h"
#include "framework/state/state.h"
#include "framework/tables/data_modules.h"
#include "framework/text/conversions.h"
#include "nfe_model/key_reading.h"

using TznOBRVCL::INTtoSTR_ZEROS;

namespace TchaveNfeTRATA {

QString GERACAOdaCHAVEdeACESSO(const QString& series, const QDate& issued, int number) {
    const Table& company = DMARQUIVOS.TBEMPREINS;
    const QString state = company.text("ESTADOINS");
    bool isNumber = false;
    const int seriesNumber = series.toInt(&isNumber);
    QString issuer = company.text("CGCINS");
    if (issuer.size() == 11) issuer.prepend("000");  // the CPF of a farmer
    const QString digits = CODIGOdoIBGEdoESTADO(state) + issued.toString("yyMM") + issuer + "55" +
                           INTtoSTR_ZEROS(isNumber ? seriesNumber : 1, 3) + INTtoSTR_ZEROS(number, 9) +
                           TIPOdeEMISSAO(state) + GERACAOdoCODIGO_cNF(number);
    return digits + NFe_CALCULA_DACdaCHAVEdeACESSO(digits);
}

// The note's own number, one digit repeated, or digits in their order: the authority refuses them.
static bool isGuessable(const QString& code, int number) {
    return code.toInt() == number || code == QString(code.size(), code.front()) ||
           QString("01234567890123456").contains(code);
}

// The same for each attempt to send a note, or its key would change.
QString GERACAOdoCODIGO_cNF(int number) {
    QString code = znGERAL.KVERSAOemUSOdoEXECUTAVEL_7.mid(5, 2) + INTtoSTR_ZEROS(number, 6);
    while (isGuessable(code, number)) code = INTtoSTR_ZEROS(code.toInt() + 1, 8);
    return code;
}

}  // namespace TchaveNfeTRATA
