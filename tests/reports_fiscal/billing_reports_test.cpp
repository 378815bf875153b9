#include "reports_fiscal/billing/billing_reports.h"

#include "orders/texts/text_lines.h"
#include "reports_fiscal/fiscal_company.h"
#include "support/filed_note.h"
#include "support/stops_the_run.h"

using testing::Contains;
using testing::HasSubstr;

TEST_F(FiscalReport, BillingAddsOrdersAndHistoryButOnlyWhatCountsAsBilling) {
    setCleanUpOfFebruary2024();
    addNote(3, {{"VRETINSPED", 110}, {"VALRETPIS", 6.5}, {"VALRETFIN", 30}, {"NUMNFEPED", 88}});
    addNote(1, {{"DATCONTPED", QDate(2024, 1, 10)}, {"CODCLIPED", "C2"}}, "FATURHPE");
    addNote(4, {{"SITUAPED", "C"}});
    addNote(5, {{"MATBASFATP", "N"}});
    const QStringList lines = run(REL_FATURAMENTO, "TFRMRELFATURAMENTO", [&] { check("CHKLISTACLIENTES"); });
    EXPECT_EQ(with(lines, "20/03/2024"),
              "1 1 10/01/2024 20/03/2024 C2 1.000,00 0,00 0,00 0,00 0,00 900,00|"
              "3 3 05/03/2024 20/03/2024 C1 1.000,00 110,00 0,00 0,00 36,50 900,00");
    EXPECT_EQ(with(lines, "Total do Período"), "Total do Período: 2.000,00 110,00 0,00 0,00 36,50 1.800,00");

    addNote(6, {{"VRETINSPED", 2000000}});
    const QStringList totals = run(
        REL_FATURAMENTO, "TFRMRELFATURAMENTO",
        [&] {
            user.choose("RADTIPOREL", "Só total");
            user.type("TXTCODCLIPEDINI", "C1");
        },
        "_totals");
    EXPECT_EQ(with(totals, ",00"),
              "Total do Período: 2.000,00 0,00 36,50 1.800,00|2.000.110,00 0,00 1.800,00");
}

TEST_F(FiscalReport, BillingOfAShortPeriodKeepsTheOrderOfNumbersAndCanBeStopped) {
    for (int number = 1; number <= 12; ++number)
        addNote(number, {{"DATCONTPED", QDate(2024, 3, 13 - number)}});
    const auto select = [&] {
        user.type("TXTDATCONTPEDINI", "02/03/2024");
        user.type("TXTDATCONTPEDFIN", "03/03/2024");
    };
    EXPECT_THAT(with(run(REL_FATURAMENTO, "TFRMRELFATURAMENTO", select), "20/03/2024"),
                testing::MatchesRegex("10 10 03/03/2024[^|]*.11 11 02/03/2024[^|]*"));

    StopsTheRun impatient;
    const QStringList stopped = run(REL_FATURAMENTO, "TFRMRELFATURAMENTO", select);
    EXPECT_THAT(with(stopped, "interrompida"), HasSubstr("incompleto"));
    EXPECT_EQ(with(stopped, "Total"), "");
}

