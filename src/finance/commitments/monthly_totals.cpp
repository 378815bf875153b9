#include "finance/commitments/monthly_totals.h"

#include "finance/commitments/commitment_party.h"
#include "finance/commitments/commitment_tables.h"
#include "framework/codes/dates.h"
#include "framework/codes/registration_numbers.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"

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

// Another party that counts under the CNPJ or its root; empty when there is none.
static QString otherPartyUnder(const QString& key, const QString& party, const Register& parties) {
    const QString code = parties.keyColumns().first(), document = "CGC" + code.right(3);
    const auto other = cursorBy(parties.table, parties.name() + "2");
    for (bool found = key != party && other->seekPrefix(key); found; found = other->next()) {
        if (!other->text(document).startsWith(key)) break;
        if (other->text(code) != party) return other->text(code);
    }
    return {};
}

bool CONTAATL_EXCLUSAO(const QString& party, const QString& kind) {
    REGISTRA("CONTAATL_EXCLUSAO");
    Table& totals = CONTATOT.table;
    if (!belongsToModule(totals)) return true;
    const Register& parties = CLIFOR_CADASTRO(kind);
    const OpenTables tables({&totals, &parties.table});
    if (!tables) return false;
    const auto month = cursorByKey(totals);
    month->setFilter("CLIFORTOT = " + Cursor::quoted(party) + " AND TIPCODTOT = " + Cursor::quoted(kind));
    for (bool found = month->first(); found; found = month->next()) {
        totals.goTo(month->recordNumber());
        const QString other = otherPartyUnder(month->text("CODIGOTOT"), party, parties);
        if (!(other.isEmpty() ? removeRecord(totals) : writeColumn(totals, "CLIFORTOT", other))) return false;
    }
    return true;
}
