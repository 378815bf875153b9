// All reports that count the billing tell the same figures, wherever the orders lie.
#include "orders/record/order.h"
#include "platform/ui/controls.h"
#include "reports_commercial/analysis/analysis_reports.h"
#include "reports_commercial/sales/sales_reports.h"
#include "reports_fiscal/billing/billing_reports.h"
#include "support/listings.h"
#include "utilities/cleanup/cleanups.h"
#include "utilities/tool_company.h"

namespace {

struct Period {
    QDate from, to;
};
const Period kYear{{2024, 1, 1}, {2024, 12, 31}}, kFirstHalf{kYear.from, {2024, 6, 30}},
    kSecondHalf{{2024, 7, 1}, kYear.to};

// In cents, so that the expected sums owe nothing to the program's rounding.
struct Billed {
    qint64 products = 0, total = 0;
};

double reais(qint64 cents) {
    return double(cents) / 100;
}

// The amounts of a printed line, in cents.
QList<qint64> centsIn(const QString& line) {
    QList<qint64> amounts;
    for (QString word : line.split(' '))
        if (word.size() > 3 && word[word.size() - 3] == ',')
            amounts << word.remove('.').remove(',').toLongLong();
    return amounts;
}

class YearOfBilling : public ToolTest {
  protected:
    static constexpr int kCustomers = 23, kProducts = 9, kSalesmen = 3;

    YearOfBilling() {
        company.create({"FATURHPE", "FATURPEM", "FATUROPE", "FATURPAR", "FATURVEN", "CONTACLI", "CONTAADM",
                        "LIVROEST", "LIVROFIS", "ESTOQMAT", "ESTOQCLF", "ESTOQMPR", "ESTOQPRE", "CONTATPR",
                        "CONTAMOE", "CONTACOT"});
        for (int i = 0; i < kCustomers; ++i)
            company.add("CONTACLI", {{"CODIGOCLI", codeOf("CLIENTE", i)},
                                     {"ESTADOCLI", i % 3 ? "SP" : "MG"},
                                     {"RAZSOCCLI", codeOf("COMÉRCIO E DISTRIBUIÇÃO SÃO JOÃO ", i)}});
        for (int i = 0; i < kProducts; ++i)
            company.add("ESTOQMAT", {{"CODIGOMAT", codeOf("PRODUTO-", i)},
                                     {"NOMEMAT", codeOf("AÇÚCAR REFINADO ", i)},
                                     {"PRECOVEN", 30.0 + i},
                                     {"CUSTABMAT", 17.35 + i}});
        for (int i = 0; i < kSalesmen; ++i)
            company.add("FATURVEN", {{"CODIGOVEN", codeOf("VEND", i)}, {"NOMEVEN", "CONCEIÇÃO ARAÚJO"}});
        // Some lie just outside the year.
        int number = 0;
        for (QDate day = kYear.from.addDays(-2); day <= kYear.to.addDays(2); day = day.addDays(2))
            addNote(++number, day);
        for (QDate day : {kFirstHalf.to, kSecondHalf.from, kYear.to}) addNote(++number, day);
    }

    static QString codeOf(const char* stem, int number) { return stem + QString::number(101 + number); }

    void addNote(int number, QDate day) {
        qint64 products = 0;
        for (int line = 0; line <= number % 3; ++line) {
            const qint64 quantity = 50 + (number * 613 + line * 97) % 4000,
                         value = quantity * (2999 + number * 7);
            company.add("FATURPEM", {{"NUMPEDPEM", number},
                                     {"TIPODOCPEM", "M"},
                                     {"CODFISPEM", "5.102"},
                                     {"CODMATPEM", codeOf("PRODUTO-", (number + line * 4) % kProducts)},
                                     {"QTDITEPEM", double(quantity)},
                                     {"VALITEPEM", reais(value)},
                                     {"VALCONTPEM", reais(value)}});
            products += value;
        }
        const qint64 ipi = products / 20, services = number % 5 ? 0 : 123'457,
                     total = products + ipi + services;
        const bool isCancelled = number % 17 == 0, isBilling = number % 19 != 0;
        company.add("FATURPED", {{"NUMEROPED", number},
                                 {"NUMNFPED", 1000 + number},
                                 {"DATCONTPED", day},
                                 {"DATAINC", day},
                                 {"VECTOPED", day.addDays(30)},
                                 {"CONTEUDPED", "M"},
                                 {"CODFISPED1", "5.102"},
                                 {"CODCLIPED", codeOf("CLIENTE", number * number % kCustomers)},
                                 {"CODVENPED", codeOf("VEND", number % kSalesmen)},
                                 {"VALMATPED", reais(products)},
                                 {"VALIPIPED", reais(ipi)},
                                 {"VALSERPED", reais(services)},
                                 {"VALCONTPED", reais(total)},
                                 {"VALLIQPED", reais(total)},
                                 {"TOTPARCPED", 2},
                                 {"SITUAPED", isCancelled ? "C" : "S"},
                                 {"EMITENFPED", "S"},
                                 // Its trade bill is never printed: no clean-up takes it.
                                 {"EMITDUPPED", number % 4 == 0 ? "S" : "N"},
                                 {"MATBASFATP", isBilling ? "+" : "N"}});
        for (int part : {1, 2}) {
            const double value = reais(part == 1 ? total / 2 : total - total / 2);
            company.add("FATURPAR", {{"NUMPEDPAR", number},
                                     {"NUMPARCPAR", part},
                                     {"VECTOPAR", day.addDays(30 * part)},
                                     {"VALTOTPAR", value},
                                     {"VALLIQPAR", value}});
        }
        if (!isCancelled && isBilling) m_notes.push_back({day, {products, total}});
    }

