#include "fiscal_books/accounting/chart/chart.h"

#include <gtest/gtest.h>

#include "fiscal_books/accounting/chart/account_range.h"
#include "fiscal_books/accounting/chart/balances.h"
#include "fiscal_books/accounting/chart/period_values.h"
#include "fiscal_books/accounting/chart/structure_change.h"
#include "fiscal_books/accounting/entries/month_files.h"
#include "fiscal_books/accounting/typing/entry_upkeep.h"
#include "framework/state/state.h"
#include "framework/text/conversions.h"
#include "framework/ui/input_controls.h"
#include "platform/files/file_operations.h"
#include "platform/tables/change_group.h"
#include "support/accounting.h"
#include "support/ui/test_user.h"

namespace {

constexpr auto rows = Accounting::rows;
Table& accounts = DMCTGERAL.TBCONTBPLA;

struct Chart : testing::Test {
    static void post(int month, const char* debit, const char* credit, double value) {
        EXPECT_EQ(ATUALIZA_PLANOdeCONTAScomLACTO(month, debit, credit, value), Posting::Done);
    }
    void change(const char* account, const Installation::Values& values) {
        company.open({"CONTBPLA"});
        ASSERT_TRUE(accounts.seek(account));
        company.change(accounts, values);
        accounts.close();
    }
    static QStringList valuesOf(const QString& account, const QStringList& columns) {
        return rows("CONTBPLA", QStringList{"CODIGOPLA"} + columns)
            .filter(account + "|")
            .mid(0, 1)
            .replaceInStrings(account + "|", "");
    }

