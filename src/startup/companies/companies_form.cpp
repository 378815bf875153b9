#include "startup/companies/companies_form.h"

#include "framework/codes/suite_codes.h"
#include "framework/state/folders.h"
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/files.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/text_lists.h"
#include "framework/ui/company_lists.h"
#include "framework/ui/messages.h"
#include "framework/ui/query_form.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"
#include "platform/tables/change_group.h"
#include "platform/ui/form.h"
#include "platform/ui/table_grid.h"
#include "startup/companies/companies_register.h"
#include "startup/companies/company_change.h"
#include "startup/companies/company_folders.h"
#include "startup/companies/company_form.h"
#include "startup/companies/company_tables.h"
#include "startup/companies/initialisation.h"
#include "startup/installation/module_settings.h"
#include "startup/users/password_prompt.h"

static constexpr int KDIREITO_EMPRESAS = 101, KDIREITO_EXCLUSAO = 109;

static Table& companies() {
    return DMARQUIVOS.TBZUNOEMPR;
}

static bool isBlocked() {
    return companies().text("EMPBLOQUE") == "S";
}

static void drawBlock(GridCell& cell) {
    cell.text = isBlocked() ? "Bloqueada" : "Liberada";
    cell.color = isBlocked() ? colors::Red : colors::Green;
}

// --- A company's row ---

namespace {

class TFRMZUNOEMPRINCALT : public Form {
  public:
    explicit TFRMZUNOEMPRINCALT(TfmINCALT mode);
    NewCompany company() const;  // as it was typed

  protected:
    bool confirm() override;

