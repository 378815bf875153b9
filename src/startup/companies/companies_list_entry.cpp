#include "startup/companies/companies_list_entry.h"

#include "framework/state/folders.h"
#include "framework/state/hooks.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/files.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/text_lists.h"
#include "framework/ui/dialogs/option_menu.h"
#include "framework/ui/messages.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"
#include "platform/tables/change_group.h"
#include "platform/ui/form.h"
#include "startup/companies/company_creation.h"
#include "startup/companies/company_settings.h"
#include "startup/companies/consolidation.h"
#include "startup/companies/initialisation.h"
#include "startup/companies/table_owners.h"
#include "startup/installation/module_settings.h"

static Table& companies() {
    return DMARQUIVOS.TBZUNOEMPR;
}

namespace {

class TFRMZUNOEMPRINCALT : public Form {
  public:
    explicit TFRMZUNOEMPRINCALT(TfmINCALT mode);
    NewCompany company() const;  // as it was typed

  protected:
    bool confirm() override;

  private:
    void chooseModel();
    QString reasonAgainst() const;
    QString reasonAgainstConsolidators() const;
    QString reasonAgainstNewFolder() const;
    bool change() const;

    const bool m_isNew;
    QString antNOMEMPCON;
    CONTROL(LineEdit, TXTEMPNOME, 20);
    CONTROL(LineEdit, TXTEMPDIRETOR, 8);
    CONTROL(LineEdit, TXTEMPMODELO, 8);
    CONTROL(LineEdit, TXTEMPDESCR, 50);
    CONTROL(LineEdit, TXTNOMEMPCON, 60);
};

TFRMZUNOEMPRINCALT::TFRMZUNOEMPRINCALT(TfmINCALT mode) : m_isNew(mode == fmINCLUSAO) {
    setWindowTitle("Manutenção do Cadastro de Empresas");
    body().row("Nome da Empresa", TXTEMPNOME);
    body().row("Diretório a ser criado", TXTEMPDIRETOR);
    body().row("Descrição da Empresa", TXTEMPDESCR);
    body().row("Nome da Empresa Consolidadora (Pode ter mais de uma)", TXTNOMEMPCON);
    body().row("Diretório de Modelo", TXTEMPMODELO);
    for (LineEdit* edit : {&TXTEMPNOME, &TXTEMPDIRETOR, &TXTEMPMODELO}) {
        edit->setEnabled(m_isNew);
        setMandatory(*edit, m_isNew);
    }
    if (m_isNew) {
        lookUp(TXTEMPMODELO, [this] { chooseModel(); });
        return;
    }
    TXTEMPNOME.setText(companies().text("EMPNOME"));
    TXTEMPDIRETOR.setText(companies().text("EMPDIRETOR"));
    TXTEMPMODELO.setText(companies().text("EMPMODELO"));
    TXTEMPDESCR.setText(companies().text("EMPDESCR"));
    TXTNOMEMPCON.setText(antNOMEMPCON = companies().text("NOMEMPCON"));
}

void TFRMZUNOEMPRINCALT::chooseModel() {
    TznOPCOES menu;
    menu.CABEC = "Escolha a empresa que servirá de modelo";
    const auto company = companies().newCursor();
    for (bool found = company->first(); found; found = company->next())
        menu.ADD_OPCAO(company->text("EMPNOME") + "|" + company->text("EMPDIRETOR"));
    if (menu.MOSTRA_MENU()) TXTEMPMODELO.setText(menu.vtOPCAOESCOLHIDA);
}

// What is typed is found in the register whatever its case.
static QString typed(const LineEdit& edit) {
    return edit.text().trimmed().toUpper();
}

static QStringList names(const QString& list) {
    QStringList result;
    for (const QString& name : STRINGtoARRAY_COM_DELIMITADOR(list, ','))
        if (!name.trimmed().isEmpty()) result << name.trimmed();
    return result;
}

// The last fault of the list is the one that is told.
QString TFRMZUNOEMPRINCALT::reasonAgainstConsolidators() const {
    const Position position(companies());
    const QString own = typed(TXTEMPNOME);
    QString reason;
    for (const QString& name : names(typed(TXTNOMEMPCON))) {
        if (name == own) {
            reason = "EMPRESA NÃO PODE CONSOLIDAR NELA PRÓPRIA.";
        } else if (!companies().seek(name)) {
            reason = "EMPRESA CONSOLIDADORA INEXISTENTE NO CADASTRO DE EMPRESAS: " + name;
        } else if (const QString next = companies().text("NOMEMPCON"); names(next).contains(own)) {
            reason =
                "EMPRESA INFORMADA COMO CONSOLIDADORA JÁ ESTÁ SENDO CONSOLIDADA NA PRÓPRIA EMPRESA ATUAL.\r\nEmpresa Consolidadora: " +
                name + "\r\nOnde consolida a consolidadora: " + next;
        }
    }
    return reason;
}

QString TFRMZUNOEMPRINCALT::reasonAgainstNewFolder() const {
    const QString name = typed(TXTEMPNOME), folder = typed(TXTEMPDIRETOR), model = typed(TXTEMPMODELO);
    const QString mark = "\\" + DMARQUIVOS.TBARQINS.fileName();  // every company's folder has this file
    if (model.isEmpty()) return "EMPRESA MODELO NÃO FOI INFORMADA.";
    if (model == KMODELO_CRIACAO && companies().count() > 0) {
        return "JÁ EXISTEM EMPRESAS CRIADAS PARA ESTA INSTALAÇÃO.\r\nDEVERÁ SER INFORMADA UMA EMPRESA DE MODELO DAS JÁ EXISTENTES.";
    }
    if (model == folder) {
        return "DIRETÓRIO DA EMPRESA A SER CRIADA IGUAL AO DA EMPRESA MODELO. NÃO PODE TER DUAS EMPRESAS COM O MESMO DIRETÓRIO.";
    }
    if (model != KMODELO_CRIACAO && !files::fileExists(folderOfCompany(model) + mark))
        return "EMPRESA MODELO NÃO LOCALIZADA NO DISCO: " + model;
    // Whatever stands there would be mixed with the company's files.
    if (!files::list(folderOfCompany(folder) + "\\*").isEmpty())
        return "DIRETÓRIO DA EMPRESA A SER CRIADA JÁ EXISTENTE: " + folder;
    const Position position(companies());
    if (companies().seek(name)) return "NOME DA EMPRESA JÁ EXISTENTE NA TABELA: " + name;
    if (companies().locate({"EMPDIRETOR"}, {folder})) {
        return "DIRETÓRIO DA EMPRESA JÁ EXISTENTE NA TABELA PARA A EMPRESA: " + companies().text("EMPNOME");
    }
    return {};
}

QString TFRMZUNOEMPRINCALT::reasonAgainst() const {
    QString reason;
    if (typed(TXTEMPNOME).isEmpty())
        reason = "NOME DA EMPRESA NÃO FOI INFORMADO.";
    else if (m_isNew && !VALIDA_NOMEdoDIRETORIO(typed(TXTEMPDIRETOR), dirDIREMPRESA, tpinfOPCIONAL))
        reason = "Diretório a ser criado: " + KMENS_GERAL;
    if (TXTNOMEMPCON.text() != antNOMEMPCON) {
        const QString later = reasonAgainstConsolidators();
        if (!later.isEmpty()) reason = later;
    }
    return reason.isEmpty() && m_isNew ? reasonAgainstNewFolder() : reason;
}

bool TFRMZUNOEMPRINCALT::change() const {
    ChangeGroup changes;
    if (!LOCK_REG(companies())) return false;
    // Another station may have changed them while the form was open.
    const QString before = companies().text("NOMEMPCON");
    const QString after = TXTNOMEMPCON.text() == antNOMEMPCON ? before : typed(TXTNOMEMPCON);
    companies().set("EMPDESCR", TXTEMPDESCR.text());
    companies().set("NOMEMPCON", after);
    companies().set("EMP_LIDADA", after.isEmpty() ? "N" : "S");
    companies().set("QUEMALT", znGERAL.CODIGOUSU);
    companies().set("DATAALT", znGERAL.DATADIA);
    companies().post();
    if (after != before && (!EMP_ATUNOMEMPCON(before, fmEXCLUSAO) || !EMP_ATUNOMEMPCON(after, fmINCLUSAO)))
        return false;
    changes.commit();
    return true;
}

NewCompany TFRMZUNOEMPRINCALT::company() const {
    return {.EMPNOME = typed(TXTEMPNOME),
            .EMPDIRETOR = typed(TXTEMPDIRETOR),
            .EMPMODELO = typed(TXTEMPMODELO),
            .EMPDESCR = TXTEMPDESCR.text(),
            .NOMEMPCON = typed(TXTNOMEMPCON)};
}

static bool openRegister() {
    return ABRE_COM_INDICE(companies(), OpenMode::Shared) &&
           ABRE_COM_INDICE(DMARQUIVOS.TBZUNOUEMP, OpenMode::Shared);
}

bool TFRMZUNOEMPRINCALT::confirm() {
    REGISTRA("CRIACAO_EMPRESA_MANUT_KMENS");
    if (APRESENTA_KMENS(reasonAgainst())) {
        if (!m_isNew && change()) return true;
        if (m_isNew && makeCompany(company())) return true;
        // It has closed all tables.
        if (m_isNew && !openRegister()) return false;
    }
    const bool lacksModel = m_isNew && !typed(TXTEMPNOME).isEmpty() && typed(TXTEMPMODELO).isEmpty();
    showField(lacksModel ? TXTEMPMODELO : m_isNew ? TXTEMPNOME : TXTEMPDESCR);
    return false;
}

}  // namespace

