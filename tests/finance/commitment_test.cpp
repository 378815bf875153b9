#include <QScopedValueRollback>

#include "finance/commitments/commitment_codes.h"
#include "finance/commitments/commitment_deletion.h"
#include "finance/commitments/commitment_party.h"
#include "finance/commitments/commitment_reader.h"
#include "finance/commitments/document_payables.h"
#include "finance/commitments/monthly_totals.h"
#include "finance/commitments/withholdings.h"
#include "finance_company.h"
#include "fiscal_books/accounting/entries/entries.h"
#include "framework/codes/dates.h"
#include "framework/tables/records.h"
#include "parties/customers.h"
#include "platform/tables/change_group.h"

class CommitmentTest : public FinanceCompany {};

TEST_F(CommitmentTest, ReceivableIsWrittenWithChargesLinesAndSums) {
    TmanCONTACOM c = title("R", "NF-1", 1000);
    c.CODCCCCOM = "1234-5";
    c.campVALABACZ = 0.1;
    c.campVALBASCSOC = 400;
    c.ISINDNFeSCOM = c.ISFRETISSCOM = true;
    c.KTBHISTdoCOMPROMISSO = {"PRIMEIRA", "SEGUNDA", "TERCEIRA"};
    c.KTBHISTdaCOBRANCA = {"LIGAR"};
    c.omanCONTARFI.KTBRATEIOdeAPROPRIACAO = {{"1.01.001", {}, "1.01.001", 100, 999.9}};
    write(c);
    EXPECT_EQ(rows("CONTACOM",
                   "VALLIQCZ JURTITCZ VALMULCZ BANCOCOM CODVENCOM CODTCOCOM CODTCCCOM ALIQPISCOM SITCOBRCOM"),
              "999.9|1|20|341|MARIA|DUP|R.AT.EIO|0|S");
    EXPECT_EQ(rows("CONTACOM", "FLAG_COM"), " F   N  S N");
    EXPECT_EQ(balance(), "1|999.9");
    EXPECT_EQ(rows("CONTATOT", "CODIGOTOT TIPCODTOT FLAG_TOT DATULTPRE"),
              "45997418000153|C|11222333000181|06/04/2026");
    EXPECT_EQ(months(), "2026/04|1000|400");

    TmanCONTACOM loaded = load("NF-1");
    EXPECT_EQ(loaded.KTBHISTdoCOMPROMISSO, c.KTBHISTdoCOMPROMISSO);
    EXPECT_EQ(loaded.KTBHISTdaCOBRANCA, c.KTBHISTdaCOBRANCA);
    EXPECT_EQ(totalOf(loaded.omanCONTARFI.KTBRATEIOdeAPROPRIACAO).value, 999.9);
    EXPECT_TRUE(loaded.ISINDNFeSCOM && loaded.ISFRETISSCOM);
    EXPECT_EQ(loaded.campALIQPISCOM, 0.65);

    loaded.KTBHISTdoCOMPROMISSO = {"OUTRA"};
    loaded.campVALTITCZ = loaded.campVALCONTCOM = 1200;
    loaded.campPRELIQCOM = QDate(2026, 5, 4);
    write(loaded);
    EXPECT_EQ(rows("CONTAACO", "HISTACO"), "LIGAR");
    EXPECT_EQ(balance(), "1|1199.9");
    EXPECT_EQ(months(), "2026/04|0|0;2026/05|1200|400");
}

TEST_F(CommitmentTest, SameKeyWrittenTwiceCountsOnce) {
    write(title("R", "NF-1", 100));
    write(title("R", "NF-1", 100));
    EXPECT_EQ(rows("CONTACOM", "REFECOM DATAALT"), "NF-1|05/03/2026");
    EXPECT_EQ(balance(), "1|100");
    EXPECT_EQ(months(), "2026/04|100|0");
}

TEST_F(CommitmentTest, NothingIsOverwrittenThatTheCallerDoesNotKnow) {
    write(title("R", "NF-1", 100));
    const auto refusal = [](const TmanCONTACOM& c) {
        return c.CONTACOM_ATUALIZA1PARTE() ? QString() : KMENS_GERAL;
    };
    EXPECT_TRUE(refusal(title("P", "NF-1", 7)).contains("JÁ EXISTENTE"));  // the supplier with the same code
    EXPECT_TRUE(refusal(title("R", "DUP1234567-03/01", 7)).contains("MAIS DE 15"));
    const TmanCONTACOM loaded = load("NF-1");
    change("NF-1", {{"SITUACOM", "T"}, {"CZLIQUI", 100}});
    for (const TmanCONTACOM& c : {loaded, load("NF-1"), title("R", "NF-1", 7)})
        EXPECT_TRUE(refusal(c).contains("JÁ BAIXADO"));
    EXPECT_EQ(rows("CONTACOM", "TIPOCOMCOM SITUACOM VALTITCZ CZLIQUI"), "R|T|100|100");
}

