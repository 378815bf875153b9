#include "framework/ui/dialogs/number_of_days.h"

#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/ui/input_controls.h"
#include "platform/ui/form.h"

namespace {

class TFRMZUNNUMDIAS : public Form {
  public:
    explicit TFRMZUNNUMDIAS(const QDate& baseDate) {
        setWindowTitle("Informe o No. de dias para cálculo da data...");
        LBLDATABASE.setText(TznOBRVCL::DTOC(baseDate));
        LBLDATABASE.setStyleSheet("color: darkblue; font-weight: bold");
        body().group("Data base para cálculo").add(LBLDATABASE);
        body().group("No. de dias").row(TXTNUMDIAS);
        TXTNUMDIAS.SetASINTEGER(0);
        setEnterButton(BTNOK);
    }
    CONTROL(QLabel, LBLDATABASE);
    CONTROL(TZNGETINTEGER, TXTNUMDIAS, 3);
};

}  // namespace

void ZUN_NUMDIAS(const QDate& baseDate, TZNGETDATA& field) {
    REGISTRA("ZUN_NUMDIAS");
    const QDate from = baseDate.isValid() ? baseDate : znGERAL.DATADIA;
    TFRMZUNNUMDIAS window(from);
    if (window.exec()) field.SetASDATETIME(from.addDays(window.TXTNUMDIAS.ASINTEGER()));
}
