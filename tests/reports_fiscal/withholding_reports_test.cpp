#include "reports_fiscal/withholding/withholding_reports.h"

#include "orders/integration/hand_over.h"
#include "orders/saving/order_fields.h"
#include "platform/files/file_operations.h"
#include "reports_fiscal/billing/billing_reports.h"
#include "reports_fiscal/fiscal_company.h"
#include "reports_fiscal/guides/payment_guides.h"

using testing::HasSubstr;

// Who signs the year's statements.
static const Installation::Values kSigners = {{"NOMETIT", "JOSÉ"},           {"CPFRESPINS", "52998224725"},
                                              {"NOMECONTAD", "ANA"},         {"CRCCONTAD", "1SP123456/O-3"},
                                              {"CPFCONTEMP", "52998224725"}, {"FAXINS", "1133334445"},
                                              {"ATIECONEMP", "6201501"}};

TEST_F(FiscalReport, InssAndIssAreListedByCustomer) {
    addNote(2, {{"VRETINSPED", 60}, {"VALBASINSP", 545.45}, {"ALIQINSPED", 11}});
    addNote(1, {{"VRETINSPED", 40}, {"VALISSRPED", 20}, {"VALBASISSP", 1000}, {"ALIQISSPED", 2}});
    addNote(3, {{"VRETINSPED", 7}, {"VALISSRPED", 5}, {"CODCLIPED", "GONE"}});
    addNote(4, {{"VRETINSPED", 7}, {"VALISSRPED", 7}, {"SITUAPED", "C"}});
    const QStringList inss = run(REL_RETINSSMENSAL, "TFRMRELRETINSSMENSAL");
    EXPECT_EQ(with(inss, ",00"),
              "1 05/03/2024 1.000,00 0,00 0,00 40,00 60,00 900,00|2 05/03/2024 1.000,00 545,45 11,00 60,00 "
              "40,00 900,00|"
              "Total do cliente C1: 2.000,00 545,45 100,00 100,00 1.800,00|"
              "Total geral do período: 2.000,00 545,45 100,00 100,00 1.800,00");
    const QStringList iss = run(REL_RETENCAOISS, "TFRMRELRETENCAOISS");
    EXPECT_EQ(with(iss, "Total geral"), "Total geral do período: 2.000,00 1.000,00 25,00 175,00 1.800,00");
    EXPECT_EQ(with(iss, "Cliente: G"), "Cliente: GONE - CÓDIGO INEXISTENTE");

    setCleanUpOfFebruary2024();
    addNote(9, {{"VRETINSPED", 9}, {"DATCONTPED", QDate(2024, 1, 5)}}, "FATURHPE");
    const QStringList old = run(
        REL_RETINSSMENSAL, "TFRMRELRETINSSMENSAL",
        [&] {
            user.type("TXTDATCONTPEDINI", "01/01/2024");
            user.type("TXTDATCONTPEDFIN", "31/03/2024");
        },
        "_history");
    EXPECT_EQ(with(old, "Total geral"), "Total geral do período: 3.000,00 545,45 109,00 191,00 2.700,00");
}

TEST_F(FiscalReport, CustomersOfOneCnpjShareATotalAndARecordOfTheFile) {
    change("CONTACLI", {"C1"}, {{"GRUPOCLI", "GRUPO1"}});
    company.add("CONTACLI", {{"CODIGOCLI", "C3"}, {"RAZSOCCLI", "FILIAL"}, {"CGCCLI", "45997418000153"}});
    setCleanUpOfFebruary2024();
    addNote(1, {{"VRETINSPED", 1204.57}, {"NUMNFEPED", 20240001}});
    addNote(5, {{"VRETINSPED", 10}, {"DATCONTPED", QDate(2024, 1, 5)}}, "FATURHPE");
    addNote(2, {{"VRETINSPED", 110}, {"CODCLIPED", "C2"}});
    addNote(3, {{"VRETINSPED", 19.99}, {"CODCLIPED", "C3"}});
    const QStringList lines = run(REL_RETINSSPORCNPJ, "TFRMRELRETINSSPORCNPJ", [&] { check("CHKGRAVAARQ"); });
    EXPECT_EQ(with(lines, "CNPJ: 45"), "CNPJ: 45.997.418/0001-53 - MERCADO CENTRAL LTDA - Grupo: GRUPO1");
    EXPECT_THAT(with(lines, "GRUPO1  "), testing::AllOf(testing::StartsWith("GRUPO1 C1 5 05/01/2024"),
                                                        HasSubstr("GRUPO1 C1 20240001 05/03/2024")));
    EXPECT_EQ(files::readFile(lines.filter("Arquivo gravado").value(0).section(": ", 1)).value_or(""),
              "GRUPO1      00000123456\r\n----------  00000011000\r\n\x1A");
}

