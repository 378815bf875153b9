// Dates, months and times in the forms that tables, reports and fiscal files use, and the working days.
// Dates as text are "dd/mm/yyyy", months "mm/yyyy", times "hh:mm:ss"; a null QDate is "no date".
#pragma once

#include <QDate>
#include <QString>

#include "framework/state/options.h"

enum class TdtLIMITES { dtDENTROdoMES, dtULTIMO_PRIMEIRO, dtEXERCICIO_ANTERIOR };
using enum TdtLIMITES;
enum class TdtCONDICAOtoDATA { dtDATAdoMICROtoDATA };
using enum TdtCONDICAOtoDATA;
enum class TdtHORAtoSTRING {
    dtHORA_FIXA8toHHMMSS6,
    dtHORA_FIXA6toHH2pMM2pSS8,
    dtHORA_MICROtoHHMMSS6,
    dtHORA_MICROtoHH2pMM2pSS8,
    dtHORA_MICROtoHHhMMhSS8
};
using enum TdtHORAtoSTRING;
// In the names, "b" is a slash and "h" a hyphen.
enum class TdtDATAtoSTRING {
    dtDATAtoAA2,
    dtDATAtoAAAA4,
    dtDATAtoANOSEGUINTE4,
    dtDATAtoAAMM4,
    dtDATAtoDDMM4,
    dtDATAtoAAMMDD6,
    dtDATAtoAAAAMM6,
    dtDATAtoAAAAbMM7,
    dtDATAtoAAAAhMM7,
    dtDATAtoAAAAMMDD8,
    dtDATAtoAAAAhMMhDD10,
    dtDATAtoDDMMAA6,
    dtDATAtoDDMMAAAA8,
    dtDATAtoDDbMMbAA8Fixo,
    dtDATAtoDDbMMbAA8Variavel,
    dtDATAtoDDhMMhAAAA10,
    dtDATAtoMMAAAA6,
    dtDATAtoMMbAAAA7,
    dtDATAtoMESporEXTENSO,
    dtDATAtoDATAporEXTENSO,
    dtDATAtoJULIANA
};
using enum TdtDATAtoSTRING;
enum class TdtDATAtoDATA {
    dtNOVODIAdoMES_SEGUINTE,
    dtPRIMEIRAdatadoMES,
    dtMESMADATAdeUMmes_SEGUINTE,
    dtULTIMAdatadoTRIMESTRE,
    dtDATAFINALcomDIAS_UTEIS,
    dtDATABASEcomDIAS_UTEIS,
    dtDATAdeSUBSTITUICAOdaRPS
};
using enum TdtDATAtoDATA;
enum class TdtDATAtoCONDICAO {
    dtentVERIFICAqualQUINZENA,
    dtsaiPRIMEIRA_QUINZENA,
    dtsaiSEGUNDA_QUINZENA,
    dtsaiNAO_DEFINIDO
};
using enum TdtDATAtoCONDICAO;
enum class TdtSTRINGtoDATA {
    dtDIAeMESeANOtoDATA,
    dtANOeMESeDIAtoDATA,
    dtJULIANAtoDATA,
    dtPRIMEIRA_DATAdoMES,
    dtULTIMA_DATAdoMES
};
using enum TdtSTRINGtoDATA;
enum class TdtSTRINTtoINT { dtNUMEROdoTRIMESTRE, dtNUMEROdoSEMESTRE, dtDATAtoRANDOMICO };
using enum TdtSTRINTtoINT;
enum class TdtSTRINGtoBOOLEAN { dtINICIO_TRIMESTRE, dtFIM_TRIMESTRE, dtCONSISTE_MES, dtCONSISTE_ANO };
using enum TdtSTRINGtoBOOLEAN;
enum class TdtUTIL_VERIFICA { dtDATA_SEGUINTE, dtDATA_ANTERIOR };
using enum TdtUTIL_VERIFICA;
enum class TdtutcOPCAO { dtutcCOM_TZD, dtutcSEM_TZD };
using enum TdtutcOPCAO;
enum class TdtMEStoSTRING { dtSUBTRAI_MES, dtSOMA_MES, dtQUAL_MES, dtMEStoMESporEXTENSO };
using enum TdtMEStoSTRING;
enum class TdtMESCONVERTE {
    dtINV_AAMM4_AAAAbMM7,
    dtINV_AbM5ou7toMMbAAAA7,
    dtINV_MMbAA5_MMbAAAA7,
    dtINV_MMbAAAA7toMMbAA5,
    dtMMbAAAA7toMMAAAA6,
    dtINV_MbA5ou7toAAAAbMM7,
    dtINV_MMbAAAA7toAAAAbMM7,
    dtINV_MbA5ou7toAAAAhMM7
};
using enum TdtMESCONVERTE;

