#include "fiscal_books/accounting/typing/months.h"

#include "fiscal_books/accounting/entries/month_files.h"
#include "framework/codes/dates.h"
#include "framework/state/trace.h"
#include "framework/state/usage_log.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/module_periods.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/ui/month_checks.h"
#include "framework/ui/progress.h"

static Table& entries = DMCTGERAL.TBCONTBLXX;

static bool writePeriod(const char* column, const QString& month) {
    Table& installation = DMCTGERAL.TBCONTBINS;
    const OpenTables opened(installation);
    if (!opened || !writeColumn(installation, column, month)) return false;
    CONTABIL_PREPARA_PERIODOemPROCESSAMENTO();
    return true;
}

static bool removeOtherYears(const QString& yearAndMonth) {
    const OpenTables histories(DMCTGERAL.TBCONTBH00);
    if (!histories) return false;
    return visitRecords(entries, "Aguarde. Limpando Lançamentos antigos...", [&] {
        const QString key = entries.rawText("CHAVELAN"), date = entries.text("DATALAN");
        if (date.startsWith(yearAndMonth)) return true;
        if (!CONTBLXX_EXCLUSAO(entries)) return false;
        GRAVALOG(eventoEXCLUSAO, "Laçto: " + key.left(4) + "|" + key.right(3) + " de " +
                                     TznOBRVCL::DTOC(TznDATAS::STRING_TO_DATA(dtANOeMESeDIAtoDATA, date)));
        return true;
    });
}

static bool openForTheYear(const QDate& month) {
    const QString yearAndMonth = month.toString("yyMM");
    if (!CONTBLXX_ABRE_ARQUIVO(month.month())) return false;
    if (entries.atEnd() || entries.text("DATALAN").startsWith(yearAndMonth)) return true;
    if (!CONTBLXX_ABRE_ARQUIVO(month.month(), OpenMode::Exclusive) || !removeOtherYears(yearAndMonth))
        return false;
    TBDELEMESES[month.month()] = true;
    return CONTBLXX_ABRE_ARQUIVO(month.month());
}

bool CONTBLXX_ABRE_NOVO_MES(const QString& month) {
    REGISTRA("CONTBLXX_ABRE_NOVO_MES: " + month);
    CONTABIL_PREPARA_PERIODOemPROCESSAMENTO();
    const QDate target = firstDayOf(month), first = firstDayOf(prCTB_PRIMEIROmesATUALIZADO()),
                last = firstDayOf(prCTB_ULTIMOmesATUALIZADO());
    if (!target.isValid() || target < first || target > first.addMonths(11)) return false;
    if (last >= target) return openForTheYear(target);
    for (QDate next = qMax(last.addMonths(1), first); next <= target; next = next.addMonths(1))
        if (!openForTheYear(next)) return false;
    // Only now: a month that could not be cleared must be passed again.
    return writePeriod("ULTMESATUC", target.toString("MM/yyyy"));
}

QString ESCOLHE_NOVOmesCONTABIL(const QString& proposed) {
    REGISTRA("=1=>ESCOLHE_NOVOmesCONTABIL: " + proposed);
    const QString chosen =
        SIS_NOVOMES(prCTB_PRIMEIROmesATUALIZADO(), proposed.isEmpty() ? prCTB_MESemLANCAMENTO() : proposed);
    return !chosen.isEmpty() && writePeriod("MESLACTOC", chosen) ? chosen : QString();
}
