#include "finance/commitments/commitment_history.h"

#include "finance/commitments/commitment_tables.h"
#include "framework/reports/text_report.h"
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

// The title ends where the column of the texts begins, if there is room for it.
static int printSection(TznPRINT& print, const QString& title, const QStringList& lines) {
    for (int i = 0; i < lines.size(); ++i) {
        print.CHARcomCABEC(1, print.COLAUX, lines[i]);
        const int column = print.COLAUX - int(title.size()) - 1;
        if (i == 0 && column >= print.COLESQ) print.CHARSAY(column, title);
    }
    return int(lines.size());
}

int IMPRIME_HISTORICO_COMPROMISSO(TznPRINT& print, const Cursor& commitment, PrintedHistory which) {
    const bool isAll = which == PrintedHistory::All;
    int count =
        printSection(print, {}, CONTAACO_LEITEM_GERAL(commitment, commitment.text("TIPOCOMCOM")).mid(1));
    if (isAll || which == PrintedHistory::AndCollection)
        count += printSection(print, "Histórico da cobrança:", CONTAACO_LEITEM_GERAL(commitment, "N"));
    if (isAll || which == PrintedHistory::AndSettlement)
        count += printSection(print, "Histórico da Baixa:", CONTAACO_LEITEM_GERAL(commitment, "B"));
    return count;
}
