#include "finance/commitments/commitment_deletion.h"

#include <QTimer>

#include "finance/commitments/monthly_totals.h"
#include "finance_company.h"

class CommitmentDeletionTest : public FinanceCompany {
  protected:
    CommitmentDeletionTest() {
        for (const QString& reference : parcels) {
            TmanCONTACOM c = title("R", reference, 100);
            c.KTBHISTdoCOMPROMISSO << "PARCELA " + reference;
            c.omanCONTARFI.KTBRATEIOdePROJETO = {{{}, "OBRA", "OBRA", 100, 100}};
            write(c);
        }
    }
    // The second parcel, with the sums as the receivables module leaves them.
    void settle() {
        change("B", {{"SITUACOM", "T"},
                     {"DATLIQCOM", QDate(2026, 4, 2)},
                     {"CZLIQUI", 100},
                     {"CODCCCCOM", "1234-5"},
                     {"NUMDOCCOM", "77"}});
        company.change("CONTACLI", {{"QTDCOMACLI", 2}, {"TOTALCZCLI", 200}});
        company.change("CONTATOT", {{"CONACUMES", 200}, {"BAIACUMES", 60}});
    }
    static QString left() { return rows("CONTACOM", "REFECOM"); }

    const QStringList parcels{"A", "B", "C"};
};

TEST_F(CommitmentDeletionTest, CancellingAsksAboutTitlesAtTheBankAndRefusesSettledOnes) {
    change("C", {{"NUMARQREM", 7}, {"NOSNUMCOM", 4711}});
    user.answer("JÁ ENVIADO AO BANCO", "Sim");
    EXPECT_TRUE(VALIDA_EXCLUSAOdeCOMPROMISSOS("123", parcels));
    user.answer("Valor do Título (R$): 100,00", "Não");
    EXPECT_FALSE(VALIDA_EXCLUSAOdeCOMPROMISSOS("123", parcels));
    settle();
    EXPECT_FALSE(VALIDA_EXCLUSAOdeCOMPROMISSOS("123", parcels));
    EXPECT_TRUE(KMENS_GERAL.startsWith("COMPROMISSO JÁ BAIXADO NO CADASTRO DE COMPROMISSOS."));
}

TEST_F(CommitmentDeletionTest, ParcelsGoWithTheirLinesAndLeaveTheSums) {
    settle();
    company.add("CONTAHCO", {{"CLIFORCOM", "123"}, {"REFECOM", "H"}, {"TIPOCOMCOM", "R"}, {"SITUACOM", "T"}});
    company.logIn("PEDRO", {83});
    EXPECT_FALSE(EXCLUSAO_PARCELASdoCONTAS("123", {"A", "H"}));
    EXPECT_TRUE(KMENS_GERAL.startsWith("USUÁRIO NÃO AUTORIZADO A MOVIMENTAR CONTAS A RECEBER."));
    company.logIn("MARIA");
    EXPECT_TRUE(EXCLUSAO_PARCELASdoCONTAS("123", {"A", "B", "H", "NUNCA"}));
    EXPECT_EQ(left() + rows("CONTAHCO", "REFECOM"), "C");
    EXPECT_EQ(rows("CONTAACO", "HISTACO") + rows("CONTARFI", "REFERFI"), "PARCELA CC");
    EXPECT_EQ(balance(), "1|100");
    EXPECT_EQ(rows("CONTATOT", "CONACUMES BAIACUMES"), "100|0");
    EXPECT_EQ(rows("ZUNOPLOG", "CAMPOLOG"), "Com:123|A|100,00;Com:123|B|100,00;His:123|H");
}

TEST_F(CommitmentDeletionTest, MonthsThatACustomerSharesWithABranchStay) {
    company.add("CONTACLI", {{"CODIGOCLI", "124"}, {"CGCCLI", "45997418000234"}});
    company.add("CONTATOT", {{"CODIGOTOT", "45997418"}, {"TIPCODTOT", "C"}, {"CLIFORTOT", "123"}});
    EXPECT_EQ(rows("CONTATOT", "CODIGOTOT CLIFORTOT"), "45997418|123;45997418000153|123");
    EXPECT_TRUE(CONTAATL_EXCLUSAO("123", "C"));
    EXPECT_EQ(rows("CONTATOT", "CODIGOTOT CLIFORTOT"), "45997418|124");
}

TEST_F(CommitmentDeletionTest, ReconciledEntryKeepsAllParcels) {
    settle();
    znGERAL.IS_I_RECON = true;
    company.create({"RECONLAN", "RECONHLA"});
    company.add("RECONLAN",
                {{"CODCONTA", "1234-5"}, {"CODCOMLAN", "DUP"}, {"REFLAN", "77"}, {"RECONBAN", "S"}});
    EXPECT_FALSE(CONSISTE_EXCLUSAO_PARCELASdoCONTAS("123", parcels));
    EXPECT_FALSE(EXCLUSAO_PARCELASdoCONTAS("123", parcels));
    EXPECT_TRUE(KMENS_GERAL.endsWith("Lacto: 1234-5 / DUP / 77"));
    EXPECT_EQ(left(), "A;B;C");
    EXPECT_EQ(balance(), "2|200");

    company.change("RECONLAN", {{"RECONBAN", "N"}});
    EXPECT_TRUE(EXCLUSAO_PARCELASdoCONTAS("123", parcels));
    EXPECT_EQ(company.count("RECONLAN") + company.count("CONTACOM"), 0);
}

