#include "fiscal_files/in86/groups.h"

#include "framework/reports/report_totals.h"

bool In86Tally::takes(bool isSelected, double value) {
    ++KTOTREGLIDOS;
    if (!isSelected) return false;
    ++KTOTREGSEL;
    KTOTVALTOTAL += value;
    return true;
}

void In86File::reportCount(const char* label, int count) {
    totals << label + numberInColumn(count, "@E 9999,999");
}

void In86File::reportAmount(const char* label, double amount) {
    totals << label + numberInColumn(amount, "@E 999,999,999,999.99");
}

static void GRAVA_491_CADASTROdePESSOAS_JURIDICASeFISICAS(In86Run& run, In86File& file) {
    file.addAll(run.cited.persons, "Aguarde. Gravando os registros de Pessoas Jurídicas e Físicas...");
    file.reportWritten("        Total Registros Gravados: ");
}

static void GRAVA_495_TABELAdeMERCADORIASeSERVICOS(In86Run& run, In86File& file) {
    file.addAll(run.cited.items, "Aguarde. Gravando os registros de Mercadorias/Servicos...");
    file.reportWritten("Total de Registros Gravados........: ");
}

const QList<In86Group>& in86Groups() {
    // clang-format off
    static const QList<In86Group> groups{
        {"4.1.1", "CHK411LACTOSCONTABEIS", "Lançamentos Contábeis",
         "411LancamentosContabeis", "ARQUIVO DE LANÇAMENTOS CONTÁBEIS",
         284, {znCTGERAL}, GRAVA_411_LACTOSCONTABEIS},
        {"4.1.2", "CHK412SALDOSMENSAIS", "Saldos Mensais",
         "412SaldosMensais", "ARQUIVO DE SALDOS MENSAIS",
         106, {znCTGERAL}, GRAVA_412_SALDOSMENSAIS},
        {"4.2.1", "CHK421PAGTOSRECTOS", "Pagamentos/Recebimentos",
         "421PagtosRectos", "ARQUIVO DE PAGAMENTOS/RECEBIMENTOS",
         178, {znCONTAS}, GRAVA_421_PAGTOSRECTOS, "4.9.1"},
        {"4.3.1", "CHK431NOTASMERCADORIAS", "Notas Mercadorias/Serviços (Fatura)",
         "431MestreMercadoriasServicos", "ARQUIVO MESTRE DE MERCADORIAS DAS NOTAS EMITIDAS",
         440, {znFATURA}, GRAVA_431_MESTREdeMERCADORIASeSERVICOS, "4.9.1"},
        {"4.3.2", "CHK432ITENSNOTASMERCADORIAS", "Itens das Notas Mercadorias (Fatura)",
         "432ItensMercadoriasServicos", "ARQUIVO DE ITENS DE MERCADORIAS DAS NOTAS EMITIDAS",
         302, {znFATURA}, GRAVA_432_ITENSdeMERCADORIASeSERVICOS, "4.9.5"},
        {"4.3.5", "CHK435NOTASSERVICOS", "Notas Serviços (Fatura ou Fiscal)",
         "435MestreNotasServicos", "ARQUIVO MESTRE DE NOTAS FISCAIS DE SERVIÇO",
         110, {znFATURA, znLIVROS}, GRAVA_435_MESTREdasNOTASSERVICOS, "4.9.1"},
        {"4.3.6", "CHK436ITENSNOTASSERVICOS", "Itens das Notas Serviços (Fatura ou Fiscal)",
         "436ItensNotasServicos", "ARQUIVO DE ITENS DE NOTAS FISCAIS DE SERVIÇO",
         163, {znFATURA, znLIVROS}, GRAVA_436_ITENSdasNOTASSERVICOS, "4.9.5"},
        {"4.5.1", "CHK451MOVTOESTOQUE", "Movimentação de Estoque",
         "451ControleEstoque", "ARQUIVO DE CONTROLE DE ESTOQUE",
         154, {znESTOQUE}, GRAVA_451_MOVTOESTOQUE, "4.9.5"},
        {"4.5.2", "CHK452REGISTROINVENTARIO", "Registro de Inventário",
         "452RegistroInventario", "ARQUIVO DE REGISTRO DE INVENTÁRIO",
         66, {znESTOQUE}, GRAVA_452_REGISTROINVENTARIO, "4.9.5"},
        {"4.7.1", "CHK471CADASTROBENS", "Cadastro de Bens",
         "471CadastroBens", "ARQUIVO DE CADASTRO DE BENS",
         271, {znATIVO}, GRAVA_471_CADASTROBENS},
        {"4.9.1", "CHK491CADASTROdePESSOAS", "Cadastro Pessoas Jurídicas e Físicas",
         "491PessoasJuridicasFisicas", "ARQUIVO DE CADASTRO DE PESSOAS JURIDICAS E FISICAS",
         264, {}, GRAVA_491_CADASTROdePESSOAS_JURIDICASeFISICAS},
        {"4.9.2", "CHK492PLANOCONTAS", "Plano de Contas",
         "492PlanoContas", "TABELA DE PLANO DE CONTAS",
         110, {znCTGERAL}, GRAVA_492_PLANOCONTAS},
        {"4.9.3", "CHK493CENTROCUSTO", "Centro de Custo",
         "493CentroCusto", "TABELA DE CENTRO DE CUSTO",
         81, {znCTGERAL}, GRAVA_493_CENTROCUSTO},
        {"4.9.5", "CHK495MERCADORIASeSERVICOS", "Tabela de Mercadorias/Serviços",
         "495TabelaMercadoriasServicos", "TABELA DE MERCADORIAS / SERVICOS",
         73, {znFATURA, znLIVROS}, GRAVA_495_TABELAdeMERCADORIASeSERVICOS}};
    // clang-format on
    return groups;
}
