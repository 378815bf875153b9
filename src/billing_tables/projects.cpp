#include "billing_tables/projects.h"

#include "framework/registers/register_form.h"
#include "framework/reports/text_report.h"

namespace {

Table& projects = DMCONTAS.TBCONTAPRJ;

bool isReserved(const QString& code) {
    return code.trimmed() == "RATEIO" || code.trimmed() == "BRANCO";
}

struct TmanCONTAPRJ : RegisterRecord {
    TmanCONTAPRJ() : RegisterRecord(CONTAPRJ) {}
    QString& campCODIGOPRJ = text("CODIGOPRJ");
    QString& campNOMEPRJ = text("NOMEPRJ", {.mandatory = "NOME DO PROJETO NÃO FOI INFORMADO."});
    QString& campDESCRPRJ = text("DESCRPRJ");
    QString& campRESPONPRJ = text("RESPONPRJ");

  private:
    bool check(TfmINCALT mode) override {
        return !isNew(mode) || !isReserved(campCODIGOPRJ) ||
               refuse(campCODIGOPRJ,
                      "CÓDIGO DE USO EXCLUSIVO DO SISTEMA. INFORME OUTRO CÓDIGO PARA O PROJETO.");
    }
};

struct TFRMCONTAPRJINCALT : RegisterForm {
    TFRMCONTAPRJINCALT(TmanCONTAPRJ& project, TfmINCALT mode) : RegisterForm(project, mode) {
        Panel page = body();
        page.row("Código do Projeto", field(project.campCODIGOPRJ));
        page.row("Nome do Projeto", field(project.campNOMEPRJ));
        page.row("Descrição do Projeto", field(project.campDESCRPRJ));
        page.row("Responsável pelo Projeto", field(project.campRESPONPRJ));
    }
};

Register::Use use(Table& table, const char* column, const char* who, const char* record) {
    return {table,
            {column},
            QString(who) +
                " COM O CÓDIGO DE PROJETO SOLICITADO AINDA CADASTRADO. NÃO PODE SER EXCLUÍDO.\r\n" + record};
}

void printProject(TznPRINT& print) {
    print.LINHA(1)
        .COLUNA(0, projects.text("CODIGOPRJ"), 10)
        .COLUNA(2, projects.text("NOMEPRJ"), 40)
        .COLUNA(2, projects.text("RESPONPRJ"), 40)
        .COLUNA(2, projects.date("DATAINC"))
        .COLUNA(1, projects.text("QUEMINC"));
    if (!projects.isEmpty("DESCRPRJ")) print.LINHA(1).COLUNA(12, "Descrição: " + projects.text("DESCRPRJ"));
}

}  // namespace

const Register CONTAPRJ{
    .table = projects,
    .nameColumn = "NOMEPRJ",
    .notInformed = "CÓDIGO DO PROJETO NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DO PROJETO INEXISTENTE NA TABELA DE PROJETOS: %1",
    .alreadyExists = "INCLUSÃO DE PROJETO JÁ EXISTENTE NA TABELA DE PROJETOS.",
    .right = 104,
    .form = openRegisterForm<TmanCONTAPRJ, TFRMCONTAPRJINCALT>,
    .columns = {{"Código", "CODIGOPRJ", 100}, {"Nome do Projeto", "NOMEPRJ", 350}},
    .criteria = {{"Código do Projeto", "CODIGOPRJ"},
                 {"Descrição do Projeto", "DESCRPRJ"},
                 {"Nome do Projeto", "NOMEPRJ"},
                 {"Responsável pelo Projeto", "RESPONPRJ"}},
    .usedBy = {use(DMCONTAS.TBCONTACLI, "CODPRJCLI", "CLIENTE", "Cliente: {CODIGOCLI}"),
               use(DMCONTAS.TBCONTAFOR, "CODPRJFOR", "FORNECEDOR", "Fornecedor: {CODIGOFOR}"),
               use(DMESTOQUE.TBESTOQmat, "CODPRJMAT", "PRODUTO", "Produto: {CODIGOMAT}"),
               use(DMFATURA.TBFATURPED, "CODPRJPED", "PEDIDO DE VENDA", "Pedido: {NUMEROPED}"),
               use(DMCONTAS.TBCONTACOM, "CODPRJCOM", "COMPROMISSO", "Compromisso: {CLIFORCOM} / {REFECOM}"),
               use(DMCONTAS.TBCONTARFI, "CODPRJRFI", "RATEIO", "Compromisso: {CODIGORFI} / {REFERFI}")},
    .deletionQuestion = "Confirma EXCLUSÃO do Projeto ? ",
    .deletionLog = "Projeto: {CODIGOPRJ}",
    .listing =
        {.title = "TABELA DE PROJETOS",
         .width = 117,
         .explanation = {"   Esta função irá emitir uma listagem contendo todos os projetos",
                         "que já foram informados até o momento ao sistema, contendo as",
                         "informações de código, nome, responsável e descrição."},
         .headings =
             {"Código      Nome do Projeto                           Responsável                               Incluído em - Por",
              "------      ---------------                           -----------                               -----------------"},
         .record = printProject,
         .total = "Total de Projetos listados: "},
};

bool CONTAPRJ_DBSEEK(const QString& code, TmsgOPCAO option, TtpinfOBRIG mandatory) {
    return isReserved(code) || CONTAPRJ.DBSEEK(code, option, mandatory);
}
