#include "billing_tables/services/billing_services.h"
#include "billing_tables/services/descriptions.h"
#include "billing_tables/services/municipal_services.h"
#include "company/tax_data.h"
#include "framework/state/state.h"
#include "support/register_test.h"

namespace {

struct Services : RegisterTest {
    Services()
        : RegisterTest({"LIVROSER", "FATURTSE", "CONTADSC", "CONTASER", "CONTAMUN", "CONTAMOE", "FATURCAR",
                        "FATURPED", "CONTBTEC", "EMPREINS", "ZUNOPINS", "ZUNOPLOG"}) {
        company.add("CONTAMUN", {{"CIDADEMUN", "SANTOS"}, {"ESTADOMUN", "SP"}, {"CODZUNOMUN", "SANTO"}});
        company.add("CONTAMUN", {{"CIDADEMUN", "ITU"}, {"ESTADOMUN", "SP"}, {"CODZUNOMUN", "ITU"}});
        company.change("EMPREINS", {{"CIDADEINS", "SANTOS"}, {"ESTADOINS", "SP"}});
    }
    static void addMunicipal(const MunicipalService& key, double rate, const char* flags = "",
                             double irrf = 0) {
        Installation::add("LIVROSER", {{"CODSERSMU", key.CODSERSMU},
                                       {"CODMUNSMU", key.CODMUNSMU},
                                       {"CODFATSMU", key.CODFATSMU},
                                       {"NOMESMU", "LIMPEZA"},
                                       {"CODSERFED", "07.10"},
                                       {"ALIQISSSMU", rate},
                                       {"ALIQIRFSER", irrf},
                                       {"FLAG_SMU", flags}});
    }
};

TEST_F(Services, RateComesFromTheRecordThatFitsBest) {
    addMunicipal({"710"}, 2);
    addMunicipal({"710", "ITU", "B"}, 3);
    addMunicipal({"710", "ITU"}, 4);
    addMunicipal({"710", "ITU", "A"}, 99, "  M");
    addMunicipal({"7101", "ITU"}, 3);
    addMunicipal({"7101"}, 0);
    addMunicipal({"720", "ITU"}, 4);
    addMunicipal({"720"}, 2);
    addMunicipal({"720", "SANTO"}, 4, "   N");
    addMunicipal({"730"}, 2);
    addMunicipal({"730", "ITU", "B"}, 3);
    addMunicipal({"740", "ITU", "B"}, 3);
    // What a record doesn't say stands in the next one.
    addMunicipal({"750", "ITU", "B"}, 0, "", 3);
    addMunicipal({"750", "ITU"}, 4);
    addMunicipal({"750"}, 2, "", 1);
    company.open();
    TinsFISCAIS taxes;
    taxes.ALIQIRJRET = 1.5;
    taxes.ALIQISSRET = 5;
    ASSERT_TRUE(taxes.INS_GRADADOSFISCAIS());

    const std::pair<MunicipalService, double> cases[] = {
        {{"710", "ITU", "A"}, 0},   {{"710", "ITU"}, 4},     {{"710", "ITU", "C"}, 4},
        {{"710", "SANTO", "A"}, 2}, {{"7101"}, 5},           {{"71"}, 5},
        {{"720", "SANTO"}, 2},      {{"730", "ITU"}, 2},     {{"740", "ITU"}, 3},
        {{"7101", "SANTO"}, 5},     {{"750", "ITU", "B"}, 4}};
    for (const auto& [service, rate] : cases) EXPECT_EQ(PESQUISA_ALIQUOTA_ISS(service), rate);
    EXPECT_EQ(PESQUISA_ALIQUOTA_IRRF({"710"}), 1.5);
    EXPECT_EQ(PESQUISA_ALIQUOTA_IRRF({"750", "ITU"}), 1);
    EXPECT_EQ(PESQUISA_ALIQUOTA_IRRF({"750", "ITU", "B"}), 3);
    EXPECT_EQ(PESQUISA_CODIGOdeTRIBUTACAO({"710", "ITU", "A"}), "M");
    EXPECT_EQ(PESQUISA_CODIGOdeTRIBUTACAO({"710"}), "T");
    EXPECT_EQ(CODNBS_FISCALtoZUNO("115011000"), "1.1501.10.00");
}

TEST_F(Services, PlaceOfService) {
    addMunicipal({"HOME"}, 2, "S");
    addMunicipal({"ANY", "SANTO"}, 2, "S  N");
    addMunicipal({"ANY"}, 2);
    addMunicipal({"OLD"}, 2, "   N");
    addMunicipal({"TOWN", "ITU"}, 2, "   N");  // which has a record of each, and no general one
    addMunicipal({"TOWN", "SANTO"}, 2);
    company.open();
    const std::array<const char*, 3> cases[] = {{"", "", ""},
                                                {"ANY", "ITU", ""},
                                                {"HOME", "SANTO", ""},
                                                {"TOWN", "SANTO", ""},
                                                {"HOME", "ITU", "Município da empresa: SANTO"},
                                                {"ANY", "", "NÃO FOI INFORMADO"},
                                                {"OLD", "ITU", "INATIVO"}};
    for (const auto& [code, place, refusal] : cases) {
        EXPECT_EQ(CONSISTE_MUNICIPIOdaPRESTACAO(code, place), !*refusal) << code << place;
        EXPECT_TRUE(KMENS_GERAL.contains(refusal));
    }
}

TEST_F(Services, OneCodeHasARecordForEachMunicipalityAndTheChosenOneIsAltered) {
    znGERAL.KNFEsAMBIENTE = "P";
    addMunicipal({"710"}, 2);
    addMunicipal({"710", "ITU", "JARD"}, 2, "   N");  // used no more, but there
    for (const char* work : {"LIMP", "JARD"}) company.add("FATURTSE", {{"CODSERCON", work}});
    const QString form = "TFRMLIVROSMUINCALT";
    maintain(LIVROSMU, "BTNNOVO", form,
             {{{{"TXTCODSERSMU", "710"}}, "INCLUSÃO DE SERVIÇO JÁ EXISTENTE"},
              {{{"TXTCODFATSMU", "JARD"}}, "SEM O CÓDIGO DO MUNICÍPIO."},
              {{{"TXTCODMUNSMU", "ITU"}}, "INCLUSÃO DE SERVIÇO JÁ EXISTENTE"},
              {{{"TXTCODFATSMU", "LIMP"}}, "DESCRIÇÃO DO SERVIÇO NÃO FOI INFORMADA."},
              {{{"TXTNOMESMU", "LIMPEZA EM ITU"}, {"TXTCODSERFED", "9999"}}, "FEDERAL INEXISTENTE"},
              {{{"TXTCODSERFED", "0710"}}, "CÓDIGO DA ATIVIDADE NÃO INFORMADO."},
              {{{"TXTCODATIVSMU", "123"}, {"TXTCODNBSSMU", "115011000"}, {"TXTALIQISSSMU", "3"}}}});
    inList([] { LIVROSMU.MANUT(); },
           [&] {
               LIVROSMU.table.last();
               expectForm(form, {{{{"TXTCODFATSMU", ""}, {"TXTCODMUNSMU", ""}}, "VAI GERAR DUPLICIDADE"},
                                 {{{"TXTCODMUNSMU", "santo"},
                                   {"tab", "Carga Tributária"},
                                   {"TXTALIFEDNSMU", "13,45"},
                                   {"tab", "Geral"}}}});
               user.press("BTNALTERA");
           });
    display(LIVROSMU, form);
    EXPECT_TRUE(listing(LIVROSMU).contains("nac.fed: 13,45"));

    company.open();
    EXPECT_EQ(PESQUISA_ALIQUOTA_ISS({"710"}), 2);
    EXPECT_EQ(PESQUISA_ALIQUOTA_ISS({"710", "SANTO"}), 3);
    EXPECT_EQ(LIVROSMU.table.text("CODNBSSMU") + LIVROSMU.table.text("FLAG_SMU"), "1.1501.10.00NITAN");
}

TEST_F(Services, AnotherPriceLeavesTheDescriptionThatAnotherStationHasSaved) {
    addMunicipal({"710", "ITU"}, 2);
    company.add("FATURTSE",
                {{"CODSERCON", "LIMP"}, {"CODSERTSE", "710"}, {"DESCRTSE", "LIMPEZA"}, {"TOTDESTSE", 2}});
    company.add("CONTADSC", {{"CODIGODSC", "LIMP"}, {"TIPCODDSC", "S"}, {"NUMSEQDSC", 2}, {"HISTDSC", "A"}});
    inList([] { FATURTSE.MANUT(); },
           [&] {
               user.inForm("TFRMFATURTSEINCALT", [&] {
                   Installation::Station([](Installation::Station& station) {
                       Installation::change("FATURTSE", {{"DESCRTSE", "LIMPEZA DIÁRIA"}});
                       Installation::change("CONTADSC", {{"HISTDSC", "B"}});
                       station.ready();
                   });
                   user.type("TXTCUSUNITSE", "12");
                   user.press("BTNOK");
               });
               user.press("BTNALTERA");
               EXPECT_EQ(CONTADSC_LEITEM(dscSERVICOdoFATURAMENTO), (QStringList{"LIMPEZA DIÁRIA", "B"}));
               EXPECT_EQ(FATURTSE.table.number("CUSUNITSE"), 12);
           });
}

// 130.00 were charged for what costs 100.00: the month's bills had been made before. C2 has his own price.
TEST_F(Services, WhoCorrectsACommonPriceReadsWhichBillsKeepTheFormerOne) {
    addMunicipal({"710", "ITU"}, 2);
    company.add("FATURTSE",
                {{"CODSERCON", "LIMP"}, {"CODSERTSE", "710"}, {"DESCRTSE", "LIMPEZA"}, {"CUSUNITSE", 130}});
    int order = 8000000;
    for (const auto& [customer, price] : {std::pair{"C1", 0}, {"C2", 90}}) {
        company.add(
            "CONTASER",
            {{"CODCLICON", customer}, {"CODSERCON", "LIMP"}, {"CUSUNICON", price}, {"FLAG_SER", "S03/2024"}});
        for (const char* month : {"02/2024", "03/2024"})
            company.add("FATURPED", {{"NUMEROPED", ++order},
                                     {"CODCLIPED", customer},
                                     {"SITUAPED", "N"},
                                     {"ORIGEMPED", "T"},
                                     {"MESREFFAT", month}});
    }
    maintain(FATURTSE, "BTNALTERA", "TFRMFATURTSEINCALT",
             {{{{"TXTCUSUNITSE", "100"}}, "SE ESTAVA ERRADO, EXCLUA-OS E GERE-OS DE NOVO: 8000002"}});
}

TEST_F(Services, BillingServiceKeepsItsDescriptionUntilItIsDeleted) {
    addMunicipal({"710", "ITU"}, 2);
    user.inForm("TFRMZNMANUT", [&] {
        user.inForm("TFRMFATURTSEINCALT", [&] {
            user.type("TXTCODIGOTSE", "LIMP");
            user.answer("DESCRIÇÃO DO SERVIÇO NÃO FOI INFORMADA.");
            user.press("BTNOK");
            for (const char* line : {"LIMPEZA", "DE VIDROS", "E PISOS"}) {
                user.typeHere(line);
                user.key(Qt::Key_Down);
            }
            user.answer("CÓDIGO DO SERVIÇO NO MUNICÍPIO NÃO FOI INFORMADO.");
            user.press("BTNOK");
            enter({{"TXTCODSERTSE", "710"}, {"TXTCUSUNITSE", "1200,5"}});
            user.picture("TFRMFATURTSEINCALT");
            user.press("BTNOK");
        });
        user.press("BTNNOVO");
        EXPECT_EQ(CONTADSC_LEITEM(dscSERVICOdoFATURAMENTO), (QStringList{"LIMPEZA", "DE VIDROS", "E PISOS"}));
        user.press("BTNSAIDA");
    });
    FATURTSE.MANUT();
    EXPECT_EQ(stored(FATURTSE, {"LIMP"}, "FLAG_TSE"), "SNSS");
    display(FATURTSE, "TFRMFATURTSEINCALT");
    EXPECT_TRUE(listing(FATURTSE).contains("1.200,500000  Sim Não Sim Sim"));

    company.add("CONTASER", {{"CODCLICON", "C1"}, {"CODSERCON", "LIMP"}});
    remove(FATURTSE, {{"Cliente: C1", "OK"}});
    company.change("CONTASER", {{"CODSERCON", "OUTRO"}});
    remove(FATURTSE, {{"Confirma EXCLUSÃO do Serviço", "Sim"}});
    EXPECT_EQ(Installation::count("FATURTSE") + Installation::count("CONTADSC"), 0);
}

}  // namespace
