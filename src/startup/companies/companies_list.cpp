#include "startup/companies/companies_list.h"

#include "company/password_prompt.h"
#include "framework/codes/suite_codes.h"
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/ui/company_lists.h"
#include "framework/ui/messages.h"
#include "framework/ui/query_form.h"
#include "platform/files/file_operations.h"
#include "platform/ui/form.h"
#include "platform/ui/table_grid.h"
#include "startup/companies/companies_list_entry.h"
#include "startup/companies/company_removal.h"
#include "startup/companies/table_owners.h"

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

// --- Deletion and block ---

static void ZUNOEMPR_EXCLUSAO() {
    REGISTRA("ZUNOEMPR_EXCLUSAO");
    if (!USUACESSO(KDIREITO_EXCLUSAO) || !SOLICITAaSENHAdoUSUARIO(KSENHAdoPROPRIO_USUARIO)) return;
    if (!files::folderExists(folderOfCompany(companies().text("EMPDIRETOR"))) &&
        !SIM_NAO(
            "EMPRESA A SER ELIMINADA INEXISTENTE NO DISCO.\r\nDESEJA CONTINUAR COM A ELIMINAÇÃO DA EMPRESA NA TABELA ?",
            "Confirme"))
        return;
    if (!APRESENTA_KMENS(reasonAgainstRemoval())) return;
    if (!SIM_NAO(
            "   Esta opção, irá ELIMINAR todos os arquivos existentes na empresa selecionada.\r\n"
            "Portanto certifique-se de que esses arquivos podem ser definitivamente perdidos, pois após esta função não haverá mais como recupera-los.\r\n"
            "   Em caso de DÚVIDA da necessidade futura da utilização desses arquivos, providencie um Backup dos mesmos, antes da sua eliminação." +
                warningOfContracts(),
            "N_Confirma ELIMINAÇÃO da Empresa " + companies().text("EMPNOME") + " ?"))
        return;
    // Somebody may have begun to work there while the question stood on the screen.
    if (!APRESENTA_KMENS(reasonAgainstRemoval())) return;
    const QString folder = folderOfCompany(companies().text("EMPDIRETOR"));
    bool filesAreGone = false;
    if (!removeCompany(filesAreGone)) return;
    if (!filesAreGone) {
        TznOBRVCL::MENSAGEM(
            "O SISTEMA NÃO CONSEGUIU ELIMINAR O DIRETÓRIO SOLICITADO.\r\nDEVERÁ SER ELIMINADO MANUALMENTE.\r\nDIRETÓRIO: " +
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