TEST_F(CommitmentTest, WritingBelongsToTheCallersGroup) {
    TmanCONTACOM c = title("R", "NF-1", 100);
    c.KTBHISTdoCOMPROMISSO << "SEGUNDA";
    {
        ChangeGroup changes;
        write(c);
    }
    EXPECT_EQ(company.count("CONTACOM") + company.count("CONTAACO") + company.count("CONTATOT"), 0);
    EXPECT_EQ(balance(), "0|0");
    ChangeGroup changes;
    write(c);
    changes.commit();
    EXPECT_EQ(balance(), "1|100");
}

TEST_F(CommitmentTest, TotalsInUseElsewhereLeaveEverythingAsItWas) {
    write(title("R", "NF-1", 100));
    const QScopedValueRollback pause(KPAUSAdoLOCK_REG, 0);
    Installation::Station other([](Installation::Station& station) {
        Table totals(Installation::folder() + "CONTATOT.DBF");
        ASSERT_TRUE(totals.open() && totals.edit());
        station.ready();
        station.stay();
    });
    user.answer("EM USO");
    EXPECT_FALSE(title("R", "NF-2", 50).CONTACOM_ATUALIZA1PARTE());
    EXPECT_EQ(rows("CONTACOM", "REFECOM"), "NF-1");
    EXPECT_EQ(balance(), "1|100");
}

TEST_F(CommitmentTest, TwoStationsWritingTheSameTitlesCountEachOnce) {
    const auto writeAll = [] {
        for (int i = 0; i < 8; ++i) write(title("R", QString("NF-%1").arg(i), 10));
    };
    {
        Installation::Station other([&](Installation::Station& station) {
            station.ready();
            writeAll();
        });
        writeAll();
    }
    EXPECT_EQ(company.count("CONTACOM"), 8);
    EXPECT_EQ(balance(), "8|80");
    EXPECT_EQ(months(), "2026/04|80|0");
}

TEST_F(CommitmentTest, StationsThatChangeSharedMonthsInAnotherOrderBothSucceed) {
    company.add("CONTACLI", {{"CODIGOCLI", "BRANCH"}, {"CGCCLI", "45997418000153"}});
    const auto writeIn = [](int month, const QString& customer) {
        TmanCONTACOM c = title("R", QString("NF-%1").arg(month), 10);
        c.CLIFORCOM = customer;
        c.campPRELIQCOM = QDate(2026, month, 6);
        write(c);
    };
    for (const int month : {4, 5}) writeIn(month, "123");
    Installation::Station other([&](Installation::Station& station) {
        ChangeGroup changes;
        writeIn(4, "123");
        station.stay();
        writeIn(5, "123");
        changes.commit();
    });
    other.leaveAfter(0);
    {
        ChangeGroup changes;
        writeIn(5, "BRANCH");
        writeIn(4, "BRANCH");
        changes.commit();
    }
    EXPECT_EQ(months(), "2026/04|20|0;2026/05|20|0");
}

TEST_F(CommitmentTest, DelayCountsFromTheNextWorkingDay) {
    const QDate saturday(2026, 3, 7);
    for (const auto& [days, expected] : {std::pair{1, "N|0"}, {2, "S|0"}, {3, "S|1"}, {1500, "S|999"}}) {
        TmanCONTACOM c = title("R", "NF-1", 100);
        c.campPRELIQCOM = saturday;
        znGERAL.DATADIA = saturday.addDays(days);
        write(c);
        EXPECT_EQ(rows("CONTACOM", "ATRFLAGCO ATRDIACOM"), expected) << days;
    }
}

