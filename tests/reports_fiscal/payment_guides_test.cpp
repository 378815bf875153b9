#include "reports_fiscal/guides/payment_guides.h"

#include "reports_fiscal/fiscal_company.h"
#include "reports_fiscal/guides/darf_dates.h"
#include "support/installed_printer.h"
#include "support/stops_the_run.h"

using testing::HasSubstr;

TEST(DarfDates, FallOnWorkingDays) {
    EXPECT_EQ(datesOfIncomeTax({2007, 12, 1}), (DarfDates{{2007, 12, 10}, {2007, 12, 13}}));
    EXPECT_EQ(datesOfIncomeTax({2007, 12, 21}), (DarfDates{{2007, 12, 31}, {2008, 1, 10}}));
    EXPECT_EQ(datesOfIncomeTax({2019, 3, 15}), (DarfDates{{2019, 3, 31}, {2019, 4, 18}}));  // Good Friday
    EXPECT_EQ(datesOfIncomeTax({2023, 1, 15}), (DarfDates{{2023, 1, 31}, {2023, 2, 17}}));  // Carnival
    EXPECT_EQ(datesOfIncomeTax({2024, 6, 30}), (DarfDates{{2024, 7, 31}, {2024, 8, 20}}));  // a Sunday
    EXPECT_EQ(datesOfIncomeTax({2024, 6, 30}, DayOfDarf::Issue), (DarfDates{{2024, 6, 30}, {2024, 7, 19}}));
    EXPECT_EQ(datesOfContributions({2024, 6, 10}, 20), (DarfDates{{2024, 6, 30}, {2024, 7, 19}}));
    EXPECT_EQ(datesOfContributions({2024, 1, 10}, 31), (DarfDates{{2024, 1, 31}, {2024, 2, 29}}));
}

TEST_F(FiscalReport, AGpsComesOutOnceUnlessItIsAskedFor) {
    change("CONTACLI", {"C1"},
           {{"FLAG_CLI", QString(22, ' ') + "B"}, {"RAZSOCCLI", QString("MERCADO ").repeated(8)}});
    addNote(1, {{"VRETINSPED", 29.1}, {"MESREFFAT", "02/2024"}});
    addNote(2, {{"VRETINSPED", 29.09}});
    addNote(3, {{"VRETINSPED", 50}, {"SITUAPED", "N"}});
    addNote(4, {{"VRETINSPED", 50}, {"SITUAPED", "C"}});
    const auto toTextFile = [&] {
        user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] { user.press("BTNARQUIVO_TEXTO"); });
        answer("TFRMRELGPSEMISSAO");
    };
    toTextFile();
    user.choosePath("");  // nothing got out, so nothing is marked
    REL_GPS_EMISSAO();

    const QStringList lines = printedOnce(user, REL_GPS_EMISSAO, [&] { answer("TFRMRELGPSEMISSAO"); });
    EXPECT_EQ(lines.filter("RPS.: ").size(), 2);
    for (const char* text : {"RPS.: 000001", "2640", "03/2024", "29,10"})
        EXPECT_THAT(with(lines, text), HasSubstr(text));
    EXPECT_LE(lines.filter("CNPJ: 45.997.418/0001-53").value(0).trimmed().size(), 80);

    toTextFile();
    user.answer("NENHUM REGISTRO");
    REL_GPS_EMISSAO();
    EXPECT_EQ(run(REL_GPS_EMISSAO, "TFRMRELGPSEMISSAO", [&] { user.type("TXTNUMEROPEDINI", "1"); })
                  .filter("RPS.: 000001")
                  .size(),
              2);
}

TEST_F(FiscalReport, ASeriesOfGuidesHasOnePreviewAndCanBeStopped) {
    for (int number = 1; number <= 3; ++number)
        addNote(number, {{"VRETINSPED", 50}, {"VRETIRFPED", 20}, {"TOTPARCPED", 1}});
    EXPECT_EQ(run(REL_EMISSAODARF, "TFRMRELEMISSAODARF").filter("RETENÇÃO I.R.R.F.").size(), 3 * 2);

    StopsTheRun impatient;
    const QStringList stopped = run(
        REL_GPS_EMISSAO, "TFRMRELGPSEMISSAO", [] {}, "_stopped");
    EXPECT_EQ(stopped.filter("interrompida").size(), 1);
    EXPECT_EQ(stopped.filter("RPS.: ").size(), 0);
}

TEST_F(FiscalReport, AnOrderWithinAContractsNoteHasNoGuideOfItsOwn) {
    for (const auto& [number, kind] : {std::pair{1, "M"}, {2, "S"}})
        addNote(number, {{"EMITENFPED", kind}, {"VRETINSPED", 50}, {"VRETIRFPED", 20}, {"TOTPARCPED", 1}});
    for (const auto& [report, form] : {std::pair{&REL_GPS_EMISSAO, QString("TFRMRELGPSEMISSAO")},
                                       {&REL_EMISSAODARF, QString("TFRMRELEMISSAODARF")}}) {
        const QString& name = form;
        const QStringList lines = printedOnce(user, report, [&] { answer(name); });
        EXPECT_EQ(lines.filter("RPS.: 000001").size(), 0);
        EXPECT_EQ(lines.filter("RPS.: 000002").size(), 2);
        EXPECT_THAT(with(lines, "03/2024"), HasSubstr("03/2024"));  // the month of its issue
    }
}

