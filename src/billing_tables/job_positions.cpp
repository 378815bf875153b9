#include "billing_tables/job_positions.h"

#include "framework/registers/register_form.h"
#include "framework/reports/text_report.h"

namespace {

Table& positions = DMFATURA.TBFATURCAR;

struct TmanFATURCAR : RegisterRecord {
    TmanFATURCAR() : RegisterRecord(FATURCAR) {}
    QString& campCODIGOCAR = text("CODIGOCAR");
    QString& campNOMECAR = text("NOMECAR", {.mandatory = "NOME DO CARGO NÃO FOI INFORMADO."});
    QString& campDESCRCAR = text("DESCRCAR");
    QString& campDEPTOCAR = text("DEPTOCAR");
    QString& campOBSCAR = text("OBSCAR");
};

struct TFRMFATURCARINCALT : RegisterForm {
    TFRMFATURCARINCALT(TmanFATURCAR& position, TfmINCALT mode) : RegisterForm(position, mode) {
        Panel page = body();
        page.row("Código do Cargo", field(position.campCODIGOCAR));
        page.row("Nome do Cargo", field(position.campNOMECAR));
        page.row("Descrição", field(position.campDESCRCAR));
        page.row("Departamento", field(position.campDEPTOCAR));
        page.row("Observação", field(position.campOBSCAR));
    }
};

void printPosition(TznPRINT& print) {
    print.LINHA(1)
        .COLUNA(0, positions.text("CODIGOCAR"), 10)
        .COLUNA(2, positions.text("NOMECAR"), 40)
        .COLUNA(2, positions.text("DEPTOCAR"), 40)
        .COLUNA(2, positions.date("DATAINC"))
        .COLUNA(1, positions.text("QUEMINC"));
}

}  // namespace

const Register FATURCAR{
    .table = positions,
    .nameColumn = "NOMECAR",
    .notInformed = "CÓDIGO DO CARGO NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DO CARGO INEXISTENTE NA TABELA DE CARGOS FUNCIONAIS: %1",
    .alreadyExists = "INCLUSÃO DE CARGO JÁ EXISTENTE NA TABELA DE CARGOS FUNCIONAIS.",
    .right = 157,
    .form = openRegisterForm<TmanFATURCAR, TFRMFATURCARINCALT>,
    .columns = {{"Código", "CODIGOCAR", 100}, {"Nome do Cargo", "NOMECAR", 350}},
    .criteria = {{"Código do Cargo", "CODIGOCAR"},
                 {"Departamento", "DEPTOCAR"},
                 {"Nome do Cargo", "NOMECAR"}},
    .usedBy = {{DMFATURA.TBFATURVEN,
                {"CODCARVEN"},
                "COLABORADOR COM O CARGO SOLICITADO AINDA CADASTRADO. NÃO PODE SER EXCLUÍDO.\r\n"
                "Colaborador: {CODIGOVEN}"},
               {DMFATURA.TBFATURTSE,
                {"CODCARTSE"},
                "SERVIÇO COM O CARGO SOLICITADO AINDA CADASTRADO. NÃO PODE SER EXCLUÍDO.\r\n"
                "Serviço: {CODSERCON}"},
               {DMCONTAS.TBCONTASER,
                {"CODCARSER"},
                "SERVIÇO DE CLIENTE COM O CARGO SOLICITADO AINDA CADASTRADO. NÃO PODE SER EXCLUÍDO.\r\n"
                "Cliente: {CODCLICON}"}},
    .deletionQuestion = "Confirma EXCLUSÃO do Cargo ? ",
    .deletionLog = "Cargo: {CODIGOCAR}",
    .listing =
        {.title = "TABELA DE CARGOS FUNCIONAIS",
         .width = 118,
         .explanation = {"   Esta função irá emitir uma listagem contendo todos os cargos",
                         "que já foram informados até o momento ao sistema."},
         .headings = {"Código      Nome do Cargo                             Departamento                  "
                      "            Incluído em - Por",
                      "------      -------------                             ------------                  "
                      "            -----------------"},
         .record = printPosition,
         .total = "Total de Cargos listados: "},
};