TEST_F(CommitmentDeletionTest, WithoutADocumentsNumberOnlyItsOwnBankEntryGoes) {
    settle();
    change("B", {{"NUMDOCCOM", ""}});
    znGERAL.IS_I_RECON = true;
    company.create({"RECONLAN", "RECONHLA"});
    for (const char* reference : {"", "B"})
        company.add("RECONLAN", {{"CODCONTA", "1234-5"},
                                 {"CODCOMLAN", "DUP"},
                                 {"RECONBAN", "N"},
                                 {"CLIFORLAN", "123"},
                                 {"REFELAN", reference}});
    EXPECT_TRUE(EXCLUSAO_PARCELASdoCONTAS("123", parcels));
    EXPECT_EQ(rows("RECONLAN", "REFELAN") + left(), "");
    EXPECT_EQ(company.count("RECONLAN"), 1);
}

TEST_F(CommitmentDeletionTest, OnlyAChequeThatIsPreparedGoesAlong) {
    settle();
    znGERAL.IS_I_CHEQUE = true;
    company.create({"CHEQUCHE", "CHEQUHCH"});
    company.change("CONTATCO", {{"CODOPCTCO", "C"}});
    company.add("CHEQUCHE", {{"CODFORCHE", "123"}, {"REFECHE", "B"}, {"NUMCHE", 15}, {"SITUACHE", "E"}});
    change("B", {{"NUMCHECOM", 15}});
    user.answer("CHEQUE JÁ EMITIDO E AINDA NÃO FOI CANCELADO.");
    EXPECT_FALSE(CONTACOM_EXCLUSAO("123", "B", opcSEM_CONFIRMACAO));

    change("B", {{"NUMCHECOM", 0}});
    company.change("CHEQUCHE", {{"NUMCHE", 0}, {"SITUACHE", "I"}, {"AGRUPACHE", "S"}, {"AGRUPANUM", 9}});
    user.answer("No. ORDEM do Total: 9");
    EXPECT_FALSE(CONTACOM_EXCLUSAO("123", "B", opcSEM_CONFIRMACAO));
    company.change("CHEQUCHE", {{"AGRUPACHE", "N"}});
    EXPECT_TRUE(CONTACOM_EXCLUSAO("123", "B", opcSEM_CONFIRMACAO));
    EXPECT_EQ(company.count("CHEQUCHE"), 0);
}

TEST_F(CommitmentDeletionTest, UserNeedsHisRightsAndAnOpenPeriod) {
    settle();
    change("C", {{"DATGRAREM", QDate(2026, 3, 5)}});
    company.logIn("MARIA", {67, 144});
    for (const char* reference : {"B", "C"}) {
        user.answer("NÃO ESTÁ AUTORIZADO");
        EXPECT_FALSE(CONTACOM_EXCLUSAO("123", reference, opcCOM_CONFIRMACAO));
    }
    user.answer("CÓDIGO DO CLIENTE/FORNECEDOR NÃO FOI INFORMADO PARA A EXCLUSÃO.");
    EXPECT_FALSE(CONTACOM_EXCLUSAO({}, "A", opcCOM_CONFIRMACAO));
    company.change("CONTAINS", {{"DATFECDES", QDate(2026, 4, 6)}});
    user.answer("Data do vencimento: 06/04/2026");
    EXPECT_FALSE(CONTACOM_EXCLUSAO("123", "A", opcCOM_CONFIRMACAO));
    company.change("CONTAINS", {{"DATFECDES", QDate()}});

    // The current one of a list that shows only some.
    const OpenTables tables(CONTACOM.table);
    CONTACOM.table.setFilter("SITUACOM = 'A'");
    user.answer("Referência: A", "Não");
    EXPECT_FALSE(CONTACOM_EXCLUSAO({}, {}, opcCOM_CONFIRMACAO));
    user.answer("Referência: A", "Sim");
    EXPECT_TRUE(CONTACOM_EXCLUSAO({}, {}, opcCOM_CONFIRMACAO));
    EXPECT_EQ(left(), "B;C");
}

