#include "finance/registers/bank_accounts.h"
#include "framework/reports/amount_columns.h"
#include "framework/tables/table_groups.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "orders/order_history.h"
#include "reports_commercial/analysis/analysis_reports.h"
#include "reports_commercial/sales/billed_sales.h"

using TznOBRVCL::DTOC;

namespace {

enum Amount { Note, Instalment, Inss, Iss, Irrf, Pis, Cofins, Csll, Net, Difference };
constexpr const char* kFromInstalmentToNet[] = {"VALTOTPAR", "VALRETINS", "VALRETISS", "VALRETIRF",
                                                "VALRETPIS", "VALRETFIN", "VALRETCSO", "VALLIQPAR"};
constexpr const char* kTax = "@E 999,999.99";
constexpr AmountColumn kColumns[] = {{1, kMoneyPicture}, {1, kMoneyPicture}, {1, kTax},
                                     {1, kTax},          {1, kTax},          {1, kTax},
                                     {1, kTax},          {1, kTax},          {1, kMoneyPicture}};
constexpr double kRoundingTolerance = 0.02;

// The orders or their history, standing on the instalment's order; null when neither has it.
const Table* orderOf(const Table& instalment) {
    for (Table* orders : {&DMFATURA.TBFATURPED, &DMFATURA.TBFATURHPE})
        if (orders->seek(instalment.integer("NUMPEDPAR"))) return orders;
    return nullptr;
}

QList<double> amountsOf(const Table& instalment, const Table& note) {
    QList<double> amounts{note.number("VALCONTPED")};
    for (const char* column : kFromInstalmentToNet) amounts << instalment.number(column);
    double difference = amounts[Instalment];
    for (int part = Inss; part <= Net; ++part) difference -= amounts[part];
    difference = FLOAT_ROUND(difference, 2);
    return amounts << (std::abs(difference) > kRoundingTolerance ? difference : 0);
}

struct TFRMR01VECTOPAR : Report {
    TFRMR01VECTOPAR()
        : Report(
              {.routine = "R01_VECTOPAR",
               .title = "RELATÓRIO DE FATURAMENTO DIÁRIO POR VENCIMENTO",
               .caption = "Parâmetros para o Faturamento diário por vencimento",
               .width = 134,
               .explanation = {"   Esta função irá emitir um Relatório considerando todas as parcelas",
                               "do faturamento já efetuado, dentro de um período que será informado",
                               "em seguida. Irá totalizar esse faturamento por data do vencimento.",
                               "   As Notas que eventualmente foram canceladas, não serão aqui",
                               "consideradas. Pedidos cadastrados com codificação fiscal que não",
                               "seja Base de Faturamento, também não serão consideradas."},
               .waitMessage = "Aguarde. Emitindo o relatório de faturamento diário...",
               .headings =
                   {"           No. da          Valor Total    Valor Total   Valor do   Valor do   Valor do   Valor do   Valor da   Valor da     Líquido da",
                    "Cliente    NF/RPS Parcela    da nota      da  parcela     INSS        ISS       IRRF        PIS      COFINS      CSLL        Parcela",
                    "--------   ------ -------  -----------    -----------   --------   --------  ---------   --------   --------   --------     ----------"},
               .tables = FATURPED_ARQUIVOS() << &DMFATURA.TBFATURPAR}) {}

    DateRange& period = dates({"VECTOPAR", "Data do vencimento",
                               "DATA DO VENCIMENTO DA PARCELA INICIAL MAIOR QUE DATA FINAL.", "Vencimento"});
    LineEdit& TXTCODCCCPED = code("TXTCODCCCPED", "Conta Corrente", CONTACCC);
    QCheckBox& CHKLISTADADOS =
        remembered(option("CHKLISTADADOS", "Lista dados complementares com cada nota fiscal ?"),
                   "RELDIARIOVECTO", "LSTDVIMPOSTOS");

    GroupBreaks byDay{{[this](const QString& day, const Totals& totals) {
        oPRINT.LINHA(2).COLUNA(2, "Total dia " + day + ":");
        printAmounts(totals);
    }}};

    bool isSelected(const Table& instalment) const {
        if (!period.contains(instalment.date("VECTOPAR"))) return false;
        const Table* note = orderOf(instalment);
        return note && !REL_NAOeBASEFATURAMENTO(*note) && isOfAccount(*note, TXTCODCCCPED) &&
               instalment.integer("NUMPARCPAR") <= note->integer("TOTPARCPED");
    }

    template <class Amounts>
    void printAmounts(const Amounts& amounts) {
        printColumns(oPRINT, kColumns, amounts);
        if (FLOAT_ROUND(amounts[Difference], 2) != 0)
            oPRINT.LINHA(1)
                .COLUNA(91, "Diferença Parcela X Líquido: ")
                .COLUNA(0, amounts[Difference], kMoneyPicture);
    }

    void printInstalment(const Table& instalment, const Table& note) {
        const QString day = DTOC(instalment.date("VECTOPAR"));
        if (byDay.enter({day})) {
            oPRINT.MANTEM_JUNTAS(4);
            oPRINT.LINHA(2).COLUNA(2, "Vencimento: " + day).LINHA(1);
        }
        const int number = instalment.integer("NUMPARCPAR");
        QList<double> amounts = amountsOf(instalment, note);
        oPRINT.LINHA(1)
            .COLUNA(0, note.text("CODCLIPED"), 10)
            .COLUNA(1, note.number("NUMNFPED"), "999999")
            .COLUNA(1, QString::asprintf("%02d/%02d", number, note.integer("TOTPARCPED")));
        printAmounts(amounts);
        if (CHKLISTADADOS.isChecked())
            oPRINT.LINHA(1)
                .COLUNA(18, "No. NFeS: " + numberInColumn(note.number("NUMNFEPED"), "99999999"))
                .COLUNA(3, "No. Pedido: " + TRANSF(note.number("NUMEROPED"), "9999999"))
                .COLUNA(3, "Cond.Pagto: " + note.text("CODTCPPED").leftJustified(3))
                .COLUNA(3, "Data emissão: " + DTOC(note.date("DATCONTPED")));
        if (number != 1) amounts[Note] = 0;  // each note counts once
        byDay.add(amounts);
    }

    void list() override {
        showSelection(period);
        oPRINT.TITESQ_MONTA_GERAL("Conta corrente", TXTCODCCCPED.text());
        Table& instalments = DMFATURA.TBFATURPAR;
        SortedRecords due;
        forEach(instalments, [&] {
            if (isSelected(instalments))
                due.add(instalments, instalments.evaluate("DTOS(VECTOPAR)+STR( NUMPEDPAR, 7 )"));
        });
        if (!forEach(due, [this](const Table& instalment) {
                if (const Table* note = orderOf(instalment)) printInstalment(instalment, *note);
            }))
            return;
        end(byDay);
        const Totals& total = byDay.total();
        oPRINT.LINHA(2).COLUNA(0, "Total geral do período:");
        printAmounts(total);
        oPRINT.LINHA(1)
            .COLUNA(73, "Total geral de PIS/COFINS/CSLL:")
            .COLUNA(1, total[Pis] + total[Cofins] + total[Csll], kMoneyPicture);
    }
};

}  // namespace

void R01_VECTOPAR() {
    TFRMR01VECTOPAR().run();
}
