#include "framework/codes/registration_numbers.h"

#include "framework/state/state.h"

using namespace TzncnpjieTRATA;

namespace {

// Checks that refuse leave their reason, those that accept leave the slot alone.
struct NumberCase {
    QString number;
    QString message;  // empty: valid
};

TEST(RegistrationNumbers, cnpjAndCpf) {
    const NumberCase cases[] = {
        {"11144477735", ""},
        {"11144477736", "C.P.F. INFORMADO ESTÁ INCORRETO: 11144477736 DAC NÃO CONFERE."},
        {"00000000000", "C.P.F. INFORMADO ESTÁ INCORRETO: 00000000000 DAC NÃO CONFERE."},
        {"1114447773A",
         "C.P.F. CONTÉM CARACTERES NÃO NUMÉRICOS. DEVERÃO SER INFORMADOS SOMENTE NÚMEROS. INFORMADO: "
         "1114447773A"},
        {"11222333000181", ""},
        {"11222333000182", "C.N.P.J. INFORMADO ESTÁ INCORRETO: 11222333000182 DAC NÃO CONFERE(81)."},
        {"00000000000000", "CNPJ NÃO PODE SER INFORMADO TODO ZERADO: 00000000000000"},
        {"12ABC34501DE35", ""},  // with letters, as given out since 2026
        {"123", "NÃO IDENTIFICADO COMO C.P.F. NEM COMO C.N.P.J.: 123"},
        {"", "CNPJ/CPF NÃO FOI INFORMADO. OBRIGATÓRIO. PODERÁ SER \"ISENTO\"."},
        {"ISENTO", ""},
        {".", ""},
    };
    for (const NumberCase& row : cases) {
        KMENS_GERAL.clear();
        EXPECT_EQ(CGC_VALIDA(row.number, tpinfOBRIGATORIO, msgSEM_MENSAGEM), row.message.isEmpty());
        EXPECT_EQ(KMENS_GERAL, row.message);
    }
    EXPECT_TRUE(CGC_VALIDA("", tpinfOPCIONAL, msgSEM_MENSAGEM));
}

TEST(RegistrationNumbers, cnpjAndCpfOnPaperAndInFiscalFiles) {
    EXPECT_EQ(CGC_EDITA("11222333000181", saidaCOMPLETA, cnpjcpfSEM_PREFIXO), "11.222.333/0001-81");
    EXPECT_EQ(CGC_EDITA("11222333000181", saidaREDUZIDA, cnpjcpfSEM_PREFIXO), "112223330001-81");
    EXPECT_EQ(CGC_EDITA("11144477735", saidaCOMPLETA, cnpjcpfSEM_PREFIXO), "111.444.777/35    ");
    EXPECT_EQ(CGC_EDITA("11144477735", saidaCOMPLETA, cnpjcpfCOM_PREFIXO), "CPF: 111.444.777/35    ");
    EXPECT_EQ(CGC_EDITA("", saidaCOMPLETA, cnpjcpfCOM_PREFIXO), "ISENTO            ");

    EXPECT_EQ(CGC_FORMATA_FISCAL("11144477735", cgcNUMERICO).numero, "00011144477735");
    const CGC_FISCAL exempt = CGC_FORMATA_FISCAL("ISENTO", cgcEMBRANCO);
    EXPECT_EQ(exempt.numero, QString(14, ' '));
    EXPECT_EQ(exempt.vtTIPOCGC_PADRAO1dig + exempt.vtTIPOCGC_PADRAO2dig, "398");
    EXPECT_EQ(CGC_EXTRACAOdeCAMPOS("11222333000181", "").vtCNPJouCPF_FILIAL, "0001");
}

TEST(RegistrationNumbers, stateRegistration) {
    EXPECT_EQ(IE_QUAL_CONTEUDO(" ISENTO"), inscrestISENTO);
    EXPECT_EQ(IE_QUAL_CONTEUDO("ILEGIVEL"), inscrestOUTROS);
    EXPECT_EQ(IE_QUAL_CONTEUDO("110042490114"), inscrestIE);
    const struct {
        QString state, number, message;
    } cases[] = {
        {"SP", "110.042.490.114", ""},
        {"SP", "P-01100424.3/002", ""},
        {"EX", "ISENTO", ""},
        {"EX", "123", "PARA ESTADO \"EXTERIOR\" INSCRIÇÃO ESTADUAL DEVERÁ SER SEMPRE \"ISENTO\": 123"},
        {"MG", "0000", "INSCRIÇÃO ESTADUAL NÃO PODE SER INFORMADA COM ZEROS. PODERÁ SER \"ISENTO\": 0000"},
        {"MG", "06230790400AB",
         "INSCRIÇÃO ESTADUAL NÃO PODE CONTER LETRAS. PODERÁ SER \"ISENTO\": 06230790400AB"},
        {"", "123", "NÃO FOI INFORMADO O ESTADO PARA VALIDAR A INSCRIÇÃO ESTADUAL: 123"},
        {"SP", "110042490115",
         "ESTADO: SP - INSCRIÇÃO ESTADUAL INFORMADA ESTÁ INCORRETA - DAC NÃO CONFERE: 110042490115"},
        {"MT", "13000001", "ESTADO: MT - INSCRIÇÃO ESTADUAL COM TAMANHO INCORRETO (11)."},
        {"SP", "", "INSCRIÇÃO ESTADUAL NÃO FOI INFORMADA. OBRIGATÓRIA. PODERÁ SER \"ISENTO\"."},
    };
    for (const auto& row : cases) {
        KMENS_GERAL.clear();
        EXPECT_EQ(IE_VALIDA(row.number, row.state, tpinfOBRIGATORIO, msgSEM_MENSAGEM), row.message.isEmpty());
        EXPECT_EQ(KMENS_GERAL, row.message);
    }
    EXPECT_EQ(IE_EDITA("110042490114", "SP", deftamTAMANHO_FIXO), "110.042.490.114 ");
    EXPECT_EQ(IE_EDITA("ISENTO", "SP", deftamTAMANHO_VARIAVEL), "ISENTO");
}

TEST(RegistrationNumbers, formattingAStateRegistrationReportsNothing) {
    KMENS_GERAL.clear();
    IE_EDITA("110042490115", "SP", deftamTAMANHO_FIXO);
    EXPECT_EQ(KMENS_GERAL, "");
}

TEST(RegistrationNumbers, recipientsOfAnNfe) {
    znGERAL.KNFEmAMBIENTE = "P";
    EXPECT_EQ(IDENTIFICA_INDICADORdaIEdoDESTINATARIO("SP", "110.042.490.114", "S").indicador, "1");
    EXPECT_EQ(IDENTIFICA_INDICADORdaIEdoDESTINATARIO("SP", "110.042.490.114", "S")
                  .vtKindIEDestNUMEROdoIEjaFORMATADO,
              "110042490114");
    for (const auto& [state, indicator] : {std::pair{"SP", "9"}, {"BA", "9"}, {"PR", "2"}, {"SC", "2"}}) {
        const INDICADOR_IE exempt = IDENTIFICA_INDICADORdaIEdoDESTINATARIO(state, "ISENTO", "S");
        EXPECT_EQ(exempt.indicador + exempt.vtKindIEDestNUMEROdoIEjaFORMATADO, indicator) << state;
    }
    EXPECT_EQ(IDENTIFICA_INDICADORdaIEdoDESTINATARIO("SP", "110042490114", "N").indicador, "9");
    for (const char* none : {"ILEGIVEL", ".", "RG 12345", ""})
        EXPECT_EQ(IDENTIFICA_INDICADORdaIEdoDESTINATARIO("SP", none, "S").indicador, "9") << none;
    EXPECT_EQ(
        IDENTIFICA_INDICADORdaIEdoDESTINATARIO("SP", "110042490114", "N").vtKindIEDestNUMEROdoIEjaFORMATADO,
        "110042490114");
    znGERAL.KNFEmAMBIENTE = "H";
    const INDICADOR_IE test = IDENTIFICA_INDICADORdaIEdoDESTINATARIO("SP", "110042490114", "S");
    EXPECT_EQ(test.indicador + test.vtKindIEDestNUMEROdoIEjaFORMATADO, "9");
    znGERAL = {};

    EXPECT_EQ(VERIFICAseCONTRIBUINTEdeICMS(ctrFISCAL, "", "S"), "S");
    EXPECT_EQ(VERIFICAseCONTRIBUINTEdeICMS(ctrCNPJGERAL, "", "S"), "N");
    EXPECT_EQ(VERIFICAseCONTRIBUINTEdeICMS(ctrFISCAL, "RG 12345", "S"), "N");
}

TEST(RegistrationNumbers, suframaMunicipalRegistrationAndCnae) {
    EXPECT_TRUE(SUFRAMA_VALIDA("101030100", tpinfOBRIGATORIO, msgSEM_MENSAGEM));
    EXPECT_FALSE(SUFRAMA_VALIDA("101030106", tpinfOPCIONAL, msgSEM_MENSAGEM));
    EXPECT_TRUE(KMENS_GERAL.endsWith("Dac informado: 6\r\nDac calculado: 0"));
    EXPECT_FALSE(SUFRAMA_VALIDA("000000000", tpinfOPCIONAL, msgSEM_MENSAGEM));
    EXPECT_TRUE(KMENS_GERAL.endsWith("TODO ZERADO."));
    EXPECT_FALSE(SUFRAMA_VALIDA("   ", tpinfOPCIONAL, msgSEM_MENSAGEM));
    EXPECT_TRUE(SUFRAMA_VALIDA("", tpinfOPCIONAL, msgSEM_MENSAGEM));

    EXPECT_TRUE(CCM_VALIDA("x", "CAMPINAS", tpinfOBRIGATORIO, msgSEM_MENSAGEM));
    EXPECT_FALSE(CCM_VALIDA("x", "Sao Paulo", tpinfOBRIGATORIO, msgSEM_MENSAGEM));
    EXPECT_TRUE(CCM_VALIDA("12345679", "SÃO PAULO", tpinfOBRIGATORIO, msgSEM_MENSAGEM))
        << qPrintable(KMENS_GERAL);
    EXPECT_EQ(CCM_EDITA("12345678"), "1.234.567-8");
    EXPECT_EQ(CCM_EDITA(""), "----       ");
    EXPECT_EQ(CNAE_EDITA("6201501"), "6201-5/01");
}

}  // namespace
