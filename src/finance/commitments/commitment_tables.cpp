#include "finance/commitments/commitment_tables.h"

#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/table_groups.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "framework/ui/month_checks.h"

const Register CONTACOM{
    .table = DMCONTAS.TBCONTACOM,
    .nameColumn = "HISTCOM",
    .notInformed = "CÓDIGO DO CLIENTE/FORNECEDOR NÃO FOI INFORMADO.",
    .notFound = "COMPROMISSO INEXISTENTE NO CADASTRO DE COMPROMISSOS: %1",
    .alreadyExists = "COMPROMISSO JÁ EXISTENTE NO CADASTRO DE COMPROMISSOS: %1",
};
const Register CONTAHCO{
    .table = DMCONTAS.TBCONTAHCO,
    .nameColumn = "HISTCOM",
    .alreadyExists = "COMPROMISSO JÁ EXISTENTE NO CADASTRO HISTÓRICO DE COMPROMISSOS: %1",
};
const Register CONTASUS{
    .table = DMCONTAS.TBCONTASUS,
    .nameColumn = "HISTCOM",
    .alreadyExists = "COMPROMISSO JÁ EXISTENTE NO CADASTRO DE COMPROMISSOS SUSPENSOS: %1",
};

bool CONTACOM_DBSEEK(const QString& party, const QString& reference, TmsgOPCAO option,
                     TtpinfOBRIG mandatory) {
    if (TznOBRVCL::ISSTREMPTY(party)) return CONTACOM.DBSEEK({}, option, mandatory);
    return CONTACOM.seek({party, reference}) ||
           MENS_DBSEEK(CONTACOM.notFound.arg(party + "/" + reference), option);
}

bool isOfThisCompany(const Cursor& commitment) {
    const QString company = commitment.text("CODEMPCOM"), &own = znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO;
    return company.isEmpty() || own.isEmpty() || company == own;
}

bool isListedHere(const Cursor& commitment) {
    return znGERAL.KISCONSOLIDADORA || isOfThisCompany(commitment);
}

Tables GRAVACAO_COMPROMISSOS_ARQUIVOS() {
    return COMPROMISSOS_ARQUIVOS() +
           Tables{&DMCONTAS.TBCONTACCC, &DMCONTAS.TBCONTACLI,   &DMCONTAS.TBCONTAFOR,  &DMCONTAS.TBCONTATCO,
                  &DMCONTAS.TBCONTAINS, &DMARQUIVOS.TBEMPREINS, &DMARQUIVOS.TBZUNOPINS};
}

QString VALIDA_DATA_LIMITEdePROCESSAMENTO(const QDate& expected, const QDate& due, const QDate& settled) {
    REGISTRA("VALIDA_DATA_LIMITEdePROCESSAMENTO");
    PREP_DATAdoBLOQeLIBdoMES();  // another module may have closed the period since the last time
    const auto objection = [](const QDate& day, const char* subject, const char* label) {
        if (day.isNull() || day > znGERAL.XDATFECDES) return QString();
        return QString(
                   "PERÍODO BLOQUEADO PARA PROCESSAMENTO.\r\n%1 ESTÁ NO PERÍODO JÁ BLOQUEADO INFORMADO PARA O SISTEMA.\r\n%2: %3")
            .arg(subject, label, TznOBRVCL::DTOC(day));
    };
    if (!settled.isNull()) return objection(settled, "DATA DA BAIXA INFORMADA", "Data da Baixa");
    const QString dueDate = objection(due, "DATA DO VENCIMENTO", "Data do vencimento");
    if (!dueDate.isEmpty()) return dueDate;
    return objection(expected, "DATA PREVISTA DE LIQUIDAÇÃO", "Data prevista de liquidação");
}