TEST_F(FiscalReport, BillingOfGoodsListsItemsAndTheServicesOfMixedNotes) {
    znGERAL.KISTEMalgumSERVICO = false;
    issued(saved(goodsOrder()), 15);
    addNote(20, {{"CONTEUDPED", "A"},
                 {"CODFISPED1", "5.102"},
                 {"VALMATPED", 50},
                 {"VALRETPIS", 6.5},
                 {"VALISSRPED", 20},
                 {"FLAG_PED", " N"}});
    addNote(21);  // without a CFOP
    const QStringList lines = run(
        REL_FATURAMENTO, "TFRMRELFATURAMENTO",
        [&] {
            check("CHKLISTAPRODUTOS");
            user.type("TXTCODFISINI", "5101");
            user.type("TXTCODFISFIN", "5102");
        },
        "_goods");
    EXPECT_EQ(with(lines, "PARAFUSO"), "A7 01 PARAFUSO A7 10,0000 100,00 1.000,00 10,00 18,00");
    EXPECT_EQ(with(lines, "Dados do serviço"), "0 Dados do serviço: 1.000,00 0,00 0,00 6,50 20,00");
    EXPECT_EQ(having(lines, " 6,50 ").size(), 2);  // there, and in the total
    EXPECT_THAT(with(lines, "Notas:"), HasSubstr("Notas: 2 Dados do Produto: 1.050,00"));

    addNote(22, {{"FLAG_PED", " S"}, {"CODCLIPED", "C2"}});
    const QStringList ofConsumers = run(
        REL_FATURAMENTO, "TFRMRELFATURAMENTO",
        [&] {
            user.choose("RADDESTMERPED", "Consumidor final");
            user.type("TXTNUMNFPEDINI", "20");
            user.type("TXTNUMNFPEDFIN", "30");
        },
        "_consumers");
    EXPECT_EQ(with(ofConsumers, "05/03/2024").substr(0, 3), "22 ");
    EXPECT_THAT(with(ofConsumers, "Notas:"), HasSubstr("Notas: 1 "));
}

TEST_F(FiscalReport, BillingFindsASaleByItsOwnCfopBesideAGift) {
    addCfop("5.910", {{"MATBASFFIS", "N"}});
    TmanFATURPED order = goodsOrder({{"A7", 1}, {"M3", 2}});
    order.campCODFISPED1 = order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "5.910";
    order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "5.102";
    issued(saved(order), 15);
    const QStringList lines =
        run(REL_FATURAMENTO, "TFRMRELFATURAMENTO", [&] { user.type("TXTCODFISFIN", "5102"); });
    EXPECT_EQ(with(lines, "1X"), "1 15 05/03/2026 1X 5.102 300,00 54,00 30,00 0,00 0,00 330,00 220,00");
}

TEST_F(FiscalReport, NotesOfServicesKeepCustomerAndDueDateBesideGoods) {
    addNote(1);
    addNote(2, {{"CONTEUDPED", "M"}, {"VALMATPED", 50}, {"VALSERPED", 0}});
    EXPECT_EQ(with(run(REL_FATURAMENTO, "TFRMRELFATURAMENTO"), "20/03/2024"),
              "Cliente: C1 Vencimento: 20/03/2024");
}

TEST_F(FiscalReport, AQuantityThatANoteCompletesIsNoMoney) {
    znGERAL.KISTEMalgumSERVICO = false;
    addNote(30, {{"CONTEUDPED", "M"},
                 {"FLAG_PED", QString(12, ' ') + "Q"},
                 {"VALMATPED", 15},
                 {"VALSERPED", 0},
                 {"VALCONTPED", 0},
                 {"VALLIQPED", 0}});
    const QStringList lines = run(REL_FATURAMENTO, "TFRMRELFATURAMENTO");
    EXPECT_EQ(with(lines, "Notas:"), "Notas: 1 Dados do Produto: 0,00 0,00 0,00 0,00 0,00 0,00 0,00");
}

TEST_F(FiscalReport, GoodsAndServicesAreNumberedApart) {
    int order = 0;
    for (const auto& [series, number] : {std::pair{"1", 1}, {"1", 3}, {"A", 2}, {"A", 3}})
        addNote(++order, {{"SERIEPED", series}, {"NUMNFPED", number}});
    EXPECT_EQ(with(run(REL_NOTASEMITIDAS, "TFRMRELNOTASEMITIDAS"), "não disponível"),
              "2 Nota fiscal não disponível para listagem");
}