// Paper and stamps cost money: whatever ends a series, the next one has exactly the guides that are missing.
TEST_F(FiscalReport, AnOrderIsMarkedAsSoonAsItsOwnGuideIsPrinted) {
    for (int number = 1; number <= 4; ++number) addNote(number, {{"VRETINSPED", 50}});
    const auto marked = [] { return rows("FATURPED", "FLAG_PED").simplified().remove(' '); };
    InstalledPrinter printer;
    const auto print = [&](const QString& paper, const QString& message) {
        user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] { user.press("BTNIMPRESSORA"); });
        answer("TFRMRELGPSEMISSAO", [&, paper] { user.choose("RADTIPOdeFORMULARIO", paper); });
        if (!message.isEmpty()) user.answer(message);
        REL_GPS_EMISSAO();
    };
    printer.takes = [&](const InstalledPrinter::Job&) { return printer.jobs.size() < 2; };
    print("Folha em Branco", "NÃO ESTÁ DISPONÍVEL PARA USO");
    EXPECT_EQ(printer.jobs.size(), 2);
    EXPECT_EQ(marked(), "S;S;;");

    printer.takes = [&](const InstalledPrinter::Job&) {
        EXPECT_EQ(marked(), printer.jobs.size() == 2 ? "S;S;;" : "S;S;S;");  // whenever the station fails
        return true;
    };
    print("Folha Pré Impressa", {});
    EXPECT_EQ(printer.jobs.size(), 4);
    EXPECT_EQ(marked(), "S;S;S;S");
}

TEST_F(FiscalReport, ATypedGpsFillsThePrePrintedForm) {
    const QStringList lines = printed(user, REL_GPS_EMISSAO, "typed_gps", [&] {
        user.inForm("TFRMRELGPSEMISSAO", [&] {
            user.type("TXTMESCOMPETENCIA", "03/2024");
            user.choose("RADTIPOdeFORMULARIO", "Folha Pré Impressa");
            user.press("BTNAVULSA");
        });
        answer("TFRMRELGPSAVULSO",
               [&] {
                   user.press("BTNOK");
                   user.type("TXTVALORdoIMPOSTO", "100");
                   user.type("TXTVALORdaMULTA", "2,5");
                   user.type("TXTNUMNFEPED", "7");
               },
               {"VALOR DO IMPOSTO DA EMPRESA"});
    });
    EXPECT_EQ(lines.value(0), QString(53, ' ') + "2631");
    EXPECT_EQ(lines.value(2).trimmed(), "03/2024");
    EXPECT_EQ(lines.value(16).trimmed(), "102,50");
    EXPECT_EQ(lines.value(18), "NFeS: 00000007");
}

TEST_F(FiscalReport, DarfsAreMadeForInstalmentsAboveTheLimit) {
    addNote(1, {{"TOTPARCPED", 2},
                {"VALRETPIS", 1},
                {"VALRETFIN", 1},
                {"VALRETCSO", 1},
                {"VRETIRFPED", 10},
                {"NUMNFEPED", 7}});
    addInstalment(1, 1, {2024, 5, 10}, 3);
    addInstalment(1, 2, {2024, 6, 10}, 4);
    addNote(2, {{"TOTPARCPED", 1}, {"VALRETPIS", 1}, {"VALRETFIN", 1}, {"VRETIRFPED", 10.01}});
    addInstalment(2, 1, {2024, 6, 10}, 40);
    const QStringList lines = run(REL_EMISSAODARF, "TFRMRELEMISSAODARF", [&] {
        user.choose("RADQUALIMPOSTO", "PIS/Cofins/CSLL");
        user.choose("RADNUMVIASDARF", "3 Vias");
    });
    for (const QString& text :
         QStringList{"RETENÇÃO COFINS", "(2a.parc.)", "R$ 12,00", "30/06/2024", "19/07/2024", "5952"})
        EXPECT_EQ(lines.filter(text).size(), 3) << text.toStdString();

    const QStringList incomeTax = run(
        REL_EMISSAODARF, "TFRMRELEMISSAODARF", [] {}, "_irrf");
    EXPECT_EQ(incomeTax.filter("RETENÇÃO I.R.R.F.").size(), 3);  // as many copies as the last time
    EXPECT_EQ(incomeTax.filter("R$ 10,01").size(), 3);
}

TEST_F(FiscalReport, ATypedDarfHasTheLayoutOfTheCompanysRegime) {
    const auto fill = [&] {
        user.type("TXTCODCLI", "C2");
        user.type("TXTPERIODOdeAPURACAO", "31/03/2024");
        user.type("TXTCODRECEITA", "1708");
        user.type("TXTVALORdoIMPOSTO", "1234,5");
        user.type("TXTVALORdosJUROS", "0,5");
        check("CHKDARFCOMTOTAL");
    };
    const QStringList normal = run(REL_DARFNORMAL, "TFRMRELDARFNORMAL",
                                   [&] {
                                       fill();
                                       user.press("BTNOK");
                                       user.type("TXTVECTOdoDARF", "19/04/2024");
                                   },
                                   {}, {"DATA DO VENCIMENTO NÃO FOI INFORMADA."});
    EXPECT_EQ(with(normal, "FERRAGENS"), "FERRAGENS DO SUL SA 19/04/2024");
    EXPECT_EQ(normal.value(13).trimmed(), "SERVIÇOS DE PESSOA JURÍDICA");
    EXPECT_EQ(normal.value(17), QString(59, ' ') + "R$ 1.235,00");

    znGERAL.TIPOEMPSIM = "S";
    const QStringList simples = run(REL_DARFNORMAL, "TFRMRELDARFSIMPLES", [&] {
        fill();
        user.type("TXTALIIMP", "4,5");
        user.choose("RADTIPOdeFORMULARIO", "Folha em Branco");
    });
    EXPECT_EQ(simples.filter("4,50%").size(), 2);
}