TEST_F(CommitmentTest, LatePaymentCostsFromTheDueDate) {
    TmanCONTACOM c = title("R", "NF-1", 1000);
    c.campVALLIQCZ = 1000;
    c.CALCULA_MULTAeJUROSaoDIA();
    const QDate sunday(2026, 3, 8);
    c.campPRELIQCOM = sunday.addDays(1);
    EXPECT_EQ(c.CALCULA_VALORdaLIQUIDACAO(sunday).vtVALTOTCZCalculado, 1000);
    c.campDATLIQCOM = sunday.addDays(2);
    EXPECT_EQ(c.CALCULA_VALORdaLIQUIDACAO(sunday).vtVALTOTCZCalculado, 1022);

    TmanCONTACOM payable = title("P", "ENT-1", 1000);
    payable.CALCULA_MULTAeJUROSaoDIA();
    EXPECT_EQ(payable.campVALMULCZ + payable.campJURTITCZ, 0);
}

TEST_F(CommitmentTest, BaseOfContributionsIsTheMonthOnceItPassesTheLimit) {
    const OpenTables tables(GRAVACAO_COMPROMISSOS_ARQUIVOS());
    const auto base = [](const char* reference, double value) {
        return CONTAATL_APURA_BASE_CALCULO_PISFINCSOdoCONTAS(title("R", reference, value));
    };
    EXPECT_EQ(base("A", 4000), 0);
    EXPECT_EQ(base("A", 6000), 6000);
    EXPECT_EQ(company.count("CONTATOT"), 0);
    write(title("R", "A", 3000));
    EXPECT_EQ(base("B", 2500), 5500);
    EXPECT_EQ(base("B", 2000), 0);
    EXPECT_EQ(base("A", 4500), 0);  // in place of the 3000
    TmanCONTACOM later = title("R", "A", 6000);
    later.campPRELIQCOM = QDate(2026, 5, 4);  // in whose month the 3000 are not
    EXPECT_EQ(CONTAATL_APURA_BASE_CALCULO_PISFINCSOdoCONTAS(later), 6000);

    company.change("CONTACLI", {{"CGCCLI", "52998224725"}});  // nothing is withheld from persons
    EXPECT_EQ(base("B", 9000), 0);
    write(title("R", "B", 9000));
    EXPECT_EQ(months(), "2026/04|3000|0");

    const PartyMonth month{MONTA_CHAVE_CLIFOR("77", "ISENTO"), "C", "77", QDate(2026, 1, 9)};
    EXPECT_EQ(POSICIONAnoCLIENTEePERIODO(month, tpinfOBRIGATORIO), MonthRecord::Created);
    EXPECT_EQ(POSICIONAnoCLIENTEePERIODO(month, tpinfOBRIGATORIO), MonthRecord::Found);
    EXPECT_EQ(DMCONTAS.TBCONTAATL.text("CODIGOTOT"), "77");
}

TEST_F(CommitmentTest, InstalmentsOfAPurchaseGoToTheirTableAndBack) {
    const QString prefix = PREFIXOREFE_PREPVAR({}, " 1234567890123 ", grrefeENTRADA_ESTOQUE);
    ASSERT_EQ(prefix, "ENT-567890123");
    EXPECT_EQ(PREFIXOREFE_PREPVAR(prefix, "9", grrefeLIVROS), prefix);
    const auto store = [](const TmanTBPARCELAS& instalments) {
        DocumentPayables payables;
        EXPECT_TRUE(payables.prepare("123", instalments, [](TmanCONTACOM&) { return true; }) &&
                    payables.write());
        return payables.count();
    };
    TmanTBPARCELAS typed;
    for (int number = 1; number <= 4; ++number) {
        TmanCONTACOM c = title("P", REFERENCIAdaPARCELA(prefix, number), 10.1 * number);
        c.omanCONTARFI.KTBRATEIOdePROJETO = {{{}, "OBRA", "OBRA", 100, c.campVALTITCZ}};
        if (number == 1) c.CODBARBOL = "00190.50095.40144.816069.06809.350314-3-37370000000100";
        typed.KTBPARCELASdePAGTOS(typed.PARCELA_PREPITEM()) = COMPROMISSOtoPARCELA(c);
    }
    EXPECT_EQ(store(typed), 4);
    EXPECT_EQ(load(prefix + "01").CODBARCOM, "00193373700000001000500940144816060680935031");

    TmanTBPARCELAS read = *LEITURAdasPARCELASdoCONTASaPAGAR("123", prefix, 4);
    EXPECT_EQ(read.KTBPARCELASdePAGTOS(2).P01_KTBRATEIOdePROJETO.value(0).RFI_CODPRJRFI, "OBRA");
    read.KTBPARCELASdePAGTOS(3).P01_FLAGALT = fmEXCLUSAO;
    EXPECT_EQ(store(read), 3);
    EXPECT_EQ(rows("CONTAFOR", "QTDCOMAFOR TOTALCZFOR"), "3|70.7");

    change(prefix + "02", {{"SITUACOM", "T"}});
    read = *LEITURAdasPARCELASdoCONTASaPAGAR("123", prefix, 5);
    EXPECT_EQ(read.manTOTPARITENS(), 2);
    EXPECT_EQ(read.manTOTVALPAR, 30.3);
    EXPECT_EQ(read.KSITUACOMGERAL, "T");
    EXPECT_FALSE(DocumentPayables().prepare("123", read, [](TmanCONTACOM&) { return true; }));
    EXPECT_TRUE(KMENS_GERAL.startsWith("COMPROMISSO JÁ BAIXADO"));
}

