#include "reports_commercial/sales/sales_reports.h"

#include "reports_commercial/analysis/analysis_reports.h"
#include "sold_company.h"

using testing::Contains;
using testing::ElementsAre;

namespace {

const QDate kMarch(2024, 3, 5), kApril(2024, 4, 8);

struct SalesReports : SoldCompany {
    // The same notes, as the clean-up has left them or before it.
    void addSales(const char* tableOfMarch = "FATURPED") {
        company.add("FATURVEN",
                    {{"CODIGOVEN", "V1"}, {"NOMEVEN", "ANA"}, {"COMISVEN", 5.0}, {"PERIRVEN", 99.99}});
        addNote(1, "C1", kMarch, 100,
                {{"CODVENPED", "V1"}, {"TOTPARCPED", 2}, {"COMIVENPED", 5.0}, {"VALCOMIPED", 5.0}},
                tableOfMarch);
        addItem(1, "A", 5, 80);
        addInstalment(1, 1, kApril, 50);
        addInstalment(1, 2, kApril.addMonths(1), 50);
        addNote(2, "C2", kApril, 40, {{"CODVENPED", "V2"}, {"TOTPARCPED", 1}, {"VALCOMIPED", 1000.0}});
        addItem(2, "A", 5, 20);
        addItem(2, "GONE", 5, 20);
        addInstalment(2, 1, kApril.addMonths(2), 40);
        addNote(3, "C3", kApril, 300);
        int number = 10;
        for (const char* notBilling : {"SITUAPED", "EMITENFPED", "MATBASFATP"}) {
            addNote(++number, "C1", kApril, 7000, {{"CODVENPED", "V1"}, {notBilling, "N"}});
            addItem(number, "A", 70, 7000);
        }
    }

    void addInstalment(int order, int number, QDate due, double value) {
        company.add("FATURPAR", {{"NUMPEDPAR", order},
                                 {"NUMPARCPAR", number},
                                 {"VECTOPAR", due},
                                 {"VALTOTPAR", value},
                                 {"VALLIQPAR", value - 1},
                                 {"VALCOMIPAR", value / 20}});
    }

    void expectTheWholeBilling() {
        EXPECT_THAT(having(report(REL_VENDASVENDEDOR, "TFRMRELVENDASVENDEDOR"), "Total do Período"),
                    ElementsAre("Total de Notas: 3 Total do Período: 440,00 137,00 140,00 7,00"));
        EXPECT_THAT(having(report(REL_VENDASCLIENTE, "TFRMVENDASCLIENTE"), "Total do período"),
                    ElementsAre("Total do período: 3 300,00 40,00 146,67 15 440,00"));
        EXPECT_THAT(having(report(REL_VENDASMATERIAL, "TFRMRELVENDASMATERIAL"), "Total Período"),
                    ElementsAre("Total Período: 10 120,00 20,00 25,00 0,00 0,00"));
    }
};

}  // namespace

TEST_F(SalesReports, AgreeOnWhatWasBilled) {
    addSales();
    expectTheWholeBilling();
    EXPECT_THAT(having(report(RES_FATURAMENTO, "TFRMRESFATURAMENTO"), "Total Geral"),
                ElementsAre("Total Geral: 3 0,00 0,00 440,00 0,00"));
}

TEST_F(SalesReports, FindWhatHasGoneToTheHistory) {
    addSales("FATURHPE");
    company.change("FATURINS", {{"LIMPCOMP", "05/05/2024CHEFE     01/04/2024"}});
    expectTheWholeBilling();

    // One that the clean-up has left among the orders.
    addNote(4, "C1", kMarch, 60, {{"CODVENPED", "V1"}, {"VALCOMIPED", 3.0}, {"VECTOPED", kApril}});
    company.change("FATURHPE", {{"VECTOPED", kApril}});
    EXPECT_THAT(having(report(REL_COMISSAOVENDEDOR, "TFRMRELCOMISSAOVENDEDOR",
                              [&] { user.type("TXTDATCONTPEDFIN", "31/03/2024"); }),
                       "8,00"),
                ElementsAre("160,00 98,00 100,00 8,00 0,00 0,00 0,00 0,00 8,00",
                            "160,00 98,00 100,00 8,00 0,00 0,00 8,00"));
    for (const char* day : {"Data de Emissão da nota", "Data de Vecto da fatura"}) {
        const bool isByDueDay = QString(day).contains("Vecto");
        const QStringList lines = report(RES_FATURAMENTO, "TFRMRESFATURAMENTO", [&] {
            user.choose("RADDATASELECIONADA", day);
            user.type("TXTDATAGERINI", isByDueDay ? "08/04/2024" : "01/03/2024");
            user.type("TXTDATAGERFIN", isByDueDay ? "08/04/2024" : "31/03/2024");
        });
        EXPECT_THAT(having(lines, "Total Geral"), ElementsAre("Total Geral: 2 0,00 0,00 160,00 0,00")) << day;
    }
}

