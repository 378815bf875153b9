#include "finance/commitments/settlement.h"

#include "finance/commitments/commitment_deletion.h"
#include "finance/commitments/commitment_history.h"
#include "finance/commitments/commitment_party.h"
#include "finance_company.h"
#include "fiscal_books/accounting/entries/entries.h"
#include "framework/reports/text_report.h"
#include "framework/tables/records.h"
#include "parties/suppliers.h"
#include "support/listings.h"
#include "support/open_pages.h"

class SettlementTest : public FinanceCompany {
  protected:
    static bool reverse() {
        const OpenTables tables(CONTACOM.table);
        return CONTACOM.seek({"123", "A"}) && EFETUA_REVERSAOdaBAIXAdoCOMPROMISSO();
    }
    static QString withholdings() { return rows("CONTACOM", "INCISSCOM VRETISSCOM VALBASCSO"); }
};

TEST_F(SettlementTest, ReversalBringsTheTitleBackAsItWas) {
    TmanCONTACOM c = title("R", "A", 1000);
    c.campVALABACZ = 100;
    c.INCISSCOM = c.campVALBASCSOC = 1000;
    c.VRETISSCOM = 50;
    write(c);
    settle("A", 450, true);
    EXPECT_EQ(withholdings(), "500|25|500");
    EXPECT_EQ(rows("CONTACOM", "ATRFLAGCO ATRDIACOM"), "N|14");
    EXPECT_EQ(balance() + rows("CONTACLI", "ULTNEGDAT ULTNEGVAL"), "0|020/04/2026|900");
    EXPECT_EQ(rows("CONTATOT", "CONACUMES CONBASMES BAIACUMES BAIBASMES"), "0|0|1000|500");

    ASSERT_TRUE(reverse());
    EXPECT_EQ(withholdings(), "1000|50|1000");
    EXPECT_EQ(rows("CONTACOM", "SITUACOM DATLIQCOM CZLIQUI ATRDIACOM"), "A||0|0");
    EXPECT_EQ(rows("CONTACOM", "FLAG_COM").mid(4, 1), "V");
    EXPECT_EQ(balance(), "1|900");
    EXPECT_EQ(rows("CONTATOT", "CONACUMES CONBASMES BAIACUMES BAIBASMES"), "1000|1000|0|0");
    EXPECT_FALSE(reverse());
    EXPECT_EQ(balance(), "1|900");
}

TEST_F(SettlementTest, WhatWasPaidStaysInTheBooksWhenItsPartyIsDeleted) {
    const Accounting accounting(company);
    Accounting::addEventLine("TITULO", "LIQUI", Accounting::customers, Accounting::sales, "TITULO %");
    Accounting::addEventLine("RECEBE", "LIQUI", Accounting::taxesDue, Accounting::customers, "RECEBIDO %");
    for (const char* reference : {"OPEN", "PAID"}) {
        TmanCONTACOM c = title("R", reference, 100);
        c.CODEVECOM = "TITULO";
        ASSERT_TRUE(c.COMPETENCIA_INTEGRACAO_COM_CONTABIL(orilctLEITURA_ARQUIVO));
        write(c);
    }
    TmanCONTACOM paid = load("PAID");
    paid.campDATLIQCOM = znGERAL.DATADIA;
    paid.campCZLIQUI = 100;
    paid.CODEVEBAI = "RECEBE";
    ASSERT_TRUE(paid.BAIXA_INTEGRACAO_COM_CONTABIL(orilctLEITURA_ARQUIVO) &&
                paid.GRAVA_INTEGRACAO_COM_CONTABIL());
    settle("PAID", 100, false);
    company.logIn("MARIA");
    ASSERT_TRUE(COM_EXCCLIFOR("123", "R"));
    EXPECT_EQ(rows("CONTBINT", "HISTLAN"), "TITULO PAID;RECEBIDO PAID");
    EXPECT_EQ(company.count("CONTBLOG"), 0);
}

