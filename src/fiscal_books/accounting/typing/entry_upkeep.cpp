#include "fiscal_books/accounting/typing/entry_upkeep.h"

#include "fiscal_books/accounting/chart/chart.h"
#include "framework/state/state.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"

void HISTORICO_COMPLEMENTA_TEXTO(QStringList& history, const QString& complement, const QString& supplier) {
    const QString placeholder = "NOME_DO_FORNECEDOR";
    for (QString& line : history)
        line =
            line.contains(placeholder)
                ? STUFF_COMPLEMENTA(line, supplier, placeholder, KTAMANHOdoHISTORICO)
                : STUFF_COMPLEMENTA(line, complement, znGERAL.KSIMBOLOdeCOMPLEMENTACAO, KTAMANHOdoHISTORICO);
}

bool PL1_TBHISTdoLANCAMENTO_IS_TEM_HISTORICO(const QStringList& history) {
    KMENS_GERAL.clear();
    if (history.isEmpty())
        KMENS_GERAL = "HISTÓRICO DO LANÇAMENTO NÃO FOI INFORMADO";
    else if (history.size() > KLINHASdoHISTORICO)
        KMENS_GERAL = "HISTÓRICO DO LANÇAMENTO COM MAIS DE 9 LINHAS. NÃO PODE.";
    else if (TznOBRVCL::ISSTREMPTY(history.first()))
        KMENS_GERAL = "1a. LINHA DO HISTÓRICO DO LANÇAMENTO NÃO FOI INFORMADA.";
    return KMENS_GERAL.isEmpty();
}

bool VALIDACAOdoTIPOdeLANCAMENTO(TcadCTGERAL kind) {
    Table& entry = kind == cadCONTBDIG ? DMCTGERAL.TBCONTBDIG : DMCTGERAL.TBCONTBLXX;
    const char* typeColumn = kind == cadCONTBDIG ? "TIPDIGCON" : "TIPLANCON";
    if (!LOCK_REG(entry)) return false;
    const QString type = entry.text(typeColumn);
    const QString debit = type == "C" ? QString() : CONTA_GRAVADA(entry.text("CONTAD"));
    const QString credit = type == "D" ? QString() : CONTA_GRAVADA(entry.text("CONTAC"));
    entry.set("CONTAD", debit);
    entry.set("CONTAC", credit);
    entry.set(typeColumn, credit.isEmpty() ? "D" : debit.isEmpty() ? "C" : "2");
    entry.post();
    return true;
}

bool CONTBPLA_ATUALIZA_FLAGdoRATEIO(const QString& account) {
    const bool isApportioned = cursorByKey(DMCTGERAL.TBCONTBRAT)->seek(account);
    return !CONTBPLA.seek({account}) || GRAVAFLAG(flg02CTATEMRAT, BOLtoSTR(isApportioned));
}
