#include "finance/commitments/commitment_codes.h"
#include "finance/commitments/commitment_rights.h"
#include "finance/commitments/payment_bar_codes.h"
#include "finance/commitments/tax_payments.h"
#include "finance/commitments/withholdings.h"
#include "finance_company.h"
#include "framework/ui/messages.h"

class CommitmentChecksTest : public FinanceCompany {
  protected:
    // The tab and the text; empty when it passes.
    static QString objection(TmanCONTACOM c, TfmINCALT mode = fmINCLUSAO) {
        return c.CONTACOM_MANUT_KMENS(mode, msgSEM_MENSAGEM) ? QString()
                                                             : QString::number(vtFOLDERdoERRO) + KMENS_GERAL;
    }
};

TEST_F(CommitmentChecksTest, FirstFaultIsToldWithItsTab) {
    for (const char* code : {"COB RN", "DEB DN", "CAR TN", "BOL AS", "TED AD", "TRI AB", "IND AN"}) {
        const QString text = code;
        company.add(
            "CONTATCO",
            {{"CODIGOTCO", text.left(3)}, {"CODOPCTCO", text.mid(4, 1)}, {"TPPGARQTCO", text.mid(5)}});
    }
    company.add("CONTATCC", {{"CODIGOTCC", "1.01"}});
    company.add("CONTATCC", {{"CODIGOTCC", "1.01.001"}});
    company.add("CONTAHCO", {{"CLIFORCOM", "123"}, {"REFECOM", "VELHO"}});
    write(title("R", "ABERTO", 1));
    company.change("CONTAINS", {{"DATFECDES", QDate(2026, 1, 30)}});

    using C = TmanCONTACOM&;
    const struct {
        const char* type;
        void (*change)(C);
        const char* expected;
    } cases[] = {
        {"R", [](C) {}, ""},
        {"P", [](C c) { c.CLIFORCOM = ""; }, "0CÓDIGO DO FORNECEDOR NÃO FOI INFORMADO."},
        {"R", [](C c) { c.REFECOM = "ABERTO"; }, "0COMPROMISSO JÁ EXISTENTE NO CADASTRO DE COMPROMISSOS."},
        {"R", [](C c) { c.REFECOM = "ABERTO", c.ORIGEMCOM = "G"; }, ""},
        {"R", [](C c) { c.REFECOM = "VELHO", c.ORIGEMCOM = "G"; },
         "0COMPROMISSO JÁ EXISTENTE NO CADASTRO HISTÓRICO"},
        {"R", [](C c) { c.CODTCOCOM = ""; }, "0CÓDIGO DO LANÇAMENTO BANCÁRIO NÃO FOI"},
        {"R", [](C c) { c.campVALABACZ = -150; }, "0VALOR DO ABATIMENTO MAIOR"},
        {"R", [](C c) { c.DATCONTCOM = QDate(2026, 4, 7); }, "0DATA DA EMISSÃO DO DOCUMENTO MAIOR"},
        {"R", [](C c) { c.KTBHISTdoCOMPROMISSO.clear(); }, "0HISTÓRICO DO COMPROMISSO"},
        {"R", [](C c) { c.CODTCCCOM = "1.01.001"; }, ""},
        {"R", [](C c) { c.CODTCCCOM = "1.01.   "; }, "0CÓDIGO DA APROPRIAÇÃO INFORMADO NÃO É ANALÍTICO"},
        {"R", [](C c) { c.CODTCCCOM = "R.AT.EIO"; }, "0INFORMADO O CURINGA DE RATEIO"},
        {"R",
         [](C c) {
             c.omanCONTARFI.KTBRATEIOdePROJETO = {{{}, "A", "A", 99, 99.99}};
         },
         "0VALOR DO COMPROMISSO DIFERENTE DO VALOR TOTAL RATEADO PARA O PROJETO."},
        {"R", [](C c) { c.CODTCOCOM = "COB"; },
         "0CONTA CORRENTE É OBRIGATÓRIA PARA RECEBIMENTO POR COBRANÇA"},
        {"R", [](C c) { c.CODTCOCOM = "COB", c.CODCCCCOM = "1234-5", c.DATCONTCOM = {}; },
         "0DATA DA EMISSÃO DO DOCUMENTO NÃO"},
        {"R", [](C c) { c.CODTCOCOM = "DEB", c.CODCCCCOM = "1234-5"; }, "0CLIENTE SEM OS DADOS DA CONTA"},
        {"R", [](C c) { c.CODTCOCOM = "CAR", c.CODCCCCOM = "1234-5"; },
         "0CLIENTE NÃO TEM O NÚMERO DE REFERÊNCIA"},
        {"P", [](C c) { c.CODTCOCOM = "IND"; }, "0O TIPO DE PAGAMENTO AINDA NÃO"},
        {"P", [](C c) { c.CODTCOCOM = "BOL", c.CODBARBOL = "     .     .     .      .     .      - -"; },
         "0CÓDIGO DE BARRAS DO BOLETO NÃO FOI"},
        {"P", [](C c) { c.CODTCOCOM = "BOL", c.CODBARBOL = "00191.50095.40144.816069.06809.350314-3-"; },
         "0ERRO NA 1a. PARTE"},
        {"P", [](C c) { c.CODBARBOL = "00190"; }, "0CÓDIGO DE BARRAS DO BOLETO FOI INFORMADO"},
        {"P", [](C c) { c.CODTCOCOM = "TED"; }, "0FORNECEDOR SEM OS DADOS"},
        {"P", [](C c) { c.CODTCOCOM = "TRI"; }, "0NÃO FOI IDENTIFICADO O TRIBUTO"},
        {"P", [](C c) { c.CODTCOCOM = "TRI", c.CODTRIBCOM = "01"; }, "1CÓDIGO DE PAGAMENTO DO GPS"},
        {"R", [](C c) { c.ISBAIXREMCOM = true; }, "1INFORMADO QUE FOI BAIXADA NO BANCO"},
        {"R", [](C c) { c.campPRELIQCOM = QDate(2026, 1, 30); },
         "0PERÍODO BLOQUEADO PARA PROCESSAMENTO.\r\nDATA PREVISTA"},
    };
    for (const auto& [type, alter, expected] : cases) {
        TmanCONTACOM c = title(type, "NOVO", 100);
        alter(c);
        const QString found = objection(c);
        EXPECT_EQ(*expected ? found.left(QString(expected).size()) : found, expected);
    }
    EXPECT_EQ(company.count("CONTACOM"), 1);
}