TEST_F(SettlementTest, SettledTitleOfTheHistoryIsCorrectedWithItsSumsAndEntries) {
    const Accounting accounting(company);
    Accounting::addEventLine("RECEBE", "LIQUI", Accounting::taxesDue, Accounting::customers, "RECEBIDO %");
    Accounting::addEventLine("RECEBE", "JUROC", Accounting::taxesDue, Accounting::sales, "JUROS %");
    company.add("CONTAHCO", {{"TIPOCOMCOM", "R"},
                             {"CLIFORCOM", "123"},
                             {"REFECOM", "A"},
                             {"SITUACOM", "N"},
                             {"HISTCOM", "VENDA"},
                             {"VALTITCZ", 100},
                             {"VALLIQCZ", 100},
                             {"VALCONTCOM", 100},
                             {"DATLIQCOM", QDate(2026, 2, 27)}});
    const OpenTables tables(CONTAHCO.table);
    ASSERT_TRUE(CONTAHCO.seek({"123", "A"}));
    TmanCONTACOM c, other;
    ASSERT_TRUE(c.CONTAHCO_PREPVAR() && other.CONTAHCO_PREPVAR());
    c.campDATLIQCOM = QDate(2026, 3, 2);
    c.campCZLIQUI = 103;
    c.campJURLIQCOM = 3;
    c.CODEVEBAI = "RECEBE";
    ASSERT_TRUE(c.BAIXA_INTEGRACAO_COM_CONTABIL(orilctDIGITACAO));
    EXPECT_TRUE(c.CONTAHCO_ATUALIZA_MANUT()) << KMENS_GERAL.toStdString();
    EXPECT_EQ(rows("CONTAHCO", "SITUACOM CZLIQUI JURLIQCOM HISTCOM"), "T|103|3|VENDA");
    EXPECT_EQ(rows("CONTATOT", "MESREFTOT BAIACUMES"), "2026/03|100");
    EXPECT_EQ(rows("CONTBLOG", "CHAVESIST"),
              "R123       A              BJUROC;R123       A              BLIQUI");
    EXPECT_EQ(rows("CONTBINT", "VALORLAN HISTLAN"), "103|RECEBIDO A;3|JUROS A");

    EXPECT_FALSE(other.CONTAHCO_ATUALIZA_MANUT());
    EXPECT_TRUE(KMENS_GERAL.contains("ALTERADO EM OUTRO EQUIPAMENTO"));
    EXPECT_EQ(company.count("CONTACOM"), 0);

    company.logIn("MARIA");
    EXPECT_TRUE(EXCLUSAO_PARCELASdoCONTAS("123", {"A"}));
    EXPECT_EQ(rows("CONTBLOG", "CHAVESIST") + rows("CONTBINT", "VALORLAN"), "");
}

TEST_F(SettlementTest, AnOpenTitleThatGoesLeavesTheSettlementOfAnotherCompanysInTheCommonLog) {
    const Accounting accounting(company);
    write(title("R", "A", 100));
    company.add("CONTBLOG", {{"CODSISTEMA", "09"}, {"CHAVESIST", "R123       A              BLIQUI"}});
    EXPECT_TRUE(EXCLUSAO_PARCELASdoCONTAS("123", {"A"}));
    EXPECT_EQ(company.count("CONTACOM"), 0);
    EXPECT_EQ(company.count("CONTBLOG"), 1);
}

TEST_F(SettlementTest, AverageDelayCountsLatePaymentsAndStartsAgainWhenFull) {
    const OpenTables tables(GRAVACAO_COMPROMISSOS_ARQUIVOS());
    const QDate expected(2026, 3, 2);
    const auto after = [&](int days) {
        EXPECT_TRUE(CALCULA_MEDIA_ATRASO_CLIFOR("R", "123", expected.addDays(days), expected));
        return rows("CONTACLI", "MEDIATOT MEDIACOM MEDIAATR");
    };
    EXPECT_EQ(after(0), "0|0|0");
    EXPECT_EQ(after(4), "4|1|4");
    EXPECT_EQ(after(7), "11|2|6");
    company.change("CONTACLI", {{"MEDIACOM", 999}});
    EXPECT_EQ(after(1), "0|0|0");
}

TEST_F(SettlementTest, ListingShowsTheTextsOfATitleUnderTheirTitles) {
    TmanCONTACOM c = title("R", "A", 10);
    c.KTBHISTdoCOMPROMISSO = {"PRIMEIRA", "SEGUNDA"};
    c.KTBHISTdaCOBRANCA = {"LIGAR", "INSISTIR"};
    write(c);
    int count = 0;
    const QStringList lines = printed(
        user,
        [&] {
            const OpenTables tables({&CONTACOM.table, &DMCONTAS.TBCONTAACO});
            OpenPages print;
            print.AADD("   Compromissos com seu histórico.");
            ASSERT_TRUE(CONTACOM.seek({"123", "A"}) && print.OPCAOdoUSUARIOparaEMISSAO("COMPROMISSOS"));
            print.IMPINICIALIZA(-1);
            print.COLAUX = 30;
            count = IMPRIME_HISTORICO_COMPROMISSO(print, CONTACOM.table, PrintedHistory::All);
            print.ENCERRA_EMISSAO();
        },
        "commitment_history");
    EXPECT_EQ(count, 3);
    EXPECT_FALSE(lines.join('\n').contains("PRIMEIRA"));
    EXPECT_TRUE(lines.join('\n').contains("Histórico da cobrança: LIGAR\n" + QString(29, ' ') + "INSISTIR"));
}
