#include "finance/commitments/monthly_totals.h"

#include "finance/commitments/commitment_party.h"
#include "finance/commitments/commitment_tables.h"
#include "framework/codes/dates.h"
#include "framework/codes/registration_numbers.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/text/numbers.h"

const Register CONTATOT{.table = DMCONTAS.TBCONTAATL, .nameColumn = "CLIFORTOT"};

QString MONTA_CHAVE_CLIFOR(const QString& code, const QString& document) {
    const QString number = TzncnpjieTRATA::CGC_SEM_EDICAO(document);
    return number.isEmpty() ? code : number;
}

MonthRecord POSICIONAnoCLIENTEePERIODO(const PartyMonth& month, TtpinfOBRIG needed) {
    const OpenTables company(DMARQUIVOS.TBEMPREINS);
    if (!company) return MonthRecord::Missing;
    const QVariantList key{month.key, month.kind, TznDATAS::DATA_TO_STRING(dtDATAtoAAAAbMM7, month.day),
                           month.company.isEmpty() ? DMARQUIVOS.TBEMPREINS.text("CGCINS") : month.company};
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

QStringList partiesUnder(const QString& key, const QString& kind) {
    const Register& parties = CLIFOR_CADASTRO(kind);
    const QString code = parties.keyColumns().first(), document = "CGC" + code.right(3);
    const auto party = cursorBy(parties.table, parties.name() + "2");
    QStringList codes;
    for (bool found = party->seekPrefix(key); found && party->text(document).startsWith(key);
         found = party->next())
        codes << party->text(code);
    return codes;
}

// Another party that counts under the CNPJ or its root; empty when there is none.
static QString otherPartyUnder(const QString& key, const QString& party, const QString& kind) {
    QStringList others = key == party ? QStringList() : partiesUnder(key, kind);
    others.removeAll(party);
    return others.value(0);
}

// Calls `change` for each month of a party, with its key and the table on it. Those that he shares become the
// other one's instead.
static bool giveUpMonths(const QString& party, const QString& kind,
                         const std::function<bool(const QString& key)>& change) {
    Table& totals = CONTATOT.table;
    if (!belongsToModule(totals)) return true;
    const Register& parties = CLIFOR_CADASTRO(kind);
    const OpenTables tables({&totals, &parties.table});
    if (!tables) return false;
    const auto month = cursorByKey(totals);
    month->setFilter("CLIFORTOT = " + Cursor::quoted(party) + " AND TIPCODTOT = " + Cursor::quoted(kind));
    for (bool found = month->first(); found; found = month->next()) {
        totals.goTo(month->recordNumber());
        const QString key = month->text("CODIGOTOT"), other = otherPartyUnder(key, party, kind);
        if (!(other.isEmpty() ? change(key) : writeColumn(totals, "CLIFORTOT", other))) return false;
    }
    return true;
}

bool CONTAATL_EXCLUSAO(const QString& party, const QString& kind) {
    REGISTRA("CONTAATL_EXCLUSAO");
    return giveUpMonths(party, kind, [](auto&) { return removeRecord(CONTATOT.table); });
}

// The current month gets another key, or is added to the one that has it.
static bool moveMonth(const QString& key) {
    Table& totals = CONTATOT.table;
    const quint32 former = totals.recordNumber();
    QVariantList place = CONTATOT.currentKey();
    place.first() = key;
    std::map<const char*, double> sums;
    for (const char* column : {"CONACUMES", "CONBASMES", "BAIACUMES", "BAIBASMES", "FATACUMES", "FATBASMES"})
        sums[column] = totals.number(column);
    if (!CONTATOT.seek(place)) return totals.goTo(former) && writeColumn(totals, "CODIGOTOT", key);
    if (!LOCK_REG(totals)) return false;
    for (const auto& [column, value] : sums)
        totals.set(column, FLOAT_ROUND(totals.number(column) + value, 2));
    totals.post();
    return totals.goTo(former) && removeRecord(totals);
}

QString keyAfterCorrection(const QString& former, const QString& party, const QString& current) {
    return former.size() == kRootOfCnpj && former != party ? current.left(kRootOfCnpj) : current;
}

bool moveTotalsToDocument(const QString& party, const QString& kind) {
    const Register& parties = CLIFOR_CADASTRO(kind);
    const auto record = cursorByKey(parties.table);
    if (!record->seek(party)) return true;
    const QString key =
        MONTA_CHAVE_CLIFOR(party, record->text("CGC" + parties.keyColumns().first().right(3)));
    return giveUpMonths(party, kind, [&](const QString& former) {
        const QString now = keyAfterCorrection(former, party, key);
        return now == former || moveMonth(now);
    });
}
