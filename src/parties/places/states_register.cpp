#include "parties/places/states_register.h"

#include "framework/codes/code_tables.h"
#include "framework/registers/register_form.h"
#include "framework/reports/text_report.h"
#include "framework/text/states.h"

namespace {

Table& states = DMLIVROS.TBLIVROEST;

bool isState(const QString& initials) {
    return initials == "EX" || initials == "TD" || stateOf(initials);
}

bool areInitialsValid(const QString& initials) {
    return isState(initials) ||
           MENS_DBSEEK(
               "SIGLA DO ESTADO INFORMADA NAO É VÁLIDA.\r\n"
               "PODERÁ SER A SIGLA DE UM DOS ESTADOS BRASILEIROS OU;\r\n"
               "\"EX\" PARA INDICAR UM ESTADO FORA DO BRASIL (EXTERIOR) OU;\r\n"
               "\"TD\" PARA INDICAR UMA SITUAÇÃO QUE É VÁLIDA PARA TODOS OS ESTADOS BRASILEIROS.",
               msgSEM_MENSAGEM);
}

// What the program itself knows of a state: its code for state registrations, and that of the IBGE.
QString sinief(const QString& initials) {
    return stateOf(initials) ? TznADM::TRESTADOS(initials, 1, 3) : QString();
}
QString ibge(const QString& initials) {
    return stateOf(initials) ? TznADM::TRESTADOS(initials, 1, 4) : QString();
}

struct TmanLIVROEST : RegisterRecord {
    TmanLIVROEST() : RegisterRecord(LIVROEST) {}
    QString& campESTADO =
        text("ESTADO", {.mandatory = "SIGLA DO ESTADO NÃO FOI INFORMADA.", .valid = areInitialsValid});
    QString& campNOMEEST = text("NOMEEST", {.mandatory = "NOME DO ESTADO NÃO FOI INFORMADO."});
    double& campALIQICM = number("ALIQICM");
};

class TFRMLIVROESTINCALT : public RegisterForm {
  public:
    TFRMLIVROESTINCALT(TmanLIVROEST& state, TfmINCALT mode) : RegisterForm(state, mode) {
        Panel page = body();
        page.row("Sigla", field(state.campESTADO, "TXTESTADOEST"));
        page.row("Nome do Estado", field(state.campNOMEEST));
        page.row("% do I.C.M.S", field(state.campALIQICM, "TXTALIQICMEST"));
        if (!isDisplay()) return;
        page.row("Código Sinief", adopt(*new QLabel(sinief(state.campESTADO)), "LBLSINIEF"));
        page.row("Código IBGE", adopt(*new QLabel(ibge(state.campESTADO)), "LBLIBGE"));
    }
};

void printState(TznPRINT& print) {
    const QString initials = states.text("ESTADO");
    print.LINHA(1)
        .COLUNA(2, initials, 2)
        .COLUNA(4, states.text("NOMEEST"), 20)
        .COLUNA(4, states.number("ALIQICM"), "@E 99.99")
        .COLUNA(17, sinief(initials), 2)
        .COLUNA(7, ibge(initials), 2)
        .COLUNA(4, states.date("DATAINC"))
        .COLUNA(1, states.text("QUEMINC"));
}

}  // namespace

const Register LIVROEST{
    .table = states,
    .nameColumn = "NOMEEST",
    .notInformed = "SIGLA DO ESTADO NÃO FOI INFORMADO.",
    .notFound =
        "SIGLA DO ESTADO INEXISTENTE NA TABELA DE ESTADOS: %1\r\n"
        "Para localidades do Exterior deverá ser informado \"EX\".",
    .alreadyExists = "INCLUSÃO DE SIGLA DE ESTADO JÁ EXISTENTE NA TABELA DE ESTADOS.",
    .right = 125,
    .form = openRegisterForm<TmanLIVROEST, TFRMLIVROESTINCALT>,
    .columns = {{"Sigla", "ESTADO", 55}, {"Nome do Estado", "NOMEEST", 220}},
    .criteria = {{"Sigla", "ESTADO"}, {"Nome do Estado", "NOMEEST"}},
    .refuseDeletion =
        [] {
            const QString initials = states.text("ESTADO");
            return isState(initials)
                       ? "REGISTRO SELECIONADO É UM ESTADO VÁLIDO. NÃO PODE SER EXCLUÍDO DA TABELA.\r\nEstado: " +
                             initials
                       : QString();
        },
    .deletionQuestion = "Confirma EXCLUSÃO do Registro selecionado ? ",
    .deletionLog = "Estado: {ESTADO}",
    .listing =
        {.title = "TABELA DE ESTADOS",
         .width = 90,
         .explanation = {"   Esta função irá emitir uma listagem contendo todos os Estados",
                         "cadastrados no sistema, contendo as Informações de nome do estado,",
                         "alíquota do ICMS, etc...",
                         "   Serão listadas também algumas informações fiscais que são",
                         "atribuídas aos estados automaticamente pelo sistema como código",
                         "do SINIEF, código do IBGE, etc...",
                         "   A emissão será sempre ordenada pela sigla do estado, para",
                         "facilitar a consulta e conferência dos mesmos. "},
         .headings =
             {"                                                    Código   Código",
              "Sigla   Nome do Estado       % do I.C.M.S           Sinief   IBGE    Incluído em - Por",
              "-----   --------------       ------------           ------   ------  -----------------"},
         .record = printState,
         .totalColumn = 24,
         .total = "Total de Estados listados: "},
};