TEST_F(CommitmentTest, EntryTakesOverWhatItsPurchaseOrderForesaw) {
    company.create({"ESTOQPDC"});
    company.add("ESTOQPDC",
                {{"NUMEROPDC", 7}, {"CODFORPDC", "123"}, {"PREFCOMPDC", "PDC-7"}, {"TOTPARPDC", 2}});
    write(title("P", "PDC-701", 10));
    write(title("P", "PDC-702", 20));
    auto foreseen = LE_PARCELAS_PREVISTASdeCOMPRAS(7, "ENT-9");
    ASSERT_TRUE(foreseen && foreseen->manTOTPARITENS() == 2);
    EXPECT_EQ(foreseen->KTBPARCELASdePAGTOS(2).P01_REFECOM, "ENT-902");
    EXPECT_EQ(foreseen->manTOTVALPAR, 30);
    EXPECT_EQ(LE_PARCELAS_PREVISTASdeCOMPRAS(8, "ENT-9")->manTOTPARITENS(), 0);
}

TEST_F(CommitmentTest, NextOneOfTheSamePartyIsProposed) {
    TmanCONTACOM former = title("R", "2024/12", 10);
    former.campVECTOCOM = QDate(2026, 1, 31);
    TmanCONTACOM next;
    next.GERACAOdoPROXIMO_COMPROMISSO(former);
    EXPECT_EQ(next.REFECOM, "");
    next.CLIFORCOM = "123";
    next.GERACAOdoPROXIMO_COMPROMISSO(former);
    EXPECT_EQ(next.REFECOM + next.campVECTOCOM.toString("/dd/MM") + next.KTBHISTdoCOMPROMISSO.join(""),
              "2025/01/28/02VENDA");

    const OpenTables tables(CONTACLI.table);
    ASSERT_TRUE(CONTACLI.seek({"123"}));
    TmanCONTACOM otherwise;
    otherwise.CODTCOCOM = "DUP";
    otherwise.CODVENCOM = "RUI";
    next.TIPOCOMCOM = "R";
    next.COM_DEFAULTparaPADROESdoCADASTRO(otherwise);
    EXPECT_EQ(next.CODTCOCOM + next.CODVENCOM, "DUPMARIA");
}

TEST_F(CommitmentTest, ReaderVisitsTheTablesThatItsPeriodNeeds) {
    for (const char* table : {"CONTACOM", "CONTAHCO", "CONTASUS"})
        company.add(table, {{"CLIFORCOM", "123"}, {"REFECOM", table}});
    company.change("CONTAINS", {{"LIMPCOMP", "10/01/2026MARIA     01/01/2026"}});
    const auto visited = [](const QDate& firstDay, const QString& filter, bool withSuspended) {
        TarqCOMHCOSKIP reader;
        reader.KFILTROSKIP = filter;
        reader.KISPRECISALERSUSPENSO = withSuspended;
        EXPECT_TRUE(reader.ABREARQeDATAINICIAL(firstDay));
        QStringList references;
        while (reader.ARQNEXT()) references << reader.oARQparaSKIPGERAL->text("REFECOM");
        return references.join(' ');
    };
    EXPECT_EQ(visited({}, {}, false), "CONTACOM CONTAHCO");
    EXPECT_EQ(visited(QDate(2026, 2, 1), {}, true), "CONTACOM CONTASUS");
    EXPECT_EQ(visited(QDate(2025, 12, 1), "REFECOM <> 'CONTACOM'", true), "CONTAHCO CONTASUS");
}

