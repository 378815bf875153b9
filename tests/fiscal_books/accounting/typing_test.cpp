#include <gtest/gtest.h>

#include "fiscal_books/accounting/entries/month_files.h"
#include "fiscal_books/accounting/module_flags.h"
#include "fiscal_books/accounting/typing/entry_upkeep.h"
#include "fiscal_books/accounting/typing/months.h"
#include "fiscal_books/accounting/typing/typed_entry.h"
#include "platform/tables/table_files.h"
#include "support/accounting.h"
#include "support/ui/test_user.h"

namespace {

constexpr auto rows = Accounting::rows;

struct TypedEntries : testing::Test {
    TypedEntries() {
        company.change("CONTBINS", {{"TOTLINHA", 2}, {"BLOMESINS", "LBLLLLLLLLLL"}});
        company.open({"CONTBINS", "CONTBPLA", "CONTBH00", "CONTBLAN", "CONTBLOT"});
        entry.MESLOTE_MA7 = "03/2026";
    }
    void fill(const char* debit, const char* credit, double value) {
        entry.debit.account = entry.debit.typed = debit;
        entry.credit.account = entry.credit.typed = credit;
        entry.KDIAdoLANCAMENTO = "5";
        entry.campVALORLAN = value;
        entry.TBHISTdoLANCAMENTO = QStringList{"VENDA", "A PRAZO"};
    }

