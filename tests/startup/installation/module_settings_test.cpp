#include "startup/installation/module_settings.h"

#include <gtest/gtest.h>

#include <QCheckBox>
#include <QLabel>

#include "billing_tables/billing_parameters.h"
#include "billing_tables/default_cfops.h"
#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "framework/tables/opening.h"
#include "support/installation.h"
#include "support/ui/test_user.h"

class ModuleSettingsTest : public testing::Test {
  protected:
    ModuleSettingsTest() {
        company.add("CONTBHIS", {{"CODIGOHIS", 12}, {"DESCPADHIS", "RECEBIMENTO DE CLIENTE"}});
        company.add("LIVROFIS", {{"CODIGOFIS", "5.102"}, {"NOMEFIS", "VENDA DE MERCADORIA"}});
        company.add("CONTAMOE", {{"CODMOE", "USD"}, {"NOMEMOE", "DÓLAR"}});
    }

    Installation company{
        {"FATURINS", "EMPREINS", "ESTOQINS", "CONTBHIS", "CONTAMOE", "LIVROFIS", "CONTACLI", "ZUNOPLOG"}};
    TestUser user;
};

TEST_F(ModuleSettingsTest, SettingsGoWhereOrdersAndInvoicesReadThem) {
    znGERAL.IS_I_ESTOQUE = true;
    company.change("FATURINS", {{"FLAG_FAT", QString(12, ' ') + "X"}});
    company.change("FATURINS", {{"CODFISINS", "5.405"}});
    user.inForm("TFRMINSdoMODULO", [&] {
        user.type("TXTDESMAXINS", "12,5");
        user.choose("RADBASCALVEN", "Líquido");
        user.type("TXTHISINTCOM", "99");
        user.answer("CÓDIGO DO HISTÓRICO INEXISTENTE NO CADASTRO DE HISTÓRICOS PADRÃO: 99");
        user.focus("TXTPERIRVEN");
        EXPECT_EQ(user.focused(), "TXTHISINTCOM");
        user.inForm("TFRMZNMANUT", [&] { user.press("BTNESCOLHA"); });
        user.key(Qt::Key_F8);
        user.focus("TXTCODFISPEDD");
        user.inForm("TFRMZNMANUT", [&] { user.press("BTNESCOLHA"); });
        user.key(Qt::Key_F8);
        user.focus("TXTHISGERALMAT");
        user.inForm("TFRMZNMANUT", [&] { user.press("BTNESCOLHA"); });
        user.key(Qt::Key_F8);
        for (const QLabel* label : user.findWidget("TXTCODMOEPAD").window()->findChildren<QLabel*>())
            if (label->text() == "preço venda") user.type(label->buddy()->objectName(), "USD");
        user.picture("module_general");
        user.showTab("Fiscal");
        user.picture("module_fiscal");
        user.showTab("Parâmetros");
        user.picture("module_parameters");
        user.showTab("Contratos");
        user.picture("module_contracts");
        user.press("BTNOK");
    });
    INS_doMODULO();

    company.open({"FATURINS"});
    EXPECT_EQ(DMARQUIVOS.TBARQINS.number("DESMAXINS"), 12.5);
    EXPECT_EQ(ABREFLAG(flg12BASCALVEN), "B");
    EXPECT_EQ(ABREFLAG(flg13QTDNAODIS), "N") << "an unknown code becomes the one that was shown";
    EXPECT_EQ(ABREFLAG(flg45a47HISINTCOM), "012");
    EXPECT_EQ(ABREFLAG(flg71NUMVIASRPS), "1");
    EXPECT_EQ(ABREFLAG(flg75PFATAPUPOSICAO), "S");
    EXPECT_EQ(LEITURA_CFOPdaINSTALACAO(KCODFISPEDD), "5.102");
    EXPECT_EQ(LEITURA_CFOPdaINSTALACAO(KCODFISPADR), "5.405");
    EXPECT_EQ(TiniTRATA(iniFATURAINI).LEITURA_INI("DADOSDAIMPLANTACAO", "HISTGERMAT"),
              "RECEBIMENTO DE CLIENTE");
    EXPECT_EQ(znGERAL.KCODMOEMAT, "USD") << "the one in which products have their prices";
}

