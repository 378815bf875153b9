#include "framework/codes/code_tables.h"
#include "framework/codes/fiscal/tax_situations.h"
#include "framework/codes/suite_codes.h"
#include "framework/reports/text_report.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "products/fiscal/cfop.h"
#include "products/fiscal/cfop_form.h"
#include "products/fiscal/simples_situations.h"

static Table& codes = DMLIVROS.TBLIVROFIS;

const Register LIVROFIS{
    .table = codes,
    .nameColumn = "NOMEFIS",
    .notInformed = "CÓDIGO FISCAL NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO FISCAL INFORMADO INEXISTENTE NA TABELA DE CODIFICAÇÃO FISCAL: %1",
    .alreadyExists = "INCLUSÃO DE CÓDIGO FISCAL JÁ EXISTENTE NA TABELA DE CODIFICAÇÃO FISCAL.",
    .right = 115,
    .form = openCfopForm,
    .isDuplicable = true,
    .columns = {{"C.F.O.P.", "CODIGOFIS", 125}, {"Descrição do Código", "NOMEFIS", 760}},
    .criteria = {{"C.F.O.P.", "CODIGOFIS"},
                 {"CFOP de Contra Partida", "CODENTFIS"},
                 {"Depósito de Contra Partida", "DEPCPARFIS"},
                 {"Descrição do Código", "NOMEFIS"},
                 {"Natureza da Operacao", "NATUREFIS"},
                 {"Tipo de operação[C,V,T,D,O]", "OPERAFIS"}},
    .deletionLog = "Exc.: {CODIGOFIS}",
};

// "1.000" is the title of a group and no code.
static bool isCode() {
    return codes.text("CODIGOFIS").mid(2, 2) != "00";
}

static QStringList explanation(const QString& content) {
    return {"   Esta função irá emitir uma listagem contendo todos os itens de",
            "Codificação fiscal informados até o momento ao sistema, contendo as", content,
            "   A emissão será sempre ordenada pelo código fiscal, para facilitar",
            "a consulta e conferência dos mesmos. "};
}

static QString yesOrNo(TflgFLAGFIS flag, TtrsnOPCAO whenBlank) {
    return TRSIMNAO(ABREFLAG(flag), sdaSEM_CODIGO, whenBlank);
}

static void printCode(TznPRINT& print) {
    const QString cfop = codes.text("CODIGOFIS");
    print.LINHA(2).COLUNA(0,
                          "CFOP: " + cfop + " - " + codes.text("NOMEFIS") + " - " + codes.text("NATUREFIS"));
    const QString base = TznADM::ADM_TRMATBASFxxx.textOf(codes.text("MATBASFFIS"));
    const QString stock = LIVROFIS_TRMOVESTFIS.textOf(ABREFLAG(flg11MOVESTFIS));
    print.LINHA(1)
        .COLUNA(0, codes.text("CODEVEFIS"), 10)
        .COLUNA(2, TznADM::ADM_TRCODFISxxx(trcodfisCODFIStoENTRADAouSAIDA, cfop))
        .COLUNA(7, TznADM::ADM_TRCODFISxxx(trcodfisCODFIStoORIGEMouDESTINO, cfop))
        .COLUNA(5, codes.text("CODENTFIS"), 15)
        .COLUNA(1, codes.text("OPERAFIS"), 1)
        .COLUNA(7, base, 10)
        .COLUNA(8, ABREFLAG(flg01EMITDUPFIS), 1)
        .COLUNA(4, ABREFLAG(flg03CONDIPFIS), 1)
        .COLUNA(4, yesOrNo(flg13BASICMDENT, trsnASSUME_NAO))
        .COLUNA(4, BOLtoSTR(IDENTIFICAseCALCULA_SUBSTITUICAO(cfop)))
        .COLUNA(4, yesOrNo(flg14SOMACESIPI, trsnASSUME_SIM))
        .COLUNA(4, yesOrNo(flg15CALCARTRIB, trsnASSUME_SIM))
        .COLUNA(2, codes.text("CSTICMFIS"), 3)
        .COLUNA(2, codes.text("CSTPISFIS"), 2)
        .COLUNA(4, codes.text("CSTFINFIS"), 2)
        .COLUNA(3, codes.text("CSTIPIFIS"), 2)
        .COLUNA(0, "/")
        .COLUNA(0, codes.text("CENQIPIFIS"), 3)
        .COLUNA(1, stock.left(3));
}