TEST_F(CommitmentDeletionTest, OneThatIsPaidDuringTheQuestionIsAnotherMatter) {
    const auto removeWhilePaid = [&](const char* reference, const char* news, const char* answer) {
        QTimer::singleShot(0, [=] { change(reference, {{"SITUACOM", "T"}}); });
        user.answer("Referência: " + QString(reference), "Sim");
        user.answer(news, answer);
        return CONTACOM_EXCLUSAO("123", reference, opcCOM_CONFIRMACAO);
    };
    company.logIn("MARIA", {67});
    EXPECT_FALSE(removeWhilePaid("A", "NÃO ESTÁ AUTORIZADO", "OK"));
    company.logIn("RUI");
    EXPECT_FALSE(removeWhilePaid("B", "ALTERADO EM OUTRO EQUIPAMENTO", "Não"));
    EXPECT_TRUE(removeWhilePaid("C", "ALTERADO EM OUTRO EQUIPAMENTO", "Sim"));
    EXPECT_EQ(left(), "A;B");
}

TEST_F(CommitmentDeletionTest, OneThatIsSuspendedDuringTheQuestionStaysUnlessItIsMeant) {
    QTimer::singleShot(0, [this] {
        const OpenTables tables(CONTACOM.table);
        ASSERT_TRUE(CONTACOM.seek({"123", "A"}) && removeRecord(CONTACOM.table));
        company.add("CONTASUS",
                    {{"CLIFORCOM", "123"}, {"REFECOM", "A"}, {"TIPOCOMCOM", "R"}, {"SITUACOM", "A"}});
    });
    user.answer("Referência: A", "Sim");
    user.answer("ALTERADO EM OUTRO EQUIPAMENTO", "Não");
    EXPECT_FALSE(CONTACOM_EXCLUSAO("123", "A", opcCOM_CONFIRMACAO));
    EXPECT_EQ(rows("CONTASUS", "REFECOM"), "A");
}

TEST_F(CommitmentDeletionTest, SuspendedOnesGoWithTheirDocumentAndNeverStopIt) {
    company.change("CONTAINS", {{"DATFECDES", QDate(2026, 12, 31)}});
    for (const char* reference : {"S1", "S2"})
        company.add("CONTASUS", {{"CLIFORCOM", "123"}, {"REFECOM", reference}, {"TIPOCOMCOM", "R"}});
    company.add("CONTAACO", {{"CODIGOACO", "123"}, {"REFEACO", "S1"}});
    EXPECT_TRUE(VALIDA_EXCLUSAOdeCOMPROMISSOS("123", {"S1"}));
    EXPECT_TRUE(EXCLUSAO_PARCELASdoCONTAS("123", {"S1"}));
    EXPECT_EQ(rows("CONTASUS", "REFECOM") + balance(), "S23|300");
    EXPECT_FALSE(rows("CONTAACO", "REFEACO").contains("S1"));
}

TEST_F(CommitmentDeletionTest, OneOfTheHistoryGoesOrMovesByItself) {
    company.add("CONTAHCO", {{"CLIFORCOM", "123"},
                             {"REFECOM", "H"},
                             {"TIPOCOMCOM", "R"},
                             {"SITUACOM", "T"},
                             {"DATGRAREM", QDate(2026, 3, 5)}});
    company.logIn("MARIA", {144});  // may not touch what the bank still collects
    const OpenTables tables(CONTAHCO.table);
    ASSERT_TRUE(CONTAHCO.seek({"123", "H"}));
    user.answer("Referência: H", "Não");
    EXPECT_FALSE(CONTAHCO_EXCLUSAO(opcCOM_CONFIRMACAO));
    user.answer("Referência: H", "Sim");
    EXPECT_TRUE(CONTAHCO_EXCLUSAO(opcCOM_CONFIRMACAO));
    EXPECT_EQ(company.count("CONTAHCO"), 0);

    const OpenTables open(CONTACOM.table);
    ASSERT_TRUE(CONTACOM.seek({"123", "A"}) && CONTACOM_EXCMESMO(CONTACOM.table, fmTRANSFERENCIA));
    EXPECT_EQ(left() + rows("CONTAACO", "REFEACO"), "B;CA;B;C");
}

TEST_F(CommitmentDeletionTest, PartyKeepsThoseOfTheOtherType) {
    write(title("P", "COMPRA", 10));
    user.answer("Compromissos pendentes.", "Sim");
    EXPECT_TRUE(CONFIRMA_EXCCLIFOR(3, "123", "R"));
    EXPECT_EQ(left(), "A;B;C;COMPRA");  // the deletion of the party may still be declined
    change("A", {{"SITUACOM", "T"}});
    user.answer("FORAM ALTERADOS EM OUTRO EQUIPAMENTO");
    EXPECT_FALSE(COM_EXCCLIFOR("123", "R"));
    EXPECT_EQ(left(), "A;B;C;COMPRA");
    user.answer("Compromissos pendentes.", "Sim");
    EXPECT_TRUE(CONFIRMA_EXCCLIFOR(3, "123", "R"));
    EXPECT_TRUE(COM_EXCCLIFOR("123", "R"));
    EXPECT_EQ(left(), "COMPRA");
    EXPECT_EQ(company.count("CONTAACO"), 0);
    company.logIn("MARIA", {67});
    user.answer("não tem perfil");  // this one has come since he was asked
    EXPECT_FALSE(COM_EXCCLIFOR("123", "P"));
    EXPECT_EQ(left(), "COMPRA");
}