TEST_F(ModuleSettingsTest, RefusalsBringTheirFieldToTheFront) {
    company.logIn("ANA", {131});
    company.change("FATURINS", {{"DESMAXINS", 10}});
    user.inForm("TFRMINSdoMODULO", [&] {
        user.type("TXTCODFISPEDD", "6102");
        user.showTab("Contratos");
        user.answer("CFOP PADRÃO PARA PEDIDO DENTRO DO ESTADO PRECISA COMEÇAR COM O DÍGITO \"5\".");
        user.press("BTNOK");
        EXPECT_EQ(user.focused(), "TXTCODFISPEDD");
        user.type("TXTCODFISPEDD", "5102");

        user.type("TXTHISGERALSER", "12,13,14");
        user.answer("NF Servicos: HISTÓRICO INEXISTENTE NO CADASTRO DE HISTÓRICOS PADRÃO: 13, 14");
        user.press("BTNOK");
        user.type("TXTHISGERALSER", "Pague até o dia 5");

        user.showTab("Contratos");
        user.type("TXTCODHISEMP2", "12");
        user.showTab("Geral");
        user.type("TXTDESMAXINS", "12");
        user.answer("NÃO PODE TER A 2º DESCRIÇÃO DE SERVIÇO PARA CONTRATO SEM TER A 1º");
        user.press("BTNOK");
        EXPECT_EQ(user.focused(), "TXTCODHISEMP1");
        user.type("TXTCODHISEMP1", "12");

        user.answer("ALTERADO O % DE DESCONTO MÁXIMO PARA VENDA POR USUÁRIO SEM PERFIL PARA ISSO.");
        user.press("BTNOK");
        EXPECT_EQ(user.focused(), "TXTDESMAXINS");
        user.type("TXTDESMAXINS", "10");
        user.press("BTNOK");
    });
    INS_doMODULO();
}

TEST_F(ModuleSettingsTest, TheBoxForLongDescriptionsSaysWhatTheNotesHave) {
    for (const auto& [stored, isLong] : {std::pair{" ", true}, {"N", true}, {"S", false}}) {
        company.change("FATURINS", {{"FLAG_FAT", QString("   ") + stored}});
        user.inForm("TFRMINSdoMODULO", [&, isLong] {
            EXPECT_EQ(user.find<QCheckBox>("CHKDESCRXLIN").isChecked(), isLong);
            user.press("BTNOK");
        });
        INS_doMODULO();
        company.open({"FATURINS"});
        EXPECT_EQ(ABREFLAG(flg04DESCRXLIN) == "S", !isLong);
    }
}

// Two people have the form open: each one's changes hold.
TEST_F(ModuleSettingsTest, WhatAnotherStationHasChangedMeanwhileStays) {
    user.inForm("TFRMINSdoMODULO", [&] {
        company.change("FATURINS", {{"DESMAXINS", 7}});
        user.type("TXTPERDEVINS", "30");
        user.press("BTNOK");
    });
    INS_doMODULO();
    company.open({"FATURINS"});
    EXPECT_EQ(DMARQUIVOS.TBARQINS.number("DESMAXINS"), 7);
    EXPECT_EQ(DMARQUIVOS.TBARQINS.number("PERDEVINS"), 30);
}