    Installation company{{"CONTBLAN", "CONTBLOT"}};
    Accounting accounting{company};
    TestUser user;
    TmanCONTBDIG entry;
};

TEST_F(TypedEntries, ANewMonthClearsLastYearFromTheMonthsOnItsWay) {
    for (int month : {2, 3, 4}) {
        Table file(CONTBLXX_ARQUIVO(month));
        company.add(file, {{"CHAVELAN", "   1  1"}, {"DATALAN", "250" + QString::number(month) + "01"}});
        company.add(file, {{"CHAVELAN", "   2  1"}, {"DATALAN", "260" + QString::number(month) + "01"}});
    }
    EXPECT_FALSE(CONTBLXX_ABRE_NOVO_MES("01/2027"));
    ASSERT_TRUE(CONTBLXX_ABRE_NOVO_MES("03/2026"));
    EXPECT_EQ(rows("CONTBL02", {"DATALAN"}) + rows("CONTBL03", {"DATALAN"}) + rows("CONTBL04", {"DATALAN"}),
              QStringList({"260201", "260301", "250401", "260401"}));
    EXPECT_EQ(rows("CONTBINS", {"ULTMESATUC"}), QStringList{"03/2026"});
}

TEST_F(TypedEntries, AnEntryOfTheMonthIsCheckedAndMovesTheBalances) {
    ASSERT_TRUE(CONTBLXX_ABRE_ARQUIVO(3));
    entry.CONTBLXX_PREPVAR(fmINCLUSAO);
    entry.LOTEON = entry.LINHAON = 1;
    fill(Accounting::customers, Accounting::sales, 100);
    const std::pair<std::function<void(TmanCONTBDIG&)>, const char*> faults[] = {
        {[](auto& e) { e.LOTEON = 0; }, "LOTE NÃO PODE SER IGUAL A ZERO"},
        {[](auto& e) { e.KDIAdoLANCAMENTO = "32"; }, "NAO É VALIDO"},
        {[](auto& e) { e.debit = e.credit; }, "NÃO PODE SER IGUAL"},
        {[](auto& e) { e.debit.account = "1.01"; }, "DÉBITO PRECISA SER UMA CONTA ANALÍTICA"},
        {[](auto& e) { e.credit.account = "9"; }, "DE CRÉDITO INEXISTENTE"},
        {[](auto& e) { e.MESLOTE_MA7 = "02/2026"; }, "BLOQUEADOS"}};
    for (const auto& [spoil, message] : faults) {
        TmanCONTBDIG spoilt = entry;
        spoil(spoilt);
        user.answer(message);
        EXPECT_FALSE(spoilt.CONTBxxx_MANUT_KMENS(lactoDOCUMENTOdoMES));
    }
    ASSERT_TRUE(entry.CONTBxxx_MANUT_KMENS(lactoDOCUMENTOdoMES));

    entry.CONTBLXX_PREPVAR(fmALTERACAO);
    EXPECT_EQ(entry.TBHISTdoLANCAMENTO, QStringList({"VENDA", "A PRAZO"}));
    // As other modules number their first ones.
    Installation::change(DMCTGERAL.TBCONTBLXX, {{"CHAVELAN", "   0  1"}});
    entry.CONTBLXX_PREPVAR(fmALTERACAO);
    fill(Accounting::taxes, Accounting::sales, 60);
    ASSERT_TRUE(entry.CONTBxxx_MANUT_KMENS(lactoDOCUMENTOdoMES));
    EXPECT_EQ(rows("CONTBSAL", {"MESDEB03", "MESCRE03"}), QStringList({"0|0", "0|60", "60|0"}));
}

TEST_F(TypedEntries, ABatchBelongsToOneStationUntilItsTotalsAreJudged) {
    ASSERT_TRUE(entry.CONTBLOT_LEITEM(msgSEM_MENSAGEM));
    TmanCONTBDIG other;
    other.LOTEATU = 1;
    user.answer("LOTE EM MANUTENÇÃO");
    EXPECT_FALSE(other.CONTBLOT_LEITEM(msgCOM_MENSAGEM));

    for (const char* credit : {Accounting::sales, ""}) {
        ASSERT_TRUE(entry.CONTBDIG_PREPVAR(fmINCLUSAO));
        fill(Accounting::customers, credit, 100);
        ASSERT_TRUE(entry.CONTBxxx_MANUT_KMENS(lactoDIGITACAOdeLOTE));
    }
    user.answer("No. MÁXIMO");
    EXPECT_FALSE(entry.CONTBDIG_PREPVAR(fmINCLUSAO));
    ASSERT_TRUE(entry.CONTBDIG_PREPVAR(fmALTERACAO));
    entry.campVALORLAN = 30;
    ASSERT_TRUE(entry.CONTBxxx_MANUT_KMENS(lactoDIGITACAOdeLOTE));
    EXPECT_EQ(rows("CONTBLOT", {"DIA00", "DEB00", "CRE00", "VAL00", "TOTDEBLOT", "TOTCRELOT"}),
              QStringList{"10|20204002|30101001|130|130|100"});

    entry.VALINF = 10 + 20204002 + 30101001 + 130;
    user.answer("Total do Débito diferente", "Sim");
    EXPECT_TRUE(entry.IDENTIFICA_LOTE_CONTABIL_BATIDO(msgCOM_MENSAGEM));
    EXPECT_EQ(rows("CONTBLOT", {"SITLOTE", "LINHALOTE"}), QStringList{"F|2"});

    ASSERT_TRUE(GRAVAFLAG(flg04ACELOTNAO, "S"));
    other.LOTEATU = 1;
    ASSERT_TRUE(other.CONTBLOT_LEITEM(msgCOM_MENSAGEM));
    EXPECT_TRUE(other.IDENTIFICA_LOTE_CONTABIL_BATIDO(msgSEM_MENSAGEM));
    EXPECT_EQ(rows("CONTBLOT", {"SITLOTE"}), QStringList{"B"});
}

TEST_F(TypedEntries, TypeAndAccountsAreMadeToAgree) {
    Table& month = DMCTGERAL.TBCONTBLXX;
    ASSERT_TRUE(CONTBLXX_ABRE_ARQUIVO(7));
    for (const char* type : {"", "D", "C"})
        company.add(month, {{"CHAVELAN", type}, {"TIPLANCON", type}, {"CONTAD", "1.01."}, {"CONTAC", "2"}});
    for (month.first(); !month.atEnd(); month.next()) ASSERT_TRUE(VALIDACAOdoTIPOdeLANCAMENTO(cadCONTBLXX));
    QStringList entries = Accounting::rows("CONTBL07", {"TIPLANCON", "CONTAD", "CONTAC"});
    entries.sort();
    EXPECT_EQ(entries, QStringList({"2|1.01|2", "C||2", "D|1.01|"}));
}

TEST_F(TypedEntries, AHistoryIsCompletedAndHasOneToNineLines) {
    QStringList history{"NF %", "NOME_DO_FORNECEDOR 5%"};
    HISTORICO_COMPLEMENTA_TEXTO(history, "12", "ACME");
    EXPECT_EQ(history, QStringList({"NF 12", "ACME 5%"}));
    EXPECT_TRUE(PL1_TBHISTdoLANCAMENTO_IS_TEM_HISTORICO(history));
    for (const QStringList& refused : {QStringList(), QStringList{" ", "A"}, QStringList(10, "A")})
        EXPECT_FALSE(PL1_TBHISTdoLANCAMENTO_IS_TEM_HISTORICO(refused));
}

TEST_F(TypedEntries, AStandardEntryFillsTheAccountsOfANewOneOnly) {
    company.create({"CONTBLPA"});
    company.add("CONTBLPA", {{"CODLPA", 7},
                             {"CONTADLPA", Accounting::customers},
                             {"CONTACLPA", Accounting::sales},
                             {"CENCRELPA", "ADM"}});
    EXPECT_TRUE(entry.CONTBLPA_LPANALINHA(7, fmALTERACAO));
    EXPECT_EQ(entry.debit.account, "");
    user.answer("LANÇAMENTO PADRÃO INFORMADO INEXISTENTE");
    EXPECT_FALSE(entry.CONTBLPA_LPANALINHA(8, fmINCLUSAO));
    ASSERT_TRUE(entry.CONTBLPA_LPANALINHA(7, fmINCLUSAO));
    EXPECT_EQ(entry.debit.account, Accounting::customers);
    EXPECT_EQ(entry.credit.costCentre, "ADM");
}

TEST(FixedAssets, TheirSwitchLeavesTheOthersAlone) {
    const Installation company;
    createTable("C:\\ATIVOINS.DBF", Structure::parse("ATIVOINS.DBF Ativo\nFLAG_ATI C4\nSITPROATI C1\n"));
    Table record("C:\\ATIVOINS.DBF");
    Installation::add(record, {{"FLAG_ATI", "NABC"}, {"SITPROATI", "M"}});
    ASSERT_TRUE(record.open(OpenMode::Shared, IndexUse::Ignore));
    ASSERT_TRUE(GRAVAFLAG(record, flg01PATI_I_CONTABIL, "S"));
    EXPECT_EQ(record.text("FLAG_ATI"), "SABC");
    EXPECT_EQ(INS_TRSITPROATI(record.text("SITPROATI")), "Mês em lançamento");
}

}  // namespace
