#include "finance/commitments/monthly_totals.h"

#include "finance/commitments/commitment_tables.h"
#include "framework/codes/dates.h"
#include "framework/codes/registration_numbers.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/tables/sql.h"

const Register CONTATOT{.table = DMCONTAS.TBCONTAATL, .nameColumn = "CLIFORTOT"};

QString MONTA_CHAVE_CLIFOR(const QString& code, const QString& document) {
    const QString number = TzncnpjieTRATA::CGC_SEM_EDICAO(document);
    return number.isEmpty() ? code : number;
}

MonthRecord POSICIONAnoCLIENTEePERIODO(const PartyMonth& month, TtpinfOBRIG needed) {
    const OpenTables company(DMARQUIVOS.TBEMPREINS);
    if (!company) return MonthRecord::Missing;
    const QVariantList key{month.key, month.kind, TznDATAS::DATA_TO_STRING(dtDATAtoAAAAbMM7, month.day),
                           DMARQUIVOS.TBEMPREINS.text("CGCINS")};
    if (CONTATOT.seek(key)) return MonthRecord::Found;

    Table& totals = CONTATOT.table;
    if (needed != tpinfOBRIGATORIO || !editStamped(totals, false)) return MonthRecord::Missing;
    const QStringList columns = CONTATOT.keyColumns();
    for (int i = 0; i < columns.size(); ++i) totals.set(columns[i], key[i]);
    totals.set("CLIFORTOT", month.code);
    totals.post();

    // Of two that stations add in the same moment the first one stays.
    const quint32 own = totals.recordNumber();
    if (!CONTATOT.seek(key) || totals.recordNumber() == own) return MonthRecord::Created;
    const bool isGone = totals.goTo(own) && removeRecord(totals);
    return isGone && CONTATOT.seek(key) ? MonthRecord::Found : MonthRecord::Missing;
}

bool CONTAATL_EXCLUSAO(const QString& party, const QString& kind) {
    REGISTRA("CONTAATL_EXCLUSAO");
    const Table& totals = CONTATOT.table;
    return !belongsToModule(totals) ||
           ARQ_EXECSQLLIBERA(totals, "DELETE FROM CONTATOT WHERE CLIFORTOT = ? AND TIPCODTOT = ?",
                             {party, kind});
}