  private:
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
    if (m_isNew) return;
    TXTEMPNOME.setText(companies().text("EMPNOME"));
    TXTEMPDIRETOR.setText(companies().text("EMPDIRETOR"));
    TXTEMPMODELO.setText(companies().text("EMPMODELO"));
    TXTEMPDESCR.setText(companies().text("EMPDESCR"));
    TXTNOMEMPCON.setText(antNOMEMPCON = companies().text("NOMEMPCON"));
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
                "EMPRESA INFORMADA COMO CONSOLIDADORA JÁ ESTÁ SENDO CONSOLIDADA NA PRÓPRIA EMPRESA "
                "ATUAL.\r\nEmpresa Consolidadora: " +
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
        return "JÁ EXISTEM EMPRESAS CRIADAS PARA ESTA INSTALAÇÃO.\r\nDEVERÁ SER INFORMADA UMA EMPRESA DE "
               "MODELO "
               "DAS JÁ EXISTENTES.";
    }
    if (model == folder) {
        return "DIRETÓRIO DA EMPRESA A SER CRIADA IGUAL AO DA EMPRESA MODELO. NÃO PODE TER DUAS EMPRESAS COM "
               "O "
               "MESMO DIRETÓRIO.";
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
    const QString before = companies().text("NOMEMPCON"), after = typed(TXTNOMEMPCON);
    if (TXTNOMEMPCON.text() != antNOMEMPCON &&
        (!EMP_ATUNOMEMPCON(before, fmEXCLUSAO) || !EMP_ATUNOMEMPCON(after, fmINCLUSAO)))
        return false;
    if (!LOCK_REG(companies())) return false;
    companies().set("EMPDESCR", TXTEMPDESCR.text());
    companies().set("NOMEMPCON", after);
    companies().set("EMP_LIDADA", after.isEmpty() ? "N" : "S");
    companies().set("QUEMALT", znGERAL.CODIGOUSU);
    companies().set("DATAALT", znGERAL.DATADIA);
    companies().post();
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
    showField(m_isNew ? TXTEMPNOME : TXTEMPDESCR);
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
    if (enterCompany) enterCompany(oriMUDANCAdeEMPRESA);
    INICIALIZA_SOMENTE_MOVTOS(oriMUDANCAdeEMPRESA);
    TznOBRVCL::MENSAGEM("EMPRESA CRIADA COM SUCESSO.", somSUCESSO);
    INS_daEMPRESA();
    INS_doMODULO();
}

static void ZUNOEMPR_INCALT(TfmINCALT mode) {
    REGISTRA("ZUNOEMPR_INCALT - " + OBR_TRTfmINCALT(mode));
    TFRMZUNOEMPRINCALT form(mode);
    if (!form.exec() || mode != fmINCLUSAO) return;
    enterNewCompany(form.company());
    if (openRegister()) companies().seek(form.company().EMPNOME);
}

// --- Deletion and block ---

static void ZUNOEMPR_EXCLUSAO() {
    REGISTRA("ZUNOEMPR_EXCLUSAO");
    if (!USUACESSO(KDIREITO_EXCLUSAO) || !SOLICITAaSENHAdoUSUARIO(KSENHAdoPROPRIO_USUARIO)) return;
    if (!files::folderExists(folderOfCompany(companies().text("EMPDIRETOR"))) &&
        !SIM_NAO("EMPRESA A SER ELIMINADA INEXISTENTE NO DISCO.\r\nDESEJA CONTINUAR COM A ELIMINAÇÃO DA "
                 "EMPRESA NA "
                 "TABELA ?",
                 "Confirme"))
        return;
    if (!APRESENTA_KMENS(reasonAgainstRemoval())) return;
    if (!SIM_NAO(
            "   Esta opção, irá ELIMINAR todos os arquivos existentes na empresa selecionada.\r\n"
            "Portanto certifique-se de que esses arquivos podem ser definitivamente perdidos, pois após esta "
            "função não haverá mais como recupera-los.\r\n"
            "   Em caso de DÚVIDA da necessidade futura da utilização desses arquivos, providencie um Backup "
            "dos "
            "mesmos, antes da sua eliminação.",
            "N_Confirma ELIMINAÇÃO da Empresa " + companies().text("EMPNOME") + " ?"))
        return;
    // Somebody may have begun to work there while the question stood on the screen.
    if (!APRESENTA_KMENS(reasonAgainstRemoval())) return;
    const QString folder = folderOfCompany(companies().text("EMPDIRETOR"));
    bool filesAreGone = false;
    if (!removeCompany(filesAreGone)) return;
    if (!filesAreGone) {
        TznOBRVCL::MENSAGEM(
            "O SISTEMA NÃO CONSEGUIU ELIMINAR O DIRETÓRIO SOLICITADO.\r\nDEVERÁ SER ELIMINADO "
            "MANUALMENTE.\r\nDIRETÓRIO: " +
                folder,
            somERRO);
    }
    TznOBRVCL::MENSAGEM(filesAreGone
                            ? "EXCLUSÃO DA EMPRESA CONCLUÍDA COM SUCESSO."
                            : "DEMAIS ATIVIDADES DA EXCLUSÃO DA EMPRESA FORAM CONCLUÍDAS COM SUCESSO.",
                        somSUCESSO);
    if (!companies().next()) companies().last();
}

static void BTNBLOQUEIO_LIBERACAO() {
    REGISTRA("BTNBLOQUEIO_LIBERACAO");
    QString reason;
    if (companies().text("EMPNOME") == znGERAL.KNOMEdaEMPRESAemUSO)
        reason = "EMPRESA EM USO NO MOMENTO. NÃO PODE SER BLOQUEADA.";
    else if (znGERAL.KDIR_EMPRESAPADRAO.section('\\', -1).toUpper() ==
             companies().text("EMPDIRETOR").toUpper())
        reason = "EMPRESA INFORMADA NO \"INICIAR EM...\" DO ATALHO. NÃO PODE SER BLOQUEADA.";
    if (!APRESENTA_KMENS(reason) || !LOCK_REG(companies())) return;
    const bool blocks = !isBlocked();
    companies().set("EMPBLOQUE", blocks ? "S" : "N");
    if (blocks) {
        companies().set("DATABLO", znGERAL.DATADIA);
        companies().set("QUEMBLO", znGERAL.CODIGOUSU);
    }
    companies().post();
}

// --- Query ---

namespace {

class TFRMZUNOEMPRMOSTRA : public Form {
  public:
    TFRMZUNOEMPRMOSTRA() : Form(Close) {
        setWindowTitle("Consulta Tabela de Empresas");
        const Table& company = companies();
        const auto row = [this](const char* caption, const char* name, const QString& text) {
            body().row(caption, adopt(*new QLabel(text), name));
        };
        const auto yesNo = [&](const char* column) {
            return TRSIMNAO(company.text(column), sdaCOM_CODIGO, trsnNAOASSUMENADA);
        };
        const auto stamp = [&](const char* day, const char* user) {
            return OBR_DATAALT(company.date(day), company.text(user), deftamTAMANHO_VARIAVEL);
        };
        row("Nome da Empresa", "LBLEMPNOME", company.text("EMPNOME"));
        row("Diretório a ser criado", "LBLEMPDIRETOR", company.text("EMPDIRETOR"));
        row("Diretório de Modelo", "LBLEMPMODELO", company.text("EMPMODELO"));
        row("Descrição da Empresa", "LBLEMPDESCR", company.text("EMPDESCR"));
        row("Empresa esta Bloqueada ?", "LBLEMPBLOQUE", yesNo("EMPBLOQUE"));
        row("Último Bloqueio em - Por:", "LBLDATABLO", stamp("DATABLO", "QUEMBLO"));
        row("Empresa Consolidada ?", "LBLEMP_LIDADA", yesNo("EMP_LIDADA"));
        row("Empresa Consolidadora ?", "LBLEMP_DADORA", yesNo("EMP_DADORA"));
        row("Total de Empresas Consolidadas", "LBLEMPTOTCON", company.text("EMPTOTCON"));
        row("Nome(s) da(s) Empresa(s) Consolidadora(s)", "LBLNOMEMPCON", company.text("NOMEMPCON"));
        row("Último acesso - Por :", "LBLDATAACE", stamp("DATAACE", "QUEMACE"));
        row("Incluido em - Por:", "LBLDATAINC", stamp("DATAINC", "QUEMINC"));
        row("Alterado em - Por:", "LBLDATAALT", stamp("DATAALT", "QUEMALT"));
        row("Registro", "LBLREGISTRO", ARQ_REGISTROS(company));
    }
};

}  // namespace

static void ZUNOEMPR_MOSTRA() {
    REGISTRA("ZUNOEMPR_MOSTRA");
    TFRMZUNOEMPRMOSTRA().exec();
}

static void ZUNOEMPR_CONSULTA() {
    REGISTRA("=1=>ZUNOEMPR_CONSULTA");
    CSEXECUTA({.table = companies(),
               .criteria = {{"Nome da Empresa", "EMPNOME"},
                            {"Descrição da Empresa", "EMPDESCR"},
                            {"Diretório da Empresa", "EMPDIRETOR"},
                            {"Diretório de Modelo", "EMPMODELO"},
                            {"Empresa Bloqueada ? [S/N]", "EMPBLOQUE"},
                            {"Empresa Consolidada ? [S/N]", "EMP_LIDADA"},
                            {"Empresa Consolidadora ? [S/N]", "EMP_DADORA"},
                            {"Nome da Empresa Consolidadora", "NOMEMPCON"}},
               .columns = {{"Nome da Empresa", "EMPNOME", 220},
                           {"Diretório", "EMPDIRETOR", 100},
                           {"Modelo", "EMPMODELO", 100}},
               .PROC_ONCLICK = ZUNOEMPR_MOSTRA});
}

// --- The register ---

namespace {

class TFRMZUNOEMPRMANUT : public Form {
  public:
    TFRMZUNOEMPRMANUT();

