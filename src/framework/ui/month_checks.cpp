#include "framework/ui/month_checks.h"

#include "framework/codes/dates.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/module_periods.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "framework/ui/dialogs/option_menu.h"

using namespace TznDATAS;

namespace {

constexpr int MostMonths = 12;

bool isMonth(const QString& month) {
    return STRING_TO_BOOLEAN(dtCONSISTE_MES, month, tpinfOBRIGATORIO);
}

QString lastPossible(const QString& first) {
    return MES_TO_STRING(dtSOMA_MES, first, MostMonths - 1);
}

QString faultOfMonths(const QString& first, const QString& last, const QString& current) {
    const QString unknown = " ESTÁ COM CONTEÚDO NÃO IDENTIFICADO: ";
    if (!isMonth(first)) return "PRIMEIRO MÊS ATUALIZADO" + unknown + first;
    if (!isMonth(last)) return "ÚLTIMO MÊS ATUALIZADO" + unknown + last;
    if (!isMonth(current)) return "MÊS EM LANÇAMENTO" + unknown + current;
    if (firstDayOf(first) > firstDayOf(last))
        return "ÚLTIMO MÊS ATUALIZADO MENOR QUE PRIMEIRO MÊS ATUALIZADO. UÚLTIMO MÊS DEVERÁ SER MAIOR OU IQUAL QUE O PRIMEIRO.";
    if (firstDayOf(last) > firstDayOf(lastPossible(first)))
        return "ÚLTIMO MÊS ATUALIZADO MAIOR QUE O ÚLTIMO MÊS POSSÍVEL: " + lastPossible(first);
    if (firstDayOf(current) < firstDayOf(first) || firstDayOf(current) > firstDayOf(last))
        return "MÊS EM LANÇAMENTO FORA DO INTERVALO PERMITIDO DE " + first + " a " + last;
    return {};
}

}  // namespace

bool VALIDA_MESESemPROCESSAMENTO(const QString& first, const QString& last, const QString& current) {
    REGISTRA("VALIDA_MESESemPROCESSAMENTO");
    const QString fault = faultOfMonths(first, last, current);
    KMENS_GERAL = fault;
    return fault.isEmpty();
}

bool VALIDA_MES_EXERCICIO_ENCERRAMENTO(const QString& last, const QString& closingMonth) {
    if (last.left(2) == closingMonth) return true;
    TznOBRVCL::MENSAGEM(
        "   O Último Mês Atualizado, não corresponde ao Mês de Fechamento do Exercício informado no módulo de Instalação. Verifique.\r\nÚltimo Mês Atualizado: " +
            last.left(2) + "\r\nMês Encerramento exercício: " + closingMonth,
        somERRO);
    return false;
}

bool VERIFICAseEXERCICIO_FECHADO() {
    const QString year = prCTB_ULTIMOmesATUALIZADO().right(4);
    return !year.isEmpty() && DMARQUIVOS.TBARQINS.text("ULTEXEFECC") == year;
}

QStringList SIS_MONTA_TBMESES(const QString& first, const QString& last) {
    QStringList months;
    for (int i = 0; i < MostMonths && isMonth(first); ++i) {
        const QString month = MES_TO_STRING(dtSOMA_MES, first, i);
        if (firstDayOf(month) > firstDayOf(last)) break;
        months << month;
    }
    return months;
}

QString SIS_NOVOMES(const QString& first, const QString& current, const QString& last) {
    REGISTRA("SIS_NOVOMES");
    TznOPCOES menu;
    menu.CABEC = "Escolha o Mês desejado...";
    menu.oSTRLMENU = SIS_MONTA_TBMESES(first, last.isEmpty() ? lastPossible(first) : last);
    menu.KOPCAOESCOLHIDA = menu.TEM_TEXTO(current);
    menu.MOSTRA_MENU();
    return menu.vtOPCAOESCOLHIDA;
}

void PREP_DATAdoBLOQeLIBdoMES() {
    REGISTRA("PREP_DATAdoBLOQeLIBdoMES");
    znGERAL.XDATFECDES = TznOBRVCL::KDATAINICIALdoSECULO;
    Table& installation = DMCONTAS.TBCONTAINS;
    const OpenTables opened(installation);
    if (!opened) return;
    const QDate closed = installation.date("DATFECDES");
    if (!closed.isNull()) znGERAL.XDATFECDES = closed;
}
