#include <map>

#include "finance/registers/bank_accounts.h"
#include "framework/reports/amount_columns.h"
#include "framework/text/numbers.h"
#include "orders/record/order_flags.h"
#include "orders/usual_ranges.h"
#include "reports_commercial/sales/billed_sales.h"
#include "reports_commercial/sales/sales_reports.h"

namespace {

// The number of notes, products, services, total and net value.
constexpr AmountColumn kColumns[] = {
    {0, "@E 999,999"}, {1, kMoneyPicture}, {1, kMoneyPicture}, {1, kMoneyPicture}, {1, kMoneyPicture}};

QList<double> amountsOf(const Totals& totals, int divisor = 1) {
    QList<double> amounts;
    for (int i = 0; i < int(std::size(kColumns)); ++i) amounts << CALCULA_MEDIA(totals[i], divisor);
    return amounts;
}

struct TFRMRESFATURAMENTO : Report {
    TFRMRESFATURAMENTO()
        : Report(
              {.routine = "RES_FATURAMENTO",
               .title = "RESUMO DO FATURAMENTO POR PERÍODO",
               .caption = "Parâmetros para o Resumo do Faturamento",
               .explanation =
                   explainSales({"   Esta função irá emitir um Resumo das notas emitidas no período",
                                 "selecionado, com os totais por dia, por mês e geral. Em seguida serão",
                                 "solicitados os parâmetros para seleção das notas."}),
               .waitMessage = "Aguarde. Emitindo o Resumo de Faturamento por período...",
               .headings = {"   Data       No.de      Valor dos      Valor dos    Valor Total  Valor Líquido",
                            "Selecionada   Notas      Produtos        Serviços      da Nota       da Nota",
                            "-----------   -----      ---------       --------      -------       -------"},
               .tables = salesTables()}) {}

    DateRange& period = dates(rangeOfDays("DATAGER", "Data para seleção", {}));
    TextRange& salesmen = codes(rangeOfSalesmen("CODVENPED"), FATURVEN);
    LineEdit& TXTCODCCCPED = code("TXTCODCCCPED", "Conta Corrente", CONTACCC);
    RadioGroup& RADDATASELECIONADA = choice("RADDATASELECIONADA", "Data para seleção",
                                            {"Data de Emissão da nota", "Data de Vecto da fatura"});
    QCheckBox& CHKLISTACLI = option("CHKLISTACLI", "Apresenta os totais por data (dia)?", true);

    bool isByDueDay() const { return RADDATASELECIONADA.index() == 1; }

    bool gather(std::map<QDate, Totals>& days) {
        const char* const column = isByDueDay() ? "VECTOPED" : "DATCONTPED";
        return forEach(BilledNotes(period, {}, column), [&](const Table& note) {
            const QDate day = note.date(column);
            if (day.isValid() && isOfAccount(note, TXTCODCCCPED) && salesmen.contains(note.text("CODVENPED")))
                days[day].add({1, valueOfGoods(note), note.number("VALSERPED"), note.number("VALCONTPED"),
                               note.number("VALLIQPED")});
        });
    }

    void printLine(int lines, const QString& caption, const QList<double>& amounts) {
        printColumns(oPRINT.LINHA(lines).COLUNA(0, caption, 12), kColumns, amounts);
    }

    void list() override {
        oPRINT.TITESQ_MONTA_GERAL(isByDueDay() ? "Data do Vencimento" : "Data emissão da Nota", period.from,
                                  period.to);
        oPRINT.TITESQ_MONTA_GERAL("Conta corrente", TXTCODCCCPED.text());
        showSelection(salesmen);
        std::map<QDate, Totals> days;
        if (!gather(days)) return;
        int months = 0;
        GroupBreaks byMonth({[&](const QString& month, const Totals& totals) {
            printLine(2, "Mês " + month + ":", amountsOf(totals));
            ++months;
        }});
        if (!forEach(days, [&](const auto& entry) {
                const auto& [day, totals] = entry;
                const bool followsMonth = byMonth.enter({day.toString("MM/yyyy")}) && months > 0;
                if (CHKLISTACLI.isChecked())
                    printLine(followsMonth ? 2 : 1, day.toString("dd/MM/yyyy"), amountsOf(totals));
                byMonth.add(amountsOf(totals));
            }))
            return;
        if (wasStopped()) return;
        byMonth.end();
        printLine(2, "Total Geral:", amountsOf(byMonth.total()));
        printLine(2, "Media Mensal", amountsOf(byMonth.total(), months));
    }
};

}  // namespace

void RES_FATURAMENTO() {
    TFRMRESFATURAMENTO().run();
}