  private:
    void onClick(QPushButton& button, void (*work)());
    void showBlock();

    CONTROL(TableGrid, DBGrid1, 14);
    CONTROL(Button, BTNNOVO, "&Novo", "document-new");
    CONTROL(Button, BTNALTERA, "&Altera", "document-edit");
    CONTROL(Button, BTNEXCLUI, "E&xclui", "edit-delete");
    CONTROL(Button, BTNCONSULTA, "&Consulta", "edit-find");
    CONTROL(Button, BTNBLOQUEIO_LIBERACAO, "&Bloqueio", "lock");
};

TFRMZUNOEMPRMANUT::TFRMZUNOEMPRMANUT() : Form(Close) {
    setWindowTitle("Cadastro de Empresas");
    DBGrid1.setColumns({{"Empresa", "", 100, drawBlock},
                        {"Nome da Empresa", "EMPNOME", 260},
                        {"Diretório", "EMPDIRETOR", 120},
                        {"Modelo", "EMPMODELO", 120}});
    DBGrid1.setTable(&companies());
    body().add(DBGrid1);
    actions(BTNNOVO, BTNALTERA, BTNEXCLUI, BTNCONSULTA, BTNBLOQUEIO_LIBERACAO);
    BTNBLOQUEIO_LIBERACAO.setToolTip(" Bloqueio e Liberação da empresa para o usuário ");
    connect(&DBGrid1, &TableGrid::chosen, this, [] { ZUNOEMPR_INCALT(fmALTERACAO); });
    connect(&DBGrid1, &TableGrid::currentChanged, this, [this] { showBlock(); });
    connect(&BTNNOVO, &QPushButton::clicked, this, [this] {
        ZUNOEMPR_INCALT(fmINCLUSAO);
        DBGrid1.setFocus();
    });
    onClick(BTNALTERA, [] { ZUNOEMPR_INCALT(fmALTERACAO); });
    onClick(BTNEXCLUI, ZUNOEMPR_EXCLUSAO);
    onClick(BTNCONSULTA, ZUNOEMPR_CONSULTA);
    onClick(BTNBLOQUEIO_LIBERACAO, ::BTNBLOQUEIO_LIBERACAO);
    showBlock();
}

void TFRMZUNOEMPRMANUT::onClick(QPushButton& button, void (*work)()) {
    connect(&button, &QPushButton::clicked, this, [this, work] {
        if (companies().isOpen() && !companies().atEnd()) work();
        showBlock();
        DBGrid1.setFocus();
    });
}

void TFRMZUNOEMPRMANUT::showBlock() {
    const bool blocked = companies().isOpen() && isBlocked();
    BTNBLOQUEIO_LIBERACAO.setText(blocked ? "&Liberação" : "&Bloqueio");
    BTNBLOQUEIO_LIBERACAO.setIcon(icon(blocked ? "unlock" : "lock"));
}

}  // namespace

void ZUNOEMPR_MANUT() {
    REGISTRA("=1=>ZUNOEMPR_MANUT");
    if (!USUACESSO(KDIREITO_EMPRESAS)) return;
    if (ABRE_COM_INDICE(companies(), OpenMode::Shared) &&
        ABRE_COM_INDICE(DMARQUIVOS.TBZUNOUEMP, OpenMode::Shared)) {
        TFRMZUNOEMPRMANUT().exec();
        EMP_PREPARA_COMBOBOXdasEMPRESAS();
    }
    companies().close();
    DMARQUIVOS.TBZUNOUEMP.close();
}
