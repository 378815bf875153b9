// The periods that the suite's other modules are working on, from their installation tables.
#pragma once

#include <QDate>
#include <QVariant>

// Read on first use and kept for the company in use; the loaders read anew. Months are "mm/yyyy".
QString prEST_MESemLANCAMENTO();
QString prEST_MESdeENCERRAMENTOdoEXERCICIO();  // "mm"
QString prEST_PRIMEIROmesATUALIZADO();
QString prEST_ULTIMOmesATUALIZADO();
QDate prEST_DIAINICIALdoEXERCICIO();
QDate prEST_DIAFINALdoEXERCICIO();
int prEST_PERLIMENT();
// Whether the stock's fiscal year had ended by that day, and was not closed yet: the balances are those of its end,
// and decide nothing.
bool isAfterStockYear(const QDate& day);
// Columns of the installation table for a stock that begins on that day. Its year began two months earlier: last
// month's purchases are still typed, and the first balances last for most of a year.
QList<std::pair<QString, QVariant>> firstStockYear(const QDate& day);
QString prLIV_MESemLANCAMENTO();
QDate prLIV_DATA_INICIALdoPERIODO();
QDate prLIV_DATA_FINALdoPERIODO();
QString prCTB_MESemLANCAMENTO();
QString prCTB_PRIMEIROmesATUALIZADO();
QString prCTB_ULTIMOmesATUALIZADO();

// Also takes over the stock module's currencies.
void ESTOQUE_PREPARA_PERIODOemPROCESSAMENTO();
// Also points DMLIVROS.TBLIVRODOC at the file of the month.
void LIVROS_PREPARA_PERIODOemPROCESSAMENTO();
void CONTABIL_PREPARA_PERIODOemPROCESSAMENTO();

struct TperMODULOS {
    QString company;  // whose periods these are, by its folder
    QString stockMonth, stockClosingMonth, stockFirstMonth, stockLastMonth;
    QDate stockFirstDay, stockLastDay;
    int stockEntryLimit = 0;
    QString booksMonth;
    QDate booksFirstDay, booksLastDay;
    QString accountingMonth, accountingFirstMonth, accountingLastMonth;
};
inline TperMODULOS KPERIODOSdosMODULOS;