TEST_F(CommitmentTest, ReaderTellsWhatATitleCountsWithAndDeletesIt) {
    write(title("R", "A", 100));
    write(title("R", "B", 100));
    change("B", {{"SITUACOM", "T"}, {"DATLIQCOM", QDate(2026, 4, 2)}, {"CZLIQUI", 90}});
    TarqCOMHCOSKIP reader;
    ASSERT_TRUE(reader.ABREARQeDATAINICIAL({}));
    QStringList counted;
    while (reader.ARQNEXT()) {
        for (const bool isByIssue : {false, true}) {
            const auto [day, value] = reader.APURA_DATAeVALOR_DEPENDENDOseBAIXADO(isByIssue);
            counted << day.toString("dd/MM ") + QString::number(value);
        }
        if (counted.size() == 2) EXPECT_TRUE(reader.COMPROMISSO_EXCMESMO());
    }
    EXPECT_EQ(counted.join("; "), "06/04 100; 05/03 100; 02/04 90; 05/03 90");
    EXPECT_EQ(rows("CONTACOM", "REFECOM"), "B");
}

TEST_F(CommitmentTest, AccrualEntriesAreWrittenWithTheTitleAndFollowItsEvent) {
    const Accounting accounting(company);
    company.change("CONTAINS", {{"CONTASINS", QString(20, ' ') + Accounting::taxesDue}});
    company.change("CONTAFOR", {{"CTBDEBFOR", Accounting::taxes}});
    Accounting::addEventLine("COMPRA", "LIQUI", "D.ES.P", "F.OR.N", "COMPRA %");
    Accounting::addEventLine("COMPRA", "ISSRT", "F.OR.N", Accounting::sales, "ISS %");
    TmanCONTACOM c = title("P", "ABC", 100);
    c.CODEVECOM = "COMPRA";
    c.VRETISSCOM = 5;  // not withheld
    ASSERT_TRUE(c.CONTACOM_MANUT_KMENS(fmINCLUSAO) && c.COMPETENCIA_INTEGRACAO_COM_CONTABIL(orilctDIGITACAO));
    EXPECT_EQ(company.count("CONTBLOG"), 0);
    write(c);
    EXPECT_EQ(rows("CONTBLOG", "CHAVESIST"), "P123       ABC            CLIQUI");
    EXPECT_EQ(rows("CONTBINT", "CONTAD CONTAC VALORLAN HISTLAN"), "4.01.01.001|2.01.01.001|100|COMPRA ABC");

    company.change("CONTAINS", {{"FLAG_CON", withFlag({}, flg19PCONGERLANDIG, "N")}});
    c.CODEVECOM = "VENDA";
    ASSERT_TRUE(c.COMPETENCIA_INTEGRACAO_COM_CONTABIL(orilctDIGITACAO));
    write(c);
    EXPECT_EQ(rows("CONTBLOG", "CHAVESIST"), "P123       ABC            COPERA");
    EXPECT_EQ(company.count("CONTBINT"), 0);

    EXPECT_TRUE(EXCLUSAO_PARCELASdoCONTAS("123", {"ABC"}));
    EXPECT_EQ(company.count("CONTBLOG"), 0);

    c.CODEVEBAI = "NADA";
    user.answer("BAIXA - ");
    EXPECT_FALSE(c.CONTACOM_MANUT_KMENS(fmINCLUSAO));
}

TEST_F(CommitmentTest, AccrualEntriesFollowACorrectedApportionment) {
    const Accounting accounting(company);
    Accounting::addEventLine("COMPRA", "LIQUI", "D.ES.P", Accounting::taxesDue, "COMPRA %");
    company.add("CONTATCC", {{"CODIGOTCC", "1.01.001"}, {"CONTA_TCC", Accounting::taxes}});
    company.add("CONTATCC", {{"CODIGOTCC", "1.01.002"}, {"CONTA_TCC", Accounting::sales}});
    TmanCONTACOM c = title("P", "ABC", 100);
    c.CODEVECOM = "COMPRA";
    for (const char* code : {"1.01.001", "1.01.002"}) {
        c.CODTCCCOM = code;
        ASSERT_TRUE(c.COMPETENCIA_INTEGRACAO_COM_CONTABIL(orilctDIGITACAO));
        write(c);
    }
    EXPECT_EQ(rows("CONTBINT", "CONTAD VALORLAN"), "3.01.01.001|100");
}