// The user goes on in the new company, whose own settings come next.
static void enterNewCompany(const NewCompany& company) {
    const QString folder = folderOfCompany(company.EMPDIRETOR);
    DBCLOSEGERAL();
    if (!files::setCurrentFolder(folder)) {
        TznOBRVCL::MENSAGEM("IMPOSSÍVEL MUDAR PARA O DIRETÓRIO: " + folder, somERRO);
        return;
    }
    PREP_EMPRESAATUAL(company.EMPNOME, false);
    hooks.enterCompany();
    INICIALIZA_SOMENTE_MOVTOS(oriMUDANCAdeEMPRESA);
    TznOBRVCL::MENSAGEM("EMPRESA CRIADA COM SUCESSO.", somSUCESSO);
    INS_daEMPRESA();
    INS_doMODULO();
}

void ZUNOEMPR_INCALT(TfmINCALT mode) {
    REGISTRA("ZUNOEMPR_INCALT - " + OBR_TRTfmINCALT(mode));
    TFRMZUNOEMPRINCALT form(mode);
    if (!form.exec() || mode != fmINCLUSAO) return;
    enterNewCompany(form.company());
    // The list goes on at the new company, unless another station has removed it already.
    if (openRegister() && !companies().seek(form.company().EMPNOME)) companies().first();
}
