#include "fiscal_books/accounts.h"

#include <QLineEdit>

#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "framework/ui/messages.h"

static Table& accounts = DMCTGERAL.TBCONTBPLA;

const Register CONTBPLA{
    .table = accounts,
    .nameColumn = "NOMEPLA",
    .notInformed = "CONTA CONTÁBIL NÃO FOI INFORMADA.",
    .notFound = "CONTA CONTÁBIL INFORMADA INEXISTENTE NO CADASTRO DO PLANO DE CONTAS: %1",
    .alreadyExists = {},
    .columns = {{"Conta", "CODIGOPLA", 150}, {"Reduzido", "CODREDUZ", 80}, {"Nome da Conta", "NOMEPLA", 350}},
};

const Register CONTBCEN{
    .table = DMCTGERAL.TBCONTBCEN,
    .nameColumn = "NOMECEN",
    .notInformed = "CENTRO DE CUSTO NÃO FOI INFORMADO.",
    .notFound = "CENTRO DE CUSTO INFORMADO INEXISTENTE NA TABELA DE CENTRO DE CUSTO: %1",
    .alreadyExists = {},
    .columns = {{"Centro", "CODCEN", 80}, {"Nome", "NOMECEN", 350}},
};

bool CONTABILIDADEehLOCAL() {
    return znGERAL.STR_I_CONTABIL == defintCOM_INTEGRACAO_LOCAL;
}

// Without the marks of its mask, which stand between its letters.
static bool isWildcard(const QString& account) {
    const QString word = QString(account).remove('.').remove(' ');
    static const QStringList words{"CLIE", "FORN", "DESP", "RECE", "BANC"};
    return words.contains(word.left(4)) || word.startsWith("DRE");
}

static bool seekReduced(const QString& typed) {
    const int code = EXTRAE_NUMEROS(typed).toInt();
    const auto reduced = accounts.newCursor();
    reduced->setTag("CONTBPLA2");
    return code > 0 && code < 100000 && reduced->seek(code) && accounts.goTo(reduced->recordNumber());
}

bool CONTBPLA_NALINHA(QLineEdit& account) {
    const QString typed = account.text();
    REGISTRA("CONTBPLA_NALINHA: " + typed);
    if (!CONTABILIDADEehLOCAL() || TznOBRVCL::ISSTREMPTY(typed) || isWildcard(typed)) return true;
    const bool isThere = CONTBPLA.seek({typed});
    if (isThere && accounts.text("TIPOPLA") != "S") return true;
    if (!seekReduced(typed))
        return APRESENTA_KMENS(isThere ? QString("NÃO PODE SER INFORMADA UMA CONTA SINTÉTICA.")
                                       : "CONTA INFORMADA INEXISTENTE NO PLANO DE CONTAS: " +
                                             typed.trimmed() + "\r\n( INTEIRO / REDUZIDO )");
    if (accounts.text("TIPOPLA") == "S")
        return APRESENTA_KMENS("NÃO PODE SER INFORMADA UMA CONTA SINTÉTICA.");
    account.setText(accounts.text("CODIGOPLA"));
    return true;
}

QString CONTBPLA_PESQNOME(const QString& account) {
    if (!CONTABILIDADEehLOCAL()) return account;
    if (TznOBRVCL::ISSTREMPTY(account)) return "<== Não informada";
    if (isWildcard(account)) return account.trimmed() + " - Conta Curinga";
    return CONTBPLA.PESQNOME(account);
}
