#include "startup/companies/consolidation.h"

#include "framework/state/trace.h"
#include "framework/state/usage_log.h"
#include "framework/tables/bulk_sql.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/records.h"
#include "framework/text/text_lists.h"

static Table& companies() {
    return DMARQUIVOS.TBZUNOEMPR;
}

static void setCount(int count) {
    count = qBound(0, count, 99);
    companies().set("EMPTOTCON", count);
    companies().set("EMP_DADORA", count > 0 ? "S" : "N");
    companies().post();
}

bool EMP_ATUALIZA_POSICAOdaCONSOLIDADORA(int count) {
    if (!LOCK_REG(companies())) return false;
    setCount(count);
    return true;
}

bool EMP_ATUNOMEMPCON(const QString& names, TfmINCALT function) {
    const Position position(companies());
    bool all = true;
    for (const QString& name : STRINGtoARRAY_COM_DELIMITADOR(names, ',')) {
        if (name.trimmed().isEmpty() || !companies().seek(name.trimmed())) continue;
        if (!LOCK_REG(companies())) {
            all = false;
            continue;
        }
        // Under the lock: two stations may count at the same moment.
        setCount(companies().integer("EMPTOTCON") + (function == fmEXCLUSAO ? -1 : 1));
    }
    return all;
}
