#include "billing_tables/budget_projects.h"

#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/ui/dialogs/record_choice.h"

namespace {

Table& projects = DMORCAM.TBORCAMPRO;

constexpr CodeForms kMarkets[] = {
    {u"F", u"0", u"Mercado Financeiro      "}, {u"A", u"1", u"Automação Escritório    "},
    {u"C", u"2", u"Comercial Administrativo"}, {u"O", u"3", u"Outras aplicações       "},
    {u"O", u"3", u"Mercado Inválido        "},
};
constexpr CodeForms kPhases[] = {
    {u"1", u"Manutenção da Tabela de Atividades"},
    {u"2", u"Manutenção da Tabela de Custos"},
    {u"3", u"Lançamento de Atividades"},
    {u"4", u"Cálculo do Orcamento"},
    {u"5", u"Emissão do Orçamento"},
    {u"", u"Fase não identificada..."},
};

}  // namespace

const Register ORCAMPRO{
    .table = projects,
    .nameColumn = "NOMEPRO",
    .notInformed = "CÓDIGO DO PROJETO NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DO PROJETO INEXISTENTE NO CADASTRO DE PROJETOS: %1",
    .columns = {{"Código", "CODPROJPRO", 85}, {"Nome do projeto", "NOMEPRO", 350}},
};

QString ESCOLHAdeCODIGOdoPROJETO(const QString& title) {
    REGISTRA("ESCOLHAdeCODIGOdoPROJETO");
    projects.first();
    TFRMZNESCOLHA window(projects, ORCAMPRO.columns);
    window.setWindowTitle(title.isEmpty() ? QString("Identificação de um projeto") : title);
    return window.ESC_EXECUTA() ? projects.text("CODPROJPRO") : QString();
}

constinit const CodeDecoder<TtrgerTRADUZ> ORCAMPRO_TRMERCADO{kMarkets, {{0, 1}, {1, 0}, {0, 2}}};

QString ORCAMPRO_TRFASEPRJ(const QString& phase) {
    return CodeTable(kPhases, 0).decode({0, 1}, phase, 0).toString();
}

bool PRJ_ATUFASEPRJ(const QString& project, const QString& phase) {
    REGISTRA("PRJ_ATUFASEPRJ");
    return project.isEmpty() || !ORCAMPRO.seek({project}) || writeColumn(projects, "FASEPRJ", phase);
}
