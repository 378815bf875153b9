#include <QCheckBox>
#include <QColorDialog>

#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "platform/files/stored_path.h"
#include "platform/pages/page_output.h"
#include "platform/ui/controls.h"
#include "reports_commercial/analysis/abc_classification.h"
#include "reports_commercial/analysis/analysis_reports.h"
#include "reports_commercial/analysis/diagram_series.h"
#include "reports_commercial/analysis/diagram_window.h"
#include "sold_company.h"
#include "support/pdf_files.h"

using testing::Contains;
using testing::ElementsAre;

namespace {

const QDate kJanuary(2024, 1, 10), kMarch(2024, 3, 5), kDecember(2024, 12, 20);

struct Analysis : SoldCompany {
    Analysis() { company.create({"CONTAADM", "LIVROEST", "ESTOQCLF", "CONTACOM"}); }
};

TEST(AbcClassification, TheRowThatPassesALimitOpensTheNextClass) {
    const std::pair<QList<double>, std::string> cases[] = {{{30, 500, 120, 300, 50}, "ABCCC"},
                                                           {{80, 15, 5}, "ABC"},
                                                           {{40, 30, 20, 10}, "AABC"},
                                                           {{60, 35, 5}, "ABC"},
                                                           {{0, 0}, "AA"},
                                                           {{1, 1, 1, 1, 1, 1}, "AAAABB"}};
    for (const auto& [totals, classes] : cases) {
        TCLASABCGERAL abc;
        abc.KDATAREFINI = abc.KDATAREFFIN = kMarch;
        abc.KPERCCLASSA = 70;
        abc.KPERCCLASSB = 20;
        int code = 0;
        for (double total : totals)
            abc.ATUALIZACAO_ARQUIVO_AUXILIAR(QString::number(++code), {}, total, kMarch);
        std::string found;
        for (const AbcRow& row : abc.CALCULOdaMEDIA()) found += row.rank;
        EXPECT_EQ(found, classes);
    }
}

TEST(AbcClassification, SuppliersCanBeClassifiedToo) {
    EXPECT_EQ(titleOf(AbcTotaliser::Supplier), "Código do Fornecedor");
    EXPECT_EQ(titleOf(AbcTotaliser::Administrator), "Administradora");
}

TEST_F(Analysis, AbcRefusesWrongParametersAndRemembersTheRightOnes) {
    addNote(1, "C1", kDecember.addYears(-1), 800, {{"CODVENPED", "VENDEDOR001"}});
    addNote(2, "C2", kJanuary, 150, {{"CODVENPED", "VENDEDOR002"}});
    addNote(3, "C2", kJanuary, 50);
    addNote(4, "GONE", kJanuary, 9000);
    const QStringList lines = printedOnce(user, REL_CLASABCFATURAMENTO, [&] {
        select("TFRMRELCLASABCFATURAMENTO", [&] {
            user.type("TXTMESABCFIN", "01/202");
            user.press("BTNOK");
            user.type("TXTMESABCFIN", "01/2024");
            user.press("BTNOK");
            user.type("TXTMESABCINI", "01/2023");
            user.press("BTNOK");
            user.type("TXTMESABCINI", "12/2023");
            user.type("TXTCLASSA", "65");
            user.press("BTNOK");
            user.type("TXTCLASSB", "25");
            user.choose("RADTOTALIZAPOR", "Vendedor");
        });
        for (const char* fault : {"MÊS FINAL INFORMADO ESTÁ INVÁLIDO", "MÊS INICIAL NÃO INFORMADO.",
                                  "( 12 MESES )", "MENOR QUE O PERMITIDO( 100% )"})
            user.answer(fault);
    });
    EXPECT_THAT(having(lines, "VENDEDOR001"),
                ElementsAre("VENDEDOR001 800,00 0,00 VENDEDOR001 - CÓDIGO INEXISTENTE"));
    EXPECT_THAT(having(lines, "-----  "), Contains("----- 0,00 50,00 PADARIA SÃO JOÃO C2"));
    EXPECT_THAT(having(lines, "1.000,00"), ElementsAre("3 800,00 200,00 1.000,00 500,00"));
    EXPECT_THAT(having(lines, "Desprezados"), ElementsAre("- Total de registros Desprezados......: 1"));
    EXPECT_EQ(TiniTRATA(iniFATURAINI).LEITURA_INI("CLASSIFICACAOABC", "PERCENTUAIS"), "6525103");
    EXPECT_EQ(report(REL_CLASABCFATURAMENTO, "TFRMRELCLASABCFATURAMENTO"), lines);
}

TEST_F(Analysis, StatisticsCompareEachMonthWithTheOneBeforeItInThePeriod) {
    addNote(1, "C1", kJanuary, 1);
    addItem(1, "A", 100, 12);
    company.change("FATURPEM", {{"VALDCOMPEM", 2}});
    addItem(1, "A", 900, 90, "S");
    addNote(2, "GONE", kJanuary.addMonths(1), 1);
    addItem(2, "A", 120, 20);
    addNote(3, "C1", kDecember, 1);
    addItem(3, "A", 150, 30);
    addNote(4, "C1", kDecember.addYears(-1), 1);
    addItem(4, "A", 50, 5);
    znGERAL.DATADIA = kDecember;
    QStringList lines = report(MAT_ESTATISTICA, "TFRMRELMATESTATISTICA");
    EXPECT_THAT(having(lines, "Total......"), ElementsAre("A Total...... 100 120 0 0 0 0 0 0 0 0 0 150 370"));
    EXPECT_TRUE(having(lines, ",0%").last().startsWith("0,0% 20,0% 0,0%"));
    EXPECT_THAT(lines, Contains("Valor Total dos Produtos (R$): 60,00"));

    lines = printedOnce(user, MAT_ESTATISTICA, [&] {
        select("TFRMRELMATESTATISTICA", [&] {
            user.type("TXTDATCONTPEDINI", "31/01/2023");
            user.type("TXTDATCONTPEDFIN", "30/01/2024");
            user.press("BTNOK");
            user.type("TXTDATCONTPEDINI", "");
        });
        user.answer("MAIOR DO QUE 12 MESES");
    });
    EXPECT_TRUE(having(lines, ",0%").last().startsWith("100,0% 0,0%"));
}

TEST_F(Analysis, StatisticsByNcmNameTheClassificationThatHasIt) {
    company.add("ESTOQCLF", {{"CODIGOCLF", "A"}, {"CODNCMCLF", "8471.30.12"}, {"NOMECLF", "COMPUTADORES"}});
    addNote(1, "C1", kJanuary, 1);
    addItem(1, "A", 100, 10);
    company.change("FATURPEM", {{"CODNCMPEM", "8471.30.12"}});
    znGERAL.DATADIA = kDecember;
    EXPECT_THAT(report(MAT_ESTATISTICA, "TFRMRELMATESTATISTICA",
                       [&] {
                           user.choose("RADTOTALIZAPOR", "NCM do Produto");
                           user.find<QCheckBox>("CHKLISTAIDENTIFICACAO").setChecked(true);
                       }),
                Contains("COMPUTADORES"));
}

TEST_F(Analysis, MarginTakesTheLastCostWhereThereIsNoTableCost) {
    company.change("ESTOQMAT", {{"ULTCUSENT", 8.0}});
    company.add("ESTOQMAT",
                {{"CODIGOMAT", "C"}, {"NOMEMAT", "CAFÉ"}, {"CUSTABMAT", 30.0}, {"ULTCUSENT", 1.0}});
    addNote(1, "C1", kMarch, 1);
    addItem(1, "A", 10, 100);
    addItem(1, "B", 1, 500);
    addItem(1, "C", 1, 10);
    addNote(2, "C1", kDecember, 1);
    addItem(2, "A", 1, 0);
    addNote(3, "C1", kJanuary, 1);
    addItem(3, "A", 1, 8);  // at cost: the smallest margin, whatever follows
    addItem(3, "C", 1, 40);
    QStringList lines =
        report(REL_MARGEMLUCRO, "TFRMRELMARGEMLUCRO", [&] { user.type("TXTNUMNFPEDINI", "101"); });
    EXPECT_THAT(having(lines, ",00 "),
                ElementsAre("A - AÇÚCAR 10 100,00 90,91 80,00 20,00 20,00 20,00 20,00 20,00",
                            "C - CAFÉ 1 10,00 9,09 30,00 -20,00 -200,00 -99,00 0,00 -49,50",
                            "Total Geral: 110,00 100,00 110,00 0,00 0,00 -99,00 20,00 -39,50"));
    lines = report(REL_MARGEMLUCRO, "TFRMRELMARGEMLUCRO",
                   [&] { user.choose("RADORDEMEMISSAO", "Por período (Mensal)"); });
    EXPECT_EQ(having(lines, "Mês: ").first(), "Mês: 012024 2 48,00 30,38 38,00 10,00 20,83 0,00 25,00 12,50");
    EXPECT_EQ(having(lines, "Mês: ").last(), "Mês: 122024 1 0,00 0,00 8,00 -8,00 0,00 -99,00 0,00 -49,50");
}

TEST_F(Analysis, MarginSaysWhichCostsItDoesNotKnow) {
    znGERAL.IS_I_ESTOQUE = true;
    company.create({"ESTOQINS", "ESTOQMOV"});
    company.change("ESTOQINS", {{"PRIMESATUE", "11/2023"}});
    company.change("ESTOQMAT", {{"ULTCUSENT", 8.0}});
    addNote(1, "C1", kMarch, 1);
    addItem(1, "A", 10, 100);
    addItem(1, "B", 1, 500);
    addNote(2, "C1", kDecember, 1);
    addItem(2, "A", 5, 70);
    EXPECT_THAT(having(report(REL_MARGEMLUCRO, "TFRMRELMARGEMLUCRO", [] {}), "Vendas "),
                ElementsAre("Vendas de produtos sem custo, não consideradas: 500,00",
                            "Vendas após o exercício do estoque, com o último custo até 31/10/2024: 70,00"));
}

TEST_F(Analysis, MarginKnowsWhatTenThousandLabelsHaveCost) {
    znGERAL.IS_I_ESTOQUE = true;
    company.create({"ESTOQINS", "ESTOQMOV"});
    company.change("ESTOQMAT", {{"ULTCUSENT", 0.0035}});
    company.add("ESTOQMOV",
                {{"CODMATMOV", "A"}, {"TIPONFMOV", "E"}, {"ORIGEMMOV", "50"}, {"CUSUNIT", 0.00347}});
    addNote(1, "C1", kMarch, 1);
    addItem(1, "A", 10000, 100);
    EXPECT_THAT(having(report(REL_MARGEMLUCRO, "TFRMRELMARGEMLUCRO", [] {}), "Total Geral"),
                ElementsAre("Total Geral: 100,00 100,00 34,70 65,30 65,30 65,30 65,30 65,30"));
}

TEST_F(Analysis, BillingByDueDayCountsANoteOnceAndShowsWhatDoesNotAddUp) {
    addNote(1, "C001", kJanuary, 3000, {{"NUMNFPED", 57}, {"TOTPARCPED", 3}}, "FATURHPE");
    for (int number : {4, 2, 1})
        company.add("FATURPAR", {{"NUMPEDPAR", 1},
                                 {"NUMPARCPAR", number},
                                 {"VECTOPAR", kMarch.addDays(number)},
                                 {"VALTOTPAR", 1000.0},
                                 {"VALRETIRF", 15.0},
                                 {"VALRETPIS", 6.5},
                                 {"VALRETFIN", 30.0},
                                 {"VALRETCSO", 10.0},
                                 {"VALLIQPAR", number == 1 ? 938.40 : 938.48}});
    const QStringList lines = report(R01_VECTOPAR, "TFRMR01VECTOPAR");
    const qsizetype first = lines.indexOf(
        "C001           57 01/03       3.000,00       1.000,00       0,00       0,00      15,00       6,50   "
        "   30,00      10,00         938,40");
    EXPECT_EQ(lines.value(first + 1), QString(91, ' ') + "Diferença Parcela X Líquido:           0,10");
    EXPECT_EQ(lines.filter("Diferença").size(), 3);  // the line, its day, the period
    EXPECT_THAT(
        having(lines, "Total geral"),
        ElementsAre("Total geral do período: 3.000,00 2.000,00 0,00 0,00 30,00 13,00 60,00 20,00 1.876,88",
                    "Total geral de PIS/COFINS/CSLL: 93,00"));
}

TEST_F(Analysis, PendingReceivablesBearInterestUntilTheWorkingDay) {
    const auto addTitle = [&](const char* customer, const char* reference,
                              const Installation::Values& more = {}) {
        company.add("CONTACOM", Installation::Values{{"CLIFORCOM", customer},
                                                     {"REFECOM", reference},
                                                     {"SITUACOM", "A"},
                                                     {"TIPOCOMCOM", "R"},
                                                     {"CODVENCOM", "V1"},
                                                     {"DATCONTCOM", kJanuary},
                                                     {"VECTOCOM", kDecember},
                                                     {"VALLIQCZ", 100.0},
                                                     {"VALMULCZ", 2.0},
                                                     {"JURTITCZ", 0.1},
                                                     {"ATRFLAGCO", "N"}} +
                                    more);
    };
    addTitle("C1", "A");
    // Written on the day on which it was due.
    addTitle("C1", "B", {{"VECTOCOM", kMarch}, {"PRELIQCOM", kMarch}, {"ATRFLAGCO", "S"}});
    addTitle("C2", "C", {{"CODVENCOM", "V2"}});
    addTitle("C2", "D", {{"CODVENCOM", ""}});
    addTitle("C2", "E", {{"SITUACOM", "T"}});
    addTitle("C2", "F", {{"TIPOCOMCOM", "P"}});
    znGERAL.DATADIA = kMarch.addDays(10);
    user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] { user.press("BTNVIDEO"); });
    user.answer("NÃO PODE EXECUTAR A OPÇÃO");
    VEN_RECTOSPENDENTES();

    znGERAL.IS_I_CONTAS = true;
    EXPECT_THAT(
        having(report(VEN_RECTOSPENDENTES, "TFRMR03VENPAGPEN"), ",00"),
        ElementsAre("C1 B 10/01/2024 05/03/2024 100,00 3,00 103,00 Atraso de 10 dias",
                    "C1 A 10/01/2024 20/12/2024 100,00 0,00 100,00",
                    "Total do Cliente C1: 2 200,00 3,00 203,00", "Total do Vendedor V1: 2 200,00 3,00 203,00",
                    "C2 C 10/01/2024 20/12/2024 100,00 0,00 100,00",
                    "Total do Vendedor V2: 1 100,00 0,00 100,00", "Total Geral: 3 300,00 3,00 303,00"));
}

