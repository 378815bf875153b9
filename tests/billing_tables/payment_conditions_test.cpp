#include "billing_tables/payment_conditions.h"

#include <QRadioButton>

#include "support/register_test.h"

namespace {

struct PaymentConditions : RegisterTest {
    PaymentConditions() : RegisterTest({"FATURTCP", "CONTACLI", "FATURPED", "ZUNOPLOG"}) {}
    void add(const QList<Step>& steps) { maintain(FATURTCP, "BTNNOVO", "TFRMFATURTCPINCALT", steps); }
};

TEST(PackedInstalments, DaysAndSharesGoOnAsTheyBegan) {
    const InstalmentDays days = unpackDays(" 30 60");
    for (const char* kind : {"D", "S", "Q", "M"}) EXPECT_EQ(continuedDays(days, kind, 24)[23], 720) << kind;
    EXPECT_EQ(continuedDays(days, "F", 24)[23], 60);
    EXPECT_EQ(continuedDays(unpackDays(" 10"), "Q", 1)[1], 0);
    EXPECT_EQ(continuedDays(unpackDays("  0 30"), "D", 2)[0], 0);
    EXPECT_EQ(packDays({30, 0, 120, 1000}).left(12), " 30  0120***");
    EXPECT_EQ(daysInShort(" 30  0 90"), " 30");
    EXPECT_EQ(daysInShort("  0 30 60 90120"), "  0- 30- 60- 90");
    EXPECT_EQ(packShares({50, 50}), " 50,00 50,00" + QString("  0,00").repeated(10));
    EXPECT_EQ(continuedShares(unpackShares(" 25,50 25,50"))[23], 25.5);
}

TEST(PaymentCodes, UnknownOnesFallBack) {
    EXPECT_EQ(TRMEIOPAGxxx(trmeiopagCODIGOZUNOtoNUMERICO, "14"), 15);
    EXPECT_EQ(TRMEIOPAGxxx(trmeiopagNUMERICOtoCODIGOZUNO, {}, 15), "99");
    EXPECT_EQ(TRMEIOPAGxxx(trmeiopagCODIGOZUNOtoTEXTOREDUZIDO, "14"), "Duplic.Mercantil");
    EXPECT_EQ(TRINFOPAGxxx(trinfopagCODIGOZUNOtoCODIGOparaXML, "P"), "1");
    EXPECT_EQ(TRINFOPAGxxx(trinfopagCODIGOZUNOtoCODIGOparaXML, "N"), "");
    EXPECT_EQ(TRINFOPAGxxx(trinfopagNUMERICOtoCODIGO, {}, 2), "N");
}

TEST(PaymentCodes, OfDocumentsInTheBooks) {
    Installation company({"LIVRON01"});
    const auto sped = [&company](const char* indicator, const char* means) {
        company.add("LIVRON01", {{"FORMAPGDOC", indicator}, {"INFPAGDOC", means}});
        company.open();
        DMLIVROS.TBLIVRODOC.last();
        return spedPaymentOfDocument();
    };
    EXPECT_EQ(sped("V", "05") + sped("P", "01") + sped("N", "01"), "012");
    EXPECT_EQ(sped("", "05") + sped("", "90") + sped("", "15"), "120");
    EXPECT_EQ(meansOfTransportDocument("1") + meansOfTransportDocument("2"), "0599");
}

TEST_F(PaymentConditions, DayCountsAndShares) {
    add({{{}, "CÓDIGO DA CONDIÇÃO DE PAGAMENTO NÃO FOI INFORMADO."},
         {{{"TXTCODIGOTCP", "3X"}, {"TXTNOMETCP", "30/60/90"}, {"TXTTOTPARCTCP", "25"}}, "( de 1 a 24 )"},
         {{{"TXTTOTPARCTCP", "3"}}, "NÃO FOI INFORMADA NENHUMA CONDIÇÃO"},
         {{{"TXTTOTPARCTCP", "1"}, {"TXTCONDTCP3", "90"}}, "No. 3, MAS O NÚMERO DE PAGAMENTOS É 1."},
         {{{"TXTTOTPARCTCP", "3"}}, "PELO MENOS A PRIMEIRA OU A SEGUNDA"},
         {{{"TXTCONDTCP1", "30"}}, "ANTERIOR NÃO FOI INFORMADA."},
         {{{"TXTCONDTCP2", "20"}}, "No. 1: 30 dias"},
         {{{"TXTCONDTCP2", "60"}, {"TXTLIT_NFTCP", "10/05/2024"}},
          "SOMENTE PODERÁ SER INFORMADO UM VENCIMENTO"},
         {{{"TXTLIT_NFTCP", "A VISTA"}, {"TXTPERCONTCP1", "50"}, {"TXTPERCONTCP2", "40"}}, "Informado: 90%"},
         {{{"TXTPERCONTCP2", "50"}}, "SEM O RESPECTIVO %"},
         {{{"TXTPERCONTCP1", "150"}, {"TXTPERCONTCP2", "-50"}}, "SEM O RESPECTIVO %"},
         {{{"TXTPERCONTCP1", "34,10"}, {"TXTPERCONTCP2", "33,20"}, {"TXTPERCONTCP3", "32,69"}},
          "Informado: 99,99%"},
         {{{"TXTPERCONTCP3", "32,70"},
           {"CMBMEIOPAGTCP", "15 - Boleto Bancário"},
           {"RADINFOPAGTCP", "1 - Pagamento a Prazo"},
           {"CHKABREFATUTCP", ""}}}});
    display(FATURTCP, "TFRMFATURTCPINCALT", [&] { EXPECT_EQ(user.text("TXTCONDTCP3"), "90"); });
    add({{{{"TXTCODIGOTCP", "Q1"},
           {"TXTNOMETCP", "DIAS 20 E 5"},
           {"RADTIPOTCP", "Quinzena"},
           {"TXTCONDTCP1", "20"},
           {"TXTCONDTCP2", "5"}}}});
    EXPECT_TRUE(
        listing(FATURTCP).contains("A VISTA     No. de Dias   P     15      3      30- 60- 90      Sim"));

    company.open();
    const PaymentCondition condition = readPaymentCondition("3X").value();
    EXPECT_EQ(condition.KTBCONDTCP[3], 120);
    EXPECT_EQ(condition.KTBPERCONTCP[2], 32.7);
    EXPECT_TRUE(condition.ISABREFATUTCP);
    EXPECT_FALSE(readPaymentCondition("NO"));
}

TEST_F(PaymentConditions, SharesWithoutAFieldGoOnAsTheyBegan) {
    const auto shares = [](const char* first, const char* others) {
        Entries entries{{"TXTPERCONTCP1", first}};
        for (const char* field : {"TXTPERCONTCP2", "TXTPERCONTCP3", "TXTPERCONTCP4", "TXTPERCONTCP5"})
            entries << std::pair{field, others};
        return entries;
    };
    add({{Entries{{"TXTCODIGOTCP", "17X"},
                  {"TXTNOMETCP", "ENTRADA DE 20% E 16 DE 5%"},
                  {"TXTTOTPARCTCP", "17"},
                  {"TXTCONDTCP2", "30"}} +
              shares("20", "0"),
          "Informado: 20%"},
         {shares("30", "5"), "Informado: 110%"},
         {shares("20", "5")}});
    company.open();
    EXPECT_EQ(readPaymentCondition("17X").value().KTBPERCONTCP[16], 5);
}

TEST_F(PaymentConditions, FixedDates) {
    add({{{{"TXTCODIGOTCP", "F1"}, {"TXTNOMETCP", "FIXA"}, {"RADTIPOTCP", "Data fixa"}},
          "NÃO FOI INFORMADA A DATA FIXA"},
         {{{"TXTLIT_NFTCP", "MAIO"}}, "DATA FIXA DE VENCIMENTO INVÁLIDA"},
         {{{"TXTCONDTCP1", "10"}}, "APENAS UM DELES."},
         {{{"TXTCONDTCP1", "45"}, {"TXTLIT_NFTCP", ""}}, "No. 1 - Dia informado: 45"},
         {{{"TXTCONDTCP1", "0"}, {"TXTLIT_NFTCP", "10/05/2024"}}}});
    add({{{{"TXTCODIGOTCP", "F6"},
           {"TXTNOMETCP", "TODO DIA 10"},
           {"RADTIPOTCP", "Data fixa"},
           {"TXTTOTPARCTCP", "2"},
           {"TXTCONDTCP1", "10"},
           {"TXTCONDTCP2", "32"}},
          "No. 2 - Dia informado: 32"},
         {{{"TXTCONDTCP2", "10"}, {"TXTTOTPARCTCP", "6"}}, "NÃO PODE SER ZERO."},
         {{{"TXTCONDTCP3", "10"}, {"TXTCONDTCP4", "10"}, {"TXTCONDTCP5", "10"}}}});
    EXPECT_EQ(Installation::count("FATURTCP"), 2);
}

TEST_F(PaymentConditions, AlteringKeepsInstalmentsThatHaveNoField) {
    company.add("FATURTCP", {{"CODIGOTCP", "6X"},
                             {"NOMETCP", "SEIS"},
                             {"TIPOTCP", "D"},
                             {"TOTPARCTCP", 6},
                             {"CONDTCP", " 10 20 30 40 50 99"}});
    maintain(FATURTCP, "BTNALTERA", "TFRMFATURTCPINCALT", {{{{"TXTCONDTCP1", "5"}}}});
    EXPECT_EQ(stored(FATURTCP, {"6X"}, "CONDTCP").left(21), "  5 20 30 40 50 99  0");
}

// 902.41 fell due 15 days early: whoever had corrected the terms took his waiting orders for corrected, too.
TEST_F(PaymentConditions, WhoCorrectsTheDaysReadsWhichOrdersKeepTheFormerOnes) {
    company.add("FATURTCP",
                {{"CODIGOTCP", "30"}, {"NOMETCP", "30 DIAS"}, {"TOTPARCTCP", 1}, {"CONDTCP", " 15"}});
    for (const auto& [number, terms, situation] :
         {std::tuple{1, "30", "S"}, {2, "30", "N"}, {3, "AV", "N"}, {4, "30", "N"}})
        company.add("FATURPED", {{"NUMEROPED", number}, {"CODTCPPED", terms}, {"SITUAPED", situation}});
    maintain(FATURTCP, "BTNALTERA", "TFRMFATURTCPINCALT",
             {{{{"TXTCONDTCP1", "30"}}, "OS VENCIMENTOS DE ANTES. SE ESTAVAM ERRADOS, ALTERE-OS: 2, 4"}});
    maintain(FATURTCP, "BTNALTERA", "TFRMFATURTCPINCALT", {{{{"TXTNOMETCP", "A PRAZO"}}}});
}

TEST_F(PaymentConditions, WhatFallsDueLaterIsProposedAsPaidOnTerm) {
    const std::tuple<const char*, Entries, const char*> cases[] = {
        {"0", {}, "V"},
        {"30", {{"TXTCONDTCP1", "30"}}, "P"},
        {"X", {{"TXTCONDTCP1", "30"}, {"TXTCONDTCP1", ""}}, "V"},
        {"F", {{"RADTIPOTCP", "Data fixa"}, {"TXTLIT_NFTCP", "10/05/2027"}}, "P"},
        {"N", {{"RADINFOPAGTCP", "Sem Pagamento"}, {"TXTCONDTCP1", "30"}}, "N"},
        {"V",
         {{"TXTCONDTCP1", "30"}, {"RADINFOPAGTCP", "0 - Pagamento a Vista"}, {"TXTCONDTCP1", "5"}},
         "V"}};
    for (const auto& [code, entries, indicator] : cases) {
        add({{Entries{{"TXTCODIGOTCP", code}, {"TXTNOMETCP", "NOVA"}} + entries}});
        EXPECT_EQ(stored(FATURTCP, {code}, "FORMAPGTCP"), indicator) << code;
    }
}

// Also when its days were written by an older version, in fewer characters.
TEST_F(PaymentConditions, AnotherNameChangesNothingElse) {
    for (const char* indicator : {"", "A", "N", "P"}) {
        const QString code = QString("T") + indicator;
        company.add("FATURTCP", {{"CODIGOTCP", code},
                                 {"NOMETCP", "30/60"},
                                 {"TIPOTCP", "D"},
                                 {"TOTPARCTCP", 2},
                                 {"CONDTCP", " 30 60"},
                                 {"FORMAPGTCP", indicator}});
        inList([] { FATURTCP.MANUT(); },
               [&] {
                   user.inForm("TFRMFATURTCPINCALT", [&] {
                       Installation::Station([&](Installation::Station& station) {
                           Table conditions(FATURTCP.table.path());
                           ASSERT_TRUE(conditions.open() && conditions.seek(code) && conditions.edit());
                           conditions.set("CONDTCP", " 28 56");
                           conditions.post();
                           station.ready();
                       });
                       user.type("TXTNOMETCP", "DOIS PAGAMENTOS");
                       user.press("BTNOK");
                   });
                   user.type("TXTCHAVEPESQ", code);
                   user.press("BTNALTERA");
               });
        EXPECT_EQ(stored(FATURTCP, {code}, "NOMETCP"), "DOIS PAGAMENTOS");
        EXPECT_EQ(stored(FATURTCP, {code}, "CONDTCP"), " 28 56");
        EXPECT_EQ(stored(FATURTCP, {code}, "FORMAPGTCP"), indicator);
    }
}

TEST_F(PaymentConditions, ADisplayTellsWhatCanNotBeChosen) {
    for (const auto& [code, text] : {std::pair{"A", "Vales"}, {"P", "1 - Pagamento a Prazo"}}) {
        company.add("FATURTCP", {{"CODIGOTCP", code}, {"TIPOTCP", "D"}, {"FORMAPGTCP", code}});
        FATURTCP.table.close();
        company.open();
        ASSERT_TRUE(FATURTCP.seek({code}));
        user.inForm("TFRMFATURTCPINCALT", [&, shown = text] {
            const auto buttons = user.findWidget("RADINFOPAGTCP").findChildren<QRadioButton*>();
            const auto chosen = std::ranges::find_if(buttons, &QRadioButton::isChecked);
            ASSERT_NE(chosen, buttons.end());
            EXPECT_EQ((*chosen)->text(), shown);
            user.press("BTNSAIDA");
        });
        FATURTCP.MOSTRA();
    }
}

TEST_F(PaymentConditions, OnlyOpenOrdersKeepOneFromBeingDeleted) {
    company.add("FATURTCP", {{"CODIGOTCP", "30"}});
    company.add("FATURPED", {{"NUMEROPED", 7}, {"CODTCPPED", "30"}, {"SITUAPED", "N"}});
    remove(FATURTCP, {{"No. Pedido de Venda: 7", "OK"}});
    company.change("FATURPED", {{"SITUAPED", "S"}});
    remove(FATURTCP, {{"Confirma EXCLUSÃO da Condição de Pagamento ? ", "Sim"}});
    EXPECT_EQ(Installation::count("FATURTCP"), 0);
}

}  // namespace
