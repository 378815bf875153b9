#include "framework/tables/upkeep/history_cleanup.h"

#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"

void TmanLIMPEZAARQINS::LE_DADOSLIMPEZA(const QString& record) {
    const auto field = [&](int place) { return record.mid(10 * place, 10).trimmed(); };
    KARQ_DATAdaLIMPEZA = TznOBRVCL::CTOD(field(0));
    KARQ_USUARIOdaLIMPEZA = field(1);
    KARQ_DATAllimiteUTILIZADA = TznOBRVCL::CTOD(field(2));
    KHIS_DATAdaLIMPEZA = TznOBRVCL::CTOD(field(3));
    KHIS_USUARIOdaLIMPEZA = field(4);
    KHIS_DATAllimiteUTILIZADA = TznOBRVCL::CTOD(field(5));
}

bool TmanLIMPEZAARQINS::ARQ_PRECISA_LER_HISTORICO(const QDate& date, const char* column) {
    REGISTRA("ARQ_PRECISA_LER_HISTORICO");
    if (date.isNull() || date == TznOBRVCL::KDATAINICIALdoSECULO) return true;
    LE_DADOSLIMPEZA(DMARQUIVOS.TBARQINS.rawText(column));
    return date < KARQ_DATAllimiteUTILIZADA;
}

bool TmanLIMPEZAARQINS::extendHistoryTo(const QDate& day) {
    Table& installation = DMARQUIVOS.TBARQINS;
    QString record = installation.rawText("LIMPCOMP");
    LE_DADOSLIMPEZA(record);
    return !day.isValid() || day < KARQ_DATAllimiteUTILIZADA ||
           writeColumn(installation, "LIMPCOMP", record.replace(20, 10, TznOBRVCL::DTOC(day.addDays(1))));
}
