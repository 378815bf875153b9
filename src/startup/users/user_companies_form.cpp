#include "startup/users/user_companies_form.h"

#include "company/users_table.h"
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/ui/messages.h"
#include "platform/ui/form.h"
#include "platform/ui/table_grid.h"

static constexpr int KFUNCAO_AUTORIZACAO = 141;
static const QString allCompanies = "Todas";

static Table& allowed() {
    return DMARQUIVOS.TBZUNOUEMP;
}

static QStringList valuesOf(const Table& table, const char* column) {
    QStringList values;
    const auto record = table.newCursor();
    for (bool found = record->first(); found; found = record->next()) values << record->text(column);
    return values;
}

// The current row, from authorised to refused or back. False: another station has it.
static bool toggleRow() {
    if (!LOCK_REG(allowed())) return false;
    allowed().set("LIBERAUEM", allowed().text("LIBERAUEM") == "S" ? "N" : "S");
    allowed().set("DATAALT", znGERAL.DATADIA);
    allowed().set("QUEMALT", znGERAL.CODIGOUSU);
    allowed().post();
    return true;
}

static bool refuse(const QString& user, const QString& company) {
    if (allowed().seek(user.toUpper(), company)) return allowed().text("LIBERAUEM") != "S" || toggleRow();
    if (!APPEND_REG(allowed())) return false;
    allowed().set("CODUSUUEM", user.toUpper());
    allowed().set("EMPNOMEUEM", company);
    allowed().set("LIBERAUEM", "N");
    allowed().set("QUEMINC", znGERAL.CODIGOUSU);
    allowed().set("DATAINC", znGERAL.DATADIA);
    allowed().post();
    return true;
}

// Without a row the company is open to him already.
static bool authorise(const QString& user, const QString& company) {
    return !allowed().seek(user.toUpper(), company) || allowed().text("LIBERAUEM") != "N" || toggleRow();
}

namespace {

class TFRMZUNOUEMPMANUT : public Form {
  public:
    TFRMZUNOUEMPMANUT();

  private:
    QString reasonAgainst(bool authorises) const;
    void change(bool authorises);
    bool isOwnCompany(const QString& company) const {
        return CMBCODUSUUEM.currentText().trimmed().toUpper() == znGERAL.CODIGOUSU &&
               company == znGERAL.KNOMEdaEMPRESAemUSO;
    }

    const QStringList m_companies = valuesOf(DMARQUIVOS.TBZUNOEMPR, "EMPNOME");
    CONTROL(ChoiceBox, CMBCODUSUUEM, valuesOf(DMARQUIVOS.TBZUNOPUSU, "CODUSU"));
    CONTROL(ChoiceBox, CMBEMPNOMEUEM, QStringList(allCompanies) + m_companies);
    CONTROL(TableGrid, DBGZUNOUEMP, 12);
    CONTROL(Button, BTNAUTORIZA, "&Autoriza", "dialog-ok");
    CONTROL(Button, BTNNAOAUTORIZA, "&Não autoriza", "dialog-cancel");
};

TFRMZUNOUEMPMANUT::TFRMZUNOUEMPMANUT() : Form(Close) {
    setWindowTitle("Autorização de Usuários por Empresa");
    body().row("Usuário", CMBCODUSUUEM, "Nome da Empresa", CMBEMPNOMEUEM);
    const auto showSituation = [](GridCell& cell) {
        const bool refused = allowed().text("LIBERAUEM") == "N";
        cell.text = refused ? "Não autorizado" : "Autorizado";
        cell.color = refused ? colors::Red : colors::Green;
    };
    DBGZUNOUEMP.setColumns({{"Situação", "", 130, showSituation},
                            {"Usuário", "CODUSUUEM", 130},
                            {"Empresa", "EMPNOMEUEM", 250}});
    DBGZUNOUEMP.setTable(&allowed());
    body().add(DBGZUNOUEMP);
    BTNAUTORIZA.setToolTip(" Autorização de um usuário para utilizar uma ou todas as empresas ");
    BTNNAOAUTORIZA.setToolTip(" Não Autorização de um usuário para utilizar uma ou todas as empresas ");
    actions(BTNAUTORIZA, BTNNAOAUTORIZA);
    connect(&BTNAUTORIZA, &QPushButton::clicked, this, [this] { change(true); });
    connect(&BTNNAOAUTORIZA, &QPushButton::clicked, this, [this] { change(false); });
    connect(&DBGZUNOUEMP, &TableGrid::chosen, this, [this] {
        if (!allowed().atEnd()) (void)toggleRow();
        CMBCODUSUUEM.setFocus();
    });
}

QString TFRMZUNOUEMPMANUT::reasonAgainst(bool authorises) const {
    const QString user = CMBCODUSUUEM.currentText(), company = CMBEMPNOMEUEM.currentText();
    if (user.trimmed().isEmpty()) return "CÓDIGO DO USUARIO NÃO FOI INFORMADO.";
    if (!ZUNOPUSU_DBSEEK(user))
        return "CÓDIGO DO USUÁRIO INFORMADO INEXISTENTE NO CADASTRO DE USUÁRIOS: " + user;
    if (company != allCompanies && !DMARQUIVOS.TBZUNOEMPR.seek(company))
        return "EMPRESA INFORMADA INEXISTENTE NO CADASTRO DE EMPRESAS: " + company;
    if (!authorises && isOwnCompany(company))
        return "USUARIO NÃO PODE BLOQUEAR O ACESSO DELE PRÓPRIO NA EMPRESA EM USO.";
    return {};
}

void TFRMZUNOUEMPMANUT::change(bool authorises) {
    REGISTRA("ZNUEMP_MANUT_KMENS");
    const QString user = CMBCODUSUUEM.currentText(), chosen = CMBEMPNOMEUEM.currentText();
    if (APRESENTA_KMENS(reasonAgainst(authorises))) {
        QStringList companies(chosen);
        if (chosen == allCompanies) companies = authorises ? valuesOf(allowed(), "EMPNOMEUEM") : m_companies;
        for (const QString& company : companies) {
            if (!authorises && isOwnCompany(company)) continue;
            if (!(authorises ? authorise(user, company) : refuse(user, company))) break;
        }
        if (chosen == allCompanies && !allowed().seek(user.toUpper())) allowed().first();
    }
    CMBCODUSUUEM.setFocus();
}

}  // namespace

void ZUNOUEMP_MANUT() {
    REGISTRA("=1=>ZUNOUEMP_MANUT");
    if (!USUACESSO(KFUNCAO_AUTORIZACAO)) return;
    const OpenTables companies(DMARQUIVOS.TBZUNOEMPR);
    const OpenTables users(DMARQUIVOS.TBZUNOPUSU);
    const OpenTables opened(allowed());
    if (companies && users && opened) TFRMZUNOUEMPMANUT().exec();
}