TEST_F(FiscalReport, IncomeTaxIsAddedByCustomerAndMonthAndTheRestIsAccountedFor) {
    company.add("CONTACLI", {{"CODIGOCLI", "C3"}, {"RAZSOCCLI", "FILIAL"}, {"CGCCLI", "45997418000153"}});
    company.add("CONTACLI", {{"CODIGOCLI", "C4"}, {"CGCCLI", "ISENTO"}});
    const auto add = [&](int number, const Installation::Values& values) {
        addNote(number, Installation::Values{{"VALBASIRFP", 1000}, {"VRETIRFPED", 15}} + values);
    };
    add(1, {});
    add(2, {{"CODCLIPED", "C3"}});
    add(3, {{"DATCONTPED", QDate(2024, 12, 31)}});
    add(4, {{"CODCLIPED", "C4"}});
    add(5, {{"SITUAPED", "N"}});
    add(6, {{"SITUAPED", "C"}, {"VRETIRFPED", 0}});
    add(7, {{"DATCONTPED", QDate(2025, 1, 1)}});
    const auto year = [&] {
        user.type("TXTDATCONTPEDINI", "01/01/2024");
        user.type("TXTDATCONTPEDFIN", "31/12/2024");
    };
    const QStringList byCustomer = run(REL_RETENCAOIRRF, "TFRMRELRETENCAOIRRF", year);
    EXPECT_EQ(with(byCustomer, "MERCADO"),
              "C1 MERCADO CENTRAL LTDA 45.997.418/0001-53 2.000,00 2.000,00 2.000,00 30,00");
    EXPECT_EQ(with(byCustomer, "Considerados"), "Total de Registros Considerados...: 4");

    user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] { user.press("BTNVIDEO"); });
    user.answer("REPRESENTANTE LEGAL");
    REL_DEMODIRFIRRFFATURA();
    company.change("EMPREINS", kSigners);
    const QStringList lines =
        run(REL_DEMODIRFIRRFFATURA, "TFRMRELDEMODIRFIRRFFATURA",
            [&] {
                user.type("TXTDATCONTPEDINI", "15/12/2023");
                user.press("BTNOK");
                user.type("TXTDATCONTPEDFIN", "10/01/2024");
                user.press("BTNOK");
                year();
            },
            {}, {"DATA FINAL PARA SELEÇÃO NÃO FOI INFORMADA.", "DENTRO DE UM EXERCÍCIO"});
    EXPECT_EQ(lines.filter("1. Fonte Pagadora").size(), 1);
    EXPECT_THAT(with(lines, "1708"), testing::MatchesRegex(".*Mar.*2.000,00.*30,00.*Dez.*1.000,00.*15,00.*"));
    EXPECT_EQ(with(lines, "        - "),
              "- Registros fora do Período....: 1|- Valor do Imposto Zerado......: 1|"
              "- Documentos Cancelados........: 1|- Isento de CPF/CNPJ...........: 1");

    change("LIVROIRF", {"1708"}, {{"FLAG_IRF", "N"}});
    const QStringList none = run(REL_DEMODIRFIRRFFATURA, "TFRMRELDEMODIRFIRRFFATURA", year, "_none");
    EXPECT_EQ(with(none, "1708"), "- 1708");
}

TEST_F(FiscalReport, ContributionsByDueDateTakeSingleInstalmentsAlsoFromTheHistory) {
    setCleanUpOfFebruary2024();
    addNote(1, {{"TOTPARCPED", 2}, {"DATCONTPED", QDate(2024, 1, 5)}}, "FATURHPE");
    addInstalment(1, 1, {2024, 2, 5}, 1);
    addInstalment(1, 2, {2024, 3, 5}, 3.25);
    addNote(2, {{"TOTPARCPED", 1}, {"CODCLIPED", "C2"}});
    addInstalment(2, 1, {2024, 3, 5}, 0);
    addNote(3, {{"TOTPARCPED", 1}, {"MATBASFATP", "N"}});  // goods on loan
    addInstalment(3, 1, {2024, 3, 5}, 0);
    const QStringList lines = run(REL_RETENCAOPISFINCSO, "TFRMRELRETENCAOPISFINCSO", [&] {
        user.type("TXTDATAGERINI", "05/03/2024");
        user.choose("RADDATASELECAO", "Data de Vecto da Fatura");
    });
    EXPECT_EQ(with(lines, "/0001-"), "C1 MERCADO CENTRAL LTDA 45.997.418/0001-53");
    EXPECT_EQ(with(lines, "960,00"), "960,00 1.000,00 0,00 3,25 0,00 6,50 0,00 0,00 9,75");
}

