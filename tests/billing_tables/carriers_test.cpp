#include "billing_tables/carriers.h"

#include "support/register_test.h"

namespace {

struct Carriers : RegisterTest {
    Carriers() : RegisterTest({"FATURTRA", "LIVROEST", "CONTAMUN"}) {
        company.add("LIVROEST", {{"ESTADO", "SP"}});
        company.add("CONTAMUN", {{"CIDADEMUN", "SANTOS"}, {"ESTADOMUN", "SP"}});
    }
};

TEST_F(Carriers, NewOneReachesDocumentsAndTheListing) {
    maintain(FATURTRA, "BTNNOVO", "TFRMFATURTRAINCALT",
             {{{{"TXTCODIGOTRA", "RAPIDO"}}, "RAZÃO SOCIAL DA TRANSPORTADORA NÃO FOI INFORMADO."},
              {{{"TXTNOMETRANS", "RÁPIDO LTDA"}, {"TXTESTPLACTRA", "SP"}}, "SEM A RESPECTIVA PLACA"},
              {{{"TXTPLACATRA", "ABC-123"}}, "COM 7 (SETE) CARACTERES"},
              {{{"TXTPLACATRA", "ABC-1234"}, {"TXTESTPLACTRA", ""}},
               "ESTADO DA PLACA DO CARRO NÃO FOI INFORMADO."},
              {{{"TXTESTPLACTRA", "SP"}, {"TXTCIDTRANS", "SANTOS"}, {"TXTCGCTRANS", "11.222.333/0001-81"}}}});
    display(FATURTRA, "TFRMFATURTRAINCALT");
    const QStringList lines = printed(
        user, [] { FATURTRA.LISTA(); }, "carriers", [&] { user.answer("Em que ordem", "Alfabética"); });
    EXPECT_TRUE(lines.contains("CCM:  / Via transporte:  / Veiculo: ABC-1234/SP"));
    EXPECT_FALSE(lines.join(' ').contains("Contato"));

    company.open();
    TmanFATURTRA carrier;
    carrier.PREPARA_DADOSdaTRANSPORTADORA("RAPIDO");
    EXPECT_EQ(carrier.campCGCTRANS + carrier.campESTTRANS, "11222333000181SP");
    carrier.PREPARA_DADOSdaTRANSPORTADORA("OUTRA");
    EXPECT_EQ(carrier.campNOMETRANS, "");
    EXPECT_EQ(LOCALIZACAO_TRANSPORTADORA("11222333000181"), "RAPIDO");
    EXPECT_EQ(LOCALIZACAO_TRANSPORTADORA("RAPIDO"), "RAPIDO");
    EXPECT_EQ(LOCALIZACAO_TRANSPORTADORA("OUTRA"), std::nullopt);
    EXPECT_FALSE(CONSISTE_PLACAeESTADO("ABC-1234", "XX"));
    EXPECT_TRUE(CONSISTE_PLACAeESTADO("ABC1D23", "SP"));
    EXPECT_FALSE(CONSISTE_PLACAeESTADO("ABC1D230", "SP")) << "as it had to be typed once";
}

TEST(Freight, ValueNeedsAModeWithTransport) {
    EXPECT_TRUE(FATURTRA_KMENS_FRETE("9", 0));
    EXPECT_TRUE(FATURTRA_KMENS_FRETE("1", 10));
    EXPECT_FALSE(FATURTRA_KMENS_FRETE("9", 10));
    EXPECT_FALSE(FATURTRA_KMENS_FRETE("", 0));
    EXPECT_EQ(TRCODFRETxxx(trfreCODIGOZUNOtoCODIGONFeM, "3"), "2");
    EXPECT_EQ(TRCODFRETxxx(trfreCODIGOZUNOtoCODIGONFeM, ""), "9");
    EXPECT_EQ(TRCODFRETxxx(trfreNUMERICOtoCODIGOZUNO, {}, 5), "9");
    EXPECT_EQ(TRCODFRETxxx(trfreCODIGOZUNOtoSPEDFISCAL, "2"), "2");
    EXPECT_EQ(TRCODFRETxxx(trfreCODIGOZUNOtoSPEDFISCAL, "4"), "9");
    EXPECT_EQ(TRCODFRETxxx(trfreCODIGONFeMtoCODIGOZUNO, "4"), "5");
    EXPECT_EQ(TRCODFRETxxx(trfreCODIGONFeMtoCODIGOZUNO, "9"), "9");
    EXPECT_EQ(freightModeOfPayer("1") + freightModeOfPayer("3"), "12");
}

}  // namespace
