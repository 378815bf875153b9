#include "finance/registers/withholding_codes.h"

#include "finance/registers/uses.h"
#include "framework/registers/register_form.h"

namespace {

// The columns of both tables differ in their last letters only.
struct WithholdingCode : RegisterRecord {
    WithholdingCode(const Register& codes, const QString& suffix)
        : RegisterRecord(codes),
          CODRET(text("CODRET" + suffix)),
          DESCR(text("DESCR" + suffix, {.mandatory = "DESCRIÇÃO DO CÓDIGO NÃO FOI INFORMADA."})),
          ALIRET(number("ALIRET" + suffix)) {}
    QString &CODRET, &DESCR;
    double& ALIRET;

    bool check(TfmINCALT) override { return ALIRET >= 0 || refuse(ALIRET, "ALÍQUOTA MENOR DO QUE ZERO."); }
};

struct TmanLIVRONSS : WithholdingCode {
    TmanLIVRONSS() : WithholdingCode(LIVRONSS, "NSS") {}
};
struct TmanLIVROIRF : WithholdingCode {
    TmanLIVROIRF() : WithholdingCode(LIVROIRF, "IRF") {}
    QString& GERDIRFIRF = text(flg01GERDIRFIRF, {.whenNew = "S"});
};

struct TFRMLIVRONSSINCALT : RegisterForm {
    TFRMLIVRONSSINCALT(WithholdingCode& code, TfmINCALT mode) : RegisterForm(code, mode) {
        body().row("Código", field(code.CODRET));
        body().row("Descrição", field(code.DESCR));
        body().row("Alíquota (%)", field(code.ALIRET));
    }
};
struct TFRMLIVROIRFINCALT : TFRMLIVRONSSINCALT {
    TFRMLIVROIRFINCALT(TmanLIVROIRF& code, TfmINCALT mode) : TFRMLIVRONSSINCALT(code, mode) {
        body().row("", field(code.GERDIRFIRF, "Entra na DIRF", "CHKGERDIRFIRF", "S", "N"));
    }
};

}  // namespace

const Register LIVROIRF{
    .table = DMLIVROS.TBLIVROIRF,
    .nameColumn = "DESCRIRF",
    .notInformed = "CÓDIGO DA RECEITA NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DE RECEITA INFORMADO INEXISTENTE NA TABELA DE CÓDIGOS DA RECEITA FEDERAL: %1",
    .alreadyExists = "INCLUSÃO DE CÓDIGO JÁ EXISTENTE NA TABELA DE CÓDIGOS DA RECEITA FEDERAL.",
    .form = openRegisterForm<TmanLIVROIRF, TFRMLIVROIRFINCALT>,
    .columns = {{"Código", "CODRETIRF", 70}, {"Alíquota", "ALIRETIRF", 80}, {"Descrição", "DESCRIRF", 350}},
    .criteria = {{"Código", "CODRETIRF"}, {"Alíquota", "ALIRETIRF"}, {"Descrição", "DESCRIRF"}},
    .usedBy = usesInCommitmentsAnd("CODRETIRF", {useIn(DMCONTAS.TBCONTAINS, "CODRETIRF")}),
    .showsFirstUseOnly = true,
    .deletionLog = "Receita: {CODRETIRF}",
};

const Register LIVRONSS{
    .table = DMLIVROS.TBLIVRONSS,
    .nameColumn = "DESCRNSS",
    .notInformed = "CÓDIGO DA RETENÇÃO DO INSS NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DE RETENÇÃO INFORMADO INEXISTENTE NA TABELA DE RETENÇÃO DO INSS: %1",
    .alreadyExists = "INCLUSÃO DE CÓDIGO JÁ EXISTENTE NA TABELA DE RETENÇÃO DO INSS.",
    .form = openRegisterForm<TmanLIVRONSS, TFRMLIVRONSSINCALT>,
    .columns = {{"Código", "CODRETNSS", 70}, {"Alíquota", "ALIRETNSS", 80}, {"Descrição", "DESCRNSS", 350}},
    .criteria = {{"Código", "CODRETNSS"}, {"Alíquota", "ALIRETNSS"}, {"Descrição", "DESCRNSS"}},
    .usedBy = usesInCommitmentsAnd("CODRETINS", {useIn(DMCONTAS.TBCONTAINS, "CODRETINS")}),
    .showsFirstUseOnly = true,
    .deletionLog = "INSS: {CODRETNSS}",
};
