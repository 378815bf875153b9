#include "finance/commitments/settlement.h"

#include "finance/commitments/commitment_party.h"
#include "finance/commitments/commitment_tables.h"
#include "finance/commitments/settlement_records.h"
#include "fiscal_books/accounting/entries/entries.h"
#include "framework/codes/dates.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/state/usage_log.h"
#include "framework/tables/records.h"
#include "framework/text/numbers.h"
#include "framework/text/texts.h"
#include "parties/suppliers.h"
#include "platform/tables/change_group.h"

namespace {

constexpr int KEVENTOdeREVERSAO = 134;

bool isOpen(const Cursor& commitment) {
    return commitment.text("SITUACOM") == u"A";
}

bool isPaidInPart(const Cursor& commitment) {
    const double paid = commitment.number("CZLIQUI");
    return ABREFLAG(commitment, flg12BXPARCIALCOM) == u"S" && paid != 0 &&
           paid < commitment.number("VALLIQCZ");
}

void reopen(Table& commitment) {
    if (isPaidInPart(commitment)) AJUSTEdosVALORES_FISCAISdoCOMPROMISSO(commitment, tpajusteREVERSAOdaBAIXA);
    setFlags(commitment, "FLAG_COM", withFlag(commitment.rawText("FLAG_COM"), flg05ORIGEMBAI, "V"));
    commitment.set("SITUACOM", "A");
    for (const char* column : {"CZLIQUI", "MOLIQUICOM", "NUMCHECOM", "NUMBORCOM"}) commitment.set(column, 0);
    for (const char* column : {"DATLIQCOM", "DATEMIBOR"}) commitment.set(column, QDate());
    for (const char* column : {"NUMDOCCOM", "CODEVEBAI"}) commitment.set(column, QString());
    APURA_ATRASOdoCOMPROMISSO(commitment);
    commitment.post();
}

}  // namespace

// An open one is late from the next working day on after the expected one.
Delay delayOf(const Cursor& commitment) {
    const bool isStillOpen = isOpen(commitment);
    QDate limit = commitment.date(isStillOpen ? "PRELIQCOM" : "VECTOCOM");
    if (isStillOpen && limit.isValid()) limit = TznDATAS::VALIDA_APURA_DIA_UTIL(dtDATA_SEGUINTE, limit);
    const QDate day = isStillOpen ? znGERAL.DATADIA : commitment.date("DATLIQCOM");
    const qint64 days = limit.isValid() && day.isValid() ? limit.daysTo(day) : -1;
    return {isStillOpen && days >= 0, int(std::clamp<qint64>(days, 0, 999))};
}

Delay shownDelayOf(const Cursor& commitment) {
    if (isOpen(commitment)) return delayOf(commitment);
    return {commitment.text("ATRFLAGCO") == u"S", commitment.integer("ATRDIACOM")};
}

void APURA_ATRASOdoCOMPROMISSO(Table& commitment) {
    const Delay delay = delayOf(commitment);
    commitment.set("ATRFLAGCO", BOLtoSTR(delay.isLate));
    commitment.set("ATRDIACOM", delay.days);
}

void AJUSTEdosVALORES_FISCAISdoCOMPROMISSO(Table& commitment, TtpajusteVALORESFISCAIS adjustment) {
    const double net = commitment.number("VALLIQCZ"), paid = commitment.number("CZLIQUI");
    const bool isReversal = adjustment == tpajusteREVERSAOdaBAIXA;
    const double whole = isReversal ? paid : net, part = isReversal ? net : paid;
    for (const char* column :
         {"INCIDEINS", "VRETINSCOM", "INCIDEIRF", "VRETIRFCOM", "INCISSCOM", "VRETISSCOM", "VALBASPIS",
          "VRETPISCOM", "VALBASFIN", "VRETFINCOM", "VALBASCSO", "VRETCSOCOM"})
        commitment.set(column, whole == 0 ? 0 : FLOAT_ROUND(commitment.number(column) * part / whole, 2));
}

bool EFETUA_REVERSAOdaBAIXAdoCOMPROMISSO() {
    REGISTRA("EFETUA_REVERSAOdaBAIXAdoCOMPROMISSO");
    KMENS_GERAL.clear();
    Table& record = CONTACOM.table;
    const OpenTables tables(GRAVACAO_COMPROMISSOS_ARQUIVOS());
    if (!tables || record.atEnd()) return false;
    const QString party = record.text("CLIFORCOM");

    ChangeGroup changes;
    if (!lockPartiesOfCommitments(record.text("TIPOCOMCOM"), {party}) || !LOCK_REG(record)) return false;
    if (isOpen(record)) {
        KMENS_GERAL = "COMPROMISSO AINDA NÃO FOI BAIXADO: " + party + "/" + record.text("REFECOM");
        return false;
    }
    if (!undoSettlement(record, Deletion::Execute) ||
        !LGER_CONTBLOG_EXCLUSAO(lanCOMPROMISSO_BAIXA, record, msgSEM_MENSAGEM) ||
        !ATUALIZA_SALDOeTOTAISdoCOMPROMISSO(record, operaSUBTRAI))
        return false;
    reopen(record);
    if (!ATUALIZA_SALDOeTOTAISdoCOMPROMISSO(record, operaSOMA)) return false;
    GRAVALOG(KEVENTOdeREVERSAO, "Rev:" + party + "|" + record.text("REFECOM"));
    changes.commit();
    return true;
}
