// What happens when the user leaves an account field.
#include "fiscal_books/accounting/chart/chart.h"
#include "fiscal_books/accounting/registers/cost_centres.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "framework/ui/messages.h"
#include "platform/ui/form.h"

namespace {

Table& accounts = DMCTGERAL.TBCONTBPLA;

class TFRMPLANALINHA : public Form {
  public:
    explicit TFRMPLANALINHA(const QString& proposed) {
        setWindowTitle("Informe o Centro de Custo");
        body().row("Centro de Custo", TXTCODCENDIG);
        TXTCODCENDIG.setText(proposed);
        setMandatory(TXTCODCENDIG);
        CONTBCEN.offerIn(*this, TXTCODCENDIG);
        setEnterButton(BTNOK);
    }
    CONTROL(LineEdit, TXTCODCENDIG, 4);

  private:
    bool confirm() override {
        const QString code = TXTCODCENDIG.text();
        const bool isBlank = TznOBRVCL::ISSTRSPACE(code);
        if (!isBlank && CONTBCEN.seek({code})) return true;
        APRESENTA_KMENS(
            isBlank ? QString("CENTRO DE CUSTO NÃO FOI INFORMADO.\r\nÉ OBRIGATÓRIO PARA ESTA CONTA CONTÁBIL.")
                    : "CENTRO DE CUSTO INEXISTENTE NA TABELA DE CENTRO DE CUSTO: " + code);
        showField(TXTCODCENDIG);
        return false;
    }
};

// Puts the chart on the account that was typed; or tells why there is none.
QString resolve(TypedAccount& side, AccountCodes codes) {
    const QString missing = "CONTA INFORMADA INEXISTENTE NO PLANO DE CONTAS: ";
    const QString synthetic = "NÃO PODE SER INFORMADA UMA CONTA SINTÉTICA.";
    const AccountLayout& layout = znintCONTABIL.TBDEFGRAUSCTB;
    const QString code = layout.cleaned(side.typed);
    const bool isThere = CONTBPLA.seek({code});
    const bool isFull = codes == AccountCodes::OnlyFull;
    side.how = "I";
    if (!isThere || accounts.text("TIPOPLA") == "S") {
        if (isThere && isFull) return synthetic;
        if (!isThere && (isFull || (layout.grades() && layout.gradeOf(code) == layout.grades())))
            return missing + code + "\r\n( NÃO PODE SER INFORMADO O REDUZIDO )";
        side.how = "R";
        const int reduced = CAMPOEDITADOtoINTEIRO(side.typed);
        if (!CONTBPLA_REDSEEK(reduced))
            return isThere ? synthetic : missing + QString::number(reduced) + "\r\n( INTEIRO / REDUZIDO )";
        if (accounts.text("TIPOPLA") == "S") return synthetic;
    }
    side.account = accounts.text("CODIGOPLA");
    side.reduced = accounts.integer("CODREDUZ");
    return {};
}

// For the chart's current account. False: the user has given up.
bool askCostCentre(TypedAccount& side, const QString& proposed) {
    if (ABREFLAG(flg01CTATEMCEN) != "S") return true;
    side.isApportioned = ABREFLAG(flg02CTATEMRAT) == "S";
    if (side.isApportioned) return true;
    const OpenTables opened(CONTBCEN.table);
    TFRMPLANALINHA form(proposed);
    if (!opened || !form.exec()) return false;
    side.costCentre = form.TXTCODCENDIG.text();
    return true;
}

}  // namespace

// The dots of a wildcard are those of the mask in which it was once typed.
void showAccount(MaskedEdit& edit, const QString& account) {
    edit.setText(ITC_VERIFICAseCONTA_CURINGA(account) ? CAMPOEDITADOtoSTRING(account, -1) : account);
}

QString accountIn(const MaskedEdit& edit) {
    return edit.isBlank() ? QString() : LIMPA_CONTA_CONTABIL(edit.text());
}

bool CONTBPLA_NALINHA(QLineEdit& account, QLabel* name, TypedAccount* side, AccountCodes codes) {
    REGISTRA("CONTBPLA_NALINHA: " + account.text());
    if (!CONTABILIDADEehLOCAL()) return true;
    TypedAccount found;
    QString caption = "-";
    if (!TznOBRVCL::ISSTREMPTY(account.text())) found.typed = withoutTrailingBlanks(account.text());
    if (ITC_VERIFICAseCONTA_CURINGA(found.typed)) {
        found.account = found.typed = found.typed.toUpper();
        account.setText(found.account);
        caption = "Conta Curinga";
    } else if (!found.typed.isEmpty()) {
        const OpenTables opened(accounts);
        RELE_ESTRUTURAdoPLANO();  // not every field has a mask that did
        if (!opened || !APRESENTA_KMENS(resolve(found, codes))) return false;
        caption = accounts.text("NOMEPLA");
        if (side && !askCostCentre(found, side->costCentre)) return false;
        account.setText(found.account);
    }
    if (name) name->setText(caption);
    if (side) *side = found;
    return true;
}