TEST_F(SalesReports, BySalesmanPrintsOnlyInstalmentsThatAreDueButCountsEveryNote) {
    addSales();
    const QStringList lines = report(REL_VENDASVENDEDOR, "TFRMRELVENDASVENDEDOR",
                                     [&] { user.type("TXTVECTOPARINI", "08/05/2024"); });
    EXPECT_THAT(having(lines, "PADARIA"),
                ElementsAre("1 101 C1 - PADARIA SÃO JOÃO C1 100,00 05/03/24 08/05/24 49,00 50,00 5,00 2,50"));
    EXPECT_THAT(having(lines, "Total do Vendedor"), ElementsAre("Total do Vendedor: 300,00 0,00 0,00 0,00",
                                                                "Total do Vendedor: 100,00 49,00 50,00 2,50",
                                                                "Total do Vendedor: 40,00 0,00 0,00 0,00"));
    EXPECT_EQ(lines.filter("Vendedor: V1 - ANA-Comissao:  5,00%").size(), 1);
    EXPECT_EQ(lines.filter("Vendedor: V2 - VENDEDOR INEXISTENTE").size(), 1);
}

TEST_F(SalesReports, TakeAndShowWhatLiesUpToAnEndAlone) {
    addSales();
    EXPECT_THAT(having(report(REL_VENDASVENDEDOR, "TFRMRELVENDASVENDEDOR",
                              [&] { user.type("TXTCODVENPEDFIN", "V1"); }),
                       "Total do Período"),
                ElementsAre("Total de Notas: 2 Total do Período: 400,00 98,00 100,00 5,00"));
    const QStringList lines =
        report(REL_VENDASMATERIAL, "TFRMRELVENDASMATERIAL", [&] { user.type("TXTGRUPOMATFIN", "G1"); });
    EXPECT_EQ(lines.filter("Grupo: Até G1").size(), 1);
    EXPECT_EQ(having(lines, "Total Período").value(0).section(' ', 0, 3), "Total Período: 10 100,00");
    // No product has these codes.
    const auto expectEnd = [&](const char* typed, const QString& taken) {
        const QStringList upTo =
            report(REL_VENDASMATERIAL, "TFRMRELVENDASMATERIAL", [&] { user.type("TXTCODMATPEMFIN", typed); });
        EXPECT_EQ(upTo.filter("Produto: Até " + taken).size(), 1) << typed;
    };
    expectEnd("az", "AZ");
    expectEnd("Éÿ", "Éÿ");
    for (const char* code : {"b7", "A7b"}) company.add("ESTOQMAT", {{"CODIGOMAT", code}});
    expectEnd("c", "C");
    expectEnd("A7c", "A7c");
}

TEST_F(SalesReports, ByCustomerPutsThoseWithoutProductsLast) {
    addSales();
    QStringList lines = report(REL_VENDASCLIENTE, "TFRMVENDASCLIENTE", [&] {
        user.choose("RADORDEMEMISSAO", "Decrescente por qtde comprada");
        user.choose("RADTIPOPROD", "Lista agrupados");
    });
    EXPECT_THAT(having(lines, "PADARIA"), ElementsAre("C2 - PADARIA SÃO JOÃO C2", "C1 - PADARIA SÃO JOÃO C1",
                                                      "C3 - PADARIA SÃO JOÃO C3"));
    EXPECT_THAT(lines, Contains("A                    5 GONE                 5"));

    lines = report(REL_VENDASCLIENTE, "TFRMVENDASCLIENTE", [&] {
        user.type("TXTTOTCLI", "2");
        user.choose("RADTIPOPROD", "Lista individualizado");
    });
    EXPECT_THAT(
        having(lines, "Produto:"),
        ElementsAre("Produto: SERVICOS VALORES DE SERVICOS/OUTRAS 0 300,00", "Produto: A AÇÚCAR 5 80,00",
                    "Produto: SERVICOS VALORES DE SERVICOS/OUTRAS 0 20,00"));
    EXPECT_THAT(having(lines, "Total do período"),
                ElementsAre("Total do período: 2 300,00 100,00 200,00 5 400,00"));
}

TEST_F(SalesReports, WhatWasTakenOffAnItemsPriceIsNeitherPaidNorEarned) {
    addNote(1, "C1", kMarch, 75);
    addItem(1, "A", 10, 100);
    company.change("FATURPEM", {{"VALDCOMPEM", 30}});
    company.change("ESTOQMAT", {{"ULTCUSENT", 8}});
    EXPECT_THAT(having(report(REL_VENDASMATERIAL, "TFRMRELVENDASMATERIAL"), "Total Período"),
                ElementsAre("Total Período: 10 70,00 14,00 -12,50 -12,50 0,00"));
    EXPECT_THAT(
        having(report(REL_VENDASCLIENTE, "TFRMVENDASCLIENTE",
                      [&] { user.choose("RADTIPOPROD", "Lista individualizado"); }),
               "Produto:"),
        ElementsAre("Produto: A AÇÚCAR 10 70,00", "Produto: SERVICOS VALORES DE SERVICOS/OUTRAS 0 5,00"));
    EXPECT_THAT(having(report(REL_MARGEMLUCRO, "TFRMRELMARGEMLUCRO"), "Total Geral"),
                ElementsAre("Total Geral: 70,00 100,00 80,00 -10,00 -14,29 -14,29 0,00 -7,15"));
}