// Checks leave their reason in KMENS_GERAL, and show it when they are asked to.
namespace TznDATAS {

// Results of the last CONSISTE_INTERVALO_DIAS, CONSISTE_INTERVALO_DATAS and UTC_TRADUCAOdeDATAeHORA.
inline QString vtDIAPERINI2, vtDIAPERFIN2;
inline QString vtMM_AAAAINI7, vtMM_AAAAFIN7;
inline QString vtHORA_UTC8;

// Months
QString MES_TO_STRING(TdtMEStoSTRING function, const QString& month, int param = 0);
QString MES_CONVERTE(TdtMESCONVERTE function, const QString& month);
TcompFUNCAO COMPARACAO_DOIS_MESES(const QString& first, const QString& second);
// How many months (interval 0), quarters (1), half-years (2) or years (3) the period touches.
int DIFERENCA_MESES(const QString& initialMonth, const QString& finalMonthOrDate, int interval);

// Times
QString DIFERENCAentreHORAS(const QString& initial, const QString& final, TordORDENA order);
QString HORA_TO_STRING(TdtHORAtoSTRING function, const QString& time = {});

// Dates
QString DATA_TO_STRING(TdtDATAtoSTRING function, const QDate& date);
TdtDATAtoCONDICAO DATA_TO_CONDICAO(TdtDATAtoCONDICAO function, const QDate& date);
QDate DATA_TO_DATA(TdtDATAtoDATA function, const QDate& date, int param = 0);
QDate CONDICAO_TO_DATA(TdtCONDICAOtoDATA function);
QDate STRING_TO_DATA(TdtSTRINGtoDATA function, const QString& text);
int STRING_TO_INT(TdtSTRINTtoINT function, const QString& text);
bool DAT_VALIDA_DATA(const QDate& date, QDate& corrected);
bool DAT_ISDATAVALIDA(const QDate& date);
QString TRDIAdaSEMANA(int weekday);  // 1 is Sunday
QString DATAtoDIAdaSEMANA(const QDate& date, TsdaGERAL output);

// Periods
void PREPARA_LIMITESdeDATAS(TdtLIMITES option, const QString& month, QDate& initial, QDate& final);
// From the first day of the initial month, or from `earliest` when that is later, to the end of the final
// month.
void PREPARA_LIMITESdeDATAS(const QDate& earliest, const QString& initialMonth, const QString& finalMonth,
                            QDate& initial, QDate& final);

// Checks
bool STRING_TO_BOOLEAN(TdtSTRINGtoBOOLEAN function, const QString& text, TtpinfOBRIG mandatory);
bool CONSISTE_MES_GERAL(const QString& month, const QString& firstPossible, const QString& lastPossible,
                        TtpinfOBRIG mandatory, TmsgOPCAO message);
bool CONSISTE_INTERVALO_MESES(const QString& initialMonth, const QString& finalMonth,
                              const QString& firstPossible, const QString& lastPossible,
                              TtpinfOBRIG mandatory, TmsgOPCAO message);
// A period without a final date ends on its initial one: `final` is filled in.
bool CONSISTE_INTERVALO_DATAS(const QDate& initial, QDate& final, TtpinfOBRIG mandatory);
bool CONSISTE_INTERVALO_DIAS(const QString& initialDay, const QString& finalDay, TtpinfOBRIG mandatory);

// Working days: neither weekend nor national or bank holiday.
bool VERIFICA_SEehDIA_UTIL(const QDate& date);
// From the initial date up to the day before the final one.
int APURACAO_DIAS_UTEIS(const QDate& initial, const QDate& final);
// The date itself when it is a working day, else the nearest one on that side.
QDate VALIDA_APURA_DIA_UTIL(TdtUTIL_VERIFICA side, const QDate& date);

// Date and time of electronic documents: "2015-03-05T14:07:09-03:00". `time` may be "comhoranula" (midnight)
// or "comhoraatual" (now).
QString UTC_GERACAOdeDATAeHORA(const QDate& date, const QString& time, TdtutcOPCAO zone);
// Leaves the time in vtHORA_UTC8.
QDate UTC_TRADUCAOdeDATAeHORA(const QString& text);

}  // namespace TznDATAS

// Of a month "mm/yyyy", by which months are compared and counted; a text that is none
// gives no date, which comes before all others.
inline QDate firstDayOf(const QString& month) {
    return TznDATAS::STRING_TO_DATA(dtPRIMEIRA_DATAdoMES, month);
}
// That day of the date's month, or its last one when the month is shorter.
inline QDate dayInMonth(const QDate& date, int day) {
    return QDate(date.year(), date.month(), qMin(day, date.daysInMonth()));
}
inline QDate lastDayOfMonth(const QDate& date) {
    return dayInMonth(date, 31);
}
