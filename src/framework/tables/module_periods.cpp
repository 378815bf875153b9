#include "framework/tables/module_periods.h"

#include "framework/codes/dates.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/file_names.h"
#include "framework/tables/opening.h"

using namespace TznDATAS;

static TperMODULOS& periods() {
    TperMODULOS& known = KPERIODOSdosMODULOS;
    if (known.company != znGERAL.KDIR_EMPRESAATUAL) known = {};
    known.company = znGERAL.KDIR_EMPRESAATUAL;
    return known;
}

void ESTOQUE_PREPARA_PERIODOemPROCESSAMENTO() {
    REGISTRA("ESTOQUE_PREPARA_PERIODOemPROCESSAMENTO");
    Table& record = DMESTOQUE.TBESTOQins;
    const OpenTables opened(record);
    if (!opened) return;
    TperMODULOS& stock = periods();
    stock.stockMonth = record.text("MESLACTOE");
    stock.stockClosingMonth = record.text("MESFECEXEE");
    stock.stockFirstMonth = record.text("PRIMESATUE");
    stock.stockLastMonth = record.text("ULTMESATUE");
    stock.stockEntryLimit = record.rawText("FLAG_EST").mid(4, 2).toInt();
    stock.stockFirstDay = firstDayOf(stock.stockFirstMonth);
    stock.stockLastDay = stock.stockFirstDay.addYears(1).addDays(-1);
    znGERAL.KCODMOEPAD = record.text("CODMOEPAD");
    znGERAL.KCODMOEMAT = record.text("CODMOEMAT");
}

void LIVROS_PREPARA_PERIODOemPROCESSAMENTO() {
    REGISTRA("LIVROS_PREPARA_PERIODOemPROCESSAMENTO");
    Table& record = DMLIVROS.TBLIVROINS;
    const OpenTables opened(record);
    if (!opened) return;
    TperMODULOS& books = periods();
    books.booksMonth = record.text("MESLACTOL");
    books.booksFirstDay = firstDayOf(books.booksMonth);
    books.booksLastDay = STRING_TO_DATA(dtULTIMA_DATAdoMES, books.booksMonth);
    if (books.booksFirstDay.isNull()) return;
    Table& documents = DMLIVROS.TBLIVRODOC;
    PREPENDENTRADA(documents,
                   ARQUIVO_TRATAMENTOdoNOME(documents.path(), dirINCLUE_MES, books.booksFirstDay.month()));
}

void CONTABIL_PREPARA_PERIODOemPROCESSAMENTO() {
    REGISTRA("CONTABIL_PREPARA_PERIODOemPROCESSAMENTO");
    Table& record = DMCTGERAL.TBCONTBINS;
    const OpenTables opened(record);
    if (!opened) return;
    TperMODULOS& accounting = periods();
    accounting.accountingMonth = record.text("MESLACTOC");
    accounting.accountingFirstMonth = record.text("PRIMESATUC");
    accounting.accountingLastMonth = record.text("ULTMESATUC");
}

template <class Value>
static Value known(Value TperMODULOS::*period, void (*load)()) {
    if (periods().*period == Value()) load();
    return periods().*period;
}

QString prEST_MESemLANCAMENTO() {
    return known(&TperMODULOS::stockMonth, ESTOQUE_PREPARA_PERIODOemPROCESSAMENTO);
}
QString prEST_MESdeENCERRAMENTOdoEXERCICIO() {
    return known(&TperMODULOS::stockClosingMonth, ESTOQUE_PREPARA_PERIODOemPROCESSAMENTO);
}
QString prEST_PRIMEIROmesATUALIZADO() {
    return known(&TperMODULOS::stockFirstMonth, ESTOQUE_PREPARA_PERIODOemPROCESSAMENTO);
}
QString prEST_ULTIMOmesATUALIZADO() {
    return known(&TperMODULOS::stockLastMonth, ESTOQUE_PREPARA_PERIODOemPROCESSAMENTO);
}
QDate prEST_DIAINICIALdoEXERCICIO() {
    return known(&TperMODULOS::stockFirstDay, ESTOQUE_PREPARA_PERIODOemPROCESSAMENTO);
}
QDate prEST_DIAFINALdoEXERCICIO() {
    return known(&TperMODULOS::stockLastDay, ESTOQUE_PREPARA_PERIODOemPROCESSAMENTO);
}
bool isAfterStockYear(const QDate& day) {
    const QDate last = prEST_DIAFINALdoEXERCICIO();
    return last.isValid() && last < day;
}
QList<std::pair<QString, QVariant>> firstStockYear(const QDate& day) {
    const QDate first = day.addMonths(-2);
    return {{"MESLACTOE", day.toString("MM/yyyy")},
            {"PRIMESATUE", first.toString("MM/yyyy")},
            {"ULTMESATUE", day.toString("MM/yyyy")},
            {"MESFECEXEE", first.addMonths(-1).toString("MM")}};
}
int prEST_PERLIMENT() {
    return known(&TperMODULOS::stockEntryLimit, ESTOQUE_PREPARA_PERIODOemPROCESSAMENTO);
}
QString prLIV_MESemLANCAMENTO() {
    return known(&TperMODULOS::booksMonth, LIVROS_PREPARA_PERIODOemPROCESSAMENTO);
}
QDate prLIV_DATA_INICIALdoPERIODO() {
    return known(&TperMODULOS::booksFirstDay, LIVROS_PREPARA_PERIODOemPROCESSAMENTO);
}
QDate prLIV_DATA_FINALdoPERIODO() {
    return known(&TperMODULOS::booksLastDay, LIVROS_PREPARA_PERIODOemPROCESSAMENTO);
}
QString prCTB_MESemLANCAMENTO() {
    return known(&TperMODULOS::accountingMonth, CONTABIL_PREPARA_PERIODOemPROCESSAMENTO);
}
QString prCTB_PRIMEIROmesATUALIZADO() {
    return known(&TperMODULOS::accountingFirstMonth, CONTABIL_PREPARA_PERIODOemPROCESSAMENTO);
}
QString prCTB_ULTIMOmesATUALIZADO() {
    return known(&TperMODULOS::accountingLastMonth, CONTABIL_PREPARA_PERIODOemPROCESSAMENTO);
}