TEST_F(CommitmentChecksTest, DoubtsAreForTheUserToDecide) {
    TmanCONTACOM c = title("R", "NF-1", 1000);
    c.ISFRETISSCOM = true;
    c.VRETISSCOM = 50;
    for (const double value : {950, 945}) {
        c.campVALTITCZ = value;
        EXPECT_EQ(objection(c), "");
    }
    c.campVALTITCZ = 930;
    c.DESRETCOM = 20;  // the customer keeps it back
    EXPECT_EQ(objection(c), "");
    c.DESRETCOM = 0;
    c.campVALTITCZ = 940;
    user.answer("Limite Inferior aceitável:         945,00", "Sim");
    EXPECT_EQ(objection(c), "");
    user.answer("RETENÇÕES ESTÁ DIFERENTE", "Não");
    EXPECT_TRUE(objection(c).startsWith("0VERIFICAR INCONSISTÊNCIA"));
    user.answer("JÁ ATINGIRAM O LIMITE PARA RETENÇÃO", "Sim");
    EXPECT_EQ(objection(title("R", "NF-2", 6000)), "");

    c = title("R", "NF-3", 100);
    c.campPRELIQCOM = QDate(2026, 2, 1);  // a Sunday, long ago
    user.answer("DATA PREVISTA DE LIQUIDAÇÃO É 01/02/2026", "Não");
    user.answer("ANTERIOR A DATA DE HOJE", "Sim");
    EXPECT_FALSE(c.CONTACOM_MANUT_KMENS(fmINCLUSAO));
    c.ORIGEMCOM = "G";
    EXPECT_EQ(objection(c), "");
}

