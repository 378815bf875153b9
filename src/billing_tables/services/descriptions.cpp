#include "billing_tables/services/descriptions.h"

#include "billing_tables/services/billing_services.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "platform/tables/change_group.h"

namespace {

Table& stored = DMCONTAS.TBCONTADSC;

struct Owner {
    Table& record;
    const char *firstLine, *count;  // its columns
    QString code;
    int sequence;
    QString type;

    bool seekLine(int line) const { return stored.seek(code, sequence, type, line); }
};

Owner current(DescriptionOwner owner) {
    Table &billed = DMFATURA.TBFATURTSE, &contracted = DMCONTAS.TBCONTASER;
    if (owner == dscSERVICOdoFATURAMENTO)
        return {billed, "DESCRTSE", "TOTDESTSE", billed.text("CODSERCON"), 0, "S"};
    return {
        contracted, "DESCRSER", "TOTDESSER", contracted.text("CODCLICON"), contracted.integer("NUMSEQSER"),
        "C"};
}

bool writeLine(const Owner& owner, int line, const QString& text) {
    if (owner.seekLine(line)) return writeColumn(stored, "HISTDSC", text);
    if (!APPEND_REG(stored)) return false;
    stored.set("CODIGODSC", owner.code);
    stored.set("CODSERDSC", owner.sequence);
    stored.set("TIPCODDSC", owner.type);
    stored.set("NUMSEQDSC", line);
    stored.set("HISTDSC", text);
    stored.post();
    return true;
}

}  // namespace

QStringList CONTADSC_LEITEM(DescriptionOwner whose) {
    const Owner owner = current(whose);
    QStringList lines{owner.record.text(owner.firstLine)};
    for (int line = 2, count = owner.record.integer(owner.count); line <= count; ++line)
        lines << (owner.seekLine(line) ? stored.text("HISTDSC") : QString());
    return lines;
}

// Lines of a longer description before it stay, unread.
bool CONTADSC_GRAVAITEM(DescriptionOwner whose, const QStringList& lines) {
    REGISTRA("CONTADSC_GRAVAITEM");
    const Owner owner = current(whose);
    ChangeGroup changes;
    if (!LOCK_REG(owner.record)) return false;
    owner.record.set(owner.firstLine, lines.value(0));
    owner.record.set(owner.count, int(lines.size()));
    owner.record.post();
    for (int line = 2; line <= lines.size(); ++line)
        if (!writeLine(owner, line, lines[line - 1])) return false;
    changes.commit();
    return true;
}

void DescribedRecord::PREPVAR(TfmINCALT mode) {
    RegisterRecord::PREPVAR(mode);
    KTBDESCRSER = mode == fmINCLUSAO ? QStringList() : CONTADSC_LEITEM(m_kind);
    m_stored.reset();
    if (!isNew(mode)) m_stored = KTBDESCRSER;
}

static QStringList withoutBlankEnd(QStringList lines) {
    while (!lines.isEmpty() && TznOBRVCL::ISSTREMPTY(lines.last())) lines.removeLast();
    return lines;
}

bool DescribedRecord::writeDescription() {
    if (!hasComeBack() && m_stored && withoutBlankEnd(*m_stored) == withoutBlankEnd(KTBDESCRSER)) return true;
    if (!CONTADSC_GRAVAITEM(m_kind, KTBDESCRSER)) return false;
    m_stored = KTBDESCRSER;
    return true;
}

bool CONTADSC_EXCLUSAO(DescriptionOwner whose) {
    REGISTRA("CONTADSC_EXCLUSAO");
    const Owner owner = current(whose);
    ChangeGroup changes;
    if (!removeRecords(stored, {owner.code, owner.sequence, owner.type})) return false;
    changes.commit();
    return true;
}

QStringList PREPARA_DESCRICAOdoSERVICO() {
    const Table& service = DMCONTAS.TBCONTASER;
    if (!service.isEmpty("DESCRSER")) return CONTADSC_LEITEM(dscSERVICOdoCLIENTE);
    if (FATURTSE.seek({service.text("CODSERCON")})) return CONTADSC_LEITEM(dscSERVICOdoFATURAMENTO);
    return {"DESCRIÇÃO DO SERVIÇO NÃO DISPONÍVEL"};
}