    Billed billedIn(const Period& period) const {
        Billed sum;
        for (const auto& [day, note] : m_notes)
            if (period.from <= day && day <= period.to)
                sum = {sum.products + note.products, sum.total + note.total};
        return sum;
    }

    void select(const QString& form, const QString& field, const Period& period) {
        user.inForm(form, [=, this] {
            const char* format = field == "TXTMESABC" ? "MM/yyyy" : "dd/MM/yyyy";
            user.type(field + "INI", period.from.toString(format));
            user.type(field + "FIN", period.to.toString(format));
            user.press("BTNOK");
        });
    }

    // The amounts of the last line with this caption, or of one below it.
    QList<qint64> totalsOf(void (*entry)(), const QString& form, const Period& period, const QString& caption,
                           const QString& field = "TXTDATCONTPED", int linesBelow = 0) {
        const auto answers = [&] { select(form, field, period); };
        const QStringList lines =
            m_keepsPages ? printed(user, entry, "year_" + form, answers) : printedOnce(user, entry, answers);
        EXPECT_THAT(lines.filter("**"), testing::IsEmpty()) << form.toStdString();
        const QStringList found = lines.filter(caption);
        return found.isEmpty() ? QList<qint64>()
                               : centsIn(lines.value(lines.lastIndexOf(found.last()) + linesBelow));
    }

    qint64 chartedIn(const Period& period) {
        qint64 sum = 0;
        select("TFRMGRAFICOFATURAMENTO", "TXTDATCONTPED", period);
        user.inForm("TFRMGRAGRAFICO", [&] {
            user.inForm("TFRMGRAESTATISTICAS", [&] {
                for (const QString& line : user.find<ListBox>("LBXSERIES").lines().filter("/2024"))
                    sum += centsIn(line).value(0);
                user.press("BTNSAIDA");
            });
            user.press("BTNESTATISTICAS");
            user.press("BTNSAIDA");
        });
        GRAFICO_FATURAMENTO();
        return sum;
    }

    void expectAllReports(const Period& period) {
        const auto [products, total] = billedIn(period);
        const QList<qint64> billing =
            totalsOf(REL_FATURAMENTO, "TFRMRELFATURAMENTO", period, "Dados do Produto:");
        EXPECT_EQ(billing.value(0), products);
        EXPECT_EQ(billing.value(5), total);
        EXPECT_EQ(totalsOf(REL_VENDASVENDEDOR, "TFRMRELVENDASVENDEDOR", period, "Total do Período").value(0),
                  total);
        EXPECT_EQ(totalsOf(REL_VENDASCLIENTE, "TFRMVENDASCLIENTE", period, "Total do período").value(3),
                  total);
        const int lastMonths = 6;
        EXPECT_EQ(totalsOf(REL_CLASABCFATURAMENTO, "TFRMRELCLASABCFATURAMENTO", period,
                           "Elementos:", "TXTMESABC", 1)
                      .value(lastMonths),
                  total);
        const auto areBilled = testing::ElementsAre(products, testing::_, total, total);
        EXPECT_THAT(totalsOf(REL_NOTASEMITIDAS, "TFRMRELNOTASEMITIDAS", period, "Total do faturamento"),
                    areBilled);
        EXPECT_THAT(totalsOf(RES_FATURAMENTO, "TFRMRESFATURAMENTO", period, "Total Geral", "TXTDATAGER"),
                    areBilled);
        EXPECT_EQ(totalsOf(REL_COMISSAOVENDEDOR, "TFRMRELCOMISSAOVENDEDOR", period, "Total do Período",
                           "TXTDATCONTPED", 1)
                      .value(0),
                  total);
        EXPECT_EQ(chartedIn(period), total);
        EXPECT_EQ(totalsOf(REL_VENDASMATERIAL, "TFRMRELVENDASMATERIAL", period, "Total Período").value(0),
                  products);
        EXPECT_EQ(totalsOf(REL_MARGEMLUCRO, "TFRMRELMARGEMLUCRO", period, "Total Geral").value(0), products);
        EXPECT_EQ(totalsOf(MAT_ESTATISTICA, "TFRMRELMATESTATISTICA", period, "Valor Total dos").value(0),
                  products);
        const Period firstInstalments{period.from.addDays(30), period.to.addDays(30)};
        EXPECT_EQ(totalsOf(R01_VECTOPAR, "TFRMR01VECTOPAR", firstInstalments, "Total geral do", "TXTVECTOPAR")
                      .value(0),
                  total);
    }

    void moveToHistory(QDate firstKept) {
        printedOnce(
            user, [] { LIMPEZA_PEDIDOS(cadFATURPED); },
            [&] {
                typePassword();
                user.inForm("TFRMZNLIMPEZAPRINCIPAL", [&] {
                    user.type("TXTNOVADATA", firstKept.toString("ddMMyyyy"));
                    user.press("BTNOK");
                });
            });
    }

    bool m_keepsPages = true;  // as PDF files, for a person to look at

  private:
    std::vector<std::pair<QDate, Billed>> m_notes;
};

TEST_F(YearOfBilling, AllReportsAgreeToTheCentBeforeAndAfterTheCleanup) {
    expectAllReports(kYear);

    m_keepsPages = false;
    for (const QDate& firstKept : {QDate(2024, 4, 1), kSecondHalf.from}) moveToHistory(firstKept);
    ASSERT_GT(company.count("FATURHPE"), 60);
    for (const Period& period : {kYear, kFirstHalf, kSecondHalf}) expectAllReports(period);
}

}  // namespace