TEST_F(CommitmentChecksTest, CurrencyIsConvertedByItsQuotationAndNeverByZero) {
    company.add("CONTAMOE", {{"CODMOE", "IGPM"}, {"TIPOMOE", "M"}});
    TmanCONTACOM c = title("P", "ALUGUEL", 0);
    c.CODMOECOM = "IGPM";
    c.campVALTITMO = 100.005;
    c.campVALABAMO = 0.004;
    EXPECT_EQ(objection(c), "0COTAÇÃO INEXISTENTE NA TABELA DE COTAÇÕES.\r\nMoeda: IGPM\r\nData: 04/26");

    company.add("CONTACOT", {{"CODMOE", "IGPM"}, {"DATACLA", "C6091"}, {"VALORCOT", 3}, {"TIPOCOT", "R"}});
    user.inForm("TFRMZNGETGERAL", [&] { user.press("BTNOK"); });
    ASSERT_TRUE(c.CONTACOM_MANUT_KMENS(fmINCLUSAO));
    write(c);
    write(load("ALUGUEL"));
    EXPECT_EQ(objection(load("ALUGUEL"), fmALTERACAO), "");
    EXPECT_EQ(rows("CONTACOM", "DATACOT TIPOCOTCOM VALLIQMO VALTITCZ VALLIQCZ"),
              "04/26|R|100.001|300.02|300.01");
    EXPECT_EQ(rows("CONTAFOR", "TOTALCZFOR TOTALMOFOR"), "300.01|100");
}

TEST(BarCodes, SlipsGiveTheirFortyFourDigits) {
    const QString code = "00193373700000001000500940144816060680935031";
    EXPECT_EQ(GERACAOdaLINHA_DIGITAVEL(code), "00190.50095 40144.816069  06809.350314 3 37370000000100");
    const struct {
        const char *origin, *entered;
        QString expected;
    } cases[] = {
        {"D", "00190.50095.40144.816069.06809.350314-3-37370000000100", code},
        {"L", "00193.37370.00000.010005.00940.144816-0-60680935031   ", code},
        {"D", "00190.50095.40144.816069.06809.350314-2-", "00199977800001234560500940144816060680935031"},
        {"D", "00190.50095.40144.816069.06809.350314-3-37370000000200", "ERRO NO DAC GERAL"},
        {"D", "00190.50095.40144.816069.06809.350315-3-37370000000100",
         "ERRO NA 3a. PARTE DO CÓDIGO DE BARRAS: 06809.350315\r\nDAC calculado pelo sistema: 4"},
        {"L", "00193.37370.00000.010005.00940.144816-0-6068093503",
         "ERRO NA LEITURA DO CÓDIGO DE BARRAS PELO LEITOR ÓTICO. DEVERIA LER 51 CARACTERES. FORAM LIDOS: 50"},
    };
    for (const auto& [origin, entered, expected] : cases) {
        TmanCONTACOM c;
        c.ORICODBAR = origin;
        c.CODBARBOL = entered;
        c.campVECTOCOM = QDate(2024, 7, 15);
        c.campVALTITCZ = 1234.56;
        const QString objection = INT_CONSISTE_CODIGOdeBARRASdosBOLETOS(c);
        EXPECT_EQ((objection + c.CODBARCOM).left(expected.size()), expected);
    }
}

