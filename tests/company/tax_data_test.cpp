#include "company/tax_data.h"

#include <gtest/gtest.h>

#include "framework/state/state.h"
#include "support/installation.h"
#include "support/ui/test_user.h"

TEST(TaxData, IsReadFromItsPackedColumns) {
    Installation company({"ZUNOPINS"});
    company.open();
    Table& record = DMARQUIVOS.TBZUNOPINS;
    company.change(record, {{"PERCIMPO", " 0.65 3.00 1.00 1.50  2010     11.00 5.00"},
                            {"DIAVENIMP", "2521002030150520"},
                            {"CODRECIMP", "5979596059871708"},
                            {"LIMRETIMP", "  0.00150.00 10.005000.001,50RESTO"},
                            {"FLAG_INS", QString(20, 'X')}});
    record.close();

    TinsFISCAIS taxes;
    ASSERT_TRUE(taxes.LE_DADOSFISCAIS());
    EXPECT_FALSE(record.isOpen());
    EXPECT_DOUBLE_EQ(taxes.ALIQPISRET + taxes.ALIQISSRET, 5.65);
    EXPECT_DOUBLE_EQ(taxes.PERCINSRET, 11);
    EXPECT_EQ(taxes.PERCIRFATURAMENTO, 8);  // none: both are the law's
    EXPECT_EQ(taxes.PERCIRSERVICO, 32);
    EXPECT_EQ(taxes.DIAVCTSIM, 20);
    EXPECT_EQ(taxes.RECIRJINS + taxes.RECSIMINS, "1708");
    EXPECT_DOUBLE_EQ(taxes.LIMIDARF, 150);
    EXPECT_DOUBLE_EQ(taxes.LIMRETPCC, 5000);
    EXPECT_DOUBLE_EQ(taxes.LIMCLIQCZ, 1.5);
    EXPECT_FALSE(taxes.ISDARFCOMTOTAL);
    EXPECT_TRUE(taxes.ISGPSCOMTOTAL);

    company.open();
    taxes.LIMIDARF = 50;
    taxes.LIMCLIQCZ = 2.25;
    taxes.RECISSINS = "02800";
    taxes.ISDARFCOMTOTAL = true;
    ASSERT_TRUE(taxes.INS_GRADADOSFISCAIS());
    EXPECT_EQ(record.text("PERCIMPO"), " 0.65 3.00 1.00 1.50 83210     11.00 5.00");
    EXPECT_EQ(record.text("LIMRETIMP"), " 50.00 50.00 10.005000.001,50RESTO");
    EXPECT_EQ(record.text("FLAG_INS"), QString(20, 'X') + "S     S");
    ASSERT_TRUE(taxes.GRAVA_DADOSFISCAIS(flgLIMRETIMP_LIMCLIQCZ));
    EXPECT_EQ(record.text("LIMRETIMP"), " 50.00 50.00 10.005000.002,25RESTO");
    TinsFISCAIS again;
    ASSERT_TRUE(again.LE_DADOSFISCAIS());
    EXPECT_EQ(again.RECISSINS, "02800");
    EXPECT_TRUE(again.ISDARFCOMTOTAL);
}

TEST(TaxData, AnEmptyInstallationPrintsAndTypesAsUsual) {
    Installation company({"ZUNOPINS"});
    company.open();
    znGERAL.KCOLESQENC = 9;
    PREPARA_VARIAVEIS_PUBLICASdoSISTEMA();
    EXPECT_EQ(znGERAL.KCOLESQENC, 1);
    EXPECT_EQ(znGERAL.KSIMBOLOdeCOMPLEMENTACAO, "%");
    EXPECT_TRUE(znGERAL.KISPAGZEBRADA && znGERAL.KISPESQUISACEP);
    ASSERT_TRUE(GRAVAFLAG(flg05a06COLESQENC, "12"));
    ASSERT_TRUE(GRAVAFLAG(flg29PAGZEBRADA, "N"));
    PREPARA_VARIAVEIS_PUBLICASdoSISTEMA();
    EXPECT_EQ(znGERAL.KCOLESQENC, 12);
    EXPECT_FALSE(znGERAL.KISPAGZEBRADA);
    TestUser user;
    user.answer("ZUNOPINS_GRAVAFLAGINS: CAMPO SOLICITADO NÃO DEFINIDO.");
    EXPECT_FALSE(GRAVAFLAG(flg10a18PZUNSEMUSO, "S"));
}

TEST(TaxData, NamesTheMissingCodeOfAPaymentForm) {
    Installation company({"EMPREINS"});
    company.open();
    TinsFISCAIS taxes;
    taxes.RECGAREICMS = "0462";
    znGERAL.TIPOEMPICM = "M";
    TestUser user;
    user.answer("GARE-DIFAL NÃO FOI INFORMADO");
    EXPECT_FALSE(taxes.VALIDA_DADOS_FISCAISdoSISTEMA());
    znGERAL.TIPOEMPICM = "N";
    EXPECT_TRUE(taxes.VALIDA_DADOS_FISCAISdoSISTEMA());
}

TEST(TaxData, TranslatesItsCodes) {
    const struct {
        TdestmerTRADUZ way;
        const char* code;
        int number;
        QVariant expected;
    } cases[] = {{destmerCODIGOZUNOtoNUMERICOPEDIDO, "I", 0, 1},
                 {destmerCODIGOZUNOtoNUMERICOGERAL, "I", 0, 2},
                 {destmerCODIGOZUNOtoCODIGOSPED, "S", 0, "1"},
                 {destmerCODIGOZUNOtoCODIGOSPED, "", 0, "0"},
                 {destmerNUMERICOPEDIDOtoCODIGOZUNO, "", 0, "S"},
                 {destmerNUMERICOPEDIDOtoCODIGOZUNO, "", 5, "N"},
                 {destmerNUMERICOGERALtoCODIGOCLIENTE, "", 2, "D"},
                 {destmerNUMERICOGERALtoCODIGOINSTALACAO, "", 2, "I"},
                 {destmerCODIGOVARIADOtoTEXTO, "X", 0, "Código Inválido"}};
    for (const auto& c : cases) EXPECT_EQ(INS_TRDESTMERxxx(c.way, c.code, c.number), c.expected) << c.code;
    EXPECT_EQ(INS_TRREGITRIxxx(trgerCODIGOtoTEXTO, "2"), "Não Disponível");
    EXPECT_EQ(INS_TRATUCLIFOR(tratucfNUMERICOtoCODIGO, "", 7), "C");

    TatuCLIFOR update;
    EXPECT_TRUE(update.ATUCLIFOR_VALIDACAO_INICIAL("I"));
    EXPECT_TRUE(update.ATUCLIFOR_VERIFICAseATUALIZA(true));
    EXPECT_FALSE(update.ATUCLIFOR_VERIFICAseATUALIZA(false));
    TestUser user;
    user.answer("Confirma a Atualização dos Clientes e Fornecedores ?", "Não");
    user.answer("desprezando as", "Sim");
    EXPECT_TRUE(update.ATUCLIFOR_VALIDACAO_INICIAL("C"));
    EXPECT_EQ(update.KATUCLIFOR_AJUSTADO, "N");
}
