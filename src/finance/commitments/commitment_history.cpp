#include "finance/commitments/commitment_history.h"

#include "finance/commitments/commitment_tables.h"
#include "framework/tables/records.h"

static bool beginsInRecord(const QString& kind) {
    return kind == u"P" || kind == u"R";
}

QStringList CONTAACO_LEITEM_GERAL(const Cursor& commitment, const QString& kind) {
    const QString party = commitment.text("CLIFORCOM"), reference = commitment.text("REFECOM");
    QStringList lines;
    if (beginsInRecord(kind)) lines << commitment.text("HISTCOM");
    const auto line = DMCONTAS.TBCONTAACO.newCursor();
    for (bool found = line->seek(party, reference, kind);
         found && line->text("CODIGOACO") == party && line->text("REFEACO") == reference &&
         line->text("TIPCODACO") == kind;
         found = line->next())
        lines << line->text("HISTACO");
    return lines;
}

bool CONTAACO_GRAVAITEM_GERAL(const Cursor& commitment, const QString& kind, const QStringList& lines) {
    const QString party = commitment.text("CLIFORCOM"), reference = commitment.text("REFECOM");
    Table& table = DMCONTAS.TBCONTAACO;
    if (!removeRecords(table, {party, reference, kind})) return false;
    for (int i = beginsInRecord(kind) ? 1 : 0; i < lines.size(); ++i) {
        if (lines[i].trimmed().isEmpty()) continue;
        if (!editStamped(table, false)) return false;
        table.set("CODIGOACO", party);
        table.set("REFEACO", reference);
        table.set("TIPCODACO", kind);
        table.set("NUMSEQACO", i + 1);
        table.set("HISTACO", lines[i]);
        table.post();
    }
    return true;
}