TEST(BarCodes, ThirdDigitOfABillChoosesItsModulus) {
    EXPECT_EQ(INT_CONSISTE_CODIGOdeBARRASdosTRIBUTOS("836400000011 234501792605 407612345675 890112223338"),
              "");
    EXPECT_EQ(INT_CONSISTE_CODIGOdeBARRASdosTRIBUTOS("858200000015 234501792608 407612345672 890112223334"),
              "");
    const QString objection =
        INT_CONSISTE_CODIGOdeBARRASdosTRIBUTOS("858200000015 264501792608 407612345672 890112223334");
    EXPECT_TRUE(objection.startsWith("ERRO NA 2a. PARTE") && objection.contains("ERRO NO DAC GERAL"));
}

TEST(TaxPayments, FormMustBeCompleteAndAddUp) {
    TmanCONTACOM gps;
    gps.CODTRIBCOM = "01";
    gps.CODPAGCOM = "2100";
    gps.MESCOMPCOM = "02/2026";
    gps.campVALTRIBCOM = 100;
    gps.VALOUTRCOM = 10;
    gps.campVALMULCZ = 5;
    gps.campVALTITCZ = 120;
    EXPECT_TRUE(INT_CONSISTE_CAMPOSdosTRIBUTOS(gps, "237").startsWith("BANCO BRADESCO"));
    EXPECT_TRUE(INT_CONSISTE_CAMPOSdosTRIBUTOS(gps, "033")
                    .endsWith("06: 100,00, 09: 10,00, 10: 5,00\r\nDiferença: 5,00"));
    gps.campVALTITCZ = 115;
    EXPECT_EQ(INT_CONSISTE_CAMPOSdosTRIBUTOS(gps, "033"), "");

    TmanCONTACOM ipva;
    ipva.CODTRIBCOM = "07";
    ipva.campVALTRIBCOM = 900;
    ipva.campVALABACZ = 27;
    for (const auto& [vehicle, expected] :
         {std::pair{"2026123456789PR03550ABC1D231", "BANCOS ACEITAM NA REMESSA"},
          {"2026123456789SP03550ABC1D232", "NÃO PODE SER INFORMADO UM"},
          {"2026123456789SP03550ABC1D231", ""}}) {
        ipva.IPVADPVATC = vehicle;
        EXPECT_EQ(INT_CONSISTE_CAMPOSdosTRIBUTOS(ipva, "341").left(25), expected);
    }
}

TEST(TaxPayments, BillAndVehicleGoIntoTheBanksFile) {
    const QString bill = "836400000011 234501792605 407612345675 890112223338";
    EXPECT_EQ(TRATAMENTOdoCODIGOdeBARRAS_TRIBUTO(cbrtriCODBARDIGtoREMESSAcomDAC, bill),
              "836400000011234501792605407612345675890112223338");
    EXPECT_EQ(TRATAMENTOdoCODIGOdeBARRAS_TRIBUTO(cbrtriCODBARDIGtoREMESSAsemDAC, bill),
              "83640000001234501792604076123456789011222333");
    EXPECT_EQ(MONTA_CAMPOS_IPVA_DPVAT({"2026", "12345", "SP", "03550", "ABC1D23", "2"}),
              "202612345    SP03550ABC1D232");
    EXPECT_EQ(CONTACOM_TRCODTRIBCOM(trtribcomCODIGOtoCODIGOBANCO, "07"), "25");
    EXPECT_EQ(CONTACOM_TRCODTRIBCOM(trtribcomCODIGOtoCODIGOBANCO, "NN"), "91");
}

TEST(DocumentNumbers, FitIntoTheBanksFile) {
    EXPECT_EQ(APURA_NUMERO_DOCUMENTO_COMPROMISSO(0, "XX-01/03"), "XX-01/03");
    EXPECT_EQ(APURA_NUMERO_DOCUMENTO_COMPROMISSO(1234, "XX-01/03"), "NFe:001234-01/03");
    EXPECT_EQ(APURA_NUMERO_DOCUMENTO_COMPROMISSO(1234, "RPS000001"), "NFe:001234");
    EXPECT_EQ(AJUSTA_NUMERO_DOCUMENTO10(" ABC "), "ABC       ");
    EXPECT_EQ(AJUSTA_NUMERO_DOCUMENTO10("11.222.333/0001-81"), "1122233300");
}

