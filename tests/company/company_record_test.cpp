#include "company/company_record.h"

#include <gtest/gtest.h>

#include "framework/state/state.h"
#include "support/installation.h"
#include "support/ui/test_user.h"

TEST(CompanyRecord, TheCompanyInUseLeavesNothingOfTheOneBefore) {
    Installation company({"EMPREINS", "CONTAMUN"});
    company.add("CONTAMUN", {{"CIDADEMUN", "SANTOS"}, {"ESTADOMUN", "SP"}});
    company.add("CONTAMUN", {{"CIDADEMUN", "SÃO PAULO"},
                             {"ESTADOMUN", "SP"},
                             {"CODZUNOMUN", "SPAUL"},
                             {"CODIBGEMUN", "3550308"},
                             {"FLAG_MUN", "7107"}});
    company.open();
    company.change("EMPREINS", {{"RAZAOSOC", "Alfa Ltda"},
                                {"CIDADEINS", "SAO PAULO"},
                                {"ESTADOINS", "SP"},
                                {"TEMTIPEMP", "SSN"},
                                {"TIPOEMPSER", "1"},
                                {"TIPOEMPICM", "N"},
                                {"TIPOEMPIPI", "N"},
                                {"FLAG_EMP", "S       P          H"}});
    PREPARA_VARIAVEIS_PUBLICASdaEMPRESA();
    EXPECT_TRUE(znGERAL.KISTEMNFdeSERVICO && znGERAL.KISTEMNFdePRODUTO && znGERAL.KISTEMalgumSERVICO);
    EXPECT_FALSE(znGERAL.KISTEMRECIBOdeLOCACAO);
    EXPECT_TRUE(znGERAL.KISVALICNPJCLI);
    EXPECT_EQ(znGERAL.KNFEmAMBIENTE, "N");
    EXPECT_EQ(znGERAL.KNOMEdeFANTASIAdaEMPRESA, "Alfa Ltda");
    EXPECT_EQ(
        znGERAL.vtCODIGO_ZUNOdaEMPRESA + znGERAL.vtCODIGOdoIBGEdaEMPRESA + znGERAL.vtCODIGO_SIAFdaEMPRESA,
        "SPAUL35503087107");
    EXPECT_EQ(DMCONTAS.TBCONTAMUN.text("CIDADEMUN"), "SANTOS");  // where the caller had it

    company.change("EMPREINS", {{"RAZAOSOC", ""},
                                {"TEMTIPEMP", "NNN"},
                                {"CIDADEINS", "ATLÂNTIDA"},
                                {"TIPOEMPICM", "M"},
                                {"FLAG_EMP", ""},
                                {"NOMEFANINS", "Beta"}});
    PREPARA_VARIAVEIS_PUBLICASdaEMPRESA();
    EXPECT_FALSE(znGERAL.KISTEMNFdeSERVICO || znGERAL.KISTEMNFdePRODUTO || znGERAL.KISTEMalgumSERVICO);
    EXPECT_FALSE(znGERAL.KISVALICNPJCLI);
    EXPECT_EQ(znGERAL.vtCODIGOdoIBGEdaEMPRESA, "");
    EXPECT_EQ(znGERAL.KRAZAOSOCIAL + "/" + znGERAL.KNOMEdeFANTASIAdaEMPRESA, "/Beta");
    znGERAL.KNOMEdaEMPRESAemUSO = "FILIAL";
    PREPARA_VARIAVEIS_PUBLICASdaEMPRESA();
    EXPECT_EQ(znGERAL.KRAZAOSOCIAL, "FILIAL") << "as the register calls it, until it has a name of its own";
}

TEST(CompanyRecord, FiscalFilesAskForWhatIsMissing) {
    Installation company({"EMPREINS"});
    company.open();
    TestUser user;
    user.answer("REPRESENTANTE LEGAL\" NÃO FOI INFORMADO.");
    EXPECT_FALSE(VALIDA_INSTALACAOdaEMPRESA());
    company.change("EMPREINS", {{"NOMETIT", "Ana"},
                                {"CPFRESPINS", "52998224725"},
                                {"NOMECONTAD", "Rui"},
                                {"CRCCONTAD", "1SP123456/O-8"},
                                {"CPFCONTEMP", "52998224724"}});
    user.answer("DAC NÃO CONFERE");
    EXPECT_FALSE(VALIDA_INSTALACAOdaEMPRESA());
}

TEST(CompanyRecord, FiveMayObtainTheXml) {
    Installation company({"EMPREINS"});
    company.change("EMPREINS", {{"AUTOBTEXML", "11222333000181" + QString(14, ' ') + "52998224725"}});
    company.open();
    EXPECT_EQ(EMPREINS_OBTERXML(), QStringList({"11222333000181", "", "52998224725", "", ""}));
}

TEST(CompanyRecord, TranslatesItsCodes) {
    EXPECT_EQ(EMP_TRQUALPJEMP(trentrespCODIGOZUNOtoECD, "A"), "10");
    EXPECT_EQ(EMP_TRQUALPJEMP(trentrespCODIGOZUNOtoFCONT, ""), "10");
    EXPECT_EQ(EMP_TRQUALPJEMP(trentrespNUMERICOtoCODIGOZUNO, "", 0), "R");
    EXPECT_EQ(EMP_TRTPIMPDANFE(trtpdanfeCODIGOtoXML, "P"), "2");
    EXPECT_EQ(EMP_TRTIPOREGEMP(trtiporegCODIGOZUNOtoSPEDCONTABIL, "E"), "0");
    EXPECT_EQ(EMP_TRTIPOREGEMP(trtiporegSPEDCONTABILtoTEXTO, "7"), "7-Não identificado Registro na Junta");
    EXPECT_EQ(EMP_TREMPESCRELEV(trgerCODIGOtoTEXTO, "S"), "S - Não se Aplica");
}
