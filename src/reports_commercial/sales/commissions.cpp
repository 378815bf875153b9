#include <map>

#include "framework/reports/amount_columns.h"
#include "framework/text/numbers.h"
#include "orders/usual_ranges.h"
#include "reports_commercial/sales/billed_sales.h"
#include "reports_commercial/sales/sales_reports.h"

namespace {

enum Amount { Notes, Instalments, Base, Commission, Discount, Withheld, Net };

constexpr const char *kSum = "@E 999,999,999,999.99", *kRate = "@E 99.99";
constexpr AmountColumn kUpToDiscount[] = {
    {0, kSum}, {1, kSum}, {1, kSum}, {1, "@E 9,999,999,999.99"}, {1, kMoneyPicture}};
constexpr double kExempt = 99.99;  // as a salesman's rate of income tax

double usualTaxRate() {
    return DMARQUIVOS.TBARQINS.number("PERIRVEN");
}

double taxRateOf(const QString& salesman) {
    const double own = FATURVEN.seek({salesman}) ? FLOAT_ROUND(FATURVEN.table.number("PERIRVEN"), 2) : 0;
    return own == kExempt ? 0 : own == 0 ? usualTaxRate() : own;
}

QList<double> amountsOf(const Table& note) {
    double net = 0, base = 0;
    for (const TKTBFATURA& instalment :
         FATURPAR_LEITEM(note.integer("NUMEROPED"), note.integer("TOTPARCPED"))) {
        net += instalment.PAR_VALLIQPAR;
        base += commissionBase(instalment);
    }
    return {note.number("VALCONTPED"), net, base, note.number("VALCOMIPED")};
}

struct TFRMRELCOMISSAOVENDEDOR : Report {
    TFRMRELCOMISSAOVENDEDOR()
        : Report(
              {.routine = "REL_COMISSAOVENDEDOR",
               .title = "RELATÓRIO DE COMISSÕES POR VENDEDOR",
               .caption = "Relatório de Comissões por vendedor",
               .width = 130,
               .explanation =
                   explainSales({"   Esta função irá emitir um Relatório com as comissões devidas aos",
                                 "vendedores e representantes no período selecionado. Em seguida poderão",
                                 "ser selecionados os vendedores desejados.",
                                 "   Poderá ser informado um percentual, que será descontado do total",
                                 "da comissão de cada vendedor. Normalmente é usado para retirar o IPI",
                                 "já incluído no preço de venda."}),
               .waitMessage = "Aguarde. Emitindo o Relatório de Comissões por Vendedor...",
               .headings =
                   {"   Total do Pedido     Total Parcelas   Base da comissão   Total comissão    Desconto (R$ e %)    IRRF (R$ e %)   Líquido a Pagar",
                    "   ---------------     --------------   ----------------   --------------    -----------------    -------------   ---------------"},
               .tables = salesTables() << &DMFATURA.TBFATURPAR}) {}

    DateRange& period = dates(rangeOfIssueDays("Data emissão da Nota"));
    TextRange& salesmen = codes(rangeOfSalesmen("CODVENPED"), FATURVEN);
    TZNGETFLOAT& TXTPERCIPI = single("TXTPERCIPI", "% para desconto [ para IPI ]", *new TZNGETFLOAT(2, 2));

    Totals all;

    bool prepare() override {
        oPRINT.AADD("% para IR retido na fonte: " + TRANSF(usualTaxRate(), "@E 999.99"));
        return true;
    }

    // The line of totals has blanks for the rates.
    void printAmounts(const auto& amounts, const QString& discountRate, const QString& taxRate) {
        printColumns(oPRINT.LINHA(1), kUpToDiscount, amounts);
        oPRINT.COLUNA(1, discountRate, 5)
            .COLUNA(1, amounts[Withheld], "@E 999,999.99")
            .COLUNA(1, taxRate, 5)
            .COLUNA(1, amounts[Net], "@E 99,999,999,999.99");
    }

    void printSalesman(const QString& code, const Totals& sums) {
        const double discountRate = TXTPERCIPI.ASFLOAT(), taxRate = taxRateOf(code);
        const double commission = FLOAT_ROUND(sums[Commission], 2);
        const double discount = FLOAT_ROUND(commission * discountRate / 100, 2);
        const double withheld = FLOAT_ROUND(FLOAT_ROUND(commission - discount, 2) * taxRate / 100, 2);
        const QList<double> amounts{sums[Notes],
                                    sums[Instalments],
                                    sums[Base],
                                    commission,
                                    discount,
                                    withheld,
                                    commission - discount - withheld};
        oPRINT.LINHA(1).COLUNA(
            0, code + " - " +
                   (FATURVEN.seek({code}) ? FATURVEN.table.text("NOMEVEN")
                                          : "VENDEDOR INEXISTENTE NO CADASTRO DE COLABORADORES"));
        printAmounts(amounts, TRANSF(discountRate, kRate), TRANSF(taxRate, kRate));
        all.add(amounts);
    }

    void list() override {
        showSelection(period, salesmen);
        std::map<QString, Totals> bySalesman;
        const bool isRead = forEach(BilledNotes(period), [&](const Table& note) {
            const QString salesman = note.text("CODVENPED");
            if (!salesman.isEmpty() && salesmen.contains(salesman)) bySalesman[salesman].add(amountsOf(note));
        });
        if (!isRead) return;
        if (!forEach(bySalesman, [this](const auto& entry) { printSalesman(entry.first, entry.second); }))
            return;
        oPRINT.LINHA(2).COLUNA(0, "Total do Período: ");
        printAmounts(all, {}, {});
    }
};

}  // namespace

void REL_COMISSAOVENDEDOR() {
    TFRMRELCOMISSAOVENDEDOR().run();
}