TEST_F(FiscalReport, CancelledAndOtherNotesAreToldApart) {
    addNote(1);
    addNote(2, {{"SITUAPED", "C"}, {"DATACAN", QDate(2024, 4, 1)}, {"FLAG_PED", "      S"}}, "FATURHPE");
    addNote(3, {{"MATBASFATP", "N"}, {"VALCONTPED", 30}});
    addNote(4, {{"SITUAPED", "D"}, {"MATBASFATP", "N"}, {"VALCONTPED", 4}});
    addNote(5, {{"SITUAPED", "N"}, {"MATBASFATP", "N"}});
    ASSERT_TRUE(FATUROPE_GRAVAITEM({2, opeMOTIVOdoCANCELAMENTO}, {"VALOR", "ERRADO"}));
    for (const auto& [wanted, notes] : {std::pair{"Canceladas", "24"}, {"Outras", "34"}, {"Ambas", "234"}}) {
        const QStringList lines =
            run(REL_NOTASCANCELADAS, "TFRMRELNOTASCANCELADAS", [&] { user.choose("RADSITUAPED", wanted); });
        QString listed;
        for (const QString& line : lines.filter("05/03/2024")) listed += line.trimmed()[0];
        EXPECT_EQ(listed, notes);
        if (listed != "234") continue;
        EXPECT_THAT(lines, Contains("Data Cancelamento: 01/04/2024 - Motivo: VALOR ERRADO"));
        EXPECT_EQ(with(lines, "Entrada:"), "Total do Período - Entrada: 0,00 0,00 0,00 0,00 34,00");
        EXPECT_EQ(with(lines, "Saída:"), "Saída: 0,00 0,00 0,00 0,00 1.000,00");
    }
}

TEST_F(FiscalReport, MunicipalitiesHaveTheirTotalsAndLongNumbersStayReadable) {
    addNote(321, {{"NUMNFEPED", 88},
                  {"MUNPREPED", "SPAUL"},
                  {"CODSERPED", "01.07"},
                  {"VALBASISSP", 1000},
                  {"VALISSRPED", 50},
                  {"ALIQISSPED", 5}});
    addNote(322, {{"NUMNFEPED", 202400017}, {"MUNPREPED", "NONE"}});
    addNote(323, {{"CODCLIPED", "GONE"}});
    company.add("CONTAMUN", {{"CIDADEMUN", "SÃO PAULO"}, {"ESTADOMUN", "PR"}, {"CODZUNOMUN", "OTHER"}});
    addNote(324, {{"MUNPREPED", "OTHER"}, {"ALIQISSPED", 5}});  // the company pays the tax itself
    const QStringList lines = run(REL_FATUMUNIC, "TFRMRELFATUMUNIC");
    EXPECT_THAT(lines, Contains("   321      88  05/03/2024  20/03/2024  01.07               1.000,00       "
                                "1.000,00        50,00  5,00        50,00         900,00"));
    EXPECT_EQ(lines.filter(" 202400017 ").value(0).size(), 130);
    EXPECT_EQ(with(lines, "Município:"),
              "Município: ---------- - --|Município: SÃO PAULO - PR|Município: SÃO PAULO - SP");
    EXPECT_EQ(with(lines, "Município SÃO PAULO"),
              "Total do Município SÃO PAULO: 1.000,00 1.000,00 0,00 100,00 900,00|"
              "Total do Município SÃO PAULO: 1.000,00 1.000,00 50,00 50,00 900,00");
    EXPECT_EQ(with(lines, "Total geral"), "Total geral do período: 3.000,00 2.000,00 50,00 250,00 2.700,00");
}