TEST_F(CommitmentTest, OneIsSoughtByPartyAndReference) {
    write(title("R", "A", 100));
    const OpenTables tables(CONTACOM.table);
    EXPECT_TRUE(CONTACOM_DBSEEK("123", "A", msgSEM_MENSAGEM));
    EXPECT_TRUE(CONTACOM_DBSEEK("", "", msgSEM_MENSAGEM, tpinfOPCIONAL));
    EXPECT_FALSE(CONTACOM_DBSEEK("", "", msgSEM_MENSAGEM));
    EXPECT_EQ(KMENS_GERAL, "CÓDIGO DO CLIENTE/FORNECEDOR NÃO FOI INFORMADO.");
    user.answer("COMPROMISSO INEXISTENTE NO CADASTRO DE COMPROMISSOS: 123/B");
    EXPECT_FALSE(CONTACOM_DBSEEK("123", "B", msgCOM_MENSAGEM));
}

TEST_F(CommitmentTest, CodesAndSelectionsInWords) {
    const std::pair<QString, const char*> texts[] = {
        {TREMIBLOQCOM("J"), "J - Já emitiu"},
        {CONTACOM_TREMIFICHCOM("S"), "S - Deve emitir"},
        {CONTACOM_TRSITUACOM(trsitcomNUMERICOtoTEXTO, {}, 2), "Só em Aberto"},
        {CONTACOM_TRATRFLAGCO("S", 12), "Atraso de  12 dias"},
        {CONTACOM_TRATRFLAGCO("S", 12, tratrcomCODIGOto4CARACTERES), "  12"},
        {CONTACOM_TRATRFLAGCO("S", 0, tratrcomCODIGOto4CARACTERES), "Hoje"},
        {CONTACOM_TRATRFLAGCO("N", 0, tratrcomCODIGOto4CARACTERES), "  --"},
        {CONTACOM_TRATRFLAGCO("S", 1, tratrcomNUMERICOtoTEXTO), "1 dia"}};
    for (const auto& [text, expected] : texts) EXPECT_EQ(text, expected);
    QString taken;
    for (const int selection : {0, 1, 2})
        for (const char* situation : {"A", "T"})
            taken += BOLtoSTR(SELECIONA_STATUSdoCOMPROMISSO(selection, situation));
    EXPECT_EQ(taken, "SSNSSN");
    EXPECT_TRUE(SELECIONA_TIPOdoCOMPROMISSO("A", "P") && !SELECIONA_TIPOdoCOMPROMISSO("R", "P"));
    EXPECT_EQ(CALCULA_PISFINCSO(true, 1234.56, 0.65) + CALCULA_PISFINCSO(false, 100, 1), 8.02);
}

TEST_F(CommitmentTest, TheQuotationOfACurrencyIsFoundForTheDueDate) {
    company.add("CONTAMOE", {{"CODMOE", "US"}, {"TIPOMOE", "D"}});
    company.add("CONTACOT", {{"CODMOE", "US"},
                             {"DATACLA", TznDATAS::DATA_TO_STRING(dtDATAtoJULIANA, {2026, 3, 5})},
                             {"VALORCOT", 5.5},
                             {"TIPOCOT", "R"}});
    TmanCONTACOM c;
    EXPECT_TRUE(c.COM_CODMOENALINHA("", znGERAL.DATADIA, opcSEM_CONFIRMACAO));
    EXPECT_EQ(c.campVALORCOT, 0);
    EXPECT_TRUE(c.COM_CODMOENALINHA("US", znGERAL.DATADIA, opcSEM_CONFIRMACAO));
    EXPECT_EQ(QString::number(c.campVALORCOT) + c.TIPOCOTCOM + c.DATACOT, "5.5R05/03/26");
    // Whoever confirms is asked about the day that it has.
    user.inForm("TFRMZNGETGERAL", [&] { user.press("BTNOK"); });
    EXPECT_TRUE(c.COM_CODMOENALINHA("US", znGERAL.DATADIA.addDays(30), opcCOM_CONFIRMACAO));
    EXPECT_EQ(c.DATACOT, "05/03/26");

    const Accounting accounting(company);
    company.change("CONTAINS", {{"FLAG_CON", withFlag({}, flg26EVECTBBAI, "S")}});
    EXPECT_TRUE(ISEVECTBBAIINS() && !ISEVECTBCOMINS());
}
