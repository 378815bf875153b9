// Keys, addresses and codes: what needs no authority.
#include "einvoice/engine/electronic_invoices.h"
#include "einvoice/engine/note_key.h"
#include "einvoice/engine/service_addresses.h"
#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "framework/text/states.h"
#include "nfe_model/key_reading.h"
#include "platform/files/file_operations.h"
#include "support/installation.h"

using namespace TchaveNfeTRATA;
using testing::EndsWith;

TEST(AccessKey, IsMadeOfTheCompanyAndTheNote) {
    Installation company({"EMPREINS"});
    company.change("EMPREINS", {{"CGCINS", "11222333000181"}, {"ESTADOINS", "SP"}});
    company.open();
    znGERAL.KVERSAOemUSOdoEXECUTAVEL_7 = "6.81.07";
    const QDate may(2024, 5, 17);
    EXPECT_EQ(GERACAOdaCHAVEdeACESSO("1", may, 1234), "35240511222333000181550010000012341070012342");
    EXPECT_EQ(GERACAOdaCHAVEdeACESSO("U", may, 12), "35240511222333000181550010000000121070000120");
    EXPECT_EQ(GERACAOdaCHAVEdeACESSO("001", may, 8), "35240511222333000181550010000000081070000080");
    const struct {
        const char* release;
        int number;
        QString code;
    } codes[] = {{"07", 1234567, "07234567"},  {"00", 1234, "00001235"},  // never the note's own number
                 {"12", 12345678, "12345679"}, {"11", 111111, "11111112"},
                 {"99", 999999, "00000001"},   {"89", 12345, "89012346"}};
    for (const auto& [release, number, code] : codes) {
        znGERAL.KVERSAOemUSOdoEXECUTAVEL_7 = QString("6.81.") + release;
        EXPECT_EQ(GERACAOdoCODIGO_cNF(number), code);
    }

    znGERAL.KNFEmMODOdeEMISSAO = "3";
    EXPECT_EQ(TIPOdeEMISSAOdaCHAVE(GERACAOdaCHAVEdeACESSO("1", may, 8)), "6");
    EXPECT_EQ(TIPOdeEMISSAO("PR"), "7");
}

TEST(ServiceAddresses, EveryStateHasItsServicesAndTheInstallationMayMoveThem) {
    const Installation company;
    for (const State& state : kStates)
        for (const bool contingency : {false, true})
            for (const char* service : {"authorisation", "receipt", "situation", "event", "status"}) {
                const QString authority = AUTORIZADORdoESTADO(state.code.toString(), contingency);
                const QString production = ENDERECOdoSERVICO(authority, "P", service),
                              test = ENDERECOdoSERVICO(authority, "H", service);
                EXPECT_TRUE(production.startsWith("https://") && test.startsWith("https://") &&
                            production != test)
                    << qPrintable(authority) << ' ' << service;
            }
    ASSERT_TRUE(files::makeFolder(DIRETORIOdasCERTIFICADORAS()));
    ASSERT_TRUE(files::writeFile(ARQUIVOdeENDERECOS(), "SP\ttest  status https://novo.example/status\r\n"));
    EXPECT_EQ(ENDERECOdoSERVICO("SP", "H", "status"), "https://novo.example/status");
    EXPECT_THAT(ENDERECOdoSERVICO("SP", "P", "status").toStdString(), EndsWith("nfestatusservico4.asmx"));

    TiniTRATA(iniCONFIG_EMPRESA).GRAVACAO_INI("INSTEMPRESA", "URLdeSERVICO", "https://prefeitura.example/ws");
    znGERAL.vtCODIGOdoIBGEdaEMPRESA = "3532009";
    TznNFEMeNFES services;
    services.PREPARA_WEBSERVICESdaPREFEITURA();
    EXPECT_EQ(services.KNFeS_URL_WEB_SERVICE_PADRAO + ' ' + services.KVERSAOSOAP,
              "https://prefeitura.example/ws 1.1");
}

TEST(Answers, StatusCodesAreTakenWhole) {
    EXPECT_TRUE(STATUSestaNaLISTA("151", KCODIGOSdosSTATUSdeCANCELAMENTO));
    for (const char* code : {"", "15", "135"})
        EXPECT_FALSE(STATUSestaNaLISTA(code, KCODIGOSdosSTATUSdeCANCELAMENTO));
}