TEST_F(FiscalReport, EachStateHasAListingOfItsOwnForTheQuarter) {
    company.add("CONTACLI", {{"CODIGOCLI", "C3"}, {"RAZSOCCLI", "LOJA DO RIO"}, {"ESTADOCLI", "RJ"}});
    const auto add = [&](int number, const char* customer, const QDate& day, const char* cfop = "6.102",
                         const char* table = "FATURPED") {
        addNote(number,
                {{"CODCLIPED", customer},
                 {"DATCONTPED", day},
                 {"CODFISPED1", cfop},
                 {"VALSTRPED", 7},
                 {"ICMISENTO", 1}},
                table);
    };
    // A clean-up has taken most of them.
    company.change("FATURINS", {{"LIMPCOMP", "05/07/2025CHEFE     01/05/2025"}});
    for (int number = 1; number <= 20; ++number)
        add(number, "C2", {2025, 4, 1}, "6.102", number > 3 ? "FATURHPE" : "FATURPED");
    add(21, "C3", {2025, 6, 30});
    add(22, "C3", {2025, 7, 1});
    add(23, "C1", {2025, 5, 1}, "5.102");
    add(24, "C3", {2025, 6, 30});
    change("FATURPED", {24}, {{"SITUAPED", "N"}});  // sent, and refused
    // Its customer was in Rio then.
    const QString key =
        fileNote(25, {2025, 6, 30}, "<xNome>LOJA ANTIGA</xNome><enderDest><UF>RJ</UF></enderDest>");
    company.add("CONTACLI", {{"CODIGOCLI", "C4"}, {"ESTADOCLI", "SP"}, {"DATAALT", QDate(2025, 7, 5)}});
    add(25, "C4", {2025, 6, 30});
    change("FATURPED", {25}, {{"IDENFEPED", key}, {"VALCONTPED", 300}});
    const QStringList lines = run(REL_OPEINTERESTADUAIS, "TFRMRELOPEINTERESTADUAIS",
                                  [&] {
                                      user.type("TXTMESINI", "05/2025");
                                      user.press("BTNOK");
                                      user.type("TXTMESINI", "04/2025");
                                  },
                                  {}, {"NÃO É INICIAL DO TRIMESTRE"});
    EXPECT_THAT(with(lines, "Destinatário"),
                testing::MatchesRegex(".*PR - PARANÁ Página: 1.*PR - PARANÁ Página: 2.*RJ.*Página: 1"));
    EXPECT_THAT(with(lines, "Total do cliente"),
                testing::MatchesRegex(".*: 20.000,00 0,00 0,00 0,00.*: 1.300,00 0,00 0,00 0,00"));
    EXPECT_THAT(with(lines, "140,00"), HasSubstr("140,00 20,00"));  // the tax withheld for that state
}

TEST_F(FiscalReport, ACityKeepsItsTotalWhenACustomerIsAlteredWithinTheQuarter) {
    const QDate sold(2025, 4, 1);
    const QString key = fileNote(
        1, sold, "<xNome>JOAO e CIA</xNome><enderDest><xMun>OLHO D\"AGUA</xMun><UF>AL</UF></enderDest>");
    company.add("CONTACLI", {{"CODIGOCLI", "C3"},
                             {"RAZSOCCLI", "JOÃO & CIA"},
                             {"CIDADECLI", "OLHO D'ÁGUA"},
                             {"ESTADOCLI", "AL"},
                             {"DATAALT", sold.addDays(1)}});
    for (const int number : {1, 2})
        addNote(number, {{"CODCLIPED", "C3"},
                         {"DATCONTPED", sold.addDays(2 * (number - 1))},
                         {"CODFISPED1", "6.102"},
                         {"IDENFEPED", number == 1 ? key : ""}});
    const QStringList lines =
        run(REL_OPEINTERESTADUAIS, "TFRMRELOPEINTERESTADUAIS", [&] { user.type("TXTMESINI", "04/2025"); });
    EXPECT_THAT(with(lines, "Total do cliente"), testing::EndsWith(".: 2.000,00 0,00 0,00 0,00"));
    EXPECT_EQ(having(lines, "JOÃO & CIA").size(), 2);
}

TEST_F(FiscalReport, ACustomerAbroadKeepsHisCityWhenHeIsAltered) {
    const QDate sold(2024, 3, 5);
    const QString key = fileNote(1, sold, "<enderDest><xMun>EXTERIOR</xMun><UF>EX</UF></enderDest>");
    company.add("CONTACLI",
                {{"CODIGOCLI", "C3"}, {"CIDADECLI", "MIAMI"}, {"ESTADOCLI", "EX"}, {"DATAALT", sold}});
    addNote(1, {{"CODCLIPED", "C3"}, {"IDENFEPED", key}});
    const QStringList lines = run(REL_FATURAMENTO, "TFRMRELFATURAMENTO", [&] { check("CHKLISTACLIENTES"); });
    EXPECT_THAT(with(lines, "Cliente: C3"), HasSubstr("MIAMI - EX"));
}
