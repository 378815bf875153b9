#include "framework/tables/upkeep/quote_cancellation.h"

#include <QTime>

#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/records.h"

namespace TznADM {

bool ADM_CANCELAMENTOMESMOdaCOTACAOdeVENDA(const QString& situation) {
    REGISTRA("ADM_CANCELAMENTOMESMOdaCOTACAOdeVENDA");
    Table& quotations = DMFATURA.TBFATURCTV;
    if (!LOCK_REG(quotations)) return false;
    quotations.set("SITUACTV", situation);
    quotations.set("DATCANCTV", znGERAL.DATADIA);
    quotations.set("HORACANCTV", QTime::currentTime().toString("HH:mm"));
    quotations.set("QUEMCAN", znGERAL.CODIGOUSU);
    quotations.post();
    return true;
}

}  // namespace TznADM
