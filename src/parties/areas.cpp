#include "parties/areas.h"

#include "framework/registers/register_form.h"
#include "framework/reports/text_report.h"
#include "framework/state/trace.h"
#include "framework/ui/dialogs/option_menu.h"
#include "parties/collaborators.h"

namespace {

Table& areas = DMCONTAS.TBCONTAARE;

struct TmanCONTAARE : RegisterRecord {
    TmanCONTAARE() : RegisterRecord(CONTAARE) {}
    QString& campCODIGOARE = text("CODIGOARE");
    QString& campNOMEARE = text("NOMEARE", {.mandatory = "NOME DA ÁREA NÃO FOI INFORMADO."});
    QString& campCODVENARE = code("CODVENARE", FATURVEN, tpinfOBRIGATORIO);
    QString& campDESCRARE = text("DESCRARE");
    QString& campRESPONARE = text("RESPONARE");
};

struct TFRMCONTAAREINCALT : RegisterForm {
    TFRMCONTAAREINCALT(TmanCONTAARE& area, TfmINCALT mode) : RegisterForm(area, mode) {
        Panel page = body();
        page.row("Código da Área", field(area.campCODIGOARE));
        page.row("Nome da Área", field(area.campNOMEARE));
        page.row("Responsável pela Área", field(area.campCODVENARE), nameOf(area.campCODVENARE));
        page.row("Descrição da Área", field(area.campDESCRARE));
        page.row("Observação sobre o Responsável", field(area.campRESPONARE));
    }
};

void printArea(TznPRINT& print) {
    print.LINHA(1)
        .COLUNA(0, areas.text("CODIGOARE"), 10)
        .COLUNA(2, areas.text("NOMEARE"), 40)
        .COLUNA(2, areas.text("CODVENARE"), 11)
        .COLUNA(2, areas.text("RESPONARE"), 40)
        .COLUNA(2, areas.date("DATAINC"))
        .COLUNA(1, areas.text("QUEMINC"));
    if (!areas.isEmpty("DESCRARE")) print.LINHA(1).COLUNA(12, "Descrição: " + areas.text("DESCRARE"));
}

}  // namespace

const Register CONTAARE{
    .table = areas,
    .nameColumn = "NOMEARE",
    .notInformed = "CÓDIGO DA ÁREA NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DE ÁREA INEXISTENTE NA TABELA DE ÁREAS DE ATUAÇÃO: %1",
    .alreadyExists = "INCLUSÃO DE ÁREA JÁ EXISTENTE NA TABELA DE ÁREAS DE ATUAÇÃO.",
    .right = 155,
    .form = openRegisterForm<TmanCONTAARE, TFRMCONTAAREINCALT>,
    .columns = {{"Código", "CODIGOARE", 100}, {"Nome da Área", "NOMEARE", 350}},
    .queryColumns = {{"Código", "CODIGOARE", 100},
                     {"Nome da Área", "NOMEARE", 350},
                     {"Responsável", "CODVENARE", 100}},
    .criteria = {{"Código da Área", "CODIGOARE"},
                 {"Descrição da Área", "DESCRARE"},
                 {"Nome da Área", "NOMEARE"},
                 {"Obs. sobre o Responsável", "RESPONARE"},
                 {"Responsável pela Área", "CODVENARE"}},
    .usedBy = {{DMCONTAS.TBCONTACLI,
                {"CODARECLI"},
                "CLIENTE COM O CÓDIGO DE ÁREA SOLICITADO AINDA CADASTRADO. NÃO PODE SER EXCLUÍDO.\r\n"
                "Cliente: {CODIGOCLI}"},
               {DMCONTAS.TBCONTAFOR,
                {"CODAREFOR"},
                "FORNECEDOR COM O CÓDIGO DE ÁREA SOLICITADO AINDA CADASTRADO. NÃO PODE SER EXCLUÍDO.\r\n"
                "Fornecedor: {CODIGOFOR}"}},
    .deletionQuestion = "Confirma EXCLUSÃO do Código de Área ? ",
    .deletionLog = "Área: {CODIGOARE}",
    .listing =
        {.title = "TABELA DE ÁREAS DE ATUAÇÃO",
         .width = 130,
         .explanation = {"   Esta função irá emitir uma listagem contendo todos as Áreas",
                         "que já foram informados até o momento ao sistema, contendo as",
                         "informações de código, nome, responsável e descrição."},
         .headings =
             {"Código      Nome da Área                              Responsável  Observação                                Incluído em - Por",
              "------      ------------                              -----------  ----------                                -----------------"},
         .record = printArea,
         .total = "Total de Áreas listadas: "},
};

QString SELECIONA_CODIGOdeAREA() {
    REGISTRA("SELECIONA_CODIGOdeAREA");
    TznOPCOES menu;
    menu.CABEC = "Escolha um código de Unidade";
    const auto area = areas.newCursor();
    for (bool found = area->first(); found; found = area->next())
        menu.ADD_OPCAO(area->text("CODIGOARE") + " - " + area->text("NOMEARE") + "|" +
                       area->text("CODIGOARE"));
    if (!menu.MOSTRA_MENU() || !CONTAARE.seek({menu.vtOPCAOESCOLHIDA})) return {};
    return menu.vtOPCAOESCOLHIDA;
}

QString CODIGOdeAREAemTRATAMENTO(const QString& area) {
    return area.isEmpty() ? QString("UVS") : area;
}
