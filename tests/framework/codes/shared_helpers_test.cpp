#include "framework/codes/bank_codes.h"
#include "framework/codes/fiscal/invoice_numbers.h"
#include "framework/codes/fiscal/tax_amounts.h"
#include "framework/state/first_pass.h"
#include "framework/state/other_modules.h"
#include "framework/tables/upkeep/quote_cancellation.h"

#include <QBuffer>

#include "framework/codes/company_logo.h"
#include "framework/codes/currency_quotation.h"
#include "framework/codes/fiscal/federal_services.h"
#include "framework/codes/party_address.h"
#include "framework/state/hooks.h"
#include "framework/state/state.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "platform/files/file_operations.h"
#include "platform/tables/table_files.h"
#include "support/installation.h"
#include "support/ui/test_user.h"

using namespace TznADM;

namespace {

constexpr void (*add)(Table&, const Installation::Values&) = Installation::add;

class SharedHelpers : public testing::Test {
  protected:
    // The tables of the test, open.
    void open(const QList<Table*>& tables) {
        for (const Table* table : tables) {
            m_installation.create({table->fileName()});
            m_installation.open({table->fileName()});
        }
    }

    Installation m_installation;
};

TEST_F(SharedHelpers, quotationsAreFoundByTheCurrencysPeriod) {
    open({&DMCONTAS.TBCONTAMOE, &DMCONTAS.TBCONTACOT});
    add(DMCONTAS.TBCONTAMOE, {{"CODMOE", "US$"}, {"TIPOMOE", "D"}});
    add(DMCONTAS.TBCONTAMOE, {{"CODMOE", "IGPM"}, {"TIPOMOE", "M"}});
    add(DMCONTAS.TBCONTACOT, {{"CODMOE", "US$"}, {"DATACLA", "B5090"}, {"VALORCOT", 3.208}});  // 31/03/2015
    add(DMCONTAS.TBCONTACOT, {{"CODMOE", "IGPM"}, {"DATACLA", "B5060"}, {"VALORCOT", 1.02}});

    EXPECT_TRUE(ACHA_COTACAO("US$", "03/2015", msgSEM_MENSAGEM));
    EXPECT_EQ(znVALORdaCOTACAO, 3.208);
    EXPECT_TRUE(ACHA_COTACAO("US$", "31/03/2015", msgSEM_MENSAGEM));
    EXPECT_FALSE(ACHA_COTACAO("US$", "30/03/2015", msgSEM_MENSAGEM));
    EXPECT_EQ(znVALORdaCOTACAO, 0);
    EXPECT_FALSE(ACHA_COTACAO("EUR", "31/03/2015", msgCOM_MENSAGEM));

    // The user adds what is missing; the first of the month stands for it.
    TestUser user;
    user.answer("Moeda: IGPM\nData: 04/15", "Sim");
    hooks.addQuotation = [](const QString&) {
        add(DMCONTAS.TBCONTACOT, {{"CODMOE", "IGPM"}, {"DATACLA", "B5091"}, {"VALORCOT", 1.03}});
    };
    EXPECT_TRUE(ACHA_COTACAO("IGPM", "15/04/2015", msgCOM_MENSAGEM));
    EXPECT_EQ(znVALORdaCOTACAO, 1.03);
}

TEST_F(SharedHelpers, partiesAreCustomersOrSuppliers) {
    open({&DMCONTAS.TBCONTACLI, &DMCONTAS.TBCONTAFOR});
    add(DMCONTAS.TBCONTACLI,
        {{"CODIGOCLI", "100"}, {"RAZSOCCLI", "MERCADO SÃO JOSÉ"}, {"INSCSUFRA", "101030100"}});
    add(DMCONTAS.TBCONTAFOR, {{"CODIGOFOR", "200"}, {"RAZSOCFOR", "AÇOS DO SUL"}, {"ESTADOFOR", "RS"}});
    EXPECT_EQ(CLIFOR_IDENTIFICA_TIPOdoPOSSUIDOR("100"), "C");
    EXPECT_EQ(CLIFOR_IDENTIFICA_TIPOdoPOSSUIDOR("200"), "F");
    EXPECT_EQ(CLIFOR_IDENTIFICA_TIPOdoPOSSUIDOR(""), "N");

    CLIFOR party;
    EXPECT_TRUE(CLIFOR_PREPVAR("F", "200", party));
    EXPECT_EQ(party.RAZSOCCLIFOR, u"AÇOS DO SUL");
    EXPECT_EQ(party.ESTADOCLIFOR, "RS");
    EXPECT_FALSE(CLIFOR_PREPVAR("C", "200", party));
    EXPECT_EQ(party.ESTADOCLIFOR, "RS");
    EXPECT_TRUE(CLIFOR_PREPVAR("C", "100", party));
    EXPECT_EQ(party.INSCSUFCLIFOR, "101030100");
}

TEST_F(SharedHelpers, municipalServicesKnowTheirFederalCode) {
    open({&DMLIVROS.TBLIVROsmu});
    add(DMLIVROS.TBLIVROsmu, {{"CODSERSMU", "07498"}, {"CODSERFED", "14.01"}});
    add(DMLIVROS.TBLIVROsmu, {{"CODSERSMU", "07499"}});
    TmanCODSERFED services;
    services.PREPARA_ATIVIDADE_DESDOBRO("07498");
    EXPECT_EQ(services.vtCODSERFED_ATIVIDADE + services.vtCODSERFED_DESDOBRO, "1401");
    services.PREPARA_ATIVIDADE_DESDOBRO("07499");
    EXPECT_EQ(services.vtCODSERFED_ATIVIDADE + services.vtCODSERFED_DESDOBRO, "0000");

    for (const char* code : {"01.01", "01.09", "06.06", "07.22", "11.05", "14.14", "16.02", "17.25", "25.05"})
        EXPECT_TRUE(services.CODSERFED_DBSEEK(code, msgSEM_MENSAGEM, tpinfOBRIGATORIO)) << code;
    EXPECT_FALSE(services.CODSERFED_DBSEEK("0101", msgSEM_MENSAGEM, tpinfOBRIGATORIO));
    EXPECT_FALSE(services.CODSERFED_DBSEEK("03.01", msgSEM_MENSAGEM, tpinfOBRIGATORIO));
    EXPECT_EQ(services.CODSERFED_FISCALtoZUNO("1401"), "14.01");
    EXPECT_EQ(services.CODSERFED_PESQNOME("17.08", sdaCOM_CODIGO), "17.08 - Franquia");
}

TEST_F(SharedHelpers, cancelledQuotationsSayWhenAndByWhom) {
    open({&DMFATURA.TBFATURCTV});
    add(DMFATURA.TBFATURCTV, {{"NUMCOTCTV", 7}, {"SITUACTV", "A"}});
    znGERAL.CODIGOUSU = "MARIA";
    znGERAL.DATADIA = QDate(2026, 3, 2);
    EXPECT_TRUE(ADM_CANCELAMENTOMESMOdaCOTACAOdeVENDA("N"));
    EXPECT_EQ(DMFATURA.TBFATURCTV.text("SITUACTV") + DMFATURA.TBFATURCTV.text("QUEMCAN"), "NMARIA");
    EXPECT_EQ(DMFATURA.TBFATURCTV.date("DATCANCTV"), QDate(2026, 3, 2));
}

TEST_F(SharedHelpers, logoOfTheCompanyComesBeforeTheInstallations) {
    znGERAL.KDIR_RAIZCOMDRIVE = "C:\\DADOS";
    NFe_IDENTIFICA_LOGOdaEMPRESA();
    EXPECT_EQ(vtENDERECOdoLOGOdaEMPRESA, "");
    EXPECT_FALSE(vtLOGOdaEMPRESA.isNull());

    const auto writeLogo = [](const QString& path, int width) {
        QImage image(width, 10, QImage::Format_RGB32);
        image.fill(Qt::blue);
        QBuffer buffer;
        image.save(&buffer, "JPG");
        ASSERT_TRUE(files::writeFile(path, buffer.data()));
    };
    writeLogo("C:\\DADOS\\NFELOGOPADRAO.JPG", 20);
    NFe_IDENTIFICA_LOGOdaEMPRESA();
    EXPECT_EQ(vtLOGOdaEMPRESA.width(), 20);
    writeLogo("C:\\DADOS\\EMP01\\NFELOGO.JPG", 30);
    NFe_IDENTIFICA_LOGOdaEMPRESA();
    EXPECT_EQ(vtLOGOdaEMPRESA.width(), 30);
    EXPECT_EQ(vtENDERECOdoLOGOdaEMPRESA, "C:\\DADOS\\EMP01\\NFELOGO.JPG");
}

TEST_F(SharedHelpers, quartersOfPresumedProfit) {
    createTable("EMPREINS.ADT", *Structure::expected("EMPREINS"));
    Table& company = DMARQUIVOS.TBEMPREINS;
    ASSERT_TRUE(company.open());
    add(company, {{"PERPRESUM", "T"}});
    EXPECT_TRUE(IDENTIFICA_FIMdoTRIMESTRE_PRESUMIDO("03/2026"));
    EXPECT_FALSE(IDENTIFICA_FIMdoTRIMESTRE_PRESUMIDO("04/2026"));
    ASSERT_TRUE(company.edit());
    company.set("PERPRESUM", "M");
    company.post();
    company.close();
    EXPECT_FALSE(IDENTIFICA_FIMdoTRIMESTRE_PRESUMIDO("03/2026"));
    EXPECT_FALSE(company.isOpen());
}

TEST_F(SharedHelpers, fiscalBooksSituationGoesToTheInstallationRecord) {
    Table& installation = DMARQUIVOS.TBARQINS;
    PREPENDENTRADA(installation, "FATURINS.DBF");
    open({&installation});
    add(installation, {{"SITUAPRO", "A"}});
    installation.close();
    EXPECT_TRUE(ATUALIZA_SITUACAO_PROCESSAMENTOdoLIVROS(0, "X"));
    EXPECT_TRUE(ATUALIZA_SITUACAO_PROCESSAMENTOdoLIVROS(2, "P"));
    EXPECT_FALSE(installation.isOpen());
    ASSERT_TRUE(installation.open());
    EXPECT_EQ(installation.text("SITUAPRO"), "P");
}

TEST_F(SharedHelpers, modulesMustBeIntegrated) {
    EXPECT_TRUE(VERIFICA_INTEGRACAOcomMODULO(znMALA));
    znGERAL.IS_I_ESTOQUE = true;
    EXPECT_TRUE(VERIFICA_INTEGRACAOcomMODULO(znESTOQUE));
    TestUser user;
    user.answer(
        "Faturamento/Emissão de Notas: Não está integrado com a Contabilidade Geral.\n"
        "NÃO PODE EXECUTAR A OPÇÃO SOLICITADA.");
    EXPECT_FALSE(VERIFICA_INTEGRACAOcomMODULO(znCTGERAL));
}

TEST(SmallHelpers, theFirstPassIsToldOnce) {
    using namespace TznADM;
    PRIMEIRA_PASSADA_INICIALIZA();
    for (const bool isFirst : {true, false, false}) EXPECT_EQ(PRIMEIRA_PASSADA_VERIFICACAO(), isFirst);
    PRIMEIRA_PASSADA_INICIALIZA();
    for (const bool alternates : {true, false, true}) EXPECT_EQ(PRIMEIRA_PASSADA_ALTERNANDO(), alternates);
}

TEST(SmallHelpers, checksAndCaptions) {
    EXPECT_EQ(CALCULA_VALOR_IMPOSTO(fmINCLUSAO, 1000, 7.5, 99), 75);
    EXPECT_EQ(CALCULA_VALOR_IMPOSTO(fmALTERACAO, 1000, 7.5, 99), 99);
    EXPECT_EQ(CALCULA_VALOR_IMPOSTO(fmALTERACAO, 1000, 7.5, 0), 75);

    EXPECT_TRUE(NFe_CONSISTE_PROTOCOLO("", "M01"));
    EXPECT_FALSE(NFe_CONSISTE_PROTOCOLO("", "M55"));
    EXPECT_FALSE(NFe_CONSISTE_PROTOCOLO("12345", "M55"));
    EXPECT_TRUE(NFe_CONSISTE_PROTOCOLO("135260000000001", "M55"));
    EXPECT_TRUE(NFe_ISPROTOCOLOEMPTY(" Lote_pendente "));

    EXPECT_EQ(IDENTIFICA_NUMEROdaNFouRPS("S", 15, 0), "RPS.: 000015");
    EXPECT_EQ(IDENTIFICA_NUMEROdaNFouRPS("S", 15, 7), "NFeS: 00000007");
    EXPECT_EQ(IDENTIFICA_NUMEROdaNFouRPS("S", 15, 9024000001), "NFeS: 9024000001");
    EXPECT_EQ(IDENTIFICA_NUMEROdaNFouRPS("M", 15, 7), "Nota: 000015");

    EXPECT_TRUE(CONSISTE_CODIGOdoBANCO("", tpinfOPCIONAL));
    EXPECT_TRUE(CONSISTE_CODIGOdoBANCO("237", tpinfOBRIGATORIO));
    EXPECT_FALSE(CONSISTE_CODIGOdoBANCO("1", tpinfOBRIGATORIO));
    EXPECT_TRUE(KMENS_GERAL.endsWith("COM 3 DÍGITOS."));
    EXPECT_FALSE(CONSISTE_CODIGOdoBANCO("000", tpinfOBRIGATORIO));
    EXPECT_TRUE(KMENS_GERAL.endsWith("ENTRE 001 E 999."));
}

}  // namespace
