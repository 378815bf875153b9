#include "parties/addresses/extra_addresses.h"

#include <gtest/gtest.h>

#include "framework/reports/text_report.h"
#include "support/installation.h"
#include "support/open_pages.h"
#include "support/ui/test_user.h"

namespace {

TEST(ExtraAddresses, StreetWithNumberFitsInFortyCharacters) {
    TKTBENDERECO address;
    address.END_ENDERECO = "AVENIDA PROFESSOR CARLOS DE ALMEIDA PRAD";
    EXPECT_EQ(address.END_ENDCOMPLETO40(), address.END_ENDERECO);
    address.END_NUMERO = "12";
    address.END_COMPLEMENTO = "AP 123";
    EXPECT_EQ(address.END_ENDCOMPLETO40(), "AVENIDA PROFESSOR CARLOS DE AL,12 AP 123");
    EXPECT_EQ(address.END_ENDCOMPLETOxx(), "AVENIDA PROFESSOR CARLOS DE ALMEIDA PRAD,12 AP 123");
    address.END_COMPLEMENTO = QString(60, 'X');
    EXPECT_EQ(address.END_ENDCOMPLETO40(), ",12 " + QString(60, 'X'));
}

// A customer and a supplier with the same code.
class ExtraAddressesTest : public testing::Test {
  protected:
    ExtraAddressesTest() {
        company.add("CONTACLI", {{"CODIGOCLI", "X1"}, {"ENDERECLI", "RUA A"}, {"CIDADECLI", "SANTOS"}});
        company.add("CONTACLI", {{"CODIGOCLI", "X2"}});
        company.add("CONTAFOR", {{"CODIGOFOR", "X1"}, {"ENDEREFOR", "RUA B"}});
        company.open();
        EXPECT_TRUE(DMCONTAS.TBCONTACLI.seek("X1"));
        EXPECT_TRUE(DMCONTAS.TBCONTAFOR.seek("X1"));
    }
    static void addAddress(TmanCONTAEND& party, int which, const QString& street) {
        party.LEITURAdosENDERECOS();
        party.KTBENDERECO(which).END_ENDERECO = street;
        party.KTBENDERECO(which).END_FLAGALT = fmINCLUSAO;
        EXPECT_TRUE(party.GRAVACAOdosENDERECOS());
        party.LEITURAdosENDERECOS();
    }

