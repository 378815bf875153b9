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
    const QString wrong = isAbroad      ? "26"
                          : isElsewhere ? "1537"
                                        : "2637",
                  right = isAbroad      ? "37"
                          : isElsewhere ? "2626"
                                        : "1515";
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

static QString codeFor(const Cursor& customer, const QString& cfop) {
    return cfop.isEmpty() || customer.text("ESTADOCLI").isEmpty() ? cfop : codeForPlace(cfop, customer);
}

QString ownCfopOf(const Cursor& customer) {
    return codeFor(customer, customer.text("CODFISCLI").trimmed());
}

QString IDENTIFICACAOdoCFOPdoCLIENTE(const QString& otherwise) {
    const Table& customer = DMCONTAS.TBCONTACLI;
    if (const QString own = ownCfopOf(customer); !own.isEmpty()) return own;
    const QString usual = LEITURA_CFOPdaINSTALACAO(isInState(customer) ? KCODFISPEDD : KCODFISPEDF);
    return codeFor(customer, TznOBRVCL::ISSTREMPTY(usual) ? otherwise : usual);
}
