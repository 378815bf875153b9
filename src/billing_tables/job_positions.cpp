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
        page.row("Descrição do Cargo", field(position.campDESCRCAR));
        page.row("Observação sobre o cargo", field(position.campOBSCAR));
        page.row("Departamento do cargo", field(position.campDEPTOCAR));
    }
};

Register::Use use(Table& table, const char* column, const char* who, const char* record) {
    return {table,
            {column},
            QString(who) + " COM O CÓDIGO DE CARGO SOLICITADO AINDA CADASTRADO. NÃO PODE SER EXCLUÍDO.\r\n" +
                record};
}

void printPosition(TznPRINT& print) {
    print.LINHA(1)
        .COLUNA(0, positions.text("CODIGOCAR"), 10)
        .COLUNA(2, positions.text("NOMECAR"), 40)
        .COLUNA(2, positions.text("OBSCAR"), 40)
        .COLUNA(2, positions.date("DATAINC"))
        .COLUNA(1, positions.text("QUEMINC"));
    if (!positions.isEmpty("DESCRCAR"))
        print.LINHA(1).COLUNA(12, "Descrição...: " + positions.text("DESCRCAR"));
    if (!positions.isEmpty("DEPTOCAR"))
        print.LINHA(1).COLUNA(12, "Departamento: " + positions.text("DEPTOCAR"));
}

}  // namespace

const Register FATURCAR{
    .table = positions,
    .nameColumn = "NOMECAR",
    .notInformed = "CÓDIGO DO CARGO NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DE CARGO INEXISTENTE NA TABELA DE CARGOS FUNCIONAIS: %1",
    .alreadyExists = "INCLUSÃO DE CARGO JÁ EXISTENTE NA TABELA DE CARGOS FUNCIONAIS.",
    .right = 157,
    .form = openRegisterForm<TmanFATURCAR, TFRMFATURCARINCALT>,
    .columns = {{"Código", "CODIGOCAR", 100}, {"Nome do Cargo", "NOMECAR", 350}},
    .criteria = {{"Código do Cargo", "CODIGOCAR"},
                 {"Departamento do Cargo", "DEPTOCAR"},
                 {"Descrição do Cargo", "DESCRCAR"},
                 {"Nome do Cargo", "NOMECAR"},
                 {"Observação sobre o Cargo", "OBSCAR"}},
    .usedBy = {use(DMCONTAS.TBCONTASER, "CODCARSER", "SERVIÇO DO CLIENTE",
                   "Cliente/Serviço: {CODCLICON} / {CODSERCON}"),
               use(DMFATURA.TBFATURTSE, "CODCARTSE", "SERVIÇO PARA FATURAMENTO",
                   "Serviço para faturamento: {CODSERCON}"),
               use(DMFATURA.TBFATURVEN, "CODCARVEN", "COLABORADOR", "Colaborador: {CODIGOVEN}")},
    .deletionQuestion = "Confirma EXCLUSÃO do Código de Cargo ? ",
    .deletionLog = "Cargo: {CODIGOCAR}",
    .listing =
        {.title = "TABELA DE CARGOS FUNCIONAIS",
         .width = 117,
         .explanation = {"   Esta função irá emitir uma listagem contendo todos os cargos",
                         "que já foram informados até o momento ao sistema, contendo as",
                         "informações de código, nome, descrição. etc..."},
         .headings =
             {"Código      Nome do Cargo                             Observação                                Incluído em - Por",
              "------      ------------                              ----------                                -----------------"},
         .record = printPosition,
         .total = "Total de Cargos listados: "},
};