TEST(DiagramSeries, AreOrderedLimitedAndScaled) {
    TgrfGRAFICOS series(2);
    series.KVALORLIMITE = 9'999'999;
    series.MONTA_SERIES(numseriePRIMEIRA, "15/01/2024", 9'999'998.5);
    series.MONTA_SERIES(numseriePRIMEIRA, "02/01/2024", 0.5);
    series.MONTA_SERIES(numserieSEGUNDA, "31/12/2023", 500);
    series.MONTA_SERIES(numseriePRIMEIRA, "", 1);
    Diagram diagram = series.CARREGA_SERIES();
    EXPECT_THAT(diagram.labels, ElementsAre("--", "12/2023", "01/2024"));
    EXPECT_THAT(diagram.series[0].values, ElementsAre(1, 0, 9'999'999));

    series.MONTA_SERIES(numserieSEGUNDA, "01/01/2024", 12'000'000);
    series.KTIPOdeORDENACAO = tipoordCRESCENTEdeVALOR;
    series.KLIMITECOLUNAS = 2;
    diagram = series.CARREGA_SERIES();
    EXPECT_THAT(diagram.labels, ElementsAre("01/2024", "--"));
    EXPECT_THAT(diagram.series[1].values, ElementsAre(12'000, 0));
    EXPECT_EQ(diagram.series[1].title, " (em milhares)");
}

TEST(DiagramAxis, AlwaysHasAStep) {
    const struct {
        double largest;
        int lines;
        double top, step;
    } cases[] = {{1200, 12, 1200, 100}, {1000, 12, 1000, 100}, {8345, 12, 9000, 1000},
                 {870, 0, 900, 100},    {3.2, 12, 3.5, 0.5},   {-5, 12, 1, 1}};
    for (const auto& [largest, lines, top, step] : cases) {
        const ValueAxis axis =
            valueAxisOf({.labels = {"A"}, .series = {{{}, {}, {largest}}}, .gridLines = lines});
        EXPECT_DOUBLE_EQ(axis.top, top) << largest;
        EXPECT_DOUBLE_EQ(axis.step, step) << largest;
    }
}

TEST_F(Analysis, TheDiagramTakesWhatWasSoldWithoutFiscalCodeButNothingOfAMissingCustomer) {
    addNote(1, "C1", kMarch, 10.25, {{"CODFISPED1", "5.102"}, {"CODVENPED", "VENDEDOR001"}});
    addNote(2, "C2", kMarch, 3020, {{"VALLIQPED", 20}});
    addItem(2, "A", 1, 3000);  // lent beside it
    company.change("FATURPEM", {{"FLAG_PEM", QString(15, ' ') + "S"}});
    addNote(3, "C2", kMarch, 400, {{"CODFISPED1", "6.102"}});
    addNote(4, "GONE", kMarch, 800);
    select("TFRMGRAFICOFATURAMENTO", [&] {
        user.type("TXTCODFISINI", "5.102");
        user.choose("RADGRAFICOPOR", "Código do Vendedor");
    });
    user.inForm("TFRMGRAGRAFICO", [&] {
        user.inForm("TFRMGRAESTATISTICAS", [&] {
            EXPECT_EQ(user.text("LBLSERIES"), "Faturamento por Vendedor - Período: Não informada");
            EXPECT_THAT(user.find<ListBox>("LBXSERIES").lines(),
                        ElementsAre("--                   20,00", "VENDEDOR001          10,25", "",
                                    "Menor                10,25", "Maior                20,00",
                                    "Média                15,13"));
            user.press("BTNSAIDA");
        });
        user.press("BTNESTATISTICAS");
        user.press("BTNSAIDA");
    });
    GRAFICO_FATURAMENTO();
}

TEST_F(Analysis, TheDiagramIsSavedAndPrintedAsTheUserHasSetItUp) {
    select("TFRMGRAFICOFATURAMENTO", [&] {
        user.type("TXTDATCONTPEDINI", "01/01/2022");
        user.type("TXTDATCONTPEDFIN", "31/12/2024");
    });
    user.answer("NÃO EXISTE NENHUMA SÉRIE");
    GRAFICO_FATURAMENTO();

    for (int month = 1; month <= 30; ++month)
        addNote(month, "C1", kDecember.addMonths(-month), 40'000 + month * 7919 % 23'000);
    select("TFRMGRAFICOFATURAMENTO", [&] { EXPECT_EQ(user.text("TXTDATCONTPEDINI"), "01/01/2022"); });
    user.inForm("TFRMGRAGRAFICO", [&] {
        for (const char* kind : {"Linhas", "Pontos", "Área"}) {
            user.choose("CMBTIPO", kind);
            user.picture(QString("diagram_") + kind);
        }
        user.inForm("TFRMGRACONFIGURA", [&] {
            user.press("CHK3D");
            user.type("TXTTAMGRIDE", "0");
            user.inForm("QColorDialog", [&] {
                auto* dialog = qobject_cast<QColorDialog*>(user.findWidget("OK").window());
                dialog->setCurrentColor(Qt::yellow);
                dialog->accept();
            });
            user.press("TXTFINAL");
            user.press("BTNSAIDA");
        });
        user.press("BTNCONFIGURA");
        EXPECT_FALSE(user.findWidget("SCRZOOM").isEnabled());
        user.picture("diagram_flat");
        user.choosePath("C:\\DADOS\\GRAFICO.BMP");
        user.press("BTNSALVAR");
        user.answer("posicione a folha", "Não");
        user.press("BTNIMPRIMIR");
        user.press("BTNSAIDA");
    });
    GRAFICO_FATURAMENTO();
    const QImage saved(files::hostPath("C:\\DADOS\\GRAFICO.BMP"), "BMP");
    ASSERT_FALSE(saved.isNull());
    EXPECT_LT(saved.pixelColor(10, 10).blue(), 20);

    const PageDocument sheet =
        diagramPage("Gráfico",
                    {.labels = {"SP", "RJ", "MG"},
                     .series = {{"2024", Qt::blue, {900, 420, 310}}, {"2023", Qt::red, {700, 510, 120}}}},
                    {1060, 560});
    EXPECT_TRUE(sheet.layout().landscape);
    ASSERT_TRUE(writePdf(sheet, "C:\\DADOS\\GRAFICO.PDF"));
    textOfPdf("C:\\DADOS\\GRAFICO.PDF", "diagram_printed");
}

}  // namespace
