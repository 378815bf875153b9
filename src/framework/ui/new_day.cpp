#include "framework/ui/new_day.h"

#include "framework/state/hooks.h"
#include "framework/state/state.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"

void offerNewDay() {
    const QDate today = QDate::currentDate();
    if (!znGERAL.followsComputer || today == znGERAL.DATADIA) return;
    const QString day = TznOBRVCL::DTOC(today);
    znGERAL.followsComputer = SIM_NAO("O dia mudou desde a entrada no Sistema.\r\nData em uso: " +
                                          TznOBRVCL::DTOC(znGERAL.DATADIA) + "\r\nData de hoje: " + day,
                                      "Passa a trabalhar em " + day + " ?");
    if (znGERAL.followsComputer) hooks.beginDay(today);
}