static void printDetails(TznPRINT& print) {
    const auto line = [&](const char* caption, const char* column, const QString& text) {
        if (!codes.isEmpty(column)) print.CHARcomCABEC(1, 10, caption + text);
    };
    const QString deposit = codes.text("DEPCPARFIS");
    const auto deposits = DMESTOQUE.TBESTOQtde.newCursor();
    line("Depósito de contra-partida: ", "DEPCPARFIS",
         deposits->seek(deposit) ? deposit + " - " + deposits->text("NOMETDE")
                                 : INFORMAcodigoINEXISTENTE(deposit));
    line("Obs.Padrão: ", "OBSPADFIS", codes.text("OBSPADFIS"));
    line("CSO do SN: ", "CSOSNFIS", CSOSN_PESQNOME(codes.text("CSOSNFIS")));
}

// Relief from the IPI must name its legal framework.
static bool lacksFramework() {
    return TmanCST_IPI().isRelief(codes.text("CSTIPIFIS")) && codes.isEmpty("CENQIPIFIS");
}

void LIVROFIS_LISTA() {
    REGISTRA("=1=>LIVROFIS_LISTA");
    const OpenTables deposits(DMESTOQUE.TBESTOQtde);
    if (!deposits) return;
    QString group;
    int divergent = 0;
    const auto printRow = [&](TznPRINT& print) {
        const QString cfop = codes.text("CODIGOFIS");
        if (cfop.left(2) != group) {
            group = cfop.left(2);
            print.TEXTO_CENTRALIZADO_SUBLINHADO(2, TznADM::ADM_TRCODFISxxx(trcodfisCODFIStoTEXTO, cfop));
        }
        printCode(print);
        printDetails(print);
        if (!lacksFramework()) return;
        print.CHARcomCABEC(1, 10, "CÓDIGO DE ENQUADRAMENTO LEGAL DO IPI NÃO FOI INFORMADO.DIVERGENTE");
        ++divergent;
    };
    LIVROFIS.LISTA(
        {.title = "TABELA DE CODIFICAÇÃO FISCAL",
         .width = 130,
         .explanation = explanation("informações de código, nome, descrição da Natureza, etc..."),
         .headings =
             {" Evento    Tipo  Origem/  Contra                     Base         Emite      ICMS   Sub.  Soma  Calc. ------- CST -------   Movta",
              "Contábil  (E/S)  Destino  Partida      Operação   faturamento?    Dupl. DIPI dentro Trib. Aces. Carga ICMS PIS Cofins IPI  Estoque",
              "--------   ---   -------  -------      --------   ------------    ----- ---- ------ ----- ----- ----- ---- --- ------ ---  -------"},
         .isListed = isCode,
         .record = printRow,
         .totalColumn = 24,
         .total = "Total de CFOPs listados....: ",
         .end = [&](TznPRINT& print) {
             print.LINHA(1).COLUNA(
                 24, QString("Códigos COM divergências...: %1 [Pesquisar no relatorio: \"DIVERGENTE\"]")
                         .arg(divergent));
         }});
}

void LISTA_NATUREZA_OPERACAO() {
    REGISTRA("=1=>LISTA_NATUREZA_OPERACAO");
    LIVROFIS.LISTA(
        {.title = "LISTAGEM DA NATUREZA DA OPERAÇÃO DA TABELA DE CODIFICAÇÃO FISCAL",
         .explanation = explanation("informações de código, natureza da operacao, etc..."),
         .headings = {"                                                          Data  da      Última",
                      "Código          Natureza da Operação                      Inclusão     Alteração",
                      "------          --------------------                      --------     ---------"},
         .isListed = isCode,
         .record =
             [](TznPRINT& print) {
                 print.LINHA(1)
                     .COLUNA(0, codes.text("CODIGOFIS"), 15)
                     .COLUNA(1, codes.text("NATUREFIS"), 40)
                     .COLUNA(1, codes.date("DATAINC"))
                     .COLUNA(3, codes.date("DATAALT"));
             },
         .totalColumn = 24,
         .total = "Total de CFOPs listados: "});
}
