#include "fiscal_books/accounting/chart/period_values.h"

#include "fiscal_books/accounting/chart/balances.h"
#include "fiscal_books/accounting/chart/chart.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"

static Table& accounts = DMCTGERAL.TBCONTBPLA;

static int monthIn(const QString& text) {
    const int month = text.left(2).toInt();
    return month >= 1 && month <= 12 ? month : 1;
}

static QString sideOf(const QString& group, double balance) {
    return CABECALHO_CONTA_CREDORAouDEVEDORA(group, balance).left(1);
}

static void sumMonths(TctbCALCMES& values, int firstOfYear, int first, int last) {
    Table& months = DMCTGERAL.TBCONTBCSC;
    const QString group = accounts.text("GRUPOPLA");
    const auto placeOf = [&](int month) { return (month - firstOfYear + 12) % 12; };
    const bool hasMonths = months.seek(accounts.text("CODIGOPLA"));
    for (int place = 0; hasMonths && place <= placeOf(last); ++place) {
        const int month = (firstOfYear - 1 + place) % 12 + 1;
        const double debits = months.number(MESDEB(month)), credits = months.number(MESCRE(month));
        if (place <= placeOf(first)) values.vtplaSALANTPLA = values.vtplaSALATUPLA;
        values.vtplaSALATUPLA = movedBalance(group, values.vtplaSALATUPLA, debits, credits);
        if (place < placeOf(first)) continue;
        values.vtplaDEBMES = FLOAT_ROUND(values.vtplaDEBMES + debits, 2);
        values.vtplaCREMES = FLOAT_ROUND(values.vtplaCREMES + credits, 2);
    }
}

bool TctbCALCMES::APURACAOdosVALORESdoPERIODO(const QString& firstOfYear, const QString& first,
                                              const QString& last, const QString& account) {
    *this = {};
    if (!TznOBRVCL::ISSTREMPTY(account) && !CONTBPLA.seek({account})) return false;
    vtplaSALANTPLA = vtplaSALATUPLA = accounts.number("SALDOANT");
    if (first == "99") {
        vtplaSALATUPLA = accounts.number("SALDOATU");
        vtplaDEBMES = accounts.number("TOTALDEB");
        vtplaCREMES = accounts.number("TOTALCRE");
    } else {
        sumMonths(*this, monthIn(firstOfYear), monthIn(TznOBRVCL::ISSTREMPTY(first) ? last : first),
                  monthIn(last));
    }
    const QString group = accounts.text("GRUPOPLA");
    vtplaSALMES = movedBalance(group, 0, vtplaDEBMES, vtplaCREMES);
    vtplaINDSALANT = sideOf(group, vtplaSALANTPLA);
    vtplaINDSALATU = sideOf(group, vtplaSALATUPLA);
    vtplaSALANTRED = std::abs(vtplaSALANTPLA);
    vtplaSALATURED = std::abs(vtplaSALATUPLA);
    return vtplaSALANTPLA != 0 || vtplaSALATUPLA != 0 || vtplaDEBMES != 0 || vtplaCREMES != 0;
}

void TctbCALCMES::VALIDA_SE_CONTA_REDUTORA(const char* column) {
    vtplaSALATURED = std::abs(accounts.number(column));
    vtplaINDSALATU = sideOf(accounts.text("GRUPOPLA"), accounts.number(column));
}

void TsubgrpAPURACAO::APURACAOdoSUB_GRUPO() {
    const QString own = ABREFLAG(flg06SUBGRUPLA), grade = accounts.text("GRAUPLA");
    const bool isMarked = !own.isEmpty() && own != "N";
    if (!isMarked && grade > KGRAUPLAANT) return;
    KGRAUPLAANT = grade;
    vtSUBGRUPLA = isMarked ? own : "N";
}
