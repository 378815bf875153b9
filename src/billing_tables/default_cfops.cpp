#include "billing_tables/default_cfops.h"

#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"

QString LEITURA_CFOPdaINSTALACAO(TflgCODFISINS which) {
    return ABREFLAG(which);
}

bool ATUALIZA_CFOP_ARQUIVO(TflgCODFISINS which, const QString& cfop) {
    return GRAVAFLAG(which, cfop);
}

// Companies of several states may have a customer in common, and customers move: what is sold to another state has the
// code of there. Empty when the register lacks that.
static QString codeForPlace(const QString& cfop, bool isAtHome) {
    static const QMap<QString, QString> otherwiseNumbered = {
        {"5.405", "6.404"}, {"6.404", "5.405"}, {"6.107", "5.101"}, {"6.108", "5.102"}};
    const QString wrong = isAtHome ? "26" : "15", right = isAtHome ? "15" : "26";
    const qsizetype place = wrong.indexOf(cfop.left(1));
    if (place < 0) return cfop;
    const QString code = otherwiseNumbered.value(cfop.left(5), right[place] + cfop.mid(1, 4)) + cfop.mid(5);
    const OpenTables codes(DMLIVROS.TBLIVROFIS);
    return codes && cursorByKey(DMLIVROS.TBLIVROFIS)->seek(code) ? code : QString();
}

static bool isInState(const Cursor& customer) {
    return customer.text("ESTADOCLI") == DMARQUIVOS.TBEMPREINS.text("ESTADOINS");
}

QString ownCfopOf(const Cursor& customer) {
    const QString own = customer.text("CODFISCLI").trimmed(), state = customer.text("ESTADOCLI");
    return own.isEmpty() || state.isEmpty() || state == "EX" ? own : codeForPlace(own, isInState(customer));
}

QString IDENTIFICACAOdoCFOPdoCLIENTE(const QString& otherwise) {
    const Table& customer = DMCONTAS.TBCONTACLI;
    if (const QString own = ownCfopOf(customer); !own.isEmpty()) return own;
    const QString usual = LEITURA_CFOPdaINSTALACAO(isInState(customer) ? KCODFISPEDD : KCODFISPEDF);
    return TznOBRVCL::ISSTREMPTY(usual) ? otherwise : usual;
}
