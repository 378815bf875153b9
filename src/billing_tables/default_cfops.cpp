#include "billing_tables/default_cfops.h"

#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "products/fiscal/cfop.h"

QString LEITURA_CFOPdaINSTALACAO(TflgCODFISINS which) {
    return ABREFLAG(which);
}

bool ATUALIZA_CFOP_ARQUIVO(TflgCODFISINS which, const QString& cfop) {
    return GRAVAFLAG(which, cfop);
}

static bool isInState(const Cursor& customer) {
    return customer.text("ESTADOCLI") == DMARQUIVOS.TBEMPREINS.text("ESTADOINS");
}

// Companies of several states may have a customer in common, and customers move: what is sold to another state, or
// abroad, has the code of there. Empty when the register lacks that.
static QString codeForPlace(const QString& cfop, const Cursor& customer) {
    static const QMap<QString, QString> otherwiseNumbered = {
        {"5.405", "6.404"}, {"6.404", "5.405"}, {"6.107", "5.101"}, {"6.108", "5.102"}};
    const bool isAbroad = customer.text("ESTADOCLI") == "EX", isElsewhere = !isAbroad && !isInState(customer);
    const QString wrong = isElsewhere ? "15" : "26", right = isAbroad ? "37" : isElsewhere ? "26" : "15";
    const qsizetype place = wrong.indexOf(cfop.left(1));
    if (place < 0) return cfop;
    const QString namesake = right[place] + cfop.mid(1, 4);
    QStringList codes{(isAbroad ? namesake : otherwiseNumbered.value(cfop.left(5), namesake)) + cfop.mid(5)};
    // Consumers and goods under substitution have no codes of their own there.
    if (isAbroad) codes << (IDENTIFICAseCFOPdeINDUSTRIALIZACAO(cfop) ? "7.101" : "7.102");
    const OpenTables opened(DMLIVROS.TBLIVROFIS);
    const auto known = cursorByKey(DMLIVROS.TBLIVROFIS);
    for (const QString& code : codes)
        if (opened && known->seek(code)) return code;
    return {};
}

QString ownCfopOf(const Cursor& customer) {
    const QString own = customer.text("CODFISCLI").trimmed();
    return own.isEmpty() || customer.text("ESTADOCLI").isEmpty() ? own : codeForPlace(own, customer);
}

QString IDENTIFICACAOdoCFOPdoCLIENTE(const QString& otherwise) {
    const Table& customer = DMCONTAS.TBCONTACLI;
    if (const QString own = ownCfopOf(customer); !own.isEmpty()) return own;
    const QString usual = LEITURA_CFOPdaINSTALACAO(isInState(customer) ? KCODFISPEDD : KCODFISPEDF);
    return TznOBRVCL::ISSTREMPTY(usual) ? otherwise : codeForPlace(usual, customer);
}
