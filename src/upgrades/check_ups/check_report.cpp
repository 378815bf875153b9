#include "upgrades/check_ups/check_report.h"

#include "framework/codes/suite_codes.h"
#include "framework/tables/opening.h"
#include "framework/text/numbers.h"

bool CheckReport::begin(const QString& title, int width, const QString& explanation) {
    oPRINT.QTDCOLUNAS = width;
    for (const QString& line : explanation.split('\n')) oPRINT.AADD(line);
    if (!oPRINT.OPCAOdoUSUARIOparaEMISSAO(title)) return false;
    oPRINT.IMPINICIALIZA(-1);
    return true;
}

int CheckReport::forEach(Table& table, const QString& doing, const std::function<void()>& work) {
    return forEachTitled(table, QString("Aguarde. %1 %2...").arg(doing, OBTENCAOdoNOMEdoARQUIVO(table)),
                         work);
}

int CheckReport::forEachTitled(Table& table, const QString& progressTitle,
                               const std::function<void()>& work) {
    int count = 0;
    if (std::exchange(m_isStopped, true)) return count;
    showingTableErrors([&] {
        TznBARRA bar;
        bar.INICIALIZA(int(table.recordCount()), progressTitle);
        const auto record = table.newCursor();
        for (bool found = record->first(); found; found = record->next()) {
            bar.SO_CONTA();
            if (bar.RECUPERA_FLAGINTERROMPE()) return;
            if (!table.goTo(record->recordNumber())) continue;
            ++count;
            work();
        }
        m_isStopped = false;
    });
    return count;
}

void CheckReport::beginTotals(TideempNOSTOTAIS company, int column) {
    if (m_isStopped)
        oPRINT.TEXTO_CENTRALIZADO_COM_BORDA(2, "VERIFICAÇÃO INTERROMPIDA. OS TOTAIS SÃO PARCIAIS.");
    oPRINT.CABEC_TOTAISdoPROCESSAMENTO(column, company);
}

void CheckReport::total(int lines, const QString& caption, int count, const QString& remark) {
    amongTotals(lines, caption + TRANSF(count, "@E 9999,999") + remark);
}

void CheckReport::amongTotals(int lines, const QString& text) {
    oPRINT.CHARcomCABEC(lines, oPRINT.COLAUX, text);
}

void CheckReport::end() {
    oPRINT.ENCERRA_EMISSAO(krSEM_MENSAGEM);
}

QString answerWithCode(bool isYes) {
    return TRSIMNAO(isYes ? "S" : "N", sdaCOM_CODIGO, trsnASSUME_NAO);
}
