#include "finance/windows/late_payment_rates.h"

#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/ui/input_controls.h"
#include "framework/ui/setting_fields.h"
#include "platform/ui/form.h"

namespace {

class TFRMZUNOJUROSAODIA : public Form {
  public:
    TFRMZUNOJUROSAODIA() {
        setWindowTitle("Juros de Mora / Multa por atraso");
        body().row("Juros ao dia (% ao mês)", m_fields.add(TXTJUROSCED, "JUROSCED"));
        body().row("Multa por atraso (%)", m_fields.add(TXTPERMULINS, "PERMULINS"));
        m_fields.show();
    }

  protected:
    bool confirm() override {
        for (TZNGETFLOAT* rate : {&TXTJUROSCED, &TXTPERMULINS})
            if (rate->ASFLOAT() < 0) return refuseField(*this, *rate, "PERCENTUAL MENOR DO QUE ZERO.");
        return m_fields.store();
    }

  private:
    SettingFields m_fields{DMCONTAS.TBCONTAINS, iniCONTASINI};
    CONTROL(TZNGETFLOAT, TXTJUROSCED, 3, 2);
    CONTROL(TZNGETFLOAT, TXTPERMULINS, 3, 2);
};

}  // namespace

void ZUNO_JUROSAODIA() {
    REGISTRA("=1=>ZUNO_JUROSAODIA");
    const OpenTables tables(DMCONTAS.TBCONTAINS);
    if (tables) TFRMZUNOJUROSAODIA().exec();
}
