#include "framework/codes/fiscal/tax_amounts.h"

#include "framework/codes/dates.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/text/numbers.h"

namespace TznADM {

double CALCULA_VALOR_IMPOSTO(TfmINCALT mode, double base, double rate, double typedValue) {
    if (mode == fmALTERACAO && typedValue != 0) return typedValue;
    return FLOAT_ROUND(base * rate / 100, 2);
}

bool IDENTIFICA_FIMdoTRIMESTRE_PRESUMIDO(const QString& month) {
    const OpenTables company(DMARQUIVOS.TBEMPREINS);
    return DMARQUIVOS.TBEMPREINS.text("PERPRESUM") != u"M" &&
           TznDATAS::STRING_TO_BOOLEAN(dtFIM_TRIMESTRE, month, tpinfOBRIGATORIO);
}

}  // namespace TznADM
