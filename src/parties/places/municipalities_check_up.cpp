#include "parties/places/municipalities_check_up.h"

#include "framework/reports/count_lines.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/contact_data.h"
#include "framework/text/conversions.h"
#include "parties/places/municipalities.h"
#include "parties/places/postal_codes.h"

namespace {

Table& municipalities = DMCONTAS.TBCONTAMUN;

// Whose postal codes are looked at, in this order.
const struct Source {
    Table& table;
    QStringList place;
    const char *cep, *name;
} sources[] = {
    {DMCONTAS.TBCONTACLI, {"CIDADECLI", "ESTADOCLI"}, "CEPCLI", "Clien"},
    {DMCONTAS.TBCONTAFOR, {"CIDADEFOR", "ESTADOFOR"}, "CEPFOR", "Forne"},
    {DMCONTAS.TBCONTAEND, {"CIDADEEND", "ESTADOEND"}, "CEPEND", "Ender"},
    {DMCONTAS.TBCONTAAGE, {"CIDADE", "ESTADO"}, "CEP", "Agenc"},
    {DMESTOQUE.TBESTOQfab, {"CIDADE", "ESTADO"}, "CEP", "Fabri"},
    {DMFATURA.TBFATURTRA, {"CIDTRANS", "ESTTRANS"}, "CEPTRANS", "Trans"},
};

struct KnownCep {
    QString cep, origin = "Não Tem";
};

KnownCep cepIn(const QString& city, const QString& state) {
    for (const Source& source : sources) {
        if (!source.table.isOpen()) continue;
        const auto party = source.table.newCursor();
        if (party->locate(source.place, {city, state}) && !TznOBRVCL::ISSTREMPTY(party->text(source.cep)))
            return {party->text(source.cep), source.name};
    }
    return {};
}

enum Outcome { Updated, Duplicate, NoCep, NotFound, TooLate, Invalid, AlreadyCoded, Outcomes };

Outcome findCode(const KnownCep& known, QString& line) {
    const QString city = municipalities.text("CIDADEMUN"), state = municipalities.text("ESTADOMUN");
    if (known.cep.isEmpty()) {
        line = "Município sem Cep para pesquisa";
        return NoCep;
    }
    const bool isRight = VALIDA_CEP(known.cep, state, tpinfOPCIONAL);
    const PostalAddress found = isRight ? PESQUISA_CEP(known.cep, msgSEM_MENSAGEM) : PostalAddress();
    const bool isHere = found.city.isEmpty() || VERIFICAseMESMO_MUNICIPIO(found.city, city, msgSEM_MENSAGEM);
    if (found.isFound() && isHere && !found.ibgeCode.isEmpty()) {
        if (municipalities.newCursor()->locate({"CODIBGEMUN"}, {found.ibgeCode})) {
            line = "IBGE já existente na Tabela: " + found.ibgeCode;
            return Duplicate;
        }
        if (VALIDA_CODIGOdoIBGE(found.ibgeCode, state, tpinfOBRIGATORIO) &&
            writeColumn(municipalities, "CODIBGEMUN", found.ibgeCode)) {
            line = "*** IBGE ATUALIZADO ***";
            return Updated;
        }
    }
    if (found.result == "-1") {
        line = "Cep Não Encontrado";
        return NotFound;
    }
    if (found.result == "-3") {
        line = "Tempo excedido";
        return TooLate;
    }
    line = "Cep inválido";
    return Invalid;
}

void printTotals(TznPRINT& print, const int (&counts)[Outcomes]) {
    int missing = 0;
    for (int outcome = 0; outcome < AlreadyCoded; ++outcome) missing += counts[outcome];
    print.CABEC_TOTAISdoPROCESSAMENTO(10, ideempNAO_IDENTIFICA_EMPRESA);
    printCounts(print, {{2, "Municípios pesquisados..............: ", missing + counts[AlreadyCoded]},
                        {2, "Municípios Já com código do IBGE....: ", counts[AlreadyCoded]},
                        {2, "Municípios Sem o Código do IBGE.....: ", missing},
                        {1, "   - Sem o Cep para pesquisa........: ", counts[NoCep]},
                        {1, "   - Com o Cep Não encontrado.......: ", counts[NotFound]},
                        {1, "   - Tempo excedido (não pesquisado): ", counts[TooLate]},
                        {1, "   - Com o Cep inválido.............: ", counts[Invalid]},
                        {1, "   - Municípios com IBGE atualizado.: ", counts[Updated]},
                        {1, "   - Código IBGE em Duplicidade.....: ", counts[Duplicate]}});
}

}  // namespace

