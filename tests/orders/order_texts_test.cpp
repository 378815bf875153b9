#include "finance/commitments/commitment_tables.h"
#include "framework/state/state.h"
#include "orders/texts/order_mail.h"
#include "orders/texts/order_remarks.h"
#include "orders/texts/service_note_texts.h"
#include "parties/customers.h"
#include "support/company_mail.h"
#include "support/order_company.h"
#include "support/ui/test_user.h"

namespace {

using namespace TnfIMPRESSAO;

struct OrderTexts : testing::Test, OrderCompany {
    OrderTexts() { CONTACLI.seekOrNone({"C1"}); }
    TestUser user;
    TmanFATURPED order;
};

TEST_F(OrderTexts, RemarksTellWhatTheOrderHas) {
    EXPECT_EQ(PREPARA_OBSERVACOES_AUTOMATICAS(order, rotoriFORMATAxmlPRODUTO), QStringList());
    order.campVALDESCPED = order.campVALZICMPED = 1070;
    order.campPERZICMPED = 7;
    order.ALIQFINPED = 3;
    order.VRETFINPED = 30;
    order.VALFINCPED = 45;  // owed for services, which are no import
    order.ALIQISSPED = 2;
    order.VRETISSPED = 20;
    order.TRIBFEDPED = order.TRIBTOTPED = 134.5;
    order.ALIQTOTPED = 13.45;
    order.CHVIBPTPED = "K9";
    order.KHISGERALSER = "OBRIGADO";
    const QStringList ofValues = {
        "Todal Desconto - R$: 1.070,00", "Desconto de Zona Franca de ICMS 7% -  R$ 1.070,00",
        "[-] RETENÇÃO COFINS(30,00) (3,00%) - R$ 30,00", "[-] RETENÇÃO PARA O I.S.S (2,00%) - R$ 20,00",
        "Trib.Aprox.(R$) Federal: 134,50 Total: 134,50(13,45%) Fonte: IBPT  K9"};
    EXPECT_EQ(PREPARA_OBSERVACOES_AUTOMATICAS(order, rotoriFORMATAxmlPRODUTO), ofValues);
    EXPECT_EQ(PREPARA_OBSERVACOES_AUTOMATICAS(order, rotoriNAO_DEFINIDO), ofValues + QStringList{"OBRIGADO"});
    for (const double relief : {70, 40}) {  // the second one has imported parts
        TTKTBPEMSERePRO& line = FATURPEM_PREPITEM(order.KTBPEDPRODUTOS, "M");
        line.PEM_VALITEPEM = 1000;
        line.PEM_VALZICMPEM = relief;
        EXPECT_EQ(PREPARA_OBSERVACOES_AUTOMATICAS(order, rotoriFORMATAxmlPRODUTO)[1],
                  QString("Desconto de Zona Franca de ICMS%1 -  R$ 1.070,00").arg(relief == 70 ? " 7%" : ""));
    }
    order.KTBPEDPRODUTOS.clear();
    order.campPERZICMPED = 3.5;  // of a reduced base
    EXPECT_EQ(PREPARA_OBSERVACOES_AUTOMATICAS(order, rotoriFORMATAxmlPRODUTO)[1],
              "Desconto de Zona Franca de ICMS 3,50% -  R$ 1.070,00");

    TmanFATURPED import;
    import.campVALPISIMPP = 99;  // typed before its items had their own
    import.VALPISCPED = 16.5;
    import.VALFINCPED = 76;
    import.campCODFISPED1 = "1.102";
    EXPECT_EQ(PREPARA_OBSERVACOES_AUTOMATICAS(import, rotoriFORMATAxmlPRODUTO), QStringList());
    import.campCODFISPED1 = "3.102";
    EXPECT_EQ(PREPARA_OBSERVACOES_AUTOMATICAS(import, rotoriFORMATAxmlPRODUTO),
              QStringList{"PIS/PASEP(R$16,50)/COFINS(R$76,00)/SISCOMEX(R$ 0,00)"});
}

TEST_F(OrderTexts, TheYearlyCorrectionIsToldInOneRps) {
    TiniTRATA(iniFATURAINI).GRAVACAO_INI("DADOSDAIMPLANTACAO", "AVISOCORRECAO", "S");
    ASSERT_TRUE(GRAVAFLAG(flg17TEMCORCON, "S"));
    company.add("CONTASER",
                {{"CODCLICON", "C1"}, {"CODSERCON", "00015"}, {"CUSUNICON", 9}, {"CODMOESER", "IGPM"}});
    company.add("CONTASER",
                {{"CODCLICON", "C1"}, {"CODSERCON", "00016"}, {"CUSUNICON", 9}, {"CODMOESER", "DOLA"}});
    znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO = "01";
    company.add("CONTASER", {{"CODCLICON", "C1"},
                             {"CODSERCON", "00015"},
                             {"CODEMPSER", "02"},
                             {"CUSUNICON", 9},
                             {"CODMOESER", "DOLA"}});
    order.campCODCLIPED = "C1";
    FATURPEM_PREPITEM(order.KTBPEDSERVICOS, "S").PEM_CODMATPEM = "001-00015";
    EXPECT_TRUE(
        PREPARA_OBSERVACOES_AUTOMATICAS(order, rotoriGRAVACAO_RPS).value(1).contains("variação do IGPM"));
    EXPECT_EQ(PREPARA_OBSERVACOES_AUTOMATICAS(order, rotoriGRAVACAO_RPS), QStringList{" "});
}

TEST_F(OrderTexts, TheMailSaysWhatHasHappened) {
    order.campSITUAPED = "D";
    order.campNUMNFPED = 12;
    order.KTBDESCRCANPED = {"CLIENTE DESIS", "TIU"};
    EXPECT_TRUE(
        nfeMailText(order, ftEMISSAO).join('|').contains("do Destinatário.||Número da Nota: 000012|"));
    EXPECT_TRUE(nfeMailText(order, ftCANCELAMENTO).contains("Motivo: CLIENTE DESISTIU"));
}

TEST_F(OrderTexts, TheMailGoesToTheCustomerAndToTheCarrierOfItsOwnOrder) {
    const CompanyMail server;
    change("FATURTRA", {"T1"}, {{"EMAILTRANS", "frete@rapido.br"}});
    order = goodsOrder();
    for (const auto& [environment, carrier] : {std::pair{"P", "T1"}, {"P", ""}, {"H", "T1"}}) {
        znGERAL.KNFEmAMBIENTE = environment;
        order.campCODTRANPED = carrier;
        EXPECT_TRUE(ENVIA_EMAIL_SOBRE_NFE(order, ftEMISSAO, "NF-e", {}));
    }
    EXPECT_EQ(QString(server.log()).split('\n').filter("to ").join('|'),
              "to compras@cliente.example frete@rapido.br loja@empresa.br clear|"
              "to compras@cliente.example loja@empresa.br clear|to loja@empresa.br clear");
}

TEST_F(OrderTexts, ServicesAreListedOrSummedUp) {
    order = serviceOrder(150);
    order.KTBPEDSERVICOS[0].PEM_QTDITEPEM = 2;
    order.KTBPEDSERVICOS[0].PEM_TBDESCRMATSER = {"REVISÃO", "", "DAS MÁQUINAS", ""};
    order.campORIGEMPED = "T";
    order.campMESREFFAT = "03/2026";
    order = saved(order);
    CONTACLI.seekOrNone({"C1"});
    EXPECT_EQ(
        R04_PREPARA_SERVICOSdaDESCRICAO_GERAL(order),
        QStringList({QString("  2  REVISÃO").leftJustified(45),
                     QString("     DAS MÁQUINAS").leftJustified(45) + "           150,00           300,00"}));
    ASSERT_TRUE(GRAVAFLAG(flg11DETFATCLI, "N"));
    EXPECT_EQ(R04_PREPARA_SERVICOSdaDESCRICAO_GERAL(order),
              QStringList{"  1  PRESTAÇÃO DE SERVIÇO REF. AO MÊS 03/2026           300,00           300,00"});

    EXPECT_EQ(R04_PREPARA_FATURAMENTOdoSERVICO(order),
              QStringList{"VALOR LÍQUIDO: R$ 300,00 - Vencimento em: 04/04/2026"});
    order.KTBFATURA = QList<TKTBFATURA>(5, order.KTBFATURA[0]);
    order.KTBFATURA[1].PAR_VALLIQPAR = 0;  // all of it is withheld
    EXPECT_EQ(R04_PREPARA_FATURAMENTOdoSERVICO(order).mid(2), QStringList{"4) 300,00 em 04/04/2026  "});
    order.KTBFATURA = {order.KTBFATURA[0]};
    order.KTBFATURA[0].PAR_VALADIPAR = 90;
    EXPECT_EQ(R04_PREPARA_FATURAMENTOdoSERVICO(order),
              (QStringList{"VALOR LÍQUIDO: R$ 300,00 - Adiantamento: R$ 90,00 - com os vencimentos: ",
                           "1) 210,00 em 04/04/2026  "}));
    order.KTBFATURA[0].PAR_VALADIPAR = 300;
    EXPECT_EQ(R04_PREPARA_FATURAMENTOdoSERVICO(order),
              QStringList{"VALOR LÍQUIDO: R$ 300,00 - Adiantamento: R$ 300,00"});
    order.KTBFATURA[0].PAR_VALADIPAR = 0;
    order.KTBFATURA[0].PAR_REFEPAR = order.campPREREFEPED = "OBRA";
    company.add(
        "CONTACOM",
        {{"CLIFORCOM", "C1"}, {"REFECOM", "OBRA"}, {"SITUACOM", "A"}, {"VECTOCOM", QDate(2026, 6, 30)}});
    EXPECT_EQ(R04_PREPARA_FATURAMENTOdoSERVICO(order),
              QStringList{"VALOR LÍQUIDO: R$ 300,00 - Vencimento em: 30/06/2026"});
    change("CONTACOM", {"C1", "OBRA"}, {{"VALABACZ", 50}});
    EXPECT_EQ(R04_PREPARA_FATURAMENTOdoSERVICO(order),
              (QStringList{"VALOR LÍQUIDO: R$ 300,00 - Abatimento: R$ 50,00 - com os vencimentos: ",
                           "1) 250,00 em 30/06/2026  "}));
    change("CONTACOM", {"C1", "OBRA"}, {{"SITUACOM", "T"}, {"CZLIQUI", 250}});
    EXPECT_EQ(R04_PREPARA_FATURAMENTOdoSERVICO(order),
              QStringList{"VALOR LÍQUIDO: R$ 300,00 - Adiantamento: R$ 250,00 - Abatimento: R$ 50,00"});
    change("CONTACOM", {"C1", "OBRA"}, {{"VALABACZ", 0}, {"CZLIQUI", 100}});
    change("CONTACOM", {"C1", "OBRA"}, {{"FLAG_COM", withFlag("", flg12BXPARCIALCOM, "S")}});
    EXPECT_EQ(R04_PREPARA_FATURAMENTOdoSERVICO(order).last(), "1) 200,00 em 30/06/2026  ");

    // What was paid or postponed since the day of its issue doesn't change a note.
    order.campSITUAPED = "S";
    order.campDATCONTPED = znGERAL.DATADIA;
    change("CONTACOM", {"C1", "OBRA"}, {{"DATLIQCOM", znGERAL.DATADIA}});
    EXPECT_EQ(R04_PREPARA_FATURAMENTOdoSERVICO(order).last(), "1) 200,00 em 30/06/2026  ");
    change("CONTACOM", {"C1", "OBRA"}, {{"DATLIQCOM", znGERAL.DATADIA.addDays(1)}});
    for (const auto& [typed, due] : {std::pair{"OBRA", "30/06/2026"}, {"", "04/04/2026"}}) {
        order.campPREREFEPED = typed;
        EXPECT_EQ(R04_PREPARA_FATURAMENTOdoSERVICO(order),
                  QStringList{QString("VALOR LÍQUIDO: R$ 300,00 - Vencimento em: ") + due});
    }
}

TEST_F(OrderTexts, WhatWasMeasuredIsListedAsItWasMeasured) {
    const std::tuple<double, double, const char*, const char*> cases[] = {
        {0.35, 125'000, "0,35  OBRA", "       125.000,00        43.750,00"},
        {1500, 12.5, "1500  OBRA", "            12,50        18.750,00"},
        {2.125, 8'000'000, "2,125  OBRA", "     8.000.000,00    17.000.000,00"},
        {10'000, 0.185, "10000  OBRA", "            0,185         1.850,00"},
        {40'000, 0.012345, "40000  OBRA", "         0,012345           493,80"},
        {1, 1045.627341, "  1  OBRA", "       1.045,6273         1.045,63"}};
    for (const auto& [quantity, price, service, values] : cases) {
        order = serviceOrder(price);
        order.KTBPEDSERVICOS[0].PEM_QTDITEPEM = quantity;
        order.KTBPEDSERVICOS[0].PEM_TBDESCRMATSER = {"OBRA"};
        EXPECT_EQ(R04_PREPARA_SERVICOSdaDESCRICAO_PEDIDO(saved(order)),
                  QStringList{QString(service).leftJustified(45) + values});
    }
    // Goods in the bill of a contract may be priced by the thousand.
    auto& labels = order.KTBPEDSERVICOS[0];
    labels.PEM_UNIVALPEM = "M";
    labels.PEM_QTDITEPEM = 12'500;
    labels.PEM_CUSUNIPEM = 45.67;
    labels.PEM_VALITEPEM = 570.88;
    EXPECT_EQ(R04_PREPARA_SERVICOSdaDESCRICAO_PEDIDO(order)[0].simplified(), "12500 OBRA 0,04567 570,88");

    // Beside others, all columns stand below each other.
    order = serviceOrder(4);
    order.KTBPEDSERVICOS[0].PEM_TBDESCRMATSER = {"ROUPA", QString(40, 'X')};
    order.KTBPEDSERVICOS << order.KTBPEDSERVICOS[0];
    order.KTBPEDSERVICOS[1].PEM_CODMATPEM = "2";
    order.KTBPEDSERVICOS[1].PEM_QTDITEPEM = 1007.875;
    order.KTBPEDSERVICOS[1].PEM_TBDESCRMATSER = {"TOALHAS"};
    EXPECT_EQ(
        R04_PREPARA_SERVICOSdaDESCRICAO_PEDIDO(saved(order)),
        QStringList({QString("       1  ROUPA").leftJustified(45),
                     QString(10, ' ') + QString(40, 'X') + "        4,00             4,00",
                     QString("1007,875  TOALHAS").leftJustified(45) + "             4,00         4.031,50"}));
}

TEST_F(OrderTexts, AServiceNoteNeedsTheCodeOfItsCustomersMunicipality) {
    EXPECT_TRUE(R04_VALIDACAOdoIBGEdoCLIENTE() && R04_VALIDACAOdoIBGEdeENTREGA());
    change("CONTAMUN", {"SÃO PAULO"}, {{"CODIBGEMUN", ""}});
    user.answer("CÓDIGO DO IBGE PARA O MUNICÍPIO DO CLIENTE.");
    EXPECT_FALSE(R04_VALIDACAOdoIBGEdoCLIENTE());
    change("CONTACLI", {"C1"}, {{"CIDADECLI", "ATLÂNTIDA"}});
    user.answer("MUNICÍPIO DO ENDERECO PRINCIPAL");
    EXPECT_FALSE(R04_VALIDACAOdoIBGEdoCLIENTE());
}

}  // namespace