TEST_F(ModuleSettingsTest, CustomersGetTheCfopOfTheirState) {
    company.open({"FATURINS", "EMPREINS"});
    company.change("EMPREINS", {{"ESTADOINS", "SP"}});
    ASSERT_TRUE(ATUALIZA_CFOP_ARQUIVO(KCODFISPEDF, "6.102"));
    const auto cfopOf = [&](const char* state, const char* own, bool isTaxpayer = false) {
        const QString code = QString(state) + own + (isTaxpayer ? "T" : "");
        company.add("CONTACLI", {{"CODIGOCLI", code},
                                 {"ESTADOCLI", state},
                                 {"CODFISCLI", own},
                                 {"INSCRCLI", isTaxpayer ? "0623079040081" : ""},
                                 {"FLAG_CLI", isTaxpayer ? QString(15, ' ') + "S" : ""}});
        const OpenTables opened(DMCONTAS.TBCONTACLI);
        EXPECT_TRUE(DMCONTAS.TBCONTACLI.locate({"CODIGOCLI"}, {code}));
        return IDENTIFICACAOdoCFOPdoCLIENTE("5.949");
    };
    // The customers' own code may be another company's, which sells from their state.
    const auto use = [&](const char* code) {
        company.add("LIVROFIS", {{"CODIGOFIS", code}, {"CSTICMFIS", "060"}});
    };
    for (const char* code : {"5.405", "6.101"}) use(code);
    EXPECT_EQ(cfopOf("RJ", "5.101"), "6.101");
    EXPECT_EQ(cfopOf("SP", "6.404"), "5.405");
    EXPECT_EQ(cfopOf("RJ", "5.405"), "6.102") << "the register has no 6.404 yet";
    use("6.404");
    EXPECT_EQ(cfopOf("RJ", "5.405"), "6.404");
    EXPECT_EQ(cfopOf("RJ", "6.108"), "6.108");
    EXPECT_EQ(cfopOf("RJ", ""), "6.102");
    EXPECT_EQ(cfopOf("SP", ""), "5.949");
    for (const char* code : {"7.102", "7.949"}) company.add("LIVROFIS", {{"CODIGOFIS", code}});
    EXPECT_EQ(cfopOf("EX", ""), "7.102");
    EXPECT_EQ(cfopOf("EX", "6.108"), "7.102") << "he was a consumer in another state";
    EXPECT_EQ(cfopOf("EX", "6.949"), "7.949");
    company.add("LIVROFIS", {{"CODIGOFIS", "6.910"}, {"OPERAFIS", "O"}});
    EXPECT_EQ(cfopOf("EX", "6.910"), "7.949") << "a gift is no sale";
    for (const char* code : {"7.101", "7.501"}) company.add("LIVROFIS", {{"CODIGOFIS", code}});
    EXPECT_EQ(cfopOf("EX", "6.501"), "7.101") << "it was made here, also for a trading company";
    EXPECT_EQ(cfopOf("EX", "5.102"), "5.102") << "over the counter";
    ASSERT_TRUE(ATUALIZA_CFOP_ARQUIVO(KCODFISPEDF, ""));
    company.add("LIVROFIS", {{"CODIGOFIS", "6.949"}});
    EXPECT_EQ(cfopOf("MG", ""), "6.949") << "what was used last";
    EXPECT_EQ(cfopOf("MG", "7.949"), "6.949");
    EXPECT_EQ(cfopOf("EX", ""), "7.949") << "who was here last paid over the counter, not he";

    // What is sold to consumers elsewhere has a code of its own, whoever types or reads the order.
    for (const char* code : {"6.107", "6.108"}) company.add("LIVROFIS", {{"CODIGOFIS", code}});
    for (const auto& [usual, ofConsumers, ofShops] :
         {std::tuple{"6.101", "6.107", "6.101"}, {"6.107", "6.107", "6.101"}, {"6.404", "6.108", "6.404"}}) {
        ASSERT_TRUE(ATUALIZA_CFOP_ARQUIVO(KCODFISPEDF, usual));
        EXPECT_EQ(cfopOf("MG", ""), ofConsumers);
        EXPECT_EQ(cfopOf("MG", "", true), ofShops);
    }
    EXPECT_EQ(cfopOf("MG", "5.405"), "6.108") << "he lived here";
    EXPECT_EQ(cfopOf("MG", "5.405", true), "6.404");
    EXPECT_EQ(cfopOf("MG", "6.404"), "6.404");
}
