#include "framework/state/state.h"
#include "products/fiscal/cfop.h"
#include "products/fiscal/icms_rates.h"
#include "products/fiscal/icms_situations.h"
#include "products/fiscal/ncm.h"
#include "products/fiscal/simples_situations.h"
#include "support/installation.h"

namespace {

// Rules that need no table

TEST(IcmsSituations, TellTaxationSubstitutionAndReduction) {
    const struct {
        const char *code, *taxation;
        bool withSubstitution, withReduction;
    } cases[] = {
        {"000", "Tributado", false, false}, {"110", "Tributado", true, false},
        {"020", "Tributado", false, true},  {"230", "Isento", true, false},
        {"041", "Isento", false, false},    {"060", "Outras", false, false},
        {"070", "Tributado", true, true},   {"090", "Outras", false, false},
        {"00", "", false, false},           {"099", "", false, false},
    };
    for (const auto& [code, taxation, withSubstitution, withReduction] : cases) {
        SCOPED_TRACE(code);
        EXPECT_EQ(CST_ICMS_TIPOdaTRIBUTACAO(code), taxation);
        EXPECT_EQ(VERIFICAseICMS_COM_ST(code), withSubstitution);
        EXPECT_EQ(VERIFICAseICMS_COM_REDUCAO_BASE(code), withReduction);
    }
    EXPECT_EQ(TRCODIGOTRI("860"), "Nacional: com conteúdo de importação superior a 70%");
    EXPECT_EQ(TRCODIGOTRI("A60"), TRCODIGOTRI("060"));
    EXPECT_EQ(ESTOQTRI_TRCODIGOTRI_B(trsaiBCODIGOtoNUMERICO, "60"), 8);
    EXPECT_EQ(ESTOQTRI_TRCODIGOTRI_B(trsaiBCODIGOtoNUMERICO, "61"), 0);
    EXPECT_EQ(ESTOQTRI_TRCODIGOTRI_B(trsaiBNUMERICOtoCOMBOBOX, {}, 99), "90 - Outras");
}

TEST(SimplesSituations, CreditAndSubstitution) {
    const QStringList credit = {"101", "201"}, substitution = {"201", "202", "203"};
    for (const SimplesSituation& situation : KTBCSOSN) {
        const QString code = situation.code.toString();
        EXPECT_EQ(VERIFICAseCSOSN_PERMITE_CREDITO(code), credit.contains(code));
        EXPECT_EQ(VERIFICAseCSOSN_COM_ST(code), substitution.contains(code));
    }
    EXPECT_EQ(CSOSN_PESQNOME("300"), "300 - Imune");
    EXPECT_FALSE(CSOSN_DBSEEK("301", msgSEM_MENSAGEM, tpinfOPCIONAL));
    EXPECT_EQ(KMENS_GERAL, "CSO DO SIMPLES NACIONAL INEXISTENTE NA TABELA DE CÓDIGOS DE CSO VÁLIDOS: 301");
}

TEST(Ncm, IsCheckedPartByPart) {
    const struct {
        const char *ncm, *fault;
    } cases[] = {
        {"8471.30.12", ""},
        {"9999.99.99", ""},
        {"    .  .  ", "CÓDIGO NCM NÃO FOI INFORMADO."},
        {"0000.00.00", "SOMENTE UM NÚMERO REPETIDO"},
        {"    .30.12", "O CAPÍTULO DO CÓDIGO NCM (CCCC.xx.xx) NÃO FOI INFORMADO:     .30.12"},
        {"0000.12.34", "O CAPÍTULO DO CÓDIGO NCM (CCCC.xx.xx) NÃO CONTER SOMENTE ZEROS: 0000.12.34"},
        {"8471.  .12", "O SUB-CAPÍTULO DO CÓDIGO NCM (SC) NÃO FOI INFORMADO"},
        {"8471.30.  ", "O SUFIXO DO CÓDIGO NCM (SF) NÃO FOI INFORMADO"},
        {"8471.30.1A", "CÓDIGO NCM INFORMADO CONTÉM CARACTERES NÃO PERMITIDOS."},
        {"8471.30.1 ", "CÓDIGO NCM INFORMADO CONTÉM CARACTERES NÃO PERMITIDOS."},
    };
    for (const auto& [ncm, fault] : cases) {
        SCOPED_TRACE(ncm);
        EXPECT_EQ(CONSISTENCIAdoCODIGO_NCM(ncm), QString(fault).isEmpty());
        EXPECT_TRUE(KMENS_GERAL.contains(fault)) << KMENS_GERAL.toStdString();
    }
    EXPECT_EQ(CODIGOncmZUNOtoFISCAL("8471.30.12"), "84713012");
    EXPECT_EQ(CODNCM_FISCALtoZUNO("84713012"), "8471.30.12");
    EXPECT_EQ(CODIGOncmZUNOtoFISCAL("    .  .  "), "");
}

TEST(Cfop, ChangesBetweenItsTwoForms) {
    const struct {
        const char *from, *to;
    } cases[] = {{"5.102", "5102"},    {"5.102A", "5102"}, {"5102", "5.102"}, {"5102 ", "5.102"},
                 {" 5.102  ", "5102"}, {" .   ", ""},      {"51", "51"}};
    for (const auto& [from, to] : cases) EXPECT_EQ(CONVERTE_CFOP4ou5toCFOP5ou4(from), to) << from;
}

// Rules on tables

class FiscalCodes : public testing::Test {
  protected:
    FiscalCodes() {
        const struct {
            const char *cfop, *operation;
        } codes[] = {{"1.101", "C"}, {"1.202", "D"},  {"1.908", "O"}, {"3.102", "C"}, {"5.102", "V"},
                     {"5.403", "V"}, {"5.667", "V"},  {"5.908", "O"}, {"5.910", "O"}, {"5.917", "O"},
                     {"5.949", "O"}, {"6.107", "V"},  {"6.108", "V"}, {"6.152", "T"}, {"6.668", "V"},
                     {"7.102", "V"}, {"5.102A", "V"}, {"3.102A", "C"}};
        for (const auto& [cfop, operation] : codes)
            company.add("LIVROFIS", {{"CODIGOFIS", cfop}, {"OPERAFIS", operation}});
        for (const char* state : {"SP", "MG", "TD"}) company.add("LIVROEST", {{"ESTADO", state}});
        company.open();
        company.change("EMPREINS", {{"ESTADOINS", "SP"}});
    }
    Installation company{
        {"LIVROFIS", "LIVROEST", "EMPREINS", "ESTOQRED", "ESTOQCLF", "ESTOQMAT", "ESTOQTRI"}};
};

TEST_F(FiscalCodes, CfopTellsWhatKindOfOperationItIs) {
    const auto isImport = [](const QString& cfop) { return IDENTIFICAseCFOPdeIMPORTACAO(cfop); };
    const auto isOtherImport = [](const QString& cfop) {
        return IDENTIFICAseCFOPdeIMPORTACAO(cfop, "3.949,3.102");
    };
    const struct {
        const char* kind;
        std::function<bool(const QString&)> holds;
        QStringList forThese, notForThese;
    } cases[] = {
        {"return", IDENTIFICAseCFOPdeDEVOLUCAO, {"1.202"}, {"5.102", "5.202", ""}},
        {"export", IDENTIFICAseCFOPdeEXPORTACAO, {"7.102"}, {"5.102", "7.101"}},
        {"import", isImport, {"3.102"}, {"3.101", "5.102"}},
        {"import, some left out", isOtherImport, {}, {"3.102", "3.102A"}},
        {"fuels", IDENTIFICAseCFOPdeCOMBUSTIVEIS, {"5.667"}, {"6.668", "5.651", "5.102"}},
        {"substitution", IDENTIFICAseCALCULA_SUBSTITUICAO, {"5.403"}, {"6.403", "5.102"}},
        {"coupon", IDENTIFICAseCFOPdeCUPOM_FISCAL, {"5.929", "1.929"}, {"5.102", ""}},
        {"lent", IDENTIFICAseCFOPdeREMESSAdeCOMODATO, {"5.908", "6.908"}, {"1.908", "5.909"}},
        {"lent goods back", IDENTIFICAseCFOPdeRETORNOdeCOMODATO, {"1.909", "2.909"}, {"5.909", "2.908"}},
        {"own production", IDENTIFICAseCFOPdeINDUSTRIALIZACAO, {"5.101", "5.101A"}, {"5.102A"}},
        {"for the DIPI", IDENTIFICAseCONSIDERAparaDIPI, {}, {"5.102", ""}},
    };
    for (const auto& [kind, holds, forThese, notForThese] : cases) {
        for (const QString& cfop : forThese) EXPECT_TRUE(holds(cfop)) << kind << " " << cfop.toStdString();
        for (const QString& cfop : notForThese)
            EXPECT_FALSE(holds(cfop)) << kind << " " << cfop.toStdString();
    }
    EXPECT_EQ(IDENTIFICAseCFOPdeCONTRIBUINTE_NAO_CONTRIBUINTE("6.107"), "N");
    EXPECT_EQ(IDENTIFICAseCFOPdeCONTRIBUINTE_NAO_CONTRIBUINTE("5.102"), "");
}

TEST_F(FiscalCodes, CfopFitsTheStateOfItsDocument) {
    const struct {
        const char *cfop, *state, *fault;
    } cases[] = {
        {"5.102", "SP", ""},
        {"6.108", "MG", ""},
        {"5.102", "EX", ""},
        {"5.102", "", "ESTADO DO DOCUMENTO NÃO FOI INFORMADO."},
        {"7.101", "", "ESTADO DO DOCUMENTO NÃO FOI INFORMADO. PARA O EXTERIOR ESTADO DEVERÁ SER \"EX\"."},
        {"7.101", "SP", "ESTADO INFORMADO PARA CÓDIGO FISCAL DO EXTERIOR - CFOP: 7.101"},
        {"5.102", "XX", "ESTADO DO DOCUMENTO INEXISTENTE NA TABELA DE ESTADOS: XX"},
        {"5.102", "MG",
         "DOCUMENTO FISCAL PARA FORA DO ESTADO DA EMPRESA. CÓDIGO FISCAL INCOMPATÍVEL COM O INFORMADO - "
         "CFOP: 5.102"},
        {"6.102", "SP",
         "DOCUMENTO FISCAL PARA O MESMO ESTADO DA EMPRESA. CÓDIGO FISCAL INCOMPATÍVEL COM O INFORMADO - "
         "CFOP: 6.102"},
    };
    for (const auto& [cfop, state, fault] : cases) {
        EXPECT_EQ(VALIDA_CFOPxESTADO(cfop, state), QString(fault).isEmpty());
        EXPECT_EQ(KMENS_GERAL, fault);
    }
}

TEST_F(FiscalCodes, CfopHasACounterpartAndAStockMovement) {
    EXPECT_EQ(INVERTE_SAIDAtoENTRADA("6.108"), "2.108");
    EXPECT_EQ(INVERTE_SAIDAtoENTRADA("5.999A"), "1.999A");
    EXPECT_EQ(INVERTE_SAIDAtoENTRADA("1.102"), "1.102");
    EXPECT_TRUE(ATUALIZA_CONTRAPARTIDAdoCFOP("6.108", "1.949"));
    EXPECT_TRUE(ATUALIZA_CONTRAPARTIDAdoCFOP("6.999", "1.949"));
    EXPECT_EQ(INVERTE_SAIDAtoENTRADA("6.108"), "1.949");

    const struct {
        const char *cfop, *own, *inverted;
    } cases[] = {{"5.102", "60", "50"}, {"6.152", "66", "55"}, {"5.917", "69", "57"}, {"5.910", "69", "58"},
                 {"5.908", "69", "42"}, {"5.949", "69", "59"}, {"1.101", "50", "50"}, {"1.202", "54", "54"},
                 {"1.908", "42", "42"}, {"5.999", "", ""}};
    for (const auto& [cfop, own, inverted] : cases) {
        EXPECT_EQ(IDENTIFICA_ORIGEM_MOVIMENTACAO_ESTOQUE(cfop, opcorimovDOPROPRIO_CFOP), own) << cfop;
        EXPECT_EQ(IDENTIFICA_ORIGEM_MOVIMENTACAO_ESTOQUE(cfop, opcorimovINVERTE_OPERACAO), inverted) << cfop;
    }
}

TEST_F(FiscalCodes, SituationOfTheSimplesIsForItsCompaniesOnly) {
    ASSERT_TRUE(LIVROFIS_DBSEEK("6.108", "5.102", msgSEM_MENSAGEM, tpinfOBRIGATORIO));
    Table& codes = LIVROFIS.table;
    company.change(codes, {{"CSOSNFIS", "102"}});
    ASSERT_TRUE(GRAVAFLAG(flg11MOVESTFIS, "I"));
    EXPECT_EQ(codes.rawText("FLAGTBFIS").left(12), "          I ");
    znGERAL.TIPOEMPSIM = "M";
    EXPECT_EQ(RECUPERA_CSOdoSN(""), "102");
    EXPECT_EQ(RECUPERA_CSOdoSN("6.108"), "");
    znGERAL.TIPOEMPSIM = "N";
    EXPECT_EQ(RECUPERA_CSOdoSN("5.102"), "");
}

TEST_F(FiscalCodes, MarginIsThatOfTheStateOrOfAllStates) {
    const struct {
        const char *classification, *state;
        double percentage, value;
    } rates[] = {{"01", "SP", 40.5, 0}, {"01", "TD", 0, 1.5}, {"02", "SP", 999, 0}, {"02", "MG", 0, 0}};
    for (const auto& [classification, state, percentage, value] : rates)
        company.add("ESTOQRED", {{"CLASFISRED", classification},
                                 {"ESTADORED", state},
                                 {"STRPERRED", percentage},
                                 {"STRVALRED", value}});
    for (const char* code : {"01", "02"})
        company.add("ESTOQMAT", {{"CODIGOMAT", code}, {"CLASFISMAT", code}});

    const struct {
        const char *product, *state, *margin;
    } cases[] = {{"01", "SP", "P 40.5"},
                 {"01", "MG", "V 1.5"},
                 {"02", "SP", "P 0"},
                 {"02", "MG", "none"},
                 {"02", "RJ", "none"}};
    for (const auto& [product, state, margin] : cases) {
        ASSERT_TRUE(DMESTOQUE.TBESTOQmat.seek(product));
        const auto found = IDENTIFICA_IVAdoPRODUTO(state);
        EXPECT_EQ(found ? found->vtredTIPSTRCPEM + " " + QString::number(found->vtredSTRPERPEM_IVAdoST)
                        : QString("none"),
                  margin)
            << product << " " << state;
    }
}

TEST_F(FiscalCodes, ClassificationsLeadToTheirNcmAndBack) {
    company.add(
        "ESTOQCLF",
        {{"CODIGOCLF", "01"}, {"CODNCMCLF", "8471.30.12"}, {"NOMECLF", "COMPUTADORES"}, {"APUINSSCLF", "S"}});
    company.add("ESTOQCLF", {{"CODIGOCLF", "02"}, {"CODNCMCLF", "84716052"}});
    EXPECT_EQ(PESQUISA_CLASFIStoNCM("02", clfncmSEM_EDICAO), "84716052");
    EXPECT_EQ(PESQUISA_CLASFIStoNCM("01", clfncmCOM_EDICAO), "8471.30.12");
    EXPECT_EQ(PESQUISA_CLASFIStoNCM("01", clfncmSEM_EDICAO), "84713012");
    EXPECT_EQ(PESQUISA_CLASFIStoNCM("", clfncmCOM_EDICAO), "----------");
    EXPECT_EQ(PESQUISA_CLASFIStoNCM("", clfncmSEM_EDICAO), "");
    EXPECT_EQ(PESQUISA_CLASFIStoNCM("99", clfncmSEM_EDICAO), "99");
    EXPECT_EQ(PESQUISA_NCMtoCLASFIS("8471.30.12"), QStringList("01"));
    EXPECT_EQ(ESTOQCLF_PESQNOME("8471.30.12"), "8471.30.12 - COMPUTADORES");
    EXPECT_EQ(ESTOQCLF_PESQNOME("01"), "01 - CÓDIGO INEXISTENTE");
    EXPECT_TRUE(CONSIDERA_NCMparaINSS("8471.30.12"));
    EXPECT_FALSE(CONSIDERA_NCMparaINSS("8471.30.19"));
}

TEST_F(FiscalCodes, NamesOfIcmsSituationsKnowTheWildcard) {
    company.add("ESTOQTRI", {{"CODIGOTRI", "000"}, {"DESCR_BTRI", "Tributada Integralmente"}});
    EXPECT_EQ(ESTOQTRI_PESQNOME("000"), "000 - Tributada Integralmente");
    EXPECT_EQ(ESTOQTRI_PESQNOME("A00"), "A00 - Curinga");
    EXPECT_EQ(ESTOQTRI_PESQNOME("900"), "900 - CÓDIGO INEXISTENTE");
    EXPECT_EQ(ESTOQTRI_PESQNOME(""), "<== Não informada");
}

}  // namespace
