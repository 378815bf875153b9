#include "framework/ui/dialogs/month_blocking.h"

#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"

TblolibMESES::TblolibMESES(TblolibFUNCAO origin) {
    if (origin == blolibORIGEM_LIVROS) read(DMARQUIVOS.TBARQINS);
    if (origin == blolibORIGEM_CONTABIL && znGERAL.STR_I_CONTABIL != defintSEM_INTEGRACAO)
        read(DMCTGERAL.TBCONTBINS);
    if (origin == blolibORIGEM_ESTOQUE && znGERAL.IS_I_ESTOQUE) read(DMESTOQUE.TBESTOQins);
}

void TblolibMESES::read(Table& installation) {
    const OpenTables opened(installation);
    if (!opened || installation.columnIndex("BLOMESINS") < 0) return;
    REGISTRA("ABERTURAeFECHAMENTOdosFLAGS");
    m_flags = installation.text("BLOMESINS").leftJustified(12, 'L', true);
    m_lastDay = int(installation.number("DIABLOQMES"));
}

bool TblolibMESES::VERIFICA_BLOQUEIO_MES(const QString& date, TmsgOPCAO option) const {
    REGISTRA("VERIFICA_BLOQUEIO_MES: " + date);
    const QString day = date.left(2), monthAndYear = date.mid(3);
    const int number = monthAndYear.left(2).toInt(), month = number < 1 || number > 12 ? 1 : number;
    if (m_flags[month - 1] != 'B') return true;
    const bool isLastBlocked = m_flags.lastIndexOf('B') == month - 1;
    if (m_lastDay && day != "00" && isLastBlocked && day.toInt() > m_lastDay) return true;
    if (option == msgCOM_MENSAGEM) {
        const QString wanted = "\r\nMês solicitado: " + monthAndYear;
        TznOBRVCL::MENSAGEM(
            day == "00" ? "MÊS ENCONTRA-SE BLOQUEADO PARA MANUTENÇÃO." + wanted
                        : "DIA/MÊS ENCONTRA-SE BLOQUEADO PARA MANUTENÇÃO.\r\nDia solicitado: " + day + wanted,
            somERRO);
    }
    return false;
}

bool TblolibMESES::hasToMove(const QDate& from, const QDate& to) const {
    const auto isFree = [this](const QDate& day) {
        return VERIFICA_BLOQUEIO_MES(TznOBRVCL::DTOC(day), msgSEM_MENSAGEM);
    };
    // In January the marks are still those of last year, whose months are closed.
    return from.isValid() && !isFree(from) && (isFree(to) || from.year() < to.year());
}
