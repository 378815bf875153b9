#include "framework/codes/dates.h"
#include "framework/codes/registration_numbers.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/data_modules.h"
#include "framework/text/numbers.h"
#include "reports_fiscal/note_columns.h"
#include "reports_fiscal/withholding/withholding_reports.h"

using namespace fiscalReports;

namespace {

struct TFRMRELARQUIVOTOTAIS : Report {
    TFRMRELARQUIVOTOTAIS()
        : Report(
              {.routine = "REL_ARQUIVOTOTAIS",
               .title = "LISTAGEM DO ARQUIVO DE TOTAIS PAGOS/RECEBIDOS",
               .caption = "Listagem do Arquivo de Totais Pagos/Recebidos",
               .width = 110,
               .explanation = {"   Esta função irá listar o Arquivo de Totais Pagos/Recebidos, que",
                               "serve de conta corrente para o controle da retenção do", "PIS/COFINS/CSLL.",
                               "   Somente serão listados os registros que apresentarem alguma",
                               "totalização ou saldo."},
               .waitMessage =
                   "Aguarde. Listando o " + TBNOMEARQ(DMCONTAS.TBCONTAATL.number()).description + "...",
               .headings =
                   {"                          Mês                          Código do          Total      Já utilizado     Último",
                    "CNPJ do Cli/For.    Tipo  Refer.   CNPJ da empresa     Cli/For.         acumulado     como base    faturamento",
                    "----------------    ----  ------   ---------------     ---------        ---------    ------------  -----------"},
               .tables = {&DMCONTAS.TBCONTAATL}}) {}

    TextRange& parties = texts({"CLIFORTOT", "Código do Cliente/Fornecedor",
                                "CÓDIGO DO CLIENTE/FORNECEDOR INICIAL MAIOR QUE CÓDIGO FINAL."},
                               10);
    CONTROL(TZNGETMES, TXTMESREFTOTINI);

    Table& totals = DMCONTAS.TBCONTAATL;

    void layOutRest(Panel page) override {
        page.group("Mês de referência").row("Inicial", TXTMESREFTOTINI, "[ Se não informado emite tudo ]");
    }

    bool checkSelection() override {
        return TznDATAS::STRING_TO_BOOLEAN(dtCONSISTE_MES, TXTMESREFTOTINI.ASSTRING(), tpinfOPCIONAL) ||
               refuse(TXTMESREFTOTINI, KMENS_GERAL);
    }

    // Old records have two digits for the year.
    QString month() const {
        return TznDATAS::MES_CONVERTE(dtINV_AbM5ou7toMMbAAAA7, totals.text("MESREFTOT"));
    }

    bool isSelected() const {
        return firstDayOf(month()) >= firstDayOf(TXTMESREFTOTINI.ASSTRING()) &&
               parties.contains(totals.text("CLIFORTOT")) &&
               (totals.number("FATACUMES") != 0 || totals.number("FATBASMES") != 0);
    }

    void printRecord() {
        oPRINT.LINHA(1)
            .COLUNA(0, TzncnpjieTRATA::CGC_EDITA(totals.text("CODIGOTOT")), 18)
            .COLUNA(2, totals.text("TIPCODTOT") == "C" ? "Clie" : "Forn")
            .COLUNA(2, month(), 7)
            .COLUNA(2, TzncnpjieTRATA::CGC_EDITA(totals.text("FLAG_TOT")), 18)
            .COLUNA(2, totals.text("CLIFORTOT"), 10);
        printColumns(oPRINT, {{2}, {2}}, amountsOf(totals, {"FATACUMES", "FATBASMES"}));
        oPRINT.COLUNA(2, totals.date("DATULTFAT"));
    }

    void printCount(int lines, const char* caption, int count) {
        oPRINT.LINHA(lines).COLUNA(19, caption + TRANSF(count, "@E 9999,999"));
    }

    void list() override {
        int read = 0, listed = 0;
        forEach(totals, [&] {
            ++read;
            if (!isSelected()) return;
            printRecord();
            ++listed;
        });
        if (listed == 0) return;
        printCount(2, "Total de Registros lidos......: ", read);
        printCount(1, "Total de Registros Desprezados: ", read - listed);
        printCount(1, "Total de Registros Listados...: ", listed);
    }
};

}  // namespace

void REL_ARQUIVOTOTAIS() {
    TFRMRELARQUIVOTOTAIS().run();
}