TEST(Withholdings, AgreeWithBaseAndRate) {
    TinsFISCAIS taxes;
    taxes.LIMRETINS = taxes.LIMIDARF = 10;
    taxes.ALIQPISRET = 0.65;
    taxes.ALIQFINRET = 3;
    const struct {
        QString objection;
        const char* expected;
    } cases[] = {
        {CONSISTENCIA_INSS({}, taxes), ""},
        {CONSISTENCIA_INSS({1000, 11, 110.05}, taxes), ""},
        {CONSISTENCIA_INSS({1000, 11, 110.06}, taxes), "VALOR DO INSS NÃO BATE"},
        {CONSISTENCIA_INSS({90, 10, 1, true, "2631"}, taxes), ""},  // too small to be withheld
        {CONSISTENCIA_INSS({90, 10, 1, true}, taxes), "CÓDIGO DE RETENÇÃO DO INSS"},
        {CONSISTENCIA_INSS({1000, 0, 110}, taxes), "CÁLCULO DO INSS SEM A ALÍQUOTA"},
        {CONSISTENCIA_ISS({1000, 99, 7, true}), "CÓDIGO DE SERVIÇO NO MUNICÍPIO"},
        {CONSISTENCIA_ISS({1000, 5, 0}), "CÁLCULO DO ISS SEM O VALOR"},
        {CONSISTENCIA_IRRF({0, 1.5, 15}, taxes), "CÁLCULO DO IRFF SEM A BASE"},
        {CONSISTENCIA_IRRF({1000, 1.5, 15.1}, taxes), ""},
        {CONSISTENCIA_PISFINCSO({1000}, {1000, 0, 30}, {1000}, taxes), ""},  // none is withheld
        {CONSISTENCIA_PISFINCSO({1000, 0, 6.5, true}, {1000, 0, 30}, {}, taxes), "VALOR DO COFINS NÃO BATE"},
        {CONSISTENCIA_PISFINCSO({1000, 0, 1, true}, {}, {1000, 0, 10, true}, taxes), "ALÍQUOTA DO CSLL"},
    };
    for (const auto& [objection, expected] : cases)
        EXPECT_EQ(*expected ? objection.left(QString(expected).size()) : objection, expected);
}

TEST_F(CommitmentChecksTest, UserWorksWithTheTypesThatHeMay) {
    const auto refusal = [](const char* type) {
        return VALIDA_TIPO_COMPROMISSOxUSUARIO(type).section("\r\n", 0, 0);
    };
    EXPECT_EQ(CONTACOM_TRTIPOCOMxxx(trtipocomCODIGOZUNOtoCODIGOdoCLIFOR, "P"), "F");
    EXPECT_EQ(CONTACOM_TRTIPOCOMxxx(trtipocomCODIGOZUNOtoCODIGOdoRECON, "R"), "C");
    company.logIn("MARIA", {83});
    EXPECT_EQ(refusal("P"), "");
    EXPECT_EQ(refusal("A"), "NÃO PODE SOLICITAR AMBOS. SOMENTE COMPROMISSOS A PAGAR.");
    company.logIn("PEDRO", {82, 83});
    user.answer("VERIFIQUE !");
    EXPECT_FALSE(VALIDACAO_INICIALdasMANUTENCOES(119));
    company.logIn("RUI");
    EXPECT_EQ(refusal("A"), "");
    znGERAL.KISCONSOLIDADORA = true;
    user.answer("empresa consolidadora", "Não");
    EXPECT_FALSE(VALIDACAO_INICIALdasMANUTENCOES(119));
}