TEST_F(FiscalReport, MonthlyTotalsAreListedFromAMonthOn) {
    for (const auto& [month, base] : {std::pair{"2023/12", 5}, {"2024/02", 7}, {"2024/03", 0}, {"23/11", 9}})
        company.add("CONTATOT", {{"CODIGOTOT", "45997418000153"},
                                 {"TIPCODTOT", "C"},
                                 {"MESREFTOT", month},
                                 {"FLAG_TOT", "11222333000181"},
                                 {"CLIFORTOT", "C1"},
                                 {"FATBASMES", base},
                                 {"DATULTFAT", QDate(2024, 2, 9)}});
    const QStringList lines =
        run(REL_ARQUIVOTOTAIS, "TFRMRELARQUIVOTOTAIS", [&] { user.type("TXTMESREFTOTINI", "01/2024"); });
    EXPECT_EQ(with(lines, "Clie "),
              "45.997.418/0001-53 Clie 02/2024 11.222.333/0001-81 C1 0,00 7,00 09/02/2024");
    EXPECT_EQ(with(lines, "Desprezados"), "Total de Registros Desprezados: 3");
}

// His tax was withheld, and is paid, with the CNPJ that he had on the day of the note.
TEST_F(FiscalReport, ANoteKeepsItsCustomerWhenHeGetsAnotherCnpj) {
    company.create({"LIVRON03", "LIVROMER", "LIVROOBS", "CONTAAFI"});
    znGERAL.STR_I_LIVROS = defintCOM_INTEGRACAO_LOCAL;
    company.change("EMPREINS", kSigners);
    TinsFISCAIS taxes;
    ASSERT_TRUE(taxes.LE_DADOSFISCAIS());
    taxes.ALIQPISRET = taxes.ALIQFINRET = taxes.ALIQCSORET = 1;
    taxes.PERCINSRET = 11;
    ASSERT_TRUE(taxes.INS_GRADADOSFISCAIS());
    change("CONTAMUN", {"SÃO PAULO", "SP"}, {{"RETISSMUN", "S"}});
    const auto issue = [&](int number) {
        TmanFATURPED order = serviceOrder(1000);
        for (const auto entersBase : kProposedWithholdings) order.KTBPEDSERVICOS[0].*entersBase = true;
        change("FATURPED", {issued(saved(order), number).campNUMEROPED}, {{"NUMNFEPED", 500 + number}});
        EXPECT_TRUE(GRAVA_ESCRITA_FISCAL_EMISSAOdaNOTA(loaded(number)));
    };
    issue(1);
    znGERAL.DATADIA = znGERAL.DATADIA.addDays(2);
    change("CONTACLI", {"C1"},
           {{"RAZSOCCLI", "MERCADO NOVO SA"}, {"CGCCLI", "33000167000101"}, {"DATAALT", znGERAL.DATADIA}});
    issue(2);

    const struct {
        void (*report)();
        QString form;
        int linesOfEach;
    } cases[] = {{REL_RETENCAOIRRF, "TFRMRELRETENCAOIRRF", 1},
                 {REL_RETENCAOPISFINCSO, "TFRMRELRETENCAOPISFINCSO", 1},
                 {REL_RETENCAOISS, "TFRMRELRETENCAOISS", 1},
                 {REL_RETINSSPORCNPJ, "TFRMRELRETINSSPORCNPJ", 1},
                 {REL_FATUMUNIC, "TFRMRELFATUMUNIC", 1},
                 {REL_DEMODIRFIRRFFATURA, "TFRMRELDEMODIRFIRRFFATURA", 1},
                 {REL_EMISSAODARF, "TFRMRELEMISSAODARF", 2},
                 {REL_GPS_EMISSAO, "TFRMRELGPSEMISSAO", 4}};
    for (const auto& each : cases) {
        const QStringList lines = printedOnce(user, each.report, [&] {
            answer(each.form, [&] {
                if (each.report != REL_DEMODIRFIRRFFATURA) return;
                user.type("TXTDATCONTPEDINI", "01/01/2026");
                user.type("TXTDATCONTPEDFIN", "31/12/2026");
            });
        });
        EXPECT_EQ(lines.filter("MERCADO CENTRAL LTDA").size(), each.linesOfEach) << each.form.toStdString();
        EXPECT_EQ(lines.filter("MERCADO NOVO SA").size(), each.linesOfEach) << each.form.toStdString();
    }
}