    Installation company{{"CONTACLI", "CONTAFOR", "CONTAEND"}};
    TestUser user;
    TmanCONTAEND customer{DMCONTAS.TBCONTACLI}, supplier{DMCONTAS.TBCONTAFOR};
};

TEST_F(ExtraAddressesTest, MissingAddressIsThePrincipalOne) {
    addAddress(customer, endENTREGA, "RUA DO PORTO");
    EXPECT_EQ(DMCONTAS.TBCONTACLI.text("OUTROEND"), "NEN");
    EXPECT_EQ(customer.ENDERECO_ESCOLHIDO(endENTREGA).END_ENDERECO, "RUA DO PORTO");
    EXPECT_EQ(customer.ENDERECO_ESCOLHIDO(endCOBRANCA).END_ENDERECO, "RUA A");
    EXPECT_EQ(customer.KTBENDERECO(endPRINCIPAL).END_CIDADE, "SANTOS");
    EXPECT_EQ(customer.KTBENDERECO(endCOBRANCA).END_TIPOEND, "N");
    customer.LEITURAdosENDERECOS(fmINCLUSAO);
    EXPECT_EQ(customer.ENDERECO_ESCOLHIDO(endENTREGA).END_ENDERECO, "");
}

TEST_F(ExtraAddressesTest, TextsKeepEachOfTheirCharacters) {
    const auto line = [](char first) {
        QString text;
        for (int i = 0; i < 60; ++i) text += QChar(first + i % 20);
        return text;
    };
    const KENDCAMPO full{line('0'), line('A'), line('a'), line('5')};
    for (const KENDCAMPO& text : {full, KENDCAMPO{"", "um", "", "  dois"}, KENDCAMPO{line('0') + "além"}}) {
        ASSERT_TRUE(GRAVA_TEXTO_CONTAEND("X1", textoBOLETO, text));
        const KENDCAMPO read = LE_TEXTO_CONTAEND("X1", textoBOLETO);
        for (size_t i = 0; i < text.size(); ++i) EXPECT_EQ(read[i], text[i].left(60).trimmed());
    }
    EXPECT_EQ(LE_TEXTO_CONTAEND("X1", textoOBSERVACOES), KENDCAMPO());
}

TEST_F(ExtraAddressesTest, DuplicatedPartyGetsAddressesAndTexts) {
    addAddress(customer, endENTREGA, "RUA DO PORTO");
    customer.TEXTO(textoOBSERVACOES)[0] = "Só às terças";
    ASSERT_TRUE(customer.GRAVACAOdosENDERECOS());
    customer.LEITURAdosENDERECOS(fmDUPLICACAO);
    ASSERT_TRUE(DMCONTAS.TBCONTACLI.seek("X2"));
    ASSERT_TRUE(customer.GRAVACAOdosENDERECOS());
    customer.LEITURAdosENDERECOS();
    EXPECT_EQ(customer.KTBENDERECO(endENTREGA).END_ENDERECO, "RUA DO PORTO");
    EXPECT_EQ(customer.TEXTO(textoOBSERVACOES)[0], "Só às terças");
}

TEST_F(ExtraAddressesTest, WhoCorrectsTheTelephoneKeepsTheNewStreetOfAnotherStation) {
    addAddress(customer, endENTREGA, "RUA DO PORTO");
    company.change("CONTAEND", {{"ENDEREEND", "RUA NOVA"}});
    customer.KTBENDERECO(endENTREGA).END_TELEFONE = "3333";
    customer.KTBENDERECO(endENTREGA).END_FLAGALT = fmALTERACAO;
    ASSERT_TRUE(customer.GRAVACAOdosENDERECOS());
    customer.LEITURAdosENDERECOS();
    EXPECT_EQ(customer.KTBENDERECO(endENTREGA).END_ENDERECO, "RUA NOVA");
    EXPECT_EQ(customer.KTBENDERECO(endENTREGA).END_TELEFONE, "3333");
}

TEST_F(ExtraAddressesTest, PartiesOfTheSameCodeDoNotLoseEachOthersData) {
    addAddress(customer, endCOBRANCA, "RUA DO BANCO");
    addAddress(customer, endENTREGA, "RUA DO PORTO");
    customer.TEXTO(textoBOLETO)[0] = "Não receber após 30 dias";
    ASSERT_TRUE(customer.GRAVACAOdosENDERECOS());
    ASSERT_TRUE(GRAVA_TEXTO_CONTAEND("X1", textoFORNECEDOR, {"Bom preço"}));

    supplier.LEITURAdosENDERECOS();
    supplier.KTBENDERECO(endENTREGA).END_ENDERECO = "RUA DO CAIS";
    supplier.KTBENDERECO(endENTREGA).END_FLAGALT = fmINCLUSAO;
    EXPECT_TRUE(supplier.GRAVACAOdosENDERECOS());

    ASSERT_TRUE(customer.CONTAEND_EXCLUSAO());
    supplier.LEITURAdosENDERECOS();
    EXPECT_EQ(supplier.KTBENDERECO(endENTREGA).END_ENDERECO, "RUA DO CAIS");
    EXPECT_EQ(supplier.TEXTO(textoFORNECEDOR)[0], "Bom preço");
    EXPECT_EQ(Installation::count("CONTAEND"), 2);

    supplier.KTBENDERECO(endENTREGA).END_FLAGALT = fmEXCLUSAO;
    ASSERT_TRUE(supplier.GRAVACAOdosENDERECOS());
    EXPECT_EQ(DMCONTAS.TBCONTAFOR.text("OUTROEND"), "NNN");
}

TEST_F(ExtraAddressesTest, FormChangesTheAddressUntilThePartyIsWritten) {
    company.create({"CONTAMUN", "LIVROEST"});
    company.add("CONTAMUN", {{"CIDADEMUN", "SANTOS"}, {"ESTADOMUN", "SP"}});
    company.add("LIVROEST", {{"ESTADO", "SP"}});
    customer.LEITURAdosENDERECOS();
    user.answer("ENDEREÇO SOLICITADO AINDA NÃO FOI CADASTRADO.");
    CONTAEND_CLIFORMOSTRA(DMCONTAS.TBCONTACLI, endENTREGA);
    user.inForm("TFRMCONTAENDINCALT", [&] {
        user.answer("ENDEREÇO SOLICITADO PARA EXCLUSÃO AINDA NÃO FOI CADASTRADO.");
        user.press("BTNEXCLUI");
        user.type("TXTDESCREND", "Depósito");
        user.type("TXTBAIRROEND", "PORTO");
        user.type("TXTENDEREEND", "RUA DO PORTO");
        user.answer("NÚMERO DO IMÓVEL NÃO FOI INFORMADO.");
        user.press("BTNOK");
        EXPECT_EQ(user.focused(), "TXTNUMENDEND");
        user.type("TXTNUMENDEND", "S/N");
        user.answer("NOME DO MUNICÍPIO NÃO FOI INFORMADO.");
        user.press("BTNOK");
        user.type("TXTCIDADEEND", "SANTOS");
        user.answer("CNPJ/CPF NÃO FOI INFORMADO. OBRIGATÓRIO PARA O ENDEREÇO DE ENTREGA.");
        user.press("BTNOK");
        EXPECT_EQ(user.text("TXTESTADOEND"), "SP");
        user.type("TXTCGCEND", "ISENTO");
        user.answer("É OBRIGATÓRIO A INFORMAÇÃO DE UM CNPJ OU CPF VÁLIDO.");
        user.press("BTNOK");
        user.type("TXTCGCEND", "52998224725");
        user.picture("extra_address");
        user.press("BTNOK");
    });
    CONTAEND_INCALT(customer, endENTREGA);
    EXPECT_EQ(customer.PREP_ENDERECOdeENTREGA(), "RUA DO PORTO, S/N - PORTO - SANTOS - SP");
    EXPECT_EQ(Installation::count("CONTAEND"), 0);
    ASSERT_TRUE(customer.GRAVACAOdosENDERECOS());
    user.inForm("TFRMCONTAENDINCALT", [&] {
        EXPECT_EQ(user.text("TXTCGCEND"), "529.982.247/25");
        user.picture("extra_address_shown");
        user.press("BTNSAIDA");
    });
    CONTAEND_CLIFORMOSTRA(DMCONTAS.TBCONTACLI, endENTREGA);

    OpenPages print;
    print.KDEVICE_SOLICITADOparaIMPRESSAO = opcdevVIDEO;
    ASSERT_TRUE(print.OPCAOdoUSUARIOparaEMISSAO("CLIENTES"));
    print.IMPINICIALIZA(-1);
    customer.LISTA_OUTROS_ENDERECOS(print);
    user.inForm("preview", [&] {
        user.picture("extra_addresses_listing");
        user.key(Qt::Key_Escape);
    });
    print.ENCERRA_EMISSAO();

    customer.LEITURAdosENDERECOS();
    user.inForm("TFRMCONTAENDINCALT", [&] {
        user.answer("Confirma Eliminação dos Dados do Endereço ?", "Sim");
        user.press("BTNEXCLUI");
    });
    CONTAEND_INCALT(customer, endENTREGA);
    EXPECT_EQ(Installation::count("CONTAEND"), 1);
    ASSERT_TRUE(customer.GRAVACAOdosENDERECOS());
    EXPECT_EQ(Installation::count("CONTAEND"), 0);
}

}  // namespace
