#include "reports_commercial/customers/customer_reports.h"

#include "sold_company.h"

using testing::ElementsAre;

namespace {

struct CustomerReports : SoldCompany {
    QStringList repeated(void (*entry)(), const QString& form,
                         const QList<std::function<void()>>& selections) {
        return printed(user, entry, form, [&] {
            for (const auto& fill : selections) select(form, fill);
            user.inForm(form, [this] { user.press("BTNSAIDA"); });
        });
    }
};

}  // namespace

TEST_F(CustomerReports, CardsOfSeveralSelectionsShareTheirProductTotals) {
    const QDate day(2024, 3, 5);
    addNote(5, "C2", day, 30, {{"NFDOCLIPED", "778          01/03/24"}});
    addItem(5, "A", 2, 25);
    company.change("FATURPEM", {{"VALDCOMPEM", 5}});
    addItem(5, "1", 1, 10, "S");
    addNote(9, "C2", day.addYears(-1), 50, {}, "FATURHPE");
    addItem(9, "GONE", 5, 50);
    addNote(6, "C2", day, 999, {{"SITUAPED", "C"}});
    addNote(7, "C1", day, 10);
    addItem(7, "A", 1, 10);
    addNote(8, "C3", day, 10);
    addNote(10, "C1", day, 4, {{"FLAG_PED", "      E"}});  // some of it comes back
    addItem(10, "A", 0.4, 4);
    addNote(11, "C1", day, 8000, {{"MATBASFATP", "N"}});  // lent
    addItem(11, "A", 800, 8000);
    const auto customer = [this](const char* code) {
        return [this, code] { user.type("TXTCODCLIPEDINI", code); };
    };
    const QStringList lines =
        repeated(REL_FICHACLIENTE, "TFRMRELFICHACLIENTE", {customer("C2"), customer("C1")});
    EXPECT_THAT(having(lines, "05/03/"),
                ElementsAre("9 109 05/03/2023 0,00 / / 50,00", "5 105 05/03/2024 0,00 778 01/03/2024 30,00",
                            "7 107 05/03/2024 0,00 / / 10,00", "10 110 05/03/2024 0,00 / / 4,00",
                            "11 111 05/03/2024 0,00 / / 8.000,00"));
    EXPECT_THAT(having(lines, "Total de Notas"),
                ElementsAre("Total de Notas: 2 - Total faturado (R$): 80,00",
                            "Total de Notas: 3 - Total faturado (R$): 10,00"));
    EXPECT_EQ(lines.filter("Página:    1").size(), 2);
    EXPECT_EQ(lines.filter("Ser.").size(), 1);
    const QStringList totals = lines.mid(lines.indexOf(lines.filter("TOTAIS POR PRODUTO").value(0)));
    EXPECT_THAT(having(totals, ","), ElementsAre("A AÇÚCAR KG 3,000 30,00", "GONE 5,000 50,00"));
}

TEST_F(CustomerReports, EveryVolumeGetsALabel) {
    addNote(100, "C1", {}, 0, {{"PACQTDEPED", 2}, {"NUMNFPED", 1000012}});
    addNote(101, "C2", {}, 0, {{"NUMNFPED", 0}});
    addNote(102, "GONE", {}, 0);
    addNote(1000000, "C1", {}, 0);
    company.change("CONTACLI", {{"RAZSOCCLI", QString("PADARIA ").repeated(8)},
                                {"ENDERECLI", "AVENIDA PRESIDENTE JUSCELINO KUBITSCHEK"},
                                {"NUMENDCLI", "1234"},
                                {"COMPENDCLI", "SALA 1204"}});
    const auto all = [this] {
        user.choose("RADQUALEND", "de Entrega");
        user.choose("RADMODOIMPRESSAO", "Texto ( matricial )");
    };
    const auto notice = [this] {
        user.type("TXTNUMEROPEDINI", "1000000");
        user.choose("RADTITULOETIQUETA", "Comunicado");
    };
    const auto inBox = [this] {
        user.choose("RADTITULOETIQUETA", "de Embalagem");
        user.choose("RADMODOIMPRESSAO", "Gráfico ( jato tinta/laser )");
    };
    QStringList lines = repeated(REL_ETIQUETAEMBALAGEM, "TFRMRELETIQUETAEMBALAGEM", {all, notice, inBox});
    lines.replaceInStrings("*", "").replaceInStrings("|", "");
    EXPECT_THAT(having(lines, "VOLUME"), ElementsAre("VOLUME: 001 / 002", "VOLUME: 002 / 002",
                                                     "VOLUME: 001 / 001", "VOLUME: 001 / 001"));
    EXPECT_THAT(having(lines, "PEDIDO").mid(1, 2),
                ElementsAre("PEDIDO No.: 100 NOTA FISCAL No.: 1000012",
                            "PEDIDO No.: 101 NOTA FISCAL No.: __________"));
    EXPECT_EQ(lines.filter("MUNICÍPIO: SANTOS  UF: SP  CEP: 11000-000").size(), 5);
    EXPECT_EQ(lines.filter("COMUNICADO").size(), 1);
    EXPECT_EQ(lines.filter(" AVENIDA PRESIDENTE JUSCELINO KUBITSCHEK,1234 SALA 1204 ").size(), 4);
    EXPECT_TRUE(std::ranges::all_of(lines, [](const QString& line) { return line.size() <= 80; }));
}
