#include "framework/codes/dates.h"

#include "framework/codes/holidays.h"
#include "framework/state/state.h"
#include "framework/text/conversions.h"
#include "framework/text/states.h"
#include "framework/text/texts.h"
#include "framework/ui/messages.h"

namespace TznDATAS {

using namespace TznOBRVCL;

namespace {

const char* const MONTHS[] = {"Janeiro", "Fevereiro", "Março",    "Abril",   "Maio",     "Junho",
                              "Julho",   "Agosto",    "Setembro", "Outubro", "Novembro", "Dezembro"};

// Layout of each member of TdtDATAtoSTRING that only rearranges day, month and year.
struct Layout {
    TdtDATAtoSTRING function;
    const char* pattern;
    bool emptyWithoutDate = false;
};
const Layout LAYOUTS[] = {
    {dtDATAtoAA2, "yy"},
    {dtDATAtoAAAA4, "yyyy"},
    {dtDATAtoAAMM4, "yymm"},
    {dtDATAtoDDMM4, "ddmm"},
    {dtDATAtoAAMMDD6, "yymmdd"},
    {dtDATAtoAAAAMM6, "yyyymm"},
    {dtDATAtoAAAAbMM7, "yyyy/mm", true},
    {dtDATAtoAAAAhMM7, "yyyy-mm"},
    {dtDATAtoAAAAMMDD8, "yyyymmdd"},
    {dtDATAtoAAAAhMMhDD10, "yyyy-mm-dd"},
    {dtDATAtoDDMMAA6, "ddmmyy"},
    {dtDATAtoDDMMAAAA8, "ddmmyyyy", true},
    {dtDATAtoDDbMMbAA8Fixo, "dd/mm/yy"},
    {dtDATAtoDDbMMbAA8Variavel, "dd/mm/yy", true},
    {dtDATAtoDDhMMhAAAA10, "dd-mm-yyyy"},
    {dtDATAtoMMAAAA6, "mmyyyy"},
    {dtDATAtoMMbAAAA7, "mm/yyyy", true},
};

QString monthText(const QDate& date) {
    return DATA_TO_STRING(dtDATAtoMMbAAAA7, date);
}

// First day of a month text; no date when the month is none.
QDate firstDay(const QString& month) {
    return CTOD("01/" + month.trimmed());
}

QDate moveByWorkingDays(QDate date, int count, int step) {
    for (; count > 0; --count) {
        do date = date.addDays(step);
        while (!VERIFICA_SEehDIA_UTIL(date));
    }
    return date;
}

// Years since 2000 begin with a letter for their decade: B5123 is day 123 of 2015.
QString julianText(const QDate& date) {
    if (date.isNull()) return QStringLiteral("00001");
    const int year = date.year();
    const QString start =
        year < 2000 ? INTtoSTR_ZEROS(year, 2) : QChar('A' + year % 100 / 10) + QString::number(year % 10);
    return start + INTtoSTR_ZEROS(date.dayOfYear(), 3);
}

QDate fromJulian(const QString& text) {
    if (text.size() < 5) return {};
    const bool hasLetter = text[0] > '9';
    const int year = hasLetter ? 2000 + (text[0].unicode() - 'A') * 10 + text.mid(1, 1).toInt()
                               : 1900 + text.left(2).toInt();
    return QDate(year, 1, 1).addDays(text.mid(2, 3).toInt() - 1);
}

QDate fromDayMonthYear(const QString& text) {
    if (ISSTREMPTY(text)) return {};
    const bool hasSlashes = text.contains('/');
    if (!hasSlashes && (text.size() == 6 || text.size() == 8))
        return CTOD(text.left(2) + '/' + text.mid(2, 2) + '/' + text.mid(4));
    const QDate date = CTOD(text);
    return date.isNull() ? STRING_TO_DATA(dtULTIMA_DATAdoMES, text) : date;
}

QDate fromYearMonthDay(const QString& text) {
    const QString digits =
        text.size() == 6 || text.size() == 8 ? text : text.left(10).remove(4, 1).remove(6, 1);
    return CTOD(digits.right(2) + '/' + digits.mid(digits.size() - 4, 2) + '/' +
                digits.left(digits.size() - 4));
}

// "yy" as a full year.
QString widenYear(const QString& year) {
    return year.size() == 2 ? DTOC(CTOD("01/01/" + year)).right(4) : year;
}

// "mm/yy" or "mm/yyyy" as "yyyy/mm", which sorts and compares.
QString yearFirst(const QString& month, QChar separator) {
    return ISSTREMPTY(month) ? QString()
                             : widenYear(month.trimmed().mid(3)) + separator + month.trimmed().left(2);
}

bool isLater(const QString& first, const QString& second) {
    return !ISSTREMPTY(first) && !ISSTREMPTY(second) && yearFirst(first, '/') > yearFirst(second, '/');
}

QString limitMessage(const QString& start, const QString& month, const QString& limitName,
                     const QString& limit) {
    return start + "\r\nInformado: " + month + "\r\n" + limitName + " mês possível: " + limit;
}

QString faultOfMonth(const QString& month, TtpinfOBRIG mandatory) {
    if (ISSTREMPTY(month))
        return mandatory == tpinfOBRIGATORIO ? "MÊS NÃO FOI INFORMADO. NESTE CASO É OBRIGATORIO." : QString();
    if (month.trimmed().size() != 7) return "MÊS INFORMADO ESTÁ COM CONTEÚDO NÃO IDENTIFICADO: " + month;
    return firstDay(month).isNull() ? "MÊS INFORMADO NÃO É UM MÊS VÁLIDO: " + month : QString();
}

QString faultOfYear(const QString& year, TtpinfOBRIG mandatory) {
    if (ISSTREMPTY(year))
        return mandatory == tpinfOBRIGATORIO ? "EXERCÍCIO NÃO FOI INFORMADO. NESTE CASO É OBRIGATORIO."
                                             : QString();
    if (year.trimmed().size() != 4)
        return "O EXERCÍCIO/ANO DE REFERÊNCIA DEVERÁ SER INFORMADO COM 4 DÍGITOS: " + year;
    return firstDay("01/" + year).isNull()
               ? "O EXERCÍCIO/ANO REFERÊNCIA INFORMADO NÃO É UM ANO VÁLIDO: " + year
               : QString();
}

QString faultOfMonthWithLimits(const QString& month, const QString& first, const QString& last,
                               TtpinfOBRIG mandatory) {
    if (ISSTREMPTY(month))
        return mandatory == tpinfOBRIGATORIO ? "MÊS SOLICITADO NÃO FOI INFORMADO." : QString();
    if (!faultOfMonth(month, tpinfOPCIONAL).isEmpty()) return "MÊS INICIAL INFORMADO ESTÁ INVÁLIDO: " + month;
    if (isLater(first, month))
        return limitMessage("MÊS INFORMADO MENOR QUE PRIMEIRO MÊS POSSÍVEL:", month, "Primeiro", first);
    if (isLater(month, last))
        return limitMessage("MÊS INFORMADO MAIOR QUE ÚLTIMO MÊS POSSÍVEL:", month, "Último", last);
    return {};
}

QString faultOfMonths(const QString& initial, const QString& final, const QString& first, const QString& last,
                      TtpinfOBRIG mandatory) {
    if (ISSTREMPTY(initial) && mandatory == tpinfOBRIGATORIO)
        return "MÊS INICIAL SOLICITADO NÃO FOI INFORMADO.";
    if (!faultOfMonth(initial, tpinfOPCIONAL).isEmpty())
        return "MÊS INICIAL INFORMADO ESTÁ INVÁLIDO: " + initial;
    if (!faultOfMonth(final, tpinfOPCIONAL).isEmpty()) return "MÊS FINAL INFORMADO ESTÁ INVÁLIDO: " + final;
    if (isLater(initial, final)) return "MÊS INICIAL NÃO PODE SER MAIOR QUE MÊS FINAL.";
    if (isLater(first, initial))
        return limitMessage("MÊS INICIAL MENOR QUE PRIMEIRO MÊS POSSÍVEL: ", initial, "Primeiro", first);
    if (isLater(initial, last))
        return limitMessage("MÊS INICIAL MAIOR QUE ÚLTIMO MÊS POSSÍVEL: ", initial, "Último", last);
    if (isLater(final, last))
        return limitMessage("MÊS FINAL MAIOR QUE ÚLTIMO MÊS POSSÍVEL: ", final, "Último", last);
    return {};
}

// The company's zone as in "-03:00".
QString zoneText() {
    const State* const state = stateOf(znGERAL.vtSIGLAdaUFdaEMPRESA);
    return QString("-0%1:00").arg((state ? state->hoursBehindUtc : 3) - znGERAL.KISHORARIOdeVERAO);
}

QTime timeOf(const QString& text) {
    return QTime::fromString(text.trimmed(), "H:m:s");
}

}  // namespace

QString MES_TO_STRING(TdtMEStoSTRING function, const QString& month, int param) {
    const QDate date = firstDay(month);
    switch (function) {
        case dtSOMA_MES:
            return param > 0 ? monthText(date.addMonths(param)) : month;
        case dtSUBTRAI_MES:
            return param > 0 ? monthText(date.addMonths(-param)) : month;
        case dtQUAL_MES:
            return date.isNull() ? QString()
                                 : monthText(QDate(date.year() - (param > date.month()), param, 1));
        case dtMEStoMESporEXTENSO:
            return date.isNull() ? QStringLiteral("MÊS NÃO INFORMADO")
                                 : QString("%1 de %2").arg(MONTHS[date.month() - 1]).arg(date.year());
    }
    return {};
}

QString MES_CONVERTE(TdtMESCONVERTE function, const QString& month) {
    const qsizetype length = month.trimmed().size();
    switch (function) {
        case dtINV_AAMM4_AAAAbMM7:
            return widenYear(month.left(2)) + '/' + month.mid(2, 2);
        case dtINV_AbM5ou7toMMbAAAA7:
            if (ISSTREMPTY(month) || (length != 5 && length != 7)) return {};
            return month.trimmed().right(2) + '/' + widenYear(month.trimmed().chopped(3));
        case dtINV_MMbAA5_MMbAAAA7:
            if (month == "99/99") return QStringLiteral("99/9999");
            if (ISSTREMPTY(month)) return {};
            if (length == 5) return month.trimmed().left(3) + widenYear(month.trimmed().right(2));
            if (length != 7)
                MENSAGEM(
                    "FUNCAO DATAS_SIS - FUNÇÃO dtINV_MMbAA5_MMbAAAA7 - MÊS INFORMADO NÃO IDENTIFICADO: " +
                        month,
                    somERRO);
            return month;
        case dtINV_MMbAAAA7toMMbAA5:
            return length == 5 ? month : month.left(3) + month.mid(5, 2);
        case dtMMbAAAA7toMMAAAA6:
            return month.left(2) + month.mid(3, 4);
        case dtINV_MbA5ou7toAAAAbMM7:
        case dtINV_MMbAAAA7toAAAAbMM7:
            return yearFirst(month, '/');
        case dtINV_MbA5ou7toAAAAhMM7:
            return yearFirst(month, '-');
    }
    return {};
}

TcompFUNCAO COMPARACAO_DOIS_MESES(const QString& first, const QString& second) {
    if (first == second) return compPRIMEIRO_IGUAL_SEGUNDO;
    return yearFirst(first, '/') > yearFirst(second, '/') ? compPRIMEIRO_MAIOR_QUE_SEGUNDO
                                                          : compPRIMEIRO_MENOR_QUE_SEGUNDO;
}

int DIFERENCA_MESES(const QString& initialMonth, const QString& finalMonthOrDate, int interval) {
    if (ISSTREMPTY(initialMonth) || ISSTREMPTY(finalMonthOrDate)) return 1;
    const QDate initial = firstDay(initialMonth);
    const QDate final = firstDayOf(finalMonthOrDate);
    if (initial.isNull() || final.isNull() || initial > final) return 0;
    constexpr int monthsOfInterval[] = {1, 3, 6, 12};
    const int months = (final.year() - initial.year()) * 12 + final.month() - initial.month();
    return months / monthsOfInterval[qBound(0, interval, 3)] + 1;
}

QString DIFERENCAentreHORAS(const QString& initial, const QString& final, TordORDENA order) {
    const QTime start = timeOf(initial), end = timeOf(final);
    if (!start.isValid() || !end.isValid()) return {};
    constexpr int day = 24 * 60 * 60;
    int seconds = start.secsTo(end);
    if (seconds < 0) seconds = order == ordCLASSIFICA ? -seconds : seconds + day;
    return QTime(0, 0).addSecs(seconds).toString("HH:mm:ss");
}

QString HORA_TO_STRING(TdtHORAtoSTRING function, const QString& time) {
    switch (function) {
        case dtHORA_FIXA8toHHMMSS6:
            return QString(time).remove(':');
        case dtHORA_FIXA6toHH2pMM2pSS8:
            return time.left(2) + ':' + time.mid(2, 2) + ':' + time.mid(4, 2);
        case dtHORA_MICROtoHHMMSS6:
            return QTime::currentTime().toString("HHmmss");
        case dtHORA_MICROtoHH2pMM2pSS8:
            return QTime::currentTime().toString("HH:mm:ss");
        case dtHORA_MICROtoHHhMMhSS8:
            return QTime::currentTime().toString("HH-mm-ss");
    }
    return {};
}

QString DATA_TO_STRING(TdtDATAtoSTRING function, const QDate& date) {
    const bool isBlank = DtoBRANCO(date).isEmpty();
    const QString text = isBlank ? QStringLiteral("00/00/0000") : DTOC(date);
    const QString month = isBlank ? QString() : QString(MONTHS[date.month() - 1]);
    if (function == dtDATAtoJULIANA) return julianText(date);
    if (function == dtDATAtoANOSEGUINTE4) return QString::number(text.right(4).toInt() + 1);
    if (function == dtDATAtoMESporEXTENSO) return SIS_LEFTF(isBlank ? "SEM MES" : month, 9);
    if (function == dtDATAtoDATAporEXTENSO)
        return isBlank ? "DATA NÃO FOI INFORMADA." : text.left(2) + " de " + month + " de " + text.right(4);

    const auto layout = std::find_if(std::begin(LAYOUTS), std::end(LAYOUTS),
                                     [function](const Layout& l) { return l.function == function; });
    if (isBlank && layout->emptyWithoutDate) return {};
    return QString(layout->pattern)
        .replace("dd", text.left(2))
        .replace("mm", text.mid(3, 2))
        .replace("yyyy", text.right(4))
        .replace("yy", text.right(2));
}

TdtDATAtoCONDICAO DATA_TO_CONDICAO(TdtDATAtoCONDICAO function, const QDate& date) {
    if (function != dtentVERIFICAqualQUINZENA) return dtsaiNAO_DEFINIDO;
    return date.day() < 16 ? dtsaiPRIMEIRA_QUINZENA : dtsaiSEGUNDA_QUINZENA;
}

QDate DATA_TO_DATA(TdtDATAtoDATA function, const QDate& date, int param) {
    if (date.isNull()) return {};
    switch (function) {
        case dtNOVODIAdoMES_SEGUINTE:
            return dayInMonth(date.addMonths(1), param > 0 ? param : date.day());
        case dtPRIMEIRAdatadoMES:
            return QDate(date.year(), date.month(), 1);
        case dtMESMADATAdeUMmes_SEGUINTE:
            return date.addMonths(param);
        case dtULTIMAdatadoTRIMESTRE:
            return lastDayOfMonth(date.addMonths(2));
        case dtDATAFINALcomDIAS_UTEIS:
            return moveByWorkingDays(date, param, 1);
        case dtDATABASEcomDIAS_UTEIS:
            return moveByWorkingDays(date, param, -1);
        case dtDATAdeSUBSTITUICAOdaRPS: {
            // Ten days, but no later than the 5th of the next month.
            QDate limit = date.addDays(10);
            if (limit.month() != date.month()) limit = QDate(limit.year(), limit.month(), 5);
            return VALIDA_APURA_DIA_UTIL(dtDATA_ANTERIOR, limit);
        }
    }
    return {};
}

QDate CONDICAO_TO_DATA(TdtCONDICAOtoDATA) {
    return QDate::currentDate();
}

QDate STRING_TO_DATA(TdtSTRINGtoDATA function, const QString& text) {
    switch (function) {
        case dtDIAeMESeANOtoDATA:
            return fromDayMonthYear(text);
        case dtANOeMESeDIAtoDATA:
            return fromYearMonthDay(text);
        case dtJULIANAtoDATA:
            return fromJulian(text);
        case dtPRIMEIRA_DATAdoMES:
            return firstDay(text.size() == 10 || text.size() == 8 ? text.mid(3) : text);
        case dtULTIMA_DATAdoMES: {
            const QDate first = firstDayOf(text);
            return first.isNull() ? first : lastDayOfMonth(first);
        }
    }
    return {};
}

int STRING_TO_INT(TdtSTRINTtoINT function, const QString& text) {
    const int first = text.left(2).toInt();
    switch (function) {
        case dtNUMEROdoTRIMESTRE:
            return first >= 1 && first <= 12 ? (first + 2) / 3 : 1;
        case dtNUMEROdoSEMESTRE:
            return first > 6 ? 2 : 1;
        case dtDATAtoRANDOMICO:
            return first * text.mid(3, 2).toInt() + text.mid(6, 4).toInt();
    }
    return 0;
}

bool DAT_VALIDA_DATA(const QDate& date, QDate& corrected) {
    const bool isValid = date.isNull() || DAT_ISDATAVALIDA(date);
    corrected = isValid ? date : CTOD(date.toString("dd/MM/yy"));
    return isValid;
}

bool DAT_ISDATAVALIDA(const QDate& date) {
    return !date.isNull() && date >= KDATAINICIALdoSECULO && date <= KDATAFINALdoSECULO;
}

QString TRDIAdaSEMANA(int weekday) {
    static const char* const names[] = {"Não disponível", "Domingo", "Segunda", "Terça",
                                        "Quarta",         "Quinta",  "Sexta",   "Sábado"};
    return weekday >= 0 && weekday <= 7 ? names[weekday] : "";
}

QString DATAtoDIAdaSEMANA(const QDate& date, TsdaGERAL output) {
    if (date.isNull()) return TRDIAdaSEMANA(0);
    const int weekday = date.dayOfWeek();  // 1 is Monday
    QString text = TRDIAdaSEMANA(weekday % 7 + 1);
    if (weekday <= 5) text += "-feira";
    if (output == sdaSEM_CODIGO) return text;
    const QString holiday = IDENTIFICA_FERIADO(date);
    return DTOC(date) + " - " + text + (holiday.isEmpty() ? QString() : " - Feriado: " + holiday);
}

void PREPARA_LIMITESdeDATAS(TdtLIMITES option, const QString& month, QDate& initial, QDate& final) {
    initial = final = QDate();
    if (ISSTREMPTY(month)) return;
    if (!STRING_TO_BOOLEAN(dtCONSISTE_MES, month, tpinfOBRIGATORIO)) {
        MENSAGEM("MÊS INFORMADO INVÁLIDO. DEVE ESTAR ENTRE 01 e 12.", somERRO);
        return;
    }
    const QDate first = firstDay(month);
    switch (option) {
        case dtDENTROdoMES:
            initial = first;
            final = lastDayOfMonth(first);
            break;
        case dtULTIMO_PRIMEIRO:
            initial = lastDayOfMonth(first);
            final = initial.addDays(1);
            break;
        case dtEXERCICIO_ANTERIOR:
            initial = QDate(first.year() - 1, 1, 1);
            final = QDate(first.year() - 1, 12, 31);
            break;
    }
}

void PREPARA_LIMITESdeDATAS(const QDate& earliest, const QString& initialMonth, const QString& finalMonth,
                            QDate& initial, QDate& final) {
    initial = firstDay(initialMonth);
    if (!earliest.isNull() && (initial.isNull() || earliest > initial)) initial = earliest;
    final = STRING_TO_DATA(dtULTIMA_DATAdoMES, finalMonth);
}

bool STRING_TO_BOOLEAN(TdtSTRINGtoBOOLEAN function, const QString& text, TtpinfOBRIG mandatory) {
    const int month = text.left(2).toInt();
    const bool isMonth = month >= 1 && month <= 12;
    switch (function) {
        case dtINICIO_TRIMESTRE:
            if (isMonth && month % 3 == 1) return true;
            KMENS_GERAL = "MÊS INFORMADO NÃO É INICIAL DO TRIMESTRE (01, 04, 07, 10).";
            return false;
        case dtFIM_TRIMESTRE:
            return isMonth && month % 3 == 0;
        case dtCONSISTE_MES:
            return MENS_DBSEEK(faultOfMonth(text, mandatory), msgSEM_MENSAGEM);
        case dtCONSISTE_ANO:
            return MENS_DBSEEK(faultOfYear(text, mandatory), msgSEM_MENSAGEM);
    }
    return false;
}

bool CONSISTE_MES_GERAL(const QString& month, const QString& firstPossible, const QString& lastPossible,
                        TtpinfOBRIG mandatory, TmsgOPCAO message) {
    return MENS_DBSEEK(faultOfMonthWithLimits(month, firstPossible, lastPossible, mandatory), message);
}

bool CONSISTE_INTERVALO_MESES(const QString& initialMonth, const QString& finalMonth,
                              const QString& firstPossible, const QString& lastPossible,
                              TtpinfOBRIG mandatory, TmsgOPCAO message) {
    return MENS_DBSEEK(faultOfMonths(initialMonth, finalMonth, firstPossible, lastPossible, mandatory),
                       message);
}

bool CONSISTE_INTERVALO_DATAS(const QDate& initial, QDate& final, TtpinfOBRIG mandatory) {
    if (final.isNull()) final = initial;
    vtMM_AAAAINI7 = monthText(initial);
    vtMM_AAAAFIN7 = monthText(final);
    QString fault;
    if (initial.isNull() && mandatory == tpinfOBRIGATORIO)
        fault = "DATA DO INÍCIO DO PERÍODO NÃO FOI INFORMADA.";
    else if (!initial.isNull() && initial > final)
        fault = "DATA DO INÍCIO DO PERÍODO MAIOR QUE A DATA DO FIM.";
    return MENS_DBSEEK(fault, msgSEM_MENSAGEM);
}

bool CONSISTE_INTERVALO_DIAS(const QString& initialDay, const QString& finalDay, TtpinfOBRIG mandatory) {
    const auto isDay = [](const QString& day) {
        return day.size() == 2 && day.toInt() >= 1 && day.toInt() <= 31;
    };
    vtDIAPERINI2 = ISSTREMPTY(initialDay) ? "01" : initialDay;
    vtDIAPERFIN2 = !ISSTREMPTY(finalDay) ? finalDay : !ISSTREMPTY(initialDay) ? initialDay : "31";
    QString fault;
    if (ISSTREMPTY(initialDay) && mandatory == tpinfOBRIGATORIO)
        fault = "DIA INICIAL PARA SELEÇÃO NÃO FOI INFORMADO.";
    else if (!isDay(vtDIAPERINI2))
        fault = "DIA INICIAL FORA DO INTERVALO PERMITIDO (01 a 31).";
    else if (!isDay(vtDIAPERFIN2))
        fault = "DIA FINAL FORA DO INTERVALO PERMITIDO (01 a 31).";
    else if (vtDIAPERINI2 > vtDIAPERFIN2)
        fault = "DIA INICIAL NÃO PODE SER MAIOR QUE O DIA FINAL.";
    return MENS_DBSEEK(fault, msgSEM_MENSAGEM);
}

bool VERIFICA_SEehDIA_UTIL(const QDate& date) {
    return date.dayOfWeek() <= 5 && IDENTIFICA_FERIADO(date).isEmpty();
}

int APURACAO_DIAS_UTEIS(const QDate& initial, const QDate& final) {
    if (initial.isNull() || final.isNull()) return 0;
    int count = 0;
    for (QDate date = initial; date < final; date = date.addDays(1)) count += VERIFICA_SEehDIA_UTIL(date);
    return count;
}

QDate VALIDA_APURA_DIA_UTIL(TdtUTIL_VERIFICA side, const QDate& date) {
    if (date.isNull() || VERIFICA_SEehDIA_UTIL(date)) return date;
    return moveByWorkingDays(date, 1, side == dtDATA_ANTERIOR ? -1 : 1);
}

QString UTC_GERACAOdeDATAeHORA(const QDate& date, const QString& time, TdtutcOPCAO zone) {
    const QString clock = time == "comhoranula"    ? QStringLiteral("00:00:00")
                          : time == "comhoraatual" ? HORA_TO_STRING(dtHORA_MICROtoHH2pMM2pSS8)
                                                   : time;
    const QString text = DATA_TO_STRING(dtDATAtoAAAAhMMhDD10, date) + 'T' + clock;
    return zone == dtutcCOM_TZD ? text + zoneText() : text;
}

QDate UTC_TRADUCAOdeDATAeHORA(const QString& text) {
    vtHORA_UTC8 = text.mid(11, 8);
    return STRING_TO_DATA(dtANOeMESeDIAtoDATA, text.left(10));
}

}  // namespace TznDATAS
