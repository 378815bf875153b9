#include "fiscal_books/accounting/chart/chart.h"
#include "fiscal_books/accounting/chart/period_values.h"
#include "framework/codes/code_tables.h"
#include "framework/codes/registration_numbers.h"
#include "framework/reports/report.h"
#include "framework/state/state.h"
#include "framework/tables/data_modules.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/code_masks.h"
#include "framework/ui/messages.h"
#include "utilities/listings/listings.h"

using namespace TznOBRVCL;

namespace {

// Accounts are compared down to the grade of the first one, so that those below them are taken too.
struct AccountRange : TextRange {
    using TextRange::TextRange;
    bool take() override {
        from = LIMPA_CONTA_CONTABIL(first.text());
        to = LIMPA_CONTA_CONTABIL(last.text());
        if (to.isEmpty()) to = from;
        m_isOpen = to.isEmpty();
        return from <= to;
    }
    bool holds(const QString& account) const {
        const qsizetype length = (from.isEmpty() ? to : from).size();
        const QString code = account.left(length);
        return m_isOpen || (from <= code && code <= to.left(length));
    }
};

struct TFRMCONTBPLALISTARESUMO : Report {
    TFRMCONTBPLALISTARESUMO()
        : Report(
              {.routine = "CONTBPLA_LISTARESUMO",
               .title = "LISTAGEM DO PLANO DE CONTAS",
               .caption = "Parâmetros para listagem do Plano de contas",
               .width = 85,
               .explanation = {"   Esta função irá efetuar a listagem do Plano de contas Contábeis, da",
                               "empresa. Normalmente ela e utilizada para classificação de documentos",
                               "para posterior lançamento no sistema. Poderá ser utilizada também para",
                               "fazer parte integrante da encadernação do Livro Diário, ao final do",
                               "mesmo, para apresentar todas as contas que foram utilizadas durante o",
                               "exercício. Neste caso a sequência de numeração deverá obedecer a já",
                               "utilizada para a emissão dos demais relatórios que serão encadernados.",
                               "   A ordem de emissão da listagem poderá ser pelo próprio código da",
                               "conta ou em ordem alfabética do nome da mesma. Poderá ainda ser feita",
                               "uma seleção de contas específicos, como fornecedores, clientes, etc..."},
               .waitMessage =
                   "Aguarde. Imprimindo o " + OBTENCAOdoNOMEdoARQUIVO(DMCTGERAL.TBCONTBPLA) + "...",
               .headings = {" Código da Conta", "Reduzido Completo          Tipo/Grau        Nome da Conta",
                            "-------- --------          ---------        -------------"},
               .tables = {&DMCTGERAL.TBCONTBPLA, &DMARQUIVOS.TBEMPREINS}}) {}

    Table& chart = DMCTGERAL.TBCONTBPLA;
    AccountRange& accounts = addRange<AccountRange>(
        {"CODIGOPLA", "Seleção por conta contábil", "CONTA CONTÁBIL INICIAL MAIOR QUE CONTA FINAL."},
        *new TznGETCODIGO(maskOf(tpediContaContabil)), *new TznGETCODIGO(maskOf(tpediContaContabil)));
    RadioGroup& RADORDEMEMISSAO = choice("RADORDEMEMISSAO", "Ordem de emissão",
                                         {"pelo Código da conta", "Alfabética do nome da conta"});
    QCheckBox& CHKEMITEDATAeHORA = option("CHKEMITEDATAeHORA", "Imprime Data e Hora da emissão ?");

    TsubgrpAPURACAO osubgrpAPURACAO;
    QString heading;

    bool prepare() override {
        oPRINT.COLESQ = znGERAL.KCOLESQENC;
        oPRINT.KQUALTITULO = tpdTITULO_FOLHA;
        return (chart.isOpen() && chart.first()) ||
               APRESENTA_KMENS("NÃO EXISTEM DADOS NO ARQUIVO PARA LISTAGEM.");
    }

    bool checkSelection() override {
        return accounts.from.isEmpty() || znintCONTABIL.TBDEFGRAUSCTB.gradeOf(accounts.from) > 0 ||
               refuse(accounts.first, "CONTA CONTÁBIL INICIAL INFORMADA INVALIDA.");
    }

    void list() override {
        const bool isByName = RADORDEMEMISSAO.index() == 1;
        if (isByName) oPRINT.oindauxCRIACAO.CRIACAO_INDICE(chart, "GRAUPLA+NOMEPLA");
        oPRINT.KTITULOdaDIREITA =
            TzncnpjieTRATA::CGC_EDITA(DMARQUIVOS.TBEMPREINS.text("CGCINS"), saidaCOMPLETA, cnpjcpfCOM_PREFIXO)
                .trimmed();
        oPRINT.TITESQ_DATA_HORA(CHKEMITEDATAeHORA.isChecked());

        int analytic = 0, synthetic = 0;
        forEach(chart, [&] {
            if (!accounts.holds(chart.text("CODIGOPLA"))) return;
            if (!isByName) printHeading();
            printAccount();
            ++(chart.text("TIPOPLA") == "A" ? analytic : synthetic);
        });
        if (analytic + synthetic == 0) return;
        oPRINT.LINHA(2).COLUNA(11, "Contas Sintéticas: " + TRANSF(synthetic, "@E 99,999"));
        oPRINT.LINHA(1).COLUNA(11, "Contas Analíticas: " + TRANSF(analytic, "@E 99,999"));
        oPRINT.LINHA(1).COLUNA(11, "  Total de Contas: " + TRANSF(analytic + synthetic, "@E 99,999"));
    }

    // Above the first account of each group and sub-group.
    void printHeading() {
        osubgrpAPURACAO.APURACAOdoSUB_GRUPO();
        QString text = TznADM::ADM_TRGRUPOxxx(trgrupoCODIGOtoCAB_PLANO, chart.text("GRUPOPLA")).toString();
        if (osubgrpAPURACAO.vtSUBGRUPLA != "N")
            text += " / " + CONTBPLA_TRSUBGRUPLA(osubgrpAPURACAO.vtSUBGRUPLA);
        if (std::exchange(heading, text) != text) oPRINT.TEXTO_CENTRALIZADO_SUBLINHADO(2, text);
    }

    void printAccount() {
        const int reduced = chart.integer("CODREDUZ");
        oPRINT.LINHA(1)
            .COLUNA(0, reduced == 0 ? QString(5, ' ') : INTtoSTR_ESPACOS(reduced, 5))
            .COLUNA(4, chart.text("CODIGOPLA"), 20)
            .COLUNA(1, chart.text("TIPOPLA"), 1)
            .COLUNA(1, chart.text("GRAUPLA"), 1)
            .COLUNA(2 * std::clamp(chart.integer("GRAUPLA"), 1, 6), chart.text("NOMEPLA"));
    }
};

}  // namespace

void CONTBPLA_LISTARESUMO() {
    TFRMCONTBPLALISTARESUMO().run();
}
