// Interest, fine and currency of a commitment: computations without a table.
#include "finance/commitments/commitment.h"
#include "framework/codes/dates.h"
#include "framework/text/numbers.h"

void TmanCONTACOM::CALCULA_MULTAeJUROSaoDIA() {
    if (campVALTITCZ == 0) return;
    if (JUROSTIT != 0) campJURTITCZ = FLOAT_ROUND(campVALTITCZ * JUROSTIT / 100 / 30, 2);
    if (isReceivable() && KPERMULINS != 0) campVALMULCZ = FLOAT_ROUND(campVALTITCZ * KPERMULINS / 100, 2);
}

// One that is due on a holiday may be paid on the next working day; who misses that pays from the due date.
SettlementValue TmanCONTACOM::CALCULA_VALORdaLIQUIDACAO(const QDate& dueDate) const {
    const QDate paid = campDATLIQCOM.isNull() ? campPRELIQCOM : campDATLIQCOM;
    if (dueDate.isNull() || paid <= TznDATAS::VALIDA_APURA_DIA_UTIL(dtDATA_SEGUINTE, dueDate))
        return {.vtVALTOTCZCalculado = campVALLIQCZ};
    const double interest = FLOAT_ROUND(double(dueDate.daysTo(paid)) * campJURTITCZ, 2);
    return {interest, campVALMULCZ, FLOAT_ROUND(campVALLIQCZ + campVALMULCZ + interest, 2)};
}

void TmanCONTACOM::CALCULA_MOEDAtoREAIS(double quotation) {
    campVALORCOT = quotation;
    campVALLIQMO = FLOAT_ROUND(campVALTITMO - campVALABAMO, 4);
    campVALTITCZ = FLOAT_ROUND(campVALTITMO * quotation, 2);
    campVALABACZ = FLOAT_ROUND(campVALABAMO * quotation, 2);
    campJURTITCZ = FLOAT_ROUND(JURTITMO * quotation, 2);
    campVALLIQCZ = FLOAT_ROUND(campVALTITCZ - campVALABACZ, 2);
}