    Installation company;
    Accounting accounting{company};
    TestUser user;
};

TEST_F(Chart, CodesAreCutIntoGrades) {
    EXPECT_EQ(TznOBRVCL::KCTBPLA_PICTURE, "a.aa.aa.aaa;1; ");
    const struct {
        QString typed, cleaned;
        int grade;
    } cases[] = {{"1.01.02.001", "1.01.02.001", 4},  {"1.01.", "1.01", 2},
                 {"1.01.  .   ", "1.01", 2},         {"1.0", "1.0", 0},
                 {"1.01.02.0001", "1.01.02.000", 4}, {"", "", 0}};
    for (auto [code, cleaned, grade] : cases) {
        EXPECT_EQ(CONTBPLA_ACHAGRAU(code), grade) << qPrintable(code);
        EXPECT_EQ(code, cleaned.leftJustified(11));
    }
}

TEST_F(Chart, ACodeWithoutDotsAndTheKindsOfAccounts) {
    for (const auto& [digits, code] : {std::pair("10102001", "1.01.02.001"), {"101", "1.01"}, {"", ""}})
        EXPECT_EQ(STRINGtoCONTACTBEDITADA(digits), code);
    EXPECT_EQ(typeOfGrade(4) + typeOfGrade(3) + typeInDigitalBooks("A") + typeInDigitalBooks("S"), "ASDT");
    EXPECT_EQ(CABECALHO_CONTA_CREDORAouDEVEDORA("L", 0) + CABECALHO_CONTA_CREDORAouDEVEDORA("P", -1), "DBDB");
    const QList kinds{tipgrupatresPATRIMONIAL, tipgrupatresRESULTADO, tipgrupatresNAOseAPLICA};
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(IDENTIFICA_CONTA_PATRIMONIALouRESULTADO(QString("PDL").mid(i, 1)), kinds[i]);
}

TEST_F(Chart, ARangeOfAccountsIsCompletedOrRefused) {
    const struct {
        const char *first, *last;
        TtpinfOBRIG mandatory;
        const char* range;  // empty: refused
    } cases[] = {{"1.01.  .   ", " .  .  .   ", tpinfOBRIGATORIO, "1.01 1.01"},
                 {"", "", tpinfOPCIONAL, "00000000000 ÿÿÿÿÿÿÿÿÿÿÿ"},
                 {"", "2", tpinfOBRIGATORIO, ""},
                 {"2", "1.01", tpinfOPCIONAL, ""}};
    for (const auto& [first, last, mandatory, expected] : cases) {
        AccountRange range;
        const bool isValid = range.CONSISTE_INTERVALO_CONTAS_CONTABEIS(first, last, mandatory);
        EXPECT_EQ(isValid ? range.vtCONTACTBINI + " " + range.vtCONTACTBFIN : QString(), expected);
    }
}

TEST_F(Chart, AnAccountShowsItsSideAndItsApportionment) {
    post(3, Accounting::sales, "", 100);
    company.add("CONTBRAT", {{"CONTARAT", Accounting::sales}, {"CODCEN", "ADM"}});
    company.open({"CONTBPLA", "CONTBRAT"});
    ASSERT_TRUE(CONTBPLA_ATUALIZA_FLAGdoRATEIO(Accounting::taxes));
    EXPECT_EQ(ABREFLAG(flg02CTATEMRAT), "N");
    ASSERT_TRUE(CONTBPLA_ATUALIZA_FLAGdoRATEIO(Accounting::sales));
    EXPECT_EQ(ABREFLAG(flg02CTATEMRAT), "S");
    TctbCALCMES values;
    values.VALIDA_SE_CONTA_REDUTORA("SALDOATU");
    EXPECT_EQ(QString::number(values.vtplaSALATURED) + values.vtplaINDSALATU, "100D");
}

TEST_F(Chart, WithoutAccountingsRecordTheProgramGoesOnWithoutIt) {
    ASSERT_TRUE(files::removeFile(DMCTGERAL.TBCONTBINS.path()));
    user.answer("NÃO ACHOU ARQUIVO DE INSTALAÇÃO DO MÓDULO CONTÁBIL");
    PREPVAR_CONTABIL();
    EXPECT_EQ(znGERAL.STR_I_CONTABIL, defintSEM_INTEGRACAO);
}

TEST_F(Chart, AFieldTakesAnalyticAccountsInFullOrReduced) {
    const struct {
        const char *typed, *account, *refusal;
    } cases[] = {{"10102001", "1.01.02.001", ""},
                 {"31", "3.01.01.001", ""},
                 {"CLIE", "C.LI.E", ""},
                 {"", "", ""},
                 {"10102002", "", "NÃO PODE SER INFORMADO O REDUZIDO"},
                 {"77", "", "PLANO DE CONTAS: 77"},
                 {"101", "", "CONTA SINTÉTICA"}};
    for (const auto& [typed, account, refusal] : cases) {
        TznGETCODIGO edit(tpediContaContabil);
        edit.setText(typed);
        if (*refusal) user.answer(refusal);
        EXPECT_EQ(CONTBPLA_NALINHA(edit), !*refusal) << typed;
        if (!*refusal) EXPECT_EQ(accountIn(edit), account);
    }
    TznGETCODIGO reduced(tpediContaContabil);
    reduced.setText("31");
    user.answer("NÃO PODE SER INFORMADO O REDUZIDO");
    EXPECT_FALSE(CONTBPLA_NALINHA(reduced, nullptr, nullptr, AccountCodes::OnlyFull));
}

TEST_F(Chart, AnAccountIsCheckedForWhatIsToBecomeOfIt) {
    company.open({"CONTBPLA"});
    const struct {
        TfmINCALT mode;
        const char *code, *type, *refusal;
    } cases[] = {{fmINCLUSAO, "1.01.02.002", "A", ""},
                 {fmINCLUSAO, Accounting::customers, "A", "JÁ EXISTENTE"},
                 {fmINCLUSAO, "1.01.02.002", "X", "\"A\" OU \"S\" - TIPO: X"},
                 {fmALTERACAO, Accounting::customers, "A", ""},
                 {fmALTERACAO, "1.01.02.002", "A", "(EOF) - CONTA: 1.01.02.002"},
                 {fmEXCLUSAO, "1.0", "S", "GRAU NÃO IDENTIFICADO"},
                 {fmEXCLUSAO, Accounting::customers, "A", ""}};
    for (const auto& [mode, code, type, refusal] : cases) {
        const QString found = CONTBPLA_CONTAKMENS(mode, code, type);
        EXPECT_TRUE(*refusal ? found.contains(refusal) : found.isEmpty()) << qPrintable(found);
    }
}

TEST_F(Chart, AFieldKnowsTheDigitsThatAnotherStationHasGivenTheChart) {
    company.change("CONTBINS", {{"QTDDIGPLA", "01030203"}});
    company.add("CONTBPLA", {{"CODIGOPLA", "3.001.01.001"}, {"NOMEPLA", "LOJA"}, {"TIPOPLA", "A"}});
    EXPECT_EQ(CONTBPLA_PESQNOME("3.001.01.001", sdaSEM_CODIGO), "LOJA");
    LineEdit withoutMask;
    withoutMask.setText("3.001.01.001");
    EXPECT_TRUE(CONTBPLA_NALINHA(withoutMask));
    TznGETCODIGO edit(tpediContaContabil);
    showAccount(edit, "3.001.01.001");
    EXPECT_EQ(accountIn(edit), "3.001.01.001");
}

TEST_F(Chart, AnEntryIsAskedForItsCostCentreUnlessTheAccountIsApportioned) {
    company.add("CONTBCEN", {{"CODCEN", "ADM"}});
    change(Accounting::taxes, {{"FLAG_PLA", "SN"}});
    change(Accounting::sales, {{"FLAG_PLA", "SS"}});
    TznGETCODIGO edit(tpediContaContabil);
    TypedAccount side;
    edit.setText("41");
    user.inForm("TFRMPLANALINHA", [&] {
        user.type("TXTCODCENDIG", "X");
        user.answer("CENTRO DE CUSTO INEXISTENTE");
        user.press("BTNOK");
        user.type("TXTCODCENDIG", "ADM");
        user.press("BTNOK");
    });
    ASSERT_TRUE(CONTBPLA_NALINHA(edit, nullptr, &side));
    EXPECT_EQ(side.how + side.costCentre, "RADM");
    edit.setText(Accounting::sales);
    ASSERT_TRUE(CONTBPLA_NALINHA(edit, nullptr, &side));
    EXPECT_EQ(side.how + side.costCentre + side.shownCostCentre(), "IRATEIO");
}

TEST_F(Chart, PostingsMoveBalancesByNatureAndCascadeUpwards) {
    post(3, Accounting::customers, Accounting::sales, 100.10);
    post(4, Accounting::taxes, Accounting::taxesDue, 18.2);
    CONTBPLA_CASCATA();
    EXPECT_FALSE(znintCONTABIL.ISFAZCASCATA);
    EXPECT_EQ(valuesOf("1.01.02", {"TOTALDEB", "SALDOATU"}), QStringList{"100.1|100.1"});
    EXPECT_EQ(valuesOf("3.01.01", {"TOTALCRE", "SALDOATU"}), QStringList{"100.1|100.1"});
    EXPECT_TRUE(rows("CONTBSAL", {"CODCTBSAL", "MESCRE03", "MESCRE04"}).contains("2|0|18.2"));
    EXPECT_TRUE(VALIDA_PLANOdeCONTAS());

    post(3, Accounting::customers, "", 0.01);
    CONTBPLA_CASCATA();
    EXPECT_FALSE(VALIDA_PLANOdeCONTAS());
    EXPECT_EQ(ATUALIZA_PLANOdeCONTAScomLACTO(3, "9.99", Accounting::sales, -100.10), Posting::AccountMissing);
    EXPECT_EQ(valuesOf(Accounting::sales, {"TOTALCRE", "SALDOATU"}), QStringList{"0|0"});
}

TEST_F(Chart, StationsThatPostToTheSameAccountsInAnotherOrderBothSucceed) {
    Installation::Station other([](Installation::Station& station) {
        ChangeGroup changes;
        post(3, Accounting::sales, "", 1);
        station.stay();
        post(3, Accounting::customers, "", 1);
        changes.commit();
    });
    other.leaveAfter(0);
    {
        ChangeGroup changes;
        post(3, Accounting::customers, "", 1);
        post(3, Accounting::sales, "", 1);
        changes.commit();
    }
    EXPECT_EQ(valuesOf(Accounting::sales, {"TOTALDEB"}) + valuesOf(Accounting::customers, {"TOTALDEB"}),
              (QStringList{"2", "2"}));
}

TEST_F(Chart, PeriodsCountFromTheFirstMonthOfTheFiscalYear) {
    change(Accounting::sales, {{"SALDOANT", 1}});
    for (int month : {7, 8, 10, 2}) post(month, "", Accounting::sales, month * 10);
    post(9, Accounting::sales, "", 500);
    company.open({"CONTBPLA", "CONTBSAL"});
    const struct {
        const char *year, *first, *last;
        QList<double> expected;  // before, debits, credits, after
    } cases[] = {{"07/2026", "08", "10", {71, 500, 180, -249}},
                 {"07", "02", "02", {-249, 0, 20, -229}},
                 {"01", "", "07/2026", {21, 0, 70, 91}},
                 {"01", "99", "", {1, 500, 270, -229}}};
    for (const auto& [year, first, last, expected] : cases) {
        TctbCALCMES v;
        EXPECT_TRUE(v.APURACAOdosVALORESdoPERIODO(year, first, last, Accounting::sales));
        EXPECT_EQ(QList<double>({v.vtplaSALANTPLA, v.vtplaDEBMES, v.vtplaCREMES, v.vtplaSALATUPLA}), expected)
            << first;
        EXPECT_EQ(v.vtplaINDSALATU, expected.last() < 0 ? "D" : "C");
    }
    EXPECT_FALSE(TctbCALCMES().APURACAOdosVALORESdoPERIODO("01", "01", "12", Accounting::taxes));
}

TEST_F(Chart, ASubGroupReachesDownToTheNextAccountOfItsGrade) {
    change("2", {{"FLAG_PLA", "     L"}});
    company.open({"CONTBPLA"});
    TsubgrpAPURACAO pass;
    QString marks;
    for (bool found = accounts.first(); found; found = accounts.next()) {
        pass.APURACAOdoSUB_GRUPO();
        marks += pass.vtSUBGRUPLA;
    }
    EXPECT_EQ(marks, "NNNNLLLLNNNNNNNN");
}

TEST_F(Chart, AccountsAreAddedInTheirPlaceAndDeletedWhenUnused) {
    post(3, Accounting::customers, Accounting::sales, 1234.5);
    const auto fillIn = [&] {
        EXPECT_EQ(user.text("TXTCODREDUZ"), "42");
        user.type("TXTNOMEPLA", "CLIENTES DO EXTERIOR");
        user.type("TXTCODREDUZ", "0");
        user.answer("CÓDIGO REDUZIDO DA CONTA ANALÍTICA NÃO FOI INFORMADO");
        user.press("BTNOK");
        user.type("TXTCODREDUZ", "11");
        user.answer("CÓDIGO REDUZIDO JÁ EXISTENTE");
        user.press("BTNOK");
        user.type("TXTCODREDUZ", "12");
        user.type("TXTCODSPEDPLA", "10102");
        user.press("CHKCTATEMCEN");
        user.press("BTNOK");
    };
    const auto remove = [&](const char* account, const char* message, const char* button = "OK") {
        ASSERT_TRUE(accounts.seek(account));
        user.answer(message, button);
        user.press("BTNEXCLUI");
    };
    user.inForm("TFRMZNMANUT", [&] {
        user.inForm("TFRMCONTBPLADIGCONTA", [&] {
            for (const auto& [code, refusal] : {std::pair("10", "GRAU NÃO IDENTIFICADO"),
                                                {"5", "GRUPO DA CONTA NÃO"},
                                                {"10201", "SEM O RESPECTIVO GRAU"},
                                                {"101", "JÁ EXISTENTE"}}) {
                user.type("TXTCODIGOPLA", code);
                user.answer(refusal);
                user.press("BTNOK");
            }
            user.type("TXTCODIGOPLA", "10102002");
            user.inForm("TFRMCONTBPLAINCALT", fillIn);
            user.press("BTNOK");
        });
        user.press("BTNNOVO");
        EXPECT_EQ(
            valuesOf("1.01.02.002", {"CODREDUZ", "GRAUPLA", "GRUPOPLA", "TIPOPLA", "CODSPEDPLA", "FLAG_PLA"}),
            QStringList{"12|4|A|A|1.01.02|S    N"});
        EXPECT_EQ(rows("CONTBINS", {"CODREDUZ"}), QStringList{"12"});

        ASSERT_TRUE(accounts.seek("1.01"));
        user.inForm("TFRMCONTBPLAMOSTRA", [&] {
            EXPECT_EQ(user.text("LBLSALDOATU"), "1.234,50");  // cascaded on the way here
            user.showTab("Saldos Mensais");
            EXPECT_EQ(user.text("LBLSALATU12"), "1.234,50");
            user.picture("account_months");
            user.press("BTNSAIDA");
        });
        CONTBPLA.MOSTRA();

        remove(Accounting::customers, "CONTA COM SALDO EM ABERTO");
        remove("2.01", "AINDA TEM GRAU SUPERIOR");
        company.add("CONTBINT", {{"CHAVELAN", "   1  1"}, {"CONTAC", Accounting::taxes}});
        remove(Accounting::taxes, "AINDA NÃO ATUALIZADOS NO CONTÁBIL");
        company.add("CONTBLOG", {{"CHAVESIST", "      7OPERA"}, {"CONTADEB", Accounting::taxesDue}});
        remove(Accounting::taxesDue, "AINDA NÃO ATUALIZADOS NO CONTÁBIL");
        company.add("CONTBDET", {{"CODEVEDET", "BONUS"}, {"CTBCREDET", "1.01.02.002"}});
        remove("1.01.02.002", "UTILIZADA PELO EVENTO CONTÁBIL BONUS");
        DMCTGERAL.TBCONTBDET.close();
        company.change("CONTBDET", {{"CTBCREDET", ""}});
        company.change("CONTAINS", {{"CONTASINS", QString(20, ' ') + "1.01.02.002"}});
        remove("1.01.02.002", "CONTA CONTÁBIL UTILIZADA EM");
        for (const Table* table : {&DMCONTAS.TBCONTAINS, &DMCTGERAL.TBCONTBRAT})
            files::removeFile(table->path());  // of modules that not every company has, or uses
        remove("1.01.02.002", "Confirma EXCLUSÃO da conta", "Sim");
        user.key(Qt::Key_Escape);
    });
    CONTBPLA_MANUT();
    EXPECT_EQ(Installation::count("CONTBPLA"), 16);
}

struct ChartRestructuring : Chart {
    void redefine(const std::function<void()>& work, bool changesDigits) {
        user.answer("alteração da estrutura do plano", "Sim");
        user.inForm("TFRMCONTBPLADEFPLANO", [&] {
            work();
            if (changesDigits) user.answer("Mudança de estrutura concluída");
        });
        CONTBPLA_DEFPLANO();
    }
};

TEST_F(ChartRestructuring, NewDigitsReachEveryRecordThatNamesAnAccount) {
    company.create({"CONTACLI"});
    company.add("CONTACLI", {{"CODIGOCLI", "1"}, {"CONTACTB", Accounting::customers}});
    company.change("CONTAINS", {{"CONTASINS", QString(40, ' ') + Accounting::sales}});
    change(Accounting::sales, {{"SALINIEXE", 7}, {"SALDOANT", 9}});
    redefine(
        [&] {
            user.type("TXTDIG5", "1");
            user.answer("PARA O GRAU 5 QUE NÃO SERÁ UTILIZADO");
            user.press("BTNOK");
            user.type("TXTDIG5", "0");
            user.type("TXTDIG2", "3");
            user.type("TXTDIG4", "1");
            user.press("BTNOK");
        },
        true);
    EXPECT_EQ(TznOBRVCL::KCTBPLA_PICTURE, "a.aaa.aa.a;1; ");
    EXPECT_EQ(rows("CONTBPLA", {"CODIGOPLA"}).mid(0, 4),
              QStringList({"1", "1.001", "1.001.02", "1.001.02.1"}));
    EXPECT_EQ(rows("CONTACLI", {"CONTACTB"}), QStringList{"1.001.02.1"});
    EXPECT_EQ(rows("CONTAINS", {"CONTASINS"}), QStringList{QString(40, ' ') + "3.001.01.1"});
    EXPECT_EQ(rows("CONTBDET", {"CTBDEBDET", "CTBCREDET"}), QStringList{"C.LI.E|3.001.01.1"});
    EXPECT_EQ(CONTBPLA_PESQNOME("3.001.01.1", sdaSEM_CODIGO), "VENDAS");
    EXPECT_EQ(valuesOf("3.001.01.1", {"SALINIEXE", "SALDOANT"}), QStringList{"7|0"});
}

TEST_F(ChartRestructuring, NoDigitIsDropped) {
    company.add("CONTBPLA", {{"CODIGOPLA", "1.01.02.101"}});
    const QStringList before = rows("CONTBPLA", {"CODIGOPLA"});
    redefine(
        [&] {
            user.type("TXTDIG4", "2");
            user.answer("Conta: 1.01.02.101");
            user.press("BTNOK");
            user.press("BTNCANCELA");
        },
        false);
    EXPECT_EQ(rows("CONTBPLA", {"CODIGOPLA"}), before);
}

TEST_F(ChartRestructuring, WithEntriesOnlyGroupsChangeAndTheBalancesStay) {
    Table march(CONTBLXX_ARQUIVO(3));
    company.add(march, {{"CHAVELAN", "   1  1"}});
    change(Accounting::taxes, {{"SALDOANT", 5}});
    post(3, Accounting::taxes, "", 18);
    redefine(
        [&] {
            EXPECT_FALSE(user.findWidget("TXTDIG2").isEnabled());
            user.choose("RADGRUPO4", "Receita");
            user.press("BTNOK");
        },
        false);
    EXPECT_EQ(rows("CONTBINS", {"DEFGRUPLA", "QTDDIGPLA"}), QStringList{"APRRNNNNN| 1 2 2 3 0 0 0 0"});
    EXPECT_EQ(valuesOf(Accounting::taxes, {"GRUPOPLA", "TOTALDEB", "SALDOATU"}), QStringList{"R|18|-23"});
}

}  // namespace
