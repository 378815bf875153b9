#include "finance/registers/bank_accounts.h"

#include "finance/registers/ledger_account_form.h"
#include "finance/registers/uses.h"
#include "framework/codes/bank_codes.h"

namespace {

struct TmanCONTABAN : RegisterRecord {
    TmanCONTABAN() : RegisterRecord(CONTABAN) {}
    QString& campBANCO = text("BANCO", {.valid = [](const QString& code) {
                                  return TznADM::CONSISTE_CODIGOdoBANCO(code, tpinfOBRIGATORIO);
                              }});
    QString& campNOMEBAN = text("NOMEBAN", {.mandatory = "NOME DO BANCO NÃO FOI INFORMADO."});
};

struct TFRMCONTABANINCALT : RegisterForm {
    TFRMCONTABANINCALT(TmanCONTABAN& bank, TfmINCALT mode) : RegisterForm(bank, mode) {
        body().row("Código do Banco", field(bank.campBANCO));
        body().row("Nome do Banco", field(bank.campNOMEBAN));
    }
};

// Balances and the agreements for the bank's files are kept by the receivables module.
struct TmanCONTACCC : RegisterRecord {
    TmanCONTACCC() : RegisterRecord(CONTACCC) {}
    QString& campCODIGOCCC = text("CODIGOCCC");
    QString& campNOMECONCCC = text("NOMECONCCC", {.mandatory = "NOME DA CONTA CORRENTE NÃO FOI INFORMADO."});
    QString& campBANCOCCC = code("BANCOCCC", CONTABAN, tpinfOBRIGATORIO);
    QString& campAGENCIACCC = text("AGENCIACCC");
    QString& campSITUATICCC = text("SITUATICCC", {.whenNew = "A"});
    QString& campCONTCTBCCC = text("CONTCTBCCC");
    double& campLIMCRECCC = number("LIMCRECCC");
};

struct TFRMCONTACCCINCALT : LedgerAccountForm {
    TFRMCONTACCCINCALT(TmanCONTACCC& account, TfmINCALT mode) : LedgerAccountForm(account, mode) {
        Panel page = body();
        page.row("Conta Corrente", field(account.campCODIGOCCC));
        page.row("Nome da conta", field(account.campNOMECONCCC));
        page.row("Banco", field(account.campBANCOCCC), nameOf(account.campBANCOCCC));
        page.row("Agência", field(account.campAGENCIACCC));
        page.row("Limite de Crédito", field(account.campLIMCRECCC));
        addLedgerAccount(page, account.campCONTCTBCCC);
        page.row("Situação", choice(account.campSITUATICCC, {}, {{"A", "Ativa"}, {"N", "Inativa"}}));
    }
};

}  // namespace

const Register CONTABAN{
    .table = DMCONTAS.TBCONTABAN,
    .nameColumn = "NOMEBAN",
    .notInformed = "CÓDIGO DO BANCO NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DO BANCO INEXISTENTE NO CADASTRO DE BANCOS: %1",
    .alreadyExists = "INCLUSÃO DE BANCO JÁ EXISTENTE NO CADASTRO DE BANCOS.",
    .right = 6,
    .form = openRegisterForm<TmanCONTABAN, TFRMCONTABANINCALT>,
    .columns = {{"Banco", "BANCO", 70}, {"Nome do Banco", "NOMEBAN", 350}},
    .criteria = {{"Código do Banco", "BANCO"}, {"Nome do Banco", "NOMEBAN"}},
    .usedBy = {useIn(DMCONTAS.TBCONTACCC, "BANCOCCC"), useIn(DMCONTAS.TBCONTAAGE, "BANCO"),
               useIn(DMCONTAS.TBCONTACLI, "BANRECCLI"), useIn(DMCONTAS.TBCONTAFOR, "BANPAGFOR")},
    .showsFirstUseOnly = true,
    .deletionLog = "Banco: {BANCO}",
};

const Register CONTACCC{
    .table = DMCONTAS.TBCONTACCC,
    .nameColumn = "NOMECONCCC",
    .notInformed = "CÓDIGO DA CONTA CORRENTE NÃO FOI INFORMADO.",
    .notFound = "CONTA CORRENTE INEXISTENTE NO CADASTRO DE CONTAS CORRENTES: %1",
    .alreadyExists = "INCLUSÃO DE CONTA JÁ EXISTENTE NO CADASTRO DE CONTAS CORRENTES.",
    .right = 12,
    .form = openRegisterForm<TmanCONTACCC, TFRMCONTACCCINCALT>,
    .columns = {{"Conta", "CODIGOCCC", 125},
                {"Banco", "BANCOCCC", 55},
                {"Situação", "SITUATICCC", 85,
                 [](GridCell& cell) { cell.text = cell.text == u"N" ? "Inativa" : "Ativa"; }},
                {"Nome da conta", "NOMECONCCC", 350}},
    .criteria = {{"Conta Corrente", "CODIGOCCC"},
                 {"Código do Banco", "BANCOCCC"},
                 {"Nome da conta", "NOMECONCCC"},
                 {"Situação [A)tiva/N)ão ativa]", "SITUATICCC"}},
    .usedBy = usesInCommitmentsAnd(
        "CODCCCCOM", {useIn(DMCONTAS.TBCONTACLI, "CODCONTACL"), useIn(DMFATURA.TBFATURPED, "CODCCCPED"),
                      useIn(DMCONTAS.TBCONTAINS, "CODCCCINSN")}),
    .showsFirstUseOnly = true,
    .deletionLog = "Conta: {CODIGOCCC}",
};

QString PESQUISA_CODIGOdoBANCO(const QString& account) {
    if (account.trimmed().isEmpty()) return {};
    const Position position(CONTACCC.table);
    return CONTACCC.seek({account}) ? CONTACCC.table.text("BANCOCCC") : QString();
}

bool isClosedAccount(const QString& account) {
    return CONTACCC.seek({account}) && CONTACCC.table.text("SITUATICCC") == "N";
}