void TckpCONTAMUN::CONSISTE_CONTAMUN() {
    REGISTRA("CONSISTE_CONTAMUN");
    QList<Table*> related = {&DMARQUIVOS.TBEMPREINS, &LIVROEST.table};
    for (const Source& source : sources) related << &source.table;
    const OpenTables tables(municipalities, related);
    if (!tables) return;
    if (!znGERAL.KISPESQUISACEP)
        return TznOBRVCL::MENSAGEM(
            "A EMPRESA NÃO ESTÁ AUTORIZADA A EFETUAR PESQUISA DE CEP NA WEB.\r\nPARA PODER UTILIZAR ESSA OPÇÃO SERÁ NECESSÁRIO HABILITAR A OPÇÃO DE PESQUISA DE CEP NA WEB.\r\nPARA TANTO ACESSE A \"Instalação do Sistema Zuno\" E ALTERE E FLAG CORRESPONDENTE.",
            somERRO);
    if (!TEM_PESQUISAdeCEP())
        return TznOBRVCL::MENSAGEM(
            "O SERVIÇO DE PESQUISA DE CEP NA WEB AINDA NÃO FOI CONFIGURADO.\r\nINFORME O ENDEREÇO DO SERVIÇO EM ZUNOINST.INI, SEÇÃO [CEP], CHAVE ENDERECO.",
            somERRO);

    const Printout printout{
        .title = "VALIDAÇÃO DO CÓDIGO DO IBGE DA TABELA DE MUNICÍPIOS",
        .width = 90,
        .explanation = {"   Esta opção irá verificar a existência do Código do IBGE na Tabela",
                        "de Municipios. Caso não exista será pesquisado na Web para tentar",
                        "preenche-lo a partir do Cep encontrado atraves dos municipios",
                        "cadastrados em um dos seguintes arquivos: Cadastro de Clientes,",
                        "Fornecedores, Agencias, Fabricantes e Transportadoras.",
                        "   Fará também a correção da Instalação da Empresa se \"SAO PAULO\""},
        .headings = {"Origem  Nome do Município       Estado  Cep       Ocorrência",
                     "------  -----------------       ------  ---       ----------"}};
    oPRINT.run(printout, [this] {
        if (!VERIFICA_EXISTENCIA_MUNICIPIOdaEMPRESA()) return false;

        const Position position(municipalities);
        oPRINT.IMPINICIALIZA(int(municipalities.recordCount()),
                             "Aguarde. Verificando a " + OBTENCAOdoNOMEdoARQUIVO(municipalities) + "...");
        oPRINT.TITESQ_HORA();
        int counts[Outcomes] = {};
        for (bool found = municipalities.first(); found && !oPRINT.INTERROMPE_EMISSAO();
             found = municipalities.next()) {
            const QString city = municipalities.text("CIDADEMUN"), state = municipalities.text("ESTADOMUN");
            if (!municipalities.isEmpty("CODIBGEMUN")) {
                ++counts[AlreadyCoded];
                continue;
            }
            const KnownCep known = cepIn(city, state);
            QString outcome;
            ++counts[findCode(known, outcome)];
            oPRINT.LINHA(1)
                .COLUNA(0, known.origin, 7)
                .COLUNA(1, city, 25)
                .COLUNA(1, state, 2)
                .COLUNA(4, known.cep, 9)
                .COLUNA(1, outcome);
        }
        printTotals(oPRINT, counts);
        return true;
    });
}