TEST_F(SalesReports, ByProductComparesTheAveragePriceAndSurvivesMissingProducts) {
    addSales();
    EXPECT_THAT(having(report(REL_VENDASMATERIAL, "TFRMRELVENDASMATERIAL",
                              [&] { user.type("TXTGRUPOMATINI", "G1"); }),
                       "50,00"),
                ElementsAre("A 10 100,00 100,00 10,00 50,00 8,00 0,00 0,00 20,00 25,00 0,00 0,00"));
    company.change("ESTOQMAT", {{"CUSMEDENT", 0.5}, {"ULTCUSENT", 0.5}});
    EXPECT_EQ(having(report(REL_VENDASMATERIAL, "TFRMRELVENDASMATERIAL"), "1900").value(0).section(' ', -4),
              "20,00 1900,0 1900,0 0,00");
    const QStringList lines =
        report(REL_VENDASMATERIAL, "TFRMRELVENDASMATERIAL", [&] { user.type("TXTCODMATPEMINI", "GONE"); });
    EXPECT_THAT(having(lines, "Total Período"), ElementsAre("Total Período: 0 20,00 0,00 0,00 0,00 0,00"));
    EXPECT_THAT(having(lines, "Total de Produtos não"),
                ElementsAre("Total de Produtos não localizado no Cadastro de Produtos: 1"));
}

TEST_F(SalesReports, ByProductComparesPricesOfOnePiece) {
    company.add("ESTOQMAT", {{"CODIGOMAT", "C"}, {"PRECOVEN", 800.0}, {"FLAG_MAT", "   C"}});
    addNote(1, "C1", kMarch, 40);
    addItem(1, "C", 10, 40);
    EXPECT_THAT(having(report(REL_VENDASMATERIAL, "TFRMRELVENDASMATERIAL"), "100,00"),
                ElementsAre("C 10 40,00 100,00 4,00 8,00 0,00 0,00 0,00 50,00 0,00 0,00 0,00"));
}

TEST_F(SalesReports, WhatIsGivenAwayBesideASaleIsNoSale) {
    addNote(2, "C1", kMarch, 0);  // completes the taxes of another
    addNote(1, "C1", kMarch, 200, {{"VALLIQPED", 100}});
    addItem(1, "A", 2, 100);
    company.change("FATURPEM", {{"FLAG_PEM", QString(15, ' ') + "S"}});
    addItem(1, "B", 10, 100);
    EXPECT_THAT(having(report(REL_VENDASMATERIAL, "TFRMRELVENDASMATERIAL"), "Total Período"),
                ElementsAre("Total Período: 10 100,00 100,00 0,00 0,00 0,00"));
    EXPECT_THAT(having(report(REL_VENDASCLIENTE, "TFRMVENDASCLIENTE"), "Total do período"),
                ElementsAre("Total do período: 2 100,00 100,00 50,00 10 100,00"));
}

TEST_F(SalesReports, SummaryAddsUpDaysAndMonths) {
    for (int number : {1, 2, 3})
        addNote(number, "C1", kMarch, number == 1 ? 700 : 500,
                {{"VALMATPED", 500.0},
                 {"VALSERPED", number == 1 ? 200.0 : 0.0},
                 {"VALLIQPED", 550.0},
                 {"VECTOPED", number == 1 ? kApril : QDate()}});
    addNote(4, "C1", kApril, 300);
    QStringList lines = report(RES_FATURAMENTO, "TFRMRESFATURAMENTO");
    EXPECT_THAT(lines,
                Contains("05/03/2024        3       1.500,00         200,00       1.700,00       1.650,00"));
    EXPECT_THAT(having(lines, "Media Mensal"), ElementsAre("Media Mensal 2 750,00 100,00 1.000,00 825,00"));

    lines = report(RES_FATURAMENTO, "TFRMRESFATURAMENTO", [&] {
        user.choose("RADDATASELECIONADA", "Data de Vecto da fatura");
        user.press("CHKLISTACLI");
    });
    EXPECT_THAT(having(lines, "/2024"), ElementsAre("Mês 04/2024: 1 500,00 200,00 700,00 550,00"));
}

TEST_F(SalesReports, CommissionIsPaidLessDiscountAndIncomeTax) {
    addSales();
    company.change("FATURINS", {{"PERIRVEN", 1.5}, {"FLAG_FAT", QString("B").rightJustified(12)}});
    const QStringList lines =
        report(REL_COMISSAOVENDEDOR, "TFRMRELCOMISSAOVENDEDOR", [&] { user.type("TXTPERCIPI", "10"); });
    EXPECT_THAT(having(lines, ",00"), ElementsAre("100,00 98,00 98,00 5,00 0,50 10,00 0,00 0,00 4,50",
                                                  "40,00 39,00 39,00 1.000,00 100,00 10,00 13,50 1,50 886,50",
                                                  "140,00 137,00 137,00 1.005,00 100,50 13,50 891,00"));
}
